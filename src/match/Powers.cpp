#include "match/Powers.h"

namespace Vorlane::Match {

namespace {

using enum PowerId;
using Kind = PowerActionKind;
using When = PowerTrigger;
using At = PowerTarget;

// To add a power, add a value to PowerId and a row here; the tests then name the picture, sound and texts that are
// missing. Columns: id, word, action, trigger, target, turns, magnitude, reach, bonus seconds, freeze, essence, dearer
// with turns, rides on the shot
//
// Phones with an older table would play another match, so a changed power needs a new MatchProtocol.
constexpr PionPower Table[] = {
    {Roots, "Roots", Kind::None, When::OnEvent, At::Opponents, 1, 0, 0, 0, 18, 6, true, false},
    {Eruption, "Eruption", Kind::Shot, When::DuringShot, At::Ball, 0, 60, 0, 0, 12, 5, true, false},
    {RockPrison, "RockPrison", Kind::None, When::Instant, At::Opponents, 2, 0, 2.89f, 0, 18, 5, true, false},
    {StoneField, "StoneField", Kind::None, When::Instant, At::Arena, 4, 20, 0, 0, 18, 6, false, false},
    {RockSphere, "RockSphere", Kind::Shot, When::DuringShot, At::Ball, 0, 0, 0, 0, 12, 8, true, false},
    {ForestSanctuary, "ForestSanctuary", Kind::None, When::Instant, At::Allies, 2, 20, 0, 0, 18, 6, false, false},
    {RattanWeave, "RattanWeave", Kind::Pass, When::DuringShot, At::Allies, 0, 0, 0, 8, 12, 6, false, true},
    {MoabiWall, "MoabiWall", Kind::None, When::OnEvent, At::Ball, 1, 0, 0, 0, 12, 7, true, false},
    {BambooBurst, "BambooBurst", Kind::None, When::Instant, At::Opponents, 0, 0, 3.5f, 0, 18, 5, false, false},
    {FernVeil, "FernVeil", Kind::Shot, When::DuringShot, At::Self, 0, 0, 0, 0, 12, 4, false, true},
};

}  // namespace

std::span<const PionPower> PionPower::All() {
    return Table;
}

PionPower PionPower::For(PowerId id) {
    const auto row = std::ranges::find(Table, id, &PionPower::id);
    return row == std::end(Table) ? PionPower{} : *row;
}

int PionPower::EssenceCost() const {
    return PowerEssenceCosts::Units(id, turns);
}

int PionPower::EnergyCost() const {
    return EssenceCost() * PowerEssenceCosts::PointsPerEssence;
}

int PowerEssenceCosts::Units(PowerId id, int opponentTurns) {
    const PionPower power = PionPower::For(id);
    const int lasting = opponentTurns <= 0 ? -1 : opponentTurns >= 3 ? 1 : 0;
    return power.essence + (power.dearerWithTurns ? lasting : 0);
}

bool PowerEssenceCosts::CanAfford(PowerId id, int reserve) {
    const int cost = PionPower::For(id).EnergyCost();
    return cost > 0 && reserve >= cost;
}

bool PowerEssenceCosts::TrySpend(PowerId id, int reserve, int& remaining) {
    remaining = reserve;
    if (!CanAfford(id, reserve)) return false;
    remaining = std::min(reserve, Capacity) - PionPower::For(id).EnergyCost();
    return true;
}

int PowerEssenceCosts::Calculate(int mainEffect, int scope, int opponentTurns, int additionalEffects) {
    const int duration = opponentTurns <= 0 ? 2 : opponentTurns < 3 ? 3 : 4;
    return std::clamp(
        std::clamp(mainEffect, 0, 3) + std::clamp(scope, 0, 2) + std::clamp(additionalEffects, 0, 10) + duration, 3,
        10);
}

}  // namespace Vorlane::Match
