/*
 * Plays the tutorial level through keys, touches and walking, and checks what the player is told
 * and shown on the way. PlayedByHand drives the character, ReachState waits for the tutorial's
 * next state and Reads waits for a text on the screen. One test goes through all states in their
 * order, another jumps between places and sets the tutorial's flags itself. The rest look at
 * single matters such as key pictures, the compass arrow and the layout.
 */
#include "session/Tutorial.h"
#include "abilities/AbstractAbility.h"
#include "analytics/BattleAnalytics.h"
#include "battle/PlayedByHand.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AbilityLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/battle/TutorialUI.h"
#include "ui/battle/buttons/AbilityButton.h"
#include "ui/battle/buttons/ActionButtonKinds.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/battle/displays/ObjectivePointers.h"
#include "weapons/AbstractWeapon.h"

#include <gmock/gmock.h>

using namespace Game;
using Engine::Key;
using UI::GameScreenComponents::TutorialCompassPointer;

namespace {

struct TutorialTest : testing::Test {
    TutorialState State() const { return TutorialLogic::Current()->State(); }
    // False if the state did not come in time. Only the state at each check counts, so one that
    // had already passed is not found.
    bool ReachState(TutorialState state, double seconds = 10) {
        return player.RunUntil([&] { return State() == state; }, seconds);
    }
    // Waits up to five seconds for a label that contains the text. It must be active and nearly
    // opaque, so one that is still faint from fading doesn't count.
    bool Reads(const std::string& text) {
        return player.RunUntil(
            [&] {
                for (const Engine::UIText* label :
                     player.screen->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
                    if (label->IsActiveAndEnabled() && label->GetColor().a > 0.9f &&
                        label->GetText().find(text) != std::string::npos)
                        return true;
                return false;
            },
            5);
    }

    // The button of the ability that the grenades are for.
    bool HasAbilityButton() const {
        // The ability may sit on either of two buttons, so one of them is enough.
        const auto& buttons = *player.screen->ActionButtons();
        return buttons.SingleAbilityButton().Enabled() || buttons.FirstAbilityButton().Enabled();
    }

    bool HasHand() const {
        // A picture that isn't there counts as hidden, and so does one whose parent is hidden.
        const auto* tutorial = player.screen->GetTransform().Find("Hud/Tutorial/RightHand");
        return tutorial && tutorial->IsActiveInHierarchy();
    }

    PlayedByHand player{"Tutorial"};
};

} // namespace

TEST_F(TutorialTest, GuardsFrightenABeginnerButDontThrowHimBackToTheStart) {
    player.Run(1);
    // With his weapon off he can't shoot the guards, so they stay alive to frighten him.
    player.Own().weapon->SetEnabled(false);
    for (const auto& [x, z] : {std::pair(-75.0f, 3.0f), {-73.0f, 6.5f}, {-66.0f, 6.0f}, {-57.0f, 0.0f}})
        ASSERT_TRUE(player.GoTo(x, z));
    ASSERT_TRUE(ReachState(TutorialState::RunAndKill));
    ASSERT_TRUE(player.GoTo(-50, 1));
    player.Run(5);
    const Health& health = *player.Own().Health();
    EXPECT_LT(health.GetValue(), health.GetMaxValue());
    // He must have been hurt, yet have more than a quarter left after five seconds in front of
    // them.
    EXPECT_GT(health.GetValue(), health.GetMaxValue() / 4);
}

TEST_F(TutorialTest, EitherHandsFingerPointsAtTheButton) {
    for (const char* name : {"LeftHand", "RightHand"}) {
        const Engine::Transform& button = *player.screen->GetTransform().Find("Hud/Tutorial/" + std::string(name));
        // Shown by hand, as the tutorial hasn't come to it yet.
        button.GetSceneObject().SetActive(true);
        const Engine::Transform& hand = *button.Find("Hand");
        const Engine::Vector3 tip = hand.TransformPoint({0, 58, 0}); // the upper edge of its picture
        // The tolerance is ten units of the picture itself, scaled as it is on the screen: at a
        // scale of 0.5 the tip may be off by 5.
        EXPECT_LT(Engine::Vector3::Distance(tip, button.Position()), 10 * hand.LossyScale().y) << name;
    }
}

TEST_F(TutorialTest, TheKeyOfTheMountedGunIsOnItsButtonWhereverThePlayerHasPutThat) {
    Engine::Transform& button = player.screen->ActionButtons()->ControllableAbilityButton().GetTransform();
    // Moved as a player might do it; the key has a tenth of a second to follow and must then lie
    // within one unit of the button.
    button.SetPosition({300, 400, 0});
    player.Run(0.1);
    EXPECT_LT(Engine::Vector3::Distance(player.screen->GetTransform().Find("Hud/Tutorial/ControllableKey")->Position(),
                                        button.Position()),
              1);
}

TEST_F(TutorialTest, TheWeaponIsReloadedThoughTheButtonForItIsHidden) {
    player.Run(0.5);
    // One round less, so there is something to reload; a full magazine would leave the key without
    // a purpose.
    --player.Own().weapon->ActiveWeapon()->syncData.ammoAmount;
    player.Press(Key::R);
    EXPECT_TRUE(player.Own().reload->sync.isReloading);
}

// On a French keyboard, and for whoever chose others.
TEST_F(TutorialTest, TheKeysInThePictureAreThoseThatMove) {
    // Gathers the texts of all labels under a picture in the order in which they are found, as the
    // expectations below compare the order too.
    const auto keys = [this](const char* picture) {
        std::vector<std::string> texts;
        const auto* place = player.screen->GetTransform().Find(picture);
        for (const Engine::UIText* label : place->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            texts.push_back(label->GetText());
        return texts;
    };
    MappedInputManager& input = *MappedInputManager::Instance();
    Engine::ControllerMap& map =
        *input.GetControllerMap(Engine::ControllerType::Keyboard, MappedConstants::Category::Game, 0);
    // A copy, since the map is the input manager's own and is changed in place. It is put back at
    // the end, so the changed keys don't stay behind.
    const Engine::ControllerMap before = map;
    // The result of the search is used unchecked, so each of these keys must be bound when its
    // turn comes.
    std::ranges::find(map.elements, "W", &Engine::ActionElementMap::element)->element = "Z";
    std::ranges::find(map.elements, "A", &Engine::ActionElementMap::element)->element = "Left Shift";
    // The map was edited directly, so whoever shows its keys has to be told.
    input.controlMappingChange.Raise();
    EXPECT_THAT(keys("Hud/Tutorial/Keys/Movement/Keys"), testing::ElementsAre("Z", "Left Shift", "S", "D"));
    EXPECT_THAT(keys("Hud/Tutorial/Keys/Driver/Keys"), testing::ElementsAre("Z", "S"));
    std::ranges::find(map.elements, "S", &Engine::ActionElementMap::element)->element = "Left Mouse Button";
    input.controlMappingChange.Raise();
    // On the small key the mouse button is shortened to Click, while the sentence below names it
    // in full.
    EXPECT_THAT(keys("Hud/Tutorial/Keys/Driver/Keys"), testing::ElementsAre("Z", "Click"));
    EXPECT_TRUE(Reads("Move with Z, Left Shift, Left Mouse Button, D"));
    map = before;
}

TEST_F(TutorialTest, NobodyIsToldOfAStickThatDoesntMoveHim) {
    Engine::Input::TellGamepad(1, "Gamepad");
    player.Run(0.1);
    MappedInputManager& input = *MappedInputManager::Instance();
    // Each binding that moves forward is replaced by one on the directional pad; bindings of other
    // actions stay as they are.
    for (auto& binding :
         input.GetControllerMap(Engine::ControllerType::Gamepad, MappedConstants::Category::Game, 0)->elements)
        if (binding.actionId == MappedConstants::Action::MoveForward)
            binding = {binding.actionId, "D-Pad Up"};
    input.controlMappingChange.Raise();
    // Pressing and releasing a button shows that the gamepad is in use. Each of the two gets a
    // tenth of a second of its own, or the press might go unnoticed.
    for (const bool isDown : {true, false}) {
        Engine::Input::TellButton(Engine::GamepadButton::Back, isDown);
        player.Run(0.1);
    }
    EXPECT_TRUE(Reads("Move with D-Pad Up, "));
    // The picture of the stick would be wrong now, as forward is no longer on it.
    EXPECT_FALSE(player.screen->GetTransform().Find("Hud/Tutorial/Keys/Movement/Stick")->IsActiveInHierarchy());
}

TEST_F(TutorialTest, TheArrowToTheGoalDoesNotHideWhatIsToBeDone) {
    player.Run(1);
    const auto& hud = player.screen->GetSceneObject();
    const auto* arrow = hud.GetComponentInChildren<TutorialCompassPointer>();
    const Engine::Transform& way = *arrow->GetTransform().Find("Way");
    // Corner 0 is the lower left one and corner 2 the upper right one, which is enough to tell the
    // edges of the box.
    const auto task =
        hud.GetTransform().Find("Hud/Tutorial/Tip")->GetComponent<Engine::RectTransform>()->WorldCorners();
    EXPECT_LT(task[2].y, 300) << "nor does the task hide enemies to his left";
    // Room for the arrow itself: its middle has to be more than 17 beyond an edge of the task to
    // count as beside it.
    constexpr float radius = 17;
    int seen = 0;
    // Once around in steps of 5 degrees, 72 directions in all, so the arrow passes along every
    // side of the screen.
    for (int yaw = 0; yaw < 360; yaw += 5) {
        player.TurnTo(static_cast<float>(yaw));
        player.Run(0.1);
        const Engine::Vector3& place = way.Position();
        const bool isBeside = place.x < task[0].x - radius || place.x > task[2].x + radius ||
                              place.y < task[0].y - radius || place.y > task[2].y + radius;
        // Adds 1 for each direction in which the arrow is shown. Without this count the test would
        // also pass if it never appeared.
        seen += way.IsActiveInHierarchy();
        EXPECT_TRUE(isBeside || !way.IsActiveInHierarchy()) << yaw;
    }
    EXPECT_GT(seen, 0);
}

TEST_F(TutorialTest, TheGoalIsPointedAtThroughWhatHidesIt) {
    // Walks to the place, looks along the x axis and gives the pointer half a second to make up
    // its mind.
    const auto isPointedAt = [this](float x, float z) {
        EXPECT_TRUE(player.GoTo(x, z));
        player.TurnTo(90);
        player.Run(0.5);
        const auto* pointer = player.screen->GetSceneObject().GetComponentInChildren<TutorialCompassPointer>();
        return pointer->GetTransform().Find("Way")->IsActiveInHierarchy();
    };
    player.Run(1);
    EXPECT_FALSE(isPointedAt(-77, -4)) << "he sees the mark itself";
    EXPECT_TRUE(isPointedAt(-76, -8)) << "it is behind the containers";
}

TEST_F(TutorialTest, NoKeyLiesOnWhatIsSaidOfIt) {
    const Engine::Transform& hud = *player.screen->GetTransform().Find("Hud/Tutorial");
    // Turns the corners of a part on the screen into a rectangle, so that two parts can be
    // intersected.
    const auto placeOf = [&](const Engine::Transform& part) {
        const auto corners = part.GetComponent<Engine::RectTransform>()->WorldCorners();
        return Engine::Rect::FromCorners({corners[0].x, corners[0].y}, {corners[2].x, corners[2].y});
    };
    const auto expectFree = [&](const std::string& picture) {
        player.Run(1.2);
        const Engine::Transform& keys = *hud.Find("Keys/" + picture);
        // A hidden picture can't cover anything, so it has to be shown for the check to mean
        // something. A failure here leaves only this lambda, and the other pictures are still
        // tried.
        ASSERT_TRUE(keys.IsActiveInHierarchy()) << picture;
        const Engine::Rect both = placeOf(keys).Intersect(placeOf(*hud.Find("Tip")));
        // Parts that merely touch are fine: their intersection has a width or a height of 0.
        EXPECT_FALSE(both.width > 0 && both.height > 0) << picture;
    };
    // The keys come first, because from the gamepad's first button on the pictures are those of
    // the stick.
    for (const std::string device : {"Keys", "Stick"}) {
        if (device == "Stick") {
            Engine::Input::TellGamepad(1, "Gamepad");
            for (const bool isDown : {true, false}) {
                Engine::Input::TellButton(Engine::GamepadButton::Back, isDown);
                player.Run(0.1);
            }
        }
        auto& ui = dynamic_cast<ITutorialUI&>(
            *player.screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::TutorialUI>());
        // One, two and three lines, as a longer tip takes up more room beside the pictures.
        for (const char* tip : {"One line", "One line\nAnd another", "A line\nAnd another\nAnd one more"}) {
            ui.HideTipImmediately();
            ui.ShowTip([tip] { return tip; }, {}, {}, 0, false);
            expectFree("Movement/" + device);
            expectFree("Driver/" + device);
            expectFree("Direction/" + device);
        }
    }
}

TEST_F(TutorialTest, IsPlayedToItsEnd) {
    EXPECT_TRUE(Reads("Move with W, A, S, D"));
    EXPECT_FALSE(HasAbilityButton()) << "nobody has told him of it";
    player.Run(1);
    ASSERT_TRUE(player.GoTo(-75, 3));
    EXPECT_EQ(State(), TutorialState::RunToObjectives);
    EXPECT_TRUE(Reads("Turn with the mouse"));
    // The place along x of the object with this number in the level, looked up anew at each call.
    const auto patrol = [] {
        return Vexnet::NetworkEnviroment::World().GetObject(320)->WorldPosition().x;
    };
    const float start = patrol();
    player.Run(0.5);
    // More than one unit in half a second, so it really flies on and doesn't just hover.
    EXPECT_GT(patrol(), start + 1) << "a drone flies ahead";
    ASSERT_TRUE(player.GoTo(-73, 6.5f));
    ASSERT_TRUE(player.GoTo(-66, 6));
    // Counted before the guards come into sight and compared once he is told about firing; an
    // equal number means no shot was fired on the way.
    const int rounds = player.Own().weapon->ActiveWeapon()->syncData.ammoAmount;
    ASSERT_TRUE(player.GoTo(-57, 0));
    ASSERT_TRUE(ReachState(TutorialState::RunAndKill));
    EXPECT_TRUE(Reads("fires by itself"));
    EXPECT_EQ(player.Own().weapon->ActiveWeapon()->syncData.ammoAmount, rounds) << "it didn't until he knew";
    EXPECT_TRUE(Reads("Left Shift sprints"));
    // He dashes at 90 degrees, which is along x, so x alone shows how far he came.
    const float beforeDash = player.Place().x;
    player.TurnTo(90);
    player.Press(Key::LeftShift);
    player.Run(1);
    EXPECT_GT(player.Place().x, beforeDash + 2);
    ASSERT_TRUE(player.GoTo(-50, 1));
    player.TurnTo(80);
    // Time for his weapon to deal with the guards while he merely looks their way.
    player.Run(4);
    ASSERT_TRUE(player.GoTo(-34, 0));
    player.Run(1);
    ASSERT_TRUE(player.GoTo(-28, 0));
    ASSERT_TRUE(ReachState(TutorialState::EnterCar));
    EXPECT_TRUE(Reads("press F to get in"));

    ASSERT_TRUE(player.GoTo(-22.1f, 2));
    player.Press(Key::F);
    ASSERT_TRUE(ReachState(TutorialState::DriveForward));
    EXPECT_TRUE(Reads("Drive with W, S\nSteer with the mouse"));
    // The same key that let him in must do nothing for now, or he could leave the car before the
    // drive.
    player.Press(Key::F);
    player.Run(0.5);
    EXPECT_TRUE(player.Own().CurrentControllable()) << "It isn't time to get out yet";
    const auto truck = [] {
        return Vexnet::NetworkEnviroment::World().GetObject(322)->WorldPosition().x;
    };
    // The truck is still at its place while he only sits in the car. It must have passed 30 by the
    // time he has driven to about 20.
    EXPECT_NEAR(truck(), 27, 0.1f);
    ASSERT_TRUE(player.GoTo(4, -1, 2));
    ASSERT_TRUE(player.GoTo(20, 0, 3));
    EXPECT_GT(truck(), 30) << "it makes off before him";
    ASSERT_TRUE(player.GoTo(34, 0, 3));
    ASSERT_TRUE(player.GoTo(49, 0, 4));
    ASSERT_TRUE(ReachState(TutorialState::ExitCar));
    EXPECT_GT(player.Place().x, 45) << "the gate closes behind the car, not in it";
    EXPECT_TRUE(Reads("Press F to get out of the car"));
    player.Run(0.5);
    // A time scale of 0 stops the game, so from here only the key takes him on.
    EXPECT_EQ(Engine::Time::TimeScale(), 0) << "The game stands still while he reads";
    EXPECT_TRUE(Reads("The game waits for you")) << "or he would wonder why he can't turn";
    player.Press(Key::F);
    ASSERT_TRUE(ReachState(TutorialState::RunToThrowGrenade));
    // Getting out takes a while after the state has changed, and he can't walk before it is done.
    ASSERT_TRUE(player.RunUntil([&] { return !player.Own().CurrentControllable(); }, 10));

    // Reckoned from where he got out, as that depends on how the car came to stand.
    ASSERT_TRUE(player.GoTo(58, player.Place().z + 1)) << "past the car";
    ASSERT_TRUE(player.GoTo(66, 0, 4));
    ASSERT_TRUE(ReachState(TutorialState::ThrowGrenade));
    EXPECT_TRUE(Reads("Press Q to throw a grenade"));
    player.Run(1);
    EXPECT_TRUE(HasAbilityButton());
    EXPECT_FALSE(HasHand());
    // A touch switches the hints from keys to fingers: there was no hand before it, and there is
    // one after it.
    for (const auto phase : {Engine::TouchPhase::Began, Engine::TouchPhase::Ended}) {
        Engine::Input::TellTouch(1, {640, 500}, phase);
        player.Run(0.1);
    }
    EXPECT_TRUE(HasHand()) << "it shows where to tap";
    EXPECT_TRUE(Reads("Tap the grenade"));
    player.Press(Key::Tab);
    EXPECT_TRUE(player.Own().weapon->IsChangingWeapon()) << "which takes time, and the game stood still";
    // He turns his back on the sentries, and three seconds later he has to face them again without
    // having been told to.
    player.TurnTo(-90);
    player.Run(3);
    EXPECT_NEAR(player.Own().input->Direction(), 90, 10) << "at them: the game waits for his throw";
    std::vector<Health*> sentries;
    // The sentries are fetched by their numbers in the level, since their health is set and read
    // below.
    for (const int id : {80, 106, 132})
        sentries.push_back(Vexnet::NetworkEnviroment::World().GetObject(id)->GetComponent<Health>());
    const auto setHealth = [&](int value) {
        for (Health* sentry : sentries) {
            // The maximum goes first, so that a raised value has room under it.
            sentry->SetMaxValue(value);
            sentry->SetValue(value, ImpactDealer::empty);
        }
    };
    // So much health that one grenade can't finish them. A hit then shows as a loss of health
    // while the state stays the same.
    setHealth(1'000);
    player.Press(Key::Q);
    const auto placeOf = [this](const char* sign) {
        return player.screen->GetTransform().Find("Hud/Tutorial/" + std::string(sign))->Position();
    };
    EXPECT_LT(Engine::Vector3::Distance(placeOf("ActionTap"), placeOf("ActionSign")), 1) << "on what he pressed";
    player.Run(5);
    EXPECT_TRUE(std::ranges::any_of(sentries, [](Health* sentry) { return sentry->GetValue() < 1'000; })) << "a hit";
    EXPECT_EQ(State(), TutorialState::KillAllByGrenade);
    EXPECT_TRUE(player.Own().firstAbility->Ability()->CanUse(player.Own())) << "whoever needs another needn't wait";
    // Little enough for a few grenades, so the test needn't throw for long.
    setHealth(50);
    // Up to eight throws, five seconds apart. The comparison relies on the order of the states in
    // the enum: the loop ends as soon as the tutorial is past the grenades.
    for (int grenades = 0; grenades < 8 && State() <= TutorialState::KillAllByGrenade; ++grenades) {
        player.Press(Key::Q);
        player.Run(5);
    }
    ASSERT_EQ(State(), TutorialState::RunToMachineGun);

    player.Run(1.5);
    ASSERT_TRUE(player.GoTo(83, 0));
    ASSERT_TRUE(player.GoTo(89, 0));
    ASSERT_TRUE(ReachState(TutorialState::EnterMachineGun));
    EXPECT_TRUE(Reads("Step behind the mounted gun and press F"));
    ASSERT_TRUE(player.GoTo(92.9f, 0, 0.4f));
    player.Press(Key::F);
    ASSERT_TRUE(ReachState(TutorialState::FireMachineGun));
    EXPECT_TRUE(Reads("Press Space to fire"));
    player.Run(1);
    player.Press(Key::Space);
    player.Run(8);
    // Eight seconds of fire must not be enough to empty the scene.
    EXPECT_EQ(State(), TutorialState::KillAllFromMachineGun) << "he still has somebody to fire at";
    EXPECT_TRUE(Reads("firing by itself"));
    player.TurnTo(-90);
    // Ten seconds turned away must not end it either; the finish comes only within ten seconds of
    // looking back at them.
    player.Run(10);
    EXPECT_EQ(State(), TutorialState::KillAllFromMachineGun) << "he looks elsewhere while some still stand";
    player.TurnTo(90);
    ASSERT_TRUE(ReachState(TutorialState::Finish, 10)) << "nobody has to hunt for the last one";
    ASSERT_TRUE(player.RunUntil([&] { return player.match.Battle().IsGameFinished; }, 3));
    EXPECT_EQ(player.match.Battle().WinnerTeam, TeamId::GANG);
    EXPECT_EQ(Utils::Analitycs::BattleAnalytics::KillsCount(), 0) << "it was practice";
    // The match is over and won, but the tutorial counts as passed only some seconds later, so the
    // flag is asked for twice.
    EXPECT_FALSE(Tutorial::IsPassed());
    player.Run(4);
    EXPECT_TRUE(Tutorial::IsPassed());
    EXPECT_THAT(player.match.complaints, testing::IsEmpty());
}

TEST_F(TutorialTest, NobodyIsSentToTheMachineGunWhenAllAreShot) {
    TutorialLogic& tutorial = *TutorialLogic::Current();
    // Puts him there at once, keeping his height, and waits for the state that the place should
    // bring.
    const auto reach = [&](TutorialState state, float x, float z) {
        player.Own().GetTransform().SetPosition({x, player.Place().y, z});
        return ReachState(state);
    };
    player.Run(1);
    // One real key press. The steps after it are made by setting places and flags.
    player.Press(Key::W);
    ASSERT_TRUE(reach(TutorialState::RunAndKill, -57, 0));
    ASSERT_TRUE(reach(TutorialState::RunToCar, -45, 0));
    ASSERT_TRUE(reach(TutorialState::EnterCar, -28, 0));
    // Stands in for getting into the car; the flags below do the same for leaving it and for the
    // throw.
    tutorial.IsInCar = true;
    ASSERT_TRUE(reach(TutorialState::ExitCar, 50, 0));
    player.Run(1);
    tutorial.IsExitPressed = true;
    ASSERT_TRUE(reach(TutorialState::ThrowGrenade, 66, 0));
    player.Run(1);
    tutorial.IsGrenadeThrown = true;
    ASSERT_TRUE(ReachState(TutorialState::KillAllByGrenade));
    // Goes through a copy, so a death that changes the match's own list can't upset the loop. All
    // but the player fall, including those meant for the machine gun.
    for (Character* target : std::vector(player.match.Battle().Characters()))
        if (target != &player.Own())
            target->Health()->SetValue(0, ImpactDealer::Physics());
    ASSERT_TRUE(ReachState(TutorialState::RunToMachineGun));
    // Nobody is left to fire at and the gun is never manned, yet the tutorial has to end.
    EXPECT_TRUE(reach(TutorialState::Finish, 89, 0));
}

TEST_F(TutorialTest, WhoeverFallsBeginsAnew) {
    player.Run(1);
    player.GoTo(-75, 3);
    // Killed by the world rather than by an enemy; the match still goes to the other team.
    player.Own().Health()->SetValue(0, ImpactDealer::Physics());
    player.Run(0.2);
    EXPECT_EQ(player.match.Battle().WinnerTeam, TeamId::SWAT);
    // Time for the lost match to give way to a new one, whose start is then awaited.
    player.Run(4);
    ASSERT_TRUE(player.match.Start());
    player.Run(0.5);
    // He begins at the first state again although he had already gone some way.
    EXPECT_EQ(State(), TutorialState::Start);
    EXPECT_TRUE(player.match.Battle().IsLocalPlayerAlive());
    EXPECT_FALSE(Tutorial::IsPassed());
}
