/*
 * Builds the meshes of graphics and notes what a change calls for. A new colour or rectangle marks
 * the mesh stale, SetDirty also asks for a new measurement and prepares the picture, and a tint
 * leaves the mesh alone.
 */
#include "engine/ui/Graphic.h"

#include "engine/ui/UiState.h"

namespace Vorlane {

void UiMesh::Quad(Area area, Area uv, Color32 color) {
    const uint16_t a = Vertex({area.x, area.y}, color, {uv.x, uv.y});
    const uint16_t b = Vertex({area.x, area.YMax()}, color, {uv.x, uv.YMax()});
    const uint16_t c = Vertex({area.XMax(), area.YMax()}, color, {uv.XMax(), uv.YMax()});
    const uint16_t d = Vertex({area.XMax(), area.y}, color, {uv.XMax(), uv.y});
    Triangle(a, b, c);
    Triangle(a, c, d);
}

// Returns the index for Triangle. It has 16 bits, so a mesh must stay within 65536 vertices.
uint16_t UiMesh::Vertex(Vec2 position, Color32 color, Vec2 uv) {
    vertices.push_back({.position = position, .uv = uv, .color = color});
    return uint16_t(vertices.size() - 1);
}

void UiMesh::Triangle(uint16_t a, uint16_t b, uint16_t c) {
    triangles.push_back(a);
    triangles.push_back(b);
    triangles.push_back(c);
}

void Graphic::SetColor(Color c) {
    if (color == c) return;
    color = c;
    stale = true;
}

void Graphic::SetTint(Color t) {
    if (tint == t) return;
    tint = t;
    tinted = true;
}

// Adds a Rect to the object if it has none, so even this const call can change the object.
Rect& Graphic::GetRect() const {
    Rect* rect = RectOf(Object());
    return rect ? *rect : Object().Add<Rect>();
}

void Graphic::SetDirty() {
    stale = true;
    remeasure = true;
    PreparePicture();
}

/// Pictures are decoded only when they are shown: much of a scene is hidden at first, and some of it always.
void Graphic::PreparePicture() {
    const Texture* picture = Running() ? PictureTexture() : nullptr;
    if (picture) picture->Prepare();
}

void Graphic::OnEnabled() {
    UiComponent::OnEnabled();
    stale = true;
    mesh.Clear();  // see WasSeen()
    // Catches up on a picture that was set while the graphic wasn't running, when SetDirty skipped
    // it.
    PreparePicture();
}
void Graphic::OnRectChanged() {
    stale = true;
}

void RawImage::Fill(UiMesh& mesh) {
    if (texture) mesh.Quad(GetRect().Local(), uv, Color32(GetColor()));
}

}  // namespace Vorlane
