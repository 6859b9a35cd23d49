/*
 * Turns a wheel sector into the picture, number, name and chance that the screens show. Of takes
 * the service's prizes only when there is exactly one per sector; otherwise the built-in table
 * stands in and the chance stays empty. A sent prize with a structured reward gets its number and
 * name from that reward. One with only a label borrows its picture from the table and its texts
 * from the label.
 */
#include "rewards/SectorPrize.h"

#include <array>

#include "base/Texts.h"
#include "player/GameContentText.h"
#include "player/LuckyWheelService.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

/// Shown until the server's have loaded. Older servers, which only send labels, give prizes of these kinds in this
/// order: don't change them when server.json changes.
const Reward& UsualPrize(int segment) {
    static const std::array<Reward, LuckyWheelService::Sectors> prizes{{{.pieces = 150},
                                                                        {.pieces = 300},
                                                                        {.pieces = 600},
                                                                        {.items = {{"xp_fragment", 1}}},
                                                                        {.items = {{"xp_small", 1}}},
                                                                        {.billets = 5},
                                                                        {.jetons = 1},
                                                                        {.items = {{"xp_large", 1}}}}};
    // The index isn't checked, so a segment must lie between 0 and Sectors - 1.
    return prizes[size_t(segment)];
}

/// Extracts the number: "2 000" from "Carte XP · 2 000".
std::string NumberIn(const std::string& label) {
    // Takes everything between the first and the last digit, so the space inside "2 000" survives.
    // A label with two numbers, such as "3 x 50", comes back whole, and one without digits gives
    // an empty text.
    const char* digits = "0123456789";
    const size_t first = label.find_first_of(digits), last = label.find_last_of(digits);
    return first == label.npos ? "" : label.substr(first, last + 1 - first);
}

// XP is tested before the currency, and an item, which has neither, shows its own name without the
// number.
std::string NameOf(const RewardPart& part, const std::string& number) {
    if (part.xp > 0) return Texts::Get("Wheel_Xp", "Carte XP · {0}", {number});
    if (!part.currency) return part.name;
    switch (*part.currency) {
        case Currency::Pieces: return Texts::Get("Content_Coins", "{0} pièces", {number});
        case Currency::Billets: return Texts::Get("Content_Bills", "{0} billets", {number});
        default: return Texts::ChoosePlural(Texts::Get("Content_Tokens", "{0} jeton(s) de tirage", {number}));
    }
}

}  // namespace

SectorPrize SectorPrize::Of(int segment) {
    const auto& prizes = The<LuckyWheelService>().Current().prizes;
    // A list of another length is ignored as a whole: its positions wouldn't match the sectors.
    const WheelPrize* sent = prizes.size() == LuckyWheelService::Sectors ? &prizes[size_t(segment)] : nullptr;
    const auto parts = RewardPart::Of(sent && sent->reward ? *sent->reward : UsualPrize(segment));
    SectorPrize prize;
    // Set before the early return below, so prizes that only have a label show their chance too.
    if (sent) prize.chance = sent->chance;
    // A sector has room for one picture and one name, so only the first part of a reward counts.
    if (!parts.empty()) prize.part = parts.front();
    if (sent && !sent->reward) {
        prize.number = NumberIn(sent->label);
        prize.name = Texts::ChoosePlural(GameContentText::Prize(sent->label));
        return prize;
    }
    const RewardPart& part = prize.part;
    // An item keeps an empty number. The order of the test matches NameOf: XP wins over an amount
    // of currency.
    if (part.currency || part.xp > 0) prize.number = GameUi::GroupDigits(part.xp > 0 ? part.xp : part.amount);
    prize.name = NameOf(part, prize.number);
    return prize;
}

void SectorPrize::ShowPicture(Rect& place) const {
    // Without this, a second call would stack the new picture on the previous one.
    GameUi::Clear(place);
    part.AddPicture(place, Fill());
}

}  // namespace Vorlane
