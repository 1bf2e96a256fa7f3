/*
 * Tests the interface from layout and input to the picture that is drawn, and the text and fonts
 * beneath it. Most tests build a few elements, feed Input, step the world and then read the
 * selection, a count of clicks or the sheets and vertices from Canvas::DrawAll(). Time matters in
 * many of them: the event system leaves out presses that come too soon after something has
 * changed, so the pauses between steps are part of what is tested. The text tests work without a
 * canvas, on TextGenerator and Font directly.
 */
#include "engine/animation/Animator.h"
#include "engine/device/Device.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/input/Cursor.h"
#include "engine/text/FontRoom.h"
#include "engine/ui/InterfaceFixture.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"

#include <gmock/gmock.h>

using namespace Engine;
using InterfaceTest = InterfaceFixture;
using testing::ElementsAre;

namespace {

TEST_F(InterfaceTest, RectanglesFollowTheirParentAndTheirTransform) {
    RectTransform& frame = Add({100, 50}, {200, 100});
    RectTransform& inner = Add({0, 0}, {-20, -20}, &frame);
    // With anchors spread over the whole parent, the size delta is added to the parent's size: 200
    // - 20 is 180, and after the frame has grown 400 - 20 is 380. No step is needed in between.
    inner.SetAnchors({0, 0}, {1, 1});
    EXPECT_EQ(inner.Size(), Vector2(180, 80));
    frame.SetSizeDelta({400, 100});
    EXPECT_EQ(inner.Size(), Vector2(380, 80));
    EXPECT_EQ(inner.WorldCorners()[0], Vector3(640 + 100 - 190, 360 + 50 - 40, 0));

    RectTransform& pinned = Add({-10, 0}, {50, 50}, &frame);
    // Both anchors lie at the middle of the right edge, 200 from the centre of a frame 400 wide.
    // The position counts from there, so it is set after them: 200 - 10 is 190.
    pinned.SetAnchors({1, 0.5f}, {1, 0.5f});
    pinned.SetAnchoredPosition({-10, 0});
    EXPECT_EQ(pinned.GetTransform().LocalPosition(), Vector3(190, 0, 0));
    // Moving the transform changes the anchored position and not the anchors: 150 - 200 is -50.
    // That offset is then kept when the frame shrinks to 200, whose edge is at 100: 100 - 50 is
    // 50.
    pinned.GetTransform().SetLocalPosition({150, 5, 0});
    EXPECT_EQ(pinned.AnchoredPosition(), Vector2(-50, 5));
    frame.SetSizeDelta({200, 100});
    EXPECT_EQ(pinned.GetTransform().LocalPosition(), Vector3(50, 5, 0));
}

TEST_F(InterfaceTest, GroupsShareTheirSpace) {
    auto& row = Add<HorizontalLayoutGroup>({0, 0}, {300, 40});
    row.spacing = 10;
    row.padding = {5, 5, 0, 0};
    row.childForceExpandWidth = false;
    std::vector<LayoutElement*> cells;
    // A flexible width of -1 counts as none, so the first cell stays at its preferred 50. Of the
    // 300, padding takes 10, the two gaps 20 and the preferred widths 150, which leaves 120 to
    // share.
    for (const float flexible : {-1.0f, 1.0f, 3.0f}) {
        cells.push_back(&Add<LayoutElement>({}, {}, &row));
        cells.back()->preferredWidth = 50;
        cells.back()->flexibleWidth = flexible;
    }
    // Gives the left edge of each cell, measured from that of the row, and its width.
    const auto spans = [&] {
        std::vector<std::pair<float, float>> found;
        for (const LayoutElement* cell : cells)
            found.emplace_back(cell->GetRectTransform().WorldCorners()[0].x -
                                   row.GetRectTransform().WorldCorners()[0].x,
                               cell->GetRectTransform().Size().x);
        return found;
    };
    world.Step();
    // 120 are left over: one part in four, and three.
    EXPECT_THAT(spans(), ElementsAre(std::pair(5, 50), std::pair(65, 80), std::pair(155, 140)));
    EXPECT_EQ(cells[0]->GetRectTransform().Size().y, 40);

    // A cell that is switched off takes neither width nor a gap: 10 of padding, twice 50 and one
    // gap of 10 make 120.
    cells[1]->SetObjectActive(false);
    auto& fitter = row.GetSceneObject().AddComponent<ContentSizeFitter>();
    fitter.horizontalFit = ContentSizeFitter::FitMode::PreferredSize;
    world.Step();
    EXPECT_EQ(row.GetRectTransform().Size().x, 120);
}

TEST_F(InterfaceTest, AMouseThatRestsPointsAtNothingWhileFingersAreUsed) {
    const auto& button = AddGraphic<Button>({0, 0}, {200, 200});
    const auto isPointedAt = [&] {
        return EventSystem::Current()->IsHeadingFor(button.GetSceneObject());
    };
    Move({0, 0});
    EXPECT_TRUE(isPointedAt());
    // The finger is far from the button, which begins at x = 540. Its touch makes the event system
    // drop the mouse, although that still rests in the middle of the button.
    for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
        Input::TellTouch(1, {10, 10}, phase);
        world.Step();
    }
    world.Step();
    EXPECT_FALSE(isPointedAt());
    // A small movement is enough to make the mouse count again.
    Move({5, 0});
    EXPECT_TRUE(isPointedAt());
}

TEST_F(InterfaceTest, TheTopmostElementIsClicked) {
    int below = 0, above = 0;
    AddGraphic<Button>({0, 0}, {200, 200}).onClick.Add([&] { ++below; });
    // Added later, so it lies above. It spans x from 0 to 100, where it covers the right half of
    // the button below; a press at -50 meets only the lower one.
    auto& cover = AddGraphic<Button>({50, 0}, {100, 100});
    cover.onClick.Add([&] { ++above; });
    Press({50, 0});
    EXPECT_EQ(cover.CurrentState(), Selectable::SelectionState::Pressed);
    Release();
    Press({-50, 0});
    Release();
    EXPECT_EQ(std::pair(below, above), std::pair(1, 1));

    // Pressed here and released elsewhere is no click.
    Press({50, 0});
    // This is off the cover but still above the lower button, so neither may count the release.
    Move({-80, 0});
    Release();
    auto& group = cover.GetSceneObject().AddComponent<CanvasGroup>();
    // Without blocksRaycasts the press goes through to the button below, which makes its count 2.
    group.blocksRaycasts = false;
    Press({50, 0});
    Release();
    group.blocksRaycasts = true;
    // A group that blocks but isn't interactable swallows the press: neither the cover nor the
    // button below gets it.
    group.interactable = false;
    Press({50, 0});
    Release();
    EXPECT_EQ(std::pair(below, above), std::pair(2, 1));
}

TEST_F(InterfaceTest, KeysPressOnlyWhatThePointerCouldPress) {
    RectTransform& screen = Add({0, 0}, {400, 400});
    Canvas& canvas = screen.GetSceneObject().AddComponent<Canvas>();
    screen.GetSceneObject().AddComponent<GraphicRaycaster>();
    int presses = 0;
    AddGraphic<Button>({50, 0}, {100, 40}, &screen).onClick.Add([&] { ++presses; });
    // Returns the running total, so an unchanged number means that the key pressed nothing.
    const auto submit = [&] {
        for (const bool isDown : {true, false}) {
            Input::TellKey(Key::Return, isDown);
            world.Step();
        }
        return presses;
    };
    Press({50, 0});
    // The click counts as the first press and also leaves the button selected, which is why Return
    // reaches it afterwards.
    Release();
    EXPECT_EQ(submit(), 2);
    Add<Graphic>({0, 0}, {400, 400}); // a popup
    EXPECT_EQ(submit(), 2);
    // The popup was added last and is therefore the last child of the root.
    root.GetTransform().Children().back()->SetObjectActive(false);
    EXPECT_EQ(submit(), 3);
    canvas.SetEnabled(false);
    EXPECT_EQ(submit(), 3) << "another screen is open";
}

TEST_F(InterfaceTest, ADoubleClickIsMeantForWhatWasThereAtFirst) {
    int next = 0;
    AddGraphic<Button>({0, 0}, {100, 40}).onClick.Add([&] { ++next; });
    // Covers the other button completely, so the pointer reaches that one only after this one has
    // switched itself off.
    auto& first = AddGraphic<Button>({0, 0}, {100, 40});
    first.onClick.Add([&] { first.SetObjectActive(false); });
    // The pause comes after the click, so the time before a press is the one given to the call
    // before it.
    const auto click = [&](float pause) {
        Press({0, 0});
        Release();
        world.Run(pause);
        return next;
    };
    click(0.3f);
    // This press comes 0.3 s after the lower button was uncovered and is dropped; the next one,
    // 0.1 s later, counts.
    EXPECT_EQ(click(0.1f), 0);
    EXPECT_EQ(click(0.1f), 1) << "he has seen it";
    EXPECT_EQ(click(0.7f), 2);

    first.SetObjectActive(true);
    first.Select();
    // The front child of the root is the button added first, the one that is uncovered. Selecting
    // it here lets the next Return go to it without an arrow key.
    first.onClick.Add([&] { root.GetTransform().Children().front()->GetComponent<Button>()->Select(); });
    const auto submit = [&](float pause) {
        for (const bool isDown : {true, false}) {
            Input::TellKey(Key::Return, isDown);
            world.Step();
        }
        world.Run(pause);
        return next;
    };
    submit(0.5f);
    // Keys have to wait longer than the pointer: 0.5 s after the change is still too soon, and the
    // press after another 0.5 s counts.
    EXPECT_EQ(submit(0.5f), 2);
    EXPECT_EQ(submit(0.7f), 3);

    auto& card = AddGraphic<Button>({200, 0}, {100, 40}); // stays there and leads on to its price
    card.onClick.Add([&] { root.GetTransform().Children().front()->GetComponent<Button>()->Select(); });
    card.Select();
    submit(0.3f);
    // The last of these comes about 1.2 s after the selection moved on, later than the press that
    // counted above. The time since the change is not enough when the presses follow each other
    // quickly; only a real pause, 0.3 + 0.5 s below, lets one through.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(submit(0.3f), 3) << "he goes on pressing without a look";
    world.Run(0.5);
    EXPECT_EQ(submit(0.7f), 4);

    // Here the button stays and only its words change. That counts as something new too: of the
    // three presses, the second is dropped.
    auto& mount = AddGraphic<Button>({400, 0}, {100, 40});
    auto& words = AddGraphic<UIText>({0, 0}, {100, 40}, &mount);
    int presses = 0;
    mount.onClick.Add([&] {
        ++presses;
        words.SetText("Take off");
    });
    mount.Select();
    submit(0.5f);
    submit(0.5f);
    EXPECT_EQ(presses, 1);
    submit(0);
    EXPECT_EQ(presses, 2);
}

TEST_F(InterfaceTest, WhatComesUpUnaskedCannotBePressedAtOnce) {
    int presses = 0;
    auto& button = AddGraphic<Button>({0, 0}, {100, 40});
    button.onClick.Add([&] { ++presses; });
    // Presses twice, once by pointer and once by key, so a full success adds 2 to the total. The
    // button is selected explicitly, so that the key has a target even when the click was ignored.
    const auto pressAll = [&] {
        Press({0, 0});
        Release();
        button.Select();
        for (const bool isDown : {true, false}) {
            Input::TellKey(Key::Return, isDown);
            world.Step();
        }
        return presses;
    };
    EventSystem::IgnorePresses(0.5);
    // One single step of two seconds. The time to ignore presses must not run out in it, though it
    // is only 0.5 s long.
    world.Step(2);
    EXPECT_EQ(pressAll(), 0) << "in a frame that takes so long he sees nothing";
    world.Run(0.5);
    // Asks for presses to be ignored from within a click. The key press that follows the pointer's
    // still has to count, hence 2.
    button.onClick.Add([] { EventSystem::IgnorePresses(0.5); });
    EXPECT_EQ(pressAll(), 2) << "what he opened himself is expected";

    // Two seconds go by in this loop, but each round presses again and so nothing gets through.
    // Only the longer pause of 0.8 s after it ends the wait.
    EventSystem::LetRead({&button});
    for (int i = 0; i < 4; ++i) {
        world.Run(0.5);
        EXPECT_EQ(pressAll(), 2) << "whoever goes on pressing doesn't read";
    }
    world.Run(0.8);
    EXPECT_EQ(pressAll(), 4);
}

TEST_F(InterfaceTest, WhatHasJustBecomeAnotherCannotBePressedAtOnce) {
    int presses = 0;
    auto& button = AddGraphic<Button>({0, 0}, {100, 40});
    auto& words = AddGraphic<UIText>({0, 0}, {100, 40}, &button);
    auto& next = AddGraphic<Button>({0, 60}, {100, 40});
    for (Button* each : {&button, &next})
        each->onClick.Add([&] { ++presses; });
    // Clicks the middle of the screen after a pause and sets the count back to 0, so each result
    // stands for that click alone. Both buttons add to the same count, so it doesn't matter which
    // one lies there.
    const auto pressAfter = [&](float seconds) {
        world.Run(seconds);
        Press({0, 0});
        Release();
        return std::exchange(presses, 0);
    };
    words.SetText("Play (5)");
    EXPECT_EQ(pressAfter(2), 1);
    world.Run(2);
    // Only a digit differs from the words before, and such a change must not hold back a press,
    // even after 0.1 s. Otherwise a button with a countdown could hardly be pressed.
    words.SetText("Play (4)");
    EXPECT_EQ(pressAfter(0.1f), 1) << "numbers run on";
    // The words change right after a click, so they pass for its result and a press 0.4 s later
    // counts.
    words.SetText("Cancel");
    EXPECT_EQ(pressAfter(0.4f), 1) << "his press has brought that";
    // Puts enough time between the last click and the new words that they no longer pass for its
    // result.
    world.Run(2);
    words.SetText("Leave");
    EXPECT_EQ(pressAfter(0.1f), 0);
    EXPECT_EQ(pressAfter(0.4f), 1);

    world.Run(2);
    // The buttons trade places: the second one comes from 60 to the middle. Neither has changed in
    // itself, but what lies below the pointer is another one, so the first quick click is dropped.
    button.GetRectTransform().SetAnchoredPosition({0, -60});
    next.GetRectTransform().SetAnchoredPosition({0, 0});
    EXPECT_EQ(pressAfter(0.1f), 0) << "the list has moved on below his hand";
    EXPECT_EQ(pressAfter(0.4f), 1);
}

TEST_F(InterfaceTest, WhoAskedHimselfMayAnswerSoon) {
    int presses = 0;
    auto& answer = AddGraphic<Button>({200, 0}, {100, 40});
    answer.onClick.Add([&] { ++presses; });
    // LetRead() is called within a click here, and the answer may be given after 0.4 s. The same
    // call without any input before it makes 0.4 s too short, as the second part shows.
    AddGraphic<Button>({0, 0}, {100, 40}).onClick.Add([&] { EventSystem::LetRead({&answer}); });
    const auto press = [&](Vector2 place) {
        Press(place);
        Release();
    };
    press({0, 0});
    world.Run(0.4);
    press({200, 0});
    EXPECT_EQ(presses, 1);

    world.Run(1);
    EventSystem::LetRead({&answer}); // by somebody else's doing
    world.Run(0.4);
    press({200, 0});
    EXPECT_EQ(presses, 1);

    world.Run(1);
    // A key that presses nothing is enough to make what follows count as asked for.
    Input::TellKey(Key::Escape, true);
    world.Step();
    EventSystem::LetRead({&answer});
    world.Run(0.4);
    press({200, 0});
    EXPECT_EQ(presses, 2);
}

// Adds names to the elements, so that a test can follow the selection as text. Its Press() takes
// keys and hides the one for the mouse, which has to be called as InterfaceFixture::Press() here.
struct KeysTest : InterfaceTest {
    template <class T = Button>
    T& AddNamed(std::string_view name, Vector2 position, Component* parent = nullptr) {
        T& added = AddGraphic<T>(position, {80, 40}, parent);
        added.GetSceneObject().name = name;
        return added;
    }
    // What is selected after the keys.
    std::string Press(std::initializer_list<Key> keys) {
        // Each key goes down and up in steps of its own, so pressing the same key twice gives two
        // separate presses.
        for (const Key key : keys)
            for (const bool isDown : {true, false}) {
                Input::TellKey(key, isDown);
                world.Step();
            }
        const SceneObject* selected = EventSystem::Current()->Selected();
        return selected ? selected->name : "";
    }
};

TEST_F(KeysTest, ArrowsSelectOnlyWhatIsInReach) {
    Canvas& hidden = Add({0, 0}, {400, 400}).GetSceneObject().AddComponent<Canvas>();
    hidden.GetSceneObject().AddComponent<GraphicRaycaster>();
    // Lies between "left" and "right" and would be the next one on the way if its canvas were
    // enabled.
    AddNamed("hidden", {100, 0}, &hidden);
    hidden.SetEnabled(false);
    AddNamed("left", {0, 0});
    AddNamed("right", {300, 0});
    // Its middle is at 640 + 700 = 1340, beyond the right edge of the screen at 1280.
    AddNamed("outside", {700, 0});
    EXPECT_EQ(Press({Key::RightArrow}), "left") << "they begin in the middle";
    EXPECT_EQ(Press({Key::RightArrow}), "right");
    EXPECT_EQ(Press({Key::RightArrow}), "right");

    auto& popup = Add<Graphic>({0, 0}, {1280, 720});
    // Stands at the same place as "right", which is still selected but now covered. The first
    // arrow key therefore moves to the popup even though it points up.
    AddNamed("popup", {300, 0}, &popup);
    EXPECT_EQ(Press({Key::UpArrow}), "popup") << "whatever lies behind it, and in whatever direction";
    popup.SetObjectActive(false);
    EXPECT_EQ(Press({Key::LeftArrow}), "left");

    Cursor::SetLockState(CursorLockMode::Locked);
    // While the cursor is locked, and for the first press after it is free again, the arrow key
    // leaves the selection alone.
    EXPECT_EQ(Press({Key::RightArrow}), "left") << "the game has the keys";
    Cursor::SetLockState(CursorLockMode::None);
    EXPECT_EQ(Press({Key::RightArrow}), "left") << "he may still run";
    // The d-pad is not held back like the arrow key: it moves the selection right after the cursor
    // is freed.
    Input::TellButton(GamepadButton::DpadRight, true);
    world.Step(0.1);
    Input::TellButton(GamepadButton::DpadRight, false);
    EXPECT_EQ(EventSystem::Current()->Selected()->name, "right") << "but not by this";
}

TEST_F(KeysTest, ArrowsFindWhatLiesOnTheSelectedElement) {
    // Its middle is the middle of the screen, so it is selected first. The second element lies
    // within its rectangle and has to be found from there all the same.
    AddGraphic<Button>({0, 0}, {1280, 720}).GetSceneObject().name = "cover";
    AddNamed("on it", {200, 100});
    EXPECT_EQ(Press({Key::RightArrow}), "cover");
    EXPECT_EQ(Press({Key::RightArrow}), "on it");
}

TEST_F(KeysTest, ArrowsGoThroughWhatLiesOnALineAndBack) {
    // The two smaller buttons are children within the line's own rectangle. Going right has to
    // enter them one by one, and going left has to come out at the line again.
    auto& line = AddGraphic<Button>({0, 0}, {600, 80});
    line.GetSceneObject().name = "line";
    AddGraphic<Button>({100, 0}, {160, 40}, &line).GetSceneObject().name = "add";
    AddGraphic<Button>({250, 0}, {40, 40}, &line).GetSceneObject().name = "remove";
    std::string way;
    for (const Key key : {Key::RightArrow, Key::RightArrow, Key::RightArrow, Key::LeftArrow, Key::LeftArrow})
        way += Press({key}) + " ";
    EXPECT_EQ(way, "line add remove add line ");
}

TEST_F(KeysTest, ArrowsGoThroughAListToItsEnd) {
    auto& list = AddGraphic<ScrollRect>({0, 0}, {100, 100});
    list.GetSceneObject().AddComponent<RectMask2D>();
    list.horizontal = false;
    list.content = &Add({0, 0}, {100, 300}, &list);
    // The rows stand 50 apart from y = 125 down to -125 in a content of 300, while the list shows
    // 100. About two of them are seen at a time, so the arrows must also find rows that the mask
    // hides.
    for (int i = 0; i < 6; ++i)
        AddNamed(std::to_string(i), {0, 125.0f - 50.0f * static_cast<float>(i)}, list.content);
    AddNamed("below", {0, -200});
    list.SetNormalizedPosition(1, Axis::Vertical);
    list.content->GetTransform().Children()[0]->GetComponent<Button>()->Select();
    std::string way;
    for (int i = 0; i < 7; ++i)
        way += Press({Key::DownArrow}) + " ";
    EXPECT_EQ(way, "1 2 3 4 5 below below ");
    // The list has scrolled along with the selection: 1 is its top, 0 its end.
    EXPECT_NEAR(list.NormalizedPosition().y, 0, 0.01f);
    // Six steps up from "below" lead through 5, 4, 3, 2 and 1 to 0, which is out of sight when the
    // way begins.
    EXPECT_EQ(Press({Key::UpArrow, Key::UpArrow, Key::UpArrow, Key::UpArrow, Key::UpArrow, Key::UpArrow}), "0");
}

// What is selected after A, and what was pressed.
TEST_F(KeysTest, AGamepadPressesWhatPeopleComeFor) {
    std::string pressed;
    const auto add = [&](std::string_view name, Vector2 position, Component* parent = nullptr) -> Button& {
        Button& button = AddNamed(name, position, parent);
        // The name is captured as a view, which stays valid because the names given here are
        // literals. The string of presses is captured by reference and must outlive the buttons'
        // use.
        button.onClick.Add([&pressed, name] { pressed += name; });
        return button;
    };
    // Returns "selected: pressed" and clears the presses first. Each half of the press is a step
    // of 0.4 s, long enough for the next call not to come as a hasty press.
    const auto pressA = [&] {
        pressed.clear();
        for (const bool isDown : {true, false}) {
            Input::TellButton(GamepadButton::South, isDown);
            world.Step(0.4);
        }
        const SceneObject* selected = EventSystem::Current()->Selected();
        return (selected ? selected->name : "") + ": " + pressed;
    };
    // With nothing selected, A only selects the element in the middle and presses nothing.
    add("middle", {0, 0});
    EXPECT_EQ(pressA(), "middle: ") << "it shows where one is";
    // A default button is selected and pressed by the same A once the selection begins anew.
    add("play", {300, 100}).isDefault = true;
    EventSystem::Current()->BeginAnew();
    EXPECT_EQ(pressA(), "play: play");
    EXPECT_EQ(Press({Key::LeftArrow}), "middle");
    EXPECT_EQ(pressA(), "middle: middle");

    auto& popup = Add<Graphic>({0, 0}, {1280, 720});
    add("cancel", {-100, 0}, &popup);
    add("ok", {100, 0}, &popup).isDefault = true;
    EXPECT_EQ(pressA(), "ok: ok");
    // The selection from before the popup has to come back, so A presses "middle" and not the
    // default "play".
    popup.SetObjectActive(false);
    world.Run(0.2);
    EXPECT_EQ(pressA(), "middle: middle") << "back where he was";

    // The click selects "play", but after using the mouse the first A only shows the selection;
    // the second one presses.
    InterfaceFixture::Press({300, 100});
    Release();
    EXPECT_EQ(pressA(), "play: ") << "he put the mouse away";
    EXPECT_EQ(pressA(), "play: play");

    // A default within a list is treated differently from "play" and "ok": the first press only
    // selects it. The click on the empty part of the list makes the mouse the last thing used.
    add("offer", {0, 0}, &AddGraphic<ScrollRect>({0, 0}, {1280, 720})).isDefault = true;
    InterfaceFixture::Press({200, 0});
    Release();
    world.Run(1);
    pressed.clear();
    // The string on the right is passed by reference and read when the two are joined, after
    // Press() has returned, so it already holds what that key has pressed.
    EXPECT_EQ(Press({Key::Return}) + pressed, "offer") << "one of many, and he had seen no frame";
    world.Run(0.5);
    EXPECT_EQ(Press({Key::Return}) + pressed, "offeroffer");
}

TEST_F(KeysTest, TheRightStickScrollsWhatHasNoButtons) {
    const auto addList = [&](Vector2 position, Vector2 size) -> ScrollRect& {
        auto& list = AddGraphic<ScrollRect>(position, size);
        list.horizontal = false;
        // Three times as high as the list, which gives the stick something to scroll.
        list.content = &Add({0, 0}, {size.x, 3 * size.y}, &list);
        list.SetNormalizedPosition(1, Axis::Vertical);
        return list;
    };
    ScrollRect &small = addList({-300, 0}, {100, 100}), &large = addList({200, 0}, {300, 300});
    // Holds the stick down for half a second and lets it go; without the 0 it would go on into the
    // next check. The result tells whether each list has left its top, and it stays true once it
    // has.
    const auto scroll = [&] {
        Input::TellAxis(GamepadAxis::RightY, -1);
        world.Run(0.5);
        Input::TellAxis(GamepadAxis::RightY, 0);
        world.Run(0.1);
        return std::pair(small.NormalizedPosition().y < 0.9f, large.NormalizedPosition().y < 0.9f);
    };
    EXPECT_EQ(scroll(), std::pair(false, true));
    // With nothing selected the large list was scrolled. A selected element in the small one turns
    // the stick to that list instead.
    AddNamed("row", {0, 100}, small.content).Select();
    EXPECT_EQ(scroll(), std::pair(true, true));
    Add<Graphic>({0, 0}, {1280, 720}); // a popup
    const float before = large.NormalizedPosition().y;
    // Takes the selected row away as well. The large list is now the only one left but lies behind
    // the popup, so its position must stay exactly as it was.
    small.SetObjectActive(false);
    scroll();
    EXPECT_EQ(large.NormalizedPosition().y, before);
}

TEST_F(InterfaceTest, ListsAreDraggedAndSpringBack) {
    auto& list = AddGraphic<ScrollRect>({0, 0}, {100, 100});
    list.horizontal = false;
    list.content = &Add({0, -50}, {100, 300}, &list);
    // Pivot and anchors at the top make the anchored position 0 at the top and let it grow as the
    // list is scrolled. The range is 300 - 100 = 200.
    list.content->SetPivot({0.5f, 1});
    list.content->SetAnchors({0.5f, 1}, {0.5f, 1});
    list.content->SetAnchoredPosition({0, 0});
    int clicks = 0;
    // The content's middle is 100 below that of the list, so this button fills the visible part
    // and lies right below the pointer when the drag begins.
    AddGraphic<Button>({0, 100}, {100, 100}, list.content).onClick.Add([&] { ++clicks; });
    world.Step();
    EXPECT_FLOAT_EQ(list.NormalizedPosition().y, 1);
    Press({0, 0});
    for (int i = 1; i <= 10; ++i)
        Move({0, 8.0f * static_cast<float>(i)});
    // The content may lag behind the pointer's 80 by 6 to 26, since a drag has to be told from a
    // click first.
    EXPECT_NEAR(list.content->AnchoredPosition().y, 80 - 16, 10);
    Release();
    EXPECT_EQ(clicks, 0) << "What is dragged is not clicked";
    world.Run(0.3);
    EXPECT_GT(list.content->AnchoredPosition().y, 80) << "It glides on";

    // From the top a drag down pulls the content past its end. It must give way by more than 10
    // and return to 0 after the release.
    list.SetNormalizedPosition(1, Axis::Vertical);
    Press({0, 0});
    for (int i = 1; i <= 10; ++i)
        Move({0, -8.0f * static_cast<float>(i)});
    EXPECT_LT(list.content->AnchoredPosition().y, -10);
    Release();
    world.Run(2);
    EXPECT_NEAR(list.content->AnchoredPosition().y, 0, 0.5f);
}

TEST_F(InterfaceTest, ATapStopsARollingListAndPressesNothingOnIt) {
    auto& list = AddGraphic<ScrollRect>({0, 0}, {100, 100});
    list.horizontal = false;
    // Leaves 1450 to scroll each way from the middle, so it is the tap that stops the list and not
    // its end.
    list.content = &Add({0, 0}, {100, 3000}, &list);
    int clicks = 0;
    AddGraphic<Button>({0, 0}, {100, 3000}, list.content).onClick.Add([&] { ++clicks; });
    world.Step();
    Press({0, -40});
    for (int i = 1; i <= 10; ++i)
        Move({0, -40 + 8.0f * static_cast<float>(i)});
    Release();
    world.Run(0.1);
    // The list still glides 0.1 s after its release. This tap lies on the button too but serves
    // only to stop the list; the next one, on a list at rest, is a click.
    Press({0, 0});
    Release();
    const float place = list.content->AnchoredPosition().y;
    world.Run(0.3);
    EXPECT_FLOAT_EQ(list.content->AnchoredPosition().y, place);
    EXPECT_EQ(clicks, 0);
    Press({0, 0});
    Release();
    EXPECT_EQ(clicks, 1);
}

TEST_F(InterfaceTest, OneToggleOfAGroupIsOn) {
    auto& group = root.AddComponent<ToggleGroup>();
    auto& a = AddGraphic<Toggle>({-100, 0}, {50, 50});
    auto& b = AddGraphic<Toggle>({100, 0}, {50, 50});
    a.SetGroup(&group);
    b.SetGroup(&group);
    a.SetIsOn(true);
    Press({100, 0});
    Release();
    EXPECT_THAT(group.ActiveToggles(), ElementsAre(&b));
    // A second click on a toggle would turn it off, which the group must not allow for its last
    // one.
    Press({100, 0});
    Release();
    EXPECT_TRUE(b.IsOn()) << "The last one stays on";
}

TEST_F(InterfaceTest, PicturesKeepTheOrderAndTheMasksOfElements) {
    auto& masked = AddGraphic<RectMask2D>({0, 0}, {100, 100});
    // Reaches from x = 670 to 770, of which the parent's mask, ending at 690, leaves 20. The clip
    // of a nested mask is thus the part that both share.
    AddGraphic<RectMask2D>({80, 0}, {100, 100}, &masked).GetSceneObject().AddComponent<CanvasGroup>().alpha = 0.5f;
    Material red;
    red.properties.SetColor("_Color", {1, 0, 0, 1});
    masked.GetComponent<Graphic>()->SetMaterial(&red);
    world.Step();
    Picture picture;
    Canvas::DrawAll(picture);
    ASSERT_EQ(picture.sheets.size(), 2u);
    EXPECT_EQ(picture.sheets[0].clip, Rect(590, 310, 100, 100));
    EXPECT_EQ(picture.sheets[1].clip, Rect(670, 310, 20, 100));
    // Each element has four vertices, so the child's begin at 4. It stays white, because the
    // parent's material doesn't pass on to it, and gets its alpha from its own group.
    EXPECT_EQ(picture.vertices[0].color, Color(1, 0, 0, 1));
    EXPECT_EQ(picture.vertices[4].color, Color(1, 1, 1, 0.5f));
}

TEST_F(InterfaceTest, AMaterialsOutlineSurroundsAnImage) {
    auto& image = AddGraphic<RectMask2D>({0, 0}, {100, 100});
    Material golden;
    golden.properties.SetColor("_OutlineColor", {1, 0.8f, 0.3f, 1});
    golden.properties.SetFloat("_Amount", 2);
    image.GetComponent<Graphic>()->SetMaterial(&golden);
    world.Step();
    Picture picture;
    Canvas::DrawAll(picture);
    // The outline is a sheet of its own before the image, so it is drawn beneath. It widens the
    // image by the amount of 2: the left edge moves from 590 to 588.
    ASSERT_EQ(picture.sheets.size(), 2u);
    EXPECT_TRUE(picture.sheets[0].isOutline);
    EXPECT_FALSE(picture.sheets[1].isOutline) << "the image itself lies above";
    float left = 1000;
    for (const Picture::Vertex& vertex : picture.vertices)
        left = std::min(left, vertex.position.x);
    EXPECT_FLOAT_EQ(left, 588);
    EXPECT_EQ(picture.vertices.front().color, Color(1, 0.8f, 0.3f, 1));
    EXPECT_EQ(picture.vertices.back().color, Color::White());
}

TEST_F(InterfaceTest, WhatLiesBehindAnElementIsBlurredAsFarAsItIsSeen) {
    AddGraphic<RectMask2D>({0, 0}, {100, 100});
    auto& night = AddGraphic<RectMask2D>({0, 0}, {100, 100});
    night.GetComponent<Graphic>()->Renderer().blurBehind = 0.01f;
    // The blur fades with the element: 0.01 * 0.5 is 0.005. Its sheet lies between the element
    // behind and the element itself, which makes three.
    night.GetSceneObject().AddComponent<CanvasGroup>().alpha = 0.5f;
    world.Step();
    Picture picture;
    Canvas::DrawAll(picture);
    ASSERT_EQ(picture.sheets.size(), 3u);
    EXPECT_EQ(picture.sheets[1].use, Picture::Sheet::Use::Blur);
    EXPECT_FLOAT_EQ(picture.sheets[1].blur, 0.005f);
}

TEST_F(InterfaceTest, AnimationsAreSeenAlsoWhereNoCameraIs) {
    RectTransform& frame = Add({0, 0}, {100, 100});
    RectTransform& page = Add({0, 0}, {100, 100}, &frame);
    auto& clip = ConfigAsset::Create<AnimationClip>();
    // Both elements are called "Element", as Add() names them; the curve has to move the page,
    // which lies below the animator's object.
    clip.curves = {{.object = page.GetSceneObject().name, .curve = AnimationCurve::Constant(340)}};
    auto& controller = ConfigAsset::Create<AnimatorController>();
    AnimatorState& state = controller.layers.emplace_back().states.emplace_back();
    state.name = "Aside";
    state.clip = &clip;
    frame.GetSceneObject().AddComponent<Animator>().SetController(&controller);
    // No step of the world is made before the drawing, yet the picture has to show the page where
    // the animation puts it.
    Picture picture;
    Canvas::DrawAll(picture);
    EXPECT_EQ(page.AnchoredPosition().x, 340);
}

TEST_F(InterfaceTest, TextsStaySharpWhenTheScreenGrows) {
    auto& text = AddGraphic<UIText>({}, {200, 50});
    text.SetText("A");
    root.AddComponent<CanvasScaler>();
    const auto pixels = [&] {
        world.Step();
        world.Step();
        return text.CachedTextGenerator().Pieces().at(0).place.height;
    };
    const float before = pixels();
    // Width and height grow by the same factor, so the scaler's factor is 3 as well. A letter that
    // was merely stretched would keep its old height in pixels.
    Device::Info().screenWidth *= 3;
    Device::Info().screenHeight *= 3;
    EXPECT_NEAR(pixels(), before * 3, 2);
}

TEST_F(InterfaceTest, TextsThatShrinkToFitKeepAllLinesOnAnyScreen) {
    TextSettings settings{.fontSize = 30, .bestFit = true, .minSize = 8, .maxSize = 30, .pivot = {0.5f, 0.5f}};
    TextGenerator generator;
    // Tries alignments 0, 3 and 6 with heights that grow by a fraction of a pixel. Three lines at
    // size 30 don't fit into 40 to 60, so the size has to shrink, and rounding must not cost a
    // line at any of these heights.
    for (settings.alignment = 0; settings.alignment < 9; settings.alignment += 3)
        for (float height = 40; height < 60; height += 0.17f) {
            settings.extents = {200, height};
            generator.Populate("A\nB\nC", settings);
            EXPECT_EQ(generator.Pieces().size(), 3u) << height << ", " << settings.alignment;
        }
}

TEST_F(InterfaceTest, LettersAreNeverMissingAfterManySizes) {
    auto& stays = AddGraphic<UIText>({}, {900, 50});
    auto& grows = AddGraphic<UIText>({}, {900, 50});
    for (UIText* text : {&stays, &grows}) {
        text->SetHorizontalOverflow(true);
        text->SetText("ABCDEFGHIJKLMNOPQRSTUVWXYZ");
    }
    // Draws 26 letters in 140 sizes, far more than the two texts show at once. The other text
    // doesn't change meanwhile, so its letters must survive or be drawn again without a new
    // SetText().
    for (int size = 20; size < 160; ++size) {
        grows.SetFontSize(size);
        world.Step(0.1);
    }
    world.Step(1);
    world.Step();
    for (const UIText* text : {&stays, &grows})
        EXPECT_EQ(text->CachedTextGenerator().Pieces().size(), 26u);
    // Equal places in the texture would mean that one text shows the letters of the other.
    EXPECT_NE(stays.CachedTextGenerator().Pieces()[0].uv, grows.CachedTextGenerator().Pieces()[0].uv);
}

TEST_F(InterfaceTest, CanvasesKeepToWholePixelsWhenTheyAreTo) {
    // The left edge is at 640 + 0.3 - 50 = 590.3, which makes any rounding visible.
    auto& nested = AddGraphic<Canvas>({0.3f, 0}, {100, 100});
    world.Step();
    const auto left = [] {
        Picture picture;
        Canvas::DrawAll(picture);
        return picture.vertices[0].position.x;
    };
    EXPECT_FLOAT_EQ(left(), 590.3f);
    root.GetComponent<Canvas>()->pixelPerfect = true;
    EXPECT_FLOAT_EQ(left(), 590);
    // With the override the nested canvas goes by its own setting, which was left as it was, and
    // no longer by that of the root.
    nested.overridePixelPerfect = true;
    EXPECT_FLOAT_EQ(left(), 590.3f);
}

TEST(TextGeneratorTest, TextsAreBrokenAlignedAndFitted) {
    TestWorld world;
    TextSettings settings;
    settings.fontSize = 20;
    const float letter = TextGenerator::GetPreferredWidth("m", settings);
    // Room for four letters and a half: "mmm " fills the first line, and "mm m" just fits into the
    // second, which begins at character 4.
    settings.extents = {letter * 4.5f, 200};
    TextGenerator text;
    text.Populate("mmm mm <b>m</b>", settings);
    ASSERT_EQ(text.LineCount(), 2);
    EXPECT_EQ(text.Lines()[1].startCharIndex, 4);
    EXPECT_EQ(text.CharacterCountVisible(), 15) << "Tags count, but take no place";
    // Character 7 is the "<" of the first tag. The six pieces are the six letters, as neither tags
    // nor spaces are drawn.
    EXPECT_EQ(text.Characters()[7].width, 0);
    EXPECT_EQ(text.Pieces().size(), 6u);

    settings.alignment = static_cast<int>(TextAnchor::LowerRight);
    text.Populate("m", settings);
    // Character 1 is the entry after the only letter, so its cursor is the end of the text and has
    // to touch the right edge. Heights count upward, with 0 at the bottom of the box.
    EXPECT_NEAR(text.Characters()[1].cursor.x, settings.extents.x, 1);
    EXPECT_NEAR(text.Lines()[0].topY - text.Lines()[0].height, 0, 1);

    settings.bestFit = true;
    settings.extents.y = 30;
    text.Populate("mmmmmmmmmmm", settings);
    EXPECT_LT(text.FontSizeUsedForBestFit(), 20);
    EXPECT_EQ(text.CharacterCountVisible(), 11);

    // At 18 a line holds about 4.5 * 20 / 18 = 5 letters, and a height of 30 has no room for two
    // lines. So fewer than 6 of the 11 can be seen.
    settings.minSize = 18;
    text.Populate("mmmmmmmmmmm", settings);
    EXPECT_LT(text.CharacterCountVisible(), 6) << "the rest is cut off, and dots say so";
    EXPECT_GT(text.CharacterCountVisible(), 2);
}

TEST(TextGeneratorTest, WordsStayWhole) {
    TestWorld world;
    TextSettings settings;
    settings.fontSize = 20;
    TextGenerator text;
    // Each pair is a text and the part that must begin its second line. Some scripts have no
    // spaces between words, and some signs must stay with their neighbour: "!" with "va", the
    // brackets with what they hold, the last sign with its number.
    for (const auto& [shown, second] : {std::pair("Das Training", "Training"),
                                        {"게임 설정", "설정"},
                                        {"新しいゲーム", "ゲーム"},
                                        {"バス・ゲーム", "ゲーム"},
                                        {"อาวุธกำแพง", "กำแพง"},
                                        {"Ça va !", "va !"},
                                        {"باب الكبير", "الكبير"},
                                        {"これは「水」", "「水」"},
                                        {"For 700 \uE000?", "700 \uE000?"}}) {
        settings.bestFit = false;
        // Slightly narrower than the whole text, so it breaks exactly once and as late as it may.
        settings.extents = {TextGenerator::GetPreferredWidth(shown, settings) * 0.95f, 100};
        text.Populate(shown, settings);
        ASSERT_EQ(text.LineCount(), 2) << shown;
        const std::string_view all = shown;
        // Lines count in characters but the text is in bytes, so the start goes through the
        // character's offset before it is compared.
        const auto start = static_cast<std::size_t>(text.Lines()[1].startCharIndex);
        EXPECT_EQ(all.substr(text.Characters()[start].offset), second);

        // Rather than breaking it, the longest word decides the size.
        settings.bestFit = true;
        // The word would fit at 0.8 of the size, and 20 * 0.8 is 16.
        settings.extents.x = TextGenerator::GetPreferredWidth(second, settings) * 0.8f;
        text.Populate(shown, settings);
        EXPECT_NEAR(text.FontSizeUsedForBestFit(), 16, 1) << shown;

        // Also below the smallest size, if that helps.
        settings.minSize = 20;
        settings.minSizeForWords = 14;
        text.Populate(shown, settings);
        EXPECT_NEAR(text.FontSizeUsedForBestFit(), 16, 1) << shown;
        // The word needs 16 and may only go down to 18, so shrinking wouldn't save it and the size
        // stays at minSize.
        settings.minSizeForWords = 18;
        text.Populate(shown, settings);
        EXPECT_EQ(text.FontSizeUsedForBestFit(), 20) << shown;
        // Each pair has to start from fresh settings, without the limits set above.
        settings = {.fontSize = 20};
    }
}

TEST(TextGeneratorTest, WhatIsWrittenFromTheRightStandsThere) {
    TestWorld world;
    const std::string peace = "سلام", door = "باب", hello = "שלום";
    // The letters as they are seen from the left to the right, by their places in the text.
    const auto order = [](const TextGenerator& text) {
        std::string seen;
        std::vector<std::pair<float, std::uint32_t>> places;
        // The last entry is the position after the text and no letter, so it is left out. Tags
        // have no width and drop out as well.
        for (int i = 0; i + 1 < text.CharacterCount(); ++i)
            if (text.Characters()[i].width > 0)
                places.emplace_back(text.Characters()[i].cursor.x, text.Characters()[i].offset);
        std::ranges::sort(places);
        return places;
    };
    struct Case {
        std::string text;
        bool beginsAtRight;
        std::vector<std::uint32_t> seen; // offsets
    };
    // Offsets are in bytes, two for each of these Arabic and Hebrew letters: the three of the door
    // are at 0, 2 and 4 and are seen as 4, 2, 0. With " 42" after it the digits at 7 and 8 stand
    // leftmost but keep their own order.
    for (const Case& one : {Case{"a1", true, {0, 1}},
                            {door, false, {4, 2, 0}},
                            {hello, false, {6, 4, 2, 0}},
                            {door + " 42", false, {7, 8, 6, 4, 2, 0}},      // a number stays as it is
                            {"a " + door + "!", false, {0, 1, 6, 4, 2, 8}}, // a name in another language
                            {"a " + door + "!", true, {8, 6, 4, 2, 1, 0}},  // the other way round
                            {"<b>" + door + "</b>" + door, false, {17, 15, 13, 7, 5, 3}}}) {
        TextGenerator text;
        text.Populate(one.text, {.fontSize = 20, .beginsAtRight = one.beginsAtRight, .extents = {500, 100}});
        std::vector<std::uint32_t> seen;
        for (const auto& [x, offset] : order(text))
            seen.push_back(offset);
        EXPECT_EQ(seen, one.seen) << one.text;
    }
    // A long text begins in the first line, at its right.
    TextGenerator text;
    TextSettings settings{.fontSize = 20, .beginsAtRight = true};
    // Too narrow for both words by a tenth. Character 5 begins the second one, after four letters
    // and a space, and has to stand at the same right edge as character 0, one line lower.
    settings.extents = {TextGenerator::GetPreferredWidth(peace + " " + door, settings) * 0.9f, 100};
    text.Populate(peace + " " + door, settings);
    ASSERT_EQ(text.LineCount(), 2);
    EXPECT_GT(text.Characters()[0].cursor.y, text.Characters()[5].cursor.y);
    EXPECT_GT(text.Characters()[0].Begin(), text.Characters()[3].Begin());
    EXPECT_NEAR(text.Characters()[0].Begin(), text.Characters()[5].Begin(), 1);
}

TEST(TextGeneratorTest, LettersOfSomeScriptsJoin) {
    TestWorld world;
    TextSettings settings;
    settings.fontSize = 40;
    settings.extents = {400, 100};
    const auto width = [&](std::string_view text) {
        return TextGenerator::GetPreferredWidth(text, settings);
    };
    EXPECT_NEAR(width("ที่"), width("ท"), 0.1f) << "the vowel and the tone stand above their letter";
    TextGenerator text;
    // The text has five characters: the letter, the space and three that join into one sign. The
    // space draws nothing, which leaves two pieces.
    text.Populate("a क्ष", settings);
    EXPECT_EQ(text.Pieces().size(), 2u) << "three letters make one sign";
    EXPECT_EQ(text.CharacterCountVisible(), 5);
    // In the text the vowel follows its consonant, but it is drawn before it.
    text.Populate("कि", settings);
    EXPECT_LT(text.Characters()[0].width, text.Characters()[1].width) << "this vowel comes first";
}

TEST(FontTest, ANewLetterChangesNoMoreThanItsOwnRows) {
    TestWorld world;
    auto& font = ConfigAsset::Create<Font>();
    font.file = "fonts/RobotoCondensed-Bold.ttf";
    font.GetDrawnGlyph(U'A', {40});
    Font::DrawPending();
    // A copy is needed here, because the next letter is drawn into the same texture and there
    // would be nothing left to compare with.
    const Image before = font.GetTexture().Pixels();
    font.GetDrawnGlyph(U'B', {60});
    Font::DrawPending();
    const Image& after = font.GetTexture().Pixels();
    const auto [first, count] = font.GetTexture().ChangedRows();
    EXPECT_LT(count, 100);
    // Four bytes for each pixel.
    const std::ptrdiff_t row = std::ptrdiff_t{4} * after.width;
    const auto isSame = [&](std::ptrdiff_t from, std::ptrdiff_t to) {
        return std::equal(before.pixels.begin() + from * row, before.pixels.begin() + to * row,
                          after.pixels.begin() + from * row);
    };
    // The reported rows have to be right in both directions: nothing changes above or below them,
    // and something does change within.
    EXPECT_TRUE(isSame(0, first) && isSame(first + count, after.height));
    EXPECT_FALSE(isSame(first, first + count));
}

// Somebody who sees all screens in Chinese needs more letters than a texture holds.
TEST_F(InterfaceTest, LettersThatAreSeenFindRoomWhenOthersTookIt) {
    // The texts here have one letter, so the last piece is the only one. Without a piece the
    // rectangle stays empty, and a width above 0 shows that the letter was drawn.
    const auto letters = [](const UIText& text) {
        Rect all;
        for (const TextGenerator::Piece& piece : text.CachedTextGenerator().Pieces())
            all = piece.uv;
        return all;
    };
    auto& hidden = Add({}, {400, 400}).GetSceneObject().AddComponent<Canvas>();
    auto& first = Add({}, {400, 400}, &hidden).GetSceneObject().AddComponent<UIText>();
    auto& second = Add({}, {400, 400}).GetSceneObject().AddComponent<UIText>();
    first.SetFontSize(200);
    second.SetFontSize(200);
    first.SetText("A");
    world.Step();
    ASSERT_GT(letters(first).width, 0);
    // From now on nothing seen uses the "A", so its place may be given away.
    hidden.SetEnabled(false);
    // Asks for 25 letters in 10 sizes, 250 large glyphs, to use up the texture before a new letter
    // is needed.
    for (char32_t letter = U'B'; letter <= U'Z'; ++letter)
        for (int size = 300; size < 310; ++size)
            Font::Default().GetDrawnGlyph(letter, {size});
    second.SetText("a");
    world.Step();
    EXPECT_GT(letters(second).width, 0);
    // The "A" is wanted again without a change to its text. It must get a place of its own, apart
    // from the "a" that came in the meantime.
    hidden.SetEnabled(true);
    world.Step();
    EXPECT_GT(letters(first).width, 0);
    EXPECT_NE(letters(first).x, letters(second).x);
}

TEST(FontTest, RoomIsMadeOnceASecondAtMost) {
    TestWorld world;
    // Fills the font with 260 large glyphs before it asks for room, so there is something to clear
    // each time.
    const auto isRoomMade = [] {
        for (char32_t letter = U'A'; letter <= U'Z'; ++letter)
            for (int size = 300; size < 310; ++size)
                Font::Default().GetDrawnGlyph(letter, {size});
        return MakeRoomInFonts();
    };
    EXPECT_TRUE(isRoomMade());
    EXPECT_FALSE(isRoomMade()) << "the same letters would need more than there is again";
    // The world's clock decides when room may be made again, and 1.1 s is just beyond the limit.
    world.Step(1.1);
    EXPECT_TRUE(isRoomMade());
}

TEST(FontTest, ALetterThatAFontLacksComesFromTheNextOne) {
    TestWorld world;
    auto& font = ConfigAsset::Create<Font>();
    font.file = "fonts/RobotoCondensed-Bold.ttf";
    const float own = font.GetGlyph(U'A', {20}).advance;
    EXPECT_GT(own, 0);
    // One sign from each of several scripts, which need other fonts than the one named above. A
    // width above 0 shows that a glyph was found for it.
    for (const char32_t letter : {U'\xE000', U'ع', U'漢', U'한', U'あ', U'ह', U'ก'})
        EXPECT_GT(font.GetGlyph(letter, {20}).place.width, 0) << static_cast<int>(letter);
    // Keeps HasLetter() from simply saying yes to whatever it is asked.
    EXPECT_FALSE(font.HasLetter(U'\xF8FE'));
}

} // namespace
