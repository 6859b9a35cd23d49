/*
 * Builds two rows of ornaments, each a single mesh, and lets them grow out of the boards or sink
 * back. Build measures the arena once, has Stones and Leaves fill their meshes at the places from
 * OnBoards, and leaves both rows inactive. Tick then moves each row's own presence towards 0 or 1,
 * so one may still sink while the other rises.
 */
#include "match_fx/PowerDomainScenery.h"

#include <algorithm>
#include <cmath>

#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchModel.h"
#include "match_scene/looks/CartoonEffects.h"

namespace Vorlane::Match::Runtime {

void PowerDomainScenery::Build(SceneObject& parent, const ArenaSetup& arena) {
    const Edges edges = EdgesOf(arena);
    stones = Raise(parent, "Rive de pierre", Stones(edges), edges.groundY);
    leaves = Raise(parent, "Rive de forêt", Leaves(edges), edges.groundY);
}

PowerDomainScenery::Edges PowerDomainScenery::EdgesOf(const ArenaSetup& arena) {
    const float spawnZ = arena.BallKickoffPosition().z;
    // The arena's sizes serve as a first guess; the bounds of the Terrain object replace both z
    // edges when it has a renderer. Ground height comes from the underside of the first pion
    // present, and stays 0 without one.
    Edges edges{arena.pitchHalfLength, spawnZ - arena.pitchHalfWidth, spawnZ + arena.pitchHalfWidth, 0};
    const auto first = std::ranges::find_if(arena.pions, [](const auto& pion) { return bool(pion); });
    if (first != arena.pions.end()) edges.groundY = (*first)->Object().Position().y - (*first)->VisualHalfHeight();
    const SceneObject* terrain = Scenes::Find("Terrain");
    if (const Renderer* floor = terrain ? terrain->GetInChildren<Renderer>() : nullptr) {
        const Bounds seen = floor->WorldBounds();
        edges.nearZ = seen.Min().z;
        edges.farZ = seen.Max().z;
    }
    return edges;
}

SceneObject& PowerDomainScenery::Raise(SceneObject& parent, const char* name, std::shared_ptr<Mesh> mesh,
                                       float groundY) {
    // Leaves come in with zero normals, so these must be worked out before the mesh is shown.
    mesh->RecalculateNormals();
    mesh->Changed();
    SceneObject& row = parent.AddInactiveChild(name);
    constexpr float BoardHeight = 0.4f;
    // The meshes already hold x and z of each place, with y counted from the top of the boards.
    // The row's origin therefore sits at that height, and Reveal stretches it upwards from there.
    row.SetPosition({0, groundY + BoardHeight, 0});
    auto& renderer = row.Add<MeshRenderer>(std::move(mesh), CartoonEffects::VolumeMaterial());
    renderer.castShadows = renderer.receiveShadows = false;
    return row;
}

/// Places all around the pitch, on top of its boards, where nothing hides the game. The goals stay free.
std::vector<Vec3> PowerDomainScenery::OnBoards(const Edges& edges) {
    constexpr int Along = 8, BesideGoal = 3;
    constexpr float Middle = PitchModel::WallThickness / 2, Apart = 1.15f;
    std::vector<Vec3> spots;
    // Eight places on each long side, from -0.9 to 0.9 of the half length.
    for (const float z : {edges.nearZ - Middle, edges.farZ + Middle})
        for (int i = 0; i < Along; ++i)
            spots.push_back({edges.halfLength * (-0.9f + 1.8f * float(i) / (Along - 1)), 0, z});
    // From each corner three places run towards the goal, 0.7, 1.85 and 3 units in. With the long
    // sides that makes 28.
    for (const float side : {-1.0f, 1.0f})
        for (int i = 0; i < BesideGoal; ++i)
            for (const float z : {edges.nearZ + 0.7f + Apart * float(i), edges.farZ - 0.7f - Apart * float(i)})
                spots.push_back({side * (edges.halfLength + Middle), 0, z});
    return spots;
}

/// A rock of its own colour, turned and scaled.
static void AddRock(Mesh& row, Vec3 place, Quat turn, Vec3 scale, Color tint) {
    // Append puts the new vertices behind this index, so the tint below reaches this rock and none
    // of the earlier ones.
    const size_t first = row.vertices.size();
    Mat4 at = glm::mat4_cast(turn);
    // Scaling the columns of the rotation stretches the rock along its own axes before it is
    // turned.
    for (int axis = 0; axis < 3; ++axis) at[axis] *= scale[axis];
    at[3] = Vec4(place, 1);
    row.Append(*CartoonEffects::RockMesh(), at);
    std::fill(row.colors.begin() + ptrdiff_t(first), row.colors.end(), Color32(tint));
}

std::shared_ptr<Mesh> PowerDomainScenery::Stones(const Edges& edges) {
    auto row = std::make_shared<Mesh>("Bornes de Fussep");
    int k = 0;
    for (const Vec3 place : OnBoards(edges)) {
        const float size = 0.62f + 0.1f * float(k % 3);
        AddRock(*row, place, AngleAxis(47.0f * float(k), Up), size * Vec3{1.1f, 0.5f, 0.95f},
                CartoonEffects::StoneTint(0.5f * float(k % 3)));
        AddRock(*row, place + Up * (0.38f * size), Euler(0, 19.0f * float(k), 8), size * Vec3{0.6f, 0.35f, 0.6f},
                {1, 0.73f, 0.32f});
        ++k;
    }
    return row;
}

/// Five points: stem, two shoulders, tip and a raised midrib; seen from both sides.
static void AddLeaf(Mesh& row, Vec3 base, Vec3 way, float size, float green) {
    const Vec3 side = Normalize(glm::cross(way, Up)) * (0.36f * size);
    const Vec3 points[]{base, base + 0.45f * size * way + side + Up * (0.27f * size),
                        base + size * way + Up * (0.42f * size), base + 0.45f * size * way - side + Up * (0.27f * size),
                        base + 0.44f * size * way + Up * (0.4f * size)};
    const auto first = uint32_t(row.vertices.size());
    // The copies share positions but not vertices: on joined ones, the opposite normals of both
    // sides would cancel out. Triangles of the second copy run the other way round.
    for (int copy = 0; copy < 2; ++copy)
        for (int i = 0; i < 5; ++i)
            row.AddVertex(points[i], Vec3(0), Vec2(0),
                          Color32(i == 4 ? Color(0.65f, 0.89f, 0.4f) : Color(0.16f, green, 0.3f)));
    for (uint32_t i = 0; i < 4; ++i) {
        const uint32_t next = (i + 1) % 4;
        row.AddTriangle(first + i, first + 4, first + next);
        row.AddTriangle(first + 5 + next, first + 9, first + 5 + i);
    }
}

std::shared_ptr<Mesh> PowerDomainScenery::Leaves(const Edges& edges) {
    constexpr int LeavesAClump = 5;
    auto row = std::make_shared<Mesh>("Feuilles sculptées des rives");
    int clump = 0;
    for (const Vec3 place : OnBoards(edges)) {
        for (int leaf = 0; leaf < LeavesAClump; ++leaf) {
            // Five leaves stand 72 degrees apart and each clump is turned by 31 more: leaf 2 of
            // clump 1 points to 31 + 144 = 175.
            const float angle = (31.0f * float(clump) + 360.0f / LeavesAClump * float(leaf)) * DegToRad;
            AddLeaf(*row, place, {std::cos(angle), 0, std::sin(angle)}, 0.5f + 0.08f * float((clump + leaf) % 3),
                    0.52f + 0.08f * float((clump + leaf) % 3));
        }
        ++clump;
    }
    return row;
}

void PowerDomainScenery::Reveal(SceneObject* row, float& presence, bool wanted, float seconds) {
    constexpr float ChangeSeconds = 0.5f;
    const float before = presence;
    presence = MoveTowards(presence, wanted ? 1.0f : 0.0f, seconds / ChangeSeconds);
    // A row at rest is left alone. The last step down brings presence to exactly 0, which switches
    // the row off.
    if (!row || presence == before) return;
    row->SetActive(presence > 0);
    row->SetLocalScale({1, SmoothStep(presence), 1});
}

void PowerDomainScenery::Tick(Style style, float seconds) {
    Reveal(stones, stonePresence, style == Style::Stone, seconds);
    Reveal(leaves, leafPresence, style == Style::Forest, seconds);
}

}  // namespace Vorlane::Match::Runtime
