/*
 * Drives buttons and toggles with simulated mouse and touch input and checks their scale, clicks
 * and events. Further tests call a screen's show and hide directly to see which components it
 * switches, and let a toggle turn itself off after a delay. The order throughout is to make a
 * widget, set its fields, wake it, then send input and run the world. Scales are compared after
 * chosen times, with the animation settings taken from the fixture's preset or set in the test.
 */
#include "content/look/LookAssets.h"
#include "engine/ui/InterfaceFixture.h"
#include "engine/ui/UIImage.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/controls/ScalableButton.h"
#include "ui/widgets/controls/TapButton.h"

#include <gmock/gmock.h>

using namespace Game::UI;
using Engine::AnimationCurve;
using Engine::Vector2;

namespace {

struct Screen : RootUIElement {};

struct ButtonTest : InterfaceFixture {
    ButtonTest() {
        SetField(preset, "_scaleCurve", AnimationCurve::Linear(0, 0, 1, 1));
        SetField(preset, "_scale", 0.5f);
        SetField(preset, "_animationTime", 0.3f);
        // Comes after the three fields, so that it finds their final values.
        preset.AfterFieldsRead();
    }

    // 100 pixels wide and high.
    template <class T>
    T& MakeButton(Vector2 position) {
        // Returned without being woken, because the callers still have fields to set or components
        // to add.
        T& button = MakeWidget<T>(&root.GetTransform());
        button.GetRectTransform().SetAnchoredPosition(position);
        // T is a template parameter here, so the word template is needed for the call to parse.
        button.GetSceneObject().template AddComponent<Engine::UIImage>();
        return button;
    }
    static float ScaleOf(const Engine::Component& widget) { return widget.GetTransform().LocalScale().x; }

    ButtonScaleAnimationPreset preset;
};

TEST_F(ButtonTest, StaysPressedUntilItIsReleased) {
    auto& button = MakeButton<ScalableButton>({0, 0});
    SetField(button, "_animationPreset", &preset);
    Wake(button);
    Press({0, 0});
    world.Run(1);
    // A second is far longer than the 0.3 of the animation: the button stays at its pressed scale
    // as long as it is held.
    EXPECT_FLOAT_EQ(ScaleOf(button), 0.5f);
    Release();
    world.Run(0.06);
    // About halfway back from 0.5 to 1. The tolerance leaves room for where the frames fall.
    EXPECT_NEAR(ScaleOf(button), 0.75f, 0.06f);
    world.Run(0.15);
    EXPECT_EQ(ScaleOf(button), 1);

    // Off the button and back while the finger is down.
    Press({0, 0});
    // Leaving the button brings it back to full size, and returning with the finger still down
    // presses it again.
    Move({300, 0});
    world.Run(0.4);
    EXPECT_EQ(ScaleOf(button), 1);
    Move({0, 0});
    world.Run(0.2);
    EXPECT_FLOAT_EQ(ScaleOf(button), 0.5f);
    Release();
    world.Run(0.4);

    button.SetInteractable(false);
    Press({0, 0});
    world.Run(0.1);
    EXPECT_EQ(ScaleOf(button), 1);
    Release();
    button.SetInteractable(true);

    // Now the press itself changes nothing, and the button shrinks only after the release.
    SetField(button, "_animateOnClickOnly", true);
    Press({0, 0});
    world.Run(0.1);
    EXPECT_EQ(ScaleOf(button), 1);
    Release();
    world.Run(0.12);
    EXPECT_LT(ScaleOf(button), 0.7f);
}

TEST_F(ButtonTest, ItsEdgeIsClickedThoughItShrinks) {
    auto& button = MakeButton<ScalableButton>({200, 0});
    SetField(button, "_animationPreset", &preset);
    Wake(button);
    int clicks = 0;
    button.onClick.Add([&] { ++clicks; });
    // The corner of the full button, which spans 150 to 250. At scale 0.5 it spans 175 to 225, so
    // the release at 150 is outside what is drawn but must still count.
    Press({150, -50});
    world.Run(1);
    EXPECT_FLOAT_EQ(ScaleOf(button), 0.5f);
    Release();
    EXPECT_EQ(clicks, 1);

    // Lets the button grow back before the next press.
    world.Run(1);
    Press({248, 48});
    world.Run(1);
    // From 2 pixels inside the full-size edge to 4 pixels outside it: the wider area for clicks
    // ends where the unshrunk button does.
    Move({254, 48});
    Release();
    EXPECT_EQ(clicks, 1) << "he has left it";

    Press({200, 0});
    // Given to the input directly, without a frame in between, so the release has to be judged by
    // the latest position and not by the last one that was drawn.
    Engine::Input::TellMouse(Middle + Vector2(400, 0));
    Release();
    EXPECT_EQ(clicks, 1) << "he has left it, though no frame shows him beside it";

    const auto touch = [](Vector2 place, Engine::TouchPhase phase) {
        Engine::Input::TellTouch(1, Middle + place, phase);
    };
    // Each touch begins, moves and ends before the world runs again, so all three phases are
    // waiting at once. The one that ends at 400 adds no click, the one that ends at 200 adds one.
    for (const Vector2 last : {Vector2(400, 0), Vector2(200, 0)}) {
        touch({200, 0}, Engine::TouchPhase::Began);
        touch(last, Engine::TouchPhase::Moved);
        touch(last, Engine::TouchPhase::Ended);
        world.Run(0.5);
    }
    EXPECT_EQ(clicks, 2) << "only the finger that stayed there";
}

TEST_F(ButtonTest, TapButtonsHoldOrReleaseByThemselves) {
    auto& button = MakeButton<TapButton>({0, 0});
    auto& animation = button.GetSceneObject().AddComponent<ButtonScaleAnimation>();
    SetField(animation, "_scaleTime", 0.3f);
    SetField(animation, "_scaleCurve", AnimationCurve::Linear(0, 1, 1, 2));
    Wake(button);
    std::string told;
    button.onPointerDown.Add([&](Engine::PointerEventData&) { told += "down "; });
    button.onPointerUp.Add([&](Engine::PointerEventData&) { told += "up "; });
    Press({0, 0});
    world.Run(0.4);
    // The finger is still down, but the scale has already returned by itself.
    EXPECT_EQ(ScaleOf(button), 1);
    Release();
    EXPECT_EQ(told, "down up ");

    button.UseAutoUnpressAnimation = false;
    Press({0, 0});
    world.Run(0.4);
    // Without the automatic return the scale is held at 1.5, the middle of the curve from 1 to 2,
    // and not at the curve's end.
    EXPECT_FLOAT_EQ(ScaleOf(button), 1.5f);
    Release();
    world.Run(0.2);
    EXPECT_EQ(ScaleOf(button), 1);
}

TEST_F(ButtonTest, ScreensSwitchTheirComponents) {
    auto& screen = Wake(MakeWidget<Screen>(&root.GetTransform()));
    auto& early = Wake(MakeWidget<ButtonScaleAnimation>(&screen));
    auto& sleeping = MakeWidget<ButtonScaleAnimation>(&screen);
    // Both components are switched off, whether they were woken or not. One that is added later
    // stays on until the screen hides.
    screen.InitEnablableComponentsList();
    EXPECT_FALSE(early.IsEnabled() || sleeping.IsEnabled());
    auto& late = Wake(MakeWidget<ButtonScaleAnimation>(&screen));
    EXPECT_TRUE(late.IsEnabled());
    screen.OnShow();
    EXPECT_TRUE(early.IsEnabled() && sleeping.IsEnabled());

    auto& other = Wake(MakeWidget<Screen>(&root.GetTransform()));
    late.GetTransform().SetParent(&other.GetTransform());
    // Registering again after the move is not enough to change the screen. The component must be
    // delisted first, as is done below.
    RootUIElement::RegisterEnablableComponent(&late);
    screen.OnHide();
    EXPECT_FALSE(late.IsEnabled()) << "it belongs to its first screen";
    RootUIElement::DelistEnablableComponent(&late);
    RootUIElement::RegisterEnablableComponent(&late);
    other.OnShow();
    screen.OnHide();
    EXPECT_TRUE(late.IsEnabled());
    Engine::Destroy(&early.GetSceneObject());
    world.Step();
    // The destroyed component was on this screen's list; showing the screen must cope with that.
    screen.OnShow();
}

TEST_F(ButtonTest, OneToggleOfAGroupStaysOn) {
    Game::ColorData colors;
    colors.bgColor = {1, 0, 0, 1};
    colors.bgColorInactive = {0, 0, 1, 1};
    Game::CustomToggleData data;
    data.colorData = &colors;
    auto& group = MakeWidget<CustomToggleGroup>(&root.GetTransform());
    std::vector<CustomToggle*> toggles;
    std::string changes;
    for (int i = 0; i < 3; ++i) {
        auto& button = MakeButton<Engine::Button>({200.0f * static_cast<float>(i), 0});
        auto& toggle = button.GetSceneObject().AddComponent<CustomToggle>();
        SetField(toggle, "_bg", button.TargetGraphic());
        SetField(toggle, "_data", &data);
        // The index is copied, because the handler outlives the loop variable.
        toggle.onValueChanged.Add([&changes, i](bool isOn) { changes += std::to_string(i) + (isOn ? "+ " : "- "); });
        toggle.GetTransform().SetParent(&group.GetTransform());
        toggles.push_back(&Wake(toggle));
    }
    // The group wakes last, when its toggles are already its children.
    Wake(group);
    for (const float x : {0.0f, 200.0f, 200.0f}) {
        Press({x, 0});
        Release();
    }
    // Toggle 0 is switched off without telling its handler, so there is no "0- ", and the second
    // click on toggle 1 changes nothing.
    EXPECT_EQ(changes, "0+ 1+ ");
    EXPECT_FALSE(toggles[0]->IsOn());
    EXPECT_EQ(toggles[0]->GetButton()->TargetGraphic()->GetColor(), colors.bgColorInactive);
    EXPECT_EQ(toggles[1]->GetButton()->TargetGraphic()->GetColor(), colors.bgColor);
}

TEST_F(ButtonTest, TogglesTurnThemselvesOff) {
    auto& toggle = MakeButton<Engine::Toggle>({0, 0});
    SetField(toggle.GetSceneObject().AddComponent<ToggleDelayedDeactivator>(), "_delay", 1.0f);
    Wake(toggle);
    toggle.SetIsOn(true);
    world.Run(0.5);
    EXPECT_FALSE(toggle.Interactable());
    toggle.SetIsOn(false);
    EXPECT_TRUE(toggle.Interactable());
    toggle.SetIsOn(true);
    world.Run(0.9);
    // 1.4 seconds after the first switch but 0.9 after the second: a wait left over from the first
    // would have ended by now.
    EXPECT_TRUE(toggle.IsOn()) << "a new wait";
    world.Run(0.2);
    EXPECT_EQ(std::pair(toggle.IsOn(), toggle.Interactable()), std::pair(false, true));
}

} // namespace
