// A piece's looks: colours and face, shadow, dust and vines, leaning and squashing.

#include <algorithm>
#include <array>

#include "base/Format.h"
#include "base/Log.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchCards.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionPaint.h"
#include "match_scene/PionShadow.h"
#include "match_scene/PionView.h"
#include "match_scene/VisualProxy.h"
#include "match_scene/looks/DustTrail.h"
#include "match_scene/looks/ElasticBounce.h"
#include "match_scene/looks/FeedbackTuning.h"
#include "match_scene/looks/PowerMark.h"
#include "match_scene/looks/PowerVines.h"
#include "ui/CrestTexture.h"

namespace Vorlane::Match::Runtime {

struct PionView::Look {
    PionPaint paint;
    PionShadow shadow;
    DustTrail dust;
    PowerVines vines;
    PowerMark powerMark, targetMark;  // shown when it can use its power, and when one would hit it
    ElasticBounce bounce;
};

PionView::PionView(int pionId, int ownerSlot) : pionId(pionId), ownerSlot(ownerSlot), look(std::make_unique<Look>()) {}
PionView::~PionView() = default;

static bool faceLogged = false;

/// Logs only once: all pieces are built alike.
static void LogFaceOnce(const std::string& what) {
    if (!std::exchange(faceLogged, true)) LogInfo("[PionView] " + what);
}

static std::string Describe(const PionPaint::FaceArea& face) {
    return Format("Face posée sur la zone UV ({0:0.00} ; {1:0.00} ; {2:0.00} ; {3:0.00}) ",
                  {face.uv.x, face.uv.y, face.uv.width, face.uv.height}) +
           (face.measured ? "(mesurée dans le modèle)." : "(crestUvArea : modèle non mesurable).");
}

// ---- Made once

void PionView::BuildLook() {
    if (!visualRoot) visualRoot = VisualProxy::Resolve(Object());
    look->bounce.Bind(visualRoot);
    look->paint.Collect(*visualRoot, crestMaterialHint);
    MeasureVisual();
    FitCollider();
    const Vec3 size = shape ? Bounds().extents : Vec3(0.25f);
    look->dust.Build(*this, std::max(size.x, size.z), size.y);
    look->shadow.Build(Object(), visualRadius, visualHalfHeight);
    look->vines.Build(*this, visualRadius, visualHalfHeight);
    look->powerMark.BuildGem(Object(), visualRadius);
    visualRest = visualRoot->LocalRotation();
}

void PionView::MeasureVisual() {
    const auto seen = look->paint.WorldBounds();
    if (!seen) return;
    visualRadius = std::max(0.02f, std::max(seen->extents.x, seen->extents.z));
    visualHalfHeight = std::max(0.005f, Object().Position().y - seen->Min().y);
}

/// Makes the collider as wide as the visual, whatever the object's scale.
void PionView::FitCollider() {
    constexpr float Smallest = 0.0001f;
    const Vec3 scale = glm::abs(Object().WorldScale());
    if (auto* sphere = dynamic_cast<SphereCollider*>(shape.Get())) {
        sphere->SetRadius(visualRadius / std::max({scale.x, scale.y, scale.z, Smallest}));
    } else if (auto* pill = dynamic_cast<CapsuleCollider*>(shape.Get())) {
        const int along = pill->Direction();
        const float across = std::max(scale[(along + 1) % 3], scale[(along + 2) % 3]);
        const float radius = visualRadius / std::max(across, Smallest);
        pill->SetSize(radius, 2 * radius);
    }
}

// ---- Colours and face

void PionView::ApplyTeamColor(Color color) {
    teamColor = color;
    look->paint.ColorBody(color);
}

void PionView::ApplyTeamCrest(std::shared_ptr<Sprite> crest) {
    teamCrest = std::move(crest);
    RefreshFace();
}

void PionView::RefreshAfterDressing() {
    look->bounce.Stop();
    if (!visualRoot) visualRoot = VisualProxy::Resolve(Object());  // cosmetic models are its children
    look->bounce.Bind(visualRoot);
    look->paint.Collect(*visualRoot, crestMaterialHint);
    look->paint.ColorBody(teamColor);
    RefreshFace();
    visualRest = visualRoot->LocalRotation();
}

/// The part of the texture that shows the head of a card's picture: on a phone, the whole picture would be too small.
static Area HeadOf(const Sprite& art) {
    constexpr Area Head{0.1f, 0.15f, 0.8f, 0.8f};  // of the square at the picture's top
    const Area seen = art.Uv();
    const float side = std::min(art.pixels.width, art.pixels.height);
    const Vec2 square = seen.Size() * side / art.pixels.Size();
    const Vec2 corner{seen.x + (seen.width - square.x) / 2, seen.YMax() - square.y};
    return {corner.x + Head.x * square.x, corner.y + Head.y * square.y, Head.width * square.x, Head.height * square.y};
}

/// Runs once after all changes of a frame, since card and crest are set one after the other.
void PionView::ChooseFace() {
    if (look->paint.Empty())
        return LogFaceOnce(Object().name + " : aucun matériau contenant « " + crestMaterialHint +
                           " », face non posée.");
    const bool showsCard = cardArt && cardArt->texture;
    const auto face = showsCard ? cardArt->texture : CrestTexture::Get(teamCrest, crestPadding, crestBackground);
    if (!face) {  // before the first line-up, this is normal
        if (playerId >= 0) LogFaceOnce(Object().name + " : ni carte ni logo d'équipe, face laissée telle quelle.");
        return;
    }
    const Area shown = showsCard ? HeadOf(*cardArt) : Area{0, 0, 1, 1};
    LogFaceOnce(Describe(look->paint.ShowFace(face, {crestUvArea, crestFlipX, crestFlipY, shown})));
}

/// A picture from the server may not be here yet. Until it is, the piece shows its side's crest.
void PionView::FindFace() {
    const auto card = MatchCards::Face(cardId, cardLevel);
    if (!card || card->remoteArtKey.empty() || !CollectibleCardView::AcquireRemoteArt) return ChoosePortrait();
    StartTask(*this, [this, id = cardId, picture = card->remoteArtKey]() -> Task<> {
        const auto art = co_await CollectibleCardView::AcquireRemoteArt(picture);
        if (!art || id != cardId) co_return;
        cardArt = art;
        if (art->texture) art->texture->Prepare();
        RefreshFace();
    });
}

/// The same player always has the same face, unless another piece on the pitch shows it already.
void PionView::ChoosePortrait() {
    constexpr int Portraits = 24;
    std::array<bool, Portraits> taken{};
    if (runner && runner->arena)
        for (const PionView& other : Living(runner->arena->pions))
            if (&other != this && other.portrait >= 0) taken[other.portrait] = true;
    portrait = std::max(playerId, 0) % Portraits;
    for (int tried = 0; taken[portrait] && tried < Portraits; ++tried) portrait = (portrait + 1) % Portraits;
    cardArt = Resources::Load<Sprite>(Format("Faces/face_{0:00}", {portrait}));
}

// ---- Every frame

void PionView::Bounce() {
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    look->bounce.Pinch(tuning.pinchSquash, tuning.pinchAmplitude, tuning.pinchFrequency, tuning.pinchDamping);
}

void PionView::BounceFromImpact(Vec3 worldDirection, float strength) {
    if (!(strength > 0)) return;
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    look->bounce.Impact(worldDirection, tuning.pinchSquash, Clamp01(strength) * tuning.pionShockAmplitude,
                        tuning.pionShockFrequency, tuning.pionShockDamping);
}

void PionView::StopBounce() {
    look->bounce.Stop();
}

void PionView::SettleLook() {
    look->bounce.Stop();
    look->dust.Reset();
}

void PionView::ShowVines(bool bound) {
    look->vines.Hold(bound);
}

void PionView::ShowPowerMark(bool visible) {
    look->powerMark.Show(visible);
}

void PionView::ShowPowerTarget(bool visible, Color color) {
    constexpr float Around = 1.9f;  // radii
    if (visible) {
        look->targetMark.Build(Object(), Around * visualRadius, visualHalfHeight);
        look->targetMark.SetTint(color);
    }
    look->targetMark.Show(visible);
}

void PionView::OnFrame() {
    look->bounce.Tick(Time::RealDelta());
    look->dust.Tick(Time::Delta());
    Lean();
}

/// Tilts the visual a little in its direction of movement.
void PionView::Lean() {
    constexpr float MaxLean = 7, FullSpeed = 9, Rising = 110, Falling = 55;  // degrees, and degrees a second
    if (!visualRoot || !body) return;
    const Vec3 way = Flat(body->Velocity());
    const float speed = Length(way);
    float wanted = 0;
    if (speed > 0.05f) {
        if (glm::dot(way, heading) < 0.999f * speed) {  // skips the update while it slides straight on
            heading = way / speed;
            leanAxis = Object().DirectionToLocal(glm::cross(Up, heading));
        }
        wanted = MaxLean * std::min(speed / FullSpeed, 1.0f);
    }
    if (wanted == leanAngle && leanAngle == 0) return;
    leanAngle = MoveTowards(leanAngle, wanted, Time::Delta() * (wanted > leanAngle ? Rising : Falling));
    const bool leans = leanAngle > 0.01f;
    visualRoot->SetLocalRotation(leans ? AngleAxis(leanAngle, leanAxis) * visualRest : visualRest);
}

void PionView::OnLateFrame() {
    if (std::exchange(faceChanged, false)) ChooseFace();
    look->shadow.Follow(visualRoot ? visualRoot->Position() : Object().Position(), body ? body->Velocity() : Vec3(0));
    if (runner) ShowVines(runner->State().IsBound(pionId));
    look->vines.Follow();
    look->powerMark.Follow();
    look->targetMark.Follow();
}

/// The phone may have freed the drawn crest textures while the game was in the background.
void PionView::OnFocus(bool focused) {
    if (focused) RefreshFace();
}

void PionView::OnDisabled() {
    look->shadow.Hide();
    look->vines.Hide();
    look->powerMark.Hide();
    look->targetMark.Hide();
}

void PionView::OnDestroyed() {
    look->shadow.Release();
    look->vines.Release();
    look->powerMark.Release();
    look->targetMark.Release();
}

}  // namespace Vorlane::Match::Runtime
