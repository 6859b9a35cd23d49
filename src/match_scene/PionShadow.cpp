/*
 * Lays a separate black quad on the ground and moves it along with the piece. Build fixes its size
 * and ground height; until that has succeeded, Follow and Hide do nothing.
 */
#include "match_scene/PionShadow.h"

#include <algorithm>

#include "match_scene/looks/GroundLayer.h"
#include "match_scene/looks/HaloDisc.h"

namespace Vorlane::Match::Runtime {

void PionShadow::Build(SceneObject& pion, float radius, float height) {
    const auto mesh = HaloDisc::Mesh();
    const auto material = HaloDisc::ShadowMaterial();
    if (!mesh || !material) return;
    host = pion;
    restSide = std::max(0.05f, 2.5f * radius);
    // Kept from the start, so the shadow stays on the ground when the piece is seen in the air.
    groundY = pion.Position().y - std::max(0.0f, height);
    quad = GroundLayer::Make("Ombre " + pion.name);
    auto& renderer = quad->Add<MeshRenderer>(mesh, material);
    renderer.castShadows = renderer.receiveShadows = false;
    surface = renderer;
    Paint(RestAlpha);
    Place(pion.Position(), 1);
}

void PionShadow::Follow(Vec3 seenAt, Vec3 velocity) {
    if (!quad || !host) return;
    // At speed 4 the share is 0.5, which gives scale 1.225 and alpha 0.25.
    const float share = Clamp01(Length(Flat(velocity)) / FullSpeed);
    Place(seenAt, 1 + Spread * share);
    Paint(RestAlpha - (RestAlpha - MovingAlpha) * share);
}

void PionShadow::Place(Vec3 centre, float scale) {
    // Lying exactly in the ground's plane, the quad would flicker.
    constexpr float AboveGrass = 0.012f;
    quad->SetPosition({centre.x, groundY + AboveGrass, centre.z});
    quad->SetLocalScale({restSide * scale, 1, restSide * scale});
    // Also brings the quad back after Hide, once the host is active again.
    quad->SetActive(host->Active());
}

void PionShadow::Paint(float alpha) {
    surface->Properties().Set("_BaseColor", Color(0, 0, 0, alpha));
}

void PionShadow::Hide() {
    if (quad) quad->SetActive(false);
}

void PionShadow::Release() {
    GroundLayer::Release(quad);
}

}  // namespace Vorlane::Match::Runtime
