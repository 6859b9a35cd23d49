#pragma once
// A test bench for cards: both sides are played on one phone, any card stands on the pitch at any level, and its power
// can be used at once. Nothing is recorded. `open "laboratory"` leads there; no screen does.

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "cards/Catalogue.h"
#include "match_scene/MatchPlan.h"

namespace Vorlane {

/// What is under trial: one card a side, among people without powers.
struct Trial {
    static constexpr int MaxLevel = 100;

    std::array<const PlayerCard*, 2> tested{};  // null in an empty catalogue
    int level = 1;

    static std::vector<const PlayerCard*> Cards();  // all of the game, drafts included, by name
    static Trial First();
    Match::MatchLineup LineUp(int slot, std::span<const Match::PionSlotRequest> pions) const;
};

class LaboratoryLead : public Match::Runtime::MatchLead {
public:
    static Match::Runtime::MatchPlan Plan();

    explicit LaboratoryLead(std::shared_ptr<Trial> trial) : trial(std::move(trial)) {}

    Task<> Prepare(Match::Runtime::MatchRunner& match) override;

private:
    std::shared_ptr<Trial> trial;
};

void RegisterLaboratory();

}  // namespace Vorlane
