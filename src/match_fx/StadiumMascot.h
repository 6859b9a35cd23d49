#pragma once
// An animal beside the goal that its side defends. It hops when its side scores, hangs its head when the others do, and
// its shirt glows during its side's turn. The model may be anything: parts with the jersey's material get the side's
// colour.

#include <string>
#include <vector>

#include "engine/Renderers.h"
#include "match_scene/PionShadow.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class StadiumMascot : public Component {
public:
    Ref<MatchRunner> runner;                          // looked up when missing
    int teamSlot = -1;                                // 0 or 1; -1 celebrates every goal
    std::string jerseyMaterialHint = "VetementHaut";  // part of the material's name; empty for every material
    float jerseyGlowScale = 0.16f;

    /// After a change of ends: it stays where it is and joins the side that defends its goal now.
    void ChangeSide();

    float idleBobHeight = 0.04f, idleBobSpeed = 0.7f, idleSwayAngle = 4;
    int hopCount = 3;
    float hopHeight = 0.55f, hopSquash = 0.25f, celebrationDuration = 1.6f;
    float dejectionDuration = 1.4f, dejectionSink = 0.18f, dejectionLean = 14;

private:
    enum class Reaction { None, Celebrate, Deject };
    struct JerseyPart {
        Ref<Renderer> renderer;
        int index;
    };

    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    void PlaceShadow();
    void FindJersey();
    void React(Reaction next);
    void ReactToResult();
    void UpdateGlow();
    void Paint(float intensity);

    void Idle();
    void Celebrate(float t);
    void Deject(float t);
    void Pose(float raised, float roll, Vec3 stretch);

    std::vector<JerseyPart> jersey;
    PionShadow shadow;
    Vec3 restPosition{0}, restScale{1};
    Quat restRotation = NoTurn;
    Reaction reaction = Reaction::None;
    float reactionElapsed = 0;
    float glowPhase = 0, idlePhase = 0;  // in cycles
    bool glowing = false;
};

}  // namespace Vorlane::Match::Runtime
