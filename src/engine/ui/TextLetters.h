#pragma once
// What is written: the letters of a text with what its tags say about each.

#include <string_view>
#include <vector>

#include "base/Color.h"
#include "engine/ui/InlineSprites.h"

namespace Vorlane {

struct TextLetter {
    char32_t code = 0;
    float scale = 1;      // of the text's size
    float fixedSize = 0;  // above 0: whatever the text's size
    bool bold = false;
    bool tinted = false;  // by `tint` in place of the text's colour
    Color32 tint;
    const InlineSprites::Sprite* sprite = nullptr;

    float Size(float textSize) const { return fixedSize > 0 ? fixedSize : textSize * scale; }
};

/// Longer texts are cut: nobody reads them on a phone, and a stranger's name must not hold up the game.
inline constexpr size_t MostLetters = 8000;

/// Broken UTF-8 becomes U+FFFD. With `tags`, those that aren't understood stay in the text as they are.
void ReadLetters(std::string_view text, bool tags, std::vector<TextLetter>& letters);

}  // namespace Vorlane
