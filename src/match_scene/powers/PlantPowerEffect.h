#pragma once
// The plant powers: a braid of rattan to the ball, the buttress roots of a moabi, a ring of bamboo, a crown of ferns.
// One mesh, rebuilt every frame. Where a moabi wall has stopped the ball, solid roots rise for the rest of the shot.

#include <memory>
#include <vector>

#include "engine/Mesh.h"
#include "engine/Physics.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PionView;

class PlantPowerEffect : public Component {
public:
    void Build(MatchRunner& owner, const PowerCommand& armed);
    /// `pionId` is the wall's caster.
    static PlantPowerEffect* MoabiBurst(MatchRunner& owner, Vec3 position, int pionId);
    /// Nothing bounces off its roots any more.
    void Loosen();
    /// Removes all of a match's plants at once.
    static void CancelFor(MatchRunner& owner);

private:
    void OnLateFrame() override;

    bool Lives() const;
    void AddMesh();
    void AddSolidRoots();
    void Draw();
    void DrawRattan(Vec3 foot, float growth);
    void AddBorder();
    void DrawBorder(float growth);
    void DrawPalisade(Vec3 foot, float growth);
    void DrawRoots(float growth);
    void DrawButtress(Vec3 outwards, float growth);
    void DrawBamboo(float growth);
    void DrawStalk(int stalk, float growth, float lean);
    void DrawFerns(Vec3 foot, float growth);
    void DrawFrond(Vec3 base, Vec3 tip, Vec3 outwards, float growth);

    Ref<MatchRunner> runner;
    Ref<PionView> caster;
    PowerCommand command;
    std::shared_ptr<Mesh> mesh;
    Ref<SceneObject> border;           // of a wall
    std::vector<Ref<Collider>> walls;  // of the solid roots
    float age = 0;
    float exit = -1;  // the age at which it began to leave
    float scale = 0;  // the caster's radius
    float ground = 0;
    bool burst = false;  // the roots where a ball was stopped
    Vec3 anchor{0};
};

}  // namespace Vorlane::Match::Runtime
