#include "match/Powers.h"

namespace Vorlane::Match {

PionPower PionPower::For(PowerId id) {
    using enum PowerId;
    using Kind = PowerActionKind;
    using When = PowerTrigger;
    using At = PowerTarget;
    switch (id) {  // ... trigger, target, charges, turns, magnitude, freeze in tenths of a second
        case Roots: return {Kind::None, id, When::OnEvent, At::Opponents, 1, 1, 0, 18};
        case Eruption: return {Kind::Shot, id, When::DuringShot, At::Ball, 2, 0, 60, 12};
        case RockPrison: return {Kind::None, id, When::Instant, At::Opponents, 1, 2, 0, 18};
        case StoneField: return {Kind::None, id, When::Instant, At::Arena, 1, 4, 0, 18};
        case RockSphere: return {Kind::Shot, id, When::DuringShot, At::Ball, 1, 0, 0, 12};
        case ForestSanctuary: return {Kind::None, id, When::Instant, At::Allies, 1, 2, 20, 18};
        case RattanWeave: return {Kind::Pass, id, When::DuringShot, At::Allies, 1, 0, 0, 12};
        case MoabiWall: return {Kind::None, id, When::OnEvent, At::Ball, 1, 1, 0, 12};
        case BambooBurst: return {Kind::None, id, When::Instant, At::Opponents, 1, 0, 0, 18};
        case FernVeil: return {Kind::Shot, id, When::DuringShot, At::Self, 1, 0, 0, 12};
        default: return {};
    }
}

int PionPower::EssenceCost() const {
    return PowerEssenceCosts::Units(id, turns);
}

int PionPower::EnergyCost() const {
    return EssenceCost() * PowerEssenceCosts::PointsPerEssence;
}

int PowerEssenceCosts::Units(PowerId id, int opponentTurns) {
    const int lasting = opponentTurns <= 0 ? -1 : opponentTurns >= 3 ? 1 : 0;
    switch (id) {
        case PowerId::StoneField:
        case PowerId::ForestSanctuary:
        case PowerId::RattanWeave: return 6;
        case PowerId::BambooBurst: return 5;
        case PowerId::FernVeil: return 4;
        case PowerId::Roots: return 6 + lasting;
        case PowerId::Eruption:
        case PowerId::RockPrison: return 5 + lasting;
        case PowerId::RockSphere: return 8 + lasting;
        case PowerId::MoabiWall: return 7 + lasting;
        default: return 0;
    }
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
