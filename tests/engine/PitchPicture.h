/*
 * Builds a fixed scene in the constructor, without any input but the number of spectators, so that
 * each run gives the same picture. `Thing` makes the objects with a mesh and `Paint` their
 * materials; the public members keep what a caller may want to move or play afterwards. The pieces
 * must be added from 0 upwards, as the first one creates the meshes and materials that the others
 * share. Positions are given for a pitch of 20 by 12 around the origin.
 */
#pragma once
// A small match scene without rules, for picture tests and benchmarks: pitch, pieces, ball, nets, crowd and effects.

#include "engine/Display.h"
#include "engine/Particles.h"
#include "engine/Renderers.h"
#include "engine/World.h"

namespace Vorlane {

struct PitchPicture {
    // The ten pieces come first, five for each side, and the ball is last.
    std::vector<Ref<SceneObject>> pieces;
    Ref<Camera> camera;
    Ref<ParticleSystem> puffs;
    Ref<TrailRenderer> trail;

    explicit PitchPicture(int spectators = 600) {
        AddCameraAndSun();
        AddGround();
        for (int i = 0; i < 10; ++i) AddPiece(i);
        AddBall();
        AddEffects();
        AddCrowd(spectators);
    }

private:
    static SceneObject& Thing(const char* name, Vec3 place, std::shared_ptr<Mesh> mesh,
                              std::shared_ptr<Material> material) {
        SceneObject& thing = Scenes::NewObject(name);
        thing.SetPosition(place);
        thing.Add<MeshRenderer>(std::move(mesh), std::move(material));
        return thing;
    }

    static std::shared_ptr<Material> Paint(const char* shader, Color color, float smoothness = 0) {
        // The shader's name also serves as the name of the material.
        auto material = Material::Make(shader, shader);
        material->SetColor(color);
        material->Set("_Smoothness", smoothness);
        return material;
    }

    void AddCameraAndSun() {
        SceneObject& eye = Scenes::NewObject("Camera");
        eye.SetPosition({0, 19, -13});
        eye.SetRotation(Euler(58, 0, 0));
        camera = eye.Add<Camera>();
        camera->fieldOfView = 38;
        camera->grading = {true, 6, -6, Color::White};
        SceneObject& sun = Scenes::NewObject("Sun");
        sun.SetRotation(Euler(52, -35, 0));
        sun.Add<Sun>();
    }

    static void AddGround() {
        Image32 grass(512, 320);
        for (int y = 0; y < grass.height; ++y)
            for (int x = 0; x < grass.width; ++x) {
                // Each line is 5 pixels wide: 0 to 4 and 507 to 511 at the ends, 254 to 258 in the
                // middle. The circle has a radius of 52 pixels, about 2 units, as 512 pixels cover
                // 20.
                const bool line = x < 5 || y < 5 || x > 506 || y > 314 || std::abs(x - 256) < 3 ||
                                  std::abs(std::hypot(float(x - 256), float(y - 160)) - 52) < 2.5f;
                // Bands of 43 pixels alternate between full and 0.88 brightness. The speck adds at
                // most 16 / 400 = 0.04 and depends only on x and y, so the grass is the same in
                // each run.
                const float stripe = (x / 43) % 2 ? 1.0f : 0.88f, speck = float((x * 7919 ^ y * 104729) % 17) / 400;
                grass.At(x, y) =
                    Color32(line ? Color(0.96f, 0.98f, 0.94f) : Color(0.38f, 0.66f, 0.25f) * (stripe + speck));
            }
        auto pitch = Paint("Lit", Color::White);
        pitch->SetTexture(Texture::FromImage("Pitch", grass, {.mipmaps = true}));
        Thing("Pitch", Vec3(0), Mesh::Quad({20, 12}), pitch);
        // Slightly lower than the pitch, so that the two planes don't flicker through each other.
        Thing("Surroundings", {0, -0.05f, 0}, Mesh::Quad({60, 40}), Paint("Lit", Color(0.24f, 0.44f, 0.22f)));
        auto wall = Mesh::Box({20.6f, 0.5f, 0.3f});
        auto wood = Paint("Lit", Color(0.93f, 0.9f, 0.82f), 0.2f);
        for (float side : {-1.0f, 1.0f}) {
            // The wall is 0.3 thick, so at 6.15 its inner face stands exactly on the edge of the
            // pitch at 6.
            Thing("Wall", {0, 0.25f, side * 6.15f}, wall, wood);
            auto net = Mesh::Box({1.4f, 1.2f, 3});
            MeshRenderer& renderer =
                *Thing("Net", {side * 10.7f, 0.6f, 0}, net, Paint("Net", Color::White)).Get<MeshRenderer>();
            renderer.castShadows = false;
            // These values repeat the measures of the box: it starts at x = 10, is 1.4 deep and
            // 1.2 high, and 1.5 is half its width of 3. A change to the box has to be made here
            // too.
            renderer.Properties().Set("_NetBounds", Vec4(side * 10, 1.4f, 0, 1.2f));
            renderer.Properties().Set("_NetWidth", Vec4(0, 1.5f, side, 0.12f));
        }
    }

    void AddPiece(int i) {
        static std::shared_ptr<Mesh> body, face, glow;
        static std::shared_ptr<Material> plastic, halo;
        // Runs again for each new picture, so the statics are replaced and don't come from an
        // earlier one.
        if (i == 0) {
            body = Mesh::Cylinder(0.55f, 0.36f, 48, 0.1f);
            face = Mesh::Ring(0.26f, 0.36f);
            glow = Mesh::Ring(0.62f, 0.72f);
            plastic = Paint("Lit", Color::White, 0.55f);
            halo = Paint("Sprites/Default", Color(1, 0.93f, 0.5f, 0.8f));
        }
        const float side = i < 5 ? -1.0f : 1.0f;
        const Vec3 spots[] = {{8.6f, 0, 0}, {5.4f, 0, 3}, {5.4f, 0, -3}, {2.4f, 0, 1.6f}, {2.4f, 0, -1.6f}};
        // The second five mirror the first in x: piece 1 stands at (-5.4, 3) and piece 6 at (5.4,
        // 3). The height of 0.19 leaves a gap of 0.01 below a cylinder that is 0.36 high.
        const Vec3 place = spots[i % 5] * Vec3(side, 1, 1) + Up * 0.19f;
        SceneObject& piece = Thing("Piece", place, body, plastic);
        // The colour belongs to this renderer, not to the shared material, so the badge with the
        // same material stays white.
        piece.Get<MeshRenderer>()->Properties().Set("_BaseColor",
                                                    side < 0 ? Color(0.86f, 0.2f, 0.17f) : Color(0.16f, 0.39f, 0.8f));
        SceneObject& badge = piece.AddChild("Badge");
        // The top of the cylinder is at 0.18; the badge lies just above it.
        badge.SetLocalPosition({0, 0.185f, 0});
        badge.Add<MeshRenderer>(face, plastic).castShadows = false;
        if (side < 0) {
            SceneObject& ring = piece.AddChild("Halo");
            // 0.19 - 0.17 puts the ring 0.02 above the grass. Its inner radius of 0.62 leaves the
            // piece, with 0.55, free.
            ring.SetLocalPosition({0, -0.17f, 0});
            ring.Add<MeshRenderer>(glow, halo);
        }
        pieces.emplace_back(piece);
    }

    void AddBall() {
        SceneObject& ball = Thing("Ball", {0.2f, 0.3f, 0}, Mesh::Sphere(0.3f), Paint("Lit", Color::White, 0.4f));
        trail = ball.Add<TrailRenderer>();
        trail->widthScale = 0.4f;
        trail->startColor = Color(1, 1, 1, 0.6f);
        pieces.emplace_back(ball);
    }

    void AddEffects() {
        auto& ring = Scenes::NewObject("Aim").Add<LineRenderer>();
        for (int i = 0; i < 48; ++i)
            ring.points.push_back(TurnAboutY({1.1f, 0.05f, 0}, float(i) * 7.5f) + Right * 5.4f);
        // The 48 points are 7.5 degrees apart and end at 352.5, so the line must be closed to fill
        // the last gap.
        ring.closed = true;
        ring.widthScale = 0.09f;
        ring.startColor = ring.endColor = Color(1, 0.85f, 0.25f);
        auto& aim = Scenes::NewObject("Arrow").Add<LineRenderer>();
        // Starts at the spot of piece 3 and bends once, so the picture also contains a corner in a
        // line.
        aim.points = {{-2.4f, 0.1f, 1.6f}, {0, 0.1f, 0.4f}, {2, 0.1f, 3.5f}};
        aim.widthScale = 0.25f;
        aim.width = {{0, 1}, {1, 0.2f}};

        SceneObject& cloud = Scenes::NewObject("Puffs");
        // Over the spot of piece 2.
        cloud.SetPosition({-5.4f, 0.4f, -3});
        puffs = cloud.Add<ParticleSystem>();
        puffs->mesh = Mesh::Sphere(0.5f, 12);
        puffs->materials = {Paint("Volume", Color::White)};
        puffs->colorFrom = puffs->colorTo = Color(0.88f, 0.84f, 0.71f);
        puffs->size = {0.3f, 0.7f};
        puffs->shape = ParticleSystem::Shape::Circle;
        puffs->shapeRotation = Euler(90, 0, 0);
        puffs->speed = 0.4f;
        // Comes after all the settings, so that the 14 puffs are born with them, and fills the
        // cloud before the first frame.
        puffs->Emit(14);
    }

    static void AddCrowd(int spectators) {
        // A scene without a crowd doesn't even create its mesh and material.
        if (!spectators) return;
        auto body = Mesh::Sphere(0.28f, 12);
        auto cloth = Paint("Lit", Color::White);
        for (int i = 0; i < spectators; ++i) {
            // Rows of 60, from x = -15 to 14.5, each 0.35 higher and 0.5 further back. The 600 of
            // the default fill ten rows.
            const int row = i / 60, seat = i % 60;
            SceneObject& fan = Thing(
                "Fan", {-15 + float(seat) * 0.5f, 0.5f + float(row) * 0.35f, 7.6f + float(row) * 0.5f}, body, cloth);
            // 37 and 100 have no common divisor, so a hundred neighbours get a hundred different
            // values: 0, 0.37, 0.74, 0.11 and so on.
            const float hue = float((i * 37) % 100) / 100;
            fan.Get<MeshRenderer>()->Properties().Set(
                "_BaseColor", Color(0.5f + hue * 0.45f, 0.75f - hue * 0.4f, 0.35f + hue * 0.2f));
        }
    }
};

}  // namespace Vorlane
