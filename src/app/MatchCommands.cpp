#include "app/MatchCommands.h"

#include "app/ScreenReader.h"
#include "app/ScriptDriver.h"
#include "base/Random.h"
#include "engine/Time.h"
#include "match_scene/MatchScript.h"

namespace Vorlane {

using Match::Runtime::MatchScript;

namespace {

using Arguments = ScriptDriver::Arguments;
using Failure = ScriptDriver::Failure;

constexpr float DragSeconds = 0.3f;

MatchScript::Drag FindDrag(const Arguments& words) {
    float n[4];
    for (int i = 0; i < 4; ++i) n[i] = ScriptDriver::Number(words[size_t(i)]);
    const auto drag = MatchScript::Flick(int(n[0]), n[1], n[2], n[3]);
    if (!drag) throw Failure("piece " + words[0] + " can't be shot that way");
    return *drag;
}

void Flick(ScriptDriver& driver, const Arguments& words) {
    const auto drag = FindDrag(words);
    driver.Drag(drag.from, drag.to, DragSeconds);
}

void Aim(ScriptDriver& driver, const Arguments& words) {
    const auto drag = FindDrag(words);
    driver.Press(ScriptDriver::Finger, drag.from);
    driver.Press(ScriptDriver::Finger, drag.to);
}

void Put(ScriptDriver&, const Arguments& words) {
    if (!MatchScript::Put(int(ScriptDriver::Number(words[0])), ScriptDriver::Number(words[1]),
                          ScriptDriver::Number(words[2])))
        throw Failure("there is no piece " + words[0]);
}

/// Returns the number of the piece, after giving it the power that the command may name.
int GivePower(const Arguments& words) {
    const int pion = int(ScriptDriver::Number(words[0]));
    if (words.size() > 1 && !MatchScript::GivePower(pion, Match::PowerId(int(ScriptDriver::Number(words[1])))))
        throw Failure("there is no piece " + words[0]);
    return pion;
}

void UsePower(ScriptDriver&, const Arguments& words) {
    if (!MatchScript::UsePower(GivePower(words))) throw Failure("piece " + words[0] + " can't use its power now");
}

void Carry(ScriptDriver&, const Arguments& words) {
    GivePower(words);
    MatchScript::FillEssences();
}

/// Shoots a piece by touch. Fails if the match ignores the shot.
void PlayTurn(ScriptDriver& driver, const MatchScript::Turn& turn) {
    driver.Drag(turn.drag.from, turn.drag.to, DragSeconds);
    const auto next = MatchScript::PlayersTurn();
    if (next && next->number == turn.number && next->shot == turn.shot)
        throw Failure("the shot of piece " + std::to_string(turn.pion) +
                      " was ignored: " + MatchScript::DescribeMatch());
}

float RandomAimError() {
    constexpr float degrees = 3;
    return Random::Shared().Range(-degrees, degrees);
}

/// The side that has to win; none if the script doesn't say.
std::optional<int> WantedWinner(const std::string& how) {
    if (how.empty() || how == "beginner" || how == "powers") return {};
    if (how != "win" && how != "lose")
        throw Failure("after the seconds, only win, lose, powers or beginner may follow");
    return how == "win" ? MatchScript::PlayersSlot() : 1 - MatchScript::PlayersSlot();
}

/// Puts the ball in front of the goal. Before the player's shot, waits like a real player: the referee holds back
/// results that come too early.
void OfferGoal(ScriptDriver& driver, int slot) {
    constexpr float AimSeconds = 1, Timeout = 5;
    MatchScript::OfferGoal(slot);
    if (slot != MatchScript::PlayersSlot()) return;
    driver.WaitUntil([] { return MatchScript::PlayersTurn().has_value(); }, Timeout);
    driver.Wait(AimSeconds);
}

/// Sets up and plays a shot that scores.
void ScoreGoal(ScriptDriver& driver, const Arguments&) {
    OfferGoal(driver, MatchScript::PlayersSlot());
    const auto turn = MatchScript::PlayersTurn();
    if (!turn) throw Failure("it isn't the player's turn");
    PlayTurn(driver, *turn);
}

/// Closes a lesson of the guide, as a new player would. False when none is open.
bool CloseLesson(ScriptDriver& driver) {
    constexpr const char* Next = "Conseil/Suivant";
    if (!ScreenReader::Find(Next)) return false;
    driver.Tap(Next);
    return true;
}

/// Uses a power by touch: taps the piece, then the card that appears.
void TouchPower(ScriptDriver& driver, int pion) {
    constexpr float CardSeconds = 0.4f, PowerSeconds = 1;  // until the card has appeared and the power is active
    const int turn = MatchScript::TurnOf(MatchScript::PlayersSlot());
    if (const auto touch = MatchScript::Flick(pion, 1, 0, 0)) driver.Tap(touch->from);
    driver.Wait(CardSeconds);
    constexpr const char* Card = "Carte Pouvoir/Carte";
    if (!ScreenReader::Find(Card)) throw Failure("no power card appears for piece " + std::to_string(pion));
    driver.Tap(Card);
    driver.Wait(PowerSeconds);
    if (MatchScript::PieceWithPower() && MatchScript::TurnOf(MatchScript::PlayersSlot()) == turn)
        throw Failure("the power of piece " + std::to_string(pion) + " wasn't used: " + MatchScript::DescribeMatch());
}

void PlayMatch(ScriptDriver& driver, const Arguments& words) {
    const double end = Time::RealNow() + ScriptDriver::Number(words[0]);
    const std::string how = words.size() > 1 ? words[1] : "";
    const auto winner = WantedWinner(how);
    const bool beginner = how == "beginner", usesPowers = how == "powers";
    int powers = 0;
    int lastOffered = -1;  // the last turn in which that side got the ball in front of the goal
    while (!MatchScript::IsOver()) {
        if (Time::RealNow() >= end) throw Failure("the match isn't over yet: " + MatchScript::DescribeMatch());
        if (winner && MatchScript::TurnOf(*winner) > lastOffered) {
            lastOffered = MatchScript::TurnOf(*winner);
            OfferGoal(driver, *winner);
        }
        if (beginner && MatchScript::PlayersTurn() && CloseLesson(driver)) continue;
        if (const auto pion = usesPowers ? MatchScript::PieceWithPower() : std::nullopt) {
            TouchPower(driver, *pion);
            ++powers;
        }
        if (const auto turn = beginner ? MatchScript::BeginnersTurn(RandomAimError()) : MatchScript::PlayersTurn())
            PlayTurn(driver, *turn);
        else
            driver.Frame();
        if (const std::string problem = MatchScript::FindImpossibleState(); !problem.empty()) throw Failure(problem);
    }
    if (usesPowers && powers == 0) throw Failure("no power could be used");
    if (winner && MatchScript::Winner() != *winner)
        throw Failure("the match ended differently: " + MatchScript::DescribeMatch());
}

}  // namespace

void AddMatchCommands() {
    ScriptDriver::Register("flick", "PIECE DX DZ POWER", Flick);
    ScriptDriver::Register("aim", "PIECE DX DZ POWER", Aim);
    ScriptDriver::Register("power", "PIECE | PIECE NUMBER", UsePower);
    ScriptDriver::Register("put", "PIECE X Z", Put);
    ScriptDriver::Register("carry", "PIECE NUMBER", Carry);
    ScriptDriver::Register("play", "SECONDS | SECONDS HOW", PlayMatch);
    ScriptDriver::Register("score", "", ScoreGoal);
    ScriptDriver::Register("state", "FILE.json", [](ScriptDriver&, const Arguments& words) {
        ScriptDriver::Write(words[0], MatchScript::DescribeMatch() + "\n");
    });
}

}  // namespace Vorlane
