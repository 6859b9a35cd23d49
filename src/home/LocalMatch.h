#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cards/BotSquad.h"
#include "match_scene/MatchPlan.h"

namespace Vorlane {

/// A match on this phone only: against the computer, or between two people who share the phone. `The<LocalMatch>()`
/// remembers the last choice, also after a restart. The opposing team comes from the profile and stays the same from
/// match to match.
class LocalMatch : public Tracked {
public:
    LocalMatch();

    /// False if two people share the phone.
    bool AgainstComputer() const;
    void Choose(bool againstComputer);

    /// The opponent's team id; picks a random one if there is none yet. 0 if nobody is signed in.
    int Opponent() const;
    std::string NameOf(int slot) const;
    /// The side's five players.
    std::vector<BotSquad::Member> Squad(int slot) const;

    /// The squad's first attacker, whose small picture represents the player. Null without one.
    static const PlayerCard* Captain();

    /// True until the guide has led the player through a match against the computer, which plays weakly meanwhile.
    bool IsPractice() const;
    /// Starts the match. False without a profile.
    bool Start();

private:
    std::optional<bool> chosen;  // by this player since the game was started; true: against the computer
    BotSquad OpponentSquad() const;
    void PlayAgain();
    Match::Runtime::MatchPlan NextPlan();
    Match::Runtime::Poster PosterFor(const Match::Runtime::MatchPlan& plan) const;
};

}  // namespace Vorlane
