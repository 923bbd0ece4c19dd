/*
 * Runs a small HTTP server on the loopback address in a thread of its own, for tests that look at
 * what was sent. The thread takes one connection at a time: it reads the request, remembers it
 * under the mutex, and writes the fixed answer. The test's thread gets copies through requests(),
 * and the destructor wakes and joins the server's thread.
 */
#pragma once

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/read_until.hpp>
#include <asio/streambuf.hpp>
#include <asio/write.hpp>
#include <istream>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// Answers every request alike, and remembers it.
class WebServer {
public:
    // Port 0 lets the system pick a free one, which url then takes from the acceptor.
    explicit WebServer(int status = 200, std::string answer = {})
        : acceptor_(context_, {asio::ip::address_v4::loopback(), 0}),
          status_(status),
          answer_(std::move(answer)),
          url("http://127.0.0.1:" + std::to_string(acceptor_.local_endpoint().port())),
          thread_([this] { serve(); }) {}
    ~WebServer() {
        // Set before the connection below, so that serve() sees it as soon as accept() returns.
        ends_ = true;
        asio::error_code ignored;
        {
            // An answer that nobody takes any more would keep us for ever.
            const std::lock_guard lock(mutex_);
            if (answered_) answered_->shutdown(asio::socket_base::shutdown_both, ignored);
        }
        // accept() would wait for ever, so we call on ourselves to wake it.
        asio::ip::tcp::socket(context_).connect(acceptor_.local_endpoint(), ignored);
        thread_.join();
    }

    struct Request {
        std::string line;  // "GET /path HTTP/1.1"
        std::string body;
    };
    std::vector<Request> requests() const {
        const std::lock_guard lock(mutex_);
        return requests_;
    }

private:
    void serve() {
        while (true) {
            asio::ip::tcp::socket socket = acceptor_.accept();
            if (ends_) return;
            const Request request = read(socket);
            {
                const std::lock_guard lock(mutex_);
                // Remembered before it is answered, so whoever has the answer finds the request
                // here.
                requests_.push_back(request);
                answered_ = &socket;
            }
            asio::error_code ignored;
            asio::write(socket,
                        asio::buffer("HTTP/1.1 " + std::to_string(status_) +
                                     " x\r\nContent-Length: " + std::to_string(answer_.size()) +
                                     "\r\nConnection: close\r\n\r\n" + answer_),
                        ignored);
            // The pointer must be gone before the socket is, which ends with this turn of the
            // loop.
            const std::lock_guard lock(mutex_);
            answered_ = nullptr;
        }
    }
    static Request read(asio::ip::tcp::socket& socket) {
        asio::error_code ignored;
        asio::streambuf buffer;
        asio::read_until(socket, buffer, "\r\n\r\n", ignored);
        std::istream stream(&buffer);
        Request request;
        // getline() takes only the line feed away. The carriage return stays, which is why the
        // blank line after the headers reads "\r".
        std::getline(stream, request.line);
        std::size_t length = 0;
        for (std::string line; std::getline(stream, line) && line != "\r";)
            if (line.starts_with("Content-Length: ")) length = std::stoul(line.substr(16));
        // read_until() may have taken part of the body already. With 20 bytes announced and 5 in
        // the buffer, 15 are still to come.
        if (buffer.size() < length)
            asio::read(socket, buffer, asio::transfer_exactly(length - buffer.size()), ignored);
        request.body.assign(std::istreambuf_iterator<char>(stream), {});
        return request;
    }

    asio::io_context context_;
    asio::ip::tcp::acceptor acceptor_;
    const int status_;
    const std::string answer_;
    // Guards requests_ and answered_, which both threads use.
    mutable std::mutex mutex_;
    std::vector<Request> requests_;
    asio::ip::tcp::socket* answered_ = nullptr;
    std::atomic<bool> ends_ = false;

public:
    const std::string url;

private:
    // Declared last, so that serve() starts when the other members exist.
    std::thread thread_;
};
