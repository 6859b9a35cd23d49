/*
 * Compares the match state with what is on show in each late frame, so powers may start or end
 * without telling it; only the burst comes as an event. NewestDomain gives the style for floor and
 * scenery. For each of the two slots, Protected names the piece to shield, SetProtected starts,
 * swaps or ends its shield, and AnimateShield moves it along and clears it. Bursts are kept apart
 * from shields, so a ring can finish after its shield has gone.
 */
#include "match_fx/ForestSanctuaryEffect.h"

#include "engine/Time.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/looks/CartoonEffects.h"

namespace Vorlane::Match::Runtime {

void ForestSanctuaryEffect::OnStarted() {
    runner = Get<MatchRunner>();
    runner->Shot().SanctuaryBurst.Add(this, &ForestSanctuaryEffect::StartBurst);
}

/// The one that was cast last; of two in one turn, the sanctuary.
PowerDomainScenery::Style ForestSanctuaryEffect::NewestDomain() const {
    using Style = PowerDomainScenery::Style;
    const MatchState& state = runner->State();
    Style newest = Style::None;
    int turn = -1;
    // Equal turns go to the later call, hence the sanctuary is asked after the stone field. A
    // field from turn 4 and a sanctuary from turn 6 give Forest.
    const auto compete = [&](Style style, int cast) {
        if (cast < turn) return;
        newest = style;
        turn = cast;
    };
    for (int slot : {0, 1}) {
        if (state.HasStoneField(slot)) compete(Style::Stone, state.stoneFields[size_t(slot)].turnIndex);
        if (state.HasSanctuary(slot)) compete(Style::Forest, state.sanctuaries[size_t(slot)]->command.turnIndex);
    }
    return newest;
}

// Null without a sanctuary, after its shield has been used up, or when it affects no piece. Only
// the first affected piece is shielded.
PionView* ForestSanctuaryEffect::Protected(int slot) const {
    const MatchState& state = runner->State();
    if (!state.HasSanctuary(slot) || !state.sanctuaries[size_t(slot)]->shieldReady) return nullptr;
    const auto& allies = state.sanctuaries[size_t(slot)]->command.affected;
    return allies.empty() ? nullptr : runner->arena->FindPion(allies.front());
}

void ForestSanctuaryEffect::OnLateFrame() {
    const auto domain = NewestDomain();
    // Nothing is built before the first such power. After that the ticks go on even with
    // Style::None, so that the pitch can change back.
    if (!built && domain == PowerDomainScenery::Style::None) return;
    if (!std::exchange(built, true)) {
        SceneObject& mood = Object().AddChild("Atmosphère des pouvoirs de zone");
        floor.Build(mood, *runner->arena);
        scenery.Build(mood, *runner->arena);
    }
    floor.Tick(domain, Time::RealDelta());
    scenery.Tick(domain, Time::RealDelta());
    for (int slot : {0, 1}) {
        SetProtected(shields[size_t(slot)], Protected(slot));
        AnimateShield(shields[size_t(slot)]);
        AnimateBurst(bursts[size_t(slot)]);
    }
}

// ---- The shield

void ForestSanctuaryEffect::SetProtected(Shield& shield, PionView* pion) {
    // Nothing to do for the same piece, or for none on an empty shield. A piece that returns while
    // its shield is leaving passes this line and gets a new one.
    if (pion == shield.pion.Get() && shield.leaving < 0) return;
    if (!pion) {
        if (shield.pion && shield.leaving < 0) {
            shield.vines.Hold(false);
            shield.ring.Show(false);
            // The piece is kept during the exit: AnimateShield still follows it, and StartBurst
            // can still find it.
            shield.leaving = 0;
        }
        return;
    }
    Release(shield);
    shield.pion = pion;
    shield.vines.Build(*pion, pion->VisualRadius(), pion->VisualHalfHeight());
    shield.vines.Hold(true);
    // The ball is parried as soon as it enters, and is half as large as a piece.
    constexpr float Reach = PowerParry::RadiusFactor + 0.5f;
    shield.ring.Build(pion->Object(), Reach * pion->VisualRadius(), pion->VisualHalfHeight());
    shield.ring.SetTint({0.28f, 1, 0.52f});
    shield.ring.Show(true);
    CartoonEffects::Puff(pion->Object().Position() - Up * pion->VisualHalfHeight(), 1.5f * pion->VisualRadius(),
                         {0.68f, 1, 0.48f}, 8);
}

void ForestSanctuaryEffect::AnimateShield(Shield& shield) {
    constexpr float LeavingSeconds = 0.45f;
    if (!shield.pion) return;
    shield.vines.Follow();
    shield.ring.Follow();
    if (shield.leaving < 0) return;
    shield.leaving += Time::RealDelta();
    if (shield.leaving >= LeavingSeconds) Release(shield);
}

// The reset also puts leaving back to -1 and forgets the piece, which leaves the slot empty for
// SetProtected.
void ForestSanctuaryEffect::Release(Shield& shield) {
    shield.vines.Release();
    shield.ring.Release();
    shield = {};
}

// Takes the piece from the slot's shield, so it shows nothing once that has been released. A burst
// still running in this slot is replaced.
void ForestSanctuaryEffect::StartBurst(int slot, Vec3 point) {
    const PionView* pion = shields[size_t(slot)].pion;
    if (!pion) return;
    CartoonEffects::Puff(point, 1.5f * pion->VisualRadius(), {0.65f, 1, 0.38f}, 12);
    Burst& burst = bursts[size_t(slot)];
    burst.ring.Release();
    burst = {};
    burst.ring.Build(pion->Object(), 3 * pion->VisualRadius(), pion->VisualHalfHeight());
    burst.ring.SetTint({0.55f, 1, 0.6f});
    burst.ring.Show(true);
    burst.age = 0;
}

/// The ring grows to three times its size and fades out.
void ForestSanctuaryEffect::AnimateBurst(Burst& burst) {
    constexpr float Seconds = 0.55f;
    if (burst.age < 0) return;
    burst.age += Time::RealDelta();
    const float spread = Clamp01(burst.age / Seconds);
    // Halfway, after 0.275 s, the ring has twice its size and a quarter of its strength.
    burst.ring.SetAnimation(1 + 2 * spread, (1 - spread) * (1 - spread));
    burst.ring.Follow();
    if (spread < 1) return;
    burst.ring.Release();
    burst.age = -1;
}

}  // namespace Vorlane::Match::Runtime
