#pragma once
#include <set>
#include <string>

#include "backend/Service.h"
#include "protocol/Rewards.h"
#include "protocol/Social.h"

namespace Vorlane {

/// Notifications: `The<NoticeService>()`. The server sets their dates and expiry, so a wrong phone clock doesn't
/// matter. Which ones were seen is stored for each account.
class NoticeService : public Service<NoticeList> {
public:
    NoticeService();

    /// A new notice came, live or with the list that is read after a reconnect. Raised once for each, but not for the
    /// first list.
    Event<const Notice&> Arrived;

    /// In seconds, by the server's clock.
    double AgeOf(const Notice& notice) const;
    /// It is a challenge that can still be accepted.
    bool IsOpen(const Notice& notice) const;
    /// Removes a declined challenge here; the server removes its copy once it gets the decline.
    void Drop(const std::string& challenge);
    /// Removes the notices about rewards that were claimed.
    void Settle(const std::vector<Reward>& claimed);

    /// Notices with a later date are new. ISO dates sort correctly as text.
    std::string SeenUntil() const;
    int Unseen() const;
    void MarkSeen();

private:
    Task<Reply<NoticeList>> Read() override;
    void ReceiveNotice(JsonView fields);
    void Announce(const Notice& notice);
    bool Knows(const Notice& notice) const;
    void SetClock(double serverTime);

    std::set<std::string> announced;  // ids
    double clockOffset = 0;           // server time minus SleeplessClock, in seconds
};

}  // namespace Vorlane
