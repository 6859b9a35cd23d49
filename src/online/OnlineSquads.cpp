/*
 * Turns the cards in server messages into lineups for the pitch. Both conversions pass ratings and
 * roles through the same clamps, so values outside the known range never reach a lineup. `Checked`
 * matches cards to pieces by piece id, while `OfComputer` pairs a roster with the current pieces
 * by position and leaves bots without a roster to `BotSquad`.
 */
#include "online/OnlineSquads.h"

#include <algorithm>

namespace Vorlane {

using namespace Match;

namespace {

// Serves both message types, which share these field names. The values are passed by position, so
// their order must follow that of `PionRatings`.
template <class Card>
PionRatings RatingsOf(const Card& card) {
    const auto fit = [](int value) { return std::clamp(value, 0, PionRatings::Maximum); };
    return {fit(card.power), fit(card.glide), fit(card.stability), fit(card.control), fit(card.strike)};
}

// Compares the roles as numbers, which relies on Gardien being the lowest and Attaquant the
// highest. Anything outside becomes the nearer of the two.
PlayerRole Known(PlayerRole role) {
    return PlayerRole(std::clamp(int(role), int(PlayerRole::Gardien), int(PlayerRole::Attaquant)));
}

}  // namespace

MatchLineup OnlineSquads::Checked(const LineupMessage& message, const MatchLineup& current) {
    MatchLineup lineup;
    for (const LineupCard& card : message.lineup) {
        // The piece's present state supplies the level if the message has none: level 0 for a
        // piece now at 7 keeps 7, and a new piece gets 0.
        const LineupSlot* before = current.Find(card.pion);
        const PlayerCard* known = CollectionCatalog::FindPlayer(card.card);
        lineup.players.push_back({.pionId = card.pion,
                                  .playerId = CardSquadSource::PlayerId(card.card),
                                  .displayName = card.name.empty() ? card.card : card.name,
                                  .role = Known(card.role),
                                  .cardId = card.card,
                                  .level = card.level > 0 ? card.level
                                           : before       ? before->level
                                                          : 0,
                                  .ratings = RatingsOf(card),
                                  .power = known ? known->power : PowerId::None});
    }
    // Runs after the message's cards, so that only pieces it didn't mention are carried over
    // unchanged.
    for (const LineupSlot& piece : current.players)
        if (!lineup.Find(piece.pionId)) lineup.players.push_back(piece);
    return lineup;
}

std::optional<MatchLineup> OnlineSquads::OfComputer(const OnlinePlayer& computer, const MatchLineup& current) {
    if (!computer.cpu_roster || computer.cpu_roster->empty()) return OfBot(computer).Build(current);
    MatchLineup lineup;
    // The shorter list decides, which keeps the index valid in both: of five roster members only
    // the first three play when there are three pieces.
    const size_t count = std::min(computer.cpu_roster->size(), current.players.size());
    for (size_t i = 0; i < count; ++i) {
        const OnlineCpuPlayer& player = (*computer.cpu_roster)[i];
        lineup.players.push_back({.pionId = current.players[i].pionId,
                                  .playerId = CardSquadSource::PlayerId(player.id),
                                  .displayName = player.name,
                                  .role = Known(player.role),
                                  .cardId = player.id,
                                  .level = player.level,
                                  .ratings = RatingsOf(player)});
    }
    return lineup;
}

}  // namespace Vorlane
