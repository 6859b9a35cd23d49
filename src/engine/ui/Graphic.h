#pragma once
// The visible parts of an interface. A graphic that changed fills its UiMesh again, in the units of its rectangle.

#include <memory>
#include <vector>

#include "base/Color.h"
#include "engine/Texture.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

/// How a triangle is coloured: by its vertices only, by a texture, or by a glyph's distance field.
enum Paint : uint8_t { PlainPaint = 1, PicturePaint = 2, LetterPaint = 4, NoPaint = 0 };

struct UiVertex {
    Vec2 position{0}, uv{0};
    Color32 color;
    Color32 outline{0, 0, 0, 0};
    Paint paint = PicturePaint;            // plain where the graphic has no texture
    uint8_t outlineWidth = 0, dilate = 0;  // of a glyph; shares of the field's reach, 255 = 1
};

struct UiMesh {
    std::vector<UiVertex> vertices;
    std::vector<uint16_t> triangles;

    void Clear() { vertices.clear(), triangles.clear(); }
    void Quad(Area area, Area uv, Color32 color);
    uint16_t Vertex(Vec2 position, Color32 color, Vec2 uv = Vec2(0));
    void Triangle(uint16_t a, uint16_t b, uint16_t c);
};

class Graphic : public UiComponent {
public:
    const Color& GetColor() const { return color; }
    virtual void SetColor(Color c);
    float Alpha() const { return color.a; }
    void SetAlpha(float a) { SetColor(color.WithAlpha(a)); }
    /// Whether touches stop here. A fully transparent graphic still catches them.
    bool CatchesTouches() const { return catchesTouches; }
    void SetCatchesTouches(bool on) { catchesTouches = on; }
    Rect& GetRect() const;
    /// Call after a change: the graphic is filled again before the next frame.
    void SetDirty();
    /// A finer test than the rectangle, in the rectangle's own units.
    virtual bool Hit(Vec2 /*local*/) const { return true; }

protected:
    friend class UiWorld;
    friend class CanvasBuilder;
    virtual void Fill(UiMesh& mesh) = 0;
    virtual const Texture* PictureTexture() const { return nullptr; }  // null: plain colour, or the glyph atlas
    /// True while a group, tint or mask may make the graphic partly transparent. While it is false, Fill may skip
    /// layers that others hide. Set `layered` to have Fill called again when this changes.
    bool Faded() const { return faded; }
    /// Sets a field that Fill reads.
    template <class T>
    void Change(T& field, T to) {
        if (field == to) return;
        field = std::move(to);
        SetDirty();
    }
    void OnEnabled() override;
    void OnRectChanged() override;

    Color color;
    bool catchesTouches = true;
    bool layered = false;

private:
    friend class Selectable;
    void PreparePicture();
    void SetTint(Color t);  // multiplies the colours without calling Fill again
    UiMesh mesh;            // what Fill made last
    Color tint;
    bool stale = true, remeasure = true, tinted = false, faded = false;
};

enum class ImageMode { Simple, Sliced, Tiled, FillHorizontal, FillVertical, FillRadial };

/// A sprite, or without one a plain rectangle.
class Image : public Graphic {
public:
    const std::shared_ptr<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(std::shared_ptr<Sprite> s) { Change(sprite, std::move(s)); }
    ImageMode Mode() const { return mode; }
    void SetMode(ImageMode m) { Change(mode, m); }
    /// False leaves a sliced frame hollow.
    void SetFillCentre(bool on) { Change(fillCentre, on); }
    /// Fits the picture inside the rectangle, aligned by its pivot.
    void SetKeepAspect(bool on) { Change(keepAspect, on); }
    /// The drawn border is border pixels × 100 / (pixels per unit × m).
    void SetBorderMultiplier(float m) { Change(borderMultiplier, m); }
    float BorderMultiplier() const { return borderMultiplier; }
    /// From the left, from the bottom, or clockwise from the top.
    void SetFillAmount(float share) { Change(fillAmount, Clamp01(share)); }
    float FillAmount() const { return fillAmount; }  // for tests

private:
    friend class CanvasBuilder;
    void Fill(UiMesh& mesh) override;
    const Texture* PictureTexture() const override;
    Area DrawnArea() const;  // the rectangle, or less of it to keep the aspect
    std::shared_ptr<Sprite> sprite;
    ImageMode mode = ImageMode::Simple;
    float borderMultiplier = 1, fillAmount = 1;
    bool fillCentre = true, keepAspect = false;
};

/// Any texture, or a part of it. Nothing while it has none.
class RawImage : public Graphic {
public:
    void SetTexture(std::shared_ptr<Texture> t) { Change(texture, std::move(t)); }
    const std::shared_ptr<Texture>& GetTexture() const { return texture; }  // for tests
    void SetUv(Area to) { Change(uv, to); }

private:
    void Fill(UiMesh& mesh) override;
    const Texture* PictureTexture() const override { return texture.get(); }
    std::shared_ptr<Texture> texture;
    Area uv{0, 0, 1, 1};
};

/// Draws copies of its object's graphic behind that graphic: one for a shadow, four for an outline.
class Shadow : public UiComponent {
public:
    Color color{0, 0, 0, 0.5f};
    Vec2 offset{1, -1};
};
class Outline : public UiComponent {
public:
    Color color{0, 0, 0, 0.5f};
    Vec2 offset{1, -1};
};

/// Clips what lies below it to its rectangle, drawing and touches alike. Canvases with their own order aren't clipped.
class RectMask : public UiComponent {};
/// Clips what lies below it to the shape of the image on the same object, with soft edges. Of nested shapes, only the
/// two innermost apply. Touches are clipped to the image's rectangle.
class ShapeMask : public UiComponent {
public:
    bool showsShape = true;
};

}  // namespace Vorlane
