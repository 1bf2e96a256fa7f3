/*
 * Computes how much room interface elements ask for and places children in rows, columns or grids
 * by it. An element reports min, preferred and flexible sizes for one axis; LayoutUtility merges
 * the reports on an object, and a group adds up those of its children into a report of its own, so
 * that groups can nest. SetLayout then works on one axis at a time, reading the rectangle's
 * current size and writing the children's rectangles, or the object's own in the case of
 * ContentSizeFitter. The SetDirty methods only hand the rectangle to CanvasUpdates and compute
 * nothing themselves.
 */
#include "engine/ui/Layout.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasUpdates.h"

#include <algorithm>
#include <cmath>

namespace Engine {

REFLECT(RectOffset, NoBase, FIELD(left), FIELD(right), FIELD(top), FIELD(bottom))
REFLECT(LayoutElement, UIBehaviour, FIELD(ignoreLayout), FIELD(minWidth), FIELD(minHeight), FIELD(preferredWidth),
        FIELD(preferredHeight), FIELD(flexibleWidth), FIELD(flexibleHeight), FIELD(layoutPriority))
REFLECT(LayoutGroup, UIBehaviour, FIELD(padding), FIELD(childAlignment))
REFLECT(HorizontalOrVerticalLayoutGroup, LayoutGroup, FIELD(spacing), FIELD(childForceExpandWidth),
        FIELD(childForceExpandHeight), FIELD(childControlWidth), FIELD(childControlHeight), FIELD(reverseArrangement))
REFLECT(HorizontalLayoutGroup, HorizontalOrVerticalLayoutGroup)
REFLECT(VerticalLayoutGroup, HorizontalOrVerticalLayoutGroup)
REFLECT(GridLayoutGroup, LayoutGroup, FIELD(cellSize), FIELD(spacing), FIELD(startAxis), FIELD(constraint),
        FIELD(constraintCount))
REFLECT(ContentSizeFitter, UIBehaviour, FIELD(horizontalFit), FIELD(verticalFit))

namespace {

float Along(Vector2 vector, Axis axis) {
    return axis == Axis::Horizontal ? vector.x : vector.y;
}

} // namespace

// Assigning the public size fields does not come through here; only enabling and disabling do.
// Code that changes a field on a live element has to call this for the new value to be asked for.
void LayoutElement::SetDirty() {
    CanvasUpdates::MarkLayoutForRebuild(GetRectTransform());
}

// Settles min, preferred and flexible separately, so they may come from different components. If
// one of priority 0 asks for min 20 and preferred 160, and one of priority 1 asks only for
// preferred 100, the result is min 20 and preferred 100.
LayoutSizes LayoutUtility::GetSizes(const RectTransform& element, Axis axis) {
    LayoutSizes sizes;
    // Starting at -1 lets the default priority 0 win at once; a component with a priority below -1
    // is never heard.
    LayoutSizes priorities{-1, -1, -1};
    for (const ILayoutElement* asking : element.GetSceneObject().GetComponents<ILayoutElement>()) {
        if (!dynamic_cast<const Component*>(asking)->IsActiveAndEnabled())
            continue;
        const LayoutSizes asked = asking->GetLayoutSizes(axis);
        const auto priority = static_cast<float>(asking->LayoutPriority());
        for (float LayoutSizes::* value : {&LayoutSizes::min, &LayoutSizes::preferred, &LayoutSizes::flexible}) {
            // A negative value is no opinion, so it must not raise the priority and shut out a
            // lower component that does have one.
            if (asked.*value < 0 || priority < priorities.*value)
                continue;
            // A higher priority replaces the value even with a smaller one; on a tie the larger
            // value wins.
            sizes.*value = priority > priorities.*value ? asked.*value : std::max(sizes.*value, asked.*value);
            priorities.*value = priority;
        }
    }
    return {std::max(0.0f, sizes.min), std::max(0.0f, sizes.preferred), std::max(0.0f, sizes.flexible)};
}

void LayoutGroup::SetDirty() {
    CanvasUpdates::MarkLayoutForRebuild(GetRectTransform());
}

// Keeps the order of the transform's children, which is the order of placing. It tests the child's
// own active flag, not that of its ancestors, so a group under an inactive parent still counts its
// children.
std::vector<RectTransform*> LayoutGroup::Children() const {
    std::vector<RectTransform*> children;
    for (const Transform* child : GetTransform().Children()) {
        const SceneObject& object = child->GetSceneObject();
        const auto* element = object.GetComponent<LayoutElement>();
        if (!object.IsActiveSelf() || (element && element->ignoreLayout))
            continue;
        if (auto* rectangle = object.GetComponent<RectTransform>())
            children.push_back(rectangle);
    }
    return children;
}

float LayoutGroup::Padding(Axis axis) const {
    return static_cast<float>(axis == Axis::Horizontal ? padding.left + padding.right : padding.top + padding.bottom);
}

// The anchors are numbered row by row in threes, so the remainder is the column and the quotient
// the row. MiddleRight is 5: 5 % 3 = 2 gives 1 across, 5 / 3 = 1 gives 0.5 down.
float LayoutGroup::Alignment(Axis axis) const {
    const int anchor = static_cast<int>(childAlignment);
    return static_cast<float>(axis == Axis::Horizontal ? anchor % 3 : anchor / 3) / 2;
}

// The required space must come without padding, which is taken off here. With width 300, padding
// 10 on both sides and 200 required, 80 are left over; centred, the start is 10 + 40 = 50. If the
// children need too much, the surplus is negative and centred children stick out on both sides.
float LayoutGroup::StartOffset(Axis axis, float requiredSpace) const {
    const float surplus = Along(GetRectTransform().Size(), axis) - requiredSpace - Padding(axis);
    return static_cast<float>(axis == Axis::Horizontal ? padding.left : padding.top) + surplus * Alignment(axis);
}

// Positions count from the left or from the top downwards, although y points up in RectTransform.
// The child's anchors on this axis are moved to that edge, whatever they were before.
void LayoutGroup::Place(RectTransform& child, Axis axis, float position, float size) {
    child.SetInsetAndSizeFromParentEdge(axis == Axis::Horizontal ? RectTransform::Edge::Left : RectTransform::Edge::Top,
                                        position, size);
}

void LayoutGroup::Place(RectTransform& child, Axis axis, float position) {
    Place(child, axis, position, Along(child.Size(), axis));
}

// A child whose size is not controlled asks for exactly what it has now, so it can neither shrink
// nor grow. Forced expansion still gives it a flexible share: its slot grows and the child is only
// aligned within it.
LayoutSizes HorizontalOrVerticalLayoutGroup::ChildSizes(const RectTransform& child, Axis axis) const {
    LayoutSizes sizes;
    if (Controls(axis)) {
        sizes = LayoutUtility::GetSizes(child, axis);
        sizes.preferred = std::max(sizes.min, sizes.preferred);
    } else {
        sizes.min = sizes.preferred = Along(child.Size(), axis);
        sizes.flexible = 0;
    }
    if (axis == Axis::Horizontal ? childForceExpandWidth : childForceExpandHeight)
        sizes.flexible = std::max(sizes.flexible, 1.0f);
    return sizes;
}

// Sums the children along the main axis and takes the largest across it. Three children of
// preferred 50 with spacing 10 and padding 5 on both sides make 150 + 20 + 10 = 180.
LayoutSizes HorizontalOrVerticalLayoutGroup::GetLayoutSizes(Axis axis) const {
    LayoutSizes total{0, 0, 0};
    const std::vector<RectTransform*> children = Children();
    for (const RectTransform* child : children) {
        const LayoutSizes sizes = ChildSizes(*child, axis);
        if (axis == MainAxis()) {
            total.min += sizes.min;
            total.preferred += sizes.preferred;
            total.flexible += sizes.flexible;
        } else {
            total.min = std::max(total.min, sizes.min);
            total.preferred = std::max(total.preferred, sizes.preferred);
            total.flexible = std::max(total.flexible, sizes.flexible);
        }
    }
    // Without the check for no children, size() - 1 would wrap around to a huge unsigned number.
    const float gaps = axis == MainAxis() && !children.empty() ? spacing * static_cast<float>(children.size() - 1) : 0;
    total.min += Padding(axis) + gaps;
    total.preferred = std::max(total.min, total.preferred + Padding(axis) + gaps);
    return total;
}

void HorizontalOrVerticalLayoutGroup::SetLayout(Axis axis) {
    if (axis == MainAxis())
        SetAlong(axis);
    else
        SetAcross(axis);
}

// Gives the children their room independently of one another. With size 200 and padding 20 in all,
// a flexible child gets 180, one that prefers 100 without flexing gets 100, and one with a min of
// 190 gets 190 and overflows.
void HorizontalOrVerticalLayoutGroup::SetAcross(Axis axis) {
    const float size = Along(GetRectTransform().Size(), axis), inner = size - Padding(axis);
    for (RectTransform* child : Children()) {
        const LayoutSizes sizes = ChildSizes(*child, axis);
        const float most = sizes.flexible > 0 ? size : sizes.preferred;
        const float space = std::max(sizes.min, std::min(inner, most));
        const float start = StartOffset(axis, space);
        if (Controls(axis))
            Place(*child, axis, start, space);
        else
            Place(*child, axis, start + (space - Along(child->Size(), axis)) * Alignment(axis));
    }
}

// Hands out the size in one of two ways. Above the preferred total, the surplus goes by flexible
// shares: 200 left over for shares 1 and 3 adds 50 and 150. Below it, the children lie equally far
// between min and preferred: two with min 50 and preferred 100 in a size of 150 get a share of
// 0.5, so 75 each.
void HorizontalOrVerticalLayoutGroup::SetAlong(Axis axis) {
    const float size = Along(GetRectTransform().Size(), axis);
    const LayoutSizes total = GetLayoutSizes(axis);
    const float surplus = size - total.preferred;
    float position = static_cast<float>(axis == Axis::Horizontal ? padding.left : padding.top);
    float perFlexible = 0;
    if (surplus > 0 && total.flexible > 0)
        perFlexible = surplus / total.flexible;
    else if (surplus > 0)
        position = StartOffset(axis, total.preferred - Padding(axis));
    const float share = Mathf::InverseLerp(total.min, total.preferred, size);
    std::vector<RectTransform*> children = Children();
    // Turns round a local list only; the order of the transforms stays.
    if (reverseArrangement)
        std::reverse(children.begin(), children.end());
    for (RectTransform* child : children) {
        const LayoutSizes sizes = ChildSizes(*child, axis);
        const float space = Mathf::Lerp(sizes.min, sizes.preferred, share) + sizes.flexible * perFlexible;
        if (Controls(axis))
            Place(*child, axis, position, space);
        else
            Place(*child, axis, position + (space - Along(child->Size(), axis)) * Alignment(axis));
        // Moves on by the slot, not by the child's own size, which may differ when the group does
        // not control it.
        position += space + spacing;
    }
}

// With a fixed row count this rounds up: 7 children in 3 rows need (7 + 2) / 3 = 3 columns.
int GridLayoutGroup::Columns(int count, float width) const {
    if (constraint == Constraint::FixedColumnCount)
        return std::max(1, constraintCount);
    if (constraint == Constraint::FixedRowCount)
        return std::max(1, (count + constraintCount - 1) / std::max(1, constraintCount));
    const float step = cellSize.x + spacing.x;
    // The last column needs no gap after it, so one spacing is added to the width: cells of 100
    // with gaps of 10 in 320 give 330 / 110 = 3. The 0.001 keeps a rounding error from costing a
    // column that just fits.
    return step <= 0 ? count
                     : std::max(1, static_cast<int>(
                                       std::floor((width - Padding(Axis::Horizontal) + spacing.x + 0.001f) / step)));
}

// The height follows from the columns that fit into the current width, so with a flexible
// constraint the width has to be set before the height is asked for. Flexible stays at -1, as the
// cells do not grow.
LayoutSizes GridLayoutGroup::GetLayoutSizes(Axis axis) const {
    const int count = static_cast<int>(Children().size());
    const int columns = Columns(count, GetRectTransform().Size().x);
    const auto sizeOf = [&](int cells) {
        const float gap = Along(spacing, axis);
        return Padding(axis) + (Along(cellSize, axis) + gap) * static_cast<float>(cells) - (cells > 0 ? gap : 0);
    };
    if (axis == Axis::Vertical) {
        const float height = sizeOf((count + columns - 1) / columns);
        return {height, height, -1};
    }
    if (constraint != Constraint::Flexible)
        return {sizeOf(columns), sizeOf(columns), -1};
    // The width is what is being asked for here, so the current one cannot decide. The least is
    // one column, and the preferred is a nearly square grid: 7 children make 3 columns.
    return {sizeOf(std::min(count, 1)), sizeOf(static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count))))), -1};
}

// Ignores what the children ask for and gives them the cell size. An axis sets only its own
// coordinate, so the other needs a second call.
void GridLayoutGroup::SetLayout(Axis axis) {
    const std::vector<RectTransform*> children = Children();
    const int count = static_cast<int>(children.size());
    const int columns = Columns(count, GetRectTransform().Size().x), rows = (count + columns - 1) / columns;
    const int cells = axis == Axis::Horizontal ? std::min(columns, count) : rows;
    const float step = Along(cellSize, axis) + Along(spacing, axis);
    const float start = StartOffset(axis, step * static_cast<float>(cells) - Along(spacing, axis));
    for (int i = 0; i < count; ++i) {
        // With 7 children in 3 columns and 3 rows, child 5 lands in column 2, row 1 when rows are
        // filled first, and in column 1, row 2 when columns are.
        const int column = startAxis == Axis::Horizontal ? i % columns : i / rows;
        const int row = startAxis == Axis::Horizontal ? i / columns : i % rows;
        Place(*children[i], axis, start + step * static_cast<float>(axis == Axis::Horizontal ? column : row),
              Along(cellSize, axis));
    }
}

void ContentSizeFitter::SetDirty() {
    CanvasUpdates::MarkLayoutForRebuild(GetRectTransform());
}

// The size comes from the layout elements on the same object, such as a group beside this fitter.
// A changed size reports back through OnRectTransformDimensionsChange and marks the layout again;
// this settles because SetSizeDelta returns early for an equal size.
void ContentSizeFitter::SetLayout(Axis axis) {
    const FitMode mode = axis == Axis::Horizontal ? horizontalFit : verticalFit;
    RectTransform& rectangle = GetRectTransform();
    if (mode != FitMode::Unconstrained)
        rectangle.SetSizeWithCurrentAnchors(axis, mode == FitMode::MinSize
                                                      ? LayoutUtility::GetMinSize(rectangle, axis)
                                                      : LayoutUtility::GetPreferredSize(rectangle, axis));
}

} // namespace Engine
