#pragma once
#include <memory>

#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

class PionView;

/// Living roots around a piece's foot, with leaves and floating spores. Its owner calls Follow every frame.
class PowerVines {
public:
    void Build(PionView& pion, float pionRadius, float halfHeight);
    /// Lets the roots grow or release the piece; both are animated.
    void Hold(bool bound);
    void Follow();
    void Hide();
    void Release();

private:
    std::shared_ptr<Mesh> AddSurface(const char* name, const char* meshName, std::shared_ptr<Material> material);
    void WeaveMeshes();
    void DrawRoots(float amount);
    void DrawRoot(int root, float amount);
    void DrawLeaves(float amount);
    void DrawLeaf(int leaf, float amount, float opening);
    void DrawSpores();

    Ref<SceneObject> host, root;
    std::shared_ptr<Mesh> roots, leaves, spores;
    float radius = 0.05f, height = 0.02f;
    float growth = 0;      // 0 to 1
    float age = 0;         // seconds since they took hold
    float releaseAge = 0;  // seconds since they let go
    float redrawAfter = 0;
    bool holding = false;
};

}  // namespace Vorlane::Match::Runtime
