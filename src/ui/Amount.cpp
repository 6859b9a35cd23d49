/*
 * Shows an amount of one currency with its icon and counts towards each new value. Build must run
 * before Set, which writes to the label made there. `value` takes the new amount at once and only
 * the label lags behind, so an interrupted count can be finished from it.
 */
#include "ui/Amount.h"

#include <cmath>

#include "base/Easing.h"
#include "ui/GameUi.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {

std::shared_ptr<Sprite> Amount::Icon(Currency currency) {
    switch (currency) {
        case Currency::Pieces: return MatchUi::Art("Kit/kit_piece");
        case Currency::Billets: return MatchUi::Art("Kit/kit_billet");
        case Currency::Jetons: return MatchUi::Art("Kit/kit_jeton");
    }
    return nullptr;
}

Color Amount::Ink(Currency currency) {
    return currency == Currency::Pieces ? GameUi::Gold : currency == Currency::Billets ? GameUi::Billet : GameUi::Jeton;
}

void Amount::Build(Currency currency, bool withPlus) {
    // The layout follows the height at this moment: at 80, the icon measures 88 and sticks out 20
    // to the left.
    const float high = Get<Rect>()->Size().y;
    icon = Ui::Box(*this, "Icone",
                   {.place = At(Anchor::Left, Vec2(high * 1.1f), {-high * 0.25f, 0}),
                    .sprite = Icon(currency),
                    .keepAspect = true});
    const float right = withPlus ? high : 24;
    number =
        GameUi::Title(*this, "Montant", {.text = "…", .size = high * 0.53f, .place = Fill(high * 0.9f, 4, right, 0)});
    if (!withPlus) return;
    auto& plus = GameUi::Button(*this, "Plus",
                                {.tone = Tone::Green,
                                 .place = At(Anchor::Right, Vec2(high), {high * 0.15f, 0}),
                                 .icon = MatchUi::Art("Home/plus")});
    plus.Clicked.Add(this, [this] { PlusClicked(); });
}

void Amount::Set(int64_t to) {
    // `known` lets the first amount through even if it equals the initial value; otherwise the
    // label would keep its "…".
    if (known && to == value) return;
    const int64_t from = std::exchange(value, to);
    counting.Stop();
    const bool counts = known && Object().Active() && !UiExperiencePreferences::ReducedMotion();
    known = true;
    if (counts)
        counting = Count(from, to);
    else
        Write(to);
}

Routine Amount::Count(int64_t from, int64_t to) {
    co_await Animate(0.5f, [this, from, to](float k) {
        const float eased = EaseOut(k);
        // From 100 to 300, an eased 0.5 shows 200. The last step writes `to` itself, so rounding
        // can't leave a wrong amount.
        Write(k < 1 ? from + int64_t(double(to - from) * double(eased)) : to);
        // The sine is 0 at both ends, so the icon grows to 1.16 halfway and returns to 1.
        const float bump = 1 + 0.16f * std::sin(Pi * k);
        icon->Object().SetLocalScale({bump, bump, 1});
    });
}

// Leaves the final amount and the normal icon size, even if the count was cut off midway.
void Amount::OnDisabled() {
    if (!known || !number) return;
    Write(value);
    icon->Object().SetLocalScale(1);
}

void Amount::Write(int64_t shown) {
    number->SetText(GameUi::GroupDigits(shown));
}

Amount& Ui::Amount(Component& parent, const AmountOptions& options) {
    auto& amount = GameUi::Hollow(parent, "Montant", options.place).AddSibling<Vorlane::Amount>();
    amount.Build(options.currency, options.plus);
    return amount;
}

}  // namespace Vorlane
