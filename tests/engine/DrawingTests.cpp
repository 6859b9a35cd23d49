/*
 * Draws small scenes on a display without a window and compares the pixels read back with colours
 * worked out by hand. The fixture opens the display, makes its world the current one and sets up a
 * camera; Add places a thing, Look draws and captures, and At finds the pixel of a point on the
 * ground. Some tests also count draw calls or memory allocations, to prove that unchanged work is
 * reused. The tests after the fixture's own either open a display themselves, to see what textures
 * do without one, or need none.
 */
#include <gtest/gtest.h>

#include "../match/AllocationCount.h"
#include "PitchPicture.h"
#include "engine/Shader.h"

namespace Vorlane {
namespace {

std::string Show(Color32 c) {
    return std::to_string(c.r) + "," + std::to_string(c.g) + "," + std::to_string(c.b);
}

// Allows for rounding in each channel. Alpha is left out, here as in Show.
bool Near(Color32 a, Color32 b, int off = 3) {
    return std::abs(a.r - b.r) <= off && std::abs(a.g - b.g) <= off && std::abs(a.b - b.b) <= off;
}

/// A small display, and a camera 10 above the origin that looks down, +z up the picture, 10 units high.
class Drawing : public testing::Test {
protected:
    // The world becomes current before the camera's object is made in it. At 100 pixels for 10
    // units, one unit is 10 pixels and the picture is 20 units wide.
    Drawing() : here(world) {
        Display::Open({.width = 200, .height = 100, .headless = true, .samples = 0});
        SceneObject& eye = Scenes::NewObject("Eye");
        eye.SetPosition({0, 10, 0});
        eye.SetRotation(Euler(90, 0, 0));
        camera = eye.Add<Camera>();
        camera->orthographic = true;
        camera->background = Color::Black;
    }
    ~Drawing() override { Display::Close(); }

    // Each thing gets a material of its own, so changing one leaves the others alone.
    static MeshRenderer& Add(std::shared_ptr<Mesh> mesh, const char* shader, Color color, Vec3 place = Vec3(0)) {
        auto material = Material::Make("Paint", shader);
        material->SetColor(color);
        SceneObject& thing = Scenes::NewObject("Thing");
        thing.SetPosition(place);
        return thing.Add<MeshRenderer>(std::move(mesh), std::move(material));
    }

    Image32 Look() {
        Display::Draw(world);
        return Display::Capture();
    }
    // Takes the point at height 0. The camera looks straight down without perspective, so a thing
    // at another height still covers the pixels of its x and z.
    Color32 At(const Image32& image, float x, float z) {
        const Vec3 pixel = camera->WorldToScreen({x, 0, z});
        return image.At(int(pixel.x), int(pixel.y));
    }

    World world;
    World::Use here;
    Ref<Camera> camera;
};

constexpr Color32 red{255, 0, 0, 255}, green{0, 255, 0, 255}, black{0, 0, 0, 255};

TEST_F(Drawing, ShowsFrontsAtTheirPlaces) {
    Add(Mesh::Quad({2, 2}), "Unlit", Color32(red), {4, 0, 3});
    Add(Mesh::Quad({2, 2}), "Unlit", Color32(green), {-4, 0, 3}).Object().SetRotation(Euler(180, 0, 0));
    // The negative scale turns the order of the corners round, which would make the front look
    // like a back if the renderer didn't allow for it.
    Add(Mesh::Quad({2, 2}), "Unlit", Color32(green), {-4, 0, -3}).Object().SetLocalScale({-1, 1, 1});
    const Image32 image = Look();
    EXPECT_EQ(Show(At(image, 4, 3)), Show(red));
    // The middle is at 100, 50; 4 units right and 3 up, at 10 pixels each, give 140, 80. Rows
    // count from the bottom.
    EXPECT_EQ(Show(image.At(140, 80)), Show(red)) << "+x is right, +z is up";
    EXPECT_EQ(Show(At(image, -4, 3)), Show(black)) << "a back isn't drawn";
    EXPECT_EQ(Show(At(image, -4, -3)), Show(green)) << "a mirrored thing keeps its front";
}

TEST_F(Drawing, RendererPropertiesOverrideMaterials) {
    auto mesh = std::make_shared<Mesh>("Two parts");
    // Corners 0 to 3 belong to the left square around x = -2, corners 4 to 7 to the right one
    // around x = 2.
    for (float x : {-2.0f, 2.0f})
        for (Vec2 c : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)}) mesh->AddVertex({x + c.x, 0, c.y}, Up);
    mesh->AddQuad(0, 1, 2, 3, 0);
    mesh->AddQuad(4, 5, 6, 7, 1);
    mesh->parts[1].insert(mesh->parts[1].end(), {0, 1, 900});  // a wrong index must not reach the driver
    mesh->Changed();
    MeshRenderer& renderer = Add(mesh, "Unlit", Color::White);
    // The part's block is set first and still wins over the block for the whole renderer. One uses
    // _Color and the other _BaseColor, so both names have to reach the same colour.
    renderer.Properties(1).Set("_Color", Color32(red));
    renderer.Properties().Set("_BaseColor", Color32(green));
    Image32 image = Look();
    EXPECT_EQ(Show(At(image, -2, 0)), Show(green));
    EXPECT_EQ(Show(At(image, 2, 0)), Show(red)) << "a part's own block lies on top";

    for (Vec3& p : mesh->vertices) p.z += 3;
    // The vertices are changed in place; this call announces it, and the next picture has to show
    // them 3 units further up.
    mesh->Changed();
    image = Look();
    EXPECT_EQ(Show(At(image, -2, 3)), Show(green));
    EXPECT_EQ(Show(At(image, -2, 0)), Show(black));
}

TEST_F(Drawing, ShadowsFollowWhatCastsThem) {
    SceneObject& sun = Scenes::NewObject("Sun");
    sun.SetRotation(Euler(45, 90, 0));  // shines towards +x and down
    sun.Add<Sun>();
    Add(Mesh::Quad({18, 9}), "Lit", Color(0.5f, 0.5f, 0.5f));
    MeshRenderer& box = Add(Mesh::Box({1, 1, 1}), "Lit", Color::White, {-4, 2, 0});
    // Its shadow falls at x = -1, z = 3 and is looked at after the other box has moved: redrawing
    // the moving shadow must not lose the one that stands still.
    Add(Mesh::Box({1, 1, 1}), "Lit", Color::White, {-3, 2, 3});  // doesn't move
    Image32 image = Look();
    // Open ground as the measure, so the test doesn't depend on how bright the light is.
    const Color32 lit = At(image, 5, 0);
    EXPECT_LT(At(image, -2, 0).g, lit.g * 0.7f) << "two units on, for two units of height";
    box.Object().SetPosition({0, 2, 0});
    image = Look();
    EXPECT_TRUE(Near(At(image, -2, 0), lit)) << Show(At(image, -2, 0)) << " / " << Show(lit);
    EXPECT_LT(At(image, 2, 0).g, lit.g * 0.7f);
    EXPECT_LT(At(image, -1, 3).g, lit.g * 0.7f);
    box.castShadows = false;
    // The box stays in its place at x = 0, and the ground at x = 2 is as bright as open ground
    // again.
    EXPECT_TRUE(Near(At(Look(), 2, 0), lit));
}

TEST_F(Drawing, AShadowStaysWholeWhenTheOneBesideItIsRemoved) {
    SceneObject& sun = Scenes::NewObject("Sun");
    sun.SetRotation(Euler(45, 90, 0));
    sun.Add<Sun>();
    camera->Object().SetPosition({-2, 10, 0.5f});
    // The picture now covers z from 0.3 to 0.7, and the edge of the first box's shadow lies at
    // 0.5.
    camera->halfHeight = 0.2f;  // the edge of a shadow fills the picture
    Add(Mesh::Quad({18, 9}), "Lit", Color(0.5f, 0.5f, 0.5f));
    Add(Mesh::Box({1, 1, 1}), "Lit", Color::White, {-4, 2, 0});
    const Image32 alone = Look();
    // This box begins at z = 0.55, only 0.05 beyond the first, so its shadow reaches into the
    // picture. Its removal has to clear that part without touching the edge at 0.5.
    MeshRenderer& neighbour = Add(Mesh::Box({1, 1, 1}), "Lit", Color::White, {-4, 2, 1.05f});
    EXPECT_FALSE(Look().pixels == alone.pixels);
    neighbour.Object().Destroy();
    world.Step(0.02f);
    // Compares exactly, without the tolerance of Near: a shadow that is drawn again must give the
    // very same pixels.
    EXPECT_TRUE(Look().pixels == alone.pixels);
}

TEST_F(Drawing, BlendsByOrderThenDistance) {
    Add(Mesh::Quad({4, 4}), "Sprites/Default", Color(0, 0, 1, 1), {0, 0.01f, 0});
    MeshRenderer& upper = Add(Mesh::Quad({4, 4}), "Sprites/Default", Color(1, 0, 0, 0.5f), {0, 0.02f, 0});
    // Half of the red over blue: 255 times 0.5 is about 128 in both channels.
    EXPECT_TRUE(Near(At(Look(), 0, 0), {128, 0, 128}));
    // A lower order is drawn first, even if the thing is nearer. The opaque blue then covers the
    // red, though it lies beneath it.
    upper.MainMaterial()->order = -1;
    EXPECT_EQ(Show(At(Look(), 0, 0)), Show({0, 0, 255}));
}

TEST_F(Drawing, DrawsLinesSpritesAndParticles) {
    auto& line = Scenes::NewObject("Line").Add<LineRenderer>();
    line.points = {{-9, 0, 3}, {9, 0, 3}};
    line.widthScale = 1;
    line.startColor = line.endColor = Color32(red);
    auto& sprite = Scenes::NewObject("Sprite").Add<SpriteRenderer>();
    sprite.Object().SetRotation(Euler(90, 0, 0));
    sprite.sprite = Sprite::Make("Green", Texture::FromImage("Green", Image32(100, 100, green)));
    auto& swarm = Scenes::NewObject("Swarm").Add<ParticleSystem>();
    swarm.Emit({.position = {3, 0, -3}, .size = Vec3(1), .color = Color32(green), .lifetime = 1.0f});
    const Image32 image = Look();
    // The line is one unit wide around z = 3, so 3.3 is still on it and 3.7 is beyond its edge at
    // 3.5.
    EXPECT_EQ(Show(At(image, -5, 3.3f)), Show(red));
    EXPECT_EQ(Show(At(image, -5, 3.7f)), Show(black));
    EXPECT_EQ(Show(At(image, 0.4f, -0.4f)), Show(green)) << "100 pixels are one unit";
    EXPECT_EQ(Show(At(image, 0.6f, 0)), Show(black));
    // The particle is one unit wide around 3, -3. It is visible without a step of the world after
    // Emit.
    EXPECT_EQ(Show(At(image, 3.3f, -3.3f)), Show(green));
}

TEST_F(Drawing, GradesTheWholePicture) {
    Add(Mesh::Quad({4, 4}), "Unlit", Color(0.8f, 0.4f, 0.4f));
    camera->grading = {true, 0, -100, Color::White};
    const Color32 grey = At(Look(), 0, 0);
    EXPECT_TRUE(grey.r == grey.g && grey.g == grey.b) << Show(grey);
    camera->grading = {true, 50, 0, Color(1, 1, 0)};
    // A contrast of 50 moves each channel away from the middle by half as much again: 0.8 becomes
    // 0.95, or 242, and 0.4 becomes 0.35, or 89. The yellow filter then removes the blue.
    EXPECT_TRUE(Near(At(Look(), 0, 0), {242, 89, 0})) << Show(At(Look(), 0, 0));
}

TEST_F(Drawing, RedrawingOnlyChangesGivesTheSamePicture) {
    Display::Open({.width = 400, .height = 200, .headless = true});  // antialiased: only then are frames reused
    // The picture below brings its own camera, which is to be the one that draws.
    camera->Object().Destroy();
    PitchPicture match(60);
    auto paint = match.pieces[2]->Get<MeshRenderer>()->MainMaterial();
    const auto badge = Texture::FromImage("Badge", Image32(4, 4, red));
    paint->SetTexture(badge);
    // Mixes the kinds of change a reused frame must notice: two pieces move each time, one
    // disappears at frame 12, and a texture gets new pixels at frame 15 while its material stays
    // the same.
    const auto frame = [&](int i) {
        match.pieces[1]->SetPosition({-5 + float(i) * 0.3f, 0.19f, 2});
        match.pieces[10]->SetPosition({float(i) * 0.4f, 0.3f, -3 + 0.2f * float(i)});
        if (i == 12) match.pieces[4]->SetActive(false);
        if (i == 15) badge->Update(Image32(4, 4, green));
        world.Step(1 / 60.0f);
        Display::Draw(world);
    };
    for (int i = 0; i < 18; ++i) frame(i);
    // The result of many partial redraws. It is compared with a picture drawn in full, from the
    // same place and with the same scene.
    const Image32 kept = Display::Capture();

    const Vec3 place = match.camera->Object().Position();
    match.camera->Object().SetPosition(place + Up);  // everything has to be drawn again
    Display::Draw(world);
    match.camera->Object().SetPosition(place);
    const Image32 anew = Look();
    int different = 0;
    // Counts the pixels that are further apart than the tolerance of Near.
    for (size_t i = 0; i < anew.pixels.size(); ++i) different += !Near(anew.pixels[i], kept.pixels[i]);
    EXPECT_LT(different, 5) << "a corner between two pixels may fall to either";
    const int calls = Display::DrawCalls();
    Display::Draw(world);
    // A repeated frame may still cost a few calls, but less than half of those for the full one.
    EXPECT_LT(Display::DrawCalls(), calls / 2) << "nothing moved";
}

TEST_F(Drawing, EnlargesTheFinishedPictureWithoutRedrawingIt) {
    Display::Open({.width = 400, .height = 200, .headless = true});
    Add(Mesh::Quad({2, 2}), "Unlit", Color32(red), {4, 0, 3});
    Look();  // the first frame isn't kept for reuse
    Look();
    // Enlarges the upper right quarter to the whole display.
    camera->shown = {0.5f, 0.5f, 0.5f, 0.5f};
    const Image32 image = Look();
    // The one call that lays the kept picture on the display; the square itself isn't drawn again.
    EXPECT_EQ(Display::DrawCalls(), 1);
    // At 20 pixels per unit the square's middle is at 280, 160. That is 80 and 60 into the
    // quarter, which starts at 200, 100, and twice as much when enlarged: 160, 120.
    EXPECT_EQ(Show(image.At(160, 120)), Show(red));
    EXPECT_EQ(Show(image.At(280, 160)), Show(black)) << "where it was";
    camera->shown = {0, 0, 1, 1};
    EXPECT_EQ(Show(Look().At(280, 160)), Show(red));
}

TEST_F(Drawing, ACrowdCostsOneDrawCall) {
    PitchPicture match(600);
    camera->Object().Destroy();
    // Lets the removal of the camera take effect before anything is counted.
    world.Step(0.02f);
    Display::Draw(world);
    const int calls = Display::DrawCalls();
    EXPECT_LE(calls, 30);
    match.camera->Object().SetPosition({0, 19, -12});
    Display::Draw(world);
    // The first frame also had to draw the shadows. After the camera has moved they are still
    // valid, so fewer calls are enough.
    EXPECT_LT(Display::DrawCalls(), calls) << "shadows of things that stand still are kept";

    auto frame = [&](int i) {
        match.pieces[3]->SetPosition({float(i) * 0.05f, 0.19f, 1});
        match.trail->Object().SetPosition({float(i) * 0.2f, 0.3f, 0});
        world.Step(1 / 60.0f);
        Display::Draw(world);
    };
    // Sixty frames to warm up, in which buffers may still grow. After that, twenty frames with a
    // moving piece and a moving trail must not allocate memory at all.
    for (int i = 0; i < 60; ++i) frame(i);
    const size_t before = AllocationCount();
    for (int i = 60; i < 80; ++i) frame(i);
    EXPECT_EQ(AllocationCount(), before);
}

TEST_F(Drawing, EveryShaderCompiles) {
    for (const char* name : {"Lit", "Unlit", "Volume", "Sprites/Default", "Net", "Filter/Forest", "Filter/Stone",
                             "Filter/Blend", "Standard", "UI/Default"}) {
        ASSERT_TRUE(FindShader(name)) << name;
        // Compiling needs the display that the fixture has opened.
        EXPECT_TRUE(FindShader(name)->program.Use()) << name;
    }
}

// --- textures, and life with and without a display ---

Image32 Halves() {  // red at the bottom, green at the top
    Image32 image(2, 2, red);
    image.At(0, 1) = image.At(1, 1) = green;
    return image;
}

TEST(Textures, SurviveWithoutADisplayAndFromOneToTheNext) {
    auto picture = Texture::FromImage("Halves", Halves());
    auto painted = RenderTexture::Make("Painted", 4, 4);
    // Used with and without a display. Without one it must do nothing harmful: the texture has no
    // GPU number, and reading back still gives all 4 x 4 pixels.
    auto paint = [&] {
        Painter painter(*painted);
        painter.Clear(Color::Black);
        painter.Quad({0, 0, 0.5f, 1}, picture.get());
    };
    paint();
    EXPECT_EQ(picture->Gpu(), 0u);
    EXPECT_FALSE(painted->ContentsLost());
    EXPECT_EQ(painted->ReadBack().pixels.size(), 16u);

    // Twice, because what the first display held on the GPU is gone with it. The second one has to
    // get the texture again from the pixels in memory.
    for (int display = 0; display < 2; ++display) {
        ASSERT_TRUE(Display::Open({.width = 64, .height = 64, .headless = true}));
        // A new display starts with an empty target. Whoever owns it has to notice this and paint
        // again.
        EXPECT_TRUE(painted->ContentsLost());
        paint();
        EXPECT_FALSE(painted->ContentsLost());
        const Image32 result = painted->ReadBack();
        // The quad fills the left half, columns 0 and 1, with the picture's red half below and its
        // green half above. Column 2 keeps the black of Clear.
        EXPECT_EQ(Show(result.At(0, 0)), Show(red));
        EXPECT_EQ(Show(result.At(1, 3)), Show(green));
        EXPECT_EQ(Show(result.At(2, 0)), Show(black));
        Display::Close();
    }
}

TEST(Textures, FiltersMixTwoPictures) {
    ASSERT_TRUE(Display::Open({.width = 64, .height = 64, .headless = true}));
    auto from = Texture::FromImage("From", Image32(2, 2, red)), to = Texture::FromImage("To", Image32(2, 2, green));
    auto result = RenderTexture::Make("Mixed", 8, 8);
    auto blend = Material::Make("Blend", "Filter/Blend");
    blend->Set("_TargetTex", to);
    blend->Set("_Blend", 0.25f);
    Painter(*result).Filter(*from, *blend);
    // Three quarters of the red, 191, and one quarter of the green, 64.
    EXPECT_TRUE(Near(result->ReadBack().At(4, 4), {191, 64, 0})) << Show(result->ReadBack().At(4, 4));
    Display::Close();
}

// --- no display needed ---

TEST(Meshes, ShapesFaceOutwards) {
    for (const auto& mesh : {Mesh::Quad({1, 2}), Mesh::Box({1, 2, 3}), Mesh::Sphere(1, 12), Mesh::Cylinder(1, 0.5f, 12),
                             Mesh::Cylinder(1, 0.5f, 12, 0.1f), Mesh::Disc(1, 8), Mesh::Ring(0.5f, 1, 8)}) {
        for (size_t i = 0; i < mesh->Triangles().size(); i += 3) {
            const uint32_t* t = &mesh->Triangles()[i];
            const auto& v = mesh->vertices;
            // The order of the corners decides which side is the front. It has to agree with the
            // normals, or the shape would be lit on one side and visible from the other.
            const Vec3 front = glm::cross(v[t[1]] - v[t[0]], v[t[2]] - v[t[0]]);
            if (Length(front) < 1e-6f) continue;  // at a pole
            const Vec3 normals = mesh->normals[t[0]] + mesh->normals[t[1]] + mesh->normals[t[2]];
            ASSERT_GT(glm::dot(front, normals), 0) << mesh->name << " triangle " << i / 3;
        }
    }
}

TEST(Cameras, PointsAndRaysAgree) {
    World world;
    World::Use here(world);
    SceneObject& eye = Scenes::NewObject("Eye");
    eye.SetPosition({1, 12, -9});
    eye.SetRotation(Euler(50, 10, 0));
    Camera& camera = eye.Add<Camera>();
    EXPECT_EQ(Camera::Main(), &camera);
    // Half the width, beginning at a quarter. Both directions of the conversion have to allow for
    // the shift, or the ray would miss the point.
    camera.viewport = {0.25f, 0, 0.5f, 1};
    const Vec3 target{2, 0.5f, 3};
    for (bool flat : {false, true}) {
        camera.orthographic = flat;
        const Vec3 pixel = camera.WorldToScreen(target);
        const Camera::Ray ray = camera.ScreenRay({pixel.x, pixel.y});
        const Vec3 way = target - ray.origin;
        // The cross product is zero when the way to the target runs along the ray, however long
        // the two are.
        EXPECT_LT(Length(glm::cross(way, ray.direction)), 1e-3f) << flat;
        // z is the depth along the view direction, not the distance to the point. It becomes
        // negative behind the camera, as the last check shows.
        EXPECT_NEAR(pixel.z, glm::dot(target - eye.Position(), eye.Rotation() * Forward), 1e-4f);
        EXPECT_LT(camera.WorldToScreen({1, 20, -20}).z, 0);
    }
}

TEST(Particles, ComeAtTheirRateUpToTheMost) {
    World world;
    World::Use here(world);
    auto& system = Scenes::NewObject("Swarm").Add<ParticleSystem>();
    system.rate = 25;
    // Longer than the two seconds in which particles are counted, so none of them ends before the
    // most is reached.
    system.lifetime = 10;
    system.maxParticles = 30;
    system.Play();
    for (int frame = 0; frame < 61; ++frame) world.Step(1 / 60.0f);
    EXPECT_NEAR(system.Count(), 25, 1);
    for (int frame = 0; frame < 60; ++frame) world.Step(1 / 60.0f);
    // Another second at 25 each would make about 50, but the most is 30.
    EXPECT_EQ(system.Count(), 30);
    // Ends the supply, not the particles: those in the air live on for the rest of their time.
    system.Stop();
    EXPECT_EQ(system.Count(), 30);
    // Eleven seconds, more than the lifetime of 10, so even the youngest is gone.
    for (int frame = 0; frame < 660; ++frame) world.Step(1 / 60.0f);
    EXPECT_EQ(system.Count(), 0);
}

}  // namespace
}  // namespace Vorlane
