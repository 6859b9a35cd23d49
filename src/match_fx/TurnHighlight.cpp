/*
 * Lights rings under the pieces that may shoot, refreshed on late frames. Ready builds the rings
 * as soon as runner, arena and pieces can be found, and is asked again until then. OnLateFrame
 * then takes over the active slot, on which IsLit depends, works out one shared pulse, and
 * switches, places and colours the rings. A one-time check logs a warning if none lights up.
 */
#include "match_fx/TurnHighlight.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Log.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/SmoothMotion.h"
#include "match_scene/looks/FeedbackTuning.h"
#include "match_scene/looks/HaloDisc.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void TurnHighlight::OnStarted() {
    Ready();
}

bool TurnHighlight::Ready() {
    if (!halos.empty()) return true;
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    if (!arena && runner) arena = runner->arena;
    if (!arena) return false;
    for (PionView& pion : Living(arena->pions)) AddHalo(pion);
    if (halos.empty()) return false;
    LogInfo(
        Format("[TurnHighlight] 0 halo(s) dessiné(s) et {0} engendré(s) pour {1} pion(s). Ils ne s'allument qu'au "
               "tour du camp de cet appareil{2}",
               {int(halos.size()), int(arena->pions.size()), localPlayerOnly ? "." : ", des deux camps."}));
    return true;
}

void TurnHighlight::AddHalo(PionView& pion) {
    if (SceneObject* authored = pion.Object().FindDeep(authoredHaloName)) authored->SetActive(false);
    const auto material = HaloDisc::HaloMaterial();
    if (!material)
        return LogWarning("[TurnHighlight] Shader Sprites/Default introuvable : pas de halo pour " +
                          pion.Object().name + ".");
    // The ring is a child of this object and not of the piece, so Place has to move it along on
    // late frames.
    auto& ring = Object().AddChild("Halo " + pion.Object().name).Add<MeshRenderer>(HaloDisc::Mesh(), material);
    ring.castShadows = ring.receiveShadows = false;
    ring.SetEnabled(false);
    halos.push_back({pion, ring});
}

bool TurnHighlight::IsLit(const PionView& pion) const {
    if (runner->State().phase != MatchPhase::Aiming) return false;
    const int chooser = runner->Powers().Chooser();  // possible targets have another ring
    // A chooser of 0 or above leaves just that piece lit; a negative one puts no limit on the
    // others.
    if (chooser >= 0 && chooser != pion.pionId) return false;
    return pion.ownerSlot == activeSlot && pion.Object().Active() && runner->Simulation().MayShoot(pion.pionId) &&
           (!localPlayerOnly || runner->IsPlayedHere(activeSlot));
}

void TurnHighlight::OnLateFrame() {
    if (!Ready() || !runner) return;
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    // A new turn starts the pulse at phase 0, its faintest point, instead of in mid-cycle.
    if (std::exchange(activeSlot, runner->State().activeSlot) != runner->State().activeSlot) phase = 0;
    phase = Repeat(phase + tuning.haloPulseSpeed * Time::Delta(), 1);
    const float pulse = UiExperiencePreferences::ReducedMotion() ? 1 : (1 - std::cos(2 * Pi * phase)) / 2;
    // With a depth of 0.4, phases 0 and 0.5 give an intensity of 0.6 and 1; reduced motion holds
    // it at 1.
    const float intensity = 1 - tuning.haloPulseDepth * (1 - pulse);
    const Color color = Color::Hex(0xFFC928).WithAlpha(tuning.haloAlpha * intensity);

    bool lit = false;
    for (const Halo& halo : halos) {
        if (!halo.ring) continue;
        // The piece is tested before IsLit, which needs a reference to it; a ring without a piece
        // goes dark.
        const bool on = halo.pion && IsLit(*halo.pion);
        halo.ring->SetEnabled(on);
        if (!on) continue;
        lit = true;
        Place(halo, intensity);
        halo.ring->Properties().Set("_BaseColor", color);
    }
    WarnIfNothingLights(lit);
}

void TurnHighlight::Place(const Halo& halo, float intensity) const {
    // The largest of the three wins: a visual radius of 0.25 asks for 1, above the floor of 0.7.
    // At an intensity of 0.6 the ring shrinks to 0.96 of that.
    const float size = std::max({FeedbackTuning::Current().haloRadius, 0.7f, 4 * halo.pion->VisualRadius()});
    const float breath = size * (0.9f + 0.1f * intensity);
    SceneObject& disc = halo.ring->Object();
    disc.SetPosition(SmoothMotion::VisiblePosition(halo.pion->Object()) +
                     Up * (haloHeight - halo.pion->VisualHalfHeight()));
    disc.SetRotation(NoTurn);
    disc.SetLocalScale({breath, 1, breath});
}

/// Logs why when no halo lights up in the first seconds: it would look like a missing feature.
void TurnHighlight::WarnIfNothingLights(bool lit) {
    constexpr float Seconds = 3;
    if (checked) return;
    // The clock starts when the local player is first due to aim, so an opponent's opening turn
    // can't trigger the warning. A lit ring settles the check at once.
    if (!lit && !runner->MyTurnToAim()) return;
    if (darkSince < 0) darkSince = Time::RealNow();
    if (!lit && Time::RealNow() - darkSince < Seconds) return;
    checked = true;
    if (lit) return;
    // Indexed by the value of opponentKind, so the order has to match that enum.
    constexpr const char* Opponents[]{"Ai", "LocalHotSeat", "Remote"};
    const MatchContext& context = runner->Context();
    LogWarning(
        Format("[TurnHighlight] Aucun halo allumé depuis trois secondes. 0 dessiné(s), {0} engendré(s) ; "
               "camp actif {1}, camp de cet appareil {2}, adversaire {3}, localPlayerOnly {4}.",
               {int(halos.size()), activeSlot, context.localSlot, Opponents[int(context.opponentKind)],
                localPlayerOnly ? "True" : "False"}));
}

}  // namespace Vorlane::Match::Runtime
