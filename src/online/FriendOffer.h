#pragma once
#include "engine/Task.h"
#include "engine/ui/Ui.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

namespace Match::Runtime {
class MatchEndScreen;
}

/// On the end screen: to see that opponent again. Nobody who is a friend already is offered.
class FriendOffer : public Component {
public:
    static void Add(Match::Runtime::MatchEndScreen& screen, const OnlinePlayer& opponent);

private:
    Task<> Prepare();
    void Follow();
    Task<> Ask();
    void Say(const std::string& text, bool open);

    std::string userId;
    bool known = false;     // how the two stand to each other
    bool asking = false;    // the server
    bool hasAsked = false;  // the opponent, before
    Ref<Button> button;
};

}  // namespace Vorlane
