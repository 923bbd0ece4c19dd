#pragma once

#include <initializer_list>
#include <optional>
#include <string_view>
#include <vector>

// Values by level; the first stands for level 0. A single number is a list of one, the same at every level.
class PerLevel {
public:
    PerLevel() = default;
    PerLevel(std::initializer_list<double> values) : values_(values) {}
    // The name must outlive the list: it is for the log.
    explicit PerLevel(std::vector<double> values, std::string_view name = {})
        : values_(std::move(values)), name_(name) {}

    // Beyond the end the last value. An empty list gives 0, and one line in the log however often it is
    // asked.
    double operator[](int level) const;
    // Nothing beyond the end: the price of a level that cannot be reached.
    std::optional<double> exactly(int level) const;

    bool empty() const { return values_.empty(); }
    // The same at every level from 1 to the last: nothing is won by a higher one.
    bool isSteady() const { return size() >= 2 && values_[1] == values_.back(); }
    int size() const { return static_cast<int>(values_.size()); }
    int highestLevel() const { return size() - 1; }
    const std::vector<double>& values() const { return values_; }
    bool operator==(const PerLevel& o) const { return values_ == o.values_; }

private:
    std::vector<double> values_;
    std::string_view name_ = "a per-level list";
    mutable bool isMissed_ = false;
};
