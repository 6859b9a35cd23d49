#pragma once
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

/// The soft dark disc under a piece: wider and fainter the faster it goes.
class PionShadow {
public:
    static constexpr float RestAlpha = 0.34f, MovingAlpha = 0.16f;
    static constexpr float FullSpeed = 8;  // of the piece, at which it is widest
    static constexpr float Spread = 0.45f;

    /// `height`: how far the piece's centre stands above the ground.
    void Build(SceneObject& pion, float radius, float height);
    void Follow(Vec3 seenAt, Vec3 velocity);
    void Hide();
    void Release();

private:
    void Place(Vec3 centre, float scale);
    void Paint(float alpha);

    Ref<SceneObject> host, quad;
    Ref<Renderer> surface;
    float restSide = 0, groundY = 0;
};

}  // namespace Vorlane::Match::Runtime
