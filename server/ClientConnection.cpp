#include "server/ClientConnection.h"

#include "base/Error.h"
#include "base/VarInt.h"

namespace {

constexpr std::size_t longestMessage = 4 << 20;   // no client has more to say at once
constexpr std::size_t longestBacklog = 32 << 20;  // who does not listen for so long has gone

}  // namespace

ClientConnection::ClientConnection(boost::asio::ip::tcp::socket socket, Framing framing,
                                   const Listener& listener)
    : socket_(std::move(socket)), framing_(framing), listener_(listener) {
    boost::system::error_code ignored;
    socket_.set_option(boost::asio::ip::tcp::no_delay(true), ignored);
}

void ClientConnection::start() {
    read();
}

void ClientConnection::read() {
    socket_.async_read_some(
        boost::asio::buffer(piece_), [self = shared_from_this()](auto error, std::size_t count) {
            if (error) return self->end();
            if (self->closing_) return self->read();  // only the end is still of interest
            self->input_.insert(self->input_.end(), self->piece_.begin(),
                                self->piece_.begin() + static_cast<std::ptrdiff_t>(count));
            if (!self->takeMessages()) return self->end();
            self->read();
        });
}

bool ClientConnection::takeMessages() {
    ByteBuffer in(std::move(input_));
    std::size_t done = 0;
    try {
        while (const auto envelope = nextEnvelope(in)) {
            done = in.position;
            if (envelope->empty()) continue;
            const auto message = wire::decode<wire::GenericMessage>(*envelope);
            listener_.received(*this, *message.type, *message.data);
            if (closing_) return true;
        }
    } catch (const Error&) {
        return false;
    }
    input_.assign(in.bytes().begin() + static_cast<std::ptrdiff_t>(done), in.bytes().end());
    return true;
}

std::optional<std::span<const std::uint8_t>> ClientConnection::nextEnvelope(ByteBuffer& in) const {
    const std::size_t start = in.position;
    try {
        if (framing_ == Framing::none) {
            // 08 <type> 12 <length> <data>
            if (in.readByte() != 0x08) throw Error("A message without a type");
            parseVarint(in);
            if (in.readByte() != 0x12) throw Error("A message without data");
        }
        const auto length = static_cast<std::uint32_t>(parseVarint(in));
        if (length > longestMessage) throw Error("A message that is too long");
        const auto data = in.read(length);
        return framing_ == Framing::byLength ? data
                                             : std::span(in.bytes()).subspan(start, in.position - start);
    } catch (const EndOfData&) {
        return {};
    }
}

void ClientConnection::send(wire::MessageTypes type, const Bytes& data) {
    if (closing_) return;
    wire::GenericMessage message;
    message.type = type;
    message.data = data;
    const Bytes envelope = wire::encode(message);
    ByteBuffer frame;
    if (framing_ == Framing::byLength) generateVarint(frame, static_cast<std::int32_t>(envelope.size()));
    frame.write(envelope);
    waiting_ += frame.bytes().size();
    output_.push_back(frame.bytes());
    if (waiting_ > longestBacklog) return hangUp();
    if (output_.size() == 1) write();
}

void ClientConnection::write() {
    boost::asio::async_write(socket_, boost::asio::buffer(output_.front()),
                             [self = shared_from_this()](auto error, std::size_t) {
                                 if (error) return self->end();
                                 self->waiting_ -= self->output_.front().size();
                                 self->output_.pop_front();
                                 if (!self->output_.empty()) return self->write();
                                 if (self->closing_) self->end();
                             });
}

void ClientConnection::close() {
    if (!std::exchange(closing_, true) && output_.empty()) hangUp();
}

// Not from within whatever goes on now: its caller may still look at this client.
void ClientConnection::hangUp() {
    closing_ = true;
    boost::asio::post(socket_.get_executor(), [self = shared_from_this()] { self->end(); });
}

void ClientConnection::end() {
    if (std::exchange(ended_, true)) return;
    closing_ = true;
    boost::system::error_code ignored;
    socket_.close(ignored);
    listener_.left(*this);
}
