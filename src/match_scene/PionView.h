#pragma once
// A piece on the pitch: one flat disc of a side, playing with the card that the lineup gave it. The card's ratings set
// its mass, braking, shot speed and aim. Contacts depend on both pieces' stability; the piece reports them, and fouls,
// to the runner's ShotWatch. How it looks is in PionPaint, PionShadow and PionViewLook.cpp.

#include <memory>
#include <string>

#include "base/Color.h"
#include "engine/Physics.h"
#include "engine/Texture.h"
#include "match/MatchContext.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class PionView : public Component {
public:
    static constexpr int CreationOrder = -30;

    explicit PionView(int pionId = 0, int ownerSlot = 0);
    ~PionView() override;

    // --- a scene may set these ---
    int pionId;     // unique in the match; the ball is -1
    int ownerSlot;  // the side
    PlayerRole role = PlayerRole::Attaquant;
    PionRatings ratings = PionRatings::Default;  // the card's own, before any power

    // Speeds and braking are scaled by MatchPace.
    float baseDeceleration = 5.5f;
    float stopSpeed = 0.15f;
    float baseMass = 1;
    float ballRecoilFactor = 0.6f;   // share of its speed that the shooter keeps after hitting the ball
    float pionRecoilFactor = 0.65f;  // the same after hitting a piece
    float stabilitySpread = 45;      // the difference in stability that has the full effect
    float softTransfer = 0.55f;      // how much of its speed a firm striker hands on
    float hardRebound = 0.7f;        // how hard a striker bounces off a firmer piece

    Ref<SceneObject> visualRoot;                           // found when missing
    std::string crestMaterialHint = "Face";                // in the name of the materials that show the face
    Area crestUvArea{0.5791f, 0.6387f, 0.2969f, 0.3105f};  // of the face, if it can't be measured on the mesh
    float crestPadding = 0.16f;
    Color crestBackground;
    bool crestFlipX = false, crestFlipY = false;

    // --- the card ---
    void ApplyLineup(const LineupSlot& slot);
    void RefreshFace() { faceChanged = true; }  // at the end of the frame
    int PlayerId() const { return playerId; }   // -1 before the first lineup
    const std::string& PlayerName() const { return playerName; }
    const std::string& CardId() const { return cardId; }
    int CardLevel() const { return cardLevel; }
    const std::shared_ptr<Sprite>& CardArt() const { return cardArt; }  // the face it shows
    /// Which of the game's drawn faces stands in for a card without a picture; -1 while none is needed.
    int Portrait() const { return portrait; }
    PowerId Power() const { return power; }

    // --- what the card is worth now, lasting powers included ---
    PionRatings EffectiveRatings() const;
    float ShotSpeedMultiplier() const;
    float ShotSpeed(float power) const;
    /// How far it slides at that speed when nothing stops it.
    float RunAt(float speed) const;
    float EffectiveDeceleration() const;
    float EffectiveMass() const;
    float AimSpreadDegrees() const;
    float BallStrikeMultiplier() const;
    float PassReceptionRadius() const;

    // --- the body ---
    void Bind(MatchRunner* owner);
    RigidBody* Body() const { return body; }
    Vorlane::Bounds Bounds() const;
    bool IsMoving(float threshold) const;
    /// Held by a rock prison; nothing else may move it then.
    bool Imprisoned() const;
    Vec3 VelocityBeforeContact() const { return velocityBeforeContact; }
    /// Flicks the piece: from now on it is the shooter, who may foul.
    void Launch(Vec3 velocity);
    void Place(Vec3 position);
    /// Moves the body at once. The visual follows after `wait` seconds, sliding or in an arc of that height.
    void Travel(Vec3 position, float seconds, float height = 0, float wait = 0);
    void ResetTurnFlags();

    // --- the look ---
    float VisualRadius() const { return visualRadius; }
    float VisualHalfHeight() const { return visualHalfHeight; }  // from its centre down to the ground
    void Bounce();                                               // when it is grabbed
    void BounceFromImpact(Vec3 worldDirection, float strength);
    void StopBounce();
    void ApplyTeamColor(Color color);
    void ApplyTeamCrest(std::shared_ptr<Sprite> crest);
    /// Call it after the meshes were changed.
    void RefreshAfterDressing();
    void ShowVines(bool bound);
    void ShowPowerMark(bool visible);                 // its power could be used now
    void ShowPowerTarget(bool visible, Color color);  // a power would hit it

private:
    struct Look;  // paint, shadow, dust, vines and squash

    void OnCreated() override;
    void OnFixedStep() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnContact(const Contact& contact) override;
    void OnFocus(bool focused) override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // PionViewContacts.cpp
    void ReportContact(const Contact& contact, bool withBall);
    void MeetPion(PionView& other);
    void ShapeByStability(PionView& other);
    bool StrikesFirst(const PionView& other) const;

    // PionViewLook.cpp
    void BuildLook();
    void MeasureVisual();
    void FitCollider();
    void SettleLook();  // after it was put somewhere else
    void FindFace();
    void ChoosePortrait();
    void ChooseFace();
    void Lean();

    Ref<RigidBody> body;
    Ref<Collider> shape;
    Ref<MatchRunner> runner;
    Vec3 velocityBeforeContact{0};
    bool isShooter = false;
    bool hasTouchedBallThisTurn = false;

    int playerId = -1, cardLevel = 0;
    std::string playerName, cardId;
    PowerId power = PowerId::None;
    std::shared_ptr<Sprite> cardArt, teamCrest;
    int portrait = -1;

    std::unique_ptr<Look> look;
    Color teamColor;
    bool faceChanged = false;
    float visualRadius = 0.5f, visualHalfHeight = 0.06f;
    Quat visualRest = NoTurn;
    Vec3 heading{0}, leanAxis{1, 0, 0};
    float leanAngle = 0;  // degrees
};

}  // namespace Vorlane::Match::Runtime
