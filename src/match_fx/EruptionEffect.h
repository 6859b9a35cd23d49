#pragma once
#include "engine/Particles.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PionView;
struct MatchImpact;

/// The ground around a piece whose next shot erupts breaks open: a pool of lava with dark crusts, and sparks that rise
/// from it. It ends with that shot, or with its turn.
class EruptionEffect : public Component {
public:
    void Build(MatchRunner& owner, const PowerCommand& command);
    /// Fades out: no new embers, but those in the air stay for a moment.
    void Close();

private:
    class FireTrail;

    void OnLateFrame() override;

    void StartEmbers(float radius);
    void AddLava(float radius);
    void AnimateLava();
    void HandleImpact(const MatchImpact& impact);
    bool AwaitsShot() const;
    Vec3 GroundPosition() const;

    Ref<MatchRunner> runner;
    Ref<PionView> caster;
    Ref<ParticleSystem> embers;
    Ref<MeshRenderer> lava;
    float poolSize = 0;
    int turn = 0;
    float age = 0;
    float closedFor = -1;  // seconds; -1 while it burns
};

}  // namespace Vorlane::Match::Runtime
