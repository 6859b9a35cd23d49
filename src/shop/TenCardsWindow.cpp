/*
 * Draws ten cards at once and reveals them one after the other. Build starts RequestCards, which
 * leaves its result in `cards` or `error`, and Play, which waits for one of them. Play then turns
 * the cards, converts the duplicates and ends in ShowOverview. `step` tells Skip what a tap means
 * at the moment, and `playing` holds the one running routine, which must be stopped before another
 * takes its place. Cards and tiles share their index throughout; the order by value exists only as
 * a list of indices.
 */
#include "shop/TenCardsWindow.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "shop/CardReviewWindow.h"
#include "shop/DrawnCardLook.h"
#include "ui/CollectibleCardView.h"
#include "ui/CurrencyText.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/PressScale.h"
#include "ui/Sparks.h"
#include "ui/Toast.h"
#include "ui/TreasureLight.h"

namespace Vorlane {
namespace {

// Seconds of suspense before a card turns. This table and the next are indexed by rarity, so a new
// rarity needs an entry in both.
constexpr float Suspense[] = {0.3f, 0.6f, 1.1f, 1.7f};
constexpr int SparkCounts[] = {0, 16, 34, 60};
constexpr Color ConversionLight{0.3f, 0.7f, 1};

void Scale(const auto& what, float x, float y) {
    what->Object().SetLocalScale({x, y, 1});
}

// The two lowest rarities share the plain sound.
const char* SoundOf(int rarity) {
    return rarity == 3 ? "card_legendary" : rarity == 2 ? "card_epic" : "card_turn";
}

}  // namespace

// --- layout ---

void TenCardsWindow::Build(Rect& page) {
    TreasureLight::AddDarkBackground(page, 0.3f);
    light = TreasureLight::Add(page, 1500, {0, 40});
    row = CardRow::Add(page, Fill(0, 200, 0, 168));
    row->Touched.Add(this, &TenCardsWindow::Review);
    row->ScrolledAway.Add(this,
                          [this] { recentreButton->Object().SetActive(step != Step::Over && step != Step::Waiting); });
    sparks = Ui::Group(page, "Eclats").AddSibling<Sparks>();
    AddHeading(page);
    AddSummary(page);
    // The old routine was animating the tiles that have just been replaced.
    playing.Stop();
    if (!cards.empty()) {  // rebuilt after a change of language or size
        for (int i = 0; i < CardRow::Count; ++i) ShowFace(i);
        playing = ShowOverview();
        return;
    }
    // A rebuild while the reply is still pending must not order a second draw.
    if (!request.Valid()) request = RequestCards();
    playing = Play();
}

void TenCardsWindow::AddHeading(Rect& page) {
    heading = GameUi::Title(page, "Titre",
                            {.text = ToUpper(Texts::Get("Draw_BatchWaiting", "Préparation de tes dix cartes…")),
                             .size = 80,
                             .smallest = 44,
                             .place = At(Anchor::Top, {1300, 96}, {0, -8}),
                             .color = GameUi::Gold});
    hint = GameUi::Text(page, "Consigne",
                        {.text = Texts::Get("Draw_BatchHint", "Tes dix cartes se révèlent une à une…"),
                         .size = 38,
                         .place = At(Anchor::Top, {1300, 54}, {0, -106}),
                         .color = GameUi::Muted});
    recentreButton = GameUi::Button(page, "Recentrer",
                                    {.text = Texts::Get("Draw_Recenter", "RECENTRER"),
                                     .size = 40,
                                     .place = At(Anchor::TopRight, {360, 110}, {-40, -30})});
    recentreButton->Clicked.Add(this, &TenCardsWindow::Recentre);
    recentreButton->Object().SetActive(false);
}

void TenCardsWindow::AddSummary(Rect& page) {
    results = Ui::Group(page, "Bilan");
    nextButton = GameUi::Button(page, "Continuer",
                                {.text = Texts::Get("Draw_RevealAll", "TOUT RÉVÉLER"),
                                 .size = 60,
                                 .place = At(Anchor::Bottom, {680, 144}, {0, 30})});
    nextButton->Clicked.Add(this, &TenCardsWindow::Skip);
    // Disabled until SetStep is called, as there is nothing to skip before the cards are here.
    nextButton->SetInteractable(false);
}

// Also enables the button, so a step that needs it disabled has to do that afterwards.
void TenCardsWindow::SetStep(Step to, const std::string& caption) {
    step = to;
    nextButton->SetInteractable(true);
    GameUi::Caption(*nextButton).SetText(caption);
}

// --- animation ---

Task<> TenCardsWindow::RequestCards() {
    // The result isn't shown from here, as Play checks both fields on every frame. Later code
    // reads a card for each tile, so it relies on a reply with CardRow::Count cards.
    auto reply = co_await The<Wallet>().Draw(Wallet::PayOf(Subject()), CardRow::Count);
    if (reply)
        cards = std::move(*reply);
    else
        error = reply.outcome;
}

Routine TenCardsWindow::Play() {
    PlaySound("card_rise");
    // Waits for the reply, but at least 0.6 seconds, so that the cards don't turn at once after a
    // quick one. A reply after 0.2 seconds is held until 0.6; one after 2 seconds is shown on the
    // next frame. An error ends the wait immediately, and reduced motion drops the minimum.
    for (float t = 0; !error && (cards.empty() || (t < 0.6f && !ReducedMotion())); t += Time::RealDelta()) {
        // The index shifts the phase, so that the cards don't shake in step.
        for (int i = 0; i < CardRow::Count && !ReducedMotion(); ++i)
            (*row)[i].card->Object().SetLocalRotation(Euler(0, 0, 0.8f * std::sin(34 * t + float(i))));
        co_await NextFrame();
    }
    if (error) {
        PlaySound("ui_error");
        Toast::Show(Wallet::Explain(*error));
        Close();
        co_return;
    }
    if (ReducedMotion()) {  // without pauses, the cards would flicker
        // One sound stands for all ten: that of the best card.
        PlaySound(SoundOf(int(DrawnCardLook::RarityOf(cards[size_t(BestFirst()[0])]))));
        co_await ShowOverview();
        step = Step::Waiting;  // a tap or Back from before the result must not close it unseen
        co_await RealSeconds(0.8f);
        step = Step::Over;
        co_return;
    }
    // Ends the shaking, which may have stopped at any angle.
    ResetCards();
    heading->SetText(Texts::Get("Draw_BatchTitle", "TES DIX CARTES"));
    SetStep(Step::Turning, Texts::Get("Draw_RevealAll", "TOUT RÉVÉLER"));
    Recentre();  // the player may have scrolled away before
    for (int i = 0; i < CardRow::Count; ++i) {
        co_await row->Follow(i);
        co_await Turn(i);
    }
    co_await ConvertDuplicates();
}

// Builds up suspense, then turns one card. The rarer the card, the longer it takes and the harder
// it shakes.
Routine TenCardsWindow::Turn(int index) {
    const CardRow::Tile& tile = (*row)[index];
    const int rarity = int(DrawnCardLook::RarityOf(cards[size_t(index)]));
    const auto picture = DrawnCardLook::LoadPicture(cards[size_t(index)]);
    hint->SetText(Texts::Get("Draw_SequenceCount", "CARTE {0} / {1}",
                             {std::to_string(index + 1), std::to_string(CardRow::Count)}));
    tile.root->Object().SetSiblingIndex(CardRow::Count - 1);  // drawn last, so that its light covers its neighbours
    int rung = 0;
    float nextTick = 0;
    for (float t = 0; t < Suspense[rarity]; t += Time::RealDelta()) {
        const float way = t / Suspense[rarity];
        // The light climbs from the lowest rarity's colour to the card's own. An epic card has
        // rarity 2 and 1.1 seconds, so it reaches rung 1 after 0.37 and rung 2 after 0.73. `way`
        // stays below 1, so the rung can't pass the rarity. The exchange stores the rung on every
        // frame but lets the sound play only when it rises.
        if (const int next = int(way * float(rarity + 1)); next > std::exchange(rung, next))
            PlaySound("coin", 0.8f + 0.2f * float(next), 0.5f);
        tile.Shine(CollectibleCardView::Tone(rung).WithAlpha(0.35f + 0.65f * way));
        tile.card->Object().SetLocalRotation(
            Euler(0, 0, (0.4f + 0.6f * way * float(rarity)) * std::sin((24 + 16 * way) * t)));
        Scale(tile.card, 1 + 0.01f * way, 1 + 0.01f * way);
        // The ticks come faster: the pause between them shrinks from 0.34 to almost 0.12 seconds.
        if (t >= nextTick) PlaySound("coin", 0.8f + 0.5f * way, 0.18f), nextTick = t + 0.34f - 0.22f * way;
        co_await NextFrame();
    }
    tile.card->Object().SetLocalRotation(NoTurn);
    // A legendary card gets a moment of quiet before it turns.
    if (rarity == 3) {
        SoundManager::Here().HushMusic(1.2f);
        co_await RealSeconds(0.3f);
    }
    co_await Flip(index, 0.12f, 0.26f, false);
    // Rare cards stay in view longer before the row moves on.
    co_await RealSeconds(rarity < 2 ? 0.18f : 0.7f);
}

/// Turns a card, either to its face or to what the duplicate was converted to.
Routine TenCardsWindow::Flip(int index, float closeSeconds, float openSeconds, bool toReward) {
    const CardRow::Tile& tile = (*row)[index];
    const int rarity = int(DrawnCardLook::RarityOf(cards[size_t(index)]));
    const Color tone = toReward ? ConversionLight : CollectibleCardView::Tone(rarity);
    // The turn is a change of width. The content is replaced when the width is 0, so the exchange
    // can't be seen.
    co_await Animate(closeSeconds, [&tile](float k) {
        Scale(tile.card, 1 - k, 1);
        Scale(tile.rim, 1 - k, 1);
    });
    if (toReward) {
        ShowReward(index);
        PlaySound("level_up", 1, 0.6f);
    } else {
        ShowFace(index);
        PlaySound(SoundOf(rarity));
        // MiddleOf is relative to the row, but the sparks belong to the page, so the row's own
        // position is added.
        sparks->GetRect().Set(
            At(Anchor::Centre, {10, 10}, row->MiddleOf(index) + Vec2(0, row->Get<Rect>()->Where().position.y)));
        sparks->Burst(SparkCounts[rarity], tone, 2600);
    }
    co_await Animate(openSeconds, [&tile, tone](float k) {
        // The card grows by up to 7 percent on the way and reaches its full width at 0.625 of the
        // time. Halfway, it is 0.86 wide and 1.07 high.
        const float bounce = 1 + 0.07f * std::sin(Pi * k);
        Scale(tile.card, std::min(1.0f, 1.6f * k) * bounce, bounce);
        Scale(tile.rim, std::min(1.0f, 1.6f * k) * bounce, bounce);
        tile.Shine(tone.WithAlpha(0.8f * (1 - k)));
    });
    Scale(tile.card, 1, 1);
    Scale(tile.rim, 1, 1);
}

/// Shows all ten first, so that the player sees each card turn.
Routine TenCardsWindow::TurnTheRest() {
    hint->SetText(Texts::Get("Draw_BatchHint", "Tes dix cartes se révèlent une à une…"));
    co_await row->SpreadOut(0.25f);
    for (int i = 0; i < CardRow::Count; ++i) {
        // Cards that turned before the player skipped stay as they are.
        if (turned[size_t(i)]) continue;
        const CardRow::Tile& tile = (*row)[i];
        // Closing and opening take 0.12 seconds together, so even all ten need only a little over
        // a second.
        co_await Animate(0.05f, [&tile](float k) { Scale(tile.card, 1 - k, 1); });
        ShowFace(i);
        PlaySound("card_turn", 1 + 0.04f * float(i), 0.4f);
        co_await Animate(0.07f, [&tile](float k) { Scale(tile.card, k, 1); });
    }
    co_await ConvertDuplicates();
}

Routine TenCardsWindow::ConvertDuplicates() {
    // From here on, a tap goes straight to the overview.
    SetStep(Step::Converting, Texts::Get("Draw_SkipConversion", "PASSER L’ANIMATION"));
    if (std::ranges::any_of(cards, DrawnCardLook::WasConverted)) {
        hint->SetText(Texts::Get("Draw_Converting", "Conversion de tes doublons…"));
        co_await RealSeconds(0.4f);
    }
    for (int i = 0; i < CardRow::Count; ++i) {
        // Only converted cards are turned a second time, so without duplicates the overview
        // follows directly.
        if (!DrawnCardLook::WasConverted(cards[size_t(i)])) continue;
        co_await row->Follow(i);
        hint->SetText(Texts::Get("Draw_ConvertingPlayer", "{0} → Récompense de doublon",
                                 {DrawnCardLook::NameOf(cards[size_t(i)])}));
        co_await Flip(i, 0.14f, 0.3f, true);
        co_await RealSeconds(0.35f);
    }
    co_await ShowOverview();
}

// Every way through the animation ends here, including a skip from any point and a rebuild. It
// therefore relies on nothing the earlier steps have done and sets up the cards from scratch.
Routine TenCardsWindow::ShowOverview() {
    ResetCards();
    recentreButton->Object().SetActive(false);
    heading->SetText(Texts::Get("Draw_BatchTitle", "TES DIX CARTES"));
    hint->SetText("");
    // This also puts the faces back on cards that were showing their reward.
    for (int i = 0; i < CardRow::Count; ++i) ShowFace(i);
    // Read before SetStep overwrites it. It is true when a finished window is rebuilt, and the
    // cards then go to their places without moving.
    const bool again = step == Step::Over;
    SetStep(Step::Over, Texts::Get("Draw_Continue", "CONTINUER"));
    nextButton->SetInteractable(false);  // so that a tap meant to skip the animation doesn't close the window
    const auto order = BestFirst();
    co_await row->ArrangeAroundBest(order, Fill(0, 200, 0, 104), ReducedMotion() || again);
    const Color tone = CollectibleCardView::Tone(int(DrawnCardLook::RarityOf(cards[size_t(order[0])])));
    light->Shine(tone, 0.5f, 0.3f);
    if (!ReducedMotion()) light->Specks().Drift(0.5f, Color::Hex(0xFFE08A));
    AddResults();
    nextButton->Get<Plate>()->SetLook(GameUi::Look(Tone::Gold));
    nextButton->Get<PressScale>()->breathes = true;
    nextButton->SetInteractable(true);
}

/// By rarity; among equals, new cards come first.
std::array<int, CardRow::Count> TenCardsWindow::BestFirst() const {
    // Sorts indices, so that `cards` keeps the order of the tiles. Rarity counts before novelty: a
    // legendary duplicate comes before a new epic card. The stable sort leaves equal cards in the
    // order drawn.
    std::array<int, CardRow::Count> order;
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [this](int index) {
        const DrawnCard& card = cards[size_t(index)];
        return std::pair(DrawnCardLook::RarityOf(card), card.card);
    });
    return order;
}

// --- single cards ---

void TenCardsWindow::ShowFace(int index) {
    const Ref<Rect>& card = (*row)[index].card;
    // Cleared first, as a card's face may be built several times.
    GameUi::Clear(*card);
    DrawnCardLook::AddFace(*card, cards[size_t(index)], true);
    turned[size_t(index)] = true;
}

void TenCardsWindow::ShowReward(int index) {
    const CardRow::Tile& tile = (*row)[index];
    GameUi::Clear(*tile.card);
    Plate& plate = GameUi::Panel(*tile.card, "Récompenses du doublon", Fill(), {.radius = 36, .golden = true});
    GameUi::Fabric(plate);
    GameUi::Title(plate, "Titre",
                  {.text = Texts::Get("Draw_ConvertedBadge", "CONVERTI"),
                   .size = 52,
                   .place = Share(0.15f, 0.78f, 0.85f, 0.93f),
                   .color = GameUi::Gold});
    GameUi::Title(plate, "Quantité exacte",
                  {.text = DrawnCardLook::GainText(cards[size_t(index)]),
                   .size = 84,
                   .smallest = 38,
                   .place = Share(0.08f, 0.3f, 0.92f, 0.75f),
                   .wrap = true,
                   .tags = true});
    GameUi::Text(
        plate, "Joueur",
        {.text = DrawnCardLook::NameOf(cards[size_t(index)]), .size = 46, .place = Share(0.08f, 0.1f, 0.92f, 0.26f)});
}

/// Resets all cards, as an animation may have been interrupted.
void TenCardsWindow::ResetCards() {
    for (int i = 0; i < CardRow::Count; ++i) {
        const CardRow::Tile& tile = (*row)[i];
        Scale(tile.card, 1, 1);
        Scale(tile.rim, 1, 1);
        tile.card->Object().SetLocalRotation(NoTurn);
        tile.Shine(Color::Clear);
    }
}

/// What the draw gave in total, beside the button or, on a tall screen, beside the large cards.
void TenCardsWindow::AddResults() {
    // The overview can be shown again, and its results must not pile up.
    GameUi::Clear(*results);
    const auto fresh = std::ranges::count_if(cards, &DrawnCard::card);
    if (fresh > 0)
        AddResult(-1, GameUi::Art("Home/tab_cartes"), GameUi::Gold,
                  Texts::ChoosePlural(Texts::Get("Draw_NewCards", "{0} nouvelle(s) carte(s)", {int(fresh)})));
    // Every card that isn't new counts as a duplicate.
    const int doubles = int(cards.size()) - int(fresh);
    if (doubles < 1) return;
    std::vector<ItemCount> items;
    int xp = 0, tokens = 0;
    for (const DrawnCard& card : cards) {
        for (const ItemCount& item : card.items)
            if (item.qty > 0) AddTo(items, item);
        xp += card.gained_xp, tokens += card.tokens;
    }
    std::vector<std::string> gains;
    for (const ItemCount& item : items) gains.push_back(DrawnCardLook::ItemText(item));
    if (xp > 0) gains.push_back("+" + GameUi::GroupDigits(xp) + " XP");
    if (tokens > 0) gains.push_back("+" + CurrencyText::Write(Currency::Jetons, tokens));
    AddResult(1, Resources::Load<Sprite>("Collection/xp_small"), Color::Hex(0xBFF5E8),
              Texts::ChoosePlural(Texts::Get("Draw_Doubles", "{0} doublon(s) : {1}", {doubles, Join(gains, "  ")})));
}

// `side` is -1 for the left and 1 for the right.
void TenCardsWindow::AddResult(float side, std::shared_ptr<Sprite> picture, Color ink, const std::string& text) {
    const Vec2 room = results->Size();
    if (room.x >= 1.5f * room.y) {
        // 340 is half the width of the button in the middle. In a room 1920 wide, 620 units are
        // free on each side, so the pill is 580 wide and centred 650 from the middle, with 20
        // units on both sides of it.
        const float free = room.x / 2 - 340, wide = std::min(612.0f, free - 40);
        Plate& pill =
            GameUi::Hollow(*results, "Resultat", At(Anchor::Bottom, {wide, 84}, {side * (340 + free / 2), 60}));
        Ui::Box(pill, "Image", {.place = At(Anchor::Left, {64, 64}, {20, 0}), .sprite = picture, .keepAspect = true});
        GameUi::Text(
            pill, "Texte",
            {.text = text, .size = 42, .smallest = 28, .place = Fill(92, 6, 26, 6), .color = ink, .tags = true});
        return;
    }
    // A text without a space is shown whole as the number, and the line below it stays empty.
    const size_t number = text.find(' ');  // the text begins with a number, which is shown large
    // The large cards keep 900 units in the middle. In a room 1500 wide, each column is 300 wide
    // and ends 15 before the border.
    const float wide = (room.x - 900) / 2;
    Rect& column =
        Ui::Group(*results, "Resultat", At(Anchor::Top, {wide, 430}, {side * (room.x - wide - 30) / 2, -290}));
    Ui::Box(column, "Image", {.place = At(Anchor::Top, {180, 180}), .sprite = picture, .keepAspect = true});
    GameUi::Title(
        column, "Nombre",
        {.text = text.substr(0, number), .size = 170, .place = At(Anchor::Top, {wide, 180}, {0, -184}), .color = ink});
    GameUi::Text(column, "Texte",
                 {.text = number == text.npos ? "" : text.substr(number + 1),
                  .size = 40,
                  .smallest = 28,
                  .place = At(Anchor::Top, {wide, 60}, {0, -370}),
                  .tags = true});
}

// --- input ---

void TenCardsWindow::Skip() {
    recentreButton->Object().SetActive(false);
    switch (step) {
        case Step::Waiting: return;
        case Step::Turning:
            playing.Stop();
            // The stopped routine may have left a card half turned, tilted or lit.
            ResetCards();
            // Already the next step, so that a second tap skips to the overview.
            step = Step::Converting;
            playing = TurnTheRest();
            return;
        case Step::Converting:
            playing.Stop();
            playing = ShowOverview();
            return;
        case Step::Over:
            if (!playing.Running()) Close();  // not before the result is shown
    }
}

// Back works even while the button is disabled, so Skip has to check the step and the running
// routine itself.
bool TenCardsWindow::Back() {
    Skip();
    return true;
}

void TenCardsWindow::Recentre() {
    row->Recentre();
    recentreButton->Object().SetActive(false);
}

// Touches count only once the overview has begun, so a card can't be opened before it is revealed.
void TenCardsWindow::Review(int index) {
    if (step != Step::Over || Closing()) return;
    // The cast gives null if no window of this class was opened, and the touch then does nothing
    // more. The number passed along starts at 1.
    if (auto* window = dynamic_cast<CardReviewWindow*>(Windows::Open("drawn_card")))
        window->Show(cards[size_t(index)], index + 1);
}

}  // namespace Vorlane
