// Whatever comes from outside, the decoder and the framings neither crash nor take more memory than it is
// worth. libFuzzer makes the input up; its first byte says what it is tried on.
#include <sanitizer/allocator_interface.h>

#include <cstdlib>
#include <iostream>

#include "net/Framing.h"
#include "wire/Codec.h"

namespace {

void expect(bool isTrue, const char* what) {
    if (isTrue) return;
    std::cerr << what << '\n';
    std::abort();
}

void tryRecord(std::span<const std::uint8_t> input, const wire::MessageClass& type) {
    const std::shared_ptr<void> record = type.make();
    const std::size_t before = __sanitizer_get_current_allocated_bytes();
    try {
        wire::decode(input, type, record.get());
    } catch (const Error&) {
        return;
    }
    // Two bytes can announce an empty record in a list, which in memory has all its fields.
    expect(__sanitizer_get_current_allocated_bytes() <= before + 512 * input.size() + 1024,
           "It takes too much memory");

    wire::toText({type, record.get()});
    Bytes sent;
    try {
        sent = wire::encode({type, record.get()});
    } catch (const Error&) {
        return;  // a required field is missing
    }
    const std::shared_ptr<void> again = type.make();
    wire::decode(sent, type, again.get());
    expect(wire::encode({type, again.get()}) == sent, "What was sent comes back as something else");
}

// In pieces of `length`. What cannot be read ends it.
std::vector<Bytes> envelopesOf(std::span<const std::uint8_t> stream, Framing& framing, std::size_t length) {
    std::vector<Bytes> envelopes;
    try {
        for (; !stream.empty(); stream = stream.subspan(std::min(length, stream.size()))) {
            const auto piece = stream.first(std::min(length, stream.size()));
            framing.receive({piece.begin(), piece.end()},
                            [&](auto envelope) { envelopes.emplace_back(envelope.begin(), envelope.end()); });
        }
    } catch (const Error&) {
    }
    return envelopes;
}

template <class Kind>
void tryStream(std::span<const std::uint8_t> stream, std::size_t length) {
    Kind whole, inPieces;
    const std::vector<Bytes> envelopes = envelopesOf(stream, whole, stream.size());
    std::size_t size = 0;
    for (const Bytes& envelope : envelopes) size += envelope.size();
    expect(size <= stream.size(), "More comes out than went in");
    // A chat envelope whose third field comes late has been delivered without it.
    const std::vector<Bytes> others = envelopesOf(stream, inPieces, length);
    if constexpr (std::same_as<Kind, GameFraming>)
        expect(others == envelopes, "It matters how the stream is cut");
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 2) return 0;
    const std::span<const std::uint8_t> input(data + 1, size - 1);
    const auto classes = wire::allMessageClasses();
    if (data[0] < classes.size())
        tryRecord(input, *classes[data[0]]);
    else if (data[0] % 2)
        tryStream<GameFraming>(input, data[0] / 2 % 16 + 1);
    else
        tryStream<ChatFraming>(input, data[0] / 2 % 16 + 1);
    return 0;
}
