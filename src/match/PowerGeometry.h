#pragma once
// The shapes that powers put on the pitch. Both phones compute them from the same command, so the results must be
// exactly equal.

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "match/AiBoard.h"
#include "match/Powers.h"

namespace Vorlane::Match {

struct BambooBurstGeometry {
    /// How far around its caster the bamboo reaches, and where it throws its targets.
    static float Reach(float casterRadius) { return PionPower::For(PowerId::BambooBurst).reach * 2 * casterRadius; }
};

/// A ring of rock around one piece, out of which every other piece is pushed.
struct RockPrisonGeometry {
    static constexpr float RockDepth = 0.75f;  // depth of the ring's rocks, in radii of the prisoner
    static constexpr float Clearance = 0.08f;  // gap between a pushed piece and anything else

    /// Radius of the ring, in radii of the prisoner.
    static float DiameterMultiplier() { return PionPower::For(PowerId::RockPrison).reach; }
    static float OuterRadius(float pionRadius);
    /// Radius of the free space between the rocks.
    static float InnerRadius(float prisonRadius);
    /// Where a piece must stand to clear the ring. `pieceId` decides the direction if it is exactly in the centre.
    static AiPoint PushOutside(AiPoint position, AiPoint centre, float prisonRadius, float pieceRadius, int pieceId);
    /// The nearest free spot around the ring, within the bounds and clear of the obstacles; none when all are taken.
    /// `onPitch` checks what the bounds don't cover: round corners, walls beside the goals.
    static std::optional<AiPoint> FindFreeOutside(const AiPiece& piece, AiPoint centre, float prisonRadius,
                                                  std::span<const AiPiece> obstacles, float minX, float maxX,
                                                  float minZ, float maxZ,
                                                  const std::function<bool(AiPoint)>& onPitch = {});
    /// Null when there is none.
    static const AiPiece* NearestOpponent(std::span<const AiPiece> pieces, const AiPiece& caster);
};

/// Four walls of rock, one in each quarter of the pitch, that move with every turn of the opponent. Sizes are in
/// diameters of a piece; a wall is long across the pitch.
struct StoneFieldGeometry {
    static constexpr int ObstacleCount = 4;
    static constexpr int RocksPerObstacle = 4;
    static constexpr float RockLength = 0.6666667f;
    static constexpr float WallLength = 2.6666667f;
    static constexpr float WallWidth = 0.55f;

    static int OpponentTurns() { return PionPower::For(PowerId::StoneField).turns; }
    static bool Valid(const PowerCommand& command);
    /// The walls' centres while `remaining` turns are left; empty for a command that can't be built.
    static std::vector<AiPoint> Centres(const PowerCommand& command, int remaining);
    static AiPoint PushOutside(AiPoint point, AiPoint centre, float diameter, float radius);
};

struct RootGrowthPoint {
    float x = 0, y = 0, z = 0, thickness = 0;
};

/// Roots that grow from the caster's feet and wind around it.
struct RootGrowthGeometry {
    static constexpr int RootCount = 4;
    static constexpr int Segments = 20;
    static constexpr int Sides = 6;

    /// A point of one root: `along` from foot to tip and `growth`, both 0 to 1, for a piece of that size.
    static RootGrowthPoint Sample(int root, float along, float growth, float radius, float height, float age);
};

}  // namespace Vorlane::Match
