#pragma once
#include <array>
#include <optional>
#include <string>

#include "cards/PlayerCollection.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

/// Who plays on one side, as the server's own records have them.
struct MatchSeat {
    OnlinePlayer player;     // as both phones are told
    PlayerCollection cards;  // a person's, with the squad and the formation that play

    bool IsPerson() const { return !player.bot; }
};

/// A stage of the campaign and what its match brings. The campaign is closed: only tests play any.
struct CampaignTrial {
    AdventureStage stage;
    AdventureResult result;

    VORLANE_RECORD(stage, result)
};

/// A person who meets the computer has slot 0: that phone plays both sides.
struct MatchTerms {
    std::string mode = "ranked";
    OnlineConfig config;
    std::optional<OnlineTournamentInfo> tournament;
    std::optional<CampaignTrial> campaign;
    std::array<MatchSeat, 2> seats;

    bool AgainstComputer() const { return !seats[1].IsPerson(); }
    /// As that slot's phone is told it.
    OnlineStartMessage StartFor(int slot) const;
};

}  // namespace Vorlane
