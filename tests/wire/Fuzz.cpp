// Whatever comes from outside, the decoder and the frame codecs neither crash nor take more memory than it is
// worth. libFuzzer makes the input up; its first byte says what it is tried on.
#include <sanitizer/allocator_interface.h>

#include <cstdlib>
#include <iostream>

#include "net/FrameCodecs.h"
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

// What comes out of a stream that is read in pieces of `length`. What makes no sense ends it.
template <class Codec>
std::vector<Bytes> framesOf(std::span<const std::uint8_t> stream, std::size_t length) {
    std::vector<Bytes> frames;
    Codec codec([&](auto frame) { frames.emplace_back(frame.begin(), frame.end()); });
    try {
        for (; !stream.empty(); stream = stream.subspan(std::min(length, stream.size()))) {
            const auto piece = stream.first(std::min(length, stream.size()));
            codec.handleUpstream({piece.begin(), piece.end()});
        }
    } catch (const Error&) {
    }
    return frames;
}

template <class Codec>
void tryStream(std::span<const std::uint8_t> stream, std::size_t length) {
    const std::vector<Bytes> frames = framesOf<Codec>(stream, stream.size());
    std::size_t size = 0;
    for (const Bytes& frame : frames) size += frame.size();
    expect(size <= stream.size(), "More comes out than went in");
    // What a chat envelope has behind its data may come when it has been delivered already.
    const std::vector<Bytes> others = framesOf<Codec>(stream, length);
    if constexpr (std::same_as<Codec, VarIntLengthFieldBasedFrameCodec>)
        expect(others == frames, "It matters how the stream is cut");
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 2) return 0;
    const std::span<const std::uint8_t> input(data + 1, size - 1);
    const auto classes = wire::allMessageClasses();
    if (data[0] < classes.size())
        tryRecord(input, *classes[data[0]]);
    else if (data[0] % 2)
        tryStream<VarIntLengthFieldBasedFrameCodec>(input, data[0] / 2 % 16 + 1);
    else
        tryStream<DefaultFrameCodec>(input, data[0] / 2 % 16 + 1);
    return 0;
}
