#pragma once
// A test bench for developers: both sides are played on one phone, with any card at any level, and powers can be used
// at once. Nothing is saved. Only the script command `open "laboratory"` opens it.

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "cards/Catalogue.h"
#include "match_scene/MatchPlan.h"

namespace Vorlane {

/// What is being tested: one card per side, among players without powers.
struct Trial {
    static constexpr int MaxLevel = 100;

    std::array<const PlayerCard*, 2> tested{};  // null in an empty catalogue
    int level = 1;

    static std::vector<const PlayerCard*> Cards();  // all cards, drafts included, sorted by name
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
