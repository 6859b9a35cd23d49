#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Vorlane {

/// Counts attempts (passwords, new accounts, mails) per key and locks a key that reaches its limit. In memory only.
class Attempts {
public:
    struct Limit {
        int most;
        int64_t seconds;  // attempts within this time count, and the lock lasts as long
    };

    bool IsLocked(const std::string& key, int64_t now) const;
    void Add(const std::string& key, Limit limit, int64_t now);
    void Reset(const std::string& key) { all.erase(key); }
    void DropOld(int64_t now);

private:
    struct Record {
        std::vector<int64_t> times;
        int64_t lockedUntil = 0;
        int64_t countsUntil = 0;  // afterwards, the record can be dropped
    };
    std::map<std::string, Record> all;
};

}  // namespace Vorlane
