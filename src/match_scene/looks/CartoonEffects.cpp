/*
 * Builds a rock and a cloud mesh from formulas, sets up particle systems to use the cloud, and
 * runs two short effects in real time. Each mesh is made when first asked for and shared from then
 * on. A puff is an object of its own that emits its clouds at once and later destroys itself. An
 * exit is a component added to the object that has to go, which it shrinks and then destroys.
 */
#include "match_scene/looks/CartoonEffects.h"

#include <cmath>

#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"

namespace Vorlane::Match::Runtime {

std::shared_ptr<Material> CartoonEffects::VolumeMaterial() {
    return Resources::Load<Material>("Effects/cartoon_volume");
}

Color CartoonEffects::StoneTint(float variation) {
    const float v = Clamp01(variation);
    // Red gains most and blue least, so light stone looks less bluish: 0 gives (0.38, 0.46, 0.49),
    // 1 gives (0.70, 0.75, 0.69).
    return {0.38f + 0.32f * v, 0.46f + 0.29f * v, 0.49f + 0.2f * v};
}

// ---- Shapes

namespace {

/// Triangles don't share vertices, so that the rock has sharp edges.
std::shared_ptr<Mesh> Faceted(const char* name, const std::vector<Vec3>& points, const std::vector<uint32_t>& corners) {
    auto mesh = std::make_shared<Mesh>(name);
    for (size_t i = 0; i < corners.size(); i += 3) {
        const Vec3 a = points[corners[i]], b = points[corners[i + 1]], c = points[corners[i + 2]];
        // The order of the corners decides which way the normal points. A triangle without area
        // would have none, as its cross product is zero.
        const Vec3 normal = glm::normalize(glm::cross(b - a, c - a));
        const uint32_t first = mesh->AddVertex(a, normal);
        mesh->AddTriangle(first, mesh->AddVertex(b, normal), mesh->AddVertex(c, normal));
    }
    mesh->Changed();
    return mesh;
}

std::shared_ptr<Mesh> BuildRock() {
    constexpr float Radii[]{0.38f, 0.5f, 0.46f, 0.31f}, Heights[]{0, 0.13f, 0.78f, 0.96f};
    constexpr uint32_t Around = 8, Top = 32, Bottom = 33;
    std::vector<Vec3> points;
    for (int ring = 0; ring < 4; ++ring)
        for (int j = 0; j < int(Around); ++j) {
            const float angle = (float(j) + 0.5f) * 45 * DegToRad;
            // Only the top ring is uneven: its heights run through 0.96, 0.98 and 1.00, so the rim
            // looks chipped.
            const float uneven = ring == 3 ? 0.02f * float(j % 3) : 0;
            points.push_back({Radii[ring] * std::cos(angle), Heights[ring] + uneven, Radii[ring] * std::sin(angle)});
        }
    points.push_back({0, 0.99f, 0});
    points.push_back({0, 0, 0});

    std::vector<uint32_t> corners;
    for (uint32_t j = 0; j < Around; ++j) {
        const uint32_t next = (j + 1) % Around;
        // Rings start at points 0, 8 and 16, each joined to the one above; 24 is the top ring,
        // which the fan below closes.
        for (uint32_t ring = 0; ring < 24; ring += Around) {
            const uint32_t low = ring + j, lowNext = ring + next, high = low + Around, highNext = lowNext + Around;
            corners.insert(corners.end(), {low, high, lowNext, lowNext, high, highNext});
        }
        // The top fan and the bottom fan run in opposite orders, so that one faces up and the
        // other down.
        corners.insert(corners.end(), {24 + j, Top, 24 + next, j, next, Bottom});
    }
    return Faceted("Rocher cartoon biseauté", points, corners);
}

void AddLobe(Mesh& cloud, Vec3 centre, float radius) {
    constexpr int Rows = 6, Columns = 10;
    // All lobes go into one mesh, so a lobe's indices count from the vertices that are already
    // there.
    const auto first = uint32_t(cloud.vertices.size());
    for (int row = 0; row <= Rows; ++row)
        for (int column = 0; column <= Columns; ++column) {
            const float down = Pi * float(row) / Rows, around = 2 * Pi * float(column) / Columns;
            const Vec3 out{std::sin(down) * std::cos(around), 0.8f * std::cos(down), std::sin(down) * std::sin(around)};
            cloud.AddVertex(centre + radius * out);
        }
    for (uint32_t row = 0; row < Rows; ++row)
        for (uint32_t column = 0; column < Columns; ++column) {
            const uint32_t corner = first + row * (Columns + 1) + column, below = corner + Columns + 1;
            cloud.AddTriangle(corner, corner + 1, below);
            cloud.AddTriangle(corner + 1, below + 1, below);
        }
}

std::shared_ptr<Mesh> BuildCloud() {
    auto cloud = std::make_shared<Mesh>("Nuage cartoon à quatre lobes");
    AddLobe(*cloud, {0, 0, 0}, 0.32f);
    AddLobe(*cloud, {-0.27f, -0.04f, 0}, 0.25f);
    AddLobe(*cloud, {0.25f, -0.08f, 0.08f}, 0.25f);
    AddLobe(*cloud, {0, 0.16f, -0.08f}, 0.25f);
    // AddLobe gives its vertices no normals, so this has to wait until all four lobes are in.
    cloud->RecalculateNormals();
    cloud->Changed();
    return cloud;
}

}  // namespace

std::shared_ptr<Mesh> CartoonEffects::RockMesh() {
    // Every caller gets this same mesh: changing it would change all rocks.
    static const auto rock = BuildRock();
    return rock;
}

std::shared_ptr<Mesh> CartoonEffects::CloudMesh() {
    static const auto cloud = BuildCloud();
    return cloud;
}

// ---- Clouds

void CartoonEffects::ConfigureCloud(ParticleSystem& particles) {
    particles.mesh = CloudMesh();
    particles.materials = {VolumeMaterial()};
    particles.castShadows = particles.receiveShadows = false;
    // A cloud swells to 112% after 18% of its life, settles to 95% halfway and ends at zero, so it
    // needs no fading.
    particles.sizeOverLife = {{0, 0}, {0.18f, 1.12f}, {0.5f, 0.95f}, {1, 0}};
    particles.sizeOverLife.soft = true;
}

namespace {

/// Destroys its object when the last cloud is gone.
class PuffLife : public Component {
    void OnFrame() override {
        left -= Time::RealDelta();
        if (left <= 0) Object().Destroy();
    }
    // Outlasts the longest cloud, which lives 0.55 seconds, and counts in real time as the clouds
    // do.
    float left = 0.85f;
};

}  // namespace

void CartoonEffects::Puff(Vec3 point, float radius, Color tint, int count) {
    if (!VolumeMaterial()) return;
    SceneObject& object = Scenes::NewObject("Souffle cartoon");
    object.SetPosition(point);
    object.Add<PuffLife>();
    auto& clouds = object.Add<ParticleSystem>();
    clouds.looping = false;
    clouds.realTime = true;
    clouds.maxParticles = 16;
    ConfigureCloud(clouds);
    for (int i = 0; i < count; ++i) {
        const float uneven = Repeat(0.618f * float(i), 1);  // equal clouds would look like a string of beads
        // A cloud strays by less than 0.7 of a step, so the clouds keep their order around the
        // ring. With 8 of them, the second lies at about 64 degrees instead of 45.
        const float angle = 2 * Pi * (float(i) + 0.7f * uneven) / float(count);
        const Vec3 out = Vec3(std::cos(angle), 0.35f, std::sin(angle)) * radius;
        // `uneven` sets speed and whiteness together: the faster a cloud flies, at 0.8 to 2 times
        // `out`, the paler it is.
        clouds.Emit({.position = point + 0.35f * out,
                     .velocity = (0.8f + 1.2f * uneven) * out,
                     .size = Vec3((0.4f + 0.4f * Repeat(0.37f * float(i), 1)) * radius),
                     .color = Lerp(tint, Color::White, 0.25f * uneven),
                     .lifetime = 0.45f + 0.05f * float(i % 3)});
    }
}

// ---- Leaving

void CartoonPowerExit::Play(SceneObject* root) {
    if (!root) return;
    for (Collider* shape : root->GetAllInChildren<Collider>()) shape->SetEnabled(false);
    // Detached before the component is added: OnCreated then notes the position and scale without
    // a parent, and the former parent no longer moves it.
    root->SetParent(nullptr);
    root->Add<CartoonPowerExit>();
}

void CartoonPowerExit::OnCreated() {
    origin = Object().Position();
    scale = Object().LocalScale();
}

void CartoonPowerExit::OnFrame() {
    constexpr float Duration = 0.42f;
    age += Time::RealDelta();
    const float t = Clamp01(age / Duration);
    // Squared time starts gently and ends fast. Halfway, the object is about 0.87 times as wide
    // and 0.58 times as high as before; at the end its height is zero.
    const float left = 1 - 0.9f * t * t, bulge = 1 + 0.12f * std::sin(Pi * t);
    Object().SetPosition(origin - Up * (0.35f * t * t));
    Object().SetLocalScale(scale * Vec3(bulge, 1 - t * t, bulge) * left);
    if (t >= 1) Object().Destroy();
}

}  // namespace Vorlane::Match::Runtime
