#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/Text.h"

namespace Vorlane {

/// "1.10.2": compared number by number, missing ones are 0. What isn't a number counts as 0, so an unreadable version
/// is an old one.
class VersionNumber {
public:
    explicit VersionNumber(std::string_view text) {
        for (const std::string& part : Split(text, '.')) numbers.push_back(std::atoi(part.c_str()));
        while (!numbers.empty() && numbers.back() == 0) numbers.pop_back();
    }
    bool IsBefore(const VersionNumber& other) const { return numbers < other.numbers; }

private:
    std::vector<int> numbers;
};

}  // namespace Vorlane
