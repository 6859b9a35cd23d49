#pragma once
#include <array>
#include <optional>
#include <string>

#include "cards/PlayerCollection.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

/// One side's player, from the server's own records.
struct MatchSeat {
    OnlinePlayer player;              // as sent to both phones
    PlayerCollection cards;           // only for persons; with the squad and formation of this match
    std::vector<std::string> usedUp;  // accounts with whom another match today doesn't count

    bool IsPerson() const { return !player.bot; }
};

/// A campaign stage, and the result to report for its match. The campaign is closed: only tests use this.
struct CampaignTrial {
    AdventureStage stage;
    AdventureResult result;

    VORLANE_RECORD(stage, result)
};

/// Who plays a match, and by which rules. Against the computer, the person has slot 0, and that phone plays both sides.
struct MatchTerms {
    std::string mode = "ranked";
    OnlineConfig config;
    std::optional<OnlineTournamentInfo> tournament;
    std::optional<CampaignTrial> campaign;
    bool friendly = false;  // a match that usually counts, but these two have met too often today
    std::array<MatchSeat, 2> seats;

    bool AgainstComputer() const { return !seats[1].IsPerson(); }
    /// The start message for that slot's phone.
    OnlineStartMessage StartFor(int slot) const;
};

}  // namespace Vorlane
