/*
 * Builds and animates the panel that presents one kingdom. Add creates it at the right of the
 * page, fills it from the region's data and starts the slide-in. The head, the stage rows and the
 * notices below are placed by fixed distances from the top, so a change to one height moves or
 * overlaps the others. The close button only raises Closed; whoever listens must run Close() to
 * fade the panel out and destroy it.
 */
#include "world_map/AventureCampaignUI.h"

#include "base/Easing.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "cards/Kingdoms.h"
#include "player/AdventureService.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/Padlock.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {
namespace {

// A step of 136 for rows of 124 leaves gaps of 12.
constexpr float HeadHeight = 300, RowHeight = 124, RowStep = 136;

}  // namespace

AventureCampaignUI& AventureCampaignUI::Add(Component& page, const WorldMap::Region& region) {
    Rect& place = Ui::Group(page, "Royaume", At(Anchor::Right, Size, {-Margin, 0}));
    auto& panel = place.AddSibling<AventureCampaignUI>();
    // Must be set before Appear starts, which fades the panel through this group.
    panel.group = place.AddSibling<CanvasGroup>();
    panel.Build(region);
    panel.appearing = panel.Appear();
    return panel;
}

void AventureCampaignUI::Build(const WorldMap::Region& region) {
    Plate& body = GameUi::Panel(*this, "Page", Fill(), {.radius = 42});
    body.SetCatchesTouches(true);
    AddHead(region);
    for (int kind = 1; kind <= AdventureService::Stages; ++kind) AddStage(region, kind);
    // This offset counts on three rows: the third ends at 300 + 22 + 2 * 136 + 124 = 718, and the
    // plate begins at 300 + 26 + 3 * 136 = 734. If AdventureService::Stages changes, this and the
    // text below must move too.
    Plate& soon = GameUi::Panel(*this, "Action", FromTop(HeadHeight + 26 + 3 * RowStep, 112, 32),
                                {.top = Color::Hex(0x5C7883), .bottom = Color::Hex(0x435A64)});
    GameUi::Title(soon, "Texte",
                  {.text = Texts::Get("Home_Soon_Badge", "BIENTÔT"),
                   .size = 60,
                   .place = Fill(20, 14, 20, 4),
                   .color = Color::Hex(0xB9C8CE)});
    // Runs from 856 to 968, which just fits the panel's height of 1000.
    GameUi::Text(*this, "Etat",
                 {.text = AdventureService::ComingSoon(),
                  .size = 36,
                  .place = FromTop(HeadHeight + 30 + 3 * RowStep + 118, 112, 50),
                  .color = GameUi::Muted,
                  .wrap = true});
    GameUi::CloseButton(*this, At(Anchor::TopRight, {112, 112}, {30, 18})).Clicked.Add(this, [this] { Closed(); });
}

void AventureCampaignUI::AddHead(const WorldMap::Region& region) {
    Rect& head = GameUi::Head(*this, HeadHeight - 6, Color::Hex(region.top), Color::Hex(region.bottom));
    const std::string file = Kingdoms::FileId(region.kingdom);
    Ui::Box(head, "Monument",
            {.place = At(Anchor::Left, {290, 290}, {18, 0}),
             .sprite = MatchUi::Art("Adventure/" + file),
             .keepAspect = true});
    // Starts at 318, right of the monument, which ends at 18 + 290 = 308. The 90 on the other side
    // leaves room for the close button.
    GameUi::Title(head, "Nom",
                  {.text = ToUpper(Kingdoms::Name(region.kingdom)),
                   .size = 74,
                   .place = Fill(318, 158, 90, 22),
                   .color = GameUi::Gold,
                   .align = Align::Left});
    GameUi::Text(head, "Devise",
                 {.text = Kingdoms::Tagline(region.kingdom),
                  .size = 38,
                  .place = Fill(322, 20, 24, 130),
                  .align = Align::Left,
                  .vertical = VerticalAlign::Top,
                  .wrap = true});
}

// Stages count from 1, so the rows start at 322, 458 and 594. The last stage is the champion's:
// its title moves up to make room for the opponent's name, and the kingdom's emblem joins the
// padlock.
void AventureCampaignUI::AddStage(const WorldMap::Region& region, int kind) {
    const bool champion = kind == AdventureService::Stages;
    Plate& row =
        GameUi::Panel(*this, "Etape " + std::to_string(kind),
                      FromTop(HeadHeight + 22 + RowStep * float(kind - 1), RowHeight, 32), GameUi::Look(Tone::Dark));
    // A radius of 39, half of 78, makes the plate a circle.
    Plate& disc = GameUi::Panel(row, "Rond", At(Anchor::Left, {78, 78}, {20, 4}),
                                {.top = Color::Hex(0x6D8A96),
                                 .bottom = Color::Hex(0x47606A),
                                 .radius = 39,
                                 .line = 5,
                                 .depth = 0,
                                 .gloss = 0,
                                 .shadow = 0});
    GameUi::Title(disc, "Numero", {.text = std::to_string(kind), .size = 46, .place = Fill(6, 8, 6, 6)});
    // The emblem reaches 82 + 68 = 150 in from the right edge, so the champion's texts stop at
    // 170. Other rows only have to avoid the padlock.
    const float right = champion ? 170 : 90;
    GameUi::Text(row, "Titre",
                 {.text = AdventureService::StageName(kind),
                  .size = 40,
                  .place = champion ? Fill(124, 56, right, 12) : Fill(124, 12, right, 6),
                  .align = Align::Left});
    if (champion) {
        GameUi::Text(row, "Adversaire",
                     {.text = AdventureService::OpponentOf({.kingdom = int(region.kingdom)}),
                      .size = 34,
                      .smallest = 28,
                      .place = Fill(124, 14, right, 66),
                      .color = GameUi::Gold,
                      .align = Align::Left});
        Ui::Box(row, "Embleme",
                {.place = At(Anchor::Right, {68, 68}, {-82, 4}), .sprite = PlayerCardLook::EmblemOf(region.kingdom)});
    }
    Rect& lock = Padlock::Add(row, Place{{1, 0.5f}, {1, 0.5f}, Vec2(0.5f), {-46, 4}, Padlock::Size});
    // Scales the finished padlock as a whole, so its parts keep their proportions.
    lock.Object().SetLocalScale({0.4f, 0.4f, 1});
}

Routine AventureCampaignUI::Appear() {
    // Must match the position given in Add, since the slide ends here. With reduced motion the
    // panel stays there and only fades in.
    const Vec2 home{-Margin, 0};
    const float way = ReducedMotion() ? 0 : 60;
    co_await Animate(0.2f, [&](float k) {
        group->SetAlpha(k);
        Get<Rect>()->SetPosition(home + Vec2(way * (1 - EaseOut(k)), 0));
    });
}

Routine AventureCampaignUI::Close() {
    // Both animations set the group's opacity, so the first has to stop before the second reads
    // its starting value. A panel closed early then fades from where it was.
    appearing.Stop();
    group->SetBlocksTouches(false);
    const float from = group->Alpha();
    co_await Animate(0.12f, [&](float k) { group->SetAlpha(from * (1 - k)); });
    Object().Destroy();
}

}  // namespace Vorlane
