/*
 * Plays a person at the options screen: simulated mouse, keyboard, gamepad and touch input goes
 * in, and the stored settings, the display and the texts on screen are checked afterwards. The
 * first fixture works offline and has the options screen open when a test begins; the second talks
 * to a test server whose requests a test answers or fails by hand, and its tests open the screen
 * themselves. Settings, switches, key maps and screens are singletons, so a test reads there what
 * its clicks have changed. Input is told first and the world stepped or settled next, before
 * anything is checked.
 */
#include "account/Account.h"
#include "battle/BattleManager.h"
#include "battle/loot/LootBoxes.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "config/MovedConfiguration.h"
#include "core/audio/AudioConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/device/SystemServices.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Sprite.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SocialMessages.h"
#include "session/ClientManager.h"
#include "session/RegionPrioritiesConfig.h"
#include "session/Tutorial.h"
#include "ui/Menus.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/options/OptionsScreen.h"
#include "ui/options/OptionsTabs.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

using namespace Game;
using Engine::Input, Engine::Key;
using testing::AllOf, testing::Contains, testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

// The screen is opened in the constructor, so a test body starts in the options; the destructor
// adds a last check to whatever the test itself expects.
struct SettingsTest : OfflineMenus {
    SettingsTest() { Open<UI::OptionsScreen>(); }
    // Errors met by the world fail a test even if its own expectations held. It has to be EXPECT:
    // an ASSERT returns from its function, which doesn't compile in a destructor.
    ~SettingsTest() override { EXPECT_THAT(world.Errors(), IsEmpty()); }

    // To the row in the category, which may lie below the edge of the list.
    void Choose(std::string_view category, std::string_view row) {
        // The category comes first, so that the row is looked for in the page which that category
        // opens.
        Click(category);
        Click(row);
    }
    // With both points the same this is a plain click on a place, which many tests use for things
    // that have no text of their own to click by.
    void Drag(Engine::Vector2 from, Engine::Vector2 to) {
        Input::TellMouse(from);
        Input::TellMouseButton(0, true);
        world.Step();
        // The pointer travels in three steps instead of jumping. From x 100 to x 200 it passes 130
        // and 170 and ends at 200, and the world sees it at each of them.
        for (const float share : {0.3f, 0.7f, 1.0f}) {
            Input::TellMouse(from + (to - from) * share);
            world.Step();
        }
        // The button is let go after the last move has been stepped, so the drop happens at the
        // end point and not on the way.
        Input::TellMouseButton(0, false);
        world.Step();
        Settle();
    }
    // The middle of something in the open page.
    template <class T>
    T& Find(std::string_view name) {
        // The first match wins. Where rows share a name, as the parts of a list do, the result is
        // the first one in the order of the children.
        for (T* found : UIManager::Instance()
                            ->GetScreenInstance<UI::OptionsScreen>()
                            ->GetSceneObject()
                            .GetComponentsInChildren<T>())
            if (found->GetSceneObject().name == name)
                return *found;
        // Throwing ends a test at the missing thing instead of handing out a null. Tests also use
        // it the other way round: EXPECT_ANY_THROW around Find states that something is not on the
        // page.
        throw std::runtime_error("There is no " + std::string(name));
    }
    // The position is given to the mouse as it is, so places on the canvas and places of the
    // pointer have to be measured in the same units.
    static Engine::Vector2 MiddleOf(const Engine::Component& place) {
        const Engine::Vector3 point = place.WorldPosition();
        return {point.x, point.y};
    }

    // A reference to the one shared object, so it shows at once what the screen has stored, and
    // what a test sets here is what the screen reads.
    LocalSettings& settings = LocalSettings::Instance();
};

} // namespace

TEST_F(SettingsTest, TheLanguageChangesEveryText) {
    Choose("LANGUAGE", "DEUTSCH");
    EXPECT_EQ(settings.Language(), Meta::Language::German);
    EXPECT_THAT(Texts(), Not(Contains("LANGUAGE")));
    EXPECT_THAT(Texts(), Contains("SPRACHE"));
    // Leaves the options for the start screen, which was not in view when the language changed and
    // has to be German all the same.
    Press(Engine::Key::Escape);
    EXPECT_THAT(Texts("StartScreen"), Contains(HasSubstr("10.000"))) << "and how numbers are written";
}

TEST_F(SettingsTest, WhatIsChosenIsSeenWhole) {
    // Gives the lower and the upper edge, in this order, in world units. Only there can a row be
    // compared with the list around it, as each has local coordinates of its own.
    const auto edgesOf = [](const Engine::RectTransform& place) {
        const Engine::Rect rect = place.GetRect();
        return std::pair(place.GetTransform().TransformPoint({0, rect.Min().y, 0}).y,
                         place.GetTransform().TransformPoint({0, rect.Max().y, 0}).y);
    };
    // Something of that name lies wholly between the edges of the list. In a list from 100 to 500
    // a mark from 440 to 480 counts, one from 480 to 520 doesn't.
    const auto isWhole = [&](std::string_view name, std::string_view list) {
        const auto& view = Find<Engine::RectTransform>(list);
        const auto [bottom, top] = edgesOf(view);
        return std::ranges::any_of(view.GetSceneObject().GetComponentsInChildren<Engine::RectTransform>(),
                                   [&](const auto* place) {
                                       const auto [low, high] = edgesOf(*place);
                                       return place->GetSceneObject().name == name && low >= bottom && high <= top;
                                   });
    };
    // The language is set while the options are closed, so it is the opening itself that has to
    // scroll to the marked row.
    for (const Meta::Language language : {Meta::Language::Portuguese, Meta::Language::Ukrainian}) {
        Press(Key::Escape);
        settings.SetLanguage(language);
        Open<UI::OptionsScreen>();
        EXPECT_TRUE(isWhole("Mark", "Rows"));
    }
    auto& categories = Find<Engine::RectTransform>("Categories");
    categories.SetSizeDelta({categories.SizeDelta().x, -254}); // cuts one in half
    Settle();
    // Six units above the lower edge of the list, so the point falls on the visible part of the
    // category that is cut.
    const Engine::Vector2 seenPart{MiddleOf(categories).x, edgesOf(categories).first + 6};
    // A click without travel. Choosing the half hidden category has to scroll it into full view
    // and, as the last check shows, open its rows too. The language is still Ukrainian from the
    // loop above.
    Drag(seenPart, seenPart);
    EXPECT_TRUE(isWhole("Picked", "Categories"));
    EXPECT_THAT(Texts("Rows"), Contains("ПОВНИЙ ЕКРАН"));
}

TEST_F(SettingsTest, RowsAreReadFromTheRightInArabic) {
    // The signed distance from the switch to the name: negative where the name stands to the left.
    // Mirroring keeps the size and turns the sign, so -300 in English has to become 300 in Arabic.
    const auto way = [this] {
        // The category is clicked anew on each call, by the text it has in the current language.
        // Only Arabic and English are provided for here.
        Click(settings.Language() == Meta::Language::Arabic ? "الصوت" : "AUDIO");
        return MiddleOf(Find<UI::CustomText>("Name")).x - MiddleOf(Find<Engine::RectTransform>("Track")).x;
    };
    const float before = way();
    EXPECT_LT(before, 0) << "the name stands before the switch";
    settings.SetLanguage(Meta::Language::Arabic);
    EXPECT_NEAR(way(), -before, 0.1f);
    settings.SetLanguage(Meta::Language::English);
    EXPECT_NEAR(way(), before, 0.1f);
}

TEST_F(SettingsTest, TheAgeIsAskedForOnceBeforeBloodIsShown) {
    // Set directly and not by a click, so the player starts out in German without having chosen it
    // from another language.
    settings.SetLanguage(Meta::Language::German);
    Choose("SPRACHE", "FRANÇAIS");
    // The choice is held back while the question is open, and takes effect with the confirmation.
    EXPECT_EQ(settings.Language(), Meta::Language::German);
    Click("Confirm");
    EXPECT_EQ(settings.Language(), Meta::Language::French);
    // He goes back to German and leaves it a second time. English has to be set without another
    // Confirm, since he has answered already.
    Click("DEUTSCH");
    Click("ENGLISH");
    EXPECT_EQ(settings.Language(), Meta::Language::English);
}

TEST_F(SettingsTest, WhoHasPlayedWithBloodIsNotAskedOnTheWayBack) {
    // Unlike in the test before, he starts in English and comes to German by his own click, so the
    // way back must not stop at the question.
    Choose("LANGUAGE", "DEUTSCH");
    Click("ENGLISH");
    EXPECT_EQ(settings.Language(), Meta::Language::English);
}

TEST_F(SettingsTest, WhatIsOffAndHowLoudTheRestIs) {
    Choose("AUDIO", "MUSIC");
    EXPECT_FALSE(settings.IsMusicEnabled());
    // The category carries a summary of its rows below its title, which has to follow the switch
    // at once.
    EXPECT_THAT(Texts(), Contains("MUSIC: OFF\nSOUNDS: ON"));
    Click("VOLUME");
    // A path and not a text, which names the button of this page. The reset also switches the
    // music on again, not just the volumes up.
    Click("Volumes/Reset");
    EXPECT_TRUE(settings.IsMusicEnabled());
    EXPECT_EQ(settings.SoundVolume(), AudioConfig::Instance().audioVolumeMax);
    Press(Key::Escape);
    // With a master volume of 0 the page is opened and closed untouched. It must not conclude from
    // the silence that music and sounds are off.
    settings.SetMasterVolume(0);
    Click("VOLUME");
    Click("CLOSE");
    EXPECT_THAT(Texts(), Contains("MUSIC: ON\nSOUNDS: ON")) << "he has only looked";
    settings.SetLanguage(Meta::Language::French);
    EXPECT_THAT(Texts(), Contains("MUSIQUE\u00a0: ACTIVÉ\nSONS\u00a0: ACTIVÉ")) << "as French writes it";
    Press(Key::Escape);
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(SettingsTest, TheRowToWhichThePlayerIsLedGlows) {
    using Category = UI::OptionsCategoryScrollItemView::Type;
    using Row = UI::OptionsToggleScrollItemView::Type;
    // The options are left first, so that the row is pointed to while the screen is away and the
    // glow has to appear when it opens.
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    // The tab is kept by reference beyond the reopening below, which relies on the screen instance
    // and its tab staying the same objects.
    auto& tab = *UIManager::Instance()->GetScreenInstance<UI::OptionsScreen>()->MainTab();
    tab.PointTo(Category::Audio, Row::SoundAndMusicConfiguration);
    Open<UI::OptionsScreen>();
    // A row that doesn't exist counts as one that doesn't glow, so a false answer means little
    // unless the row is known to be there.
    const auto glows = [&](Row type) {
        const auto* row = tab.GetScrollItemView(type);
        return row && row->GetTransform().Find("Glow")->GetComponent<UI::CustomCanvasGroup>()->Enabled();
    };
    EXPECT_TRUE(glows(Row::SoundAndMusicConfiguration));
    EXPECT_FALSE(glows(Row::Music));
    Click("GRAPHICS");
    // Makes sure of the row first. Otherwise the next check would hold just because glows found
    // nothing.
    ASSERT_TRUE(tab.GetScrollItemView(Row::None));
    EXPECT_FALSE(glows(Row::None)) << "nothing has led him there";
}

TEST_F(SettingsTest, WithoutSignsInTheBattleQuestionsAndItsResultAreStillSeen) {
    Switches::BattleSigns.Set(false);
    Switches::BattleMarks.Set(false);
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(37), TeamId::GANG);
    // Any layer drawn at all counts, whichever canvas it belongs to. With the signs off the usual
    // answer in a battle is 0.
    const auto isDrawn = [] {
        return Engine::Canvas::DrawnLayers() != 0;
    };
    // Waiting for an empty picture alone could end at some empty moment of loading, so the manager
    // must not be busy either.
    ASSERT_TRUE(RunUntil([&] { return !isDrawn() && !UIManager::Instance()->IsBusy(); }, 20));
    Character& hero = *BattleManager::Instance()->LocalCharacter();
    // Puts the hero at the box without walking there, as if he had come within reach. The level
    // needs at least one loot box for this, as the first one found is used.
    hero.controllable->sync.SetControllable(Engine::Scenes::FindObjects<AbstractLootBox>().front());
    EXPECT_TRUE(RunUntil(isDrawn, 1)) << "what is in the box";
    hero.controllable->sync.SetControllable(nullptr);
    EXPECT_TRUE(RunUntil([&] { return !isDrawn(); }, 1));
    // The first Escape asks whether to leave and the second withdraws the question. The layers
    // have to come and go with it.
    Press(Key::Escape);
    EXPECT_THAT(Dialog(), HasSubstr("Leave"));
    EXPECT_TRUE(isDrawn());
    Press(Key::Escape);
    EXPECT_FALSE(isDrawn());
    // At no health he is out while the battle goes on. His place is shown for a while and has to
    // vanish by itself within the time given below.
    hero.Health()->SetValue(0, {});
    EXPECT_TRUE(RunUntil(isDrawn, 1)) << "his place, while the others fight on";
    EXPECT_TRUE(RunUntil([&] { return !isDrawn(); }, 7));
    BattleManager::Instance()->FinishBattle(TeamId::GANG);
    EXPECT_TRUE(RunUntil(isDrawn, 1));
    // Something is drawn, yet the Hud must hold no text: the result is allowed back into the
    // picture, the signs switched off are not.
    EXPECT_THAT(Texts("GameScreen/Hud"), testing::IsEmpty()) << "only how it ended";
}

TEST_F(SettingsTest, TheTrainingIsReadWithoutSignsInTheBattle) {
    // The same two switches as in the test before, but here the picture must not be empty, since
    // the training speaks to the player through it.
    Switches::BattleSigns.Set(false);
    Switches::BattleMarks.Set(false);
    Tutorial::Enter(*ClientManager::Instance());
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen" && !UIManager::Instance()->IsBusy(); }, 20));
    EXPECT_NE(Engine::Canvas::DrawnLayers(), 0u);
}

TEST_F(SettingsTest, WhatIsSwitchedOnIsHeardThoughTheVolumeWasNone) {
    settings.SetMasterVolume(0);
    UIManager::Instance()->PopupMessages().ShowSettingsPopup();
    // The two clicks take the switch through both its states, so one of them turns the sounds on
    // while the master volume is 0. That one has to bring back the default, or he would switch on
    // silence.
    Click("Sounds/Switch");
    Click("SettingsPopup/Body/Sounds"); // the whole line
    EXPECT_EQ(settings.MasterVolume(), LocalSettings::DEFAULT_MASTER_VOLUME);
}

TEST_F(SettingsTest, WhoOnlyLooksAtTheVolumeKeepsOneBelowTheOther) {
    settings.SetSoundVolume(0.8f);
    settings.SetMusicVolume(0.4f);
    UIManager::Instance()->PopupMessages().ShowSettingsPopup();
    Settle();
    Press(Key::Escape);
    // Compared exactly on purpose. The popup must not write anything back on closing, not even the
    // same volumes rounded by a slider or levelled to each other.
    EXPECT_EQ(settings.SoundVolume(), 0.8f);
    EXPECT_EQ(settings.MusicVolume(), 0.4f);
}

TEST_F(SettingsTest, SettingsOpenedInABattleCountInIt) {
    // The gamepad is there before the match begins, as the popup is opened, read and closed with
    // it below.
    Input::TellGamepad(3, "Pad");
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen" && !UIManager::Instance()->IsBusy(); }, 20));
    // A reference and not a copy, so it follows the display with each press of the switch. The
    // line after it takes the copy to compare with.
    const int& rate = Engine::Display::Current().targetFrameRate;
    const int before = rate;
    // Start brings up a dialog in the match, and its Ok button is what leads on to the settings
    // popup.
    Press(Engine::GamepadButton::Start);
    Click("DialogMessage/Ok");
    Click("Smooth/Switch");
    EXPECT_NE(rate, before);
    EXPECT_THAT(Texts("SettingsPopup/Body/Buttons"), testing::Contains(testing::HasSubstr("Reload: ")));
    const Engine::Transform& popup = UIManager::Instance()->PopupMessages().VisiblePopup()->GetTransform();
    auto& light = *popup.Find("Body/Smooth/Switch/On")->GetComponent<UI::CustomCanvasGroup>();
    // The light of the switch has to reach its full alpha while the match is halted, so its fading
    // can't depend on the time of the match.
    EXPECT_EQ(light.Alpha(), 1) << "though the match stands still";
    Click("Smooth/Switch");
    EXPECT_EQ(rate, before);
    EXPECT_EQ(light.Alpha(), 0);
    // The slider is set directly here, while the next one is sent a move, so that the size of its
    // step is tested too: one move to the left has to end at 90.
    popup.Find("Body/Sensitivity/Slider")->GetComponent<Engine::Slider>()->SetValue(3);
    popup.Find("Body/Volume/Slider")->GetComponent<Engine::Slider>()->OnMove(Engine::MoveDirection::Left);
    // Closes the popup before the values are read, so they have to outlast it.
    Press(Engine::GamepadButton::East);
    EXPECT_EQ(Popup(), "");
    EXPECT_EQ(settings.Sensititvity(), 3);
    EXPECT_EQ(settings.MasterVolume(), 90) << "a gamepad needs few presses";
}

TEST_F(SettingsTest, BloodIsSeenUnlessThePlayerSaysOtherwise) {
    EXPECT_TRUE(settings.CanShowBlood(false));
    Choose("GRAPHICS", "BLOOD");
    // Once he has turned it off the answer is no for either argument, so nothing the caller passes
    // can overrule him.
    EXPECT_FALSE(settings.CanShowBlood(false));
    EXPECT_FALSE(settings.CanShowBlood(true));
}

TEST_F(SettingsTest, AbilitiesAreAimedByWhoeverWants) {
    // The switch is looked up by its name as text and the result used at once, so renaming the
    // switch has to be followed here.
    EXPECT_FALSE(LocalSwitch::Find("_enableDraggableButtons")->IsOn());
    Choose("CONTROLS", "AIM ABILITIES BY DRAGGING");
    EXPECT_TRUE(LocalSwitch::Find("_enableDraggableButtons")->IsOn());
}

TEST_F(SettingsTest, ASpeedIsToldWhereThePointerIs) {
    Choose("CONTROLS", "CAMERA SENSITIVITY");
    const auto& tab = Find<UI::SensitivityScreenTab>("Sensitivity");
    const auto& slider = *tab.GetSceneObject().GetComponentsInChildren<Engine::Slider>().at(0);
    auto& value = Find<UI::CustomCanvasGroup>("Value");
    // Away, over and away again, so that both the coming and the going of the number are seen. The
    // 0.3 leaves time to fade, as the alpha has to be exactly 1 or 0.
    for (const bool isOver : {false, true, false}) {
        Input::TellMouse(isOver ? MiddleOf(slider) : Engine::Vector2(1, 1));
        world.Run(0.3);
        EXPECT_EQ(value.Alpha(), isOver ? 1 : 0);
    }
    // The pointer has been left in the corner by the loop, so what shows the number now can only
    // be the selection.
    Engine::EventSystem::Current()->SetSelected(&slider.GetSceneObject());
    // Changed while the number is in view, so its text has to be written again and not just when
    // the slider moves.
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    world.Run(0.3);
    EXPECT_EQ(value.Alpha(), 1) << "also to a gamepad";
    Press(Engine::GamepadButton::DpadDown);
    world.Run(0.3);
    EXPECT_EQ(value.Alpha(), 1) << "and still while he goes to save it";
    EXPECT_EQ(value.GetComponent<Engine::UIText>()->GetText(), "2,0") << "as Germans write it";
}

TEST_F(SettingsTest, AQualityChangesThePictureAtOnce) {
    Choose("GRAPHICS", "LOW");
    EXPECT_EQ(GraphicsQualityManager::Instance().CurrentQualityLevel().shadows,
              GraphicsQualityManager::ShadowMode::Disabled);
    Click("ULTRA");
    EXPECT_EQ(Engine::Display::Current().shadowPixels, 2048);
    EXPECT_TRUE(Engine::Display::Current().hasPostEffects);
    // llvmpipe draws by the processor instead of a graphics chip. The name is told before the
    // click because the quality is worked out anew when it is chosen.
    Engine::Device::Info().graphicsName = "llvmpipe (LLVM 19.1.7, 256 bits)";
    Click("LOW");
    EXPECT_EQ(Engine::Display::Current().worldPixels, 1); // fewer would be blurred and take no less time
    Choose("SCREEN", "FULL SCREEN");
    EXPECT_TRUE(Engine::Display::Current().isFullscreen);
    // The title of the category is followed by a line break and its summary, hence the comparison
    // with the beginning alone.
    EXPECT_THAT(Texts("Categories"), Contains(testing::StartsWith("FULL SCREEN\n")));
}

TEST_F(SettingsTest, AKeyIsTakenFromAnotherAction) {
    namespace Action = MappedConstants::Action;
    // The one shared map, read again after each step. It stays the same object when the saved maps
    // are loaded into it below.
    const MappedInputManager& keys = *MappedInputManager::Instance();
    // Clicks the keyboard's place in the row that bears the action's text, presses the key and
    // sees that the page no longer waits for one.
    const auto rebind = [&](const char* action, Key key) {
        for (auto* row : Find<UI::ControlMappingScreenTab>("Keys")
                             .GetSceneObject()
                             .GetComponentsInChildren<UI::ControlMappingActionRow>())
            for (const auto* text : row->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
                if (text->GetText() == action) {
                    const Engine::Vector2 point = MiddleOf(*row->KeyboardBindElement());
                    Input::TellMouse(point);
                    Input::TellMouseButton(0, true);
                    world.Step();
                    Input::TellMouseButton(0, false);
                    world.Run(0.1);
                }
        // Also catches a wrong action: if no row has that text, nothing has been clicked and the
        // prompt is missing.
        EXPECT_THAT(Texts("Keys"), Contains("Press a key"));
        Press(key);
        EXPECT_THAT(Texts("Keys"), Not(Contains("Press a key")));
    };
    Choose("CONTROLS", "KEYS AND GAMEPAD");
    EXPECT_THAT(Texts("Keys"), Contains("V")) << "with all the keys of a match";
    // The two actions trade keys. Dash had Left Shift and takes C from Crouch, so Crouch gets Left
    // Shift and isn't left without a key.
    rebind("Sprint/Roll/Leap", Key::C);
    EXPECT_EQ(keys.GetButtonIdentifier(Action::Dash), "C");
    EXPECT_EQ(keys.GetButtonIdentifier(Action::Crouch), "Left Shift");
    // Moving forward loses the arrow but has W besides, so here nothing has to be handed over in
    // exchange.
    rebind("Use", Key::UpArrow);
    EXPECT_EQ(keys.GetButtonIdentifier(Action::MoveForward), "W") << "it had both";
    rebind("Reload", Key::Escape); // changes his mind
    EXPECT_EQ(keys.GetButtonIdentifier(Action::ReloadWeapon), "R");
    // With no key awaited any more, Escape means the page itself again and asks about the two
    // changes made before.
    Press(Key::Escape);
    EXPECT_EQ(Dialog(), "Save the changes?");
    Click("DialogMessage/Ok"); // which discards them
    EXPECT_EQ(keys.GetButtonIdentifier(Action::Dash), "Left Shift");

    Click("KEYS AND GAMEPAD");
    // A binding begun and called off must not count as a change, so the page closes without a
    // question.
    rebind("Reload", Key::Escape);
    Press(Key::Escape);
    EXPECT_EQ(Dialog(), "") << "nothing has changed";
    Click("KEYS AND GAMEPAD");
    rebind("First ability", Key::T);
    Click("Keys/Save");
    EXPECT_THAT(Texts(), Contains("KEYS AND GAMEPAD"));
    // Reads the stored maps back, so the checks below prove that the key was saved and not merely
    // held in memory.
    MappedInputManager::Instance()->LoadSavedMaps();
    EXPECT_EQ(keys.GetButtonIdentifier(Action::FirstAbility), "T");
    // One row stands for both actions: rebinding the first ability also moves the single one,
    // which a player has when there is no second.
    EXPECT_EQ(keys.GetButtonIdentifier(Action::SingleAbility), "T");

    Click("KEYS AND GAMEPAD");
    rebind("First ability", Key::Y);
    // Y has not been saved yet. The match begins without the question, and the pending key has to
    // be stored on the way out.
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG); // as that of a squad, which doesn't ask
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }, 20));
    MappedInputManager::Instance()->LoadSavedMaps();
    EXPECT_EQ(keys.GetButtonIdentifier(Action::FirstAbility), "Y");
}

TEST_F(SettingsTest, TheGamepadsPictureShowsWhereItsButtonsAre) {
    // The name of the controller decides which picture and which labels are used, so it is told
    // before the page opens.
    Input::TellGamepad(3, "PS4 Controller");
    world.Step();
    Choose("CONTROLS", "GAMEPAD AT A GLANCE");
    const auto& page = Find<UI::GamepadLayoutScreenTab>("Gamepad");
    EXPECT_EQ(page.GetTransform().Find("Panel/LeftTrigger")->GetComponent<Engine::UIImage>()->GetSprite(),
              Engine::Assets::Load<Engine::Sprite>("ui/Gamepad#L2"));
    // The four directions of one stick are gathered in a single text, in this order.
    EXPECT_THAT(Texts("Words/LeftStick"), Contains("Forward, Backward, Left, Right"));
    EXPECT_THAT(Texts("Words/X"), Contains("Reload"));
}

TEST_F(SettingsTest, NoButtonOfAGamepadIsAwaitedOnceItIsGone) {
    Input::TellGamepad(3, "Pad");
    world.Step();
    Choose("CONTROLS", "KEYS AND GAMEPAD");
    auto& row = *Find<UI::ControlMappingScreenTab>("Keys")
                     .GetSceneObject()
                     .GetComponentInChildren<UI::ControlMappingActionRow>();
    const Engine::Vector2 button = MiddleOf(*row.GamepadBindElement());
    // Press and release on the same spot, as a click by text would not tell which of the row's
    // places is meant.
    Drag(button, button);
    EXPECT_THAT(Texts("Keys"), AllOf(Contains("Press a button"), Contains("Start: Cancel")));
    // Start is kept for calling the waiting off, as the prompt says, and therefore ends it here
    // without being bound.
    Press(Engine::GamepadButton::Start);
    EXPECT_THAT(Texts("Keys"), Not(Contains("Press a button")));
    world.Run(1);
    Drag(button, button);
    EXPECT_THAT(Texts("Keys"), Contains("Press a button"));
    // The stick is pushed fully to the right and let go. An axis that turns the view must not be
    // taken for the button awaited.
    for (const float pushed : {1.0f, 0.0f}) {
        Input::TellAxis(Engine::GamepadAxis::RightX, pushed);
        world.Run(0.1);
    }
    EXPECT_THAT(Texts("Keys"), Contains("Press a button")) << "by that he turns";
    // Without a gamepad no button could ever end the waiting, so its going has to end it.
    Input::TellGamepadGone(3);
    world.Run(0.1);
    EXPECT_THAT(Texts("Keys"), Not(Contains("Press a button")));
    // One Escape is enough: it isn't spent on a waiting that is over, and as nothing was bound
    // there is no question either.
    Press(Key::Escape);
    EXPECT_THAT(Texts(), Contains("KEYS AND GAMEPAD")) << "the way back leads out at once";
}

TEST_F(SettingsTest, DefaultKeysThatAreThereAlreadyAreNoChange) {
    Choose("CONTROLS", "KEYS AND GAMEPAD");
    // Whether something has changed is a matter of the keys, not of the clicks. Defaults laid over
    // equal keys leave nothing to save.
    Click("Keys/Defaults");
    Press(Key::Escape);
    EXPECT_EQ(Dialog(), "");
    EXPECT_THAT(Texts(), Contains("KEYS AND GAMEPAD")) << "back in the settings";
}

TEST_F(SettingsTest, AGamepadLeavesTheKeysOfAKeyboardAsTheyAre) {
    Input::TellGamepad(3, "Pad");
    Choose("CONTROLS", "KEYS AND GAMEPAD");
    // All texts of the page, to be compared as a whole. Being equal afterwards means both that the
    // prompt is gone and that no key was altered.
    const auto before = Texts("Keys");
    const Engine::Vector2 key = MiddleOf(Find<UI::ControlMappingBindElement>("Key"));
    Drag(key, key);
    EXPECT_THAT(Texts("Keys"), Contains("Press a key"));
    // A button of the gamepad can't be a key of the keyboard, so it calls the waiting off instead
    // of being bound.
    Press(Engine::GamepadButton::East);
    EXPECT_EQ(Texts("Keys"), before);
    // Each phase gets its own stretch of time, so the beginning and the end of a tap are not seen
    // in the same step.
    const auto touch = [&](Engine::TouchPhase phase) {
        Input::TellTouch(1, key, phase);
        world.Run(0.1);
    };
    world.Run(0.5); // else it is taken for a double click
    touch(Engine::TouchPhase::Began);
    touch(Engine::TouchPhase::Ended);
    EXPECT_THAT(Texts("Keys"), Contains("Press a key"));
    // The mere beginning of the next touch ends the waiting, there being no need to lift the
    // finger.
    touch(Engine::TouchPhase::Began);
    EXPECT_EQ(Texts("Keys"), before) << "a phone has no keys to end it";
}

TEST_F(SettingsTest, AGamepadsButtonsAreCalledAsItSaysWhateverTheKeyboardHas) {
    // Told before the page is opened. The key A now reads Q, but the gamepad's button A must keep
    // its letter, so the keyboard's labels may not be applied to both columns.
    Input::TellKeyLabel(Key::A, "Q"); // a French one
    Choose("CONTROLS", "KEYS AND GAMEPAD");
    EXPECT_THAT(Texts("Keys"), AllOf(Contains("Q"), Contains("A"), Contains("LB")));
}

TEST_F(SettingsTest, WhoPlugsInAnotherGamepadReadsItsOwnButtons) {
    Input::TellGamepad(1, "PS5 Controller");
    Choose("CONTROLS", "KEYS AND GAMEPAD");
    Press(Engine::GamepadButton::DpadDown);
    EXPECT_THAT(Texts("Keys"), Contains("L1"));
    // The page stays open throughout. The step between lets the loss be noticed before the next
    // gamepad arrives, and the labels have to be rewritten without reopening.
    Input::TellGamepadGone(1);
    world.Step();
    Input::TellGamepad(2, "Xbox One Controller");
    Settle();
    EXPECT_THAT(Texts("Keys"), AllOf(Contains("LB"), Not(Contains("L1"))));
    Input::TellGamepadGone(2);
    world.Step();
    Input::TellGamepad(3, "PS3 Controller");
    Settle();
    EXPECT_EQ(MappedInputManager::NameOfButton("Start"), "Start") << "only later ones call it Options";
}

TEST_F(SettingsTest, BattleButtonsStandOnlyWhereTheyTouchNoOther) {
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    const auto& dash = Find<UI::DraggableLayoutElement>("Dash");
    // A copy of the place before any dragging; the reset further down has to lead back to it.
    const Engine::Vector2 before = dash.Rect().AnchoredPosition();
    // Dropped on another button, it has to jump back to where it was taken up, and not stop beside
    // the other.
    for (const char* other : {"Crouch", "Messages"}) {
        Drag(MiddleOf(dash), MiddleOf(Find<UI::DraggableLayoutElement>(other)));
        EXPECT_EQ(dash.Rect().AnchoredPosition(), before) << other;
    }
    Drag(MiddleOf(dash), MiddleOf(dash) + Engine::Vector2(-500, 200));
    // Most of the way of 500 is asked for and not the exact spot, so that a small correction at
    // the drop doesn't fail the test.
    EXPECT_LT(dash.Rect().AnchoredPosition().x, before.x - 400);
    const auto& fire = Find<UI::DraggableLayoutElement>("Fire");
    Drag(MiddleOf(fire), {150, 660}); // a corner of the battle, and of this page's own buttons
    Drag(MiddleOf(fire), {600, 400});
    EXPECT_EQ(MiddleOf(fire), Engine::Vector2(600, 400)) << "it can be taken again";
    EXPECT_ANY_THROW(Find<UI::DraggableLayoutElement>("Joystick")) << "it is for fingers";
    // The first touch turns the page to the layout for fingers, where the stick exists. The touch
    // is held until the stick has been moved.
    Input::TellTouch(1, {640, 360}, Engine::TouchPhase::Began);
    Settle();
    const auto& stick = Find<UI::DraggableLayoutElement>("Joystick");
    stick.Rect().SetAnchoredPosition(stick.Rect().AnchoredPosition() + Engine::Vector2(0, 150)); // a wheel's place
    Input::TellTouch(1, {640, 360}, Engine::TouchPhase::Ended);
    Click("Buttons/Save");
    // Saved in the same units in which the button is placed, so the two can be compared directly.
    const UILayoutDataV2& layout = settings.UiLayoutDataV2();
    EXPECT_TRUE(layout.isCustom);
    EXPECT_EQ(layout.dashButton.position, dash.Rect().AnchoredPosition());

    Click("PLACES OF THE BUTTONS");
    // The reset moves the buttons but saves nothing. It asks like any other change, and as Ok
    // discards it, the place saved before has to be still there.
    Click("Buttons/Reset");
    EXPECT_EQ(dash.Rect().AnchoredPosition(), before);
    Press(Key::Escape);
    EXPECT_EQ(Dialog(), "Save the changes?");
    Click("DialogMessage/Ok");
    EXPECT_NE(settings.UiLayoutDataV2().dashButton.position, before);
}

TEST_F(SettingsTest, TheMouseDragsOnWhatWasTakenByKeys) {
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    const auto& dash = Find<UI::DraggableLayoutElement>("Dash");
    // The arrow chooses a button and Return takes it up. The assertion then makes sure it is
    // really the dash, without which the drag would show nothing.
    Press(Key::RightArrow);
    Press(Key::Return);
    ASSERT_TRUE(dash.IsTaken());
    // The mouse takes over the button held by the keys, and its drop has to end that hold too.
    // Otherwise the hint would remain and Escape would let go of the button instead of leaving.
    Drag(MiddleOf(dash), MiddleOf(dash) + Engine::Vector2(-500, 200));
    EXPECT_THAT(Texts("Buttons"), Not(Contains(HasSubstr("press again"))));
    Press(Key::Escape);
    EXPECT_EQ(Dialog(), "Save the changes?");
}

TEST_F(SettingsTest, MovedSteeringIsAChangeToo) {
    // Switched on before the page opens, for the steering to be among its buttons.
    Switches::CarButtons.Set(true);
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    const auto& steering = Find<UI::DraggableLayoutElement>("Steering");
    Drag(MiddleOf(steering), MiddleOf(steering) + Engine::Vector2(0, 150));
    Press(Key::Escape);
    EXPECT_EQ(Dialog(), "Save the changes?");
    Click("DialogMessage/Confirm");
    // The steering has a setting of its own outside the layout of the other buttons, so the search
    // for changes and the saving both have to take it in.
    EXPECT_EQ(settings.AlternativeCarControlsPosition(), steering.Rect().AnchoredPosition());
}

TEST_F(SettingsTest, TheSideMenuLeadsFromASingleSettingToAll) {
    Choose("CONTROLS", "CAMERA SENSITIVITY");
    UIManager& screens = *UIManager::Instance();
    const auto& options = *screens.GetScreenInstance<UI::OptionsScreen>();
    // Tab 0 is the list of all settings. If it were open already, the way there would prove
    // nothing.
    ASSERT_NE(options.CurrentTabIndex(), 0);
    screens.ActivateUINode(options.NavigationNodeId());
    Settle();
    EXPECT_EQ(options.CurrentTabIndex(), 0);
}

TEST_F(SettingsTest, WhoGoesElsewhereSaysWhatBecomesOfHisChanges) {
    // Leaves without Escape and without the page's own buttons, so the question has to come from
    // the change of screens.
    const auto goElsewhere = [this] {
        UIManager::Instance()->ActivateStartScreen(); // by the side menu
        Settle();
    };
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    const auto& dash = Find<UI::DraggableLayoutElement>("Dash");
    Drag(MiddleOf(dash), MiddleOf(dash) + Engine::Vector2(-500, 200));
    auto& size = *Find<UI::UILayoutScreenTab>("Buttons").GetSceneObject().GetComponentInChildren<Engine::Slider>();
    const auto& fire = Find<UI::DraggableLayoutElement>("Fire");
    // A click that picks the button, as the size slider works on the one picked last. Without it
    // the dash moved above would grow.
    Drag(MiddleOf(fire), MiddleOf(fire));
    size.SetValue(1.5f);
    Settle();
    EXPECT_THAT(Texts("Buttons"), Contains(HasSubstr("touch each other")));
    goElsewhere();
    EXPECT_EQ(Dialog(), "Save the changes?");
    // Saving is refused while buttons overlap, so the answer is a second dialog with the reason,
    // and he stays on the page.
    Click("DialogMessage/Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("touch each other"));
    Click("DialogMessage/Ok");
    // Back at its old size the fire button touches nothing. The dash is still unsaved, so the
    // question comes again and this time leads out.
    size.SetValue(1);
    Settle();
    goElsewhere();
    Click("DialogMessage/Confirm");
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_EQ(settings.UiLayoutDataV2().dashButton.position, dash.Rect().AnchoredPosition());

    UIManager::Instance()->ActivateOptionsScreen();
    Settle();
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    Drag(MiddleOf(fire), MiddleOf(fire));
    size.SetValue(1.5f);
    Settle();
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG); // as that of a squad, which doesn't ask
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }, 20));
    // A match that doesn't ask stores pending changes only if they can be used. At 1.5 the fire
    // button would overlap its neighbours, so its saved scale stays 1.
    EXPECT_EQ(settings.UiLayoutDataV2().fireButton.Scale().x, 1) << "it would lie on others";
}

TEST_F(SettingsTest, BattleButtonsAreFirstWhereBattlesHaveThem) {
    Switches::CarButtons.Set(true);
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    // The places are compared with the battle's own template and not with numbers, so buttons
    // moved there have to move on this page as well.
    Engine::Transform& battle = Engine::Assets::LoadTemplate("templates/hud/Buttons")->GetTransform();
    for (const char* name :
         {"FirstAbility", "SecondAbility", "SingleAbility", "Dash", "Reload", "Fire", "Context", "Crouch"}) {
        const auto* button = battle.Find(name)->GetComponent<Engine::RectTransform>();
        EXPECT_EQ(Find<UI::DraggableLayoutElement>(name).Rect().AnchoredPosition(), button->AnchoredPosition()) << name;
    }
    EXPECT_ANY_THROW(Find<UI::DraggableLayoutElement>("SwitchWeapon")) << "battles have it beside the weapon";
    // A touch exchanges the set of buttons: Crouch goes and SwitchWeapon comes, the reverse of
    // what the mouse has.
    Input::TellTouch(1, {640, 360}, Engine::TouchPhase::Began);
    Settle();
    EXPECT_ANY_THROW(Find<UI::DraggableLayoutElement>("Crouch")) << "battles show only its key";
    EXPECT_NO_THROW(Find<UI::DraggableLayoutElement>("SwitchWeapon"));
    Input::TellTouch(1, {640, 360}, Engine::TouchPhase::Ended);
    const auto& steering = Find<UI::DraggableLayoutElement>("Steering");
    const Engine::Vector2 before = steering.Rect().AnchoredPosition();
    // The window grows while the page is open. The reset has to reach the same anchored place as
    // before and not one reckoned from the old width.
    Engine::Device::Info().screenWidth = 1600; // a phone is unfolded
    Settle();
    Click("Buttons/Reset");
    EXPECT_EQ(steering.Rect().AnchoredPosition(), before);
}

TEST_F(SettingsTest, BattleButtonsKeepOffTheBarsBesideABattle) {
    Engine::Device::Info().screenWidth = 1024;
    Engine::Device::Info().screenHeight = 768;
    Settle();
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    // Of 1024 across, 960 are picture and 64 are bars. Split evenly, the picture ends at 992, so
    // 931 lies 61 inside its edge; reckoned from the window the dash would stand further right.
    EXPECT_NEAR(MiddleOf(Find<UI::DraggableLayoutElement>("Dash")).x, 931, 1) << "the picture is 960 wide";
}

TEST_F(SettingsTest, BattleButtonsStayWhereTheyAreWhileTheWindowChanges) {
    const auto resize = [this](int width, int height) {
        Engine::Device::Info().screenWidth = width;
        Engine::Device::Info().screenHeight = height;
        Settle();
    };
    resize(1024, 768);
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    const auto& dash = Find<UI::DraggableLayoutElement>("Dash");
    Drag(MiddleOf(dash), MiddleOf(dash) + Engine::Vector2(0, 500));
    // Saved and opened again, so that the places compared below start from the stored layout and
    // not from an unfinished drag.
    Click("Buttons/Save");
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    const Engine::Vector2 before = dash.Rect().AnchoredPosition();
    resize(1280, 720);
    // The flatter window may place the button elsewhere, so this place is remembered for itself
    // and not compared with the one before.
    const Engine::Vector2 flatter = dash.Rect().AnchoredPosition();
    resize(1024, 768);
    // The length of the difference covers both axes at once. Going there and back must not add up
    // to a shift.
    EXPECT_NEAR((dash.Rect().AnchoredPosition() - before).Magnitude(), 0, 0.1);
    resize(1280, 720);
    // The window has moved the button, not the player, so this must not count as a change to be
    // saved.
    Press(Engine::Key::Escape);
    EXPECT_EQ(Dialog(), "") << "he has changed nothing";
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    EXPECT_NEAR((dash.Rect().AnchoredPosition() - flatter).Magnitude(), 0, 0.1);
}

TEST_F(SettingsTest, WhoPlaysWithTwoAbilitiesPlacesBoth) {
    Choose("CONTROLS", "PLACES OF THE BUTTONS");
    const auto& second = Find<UI::DraggableLayoutElement>("SecondAbility");
    // One, two and one again, as the page has to lock the second ability's place anew when he goes
    // back to one.
    for (const bool hasTwo : {false, true, false}) {
        Click(hasTwo ? "Two abilities" : "One ability");
        const Engine::Vector2 before = second.Rect().AnchoredPosition();
        Drag(MiddleOf(second), MiddleOf(second) + Engine::Vector2(-500, 200));
        EXPECT_EQ(second.Rect().AnchoredPosition() != before, hasTwo);
    }
}

namespace {

// The online counterpart: it has a server to answer and an account to send, and opens no screen by
// itself, since some tests prepare the phone or the configuration first.
struct OnlineSettingsTest : Menus {
    // Whoever links his account waits for it.
    void Link(const char* button) {
        Click(button);
        // Answers the requests for friends with nothing in them until none is left. Settling in
        // between lets the client go on and send its next one.
        while (server.Answer<Meta::ListFriendsRequest>([](auto&) {}))
            Settle();
    }
    // Stops with the request to the server still unanswered, so the caller decides how it ends.
    void AskToWatch() {
        Open<UI::OptionsScreen>();
        Click("PRIVATE MATCHES");
        Click("WATCH A MATCH");
        Engine::Input::TellText("harbour");
        // The step hands the typed text to the entry before it is confirmed.
        world.Step();
        Click("Confirm");
    }
};

} // namespace

TEST_F(OnlineSettingsTest, RegionsAreChosenByHand) {
    Open<UI::OptionsScreen>();
    Click("REGION");
    EXPECT_THAT(Texts(), Contains("THE NEAREST"));
    // Finds the text and asks the button above it. The text has to be on screen, as the result of
    // the search is used directly.
    const auto canPress = [](std::string_view row) {
        const auto texts = UIManager::Instance()->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
        return (*std::ranges::find(texts, row, &Engine::UIText::GetText))
            ->GetSceneObject()
            .GetComponentInParent<Engine::Button>()
            ->IsInteractable();
    };
    EXPECT_TRUE(canPress("CHOOSE BY HAND"));
    EXPECT_FALSE(canPress("Asia")) << "nothing would happen";
    Click("CHOOSE BY HAND");
    // Plays the server: takes over the regions requested as the account's new ones and sends the
    // account back, which is what the page shows.
    const auto answer = [this] {
        const auto request = server.Answer<Meta::UpdateRegionPrioritiesRequest>([](auto&) {});
        // A failure here leaves just this lambda; the test goes on and fails at the checks that
        // follow.
        ASSERT_TRUE(request);
        // The request holds the whole choice and not a difference, so the old one is dropped
        // first.
        account.manualPriorityRegions.clear();
        for (const auto& region : request->regionPriorities)
            account.manualPriorityRegions.push_back(region.region);
        SendAccount();
        Settle();
    };
    Click("Confirm");
    answer();
    EXPECT_EQ(account.manualPriorityRegions.size(), 4u);
    // All four are chosen at first, but the summary names no more than three, and Asia is the one
    // left out.
    EXPECT_THAT(Texts(), Contains("WESTERN EUROPE\nEASTERN EUROPE\nAMERICA, EAST COAST")) << "without Asia";
    Click("Asia");
    answer();
    EXPECT_THAT(Texts(), Contains("WESTERN EUROPE\nEASTERN EUROPE\nAMERICA, EAST COAST"));
    // The summary reads the same with and without Asia, so the account itself has to be looked at.
    EXPECT_THAT(account.manualPriorityRegions, Not(Contains("asia")));

    // Two regions remain in the configuration. Of the three he has chosen only Western Europe is
    // still among them, so clicking it takes away his last one and both remaining regions are
    // sent.
    std::erase_if(RegionPrioritiesConfig::Instance().regions,
                  [](const auto& region) { return region.name != "asia" && region.name != "eu-west"; });
    Click("Western Europe");
    answer();
    EXPECT_THAT(account.manualPriorityRegions, testing::UnorderedElementsAre("asia", "eu-west"))
        << "the others are gone, so he chose none, which stands for the nearest";
}

TEST_F(OnlineSettingsTest, TheNearestRegionIsTheFirstAsSoonAsItIsKnown) {
    LetConfigurationRest(); // with the next one they are measured anew
    Open<UI::OptionsScreen>();
    Click("REGION");
    // Heights grow upwards, so the region with the greater one stands nearer to the top of the
    // list.
    const auto heightOf = [](std::string_view region) {
        const auto texts = UIManager::Instance()->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
        return (*std::ranges::find(texts, region, &Engine::UIText::GetText))->WorldPosition().y;
    };
    ASSERT_LT(heightOf("Asia"), heightOf("Western Europe"));
    // The smaller number is the nearer region: Asia with 1 has to pass Western Europe with 9,
    // while the page is open.
    RegionPrioritiesConfig::Instance().UpdateRegionPriorities({{"asia", 1}, {"eu-west", 9}});
    Settle();
    EXPECT_GT(heightOf("Asia"), heightOf("Western Europe"));
}

TEST_F(OnlineSettingsTest, WhoAnswersSomethingElseGivesNoActionThatKey) {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    StandaloneInputManager::Instance(); // the mouse can be used
    world.Step();
    Open<UI::OptionsScreen>();
    Click("CONTROLS");
    Click("KEYS AND GAMEPAD");
    // The key is found by its text; it is the one for Dash, which is checked at the end.
    Click("Left Shift");
    EXPECT_THAT(Texts("Keys"), Contains("Press a key"));
    // The invitation arrives in the middle of the waiting. Popping up then, it would catch the key
    // he presses, so it has to be kept back and still be there afterwards.
    Meta::GroupInviteEvent invite;
    invite.group.groupId = "squad";
    invite.ttl = 60;
    server.Push(invite);
    Settle();
    EXPECT_THAT(Texts(), Not(Contains("JOIN"))) << "it waits until he has chosen his key";
    UI::PopupMessages().ShowDisconnectMessage();
    Settle();
    // Return answers the message lying over the page. The same press must not also reach the page
    // beneath and become the key for Dash.
    Press(Key::Return);
    EXPECT_EQ(Dialog(), "");
    EXPECT_EQ(keys.GetButtonIdentifier(MappedConstants::Action::Dash), "Left Shift");
    Settle();
    Click("GroupInvite/Refuse");
    EXPECT_TRUE(server.Answer<Meta::RespondToGroupInviteRequest>([](auto&) {}));
}

TEST_F(OnlineSettingsTest, TheAccountOfAnAddressIsLinkedAndLetGo) {
    using Type = LocalSettings::AuthenticationType;
    Open<UI::OptionsScreen>();
    Click("ACCOUNT");
    // The device claims a sign-in by address, but the account knows of none. The page has to
    // believe the account until it says otherwise.
    LocalSettings::Instance().SetAuthType(Type::VostrelinId);
    Settle();
    EXPECT_THAT(Texts(), Contains("SIGNED IN:\nTHIS DEVICE ONLY")) << "the address is somebody else's";
    account.emailRegistered = true;
    SendAccount();
    EXPECT_THAT(Texts(), Contains("SIGNED IN:\nE-MAIL ACCOUNT"));
    EXPECT_THAT(Texts("Rows"), Contains("Sign out"));
    // The row of the account in use signs out when clicked, and the one further down signs in
    // again.
    Click("E-MAIL ACCOUNT");
    EXPECT_EQ(LocalSettings::Instance().AuthType(), Type::Local);
    EXPECT_THAT(Texts("Rows"), Not(Contains("Sign out")));
    EXPECT_THAT(Texts(), Not(Contains("CHANGE THE ADDRESS")));
    Click("E-MAIL ACCOUNT");
    Settle();
    EXPECT_THAT(Texts(), Contains("CHANGE THE ADDRESS"));
}

TEST_F(OnlineSettingsTest, APhoneOffersItsOwnAccount) {
    struct Phone : Engine::SystemServices {
        explicit Phone(const std::string& id) : id(id) {}
        std::string SocialUserId() const override { return id; }
        // A reference and not a copy, so the test can sign him out later by changing its own
        // string.
        const std::string& id;
    };
    std::string id = "ann";
    Engine::SystemServices::Use(std::make_unique<Phone>(id));
    Engine::Device::Info().platform = Engine::Platform::Android;
    using Type = LocalSettings::AuthenticationType;
    LocalSettings& settings = LocalSettings::Instance();
    settings.SetAuthType(Type::Social);
    Open<UI::OptionsScreen>();
    Click("ACCOUNT");
    EXPECT_THAT(Texts(), Contains("SIGNED IN:\nGOOGLE PLAY"));
    // Clicked while in use, the account is let go; clicked again it is linked, for which the
    // server is asked and the type is None meanwhile.
    Click("GOOGLE PLAY");
    EXPECT_EQ(settings.AuthType(), Type::Local);
    Link("GOOGLE PLAY");
    EXPECT_EQ(settings.AuthType(), Type::None);
    EXPECT_THAT(Texts(), Not(Contains("GAME CENTER")));
    Click("CONTROLS");
    EXPECT_THAT(Texts("Rows"), Not(Contains("KEYS AND GAMEPAD")));
    Click("ACCOUNT");
    EXPECT_THAT(Texts(), Contains("SIGNED IN:\nTHIS DEVICE ONLY"));

    settings.SetAuthType(Type::Social);
    // The settings still say that he is signed in this way, but the phone no longer knows him. The
    // same click that signed him out above now has to link him.
    id.clear(); // he has signed out on the phone
    Click("ACCOUNT");
    Click("GOOGLE PLAY");
    EXPECT_EQ(settings.AuthType(), Type::None) << "it links him anew";
}

TEST_F(OnlineSettingsTest, AppleAsksWhoSignsInWithIt) {
    struct Phone : Engine::SystemServices {
        // Answers within the call itself, with whatever the test has set last.
        void SignInWithApple(const Engine::Action<bool>& answer) override { answer(isWilling); }
        bool isWilling = false;
    };
    auto own = std::make_unique<Phone>();
    // Kept before the ownership passes to the services, so the test can change his mind later.
    // Moving the pointer doesn't move the phone.
    Phone& phone = *own;
    Engine::SystemServices::Use(std::move(own));
    Engine::Device::Info().platform = Engine::Platform::IPhone;
    using Type = LocalSettings::AuthenticationType;
    Open<UI::OptionsScreen>();
    Click("ACCOUNT");
    Click("SIGN IN WITH APPLE");
    EXPECT_EQ(LocalSettings::Instance().AuthType(), Type::Local) << "he thought better of it";
    phone.isWilling = true;
    Link("SIGN IN WITH APPLE");
    EXPECT_EQ(LocalSettings::Instance().AuthType(), Type::None) << "the server is asked";
    // Stands for the server's consent, after which the page names the account.
    LocalSettings::Instance().SetAuthType(Type::AppleId);
    Settle();
    EXPECT_THAT(Texts(), Contains("SIGNED IN:\nAPPLE ID"));

    phone.isWilling = false;
    account.emailRegistered = true;
    SendAccount();
    for (const char* other : {"SIGN IN WITH APPLE", "GAME CENTER"}) {
        // Set anew for each button, so that a failure of the first doesn't spoil the second. A
        // sign-in that comes to nothing must not cost him the one he has.
        LocalSettings::Instance().SetAuthType(Type::VostrelinId);
        Click(other);
        EXPECT_EQ(LocalSettings::Instance().AuthType(), Type::VostrelinId) << "nobody signed in by " << other;
    }
}

TEST_F(OnlineSettingsTest, TheAccountCanBeDeletedEverywhere) {
    Open<UI::OptionsScreen>();
    Click("ACCOUNT");
    EXPECT_THAT(Texts("Rows"), Contains("DELETE MY ACCOUNT"));
    Engine::Device::Info().platform = Engine::Platform::IPhone;
    // The rows are built for the platform they are opened on, so the category is clicked again
    // after the change.
    Click("ACCOUNT");
    Click("GAME CENTER");
    EXPECT_THAT(Dialog(), testing::HasSubstr("settings of your phone"));
    Click("Ok");
    Click("DELETE MY ACCOUNT");
    EXPECT_EQ(Popup(), "DeleteAccountPopup");
}

TEST_F(OnlineSettingsTest, GiftCodes) {
    Open<UI::OptionsScreen>();
    Click("ACCOUNT");
    Click("ENTER A GIFT CODE");
    // Down, up, down, up, with 0.05 after each: two whole presses in 0.2. So soon after opening
    // they must neither send the empty entry nor close the dialog.
    for (int i = 0; i < 4; ++i) { // twice, as fast as one can
        Input::TellKey(Key::Return, i % 2 == 0);
        world.Run(0.05);
    }
    EXPECT_EQ(Dialog(), "Your gift code:") << "he has only just opened it";
    Settle();
    Press(Key::Return);
    // An empty entry is turned down on the spot, and the next Return leads back to the question.
    EXPECT_EQ(Dialog(), "Please enter a text first.") << "nothing was sent";
    Press(Key::Return);
    EXPECT_EQ(Dialog(), "Your gift code:") << "once more";
    Input::TellText("LANTER");
    world.Step();
    using enum Meta::ActivatePromocodeRequest::ResponseType;
    // Confirms, lets the server answer with the given result and returns the code that was sent,
    // or an empty text if no request came.
    const auto redeem = [this](auto result) {
        Click("Confirm");
        const auto request =
            server.Answer<Meta::ActivatePromocodeRequest>([&](auto& response) { response.result = result; });
        Settle();
        return request ? request->promoCode : "";
    };
    EXPECT_EQ(redeem(InvalidPromocode), "LANTER");
    EXPECT_EQ(Dialog(), "THERE IS NO SUCH CODE.");
    Press(Key::Return);
    // The entry comes back with LANTER still in it. End puts the cursor behind it, so the N makes
    // it LANTERN.
    Press(Key::End);
    Input::TellText("N");
    world.Step();
    EXPECT_EQ(redeem(PromocodeAlreadyActivated), "LANTERN") << "he goes on with what he mistyped";
    EXPECT_EQ(Dialog(), "YOU HAVE USED THIS CODE ALREADY.");
}

TEST_F(OnlineSettingsTest, WhoeverPressesTwiceInAHurryCanWriteAtOnce) {
    Open<UI::OptionsScreen>();
    Click("ACCOUNT");
    // Two clicks at once: the second arrives when the dialog is already opening and must not take
    // the entry's focus away.
    Click("ENTER A GIFT CODE", 2);
    Input::TellText("LANTERN");
    world.Step();
    EXPECT_THAT(Texts("Entry"), Contains("LANTERN"));
}

TEST_F(OnlineSettingsTest, WhoNoLongerWantsToWatchIsLeftAlone) {
    using Request = Meta::SpectateMatchRequest;
    // Asks and takes it back before the server has answered, so the request is still open when he
    // goes on.
    const auto giveUp = [this] {
        AskToWatch();
        Click("Ok");
    };
    giveUp();
    // The match is found too late. The answer must not carry him out of the options.
    server.Answer<Request>([](auto& response) { response.result = Request::ResponseType::MatchFound; });
    Settle();
    EXPECT_EQ(Screen(), "OptionsScreen");

    giveUp();
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }, 20));
    // That the request can still be failed shows it was open all along. Its failure now reaches
    // somebody in another match and must neither end that nor open a dialog.
    EXPECT_TRUE(server.Fail<Request>());
    world.Run(0.5);
    EXPECT_EQ(ClientManager::Instance()->State(), ClientManager::ClientState::Playing);
    EXPECT_EQ(Dialog(), "");
}

TEST_F(OnlineSettingsTest, WhoWantsToWatchReadsThatItFailed) {
    AskToWatch();
    // The same failure as above, but this time he is still waiting for the match, so he has to be
    // told.
    EXPECT_TRUE(server.Fail<Meta::SpectateMatchRequest>());
    Settle();
    EXPECT_THAT(Dialog(), HasSubstr("Something went wrong."));
}
