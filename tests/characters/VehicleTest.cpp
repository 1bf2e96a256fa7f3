/*
 * Tests cars from the driver's side and from that of their physics. CarTest plays a match with
 * keys, mouse and touches: the player walks to one car, gets in, drives, and meets walls, friends
 * and enemies. DrivingTest puts a car on a plane of its own and feeds its controller or rigidbody
 * directly, and the last test lets two clients of one server ride together. Many tests set a place
 * or a velocity by hand to reach a situation quickly and then run the simulation, since the
 * behaviour in question shows only while time passes.
 */
#include "characters/vehicles/Vehicle.h"
#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle/ColliderTags.h"
#include "battle/PlayedByHand.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "bots/Grid.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/FallLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/input/IInputHandler.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/VehicleController.h"
#include "characters/vehicles/VehicleDoor.h"
#include "characters/vehicles/VehicleSeats.h"
#include "characters/vehicles/VehicleSounds.h"
#include "characters/vehicles/VehicleWheel.h"
#include "characters/visual/GameCamera.h"
#include "core/settings/Switches.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/SceneView.h"
#include "engine/input/Input.h"
#include "engine/json/FieldsJson.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/SeenMovement.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "session/OnlineMatch.h"
#include "ui/battle/SmallComponents.h"
#include "ui/battle/buttons/ActionButtonKinds.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "weapons/Explodable.h"

#include <gmock/gmock.h>

using namespace Game;
using Engine::Key;
using Engine::Vector3;

namespace {

constexpr int terminal = 7;

// Finds a car by a part of its object's name and takes the first that matches. It throws when
// there is none, so a fixture fails while it is built and not later on a bad reference.
Vehicle& Car(const char* name) {
    for (Vehicle* car : Engine::Scenes::FindObjects<Vehicle>())
        if (car->GetSceneObject().name.find(name) != std::string::npos)
            return *car;
    throw std::runtime_error("there is no such car");
}

struct CarTest : testing::Test {
    CarTest() : car(Car("CarWest")), body(car.Controller().Rigidbody()) {
        // The bots stop steering the other characters. The empty input replaces the last one they
        // were given, which might otherwise keep them walking.
        for (const auto& other : player.match.Battle().GetPlayers())
            if (other->ActiveAvatar() != &player.Own()) {
                other->aiControlled = false;
                other->ActiveAvatar()->input->ApplyInput({});
            }
    }
    // Applies to whatever a test did: the match must have gathered no complaints by the time it
    // ends.
    ~CarTest() override { EXPECT_THAT(player.match.complaints, testing::IsEmpty()); }

    // Walks to the driver's door by way of a point that avoids an obstacle, then presses F and
    // waits until he sits. A failed ASSERT leaves this function and not the test that called it.
    void GetIn() {
        player.GoTo(-36, -18); // around the mortar
        ASSERT_TRUE(player.GoTo(-39.5f, -23.1f));
        player.Press(Key::F);
        player.Run(1);
        ASSERT_TRUE(player.Own().InsideControllable());
    }
    // The first player of another team, so repeated calls give the same character while the list
    // and the avatars stay as they are.
    Character& Enemy() {
        for (const auto& other : player.match.Battle().GetPlayers())
            if (other->teamId != player.Own().Team())
                return *other->ActiveAvatar();
        throw std::runtime_error("there is no enemy");
    }
    Character& Friend() {
        // The own character belongs to this team too and has to be left out by name.
        for (const auto& other : player.match.Battle().GetPlayers())
            if (other->teamId == player.Own().Team() && other->ActiveAvatar() != &player.Own())
                return *other->ActiveAvatar();
        throw std::runtime_error("there is no friend");
    }

    // Comes before car and body because both are looked up in the level that this loads.
    PlayedByHand player{"Terminal"};
    Vehicle& car;
    Engine::Rigidbody& body;
};

// Goes straight ahead but for the buttons on the screen.
struct Driver : IInputHandler {
    explicit Driver(const UI::GameScreen& screen) : screen(screen) {}
    PlayerInput GetPlayerInput() override {
        PlayerInput input;
        input.speed = 0.5f;
        // Passes the steering of the screen buttons through the character's input logic, which
        // alters input in place. Without a touched button he drives on at half speed.
        BattleManager::Instance()->LocalCharacter()->input->ModifyInput(input, nullptr, nullptr, 0,
                                                                        screen.ActionButtons()->Steering());
        return input;
    }
    PlayerActionInput GetPlayerActionInput() override { return {}; }

    const UI::GameScreen& screen;
};

} // namespace

TEST_F(CarTest, IsDrivenAndLeft) {
    const auto* hints =
        player.screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::CameraStickHints>();
    // Looked up once and read throughout the test, as the hints are switched on and off and not
    // created anew.
    const auto& shown = *hints->GetTransform().Find("Car")->GetComponent<UI::CustomCanvasGroup>();
    EXPECT_FALSE(shown.Enabled());
    GetIn();
    EXPECT_TRUE(shown.Enabled()) << "how to steer";
    player.Hold(Key::X, true);
    player.Run(0.1);
    EXPECT_FALSE(shown.Enabled()) << "it would lie on the emotions";
    player.Hold(Key::X, false);
    EXPECT_TRUE(player.GoTo(-20, -25, 2)) << "along the road";
    EXPECT_TRUE(player.GoTo(6, -25, 2));
    EXPECT_GT(car.Speed(), 30);
    EXPECT_LT(Vector3::Distance(player.Place(), body.Position()), 1) << "He sits in it";
    // Refers to the camera's own list and is no copy, so the condition further down sees its state
    // at that moment.
    const auto& cutOpen = player.screen->GameCamera()->Camera()->opening.covers;
    EXPECT_TRUE(cutOpen.empty()) << "and the camera shows all of it";
    // Slowly it stops first; he then stands beside it.
    player.Hold(Key::S, true);
    ASSERT_TRUE(player.RunUntil([&] { return car.Speed() < 15; }, 5));
    player.Hold(Key::S, false);
    player.Press(Key::F);
    // He looks elsewhere while he gets out, and his view must end within 2 degrees of this. A seat
    // that turned him with the car would fail here.
    constexpr float look = 250; // back along the road
    player.TurnTo(look);
    bool wasCutOpen = false;
    ASSERT_TRUE(player.RunUntil(
        [&] {
            wasCutOpen |= !cutOpen.empty();
            return !player.Own().CurrentControllable();
        },
        5));
    EXPECT_FALSE(wasCutOpen) << "also while he gets out";
    EXPECT_NEAR(Engine::Mathf::DeltaAngle(look, player.Own().input->Direction()), 0, 2) << "and still sees the same";
    EXPECT_FALSE(shown.Enabled());
    EXPECT_LT(car.Speed(), 1);
    // In the car's own axes, where negative x is the left. More than 1.1 from the middle means
    // beside the car, and a height near 0 means on the road and not on its roof.
    const Vector3 beside = body.GetTransform().InverseTransformPoint(player.Place());
    EXPECT_LT(beside.x, -1.1f);
    EXPECT_NEAR(player.Place().y, 0, 0.1f);
}

TEST_F(CarTest, TakesWhoIsHidden) {
    player.GoTo(-36, -18); // around the mortar
    ASSERT_TRUE(player.GoTo(-39.5f, -23.1f));
    int nextId = 4000;
    CharacterLogic::AbilityLogic& slot = *player.Own().firstAbility;
    slot.ReplaceAbility(AbstractAbility::Spawn(player.Own(), {.id = Data::AbilityId(4)}, nextId));
    player.Press(Key::Q);
    // Were the ability not active at this moment, getting in would prove nothing about somebody
    // hidden.
    ASSERT_TRUE(slot.Ability()->IsActive());
    player.Press(Key::F);
    player.Run(1);
    EXPECT_TRUE(player.Own().InsideControllable());
}

TEST_F(CarTest, MovesEvenlyOnAnyScreenWithWhoSitsInIt) {
    GetIn();
    player.Hold(Key::W, true);
    player.Run(1);
    Engine::SeenMovement::Current().isOn = true;
    const Engine::Transform& eye = player.screen->GameCamera()->Camera()->GetTransform();
    const auto step = [&] {
        // One frame of a screen with 144 a second, instead of the fixed step of the simulation.
        player.match.world.Step(1 / 144.0);
    };
    for (int i = 0; i < 10; ++i)
        step();
    // His place in the car's axes: it must not change by more than 0.01, however fast the car
    // itself moves.
    const Vector3 seat = car.GetTransform().InverseTransformPoint(player.Place());
    Vector3 before = eye.Position();
    float way = 0;
    for (int i = 0; i < 72; ++i) {
        step();
        EXPECT_LT(Vector3::Distance(car.GetTransform().InverseTransformPoint(player.Place()), seat), 0.01f);
        // The exchange stores the camera's new place and hands back the old one, so this is the
        // way it went in one frame. It may differ from that of the frame before by 0.01 at most;
        // the first has nothing to be compared with.
        const float now = Vector3::Distance(std::exchange(before, eye.Position()), eye.Position());
        if (i > 0)
            EXPECT_NEAR(now, way, 0.01f) << i;
        way = now;
    }
    // Keeps the test from passing with a car that stands: 0.03 a frame is more than 4 units a
    // second.
    EXPECT_GT(way, 0.03f);
}

TEST_F(CarTest, IsSeenByWhoCarriesIt) {
    Character& own = player.Own();
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(22); // heavy lifter
    int nextId = 3000;
    own.firstAbility->ReplaceAbility(AbstractAbility::Spawn(own, order, nextId));
    own.firstAbility->Ability()->Enable();
    // Puts him close beside the car, and the turn to 90 makes him face it before he lifts.
    own.GetTransform().SetPosition({-39.2f, 0, -22.8f});
    player.TurnTo(90);
    player.Run(1);
    player.Press(Key::Q);
    player.Run(2);
    ASSERT_GT(body.Position().y, 1);
    const auto& cutOpen = player.screen->GameCamera()->Camera()->opening.covers;
    // Gathered over all frames, since a cut that shows for one frame would be missed by a look at
    // the end. The condition stays false so that the two seconds are used up.
    bool wasCutOpen = false;
    player.Hold(Key::W, true);
    player.RunUntil(
        [&] {
            wasCutOpen |= !cutOpen.empty();
            return false;
        },
        2);
    EXPECT_GT(body.Position().y, 1);
    EXPECT_FALSE(wasCutOpen) << "also while it hangs back above him";
}

TEST_F(CarTest, IsWholeToItsDriverAlsoBesideTheOuterWall) {
    GetIn();
    const Border& border = *Engine::Scenes::FindObject<Border>();
    Vector3 place = body.Position();
    // The border's scale is its size, so its centre minus half of that is the wall, and 1.5 puts
    // the car just inside. A centre of 0 and a size of 60 would give -30 + 1.5 = -28.5.
    place.z = border.WorldPosition().z - border.GetTransform().LossyScale().z / 2 + 1.5f;
    body.GetTransform().SetPosition(place);
    body.GetTransform().SetRotation(Engine::Quaternion::Euler(0, 90, 0)); // along the wall
    player.TurnTo(0);                                                     // the camera is behind it
    player.Run(1);
    const Engine::Camera& camera = *player.screen->GameCamera()->Camera();
    // The outer wall must really be cut open here, or the checks of the doors would have nothing
    // to show.
    EXPECT_TRUE(camera.opening.edge);
    for (const float side : {-1.0f, 1.0f}) {
        // One unit to either side of the car's middle, at the height of the doors. Neither point
        // may lie in the opening.
        const Vector3 door = body.GetTransform().TransformPoint({side, 1, 0});
        EXPECT_FALSE(camera.opening.Contains(door, camera.WorldPosition())) << door.z;
    }
}

TEST_F(CarTest, KeepsItsDoorsHoweverOftenItIsLeft) {
    GetIn();
    player.TurnTo(0);
    // He stays a second less each time and gets in again as soon as the doors have been checked,
    // so the doors go through three full rounds.
    for (const double stay : {3.0, 2.0, 1.0}) {
        SCOPED_TRACE(stay);
        player.Run(stay);
        player.Press(Key::F);
        player.Run(4);
        ASSERT_FALSE(player.Own().CurrentControllable());
        for (const VehicleDoor* door : car.GetSceneObject().GetComponentsInChildren<VehicleDoor>()) {
            ASSERT_FALSE(door->IsBroken());
            // An angle near 0 is a closed door. Within 3 degrees allows for a little play in the
            // hinge.
            EXPECT_NEAR(door->GetComponent<Engine::HingeJoint>()->Angle(), 0, 3) << "shut";
        }
        player.Press(Key::F);
        player.Run(1);
        ASSERT_TRUE(player.Own().InsideControllable());
    }
}

TEST_F(CarTest, AnInjuredDriverLiesBesideItAndGetsInAgainOnceCured) {
    GetIn();
    Character& driver = player.Own();
    const auto* injured = Engine::Assets::LoadTemplate("templates/characters/Injured");
    driver.AddInjureLogic(injured->GetComponent<InjuredCharacterControllable>(), nullptr);
    driver.Health()->SetValue(0, {});
    player.Run(1);
    // Either side will do, hence the absolute value. Beyond 1.1 he lies beside the car and not in
    // or under it.
    EXPECT_GT(std::abs(body.GetTransform().InverseTransformPoint(player.Place()).x), 1.1f);
    driver.Health()->Cure();
    // Gives him time to get up after the cure before the button is pressed.
    player.Run(3);
    player.Press(Key::F);
    player.Run(1);
    // Compares with the driver's seat itself, so that ending up in another seat of the car would
    // not pass.
    EXPECT_EQ(driver.InsideControllable(), car.GetSceneObject().GetComponentInChildren<DriverSeat>());
}

// Who walked there would run into its bonnet.
TEST_F(CarTest, BotsGoAroundItsWholeLength) {
    AI::Grid& grid = *AI::Grid::Instance();
    body.GetTransform().SetPosition({-33.2f, 0.05f, -3.5f});
    player.Run(0.5);
    // Called by hand after the car has come to rest at its new place, so that the nodes are carved
    // for where it stands now.
    grid.UpdateGrid();
    std::vector<float> carved;
    for (const AI::Grid::Node& node : grid.Nodes())
        if (node.isCarved && Vector3::Distance(node.position, car.WorldPosition()) < 4)
            carved.push_back(node.position.x);
    // Has to come before minmax, which may not be used on an empty range.
    ASSERT_FALSE(carved.empty());
    const auto [first, last] = std::ranges::minmax(carved);
    // The carved nodes near the car must span at least 3 along x. Carving just a spot around its
    // middle would let bots walk into its ends.
    EXPECT_GE(last - first, 3);
}

TEST_F(CarTest, AFingerTurnsItWithTheView) {
    GetIn();
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    const float before = player.Own().input->Direction();
    // The finger goes down at 900 and is drawn to 810 in three moves of 30, with time between them
    // so that each is taken in. Moving left must turn the view by more than 10 degrees to the
    // left, which is negative.
    Engine::Input::TellTouch(1, {900, 400}, Engine::TouchPhase::Began);
    for (const float x : {870.0f, 840.0f, 810.0f}) { // straight to the left
        player.Run(0.05);
        Engine::Input::TellTouch(1, {x, 400}, Engine::TouchPhase::Moved);
    }
    player.Run(0.05);
    EXPECT_LT(Engine::Mathf::DeltaAngle(before, player.Own().input->Direction()), -10);
}

TEST_F(CarTest, TurnsWhereItsDriverLooksAlsoWhileItBrakes) {
    GetIn();
    player.GoTo(-20, -25, 2);
    player.TurnTo(90);
    player.Hold(Key::W, true);
    ASSERT_TRUE(player.RunUntil([&] { return car.Speed() > 40; }, 8));
    player.Hold(Key::W, false);
    // The heading before braking. He then looks 40 degrees to the left of it, and by the time the
    // car is nearly still it must have turned that way by more than 3.
    const float ahead = body.Rotation().EulerAngles().y;
    player.TurnTo(ahead - 40);
    player.Hold(Key::S, true);
    ASSERT_TRUE(player.RunUntil([&] { return car.Speed() < 5; }, 5));
    EXPECT_LT(Engine::Mathf::DeltaAngle(ahead, body.Rotation().EulerAngles().y), -3);
}

// On a phone, where the player wants two buttons for it.
TEST_F(CarTest, IsSteeredWithButtons) {
    GetIn();
    ASSERT_TRUE(player.GoTo(-20, -25, 2));
    Switches::CarButtons.Set(true);
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    Driver driver{*player.screen};
    ClientManager::Instance()->SetInputHandler(&driver);
    // A locked pointer could not be moved onto a button.
    Engine::Cursor::SetLockState(Engine::CursorLockMode::None);
    player.Run(0.5);
    const float ahead = body.Rotation().EulerAngles().y;
    const auto& button = player.screen->ActionButtons()->ControllableSteerButtonLeft().RectTransform();
    // The centre is measured in the button's own space; TransformPoint turns it into the place on
    // the screen where the mouse has to go.
    const Engine::Vector2 middle = button.GetRect().Center();
    const Vector3 place = button.GetTransform().TransformPoint({middle.x, middle.y, 0});
    Engine::Input::TellMouse({place.x, place.y});
    Engine::Input::TellMouseButton(0, true);
    player.Run(1);
    EXPECT_LT(Engine::Mathf::DeltaAngle(ahead, body.Rotation().EulerAngles().y), -10);
    Engine::Input::TellMouseButton(0, false);
    player.Run(1);
    // Taken a second after letting go, when the turn has died down. In the half second after it
    // the heading may drift by no more than 3 degrees.
    const float after = body.Rotation().EulerAngles().y;
    player.Run(0.5);
    EXPECT_NEAR(Engine::Mathf::DeltaAngle(after, body.Rotation().EulerAngles().y), 0, 3);
    Engine::Input::TellMouseButton(0, true);
    player.Run(0.1);
    // Moves 130 to the right with the button still down. The steering has to follow to the other
    // side, from left to 1, without a new press.
    Engine::Input::TellMouse({place.x + 130, place.y});
    player.Run(0.1);
    EXPECT_EQ(player.screen->ActionButtons()->Steering(), 1) << "the thumb slides from one to the other";
    Engine::Input::TellMouseButton(0, false);
    player.Run(0.1);
    EXPECT_EQ(player.screen->ActionButtons()->Steering(), 0);
    // The handler is a local of this test, so the pointer to it has to be taken back before it
    // goes out of scope.
    ClientManager::Instance()->SetInputHandler(nullptr);
}

TEST_F(CarTest, RollsOnWithoutItsDriverAndRunsPeopleOver) {
    Character& enemy = Enemy();
    GetIn();
    player.GoTo(-20, -25, 2);
    player.Hold(Key::W, true);
    ASSERT_TRUE(player.RunUntil(
        [&] {
            // Turned anew each time the condition is asked, which holds the car to its lane while
            // it gathers speed.
            player.TurnTo(90);
            return car.Speed() > 50;
        },
        8));
    player.Press(Key::F);
    player.Hold(Key::W, false);
    ASSERT_TRUE(player.RunUntil([&] { return !player.Own().CurrentControllable(); }, 2));
    EXPECT_GT(car.Speed(), 20);
    // Set down 7 units ahead of a car that rolls without a driver. The hit must leave less than a
    // tenth of the health and still be credited to the one who drove it last.
    enemy.GetTransform().SetPosition(body.Position() + body.GetTransform().Forward() * 7);
    EXPECT_TRUE(player.RunUntil([&] { return enemy.fallLogic->IsFell() || enemy.Health()->IsDead; }, 5));
    EXPECT_LT(enemy.Health()->GetValue(), enemy.Health()->GetMaxValue() / 10);
    EXPECT_EQ(enemy.Health()->LastImpactDealer.character.Get(), &player.Own()) << "it was his doing";
    for (int times = 0; times < 12; ++times) { // elsewhere the road is longer
        body.GetTransform().SetPositionAndRotation({-30, body.Position().y, -24.5f},
                                                   Engine::Quaternion::Euler(0, 90, 0));
        // Twelve rounds of half a second at 16, each from the same spot, let the car roll for six
        // seconds without reaching the end of the road.
        body.velocity = {16, 0, 0};
        player.Run(0.5);
    }
    Character& friendly = Friend();
    friendly.GetTransform().SetPosition(body.Position() + body.GetTransform().Forward() * 4);
    player.Run(0.3);
    EXPECT_FALSE(friendly.Health()->IsDead) << "it still is";
    // The engine runs on while the car rolls and stops once the speed is below 0.5, driver or not.
    const auto& engine = car.GetSceneObject().GetComponentInChildren<VehicleEngineSound>()->syncData;
    EXPECT_TRUE(engine.isEngineStarted);
    EXPECT_TRUE(player.RunUntil([&] { return car.Speed() < 0.5f; }, 30));
    EXPECT_FALSE(engine.isEngineStarted);
    player.Run(0.1);
    body.GetTransform().SetPosition(body.Position() - body.GetTransform().Forward() * 10); // nothing stops it there
    // With free road ahead of it the car would pick up speed again if something were still driving
    // it.
    player.Run(2);
    EXPECT_LT(car.Speed(), 1);
}

TEST_F(CarTest, PushesNobodyAlongAfterAShortRunUp) {
    GetIn();
    for (Character* other : {&Enemy(), &Friend()}) {
        body.GetTransform().SetPositionAndRotation({-38, 0.1f, -24.5f}, Engine::Quaternion::Euler(0, 90, 0));
        // The second round has to begin from a standstill like the first, since the point is a
        // short run-up of 4 units.
        body.velocity = {};
        player.Run(0.1);
        const Vector3 place = body.Position() + Vector3(4, 0, 0);
        other->GetTransform().SetPosition(place);
        player.Run(0.2);
        player.Hold(Key::W, true);
        EXPECT_TRUE(player.RunUntil(
            [&] {
                player.TurnTo(90);
                // The car has to get 12 beyond where the person stood. An enemy is knocked down on
                // the way; a friend stays on his feet but must not be carried as far as 6.
                return body.Position().x > place.x + 12;
            },
            5));
        player.Hold(Key::W, false);
        if (other == &Enemy())
            EXPECT_TRUE(other->fallLogic->IsFell());
        else
            EXPECT_LT(other->WorldPosition().x, place.x + 6);
    }
}

TEST_F(CarTest, DoesNotStopDeadAtWhoeverGetsUp) {
    GetIn();
    const Vector3 ahead = body.GetTransform().Forward();
    Character& friendly = Friend();
    friendly.GetTransform().SetPosition(body.Position() + ahead * 5);
    player.Run(0.3);
    friendly.fallLogic->Fall({}, 0.3f);
    // The state between lying and standing, which the test waits for so that the car meets him in
    // just that moment.
    const auto isGettingUp = [&] {
        return friendly.fallLogic->CurrentState() == CharacterLogic::FallLogic::State::PrepareToRiseUp;
    };
    ASSERT_TRUE(player.RunUntil(isGettingUp, 2));
    // He is 5 units ahead and the car does 16, so they meet after about 0.3 seconds. The false in
    // the next line is what is wanted: within 0.4 seconds the speed must not fall below 8.
    body.velocity = ahead * 16;
    EXPECT_FALSE(player.RunUntil([&] { return body.velocity.Magnitude() < 8; }, 0.4));
}

TEST_F(CarTest, IsLeftOnTheOtherSideWhereADoorIsAtAWall) {
    GetIn();
    auto& wall = Engine::SceneObject::Create("Wall");
    wall.AddComponent<Engine::BoxCollider>().SetSize({0.3f, 6, 12});
    // The wall is 0.3 thick and centred 1.3 to the left, so it fills the space from 1.15 to 1.45
    // right beside the door and leaves no room to step out.
    wall.GetTransform().SetPositionAndRotation(body.GetTransform().TransformPoint({-1.3f, 0, 0}), body.Rotation());
    player.Press(Key::F);
    ASSERT_TRUE(player.RunUntil([&] { return !player.Own().CurrentControllable(); }, 5));
    player.Run(0.5);
    EXPECT_GT(body.GetTransform().InverseTransformPoint(player.Place()).x, 1.1f);
    // Nobody gets in through it either.
    player.Own().GetTransform().SetPosition(body.GetTransform().TransformPoint({-2, 0, 0}));
    // He now stands behind the wall, 2 to the left of the car's middle. That is close to the door,
    // but the wall is between them.
    player.Run(0.5);
    player.Press(Key::F);
    player.Run(1);
    EXPECT_FALSE(player.Own().CurrentControllable());
}

TEST_F(CarTest, TurnsAwayFromAWallOnceItsDriverLooksElsewhere) {
    GetIn();
    body.GetTransform().SetPositionAndRotation({-20, 0.1f, -24.5f}, Engine::Quaternion::Euler(0, 90, 0));
    auto& wall = Engine::SceneObject::Create("Wall");
    wall.AddComponent<Engine::BoxCollider>().SetSize({0.3f, 6, 12});
    wall.GetTransform().SetPosition({-16, 0, -24.5f});
    player.TurnTo(90);
    player.Hold(Key::W, true);
    // Three seconds of throttle against the wall. The car must stand and not work its way free by
    // itself while he looks straight at it.
    player.Run(3);
    EXPECT_LT(car.Speed(), 1) << "he may want to stand there";
    // W is still held and just the view changes. The car started at z -24.5 and has to be past -18
    // and faster than 20 within six seconds, so it must get off the wall first.
    player.TurnTo(0);
    EXPECT_TRUE(player.RunUntil([&] { return body.Position().z > -18 && car.Speed() > 20; }, 6));
    player.Hold(Key::W, false);
}

TEST_F(CarTest, PressesEnemiesDownAndFriendsAsideButNobodyIntoTheSky) {
    GetIn();
    auto& wall = Engine::SceneObject::Create("Wall");
    wall.AddComponent<Engine::BoxCollider>().SetSize({12, 6, 0.3f});
    for (const auto& other : player.match.Battle().GetPlayers()) {
        Character& victim = *other->ActiveAvatar();
        // Leaves out the driver and the enemies but for the first. What remains is that one enemy
        // and the friends.
        if (&victim == &player.Own() || (&victim != &Enemy() && victim.Team() != player.Own().Team()))
            continue;
        const bool isEnemy = victim.Team() != player.Own().Team();
        const int health = victim.Health()->GetValue();
        const Engine::Transform& place = body.GetTransform();
        wall.GetTransform().SetPositionAndRotation(place.TransformPoint({0, 0, 5}), place.Rotation());
        // Stands 4.3 ahead with the wall at 5, so he is between the bonnet and the wall.
        victim.GetTransform().SetPosition(place.TransformPoint({0.2f, 0, 4.3f}));
        player.Run(0.2);
        float highest = 0;
        for (int i = 0; i < 150; ++i) {
            // The speed is set in every step because the contact would take it away. After 100
            // steps of pushing, 50 at rest follow, so that a late throw upwards shows in highest
            // too.
            body.velocity = place.Forward() * (i < 100 ? 4.0f : 0.0f);
            player.Run(Engine::World::FixedDeltaTime);
            highest = std::max(highest, victim.WorldPosition().y);
        }
        EXPECT_LT(highest, 1.2f) << "on the bonnet at most";
        // Compares two truths: an enemy must have lost health, and a friend must have lost none.
        EXPECT_EQ(victim.Health()->GetValue() < health, isEnemy);
        EXPECT_LT(place.InverseTransformPoint(victim.WorldPosition()).z, 5) << "on this side of the wall";
        // Backs the car off and takes the victim away, or the next one would be put down into a
        // crowded place.
        body.GetTransform().SetPosition(place.TransformPoint({0, 0, -4}));
        victim.GetTransform().SetPosition({0, 0, 20});
    }
}

TEST_F(CarTest, LetsAFriendOutOfANicheThatItFills) {
    GetIn();
    const Engine::Transform& place = body.GetTransform();
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        auto& wall = Engine::SceneObject::Create("Wall");
        // Builds three sides of a niche: a wall 1.45 to the left, one across the end at 5, and one
        // 1.45 to the right. Each is 0.3 thick, so 2.6 units remain between the side walls.
        wall.AddComponent<Engine::BoxCollider>().SetSize(side == 0 ? Vector3(3, 6, 0.3f) : Vector3(0.3f, 6, 8));
        wall.GetTransform().SetPositionAndRotation(place.TransformPoint({side * 1.45f, 0, side == 0 ? 5.0f : 1.0f}),
                                                   place.Rotation());
    }
    Character& mate = Friend();
    mate.GetTransform().SetPosition(place.TransformPoint({0, 0, 4.3f}));
    player.Run(0.2);
    for (int i = 0; i < 100; ++i) {
        // Pushed on in each step, so the car would keep pressing him against the end if he could
        // not get past it.
        body.velocity = place.Forward() * 4;
        player.Run(Engine::World::FixedDeltaTime);
    }
    EXPECT_EQ(mate.Health()->GetValue(), mate.Health()->GetMaxValue());
    // He began at 4.3 in front of the car's middle. With walls on three sides, ending below -2
    // means that he was let through the car itself.
    EXPECT_LT(place.InverseTransformPoint(mate.WorldPosition()).z, -2) << "behind the car";
}

// Other devices see it lie where it fell.
TEST_F(CarTest, AWheelThatItHasLostHitsNobody) {
    // Taking a wheel's health away leaves a loose body with the name Lost, which is looked for
    // below.
    car.GetSceneObject().GetComponentInChildren<VehicleWheel>()->GetComponent<Health>()->SetValue(0, {});
    const auto bodies = Engine::Scenes::FindObjects<Engine::Rigidbody>();
    const auto wheel = std::ranges::find_if(bodies, [](auto* body) { return body->GetSceneObject().name == "Lost"; });
    ASSERT_NE(wheel, bodies.end());
    // The wheel is put one unit beside him and one up and flies at him with 15, so it would reach
    // him in less than 0.1 of the 0.3 seconds.
    Character& victim = Enemy();
    (*wheel)->GetTransform().SetPosition(victim.WorldPosition() + Vector3(1, 1, 0));
    (*wheel)->velocity = {-15, 0, 0};
    player.Run(0.3);
    EXPECT_EQ(victim.Health()->GetValue(), victim.Health()->GetMaxValue());
}

TEST_F(CarTest, BurnsAndThrowsItsDriverOut) {
    GetIn();
    Character& enemy = Enemy();
    player.Own().Player->rating = 3000; // bots spare newcomers
    // A quarter of the health is left, which the car survives. Only the next loss, down to 0,
    // destroys it.
    car.Health().SetValue(car.Health().GetValue() / 4, {&enemy, DamageType::AssaultRifle});
    EXPECT_FALSE(car.IsDead);
    car.Health().SetValue(0, {&enemy, DamageType::AssaultRifle});
    player.Run(1.5);
    EXPECT_TRUE(car.IsDead);
    EXPECT_TRUE(player.Own().Health()->IsDead) << "He sat in the explosion";
    EXPECT_EQ(player.Own().Health()->LastImpactDealer.character.Get(), &enemy);
    // The enemy is credited with the death, but the count for kills by vehicle must stay at 0,
    // since he was not driving it.
    EXPECT_EQ(enemy.Player->CurrentStats()->kills[static_cast<std::size_t>(DamageType::Vehicle)], 0)
        << "That counts only at the wheel";
}

TEST_F(CarTest, SparesTheFriendsOfWhoDestroysIt) {
    GetIn();
    const auto isFriend = [&](const Character* other) {
        return other != &player.Own() && other->Team() == player.Own().Team();
    };
    // Looks up a friend and uses the result at once, so the match needs a second character in the
    // own team.
    car.Health().SetValue(0, {*std::ranges::find_if(player.match.Battle().Characters(), isFriend), DamageType::Pistol});
    EXPECT_TRUE(player.RunUntil([&] { return !player.Own().CurrentControllable(); }, 3)) << "He gets out";
    EXPECT_EQ(player.Own().Health()->GetValue(), player.Own().Health()->GetMaxValue());
}

TEST_F(CarTest, LetsGoOfWhoWasGettingInWhenItBurnt) {
    player.GoTo(-36, -18);
    ASSERT_TRUE(player.GoTo(-39.5f, -23.1f));
    player.Press(Key::F);
    // After 0.1 seconds he has claimed the seat but is still on his way in. Destroying the car
    // must release that claim too, not just somebody who sits.
    player.Run(0.1);
    ASSERT_TRUE(player.Own().CurrentControllable());
    car.Health().SetValue(0, {});
    EXPECT_TRUE(player.RunUntil([&] { return !player.Own().CurrentControllable(); }, 3));
}

// Far away from everything, on a plane of its own.
struct DrivingTest : testing::TestWithParam<float> {
    DrivingTest() { match.Start(); }
    // The test drives it.
    Vehicle& PlaceCar(float slope) {
        // The ground is a box one unit high with its centre at -0.5, so its top passes through the
        // origin. Tilting it by slope turns it about that point, and the car at height 0.1, tilted
        // alike, starts just above it.
        auto& ground = Engine::SceneObject::Create("Ground");
        ground.GetTransform().SetPositionAndRotation({500, 0, 0}, Engine::Quaternion::Euler(slope, 0, 0));
        auto& box = ground.AddComponent<Engine::BoxCollider>();
        box.SetCenter({0, -0.5f, 0});
        box.SetSize({200, 1, 200});
        Engine::SceneObject& car = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/vehicles/Car"),
                                                       Vector3{500, 0.1f, 0}, Engine::Quaternion::Euler(slope, 0, 0));
        // With the seats switched off, none of them can overrule what a test tells the controller.
        for (Controllable* seat : car.GetComponentsInChildren<Controllable>())
            seat->SetEnabled(false);
        return *car.GetComponent<Vehicle>();
    }
    TestMatch match{5};
};

TEST_F(DrivingTest, StandsStillOnASlope) {
    const Engine::Rigidbody& body = PlaceCar(20).Controller().Rigidbody();
    // One second to settle on the springs before the place is noted; sinking in must not count as
    // rolling.
    match.RunUntil([] { return false; }, 1);
    const Vector3 place = body.Position();
    match.RunUntil([] { return false; }, 5);
    EXPECT_LT(Vector3::Distance(body.Position(), place), 0.01f);
    // A sleeping body is no longer moved by the simulation, so the car cannot creep downhill
    // later.
    EXPECT_TRUE(body.IsSleeping());
}

TEST_F(DrivingTest, FallsWhenItsWheelsStandOnAWall) {
    Engine::Rigidbody& body = PlaceCar(0).Controller().Rigidbody();
    auto& wall = Engine::SceneObject::Create("Wall");
    wall.GetTransform().SetPosition({500.5f, 5, 0});
    wall.AddComponent<Engine::BoxCollider>().SetSize({1, 10, 20});
    // The wall's face is at 500.5 - 0.5 = 500. Rolled by 90 degrees the car has its wheels towards
    // it at a distance of 0.05. It must slide down from 3 to below 2, and not be flung far off by
    // its springs.
    body.GetTransform().SetPositionAndRotation({499.95f, 3, 0}, Engine::Quaternion::Euler(0, 0, 90));
    match.RunUntil([] { return false; }, 2);
    EXPECT_LT(body.Position().y, 2);
    EXPECT_GT(body.Position().x, 490);
}

TEST_F(DrivingTest, StandsOnItsWheelsAfterAFall) {
    Engine::Rigidbody& body = PlaceCar(0).Controller().Rigidbody();
    match.RunUntil([] { return false; }, 1);
    // The height at rest on its wheels. After a drop from 5, level or tilted by 25 degrees, the
    // same height within 0.01 shows that it stands on them again.
    const float height = body.Position().y;
    for (const float side : {0.0f, 25.0f}) {
        body.GetTransform().SetPositionAndRotation({500, 5, 0}, Engine::Quaternion::Euler(0, 0, side));
        match.RunUntil([] { return false; }, 4);
        EXPECT_NEAR(body.Position().y, height, 0.01f) << side;
    }
}

// Other tests of this fixture have no parameter and may not call GetParam.
TEST_P(DrivingTest, GoesTheSameWayInFramesOfAnyLength) {
    Vehicle& car = PlaceCar(0);
    // Given once, and in force for the whole drive.
    car.Controller().ApplyInput(1, 0.5f, false);
    // The bound is a little under 4.5 so that rounding in the sum cannot add a frame. All three
    // lengths then cover the same time: 900 steps of 0.005, 300 of 0.015 or 30 of 0.15.
    for (double time = 0; time < 4.499; time += GetParam())
        match.world.Step(GetParam());
    const Engine::Rigidbody& body = car.Controller().Rigidbody();
    EXPECT_NEAR(body.Position().x - 500, 42.9f, 1);
    EXPECT_NEAR(body.Position().z, -2.1f, 1);
    // Above 0.99 the car leans by no more than about 8 degrees.
    EXPECT_GT((body.Rotation() * Vector3::Up()).y, 0.99f);
    EXPECT_EQ(car.Health().GetValue(), car.Health().GetMaxValue());
}
INSTANTIATE_TEST_SUITE_P(Frames, DrivingTest, testing::Values(0.005f, 0.015f, 0.15f));

TEST_F(DrivingTest, AHeadOnCrashCostsByItsSpeed) {
    int before = 0;
    for (const float speed : {3.0f, 10.0f, 18.0f}) {
        Vehicle& car = PlaceCar(0);
        auto& wall = Engine::SceneObject::Create("Wall");
        wall.GetTransform().SetPosition({500, 2, 4});
        wall.AddComponent<Engine::BoxCollider>().SetSize({10, 4, 1});
        match.RunUntil([] { return false; }, 0.5);
        car.Controller().Rigidbody().velocity = {0, 0, speed};
        match.RunUntil([] { return false; }, 1);
        const int loss = car.Health().GetMaxValue() - car.Health().GetValue();
        // Each crash must cost at least twice the one before; the first is compared with 0. The
        // next line sets the upper limit, as none may take half of the health.
        EXPECT_GE(loss, before * 2) << speed;
        EXPECT_LT(loss, car.Health().GetMaxValue() / 2) << speed;
        before = loss;
        Engine::Destroy(&car.GetSceneObject());
        Engine::Destroy(&wall);
        // Lets the destroyed car and wall disappear before the next pair is put in the same place.
        match.RunUntil([] { return false; }, 0.1);
    }
    EXPECT_GT(before, 500);
}

TEST_F(DrivingTest, LosesAnOpenDoorAtAPost) {
    Vehicle& car = PlaceCar(0);
    auto& post = Engine::SceneObject::Create("Post");
    // The post covers 498.6 to 499, which is 1 to 1.4 to the left of the car's middle: in the way
    // of an open left door as the car backs past.
    post.GetTransform().SetPosition({498.8f, 1, -20});
    post.AddComponent<Engine::BoxCollider>().SetSize({0.4f, 2, 0.4f});
    match.RunUntil([] { return false; }, 1);
    VehicleDoor& left = *car.GetSceneObject().GetComponentsInChildren<VehicleDoor>()[0];
    VehicleDoor& right = *car.GetSceneObject().GetComponentsInChildren<VehicleDoor>()[1];
    left.Open(20);
    car.Controller().ApplyInput(-1, 0, false);
    // The post is at -20, so at -30 the car has gone by it completely. The closed door on the
    // right is the control.
    match.RunUntil([&] { return car.Controller().Rigidbody().Position().z < -30; }, 8);
    EXPECT_TRUE(left.IsBroken());
    EXPECT_FALSE(right.IsBroken());
}

TEST_F(DrivingTest, LosesItsDoorsInABlast) {
    const Vehicle& car = PlaceCar(0);
    match.RunUntil([] { return false; }, 1);
    auto& blast = Engine::SceneObject::Create("Blast").AddComponent<Explodable>();
    // The settings are filled in by field name from JSON, before the explosion that uses them.
    Engine::FromJson(Engine::Json::Parse(R"({"_radius": 5, "_castRadius": 5, "_force": 2})"), blast);
    // The blast is 3 ahead of the car and half a unit up, well within its radius of 5. Two seconds
    // later both doors have to lie below 0.6.
    blast.Explode(car.WorldPosition() + Vector3(0, 0.5f, 3), {}, nullptr);
    match.RunUntil([] { return false; }, 2);
    for (const VehicleDoor* door : car.GetSceneObject().GetComponentsInChildren<VehicleDoor>())
        EXPECT_LT(door->WorldPosition().y, 0.6f) << "on the ground";
}

TEST(CarOnlineTest, TwoRideTogether) {
    // Three names take part, but just two of them join as clients.
    OnlineMatch match(Data::LevelId(terminal), {"Kim", "Bot", "Eve"});
    match.Join("Kim").hasScreen = true;
    match.Join("Eve");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    constexpr int car = 1;
    // Called inside On each time, so World is that of the server or the client whose turn it is.
    const auto placeOf = [](int id) {
        return Vexnet::NetworkEnviroment::World().GetObject(id)->WorldPosition();
    };
    // The ids are those of the network, so an id asked of one client finds the same character on
    // the server and on the other client.
    std::vector<int> riders;
    for (auto& client : match.clients)
        riders.push_back(
            client->On([](BattleManager& battle) { return battle.LocalCharacter()->NetworkIdentity()->objectId; }));
    // Moved on the server, from which the clients learn of it during the next half second. One
    // stands on either side of the car.
    match.server->On([&](auto*) {
        Vexnet::NetworkEnviroment::World().GetObject(riders[0])->GetTransform().SetPosition({-39, 0, -23.1f});
        Vexnet::NetworkEnviroment::World().GetObject(riders[1])->GetTransform().SetPosition({-39, 0, -25.9f});
    });
    match.Run(0.5);
    // They get in one after the other, with 1.2 seconds for each, so the first to press takes his
    // seat before the second chooses one.
    for (auto& client : match.clients) {
        client->action.contextButton = true;
        match.Run(1.2);
    }
    match.clients[0]->input.speed = 1;
    match.RunUntil(
        [&] {
            const Vector3 place = match.server->On([&](auto*) { return placeOf(car); });
            // Worked out anew from the server's place of the car, so the driver corrects his
            // course towards (-20, -25) as he goes.
            match.clients[0]->input.direction = PlayedByHand::YawTo(place, -20, -25);
            return place.x > -25;
        },
        8);
    match.clients[0]->input.speed = 0;
    // With the throttle at 0 the car comes to rest and the clients catch up, so that a delay on
    // the way does not pass for a difference of place.
    match.Run(3);
    const Vector3 place = match.server->On([&](auto*) { return placeOf(car); });
    EXPECT_GT(place.x, -25);
    // Each client must see the car within 0.1 of where the server has it and both riders within 1
    // of that.
    for (auto& client : match.clients)
        client->On([&](BattleManager& battle) {
            EXPECT_LT(Vector3::Distance(placeOf(car), place), 0.1f);
            for (int rider : riders)
                EXPECT_LT(Vector3::Distance(placeOf(rider), place), 1);
            EXPECT_TRUE(battle.LocalCharacter()->InsideControllable());
        });
    // Asked of the first client alone, as it is the one that was given a screen.
    match.clients[0]->On([](BattleManager&) {
        EXPECT_TRUE(GameCamera::Current()->Camera()->opening.covers.empty()) << "the car is seen cut open";
    });
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}
