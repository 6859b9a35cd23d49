// After a reconnect or restart, a match has to continue exactly as it does without one.

#include <stdexcept>

#include "MatchOnPhones.h"
#include "cards/Catalogue.h"
#include "match/PowerGeometry.h"
#include "match_hud/MatchHudView.h"
#include "match_scene/BallDissolve.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

using namespace Match;
using namespace Match::Runtime;

// Plays one short match several times per scenario, first undisturbed and then once per fault, and
// expects the same course each time. The constructor of ShortMatch plays the whole match: it
// prepares the pitch, runs the scenario's action, causes the fault and plays the closing shots.
// What remains are the snapshots and the started turns, which the test compares entry by entry
// with those of the undisturbed run. That works only because the runs share the random seed, the
// placement and the rule that picks each shooter.
constexpr Vec2 Ahead{1, 0};

/// What a player sees while aiming the next shot.
struct Snapshot {
    std::vector<Vec2> positions;  // the ball's comes first
    std::string status;
};

enum class Fault {
    None,
    Disconnect,           // right after the action
    Restart,              // the game is killed right after the action
    OfflineDuringAction,  // the phone learns of the action after the reconnect
};

/// One short match: side 0 acts, one phone is cut off, and three more shots are played.
class ShortMatch : public MatchOnPhones {
public:
    // The two steps are member function pointers, called on the match under construction. The
    // defaults let a scenario consist of a name and a power alone: it then just uses that power.
    struct Scenario {
        const char* name;
        PowerId power = PowerId::None;
        void (ShortMatch::*action)() = &ShortMatch::UsePower;
        void (ShortMatch::*preparation)() = nullptr;  // played first, with both phones online
    };

    // Three shots give four moments with two phones each, so 8 entries. Entry i belongs to phone i
    // % 2 after i / 2 shots; entry 5 is phone 1 after two shots.
    std::vector<Snapshot> snapshots;             // of both phones, before each shot and after the last one
    // As a set, it holds a turn once even if both phones start it or one phone starts it again.
    std::set<std::pair<int, int>> turnsStarted;  // turn and side, on any phone, even for a single frame

    ShortMatch(const Scenario& scenario, Fault fault, int slot) {
        Random::SeedShared(1);  // fixed seed: stone walls are placed at random
        transport->terms.config = LongMatch;
        SetSquads(scenario.power);
        // Set before Begin, because Observe also creates the score boards that TakeSnapshot reads.
        phoneStarted = [this](int phone) { Observe(phone); };
        Begin();
        WaitUntilInSync();
        PlacePieces(scenario.power);
        if (scenario.preparation) (this->*scenario.preparation)();

        // This has to come before the action, or the phone would still learn of it directly. The
        // long 60 covers the action; the call after it, with 0.2, lets the phone return soon.
        if (fault == Fault::OfflineDuringAction) transport->Disconnect(slot, 60);
        (this->*scenario.action)();
        // The fault comes slightly after the action. For BeginFoul, which returns 0.3 into its
        // shot, that is 0.4 after the shot began.
        Wait(0.1);
        if (fault == Fault::Disconnect || fault == Fault::OfflineDuringAction) transport->Disconnect(slot, 0.2);
        if (fault == Fault::Restart) Restart(slot);
        for (int shot = 0; shot < 3; ++shot) {
            TakeSnapshot();
            ShootAtBall();
        }
        TakeSnapshot();
    }

    // --- actions of side 0 ---
    void UsePower() {
        World::Use here(Of(0).world);
        EXPECT_TRUE(Of(0).Runner().Powers().Use(caster));
    }
    void Foul() {
        // Aims at opponent 8 and past the ball. From (-5, 0) towards (-4.4, 1.3), the path passes
        // the ball at (-3.8, 0) at a distance of about 1.09, so the opponent is hit first and side
        // 1 is owed a turn.
        Of(0).Shoot(caster, Of(0).At(8) - Of(0).At(caster), 0.3f);
        EndShot();
        EXPECT_EQ(Of(0).Rules().OwedTurns()[1], 1);
    }
    /// The phone is cut off while the shot that commits the foul is still running.
    void BeginFoul() {
        Of(0).Shoot(caster, Of(0).At(8) - Of(0).At(caster), 0.9f);
        Wait(0.3);
    }
    // The received pass keeps side 0 acting, so it can shoot again at once. Piece 1 is free for
    // that: without a power, the caster is 3, the mate 2 and the idler 0.
    void PassAndScore() {
        Pass(caster, mate);
        Place(1, {7, 0});
        Place(-1, {8.2f, 0});
        Of(0).Shoot(1, Ahead, 0.6f);
        EndShot();
        EXPECT_EQ(Of(0).State().scores[0], 1);
    }
    void ScoreAndKickOff() {
        PassAndScore();
        // EndShot already returns in the goal phase, so this waits on until side 1, which
        // conceded, may act.
        StepUntil([this] { return Aims(0, 1); }, 5);
    }
    void UsePowerAndPass() {
        UsePower();
        Pass(caster, mate);
    }
    // The reverse of UsePowerAndPass: the mate passes, and the piece that used its power receives.
    void UsePowerAndReceive() {
        UsePower();
        Pass(mate, caster);
    }
    /// The walls rise under the ball and under a piece.
    void RaiseStones() {
        UsePower();
        // The walls are read from the state, so the power must have been used before.
        const auto walls =
            StoneFieldGeometry::Centres(Of(0).State().stoneFields[0], StoneFieldGeometry::OpponentTurns());
        Place(-1, {walls[0].x + 0.1f, walls[0].z});
        Place(9, {walls[3].x - 0.1f, walls[3].z});
        TouchNothing();
        // Piece 9 was put 0.1 from the centre of its wall. Being more than 0.5 away now shows that
        // the wall has pushed it out.
        EXPECT_GT(Length(Of(0).At(9) - Vec2(walls[3].x, walls[3].z)), 0.5f);
    }
    void LetStonesSink() {
        RaiseStones();
        PassOtherTurn();
    }
    /// The ball is trapped in a corner: it is put back after the second shot that leaves it there.
    void TrapBall() {
        const Vec2 corner{9.7f, 2.6f};
        Place(-1, corner);
        // Three opponents close the corner: 6 at (9.3, 3.45), 7 at (9.3, 1.75) and 9 at (8.4,
        // 2.6).
        Place(6, corner + Vec2(-0.4f, 0.85f));
        Place(7, corner + Vec2(-0.4f, -0.85f));
        Place(9, corner + Vec2(-1.3f, 0));
        TouchNothing();
        PassOtherTurn();
        // From here on, ShootAtBall must leave the ball alone too, or the closing shots could
        // knock it out of the corner.
        touchesNothing = true;
    }
    /// A shot that touches nothing, but sends all positions to the referee.
    void TouchNothing() {
        Of(0).Shoot(idler, {0, -1}, 0.03f);
        EndShot();
        AwaitOtherPhone();
    }
    void TrapBallForGood() {
        TrapBall();
        TouchNothing();
        PassOtherTurn();
    }
    void FreeBall() {
        // After TrapBallForGood, this is side 0's third shot without a touch since the ball went
        // into the corner.
        TouchNothing();
        Wait(1.5);
        EXPECT_EQ(Of(0).At(-1), Vec2(0));
    }

private:
    // Googletest leaves this pure virtual. ShortMatch is created directly instead of through a
    // TEST macro, so it needs a body of its own.
    void TestBody() override {}

    // Gives both sides the starter squad. A requested power replaces side 0's player of the same
    // role, so the mix of roles stays as it was; the squad must therefore contain that role.
    void SetSquads(PowerId power) {
        for (MatchSeat& seat : transport->terms.seats) {
            seat.cards.squad.clear();
            for (const PlayerCard* card : CollectionCatalog::StarterSquad()) seat.cards.squad.push_back(card->id);
        }
        PlayerCollection& cards = transport->terms.seats[0].cards;
        if (power != PowerId::None) {
            const auto& players = CollectionCatalog::Players();
            const auto gifted = std::ranges::find(players, power, &PlayerCard::power);
            if (gifted == players.end()) throw std::logic_error("no card has this power");
            *std::ranges::find(cards.squad, (*gifted)->role, [](const std::string& id) {
                return CollectionCatalog::FindPlayer(id)->role;
            }) = (*gifted)->id;
        }
        // A squad may name only cards that its seat owns, so missing ones are added, the one with
        // the power included.
        for (MatchSeat& seat : transport->terms.seats)
            for (const std::string& id : seat.cards.squad)
                if (!seat.cards.Has(id)) seat.cards.items.push_back({id, 1});
    }

    void Observe(int slot) {
        MatchRunner& runner = Of(slot).Runner();
        runner.trappedBallTurns = 2;
        runner.Simulation().TurnStarted.Add([this, &runner](int side) {
            turnsStarted.insert({runner.State().turnIndex, side});
        });
        Canvas& hud = Ui::Root("HUD", 10);
        boards[size_t(slot)] = hud.AddSibling<MatchHudView>();
        // The labels are created here because the view is added without its usual layout.
        // Snapshots read their text, so a board that shows an old score is noticed even if the
        // state is right.
        for (Ref<Label>& digits : boards[size_t(slot)]->scores) digits = Ui::Label(hud, "Score", {});
    }

    /// Puts the caster behind the ball, among opponents in its own half, so that every power affects something.
    void PlacePieces(PowerId power) {
        caster = 3;
        for (int id = 0; id < 5; ++id)
            if (power != PowerId::None && Of(0).Piece(id).Power() == power) caster = id;
        // The three roles never fall on the same piece. Caster 2 gives mate 4 and idler 0; caster
        // 0 gives mate 2 and idler 4; any other caster gives mate 2 and idler 0.
        mate = caster == 2 ? 4 : 2;
        idler = caster == 0 ? 4 : 0;
        for (int slot : {0, 1}) Of(slot).ClearPitch({});
        Place(caster, {-5, 0});
        Place(-1, {-3.8f, 0});
        Place(8, {-4.4f, 1.3f});
        Place(7, {-1.5f, 0.1f});
        Place(idler, {-8, -2});
        // Placing pieces changes only the phones. This shot hands the positions to the referee,
        // and side 1's pass then returns the turn to side 0 for the action.
        TouchNothing();
        PassOtherTurn();
    }

    /// Moves it on both phones, because they have to agree before each shot.
    void Place(int id, Vec2 place) {
        for (int slot : {0, 1}) id < 0 ? Of(slot).PutBall(place) : Of(slot).Put(id, place);
    }
    bool Aims(int phone, int side) {
        // The check for a dissolving ball names no phone, so the right world must be current.
        World::Use here(Of(phone).world);
        return Of(phone).State().phase == MatchPhase::Aiming && leads[size_t(phone)]->MayAct(side) &&
               !BallDissolve::InProgress();
    }
    void EndShot() {
        StepUntil([this] { return Of(0).State().phase != MatchPhase::Resolving; }, 10);
    }
    /// Waits until the other phone has shown side 0's shot, unless it is offline.
    void AwaitOtherPhone() {
        // Without the check for the connection, a scenario with phone 1 offline would wait here in
        // vain. Phone 0 never is offline during an action.
        StepUntil([this] { return !transport->Connected(1) || AreInSync(); }, 5);
    }
    /// Side 1 passes its turn.
    void PassOtherTurn() {
        // An offline phone can't pass. Side 1's turn then has to end without it, within the 20
        // allowed below.
        if (transport->Connected(1)) {
            World::Use here(Of(1).world);
            EXPECT_TRUE(Of(1).Runner().PassTurn());
        }
        EXPECT_TRUE(StepUntil([this] { return Aims(0, 0); }, 20));
        AwaitOtherPhone();
    }
    void Pass(int passer, int receiver) {
        // Piece 7 stood at (-1.5, 0.1), where the receiver goes now. Passer, ball and receiver
        // then lie on one line at x = -5, -3.8 and -1.5; the ball is expected where PlacePieces
        // put it.
        Place(7, {0, -3});
        Place(receiver, {-1.5f, 0});
        Place(passer, {-5, 0});
        Of(0).Shoot(passer, Ahead, 0.3f);
        EndShot();
        EXPECT_EQ(Of(0).Runner().Powers().PassesInARow(0), 1);
        AwaitOtherPhone();
    }

    void WaitUntilInSync() {
        // A failed ASSERT only leaves this function. The caller continues, so snapshots are still
        // taken.
        ASSERT_TRUE(
            StepUntil([this] { return AreInSync() && !Of(0).State().Frozen() && !Of(1).State().Frozen(); }, 30));
    }
    void ShootAtBall() {
        const int side = Of(0).State().activeSlot;
        Phone& phone = Of(side);
        int shooter = -1;
        // Pieces 0 to 4 belong to side 0 and 5 to 9 to side 1. Among those the rules allow to
        // shoot, the one nearest to the ball is taken, so equal positions lead to the same choice
        // in every run.
        for (int id = 5 * side; id < 5 * side + 5; ++id)
            if (phone.Rules().MayShoot(id) &&
                (shooter < 0 || Length(phone.At(id) - phone.At(-1)) < Length(phone.At(shooter) - phone.At(-1))))
                shooter = id;
        if (touchesNothing)
            EXPECT_TRUE(phone.Shoot(side ? 5 : idler, {0, -1}, 0.03f));
        else
            EXPECT_TRUE(phone.Shoot(shooter, phone.At(-1) - phone.At(shooter), 0.45f));
    }

    void TakeSnapshot() {
        WaitUntilInSync();
        Step();
        for (int slot : {0, 1}) {
            Snapshot& snapshot = snapshots.emplace_back();
            for (int id = -1; id < Phone::Pieces; ++id) snapshot.positions.push_back(Of(slot).At(id));
            const MatchState& state = Of(slot).State();
            const PowerManager& powers = Of(slot).Runner().Powers();
            const auto& digits = boards[size_t(slot)]->scores;
            snapshot.status =
                fmt::format("board {}-{}, turn {} of side {}, essence {} and {}, passes {}, {} must shoot",
                            digits[0]->Text(), digits[1]->Text(), state.turnIndex, state.activeSlot, powers.Essence(0),
                            powers.Essence(1), powers.PassesInARow(0), Of(slot).Rules().RequiredShooter());
            for (const PlayerContribution& player : Of(slot).Rules().BuildOutcome().contributions)
                snapshot.status += fmt::format(", {}", player.goalsScored);
        }
    }

    int caster = 0, mate = 0;
    int idler = 0;                // stands aside, for shots that touch nothing
    bool touchesNothing = false;  // the last shots don't touch the ball
    std::array<Ref<MatchHudView>, 2> boards;
};

std::vector<ShortMatch::Scenario> Scenarios() {
    using enum PowerId;
    std::vector<ShortMatch::Scenario> scenarios{
        {"Foul", None, &ShortMatch::Foul},
        {"FoulUnderWay", None, &ShortMatch::BeginFoul},
        {"Goal", None, &ShortMatch::PassAndScore},
        {"KickOffAfterAGoal", None, &ShortMatch::ScoreAndKickOff},
        {"RattanBonusShot", RattanWeave, &ShortMatch::UsePowerAndPass},
        {"EruptionAfterAPass", Eruption, &ShortMatch::UsePowerAndReceive},
        {"RockSphereAfterAPass", RockSphere, &ShortMatch::UsePowerAndReceive},
        {"StonesThatHaveRisen", StoneField, &ShortMatch::RaiseStones},
        {"StonesThatHaveSunk", StoneField, &ShortMatch::LetStonesSink},
        {"TrappedBall", None, &ShortMatch::TouchNothing, &ShortMatch::TrapBall},
        {"BallThatWasPutBack", None, &ShortMatch::FreeBall, &ShortMatch::TrapBallForGood},
    };
    // The name is kept as a bare pointer, so the word must be null-terminated and outlive the
    // tests.
    for (const PionPower& power : PionPower::All()) scenarios.push_back({power.word.data(), power.id});
    return scenarios;
}

class Reconnect : public testing::TestWithParam<ShortMatch::Scenario> {};

TEST_P(Reconnect, ContinuesTheSameMatch) {
    // Returns copies, because the match and both its phones are gone when this ends. Two runs
    // never exist at once.
    const auto play = [](Fault fault, int slot) {
        ShortMatch match(GetParam(), fault, slot);
        return std::pair(match.snapshots, match.turnsStarted);
    };
    // The slot has no effect without a fault.
    const auto [undisturbed, turns] = play(Fault::None, 0);
    for (const auto& [fault, slot, what] : {std::tuple{Fault::Disconnect, 0, "was disconnected"},
                                            {Fault::Disconnect, 1, "was disconnected"},
                                            {Fault::Restart, 0, "was restarted"},
                                            {Fault::Restart, 1, "was restarted"},
                                            {Fault::OfflineDuringAction, 1, "was offline during the action"}}) {
        // Phone 0 plays the foul itself. If it is killed in the middle of the shot, the shot can't
        // end as in the undisturbed run, so this one pair isn't compared.
        const bool losesItsShot = GetParam().action == &ShortMatch::BeginFoul && slot == 0;
        if (fault == Fault::Restart && losesItsShot) continue;
        SCOPED_TRACE(testing::Message() << "phone " << slot << " " << what);
        const auto [snapshots, turnsStarted] = play(fault, slot);
        // Only extra turns are wrong. A phone that was away may have missed the start of a turn,
        // so the sets needn't be equal.
        EXPECT_TRUE(std::ranges::includes(turns, turnsStarted)) << "the wrong side has begun a turn";
        // Stops after the first snapshot that differs, since later shots would only carry the
        // difference on.
        for (size_t i = 0; i < undisturbed.size() && !HasFailure(); ++i) {
            SCOPED_TRACE(testing::Message() << "phone " << i % 2 << ", " << i / 2 << " shots later");
            EXPECT_EQ(snapshots[i].status, undisturbed[i].status);
            for (size_t k = 0; k < undisturbed[i].positions.size(); ++k)
                EXPECT_LT(Length(snapshots[i].positions[k] - undisturbed[i].positions[k]), 0.002f)
                    << "piece " << int(k) - 1;
        }
    }
}

// The scenario's name becomes part of the test's name, so it must be unique and free of spaces.
INSTANTIATE_TEST_SUITE_P(After, Reconnect, testing::ValuesIn(Scenarios()), [](auto& info) { return info.param.name; });

}  // namespace
}  // namespace Vorlane
