/*
 * Moves the map's pictures from one shared clock. Each frame, OnFrame turns the clock into a
 * number of periods for each motion, and Apply computes position, scale, rotation or opacity
 * directly from it, so no error builds up. With reduced motion the clock stops and the phase alone
 * decides.
 */
#include "world_map/AventureWorldLife.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "ui/MotionAndSound.h"

namespace Vorlane {
namespace {

using Movement = AventureWorldLife::Movement;

void Scale(Rect& rect, Vec2 by) {
    rect.Object().SetLocalScale({by.x, by.y, 1});
}

void Fade(Rect& rect, float alpha) {
    if (auto* image = rect.Get<Image>()) image->SetAlpha(alpha);
}

// Every section takes the same time, whatever its length. With 5 points and 2.6 turns, 0.6 * 4 =
// 2.4: 40% of the way from point 2 to point 3. After the last point it jumps to the first, so a
// smooth loop must repeat its first point at the end.
void FollowRoute(const AventureWorldLife::Motion& motion, float turns) {
    const auto& path = motion.path;
    if (path.size() < 2) return;
    const float along = (turns - std::floor(turns)) * float(path.size() - 1);
    const size_t from = std::min(path.size() - 2, size_t(along));
    const Vec2 step = path[from + 1] - path[from];
    motion.target->SetPosition(path[from] + step * Clamp01(along - float(from)));
    // On an almost vertical section it keeps facing the way it did.
    if (motion.looksAhead && std::abs(step.x) > 1) Scale(*motion.target, {step.x < 0 ? -1.0f : 1.0f, 1});
}

}  // namespace

void AventureWorldLife::Add(Motion motion) {
    // Replaces any origin the caller set, so the target must be in place before it is added.
    motion.origin = motion.target->Where().position;
    motions.push_back(std::move(motion));
}

void AventureWorldLife::OnFrame() {
    const bool reducedMotion = ReducedMotion();
    if (!reducedMotion) time += Time::RealDelta();
    for (const Motion& motion : motions)
        if (motion.target && motion.target->Object().Active())
            Apply(motion, motion.phase + (reducedMotion ? 0 : time / std::max(motion.period, 0.1f)), reducedMotion);
}

void AventureWorldLife::Apply(const Motion& motion, float turns, bool reducedMotion) {
    Rect& target = *motion.target;
    const float angle = 2 * Pi * turns, sine = reducedMotion ? 0 : std::sin(angle), share = turns - std::floor(turns);
    switch (motion.movement) {
        case Movement::Drift: return target.SetPosition(motion.origin + motion.travel * sine);
        case Movement::Rise: {
            // Zero at both ends, which hides the jump back to the start.
            const float swell = std::sin(share * Pi);
            target.SetPosition(motion.origin + motion.travel * share);
            Fade(target, reducedMotion ? 1 : swell);
            return Scale(target, Vec2(reducedMotion ? 0.65f : swell * (0.7f * share + 0.6f)));
        }
        case Movement::Orbit:
            target.SetPosition(motion.origin + Vec2(std::cos(angle), std::sin(angle)) * motion.travel);
            if (motion.looksAhead) Scale(target, {std::sin(angle) > 0 ? -1.0f : 1.0f, 1});
            return;
        case Movement::Bob:
            target.SetPosition(motion.origin + motion.travel * sine);
            return target.Object().SetLocalRotation(Euler(0, 0, reducedMotion ? 0 : 3 * std::cos(angle)));
        case Movement::Flap: return Scale(target, {1, 0.75f + 0.25f * sine});
        // Invisible for shares from 0.35 to 0.65, with a fade of 0.05 on either side.
        case Movement::Dive: return Fade(target, reducedMotion ? 1 : 1 - Clamp01(4 - 20 * std::abs(share - 0.5f)));
        case Movement::Route: return FollowRoute(motion, turns);
    }
}

}  // namespace Vorlane
