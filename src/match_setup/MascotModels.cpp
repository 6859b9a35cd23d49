/*
 * Models four cartoon animals from ellipsoids and puts them into scene objects. Each Shape
 * function adds its bodies to one FigureBuilder and ends in Finish, which adds the eyes and builds
 * the lids as a mesh of their own. Put then turns the shape into a body with two materials and a
 * child object for the lids, which have to move separately. The same Eyes values place both the
 * eyes and the lids, so the two stay aligned.
 */
#include "match_setup/MascotModels.h"

#include "engine/Renderers.h"
#include "match_fx/MascotBlink.h"
#include "match_setup/FigureBuilder.h"

namespace Vorlane {

namespace {

constexpr float LineWidth = 0.035f;
// Must match the place of the cloth in the renderer's materials: Put adds it second, after the
// fur.
constexpr int Shirt = 1;  // submesh that takes the team's colour
constexpr Color32 White{255, 250, 240, 255}, Mouth{140, 30, 48, 255};

struct Eyes {
    float apart, height, front;
    Color32 lid;
};

struct Shape {
    std::shared_ptr<Mesh> body, lids;
    Eyes eyes;
};

constexpr float EyeRadius = 0.12f;

/// Large eyes that look a little upwards, towards the camera.
void AddEyes(FigureBuilder& figure, const Eyes& eyes) {
    figure.Pair({eyes.apart, eyes.height, eyes.front}, {EyeRadius, EyeRadius, 0.07f}, White);
    figure.SpotPair({eyes.apart, eyes.height + 0.01f, eyes.front + 0.05f}, {0.075f, 0.08f, 0.04f}, FigureBuilder::Line);
    // Not mirrored like the pupils: both glints are shifted 0.025 to the same side, as if from one
    // light. Eyes at ±0.19 get them at 0.215 and -0.165.
    for (float side : {-1.0f, 1.0f})
        figure.Spot({side * eyes.apart + 0.025f, eyes.height + 0.05f, eyes.front + 0.085f}, Vec3(0.026f), White);
}

/// A wide mouth whose corners go up.
void AddSmile(FigureBuilder& figure, float height, float front) {
    figure.Spot({0, height, front}, {0.075f, 0.04f, 0.03f}, Mouth);
    // Each step outwards is higher and further back, so the mouth curves up and follows the round
    // face.
    figure.SpotPair({0.08f, height + 0.02f, front - 0.01f}, {0.05f, 0.03f, 0.03f}, Mouth);
    figure.SpotPair({0.13f, height + 0.055f, front - 0.03f}, {0.03f, 0.03f, 0.03f}, Mouth);
}

/// The origin is the upper edge of the eyes: MascotBlink scales the lids down from there.
std::shared_ptr<Mesh> Lids(const Eyes& eyes) {
    FigureBuilder lids;
    // Slightly larger than the eye, so that a closed lid hides all of it: the lid reaches 0.13 in
    // front of `front`, the glint only about 0.11.
    lids.Pair({eyes.apart, -EyeRadius, eyes.front + 0.03f}, {1.08f * EyeRadius, 1.08f * EyeRadius, 0.1f}, eyes.lid);
    return lids.Finish("Paupières");
}

Shape Finish(FigureBuilder& figure, const Eyes& eyes) {
    AddEyes(figure, eyes);
    return {figure.Finish("Mascotte"), Lids(eyes), eyes};
}

void Put(SceneObject& object, const Shape& shape, Color shirt) {
    using Match::Runtime::MascotBlink;
    // The team's colour is given to the part of this name, so renaming the material would break
    // that.
    auto cloth = Material::Make("VetementHaut", "Matte");
    cloth->SetColor(shirt);
    const auto fur = Material::Make("Mascotte", "Matte");
    auto& body = object.Add<MeshRenderer>(shape.body, fur);
    body.materials.push_back(cloth);
    SceneObject& eyes = object.AddChild(MascotBlink::LidsName);
    // Undoes the offset built into the lids: for the leopard the object sits at 1.12 + 0.12 =
    // 1.24, and the mesh, 0.12 lower, is level with the eyes again.
    eyes.SetLocalPosition({0, shape.eyes.height + EyeRadius, 0});
    auto& lids = eyes.Add<MeshRenderer>(shape.lids, fur);
    // Mascots move all the time and moving shadows are expensive, so the ground gets a soft spot instead.
    body.castShadows = lids.castShadows = body.receiveShadows = lids.receiveShadows = false;
    object.Add<MascotBlink>();
}

/// Cartoon proportions: the head is the largest part.
void AddBody(FigureBuilder& figure, Color32 skin, Color32 belt) {
    figure.Pair({0.16f, 0.13f, 0}, {0.14f, 0.15f, 0.16f}, skin);
    figure.Pair({0.38f, 0.44f, 0.04f}, {0.1f, 0.18f, 0.11f}, skin);
    figure.Ball({0, 0.46f, 0}, {0.36f, 0.31f, 0.3f}, White, Shirt);
    // A flat disc through the shirt. It is 0.025 wider than the shirt, so only its rim shows, as a
    // belt.
    figure.Spot({0, 0.42f, 0}, {0.385f, 0.075f, 0.325f}, belt);
}

// ---- The animals

Shape ShapeLeopard() {
    constexpr Color32 fur{244, 170, 58, 255}, spots{104, 50, 32, 255}, muzzle{255, 232, 196, 255};
    FigureBuilder figure(LineWidth);
    AddBody(figure, fur, {255, 209, 92, 255});
    figure.Pair({0.36f, 1.42f, -0.02f}, {0.16f, 0.16f, 0.08f}, fur);
    figure.SpotPair({0.36f, 1.42f, 0.05f}, {0.09f, 0.09f, 0.04f}, {150, 66, 56, 255});
    figure.Ball({0, 1.06f, 0}, {0.48f, 0.43f, 0.4f}, fur);
    figure.Spot({0, 1.42f, 0.17f}, {0.08f, 0.05f, 0.06f}, spots);
    figure.SpotPair({0.18f, 1.39f, 0.16f}, {0.06f, 0.045f, 0.06f}, spots);
    figure.SpotPair({0.42f, 1.16f, 0.16f}, {0.05f, 0.07f, 0.06f}, spots);
    figure.Spot({0, 0.88f, 0.3f}, {0.24f, 0.16f, 0.14f}, muzzle);
    // The muzzle ends at z = 0.3 + 0.14 = 0.44. Nose and smile are centred there, so they are half
    // sunk in and stand out a little.
    figure.Spot({0, 0.98f, 0.44f}, {0.075f, 0.05f, 0.04f}, FigureBuilder::Line);
    AddSmile(figure, 0.83f, 0.44f);
    return Finish(figure, {0.19f, 1.12f, 0.36f, fur});
}

Shape ShapeZebu() {
    constexpr Color32 fur{158, 102, 66, 255}, ivory{255, 226, 176, 255}, tuft{88, 44, 30, 255};
    FigureBuilder figure(LineWidth);
    AddBody(figure, fur, White);
    // Six balls from {0.3, 1.38} to {0.475, 1.73}, shrinking from 0.085 to 0.045. They are 0.08
    // apart, less than two radii, so they join into one horn.
    for (int i = 0; i < 6; ++i)  // horns
        figure.Pair({0.3f + 0.035f * float(i), 1.38f + 0.07f * float(i), 0}, Vec3(0.085f - 0.008f * float(i)), ivory);
    figure.Pair({0.52f, 1.24f, -0.02f}, {0.17f, 0.08f, 0.06f}, fur);
    figure.SpotPair({0.53f, 1.24f, 0.03f}, {0.11f, 0.045f, 0.04f}, {236, 150, 128, 255});
    figure.Ball({0, 1.08f, 0}, {0.41f, 0.43f, 0.37f}, fur);
    figure.Spot({0, 1.43f, 0.13f}, {0.12f, 0.13f, 0.14f}, tuft);
    figure.Ball({0, 0.87f, 0.22f}, {0.32f, 0.17f, 0.2f}, White);
    figure.SpotPair({0.11f, 0.92f, 0.4f}, {0.04f, 0.05f, 0.03f}, fur);
    AddSmile(figure, 0.79f, 0.4f);
    return Finish(figure, {0.18f, 1.19f, 0.33f, fur});
}

Shape ShapeElephant() {
    constexpr Color32 skin{92, 118, 226, 255}, gold{255, 202, 56, 255}, ruby{232, 58, 50, 255},
        pearl{90, 222, 214, 255};
    FigureBuilder figure(LineWidth);
    AddBody(figure, skin, ruby);
    figure.Pair({0.55f, 1.08f, -0.06f}, {0.27f, 0.33f, 0.07f}, skin);
    // The pink reaches z = 0.045 and the ear behind it only 0.01, so it shows from the front.
    figure.SpotPair({0.56f, 1.07f, 0}, {0.17f, 0.23f, 0.045f}, {240, 82, 120, 255});
    figure.Ball({0, 1.08f, 0}, {0.42f, 0.42f, 0.38f}, skin);
    figure.Ball({0, 1.37f, 0}, {0.38f, 0.18f, 0.34f}, gold);
    figure.Spot({0, 1.46f, 0.24f}, {0.08f, 0.1f, 0.07f}, ruby);
    figure.SpotPair({0.2f, 1.38f, 0.27f}, Vec3(0.045f), pearl);
    // Hangs from y = 1 down to 0.6 while it moves forward from z = 0.4 to 0.55. It covers the
    // place where the other animals have their smile, so there is none here.
    for (int i = 0; i < 6; ++i)  // trunk
        figure.Ball({0, 1 - 0.08f * float(i), 0.4f + 0.03f * float(i)}, Vec3(0.11f - 0.006f * float(i)), skin);
    figure.Pair({0.17f, 0.86f, 0.36f}, {0.045f, 0.1f, 0.05f}, White);
    return Finish(figure, {0.2f, 1.12f, 0.35f, skin});
}

Shape ShapeCrab() {
    constexpr Color32 shell{255, 108, 62, 255}, claw{255, 132, 84, 255};
    FigureBuilder figure(LineWidth);
    // Three legs on each side, each 0.12 further out and 0.14 further back than the one before.
    for (int leg = 0; leg < 3; ++leg)
        figure.Pair({0.42f + 0.12f * float(leg), 0.16f, 0.16f - 0.14f * float(leg)}, {0.07f, 0.17f, 0.07f}, shell);
    figure.Pair({0.66f, 0.66f, 0.1f}, {0.08f, 0.22f, 0.08f}, shell);
    figure.Pair({0.78f, 1.02f, 0.1f}, {0.12f, 0.24f, 0.12f}, claw);
    figure.Pair({0.59f, 1, 0.1f}, {0.09f, 0.18f, 0.1f}, claw);
    // The crab doesn't use AddBody, but it still needs a body in the shirt's part, as Put gives
    // every mascot two materials. The shirt reaches down to 0.12 and the shell only to 0.22, so it
    // shows underneath.
    figure.Ball({0, 0.36f, 0.02f}, {0.56f, 0.24f, 0.4f}, White, Shirt);
    figure.Ball({0, 0.52f, 0}, {0.62f, 0.3f, 0.4f}, shell);
    AddSmile(figure, 0.5f, 0.41f);
    figure.SpotPair({0.32f, 0.54f, 0.33f}, Vec3(0.04f), {255, 206, 172, 255});
    // Stalks from inside the shell up to 0.98, where they end within the eyes at 1.02.
    figure.Pair({0.21f, 0.84f, 0.08f}, {0.05f, 0.14f, 0.05f}, shell);
    return Finish(figure, {0.21f, 1.02f, 0.1f, shell});
}

}  // namespace

// Two mascots of a kind share their mesh, so that one draw call shows both.

void MascotModels::Leopard(SceneObject& empty) {
    // Built when the first leopard is needed and then kept until the program ends; the same goes
    // for the other animals.
    static const Shape shape = ShapeLeopard();
    Put(empty, shape, Color::Hex(0xE8382C));
}
void MascotModels::Zebu(SceneObject& empty) {
    static const Shape shape = ShapeZebu();
    Put(empty, shape, Color::Hex(0x2F8FE0));
}
void MascotModels::Elephant(SceneObject& empty) {
    static const Shape shape = ShapeElephant();
    Put(empty, shape, Color::Hex(0xFFC62E));
}
void MascotModels::Crab(SceneObject& empty) {
    static const Shape shape = ShapeCrab();
    Put(empty, shape, Color::Hex(0x35C3A0));
}

}  // namespace Vorlane
