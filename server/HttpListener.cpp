#include "server/HttpListener.h"

#include <optional>

#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>

#include "base/Log.h"

namespace beast = boost::beast;
namespace http = beast::http;
using boost::asio::ip::tcp;

namespace {

constexpr std::size_t longestRequest = 1 << 20;
constexpr auto patience = std::chrono::seconds(30);

class Visit : public std::enable_shared_from_this<Visit> {
public:
    Visit(tcp::socket socket, const HttpListener::Answer& answer)
        : stream_(std::move(socket)), answer_(answer) {}

    void read() {
        parser_.emplace();
        parser_->body_limit(longestRequest);
        stream_.expires_after(patience);
        http::async_read(stream_, buffer_, *parser_,
                         [self = shared_from_this()](beast::error_code error, std::size_t) {
                             if (!error) self->respond();
                         });
    }

private:
    using Body = http::vector_body<std::uint8_t>;

    void respond() {
        const http::request<Body>& request = parser_->get();
        response_ = {http::status::ok, request.version()};
        response_.set(http::field::content_type, "application/octet-stream");
        response_.keep_alive(request.keep_alive());
        if (request.method() == http::verb::post) {
            try {
                response_.body() = answer_(request.body());
            } catch (const std::exception& error) {
                log(LoggerContexts::NETWORK, std::string("A web request was refused: ") + error.what());
                response_.result(http::status::bad_request);
            }
        }
        response_.prepare_payload();
        stream_.expires_after(patience);  // however late in the visit the question came
        http::async_write(stream_, response_,
                          [self = shared_from_this()](beast::error_code error, std::size_t) {
                              if (!error && self->response_.keep_alive()) return self->read();
                              self->stream_.socket().shutdown(tcp::socket::shutdown_send, error);
                          });
    }

    beast::tcp_stream stream_;
    const HttpListener::Answer& answer_;
    beast::flat_buffer buffer_;
    std::optional<http::request_parser<Body>> parser_;
    http::response<Body> response_;
};

}  // namespace

HttpListener::HttpListener(boost::asio::io_context& machine, const tcp::endpoint& where, Answer answer)
    : answer_(std::move(answer)), door_(machine, where, [this](tcp::socket socket) {
          std::make_shared<Visit>(std::move(socket), answer_)->read();
      }) {}
