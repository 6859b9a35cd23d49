#include "shop/TenCardsWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Time.h"
#include "shop/CardReviewWindow.h"
#include "shop/DrawnCardLook.h"
#include "ui/CollectibleCardView.h"
#include "ui/CurrencyText.h"
#include "ui/GameUi.h"
#include "ui/Sparks.h"
#include "ui/Toast.h"
#include "ui/TreasureLight.h"
#include "ui/TreasureShow.h"

namespace Vorlane {
namespace {

constexpr float Suspense[] = {0.3f, 0.6f, 1.1f, 1.7f};
constexpr int SparkCounts[] = {0, 16, 34, 60};
/// Pages so many times wider than high show beside the button what the cards brought, which lets the cards grow.
constexpr float WideFrom = 1.6f;
constexpr Color ConversionLight{0.3f, 0.7f, 1};

void Scale(const auto& what, float x, float y) {
    what->Object().SetLocalScale({x, y, 1});
}

}  // namespace

// --- what stands there ---

void TenCardsWindow::Build(Rect& page) {
    TreasureLight::AddNight(page, 0.14f);
    row = CardRow::Add(page, Fill(0, page.Size().x >= WideFrom * page.Size().y ? 186 : 290, 0, 168));
    row->Touched.Add(this, &TenCardsWindow::Review);
    row->ScrolledAway.Add(this, [this] { recentre->Object().SetActive(step != Step::Over && step != Step::Waiting); });
    sparks = Ui::Group(page, "Eclats").AddSibling<Sparks>();
    sparks->SetCatchesTouches(false);
    AddHeading(page);
    AddSummary(page);
    playing.Stop();
    if (!cards.empty()) {  // the language has changed
        for (int i = 0; i < CardRow::Count; ++i) ShowFace(i);
        playing = ShowOverview();
        return;
    }
    if (!asking.Valid()) asking = Ask();
    playing = Play();
}

void TenCardsWindow::AddHeading(Rect& page) {
    heading = GameUi::Title(page, "Titre",
                            {.text = ToUpper(Texts::Get("Draw_BatchWaiting", "Préparation de tes dix cartes…")),
                             .size = 66,
                             .place = At(Anchor::Top, {1400, 80}, {0, -22}),
                             .color = GameUi::Gold});
    hint = GameUi::Text(page, "Consigne",
                        {.text = Texts::Get("Draw_BatchHint", "Tes dix cartes se révèlent une à une…"),
                         .size = 38,
                         .place = At(Anchor::Top, {1300, 54}, {0, -106}),
                         .color = GameUi::Muted});
    recentre = GameUi::Button(page, "Recentrer",
                              {.text = Texts::Get("Draw_Recenter", "RECENTRER"),
                               .size = 40,
                               .place = At(Anchor::TopRight, {360, 110}, {-40, -30})});
    recentre->Clicked.Add(this, &TenCardsWindow::Recentre);
    recentre->Object().SetActive(false);
}

void TenCardsWindow::AddSummary(Rect& page) {
    const bool wide = page.Size().x >= WideFrom * page.Size().y;
    const float half = page.Size().x / 2, room = half - 320 - 2 * 40;
    const auto beside = [&](float side) { return At(Anchor::Bottom, {room, 140}, {side * (half + 320) / 2, 26}); };
    summary = GameUi::Text(page, "Résumé",
                           {.size = 42,
                            .smallest = 30,
                            .place = wide ? beside(-1) : At(Anchor::Bottom, {1800, 56}, {0, 232}),
                            .color = GameUi::Gold,
                            .wrap = wide});
    sums = GameUi::Text(page, "Conversions exactes",
                        {.size = 38,
                         .smallest = 28,
                         .place = wide ? beside(1) : At(Anchor::Bottom, {1380, 50}, {0, 182}),
                         .color = GameUi::Muted,
                         .wrap = wide,
                         .tags = true});
    onward = GameUi::Button(
        page, "Continuer",
        {.text = Texts::Get("Draw_RevealAll", "TOUT RÉVÉLER"), .place = At(Anchor::Bottom, {640, 140}, {0, 26})});
    onward->Clicked.Add(this, &TenCardsWindow::Hurry);
    onward->SetInteractable(false);
}

void TenCardsWindow::SetStep(Step to, const std::string& caption) {
    step = to;
    onward->SetInteractable(true);
    GameUi::Caption(*onward).SetText(caption);
}

// --- the film ---

Task<> TenCardsWindow::Ask() {
    auto reply = co_await The<Wallet>().Draw(Wallet::PayOf(About()), CardRow::Count);
    if (reply)
        cards = std::move(*reply);
    else
        trouble = reply.outcome;
}

Routine TenCardsWindow::Play() {
    Effect("card_rise");
    for (float t = 0; !trouble && (cards.empty() || (t < 0.6f && !Still())); t += Time::RealDelta()) {
        for (int i = 0; i < CardRow::Count && !Still(); ++i)
            (*row)[i].card->Object().SetLocalRotation(Euler(0, 0, 0.8f * std::sin(34 * t + float(i))));
        co_await NextFrame();
    }
    if (trouble) {
        Effect("ui_error");
        Toast::Show(Wallet::Explain(*trouble));
        Close();
        co_return;
    }
    Calm();
    turned.assign(cards.size(), false);
    heading->SetText(Texts::Get("Draw_BatchTitle", "TES DIX CARTES"));
    SetStep(Step::Turning, Texts::Get("Draw_RevealAll", "TOUT RÉVÉLER"));
    for (int i = 0; i < CardRow::Count; ++i) {
        co_await row->Follow(i);
        co_await Turn(i);
    }
    co_await Convert();
}

Routine TenCardsWindow::Turn(int index) {
    const CardRow::Tile& tile = (*row)[index];
    const int rarity = int(DrawnCardLook::RarityOf(cards[size_t(index)]));
    const auto picture = DrawnCardLook::Prepare(cards[size_t(index)]);
    hint->SetText(Texts::Get("Draw_SequenceCount", "CARTE {0} / {1}",
                             {std::to_string(index + 1), std::to_string(CardRow::Count)}));
    tile.root->Object().SetSiblingIndex(CardRow::Count - 1);  // its light falls on its neighbours
    int rung = 0;
    float nextTick = 0;
    for (float t = 0; t < Suspense[rarity] && !Still(); t += Time::RealDelta()) {
        if (row->Following()) co_await row->Follow(index);
        const float way = t / Suspense[rarity];
        if (const int next = int(way * float(rarity + 1)); next > std::exchange(rung, next))
            Effect("coin", 0.8f + 0.2f * float(next), 0.5f);
        tile.Shine(CollectibleCardView::Tone(rung).WithAlpha(0.35f + 0.65f * way));
        tile.card->Object().SetLocalRotation(
            Euler(0, 0, (0.4f + 0.6f * way * float(rarity)) * std::sin((24 + 16 * way) * t)));
        Scale(tile.card, 1 + 0.01f * way, 1 + 0.01f * way);
        if (t >= nextTick) Effect("coin", 0.8f + 0.5f * way, 0.18f), nextTick = t + 0.34f - 0.22f * way;
        co_await NextFrame();
    }
    tile.card->Object().SetLocalRotation(NoTurn);
    if (rarity == 3 && !Still()) {
        SoundManager::Here().HushMusic(1.2f);
        co_await RealSeconds(0.3f);
    }
    co_await Swap(index, 0.12f, 0.26f, false);
    if (!Still()) co_await RealSeconds(rarity < 2 ? 0.18f : 0.7f);
}

/// Turns a card around: to its face, or to what it became.
Routine TenCardsWindow::Swap(int index, float closing, float opening, bool toReward) {
    const CardRow::Tile& tile = (*row)[index];
    const int rarity = int(DrawnCardLook::RarityOf(cards[size_t(index)]));
    const Color tone = toReward ? ConversionLight : CollectibleCardView::Tone(rarity);
    co_await Animate(Still() ? 0 : closing, [&tile](float k) {
        Scale(tile.card, 1 - k, 1);
        Scale(tile.rim, 1 - k, 1);
    });
    if (toReward) {
        ShowReward(index);
        Effect("level_up", 1, 0.6f);
    } else {
        ShowFace(index);
        Effect(rarity == 3 ? "card_legendary" : rarity == 2 ? "card_epic" : "card_turn");
        sparks->GetRect().Set(At(Anchor::Centre, {10, 10}, row->MiddleOf(index) + Vec2(0, 61)));
        sparks->Burst(SparkCounts[rarity], tone, 2600);
    }
    co_await Animate(Still() ? 0 : opening, [&tile, tone](float k) {
        const float bounce = 1 + 0.07f * std::sin(Pi * k);
        Scale(tile.card, std::min(1.0f, 1.6f * k) * bounce, bounce);
        Scale(tile.rim, std::min(1.0f, 1.6f * k) * bounce, bounce);
        tile.Shine(tone.WithAlpha(0.8f * (1 - k)));
    });
    Scale(tile.card, 1, 1);
    Scale(tile.rim, 1, 1);
}

/// All ten come into view first: nothing turns unseen.
Routine TenCardsWindow::TurnTheRest() {
    hint->SetText(Texts::Get("Draw_BatchHint", "Tes dix cartes se révèlent une à une…"));
    co_await row->SpreadOut(Still() ? 0 : 0.25f);
    for (int i = 0; i < CardRow::Count; ++i) {
        if (turned[size_t(i)]) continue;
        const CardRow::Tile& tile = (*row)[i];
        co_await Animate(Still() ? 0 : 0.05f, [&tile](float k) { Scale(tile.card, 1 - k, 1); });
        ShowFace(i);
        Effect("card_turn", 1 + 0.04f * float(i), 0.4f);
        co_await Animate(Still() ? 0 : 0.07f, [&tile](float k) { Scale(tile.card, k, 1); });
    }
    co_await Convert();
}

Routine TenCardsWindow::Convert() {
    SetStep(Step::Converting, Texts::Get("Draw_SkipConversion", "PASSER L’ANIMATION"));
    if (std::ranges::any_of(cards, DrawnCardLook::WasConverted)) {
        hint->SetText(Texts::Get("Draw_Converting", "Conversion de tes doublons…"));
        if (!Still()) co_await RealSeconds(0.4f);
    }
    for (int i = 0; i < CardRow::Count; ++i) {
        if (!DrawnCardLook::WasConverted(cards[size_t(i)])) continue;
        co_await row->Follow(i);
        summary->SetText(Texts::Get("Draw_ConvertingPlayer", "{0} → Récompense de doublon",
                                    {DrawnCardLook::NameOf(cards[size_t(i)])}));
        co_await Swap(i, 0.14f, 0.3f, true);
        if (!Still()) co_await RealSeconds(0.35f);
    }
    co_await ShowOverview();
}

Routine TenCardsWindow::ShowOverview() {
    Calm();
    recentre->Object().SetActive(false);
    heading->SetText(Texts::Get("Draw_BatchTitle", "TES DIX CARTES"));
    hint->SetText(Texts::Get("Draw_ReviewAll", "Touche une carte pour l’agrandir."));
    for (int i = 0; i < CardRow::Count; ++i) {
        ShowFace(i);
        ShowResult(i);
        const auto rarity = DrawnCardLook::RarityOf(cards[size_t(i)]);
        if (rarity >= CollectionRarity::Epic) (*row)[i].Shine(CollectibleCardView::Tone(int(rarity)).WithAlpha(0.6f));
    }
    ShowSums();
    SetStep(Step::Over, Texts::Get("Draw_Continue", "CONTINUER"));
    onward->SetInteractable(false);  // whoever skipped the film doesn't mean to skip this
    co_await row->SpreadOut(Still() ? 0 : 0.4f);
    onward->SetInteractable(true);
}

// --- single cards ---

void TenCardsWindow::ShowFace(int index) {
    const Ref<Rect>& card = (*row)[index].card;
    GameUi::Clear(*card);
    DrawnCardLook::AddFace(*card, cards[size_t(index)]);
    turned.resize(cards.size());
    turned[size_t(index)] = true;
    const bool isNew = cards[size_t(index)].card;
    const Ref<Label>& line = (*row)[index].line;
    line->SetText(isNew ? Texts::Get("Draw_BatchNew", "NOUVELLE") : Texts::Get("Draw_Duplicate", "Doublon"));
    line->SetColor(isNew ? GameUi::Gold : GameUi::Muted);
}

void TenCardsWindow::ShowResult(int index) {
    const DrawnCard& card = cards[size_t(index)];
    if (DrawnCardLook::WasConverted(card)) (*row)[index].line->SetText(DrawnCardLook::Gain(card));
}

void TenCardsWindow::ShowReward(int index) {
    const CardRow::Tile& tile = (*row)[index];
    GameUi::Clear(*tile.card);
    Plate& plate = GameUi::Panel(*tile.card, "Récompenses du doublon", Fill(), {.radius = 36, .golden = true});
    GameUi::Fabric(plate);
    GameUi::Title(plate, "Titre",
                  {.text = Texts::Get("Draw_ConvertedBadge", "CONVERTI"),
                   .size = 52,
                   .place = Share(0.1f, 0.78f, 0.9f, 0.93f),
                   .color = GameUi::Gold});
    GameUi::Title(plate, "Quantité exacte",
                  {.text = DrawnCardLook::Gain(cards[size_t(index)]),
                   .size = 84,
                   .smallest = 38,
                   .place = Share(0.08f, 0.3f, 0.92f, 0.75f),
                   .wrap = true,
                   .tags = true});
    GameUi::Text(
        plate, "Joueur",
        {.text = DrawnCardLook::NameOf(cards[size_t(index)]), .size = 46, .place = Share(0.08f, 0.1f, 0.92f, 0.26f)});
    ShowResult(index);
}

/// However the film was cut short, all cards lie straight.
void TenCardsWindow::Calm() {
    for (int i = 0; i < CardRow::Count; ++i) {
        const CardRow::Tile& tile = (*row)[i];
        Scale(tile.card, 1, 1);
        Scale(tile.rim, 1, 1);
        tile.card->Object().SetLocalRotation(NoTurn);
        tile.Shine(Color::Clear);
    }
}

void TenCardsWindow::ShowSums() {
    const auto fresh = std::ranges::count_if(cards, &DrawnCard::card);
    summary->SetText(Texts::Agreed(Texts::Get("Draw_BatchCounts", "{0} nouvelle(s) carte(s) · {1} doublon(s)",
                                              {std::to_string(fresh), std::to_string(int64_t(cards.size()) - fresh)})));
    std::vector<std::string> parts;
    for (const ItemCount& item : DrawnCardLook::ItemsOf(cards)) parts.push_back(DrawnCardLook::Write(item));
    int xp = 0, tokens = 0;
    for (const DrawnCard& card : cards) xp += card.gained_xp, tokens += card.tokens;
    if (xp > 0)
        parts.push_back(Texts::Get("Draw_DirectXpTotal", "+{0} XP sur les joueurs concernés", {GameUi::Group(xp)}));
    if (tokens > 0) parts.push_back(CurrencyText::Write(Currency::Tokens, tokens));
    sums->SetText(parts.empty() ? "" : Texts::Get("Draw_ConversionTotal", "Reçu : {0}", {Join(parts, "   +   ")}));
}

// --- the player ---

void TenCardsWindow::Hurry() {
    recentre->Object().SetActive(false);
    switch (step) {
        case Step::Waiting: return;
        case Step::Turning:
            playing.Stop();
            Calm();
            // Whoever is in a hurry has no patience for a second touch of the same kind.
            step = Step::Converting;
            playing = TurnTheRest();
            return;
        case Step::Converting:
            playing.Stop();
            playing = ShowOverview();
            return;
        case Step::Over: Close();
    }
}

bool TenCardsWindow::Back() {
    if (step == Step::Over) return false;
    Hurry();
    return true;
}

void TenCardsWindow::Recentre() {
    row->Recentre();
    recentre->Object().SetActive(false);
}

void TenCardsWindow::Review(int index) {
    if (step != Step::Over || Closing()) return;
    if (auto* window = dynamic_cast<CardReviewWindow*>(Windows::Open("drawn_card")))
        window->Show(cards[size_t(index)], index + 1);
}

}  // namespace Vorlane
