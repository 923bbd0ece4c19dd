#pragma once

#include <stdexcept>
#include <string>

#include "base/SourceLocation.h"

// An error with a number, that remembers where it was thrown. It ends the callback that it leaves, not the
// program: the loop reports it and goes on.
class Error : public std::runtime_error {
public:
    explicit Error(const std::string& message, int id = 0, SourceLocation where = SourceLocation::current())
        : std::runtime_error(message), id_(id), where_(where) {}

    int id() const { return id_; }
    const SourceLocation& where() const { return where_; }

private:
    int id_;
    SourceLocation where_;
};
