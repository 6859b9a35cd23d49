#pragma once
// What every armed power shows on the pitch, for about a second: a turning sigil around its caster, ribbons that fly to
// its targets, and rings where they land, all in the power's colour and with its own emblem. Effects of a single power
// have classes of their own. With reduced motion, only plain rings.

#include <vector>

#include "engine/Renderers.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PionView;

class PowerSequenceEffect : public Component {
public:
    void Build(MatchRunner& owner, const PowerCommand& command);
    static void CancelFor(MatchRunner& owner);

private:
    void OnFrame() override;
    bool IsOver() const;
    Vec3 Ground(const PionView& pion) const;

    // `t` is the share of the effect's time that has passed.
    void Draw(float t);
    void DrawSigil(Vec3 centre, float size, float alpha, float t);
    void DrawRibbon(Vec3 from, Vec3 to, float t);
    void DrawImpact(Vec3 point, float size, float t);
    void DrawArea(Vec3 from, float t);

    void AddBand(Vec3 centre, float around, float halfWidth, float alpha, float begin = 0, float sweep = 2 * Pi);
    void AddEmblem(Vec3 at, Vec3 direction, float size, float alpha);
    void AddLeaf(Vec3 at, Vec3 direction, float size, float alpha);
    void AddGem(Vec3 at, Vec3 direction, float size, float alpha);
    void AddBar(Vec3 from, Vec3 to, float halfWidth, float alpha);
    void AddQuad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float alpha);

    Ref<MatchRunner> runner;
    Ref<PionView> caster;
    std::vector<Ref<PionView>> targets;
    std::shared_ptr<Mesh> mesh;
    PowerId power = PowerId::None;
    Color tint;
    int turn = -1;
    float age = 0;                  // real seconds
    float radius = 0, groundY = 0;  // of the caster
    bool reducedMotion = false;
};

}  // namespace Vorlane::Match::Runtime
