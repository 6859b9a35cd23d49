#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Vorlane {

/// Counts what somebody tries too often: passwords, new accounts, mails. Kept in memory, and only as long as it counts.
class Attempts {
public:
    struct Limit {
        int most;
        int64_t seconds;  // the span that counts, and how long the door stays shut then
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
