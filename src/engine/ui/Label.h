#pragma once
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "engine/ui/Graphic.h"

namespace Vorlane {

class FontFace;

/// A font whose glyphs are drawn when first needed. Letters that it lacks come from its fallback.
class Font {
public:
    static std::shared_ptr<Font> Default();  // always there
    explicit Font(std::shared_ptr<FontFace> face, std::shared_ptr<FontFace> boldFace = nullptr,
                  std::shared_ptr<Font> fallback = nullptr)
        : face(std::move(face)), boldFace(std::move(boldFace)), fallback(std::move(fallback)) {}

    /// The font file that has this letter: its own, a fallback's or the system's. Without any, one that draws boxes.
    const std::shared_ptr<FontFace>& FaceFor(char32_t code, bool bold) const;
    const FontFace& Face() const { return *face; }

private:
    std::shared_ptr<FontFace> face, boldFace;  // boldFace: null when it has none
    std::shared_ptr<Font> fallback;
};

enum class Align { Left, Centre, Right };
enum class VerticalAlign { Top, Middle, Bottom };
enum class Overflow { Show, Ellipsis };

struct TextStyle {
    std::shared_ptr<Font> font;  // null: the default font
    float size = 36;
    float smallest = 0;  // above 0: the largest size from here to `size` that fits
    Align align = Align::Centre;
    VerticalAlign vertical = VerticalAlign::Middle;
    bool bold = false, wrap = false;
    Overflow overflow = Overflow::Show;
    float letterSpacing = 0;        // hundredths of the size
    float outline = 0, dilate = 0;  // 0..1 of the distance field
    Color32 outlineColor{0, 0, 0, 255};
    bool tags = false;  // <color=#RRGGBB> <b> <size=70%> <size=21> <sprite name="coin">

    bool operator==(const TextStyle&) const = default;
};

/// A text. Tags are shown as plain text unless the style allows them, because names come from other players.
class Label : public Graphic {
public:
    const std::string& Text() const { return text; }
    void SetText(std::string text);
    const TextStyle& Style() const { return style; }
    void SetStyle(TextStyle style);
    /// Changes some of the style: label->Restyle([](TextStyle& s) { s.size = 40; });
    template <class F>
    void Restyle(F change) {
        TextStyle s = style;
        change(s);
        SetStyle(std::move(s));
    }

    Vec2 PreferredSize(float width = 0) const;  // wrapped at `width` when that is above 0
    float DrawnSize() const;                    // the font size that automatic sizing chose; for tests
    Area CaretBefore(int letter) const;         // a line without width, in the rectangle's units

    /// One drawn letter, for animations: four vertices from `first`, in the order lower left, upper left, upper right,
    /// lower right. Spaces are included but not visible.
    struct Letter {
        char32_t code = 0;
        bool visible = false;
        int first = 0;
        int line = 0;
    };
    std::span<const Letter> Letters();  // lays out the text first if needed
    std::span<UiVertex> Vertices();
    void VerticesChanged();  // shows the edited vertices, until the text changes

    /// Changes the texts of all labels with `tags` just before they are laid out. Labels that are already shown need
    /// LayOutAgain() to use a new function.
    static std::function<std::string(const std::string&)>& PreprocessAll();
    void LayOutAgain();

    Label();
    ~Label() override;

private:
    void Fill(UiMesh& mesh) override;
    const Texture* PictureTexture() const override;  // of the sprites among the letters
    std::string text;
    TextStyle style;
    struct Layout;
    std::unique_ptr<Layout> layout;
};

}  // namespace Vorlane
