#pragma once
// Solid shapes for scenery, added to one mesh so that a whole stand is drawn at once.

#include "engine/Mesh.h"

namespace Vorlane::Shapes {

/// A block on its base, its upper edges cut by `bevel`. A texture covers two units.
void AddBlock(Mesh& mesh, Vec3 base, Vec3 size, float bevel);
/// A pillar or trunk.
void AddColumn(Mesh& mesh, Vec3 base, float lowerRadius, float upperRadius, float height, int sides);
/// A slightly flattened ball with few triangles.
void AddBush(Mesh& mesh, Vec3 centre, float radius, Color32 color);
/// A flat strip from a to b at height `y`.
void AddStripe(Mesh& mesh, Vec2 a, Vec2 b, float width, float y, Color32 color = {});
/// Part of a flat ring; angles in degrees, from +x towards +z.
void AddArc(Mesh& mesh, Vec2 centre, float radius, float width, float fromDegrees, float toDegrees, float y);

}  // namespace Vorlane::Shapes
