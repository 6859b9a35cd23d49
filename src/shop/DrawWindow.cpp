/*
 * Offers three ways to pay for one or ten cards and opens another window for the draw itself.
 * Changes of the wallet, the videos or the open windows lead to Refresh(), which gets slots from
 * DrawSlot::All() and refills those that differ from shownSlots. A tap goes to Press(), which asks
 * the wallet again instead of relying on the slot as drawn, then opens the draw, starts Watch() or
 * explains the refusal. An unanswered draw overrides `count` and blocks the tabs.
 */
#include "shop/DrawWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Texts.h"
#include "engine/Time.h"
#include "engine/ui/QuickTaps.h"
#include "shop/DrawnCardLook.h"
#include "shop/Money.h"
#include "ui/Busy.h"
#include "ui/CollectibleCardView.h"
#include "ui/GameUi.h"
#include "ui/InfoButton.h"
#include "ui/Landmarks.h"
#include "ui/MotionAndSound.h"
#include "ui/RarityLook.h"
#include "ui/Sparks.h"
#include "ui/Toast.h"
#include "ui/TreasureLight.h"

namespace Vorlane {
namespace {

constexpr float TabsHeight = 116, Gap = 30, MostWidth = 1590;

// Needs slot.video to be set. The limit to one card comes first, since a credit or the daily count
// doesn't help a draw of ten.
std::string VideoNote(const DrawSlot& slot) {
    if (slot.count > 1) return Texts::Get("Draw_AdSingleOnly", "Publicité : tirage ×1 uniquement");
    if (slot.video->credits > 0) return Texts::Get("Draw_AdCreditReady", "Ton tirage est disponible");
    return Texts::Get("Draw_AdDaily", "{0}/{1} aujourd’hui", {slot.video->watchedToday, slot.video->mostToday});
}

std::string Note(const DrawSlot& slot) {
    if (slot.video) return VideoNote(slot);
    // A shortage takes precedence over the hint on how to earn the currency.
    if (slot.Missing() > 0)
        return Texts::Get("Draw_Missing", "Il t'en manque {0}", {GameUi::GroupDigits(slot.Missing())});
    switch (slot.pay) {
        case Pay::Billets: return Texts::Get("Draw_TicketsHint", "Par les victoires en classé");
        case Pay::Jetons: return Texts::Get("Shop_TokensHint", "Par les doubles au niveau 100");
        default:
            return Texts::Get("Shop_PiecesToday", "Gagnées aujourd'hui : {0} / {1}",
                              {slot.known ? std::to_string(slot.piecesToday) : "…", slot.piecesPerDay});
    }
}

std::string Balance(const DrawSlot& slot) {
    if (slot.video) return Texts::Get("Draw_AdReward", "1 PUB = 1 CARTE");
    // Until the wallet has loaded, the balance is unknown and an ellipsis is shown, not a
    // misleading 0.
    return Texts::Get("Shop_Balance", "Tu as {0}", {slot.known ? GameUi::GroupDigits(slot.balance) : "…"});
}

std::string VideoCaption(const CardVideos::Offer& video) {
    // Tested first: once the day's videos are used up, it doesn't matter whether another is ready.
    if (video.UsedUp()) return Texts::Get("Daily_Tomorrow", "À DEMAIN");
    if (video.ready) return Texts::Get("Draw_AdWatch", "REGARDER");
    return video.loading ? Texts::Get("Ads_Loading", "CHARGEMENT…") : Texts::Get("Ads_Unavailable", "INDISPONIBLE");
}

std::string Caption(const DrawSlot& slot) {
    // The order matters: resuming wins over everything, and a video slot with ten cards chosen
    // shows ×1, because a video can't be watched for ten.
    if (slot.resumes) return Texts::Get("Draw_Resume", "REPRENDRE");
    if (slot.video && slot.count > 1) return "×1";
    if (slot.video && !slot.payable) return VideoCaption(*slot.video);
    return Texts::Get("Draw_Button", "TIRER") + " ×" + std::to_string(slot.count);
}

}  // namespace

void DrawWindow::Build(Rect& page) {
    const Vec2 room = page.Size();
    tall = room.x < 2 * room.y;
    // Must precede AddCountTabs(), which chooses its first tab by `count`.
    if (const auto pending = The<Wallet>().Pending()) count = pending->count;

    const float wide = std::min(MostWidth, tall ? room.x : room.x * 0.7f);
    // On a wide page of 2400 × 1000, the payment side is min(1590, 1680) = 1590 wide and the
    // margin (2400 - 1860) × 0.12 = 65, which leaves 745 for the showcase. Up to a width of 1860
    // there is no margin.
    const float high = tall ? 350 + Gap + TabsHeight : room.y, margin = std::max(0.0f, room.x - 1860) * 0.12f;
    // Added first, so that its rays are drawn behind everything else.
    AddShowcase(Ui::Group(
        page, "Vitrine",
        tall ? At(Anchor::Top, {room.x, room.y - high - Gap}) : At(Anchor::Left, {room.x - wide - margin, room.y})));
    Rect& right = Ui::Group(page, "Paiement",
                            tall ? At(Anchor::Bottom, {wide, high}) : At(Anchor::Right, {wide, high}, {-margin, 0}));
    AddCountTabs(right, FromTop(0, TabsHeight));
    slots = Ui::Group(right, "Moyens", Fill(0, 0, 0, TabsHeight + Gap));
    for (int i = 0; i < 3; ++i) {
        Place place = Share(float(i) / 3, 0, float(i + 1) / 3, 1);
        // Each third loses 20 and the outer two move outwards by 10. At a width of 1590 that gives
        // three slots of 510 with gaps of 30 and no space at the edges.
        place.size.x = -Gap * 2 / 3;
        place.position.x = Gap * float(i - 1) / 3;
        Ui::Group(*slots, "Moyen " + std::to_string(i + 1), place);
    }
    // The new page has empty slots, so Refresh() must fill them even if nothing has changed since
    // the last build.
    shownSlots.clear();
    Refresh();
    // A rebuild makes a new label, so the text of the last draw has to be written again.
    if (lastDrawn) ShowLast(*lastDrawn);
}

void DrawWindow::OnStarted() {
    The<Wallet>().Changed.Add(this, &DrawWindow::Refresh);
    The<CardVideos>().Changed.Add(this, &DrawWindow::Refresh);
    Windows::Changed().Add(this, &DrawWindow::Refresh);  // an unanswered draw doesn't change the wallet
    The<Wallet>().EnsureLoaded();
    const auto& videos = The<CardVideos>();  // a video may have been credited after this window was closed
    if (videos.Offered() && videos.readCredits) videos.readCredits();
}

void DrawWindow::AddShowcase(Rect& place) {
    const Vec2 room = place.Size();
    // The lower 110 units are kept for the two lines of text, and card and light move up by half
    // of that. A place 1000 high gets the full 560, one 600 high gets 460.
    const float words = 110, high = std::min(560.0f, room.y - words - 30);
    const Vec2 card{high * 2 / 3, high};
    auto& light = TreasureLight::Add(place, high * 1.5f, {0, words / 2});
    light.Shine(Color::Hex(0xFFDD8C), 0.4f, 0.3f);
    light.Specks().Drift(0.35f, Color::Hex(0xFFF3C4));
    cardBack = Ui::Group(light.Middle(), "Dos de carte", At(Anchor::Centre, card));
    CollectibleCardView::CreateBack(*cardBack);
    // Puts the button's centre 60 above the card's lower edge, to the right of the card and
    // further out on a tall page.
    const Vec2 corner{card.x / 2 + (tall ? 90 : 22), words / 2 - high / 2 + 60};
    Button& odds = InfoButton(place, At(Anchor::Centre, {104, 104}, corner));
    Landmarks::Set("draw odds", {odds.Get<Rect>()});
    odds.Clicked.Add(this, [this] { Windows::Open("draw_odds", std::to_string(count)); });
    GameUi::Title(place, "Accroche",
                  {.text = Texts::Get("Draw_Tagline", "UNE CARTE DE JOUEUR AU HASARD"),
                   .size = 42,
                   .place = At(Anchor::Bottom, {std::min(room.x - 40, 720.0f), 52}, {0, 54}),
                   .color = GameUi::Gold});
    // Tags are on because ShowLast() colours the card's name with one.
    lastLabel =
        GameUi::Text(place, "Dernier tirage",
                     {.size = 38, .place = At(Anchor::Bottom, {std::min(room.x, 720.0f), 48}, {0, 2}), .tags = true});
}

void DrawWindow::AddCountTabs(Rect& parent, Place place) {
    countTabs = Ui::Tabs(parent, {"×1", "×10"}, place);
    // Lets Refresh() block both tabs at once while a draw is unanswered.
    countTabs->AddSibling<CanvasGroup>();
    // Chosen before the handler is added, so that this first choice can't reach it.
    countTabs->Choose(count == 1 ? 0 : 1);
    countTabs->Chosen.Add(this, [this](int tab) {
        count = tab == 0 ? 1 : Wallet::BatchSize;
        Refresh();
    });
}

/// Rebuilds only the slots that changed: a finger may rest on a button when the wallet is updated.
void DrawWindow::Refresh() {
    // An event may arrive before Build() has made the slots or while the window is closing.
    if (!slots || Closing()) return;
    // While a draw is being revealed, its button mustn't offer to resume it. Called again once that window closes.
    const Window* top = Windows::Top();
    if (top && top->GetForm() == Form::Screen) return;
    const auto pending = The<Wallet>().Pending();
    if (pending && pending->count != count) {
        // Set before Choose(), so that a handler called from there already finds the right number.
        count = pending->count;
        countTabs->Choose(count == 1 ? 0 : 1);
    }
    countTabs->Get<CanvasGroup>()->SetInteractable(!pending);
    const auto now = DrawSlot::All(The<Wallet>(), count);
    // A count of 0 differs from that of any slot being shown, so slots added here are filled in
    // the loop below.
    shownSlots.resize(now.size(), DrawSlot{.count = 0});
    for (size_t i = 0; i < now.size(); ++i) {
        if (now[i] == shownSlots[i]) continue;
        // Relies on Build() adding the three groups in the order in which DrawSlot::All() returns
        // its slots.
        Rect& place = *slots->Object().Children()[i]->Get<Rect>();
        GameUi::Clear(place);
        FillSlot(place, now[i]);
    }
    shownSlots = now;
}

void DrawWindow::FillSlot(Rect& place, const DrawSlot& slot) {
    Plate& plate = GameUi::Panel(place, "Payer " + Wallet::CodeOf(slot.pay), Fill(),
                                 {.radius = 42, .gloss = 0.25f, .golden = slot.golden});
    plate.SetCatchesTouches(true);
    AddMoney(plate, slot);
    const Tone tone = slot.golden ? Tone::Gold : slot.payable || slot.CanWatch() ? Tone::Teal : Tone::Dark;
    // The button's own sound is off because Press() plays either a click or an error.
    auto& button = GameUi::Button(
        plate, "Tirer " + Wallet::CodeOf(slot.pay),
        {.text = Caption(slot), .size = 66, .tone = tone, .place = FromBottom(34, 146, 28), .sound = false});
    button.AddSibling<DeliberateTaps>();
    // Stays active when coins, tickets or tokens are lacking, so that a tap can explain the
    // refusal. It is blocked if another draw comes first, or if a video slot can neither pay nor
    // play.
    button.SetInteractable(!slot.locked && (!slot.video || slot.payable || slot.CanWatch()));
    // Keeps only the means of payment. Press() reads the rest at the moment of the tap.
    button.Clicked.Add(this, [this, pay = slot.pay] { Press(pay); });
}

void DrawWindow::AddMoney(Plate& plate, const DrawSlot& slot) {
    const Currency currency = CurrencyOf(slot.pay);
    // Faded only when the slot can't be used, and not while that is still unknown.
    const float dim = slot.payable || slot.CanWatch() || !slot.known ? 1 : 0.5f;
    const bool beside = tall;
    constexpr float Whole = 546;  // height that text and button need below a full-size picture
    // How much the picture must shrink, at most 90. A plate 500 high lacks 46, so the picture
    // shrinks from 156 to 110 and the lines below it move up by 46.
    const float less = std::clamp(Whole - plate.GetRect().Size().y, 0.0f, 90.0f);
    // The text is beside the picture if there is little height, otherwise below it.
    const auto line = [beside, less](float top, float high) {
        return beside ? Place{{0.36f, 1}, {1, 1}, {0.5f, 1}, {-18, -top}, {-44, high}} : FromTop(top - less, high, 32);
    };
    // Moving the centre by half of `less` keeps the top edge of the picture below 20 units of
    // space, whatever its size.
    const Place icon = beside ? Place{{0.19f, 1}, {0.19f, 1}, {0.5f, 0.5f}, {0, -88}, {136, 136}}
                              : Place{{0.5f, 1}, {0.5f, 1}, {0.5f, 0.5f}, {0, less / 2 - 98}, Vec2(156 - less)};
    Place halo = icon;
    halo.size *= 1.9f;
    Ui::Box(plate, "Halo",
            {.place = halo, .color = Amount::Ink(currency).WithAlpha(0.3f * dim), .sprite = Ui::SoftGlow()});
    Ui::Box(plate, "Icone",
            {.place = icon,
             .color = Color(1, 1, 1, dim),
             .sprite = slot.video ? GameUi::Art("Kit/kit_icone_video_recompensee") : Amount::Icon(currency),
             .keepAspect = true});
    GameUi::Title(plate, "Prix",
                  {.text = slot.video ? Texts::Get("Draw_AdTitle", "PUBLICITÉ") : GameUi::GroupDigits(slot.price),
                   .size = 84,
                   .place = line(beside ? 24 : 178, 92),
                   .color = Amount::Ink(currency)});
    const bool missing = slot.Missing() > 0 || (slot.video && slot.count > 1);
    // Beside the picture there is no separate line for the note, so a shortage takes the place of
    // the balance.
    const std::string have = beside && missing ? Note(slot) : Balance(slot);
    GameUi::Text(plate, "Solde",
                 {.text = have,
                  .size = 40,
                  .smallest = 22,
                  .place = line(beside ? 116 : 270, 48),
                  .color = beside && missing ? GameUi::WarningInk : Color::White});
    if (!beside)
        GameUi::Text(plate, "Note",
                     {.text = Note(slot),
                      .size = 34,
                      .smallest = 24,
                      .place = line(318, 42),
                      .color = missing ? GameUi::WarningInk : GameUi::Muted,
                      .bold = missing});
}

void DrawWindow::Press(Pay pay) {
    if (Windows::Top() != this) return;  // a second finger has already opened another window
    const Wallet& wallet = The<Wallet>();
    // Without a credit a video has to be watched first. An unanswered draw skips this, as it is to
    // be repeated and not paid for again.
    if (pay == Pay::Ads && !wallet.Pending() && !wallet.CanDraw(pay, count)) {
        Watch();
        return;
    }
    // True only if means and count both match; an empty optional equals no draw.
    const bool resumes = wallet.Pending() == Wallet::PendingDraw{pay, count};
    // Resuming doesn't need CanDraw(): the payment may have been taken already, leaving too little
    // for a new draw.
    if (wallet.DrawRulesReady() && (resumes || wallet.CanDraw(pay, count))) {
        PlaySound("ClickButtonsExceptGame");
        Windows::Open(count == 1 ? "draw_card" : "draw_ten", Wallet::CodeOf(pay));
        return;
    }
    PlaySound("ui_error");
    const bool ready = wallet.DrawRulesReady();
    Toast::Show(Wallet::Explain(Outcome::Refusal(ready ? "not_enough" : "draw_rules_unavailable")));
    // Asks for the missing rules again, so that a later tap can succeed.
    if (!ready) The<Wallet>().Refresh();
}

Task<> DrawWindow::Watch() {
    // Held until the coroutine ends, thus during the whole video. If it tests false, no video is
    // started.
    const Busy busy(*slots);
    if (!busy) co_return;
    // OnDestroyed() cancels this token's source, which ends the wait if the window goes away
    // first.
    const auto end = co_await The<CardVideos>().watch(video.Token());
    using End = CardVideos::End;
    if (end == End::Verified && The<Wallet>().CanDraw(Pay::Ads, 1)) {
        Windows::Open("draw_card", Wallet::CodeOf(Pay::Ads));
        co_return;
    }
    Toast::Show(Explain(end == End::Verified ? End::Pending : end));  // verified, but the draw isn't credited yet
}

void DrawWindow::ShowLast(const DrawnCard& card) {
    // Kept so that Build() can show it again after a resize.
    lastDrawn = card;
    const Color ink = RarityLook::Ink(DrawnCardLook::RarityOf(card));
    const Color32 bytes(ink);
    // The finished tag has 15 characters and a terminating zero, which fits.
    char tag[24];
    std::snprintf(tag, sizeof tag, "<color=#%02X%02X%02X>", bytes.r, bytes.g, bytes.b);
    lastLabel->SetText(
        Texts::Get("Draw_Last", "Dernier tirage : {0}", {tag + DrawnCardLook::NameOf(card) + "</color>"}));
}

void DrawWindow::OnFrame() {
    RebuildOnResize();
    if (!cardBack || ReducedMotion()) return;
    const double t = Time::RealNow();
    // Reduced to 0 to 4 while still a double, because a float would lose fine steps after a long
    // running time.
    const float phase = float(std::fmod(t, 4.0));
    // Shakes for the first half second of every four. The strength falls evenly from 3 to 0, so
    // that the movement ends without a jump: at 0.25 s it is 1.5.
    const float wobble = phase < 0.5f ? std::sin(40 * phase) * 3 * (0.5f - phase) * 2 : 0;
    cardBack->SetPosition({0, 10 * std::sin(1.6f * t)});
    cardBack->Object().SetLocalRotation(Euler(0, 0, 4 + wobble));
}

}  // namespace Vorlane
