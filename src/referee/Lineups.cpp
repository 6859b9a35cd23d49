/*
 * Works out the lineup that a seat really plays, from what it announced and what its collection
 * and the rules permit. Check settles the formation, collects the permitted cards, hands out the
 * announced ones and fills the remaining places from what is left. Of each announced card, only
 * the id and the piece are used; level and ratings are worked out again from the collection.
 * PowerOf then reads a piece's power from such a lineup.
 */
#include "referee/Lineups.h"

#include <algorithm>

#include "cards/CardProgression.h"
#include "cards/CardSquadSource.h"
#include "match/Pieces.h"

namespace Vorlane {

using Match::Formation;

namespace {

using Cards = std::vector<const PlayerCard*>;

/// The cards of the squad that may play, each once.
Cards Permitted(const PlayerCollection& owner, const CardLimits& limits) {
    Cards cards;
    for (const std::string& id : owner.squad) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        const bool fits = card && owner.Has(id) && limits.Allows(*card);
        if (fits && std::ranges::find(cards, card) == cards.end()) cards.push_back(card);
    }
    return cards;
}

Formation FormationOf(const MatchSeat& seat, const OnlineConfig& rules, const std::string& announced) {
    const auto fits = [&](const std::optional<Formation>& formation) {
        return formation && formation->TotalPlayers() == rules.pions;
    };
    // The announced formation comes first, then the seat's own. Either must parse and have exactly
    // as many players as the rules ask for, or else the default is fitted to that number.
    if (const auto formation = Formation::TryParse(announced); fits(formation)) return *formation;
    if (const auto formation = Formation::TryParse(seat.cards.formation); fits(formation)) return *formation;
    return Formation::Default().Fit(rules.pions);
}

LineupCard Describe(const PlayerCollection& owner, const CardLimits& limits, int pion, const PlayerCard& card) {
    const int level = limits.LevelFor(CardProgression::LevelOf(owner, card));
    const auto ratings = CardProgression::RatingsAtLevel(owner, card, level);
    return {.pion = pion,
            .card = card.id,
            .name = card.ShortName(),
            .role = card.role,
            .power = ratings.power,
            .glide = ratings.glide,
            .stability = ratings.stability,
            .control = ratings.control,
            .strike = ratings.strike,
            .level = level};
}

/// Gives each piece its announced card, unless another piece has it already.
Cards TakeAnnounced(Cards& free, const LineupMessage& announced, int firstPion, int count) {
    Cards taken(size_t(count), nullptr);
    for (const LineupCard& choice : announced.lineup) {
        const auto card = std::ranges::find(free, choice.card, &PlayerCard::id);
        // If the first piece is 5 and there are 5 of them, piece 7 gets place 2 and piece 10 is
        // skipped. When two entries name the same piece or the same card, the first valid one
        // wins.
        const int place = choice.pion - firstPion;
        if (card == free.end() || place < 0 || place >= count || taken[size_t(place)]) continue;
        taken[size_t(place)] = *card;
        free.erase(card);
    }
    return taken;
}

}  // namespace

LineupMessage Lineups::Check(const MatchSeat& seat, int slot, const OnlineConfig& rules,
                             const LineupMessage& announced) {
    const CardLimits limits = CardLimits::Of(rules);
    const Formation formation = FormationOf(seat, rules, announced.formation);
    Cards free = Permitted(seat.cards, limits);
    // Comes before the filling below, which could otherwise give away a card that was announced
    // for a later piece.
    const Cards chosen = TakeAnnounced(free, announced, Match::Pieces::Id(slot, 0), rules.pions);

    LineupMessage lineup{.slot = slot, .formation = formation.Label()};
    std::set<int> used;
    for (int i = 0; i < rules.pions; ++i) {
        const PlayerCard* card = chosen[size_t(i)];
        if (!card)
            if (const int taken = CardSquadSource::Take(free, formation.RoleAt(i), used); taken >= 0)
                card = free[size_t(taken)];
        if (card) lineup.lineup.push_back(Describe(seat.cards, limits, Match::Pieces::Id(slot, i), *card));
    }
    return lineup;
}

Match::PowerId Lineups::PowerOf(const LineupMessage& lineup, int pion) {
    // A piece without a card has no entry and so no power.
    const auto entry = std::ranges::find(lineup.lineup, pion, &LineupCard::pion);
    const PlayerCard* card = entry == lineup.lineup.end() ? nullptr : CollectionCatalog::FindPlayer(entry->card);
    return card ? card->power : Match::PowerId::None;
}

}  // namespace Vorlane
