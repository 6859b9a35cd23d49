/*
 * Draws the picture and the price button of a shop item. The button hands the item's id to the
 * purchase window, which also deals with a balance that is too low.
 */
#include "shop/ItemLook.h"

#include "base/Hash.h"
#include "match_setup/DownloadPrompt.h"
#include "shop/Money.h"
#include "ui/Floating.h"
#include "ui/GameUi.h"
#include "ui/ItemPicture.h"
#include "ui/RarityLook.h"
#include "ui/Window.h"

namespace Vorlane {

void ItemLook::AddPicture(Component& parent, const CollectionItem& item, Place place) {
    Rect& room = Ui::Group(parent, "Objet", place);
    Ui::Box(room, "Lueur",
            {.place = Share(-0.2f, -0.2f, 1.2f, 1.2f),
             .color = RarityLook::Ink(item.rarity).WithAlpha(0.42f),
             .sprite = Ui::SoftGlow()});
    Rect& floating = Ui::Group(room, "Flottant");
    // The hash turns the id into a fixed phase from 0 to 5, so that items side by side don't all
    // float in step.
    floating.AddSibling<Floating>().phase = float(Fnv1aUtf16(item.id) % 6);
    ItemPicture::Add(floating, item, Fill());
    // The callback replaces just the picture and leaves the glow. It holds references, so the
    // group and the item must still exist when it runs.
    DownloadPrompt::Attach(room, item, [&floating, &item] {
        GameUi::Clear(floating);
        ItemPicture::Add(floating, item, Fill());
    });
}

// `place` needs a height in size.y, because the text size is 0.46 of it: 100 gives 46.
void ItemLook::AddPrice(Component& parent, const CollectionItem& item, Place place, bool golden) {
    const Pay pay = The<Wallet>().FirstPayFor(item);
    const int price = The<Wallet>().PriceOf(item, pay);
    const bool enough = The<Wallet>().BalanceOf(pay) >= price;
    auto& button = GameUi::Button(parent, "Acheter " + item.id,
                                  {.text = GameUi::GroupDigits(price),
                                   .size = place.size.y * 0.46f,
                                   .tone = !enough  ? Tone::Dark
                                           : golden ? Tone::Gold
                                                    : Tone::Teal,
                                   .place = place,
                                   .icon = Amount::Icon(CurrencyOf(pay))});
    button.Clicked.Add([id = item.id] { Windows::Open("purchase", id); });
}

}  // namespace Vorlane
