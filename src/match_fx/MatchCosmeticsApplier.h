#pragma once
// Shows the cosmetics that both sides have equipped: stadium, ball, pieces, goals and a mascot at each goal. A skin
// replaces a model or repaints it. At half-time everything is restored and applied again, because the goals change
// sides.

#include <vector>

#include "engine/Renderers.h"
#include "match_scene/MatchCosmetics.h"

namespace Vorlane::Match::Runtime {

class MatchCosmeticsApplier : public Component {
public:
    std::vector<Ref<Renderer>> stadiumBackdrop;  // if empty, found by name
    Ref<Renderer> pitch;                         // likewise
    float mascotHeightFromGoal = 1.4f;           // times the goal's height
    float mascotMargin = 0.8f;                   // beyond the far side line

    void Apply();

private:
    void OnStarted() override;
    void SwapGoals();

    void Restore();
    void DressBall(const CosmeticSkin& skin);
    void DressPions(int side, const CosmeticSkin& skin);
    void DressGoal(SceneObject& cage, const CosmeticSkin& skin);
    void DressStadium(const CosmeticSkin& skin);
    void PlaceMascot(const SceneObject& cage, int side, const CosmeticSkin& skin);
    void PutBeside(const SceneObject& cage, SceneObject& mascot) const;

    /// Replaces or repaints `root` with the skin. Materials whose name contains `face` are kept.
    void Dress(SceneObject& root, const CosmeticSkin& skin, std::string_view face = {});
    void ReplaceModel(SceneObject& root, const CosmeticSkin& skin);
    void Repaint(Renderer& renderer, const std::shared_ptr<Material>& material, std::string_view face = {});
    SceneObject& Spawn(SceneObject* parent, const CosmeticSkin& skin);
    Bounds FieldBounds(const Bounds& otherwise) const;

    struct Painted {
        Ref<Renderer> renderer;
        std::vector<std::shared_ptr<Material>> before;
    };
    std::vector<Ref<SceneObject>> spawned;
    std::vector<Painted> painted;
    std::vector<Ref<Renderer>> hidden;
    std::vector<Ref<SceneObject>> replaced;  // the stadium's own mascots
};

}  // namespace Vorlane::Match::Runtime
