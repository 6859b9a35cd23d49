#pragma once
#include <memory>

#include "engine/Mesh.h"
#include "engine/SceneObject.h"
#include "match/Pieces.h"

namespace Vorlane::Match::Runtime {

class PionView;

/// The game's standard piece: a thick disc whose rim wears the side's colour, with the player's face on top.
struct PionModel {
    static constexpr float Radius = Pieces::Radius;
    static constexpr float Thickness = 0.28f;
    /// Where a piece's centre stands above the ground. The ball's is as high, so that contacts are flat.
    static constexpr float CentreHeight = 0.3f;

    /// Turns an object, active or not, into a complete piece that stands at its place.
    static PionView& Build(SceneObject& object, int pionId, int ownerSlot);
    /// Part 0 is the body, part 1 the face.
    static std::shared_ptr<Mesh> Disc(float faceRadius);
};

}  // namespace Vorlane::Match::Runtime
