#pragma once

#include <source_location>
#include <stdexcept>
#include <string>

// An error with a number, that remembers where it was thrown. It ends the callback that it leaves, not the
// program: the loop reports it and goes on.
class Error : public std::runtime_error {
public:
    explicit Error(const std::string& message, int id = 0,
                   std::source_location where = std::source_location::current())
        : std::runtime_error(message), id_(id), where_(where) {}

    int id() const { return id_; }
    const std::source_location& where() const { return where_; }

private:
    int id_;
    std::source_location where_;
};
