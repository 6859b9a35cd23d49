/*
 * Splits a text into letters that each carry their full style, so no tree of tags is needed
 * afterwards. A Reader takes the text from the front: at a '<' it tries a tag first, and if that
 * is refused, the '<' is read as an ordinary character. An opening tag changes the current style
 * and stores the one before it, which the closing tag brings back. A sprite becomes a single
 * letter and needs no closing tag.
 */
#include "engine/ui/TextLetters.h"

#include <utf8proc.h>

#include <optional>

#include "base/Decimal.h"
#include "base/Text.h"

namespace Vorlane {
namespace {

// LongestTag counts bytes with both brackets. It keeps a lone '<' from searching the whole rest of
// the text.
constexpr size_t LongestTag = 96, DeepestNesting = 16;
constexpr char32_t ObjectReplacement = 0xFFFC;

std::optional<float> Number(std::string_view text) {
    const auto value = ReadDecimal(text);
    return value && *value > 0 && *value <= 1000 ? value : std::nullopt;
}

std::optional<Color32> HexColor(std::string_view text) {
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return {};
    uint32_t value = 0;
    if (!ReadNumber(text.substr(1), value, 16)) return {};
    // Without an alpha the colour is opaque: #FF8000 becomes 0xFF8000FF, so 255, 128, 0 and 255.
    if (text.size() == 7) value = value << 8 | 255;
    return Color32{uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

class Reader {
public:
    Reader(std::string_view text, bool tags, std::vector<TextLetter>& letters)
        : rest(text), tags(tags), letters(letters) {}

    void Read() {
        while (!rest.empty() && letters.size() < MostLetters)
            if (!tags || rest[0] != '<' || !ReadTag()) ReadLetter();
        // Text is left over only at the limit, so there is a last letter to overwrite and the
        // count stays at MostLetters.
        if (!rest.empty()) letters.back().code = U'…';
    }

private:
    void ReadLetter() {
        utf8proc_int32_t code = 0;
        const auto length = utf8proc_iterate(reinterpret_cast<const utf8proc_uint8_t*>(rest.data()),
                                             utf8proc_ssize_t(rest.size()), &code);
        // An invalid sequence gives a negative length. Skipping one byte then keeps the loop
        // moving.
        rest.remove_prefix(length > 0 ? size_t(length) : 1);
        if (length <= 0) code = 0xFFFD;
        // Dropped, so that "\r\n" makes one line break.
        if (code == '\r') return;
        Write(char32_t(code == '\t' ? ' ' : code));
    }

    void Write(char32_t code) {
        letters.push_back(now);
        letters.back().code = code;
    }

    bool ReadTag() {
        const size_t end = rest.substr(0, LongestTag).find('>');
        if (end == std::string_view::npos) return false;
        const std::string_view tag = rest.substr(1, end - 1);
        if (!(tag.starts_with('/') ? Close(tag.substr(1)) : Open(tag))) return false;
        rest.remove_prefix(end + 1);
        return true;
    }

    bool Open(std::string_view tag) {
        if (tag.starts_with("sprite")) return Sprite(tag);
        // Works on a copy, so a refused tag leaves the current style untouched.
        TextLetter inside = now;
        std::string_view name = tag.substr(0, tag.find('='));
        // A tag without '=' has a name as long as itself; the limit keeps substr() from throwing
        // and gives an empty value.
        const std::string_view value = tag.substr(std::min(tag.size(), name.size() + 1));
        if (tag == "b")
            inside.bold = true;
        else if (name == "color") {
            const auto color = HexColor(value);
            if (!color) return false;
            inside.tinted = true;
            inside.tint = *color;
        } else if (name == "size") {
            const bool percent = value.ends_with('%');
            const auto size = Number(percent ? value.substr(0, value.size() - 1) : value);
            if (!size) return false;
            // "50%" gives a scale of 0.5 and clears a fixed size from outside, which would
            // otherwise win in Size(). "40" sets a fixed size of 40.
            inside.scale = percent ? *size / 100 : 1;
            inside.fixedSize = percent ? 0 : *size;
        } else
            return false;
        // The 17th tag inside others is refused and shows up as text.
        if (opened.size() >= DeepestNesting) return false;
        opened.push_back({name, now});
        now = inside;
        return true;
    }

    /// Ends the innermost tag of that name. Tags that were opened after it end with it.
    bool Close(std::string_view name) {
        // In "<b><size=40>x</b>" the closing tag restores the style from before "<b>". A "</size>"
        // after that finds nothing and stays in the text.
        for (size_t i = opened.size(); i-- > 0;) {
            if (opened[i].name != name) continue;
            now = opened[i].before;
            opened.resize(i);
            return true;
        }
        return false;
    }

    /// `sprite name="coin"`, and the long form `sprite="CurrencyIcons" name="coin" tint=0`.
    bool Sprite(std::string_view tag) {
        constexpr std::string_view opening = " name=\"";
        const size_t start = tag.find(opening);
        if (start == std::string_view::npos) return false;
        const std::string_view name = tag.substr(start + opening.size());
        const auto* sprite = InlineSprites::Find(name.substr(0, name.find('"')));
        if (!sprite) return false;
        // Only this letter gets the sprite; `now` stays as it was for the letters that follow.
        Write(ObjectReplacement);
        letters.back().sprite = sprite;
        const bool ownColors = tag.find(" tint=1") == std::string_view::npos;
        if (ownColors) letters.back().tinted = true, letters.back().tint = {255, 255, 255, 255};
        return true;
    }

    struct Opened {
        // Points into the text being read, so it is valid only as long as that text.
        std::string_view name;
        TextLetter before;
    };
    std::string_view rest;
    bool tags;
    std::vector<TextLetter>& letters;
    TextLetter now;
    std::vector<Opened> opened;
};

}  // namespace

void ReadLetters(std::string_view text, bool tags, std::vector<TextLetter>& letters) {
    letters.clear();
    Reader(text, tags, letters).Read();
}

}  // namespace Vorlane
