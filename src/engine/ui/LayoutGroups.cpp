/*
 * Sizes and places the children of rows, columns and grids. Preferred() tells what a group would
 * like for itself, and Arrange() places the children in the rectangle it has. Rows and columns
 * treat each axis through a Line, which shares the room along the group and offers each child the
 * full room across it; grids use a fixed cell. Distances count from the upper left corner until
 * PlaceChild() turns them into anchored positions.
 */
#include <algorithm>
#include <cmath>

#include "engine/ui/PreferredSizes.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

std::vector<Rect*> ChildrenOf(const LayoutGroup& group) {
    std::vector<Rect*> children;
    for (SceneObject* child : group.Object().Children()) {
        if (!child->ActiveSelf() || child->Destroyed()) continue;
        Rect* rect = RectOf(*child);
        const auto* element = rect ? child->Get<LayoutElement>() : nullptr;
        if (rect && !(element && element->Enabled() && element->ignored)) children.push_back(rect);
    }
    return children;
}

Vec2 Sum(const Padding& padding) {
    return {padding.left + padding.right, padding.top + padding.bottom};
}

/// Lays a child's edge at a distance from the group's upper left corner.
void PlaceChild(Rect& child, int axis, float from, float size, float scale) {
    Place place = child.Where();
    place.anchorMin[axis] = place.anchorMax[axis] = axis == 0 ? 0.0f : 1.0f;
    place.size[axis] = size;
    const float pivot = place.pivot[axis];
    // At distance 10, a size of 40 with the pivot in the middle gives x = 30, or y = -30 because y
    // points upwards. The scale counts because a child is scaled about its pivot.
    place.position[axis] = axis == 0 ? from + size * pivot * scale : -from - size * (1 - pivot) * scale;
    child.Set(place);
}

/// One direction of a row or column.
struct Line {
    const LinearGroup& group;
    int axis;
    bool control = axis == 0 ? group.controlWidth : group.controlHeight;
    bool expand = axis == 0 ? group.expandWidth : group.expandHeight;
    float paddingBefore = axis == 0 ? group.padding.left : group.padding.top;
    float align = axis == 0 ? Fraction(group.align).x : 1 - Fraction(group.align).y;

    struct Child {
        float minimum, preferred, flexible, scale;
    };
    Child Measure(const Rect& rect) const {
        Child child{};
        if (control) {
            const PreferredSizes sizes = PreferredSizesOf(rect);
            child = {sizes.minimum[axis], sizes.preferred[axis], sizes.flexible[axis], 1};
        } else {
            // A size that the group doesn't control can't shrink or grow. With `expand` the child
            // still gets a larger slot, in which PlaceIn() aligns it.
            child.minimum = child.preferred = rect.Size()[axis];
        }
        child.scale = group.useChildScale ? rect.Object().LocalScale()[axis] : 1;
        if (expand) child.flexible = std::max(child.flexible, 1.0f);
        return child;
    }

    void PlaceIn(Rect& rect, const Child& child, float from, float room) const {
        if (control) return PlaceChild(rect, axis, from, room, child.scale);
        const float size = rect.Size()[axis];
        PlaceChild(rect, axis, from + (room - size) * child.scale * align, size, child.scale);
    }

    void ArrangeAlong(const std::vector<Rect*>& children, float room) const {
        std::vector<Child> measured;
        float minimum = 0, preferred = 0, flexible = 0;
        for (const Rect* rect : children) {
            const Child& child = measured.emplace_back(Measure(*rect));
            minimum += child.minimum * child.scale;
            preferred += child.preferred * child.scale;
            flexible += child.flexible;
        }
        // `children` must not be empty, or size() - 1 would wrap around; Arrange() returns before
        // that.
        room -= group.spacing * float(children.size() - 1);
        // Room for 150 between a minimum of 100 and a preferred 200 gives 0.5, so each child gets
        // a size halfway between its own two. Equal sums would leave no range to interpolate in.
        const float share = minimum == preferred ? 1 : InverseLerp(minimum, preferred, room);
        const float surplus = std::max(0.0f, room - preferred);
        // Flexible children use up the surplus. Without them the whole line is aligned in it: a
        // surplus of 100 with `align` 0.5 starts 50 later.
        float at = paddingBefore + (flexible > 0 ? 0 : surplus * align);
        for (size_t i = 0; i < children.size(); ++i) {
            const Child& child = measured[i];
            float size = Lerp(child.minimum, child.preferred, share);
            // A surplus of 100 over children with flexible 1 and 3 gives them 25 and 75. It is
            // divided by the scale because `at` advances by the scaled size, and 1e-4 avoids
            // dividing by zero.
            if (flexible > 0) size += child.flexible * surplus / flexible / std::max(child.scale, 1e-4f);
            PlaceIn(*children[i], child, at, size);
            at += size * child.scale + group.spacing;
        }
    }

    void ArrangeAcross(const std::vector<Rect*>& children, float room) const {
        for (Rect* rect : children) {
            const Child child = Measure(*rect);
            const float most = child.flexible > 0 ? room : child.preferred;
            // With minimum 20 and preferred 60, room for 100 gives 60, and room for 10 gives 20,
            // which sticks out. A flexible child would fill the 100.
            const float size = std::max(child.minimum, std::min(room, most));
            PlaceIn(*rect, child, paddingBefore + (room - size * child.scale) * align, size);
        }
    }
};

}  // namespace

Vec2 LinearGroup::Preferred() const {
    const std::vector<Rect*> children = ChildrenOf(*this);
    Vec2 size(0);
    for (int axis : {0, 1}) {
        const Line line{*this, axis};
        const bool along = axis == int(vertical);
        for (const Rect* rect : children) {
            const Line::Child child = line.Measure(*rect);
            const float one = child.preferred * child.scale;
            size[axis] = along ? size[axis] + one : std::max(size[axis], one);
        }
        if (along && !children.empty()) size[axis] += spacing * float(children.size() - 1);
    }
    return size + Sum(padding);
}

void LinearGroup::Arrange() {
    const std::vector<Rect*> children = ChildrenOf(*this);
    const Rect* rect = RectOf(Object());
    if (children.empty() || !rect) return;
    const Vec2 room = rect->Size() - Sum(padding);
    // x comes first, so that heights are measured with the new widths in place.
    for (int axis : {0, 1}) {
        const Line line{*this, axis};
        if (axis == int(vertical))
            line.ArrangeAlong(children, room[axis]);
        else
            line.ArrangeAcross(children, room[axis]);
    }
}

namespace {

int ColumnsThatFit(const GridGroup& grid, float width) {
    // Columns have one gap fewer than cells, so one spacing is added before dividing: width 320,
    // cell 100 and spacing 10 give 330 / 110 = 3. The 0.001 absorbs rounding errors.
    const float room = width - Sum(grid.padding).x + grid.spacing.x + 0.001f;
    return std::max(1, int(std::floor(room / std::max(grid.cell.x + grid.spacing.x, 0.001f))));
}

Vec2 GridSize(const GridGroup& grid, int columns, int rows) {
    const Vec2 count{float(columns), float(rows)};
    return glm::max(count * (grid.cell + grid.spacing) - grid.spacing, Vec2(0));
}

}  // namespace

Vec2 GridGroup::Preferred() const {
    const int count = int(ChildrenOf(*this).size());
    const Rect* rect = RectOf(Object());
    // Without fixed columns it asks for the width of a nearly square grid, 4 columns for 10
    // children, but for the height that its present width leads to: if 3 columns fit, (10 + 2) / 3
    // = 4 rows.
    const int wide = columns > 0 ? columns : int(std::ceil(std::sqrt(float(count))));
    const int real = columns > 0 ? columns : ColumnsThatFit(*this, rect ? rect->Size().x : 0);
    return Vec2(GridSize(*this, wide, 1).x, GridSize(*this, 1, (count + real - 1) / real).y) + Sum(padding);
}

void GridGroup::Arrange() {
    const std::vector<Rect*> children = ChildrenOf(*this);
    const Rect* rect = RectOf(Object());
    if (children.empty() || !rect) return;
    const int wide = columns > 0 ? columns : ColumnsThatFit(*this, rect->Size().x);
    // Fewer children than columns are aligned as a narrower block: 2 children in 4 columns count
    // as 2 wide.
    const int used = std::min(wide, int(children.size())), rows = (int(children.size()) + wide - 1) / wide;
    const Vec2 free = rect->Size() - Sum(padding) - GridSize(*this, used, rows);
    const Vec2 share = Fraction(align);
    const Vec2 first{padding.left + free.x * share.x, padding.top + free.y * (1 - share.y)};
    for (size_t i = 0; i < children.size(); ++i) {
        // Fills row by row: with 3 columns, child 7 goes to column 1 of row 2, all counted from 0.
        const Vec2 from = first + Vec2(i % size_t(wide), i / size_t(wide)) * (cell + spacing);
        PlaceChild(*children[i], 0, from.x, cell.x, 1);
        PlaceChild(*children[i], 1, from.y, cell.y, 1);
    }
}

}  // namespace Vorlane
