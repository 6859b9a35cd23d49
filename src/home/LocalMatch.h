#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cards/BotSquad.h"
#include "match_scene/MatchPlan.h"

namespace Vorlane {

class Sprite;

/// A match on this phone alone: against the computer, or for two people who share it. `The<LocalMatch>()` remembers
/// what was chosen last; the opponent is the profile's next one, and stays the same from match to match.
class LocalMatch {
public:
    /// Rather than two people at one phone.
    bool AgainstComputer() const;
    void Choose(bool againstComputer) { chosen = againstComputer; }

    /// Draws an opponent when there is none yet. 0 when nobody is signed in.
    int Opponent() const;
    std::string NameOf(int slot) const;
    /// The five that will play.
    std::vector<BotSquad::Member> Squad(int slot) const;

    /// The first attacker of the player's squad: the face they go by.
    static std::shared_ptr<Sprite> CaptainFace();

    enum class Kind { Usual, TutorialPractice };
    /// Until the guide has taught a player how a match goes, they meet an opponent whom they can beat.
    Kind NextKind() const;
    /// Goes to the pitch. False, and nothing happens, without a profile.
    bool Start();

private:
    std::optional<bool> chosen;  // against the computer; none until the player has
    BotSquad OpponentSquad() const;
    Match::Runtime::Poster Announce(const Match::Runtime::MatchPlan& plan) const;
};

}  // namespace Vorlane
