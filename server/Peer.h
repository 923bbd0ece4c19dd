#pragma once

#include <cstdint>
#include <string>

#include "base/ByteBuffer.h"
#include "wire/Codec.h"

// Somebody at the other end of a connection, as the services see them.
class Peer {
public:
    virtual ~Peer() = default;
    virtual void send(wire::MessageTypes type, const Bytes& data) = 0;
    virtual void welcome() = 0;               // they may stay; who is not welcome has to go after a while
    virtual void close() = 0;                 // after what has been sent
    virtual void doubt() {}                   // if nobody is there any more, that is soon noticed
    virtual std::string address() const = 0;  // of their machine
    // When they were last heard of, by the clock that never jumps. That they hang up counts, that the line
    // dies does not.
    virtual std::int64_t lastSign() const = 0;

    template <wire::Message Message>
    void send(const Message& message) {
        send(Message::messageType, wire::encode(message));
    }
};
