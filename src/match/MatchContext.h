#pragma once
// Who plays a match: two sides, slot 0 and slot 1, and which of them sits at this device.

#include <string>
#include <vector>

#include "match/Formation.h"
#include "match/MatchEnums.h"
#include "match/PowerId.h"
#include "match/Ratings.h"

namespace Vorlane::Match {

/// One piece of a lineup and the card it plays with.
struct LineupSlot {
    int pionId = 0;
    int playerId = 0;
    std::string displayName;
    PlayerRole role = PlayerRole::Gardien;
    std::string cardId;
    int level = 0;
    PionRatings ratings;
    PowerId power = PowerId::None;  // the power on the card

    bool operator==(const LineupSlot&) const = default;
    VORLANE_RECORD(pionId, playerId, displayName, role, cardId, level, ratings, power)
};

/// A piece on the pitch that needs a player from a squad source.
struct PionSlotRequest {
    int pionId = 0;
    PlayerRole role = PlayerRole::Gardien;
};

struct MatchLineup {
    std::vector<LineupSlot> players;

    int Count() const { return int(players.size()); }
    /// Null when the piece isn't in the lineup.
    const LineupSlot* Find(int pionId) const;
    /// The mean of power, glide and stability; 50 for an empty lineup.
    int OverallRating() const;

    bool operator==(const MatchLineup&) const = default;
    VORLANE_RECORD(players)
};

/// The getters treat every slot except 0 as slot 1.
struct MatchContext {
    int localSlot = 0;
    int teamIdSlot0 = 0, teamIdSlot1 = 0;
    std::string teamNameSlot0, teamNameSlot1;
    std::string playerNameSlot0, playerNameSlot1;
    MatchLineup lineupSlot0, lineupSlot1;
    Formation formationSlot0 = Formation::Default(), formationSlot1 = Formation::Default();
    OpponentKind opponentKind = OpponentKind::Ai;

    bool IsPlayedHere(int slot) const { return slot == localSlot || opponentKind == OpponentKind::LocalHotSeat; }
    int OpponentSlot() const { return localSlot == 0 ? 1 : 0; }
    int GetTeamId(int slot) const { return slot ? teamIdSlot1 : teamIdSlot0; }
    const std::string& GetTeamName(int slot) const { return slot ? teamNameSlot1 : teamNameSlot0; }
    const std::string& GetPlayerName(int slot) const { return slot ? playerNameSlot1 : playerNameSlot0; }
    const MatchLineup& GetLineup(int slot) const { return slot ? lineupSlot1 : lineupSlot0; }
    const Formation& GetFormation(int slot) const { return slot ? formationSlot1 : formationSlot0; }
    void SetLineup(int slot, MatchLineup lineup) { (slot ? lineupSlot1 : lineupSlot0) = std::move(lineup); }
    void SetFormation(int slot, Formation formation) {
        (slot ? formationSlot1 : formationSlot0) = std::move(formation);
    }
    /// The player's name, or the team's, or "Joueur 1" and "Joueur 2".
    std::string GetDisplayLabel(int slot) const;
};

}  // namespace Vorlane::Match
