#pragma once
#include <string>

#include "backend/Service.h"
#include "protocol/Social.h"

namespace Vorlane {

/// Friends and friend requests: `The<FriendsService>()`. The list is read again after each change and after a notice
/// about a request. Nothing reports who is online, so an open list refreshes now and then.
class FriendsService : public Service<FriendList> {
public:
    FriendsService();

    /// Sends a request, or accepts the one that this player has sent.
    Task<Outcome> Add(std::string username);
    Task<Outcome> AddById(std::string userId);
    Task<Outcome> Accept(std::string userId) { return AddById(std::move(userId)); }
    /// Ends a friendship, declines a request or withdraws one.
    Task<Outcome> Remove(std::string userId);

    /// Error text for the player; empty on success or when the account has changed.
    static std::string Explain(const Outcome& outcome);

private:
    Task<Reply<FriendList>> Read() override;
    Task<Outcome> Change(std::string procedure, FriendCall call);
};

}  // namespace Vorlane
