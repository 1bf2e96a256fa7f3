/*
 * Checks where widgets end up and how large they are, by comparing positions, sizes and scales
 * with numbers that can be worked out by hand. The LayoutTest cases build a few widgets under a
 * bare root, write their private fields through SetField, wake them and step the world or call the
 * widget directly. The NotchedMenu cases start the whole menu on a phone with an inset at its left
 * and hold the world corners of its elements against SafeAreaUIScaler::GetSafeArea().
 * Device::Info() is shared state that tests change in place, so a change has to come before the
 * call or step that should notice it.
 */
#include "battle/BattleManager.h"
#include "battle/BattlePlayer.h"
#include "core/settings/GraphicsQualityManager.h"
#include "engine/device/Device.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/InterfaceFixture.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/NavigationNode.h"
#include "session/MatchInfo.h"
#include "ui/Menus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/GetPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/StarterKitDialog.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/layout/Aligners.h"
#include "ui/widgets/layout/ScreenScalers.h"
#include "ui/widgets/lists/CollectionElementSelectionController.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/TextFitting.h"

#include <gmock/gmock.h>

using namespace Game::UI;
using Engine::Device;
using Engine::Rect;
using Engine::RectTransform;
using Engine::Vector2;
using Engine::Vector3;
using testing::ElementsAre;

namespace {

using LayoutTest = InterfaceFixture;

// The screen is 1280 x 720. At API level 27 the notch height of 40 is taken off both sides, which
// leaves 1200; from 28 on the insets count instead. Turning the phone round moves the left edge
// from 80 to 30, by the difference between the insets 60 and 10, while the width stays 1120
// because both sides keep the larger margin.
TEST_F(LayoutTest, NothingLiesUnderTheCamera) {
    auto& device = Device::Info();
    device.platform = Engine::Platform::Android;
    device.androidApiLevel = 27;
    device.notchHeight = 40;
    EXPECT_EQ(SafeAreaUIScaler::GetSafeArea(), Rect(40, 0, 1200, 720));
    device.androidApiLevel = 28;
    device.safeInsets = {.left = 60, .right = 10, .bottom = 10};
    EXPECT_EQ(SafeAreaUIScaler::GetSafeArea(), Rect(80, 40, 1120, 660));
    device.isLandscapeLeft = false;
    EXPECT_EQ(SafeAreaUIScaler::GetSafeArea(), Rect(30, 40, 1120, 660));

    auto& manager = MakeWidget<Game::UIManager>(&root.GetTransform());
    using Method = SafeAreaUIScaler::ResizeMethod;
    // The scalers wake before their method is set, and the inverted and resized results can only
    // come out if the method is read later, so the manager has to be woken after this loop.
    std::vector<SafeAreaUIScaler*> scalers;
    for (const Method method : {Method::Scale, Method::ScaleInverted, Method::Resize}) {
        scalers.push_back(&Wake(MakeWidget<SafeAreaUIScaler>(&manager)));
        SetField(*scalers.back(), "_resizeMethod", method);
    }
    auto& child = Wake(MakeWidget<SafeAreaChildHandler>(scalers[0]));
    Wake(manager);
    // The safe area keeps 1120 / 1280 = 0.875 of the width and 660 / 720 = 0.917 of the height,
    // and the smaller ratio is used for both axes. The child handler undoes its parent's scale, so
    // its own lossy scale is 1 again.
    EXPECT_EQ(scalers[0]->GetTransform().LocalScale(), Vector3(0.875f, 0.875f, 1));
    EXPECT_EQ(scalers[1]->GetTransform().LocalScale(), Vector3(1 / 0.875f, 1 / 0.875f, 1));
    const auto& fitted = *scalers[2]->GetComponent<RectTransform>();
    EXPECT_EQ(fitted.AnchorMin(), Vector2(30.0f / 1280, 40.0f / 720));
    EXPECT_FLOAT_EQ(child.GetTransform().LossyScale().x, 1);

    auto& quality = Game::GraphicsQualityManager::Instance();
    quality.ApplyQualitySettings(Game::GraphicsQualityManager::Preset::Low);
    // Halving the resolution has to halve the margins too: 560 of 640 is still 0.875, whereas
    // margins left at 160 would give 480 of 640, or 0.75.
    device.screenWidth /= 2;
    device.screenHeight /= 2;
    EXPECT_FLOAT_EQ(SafeAreaUIScaler::SafeScale(), 0.875f) << "the camera is as large as before";
}

// A phone with a camera in its left edge.
struct NotchedMenu : ShippedMenu {
    // The device is described before Start(), so that the menu is already laid out for the inset
    // when a test begins.
    NotchedMenu() {
        Engine::DeviceInfo& device = Device::Info();
        device.platform = Engine::Platform::Android;
        device.androidApiLevel = 30;
        device.safeInsets = {.left = 90};
        Start();
    }
};

TEST_F(NotchedMenu, ScreensKeepClearOfTheCameraAndTheirBackdropsDont) {
    Game::UIManager& manager = *Game::UIManager::Instance();
    const Rect safe = SafeAreaUIScaler::GetSafeArea();
    for (const int node : {1, 21, 45, 51}) {
        manager.ActivateUINode(Data::UINavigationNodeId(node));
        Settle();
        // Both are counted so that a screen on which nothing was found fails instead of passing
        // with no checks made.
        int buttons = 0, backdrops = 0;
        for (const auto* element : manager.GetSceneObject().GetComponentsInChildren<RectTransform>()) {
            const Engine::SceneObject& object = element->GetSceneObject();
            const auto corners = element->WorldCorners();
            // A ray through the element's middle tells whether it is really on top there. A button
            // covered by something else, or whose middle is hit by a child first, isn't measured.
            const auto hits =
                Engine::EventSystem::RaycastAll({(corners[0].x + corners[2].x) / 2, (corners[0].y + corners[2].y) / 2});
            if (!hits.empty() && &hits.front()->GetSceneObject() == &object && object.GetComponent<Engine::Button>()) {
                // One unit of tolerance absorbs rounding in the scaled corners.
                EXPECT_GT(corners[0].x, safe.x - 1) << Screen() << ": " << object.name;
                ++buttons;
            }
            // Adds 1 for an element that has the handler and starts at the screen's left edge,
            // which lies outside the safe area: a backdrop that does reach under the camera.
            backdrops += object.GetComponent<SafeAreaChildHandler>() && corners[0].x < 0.5f;
        }
        EXPECT_GT(buttons, 3) << Screen();
        EXPECT_GT(backdrops, 0) << Screen();
    }
}

// Both edges are checked here, as buttons of a popup this wide could leave the safe area on either
// side. The name of the button is printed because the loop goes on after a failure.
TEST_F(NotchedMenu, APopupThatFillsTheScreenKeepsItsButtonsClearOfTheCamera) {
    const Rect safe = SafeAreaUIScaler::GetSafeArea();
    const auto& popup = Game::UI::GetPopup<Game::UI::StarterKitDialog>("templates/screens/starterkit/StarterKitPopup");
    for (const auto* button : popup.GetSceneObject().GetComponentsInChildren<Engine::Button>(true)) {
        const auto corners = button->GetComponent<RectTransform>()->WorldCorners();
        EXPECT_GT(corners[0].x, safe.x - 1) << button->GetSceneObject().name;
        EXPECT_LT(corners[2].x, safe.x + safe.width + 1) << button->GetSceneObject().name;
    }
}

TEST_F(NotchedMenu, WidePopupsKeepClearOfTheCamera) {
    const Rect safe = SafeAreaUIScaler::GetSafeArea();
    for (const char* path :
         {"templates/screens/popups/DailyRewardMessage", "templates/screens/rewards/MarathonPopup"}) {
        auto& popup = Game::UI::GetPopup<Game::UI::AbstractPopupMessage>(path);
        // The popup is shown and settled before its body is measured, and hidden again at the end
        // of the round so that it isn't open while the next one is measured.
        popup.Show(true);
        Settle();
        const auto corners = popup.GetTransform().Find("Body")->GetComponent<RectTransform>()->WorldCorners();
        EXPECT_GT(corners[0].x, safe.x - 1) << path;
        EXPECT_LT(corners[2].x, safe.x + safe.width + 1) << path;
        popup.Hide(true);
    }
}

TEST_F(NotchedMenu, WhatFillsAPageDoesNotEndBesideTheCamera) {
    Game::UIManager& manager = *Game::UIManager::Instance();
    const Rect safe = SafeAreaUIScaler::GetSafeArea();
    for (const auto all = Game::NavigationNodesCollection::Instance().GetItems(); const auto* node : all) {
        // Nodes without a built screen are passed over, since there would be nothing of theirs to
        // activate and measure.
        if (!manager.IsBuilt(Data::UINavigationNodeId(node->id)))
            continue;
        manager.ActivateUINode(Data::UINavigationNodeId(node->id));
        Settle();
        for (const auto* graphic :
             manager.CurrentScreen()->GetSceneObject().GetComponentsInChildren<Engine::Graphic>(true)) {
            const auto corners = graphic->GetRectTransform().WorldCorners();
            // Both edges must agree with the safe area to within one unit. If that ran from 100 to
            // 1180, a graphic from 100.4 to 1179.5 would count as ending there, and one from 0 to
            // 1280 or a small one in the middle would not.
            const bool endsThere =
                std::abs(corners[0].x - safe.x) < 1 && std::abs(corners[2].x - safe.x - safe.width) < 1;
            const bool willReachOn = graphic->GetComponent<SafeAreaChildHandler>(); // once it opens
            constexpr float leastSeen = 0.02f;
            // Ending there is accepted for a graphic with a child handler, and for one with an
            // alpha of 0.02 or less, because its edge can't be seen.
            EXPECT_FALSE(endsThere && !willReachOn && graphic->GetColor().a > leastSeen)
                << node->name << ": " << graphic->GetSceneObject().name;
        }
        // A screen may have opened popups of its own, and they mustn't stay over the next node's
        // screen.
        manager.PopupMessages().CloseAll(true);
    }
}

// Before and after a match.
TEST_F(NotchedMenu, PicturesOfLevelsReachTheScreensEdges) {
    // 1600 x 720 is wider than 16:9, so a picture fitted by height alone would leave the sides
    // bare. The safe area is read after this change, as it depends on the width.
    Device::Info().screenWidth = 1600;
    Settle();
    Game::UIManager& manager = *Game::UIManager::Instance();
    const Rect safe = SafeAreaUIScaler::GetSafeArea();
    // Takes a graphic at least as wide as the safe area for a background, and such a one must
    // start within half a unit of the screen's left edge. Narrower graphics are free to stand
    // anywhere.
    const auto expectReached = [&](const Engine::Component& screen) {
        for (const auto* graphic : screen.GetSceneObject().GetComponentsInChildren<Engine::Graphic>(true)) {
            const auto corners = graphic->GetRectTransform().WorldCorners();
            EXPECT_FALSE(corners[2].x - corners[0].x >= safe.width && corners[0].x > 0.5f)
                << screen.GetSceneObject().name << ": " << graphic->GetSceneObject().name;
        }
    };
    using Player = Game::BattleManager::Player;
    manager.ActivateGameInfoScreen(
        Game::MatchInfo::GenerateFakeMatchInfo(Data::LevelId(1), {std::make_shared<Player>()}), true, true);
    Settle();
    expectReached(*manager.CurrentScreen());
    manager.ActivateStartScreen();
    Settle();
    Click("StartScreen/Play");
    Click("IntelScreen/Play");
    // An assertion rather than an expectation: the battle manager and the result screen used below
    // depend on the game having been reached.
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }));
    Game::BattleManager::Instance()->FinishBattle(Game::TeamId::GANG);
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameResultScreen"; }, 15));
    Settle();
    expectReached(*manager.CurrentScreen());
}

TEST_F(NotchedMenu, NothingOfABattleLiesUnderTheCamera) {
    Click("StartScreen/Play");
    Click("Filters/BattleRoyale");
    Click("IntelScreen/Play");
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }));
    const Rect safe = SafeAreaUIScaler::GetSafeArea();
    const Engine::Transform& battle = Game::UIManager::Instance()->CurrentScreen()->GetTransform();
    // The names are paths from the battle screen's transform, so renaming or moving a part of the
    // HUD breaks this list. The left edge is enough, since that is where the camera is.
    for (const char* name : {"Hud/Compass/Zone/Corner/Map", "Hud/MovementStick/Shown/Base", "Hud/Corners/Leave",
                             "Hud/Tutorial/Tip", "Tables"})
        EXPECT_GT(battle.Find(name)->GetComponent<RectTransform>()->WorldCorners()[0].x, safe.x - 1) << name;
}

// At 2560 x 720 the height decides, 720 / 720 = 1, where the width would have given 2. At 640 x
// 720 the width decides, 640 / 1280 = 0.5. The callback is handed the state before the change,
// which is why true is noted down as narrow.
TEST_F(LayoutTest, WideScreensAreScaledByTheirHeight) {
    auto& scaler = root.AddComponent<CustomCanvasScaler>();
    scaler.referenceResolution = {1280, 720};
    std::string told;
    scaler.onMatchChanged.Add([&](bool wasWide) { told += wasWide ? "narrow " : "wide "; });
    Device::Info().screenWidth = 2560;
    world.Step();
    EXPECT_EQ(root.GetComponent<Engine::Canvas>()->ScaleFactor(), 1);
    Device::Info().screenWidth = 640;
    world.Run(0.1);
    EXPECT_EQ(root.GetComponent<Engine::Canvas>()->ScaleFactor(), 0.5f);
    EXPECT_EQ(told, "wide narrow ");
}

// Three members of 100 with two gaps of 10 take 320 of the row's 400, so the first stands at (400
// - 320) / 2 = 40 and the others follow at steps of 110. With one ignored, the other two take 210
// and begin at 95, while the ignored one keeps its old place.
TEST_F(LayoutTest, MembersOfARowStandSideBySide) {
    auto& row = MakeWidget<RectTransformAligner>(&root.GetTransform());
    SetField(row, "_type", RectTransformAligner::AlignType::Horizontal);
    SetField(row, "_padding", 10.0f);
    row.GetComponent<RectTransform>()->SetSizeDelta({400, 400});
    std::vector<RectTransformAlignerElement*> members;
    for (int i = 0; i < 3; ++i)
        members.push_back(&Wake(MakeWidget<RectTransformAlignerElement>(&row)));
    // The pointer to member picks the axis, so one helper serves both rows and columns.
    const auto places = [&](float Vector2::* axis) {
        std::vector<float> found;
        for (const auto* member : members)
            found.push_back(member->RectTransform().AnchoredPosition().*axis);
        return found;
    };
    Wake(row);
    world.Step();
    EXPECT_THAT(places(&Vector2::x), ElementsAre(40, 150, 260));
    members[0]->SetIgnore(true);
    EXPECT_THAT(places(&Vector2::x), ElementsAre(40, 95, 205));
    members[0]->SetIgnore(false);
    SetField(row, "_type", RectTransformAligner::AlignType::Vertical);
    // Writing a field through SetField doesn't tell the aligner, so it is asked to align;
    // SetIgnore does this by itself. Columns run downwards, hence the negative places.
    row.Align();
    EXPECT_THAT(places(&Vector2::y), ElementsAre(-40, -150, -260));
    SetField(row, "_fromStart", true);
    row.Align();
    EXPECT_THAT(places(&Vector2::y), ElementsAre(0, -110, -220));
}

// The header follows its place until that goes left of the pin at -50, and then stays at the pin:
// the larger of the two x values wins. The last step to -10 shows that it lets go again.
TEST_F(LayoutTest, HeadersStickToTheirPin) {
    RectTransform &place = Add({0, 0}, {10, 10}), &pin = Add({-50, 0}, {10, 10});
    auto& header = MakeWidget<PinToRectTransformElement>(&place);
    SetField(header, "_defaultPositionRect", &place);
    SetField(header, "_rectToPin", &pin);
    SetField(header, "_pinType", PinToRectTransformElement::PinType::Left);
    Wake(header);
    for (const auto& [x, expected] : {std::pair(-40.0f, -40.0f), {-60.0f, -50.0f}, {-10.0f, -10.0f}}) {
        place.SetAnchoredPosition({x, 0});
        world.Step();
        EXPECT_EQ(header.WorldPosition().x, Middle.x + expected);
    }
}

// Shifted up by 60, the backdrop must reach 480 + 60 = 540 below its own middle but has a half
// height of 360, so it grows by 540 / 360 = 1.5. Its width would have been enough without scaling.
TEST_F(LayoutTest, BackdropsLeaveNoPartOfTheScreenUncovered) {
    auto& screen = Wake(MakeWidget<Engine::UIText>(&root.GetTransform()));
    auto& backdrop = MakeWidget<PreservingAspectScaler>(&screen);
    SetField(backdrop, "_covers", true);
    screen.GetRectTransform().SetSizeDelta({1280, 960});
    auto& rectangle = *backdrop.GetComponent<RectTransform>();
    rectangle.SetSizeDelta({1600, 720});
    rectangle.SetAnchoredPosition({0, 60});
    Wake(backdrop);
    backdrop.OnUpdateEvent();
    EXPECT_FLOAT_EQ(backdrop.GetTransform().LocalScale().x, 1.5f);

    auto& picture = backdrop.GetSceneObject().AddComponent<Engine::UIImage>();
    Engine::Sprite narrow;
    // Keeping its aspect of 4:3, the picture fills 960 x 720 of the 1600 x 720 rectangle. With the
    // shift taken away, 1280 / 960 = 4 / 3 covers the width and the height alike.
    narrow.size = {480, 360};
    picture.SetSprite(&narrow);
    picture.preserveAspect = true;
    rectangle.SetAnchoredPosition({0, 0});
    backdrop.OnUpdateEvent();
    EXPECT_FLOAT_EQ(backdrop.GetTransform().LocalScale().x, 1280.0f / 960) << "the picture itself covers it";
}

// The long text in the middle has the smallest best fit, and the other two must come down to it.
// The minimum of 1 leaves room for that, and the run of several frames gives the aligner time to
// measure and then apply the size.
TEST_F(LayoutTest, LabelsShareTheSmallestSize) {
    auto& aligner = Wake(MakeWidget<TextBestFitAligner>(&root.GetTransform()));
    std::vector<CustomText*> labels;
    for (const char* text : {"m", "a much longer text", "mm"}) {
        auto& label = Wake(MakeWidget<CustomText>(&aligner));
        label.GetRectTransform().SetSizeDelta({100, 30});
        label.SetResizeTextForBestFit(true);
        label.SetResizeTextMinSize(1);
        aligner.AddLabel(label);
        labels.push_back(&label);
        label.SetText(text);
    }
    world.Run(0.05);
    std::vector<int> sizes;
    for (const CustomText* label : labels)
        sizes.push_back(label->CachedTextGenerator().FontSizeUsedForBestFit());
    EXPECT_EQ(sizes, std::vector<int>(3, sizes[1]));
    EXPECT_LT(sizes[1], 25);
    EXPECT_GT(sizes[1], 5);

    // A label that isn't active has no size to compare yet. Until it has, the others keep the
    // limit of 100 and not a shared size found without it.
    auto& unseen = Wake(MakeWidget<CustomText>(&aligner));
    unseen.SetObjectActive(false);
    aligner.AddLabel(unseen);
    labels[0]->SetText("n");
    world.Run(0.05);
    EXPECT_EQ(labels[1]->ResizeTextMaxSize(), 100) << "one of them isn't laid out yet";
}

// A short text keeps its own width and a long one is held at exactly 80. The order matters: two
// long texts in a row show that the limit outlasts a change of text, and the last one that the
// label can shrink again.
TEST_F(LayoutTest, LabelsGrowUpToAWidth) {
    auto& label = Wake(MakeWidget<CustomText>(&root.GetTransform()));
    auto& fitter = label.GetSceneObject().AddComponent<Engine::ContentSizeFitter>();
    auto& limit = MakeWidget<ContetSizeFitterBestFitAlighner>(&root.GetTransform());
    SetField(limit, "_toBestFitRect", &Add({0, 0}, {80, 10}));
    SetField(limit, "_text", &label);
    SetField(limit, "_sizeFitter", &fitter);
    Wake(limit);
    for (const char* text : {"m", "mmmmmmmmmmmmmmmmmmmm", "nnnnnnnnnnnnnnnnnnnnnnnnn", "i"}) {
        label.SetText(text);
        world.Step();
        EXPECT_EQ(label.GetRectTransform().Size().x == 80, std::string_view(text).size() > 1) << text;
        EXPECT_LE(label.GetRectTransform().Size().x, 80);
    }
}

// Half of 255 rounds to 128, which is 80 in hexadecimal, so the tag's FF becomes 80. The first #
// is outside a tag and must be left as it is.
TEST_F(LayoutTest, ColoursWithinATextFadeWithIt) {
    auto& label = Wake(MakeWidget<CustomText>(&root.GetTransform()));
    label.GetSceneObject().AddComponent<RichTextAlpha>();
    label.SetText("#1 of <color=#FF0000FF>all matches</color>");
    label.SetAlpha(0.5f);
    world.Step();
    EXPECT_EQ(label.GetText(), "#1 of <color=#FF000080>all matches</color>");
}

// Odd numbers can be selected, so the selection starts at 1. Left from 1 and Right from 3 find
// nothing further, and Restart is already at 1; none of these raises an event, which leaves the
// two real changes.
TEST(SelectionTest, StepsOverWhatCannotBeSelected) {
    CollectionElementSelectionController<int> selection([](int i) { return i % 2 == 1; }, {0, 1, 2, 3, 4});
    std::vector<std::pair<int, int>> changes;
    selection.SelectionChange.Add([&](const int& before, const int& now) { changes.emplace_back(before, now); });
    selection.Left();
    selection.Restart();
    selection.Right();
    selection.Right();
    selection.Left();
    EXPECT_THAT(changes, ElementsAre(std::pair(1, 3), std::pair(3, 1)));
}

} // namespace
