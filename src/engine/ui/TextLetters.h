#pragma once
// The letters of a text, each with the style that its tags give it.

#include <string_view>
#include <vector>

#include "base/Color.h"
#include "engine/ui/InlineSprites.h"

namespace Vorlane {

struct TextLetter {
    char32_t code = 0;
    float scale = 1;      // of the text's size
    float fixedSize = 0;  // above 0: used instead of the text's size
    bool bold = false;
    bool tinted = false;  // by `tint` in place of the text's colour
    Color32 tint;
    const InlineSprites::Sprite* sprite = nullptr;

    float Size(float textSize) const { return fixedSize > 0 ? fixedSize : textSize * scale; }
};

/// Longer texts are cut, so that another player's name can't stall the game.
inline constexpr size_t MostLetters = 8000;

/// Invalid UTF-8 becomes U+FFFD. With `tags`, unknown tags stay in the text.
void ReadLetters(std::string_view text, bool tags, std::vector<TextLetter>& letters);

}  // namespace Vorlane
