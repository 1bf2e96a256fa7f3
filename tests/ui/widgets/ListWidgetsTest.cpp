/*
 * Tests two widgets that work on top of the list: dots with arrows that mark the record in the
 * middle, and an area of titled sections whose lines share one list. Both are built by hand from
 * sleeping templates whose fields are filled by name, and get their Init after the list has been
 * woken. From then on the tests act mostly through button events and read the result back from
 * child objects, label texts and the clipboard.
 */
#include "engine/device/SystemServices.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/ListFixture.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/lists/ExpandArea.h"
#include "ui/widgets/lists/ScrollPositionIndicator.h"

#include <gmock/gmock.h>

using namespace Game::UI;

namespace {

struct ListWidgetsTest : ListFixture {
    // Makes a component for one of the owner's fields and stores it there: on a new child that is
    // woken at once, or with isBelow false on the owner's own object. The order of calls becomes
    // the order of the children, which focus below relies on.
    template <class T>
    T& Part(Engine::Component& owner, const char* field, bool isBelow = true) {
        T& part = isBelow ? Wake(MakeWidget<T>(&owner)) : owner.GetSceneObject().AddComponent<T>();
        SetField(owner, field, &part);
        return part;
    }
    static std::string Clipboard() { return Engine::SystemServices::Current().ClipboardText(); }
};

TEST_F(ListWidgetsTest, DotsAndArrowsFollowTheMiddle) {
    auto& snap = scroll.GetSceneObject().AddComponent<InfiniteScrollSnap>();
    SetField(list, "_centerSnap", &snap);
    SetField(list, "_loopedContent", true);
    WakeList(true);

    auto& dot = MakeWidget<ScrollPositionElement>();
    for (const char* group : {"_idleCanvasGroup", "_focusCanvasGroup"})
        Part<CustomCanvasGroup>(dot, group);
    Part<CustomCanvasGroup>(dot, "_generalCanvaGroup", false);
    for (const char* image : {"_idleImage", "_focusImage"})
        SetField(dot, image, &Wake(MakeWidget<Engine::UIImage>(&dot)));
    auto& indicator = MakeWidget<ScrollPositionIndicator>();
    SetField(indicator, "_elementTemplate", &dot);
    auto& dots = Part<Engine::RectTransform>(indicator, "_root");
    Part<Engine::Button>(indicator, "_prevButton");
    auto& next = Part<Engine::Button>(indicator, "_nextButton");
    for (const char* image : {"_prevButtonImage", "_nextButtonImage"})
        SetField(indicator, image, &Wake(MakeWidget<Engine::Graphic>(&indicator)));
    Wake(indicator).Init(list, snap, true);
    EXPECT_EQ(dots.Size().x, 700);

    const auto focus = [&] {
        for (int i = 0; i < 7; ++i) {
            // The indicator's five parts, a root, two buttons and two images, were made first and
            // are children 0 to 4, so the dots start at 5. In a dot, child 1 is the focus group,
            // the second part made.
            const auto& element = indicator.GetTransform().GetChild(i + 5);
            if (element.GetChild(1).GetComponent<CustomCanvasGroup>()->Enabled())
                return i;
        }
        return -1;
    };
    list.SetData(Entries(3, 400));
    Frame();
    EXPECT_EQ(focus(), 0);
    // The records go round, so the third step leads from 2 back to 0.
    for (const int expected : {1, 2, 0}) {
        next.onClick.Raise();
        Run(0.1f);
        EXPECT_EQ(focus(), expected);
    }
    // One record leaves nothing to step to, so the arrow goes.
    list.SetData(Entries(1, 400));
    indicator.Refresh(true);
    EXPECT_FALSE(next.IsActiveSelf());
}

TEST_F(ListWidgetsTest, OneSectionIsOpenAtATime) {
    auto& line = MakeWidget<ExpandAreaScrollItemView>();
    SetField(line, "_canvas", &line.GetSceneObject().AddComponent<Engine::Canvas>());
    line.GetSceneObject().AddComponent<Engine::GraphicRaycaster>();
    SetField(line, "_bg", &Wake(MakeWidget<Engine::Graphic>(&line)));
    Part<Engine::UIText>(line, "_label");
    Part<Engine::Button>(line, "_copyToBufferButton");
    SetField(list, "_itemViewTemplate", static_cast<AbstractInfiniteScrollItemView*>(&line));

    auto& head = MakeWidget<ExpandButton>();
    head.GetComponent<Engine::RectTransform>()->SetSizeDelta({500, 40});
    Part<Engine::Button>(head, "_button");
    Part<Engine::RectTransform>(head, "_arrowImageRect");
    Part<Engine::UIText>(head, "_label");
    Part<Engine::Button>(head, "_copyListToBufferButton");

    auto& area = MakeWidget<ExpandArea>(&root.GetTransform());
    area.GetRectTransform().SetSizeDelta({500, 600});
    auto& group = area.GetSceneObject().AddComponent<Engine::VerticalLayoutGroup>();
    // The group must leave heights alone: three heads of 40 take 120 of the 600, and the remaining
    // 480 go to the scroll, as checked below.
    group.childControlHeight = group.childForceExpandHeight = false;
    scroll.GetTransform().SetParent(&area.GetTransform());
    SetField(area, "_layoutGroup", &group);
    SetField(area, "_expandButtonTemplate", &head);
    SetField(area, "_scrollAreaTransform", &scroll.GetRectTransform());
    SetField(area, "_scrollRect", static_cast<Engine::ScrollRect*>(&scroll));
    SetField(area, "_scrollContent", &list);
    WakeList(false);
    Wake(area).Init({{"First", {{0, "a"}, {1, "b"}}}, {"None", {}}, {"Third", {{0, "c"}}}});

    const auto button = [&](int index) -> ExpandButton& {
        return *area.GetSceneObject().GetComponentsInChildren<ExpandButton>()[index];
    };
    const auto shown = [&] {
        std::string text;
        // A label counts if its canvas is on, since the list hides a view by turning its canvas
        // off. The texts come in hierarchy order, which also shows that the lines stand right
        // below their own head.
        for (const auto* label : area.GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            if (const auto* canvas = label->GetCanvas(); canvas->IsEnabled())
                text += label->GetText() + "|";
        return text;
    };
    const std::string closed = "First|None|Third|";
    EXPECT_EQ(scroll.GetRectTransform().Size().y, 480);
    EXPECT_EQ(shown(), closed);
    button(0).OnClick.Raise(button(0));
    EXPECT_EQ(shown(), "First|1 a|2 b|None|Third|");
    button(2).OnClick.Raise(button(2));
    EXPECT_EQ(shown(), "First|None|Third|1 c|");
    // A section without lines still closes the one that was open.
    button(1).OnClick.Raise(button(1));
    EXPECT_EQ(shown(), closed);
    button(0).OnClick.Raise(button(0));
    button(0).OnClick.Raise(button(0));
    EXPECT_EQ(shown(), closed);

    button(0).OnCopyToBufferClick.Raise();
    // With nothing to copy, the clipboard stays as the first section filled it.
    button(1).OnCopyToBufferClick.Raise();
    EXPECT_EQ(Clipboard(), "a, b");
    button(2).OnClick.Raise(button(2));
    list.GetViewByDataIndex(0)->GetSceneObject().GetComponentInChildren<Engine::Button>()->onClick.Raise();
    EXPECT_EQ(Clipboard(), "c");

    // Whoever reads further down keeps his place when a line is added.
    std::vector<ExpandArea::ExpandItemData> lines(100, {0, "d"});
    area.Init({{"Long", lines}});
    button(0).OnClick.Raise(button(0));
    list.GetRectTransform().SetAnchoredPosition({0, 300});
    lines.push_back({100, "e"});
    // The same title with one line more has to leave the list at 300 instead of starting from the
    // top.
    area.Init({{"Long", lines}});
    Run(0.1f);
    EXPECT_EQ(list.GetRectTransform().AnchoredPosition().y, 300);
    area.Init({});
    // One warning is expected in the whole test, for the Init without sections.
    EXPECT_EQ(world.Warnings().size(), 1u);
}

} // namespace
