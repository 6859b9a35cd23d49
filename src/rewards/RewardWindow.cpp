#include "rewards/RewardWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Texts.h"
#include "player/GameContentText.h"
#include "player/RewardService.h"
#include "ui/GameUi.h"
#include "ui/PressScale.h"
#include "ui/Sparks.h"
#include "ui/TreasureLight.h"
#include "ui/TreasureShow.h"

namespace Vorlane {
namespace {

constexpr Vec2 TileSize{300, 330};
constexpr float Gap = 36;

}  // namespace

void RewardWindow::ShowReceived(const Reward& reward) {
    if (Windows::Find("rewards"))
        Windows::Offer("rewards", ToJson(reward));
    else
        Windows::Open("rewards", ToJson(reward));
}

// --- what stands there ---

void RewardWindow::Build(Rect& page) {
    TreasureLight::AddNight(page);
    Image& ground = Ui::Box(page, "Passer", {.place = Fill(-300), .color = Color::Clear, .catchesTouches = true});
    auto& skip = ground.AddSibling<Button>();
    skip.transition = Selectable::Transition::None;
    skip.Clicked.Add(this, &RewardWindow::SkipReveal);
    light = TreasureLight::Add(page, 1700, {0, 10});
    light->Shine(Color::Hex(0xFFC861), 0.5f, 0);
    GameUi::Ribbon(Ui::Group(page, "Tete", At(Anchor::Top, {900, 10}, {0, -84})),
                   Texts::Get("Reward_Title", "RÉCOMPENSES"), 860);
    heading = GameUi::Text(page, "Raison", {.size = 44, .place = At(Anchor::Top, {1500, 60}, {0, -166})});
    room = Ui::Group(page, "Recompenses", Fill(90, 270, 90, 250));
    message = GameUi::Text(page, "Message", {.size = 38, .place = At(Anchor::Bottom, {1600, 50}, {0, 206})});
    AddButton(page);

    presenting.Stop();
    tiles.clear();
    if (revealed)  // the language has changed
        Finish();
    else if (!beginning.Valid())
        beginning = Begin();
    else
        SkipReveal();
}

void RewardWindow::AddButton(Rect& page) {
    button = GameUi::Button(
        page, "Recuperer",
        {.text = received ? Texts::Get("Draw_Continue", "CONTINUER") : Texts::Get("Reward_Claim", "RÉCUPÉRER"),
         .size = 70,
         .tone = Tone::Gold,
         .place = At(Anchor::Bottom, {680, 150}, {0, 42}),
         .sound = false});
    button->Clicked.Add(this, &RewardWindow::Press);
    button->Object().SetActive(false);
}

void RewardWindow::ShowTiles(const Reward& reward) {
    GameUi::Clear(*room);
    tiles.clear();
    const auto parts = RewardPart::Of(reward);
    const int count = int(parts.size());
    const Fit fit = FitTiles(count, room->Size());
    const int rows = (count + fit.columns - 1) / fit.columns;
    for (int i = 0; i < count; ++i) {
        const int row = i / fit.columns, inRow = std::min(fit.columns, count - row * fit.columns);
        const Vec2 cell{float(i % fit.columns) - float(inRow - 1) / 2, float(rows - 1) / 2 - float(row)};
        AddTile(parts[size_t(i)], At(Anchor::Centre, TileSize * fit.scale, cell * (TileSize + Gap) * fit.scale));
    }
}

void RewardWindow::AddTile(const RewardPart& part, Place place) {
    const float scale = place.size.x / TileSize.x;
    Plate& tile = GameUi::Panel(*room, "Gain", place, {.radius = 44 * scale, .golden = true});
    const auto at = [scale](float top, Vec2 size) { return At(Anchor::Top, size * scale, {0, -top * scale}); };
    const bool named = !part.name.empty();
    Ui::Box(tile, "Halo", {.place = at(0, {250, 230}), .color = part.ink.WithAlpha(0.4f), .sprite = Ui::SoftGlow()});
    if (part.icon || part.item)
        part.AddPicture(tile, at(named ? 24 : 34, {156, 156}));
    else
        GameUi::Title(tile, "Symbole",
                      {.text = "XP", .size = 84 * scale, .place = at(56, {200, 100}), .color = part.ink});
    Label& number = GameUi::Title(tile, "Nombre",
                                  {.text = GameUi::Group(part.amount),
                                   .size = 80 * scale,
                                   .place = at(named ? 174 : 200, {270, 84}),
                                   .color = part.ink});
    if (named)
        GameUi::Text(tile, "Nom",
                     {.text = part.name,
                      .size = 36 * scale,
                      .smallest = 24 * scale,
                      .place = at(254, {262, 44}),
                      .ellipsis = true});
    tiles.push_back({tile.GetRect(), number, part.amount});
}

RewardWindow::Fit RewardWindow::FitTiles(int count, Vec2 space) {
    Fit best{1, 0};
    int bestRows = count;
    for (int columns = 1; columns <= count; ++columns) {
        const int rows = (count + columns - 1) / columns;
        const Vec2 cells(columns, rows), free = (space - (cells - 1.0f) * Gap) / (cells * TileSize);
        const float scale = std::min(free.x, free.y);
        const bool fewerRows = std::abs(scale - best.scale) <= 0.001f && rows < bestRows;
        if (scale <= best.scale + 0.001f && !fewerRows) continue;
        best = {columns, scale};
        bestRows = rows;
    }
    best.scale = std::clamp(best.scale, 0.35f, 1.5f);
    return best;
}

std::string RewardWindow::StepTitle(size_t index) const {
    std::string title = GameContentText::Known(rewards[index].title);
    if (title.empty()) title = Texts::Get("Reward_Untitled", "Récompense");
    if (rewards.size() == 1) return title;
    return Texts::Get("Reward_Step", "{0}  —  {1} / {2}", {title, int(index + 1), int(rewards.size())});
}

// --- the film ---

Task<> RewardWindow::Begin() {
    if (const auto shown = FromJson<Reward>(About()); shown && !About().empty()) {
        received = true;
        rewards = {*shown};
        GameUi::Caption(*button).SetText(Texts::Get("Draw_Continue", "CONTINUER"));
        message->SetText(GameContentText::Known(shown->reason));
    } else {
        auto& service = The<RewardService>();
        if (!service.Loaded()) co_await service.Refresh();
        rewards = service.OtherPending();
    }
    if (rewards.empty())
        Close();
    else
        presenting = Present();
}

Routine RewardWindow::Present() {
    Effect("victory");
    if (Still()) {
        SkipReveal();
        co_return;
    }
    co_await RealSeconds(0.3f);
    for (size_t i = 0; i < rewards.size(); ++i) {
        if (i > 0) co_await Clear();
        heading->SetText(StepTitle(i));
        ShowTiles(rewards[i]);
        for (const Tile& tile : tiles) tile.root->Object().SetLocalScale(Vec3(0));
        for (size_t tile = 0; tile < tiles.size(); ++tile) co_await Reveal(tile);
        if (i + 1 < rewards.size()) co_await RealSeconds(0.9f);
    }
    Finish();
}

Routine RewardWindow::Reveal(size_t index) {
    Effect("coin", 1 + 0.06f * float(index));
    light->Specks().Burst(18, Color::Hex(0xFFE08A));
    co_await Animate(0.42f, [tile = tiles[index]](float k) {
        const float scale = Overshoot(k, 1.9f);
        tile.root->Object().SetLocalScale({scale, scale, 1});
        tile.number->SetText(GameUi::Group(std::lrint(k * float(tile.amount))));
    });
    co_await RealSeconds(0.12f);
}

Routine RewardWindow::Clear() {
    co_await Animate(0.18f, [this](float k) {
        for (const Tile& tile : tiles) tile.root->Object().SetLocalScale({1 - k, 1 - k, 1});
    });
}

void RewardWindow::SkipReveal() {
    if (revealed || rewards.empty() || Closing()) return;
    presenting.Stop();
    Finish();
}

/// All that there is, and the button.
void RewardWindow::Finish() {
    const bool first = !std::exchange(revealed, true);
    if (rewards.size() > 1) heading->SetText(Texts::Get("Reward_AllGains", "TOUS TES GAINS"));
    if (rewards.size() == 1) heading->SetText(StepTitle(0));
    if (received) message->SetText(GameContentText::Known(rewards[0].reason));
    ShowTiles(RewardService::SummarizeForDisplay(rewards));
    button->Object().SetActive(true);
    if (!first) return;
    Effect("ui_confirm");
    if (!Still()) light->Specks().Drift(0.5f, Color::Hex(0xFFE08A));
    button->AddSibling<CanvasGroup>();
    button->AddSibling<PopIn>();
}

// --- its end ---

bool RewardWindow::Back() {
    if (claiming) return true;
    if (revealed || rewards.empty()) return false;
    SkipReveal();
    return true;
}

void RewardWindow::Press() {
    if (claiming || Closing()) return;
    if (received)
        Close();
    else
        Claim();
}

Task<> RewardWindow::Claim() {
    claiming = true;
    button->SetInteractable(false);
    GameUi::Caption(*button).SetText(Texts::Get("Reward_ClaimingReadable", "RÉCUPÉRATION…"));
    message->SetText("");
    const auto claimed = co_await The<RewardService>().ClaimShown(rewards);
    claiming = false;
    if (claimed || claimed.outcome.end == Outcome::Stale) {
        Effect("coins");
        Close();
        if (!The<RewardService>().OtherPending().empty()) Windows::Offer("rewards");  // it came meanwhile
        co_return;
    }
    Effect("ui_error");
    button->SetInteractable(true);
    GameUi::Caption(*button).SetText(Texts::Get("Reward_Claim", "RÉCUPÉRER"));
    message->SetColor(GameUi::WarningInk);
    message->SetText(Texts::Get("Reward_Failed", "Impossible de récupérer. Vérifie ta connexion."));
}

}  // namespace Vorlane
