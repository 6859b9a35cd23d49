/*
 * Turns anchored places into sizes, matrices and hit tests. A Place mixes shares of the parent
 * with fixed units; a Rect resolves it on request by climbing from one ancestor with a Rect to the
 * next, up to a root where a Canvas supplies the screen size and scale. Sizes and matrices are
 * worked out afresh in each call, so they cost a walk up the tree. The setters end in Set(), which
 * drops equal values, marks the rectangle as moved and raises a counter shared by the rectangles.
 */
#include "engine/ui/Rect.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

uint64_t placesWritten = 0;

// The point that `position` counts from, in shares of the parent. Between spread anchors it lies
// as far along as the pivot lies in the rectangle.
Vec2 AnchorPoint(const Place& place) {
    return place.anchorMin + (place.anchorMax - place.anchorMin) * place.pivot;
}

}  // namespace

// Relies on the order of Anchor: three to a row, from the top. Right is 5, so 5 % 3 = 2 gives x =
// 1, and 5 / 3 = 1 in whole numbers gives y = 0.5.
Vec2 Fraction(Anchor anchor) {
    const int index = int(anchor);
    return {float(index % 3) / 2, 1 - float(index / 3) / 2};
}

Place At(Anchor anchor, Vec2 size, Vec2 position) {
    const Vec2 share = Fraction(anchor);
    return {share, share, share, position, size};
}
Place Around(Vec2 share, Vec2 size, Vec2 position) {
    return {share, share, {0.5f, 0.5f}, position, size};
}
Place Fill(float inset) {
    return Fill(inset, inset, inset, inset);
}
Place Fill(float left, float bottom, float right, float top) {
    // Unequal insets shift the middle by half their difference. With 10 left and 30 right,
    // position is -10 and size -40: in a parent 200 wide the rectangle runs from 10 to 170.
    return {{0, 0}, {1, 1}, {0.5f, 0.5f}, {(left - right) / 2, (bottom - top) / 2}, {-left - right, -bottom - top}};
}
Place FromTop(float away, float high, float inset) {
    return {{0, 1}, {1, 1}, {0.5f, 1}, {0, -away}, {-2 * inset, high}};
}
Place FromBottom(float away, float high, float inset) {
    return {{0, 0}, {1, 0}, {0.5f, 0}, {0, away}, {-2 * inset, high}};
}
Place Share(float x0, float y0, float x1, float y1) {
    return {{x0, y0}, {x1, y1}, {0.5f, 0.5f}, {0, 0}, {0, 0}};
}

Vec2 SizeIn(const Place& place, Vec2 parentSize) {
    return parentSize * (place.anchorMax - place.anchorMin) + place.size;
}

Mat4 StepToParent(const Rect& rect, Vec2 parentSize, Vec2 parentPivot) {
    const Place& place = rect.Where();
    // Counted from the parent's pivot, because that is the origin of the parent's Local().
    const Vec2 pivot = parentSize * (AnchorPoint(place) - parentPivot) + place.position;
    const SceneObject& object = rect.Object();
    const Vec3 scale = object.LocalScale();
    Mat4 step{1};
    if (object.LocalRotation() != NoTurn) step = glm::mat4_cast(object.LocalRotation());
    // Scaling the columns after the rotation means that a point is scaled along its own axes first
    // and turned afterwards. The offset goes in last and is affected by neither.
    step[0] *= scale.x;
    step[1] *= scale.y;
    step[2] *= scale.z;
    step[3] = Vec4(pivot, 0, 1);
    return step;
}

uint64_t PlacesWritten() {
    return placesWritten;
}

Rect* RectOf(const SceneObject& object) {
    // Compares exact types, so an object of a class derived from Rect isn't found.
    for (Component* component : object.Components())
        if (typeid(*component) == typeid(Rect)) return static_cast<Rect*>(component);
    return nullptr;
}

void UiComponent::OnEnabled() {
    UiTreeChanged();
}
void UiComponent::OnDisabled() {
    UiTreeChanged();
}

void Rect::Set(const Place& to) {
    // Ignores unchanged values: fitters write them in every frame, which would trigger a layout each time.
    if (place == to) return;
    place = to;
    moved = true;
    ++placesWritten;
}

void Rect::SetAnchors(Vec2 min, Vec2 max) {
    Set({min, max, place.pivot, place.position, place.size});
}
void Rect::SetPivot(Vec2 pivot) {
    Set(place.WithPivot(pivot));
}
void Rect::SetPosition(Vec2 position) {
    Set({place.anchorMin, place.anchorMax, place.pivot, position, place.size});
}
void Rect::SetSize(Vec2 size) {
    Set({place.anchorMin, place.anchorMax, place.pivot, place.position, size});
}

void Rect::SetWidth(float width) {
    // `size` only adds to the distance between the anchors, so it changes by the difference: from
    // a real width of 150 to 120, a size of -50 becomes -80.
    SetSize({place.size.x + width - Size().x, place.size.y});
}
void Rect::SetHeight(float height) {
    SetSize({place.size.x, place.size.y + height - Size().y});
}

Vec2 Rect::OffsetMin() const {
    return place.position - place.size * place.pivot;
}
Vec2 Rect::OffsetMax() const {
    return place.position + place.size * (Vec2(1) - place.pivot);
}
void Rect::SetOffsets(Vec2 min, Vec2 max) {
    const Vec2 size = max - min;
    Set({place.anchorMin, place.anchorMax, place.pivot, min + size * place.pivot, size});
}

Rect* Rect::ParentRect() const {
    // Objects without a Rect are passed over, and their scale and rotation don't enter
    // LocalToPixels().
    for (const SceneObject* parent = Object().Parent(); parent; parent = parent->Parent())
        if (Rect* rect = RectOf(*parent)) return rect;
    return nullptr;
}

Area Rect::Local() const {
    // Anchors count only below another Rect. A root with a Canvas covers the screen in canvas
    // units, so 1920 pixels at scale 2 are 960; another root takes `size` as it is.
    Vec2 size = place.size;
    if (const Rect* parent = ParentRect())
        size = SizeIn(place, parent->Size());
    else if (const Canvas* canvas = Get<Canvas>())
        size = Screen::Size() / canvas->Scale();
    return {-size.x * place.pivot.x, -size.y * place.pivot.y, size.x, size.y};
}

Mat4 Rect::LocalToPixels() const {
    if (const Rect* parent = ParentRect())
        return parent->LocalToPixels() * StepToParent(*this, parent->Size(), parent->Where().pivot);
    const Canvas* canvas = Get<Canvas>();
    const float scale = canvas ? canvas->Scale() : 1;
    Mat4 toPixels = glm::scale(Mat4(1), Vec3(scale));
    // Moves the root's lower left corner, which is at -size * pivot, to pixel (0, 0).
    toPixels[3] = Vec4(Size() * place.pivot * scale, 0, 1);
    return toPixels;
}

std::array<Vec2, 4> Rect::Corners() const {
    const Mat4 toPixels = LocalToPixels();
    const Area area = Local();
    auto corner = [&](float x, float y) { return Vec2(toPixels * Vec4(x, y, 0, 1)); };
    return {corner(area.x, area.y), corner(area.x, area.YMax()), corner(area.XMax(), area.YMax()),
            corner(area.XMax(), area.y)};
}

Area BoxAround(const Mat4& toPixels, Area area) {
    const Vec2 middle = Vec2(toPixels * Vec4(area.Centre(), 0, 1));
    // Adds up how far both half axes reach in x and y. An area of 100 by 20 after a quarter turn
    // reaches 10 and 50, so its box is 20 by 100.
    const Vec2 reach = glm::abs(Vec2(toPixels[0])) * (area.width / 2) + glm::abs(Vec2(toPixels[1])) * (area.height / 2);
    return {middle.x - reach.x, middle.y - reach.y, 2 * reach.x, 2 * reach.y};
}

Area Overlap(Area a, Area b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.0f, std::min(a.XMax(), b.XMax()) - x), std::max(0.0f, std::min(a.YMax(), b.YMax()) - y)};
}

std::optional<Vec2> ToLocal(const Mat4& toPixels, Vec2 pixel) {
    const Vec2 right(toPixels[0]), up(toPixels[1]), from = pixel - Vec2(toPixels[3]);
    const float size = right.x * up.y - right.y * up.x;
    // The negated comparison also catches NaN, which would pass a plain "less than" test.
    if (!(std::abs(size) > 1e-12f)) return std::nullopt;  // seen edge on, or scaled to nothing
    return Vec2((from.x * up.y - from.y * up.x) / size, (right.x * from.y - right.y * from.x) / size);
}

std::optional<Vec2> Rect::ToLocal(Vec2 pixel) const {
    return Vorlane::ToLocal(LocalToPixels(), pixel);
}

bool Rect::Contains(Vec2 pixel) const {
    const auto local = ToLocal(pixel);
    // Compares in local space, so scaled and turned rectangles are hit exactly, not by their
    // bounding box.
    return local && Local().Contains(*local);
}

}  // namespace Vorlane
