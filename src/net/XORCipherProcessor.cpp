/*
 * XORs each byte with a key that the scrambled bytes keep changing; each direction has its own
 * key, whose state lasts across calls until reset().
 */
#include "net/XORCipherProcessor.h"

#include <utility>

Bytes XORCipherProcessor::handleDownstream(Bytes data) {
    for (std::uint8_t& byte : data) {
        byte ^= encoding_.current();
        encoding_.advance(byte);
    }
    return data;
}

std::optional<Bytes> XORCipherProcessor::handleUpstream(Bytes data) {
    for (std::uint8_t& byte : data) {
        const std::uint8_t scrambled = std::exchange(byte, byte ^ decoding_.current());
        decoding_.advance(scrambled);
    }
    return data;
}

void XORCipherProcessor::reset() {
    encoding_.reset();
    decoding_.reset();
}

XORCipherProcessor::Key::Key(std::string_view text) : atStart_(text.begin(), text.end()), now_(atStart_) {
    if (text.empty()) throw Error("A cipher needs a key");
}

// With key {1, 2}, a plain 5 leaves as 4 and turns the 2 into 6, so the next 5 leaves as 3.
void XORCipherProcessor::Key::advance(std::uint8_t scrambled) {
    index_ = (index_ + 1) % now_.size();
    now_[index_] ^= scrambled;
}

void XORCipherProcessor::Key::reset() {
    now_ = atStart_;
    index_ = 0;
}
