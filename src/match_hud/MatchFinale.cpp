/*
 * Accompanies the closing stage of a match with a looping heartbeat and one banner. Each frame
 * first notes whose shot is rolling, then asks Active() whether a closing stage is running, and
 * hides everything if not. Otherwise the first such frame gives the warning, the heartbeat follows
 * the remaining time, and Wanted() picks the banner from the rules, the turn and two real-time
 * deadlines. ShowBanner() rewrites the text only when that choice changes. Online,
 * ShotEndedInTime() and ShotOutlastedTime() overrule the noted turn, on which the choice between
 * the two possession banners depends.
 */
#include "match_hud/MatchFinale.h"

#include <algorithm>
#include <cmath>

#include "base/Texts.h"
#include "engine/Time.h"
#include "match/EssenceLedger.h"
#include "match_fx/MatchDynamics.h"
#include "match_hud/NoticeColumn.h"
#include "match_hud/PitchCover.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "ui/GameUi.h"
#include "ui/SoundManager.h"

namespace Vorlane::Match::Runtime {

/// One second: two beats, then silence.
static std::shared_ptr<AudioClip> MakeHeartbeat() {
    // Each beat is a sine with an exponential decay; the second one starts at 0.22 s and is
    // weaker. As the clip lasts one second and loops, pitch 1 gives 60 heartbeats a minute.
    constexpr int Rate = 22050;
    std::vector<float> samples(Rate);
    for (int i = 0; i < Rate; ++i) {
        const float t = float(i) / Rate, later = t - 0.22f;
        const float first = std::exp(-28 * t) * (std::sin(2 * Pi * 145 * t) + 0.35f * std::sin(2 * Pi * 230 * t));
        // Before its start the second beat must be silent: with a negative `later` the exponential
        // would grow instead of decay, to more than 1000 at the clip's beginning.
        const float second = later < 0 ? 0 : 0.65f * std::exp(-32 * later) * std::sin(2 * Pi * 165 * later);
        samples[size_t(i)] = 0.4f * (first + second);
    }
    return AudioClip::FromSamples("Pulsation de fin de match", samples, Rate);
}

void MatchFinale::OnStarted() {
    runner = Get<MatchRunner>();
    heartbeat = Object().AddChild("Pulsation").Add<AudioSource>();
    heartbeat->clip = MakeHeartbeat();
    heartbeat->loop = true;
    BuildBanner();
    // Keeps the banner away for the first 1.8 s. Where the event isn't raised, the deadline stays
    // in the past and the banner may appear at once.
    runner->Simulation().FinalPossessionsStarted.Add(this, [this] { possessionsFrom = Time::RealNow() + 1.8f; });
}

void MatchFinale::BuildBanner() {
    Image& box =
        Ui::Box(NoticeColumn::Here(), "Dernières secondes", {.color = MatchUi::Panel.WithAlpha(0.94f), .radius = 24});
    banner = *box.Get<Rect>();
    NoticeColumn::Here().KeepOffBall(*banner);
    PitchCover::Over(box, *runner, 0.7f);  // its sentences must stay readable
    text =
        GameUi::Text(box, "Annonce", {.size = 36, .smallest = 30, .place = Fill(16, 4, 16, 4), .color = MatchUi::Gold});
    banner->Object().SetActive(false);
}

bool MatchFinale::Active() const {
    // A pause or a frozen match counts as inactive, so the heartbeat stops too. `announced` is
    // kept, so continuing doesn't repeat the warning.
    const MatchState& state = runner->State();
    const MatchSimulation& rules = runner->Simulation();
    return state.BallInPlay() && !Time::Paused() && !state.Frozen() &&
           (rules.InFinalPossessions() || rules.InFinalRush() || rules.InLastMinuteForGoals());
}

void MatchFinale::OnFrame() {
    // A countdown makes the warning possible again and forces the next banner to write its text.
    if (runner->State().phase == MatchPhase::Countdown) {
        announced = false;
        shown = Banner::None;
    }
    // Noted in every frame until time runs out, since FinalPossessionsStarted isn't raised online.
    if (!runner->Simulation().InFinalPossessions())
        lastShotTurn = runner->State().phase == MatchPhase::Resolving ? runner->State().turnIndex : -1;
    if (!Active()) return Hide();
    // Must run before ShowBanner(), which needs the new `announcedUntil` to choose the large
    // banner.
    if (!std::exchange(announced, true)) Announce();
    UpdateHeartbeat();
    ShowBanner();
}

void MatchFinale::Announce() {
    announcedUntil = Time::RealNow() + 3;
    SoundManager::Here().PlaySFX("warning");
    if (auto* dynamics = Get<MatchDynamics>()) dynamics->PlayCrowdReaction();
}

void MatchFinale::UpdateHeartbeat() {
    // With a window of 10 s and 4 s left, the urgency is 0.6, which gives a volume factor of 0.152
    // and a pitch of 1.16. More time than the window counts as urgency 0. The lower bound of 1
    // avoids a division by zero.
    const float left = runner->State().matchTimeRemaining / std::max(runner->Simulation().FinalRushWindow(), 1.0f);
    const float urgency = 1 - Clamp01(left);
    heartbeat->SetVolume(SoundManager::Here().EffectsVolume() * (0.08f + 0.12f * urgency));
    heartbeat->SetPitch(0.95f + 0.35f * urgency);
    // Hide() stops the source, so it is started again here, but only if the effects can be heard.
    if (!heartbeat->Playing() && heartbeat->Volume() > 0) heartbeat->Play();
}

MatchFinale::Banner MatchFinale::Wanted() const {
    const MatchSimulation& rules = runner->Simulation();
    const auto& scores = runner->State().scores;
    // The draw rule concerns only a level score, so as soon as one side leads there is no banner.
    if (rules.InLastMinuteForGoals()) return scores[0] == scores[1] ? Banner::DrawRule : Banner::None;
    if (rules.InFinalPossessions()) {
        if (Time::RealNow() < possessionsFrom) return Banner::None;
        // Only the server's next turn tells whether the other phone's shot has ended in time.
        const bool awaitsServer = !Matches::Lead().MayAct(runner->State().activeSlot);
        // Keeps the current banner while it is still open which one is right, so that it doesn't
        // switch back and forth.
        if (runner->Remote().PlaysShot() || awaitsServer) return shown;
        // After a received pass, the side of that shot plays on.
        const bool playsOn = runner->State().phase == MatchPhase::Aiming && runner->State().turnIndex == lastShotTurn;
        // If no shot was rolling when time ran out, both sides still have a possession. If turn 12
        // was rolling, aiming again in turn 12 means that its side plays on; from turn 13 only the
        // other side is left.
        return lastShotTurn < 0 || playsOn ? Banner::Possessions : Banner::LastPossession;
    }
    return Time::RealNow() < announcedUntil ? Banner::Announcing : Banner::Steady;
}

void MatchFinale::ShowBanner() {
    const Banner now = Wanted();
    banner->Object().SetActive(now != Banner::None);
    // Visibility is set above even if the choice is unchanged, because Hide() switches the banner
    // off without touching `shown`. The text from before is then still right.
    if (std::exchange(shown, now) == now) return;
    switch (now) {
        case Banner::None: return;
        case Banner::Steady:
            return Write({560, 50},
                         Texts::Get("Match_FinalRush", "FINALE · ESSENCES +{0} %", {EssenceLedger::FinalRushBonus}));
        case Banner::Announcing:
            return Write({800, 100}, Texts::Get("Match_LastSeconds", "DERNIÈRES {0} SECONDES\nESSENCES GAGNÉES +{1} %",
                                                {int(std::ceil(runner->Simulation().FinalRushWindow())),
                                                 EssenceLedger::FinalRushBonus}));
        case Banner::Possessions:
            return Write({800, 50}, Texts::Get("Match_FinalPossessionsShort", "DERNIÈRES POSSESSIONS · {0} S PAR CAMP",
                                               {RoundHalfEven(runner->Config().finalPossessionDuration)}));
        case Banner::LastPossession:
            return Write({560, 50}, Texts::Get("Match_LastPossessionShort", "DERNIÈRE POSSESSION · {0} S",
                                               {RoundHalfEven(runner->Config().finalPossessionDuration)}));
        case Banner::DrawRule:
            return Write({1240, 50}, Texts::Get("Match_DrawRule",
                                                "Si personne ne marque, le camp qui a le ballon dans sa moitié perd."));
    }
}

void MatchFinale::Write(Vec2 size, std::string words) {
    banner->Set(NoticeColumn::Row(size));
    text->SetText(std::move(words));
}

void MatchFinale::Hide() {
    heartbeat->Stop();
    banner->Object().SetActive(false);
}

}  // namespace Vorlane::Match::Runtime
