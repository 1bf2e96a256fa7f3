/*
 * Tests single parts of the battle's HUD without a battle: which parts a mode shows, which message
 * gives way, where icons stand, and how scores, stick, buttons, countdown and health bar react to
 * input and time. Widgets built by hand get their fields by name through SetField() before Wake();
 * stick and button then need Init() before they are enabled. Time passes when a test steps or runs
 * its TestWorld, so values that depend on it are read after that.
 */
#include "characters/InputLogic.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/graphics/SceneView.h"
#include "engine/ui/InterfaceFixture.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/battle/OnScreenIconsPositionHelper.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/buttons/ActionButton.h"
#include "ui/battle/displays/Compass.h"
#include "ui/battle/displays/CustomizedPopupText.h"
#include "ui/battle/displays/GameplayUIConfig.h"
#include "ui/battle/displays/Score.h"
#include "ui/battle/icons/CharacterStatus.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/FadeGroup.h"
#include "ui/widgets/controls/TapButton.h"

#include <cmath>

using namespace Game;
using namespace Game::UI;
using namespace Game::UI::GameScreenComponents;
using Engine::Vector2;
using Engine::Vector3;

namespace {

// Writes down what it is told.
struct Message : GameScreenComponent {
    void OnScreenEnable(Character*) override { isShown = true; }
    void OnScreenDisable() override { isShown = false; }
    // The flag is set before the event goes out, so a group that answers with OnScreenDisable()
    // has the last word. In the test below plain.Show() is called while urgent is shown, and
    // isShown has to be false afterwards; set after Raise(), it would be true.
    void Show() {
        isShown = true;
        OnShowStarted.Raise(*this);
    }
    void End() {
        isShown = false;
        OnShowEnded.Raise(*this);
    }
    bool isShown = false;
};

TEST(HudPartsTest, ModesChooseTheParts) {
    TestWorld world;
    auto& part = MakeWidget<Message>();
    using Filter = GameScreenComponent::ComponentFilterType;
    struct Case {
        Filter filter;
        std::vector<MissionType> missions;
        bool isThere;
    };
    for (const Case& c : {Case{Filter::None, {}, true},
                          {Filter::Whitelist, {}, false},
                          {Filter::Whitelist, {MissionType::Tutorial, MissionType::Control}, true},
                          {Filter::Whitelist, {MissionType::Tutorial}, false},
                          {Filter::Blacklist, {}, true},
                          {Filter::Blacklist, {MissionType::Control}, false}}) {
        SetField(part, "_filterType", c.filter);
        SetField(part, "_missionTypes", c.missions);
        EXPECT_EQ(part.IsEnabledAtMissionType(MissionType::Control), c.isThere);
    }
}

TEST(HudPartsTest, MessagesGiveWayToMoreImportantOnes) {
    TestWorld world;
    auto &urgent = MakeWidget<Message>(), &plain = MakeWidget<Message>(), &other = MakeWidget<Message>();
    auto& group = MakeWidget<PriorityGroup>();
    // The smaller number is the more important one: urgent with 1 hides both others, while plain
    // and other share 2 and may be shown together. A hidden message isn't lost, it comes back when
    // urgent ends.
    SetField(group, "_components",
             std::vector<PriorityGroup::PriorityGroupElement>{{&urgent, 1}, {&plain, 2}, {&other, 2}});
    Wake(group);
    plain.Show();
    other.Show();
    EXPECT_TRUE(plain.isShown && other.isShown);
    urgent.Show();
    EXPECT_FALSE(plain.isShown || other.isShown);
    urgent.End();
    EXPECT_TRUE(plain.isShown && other.isShown);

    other.End();
    plain.End();
    urgent.Show();
    plain.Show();
    EXPECT_TRUE(urgent.isShown && !plain.isShown) << "it waits";
    urgent.End();
    EXPECT_TRUE(plain.isShown);
}

TEST(HudPartsTest, IconsStandOverTheirPlaceOrAtTheEdgeTowardsIt) {
    TestWorld world;
    auto& camera = Engine::SceneObject::Create("Camera").AddComponent<Engine::Camera>();
    camera.fieldOfView = 90;
    auto& area = Wake(MakeWidget<Engine::RectTransform>());
    area.SetAnchors({0.1f, 0.1f}, {0.9f, 0.9f});
    using Icons = OnScreenIconsPositionHelper;
    // Places are shares of the picture, counted from its middle, and the area ends at 0.4 to each
    // side. {8, 2, 2} would be at {2, 0.5}; drawn back towards the middle by 0.4 / 2 it comes to
    // {0.4, 0.1}. {8, 9, 2} is beyond both edges and goes into the corner, with the angle of the
    // side. For a target behind the camera the icon still stands on the target's own side.
    struct Case {
        Vector3 target;
        Vector2 place;
        float angle;
        bool isOut;
    };
    // The picture is as wide as it is high, so that one metre aside at two metres is a quarter of it.
    for (const Case& c : {Case{{1, 0, 2}, {0.25f, 0}, 0, false},
                          {{8, 2, 2}, {0.4f, 0.1f}, 90, true},
                          {{-8, 0, 2}, {-0.4f, 0}, 270, true},
                          {{0.5f, 8, 2}, {0.025f, 0.4f}, 180, true},
                          {{0.5f, -8, 2}, {0.025f, -0.4f}, 0, true},
                          {{0, 8, 2}, {0, 0.4f}, 180, true},
                          {{2.4e-7f, 8, 2}, {0, 0.4f}, 180, true},
                          {{8, 9, 2}, {0.4f, 0.4f}, 90, true},
                          {{-8, 0, -2}, {-0.4f, 0}, -90, true},
                          {{8, 0, -2}, {0.4f, 0}, 90, true}}) {
        const auto info =
            Icons::GetOnScreenPositionInfo(c.target, {}, Icons::CameraData(camera), {0, 0, 720, 720}, area);
        EXPECT_NEAR(info.screenPosition.x, c.place.x, 1e-3f) << c.target.x << ' ' << c.target.y;
        EXPECT_NEAR(info.screenPosition.y, c.place.y, 1e-3f) << c.target.x << ' ' << c.target.y;
        EXPECT_EQ(info.outOfView, c.isOut);
        EXPECT_NEAR(info.angle, c.angle, 1e-3f) << c.target.x << ' ' << c.target.y;
    }
    const Vector3 above{0, 0, 2};
    // The offset is in pixels: 72 of 720 lift the icon by 0.1 of the height.
    const auto lifted =
        Icons::GetOnScreenPositionInfo(above, {0, 72}, Icons::CameraData(camera), {0, 0, 720, 720}, area);
    EXPECT_NEAR(lifted.screenPosition.y, 0.1f, 1e-3f);

    // The picture now covers the middle half of the screen, so its edge at 0.4 becomes 0.4 * 0.5 =
    // 0.2 of the whole.
    camera.rect = {0.25f, 0, 0.5f, 1};
    const auto aside = Icons::GetOnScreenPositionInfo({8, 0, 2}, {}, Icons::CameraData(camera), {0, 0, 720, 720}, area);
    EXPECT_NEAR(aside.screenPosition.x, 0.2f, 1e-3f) << "and not on the bar beside the picture";
}

TEST(HudPartsTest, ScoresRunToTheirNewValue) {
    TestWorld world;
    CountUp count(10);
    std::vector<int> shown;
    for (int i = 0; i < 4; ++i) {
        world.Step(0.25);
        // Update() gets the target and the seconds to reach it. From 10 to 14 in one second, each
        // quarter adds 1. A new target starts a new run from the 14 last shown: 14 + (30 - 14) *
        // 0.25 = 18.
        shown.push_back(count.Update(14, 1));
    }
    EXPECT_EQ(shown, (std::vector{11, 12, 13, 14}));
    world.Step(0.25);
    EXPECT_EQ(count.Update(30, 1), 18) << "from what was shown";
}

struct StickTest : InterfaceFixture {
    StickTest() {
        auto& area = Add<Engine::RectTransform>({0, 0}, {100, 100}, &stick);
        const auto addImage = [&](std::string_view rectangle, std::string_view image) {
            auto& added = AddGraphic<Engine::UIImage>({0, 0}, {10, 10}, &stick);
            // Both images are anchored to the lower left corner, so their anchored positions can
            // be compared directly with those of the fingers.
            added.GetRectTransform().SetAnchors({}, {});
            SetField(stick, rectangle, &added.GetRectTransform());
            SetField(stick, image, &added);
            return &added.GetRectTransform();
        };
        SetField(stick, "_draggableArea", &area.GetSceneObject());
        SetField(stick, "_fadeGroup", &Wake(MakeWidget<FadeGroup>(&stick)));
        base = addImage("_base", "_baseImage");
        knob = addImage("_stick", "_stickImage");
        Wake(stick);
        stick.GetRectTransform().SetAnchors({0, 0}, {1, 1});
        stick.GetRectTransform().SetSizeDelta({0, 0});
        stick.Init();
        stick.SetIsEnabled(true);
    }
    // Hands the event straight to the stick under the given finger's id, so that several fingers
    // can be down at once.
    void Touch(void (ScreenJoystick::*call)(Engine::PointerEventData&), int finger, Vector2 position = {}) {
        Engine::PointerEventData pointer;
        pointer.pointerId = finger;
        pointer.position = position;
        (stick.*call)(pointer);
    }

    struct Stick : ScreenJoystick {
        Engine::RectTransform& GetRectTransform() { return *GetComponent<Engine::RectTransform>(); }
    };
    Stick& stick = MakeWidget<Stick>(&root.GetTransform());
    Engine::RectTransform* base = nullptr;
    Engine::RectTransform* knob = nullptr;
};

TEST_F(StickTest, FollowsOneFingerAndDragsItsBaseAlong) {
    Touch(&ScreenJoystick::OnPointerDown, 1, {300, 200});
    EXPECT_FALSE(stick.IsPressed()) << "within the dead radius";
    Touch(&ScreenJoystick::OnPointerDown, 2, {900, 200});
    Touch(&ScreenJoystick::OnDrag, 2, {900, 300});
    EXPECT_EQ(stick.Distance, 0) << "a second finger counts for nothing";
    // This is 50 straight down from the base at {300, 200}: -90 degrees, and half of the radius,
    // which is 100.
    Touch(&ScreenJoystick::OnDrag, 1, {300, 150});
    EXPECT_TRUE(stick.IsPressed());
    EXPECT_FLOAT_EQ(stick.Direction, -90);
    EXPECT_FLOAT_EQ(stick.DistanceNormalized(), 0.5f);
    // Distance is measured from where the base was, 800 - 300 = 500. Then the base is pulled along
    // until it is twice the radius behind the finger, at 800 - 200 = 600.
    Touch(&ScreenJoystick::OnDrag, 1, {800, 200});
    EXPECT_FLOAT_EQ(stick.Distance, 500);
    EXPECT_NEAR(base->AnchoredPosition().x, 600, 1e-3f) << "twice the radius behind the finger";
    Touch(&ScreenJoystick::OnPointerUp, 1);
    EXPECT_FALSE(stick.IsPressed());
    EXPECT_NEAR(stick.Direction, 0, 1e-3f) << "stays";
    // Lifting the first finger doesn't hand the stick to the second, whose touch was turned away.
    for (const float y : {300.0f, 350.0f})
        Touch(&ScreenJoystick::OnDrag, 2, {900, y});
    EXPECT_EQ(stick.Distance, 0) << "the second finger is still there, and counts for nothing";
    Touch(&ScreenJoystick::OnPointerUp, 2);

    Touch(&ScreenJoystick::OnPointerDown, 1, {300, 290});
    Touch(&ScreenJoystick::OnDrag, 1, {300, 250});
    stick.SetIsDriver(true); // he has got into a car meanwhile
    EXPECT_EQ(knob->AnchoredPosition() - base->AnchoredPosition(), (Vector2{0, -40})) << "also while he holds it still";
    // The finger is now {1, -41} from the base, which would be about -88.6 degrees on foot; for a
    // driver it snaps to straight back.
    Touch(&ScreenJoystick::OnDrag, 1, {301, 249});
    EXPECT_FLOAT_EQ(stick.Direction, -90) << "still backwards";
    Touch(&ScreenJoystick::OnPointerUp, 1);
    stick.SetIsDriver(false);

    stick.GetRectTransform().SetAnchors({0.25f, 0}, {0.75f, 1}); // between two bars
    Touch(&ScreenJoystick::OnPointerDown, 1, {700, 200});
    EXPECT_EQ(base->WorldPosition(), Engine::Vector3(700, 200, 0)) << "under the finger";
    Touch(&ScreenJoystick::OnPointerUp, 1);
    stick.GetRectTransform().SetAnchors({0, 0}, {1, 1});

    stick.IsFixed = true;
    base->SetAnchoredPosition({100, 100});
    // The finger is 500 away from the fixed base, but Distance ends at 200, twice the radius, and
    // the base stays. The touch alone counts as a full push, without a drag.
    Touch(&ScreenJoystick::OnPointerDown, 3, {100, 600});
    EXPECT_FLOAT_EQ(stick.Distance, 200);
    EXPECT_FLOAT_EQ(stick.DistanceNormalized(), 1);
    EXPECT_EQ(base->AnchoredPosition(), (Vector2{100, 100}));
    stick.SetIsEnabled(false);
    EXPECT_FALSE(stick.IsPressed());
}

// Aims by dragging, if it is told to.
struct AimedButton : ActionButton {
    InputType ActionInputMode() const override { return mode; }
    InputType mode = InputType::OnButtonPress;
};

struct ActionButtonTest : InterfaceFixture {
    ActionButtonTest() {
        auto& tap = AddGraphic<TapButton>({0, 0}, {100, 100}, &button);
        auto& pad = AddGraphic<Engine::UIImage>({0, 0}, {10, 10}, &button);
        button.GetSceneObject().AddComponent<CustomCanvasGroup>();
        SetField(button, "_canvas", root.GetComponent<Engine::Canvas>());
        SetField(button, "_button", &tap);
        SetField(button, "_dragBase", &tap.GetRectTransform());
        SetField(button, "_dragStick", &pad.GetRectTransform());
        SetField(button, "_dragStickImage", &pad);
        Wake(button);
        button.Init();
        button.OnScreenEnable();
        button.SetActive(true, true);
        world.Step();
    }

    AimedButton& button = MakeWidget<AimedButton>(&root.GetTransform());
};

TEST_F(ActionButtonTest, TellsEachPressOnce) {
    Press({0, 0});
    // Asking uses the press up: the second call gives false although the finger is still down.
    EXPECT_TRUE(button.IsPressed());
    EXPECT_FALSE(button.IsPressed());
    EXPECT_FALSE(button.IsReleased());
    Release();
    EXPECT_TRUE(button.IsReleased());
    Press({0, 0});
    button.SetActive(false, true);
    EXPECT_FALSE(button.IsPressed()) << "hidden";
}

TEST_F(ActionButtonTest, AimsWhileItIsDraggedAndActsOnRelease) {
    button.mode = ActionButton::InputType::OnPointerDrag;
    Press({0, 0});
    Move({0, 8});
    EXPECT_FALSE(button.LastDragData().isActive) << "too near to where it began";
    // {30, 40} is 50 from the start: the direction's x is 30 / 50 = 0.6, and the power 0.5, as
    // full power lies at 100. The press isn't reported until the finger is lifted.
    Move({30, 40});
    EXPECT_FALSE(button.IsPressed());
    EXPECT_TRUE(button.LastDragData().isActive);
    EXPECT_FLOAT_EQ(button.LastDragData().power, 0.5f);
    EXPECT_NEAR(button.LastDragData().direction.x, 0.6f, 1e-3f);
    Move({400, 0});
    EXPECT_FLOAT_EQ(button.LastDragData().power, 1) << "never beyond the rim";
    Release();
    EXPECT_TRUE(button.IsPressed());

    Press({0, 0});
    Move({30, 40});
    // A distance of 2 is too near again, as 8 was above, so the release that follows does nothing.
    Move({2, 0});
    EXPECT_FALSE(button.LastDragData().isActive) << "back in the middle he gives it up";
    Release();
    EXPECT_FALSE(button.IsPressed());

    Press({0, 0});
    Move({30, 40});
    auto& surface = *button.GetSceneObject().GetComponentInChildren<TapButton>();
    // The second finger goes straight to the surface with an id of its own. Its release must
    // neither trigger the action nor clear the aim of the first.
    Engine::PointerEventData otherFinger{.pointerId = 7};
    surface.OnPointerDown(otherFinger);
    surface.OnPointerUp(otherFinger);
    EXPECT_FALSE(button.IsPressed()) << "the first one still aims";
    EXPECT_NEAR(button.LastDragData().direction.x, 0.6f, 1e-3f);
    Release();
    EXPECT_TRUE(button.IsPressed());
}

TEST(HudPartsTest, ACountdownIsGoneWithItsSecond) {
    TestWorld world;
    const auto& info = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/hud/DeathmatchInfo"));
    // Each call moves the world on, so the two calls below end at 0.5 and 1 second. PoseAll()
    // comes before the reading, so that the scale is the animation's at that time.
    const auto sizeAfter = [&](float seconds) {
        world.Run(seconds);
        Engine::Animator::PoseAll();
        return info.GetTransform().Find("Seconds/Text")->LocalScale().x;
    };
    info.GetComponentInChildren<CustomizedCountdown>(true)->Show(1);
    EXPECT_FLOAT_EQ(sizeAfter(0.5), 1);
    EXPECT_LT(sizeAfter(0.5), 0.01f);
}

TEST(HudPartsTest, ABarThatWasLongerShowsNoDamageBesideIt) {
    TestWorld world;
    Engine::SceneObject& object = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/hud/CharacterStatus"));
    auto& status = *object.GetComponent<CharacterStatus>();
    const auto& lost = *object.GetTransform().Find("Health/Back/Lost")->GetComponent<Engine::RectTransform>();
    // The lost part is measured twice: with a bar of 7000, where it may be at most 300 wide, and
    // after the change to 500, where nothing of the long bar may remain in its width.
    status.UpdateHealthBarSize(7000);
    status.UpdateHealth(1);
    EXPECT_LE(lost.Size().x, 300) << "it would cover the fight";
    status.UpdateHealth(0);
    world.Run(0.1);
    status.UpdateHealthBarSize(500);
    status.UpdateHealth(0.5f);
    world.Run(0.1);
    EXPECT_FLOAT_EQ(lost.Size().x, 40);
}

} // namespace
