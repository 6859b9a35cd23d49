// The gallery's 3D pages.

#include <cmath>

#include "engine/Particles.h"
#include "engine/Renderers.h"
#include "engine/Resources.h"
#include "scenes/GalleryPages.h"

namespace Vorlane::GalleryLook {
namespace {

/// Keeps a text below a 3D object.
class NameTag : public Component {
public:
    explicit NameTag(SceneObject& thing) : thing(thing) {}

private:
    void OnLateFrame() override {
        const Camera* camera = Camera::Main();
        Rect* rect = Get<Rect>();
        // Without an object or a main camera the tag stays where it was.
        if (!thing || !camera) return;
        // The point lies 0.9 below the object and 1.5 towards the camera, which stands on the
        // negative z side, so the tag appears under the object on the screen. The pixel is then
        // converted to the coordinates of the tag's parent; if that gives no result, the tag does
        // not move.
        const Vec3 pixel = camera->WorldToScreen(thing->Position() + Vec3(0, -0.9f, -1.5f));
        if (const auto local = rect->ParentRect()->ToLocal(Vec2(pixel))) rect->SetPosition(*local);
    }
    Ref<SceneObject> thing;
};

// The shader's name also serves as the material's name. Callers that need a texture or a glow set
// it on the returned material.
std::shared_ptr<Material> Paint(const char* shader, Color color, float smoothness = 0.3f) {
    auto material = Material::Make(shader, shader);
    material->SetColor(color);
    material->Set("_Smoothness", smoothness);
    return material;
}

// Creates a named place in two trees: the object belongs to the stage, its name plate to the page.
// Both must be hidden together, and a NameTag on the plate links them. The caller adds what is to
// be drawn to the returned object.
SceneObject& Stand(SceneObject& stage, Rect& page, const std::string& name, Vec3 place) {
    SceneObject& thing = stage.AddChild(name);
    thing.SetLocalPosition(place);
    // The centre is just a starting position; NameTag moves the plate under its object.
    Image& plate = Ui::Box(page, "Nom " + name,
                           {.place = At(Anchor::Centre, {230, 40}), .color = Night.WithAlpha(0.72f), .radius = 20});
    Ui::Label(plate, "Texte", {.text = name, .size = 22, .smallest = 14, .place = Fill(12, 2, 12, 2), .color = Cream});
    plate.AddSibling<NameTag>(thing);
    return thing;
}

/// The position of one of ten objects, in two rows of five.
Vec3 Spot(int index) {
    // Indices 0 to 4 form the back row and 5 to 9 the front row, which is set closer together
    // because it is nearer to the camera. Spot(0) is at x = -6.6, Spot(5) at x = -5.4, and Spot(2)
    // and Spot(7) are in the middle at x = 0.
    return index < 5 ? Vec3(float(index) * 3.3f - 6.6f, 0.9f, 3.6f) : Vec3(float(index - 5) * 2.7f - 5.4f, 0.9f, -3);
}

void AddFloor(SceneObject& stage) {
    SceneObject& floor = stage.AddChild("Sol");
    floor.Add<MeshRenderer>(Mesh::Disc(30, 96), Paint("Lit", Color::Hex(0x1D4A3E), 0.1f));
    for (float radius : {9.0f, 10.0f}) {
        SceneObject& circle = stage.AddChild("Cercle");
        // Raised slightly, since a circle at the same height as the floor would flicker against
        // it.
        circle.SetLocalPosition({0, 0.01f, 1.4f});
        circle.Add<MeshRenderer>(Mesh::Ring(radius, radius + 0.06f, 128), Paint("Unlit", Line));
    }
}

void Turning(SceneObject& thing) {
    // The angle follows from the time and is not added up, so uneven frames cause no drift; a full
    // turn is done when `now` has grown by 12. The function sits on the object that it refers to.
    thing.Add<Mover>([&thing](float now) { thing.SetLocalRotation(Euler(0, now * 30, 0)); });
}

// Builds four sides without a bottom. The sides share no vertices, which gives 12 in all, so that
// each one keeps its own colour and a flat normal.
std::shared_ptr<Mesh> Pyramid() {
    auto mesh = std::make_shared<Mesh>("Pyramide");
    const Color32 sides[] = {Color32(Red), Color32(Gold), Color32(Green), Color32(Blue)};
    const Vec3 base[] = {{-0.9f, -0.8f, -0.9f}, {-0.9f, -0.8f, 0.9f}, {0.9f, -0.8f, 0.9f}, {0.9f, -0.8f, -0.9f}};
    for (int i = 0; i < 4; ++i) {
        const uint32_t first = mesh->AddVertex(base[i], Vec3(0), Vec2(0), sides[i]);
        mesh->AddVertex({0, 0.9f, 0}, Vec3(0), Vec2(0), Color32(Cream));
        // The corner before this one: i = 0 gives corner 3 and i = 1 gives corner 0. Adding 3
        // instead of subtracting 1 avoids a negative index.
        mesh->AddVertex(base[(i + 3) % 4], Vec3(0), Vec2(0), sides[i]);
        mesh->AddTriangle(first, first + 1, first + 2);
    }
    // The vertices were added with zero normals, which lighting cannot use, so the real ones are
    // computed before the mesh is reported as changed.
    mesh->RecalculateNormals();
    mesh->Changed();
    return mesh;
}

// --- effects ---

void AddPuffs(SceneObject& thing) {
    auto& puffs = thing.Add<ParticleSystem>();
    puffs.mesh = Mesh::Sphere(0.5f, 12);
    puffs.materials = {Paint("Volume", Color::White)};
    puffs.colorFrom = Color::Hex(0xD9CFB4);
    puffs.colorTo = Color::Hex(0xA89A78);
    puffs.size = {0.2f, 0.5f};
    puffs.lifetime = {0.8f, 1.4f};
    puffs.rate = 22;
    puffs.speed = {0.4f, 1.1f};
    puffs.shape = ParticleSystem::Shape::Circle;
    puffs.shapeRotation = Euler(90, 0, 0);
    puffs.radius = 0.4f;
    puffs.velocityY = {0.4f, 1.2f};
    // A factor on the particle's own size: a puff of 0.5 starts at 0.15, is full-sized after 30%
    // of its life and shrinks to nothing, so it does not vanish abruptly.
    puffs.sizeOverLife = {{0, 0.3f}, {0.3f, 1}, {1, 0}};
    puffs.playOnStart = true;
}

void AddSparks(SceneObject& thing) {
    auto& sparks = thing.Add<ParticleSystem>();
    auto glow = Paint("Sprites/Default", Color::White);
    glow->SetTexture(Ui::SoftGlow()->texture);
    const Area uv = Ui::SoftGlow()->Uv();
    // The glow may cover just a part of its texture. This property holds the scale in its first
    // two values and the offset in the last two, so the particle's 0 to 1 coordinates land inside
    // that part.
    glow->Set("_BaseMap_ST", Vec4(uv.width, uv.height, uv.x, uv.y));
    sparks.materials = {glow};
    sparks.colorFrom = Gold;
    sparks.colorTo = Red;
    sparks.size = {0.15f, 0.4f};
    sparks.rate = 45;
    sparks.lifetime = {0.6f, 1.2f};
    sparks.velocityX = sparks.velocityZ = {-1.1f, 1.1f};
    sparks.velocityY = {2, 4};
    sparks.gravity = 0.6f;
    // Fully opaque for the first 60% of the life, then fading; at 80% the alpha is one half.
    sparks.alphaOverLife = {{0, 1}, {0.6f, 1}, {1, 0}};
    sparks.playOnStart = true;
}

/// Small boxes thrown up from a ring.
void AddConfetti(SceneObject& thing) {
    auto& confetti = thing.Add<ParticleSystem>();
    confetti.mesh = Mesh::Box({1, 0.15f, 0.7f});
    confetti.materials = {Paint("Volume", Color::White)};
    confetti.colorFrom = Blue;
    confetti.colorTo = Gold;
    confetti.size = {0.1f, 0.18f};
    confetti.rotation = {0, 360};
    confetti.rate = 40;
    confetti.lifetime = 1.3f;
    confetti.shape = ParticleSystem::Shape::Torus;
    confetti.shapeRotation = Euler(90, 0, 0);
    confetti.radius = 0.6f;
    confetti.tube = 0.1f;
    confetti.velocityY = {2.5f, 3.5f};
    confetti.gravity = 0.5f;
    confetti.playOnStart = true;
}

void AddLines(SceneObject& stage, Rect& page) {
    auto& ring = Stand(stage, page, "Boucle", Spot(2)).Add<LineRenderer>();
    // 48 steps of 7.5 degrees make 360. The last point is at 352.5, and `closed` draws the piece
    // back to the first one, so that point is not repeated.
    for (int i = 0; i < 48; ++i) ring.points.push_back(TurnAboutY({1.1f, -0.7f, 0}, float(i) * 7.5f));
    ring.closed = true;
    // The points are relative to the stand. Taken as world positions, they would draw the ring
    // around the scene's origin.
    ring.worldSpace = false;
    ring.startColor = ring.endColor = Gold;

    auto& arrow = Stand(stage, page, "Trait effilé", Spot(3)).Add<LineRenderer>();
    arrow.points = {{-1, -0.6f, 0}, {-0.2f, 0.7f, 0}, {0.4f, -0.3f, 0}, {1, 0.9f, 0}};
    arrow.worldSpace = false;
    arrow.widthScale = 0.3f;
    // Multiplied by the scale above, the width runs from 0.3 down to 0.03.
    arrow.width = {{0, 1}, {1, 0.1f}};
    arrow.startColor = Blue;
    arrow.endColor = Cream;

    SceneObject& pole = Stand(stage, page, "Traînée", Spot(4));
    SceneObject& ball = pole.AddChild("Ballon");
    ball.Add<MeshRenderer>(Mesh::Sphere(0.22f), Paint("Lit", Cream));
    auto& trail = ball.Add<TrailRenderer>();
    trail.widthScale = 0.35f;
    trail.time = 0.9f;
    trail.startColor = Green;
    // The same green with no alpha, so the trail fades without changing its hue.
    trail.endColor = Green.WithAlpha(0);
    // The height swings twice as fast as the side movement, which draws a lying figure eight, 2
    // wide and 1 high. The position is relative to the pole, so the pole can stand anywhere.
    ball.Add<Mover>([&ball](float now) { ball.SetLocalPosition({std::cos(now * 3), std::sin(now * 6) * 0.5f, 0}); });
}

void AddNet(SceneObject& thing) {
    auto& net = thing.Add<MeshRenderer>(Mesh::Box({1.4f, 1.2f, 2}), Paint("Net", Cream));
    net.castShadows = false;
    // The shader gets world coordinates that are read once here. The object must already be in its
    // place, which Stand has seen to, and must not move afterwards.
    const Vec3 at = thing.Position();
    net.Properties().Set("_NetBounds", Vec4(at.x - 0.7f, 1.4f, at.z, 1.2f));
    net.Properties().Set("_NetWidth", Vec4(at.z, 1, 1, 0.12f));
}

void AddSprite(SceneObject& thing, const char* path, Color color) {
    auto& picture = thing.Add<SpriteRenderer>();
    picture.sprite = Resources::Load<Sprite>(path);
    picture.color = color;
    if (!picture.sprite) return;
    // Scales the picture to a height of 1.75 units whatever its resolution: 350 pixels at 100 per
    // unit are 3.5 units high and get a scale of 0.5. The lower limit of 1 prevents a division by
    // zero.
    thing.SetLocalScale(1.75f * picture.sprite->pixelsPerUnit / std::max(1.0f, picture.sprite->Size().y));
}

}  // namespace

void AddSolids(SceneObject& stage, Rect& page) {
    AddFloor(stage);
    auto shiny = Paint("Lit", Color(0.9f, 0.9f, 0.92f), 0.9f), glowing = Paint("Lit", Blue, 0.4f);
    glowing->Set("_EmissionColor", Color(0.1f, 0.35f, 0.7f));
    // White leaves the colours of the textures set below unchanged.
    auto wood = Paint("Lit", Color::White, 0.2f), grass = Paint("Lit", Color::White, 0);
    wood->SetTexture(Resources::Load<Texture>("Match/wood"));
    grass->SetTexture(Resources::Load<Texture>("Collection/stadium_ongola"));
    auto glass = Paint("Sprites/Default", Green.WithAlpha(0.5f));
    const struct {
        const char* name;
        std::shared_ptr<Mesh> mesh;
        std::shared_ptr<Material> material;
    } things[] = {{"Boule mate", Mesh::Sphere(0.85f), Paint("Lit", Red, 0)},
                  {"Boule polie", Mesh::Sphere(0.85f), shiny},
                  {"Boule qui luit", Mesh::Sphere(0.85f), glowing},
                  {"Sans lumière", Mesh::Sphere(0.85f), Paint("Unlit", Gold)},
                  {"Transparent", Mesh::Sphere(0.85f), glass},
                  {"Pion", Mesh::Cylinder(0.85f, 0.5f, 48, 0.14f), Paint("Lit", Red, 0.55f)},
                  {"Bois", Mesh::Box({1.4f, 1.4f, 1.4f}), wood},
                  {"Herbe", Mesh::Box({1.7f, 0.4f, 1.7f}), grass},
                  {"Couleurs de sommets", Pyramid(), Paint("Volume", Color::White)},
                  {"Anneau", Mesh::Ring(0.5f, 0.9f), Paint("Lit", Gold, 0.6f)}};
    // The bound must match the ten entries of the table, and Spot has places for just as many. The
    // back row holds spheres, on which turning would hardly show, so the turning starts with the
    // front row.
    for (int i = 0; i < 10; ++i) {
        SceneObject& thing = Stand(stage, page, things[i].name, Spot(i));
        thing.Add<MeshRenderer>(things[i].mesh, things[i].material);
        if (i >= 5) Turning(thing);
    }
}

// Spreads the samples over the spots that AddSolids uses too. AddLines takes 2 to 4 by itself, so
// a new sample needs another index; 9 is still free.
void AddEffects(SceneObject& stage, Rect& page) {
    AddFloor(stage);
    AddPuffs(Stand(stage, page, "Poussière", Spot(0)));
    AddSparks(Stand(stage, page, "Étincelles", Spot(1)));
    AddLines(stage, page);
    AddNet(Stand(stage, page, "Filet", Spot(5)));
    AddSprite(Stand(stage, page, "Image debout", Spot(6)), "Crests/crest_03", Color::White);
    AddConfetti(Stand(stage, page, "Confettis", Spot(8)));
    AddSprite(Stand(stage, page, "Image teintée", Spot(7)), "Emotes/joie", Gold);
}

}  // namespace Vorlane::GalleryLook
