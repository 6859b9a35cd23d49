/*
 * Turns match events into emotes from the computer's side. Each frame it compares the runner's
 * state with what it remembers of scores, phase and turns, while emotes from the player arrive
 * through a subscription. A reaction passes a chance roll and then waits in the single pending
 * slot until its time comes. ShowPending then hands it to the match's emote channel.
 */
#include "match_scene/AiEmoteReactions.h"

#include <algorithm>

#include "base/Random.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match/EmoteOwnership.h"
#include "match_scene/AiShotSource.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane::Match::Runtime {

using namespace Emotes;

static bool Happens(float chance) {
    return Random::Shared().Value() <= chance;
}

static int AnyOf(int count) {
    return Random::Shared().Range(0, count);
}

/// Whether all of the pack's pictures are there: the computer never shows an emote without one.
static bool AvailablePack(const EmotePack& pack) {
    if (EmoteOwnership::ResourcesReady && !EmoteOwnership::ResourcesReady(pack)) return false;
    bool any = false;
    for (const auto& emote : pack.emotes) {
        // Incomplete entries are skipped and don't rule out the pack; a single usable emote
        // without an icon does.
        if (!emote || emote->id.empty() || emote->moods == EmoteMood::None) continue;
        if (!emote->Icon()) return false;
        any = true;
    }
    return any;
}

void AiEmoteReactions::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>(Include::Inactive);
    if (!runner) return;
    runner->MatchStarting.Add(this, &AiEmoteReactions::ResetForMatch);
    runner->Emotes().Delivered.Add(this, &AiEmoteReactions::ReceiveEmote);
    // Forgetting the timed turn makes WatchTurn measure the turn length afresh, even if the turn
    // index stays the same.
    runner->Simulation().FinalPossessionsStarted.Add(this, [this] { timedTurn = -1; });  // the turn's clock restarts
    runner->Simulation().PassContinued.Add(this, [this](int) { timedTurn = -1; });
}

void AiEmoteReactions::ResetForMatch() {
    packSelection.Reset();
    pending = {};
    // Negative scores mean that none has been seen yet, so the first WatchScore only records and
    // doesn't react.
    lastScores = {-1, -1};
    endHandled = false;
    thinkingTurn = slowTurn = timedTurn = -1;
}

// AiSlot uses the runner unchecked, so the event and frame handlers ask this first.
bool AiEmoteReactions::Plays() const {
    return runner && catalog && runner->Context().opponentKind == OpponentKind::Ai;
}

int AiEmoteReactions::AiSlot() const {
    return runner->Context().OpponentSlot();
}

// The order matters: WatchEnd reads the scores that WatchScore has just stored, and its reaction
// to the end may replace one to the last goal. The pack comes first because thinking picks its
// emote at once.
void AiEmoteReactions::OnFrame() {
    if (!Plays()) return;
    ChoosePack();
    WatchScore();
    WatchEnd();
    WatchTurn();
    ShowPending();
}

const std::string* AiEmoteReactions::SelectedPackId() const {
    return packSelection.Selected() ? &packSelection.Selected()->id : nullptr;
}

void AiEmoteReactions::ChoosePack() {
    packSelection.Choose(
        catalog->packs, AvailablePack, [](const EmotePack& pack) { return EmoteOwnership::CanUse(&pack); },
        lockedEmoteShare, [] { return Random::Shared().Value(); }, AnyOf);
}

// ---- What it reacts to

void AiEmoteReactions::ReceiveEmote(const EmoteMessage& message) {
    // Emotes from the computer's own slot are ignored, so it never answers itself.
    if (Plays() && message.slot != AiSlot()) Consider(onPlayerEmote);
}

void AiEmoteReactions::WatchScore() {
    const std::array<int, 2> before = std::exchange(lastScores, runner->State().scores);
    // A score that went down is no goal; the new values are simply the next basis for comparison.
    if (before[0] < 0 || lastScores[0] < before[0] || lastScores[1] < before[1]) return;
    // The active side counts as the one that caused the goal. If the computer's score rises during
    // the player's turn, it was the player's own goal.
    const bool aiPlayed = runner->State().activeSlot == AiSlot();
    for (int slot : {0, 1}) {
        if (lastScores[slot] == before[slot]) continue;
        if (slot == AiSlot())
            Consider(aiPlayed ? onScores : onPlayerOwnGoal);
        else
            Consider(aiPlayed ? onOwnGoal : onConcedes);
    }
}

void AiEmoteReactions::WatchEnd() {
    const bool finished = runner->State().phase == MatchPhase::Finished;
    // The flag follows the phase, so this goes on only in the first frame of Finished, and leaving
    // that phase arms it again. A draw gets no reaction.
    if (std::exchange(endHandled, finished) || !finished) return;
    const int lead = lastScores[AiSlot()] - lastScores[1 - AiSlot()];
    if (lead != 0) Consider(lead > 0 ? onWin : onLoss, true);
}

void AiEmoteReactions::WatchTurn() {
    const MatchState& state = runner->State();
    if (state.phase != MatchPhase::Aiming) return;
    if (state.activeSlot == AiSlot()) {
        if (std::exchange(thinkingTurn, state.turnIndex) != state.turnIndex) ThinkAloud();
        return;
    }
    // The length is taken when the turn is first seen in its aiming phase, or again after a
    // restart of the clock.
    if (std::exchange(timedTurn, state.turnIndex) != state.turnIndex) turnLength = state.turnTimeRemaining;
    // With 20 s and a share of 0.5, the player is slow once 10 s remain. A turn without time is
    // excluded, as it would count as slow at once.
    const bool slow = turnLength > 0 && turnLength - state.turnTimeRemaining >= turnLength * playerSlowAfterShare;
    // The turn is marked before the chance roll, so a failed roll isn't repeated every frame.
    if (slow && std::exchange(slowTurn, state.turnIndex) != state.turnIndex) Consider(onPlayerSlow);
}

// ---- What it shows

/// With `override`, it replaces an emote that is already pending.
void AiEmoteReactions::Consider(const EventReaction& reaction, bool override) {
    if (reaction.moods == Mood::None || !Happens(reaction.chance)) return;
    if (pending.at >= 0 && !override) return;
    // Sorting the two limits keeps the range valid if a scene sets them the wrong way round.
    const float soonest = std::max(0.0f, std::min(shortestReaction, longestReaction));
    const float latest = std::max(0.0f, std::max(shortestReaction, longestReaction));
    pending = {.moods = reaction.moods, .at = Time::RealNow() + Random::Shared().Range(soonest, latest)};
}

void AiEmoteReactions::ThinkAloud() {
    if (onThinking.moods == Mood::None || pending.at >= 0 || !Happens(onThinking.chance)) return;
    const float delay = std::max(0.0f, thinkingEmoteDelay);
    const double at = Time::RealNow() + delay;
    float cooldown;
    // Limits and emote are checked now rather than when it is due, because the shot is only
    // delayed for an emote that can be shown.
    if (!runner->Emotes().CanSend(AiSlot(), at, cooldown)) return;
    const auto emote = Pick(onThinking.moods);
    if (!emote) return;
    pending = {.moods = onThinking.moods, .emoteId = *emote, .at = at};
    // By default 0.25 + 1.3 = 1.55 s of extra thinking, so the emote appears well before the shot.
    if (runner->aiSource) runner->aiSource->ExtendThinking(delay + std::max(0.0f, thinkingExtraTime));
}

void AiEmoteReactions::ShowPending() {
    const double now = Time::RealNow();
    if (pending.at < 0 || now < pending.at) return;
    // The slot is emptied before sending, so an emote that can't be picked is dropped instead of
    // tried again each frame.
    const Pending due = std::exchange(pending, {});
    const auto emote = due.emoteId.empty() ? Pick(due.moods) : due.emoteId;
    if (emote) runner->Emotes().Receive({AiSlot(), *emote}, now);
}

std::optional<std::string> AiEmoteReactions::Pick(Mood moods) const {
    return packSelection.TryPick(
        moods, [](const EmoteDefinition& emote) { return emote.Icon() != nullptr; }, AnyOf);
}

}  // namespace Vorlane::Match::Runtime
