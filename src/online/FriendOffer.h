#pragma once
#include "engine/Task.h"
#include "engine/ui/Ui.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

namespace Match::Runtime {
class MatchEndScreen;
}

/// A button on the end screen that sends the opponent a friend request. It stays hidden for existing friends.
class FriendOffer : public Component {
public:
    static void Add(Match::Runtime::MatchEndScreen& screen, const OnlinePlayer& opponent);

private:
    Task<> LoadFriends();
    void UpdateButton();
    Task<> SendRequest();
    void SetButton(const std::string& text, bool open);

    std::string userId;
    bool friendsKnown = false;     // the friends list has been loaded
    bool requesting = false;       // a request is under way
    bool requestReceived = false;  // the opponent has already sent a request
    Ref<Button> button;
};

}  // namespace Vorlane
