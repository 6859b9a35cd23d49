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

constexpr float FingerTime = 0.3f;

MatchScript::Drag FindDrag(const Arguments& words) {
    float n[4];
    for (int i = 0; i < 4; ++i) n[i] = ScriptDriver::Number(words[size_t(i)]);
    const auto drag = MatchScript::Flick(int(n[0]), n[1], n[2], n[3]);
    if (!drag) throw Failure("no piece " + words[0] + " to flick that way");
    return *drag;
}

void Flick(ScriptDriver& driver, const Arguments& words) {
    const auto drag = FindDrag(words);
    driver.Drag(drag.from, drag.to, FingerTime);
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

void ThrowIfAbsurd() {
    const std::string complaint = MatchScript::Absurdity();
    if (!complaint.empty()) throw Failure(complaint);
}

/// Flicks a piece and fails if the shot isn't taken.
void PlayTurn(ScriptDriver& driver, const MatchScript::Turn& turn) {
    driver.Drag(turn.drag.from, turn.drag.to, FingerTime);
    const auto next = MatchScript::PlayersTurn();
    if (next && next->number == turn.number && next->shot == turn.shot)
        throw Failure("piece " + std::to_string(turn.pion) +
                      " was flicked, but stays: " + MatchScript::DescribeMatch());
}

float BeginnersError() {
    constexpr float degrees = 3;
    return Random::Shared().Range(-degrees, degrees);
}

/// The slot that should win; none if the script doesn't say.
std::optional<int> WishedWinner(const std::string& how) {
    if (how.empty() || how == "beginner" || how == "powers") return {};
    if (how != "win" && how != "lose")
        throw Failure("a match is played by a beginner, with powers, or wished to end in win or lose");
    return how == "win" ? MatchScript::PlayersSlot() : 1 - MatchScript::PlayersSlot();
}

/// Puts the ball in front of the goal, then waits like a real player: the referee doubts goals that come too fast.
void OfferGoal(ScriptDriver& driver, int slot) {
    constexpr float Look = 1, ServersDelay = 5;  // seconds
    MatchScript::OfferGoal(slot);
    if (slot != MatchScript::PlayersSlot()) return;
    driver.WaitUntil([] { return MatchScript::PlayersTurn().has_value(); }, ServersDelay);
    driver.Wait(Look);
}

/// Sets up and plays a shot that scores.
void ScoreGoal(ScriptDriver& driver, const Arguments&) {
    OfferGoal(driver, MatchScript::PlayersSlot());
    const auto turn = MatchScript::PlayersTurn();
    if (!turn) throw Failure("it isn't the player's turn");
    PlayTurn(driver, *turn);
}

/// Closes a lesson of the guide, as a new player would. False when none is open.
bool ReadLesson(ScriptDriver& driver) {
    constexpr const char* Understood = "Conseil/Suivant";
    const bool reads = ScreenReader::Find(Understood).has_value();
    if (reads) driver.Tap(Understood);
    return reads;
}

/// Uses a power by touch: taps the piece, then the card that appears.
void TouchPower(ScriptDriver& driver, int pion) {
    constexpr float CardComes = 0.4f, PowerShows = 1;
    const int turn = MatchScript::TurnOf(MatchScript::PlayersSlot());
    if (const auto touch = MatchScript::Flick(pion, 1, 0, 0)) driver.Tap(touch->from);
    driver.Wait(CardComes);
    constexpr const char* Card = "Carte Pouvoir/Carte";
    if (!ScreenReader::Find(Card)) throw Failure("no card comes for piece " + std::to_string(pion));
    driver.Tap(Card);
    driver.Wait(PowerShows);
    if (MatchScript::PieceWithPower() && MatchScript::TurnOf(MatchScript::PlayersSlot()) == turn)
        throw Failure("the power of piece " + std::to_string(pion) + " stays unused: " + MatchScript::DescribeMatch());
}

void PlayOn(ScriptDriver& driver, const Arguments& words) {
    const float end = Time::RealNow() + ScriptDriver::Number(words[0]);
    const std::string how = words.size() > 1 ? words[1] : "";
    const auto winner = WishedWinner(how);
    const bool beginner = how == "beginner", usesPowers = how == "powers";
    int powers = 0;
    int offered = -1;  // the last turn that began with a chance to score
    while (!MatchScript::IsOver()) {
        if (Time::RealNow() >= end) throw Failure("the match goes on: " + MatchScript::DescribeMatch());
        if (winner && MatchScript::TurnOf(*winner) > offered) {
            offered = MatchScript::TurnOf(*winner);
            OfferGoal(driver, *winner);
        }
        if (beginner && MatchScript::PlayersTurn() && ReadLesson(driver)) continue;
        if (const auto pion = usesPowers ? MatchScript::PieceWithPower() : std::nullopt) {
            TouchPower(driver, *pion);
            ++powers;
        }
        if (const auto turn = beginner ? MatchScript::BeginnersTurn(BeginnersError()) : MatchScript::PlayersTurn())
            PlayTurn(driver, *turn);
        else
            driver.Frame();
        ThrowIfAbsurd();
    }
    if (usesPowers && powers == 0) throw Failure("nobody could use a power");
    if (winner && MatchScript::Winner() != *winner)
        throw Failure("it ended otherwise: " + MatchScript::DescribeMatch());
}

}  // namespace

void AddMatchCommands() {
    ScriptDriver::Register("flick", "PIECE DX DZ POWER", Flick);
    ScriptDriver::Register("aim", "PIECE DX DZ POWER", Aim);
    ScriptDriver::Register("power", "PIECE | PIECE NUMBER", UsePower);
    ScriptDriver::Register("put", "PIECE X Z", Put);
    ScriptDriver::Register("carry", "PIECE NUMBER", Carry);
    ScriptDriver::Register("play", "SECONDS | SECONDS HOW", PlayOn);
    ScriptDriver::Register("score", "", ScoreGoal);
    ScriptDriver::Register("state", "FILE.json", [](ScriptDriver&, const Arguments& words) {
        ScriptDriver::Write(words[0], MatchScript::DescribeMatch() + "\n");
    });
}

}  // namespace Vorlane
