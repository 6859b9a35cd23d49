/*
 * Deals powers to the two sides of a plan from one shared set of cards. `Deal` only installs squad
 * builders; the drawing happens when a builder is called, and whichever side asks first counts as
 * the first.
 */
#include "match_scene/SandboxCards.h"

#include <utility>

#include "base/Random.h"
#include "match/ProceduralSquadSource.h"

namespace Vorlane::Match::Runtime {

void SandboxCards::Deal(MatchPlan& plan) {
    const auto cards = std::make_shared<SandboxCards>();
    // Shared by the builders of both sides, which keep it alive after `Deal` returns. With
    // separate sets, both sides could draw the same power.
    for (Side& side : plan.sides)
        side.squad = [cards, team = side.teamId](auto pions) { return cards->LineUp(team, pions); };
}

MatchLineup SandboxCards::LineUp(int teamId, std::span<const PionSlotRequest> pions) {
    MatchLineup lineup = ProceduralSquadSource::BuildLineup(teamId, pions);
    for (size_t place = 0; place < lineup.players.size(); ++place) {
        LineupSlot& player = lineup.players[place];
        player.power = Draw(place % Places);
        player.cardId = "Pouvoir " + std::to_string(int(player.power));
    }
    return lineup;
}

/// There are two powers for each position, from the keeper outwards: the first side gets one at random, the second side
/// the other.
PowerId SandboxCards::Draw(size_t place) {
    using enum PowerId;
    constexpr std::pair<PowerId, PowerId> Cards[Places] = {
        {MoabiWall, StoneField}, {ForestSanctuary, RockPrison}, {Roots, BambooBurst},
        {RattanWeave, FernVeil}, {Eruption, RockSphere},
    };
    // Taking the remaining card empties the place. If the first side drew `StoneField` at place 0,
    // the second gets `MoabiWall`, and a third draw there would be random again.
    if (left[place] != None) return std::exchange(left[place], None);
    auto [drawn, other] = Cards[place];
    if (Random::Shared().Range(0, 2)) std::swap(drawn, other);
    left[place] = other;
    return drawn;
}

}  // namespace Vorlane::Match::Runtime
