/*
 * Lays out a text only when somebody needs the result, and turns it into quads. Shape() depends on
 * the text and style, Arrange() also on the rectangle and colour; the setters only clear `shaped`,
 * and the getters and Fill() bring up to date what they use. Edits made through Vertices()
 * therefore last until an Arrange() finds something changed.
 */
#include "engine/ui/Label.h"

#include "engine/ui/TextLayout.h"

namespace Vorlane {

struct Label::Layout {
    TextLayout text;
    bool shaped = false, arranged = false;
    Area box;
    Color32 color;

    void Shape(const Label& label);
    void Arrange(const Label& label);
};

void Label::Layout::Shape(const Label& label) {
    if (shaped) return;
    const bool preprocess = label.style.tags && PreprocessAll();
    text.SetText(preprocess ? PreprocessAll()(label.text) : label.text, label.style);
    shaped = true;
    // A new shape makes the old placement useless, so LayOutAgain() has to clear only one flag.
    arranged = false;
}

void Label::Layout::Arrange(const Label& label) {
    Shape(label);
    const Area now = label.GetRect().Local();
    const auto tint = Color32(label.color);
    if (arranged && now == box && tint == color) return;
    text.Arrange(now, tint);
    box = now;
    color = tint;
    arranged = true;
}

// Defined here, like the destructor, because unique_ptr needs the complete Layout to delete it.
Label::Label() : layout(std::make_unique<Layout>()) {}

Label::~Label() = default;

void Label::SetText(std::string newText) {
    if (newText == text) return;
    text = std::move(newText);
    LayOutAgain();
}

void Label::SetStyle(TextStyle newStyle) {
    if (newStyle == style) return;
    style = std::move(newStyle);
    LayOutAgain();
}

void Label::LayOutAgain() {
    layout->shaped = false;
    SetDirty();
}

// Only shapes and doesn't read the rectangle, so a layout can ask before the label has its final
// size.
Vec2 Label::PreferredSize(float width) const {
    layout->Shape(*this);
    return layout->text.Preferred(width);
}

float Label::DrawnSize() const {
    layout->Arrange(*this);
    return layout->text.Size();
}

Area Label::CaretBefore(int letter) const {
    layout->Arrange(*this);
    return layout->text.Caret(size_t(std::max(letter, 0)));
}

std::span<const Label::Letter> Label::Letters() {
    layout->Arrange(*this);
    return layout->text.placed;
}

std::span<UiVertex> Label::Vertices() {
    layout->Arrange(*this);
    return layout->text.vertices;
}

// Doesn't call LayOutAgain(), which would replace the edited vertices.
void Label::VerticesChanged() {
    SetDirty();
}

std::function<std::string(const std::string&)>& Label::PreprocessAll() {
    static std::function<std::string(const std::string&)> change;
    return change;
}

const Texture* Label::PictureTexture() const {
    layout->Shape(*this);
    return layout->text.HasSprites() ? InlineSprites::Sheet() : nullptr;
}

void Label::Fill(UiMesh& mesh) {
    layout->Arrange(*this);
    const std::vector<UiVertex>& vertices = layout->text.vertices;
    auto addQuads = [&](bool outlines) {
        for (size_t i = 0; i + 3 < vertices.size(); i += 4) {
            if (outlines && !vertices[i].outlineWidth) continue;
            // Corners are numbered from the mesh's present end: with 8 vertices there, the
            // triangles are 8, 9, 10 and 8, 10, 11.
            const auto first = uint16_t(mesh.vertices.size());
            for (size_t corner = i; corner < i + 4; ++corner) {
                mesh.vertices.push_back(vertices[corner]);
                // Changes the copy in the mesh; the layout's own vertices keep their outline for
                // the next Fill().
                if (!outlines) mesh.vertices.back().outlineWidth = 0;
            }
            for (int corner : {0, 1, 2, 0, 2, 3}) mesh.triangles.push_back(uint16_t(first + corner));
        }
    };
    // All letters are drawn again without outlines, because each outline covers a part of the letter before it.
    if (style.outline > 0) addQuads(true);
    addQuads(false);
}

}  // namespace Vorlane
