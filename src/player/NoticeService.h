#pragma once
#include <string>

#include "backend/Service.h"
#include "protocol/Rewards.h"
#include "protocol/Social.h"

namespace Vorlane {

/// What happened while the player looked elsewhere: `The<NoticeService>()`. The server dates notices and lets them
/// expire, so a phone whose clock is wrong loses none. Which ones are new is remembered for each account.
class NoticeService : public Service<NoticeList> {
public:
    NoticeService();

    /// One came, over the live line or with the list that is read when that line is back. Not for those that the first
    /// list had.
    Event<const Notice&> Arrived;

    /// Seconds, by the server's clock.
    double AgeOf(const Notice& notice) const;
    /// A challenge can still be accepted.
    bool IsOpen(const Notice& notice) const;
    /// It was declined: the server's own notice goes, too, once it has heard so.
    void Drop(const std::string& challenge);
    /// Those rewards have been received.
    void Settle(const std::vector<Reward>& claimed);

    /// Those dated later are new. ISO dates, whose order is that of their letters.
    std::string SeenUntil() const;
    int Unseen() const;
    void MarkSeen();

private:
    Task<Reply<NoticeList>> Read() override;
    void Hear(JsonView fields);
    bool Knows(const Notice& notice) const;
    void SetClock(double serverTime);

    double ahead = 0;  // the server's clock before that of this run
};

}  // namespace Vorlane
