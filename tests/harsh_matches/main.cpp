// Whole matches between two phones with bad connections: delays, bursts, disconnects at any message, lost messages,
// killed games, and games in the background. Both phones must end with the same result screen, show the server's time
// on the way, and be able to search for another match.
//
//     harsh-matches [MATCHES] [FIRST SEED]
//     harsh-matches 3000 --gtest_filter='*.1234'    repeats seed 1234

#include "../online/MatchOnPhones.h"
#include "match_hud/MatchEndScreen.h"
#include "online/OnlinePlay.h"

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
            The<OnlinePlay>();  // follows the match from its start
        };
        transport->disconnectsAt = [this](int, OnlineOp op) {
            return op != OnlineOp::Start && faultsLeft > 0 && Chance(0.01f);
        };
    }

private:
    void TestBody() override {
        Begin();
        eachFrame = [this] {
            CauseFaults();
            for (int slot : {0, 1}) CheckClock(slot), ReturnFromHome(slot);
        };
        const bool ended = PlayToTheEnd(500);
        const auto& verdict = transport->referee->Result();
        if (verdict && verdict->Cancelled()) return ExpectNewSearches();
        ASSERT_TRUE(ended) << Describe(0) << "\n" << Describe(1);
        eachFrame = nullptr;
        faultsLeft = 0;
        asleepUntil = {};
        Wait(3);
        EXPECT_EQ(ResultScreen(0), ResultScreen(1)) << "the match ended by " << transport->referee->Result()->reason;
        EXPECT_EQ(transport->referee->Result()->scores, Of(0).State().scores);
        ExpectNewSearches();
    }

    /// Whatever happened in a match, both players can look for the next one.
    void ExpectNewSearches() {
        faultsLeft = 0;
        asleepUntil = {};
        transport->losesEverything = transport->losesSent = {};
        for (int slot : {0, 1}) {
            StepUntil([&] { return transport->Connected(slot); }, 40);
            World::Use here(Of(slot).world);
            EXPECT_FALSE(The<LiveMatch>().Joined()) << "phone " << slot;
            The<OnlinePlay>().Search();
        }
        EXPECT_TRUE(StepUntil([&] { return transport->searches[0] && transport->searches[1]; }, 15))
            << transport->searches[0] << " and " << transport->searches[1] << " searches";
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

    /// Half a second after a sleep, the phone shows what the server will grant; after other faults, a ping later.
    void CheckClock(int slot) {
        constexpr double UntilPing = 2.5;
        const size_t phone = size_t(slot);
        const bool lineIsBad = !transport->Connected(slot) || transport->stalledUntil[phone] > transport->now ||
                               transport->losesEverything[phone] || transport->losesSent[phone];
        const auto error = ClockError(slot);
        double& right = clockRightAt[phone];
        if (lineIsBad) right = transport->now + UntilPing;
        if (Asleep(slot) || !error || std::abs(*error) < 0.5) right = std::max(right, transport->now);
        if (transport->now - right < 0.5 || clockWasWrong) return;
        clockWasWrong = true;
        ADD_FAILURE() << "at " << transport->now << " s, phone " << slot << " shows " << *error << " s too much";
    }

    /// After a long disconnect, the phone has left the match. The home screen resumes it.
    void ReturnFromHome(int slot) {
        World::Use here(Of(slot).world);
        const bool left = Of(slot).State().phase != MatchPhase::Finished && !The<LiveMatch>().Joined() &&
                          !LiveMatch::Unfinished().empty();
        mustRestart[size_t(slot)] |= left && transport->Connected(slot) && !Asleep(slot);
    }

    void CauseFault(int slot) {
        const float what = random.Value();
        if (what < 0.15f) {
            Sleep(slot, random.Range(3.0f, 20.0f));
        } else if (what < 0.5f) {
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
    std::array<double, 2> disconnectAt{}, clockRightAt{};
    bool clockWasWrong = false;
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
