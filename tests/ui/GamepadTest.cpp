/*
 * Plays through menus and matches with a simulated gamepad against a served account, and checks
 * which element has the frame after each press. Buttons and sticks go in through Engine::Input,
 * the world runs on for a while, and the result is read as the path of the selected object or as
 * the texts, popups and dialogs that are open. To get to an element, the helpers search the links
 * that the arrows follow and press the shortest way one step at a time. Where a test changes
 * Served(), it calls Tell before it goes on. Screens and frames may come late, so many checks wait
 * with RunUntil or Reach.
 */
#include "abilities/AbstractAbility.h"
#include "account/Account.h"
#include "account/KitReward.h"
#include "account/PlayerPrefs.h"
#include "battle/BattleManager.h"
#include "battle/BattlePlayer.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/MovementLogic.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/LocalSwitch.h"
#include "core/startup/LaunchConfig.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/input/Cursor.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/NavigationNode.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/EventData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/Refresh.h"
#include "session/ClientManager.h"
#include "session/MatchInfo.h"
#include "session/Tutorial.h"
#include "shop/VipShopData.h"
#include "shop/products/ProductPlacement.h"
#include "social/clan/Clan.h"
#include "ui/Films.h"
#include "ui/ServedMenus.h"
#include "ui/banners/BannerRotation.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/HeroEmotionsWheelComponent.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/clan/ClanScreen.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/loadout/AbilitiesScreen.h"
#include "ui/loadout/EmotionsScreen.h"
#include "ui/loadout/OperatorsScreen.h"
#include "ui/loadout/WeaponModulesScreen.h"
#include "ui/loadout/WeaponsScreen.h"
#include "ui/menu/FeedbackScreen.h"
#include "ui/options/OptionsScreen.h"
#include "ui/passes/BattlePassScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/EventScreen.h"
#include "ui/progress/QuestsScreen.h"
#include "ui/progress/RatingTablesScreen.h"
#include "ui/progress/ZombieModeScreen.h"
#include "ui/shop/MarathonPopupMessage.h"
#include "ui/shop/ShopScreen.h"
#include "ui/social/FriendsScreen.h"
#include "ui/social/InboxScreen.h"
#include "ui/social/ProfileScreen.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/SelectionFrame.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <cmath>
#include <map>
#include <queue>
#include <ranges>
#include <set>

using namespace Game;
using Engine::GamepadAxis;
using Engine::MoveDirection;
using Engine::SceneObject;
using Engine::Selectable;
using enum Engine::GamepadButton;
using testing::EndsWith;
using testing::HasSubstr;

namespace {

// The order settles ties in WaysFrom: of two equally short ways the one that was found first
// stays, and Left is tried before Up, Right and Down.
constexpr MoveDirection everyWay[] = {MoveDirection::Left, MoveDirection::Up, MoveDirection::Right,
                                      MoveDirection::Down};

// Whatever isn't Left, Up or Right becomes DpadDown, so a further direction would need its own
// case here.
Engine::GamepadButton ButtonFor(MoveDirection direction) {
    return direction == MoveDirection::Left    ? DpadLeft
           : direction == MoveDirection::Up    ? DpadUp
           : direction == MoveDirection::Right ? DpadRight
                                               : DpadDown;
}

// Climbs to the root and joins the names with slashes, without one in front: Main below PlayButton
// ends with "PlayButton/Main". The tests compare ends or parts of it, so that a new parent further
// up changes nothing for them, while a renamed object does.
std::string PathOf(const SceneObject& object) {
    const Engine::Transform* parent = object.GetTransform().GetParent();
    return (parent ? PathOf(parent->GetSceneObject()) + "/" : "") + object.name;
}

// The way by arrows to everything that can be reached so.
std::map<Selectable*, std::vector<MoveDirection>> WaysFrom(Selectable& start) {
    // The start is known from the beginning with an empty way. So no loop of arrows leads back to
    // it, and GoTo towards what is already framed presses nothing.
    std::map<Selectable*, std::vector<MoveDirection>> ways{{&start, {}}};
    // A search in breadth: the queue gives out the elements in the order in which they were found,
    // so all that lie one press away are looked at before those at two. The first way found to an
    // element is therefore one of the shortest, and later ones are ignored.
    for (std::queue<Selectable*> next({&start}); !next.empty(); next.pop())
        for (const MoveDirection direction : everyWay)
            if (Selectable* neighbour = next.front()->FindNeighbour(direction);
                neighbour && !ways.contains(neighbour)) {
                // The way to the element in front, copied and made one step longer: if that was
                // reached by Left and this one lies above it, the way is Left, Up. Adding to a
                // std::map leaves references to its other entries valid, so both may stand in one
                // assignment.
                ways[neighbour] = ways[next.front()];
                ways[neighbour].push_back(direction);
                next.push(neighbour);
            }
    return ways;
}

// Everything is done with a gamepad.
struct GamepadTest : ServedMenus {
    GamepadTest() {
        Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData()->Data().forcedAI = false;
        // The tests steer through this handler unless they set another, as one of them does in the
        // middle to play as on a phone.
        ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance());
        // The same number must be used to take the pad away again, see
        // ThePressThatWakesItBuysNothing.
        Engine::Input::TellGamepad(1, "Pad");
        Push(GamepadAxis::LeftX, 1, 0.05); // it was in use before
        Settle();
    }

    // Null while nothing is framed, for instance when a screen has just opened. Tests that go on
    // with GoTo or look at its parents wait for it first where it may come late.
    static SceneObject* Selected() { return Engine::EventSystem::Current()->Selected(); }
    // The end of its path; with the frame around it.
    bool BeginTraining() {
        // The first press opens the intel screen, where Play is framed at once, and the second
        // presses that. The screen of the match and the start of the battle are awaited one after
        // the other, each for up to 20 seconds; if the screen doesn't come, the battle isn't
        // waited for.
        GoTo("StartScreen/Training");
        Press(South);
        Press(South);
        return Reach("GameScreen") && RunUntil([] { return BattleManager::Instance()->IsGameStarted; }, 20);
    }
    // An empty text stands for no frame, so that a comparison fails with a message instead of
    // reading through a null pointer.
    static std::string Framed() { return Selected() ? PathOf(*Selected()) : ""; }

    // Holds one axis for the given time and lets it go again. A test that needs the stick held
    // while something else happens calls TellAxis itself.
    void Push(GamepadAxis axis, float value, double seconds) {
        Engine::Input::TellAxis(axis, value);
        world.Run(seconds);
        Engine::Input::TellAxis(axis, 0);
        // The game has to see the stick at rest once before the next input, or two pushes in a row
        // would look like one.
        world.Step();
    }
    // By the arrows, on the shortest way.
    void GoTo(std::string_view name) {
        // A failed ASSERT leaves only this function. The test itself goes on from wherever the
        // frame is, so the first failure in the output is the one that tells.
        ASSERT_TRUE(Selected());
        // The whole way is settled before the first press. If a press changes what lies around,
        // the remaining ones may lead elsewhere, which the comparison of the path at the end
        // reports.
        const auto ways = WaysFrom(*Selected()->GetComponent<Selectable>());
        std::string others;
        // The map is sorted by address, so if several paths end with the name, it isn't fixed
        // which of them is taken. That does for "/Card", where one card is as good as another;
        // elsewhere a longer end of the path has to single out the element.
        for (const auto& [target, way] : ways) {
            const std::string path = PathOf(target->GetSceneObject());
            // Collected only for the message below: whoever reads the failure sees what the arrows
            // do reach, and often finds there the new name of what was looked for.
            others += "\n" + path;
            if (!path.ends_with(name))
                continue;
            for (const MoveDirection direction : way)
                Press(ButtonFor(direction));
            EXPECT_EQ(Framed(), path);
            return;
        }
        ADD_FAILURE() << "No arrows lead to " << name << " from " << Framed() << ", but to" << others;
    }
    // After each press.
    void
    ExpectFramed(std::initializer_list<std::pair<Engine::GamepadButton, testing::Matcher<const std::string&>>> steps) {
        // A step that fails doesn't stop the following ones. They are then pressed from the wrong
        // place, so only the first failure of a row says much.
        for (const auto& [button, isThere] : steps) {
            Press(button);
            EXPECT_THAT(Framed(), isThere);
        }
    }
    bool Reach(std::string_view screen, double seconds = 20) {
        // The name alone isn't enough: the screen may be the current one while the manager is
        // still busy with the change. Settle follows in either case, also if the time ran out.
        const bool isThere = RunUntil([&] { return Screen() == screen && !UIManager::Instance()->IsBusy(); }, seconds);
        Settle();
        return isThere;
    }
};

} // namespace

// From the start to a match, to the shop, and back to the start.
TEST_F(GamepadTest, AnEvening) {
    EXPECT_THAT(Framed(), EndsWith("PlayButton/Main"));

    GoTo("StartScreen/Training");
    Press(South);
    ASSERT_EQ(Screen(), "IntelScreen");
    EXPECT_THAT(Framed(), EndsWith("IntelScreen/Play"));
    Press(East);
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_THAT(Framed(), EndsWith("StartScreen/Training")) << "back where he was";
    // Training is framed again, so the same two presses as in BeginTraining lead on: one to the
    // intel screen, one to the match.
    Press(South);
    Press(South);
    ASSERT_TRUE(Reach("GameScreen"));

    // A half turn by a full stick.
    const Character& own = *BattleManager::Instance()->LocalCharacter();
    // GameScreen is there before this is certain, and the way walked is measured from the place
    // where he stands once the game has started.
    ASSERT_TRUE(RunUntil([] { return BattleManager::Instance()->IsGameStarted; }, 20));
    const Engine::Vector3 start = own.WorldPosition();
    Push(GamepadAxis::LeftY, 1, 1);
    EXPECT_GT(Engine::Vector3::Distance(own.WorldPosition(), start), 2);
    // In a match this button belongs to the hero and not to the way back, so no question may
    // appear.
    Press(East);
    EXPECT_EQ(Dialog(), "") << "it crouches";
    Press(Engine::GamepadButton::Start);
    EXPECT_THAT(Dialog(), HasSubstr("Leave the match?"));
    Press(DpadLeft);
    EXPECT_THAT(Framed(), EndsWith("Buttons/Ok")) << "he needn't wait";
    Press(East);
    EXPECT_EQ(Dialog(), "");
    // Puts him out at once, without an opponent. From then on he may be watching or choosing, and
    // the question whether to leave has to work there in the same way.
    BattleManager::Instance()->LocalCharacter()->Health()->SetValue(0, ImpactDealer::Physics());
    ASSERT_TRUE(RunUntil(&ScreenInput::HasSomethingToChoose, 20));
    Press(Engine::GamepadButton::Start);
    Press(DpadLeft);
    EXPECT_THAT(Framed(), EndsWith("Buttons/Ok")) << "nor once he is out";
    Press(East);

    // He still runs to and fro when the result comes.
    BattleManager::Instance()->FinishBattle(TeamId::GANG);
    const auto runOn = [&] {
        Push(GamepadAxis::LeftX, 1, 0.2);
        Push(GamepadAxis::LeftX, -1, 0.2);
    };
    // Each round holds the stick for 0.2 seconds to either side, so fifty rounds give the result
    // about 20 seconds to come. The stick must not press or move anything on the screen that
    // appears under it.
    for (int i = 0; i < 50 && Screen() != "GameResultScreen"; ++i)
        runOn();
    ASSERT_TRUE(Reach("GameResultScreen"));
    // The popup lies over the result and takes the first press; Continue has the frame only after
    // that.
    EXPECT_EQ(Popup(), "LanternNightWelcome");
    Press(East);
    EXPECT_THAT(Framed(), EndsWith("Continue"));
    Press(South);
    ASSERT_EQ(Screen(), "StartScreen");

    // The quests are a list without buttons.
    GoTo("/Quests/Button");
    Press(South);
    ASSERT_EQ(Screen(), "QuestsScreen");
    // With nothing to frame, the arrows can't move such a list, but the right stick turns it. That
    // shows in the texts, which are compared before and after.
    const std::vector<std::string> first = Texts("QuestsScreen");
    Push(GamepadAxis::RightY, -1, 1);
    Settle();
    EXPECT_NE(Texts("QuestsScreen"), first);
    Press(RightShoulder);
    // One press back leaves the screen although the page was changed before: turning pages adds no
    // step to the way back.
    Press(East);
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_THAT(Framed(), EndsWith("/Quests/Button"));

    // Whoever goes on and on buys nothing.
    PopupMessageManager& popups = UIManager::Instance()->PopupMessages();
    // ShowOfferMessage says whether it has opened something. any_of stops at the first product for
    // which it did, so exactly one offer is shown, whichever product allows it.
    ASSERT_TRUE(std::ranges::any_of(ProductPlacementCollection::Instance().GetItems<ProductPlacement>(),
                                    [&](const auto* product) { return popups.ShowOfferMessage(*product, {}, {}); }));
    Settle();
    EXPECT_NE(Popup(), "");
    // The usual button closes the offer. It must neither buy nor ask whether to buy.
    Press(South);
    EXPECT_EQ(Popup(), "");
    EXPECT_EQ(Dialog(), "");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(GamepadTest, WhatIsFramedIsBought) {
    Served().softCurrency = 1'000'000;
    Tell();
    GoTo("StartScreen/Loadout");
    Press(South);
    GoTo("PrimaryWeapon");
    Press(South);
    ASSERT_EQ(Screen(), "WeaponsScreen");
    Press(RightShoulder);
    // The card to which the framed object belongs, or null if the frame is elsewhere, for example
    // on a tab or a button beside the list.
    const auto framedCard = [] {
        return Selected()->GetComponentInParent<UI::AbstractInfiniteScrollItemView>();
    };
    // Where the frame is after the change of page isn't said here, only that at most three steps
    // up lead to a card. The loop stops at the first one, so that it isn't left again.
    for (int i = 0; i < 3 && !framedCard(); ++i)
        Press(DpadUp);
    ASSERT_TRUE(framedCard()) << Framed();
    std::vector<std::string> seen;
    // Compares the large name on the screen with the framed card: one of the card's texts has to
    // be part of that name. Each call also notes the name in seen, on which the loops and
    // comparisons below rely.
    const auto expectOneThing = [&] {
        const Engine::Transform& screen = UIManager::Instance()->CurrentScreen()->GetTransform();
        const std::string name = screen.Find("Name")->GetComponent<Engine::UIText>()->GetText();
        seen.push_back(name);
        // Empty texts are left out because find reports an empty one in every name, which would
        // make any card the right one.
        EXPECT_TRUE(std::ranges::any_of(
            Selected()->GetComponentsInChildren<Engine::UIText>(),
            [&](const auto* text) { return !text->GetText().empty() && name.find(text->GetText()) != name.npos; }))
            << name << " is shown below " << Framed();
    };
    // Four names are noted here and a fifth after the right stick. More than two different ones
    // among the five show that the large name goes along with the frame and doesn't merely stay.
    for (int i = 0; i < 4; ++i) {
        expectOneThing();
        Press(DpadRight);
    }
    Push(GamepadAxis::RightX, -1, 0.1); // a card back
    Settle();
    expectOneThing();
    EXPECT_GT(std::set(seen.begin(), seen.end()).size(), 2u);
    // Goes on to the first weapon that can be bought. Five names are noted by now and each step
    // adds one, so it gives up after seven presses. The last name in seen is then the one to be
    // bought.
    while (Selected() && Texts("WeaponsScreen/Buy").empty() && seen.size() < 12) {
        Press(DpadRight);
        expectOneThing();
    }
    // Read only now, just before the presses that are not to cost anything.
    const std::int64_t cash = Account::Instance().SoftCurrency();
    // The first of the two presses asks the question and the second falls on it about 0.45 seconds
    // later. That is too soon to count as an answer: the question stays open and the money is
    // untouched until the separate press below.
    for (int i = 0; i < 2; ++i) { // in a hurry
        for (const bool isDown : {true, false}) {
            Engine::Input::TellButton(South, isDown);
            world.Step();
        }
        world.Run(0.45);
    }
    EXPECT_THAT(Dialog(), HasSubstr("BUY")) << "he hasn't read it yet";
    EXPECT_EQ(Account::Instance().SoftCurrency(), cash);
    Press(South);
    EXPECT_LT(Account::Instance().SoftCurrency(), cash);

    // A step away and back, so that the card has the frame in the usual way and not as a leftover
    // of the purchase.
    Press(DpadRight);
    Press(DpadLeft);
    GoTo("WeaponsScreen/Equip");
    Press(South);
    Settle();
    expectOneThing();
    // The entry before the last was noted before buying. Equal names mean that the purchase, the
    // steps to the side and the equipping have all left the same weapon on display.
    EXPECT_EQ(seen.back(), seen[seen.size() - 2]) << "it stays with what is equipped now";
}

// What can be clicked can be framed, too.
TEST_F(GamepadTest, ArrowsLeadEverywhere) {
    // Looks from the first element only and checks one direction, that everything can be reached
    // from there. The failed ASSERT inside would leave just this lambda, so the next screen is
    // still tried.
    const auto expectAll = [] {
        Selectable* first = Selectable::FindFirst();
        ASSERT_TRUE(first);
        const auto ways = WaysFrom(*first);
        // What is inactive, greyed out, taken out of the navigation or not within reach at the
        // moment needn't be on any way. Everything else that can be pressed must be, or a player
        // without a mouse can't use it.
        for (Selectable* element : Engine::Scenes::FindObjects<Selectable>())
            if (element->IsActiveAndEnabled() && element->IsInteractable() &&
                element->navigation.mode != Selectable::NavigationMode::None &&
                Engine::EventSystem::IsInReach(element->GetSceneObject()))
                EXPECT_TRUE(ways.contains(element))
                    << PathOf(element->GetSceneObject()) << " from " << PathOf(first->GetSceneObject());
    };
    expectAll();
    // These are names of navigation nodes, looked up in the collection for their ids. A renamed
    // node ends the test at the ASSERT below, whereas an element out of reach lets it go on with
    // the next name.
    for (const char* name : {"OptionsScreen", "QuestsScreen", "ShopScreen", "EmptyClanScreen", "FriendsScreen",
                             "EquipmentScreen", "WeaponsScreen", "OperatorsScreen", "EmotionsScreen", "ProfileScreen",
                             "IntelScreen", "RatingTablesScreen", "VipShopScreen", "EventScreen"}) {
        SCOPED_TRACE(name);
        const auto all = NavigationNodesCollection::Instance().GetItems();
        const auto node = std::ranges::find(all, name, [](const NavigationNode* place) { return place->name; });
        ASSERT_NE(node, all.end());
        // The screens are opened one after another without going back in between, so each must
        // cope with having another one beneath it.
        UIManager::Instance()->ActivateUINode(Data::UINavigationNodeId((*node)->id));
        Settle();
        expectAll();
    }
}

TEST_F(GamepadTest, TheSelectionGoesWhereOnePushes) {
    GoTo("StartScreen/Loadout");
    Press(South);
    GoTo("/PrimaryWeapon");
    // Every step aside is followed by one back. The left arrow returns to the weapon from which he
    // came, also from the second row.
    ExpectFramed({{DpadRight, EndsWith("/Operator")},
                  {DpadLeft, EndsWith("/PrimaryWeapon")},
                  {DpadDown, EndsWith("/SecondaryWeapon")},
                  {DpadRight, EndsWith("/FirstAbility")},
                  {DpadLeft, EndsWith("/SecondaryWeapon")}});
    Press(South);
    ASSERT_EQ(Screen(), "WeaponsScreen");
    GoTo("/Card");
    // The small dots belong to the list but aren't a stop for the arrows.
    Press(DpadDown);
    EXPECT_THAT(Framed(), testing::Not(HasSubstr("Dots"))) << "the right stick turns the list";

    Open<UI::WeaponModulesScreen>();
    // Buy lies to the right of the tree. One step to the left must reach the nearest module, and
    // one to the right must come back over whatever lies between.
    GoTo("WeaponModulesScreen/Actions/Buy");
    Press(DpadLeft);
    EXPECT_THAT(Framed(), EndsWith("Tree/Module")) << "not past them all";
    Press(DpadRight);
    EXPECT_THAT(Framed(), EndsWith("Actions/Buy")) << "past the picture, which can't be pressed";

    // Rival0 to Rival19 fill the table of the competition. Without them the list beside would have
    // little to which the way up could go astray.
    for (int i = 0; i < 20; ++i)
        server.AddCompetitionPoints(server.AddPlayer("Rival" + std::to_string(i)), Meta::CompetitionType::Event, 200);
    UIManager::Instance()->ActivateCompetitionScreen(Data::CompetitionDataId(3));
    Settle();
    GoTo("Milestone/Next/Reward/Look");
    Press(DpadUp);
    EXPECT_THAT(Framed(), EndsWith("CompetitionScreen/Info")) << "not into the list beside";

    Engine::Device::Info().screenWidth = 1600; // with a card to the lower right of the last tab
    Open<UI::EmotionsScreen>();
    // The frame may come later than the screen, and GoTo fails without one.
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    GoTo("Types/Taunts");
    Press(DpadRight);
    EXPECT_THAT(Framed(), HasSubstr("/Balances/")) << "not back to the list";
}

TEST_F(GamepadTest, TheEventOpensWhereARewardWaits) {
    // front below needs at least one event.
    ASSERT_FALSE(Served().events.empty());
    Served().events.front().bonusCurrencyProgress = 1'000'000; // what he spent
    Tell();
    GoTo("/EventBanner");
    Press(South);
    ASSERT_EQ(Screen(), "EventScreen");
    EXPECT_THAT(Framed(), EndsWith("RulesPage/Bonus/Card/Claim"));
    // The mark is looked up whether it is shown or not, so its presence says nothing. What counts
    // is how opaque its group is, with anything above 0 taken as shown.
    const auto hasDot = [](const std::string& tab) {
        const Engine::Transform& screen = UIManager::Instance()->CurrentScreen()->GetTransform();
        return screen.Find("LanternNight/Tabs/" + tab + "/Alert")->GetComponent<UI::CustomCanvasGroup>()->Alpha() > 0;
    };
    EXPECT_TRUE(hasDot("Rules"));
    EXPECT_FALSE(hasDot("Quests"));

    // From the rules, where the reward waits, two pages to the left and one back: Pass,
    // Leaderboard, Pass. The shoulder buttons put the frame on the tab of the page that they open.
    ExpectFramed({{LeftShoulder, EndsWith("Tabs/Pass")},
                  {LeftShoulder, EndsWith("Tabs/Leaderboard")},
                  {RightShoulder, EndsWith("Tabs/Pass")}});
    // Rules lies right of Pass. To open that page again leads to the waiting reward anew and not
    // just to its tab.
    Press(DpadRight);
    Press(South);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("RulesPage/Bonus/Card/Claim"); }, 2)) << Framed();
}

TEST_F(GamepadTest, TheSelectionWaitsWhereThePlayerWas) {
    Served().rewardPasses.at(0).progress = 200;
    Served().hardCurrency = 10'000;
    Tell();
    GoTo("/EventBanner");
    Press(South);
    GoTo("Tabs/Pass");
    Press(South);
    // The menu covers the event for a moment. Closing it returns to the event, from where the way
    // to the tab is sought again.
    Press(Engine::GamepadButton::Start);
    EXPECT_THAT(Framed(), HasSubstr("/Menu/")) << "the side menu";
    Press(East);
    GoTo("Tabs/Pass");
    Press(DpadDown);
    EXPECT_THAT(Framed(), EndsWith("Level1/Rewards/Basic/Claim")) << "what one comes for there";
    Press(South);
    // A claimed reward is shown on a screen of its own. Its button gets the frame only when
    // everything has been unpacked, hence the long wait here and in the tests below.
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10));
    Press(South);
    ASSERT_TRUE(Reach("EventScreen"));
    // Only the place is compared and not the button, since after the claim that is no longer
    // called Claim.
    EXPECT_THAT(Framed(), HasSubstr("Level1/Rewards/Basic"));
    Press(East);
    EXPECT_THAT(Framed(), EndsWith("/EventBanner"));

    GoTo("Shop/Wide");
    Press(South);
    // GoTo needs a frame to start from, wherever it may be.
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2)) << "nothing there is the usual";
    GoTo("Tabs/Gold");
    Press(South);
    // From Gold to Cash and back to Gold. The press on LeftShoulder after the loop relies on
    // ending there, since Offers is the page to its left.
    const std::pair<Engine::GamepadButton, const char*> turns[] = {{RightShoulder, "Tabs/Cash"},
                                                                   {LeftShoulder, "Tabs/Gold"}};
    for (const auto& [button, tab] : turns) {
        // Each turn starts from a button inside the page. Beginning on a tab would not show that
        // the frame is brought up to the tab of the new page.
        Press(DpadDown);
        ASSERT_THAT(Framed(), EndsWith("/Buy"));
        Press(button);
        EXPECT_TRUE(RunUntil([&] { return Framed().ends_with(tab); }, 2)) << Framed() << " isn't what is open";
    }
    Press(LeftShoulder);
    EXPECT_THAT(Framed(), EndsWith("Tabs/Offers"));
    GoTo("WelcomeCrate/Buy");
    Press(DpadUp);
    EXPECT_THAT(Framed(), EndsWith("WelcomeCrate/Info")) << "not onto another card";
    GoTo("DockersCrate/Buy");
    Press(South);
    // Noted as a whole path, because the second question must begin with exactly the same button.
    const std::string usual = Framed();
    EXPECT_THAT(usual, HasSubstr("DialogMessage"));
    // Leads the frame away from the usual button before closing. If the dialog remembered where it
    // was left, the next question would begin there and a hasty press could answer it differently.
    Press(DpadLeft);
    Press(DpadUp);
    EXPECT_NE(Framed(), usual);
    Press(East);
    EXPECT_THAT(Framed(), EndsWith("DockersCrate/Buy"));
    Press(South);
    EXPECT_EQ(Framed(), usual) << "asked anew";
}

TEST_F(GamepadTest, WhatUnfoldsIsGoneThroughAndLeftWhereItBegan) {
    Press(Engine::GamepadButton::Start);
    GoTo("/Shop");
    Press(South);
    ASSERT_TRUE(Reach("ShopScreen"));
    // Any number of popups may wait here, and each press has to close one; the loop has no other
    // end.
    while (!Popup().empty())
        Press(East);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("Tabs/Offers"); }, 2)) << "the open page";
    for (int i = 0; i < 4; ++i)
        Press(RightShoulder);
    EXPECT_THAT(Framed(), EndsWith("Tabs/Event"));
    Press(DpadDown);
    EXPECT_THAT(Framed(), EndsWith("LanternCrate/Buy")) << "neither its small sign nor the card beside";
    // Steps along the cards until the one that unfolds has the frame, with nine steps as the
    // limit.
    for (int i = 0; i < 9 && !Framed().ends_with("LanternGifts/Buy"); ++i)
        Press(DpadRight);
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Selected() != nullptr; }, 2));
    EXPECT_THAT(Framed(), HasSubstr("Choices"));
    Press(DpadDown);
    EXPECT_THAT(Framed(), HasSubstr("400 cash"));
    // The first press back folds up the choices and stays in the shop, with the frame on the
    // button that opened them.
    Press(East);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("LanternGifts/Buy"); }, 2)) << Framed();
    Press(DpadRight);
    EXPECT_THAT(Framed(), EndsWith("LanternStall/Buy"));
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().find("Choices") != std::string::npos; }, 2)) << Framed();
    // The choices unfold next to their card. The first step to the left leads from them to the
    // card's own button, and the second goes on to the neighbouring card, which mustn't be
    // skipped.
    Press(DpadLeft);
    EXPECT_THAT(Framed(), EndsWith("LanternStall/Buy"));
    Press(DpadLeft);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("LanternGifts/Buy"); }, 2)) << "not past it: " << Framed();
}

TEST_F(GamepadTest, WhoGoesOnPressingPaysOnce) {
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Shards, 60, true);
    Settle();
    // The first press on a card may only unfold its choices, so it takes as many presses as the
    // question needs, three at most. If a question is already open, it presses nothing.
    const auto ask = [this] {
        for (int i = 0; i < 3 && Dialog().empty(); ++i)
            Press(South);
    };
    ask();
    EXPECT_THAT(Framed(), EndsWith("Buttons/Confirm"));
    const auto cash = Served().softCurrency;
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
    // Read while the prize is shown, when the purchase has been paid for.
    const auto left = Served().softCurrency;
    EXPECT_LT(left, cash);
    // One of these closes the prize and the others fall on whatever follows, perhaps the next
    // question. None may spend anything.
    for (int i = 0; i < 7; ++i)
        Press(South);
    EXPECT_EQ(Served().softCurrency, left) << "he has looked at the prize, not at the price";
    ask();
    // The same question as at first, but so soon after a purchase it begins with the button that
    // costs nothing.
    EXPECT_THAT(Framed(), EndsWith("Buttons/Cancel"));
    Press(South);
    // After a refusal and three seconds without any press, the question begins with Confirm again.
    world.Run(3);
    ask();
    EXPECT_THAT(Framed(), EndsWith("Buttons/Confirm")) << "who looks buys as much as he likes";
}

TEST_F(GamepadTest, WhatACardOpensIsFramed) {
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Shards, 60, true);
    Settle();
    Press(South);
    EXPECT_THAT(Framed(), HasSubstr("Choices/List/Content/5"));

    // With nothing bought yet, the frame begins on the button for the first thing.
    UIManager::Instance()->ActivateVipShopScreen(VipShopData::CurrentInstance(), 1);
    Settle();
    EXPECT_THAT(Framed(), EndsWith("VipShopScreen/Buy")) << "the first thing is free";
    GoTo("VipShopScreen/ShopInfo");
    Press(South);
    Settle();
    EXPECT_THAT(Framed(), EndsWith("Navigation/Home")) << "there is only something to read";
    // Replaces the whole entry. The fields that aren't named here take their defaults, so nothing
    // is left of earlier claims.
    Served().vipShops.front() = {.id = Data::VipShopId(1), .purchasedNodes = {1}, .spendingCurrency = 13};
    Tell();
    // The start screen comes in between so that the shop is opened anew and looks for the right
    // beginning with the changed account.
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    UIManager::Instance()->ActivateVipShopScreen(VipShopData::CurrentInstance(), 1);
    Settle();
    EXPECT_THAT(Framed(), EndsWith("Diamonds/Claim")) << "he has the first thing";
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
    Press(South);
    ASSERT_TRUE(Reach("VipShopScreen"));
    EXPECT_THAT(Framed(), HasSubstr("Plan/Content/Cell")) << "there is nothing more to claim";

    server.AddClan(*player, "Owls", "OWL");
    // The client has to know the clan before its screen opens.
    Clan::Instance().GetMyClan(true);
    Settle();
    UIManager::Instance()->ActivateClanScreen();
    Settle();
    GoTo("/OpenMissions");
    Press(South);
    // The missions may come a little later than the press, and the first thing in their list then
    // has the frame.
    EXPECT_TRUE(RunUntil([] { return Framed().find("ClanMissions/List/Content/Mission") != std::string::npos; }, 3))
        << Framed();
}

TEST_F(GamepadTest, WhatUnfoldsLetsGoOfTheCardsThatItHides) {
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Shards, -1, true);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("Tabs/HeroShards"); }, 3)) << Framed();
    GoTo("MarenShards/Buy");
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().find("Choices") != std::string::npos; }, 2)) << Framed();
    // With the choices open, the order from left to right is Maren's button, the choices, the next
    // card. Each neighbour must lead back to the one from which he came, and no card hidden
    // beneath the choices may get in between.
    ExpectFramed({{DpadRight, HasSubstr("/HeroShards/Buy")},
                  {DpadLeft, HasSubstr("/Choices/")},
                  {DpadLeft, HasSubstr("/MarenShards/Buy")},
                  {DpadRight, HasSubstr("/Choices/")},
                  {DpadLeft, HasSubstr("/MarenShards/Buy")}});
    // From the button itself the way goes on to the left as if nothing were unfolded.
    Press(DpadLeft);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("CastorShards/Buy"); }, 2)) << Framed();
}

TEST_F(GamepadTest, AListIsLeftAtItsEnd) {
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, 12, true);
    Settle();
    GoTo("CaptainsCrate/Buy");
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().find("Choices/List/Content/1 ×") != std::string::npos; }, 2)) << Framed();
    // One entry down and up again. From the first amount, a step must not slip to a card that
    // happens to lie at the same height.
    Press(DpadDown);
    EXPECT_THAT(Framed(), HasSubstr("Content/5 ×"));
    Press(DpadUp);
    EXPECT_THAT(Framed(), HasSubstr("Content/1 ×")) << "not onto the card beside";
}

// Also over quests of which nothing can be claimed yet.
TEST_F(GamepadTest, TheFrameStaysInARowUntilItIsLed) {
    const auto expectWayToTheEnd = [this] {
        // The index in the list's data, which tells the cards apart also while the list moves
        // below the frame; -1 if the frame isn't on a card.
        const auto place = [] {
            const auto* card = Selected()->GetComponentInParent<UI::AbstractInfiniteScrollItemView>();
            return card ? card->DataIndex : -1;
        };
        const int last = Selected()->GetComponentInParent<UI::InfiniteScrollContent>()->DataCount() - 1;
        // Goes one press beyond the end. With five cards and the first one framed, next runs from
        // 1 to 5 and the expected places are 1, 2, 3, 4 and 4 again: the last press stays on the
        // last card.
        for (int next = place() + 1; next <= last + 1; ++next) {
            Press(DpadRight);
            EXPECT_EQ(place(), std::min(next, last)) << Framed();
        }
    };
    // Enough for some quests to have a reward and so for the frame to begin on a claim; the row
    // goes on over cards without one.
    Progress::Count(server.Player(), QuestCounter::Type::Kill, 100);
    Tell();
    GoTo("/Quests/Button");
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("Quest/Claim"); }, 2)) << Framed();
    expectWayToTheEnd();
    Press(DpadUp);
    EXPECT_THAT(Framed(), EndsWith("Tabs/General")) << "the page that is open";
    Press(East);

    GoTo("StartScreen/Training");
    Press(South);
    // On the intel screen the frame begins on Play, and the row of cards lies above it.
    Press(DpadUp);
    expectWayToTheEnd();
}

TEST_F(GamepadTest, APlaceOfTheWheelLeadsToWhatMayComeThere) {
    Open<UI::EmotionsScreen>();
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("/Wheel/1"); }, 2)) << Framed();
    // Pressing a place of the wheel opens nothing; it moves the frame into the list from which
    // that place is filled. The way back then leads to the same place and not out of the screen.
    Press(South);
    EXPECT_THAT(Framed(), HasSubstr("/Signs/Content/"));
    Press(East);
    EXPECT_THAT(Framed(), EndsWith("/Wheel/1"));
}

TEST_F(GamepadTest, WhoLacksMoneyBeginsWithWhatBringsIt) {
    GoTo("Shop/Wide");
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("Tabs/Event"); }, 2)) << Framed();
    GoTo("LanternHat/Buy");
    Press(South);
    // Asserted because the next press confirms: it has to be the offer to get more, and not a
    // purchase that he can afford.
    ASSERT_THAT(Texts("DialogMessage"), testing::Contains(HasSubstr("Get")));
    Press(South);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("LanternsForGold/Buy"); }, 2)) << Framed();
    // The offer lies on another page than the hat. One page to the left brings him back to the one
    // he came from, framed by its tab.
    Press(LeftShoulder);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("Tabs/Event"); }, 2)) << Framed();
}

TEST_F(GamepadTest, EachPressLeadsOneStepBack) {
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, -1, true);
    Settle();
    ASSERT_TRUE(RunUntil([] { return Selected() != nullptr; }, 2));
    // Leaves the tab of the offers as the last framed place of the shop. The later visit must
    // begin with what is needed there and not with this tab.
    GoTo("Tabs/Offers");
    Press(East); // he has been to the shop before
    // Each name is pressed on the screen that the one before has opened: the start, the equipment,
    // the weapons. The third press leads to the modules.
    for (const char* name : {"StartScreen/Loadout", "/PrimaryWeapon", "WeaponsScreen/Places/1"}) {
        GoTo(name);
        Press(South);
    }
    ASSERT_EQ(Screen(), "WeaponModulesScreen");
    Press(South);
    ASSERT_EQ(Popup(), "ModulePopup") << "plans are missing";
    Press(South);
    ASSERT_THAT(Framed(), HasSubstr("ShopScreen/Pages/Shards/Area/Choices"));
    // The way back in the order of the presses. The first only folds up the choices and stays in
    // the shop; the popup about the missing plans isn't shown again, so the second already reaches
    // the modules.
    const std::pair<const char*, const char*> back[] = {{"ShopScreen", "Plans/Buy"},
                                                        {"WeaponModulesScreen", "/Buy"},
                                                        {"WeaponsScreen", "/Places/1"},
                                                        {"EquipmentScreen", "/PrimaryWeapon"},
                                                        {"StartScreen", "/Loadout"}};
    for (const auto& [screen, framed] : back) {
        Press(East);
        EXPECT_EQ(Screen(), screen);
        EXPECT_TRUE(RunUntil([&] { return Framed().ends_with(framed); }, 2)) << Framed();
    }
}

TEST_F(GamepadTest, ARewardLeadsToItsButtonAndBack) {
    UIManager::Instance()->ActivateVipShopScreen(VipShopData::CurrentInstance(), 1);
    Settle();
    Press(DpadLeft);
    ASSERT_THAT(Framed(), HasSubstr("/Cell"));
    // The right edge in the world. The cell has to end strictly further left than the area in
    // which the list scrolls, or its frame would stick out.
    const auto rightOf = [](const SceneObject& object) {
        return object.GetComponent<Engine::RectTransform>()->WorldCorners()[2].x;
    };
    EXPECT_LT(rightOf(*Selected()), rightOf(Selected()->GetComponentInParent<Engine::ScrollRect>()->GetSceneObject()))
        << "the frame would lie over the details";
    const std::string locked = Framed();
    // A cell that can't be claimed yet swallows the press: neither the frame nor the screen
    // changes.
    Press(South);
    EXPECT_EQ(Framed(), locked) << "there is nothing to press";

    // Goes back along the row to the first cell, nine steps at most.
    for (int i = 0; i < 9 && Framed().find("/Cell1") == std::string::npos; ++i)
        Press(DpadLeft);
    const std::string free = Framed();
    // Here the press leads to the button that gets the thing. The first press back returns to the
    // cell and only the second leaves the shop.
    Press(South);
    EXPECT_THAT(Framed(), EndsWith("VipShopScreen/Buy"));
    Press(East);
    EXPECT_EQ(Framed(), free);
    Press(East);
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(GamepadTest, APressTooManyAfterAClaimFindsNoOffer) {
    GoTo("/OfferBanner");
    // Asserted since the press that follows must take a reward; with an offer in its place the
    // rest would prove nothing.
    ASSERT_THAT(Texts("OfferBanner"), testing::Contains("Your reward"));
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
    Press(South);
    ASSERT_TRUE(Reach("StartScreen"));
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("/OfferBanner"); }, 2)) << Framed();
    // One press more on the same banner. It may tell when something is his, but it must not
    // propose a purchase.
    Press(South);
    EXPECT_THAT(Dialog(), HasSubstr("are yours in"));
    Press(East);
    // Once the frame has left the banner, that is free to show something else than the reward just
    // taken.
    Press(DpadDown);
    EXPECT_THAT(Texts("OfferBanner"), testing::Not(testing::Contains("Your reward")));
}

// One entry for each slot, null or not, compared as a whole: a change in any slot makes the lists
// differ. That needs FindObjects to return the slots in the same order each time.
std::vector<const UI::BannerView*> ShownBanners() {
    std::vector<const UI::BannerView*> banners;
    for (const UI::BannerSlot* slot : Engine::Scenes::FindObjects<UI::BannerSlot>())
        banners.push_back(slot->Shown());
    return banners;
}

// Whoever steps towards a card means what it shows.
TEST_F(GamepadTest, CardsStayWhileTheFrameIsOnItsWay) {
    LetConfigurationRest(); // each news begins the cards' turns anew
    Press(DpadRight);
    const auto before = ShownBanners();
    // Ten rounds of three seconds, over half a minute in all, with a step in each. No card may
    // change meanwhile, whereas without any press one has to change within 20 seconds. So it is
    // the presses that hold them.
    for (int i = 0; i < 10; ++i) {
        world.Run(3);
        Press(i % 2 == 0 ? DpadLeft : DpadRight);
        ASSERT_EQ(ShownBanners(), before);
    }
    EXPECT_TRUE(RunUntil([&] { return ShownBanners() != before; }, 20));
}

TEST_F(GamepadTest, ACardStaysForThoseWhoComeBackToIt) {
    GoTo("/RatingBanner");
    // Long enough for a card to change if the frame didn't hold it.
    world.Run(20);
    Press(DpadUp);
    // Six seconds elsewhere don't suffice for a change either. Otherwise he would come back to a
    // different card than he left.
    world.Run(6);
    Press(DpadDown);
    EXPECT_THAT(Framed(), EndsWith("/RatingBanner"));

    Open<UI::RatingTablesScreen>();
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    GoTo("Status/Card/Content/Button");
    const std::vector<std::string> shown = Texts("Status");
    world.Run(10);
    EXPECT_THAT(Framed(), EndsWith("Status/Card/Content/Button"));
    // The texts are compared too, because another card could use a button with the same path.
    EXPECT_EQ(Texts("Status"), shown);
}

TEST_F(GamepadTest, ALookIntoACrateLeadsBackToIt) {
    Open<UI::ShopScreen>();
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    GoTo("CaptainsCabin/Buy");
    // Two cards further on, a look inside and back again: the frame returns to the button that he
    // pressed.
    for (const auto button : {DpadRight, DpadRight, South, East})
        Press(button);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("CargoPlan/Buy"); }, 2)) << Framed();
    // More steps than are needed do no harm as the row ends at the left.
    for (int i = 0; i < 5; ++i)
        Press(DpadLeft);
    // The same by the other button of a card. He comes back to Info and isn't put on Buy, where a
    // press would cost something.
    for (const auto button : {DpadUp, South, East})
        Press(button);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("DockersCrate/Info"); }, 2)) << Framed();
}

TEST_F(GamepadTest, APopupInWhichNothingWasChosenLeadsBackToo) {
    GoTo("Player/Avatar");
    Press(South);
    ASSERT_EQ(Popup(), "AvatarPopup");
    ASSERT_TRUE(RunUntil([] { return Framed().find("AvatarPopup") != std::string::npos; }, 2));
    Press(East);
    // Selected is asked first because Framed is empty without a frame, and an empty path doesn't
    // contain the popup either. Without that the wait would be over too soon.
    ASSERT_TRUE(RunUntil([] { return Selected() && Framed().find("AvatarPopup") == std::string::npos; }, 2));
    EXPECT_THAT(Framed(), EndsWith("Player/Avatar"));
}

// Page by page, each by one button.
TEST_F(GamepadTest, QuestsAreClaimedWithoutSearching) {
    server.Player().account.experience = 0; // the quest that comes next is for a level
    for (const auto type : {QuestCounter::Type::Kill, QuestCounter::Type::OnlineMatchFinished})
        Progress::Count(server.Player(), type, 100);
    Tell();
    GoTo("/Quests/Button");
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    // The frame begins on the claim for all of a page. After each round it goes to the tab Daily:
    // after the first because rewards wait there, after the second because nothing is left
    // elsewhere. The two presses at the end open that page and step down to its claim.
    for (const char* page : {"General", "Daily"}) {
        ASSERT_THAT(Framed(), EndsWith("Quest/Claim"));
        EXPECT_EQ(Selected()->GetComponentInChildren<Engine::UIText>()->GetText(), "Claim all here");
        Press(South);
        ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
        Press(South);
        ASSERT_TRUE(Reach("QuestsScreen"));
        // A single press must have taken everything, so no button of the page still says Claim.
        EXPECT_THAT(Texts(page), testing::Not(testing::Contains("Claim")));
        EXPECT_TRUE(RunUntil([] { return Framed().ends_with("Tabs/Daily"); }, 2)) << Framed() << " has no rewards";
        Press(South);
        Press(DpadDown);
    }
}

// Where advertisements double them, each is claimed by itself: without the way down from the tabs each time.
TEST_F(GamepadTest, TheSecondDaysRewardIsTakenByOnePress) {
    ASSERT_TRUE(Served().activeMarathon);
    // One reward is taken and the last claim lies as far back as can be, so the second is due now.
    Served().activeMarathon->claimedRewardsCount = 1;
    Served().activeMarathon->lastRewardClaimTime = 0;
    Tell();
    UI::MarathonPopupMessage::Open();
    Settle();
    EXPECT_THAT(Framed(), EndsWith("MarathonPopup/Body/Claim"));
}

TEST_F(GamepadTest, WhoLooksIntoADaysRewardComesBackToThatDay) {
    UI::MarathonPopupMessage::Open();
    Settle();
    GoTo("Cell5/Button");
    // Kept as the object itself and not as its path. The popup has to come back with the same
    // cells, and the day may not just be one that looks alike.
    const SceneObject* day = Selected();
    Press(South);
    ASSERT_EQ(Screen(), "KitRewardsPreviewScreen");
    Press(East);
    EXPECT_EQ(Popup(), "MarathonPopup");
    EXPECT_EQ(Selected(), day) << Framed();
}

TEST_F(GamepadTest, ARewardThatComesByItselfLeadsWhoIsNewToHisFirstMatch) {
    UI::MarathonPopupMessage::Open();
    Settle();
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
    Press(South);
    ASSERT_TRUE(Reach("StartScreen"));
    // He has played few matches or none, so Play goes before any further reward. The next test has
    // the same beginning, but with twenty matches, and expects the banner.
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("PlayButton/Main"); }, 2)) << Framed();
}

TEST_F(GamepadTest, ARewardThatComesByItselfLeadsToTheNextBeforePlaying) {
    Served().matchesCount = 20;
    Tell();
    UI::MarathonPopupMessage::Open();
    Settle();
    // The first round takes the reward of the popup, the second the one on the banner to which the
    // first has led. Both end at the banner: after the second, a press too many would otherwise
    // begin a match.
    for (const char* reason : {"it comes next", "one press more begins no match there"}) {
        Press(South);
        ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
        Press(South);
        ASSERT_TRUE(Reach("StartScreen"));
        EXPECT_TRUE(RunUntil([] { return Framed().ends_with("/OfferBanner"); }, 2)) << Framed() << ": " << reason;
    }
}

TEST_F(GamepadTest, AfterAClaimOnTheStartScreenTheFrameStaysThere) {
    LetConfigurationRest(); // each news begins the cards' turns anew
    Served().vipShops.at(0).spendingCurrency = 100;
    Tell();
    // Waits at a button away from the cards, since a card with the frame keeps its place and the
    // one looked for might never have its turn.
    GoTo("PlayButton/Squad");
    ASSERT_TRUE(RunUntil([] { return !Texts("LeftTop/GoldShopBanner").empty(); }, 60));
    GoTo("LeftTop/GoldShopBanner");
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
    Press(South);
    ASSERT_TRUE(Reach("StartScreen"));
    // The claimed card may have made room for another, so only the column is compared.
    EXPECT_THAT(Framed(), HasSubstr("/LeftTop/"));
}

TEST_F(GamepadTest, TheFrameIsSeenOnceAPressCounts) {
    // The frame's object is always there; whether it can be seen depends on the canvas that it
    // lies on. at throws if there is no frame at all.
    const auto isSeen = [] {
        return Engine::Scenes::FindObjects<UI::SelectionFrame>()
            .at(0)
            ->GetSceneObject()
            .GetComponentInParent<Engine::Canvas>()
            ->IsEnabled();
    };
    // The locked cursor is put in the middle by the window and not by the player. That mustn't
    // count as a hand on the mouse, which would hide the frame.
    Engine::Cursor::SetLockState(Engine::CursorLockMode::Locked);
    Engine::Input::TellMouse({640, 360}); // as the window does when a match begins
    world.Run(0.1);
    Engine::Cursor::SetLockState(Engine::CursorLockMode::None);
    world.Run(0.1);
    EXPECT_TRUE(isSeen());
    // For one second presses don't count. The frame is gone after 0.5 seconds and back after 0.5 +
    // 0.7 = 1.2, so whoever sees it can rely on his press.
    Engine::EventSystem::IgnorePresses(1);
    world.Run(0.5);
    EXPECT_FALSE(isSeen());
    world.Run(0.7);
    EXPECT_TRUE(isSeen());
}

TEST_F(GamepadTest, ThePressThatWakesItBuysNothing) {
    bool isBought = false;
    Popups().ShowDialogMessage({.message = "Buy it?", .confirm = {{.onClick = [&] {
                                                          isBought = true;
                                                      }}}});
    Settle();
    // The pad falls asleep, and the press that brings it back arrives together with it. That one
    // only wakes it, although the button to buy is framed; a press one second later counts.
    Engine::Input::TellGamepadGone(1);
    world.Run(1);
    Engine::Input::TellGamepad(1, "Pad");
    Engine::Input::TellButton(South, true);
    world.Run(0.1);
    Engine::Input::TellButton(South, false);
    EXPECT_FALSE(isBought);
    world.Run(1);
    Press(South);
    EXPECT_TRUE(isBought);
}

TEST_F(GamepadTest, ADirectionCountsAsSoonAsAnAnswer) {
    const auto tap = [this](Engine::GamepadButton button) {
        for (const bool isDown : {true, false}) {
            Engine::Input::TellButton(button, isDown);
            world.Run(0.03);
        }
    };
    // Tries every moment from 0.03 to 0.87 seconds after the question was asked. If an answer
    // counted earlier than a direction, there would be a moment in which the step to Cancel is
    // lost and South saves the changes.
    for (int step = 1; step < 30; ++step) { // while the question comes
        bool isSaved = false;
        Popups().ShowDialogMessage({.message = "Save the changes?",
                                    .confirm = {{.onClick =
                                                     [&] {
                                                         isSaved = true;
                                                     }}},
                                    .cancel = {{}}});
        world.Run(step * 0.03);
        tap(DpadRight);
        EXPECT_THAT(Framed(), EndsWith("/Cancel")) << step * 0.03;
        tap(South);
        EXPECT_FALSE(isSaved) << step * 0.03;
        // South may have come too early to close the question, so it is put away in any case
        // before the next round asks again.
        Popups().HideDialogMessage();
        Settle();
    }
}

TEST_F(GamepadTest, TheMenuOpensAlsoWhileOtherPressesAreIgnored) {
    Popups().ShowDialogMessage({.message = "News", .confirm = {{}}, .cancel = {{}}});
    Settle();
    // First with the dialog open, where the button must neither close it nor bring the menu; then
    // without one, where the menu opens though presses are being ignored.
    for (const bool isCovered : {true, false}) {
        Engine::EventSystem::IgnorePresses(2);
        // Sent by hand with a single step each, so that it surely falls into the two seconds in
        // which presses are ignored.
        for (const bool isDown : {true, false}) {
            Engine::Input::TellButton(Engine::GamepadButton::Start, isDown);
            world.Step();
        }
        Settle();
        EXPECT_EQ(Dialog().empty(), !isCovered) << "not closed unread";
        EXPECT_EQ(UIManager::Instance()->IsSideMenuOpen(), !isCovered);
        Popups().HideDialogMessage();
        Settle();
    }
}

TEST_F(GamepadTest, TheMenuLeadsToOnesPictureAndName) {
    Press(Engine::GamepadButton::Start);
    // From the buttons, two steps to the right lead over the picture to the name, and two to the
    // left lead back. Which button he returns to is left open.
    ExpectFramed({{DpadDown, EndsWith("Buttons/Loadout")},
                  {DpadRight, EndsWith("Player/Avatar")},
                  {DpadRight, EndsWith("Player/Name")},
                  {DpadLeft, EndsWith("Player/Avatar")},
                  {DpadLeft, HasSubstr("Menu/Buttons/")}});
}

TEST_F(GamepadTest, WhoPressesAHeroTwiceDoesNotUpgradeHim) {
    Open<UI::OperatorsScreen>();
    EXPECT_THAT(Framed(), EndsWith("/Card")) << "where he comes to choose";
    // The first press chooses the hero. The second falls on the same card and must not lead to a
    // question about paying.
    Press(South);
    Press(South);
    EXPECT_EQ(Dialog(), "");
    Press(DpadRight);
    GoTo("OperatorsScreen/Equip");
    Press(South);
    // After equipping, the frame returns to the cards, so that a further press has no cost.
    EXPECT_THAT(Framed(), EndsWith("/Card")) << "not his upgrade";
}

TEST_F(GamepadTest, OneClaimLeadsToTheNextDayWithAReward) {
    // With advertisements each reward is claimed by itself, so every claim has to lead on to the
    // next day.
    Films::Begin();
    const auto bounds = ScheduleConfig::Instance().GetCurrentTimeBounds<EventData>();
    // The rest of the current event, then three whole days and a minute, 259,260 seconds beyond
    // its end. If the next event begins there, that is just inside its fourth day.
    Advance(bounds.endTimestamp - server.Now() + 3 * 86'400 + 60); // the fourth day of the next one
    Progress::Refresh(server.Player());
    Progress::Count(server.Player(), QuestCounter::Type::Kill, 100);
    Tell();
    GoTo("/EventBanner");
    Press(South);
    ASSERT_EQ(Screen(), "EventScreen");
    GoTo("Days/3");
    Press(South);
    ExpectFramed({{DpadUp, EndsWith("Days/3")}, {DpadDown, EndsWith("/Claim")}}); // the day that he looks at
    // He begins on the third day. Its claim leads to day 1, that one's to day 2 and that one's to
    // day 4; after the claim there nothing is left and the frame stays on day 4. The press at the
    // end of each round opens the day on which the next claim is awaited.
    for (const char* next : {"Days/1", "Days/2", "Days/4", "Days/4"}) {
        ASSERT_THAT(Framed(), EndsWith("/Claim"));
        Press(South);
        ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
        Press(South);
        ASSERT_TRUE(Reach("EventScreen"));
        EXPECT_TRUE(RunUntil([&] { return Framed().ends_with(next); }, 2)) << Framed() << " rather than " << next;
        Press(South);
    }
}

TEST_F(GamepadTest, AnEventsMainRewardLeadsToThePageWithTheNext) {
    // The result of find is used without a check, so the served account must have a quest with
    // this id.
    std::ranges::find(Served().quests, 3100, [](const auto& quest) { return quest.id; })->ready = true;
    // Enough for the first level of the pass, which is then the only other thing to claim in this
    // test's path.
    Served().rewardPasses.front().progress = 60;
    Tell();
    GoTo("/EventBanner");
    Press(South);
    GoTo("Tabs/Quests");
    Press(South);
    GoTo("Story/Claim");
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
    Press(South);
    // The next reward lies on another page. The frame goes only as far as its tab; the page opens
    // by a press, and then the reward itself has the frame.
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("Tabs/Pass"); }, 2)) << Framed();
    Press(South);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("Level1/Rewards/Basic/Claim"); }, 2)) << Framed();
}

TEST_F(GamepadTest, ACompetitionsRewardComesBeforePlaying) {
    // Enough points for a reward, which has to come before the button to play. Once it is taken,
    // that button has the frame.
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    UIManager::Instance()->ActivateCompetitionScreen(Data::CompetitionDataId(1));
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("/Claim"); }, 2)) << Framed();
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10));
    Press(South);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("CompetitionScreen/Play"); }, 2)) << Framed();
}

// One press more than needed doesn't take him elsewhere.
TEST_F(GamepadTest, AfterAClaimHeIsWhereHeClaimed) {
    Served().battlePass.progress = 65;
    Tell();
    GoTo("Offers/BattlePass/Content");
    Press(South);
    ASSERT_TRUE(Reach("BattlePassScreen"));
    Press(South); // what it is
    // How long the button is up after each of the two presses. The first press closes the prize,
    // and the second follows after 40, 200 or 240 milliseconds, while the pass is coming back.
    for (const double pause : {0.04, 0.2, 0.24}) {
        // Makes the same level claimable again, so that each round starts alike.
        Served().battlePass.claimedLevelIds.clear();
        Tell();
        Settle();
        GoTo("Level1/Rewards/Basic/Claim");
        Press(South);
        ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10));
        for (int i = 0; i < 2; ++i)
            for (const bool isDown : {true, false}) {
                Engine::Input::TellButton(South, isDown);
                world.Run(isDown ? 0.04 : pause);
            }
        ASSERT_TRUE(Reach("BattlePassScreen"));
        // The reward is taken, so its button is called Look now. A second press that counted would
        // have opened it or led elsewhere.
        EXPECT_THAT(Framed(), EndsWith("Level1/Rewards/Basic/Look"));
    }

    Served().battlePass.progress = 500; // all of it, after which the elite pass is offered
    Served().battlePass.claimedLevelIds.clear();
    Tell();
    Settle();
    GoTo("Level1/Rewards/Basic/Claim");
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 20));
    Press(South);
    // After the last rewards an offer comes over the pass. Refusing it leads back to the claimed
    // reward as well.
    ASSERT_TRUE(RunUntil([] { return Popup() == "OfferPopup"; }, 3));
    Settle();
    Press(East);
    EXPECT_THAT(Framed(), EndsWith("Level1/Rewards/Basic/Look"));
}

// The box that a match brought is over by then.
TEST_F(GamepadTest, WhoClaimsOnAPageComesBackToWhereHeOpenedIt) {
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    Tell();
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Rating;
    // A new level with a reward makes the rating screen open a box first, and closing that leads
    // back to a screen too. The later claim must go by its own way back and not by this one.
    match.ratingMatchRewards.levelupRewards = {{.level = 2, .rewards = {{.type = Meta::KitRewardType::HardCurrency}}}};
    // Handed over by its address, so match has to live for as long as the screen uses it; here it
    // lasts to the end of the test.
    UIManager::Instance()->ActivateRatingTablesScreen(0, -1, &match);
    // A failed ASSERT leaves only this lambda, and the test goes on without having taken the
    // reward.
    const auto takeRewards = [this] {
        ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10)) << Framed();
        Press(South);
    };
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("Match/Continue"); }, 10)) << Framed();
    Press(South);
    takeRewards();
    Open<UI::EventScreen>();
    GoTo("Tabs/Rules");
    Press(South);
    GoTo("Competition/Panel/Card");
    Press(South);
    ASSERT_TRUE(Reach("CompetitionScreen"));
    // The reward of the competition has the frame, so this claims it.
    Press(South);
    takeRewards();
    ASSERT_TRUE(Reach("CompetitionScreen"));
    Press(East);
    // After the claim, one press back leads from the competition to the card on the event's page
    // from which he opened it.
    EXPECT_THAT(Framed(), EndsWith("Competition/Panel/Card"));
}

TEST_F(GamepadTest, WhatOneGotIsPutOnAtOnce) {
    const HeroData& hero = *HeroIdExtensions::GetData(Account::Instance().GetPresetHero(0));
    const HatData& hat = *HatsDataCollection::Instance().GetItems(false).front();
    // Given to the account first: the screen below only shows the reward and doesn't grant it, and
    // what isn't owned could hardly be put on.
    Served().hats.push_back({.id = hat.HatId()});
    Tell();
    KitReward reward;
    reward.type = Meta::KitRewardType::Hat;
    reward.hatId = hat.HatId();
    UIManager::Instance()->ActivateKitOpeningScreen(UIConfig::Instance().QuestKitOpeningVisual(), {reward}, {});
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 10));
    GoTo("/Equip");
    Press(South);
    // The hat goes to the hero of the first preset, though the screen wasn't told about him. The
    // frame moves on to Continue by itself.
    EXPECT_EQ(Account::Instance().GetSelectedHeroHat(hero.HeroId()), hat.HatId());
    EXPECT_THAT(Framed(), EndsWith("KitOpeningScreen/Continue"));
}

TEST_F(GamepadTest, ARowOfRewardsIsSeenToItsEnd) {
    std::vector<KitReward> rewards;
    // Up to eight weapons, more than the screen shows side by side, as the arrows at the ends
    // confirm below.
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetPrimaryWeapons() | std::views::take(8)) {
        // emplace_back returns the new entry for its type, and back is the same one for its id.
        rewards.emplace_back().type = Meta::KitRewardType::Weapon;
        rewards.back().weaponId = weapon->WeaponId();
    }
    UIManager::Instance()->ActivateKitOpeningScreen(UIConfig::Instance().QuestKitOpeningVisual(), rewards, {});
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("KitOpeningScreen/Continue"); }, 30));
    const auto goesOn = [](const char* arrow) {
        const Engine::Transform& row = *UIManager::Instance()->CurrentScreen()->GetTransform().Find("Rewards");
        return row.Find(arrow)->GetComponent<UI::CustomCanvasGroup>()->Enabled();
    };
    // At the beginning there is more to come on one side only. Two steps to the right reach the
    // other end, where it is the reverse.
    EXPECT_TRUE(goesOn("After") && !goesOn("Before"));
    Press(DpadRight);
    Press(DpadRight);
    Settle();
    EXPECT_TRUE(goesOn("Before") && !goesOn("After"));
    // The arrows have turned the row and left the frame where it was, so the next press still goes
    // on.
    EXPECT_THAT(Framed(), EndsWith("KitOpeningScreen/Continue"));
}

TEST_F(GamepadTest, WhoGoesDoesNotMoveTheNextOneIntoTheFrame) {
    std::vector<ServedPlayer*> friends;
    for (const char* name : {"Gull Ada", "Gull Bea", "Gull Cid"}) {
        // The addresses are kept while more players are added, so AddPlayer must not move the
        // earlier ones.
        friends.push_back(&server.AddPlayer(name));
        friends.back()->isInhabitant = true;
        // Friendship is noted on both sides.
        friends.back()->friends.push_back(player->account.playerId);
        player->friends.push_back(friends.back()->account.playerId);
    }
    // All texts of the row in which the framed button lies, joined; they begin with the friend's
    // name. The path wouldn't do, since the rows may all be called the same.
    const auto framed = [] {
        std::string row;
        for (const auto* text :
             Selected()->GetTransform().GetParent()->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            row += text->GetText();
        return row;
    };
    Open<UI::FriendsScreen>();
    for (const bool isSearch : {false, true}) { // among his friends, then among those whom he has found
        if (isSearch) {
            // The first round has let her go, so she has to be back before the search.
            friends.front()->isInhabitant = true;
            Press(RightShoulder);
            Click("Search");
            Engine::Input::TellText("Gull");
            world.Step();
            Press(Engine::Key::Return);
            Press(DpadDown);
        }
        ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
        for (int i = 0; i < 4 && !framed().starts_with("Gull Bea"); ++i)
            Press(DpadDown);
        ASSERT_THAT(framed(), testing::StartsWith("Gull Bea"));
        // Ada stands before Bea, so the rows move up when she goes. The frame has to follow Bea:
        // if it kept its place, a press would reach the wrong friend.
        friends.front()->isInhabitant = false;
        // Time for the list to notice it by itself.
        world.Run(12);
        EXPECT_THAT(framed(), testing::StartsWith("Gull Bea")) << isSearch;
    }
}

TEST_F(GamepadTest, WhatANoticeOffersIsReachedOnTheListThatItCovers) {
    Open<UI::FriendsScreen>();
    ServedPlayer& finn = server.AddPlayer("Finn");
    player->friends.push_back(finn.account.playerId);
    Meta::FriendInviteAcceptedEvent event;
    event.inviteeAccountInfo = finn.Info();
    server.Push(*player, event);
    world.Run(3);
    GoTo("SquadLine/Player");
    const auto isOffer = EndsWith("FriendAccepted/Accept"), isPlace = EndsWith("SquadLine/Place");
    // The notice lies over the end of the list. On the way down it comes between the last place
    // and the matches, and the way up from there returns to it.
    ExpectFramed({{DpadDown, isPlace}, {DpadDown, isOffer}, {DpadDown, EndsWith("PrivateMatch")}, {DpadUp, isOffer}});
}

TEST_F(GamepadTest, TheWayUpFromTheMatchesLeadsToInvitingANewFriend) {
    Meta::FriendInviteAcceptedEvent event;
    event.inviteeAccountInfo = server.AddPlayer("Finn").Info();
    server.Push(*player, event);
    world.Run(3);
    GoTo("Training");
    const auto isOffer = EndsWith("FriendAccepted/Accept");
    // He leaves the notice from Refuse, yet the next way up leads to Accept again and not to the
    // button he left.
    ExpectFramed({{DpadUp, isOffer},
                  {DpadRight, EndsWith("FriendAccepted/Refuse")},
                  {DpadDown, Not(HasSubstr("FriendAccepted"))},
                  {DpadUp, isOffer},
                  {DpadDown, Not(HasSubstr("FriendAccepted"))}});
    // The framed button vanishes beneath him. The frame needs a new place, but must not jump into
    // the notice, where his next press would answer it.
    Selected()->SetActive(false);
    world.Run(2);
    EXPECT_THAT(Framed(), Not(HasSubstr("FriendAccepted"))) << "he wouldn't see what he presses";
}

TEST_F(GamepadTest, ANewcomerLooksForMates) {
    GoTo("PlayButton/Squad");
    Press(South);
    ASSERT_EQ(Screen(), "FriendsScreen");
    // Three presses are enough to come to the last page, and those beyond it change nothing.
    for (int i = 0; i < 3; ++i)
        Press(RightShoulder); // no further than to the last
    EXPECT_THAT(Texts("FriendsScreen"), testing::Contains("Nobody has asked to be your friend."));
    GoTo("Tabs/Requests");
    Press(DpadRight);
    EXPECT_THAT(Framed(), HasSubstr("/Squad/List/")) << "the squad's first place, not what stands below";
    // One page back, to where the squad can also be filled by asking for a name.
    Press(LeftShoulder);
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    GoTo("SquadLine/Place");
    Press(South);
    EXPECT_NE(Dialog(), "") << "asks for a name";
}

TEST_F(GamepadTest, WhoLooksAtALeadersEquipmentGoesBackByTheNextPress) {
    Meta::MatchDoneEvent match;
    // The table needs only what is used here: the leader is found among the players by his id.
    match.ratingMatchResults.players = {{.playerId = "1", .name = "Wren"}};
    match.ratingMatchResults.leaders = {{.playerId = "1"}};
    UIManager::Instance()->ActivateGameResultScreen(match);
    ASSERT_TRUE(Reach("GameResultScreen"));
    EXPECT_EQ(Popup(), "LanternNightWelcome");
    Press(East);
    // Back has the frame, so the usual button goes back as well as the one that always does. After
    // either one the result is shown again, from which the second round starts.
    for (const auto back : {South, East}) {
        GoTo("/Leaders");
        Press(South);
        GoTo("/Equipment");
        Press(South);
        EXPECT_EQ(Screen(), "GameResultScreen");
        EXPECT_THAT(Framed(), EndsWith("Equipment/Back"));
        Press(back);
        EXPECT_THAT(Texts("GameResultScreen"), testing::Contains("CONTINUE"));
    }
}

TEST_F(GamepadTest, WhoNeedsHelpFirstFindsTheWayToAskForIt) {
    Open<UI::FeedbackScreen>();
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    // The first framed thing already leads to the question about support, without any step before
    // it.
    Press(South);
    ASSERT_TRUE(RunUntil([] { return !Dialog().empty(); }, 2)) << Framed();
    EXPECT_THAT(Dialog(), HasSubstr("support"));
}

TEST_F(GamepadTest, WhoHasNoClanBeginsWithThoseThatThereAre) {
    UIManager::Instance()->ActivateEmptyClanScreen();
    ASSERT_TRUE(Reach("EmptyClanScreen"));
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    // The clans to join come first and not the button to found one.
    EXPECT_THAT(Framed(), HasSubstr("EmptyClanScreen/Clans/"));
}

TEST_F(GamepadTest, AClanBeginsWithItsName) {
    UIManager::Instance()->ActivateClanSettingsScreen();
    ASSERT_TRUE(Reach("ClanSettingsScreen"));
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    EXPECT_THAT(Framed(), EndsWith("Sets/Name"));
    GoTo("Sets/MinRating");
    Press(South);
    // From the accepting button to the one that raises the division.
    Press(DpadUp);
    // More presses than there are steps to go. At the highest division the raising button may have
    // nothing left to do, but the frame must stay off the one that accepts.
    for (int i = 0; i < 12; ++i) {
        Press(South);
        EXPECT_NE(Dialog(), "") << "accepted by a press too many for the highest division";
    }
}

TEST_F(GamepadTest, TheFrameGoesFromTabToTabWithThePages) {
    Open<UI::QuestsScreen>();
    // The arrows only move the frame over the tabs, while General stays the open page. So from the
    // tab Weekly the right shoulder leads to Daily, the page after the open one, and then to
    // Weekly.
    ExpectFramed({{DpadRight, EndsWith("Tabs/General")},
                  {DpadRight, EndsWith("Tabs/Daily")},
                  {DpadRight, EndsWith("Tabs/Weekly")},
                  {RightShoulder, EndsWith("Tabs/Daily")},
                  {RightShoulder, EndsWith("Tabs/Weekly")}});
    for (Meta::Account::Quest& quest : Served().quests)
        quest.ready = true;
    Tell();
    // From Weekly back to Daily. This time the page has something to claim, which gets the frame
    // in place of the tab.
    Press(LeftShoulder);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("/Claim"); }, 2)) << Framed() << ": it waits there";
}

TEST_F(GamepadTest, WhoPutsTheMouseAwayWhileHeWritesReadsHowItGoesOn) {
    Click("Player/Name");
    ASSERT_TRUE(AwaitPopup("DialogMessage"));
    // The dialog was opened by a click. From the first press on the pad the screen has to show the
    // pad's keyboard and how to finish.
    Press(DpadRight);
    EXPECT_THAT(Texts("Keyboard"), testing::Contains(HasSubstr("Done")));
}

TEST_F(GamepadTest, ANameIsPaidOnlyIfItIsAnother) {
    // Opens the question and begins to write. The field has the frame at first, but only a press
    // starts the typing, so the arrows don't yet change letters.
    const auto ask = [&] {
        UIManager::Instance()->PopupMessages().ShowChangeNameDialogMessage();
        Settle();
        EXPECT_THAT(Framed(), EndsWith("Entry/Field"));
        EXPECT_FALSE(Engine::Input::IsTyping());
        Press(South);
        EXPECT_TRUE(Engine::Input::IsTyping());
    };
    // Two quick presses: the first ends the writing, the second comes too soon to accept. A
    // separate press after that accepts the name and closes the dialog.
    const auto accept = [&] {
        for (const bool isDown : {true, false, true, false}) {
            Engine::Input::TellButton(South, isDown);
            world.Step();
        }
        Settle();
        EXPECT_FALSE(Engine::Input::IsTyping());
        EXPECT_NE(Dialog(), "") << "to have written it accepts nothing, also if that is said twice";
        Press(South);
        EXPECT_EQ(Dialog(), "");
    };
    const std::string name = Served().name;
    ask();
    accept();
    // He accepted the name that he already had, so it doesn't count as a change.
    EXPECT_EQ(Served().nameChanges, 0);

    ask();
    // Changes the text while he writes. The first press back ends only the writing, the second
    // closes the dialog, and the name stays as it was.
    Press(DpadRight);
    Press(East);
    EXPECT_FALSE(Engine::Input::IsTyping());
    EXPECT_NE(Dialog(), "") << "one step back";
    Press(East);
    EXPECT_EQ(Dialog(), "");
    EXPECT_EQ(Served().name, name);

    ask();
    Press(DpadRight);
    accept();
    // One step to the right adds the first letter, and this time it is accepted.
    EXPECT_EQ(Served().name, name + "a");
}

TEST_F(GamepadTest, EmotionsOpenByATap) {
    ASSERT_TRUE(BeginTraining());
    const auto& emotions = *UI::GameScreen::Instance()->Emotions();
    const Character& own = *BattleManager::Instance()->LocalCharacter();
    // Each of these closes the wheel and does nothing else. Outside of it, East would make the
    // hero crouch and Start would ask whether to leave.
    for (const Engine::GamepadButton closing : {DpadUp, East, Engine::GamepadButton::Start}) {
        Press(DpadUp);
        EXPECT_TRUE(emotions.IsPicking());
        Press(closing);
        EXPECT_EQ(Dialog(), "") << "he doesn't want to leave the match";
        EXPECT_FALSE(emotions.IsPicking());
        EXPECT_FALSE(own.movement->sync.isCrouching);
    }
    const float direction = own.input->Direction();
    Press(DpadUp);
    // While the wheel is open the right stick chooses a picture, so the hero must not turn along
    // with it.
    Push(GamepadAxis::RightX, 1, 0.2);
    Settle();
    EXPECT_FALSE(emotions.IsPicking()) << "letting go of the stick picks";
    EXPECT_EQ(own.input->Direction(), direction);
    // Whoever picks by letting go of the button still holds the stick.
    Engine::Input::TellButton(DpadUp, true);
    // Both are held when the button is let go. The wheel closes then, but the stick is still out
    // and mustn't turn him.
    Engine::Input::TellAxis(GamepadAxis::RightX, 1);
    world.Run(0.5);
    Engine::Input::TellButton(DpadUp, false);
    world.Run(0.3);
    EXPECT_FALSE(emotions.IsPicking());
    EXPECT_EQ(own.input->Direction(), direction);
    // A push of 0 leaves the stick at rest for a moment. Only after that does it belong to the
    // hero again, and the same push turns him.
    Push(GamepadAxis::RightX, 0, 0.1);
    Push(GamepadAxis::RightX, 1, 0.2);
    EXPECT_NE(own.input->Direction(), direction);
}

// However many pictures a second are drawn.
TEST_F(GamepadTest, WhatIsPressedInADialogIsNotTheHeros) {
    LocalSwitch::Find("_enableDraggableButtons")->Set(true);
    ASSERT_TRUE(BeginTraining());
    const Character& own = *BattleManager::Instance()->LocalCharacter();
    const AbstractAbility& grenade = *own.firstAbility->Ability();
    const int count = grenade.syncData.currentCount;
    Press(Engine::GamepadButton::Start);
    ASSERT_NE(Dialog(), "");
    // Pressed while the dialog is open and let go after it has closed. The release alone must not
    // throw the grenade, which the count would show.
    Engine::Input::TellButton(LeftShoulder, true);
    world.Run(0.1);
    Press(East);
    ASSERT_EQ(Dialog(), "");
    Engine::Input::TellButton(LeftShoulder, false);
    world.Run(0.5);
    EXPECT_EQ(grenade.syncData.currentCount, count);

    // From here on the other way of input is used, which has to hold back the sticks behind a
    // dialog too.
    ClientManager::Instance()->SetInputHandler(UIManager::Instance()); // as on a phone
    Press(Engine::GamepadButton::Start);
    ASSERT_NE(Dialog(), "");
    const float direction = own.input->Direction();
    const Engine::Vector3 place = own.WorldPosition();
    Push(GamepadAxis::RightX, 1, 0.2);
    Push(GamepadAxis::LeftY, 1, 0.3);
    EXPECT_EQ(own.input->Direction(), direction);
    // The direction has to be exactly the same. The place may differ a little, as he can still
    // settle on the ground without being moved by the stick.
    EXPECT_LT(Engine::Vector3::Distance(own.WorldPosition(), place), 0.1f);
}

TEST_F(GamepadTest, TheOpenSettingsAreFramed) {
    Open<UI::OptionsScreen>();
    // The index of the framed category, or -1 if the frame is among the settings, elsewhere or
    // nowhere.
    const auto framed = [] {
        const auto* entry =
            Selected() ? Selected()->GetComponentInParent<UI::OptionsCategoryScrollItemView>() : nullptr;
        return entry ? entry->DataIndex : -1;
    };
    constexpr int last = 9; // lies below the edge of the list
    // Each press opens the next category and frames it. The press in the last round finds no
    // further one, so the frame is still on the last after the loop.
    for (int i = 0; i <= last; ++i) {
        EXPECT_EQ(framed(), i);
        // Only looks to the right without going there: every category, wherever it lies in the
        // list, has to lead to its own settings.
        const Selectable* beside = Selected()->GetComponent<Selectable>()->FindNeighbour(MoveDirection::Right);
        EXPECT_THAT(beside ? PathOf(beside->GetSceneObject()) : "", HasSubstr("/Rows/")) << i;
        Press(RightShoulder);
    }
    EXPECT_EQ(framed(), last);
    Press(South);
    EXPECT_THAT(Framed(), HasSubstr("/Rows/"));
    Press(East);
    EXPECT_EQ(framed(), last);
    // The second way into the rows, by the arrow instead of the press. The way back must lead to
    // the same category.
    Press(DpadRight);
    EXPECT_THAT(Framed(), HasSubstr("/Rows/")) << "though they all lie higher up";
    Press(East);
    EXPECT_EQ(framed(), last) << "however he came to the rows";
}

TEST_F(GamepadTest, TheFramedSettingsAreShown) {
    Open<UI::OptionsScreen>();
    const auto rows = Texts("OptionsScreen/Rows");
    // The rows change with the frame alone, without a press.
    Press(DpadDown);
    const auto next = Texts("OptionsScreen/Rows");
    EXPECT_NE(next, rows);
    Press(DpadRight);
    // A step down among the rows puts him at another height than his category. Going left from
    // there must not frame, and so open, the category that happens to lie beside.
    Press(DpadDown);
    Press(DpadLeft);
    EXPECT_EQ(Texts("OptionsScreen/Rows"), next) << "who comes back from a row stays on its page";
    Press(DpadRight);
    // The mouse takes the frame away for a moment and may come to rest over another category.
    Engine::Input::TellMouse({700, 200});
    world.Run(0.1);
    Press(DpadLeft);
    EXPECT_EQ(Texts("OptionsScreen/Rows"), next) << "also if he has touched the mouse meanwhile";
}

TEST_F(GamepadTest, TheChosenCountryIsFramedAlsoAtTheEndsOfTheList) {
    // The two ends of the list, where the chosen entry can't be scrolled to the middle.
    for (const char* country : {"AL", "ZW"}) {
        Served().countryCode = country;
        Tell();
        Open<UI::ProfileScreen>();
        GoTo("Player/Country");
        Press(South);
        EXPECT_TRUE(RunUntil([&] { return Framed().ends_with(std::string("/") + country); }, 2)) << Framed();
        Press(RightShoulder); // the pages below stay as they are
        EXPECT_THAT(Framed(), EndsWith(std::string("/") + country));
        // The keys of a keyboard work in the list as well. G leads to the first country with that
        // letter, and E soon after it is added to it: the two are sought as "Ge", not as a new
        // "E".
        Press(Engine::Key::End);
        EXPECT_THAT(Framed(), EndsWith("/ZW"));
        Press(Engine::Key::G);
        EXPECT_THAT(Framed(), EndsWith("/GA"));
        Press(Engine::Key::E);
        EXPECT_THAT(Framed(), EndsWith("/GE")) << "by the first letters of its name";
        Press(East);
    }
}

TEST_F(GamepadTest, TheFrameStaysInTheListOfCountriesUntilThatIsClosed) {
    UIManager::Instance()->ActivateEmptyClanScreen();
    ASSERT_TRUE(Reach("EmptyClanScreen"));
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    GoTo("Navigation/Home");
    GoTo("Choice/Country");
    Press(South);
    // The entry 00 stands for no country and is the first of the list, so the step up below has
    // nowhere to go.
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("/00"); }, 2)) << Framed() << " isn't what was chosen";
    Press(DpadUp);
    EXPECT_THAT(Framed(), EndsWith("/00"));
    // Held down, the direction repeats by itself. It gets eleven seconds for the whole list and
    // must stop at its last entry.
    Engine::Input::TellButton(DpadDown, true);
    world.Run(11);
    Engine::Input::TellButton(DpadDown, false);
    EXPECT_THAT(Framed(), EndsWith("/ZW")) << "the way to the end is long";
    Press(East);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("Choice/Country"); }, 2)) << Framed();

    Open<UI::RatingTablesScreen>();
    // The second press opens the question for his country with 00 framed. The third one passes on
    // to the next page and doesn't ask again.
    for (const char* page : {"Tabs/World", "/00", "Tabs/Players"}) { // a player without a country is asked for it once
        Press(RightShoulder);
        EXPECT_TRUE(RunUntil([&] { return Framed().ends_with(page); }, 2)) << Framed() << " rather than " << page;
    }
}

TEST_F(GamepadTest, TheFrameStaysInTheListOfCompetitionsUntilThatIsClosed) {
    Open<UI::RatingTablesScreen>();
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    GoTo("Tabs/Fame");
    Press(South);
    GoTo("Fame/Change");
    Press(South);
    // More steps up than may be needed, so as to try the way out at the upper end: the button that
    // opened the list lies outside it.
    for (int i = 0; i < 4; ++i)
        Press(DpadUp);
    EXPECT_THAT(Framed(), HasSubstr("/Competitions/"));
    Press(East);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("Fame/Change"); }, 2)) << Framed();
    Press(South);
    // Staying in the list holds only for the page. The menu gets the frame although the list is
    // open.
    Press(Engine::GamepadButton::Start);
    EXPECT_THAT(Framed(), HasSubstr("/Menu/")) << "which lies above all pages";
}

TEST_F(GamepadTest, WhoLooksAtAButtonComesBackToWhatHeChose) {
    Open<UI::AbilitiesScreen>();
    // Not the first ability, since a way back that began anew would lead to that one and go
    // unnoticed.
    Press(DpadRight);
    const std::string chosen = Framed();
    Press(DpadDown);
    EXPECT_NE(Framed(), chosen);
    Press(DpadUp);
    EXPECT_EQ(Framed(), chosen);
}

TEST_F(GamepadTest, WhoHasLookedAtMuchComesBackToWhereHeBegan) {
    GoTo("/Loadout");
    Press(South);
    // Gives the frame to everything that the arrows reach, without pressing it. The ways are
    // worked out once before, as the selection changes in the loop.
    const auto lookAround = [] {
        const auto ways = WaysFrom(*Selected()->GetComponent<Selectable>());
        for (Selectable* thing : std::views::keys(ways))
            thing->Select();
        return ways.size();
    };
    std::size_t seen = lookAround();
    GoTo("/Operator");
    Press(South);
    seen += lookAround();
    // Makes sure that he really has had much in the frame on both screens. The way back has to
    // keep the place from which he came, whatever was framed since.
    EXPECT_GT(seen, 32u);
    for (int i = 0; i < 4 && Screen() != "StartScreen"; ++i)
        Press(East);
    EXPECT_THAT(Framed(), EndsWith("/Loadout"));
}

TEST_F(GamepadTest, EachWayIntoARowOfCardsLeadsToTheChosenOne) {
    Open<UI::OperatorsScreen>();
    GoTo("/Card");
    // Chooses another card than the first, so that coming back to the chosen one can be told from
    // beginning anew.
    Press(DpadRight);
    const SceneObject* chosen = Selected();
    Press(DpadDown);
    EXPECT_THAT(Framed(), EndsWith("/Equip")) << "what one comes for";
    // A different way back than the one he came: to the side first and then up. It has to end at
    // the same object.
    for (const Engine::GamepadButton button : {DpadLeft, DpadUp})
        Press(button);
    EXPECT_EQ(Selected(), chosen) << Framed();
}

TEST_F(GamepadTest, ALetterLeadsToItsReward) {
    Meta::InboxMessage letter;
    letter.id = "lanterns";
    letter.type = Meta::InboxMessage::Type::EventEnd;
    letter.sortKey = "lanterns:1797000000";
    letter.bindings = {"inbox_daily_header"};
    letter.rewards.emplace_back().type = Meta::KitRewardType::SoftCurrency;
    letter.rewards.back().amount = 250;
    server.SendMail(*player, Meta::InboxType::Event, letter);
    Open<UI::InboxMessagesScreen>();
    // To the page of the event letters, where this one was sent.
    Press(RightShoulder);
    Press(South);
    EXPECT_THAT(Framed(), EndsWith("Body/Claim"));
    Press(East); // back to the list
    // Of the three presses back, the first left the button for the list, this one closes the
    // letter and the last leaves the screen.
    Press(East);
    EXPECT_EQ(Screen(), "InboxMessagesScreen") << "the letter closes first";
    Press(East);
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(GamepadTest, WhatStandsAtTheSideIsReached) {
    Open<UI::ZombieModeScreen>();
    // News of this mode may come first; each press closes one of them.
    while (!Popup().empty())
        Press(East);
    GoTo("Passes/Play");
    // A step to the left from the main button must reach the column at the side.
    Press(DpadLeft);
    EXPECT_THAT(Framed(), HasSubstr("ZombieModeScreen/Side/"));
    Open<UI::WeaponsScreen>();
    Press(Engine::GamepadButton::Start);
    EXPECT_EQ(Screen(), "WeaponsScreen") << "which has no menu";
    Open<UI::OptionsScreen>();
    GoTo("Navigation/Home");
    Press(Engine::GamepadButton::Start);
    // The menu closes and gives the frame back to what it had covered.
    Press(East);
    EXPECT_THAT(Framed(), EndsWith("Navigation/Home")) << "the menu covered it";
}

TEST_F(GamepadTest, TheElitePassLeadsToWhatItBrings) {
    Served().battlePass.progress = 130; // he begins at the fourth level, where something free waits
    Served().battlePass.claimedLevelIds = {1, 2, 3};
    Tell();
    Open<UI::BattlePassScreen>();
    // The popup may or may not come, so it is closed only if it is there.
    if (Popup() == "PassPopup")
        Press(East);
    GoTo("BattlePassScreen/ElitePass");
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("Normal/Buy"); }, 2)) << Framed();
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().ends_with("Buttons/Confirm"); }, 2)) << Framed();
    Press(South);
    EXPECT_TRUE(RunUntil([] { return Framed().ends_with("/Claim"); }, 3)) << Framed();
    // The free rewards of the first three levels are taken and one waits at the fourth. Still he
    // is led to level 1, where the first thing that he has just paid for lies.
    EXPECT_THAT(Framed(), HasSubstr("/Level1/"));
}

TEST_F(GamepadTest, TheEndOfAPageDoesNotLeadIntoTheListBeside) {
    Open<UI::OptionsScreen>();
    for (int i = 0; i < 3; ++i)
        Press(RightShoulder);
    Press(DpadRight);
    // More steps than the page has rows to frame, or enough to reach its end; beyond it the frame
    // stays among the rows.
    for (int i = 0; i < 8; ++i)
        Press(DpadDown);
    EXPECT_THAT(Framed(), HasSubstr("/Rows/"));

    for (Meta::Account::Quest& quest : Served().quests)
        quest.ready = true; // with a button low on its card
    Tell();
    Open<UI::QuestsScreen>();
    Press(RightShoulder);
    Press(RightShoulder);
    GoTo("Terms/ClubPass");
    // Nothing lies below it on its side. A claim low on a card beside would be the nearest, but
    // that isn't where he pushed.
    Press(DpadDown);
    EXPECT_THAT(Framed(), EndsWith("Terms/ClubPass"));
}

TEST_F(GamepadTest, BattleButtonsAreTakenMovedAndLetGo) {
    const auto& screen = Open<UI::OptionsScreen>();
    for (int i = 0; i < 3; ++i)
        Press(RightShoulder);
    Press(DpadRight);
    for (int i = 0; i < 3; ++i)
        Press(DpadDown);
    // The row from which the layout is opened, to which the frame has to return after saving.
    const SceneObject* row = Selected();
    Press(South);
    // Looks a button up by its name at each call, so that it shows the present place. The
    // exception ends the test if there is none.
    const auto placeOf = [&](std::string_view name) {
        for (const auto* button : screen.GetSceneObject().GetComponentsInChildren<UI::DraggableLayoutElement>())
            if (button->GetSceneObject().name == name)
                return button->Rect().AnchoredPosition();
        throw std::runtime_error("There is no " + std::string(name));
    };
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    Press(RightShoulder);
    GoTo("Layout/FirstAbility"); // of two
    GoTo("Layout/Fire");
    const Engine::Vector2 start = placeOf("Fire");
    // A held stick moves only a button that was taken by a press before.
    Push(GamepadAxis::LeftY, 0.5f, 0.2);
    EXPECT_EQ(placeOf("Fire"), start) << "it wasn't taken";

    Press(South);
    // Onto the button beside. The notice says so while it is held, and the press below leaves it
    // there at first, at least 50 to the left.
    Push(GamepadAxis::LeftX, -1, 0.15);
    EXPECT_THAT(Texts("Buttons"), testing::Contains(HasSubstr("touch each other")));
    Press(South);
    EXPECT_LT(placeOf("Fire").x, start.x - 50);
    // One press back returns it to where it was when he took it.
    Press(East);
    EXPECT_EQ(placeOf("Fire"), start) << "it can't stand on another";

    Press(South);
    // Ten seconds upwards are far more than the way is long, so this finds the limit. The short
    // push down afterwards takes it clear of the edge.
    Push(GamepadAxis::LeftY, 1, 10);
    EXPECT_LT(placeOf("Fire").y, 600) << "it stays below the tabs";
    Push(GamepadAxis::LeftY, -1, 0.3);
    EXPECT_THAT(Texts("Buttons"), testing::Contains(HasSubstr("put it down")));
    Press(South);
    // The notice on how to put it down goes away only when the button is no longer held.
    EXPECT_THAT(Texts("Buttons"), testing::Not(testing::Contains(HasSubstr("put it down"))));
    const Engine::Vector2 end = placeOf("Fire");
    GoTo("Tools/Save");
    Press(South);
    // Compared exactly: what is saved is the very place shown, without rounding.
    EXPECT_EQ(LocalSettings::Instance().UiLayoutDataV2().fireButton.position, end);
    EXPECT_GT(end.y, start.y + 50);
    EXPECT_EQ(Selected(), row) << "back where he was";
}

TEST_F(GamepadTest, AButtonIsGivenWhereOneStands) {
    Open<UI::OptionsScreen>();
    for (int i = 0; i < 3; ++i)
        Press(RightShoulder);
    for (const auto button : {South, DpadDown, South})
        Press(button);
    ASSERT_TRUE(RunUntil([] { return Selected(); }, 2));
    EXPECT_THAT(PathOf(*Selected()), EndsWith("KeyRow/Button")) << "he has no keys in his hands";
    const SceneObject* place = Selected();
    // Lets the time pass in which the presses that opened the list might still count.
    world.Run(0.5);
    // Two quick presses on the row. The first begins to wait for a button, and the second must not
    // be taken as that button.
    for (const bool isDown : {true, false, true, false}) {
        Engine::Input::TellButton(South, isDown);
        world.Run(0.08);
    }
    EXPECT_THAT(Texts("Keys"), testing::Contains("Press a button")) << "he has pressed the row twice";
    // After a second it waits in earnest, and the next press is the one that is given.
    world.Run(1);
    Press(South);
    EXPECT_THAT(Texts("Keys"), testing::Not(testing::Contains("Press a button")));
    world.Run(1);
    EXPECT_EQ(Selected(), place);
    EXPECT_EQ(Dialog(), "") << "A was for the row";
}

TEST_F(GamepadTest, TurningTakesItsTime) {
    ASSERT_TRUE(BeginTraining());
    const Character& own = *BattleManager::Instance()->LocalCharacter();
    // Holds the stick for half a second, cut into the given number of pictures, and measures how
    // far he has turned. DeltaAngle takes the short way round: from 350 to 20 it is 30 degrees and
    // not 330.
    const auto turn = [&](int pictures) {
        const float before = own.input->Direction();
        Engine::Input::TellAxis(GamepadAxis::RightX, 1);
        for (int i = 0; i < pictures; ++i)
            world.Step(0.5 / pictures);
        Engine::Input::TellAxis(GamepadAxis::RightX, 0);
        world.Step();
        return std::abs(Engine::Mathf::DeltaAngle(before, own.input->Direction()));
    };
    // 30 pictures in half a second are 60 a second; 15 and 72 are 30 and 144. The turn has to be
    // the same within 5 degrees, so it depends on the time and not on the pictures.
    const float usual = turn(30);
    EXPECT_GT(usual, 30);
    EXPECT_NEAR(turn(15), usual, 5);
    EXPECT_NEAR(turn(72), usual, 5);
}

TEST_F(GamepadTest, WhoLooksAtHeroesForAMissionComesBackToIt) {
    // The clan belongs to another player, and he is only a member.
    server.JoinClan(*player, server.AddClan(server.AddPlayer("Wren"), "Divers", "DIV"));
    Meta::UseCheatRequest quests; // other pages have something to take
    quests.type = Meta::CheatType::GiveAchievableQuests;
    server.Answer(*player, quests);
    Tell();
    Open<UI::ClanScreen>();
    GoTo("Clan/OpenMissions");
    Press(South);
    const std::string mission = Framed();
    EXPECT_THAT(mission, HasSubstr("ClanMissions/List"));
    // Up twice and down twice. What lies above belongs to more than one page, yet the way down
    // must return to the same mission.
    for (const auto way : {DpadUp, DpadUp, DpadDown, DpadDown}) // also who has looked at what stands above both pages
        Press(way);
    EXPECT_EQ(Framed(), mission);
    Press(South);
    ASSERT_TRUE(RunUntil([] { return Framed().find("ClanHeroes") != std::string::npos; })) << Framed();
    // The first of its row. One press back then leads to the mission for which he looked.
    EXPECT_EQ(Selected()->GetTransform().GetSiblingIndex(), 0) << "the best";
    Press(East);
    EXPECT_EQ(Framed(), mission);
}

TEST_F(GamepadTest, NewsBeginWithWhereTheyLead) {
    for (const char* news : {"LanternNightWelcome", "CompetitionPopup", "ZombieWelcomePopup"}) {
        // The news come one after another, each awaited on its own. The button that leads to what
        // they tell has the frame, so one press goes there.
        ASSERT_TRUE(AwaitPopup(news)) << news;
        EXPECT_TRUE(RunUntil([] { return Selected(); }, 2)) << news;
        EXPECT_THAT(Framed(), EndsWith("Body/Next")) << news;
    }
}

TEST_F(GamepadTest, WhoIsAskedWhetherToLeaveCanStillAnswerOnceTheZombiesCome) {
    UIManager::Instance()->ActivateZombieModeScreen(false);
    ASSERT_TRUE(Reach("ZombieModeScreen"));
    Press(East); // how it is played
    GoTo("Passes/Play");
    Press(South);
    ASSERT_TRUE(Reach("GameInfoScreen"));
    // Asked while the match is still being prepared. The change to GameScreen below happens under
    // the open question, which has to stay and still take its answer.
    Press(Engine::GamepadButton::Start);
    ASSERT_THAT(Dialog(), HasSubstr("Leave the match?"));
    ASSERT_TRUE(Reach("GameScreen"));
    EXPECT_THAT(Dialog(), HasSubstr("Leave the match?"));
    Press(East);
    EXPECT_EQ(Dialog(), "");
}

TEST_F(GamepadTest, BeforeAMatchOnlyTheChosenHeroIsFramed) {
    const Data::LevelId level(1);
    UIManager::Instance()->ActivateGameInfoScreen(
        MatchInfo::GenerateFakeMatchInfo(level, {std::make_shared<BattleManager::Player>()}), true, false);
    ASSERT_TRUE(Reach("GameInfoScreen"));
    // Too late to go back: this brings a notice and doesn't leave the screen.
    Press(East);
    ASSERT_THAT(Dialog(), HasSubstr("about to begin"));
    // Whatever the arrows frame in the notice, the press closes it. Then no frame may be left
    // over, since on this screen an arrow changes the hero directly.
    for (const auto button : {DpadLeft, DpadLeft, South})
        Press(button);
    EXPECT_EQ(Dialog(), "");
    EXPECT_EQ(Framed(), "") << "the arrows choose at once";
}
