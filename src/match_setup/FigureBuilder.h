#pragma once

#include "engine/Mesh.h"

namespace Vorlane {

/// Builds a small figure as one mesh of ellipsoids. With an `outline`, each body gets a dark cartoon outline of that
/// width: a slightly larger inverted copy behind it.
class FigureBuilder {
public:
    static constexpr Color32 Line{42, 19, 32, 255};

    explicit FigureBuilder(float outline = 0) : outline(outline) {}

    void Ball(Vec3 centre, Vec3 radii, Color32 color, int part = 0);
    /// Adds the ellipsoid and its mirror image at −x.
    void Pair(Vec3 centre, Vec3 radii, Color32 color, int part = 0);
    /// An ellipsoid without an outline, for details on a body.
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
