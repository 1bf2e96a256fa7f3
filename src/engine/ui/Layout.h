#pragma once

#include "engine/ui/UIBehaviour.h"

namespace Engine {

using Axis = RectTransform::Axis;

// What an element asks for along one axis. Below 0: it has no opinion.
struct LayoutSizes {
    float min = -1;
    float preferred = -1;
    float flexible = -1; // its share of the space that is left
};

class ILayoutElement {
public:
    virtual ~ILayoutElement() = default;
    virtual LayoutSizes GetLayoutSizes(Axis axis) const = 0;
    // The highest one of an object decides, value by value.
    virtual int LayoutPriority() const { return 0; }
};

// Sets sizes or places: its own, or those of its children.
class ILayoutController {
public:
    virtual ~ILayoutController() = default;
    virtual void SetLayout(Axis axis) = 0;
};

class LayoutElement : public UIBehaviour, public ILayoutElement {
    REFLECTED(LayoutElement)

public:
    LayoutSizes GetLayoutSizes(Axis axis) const override {
        return axis == Axis::Horizontal ? LayoutSizes{minWidth, preferredWidth, flexibleWidth}
                                        : LayoutSizes{minHeight, preferredHeight, flexibleHeight};
    }
    int LayoutPriority() const override { return layoutPriority; }
    void SetDirty();
    void OnEnable() override { SetDirty(); }
    void OnDisable() override { SetDirty(); }

    bool ignoreLayout = false;
    float minWidth = -1, minHeight = -1;
    float preferredWidth = -1, preferredHeight = -1;
    float flexibleWidth = -1, flexibleHeight = -1;
    int layoutPriority = 1;
};

class LayoutUtility {
public:
    // With 0 in place of what nobody asks for.
    static LayoutSizes GetSizes(const RectTransform& element, Axis axis);
    static float GetMinSize(const RectTransform& element, Axis axis) { return GetSizes(element, axis).min; }
    static float GetPreferredSize(const RectTransform& element, Axis axis) {
        const LayoutSizes sizes = GetSizes(element, axis);
        return std::max(sizes.min, sizes.preferred);
    }
};

struct RectOffset {
    REFLECTED_RECORD(RectOffset)
    int left = 0, right = 0, top = 0, bottom = 0;
};

enum class TextAnchor : std::int32_t {
    UpperLeft = 0,
    UpperCenter = 1,
    UpperRight = 2,
    MiddleLeft = 3,
    MiddleCenter = 4,
    MiddleRight = 5,
    LowerLeft = 6,
    LowerCenter = 7,
    LowerRight = 8
};

// Places its children. Those with an ignoring layout element stay where they are.
class LayoutGroup : public UIBehaviour, public ILayoutElement, public ILayoutController {
    REFLECTED(LayoutGroup)

public:
    void SetDirty();
    void OnEnable() override { SetDirty(); }
    void OnDisable() override { SetDirty(); }
    void OnTransformChildrenChanged() override { SetDirty(); }
    void OnRectTransformDimensionsChange() override { SetDirty(); }

    RectOffset padding;
    TextAnchor childAlignment = TextAnchor::UpperLeft;

protected:
    std::vector<RectTransform*> Children() const;
    float Padding(Axis axis) const;
    // 0 for the left or the top, 1 for the right or the bottom.
    float Alignment(Axis axis) const;
    // Where the first child begins when they need so much space.
    float StartOffset(Axis axis, float requiredSpace) const;
    static void Place(RectTransform& child, Axis axis, float position, float size);
    static void Place(RectTransform& child, Axis axis, float position);
};

class HorizontalOrVerticalLayoutGroup : public LayoutGroup {
    REFLECTED(HorizontalOrVerticalLayoutGroup)

public:
    LayoutSizes GetLayoutSizes(Axis axis) const override;
    void SetLayout(Axis axis) override;

    float spacing = 0;
    bool childForceExpandWidth = true, childForceExpandHeight = true;
    bool childControlWidth = true, childControlHeight = true;
    bool reverseArrangement = false;

protected:
    virtual Axis MainAxis() const = 0;

private:
    bool Controls(Axis axis) const { return axis == Axis::Horizontal ? childControlWidth : childControlHeight; }
    LayoutSizes ChildSizes(const RectTransform& child, Axis axis) const;
    void SetAcross(Axis axis);
    void SetAlong(Axis axis);
};

class HorizontalLayoutGroup : public HorizontalOrVerticalLayoutGroup {
    REFLECTED(HorizontalLayoutGroup)
protected:
    Axis MainAxis() const override { return Axis::Horizontal; }
};

class VerticalLayoutGroup : public HorizontalOrVerticalLayoutGroup {
    REFLECTED(VerticalLayoutGroup)
protected:
    Axis MainAxis() const override { return Axis::Vertical; }
};

class GridLayoutGroup : public LayoutGroup {
    REFLECTED(GridLayoutGroup)

public:
    enum class Constraint : std::uint8_t { Flexible = 0, FixedColumnCount = 1, FixedRowCount = 2 };

    LayoutSizes GetLayoutSizes(Axis axis) const override;
    void SetLayout(Axis axis) override;

    Vector2 cellSize{100, 100};
    Vector2 spacing;
    Axis startAxis = Axis::Horizontal; // rows are filled first
    Constraint constraint = Constraint::Flexible;
    int constraintCount = 2;

private:
    int Columns(int count, float width) const;
};

// Gives its own rectangle the size that its content asks for.
class ContentSizeFitter : public UIBehaviour, public ILayoutController {
    REFLECTED(ContentSizeFitter)

public:
    enum class FitMode : std::uint8_t { Unconstrained = 0, MinSize = 1, PreferredSize = 2 };

    void SetLayout(Axis axis) override;
    void SetDirty();
    void OnEnable() override { SetDirty(); }
    void OnRectTransformDimensionsChange() override { SetDirty(); }

    FitMode horizontalFit = FitMode::Unconstrained;
    FitMode verticalFit = FitMode::Unconstrained;
};

} // namespace Engine
