#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace Vorlane {

/// Counts attempts (passwords, new accounts, mails) per key and locks a key that reaches its limit. In memory only.
class Attempts {
public:
    struct Limit {
        int most;
        int64_t seconds;  // attempts within this time count, and the lock lasts as long
    };
    /// What one attempt counts for, such as an account and an address.
    using Limits = std::vector<std::pair<std::string, Limit>>;

    /// Seconds until none of the keys is locked any more.
    int64_t LockedFor(const Limits& limits, int64_t now) const;
    void Add(const Limits& limits, int64_t now);
    /// Forgets all keys that begin like this.
    void Reset(const std::string& beginning);

private:
    struct Record {
        std::vector<int64_t> times;
        int64_t lockedUntil = 0;
        int64_t countsUntil = 0;  // afterwards, the record can be dropped
    };

    void Count(Record& record, Limit limit, int64_t now);
    void DropOld(int64_t now);

    std::map<std::string, Record> all;
    std::string lastChecked;  // by DropOld
};

}  // namespace Vorlane
