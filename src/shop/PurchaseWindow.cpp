/*
 * Lets the player confirm the purchase of one item, choose between two currencies and see what the
 * balance will be afterwards. Build looks up the item and remembers the balance and prices it
 * shows; a wallet change rebuilds the page if one of them differs. Buy sends the order, waits for
 * the outcome and then celebrates, reports the error or shows the new price. While it runs,
 * `buying` holds off rebuilds from the wallet, a second order, a change of currency and the back
 * action.
 */
#include "shop/PurchaseWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "base/Texts.h"
#include "cards/Kingdoms.h"
#include "engine/ui/QuickTaps.h"
#include "shop/ItemLook.h"
#include "shop/Money.h"
#include "ui/CurrencyText.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/RarityLook.h"
#include "ui/Sparks.h"
#include "ui/Toast.h"
#include "ui/TreasureLight.h"

namespace Vorlane {

/// Shows the purchase in the reward window, if that is registered; otherwise as a toast.
static void ShowReceived(const CollectionItem& item) {
    if (!Windows::Exists("rewards"))
        return Toast::Show(Texts::Get("Shop_Bought", "{0} rejoint ta collection !", {item.Name()}));
    const Reward reward{.title = Texts::Get("Shop_PurchaseComplete", "ACHAT CONFIRMÉ"),
                        .reason = Texts::Get("Shop_PurchaseAdded", "Ton achat a été ajouté à ta collection."),
                        .items = {{item.id, 1}}};
    // Windows are opened with a text as their subject, so the reward travels as JSON.
    Windows::Open("rewards", ToJson(reward));
}

// The player's choice of Billets counts if the item has a price in them. Otherwise the wallet
// picks the payment, so a leftover `payInTickets` can't select a price of 0. Needs `item` to be
// set.
Pay PurchaseWindow::Payment() const {
    const bool inTickets = payInTickets && The<Wallet>().PriceOf(*item, Pay::Billets) > 0;
    return inTickets ? Pay::Billets : The<Wallet>().FirstPayFor(*item);
}
std::optional<int> PurchaseWindow::Balance() const {
    const Wallet& wallet = The<Wallet>();
    // Empty means "not known yet". Returning 0 instead would tell the player that the whole price
    // is missing before the wallet has loaded.
    return wallet.Loaded() ? std::optional(wallet.BalanceOf(Payment())) : std::nullopt;
}
int PurchaseWindow::Price() const {
    return The<Wallet>().PriceOf(*item, Payment());
}
int PurchaseWindow::OtherPrice() const {
    return The<Wallet>().PriceOf(*item, Payment() == Pay::Billets ? Pay::Pieces : Pay::Billets);
}

void PurchaseWindow::OnStarted() {
    // Subscribes before asking for a refresh, so that the resulting change can't be missed.
    The<Wallet>().Changed.Add(this, &PurchaseWindow::UpdateBalance);
    if (!The<Wallet>().Loaded()) The<Wallet>().Refresh();
}

// Rebuilds if something visible has changed, so other wallet changes don't disturb the page. It
// stays out of the way during a purchase, when Buy and Celebrate still use the labels and buttons
// of the current page.
void PurchaseWindow::UpdateBalance() {
    const bool changed =
        item && (Balance() != shownBalance || Price() != shownPrice || OtherPrice() != shownOtherPrice);
    if (changed && !buying && !Closing()) Rebuild();
}

void PurchaseWindow::Build(Rect& page) {
    content = page;
    item = CollectionCatalog::Find(Subject());
    // An unknown id, or an item the wallet doesn't sell, closes the window before the code below
    // can use `item`.
    if (!item || !The<Wallet>().Sells(*item)) return Close();
    light = TreasureLight::Add(page, 560, {-350, 70});
    light->Shine(RarityLook::Ink(item->rarity), 0.35f, 0);
    ItemLook::AddPicture(light->Middle(), *item, At(Anchor::Centre, {400, 400}));
    // These three must be set before the texts and buttons are added, which read the balance and
    // the other price from them. UpdateBalance compares against them later.
    shownBalance = Balance();
    shownPrice = Price();
    shownOtherPrice = OtherPrice();
    AddTexts(page);
    AddButtons(page);
    // A rebuild in the middle of a purchase creates fresh buttons, so the waiting state has to be
    // put on them again.
    if (buying) ShowPurchasing();
}

void PurchaseWindow::AddTexts(Rect& page) {
    Rect& words = Ui::Group(page, "Textes", Share(0.5f, 0, 1, 1));
    GameUi::Title(words, "Nom",
                  {.text = ToUpper(item->Name()),
                   .size = 64,
                   .smallest = 40,
                   .place = FromTop(0, 146),
                   .align = Align::Left,
                   .wrap = true});
    std::string origin = ToUpper(CollectionCatalog::RarityName(item->rarity));
    if (item->origin != Kingdom::Inconnu) origin += " · " + Kingdoms::Name(item->origin);
    GameUi::Text(words, "Rarete",
                 {.text = origin,
                  .size = 40,
                  .place = FromTop(150, 50),
                  .color = RarityLook::Ink(item->rarity),
                  .align = Align::Left});
    const Currency currency = CurrencyOf(Payment());
    Ui::Box(
        words, "Monnaie",
        {.place = At(Anchor::TopLeft, {100, 100}, {0, -214}), .sprite = Amount::Icon(currency), .keepAspect = true});
    GameUi::Title(words, "Prix",
                  {.text = GameUi::GroupDigits(Price()),
                   .size = 84,
                   .place = At(Anchor::TopLeft, {460, 100}, {120, -214}),
                   .color = Amount::Ink(currency),
                   .align = Align::Left});
    AddBalance(words);
}

void PurchaseWindow::AddBalance(Rect& words) {
    if (!shownBalance) return;
    // With a balance of 300 and a price of 450, `left` is -150: the text says that 150 are
    // missing, in the warning colour. Exactly 0 still counts as enough.
    const int left = *shownBalance - Price();
    const Currency currency = CurrencyOf(Payment());
    const std::string amount = CurrencyText::Write(currency, std::abs(left));
    GameUi::Text(words, "Solde apres",
                 {.text = left >= 0 ? Texts::Get("Shop_After", "Il te restera {0}", {amount})
                                    : Texts::Get("Shop_Missing", "Il t'en manque {0}", {amount}),
                  .size = 40,
                  .place = FromTop(326, 50),
                  .color = left >= 0 ? GameUi::Muted : GameUi::WarningInk,
                  .align = Align::Left,
                  .tags = true});
    // The advice is about earning Pieces, so it appears just when those are what the player lacks.
    if (left >= 0 || currency != Currency::Pieces) return;
    GameUi::Text(words, "Conseil",
                 {.text = Texts::Get("Shop_NeedPieces", "Gagne des pièces en jouant des matchs classés."),
                  .size = 36,
                  .place = FromTop(378, 92),
                  .color = GameUi::Muted,
                  .align = Align::Left,
                  .wrap = true});
}

void PurchaseWindow::AddButtons(Rect& page) {
    buttons = Ui::Group(page, "Boutons", FromBottom(0, 150));
    Rect& row = Ui::Group(*buttons, "Contenu");
    const bool enough = !shownBalance || *shownBalance >= Price();  // balance unknown: let the server decide
    const bool twoPrices = shownOtherPrice > 0;
    // Has to equal the number of add() calls below, as it sets the column width. Cancel is there
    // in each case, the other two depend on the same conditions as here.
    const int count = 1 + int(enough) + int(twoPrices);
    int at = 0;
    auto add = [&](const char* name, const std::string& text, Tone tone) -> Button& {
        // With three buttons, Cancel has `at` 0 and lands in column 2 when the touch came from the
        // right, or in column 0 otherwise. Buy is added last and so ends up on the opposite side.
        const int column = fromRight ? count - 1 - at : at;  // keeps "buy" away from the price that was tapped
        Place place = count == 1 ? Share(0.25f, 0, 0.75f, 1)
                                 : Share(float(column) / float(count), 0, float(column + 1) / float(count), 1);
        // Makes the button 26 narrower than its column, which leaves a gap between neighbours.
        place.size.x = -26;
        ++at;
        return GameUi::Button(row, name, {.text = text, .size = 50, .tone = tone, .place = place, .tags = true});
    };
    add("Annuler", Texts::Get("Shop_Cancel", "ANNULER"), Tone::Dark).Clicked.Add(this, &Window::Close);
    if (twoPrices) {
        const std::string other = GameUi::GroupDigits(shownOtherPrice);
        const std::string text = Payment() == Pay::Billets ? Texts::Get("Shop_PayCoins", "PAYER {0} PIÈCES", {other})
                                                           : Texts::Get("Shop_PayBills", "PAYER {0} BILLETS", {other});
        add("Autre prix", text, Tone::Teal).Clicked.Add(this, &PurchaseWindow::SwitchCurrency);
    }
    if (!enough) return;
    auto& buy = add("Confirmer", Texts::Get("Shop_Buy", "ACHETER"), Tone::Gold);
    buy.AddSibling<DeliberateTaps>();
    buy.Clicked.Add(this, [this] { Buy(); });
}

void PurchaseWindow::SwitchCurrency() {
    if (buying || Closing()) return;
    // Payment() is what the page shows now, so this flips to the other price even if the wallet
    // chose the current one.
    payInTickets = Payment() != Pay::Billets;
    Rebuild();
}

// Called by Buy when the order starts and by Build when the page is replaced meanwhile. Both leave
// `purchasing` and `busy` on the current page, where Buy removes them.
void PurchaseWindow::ShowPurchasing() {
    busy.emplace(*buttons);
    purchasing = GameUi::Text(*content, "Achat en cours",
                              {.text = Texts::Get("Shop_Purchasing", "ACHAT EN COURS…"),
                               .size = 40,
                               .place = At(Anchor::Bottom, {900, 50}, {0, 160}),
                               .color = GameUi::Gold});
}

Task<> PurchaseWindow::Buy() {
    if (buying || Closing()) co_return;
    // Set before the first wait, so a second tap returns at the check above instead of ordering
    // again.
    buying = true;
    ShowPurchasing();
    const Outcome outcome = co_await The<Wallet>().Buy(item->id, Payment());
    purchasing->Object().Destroy();
    busy.reset();
    if (outcome) {
        co_await Celebrate();
    } else {
        PlaySound("ui_error");
        Toast::Show(Wallet::Explain(outcome));
    }
    // Stays true until the celebration is over, because the purchase changes the wallet and a
    // rebuild would remove the animated parts.
    buying = false;
    // Keeps the window open with the new price so that the player can decide again. After any
    // other outcome it closes.
    if (outcome == Outcome::Refusal("price_changed")) co_return Rebuild();
    Close();
    if (outcome) ShowReceived(*item);
}

Routine PurchaseWindow::Celebrate() {
    PlaySound("coins");
    if (item->rarity >= CollectionRarity::Epic) PlaySound("card_epic");
    // With reduced motion, the sounds are the whole celebration.
    if (ReducedMotion()) co_return;
    buttons->Object().SetActive(false);
    const Color ink = RarityLook::Ink(item->rarity);
    // Rarer items give more sparks: 30 for the lowest rarity, 72 for a legendary one (30 + 14 ×
    // 3).
    light->Specks().Burst(30 + 14 * int(item->rarity), ink);
    const Ref<Label> word = GameUi::Title(*content, "Acquis",
                                          {.text = Texts::Get("Shop_Acquired", "ACQUIS !"),
                                           .size = 130,
                                           .place = At(Anchor::Bottom, {1100, 150}),
                                           .color = GameUi::Gold});
    const bool flashes = UiExperiencePreferences::ScreenFlashes();
    const Ref<Image> flash =
        Ui::Box(*content, "Eclair", {.place = Fill(-40), .color = Color(1, 1, 1, 0), .radius = 40});
    co_await Animate(1.3f, [this, word, ink, flashes, flash](float k) {
        // The word grows from 0.6 to full size in a quarter of a second. The next line adds a
        // wobble that fades out after one second.
        const float t = 1.3f * k, grown = t < 0.25f ? 0.6f + 0.4f * std::sin(t / 0.25f * Pi / 2) : 1;
        const float scale = grown + 0.08f * std::sin(10 * t) * std::max(0.0f, 1 - t);
        // Starts at 0.15 and reaches 0 after about 0.19 seconds.
        if (flashes && flash) flash->SetAlpha(std::max(0.0f, 0.15f - 0.8f * t));
        if (word) word->Object().SetLocalScale({scale, scale, 1});
        // The glow falls from 0.85 to 0.35, the value Build gave it, while the rays swell up to
        // 0.55 halfway and vanish again.
        light->Shine(ink, 0.35f + 0.5f * (1 - k), 0.55f * std::sin(Pi * k));
        // One beat of the picture: 12 % larger after 0.15 seconds, back to normal after 0.3.
        const float pulse = 1 + 0.12f * std::sin(Pi * std::min(1.0f, t / 0.3f));
        light->Middle().Object().SetLocalScale({pulse, pulse, 1});
    });
}

}  // namespace Vorlane
