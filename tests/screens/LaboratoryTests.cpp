/*
 * Opens the laboratory, where powers are tried out in a match scene, and gives the bench its
 * commands directly. The bench passes them to the running match and reports the outcome in its
 * notice, which the tests compare with the match's own state. The scene and the match setup must
 * be registered before the window opens, and the bench is looked up only after the scene has had
 * time to load.
 */
#include "ScreenFixture.h"
#include "engine/Physics.h"
#include "laboratory/LaboratoryBench.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"
#include "match_setup/MatchSetup.h"
#include "scenes/Scenes.h"

using namespace Vorlane;
using Match::PowerId;
using Match::Runtime::ArenaSetup;
using Match::Runtime::Matches;
using Match::Runtime::MatchRunner;

namespace {

class Laboratory : public ScreenTest {
protected:
    Laboratory() {
        Scenes::Register("MatchSandbox", BuildMatchSandbox);
        SetUpMatches();
        RegisterLaboratory();
        Windows::Open("laboratory");
        Wait(6);
        bench = Scenes::FindFirst<LaboratoryBench>();
    }
    /// Places an opponent next to the defender who carries the bamboo power, because it reaches only close pieces.
    void Approach() {
        const ArenaSetup& arena = *Scenes::FindFirst<MatchRunner>()->arena;
        const Vec3 caster = arena.OrderedTeam(0)[1]->Object().Position();
        arena.OrderedTeam(1)[1]->Place(caster + Vec3{2, 0, 0});
        // Place moves the piece, but the physics engine must learn of it before the power is used
        // in the same frame.
        Physics::SyncTransforms();
    }
    const Match::MatchState& State() { return Scenes::FindFirst<MatchRunner>()->State(); }

    Ref<LaboratoryBench> bench;
};

}  // namespace

TEST_F(Laboratory, CastsEveryPower) {
    ASSERT_TRUE(bench);
    std::set<PowerId> cast;
    for (const PlayerCard* card : Trial::Cards()) {
        // Skips cards without a power and those whose power was already tried: insert reports
        // false in second for a duplicate. Each power is thus cast once, with the first card that
        // has it.
        if (card->power == PowerId::None || !cast.insert(card->power).second) continue;
        bench->Test(*card);
        Wait(0.2f);
        bench->PlaceTarget();
        if (card->power == PowerId::BambooBurst) Approach();
        bench->UsePower();
        EXPECT_EQ(bench->Notice(), "Pouvoir activé : " + card->ShortName()) << card->id;
    }
    EXPECT_EQ(cast.size(), 10u);
}

TEST_F(Laboratory, CommandsWaitForTheEndOfAShot) {
    ASSERT_TRUE(bench);
    // Levels outside the range are moved to its nearest end: 0 becomes 1, and 101 becomes
    // MaxLevel.
    bench->SetLevel(0);
    EXPECT_EQ(bench->trial->level, 1);
    bench->SetLevel(101);
    EXPECT_EQ(bench->trial->level, Trial::MaxLevel);
    Wait(0.2f);
    auto* runner = Scenes::FindFirst<MatchRunner>();
    const int pion = runner->arena->OrderedTeam(0)[1]->pionId;
    Match::ShotRejection rejection;
    // The shot goes straight to the simulation, and no time passes before UsePower, so the command
    // surely arrives during the movement.
    ASSERT_TRUE(runner->Simulation().TryApplyShot(
        {.turnIndex = State().turnIndex, .pionId = pion, .dirX = 1, .power = 0.5f}, rejection));
    bench->UsePower();
    EXPECT_EQ(bench->Notice(), "Attends la fin du mouvement avant d’utiliser cette commande.");
    // A refused command must cost nothing, so the essence is still full.
    EXPECT_EQ(runner->Powers().Essence(0), 100);
}
