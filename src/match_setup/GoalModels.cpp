/*
 * Composes the looks of three goals from a tinted frame, a tinted net and a mesh of ornaments.
 * Each public method fills a FigureBuilder with bodies placed around the top bar and the lower bar
 * at the back, then passes it to Make. Make finishes the mesh and wraps it in a function that adds
 * it to a scene object, so the figure must be complete by then.
 */
#include "match_setup/GoalModels.h"

#include "engine/Renderers.h"
#include "engine/Resources.h"
#include "match/Pitch.h"
#include "match_scene/PitchModel.h"
#include "match_setup/FigureBuilder.h"

namespace Vorlane {

using Match::Pitch;
using Match::Runtime::CosmeticSkin;
using Match::Runtime::PitchModel;

namespace {

constexpr float LineWidth = 0.025f;
constexpr float Mouth = Pitch::HalfLength, Back = Mouth + Pitch::GoalDepth;
// Ornaments at the ends are centred one post radius outside the goal's half width. Both bars run
// along z, so only z changes along them.
constexpr float HalfBar = Pitch::GoalHalfWidth + PitchModel::PostRadius;
constexpr Vec3 Bar{Mouth, PitchModel::BarHeight, 0}, BackBar{Back, PitchModel::BackBarHeight, 0};  // their middles

CosmeticSkin Make(Color frame, float smoothness, Color net, FigureBuilder& ornaments) {
    auto paint = Material::Make("Poteaux", "Lit");
    paint->SetColor(frame);
    paint->Set("_Smoothness", smoothness);
    // Tinted as a copy, since colouring the loaded material itself would change it for its other
    // users.
    auto threads = Resources::Load<Material>("Effects/modern_goal_net")->Copy();
    threads->SetColor(net);
    // The function holds the finished mesh, so each object it dresses draws the same one and
    // nothing is built again.
    return {.model =
                [mesh = ornaments.Finish("Ornements")](SceneObject& object) {
                    auto& renderer = object.Add<MeshRenderer>(mesh, Material::Make("Ornements", "Matte"));
                    renderer.castShadows = renderer.receiveShadows = false;
                },
            .material = paint,
            .trimMaterial = threads};
}

/// The same at both ends of a bar.
void AtEnds(FigureBuilder& figure, Vec3 bar, Vec3 radii, Color32 color) {
    for (const float end : {-1.0f, 1.0f}) figure.Ball(bar + Vec3{0, 0, end * HalfBar}, radii, color);
}

/// Rings around a bar, evenly between its ends.
void AddBands(FigureBuilder& figure, Vec3 bar, int count, Vec3 radii, Color32 color) {
    // Divides the bar into count + 1 equal gaps and leaves the ends free for AtEnds. Five bands
    // stand at -2/3, -1/3, 0, 1/3 and 2/3 of HalfBar; an odd count always puts one in the middle.
    for (int i = 0; i < count; ++i)
        figure.Ball(bar + Vec3{0, 0, HalfBar * (2 * float(i + 1) / float(count + 1) - 1)}, radii, color);
}

/// A chain of knobs that gets thinner towards its tip.
void AddBranch(FigureBuilder& figure, Vec3 from, Vec3 reach, Color32 color) {
    constexpr int Knobs = 7;
    for (int i = 0; i < Knobs; ++i) {
        // Runs from 0 to 1, so the radius falls from 0.1 to 0.07. Knobs are a sixth of `reach`
        // apart: a reach 0.53 long gives steps of 0.09, and the knobs overlap. A much longer reach
        // would break the branch into loose balls.
        const float along = float(i) / (Knobs - 1);
        figure.Ball(from + reach * along, Vec3(0.1f - 0.03f * along), color);
    }
}

}  // namespace

CosmeticSkin GoalModels::Bamboo() {
    constexpr Color32 joint{79, 125, 42, 255}, rattan{201, 138, 69, 255};
    FigureBuilder figure(LineWidth);
    AddBands(figure, Bar, 5, {0.12f, 0.12f, 0.045f}, joint);
    AddBands(figure, BackBar, 5, {0.09f, 0.09f, 0.04f}, joint);
    AtEnds(figure, Bar, {0.17f, 0.15f, 0.15f}, rattan);
    AtEnds(figure, BackBar, Vec3(0.11f), rattan);
    return Make(Color::Hex(0xB4E05A), 0.3f, Color::Hex(0xFFE9B8), figure);
}

CosmeticSkin GoalModels::Bronze() {
    constexpr Color32 gold{255, 209, 92, 255}, bronze{190, 104, 34, 255}, stone{72, 80, 200, 255};
    FigureBuilder figure(LineWidth);
    // Four bands stand at ±0.2 and ±0.6 of HalfBar, which leaves the middle to the large gold body
    // below.
    AddBands(figure, Bar, 4, {0.14f, 0.14f, 0.06f}, gold);
    AddBands(figure, BackBar, 4, {0.09f, 0.09f, 0.04f}, gold);
    AtEnds(figure, Bar, Vec3(0.19f), bronze);
    AtEnds(figure, BackBar, Vec3(0.13f), bronze);
    figure.Ball(Bar, {0.17f, 0.17f, 0.24f}, gold);
    // The stone's top is at 0.12 + 0.1 = 0.22 above the bar's middle and the gold's at 0.17, so
    // 0.05 of it stands out.
    figure.Spot(Bar + Vec3{0, 0.12f, 0}, {0.1f, 0.1f, 0.15f}, stone);
    return Make(Color::Hex(0xE0942C), 0.8f, Color::Hex(0xFFE9B8), figure);
}

CosmeticSkin GoalModels::Coral() {
    constexpr Color32 coral{255, 122, 152, 255}, pearl{255, 250, 240, 255};
    FigureBuilder figure(LineWidth);
    for (const float end : {-1.0f, 1.0f}) {
        // Multiplying each z by `end` mirrors the branches, so both halves of the goal match.
        const Vec3 post = Bar + Vec3{0, 0, end * HalfBar}, backPost = BackBar + Vec3{0, 0, end * HalfBar};
        AddBranch(figure, post, {0.12f, 0.3f, end * 0.42f}, coral);
        AddBranch(figure, backPost, {0.4f, 0.2f, end * 0.25f}, coral);
        AddBranch(figure, backPost, {-0.2f, 0.2f, end * 0.36f}, coral);
        // The negative z makes this branch lean back towards the middle of the goal, unlike the
        // others.
        AddBranch(figure, BackBar + Vec3{0, 0, end * 1.1f}, {0.42f, 0.25f, end * -0.16f}, coral);
        AddBranch(figure, BackBar + Vec3{0, 0, end * 0.45f}, {0.36f, 0.2f, end * 0.2f}, coral);
        figure.Ball(post, Vec3(0.14f), pearl);
    }
    figure.Ball(Bar, Vec3(0.14f), pearl);
    return Make(Color::Hex(0xFF7A98), 0.4f, Color::Hex(0x5FF0DC), figure);
}

}  // namespace Vorlane
