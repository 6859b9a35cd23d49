/*
 * Assembles the match scene: sun, camera, stadium, pitch model, players, mascots, score display
 * and end screen. BuildMatchSandbox runs the steps and carries two references between them, the
 * Camera from AddCamera and the ArenaSetup from PitchModel::Build. AddPlayers wires these into the
 * touch source and the runner, so both must exist before it is called. The other helpers need
 * nothing but the scene.
 */
#include "engine/Renderers.h"
#include "match_fx/GoalCamera.h"
#include "match_fx/MatchFeedback.h"
#include "match_fx/StadiumMascot.h"
#include "match_hud/MatchEndScreen.h"
#include "match_scene/AiShotSource.h"
#include "match_scene/AimVisual.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PitchCameraFramer.h"
#include "match_scene/PitchModel.h"
#include "match_setup/MascotModels.h"
#include "scenes/MatchHudScene.h"
#include "scenes/Scenes.h"
#include "scenes/Stadium.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

Camera& AddCamera(Scene& scene) {
    SceneObject& eye = scene.Add("Caméra");
    const Vec3 place{0, 42, -19}, target{0, 0, 0.15f};  // leaves room for a finger below the lowest pieces
    eye.SetPosition(place);
    eye.SetRotation(LookAlong(target - place));
    auto& camera = eye.Add<Camera>();
    camera.fieldOfView = 16.7f;
    // The eye is about 46 units from its target (42 up, 19.15 back), so a range of 25 to 80
    // encloses the pitch without spending depth precision on the empty space in front of it.
    camera.nearPlane = 25;
    camera.farPlane = 80;
    camera.background = Color::Hex(0x0F212E);
    auto& framer = eye.Add<PitchCameraFramer>();  // wide screens: the lower boards may touch the edge
    framer.measurePitch = false;
    framer.pitchHalfLength = 10.9f;
    framer.pitchHalfWidth = 6.2f;
    framer.margin = 0;
    eye.Add<GoalCamera>();
    return camera;
}

void AddSun(Scene& scene) {
    SceneObject& sun = scene.Add("Soleil");
    sun.SetRotation(LookAlong({0.5f, -0.85f, 0.36f}));
    sun.Add<Sun>().shadowArea = {{0, 0, 0}, {12.5f, 2, 7.7f}};
}

/// Beside the goals, tilted back towards the camera.
void AddMascots(Scene& scene) {
    for (int side : {0, 1}) {
        SceneObject& spot = scene.Add("Place de la mascotte " + std::to_string(side));
        // Index 0 stands at x = -11 and index 1 at x = 11, and the same index becomes the teamSlot
        // below. Tilt and scale sit on this parent, so the mascot inherits them.
        spot.SetPosition({side == 0 ? -11 : 11, 0, 2.85f});
        spot.SetRotation(LookAlong({0, 0.75f, -0.66f}));
        spot.SetLocalScale(1.15f);
        SceneObject& mascot = spot.AddChild("Mascotte");
        MascotModels::Leopard(mascot);
        mascot.Add<StadiumMascot>().teamSlot = side;
    }
}

void AddPlayers(Scene& scene, ArenaSetup& arena, Camera& camera) {
    SceneObject& match = scene.Add("Match");
    auto& touch = match.AddChild("Joueur").Add<LocalTouchShotSource>();
    auto& aim = touch.Object().AddChild("Visée").Add<AimVisual>();
    // These links are plain pointers and references to components, so the linked objects must stay
    // in the scene for as long as they use one another.
    touch.aimCamera = &camera;
    touch.aimVisual = &aim;
    touch.maxDragDistance = 4;  // a quarter of the screen's height, for precise aiming
    match.Add<MatchFeedback>();
    auto& runner = match.Add<MatchRunner>();
    runner.arena = &arena;
    runner.localSource = &touch;
    auto& computer = match.AddChild("Ordinateur").Add<AiShotSource>();
    runner.aiSource = &computer;
}

}  // namespace

void BuildMatchSandbox(Scene& scene) {
    AddSun(scene);
    Camera& camera = AddCamera(scene);
    BuildStadium(scene);
    ArenaSetup& arena = PitchModel::Build(scene);
    AddPlayers(scene, arena, camera);
    AddMascots(scene);
    BuildMatchHud(scene);
    scene.Add("Fin du match").Add<MatchEndScreen>();
}

}  // namespace Vorlane
