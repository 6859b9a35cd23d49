/*
 * Assembles the home scene from a camera, a stadium background and three layers on canvases of
 * their own, and registers the home's windows. HomeScreen goes on the bottom canvas.
 */
#include "home/HomeRoom.h"

#include "engine/Renderers.h"
#include "home/HomeHeader.h"
#include "home/HomeScreen.h"
#include "home/HomeTabBar.h"
#include "home/LocalMatchWindow.h"
#include "home/PlayPage.h"
#include "home/TrainingMenu.h"
#include "ui/GameUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/StadiumGround.h"

namespace Vorlane {
namespace {

/// Adds a component on its own canvas, within the safe area.
template <class T>
void AddLayer(const char* name, int order) {
    Rect& safe = Ui::Group(Ui::Root(name, order), "Zone sure");
    safe.AddSibling<SafeAreaFitter>();
    // The component gets a group of its own inside the fitted one, so it can lay out or clear its
    // children without touching the SafeAreaFitter.
    Ui::Group(safe, "Contenu").AddSibling<T>();
}

}  // namespace

void BuildNavigation(Scene& scene) {
    scene.Add("Camera").Add<Camera>().background = GameUi::Background;
    Canvas& canvas = Ui::Root("Accueil", 0);
    StadiumGround::Add(canvas);
    // Ten below Layers::Page, so anything at that order is drawn over the play page.
    AddLayer<PlayPage>("Page jouer", Layers::Page - 10);
    AddLayer<HomeTabBar>("Barre des onglets", Layers::Tabs);
    AddLayer<HomeHeader>("Entete", Layers::Header);
    canvas.AddSibling<HomeScreen>();
}

void RegisterHomeWindows() {
    Windows::Register<LocalMatchWindow>("local");
    Windows::Register<TrainingMenu>("training");
}

}  // namespace Vorlane
