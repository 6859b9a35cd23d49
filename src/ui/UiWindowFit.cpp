/*
 * Late in every frame, scales the window down evenly until it takes up at most 94% of its parent:
 * 1500 wide in a parent of 1200 gives 1128 / 1500 = 0.752.
 */
#include "ui/UiWindowFit.h"

#include <algorithm>

namespace Vorlane {

void UiWindowFit::OnLateFrame() {
    constexpr float MostOfParent = 0.94f;
    const Rect* rect = Get<Rect>();
    const Rect* parent = rect ? rect->ParentRect() : nullptr;
    if (!parent) return;
    const Vec2 own = rect->Size(), room = parent->Size() * MostOfParent;
    if (own.x <= 0 || own.y <= 0) return;
    const float scale = std::min({room.x / own.x, room.y / own.y, 1.0f});
    const Vec3 off = Object().LocalScale() - Vec3(scale, scale, 1);
    if (scale > 0 && glm::dot(off, off) > 1e-6f) Object().SetLocalScale({scale, scale, 1});
}

}  // namespace Vorlane
