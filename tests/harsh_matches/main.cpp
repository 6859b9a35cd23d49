// Whole matches between two phones with bad connections: delays, bursts, disconnects at any message, lost messages
// and killed games. Both phones must end with the same result screen.
//
//     harsh-matches [MATCHES] [FIRST SEED]
//     harsh-matches 3000 --gtest_filter='*.1234'    repeats seed 1234

#include "../online/MatchOnPhones.h"
#include "match_hud/MatchEndScreen.h"

namespace Vorlane {
namespace {

using namespace Match;
using namespace Match::Runtime;

class HarshMatch : public MatchOnPhones {
public:
    explicit HarshMatch(int seed) {
        random = Random(uint64_t(seed));
        hurry = true;
        usePower = 0.6f;
        phoneStarted = [this](int slot) {
            screens[size_t(slot)] = Scenes::Active().Add("Fin du match").Add<MatchEndScreen>();
        };
        transport->disconnectsAt = [this](int, OnlineOp op) {
            return op != OnlineOp::Start && faultsLeft > 0 && Chance(0.01f);
        };
    }

private:
    void TestBody() override {
        Begin();
        eachFrame = [this] { CauseFaults(); };
        const bool ended = PlayToTheEnd(500);
        const auto& verdict = transport->referee->Result();
        if (verdict && verdict->Cancelled()) return ExpectNobodyWaits();
        ASSERT_TRUE(ended) << Describe(0) << "\n" << Describe(1);
        eachFrame = nullptr;
        faultsLeft = 0;
        Wait(3);
        EXPECT_EQ(ResultScreen(0), ResultScreen(1)) << "the match ended by " << transport->referee->Result()->reason;
        EXPECT_EQ(transport->referee->Result()->scores, Of(0).State().scores);
    }

    /// For matches that ended early: the phones never started together, or were both offline for too long.
    void ExpectNobodyWaits() {
        for (int slot : {0, 1}) {
            World::Use here(Of(slot).world);
            EXPECT_FALSE(The<LiveMatch>().Joined()) << "phone " << slot;
        }
    }

    bool Chance(float chance) { return random.Value() < chance; }

    /// Now and then, breaks something on one phone or on both at once.
    void CauseFaults() {
        for (int slot : {0, 1})
            if (disconnectAt[size_t(slot)] > 0 && transport->now >= disconnectAt[size_t(slot)]) {
                disconnectAt[size_t(slot)] = 0;
                transport->Disconnect(slot, random.Range(0.0f, 4.0f));
            }
        if (transport->now < nextFaultAt || faultsLeft == 0 || !transport->referee) return;
        nextFaultAt = transport->now + random.Range(1.0f, 8.0f);
        --faultsLeft;
        const int first = random.Range(0, 2);
        CauseFault(first);
        if (Chance(0.3f)) CauseFault(1 - first);
    }

    void CauseFault(int slot) {
        const float what = random.Value();
        if (what < 0.5f) {
            const double until = transport->now + random.Range(0.3f, 6.0f);
            transport->stalledUntil[size_t(slot)] = until;
            if (Chance(0.5f)) disconnectAt[size_t(slot)] = until + random.Range(0.0f, 0.3f);
        } else if (what < 0.7f) {
            transport->Disconnect(slot, random.Range(0.0f, 4.0f));
        } else if (what < 0.8f) {
            transport->losesEverything[size_t(slot)] = true;
        } else if (what < 0.9f) {
            transport->losesSent[size_t(slot)] = true;
        } else {
            mustRestart[size_t(slot)] = true;
        }
    }

    /// The result screen as text, in a form that is equal on both phones.
    std::string ResultScreen(int slot) {
        World::Use here(Of(slot).world);
        const MatchEndLook& look = screens[size_t(slot)]->Look();
        std::string text = look.score->Text() + ", " + look.turns->Text();
        for (const auto& side : look.sides) {
            text += "\n" + side.name->Text() + ": " + side.shots->Text() + " shots, " + side.accuracy->Text();
            for (const Label* scorer : side.scorers->Object().GetAllInChildren<Label>(Include::Inactive))
                text += ", " + scorer->Text();
        }
        return text;
    }

    std::string Describe(int slot) {
        const MatchState& state = Of(slot).State();
        return fmt::format("phone {}: phase {}, turn {} of side {}, {}-{}", slot, int(state.phase), state.turnIndex,
                           state.activeSlot, state.scores[0], state.scores[1]);
    }

    std::array<Ref<MatchEndScreen>, 2> screens;
    std::array<double, 2> disconnectAt{};
    double nextFaultAt = 0;
    int faultsLeft = 12;  // few enough that no phone is offline for too long
};

}  // namespace
}  // namespace Vorlane

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    const int matches = count > 1 ? std::atoi(arguments[1]) : 100, first = count > 2 ? std::atoi(arguments[2]) : 1;
    for (int seed = first; seed < first + matches; ++seed)
        testing::RegisterTest("HarshMatches", std::to_string(seed).c_str(), nullptr, nullptr, __FILE__, __LINE__,
                              [seed]() -> testing::Test* { return new Vorlane::HarshMatch(seed); });
    return RUN_ALL_TESTS();
}
