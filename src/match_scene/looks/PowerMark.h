#pragma once
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

/// A pulsing mark at one piece, usually a ring on the grass, for example around a power's target. The owner calls Show,
/// and Follow after every frame. Fading is automatic and also runs while the game is paused.
class PowerMark {
public:
    static constexpr Color Ready = Color::Hex(0x7FE0FF);

    /// `height`: how far the piece's centre stands above the ground.
    void Build(SceneObject& pion, float radius, float height);
    /// A small gem on the piece's rim instead, for what many pieces may show at once.
    void BuildGem(SceneObject& pion, float radius);
    void SetTint(Color color) { tint = color; }
    /// For effects that let the ring grow or fade.
    void SetAnimation(float scale, float alpha);
    void Show(bool visible) { shown = visible; }
    void Follow();
    void Hide();
    void Release();

private:
    void Make(SceneObject& pion, const std::shared_ptr<Material>& material, float size, Vec3 place);

    Ref<SceneObject> host, ring;
    Ref<Renderer> surface;
    float side = 0;
    Vec3 offset{0};  // from the piece
    bool shown = false;
    float visibility = 0;  // of the fade
    Color tint = Ready;
    float expansion = 1, opacity = 1;
};

}  // namespace Vorlane::Match::Runtime
