#pragma once
// What the player sees while aiming: a circle around the grabbed piece, the line and arrow of the shot, where it would
// lead, how far it may stray, and its power. It only draws; LocalTouchShotSource decides.

#include <vector>

#include "engine/Renderers.h"
#include "match/PowerId.h"
#include "match_scene/AimBadge.h"
#include "match_scene/PionModel.h"

namespace Vorlane::Match::Runtime {

class PionView;

class AimVisual : public Component {
public:
    // --- a scene may set these; what is missing is made ---
    Ref<LineRenderer> line;      // if empty, the one on the same object
    Ref<SceneObject> arrow;      // a flat sprite or a model, in place of the drawn head
    float arrowSpriteAngle = 0;  // where the sprite points in its own picture, in degrees
    float lineStartWidth = 0.24f, lineEndWidth = 0.18f;
    float arrowHeadLength = 0.55f, arrowHeadWidth = 0.62f;
    Ref<SceneObject> selectionCircle;
    float generatedCircleRadius = 1.1f * PionModel::Radius;
    float selectionPopDuration = 0.22f;  // seconds
    float selectionPopOvershoot = 1.2f;

    /// The circle's radius on the ground. A finger lifted inside it cancels the shot.
    float CancelRadius() const { return cancelRadius; }

    void Select(Vec3 pionPosition);
    void Show(Vec3 pionPosition, Vec3 aimTarget);
    /// `veiled`: the piece passes through opponents.
    void ShowPrediction(const PionView& pion, Vec3 direction, float power, float spreadDegrees, bool veiled = false);
    /// `carried` is the power that the shot uses; a `bonus` shot was won by a RattanWeave.
    void ShowPower(Vec3 origin, const Camera* camera, float power, bool cancelling, PowerId carried, bool bonus);
    void HideAim();  // all but the circle
    void Hide();

private:
    struct LineLook {  // how a line of the prediction looks
        const char* name;
        float startWidth, endWidth;
        Color startColor, endColor;
    };

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

    void PrepareLine();
    void PrepareArrow();
    void PrepareCircle();
    float MeasureCircle() const;
    void ShowArrow(Vec3 lineEnd, Vec3 target, Vec3 direction, float spriteScale);

    // AimVisualPrediction.cpp
    LineRenderer& FaintLine(Ref<LineRenderer>& kept, const LineLook& looks);
    void Trace(const PionView& pion, Vec3 velocity, float length, bool veiled, std::vector<Vec3>& path) const;
    void ShowSpread(const PionView& pion, Vec3 way, float degrees, bool veiled);

    Ref<LineRenderer> arrowHead, prediction, spread;
    Ref<SpriteRenderer> arrowSprite;
    float arrowHalfLength = 0;
    Vec3 arrowRestScale{1}, circleRestScale{1};
    float popRemaining = 0;
    float cancelRadius = 0;

    AimBadge badge;
    std::vector<Vec3> shownWay;  // from the finger through the piece to where the shot leads
};

}  // namespace Vorlane::Match::Runtime
