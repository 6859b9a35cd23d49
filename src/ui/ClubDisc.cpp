#include "ui/ClubDisc.h"

#include <algorithm>

#include "base/Text.h"
#include "ui/ClubCrest.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

PlateLook LookOf(ClubSide whose, float size) {
    constexpr uint32_t colors[][3] = {
        {0xE6EEFF, 0xA3BBF2, 0x2159CC}, {0xFFEDEC, 0xF0A6AA, 0xCC292E}, {0xFBFCF8, 0xCFD8D8, 0x8796A0}};
    const auto& [top, bottom, edge] = colors[int(whose)];
    return {.top = Color::Hex(top),
            .bottom = Color::Hex(bottom),
            .edge = Color::Hex(edge),
            .radius = size / 2,
            .line = std::min(6.0f, 3 + size / 60),
            .depth = size * 0.055f,
            .gloss = 0,
            .shadow = size > 120 ? 0.35f : 0};
}

}  // namespace

std::string FirstLetter(std::string_view name) {
    const std::u32string letters = CodePoints(Trim(name));
    return letters.empty() ? "?" : ToUpper(Utf8(letters[0]));
}

Plate& AddClubDisc(Component& parent, int team, std::string_view name, ClubSide whose, Place place) {
    const float size = place.size.x;
    Plate& disc = GameUi::Panel(parent, "Club", place, LookOf(whose, size));
    const float rim = 0.15f * size;
    const Place inner = Fill(rim, rim + 0.05f * size, rim, rim);
    if (const auto crest = ClubCrest(team))
        Ui::Box(disc, "Blason", {.place = inner, .sprite = crest, .keepAspect = true});
    else
        GameUi::Title(disc, "Initiale", {.text = FirstLetter(name), .size = 0.6f * size, .place = inner});
    return disc;
}

}  // namespace Vorlane
