#include "account/Account.h"
#include "battle/BattleManager.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "content/battle/LevelData.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "session/ClientManager.h"
#include "ui/ServedMenus.h"
#include "ui/battle/intel/IntelScreen.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <cmath>
#include <map>
#include <queue>

using namespace Game;
using Engine::GamepadAxis;
using Engine::MoveDirection;
using Engine::SceneObject;
using Engine::Selectable;
using enum Engine::GamepadButton;
using testing::Contains;
using testing::HasSubstr;

namespace {

constexpr MoveDirection everyWay[] = {MoveDirection::Left, MoveDirection::Up, MoveDirection::Right,
                                      MoveDirection::Down};

Engine::GamepadButton ButtonFor(MoveDirection direction) {
    return direction == MoveDirection::Left    ? DpadLeft
           : direction == MoveDirection::Up    ? DpadUp
           : direction == MoveDirection::Right ? DpadRight
                                               : DpadDown;
}

std::string PathOf(const SceneObject& object) {
    const Engine::Transform* parent = object.GetTransform().GetParent();
    return (parent ? PathOf(parent->GetSceneObject()) + "/" : "") + object.name;
}

// The way by arrows to everything that can be reached so.
std::map<Selectable*, std::vector<MoveDirection>> WaysFrom(Selectable& start) {
    std::map<Selectable*, std::vector<MoveDirection>> ways{{&start, {}}};
    for (std::queue<Selectable*> next({&start}); !next.empty(); next.pop())
        for (const MoveDirection direction : everyWay)
            if (Selectable* neighbour = next.front()->FindNeighbour(direction); neighbour && !ways.contains(neighbour)) {
                ways[neighbour] = ways[next.front()];
                ways[neighbour].push_back(direction);
                next.push(neighbour);
            }
    return ways;
}

// Everything is done with a gamepad.
struct GamepadTest : ServedMenus {
    GamepadTest() {
        Engine::Input::TellGamepad(1, "Pad");
        // One that was played before.
        Press(LeftStick);
        Push(GamepadAxis::LeftX, 1, 0.05);
        Settle();
    }

    static SceneObject* Selected() { return Engine::EventSystem::Current()->Selected(); }
    // The end of its path; with the frame around it.
    static std::string Framed() { return Selected() ? PathOf(*Selected()) : ""; }

    void Push(GamepadAxis axis, float value, double seconds) {
        Engine::Input::TellAxis(axis, value);
        world.Run(seconds);
        Engine::Input::TellAxis(axis, 0);
        world.Step();
    }
    // By the arrows, on the shortest way.
    void GoTo(std::string_view name) {
        ASSERT_TRUE(Selected());
        const auto ways = WaysFrom(*Selected()->GetComponent<Selectable>());
        std::string others;
        for (const auto& [target, way] : ways) {
            const std::string path = PathOf(target->GetSceneObject());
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
    bool Reach(std::string_view screen, double seconds = 20) {
        const bool isThere = RunUntil([&] { return Screen() == screen && !UIManager::Instance()->IsBusy(); }, seconds);
        Settle();
        return isThere;
    }
};

} // namespace

// From the start to a match, to the shop, and back to the start.
TEST_F(GamepadTest, AnEvening) {
    EXPECT_THAT(Framed(), testing::EndsWith("PlayButton/Main"));

    // Another map than the first one.
    GoTo("StartScreen/Play");
    Press(South);
    ASSERT_EQ(Screen(), "IntelScreen");
    EXPECT_THAT(Framed(), testing::EndsWith("IntelScreen/Play"));
    GoTo("Next");
    Press(South);
    Press(East);
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_THAT(Framed(), testing::EndsWith("StartScreen/Play")) << "back where he was";
    Press(South);
    Press(South);
    ASSERT_TRUE(Reach("GameScreen"));

    // A half turn by a full stick.
    const Character& own = *BattleManager::Instance()->LocalCharacter();
    ASSERT_TRUE(RunUntil([] { return BattleManager::Instance()->IsGameStarted; }, 20));
    const Engine::Vector3 start = own.WorldPosition();
    Push(GamepadAxis::LeftY, 1, 1);
    EXPECT_GT(Engine::Vector3::Distance(own.WorldPosition(), start), 2);
    Press(East);
    EXPECT_EQ(Dialog(), "") << "it crouches";
    Press(Start);
    EXPECT_EQ(Dialog(), "Leave the match?");
    Press(East);
    EXPECT_EQ(Dialog(), "");

    BattleManager::Instance()->FinishBattle(TeamId::GANG);
    ASSERT_TRUE(Reach("GameResultScreen"));
    EXPECT_THAT(Framed(), testing::EndsWith("Continue"));
    Press(South);
    EXPECT_EQ(Screen(), "StartScreen");
}

// However many pictures a second are drawn.
TEST_F(GamepadTest, TurningTakesItsTime) {
    GoTo("StartScreen/Play");
    Press(South);
    Press(South);
    ASSERT_TRUE(Reach("GameScreen"));
    ASSERT_TRUE(RunUntil([] { return BattleManager::Instance()->IsGameStarted; }, 20));
    const Character& own = *BattleManager::Instance()->LocalCharacter();
    const auto turn = [&](int pictures) {
        const float before = own.input->Direction();
        Engine::Input::TellAxis(GamepadAxis::RightX, 1);
        for (int i = 0; i < pictures; ++i)
            world.Step(1.0 / pictures);
        Engine::Input::TellAxis(GamepadAxis::RightX, 0);
        world.Step();
        return std::abs(Engine::Mathf::DeltaAngle(before, own.input->Direction()));
    };
    const float usual = turn(60);
    EXPECT_GT(usual, 90);
    EXPECT_NEAR(turn(30), usual, 8);
    EXPECT_NEAR(turn(144), usual, 8);
}
