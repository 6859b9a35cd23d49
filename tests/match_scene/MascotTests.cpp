/*
 * Checks how the stadium mascots react to goals and turns, blink, and give way to a mascot from a
 * cosmetic set. Each test puts one or two leopards beside the pitch, brings about the event and
 * reads height, scale, material properties or which mascots are active. Most reactions take time,
 * so the lengths of the runs are part of what is checked.
 */
#include "engine/Renderers.h"
#include "match_fx/MascotBlink.h"
#include "match_fx/MatchCosmeticsApplier.h"
#include "match_fx/StadiumMascot.h"
#include "match_scene/PitchFixture.h"
#include "match_setup/MascotModels.h"

namespace Vorlane::Match::Runtime {
namespace {

class Mascots : public PitchTest {
protected:
    StadiumMascot& Add(int side) {
        SceneObject& spot = Scenes::NewObject("Place");
        spot.SetPosition({side ? 11.0f : -11.0f, 0, 3});
        SceneObject& object = spot.AddChild("Mascotte");
        MascotModels::Leopard(object);
        auto& mascot = object.Add<StadiumMascot>();
        mascot.teamSlot = side;
        return mascot;
    }
    /// The greatest height within that time.
    float Highest(const StadiumMascot& mascot, float seconds) {
        float highest = -1;
        // The condition notes the height each time it is asked and is always false, so the match
        // runs for the whole time.
        phone.RunUntil([&] { return highest = std::max(highest, PlaceOf(mascot).y), false; }, seconds);
        return highest;
    }
    static Color Shirt(const StadiumMascot& mascot, const char* property) {
        const auto* value = mascot.Get<Renderer>()->Properties(1).Find(property);
        return value ? std::get<Color>(*value) : Color::Clear;
    }
};

TEST_F(Mascots, ShareTheJoyOfTheirSide) {
    StadiumMascot &home = Add(0), &away = Add(1);
    phone.StartPlay();
    phone.Rules().GoalScored(1, 1);
    EXPECT_GT(Highest(away, 0.5f), 0.4f);
    EXPECT_LT(home.Object().LocalScale().y, 0.9f) << "hangs its head";
    phone.Run(2);
    EXPECT_NEAR(home.Object().LocalScale().y, 1, 0.001f);
    EXPECT_LT(Highest(away, 0.5f), 0.1f);
}

TEST_F(Mascots, GlowWhileTheirSidePlays) {
    StadiumMascot &home = Add(0), &away = Add(1);
    phone.StartPlay();
    for (int side : {0, 1}) {
        phone.GiveTurnTo(side);
        phone.Run(0.6f);
        EXPECT_GT(Shirt(side ? away : home, "_EmissionColor").b, 0.05f);
        // The second round also shows that the glow of the side before has gone out completely.
        EXPECT_EQ(Shirt(side ? home : away, "_EmissionColor").b, 0);
    }
}

TEST_F(Mascots, BlinkNowAndThen) {
    auto& blink = *Add(0).Get<MascotBlink>();
    blink.SetEnabled(false);
    blink.interval = {1, 0.5f};  // the wrong way round: the first value counts for both
    // Switched on again after the change so that the next blink is timed by the new interval: the
    // lids are still open at 0.9 s, shut by 1.2 s and open again within 0.3 s more.
    blink.SetEnabled(true);
    const SceneObject& lids = *blink.Object().FindDeep(MascotBlink::LidsName);
    const auto closed = [&] { return lids.LocalScale().y > 0.5f; };
    phone.Run(0.9f);
    EXPECT_FALSE(closed());
    EXPECT_TRUE(phone.RunUntil(closed, 0.3f));
    EXPECT_TRUE(phone.RunUntil([&] { return !closed(); }, 0.3f));
}

TEST_F(Mascots, RestWhileAnotherOneIsWorn) {
    StadiumMascot &home = Add(0), &away = Add(1);
    CosmeticSet sets[2];
    // Reads the local sets by reference: later changes count at the next Apply, and the source
    // must be cleared before the test ends.
    MatchCosmetics::Source = [&](int slot) { return sets[slot]; };
    auto& applier = phone.Runner().AddSibling<MatchCosmeticsApplier>();
    const auto standing = [&] {
        phone.Step();
        return Scenes::FindAll<StadiumMascot>();
    };
    sets[1].mascot.model = MascotModels::Crab;
    // Applying the same set again must replace the worn mascot, not add another.
    for (int times = 0; times < 2; ++times) {
        applier.Apply();
        // The two are the home leopard and the worn crab; the hidden leopard is not found.
        EXPECT_EQ(standing().size(), 2u);
        EXPECT_TRUE(home.Object().Active());
        EXPECT_FALSE(away.Object().Active());
        const StadiumMascot* worn = standing().back();
        EXPECT_EQ(worn->teamSlot, 1);
        ExpectNear(Flat(PlaceOf(*worn)), {11, 0, 3}, 0.1f);
    }
    sets[1] = {};
    applier.Apply();
    EXPECT_TRUE(away.Object().Active());
    EXPECT_EQ(standing().size(), 2u);
    MatchCosmetics::Source = nullptr;
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
