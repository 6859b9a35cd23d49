/*
 * Gives made-up players card ids that stand for powers. The ids are written over a procedural
 * lineup, and PowerOf turns them back into powers for MatchCards, so both directions rest on
 * CardOf.
 */
#include "match_scene/DealtCards.h"

#include <utility>

#include "base/Random.h"
#include "match/ProceduralSquadSource.h"
#include "match_scene/MatchCards.h"

namespace Vorlane::Match::Runtime {

static std::string CardOf(PowerId power) {
    return "Pouvoir " + std::to_string(int(power));
}

static PowerId PowerOf(const std::string& cardId) {
    // Relies on the powers from Roots to FernVeil having consecutive numbers.
    for (PowerId power = PowerId::Roots; power <= PowerId::FernVeil; power = PowerId(int(power) + 1))
        if (cardId == CardOf(power)) return power;
    return PowerId::None;
}

void DealtCards::FillServices() {
    MatchServices::SquadSource = std::make_shared<DealtCards>();
    MatchCards::PowerFor = PowerOf;
}

std::optional<MatchLineup> DealtCards::BuildLineup(int teamId, std::span<const PionSlotRequest> pions) {
    auto lineup = ProceduralSquadSource().BuildLineup(teamId, pions);
    for (size_t place = 0; place < lineup->players.size(); ++place)
        lineup->players[place].cardId = CardOf(Draw(place % Places));
    return lineup;
}

/// Two cards lie at each place, from the keeper outwards: chance gives one to the first side that asks, the other side
/// gets the other.
PowerId DealtCards::Draw(size_t place) {
    using enum PowerId;
    constexpr std::pair<PowerId, PowerId> Cards[Places] = {
        {MoabiWall, StoneField}, {ForestSanctuary, RockPrison}, {Roots, BambooBurst},
        {RattanWeave, FernVeil}, {Eruption, RockSphere},
    };
    // Taking the leftover also empties the place. If Roots was drawn at place 2, the next call
    // gets BambooBurst and the one after that draws afresh.
    if (left[place] != None) return std::exchange(left[place], None);
    auto [drawn, other] = Cards[place];
    if (Random::Shared().Range(0, 2)) std::swap(drawn, other);
    left[place] = other;
    return drawn;
}

}  // namespace Vorlane::Match::Runtime
