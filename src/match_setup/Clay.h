#pragma once

#include "engine/Mesh.h"

namespace Vorlane {

/// Shapes small figures out of rounded bodies, all in one mesh. With an `outline`, each body gets the dark line around
/// it that the game's drawings have: a slightly larger body behind it, of which only the far side shows.
class Clay {
public:
    static constexpr Color32 Line{42, 19, 32, 255};

    explicit Clay(float outline = 0) : outline(outline) {}

    void Ball(Vec3 centre, Vec3 radii, Color32 color, int part = 0);
    /// The same on both sides of the body.
    void Pair(Vec3 centre, Vec3 radii, Color32 color, int part = 0);
    /// So many, on a circle around the upright axis.
    void Circle(int count, float radius, float height, Vec3 radii, Color32 color);
    /// Flat paint on a body, without a line of its own.
    void Spot(Vec3 centre, Vec3 radii, Color32 color);
    void SpotPair(Vec3 centre, Vec3 radii, Color32 color);
    std::shared_ptr<Mesh> Finish(const char* name);

private:
    enum class Side { Outer, Inner };
    void Add(Vec3 centre, Vec3 radii, Color32 color, int part, Side side);

    float outline;
    std::shared_ptr<Mesh> mesh = std::make_shared<Mesh>();
};

}  // namespace Vorlane
