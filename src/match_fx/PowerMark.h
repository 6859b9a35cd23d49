#pragma once
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

/// A pulsing ring on the grass around one piece: its power can be used, or would hit it. The owner says whether it is
/// to be seen and calls Follow after every frame; it fades by itself, also while the game stands still.
class PowerMark {
public:
    static constexpr Color Ready = Color::Hex(0x7FE0FF);

    /// `height`: how far the piece's centre stands above the ground.
    void Build(SceneObject& pion, float radius, float height);
    void SetTint(Color color) { tint = color; }
    /// For effects that let the ring grow or fade.
    void SetAnimation(float scale, float alpha);
    void Show(bool visible) { shown = visible; }
    void Follow();
    void Hide();
    void Release();

private:
    Ref<SceneObject> host, ring;
    Ref<Renderer> surface;
    float side = 0, groundY = 0;
    bool shown = false;
    float visibility = 0;  // of the fade
    Color tint = Ready;
    float expansion = 1, opacity = 1;
};

}  // namespace Vorlane::Match::Runtime
