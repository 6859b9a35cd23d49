// Everything that is done to the whole pitch at once: stopping it, capturing its positions, and showing frames from the
// other phone.

#include <algorithm>

#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/PionView.h"
#include "match_scene/Sliding.h"

namespace Vorlane::Match::Runtime {

namespace {

Vec3 PlaceOf(const PiecePose& pose) {
    return {pose.x, pose.y, pose.z};
}

const PiecePose* PoseOf(const TurnFrame& frame, int pieceId) {
    const auto found = std::ranges::find(frame.poses, pieceId, &PiecePose::pieceId);
    return found == frame.poses.end() ? nullptr : &*found;
}

/// Where a piece is between two frames.
Vec3 PlaceBetween(const TurnFrame* from, const PiecePose& to, float blend) {
    // A piece that the earlier frame lacks has no start, so it is shown at its later place at
    // once. From x = 2 to x = 6, a blend of 0.25 gives x = 3.
    const PiecePose* start = from ? PoseOf(*from, to.pieceId) : nullptr;
    return start ? Lerp(PlaceOf(*start), PlaceOf(to), blend) : PlaceOf(to);
}

}  // namespace

// Living pieces come first and the ball last; whatever has no body is passed over. The visitor's
// result is ignored, so a visit cannot be cut short.
template <class Visit>
void ArenaSetup::ForEachBody(Visit visit) const {
    for (PionView& piece : Living(pions))
        if (RigidBody* body = piece.Body()) visit(*body);
    if (RigidBody* body = ball ? ball->Body() : nullptr) visit(*body);
}

void ArenaSetup::StopAllPieces() {
    ForEachBody(Sliding::Stop);
}

bool ArenaSetup::AreAllPiecesStopped(float threshold) const {
    bool stopped = true;
    // One body above the threshold settles the answer, as `stopped` cannot become true again. A
    // pitch without bodies counts as stopped.
    ForEachBody([&](const RigidBody& body) { stopped = stopped && Length(body.Velocity()) <= threshold; });
    return stopped;
}

// ---- Capturing the field

std::vector<PiecePose> ArenaSetup::CapturePoses() const {
    std::vector<PiecePose> poses;
    poses.reserve(pions.size() + 1);
    auto capture = [&](int id, Vec3 place) { poses.push_back({id, place.x, place.y, place.z}); };
    for (const PionView& piece : Living(pions)) capture(piece.pionId, piece.Object().Position());
    if (ball) capture(TurnResult::BallId, ball->Object().Position());
    return poses;
}

TurnResult ArenaSetup::CaptureTurnResult(int turnIndex, int scoringSlot, int foulSlot) const {
    TurnResult result;
    result.turnIndex = turnIndex;
    result.poses = CapturePoses();
    result.scoringSlot = scoringSlot;
    result.foulSlot = foulSlot;
    return result;
}

void ArenaSetup::ApplyTurnResult(const TurnResult& result) {
    for (const PiecePose& pose : result.poses) {
        const SceneObject* object = PieceObject(pose.pieceId);
        // Unknown pieces and coordinates that are not finite are skipped, and the rest of the
        // result is still applied. This check also ensures that FindPion below finds the piece.
        if (!object || !IsFinite(PlaceOf(pose))) continue;
        // The height comes from the scene, not from the result, so a captured y never lifts or
        // sinks a piece.
        const Vec3 place{pose.x, object->Position().y, pose.z};
        // MoveAside rather than Place, because Place would drop an armed rock sphere.
        if (pose.pieceId == TurnResult::BallId)
            ball->MoveAside(place);
        else
            FindPion(pose.pieceId)->Place(place);
    }
}

TurnFrame ArenaSetup::CaptureFrame(int turnIndex, float time) const {
    TurnFrame frame;
    frame.turnIndex = turnIndex;
    frame.t = time;
    frame.poses = CapturePoses();
    return frame;
}

// ---- Shown instead of simulated

void ArenaSetup::Freeze() {
    // Release a held ball first, or Unfreeze would restore it as kinematic.
    if (ball && !IsFrozen()) ball->Release();
    ForEachBody([this](RigidBody& body) {
        // ApplyFrames calls Freeze for every frame it shows. A second entry for the same body
        // would record the frozen settings as the ones to restore, so known bodies are left out.
        if (std::ranges::any_of(frozen, [&](const FrozenBody& f) { return f.body.Get() == &body; })) return;
        frozen.push_back({body, body.Kinematic(), body.Detection()});
        // A body that was kinematic already is recorded but otherwise left as it is.
        if (body.Kinematic()) return;
        Sliding::Stop(body);
        body.SetDetection(CollisionDetection::ContinuousSpeculative);
        body.SetKinematic(true);
    });
}

void ArenaSetup::Unfreeze() {
    // Without its list, a late UpdateGlide can no longer move pieces that are simulated again.
    gliding.clear();
    for (const FrozenBody& before : frozen) {
        if (!before.body) continue;
        before.body->SetKinematic(before.kinematic);
        before.body->SetDetection(before.detection);
        // Bodies return to the simulation at rest. A speed meant to last, such as the one from
        // MoveOn, therefore has to be set after Unfreeze.
        Sliding::Stop(*before.body);
    }
    frozen.clear();
}

SceneObject* ArenaSetup::PieceObject(int pieceId) const {
    if (pieceId == TurnResult::BallId) return ball ? &ball->Object() : nullptr;
    const PionView* piece = FindPion(pieceId);
    return piece ? &piece->Object() : nullptr;
}

void ArenaSetup::MovePiece(int pieceId, Vec3 position) {
    SceneObject* piece = PieceObject(pieceId);
    if (piece && IsFinite(position)) piece->SetPosition({position.x, piece->Position().y, position.z});
}

void ArenaSetup::ApplyFrames(const TurnFrame* from, const TurnFrame& to, float blend) {
    if (to.poses.empty()) return;
    Freeze();
    // A full blend shows the later frame alone, including its rock sphere. Below that the sphere
    // follows the earlier frame, so at 0.9 it still shows the old state.
    if (blend >= 1) from = nullptr;
    if (ball) ball->ReplayRockSphere((from ? *from : to).rockSphere);
    for (const PiecePose& pose : to.poses) MovePiece(pose.pieceId, PlaceBetween(from, pose, blend));
}

// Gives each piece the flat velocity that leads from its place in the blended frames to where it
// stands now within `seconds`, which must not be zero. A piece at x = 1.5 whose blended place is x
// = 1 gets a speed of 5 for 0.1 seconds.
void ArenaSetup::MoveOn(const TurnFrame* from, const TurnFrame& to, float blend, float seconds) {
    for (const PiecePose& pose : to.poses) {
        const SceneObject* piece = PieceObject(pose.pieceId);
        RigidBody* body = piece ? piece->Get<RigidBody>() : nullptr;
        if (body) body->SetVelocity(Flat(piece->Position() - PlaceBetween(from, pose, blend)) / seconds);
    }
}

void ArenaSetup::BeginGlide(const TurnResult& result) {
    // Cleared before the check for an empty result, so that such a result still ends the previous
    // glide.
    gliding.clear();
    if (result.poses.empty()) return;
    Freeze();
    for (const PiecePose& pose : result.poses) {
        if (pose.pieceId == TurnResult::BallId && result.passReceived) continue;  // rolls round its receiver afterwards
        if (const SceneObject* piece = PieceObject(pose.pieceId))
            gliding.push_back({pose.pieceId, piece->Position(), PlaceOf(pose)});
    }
}

void ArenaSetup::UpdateGlide(float progress) {
    // Each call starts again from the stored ends instead of adding to the last position, so the
    // path does not depend on the frame rate.
    const float eased = SmoothStep(progress);
    for (const GlidingPiece& piece : gliding) MovePiece(piece.pieceId, Lerp(piece.from, piece.to, eased));
}

}  // namespace Vorlane::Match::Runtime
