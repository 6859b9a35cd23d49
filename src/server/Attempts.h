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

    bool Shut(const std::string& who, int64_t now) const;
    void Note(const std::string& who, Limit limit, int64_t now);
    void Forgive(const std::string& who) { all.erase(who); }
    void DropOld(int64_t now);

private:
    struct Record {
        std::vector<int64_t> times;
        int64_t shutUntil = 0, counts = 0;
    };
    std::map<std::string, Record> all;
};

}  // namespace Vorlane
