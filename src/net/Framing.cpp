#include "net/Framing.h"

#include <utility>

#include "base/VarInt.h"

namespace {

// Reads on while there is something to read.
class Peek {
public:
    explicit Peek(std::span<const std::uint8_t> bytes) : bytes_(bytes) {}

    std::size_t position = 0;
    bool atEnd() const { return position >= bytes_.size(); }
    std::uint64_t left() const { return bytes_.size() - position; }

    // False if the bytes end before the number does.
    bool varint(std::uint64_t& value) {
        value = 0;
        for (int shift = 0; shift < 70; shift += 7) {
            if (atEnd()) return false;
            const std::uint64_t byte = bytes_[position++];
            value |= (byte & 0x7F) << shift;
            if (byte < 0x80) return true;
        }
        throw Error("Invalid varint byte array");
    }

private:
    std::span<const std::uint8_t> bytes_;
};

}  // namespace

void Framing::reset() {
    rest_.clear();
    ++resets_;
}

void Framing::receive(const Bytes& piece, const Take& take) {
    Bytes bytes = std::move(rest_);
    rest_.clear();
    bytes.insert(bytes.end(), piece.begin(), piece.end());
    const int before = resets_;
    std::size_t done = 0;
    while (done < bytes.size()) {
        const std::span<const std::uint8_t> left = std::span(bytes).subspan(done);
        const Cut cut = next(left);
        if (cut.end == 0) break;
        done += cut.end;
        if (cut.end > cut.begin) take(left.subspan(cut.begin, cut.end - cut.begin));
        if (resets_ != before) return;
    }
    if (done == bytes.size()) return;
    // A long envelope comes in many pieces: what is there already is not copied for each of them.
    bytes.erase(bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(done));
    rest_ = std::move(bytes);
}

Bytes GameFraming::frame(const Bytes& envelope) const {
    ByteBuffer frame;
    generateVarint(frame, static_cast<std::int32_t>(envelope.size()));
    frame.write(envelope);
    return frame.bytes();
}

Framing::Cut GameFraming::next(std::span<const std::uint8_t> bytes) const {
    Peek peek(bytes);
    std::uint64_t length = 0;
    if (!peek.varint(length)) return {};
    if (length > longestFrame) throw Error("A message of " + std::to_string(length) + " bytes is announced");
    if (peek.left() < length) return {};
    return {peek.position, peek.position + static_cast<std::size_t>(length)};
}

Framing::Cut ChatFraming::next(std::span<const std::uint8_t> bytes) const {
    constexpr std::uint64_t type = 1 << 3, data = 2 << 3 | 2, maintenance = 3 << 3;
    Peek peek(bytes);
    bool has[4] = {};  // by the fields' numbers
    while (!peek.atEnd()) {
        const std::size_t start = peek.position;
        std::uint64_t tag = 0, value = 0;
        if (!peek.varint(tag)) return {};
        if (tag == type && has[1]) return {0, start};
        if ((tag != type && tag != data && tag != maintenance) || std::exchange(has[tag >> 3], true))
            throw Error("The chat sends something unknown");
        if (!peek.varint(value)) return {};
        if (tag != data) continue;
        if (value > GameFraming::longestFrame)
            throw Error("A chat message of " + std::to_string(value) + " bytes is announced");
        if (peek.left() < value) return {};
        peek.position += static_cast<std::size_t>(value);
        // Whole as it stands; the third field comes only with a web answer.
        if (peek.atEnd()) return {0, peek.position};
    }
    return {0, has[2] ? peek.position : 0};
}
