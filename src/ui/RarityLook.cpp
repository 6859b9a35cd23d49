/*
 * Maps a rarity to the three colours of its plate and to a text colour.
 */
#include "ui/RarityLook.h"

namespace Vorlane {

PlateLook RarityLook::Plate(CollectionRarity rarity) {
    // Sets only the colours; radius, outline, depth, gloss and shadow keep the defaults of
    // PlateLook.
    auto shades = [](uint32_t top, uint32_t bottom, uint32_t edge) {
        return PlateLook{.top = Color::Hex(top), .bottom = Color::Hex(bottom), .edge = Color::Hex(edge)};
    };
    switch (rarity) {
        case CollectionRarity::Rare: return shades(0x3F92DC, 0x1E4F8E, 0x10305C);
        case CollectionRarity::Epic: return shades(0x8A5AD0, 0x4A2C86, 0x2C1854);
        case CollectionRarity::Legendary: return shades(0xF0AE3C, 0x98560F, 0x5C3006);
        // Takes the remaining rarity, and also a value outside the enumeration, so a plate has
        // colours in either case.
        default: return shades(0xA8714C, 0x694028, 0x3E2415);
    }
}

Color RarityLook::Ink(CollectionRarity rarity) {
    switch (rarity) {
        case CollectionRarity::Rare: return Color::Hex(0x8FCBFF);
        case CollectionRarity::Epic: return Color::Hex(0xD9B4FF);
        case CollectionRarity::Legendary: return Color::Hex(0xFFD15C);
        default: return Color::Hex(0xF0B48C);
    }
}

}  // namespace Vorlane
