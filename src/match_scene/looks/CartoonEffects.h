#pragma once
// The cartoon look that the powers share: chunky rocks and puffs of cloud, made in code.

#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Particles.h"
#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

struct CartoonEffects {
    static constexpr Color Stone{0.52f, 0.61f, 0.63f}, Dust{0.88f, 0.84f, 0.71f};

    static std::shared_ptr<Material> VolumeMaterial();
    static std::shared_ptr<Mesh> RockMesh();  // stands on the ground, one unit high
    static std::shared_ptr<Mesh> CloudMesh();
    /// From dark to light stone, for 0 to 1.
    static Color StoneTint(float variation);

    /// Particles become clouds that pop up and shrink away.
    static void ConfigureCloud(ParticleSystem& particles);
    /// One ring of clouds that opens and is gone within a second.
    static void Puff(Vec3 point, float radius, Color tint, int count);
};

/// Removes what a power has raised: it stops blocking at once, then sinks and flattens.
class CartoonPowerExit : public Component {
public:
    static void Play(SceneObject* root);

private:
    void OnCreated() override;
    void OnFrame() override;

    Vec3 origin{0}, scale{1};
    float age = 0;
};

}  // namespace Vorlane::Match::Runtime
