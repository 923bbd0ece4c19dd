#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <stop_token>
#include <string>
#include <vector>

#include "base/ByteBuffer.h"
#include "base/Error.h"

struct sqlite3;
struct sqlite3_stmt;

// The disk is full, the folder read-only, the file damaged: nobody's fault who asks for something.
class StorageError : public Error {
public:
    using Error::Error;
};

// The SQLite file of one server. What was changed is on the disk when the call returns; whatever goes wrong
// is a StorageError.
class Database {
public:
    // Also brings a file of an earlier version up to date, and repairs one that is damaged.
    explicit Database(const std::filesystem::path& file);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    void run(const std::string& statements);
    // All that `act` changes, or nothing. Steps within a step belong to it.
    void inOneStep(const std::function<void()>& act);
    // As soon as what changes now is on the disk; never, if it does not get there.
    void whenKept(std::function<void()> then);
    std::int64_t lastId() const;

    // Into another file, as it is when that is done. For a thread of its own, while others go on. False if it
    // was to end before.
    bool copyTo(const std::filesystem::path& copy, const std::stop_token& end);

    // One statement, from its text to its rows.
    class Query {
    public:
        Query(Database& database, const std::string& sql);
        ~Query();
        Query(const Query&) = delete;
        Query& operator=(const Query&) = delete;

        Query& with(std::int64_t value);
        Query& with(const std::string& value);
        Query& with(const Bytes& value);
        bool next();
        std::int64_t number(int column);
        std::string text(int column);
        Bytes bytes(int column);

    private:
        Database& database_;
        sqlite3_stmt* statement_ = nullptr;
        int bound_ = 0;
    };

private:
    void open(const std::filesystem::path& file);
    void upgradeFile();
    [[noreturn]] void fail() const;

    sqlite3* file_ = nullptr;
    bool isInStep_ = false;
    std::vector<std::function<void()>> whenKept_;
};
