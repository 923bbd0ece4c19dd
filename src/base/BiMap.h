#pragma once

#include <map>
#include <optional>

#include "base/Error.h"

// A map that can be read from both ends: each key once, each value once. It is walked by ascending key.
template <class Key, class Value>
class BiMap {
public:
    // Throws if either is there already: a table with such a pair is wrong.
    void put(const Key& key, const Value& value) {
        if (hasKey(key) || hasValue(value)) throw Error("Trying to put invalid key/value pair into BiMap");
        valueByKey_.emplace(key, value);
        keyByValue_.emplace(value, key);
    }

    std::optional<Value> getValue(const auto& key) const { return find(valueByKey_, key); }
    std::optional<Key> getKey(const auto& value) const { return find(keyByValue_, value); }
    bool hasKey(const auto& key) const { return valueByKey_.contains(key); }
    bool hasValue(const auto& value) const { return keyByValue_.contains(value); }

    std::optional<Value> removeByKey(const Key& key) {
        const std::optional<Value> value = getValue(key);
        valueByKey_.erase(key);
        if (value) keyByValue_.erase(*value);
        return value;
    }
    std::optional<Key> removeByValue(const Value& value) {
        const std::optional<Key> key = getKey(value);
        if (key) removeByKey(*key);
        return key;
    }

    std::size_t size() const { return valueByKey_.size(); }
    auto begin() const { return valueByKey_.begin(); }
    auto end() const { return valueByKey_.end(); }

private:
    template <class From, class To>
    static std::optional<To> find(const std::map<From, To, std::less<>>& map, const auto& wanted) {
        const auto found = map.find(wanted);
        return found == map.end() ? std::nullopt : std::optional<To>(found->second);
    }

    std::map<Key, Value, std::less<>> valueByKey_;
    std::map<Value, Key, std::less<>> keyByValue_;
};
