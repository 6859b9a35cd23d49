#include "home/LocalMatchWindow.h"

#include "base/Texts.h"
#include "cards/Teams.h"
#include "engine/Resources.h"
#include "home/HomeScreen.h"
#include "home/LocalMatch.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "ui/GameUi.h"
#include "ui/SmallCard.h"
#include "ui/Tabs.h"
#include "ui/Toast.h"

namespace Vorlane {
namespace {

constexpr Color Kits[] = {Color::Hex(0x4A9CE8), Color::Hex(0xE8604C)},
                KitFeet[] = {Color::Hex(0x1F55A8), Color::Hex(0xA82A2E)};

}  // namespace

void LocalMatchWindow::Build(Rect& page) {
    Plate& ground = GameUi::Panel(page, "Carte", Fill(), {.radius = 52, .depth = 14});
    panel = ground.GetRect();
    ground.SetCatchesTouches(true);
    GameUi::Fabric(ground);
    GameUi::Ribbon(ground, Texts::Get("Home_Card_Local", "MATCH LOCAL"), 930);

    auto& modes =
        Ui::Tabs(ground, {Texts::Get("Local_Computer", "CONTRE L'IA"), Texts::Get("Local_TwoPlayers", "À DEUX")},
                 At(Anchor::Top, {874, 104}, {0, -64}));
    modes.Choose(The<LocalMatch>().againstComputer ? 0 : 1);
    modes.Chosen.Add(this, &LocalMatchWindow::Choose);
    arena = Ui::Group(ground, "Equipes", Fill(34, 184, 34, 184));
    BuildSides();

    auto& start = GameUi::Button(ground, "Action Jouer",
                                 {.text = Texts::Get("Home_Play", "JOUER"), .size = 78, .tone = Tone::Gold});
    start.Clicked.Add(this, &LocalMatchWindow::Start);
    play = start.Get<Rect>();
    auto& drills = GameUi::Button(ground, "Défis entraînement",
                                  {.text = Texts::Get("Training_Entry", "ENTRAÎNEMENT"), .size = 44});
    drills.Clicked.Add(this, [] { HomeScreen::Go("training"); });
    training = drills.Get<Rect>();
    auto& out = GameUi::Button(page, "Retour", {.icon = MatchUi::Art("Home/back")});
    out.Clicked.Add(this, &Window::Close);
    back = out.Get<Rect>();
    Arrange();
    The<CollectionService>().Changed.Add(this, &LocalMatchWindow::BuildSides);
}

void LocalMatchWindow::BuildSides() {
    GameUi::Clear(*arena);
    for (int slot : {0, 1}) BuildSide(slot);
    Plate& sign = GameUi::Panel(*arena, "VS", At(Anchor::Centre, {128, 128}),
                                {.top = Color::Hex(0x6A3AA8),
                                 .bottom = Color::Hex(0x3B2166),
                                 .radius = 64,
                                 .line = 5,
                                 .depth = 0,
                                 .gloss = 0,
                                 .golden = true});
    GameUi::Title(sign, "Texte",
                  {.text = "VS", .size = 58, .place = Fill(14, 14, 14, 18), .color = Color::Hex(0xFFE08A)});
    versus = sign.GetRect();
    if (panel) Arrange();
}

void LocalMatchWindow::BuildSide(int slot) {
    auto& match = The<LocalMatch>();
    Side& side = sides[slot];
    Plate& plate = GameUi::Panel(*arena, slot == 0 ? "Joueur 1" : "Joueur 2", Fill(),
                                 {.top = Kits[slot],
                                  .bottom = KitFeet[slot],
                                  .edge = (KitFeet[slot] * 0.6f).WithAlpha(1),
                                  .radius = 36,
                                  .depth = 12});
    side.plate = plate.GetRect();
    GameUi::Fabric(plate, 0.06f);
    side.badge = Ui::Group(plate, "Ecusson");
    Plate& ring = GameUi::Panel(*side.badge, "Interieur", Fill(),
                                {.top = Lerp(Kits[slot], Color::White, 0.75f),
                                 .bottom = Lerp(Kits[slot], Color::White, 0.4f),
                                 .radius = 200,
                                 .line = 5,
                                 .depth = 0,
                                 .gloss = 0,
                                 .shadow = 0.25f});
    const ProfileData* profile = The<DataManager>().ProfilActu();
    const EquipeData* club = Teams::Find(slot == 1 ? match.Opponent() : profile ? profile->idEquipe : 0);
    Ui::Box(ring, "Logo equipe",
            {.place = Share(0.15f, 0.15f, 0.85f, 0.85f),
             .sprite = club ? Resources::Load<Sprite>(club->TeamSprite) : nullptr,
             .keepAspect = true});
    side.strip = GameUi::Hollow(plate, "Bandeau", Fill()).GetRect();
    side.strip->Object().MoveFirst();
    side.name = GameUi::Text(*side.strip, "Nom",
                             {.text = match.NameOf(slot), .size = 44, .place = Fill(30, 0, 30, 0), .ellipsis = true});

    side.cards = Ui::Group(plate, "Effectif local " + std::to_string(slot));
    const auto squad = match.Squad(slot);
    const size_t count = std::min<size_t>(squad.size(), 5);
    for (size_t i = 0; i < count; ++i) {
        Place place = Share(float(i) / float(count), 0, float(i + 1) / float(count), 1);
        place.size.x = -18;
        AddSmallCard(*side.cards, *squad[i].card, squad[i].level, place);
    }
}

/// Side by side on a phone, one above the other on a tablet.
void LocalMatchWindow::Arrange() {
    if (!panel || !back) return;
    const Vec2 room = panel->ParentRect()->Size();
    const bool narrow = room.x < 2 * room.y;
    const float width = std::min(room.x - (narrow ? 90.0f : 300.0f), 1900.0f);
    panel->Set(Place{{0.5f, 0}, {0.5f, 1}, {0.5f, 0.5f}, {0, -14}, {width, -82}});
    back->Set(Place{{0.5f, 1},
                    {0.5f, 1},
                    {0.5f, 0.5f},
                    {-width / 2 - (narrow ? -10.0f : 100.0f), narrow ? -58.0f : -110.0f},
                    {116, 116}});
    play->Set(At(Anchor::Bottom, {720, 134}, {0, 32}));
    const float beside = std::min(470.0f, width / 2 - 400);
    training->Set(At(Anchor::BottomRight, {beside, 108}, {-34, 44}));
    for (int slot : {0, 1}) {
        const Side& side = sides[slot];
        const float left = slot == 0 ? 0 : 1;
        const float name = std::min(side.name->PreferredSize().x + 60, 520.0f);
        if (narrow) {
            Place half = Share(0, slot == 0 ? 0.5f : 0, 1, slot == 0 ? 1 : 0.5f);
            half.size.y = -36, half.position.y = slot == 0 ? 18.0f : -18.0f;
            side.plate->Set(half);
            side.cards->Set(slot == 0 ? Share(0.42f, 0.1f, 0.985f, 0.95f) : Share(0.015f, 0.1f, 0.58f, 0.95f));
            side.badge->Set(Around({slot == 0 ? 0.2f : 0.8f, 0.64f}, {160, 160}));
            side.strip->Set(Around({slot == 0 ? 0.2f : 0.8f, 0.2f}, {name, 66}));
            side.name->GetRect().Set(Fill(20, 0, 20, 0));
            continue;
        }
        Place half = Share(slot == 0 ? 0 : 0.5f, 0, slot == 0 ? 0.5f : 1, 1);
        half.size = {-39, -26}, half.position = {slot == 0 ? -19.5f : 19.5f, -13};
        side.plate->Set(half);
        side.cards->Set(Share(0.05f, 0.06f, 0.95f, 0.87f));
        side.badge->Set(Around({left, 1}, {104, 104}, {slot == 0 ? 56.0f : -56.0f, 8}));
        const Vec2 start{left, 1};
        side.strip->Set(Place{start, start, {left, 0.5f}, {slot == 0 ? 56.0f : -56.0f, 8}, {name + 56, 70}});
        side.name->GetRect().Set(slot == 0 ? Fill(76, 0, 24, 0) : Fill(24, 0, 76, 0));
    }
    versus->Set(At(Anchor::Centre, {128, 128}, {0, narrow ? 0.0f : -13.0f}));
}

void LocalMatchWindow::Choose(int mode) {
    The<LocalMatch>().againstComputer = mode == 0;
    BuildSides();
}

void LocalMatchWindow::Start() {
    if (!The<LocalMatch>().Start()) Toast::Show(Texts::Get("Start_ERR_UNKNOWN", "Une erreur est survenue. Réessayez."));
}

}  // namespace Vorlane
