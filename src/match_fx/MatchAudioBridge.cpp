#include "match_fx/MatchAudioBridge.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "engine/Resources.h"
#include "engine/Time.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "ui/SoundManager.h"

namespace Vorlane::Match::Runtime {

static void Play(std::string_view key, float volume, float pitch = 1) {
    SoundManager::Here().PlaySFX(key, pitch, volume);
}

void MatchAudioBridge::OnStarted() {
    runner = Get<MatchRunner>();
    MatchSimulation& rules = runner->Simulation();
    rules.PhaseChanged.Add(this, [this](MatchPhase phase) {
        if (phase == MatchPhase::Countdown) Countdown();
    });
    rules.TurnStarted.Add(this, &MatchAudioBridge::HandleTurn);
    rules.ShotAccepted.Add(this, &MatchAudioBridge::HandleShot);
    rules.FoulCommitted.Add(this, [](int) { Play("whistle_foul", 0.8f); });
    rules.GoalScored.Add(this, &MatchAudioBridge::HandleGoal);
    rules.MatchEnded.Add(this, &MatchAudioBridge::HandleEnd);
    runner->Shot().Impacted.Add(this, &MatchAudioBridge::PlayImpact);
    Prepare();
    if (Phase() == MatchPhase::Countdown) Countdown();  // the phase changed before this component started
}

MatchPhase MatchAudioBridge::Phase() const {
    return runner->State().phase;
}

/// Loads one file a frame, after the first frame, so that neither the start nor a shot waits for the disk.
Routine MatchAudioBridge::Prepare() {
    for (const char* key :
         {"countdown", "countdown_go", "whistle_start", "turn", "flick", "hit_cap", "frappe_ballon", "wall", "pass",
          "whistle_foul", "warning", "but", "net", "whistle_end", "victory", "defeat", "emote"}) {
        co_await NextFrame();
        SoundManager::Prepare(key);
    }
    if (!matchMusic.empty() && Phase() != MatchPhase::Finished) SoundManager::Here().PlayMusic(matchMusic, musicFade);
    co_await NextFrame();
    stands = Object().AddChild("Tribunes").Add<AudioSource>();
    stands->clip = Resources::Load<AudioClip>("Audio/Music/crowd");
    stands->loop = true;
}

/// The crowd's background noise, louder for a while after a goal.
void MatchAudioBridge::UpdateCrowdNoise() {
    constexpr float Calm = 0.55f, CalmingPerSecond = 0.25f;
    if (!stands || !stands->clip) return;
    excitement = std::max(0.0f, excitement - CalmingPerSecond * Time::RealDelta());
    const float loudest = LoadingCurtain::Covers() ? 0 : SoundManager::Here().EffectsVolume();
    const float volume = loudest * Lerp(Calm, 1.0f, excitement);
    if (volume != stands->Volume()) stands->SetVolume(volume);
    if (!stands->Playing() && stands->Volume() > 0) stands->Play();
}

/// Also true while an online match's first turn waits for the server.
bool MatchAudioBridge::CountsDown() const {
    const MatchState& state = runner->State();
    const bool awaitsServer = runner->Simulation().externalClock && state.phase == MatchPhase::Aiming &&
                              state.turnIndex <= 1 && !Matches::Lead().MayAct(state.activeSlot);
    return state.phase == MatchPhase::Countdown || awaitsServer;
}

Routine MatchAudioBridge::Countdown() {
    constexpr int MostBeeps = 5;
    constexpr float Apart = 0.4f;  // seconds between a beep and the whistle, also when the server starts the turn early
    const float total = runner->Config().countdownDuration;
    while (LoadingCurtain::Covers() || Time::Paused()) co_await NextFrame();  // nobody sees the pitch yet
    const int beeps = std::clamp(int(std::nearbyint(total)), 0, MostBeeps);
    for (int i = 0; i < beeps && CountsDown(); ++i) {
        Play("countdown", 0.7f, 1 + 0.05f * float(i));
        const float pause = std::max(0.2f, total / float(beeps));
        for (float waited = 0; waited < pause && (waited < Apart || CountsDown()); waited += Time::Delta())
            co_await NextFrame();
    }
    while (runner->Simulation().externalClock && CountsDown()) co_await NextFrame();
    const bool reconnected = runner->State().turnIndex > 1;
    if ((Phase() != MatchPhase::Countdown && Phase() != MatchPhase::Aiming) || reconnected) co_return;
    Play("countdown_go", 0.9f);
    Play("whistle_start", 0.8f);
}

/// Quieter and lower when it is the other phone's or the computer's turn. Silent until the server gives the turn: after
/// the last one, it gives none.
Routine MatchAudioBridge::HandleTurn(int slot) {
    lastWarningSecond = -1;
    const int turn = runner->State().turnIndex;
    while (!Matches::Lead().MayAct(slot)) {
        co_await NextFrame();
        if (runner->State().turnIndex != turn) co_return;
    }
    runner->IsPlayedHere(slot) ? Play("turn", 0.5f) : Play("turn", 0.3f, 0.7f);
}

void MatchAudioBridge::OnFrame() {
    UpdateCrowdNoise();
    constexpr float Hurry = 1.1f;
    const MatchSimulation& rules = runner->Simulation();
    const float pace = rules.InFinalRush() || rules.InFinalPossessions() ? Hurry : 1;
    if (Phase() != MatchPhase::Finished && std::exchange(musicPace, pace) != pace)  // it fades out at that pace
        SoundManager::Here().SetMusicPace(pace);
    const float left = runner->State().turnTimeRemaining;
    if (Phase() != MatchPhase::Aiming || left > warningSeconds) {
        lastWarningSecond = -1;
        return;
    }
    const int second = int(std::ceil(left));
    if (second < 1 || second == lastWarningSecond) return;
    lastWarningSecond = second;
    Play("warning", 0.5f);
}

/// The other phone's shot is heard when its piece starts to move.
Routine MatchAudioBridge::HandleShot(ShotCommand shot) {
    while (runner->Remote().ShotRests()) co_await NextFrame();
    const float power = Clamp01(shot.power);
    Play("flick", 0.5f + 0.5f * power, 0.9f + 0.25f * power);
}

void MatchAudioBridge::PlayImpact(const MatchImpact& impact) {
    const double now = Time::RealNow();
    if (impact.strength < impactThreshold || (lastImpactAt >= 0 && now - lastImpactAt < impactSpacing)) return;
    lastImpactAt = now;
    const char* key = !impact.involvesBall ? "hit_cap" : impact.involvesScenery ? "wall" : "frappe_ballon";
    Play(key, Clamp01(0.35f + 0.65f * impact.strength), pitches.Range(0.94f, 1.08f));
}

/// A goal by a side that isn't played on this phone sounds lower and quieter.
void MatchAudioBridge::HandleGoal(int slot) {
    excitement = 1;
    Play("net", 1);
    runner->IsPlayedHere(slot) ? Play("but", 1) : Play("but", 0.65f, 0.8f);
}

void MatchAudioBridge::HandleEnd(const MatchOutcome& outcome) {
    Play("whistle_end", 0.9f);
    SoundManager::Here().StopMusic(1.5f);
    const bool sharedPhone = runner->Context().opponentKind == OpponentKind::LocalHotSeat;  // one player here has won
    EndJingle(outcome.goalsFor > outcome.goalsAgainst || (sharedPhone && outcome.goalsFor < outcome.goalsAgainst));
}

Routine MatchAudioBridge::EndJingle(bool won) {
    co_await RealSeconds(1.2f);
    Play(won ? "victory" : "defeat", 1);
}

}  // namespace Vorlane::Match::Runtime
