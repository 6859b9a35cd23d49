#pragma once
#include <optional>
#include <set>
#include <span>

#include "cards/PlayerCollection.h"
#include "match/MatchContext.h"
#include "protocol/MatchRules.h"

namespace Vorlane {

/// Which cards an online match allows; by default all.
struct CardLimits {
    std::optional<CollectionRarity> maxRarity;
    Kingdom kingdom = Kingdom::Inconnu;  // the only one allowed; Inconnu is any
    int maxLevel = 0;                    // 0: no cap
    int fixedLevel = 0;                  // 0: each card's own

    static CardLimits Of(const OnlineConfig& rules);
    bool Allows(const PlayerCard& card) const;
    int LevelFor(int ownLevel) const;
};

/// Makes a lineup out of a player's cards.
struct CardSquadSource {
    static constexpr int IdBase = 900000, IdRange = 90000;

    /// A card's player id, the same on every phone.
    static int PlayerId(std::string_view cardId);
    /// The card with that player id among these; empty if there is none.
    static std::string CardOf(int playerId, std::span<const std::string> squad);

    /// None when too few cards are allowed. A squad of the right size with its keeper first keeps its order; otherwise
    /// cards get their places by role.
    static std::optional<Match::MatchLineup> BuildLineup(const PlayerCollection& owner,
                                                         std::span<const std::string> squad, const CardLimits& limits,
                                                         std::span<const Match::PionSlotRequest> pions);

    /// The first free card of the role, else the first free one; −1 when none is left.
    static int Take(std::span<const PlayerCard* const> cards, Match::PlayerRole role, std::set<int>& used);
    static Match::LineupSlot SlotFor(int pionId, const PlayerCard& card, int level, const Match::PionRatings& ratings);
};

}  // namespace Vorlane
