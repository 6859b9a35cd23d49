/*
 * Builds the page for a local match: mode tabs, the two teams, and buttons to start, train and go
 * back. Build() creates the fixed parts, BuildSides() refills the arena from LocalMatch, and
 * Arrange() places the result for the page's size. A new mode or a changed collection rebuilds the
 * sides, because they read their names and cards while being built.
 */
#include "home/LocalMatchWindow.h"

#include "base/Texts.h"
#include "home/HomeScreen.h"
#include "home/LocalMatch.h"
#include "home/MatchSide.h"
#include "player/CollectionService.h"
#include "ui/GameUi.h"
#include "ui/Landmarks.h"
#include "ui/PopIn.h"
#include "ui/Tabs.h"
#include "ui/Toast.h"

namespace Vorlane {

void LocalMatchWindow::Build(Rect& page) {
    Plate& ground = GameUi::Panel(page, "Carte", Fill(), {.radius = 52, .depth = 14});
    panel = ground.GetRect();
    ground.SetCatchesTouches(true);
    GameUi::Fabric(ground);
    GameUi::Ribbon(ground, Texts::Get("Home_Card_Local", "MATCH LOCAL"), 930);

    auto& modes =
        Ui::Tabs(ground, {Texts::Get("Local_Computer", "CONTRE L'IA"), Texts::Get("Local_TwoPlayers", "À DEUX")},
                 At(Anchor::Top, {874, 104}, {0, -64}));
    // Set before the handler is attached, so restoring the stored choice can't run Choose(), whose
    // BuildSides() needs the arena created below.
    modes.Choose(The<LocalMatch>().AgainstComputer() ? 0 : 1);
    modes.Chosen.Add(this, &LocalMatchWindow::Choose);
    arena = Ui::Group(ground, "Equipes", Fill(34, 184, 34, 184));

    auto& start = GameUi::Button(ground, "Action Jouer",
                                 {.text = Texts::Get("Home_Play", "JOUER"),
                                  .size = 78,
                                  .tone = Tone::Gold,
                                  .place = At(Anchor::Bottom, {720, 134}, {0, 32})});
    start.Clicked.Add(this, &LocalMatchWindow::Start);
    Landmarks::Set("local start", {start.Get<Rect>()});
    auto& drills = GameUi::Button(ground, "Défis entraînement",
                                  {.text = Texts::Get("Training_Entry", "ENTRAÎNEMENT"),
                                   .size = 44,
                                   .place = At(Anchor::BottomRight, {470, 108}, {-34, 44})});
    drills.Clicked.Add(this, [] { HomeScreen::Open("training"); });
    training = drills.Get<Rect>();
    auto& backButton = GameUi::BackButton(page, Fill());
    backButton.Clicked.Add(this, &Window::Close);
    back = backButton.Get<Rect>();
    // Comes after the buttons, as it ends in Arrange(), which places `back` and `training` too.
    BuildSides();
    The<CollectionService>().Changed.Add(this, &LocalMatchWindow::BuildSides);
}

void LocalMatchWindow::BuildSides() {
    GameUi::Clear(*arena);
    for (int slot : {0, 1}) sides[slot] = MatchSide::Add(*arena, slot);
    Plate& sign = GameUi::Versus(*arena, At(Anchor::Centre, {128, 128}));
    versus = sign.GetRect();
    sign.AddSibling<CanvasGroup>();
    sign.AddSibling<PopIn>().fromScale = 1.6f;
    Arrange();
}

/// The teams stand side by side on a phone, one above the other on a tablet.
void LocalMatchWindow::Arrange() {
    // The size can change before the page is built. `versus` is set last, so the other parts exist
    // once it does.
    if (!versus) return;
    const Vec2 page = panel->ParentRect()->Size();
    // 2400 x 1080 is wide, 1920 x 1080 is not.
    const bool wide = page.x > 2 * page.y;
    const float width = std::min(page.x - (wide ? 300.0f : 90.0f), 1900.0f);
    panel->Set(Place{{0.5f, 0}, {0.5f, 1}, {0.5f, 0.5f}, {0, -14}, {width, -82}});
    // On a wide page the button stands left of the panel, otherwise on its upper left corner.
    const Vec2 corner = wide ? Vec2(-width / 2 - 100, -110) : Vec2(-width / 2 + 10, -58);
    back->Set(Around({0.5f, 1}, {116, 116}, corner));
    // The centred start button reaches 360 from the middle. A panel 1350 wide leaves 275 here,
    // which keeps this button 6 clear of it.
    training->SetSize({std::min(470.0f, width / 2 - 400), 108});
    for (const Ref<MatchSide>& side : sides) side->Arrange(wide);
    versus->SetPosition({0, wide ? -13 : 0});
}

void LocalMatchWindow::Choose(int mode) {
    // Stored first, since the new sides read it.
    The<LocalMatch>().Choose(mode == 0);
    BuildSides();
}

void LocalMatchWindow::Start() {
    if (!The<LocalMatch>().Start()) Toast::Show(Texts::Get("Start_ERR_UNKNOWN", "Une erreur est survenue. Réessaie."));
}

}  // namespace Vorlane
