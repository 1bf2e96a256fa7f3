/*
 * Tests how bots decide, first on single agents and then in matches. The agents are built from
 * JSON and scored at a given aggression, so their results can be worked out by hand. The match
 * tests pick a seed and a level, arrange a scene, often by taking the health of everybody who
 * would disturb it, and watch what the bots do. RunUntil drives them: it tells whether its
 * condition came true within the given seconds, and with a condition that is always false it just
 * lets time pass.
 */
#include "battle/BattleEntity.h"
#include "battle/TestMatch.h"
#include "bots/AIConfig.h"
#include "bots/AbstractBehaviour.h"
#include "bots/navigation/NavigationManager.h"
#include "bots/utility/AIAgent.h"
#include "bots/utility/AIContext.h"
#include "bots/utility/CharacterExtensions.h"
#include "bots/utility/UtilityAIBehaviour.h"
#include "characters/BattleLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/vehicles/MachineGun.h"
#include "characters/vehicles/Vehicle.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"
#include "engine/TestWorld.h"
#include "engine/assets/ContentReader.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"

#include <gmock/gmock.h>

#include <map>

using namespace Game;
using namespace Game::AI;
using Engine::Vector3;
using testing::IsEmpty;

namespace {

// Scores come from the aggression, which is simply a number of the context.
struct UtilityAITest : testing::Test {
    // Takes the JSON list of actions and reads it into the agent as content would. Init ties the
    // agent to the container, which must happen before Think.
    AIAgent& Agent(const std::string& actions) {
        auto& agent = Engine::SceneObject::Create("Agent").AddComponent<AIAgent>();
        Engine::ContentReader("agent").ReadFields(Engine::Json::Parse("{\"_actions\": " + actions + "}"),
                                                  AIAgent::StaticType, &agent);
        agent.Init(container);
        return agent;
    }
    void Think(AIAgent& agent, float aggression) {
        AIContext context;
        context.aggression = aggression;
        // The properties have to be evaluated before the agent updates, or it would score its
        // actions by the values of the last call.
        container.EvaluateProperties(context);
        agent.UpdateAgent();
    }

    TestWorld world;
    AIPropertiesContainer container;
};

TEST_F(UtilityAITest, ActionsWeighTheirConsiderations) {
    // Each list is judged at an aggression of 0.5.
    const std::string half = R"({"_propertyType": "Aggression"})";
    // The curve has one key and gives 1 at any aggression, and the weight makes it 2. Without a
    // curve, as in the one above, the score is the aggression itself.
    const std::string two = R"({"_propertyType": "Aggression", "_weight": 2, "_utilityCurve": {"keys": [[0, 1]]}})";
    const std::string off = R"({"_propertyType": "Aggression", "_enabled": false})";
    // At an aggression of 0.5 this condition holds and the next one, with 0.4, does not. One that
    // holds leaves the average of the others as it is. One that fails brings the whole action to
    // 0, even under Maximum.
    const std::string yes = R"({"_propertyType": "Aggression", "_type": "Boolean", "_true": 0.5})";
    const std::string no = R"({"_propertyType": "Aggression", "_type": "Boolean", "_true": 0.4})";
    const std::string zero = R"({"_propertyType": "Aggression", "_utilityCurve": {"keys": [[0, 0]]}})";
    // Has the same curve as zero, which merely lowers an average: 0.5 and 0 give 0.25. With the
    // veto, 2 and 0 give 0 instead of 1.
    const std::string veto =
        R"({"_propertyType": "Aggression", "_canVeto": true, "_utilityCurve": {"keys": [[0, 0]]}})";
    // The first case is (0.5 + 2) / 2 = 1.25. A consideration that is switched off is left out of
    // the average, so 0.5 stays 0.5, but it brings the Minimum to 0.
    const struct {
        const char* method;
        std::string considerations;
        float score;
    } cases[] = {
        {"Average", half + "," + two, 1.25f},  {"Average", half + "," + yes, 0.5f}, {"Average", half + "," + off, 0.5f},
        {"Average", half + "," + zero, 0.25f}, {"Average", two + "," + veto, 0},    {"Average", two + "," + no, 0},
        {"Maximum", half + "," + two, 2},      {"Maximum", two + "," + no, 0},      {"Minimum", half + "," + two, 0.5f},
        {"Minimum", two + "," + off, 0},
    };
    for (const auto& [method, considerations, score] : cases) {
        AIAgent& agent = Agent(std::string(R"([{"_type": "Dash", "_calculationMethod": ")") + method +
                               R"(", "_considerations": [)" + considerations + "]}]");
        Think(agent, 0.5f);
        EXPECT_FLOAT_EQ(agent.GetActionScore(AIAction::Type::Dash), score) << method << " " << considerations;
    }
}

TEST_F(UtilityAITest, TheTopActionIsLeftOnlyForAClearlyBetterOne) {
    // MoveToBase scores 0.5 at any aggression, and its inertia lets it hold out up to 0.625 once
    // it is on top. The other two score the aggression itself, so they always tie and Dash wins as
    // the first of them.
    AIAgent& agent = Agent(R"([
        {"_type": "MoveToBase", "_actionInertia": 0.125,
         "_considerations": [{"_propertyType": "Aggression", "_utilityCurve": {"keys": [[0, 0.5]]}}]},
        {"_type": "Dash", "_considerations": [{"_propertyType": "Aggression"}]},
        {"_type": "StandAttacking", "_considerations": [{"_propertyType": "Aggression"}]}])");
    const auto top = [&](float aggression) {
        Think(agent, aggression);
        return agent.TopAction->ActionType();
    };
    EXPECT_EQ(top(0.5f), AIAction::Type::MoveToBase) << "the first of equal ones";
    EXPECT_TRUE(agent.ActionIsNew);
    // 0.5 + 0.125 is just reached, and a tie does not replace the action on top. At 0.63 it is
    // exceeded.
    EXPECT_EQ(top(0.625f), AIAction::Type::MoveToBase);
    EXPECT_FALSE(agent.ActionIsNew);
    EXPECT_EQ(top(0.63f), AIAction::Type::Dash);
    const std::vector<ListAction>& shown = agent.EvaluateListActions();
    EXPECT_EQ(shown.at(0).Label(), "MoveToBase - 0.50") << "without its inertia";
    EXPECT_FALSE(shown.at(0).IsSelected());
    EXPECT_TRUE(shown.at(1).IsSelected());
    EXPECT_EQ(shown.at(1).Properties().at(0).Label(), "0.63 - Aggression");
    // Its only action scores 0 at an aggression of 0, and such an action is not chosen, so there
    // is none on top.
    AIAgent& idle = Agent(R"([{"_type": "Dash", "_considerations": [{"_propertyType": "Aggression"}]}])");
    Think(idle, 0);
    EXPECT_EQ(idle.TopAction, nullptr);
}

// A match in which every bot has this mind.
struct UtilityMatch : TestMatch {
    explicit UtilityMatch(std::uint64_t seed, std::string_view level = "Yard", Loadouts loadouts = Loadouts::Test)
        : TestMatch(seed, true, level, loadouts) {
        // Set before the match starts, and for all entries of the table, so whichever bots are
        // drawn get this mind.
        auto* mind = Engine::Assets::Load<AbstractBehaviour>("templates/bots/Utility");
        for (AIConfig::BotData& bot : AIConfig::Instance().bots)
            bot.ai = mind;
    }
};

class UtilityBots : public testing::TestWithParam<int> {};
// The end of the range is left out, so the seeds are 1 to 5.
INSTANTIATE_TEST_SUITE_P(Seeds, UtilityBots, testing::Range(1, 6));

TEST_P(UtilityBots, FightAWholeMatch) {
    UtilityMatch match(static_cast<std::uint64_t>(GetParam()), "Yard", Loadouts::Shipped);
    ASSERT_TRUE(match.Start());
    struct Watched {
        Vector3 place;
        double since = 0;
    };
    // An entry begins at the origin at time 0 and takes on the character's real place when it is
    // first seen more than 0.5 m from there.
    std::map<const Character*, Watched> watched;
    double longest = 0;
    ASSERT_TRUE(match.RunUntil(
        [&] {
            for (const Character* character : match.Battle().Characters()) {
                const Vector3& place = character->WorldPosition();
                Watched& last = watched[character];
                // The place is kept until the character is more than 0.5 m away from it, so slow
                // walking adds up and counts as moving, while trembling on the spot does not. The
                // time also starts afresh for whoever is no valid target and after the end of the
                // game.
                if (Vector3::Distance(place, last.place) > 0.5f || !CharacterExtensions::IsValidTarget(character) ||
                    match.Battle().IsGameFinished)
                    last = {place, match.world.clock.time};
                longest = std::max(longest, match.world.clock.time - last.since);
            }
            return match.result.has_value();
        },
        500));
    EXPECT_LT(longest, 60) << "somebody stands still";
    // The smaller score must be above 0, so both teams have to score.
    EXPECT_GT(std::min(match.result->GangScore, match.result->SwatScore), 0);
    EXPECT_THAT(match.complaints, IsEmpty());
}

TEST(UtilityBotsTest, GoForWhatTheModeIsAbout) {
    for (const char* level : {"HarborPoint", "HarborCase"}) {
        UtilityMatch match(2, level);
        ASSERT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 900)) << level;
        // The better team must have more than the limit for kills, which is the test's sign that
        // it played for the objective.
        EXPECT_GT(std::max(match.result->GangScore, match.result->SwatScore),
                  GameplayConfig::Instance().deathmatchSettings.KillScoreMaxValue())
            << level;
        EXPECT_THAT(match.complaints, IsEmpty());
    }
}

TEST(UtilityBotsTest, DefendersDoNotHuntWhoStandsWhereTheAttackersComeBack) {
    TestMatch match(4, false, "HarborControl");
    ASSERT_TRUE(match.Start());
    const Character& player = *match.Battle().LocalCharacter();
    // Once a second each living enemy counts as one look, and as near when he is within 15 m of
    // the player.
    int looks = 0, near = 0;
    for (int second = 0; second < 60; ++second) {
        match.RunUntil([] { return false; }, 1);
        for (const Character* character : match.Battle().Characters()) {
            if (character->Team() == player.Team() && character != &player) {
                // Repeated every second, because those who fell may be back.
                character->Health()->ForceSetValue(0, {}); // so there is nobody else to fight
            } else if (character != &player && CharacterExtensions::IsValidTarget(character)) {
                ++looks;
                near += Vector3::Distance(character->WorldPosition(), player.WorldPosition()) < 15;
            }
        }
    }
    // Less than one look in fifty may be near. Without any looks 0 < 0 fails, so the test can't
    // pass for want of enemies.
    EXPECT_LT(near * 50, looks) << near << " of " << looks;
}

TEST(UtilityBotsTest, StandStillWhereTheyWantedToGo) {
    TestMatch match(1, false, "HarborPoint");
    ASSERT_TRUE(match.Start());
    const Character& player = *match.Battle().LocalCharacter();
    const Character* bot = nullptr;
    float yaw = 0, turned = 0; // degrees
    // 300 looks of 0.1 s make 30 seconds. The first 20 are for the walk to the point.
    for (int look = 0; look < 300; ++look) {
        match.RunUntil([] { return false; }, 0.1);
        for (const Character* character : match.Battle().Characters()) {
            // Keeps the first living enemy for the whole test. One has to be there at the first
            // look, since the bot is used right after this loop.
            if (!bot && character->Team() != player.Team() && CharacterExtensions::IsValidTarget(character))
                bot = character;
            if (character != bot && character != &player)
                character->Health()->ForceSetValue(0, {}); // so there is nobody to fight
        }
        // Stores the new angle and hands back the one of the look before.
        const float last = std::exchange(yaw, bot->GetTransform().Rotation().EulerAngles().y);
        // The remainder takes the short way round the circle: from 359 to 1 degree is 2, not 358.
        // The 99 looks that count may add up to 1000 degrees, about 10 for each.
        if (look > 200) // it has come to the point
            turned += std::abs(std::remainder(yaw - last, 360.0f));
    }
    EXPECT_LT(turned, 1000);

    // Both places are kept, as the player is moved on purpose and the bot may walk when it sees
    // him.
    const Vector3 place = player.WorldPosition(), point = bot->WorldPosition();
    player.GetTransform().SetPosition(bot->WorldPosition() + Vector3(-5, 0, -5));
    match.RunUntil([] { return false; }, 1);
    const Vector3 ahead = bot->GetTransform().Forward();
    // Exactly towards the player both parts are -0.71 and their sum is -1.41. Below -1 means that
    // the bot looks less than 45 degrees past him.
    EXPECT_LT(ahead.x + ahead.z, -1) << "at the player";
    player.GetTransform().SetPosition(place);
    bot->GetTransform().SetPosition(point);
    match.RunUntil([] { return false; }, 1);
    // With the player gone the bot must still look within about 37 degrees of where he stood.
    EXPECT_GT(Vector3::Dot(bot->GetTransform().Forward(), ahead), 0.8f) << "he may come back";
}

TEST(UtilityBotsTest, PassWhoeverStandsInTheirWay) {
    TestMatch match(1, false, "HarborPoint");
    ASSERT_TRUE(match.Start());
    const Character& player = *match.Battle().LocalCharacter();
    const Character* bot = nullptr;
    Vector3 way;
    ASSERT_TRUE(match.RunUntil(
        [&] {
            for (const Character* character : match.Battle().Characters())
                if (character != &player && character->Team() == player.Team() && character->PBController()) {
                    way = character->PBController()->Velocity();
                    // Faster than 3 m/s and almost without speed along z, so the walk runs along
                    // the x axis.
                    if (way.Magnitude() > 3 && std::abs(way.z) < 0.002f) // straight on
                        bot = character;
                }
            return bot != nullptr;
        },
        10));
    // Close enough that the bot has no time to plan a wide way round.
    player.GetTransform().SetPosition(bot->WorldPosition() + way.Normalized() * 0.9f);
    const auto isPast = [&] {
        // Measures only along the direction of the walk, so stepping aside is allowed. It starts
        // at -0.9 and has to exceed 0.5, which makes 1.4 m in at most 2 seconds.
        return Vector3::Dot(bot->WorldPosition() - player.WorldPosition(), way.Normalized()) > 0.5f;
    };
    EXPECT_TRUE(match.RunUntil(isPast, 2));
}

TEST(UtilityBotsTest, WaitWhereTheyWantedToGoUntilThePointOpens) {
    UtilityMatch match(5, "HarborPoint");
    ASSERT_TRUE(match.Start());
    // Collects where each mind wants to go. The lists are compared place by place, so the same
    // minds must be found in the same order both times.
    const auto goals = [] {
        std::vector<Vector3> places;
        for (const auto* mind : Engine::Scenes::FindObjects<UtilityAIBehaviour>())
            places.push_back(mind->AIContext().objectivePosition);
        return places;
    };
    // The goals are taken 7 seconds into the match and must be exactly the same a second later.
    match.RunUntil([] { return false; }, 7);
    const std::vector<Vector3> before = goals();
    match.RunUntil([] { return false; }, 1);
    EXPECT_EQ(goals(), before);
}

TEST(UtilityBotsTest, WhoeverIsHurtHidesFromHisEnemy) {
    TestMatch match(5, false);
    ASSERT_TRUE(match.Start());
    Character& player = *match.Battle().LocalCharacter();
    Character* bot = nullptr;
    // Leaves one living enemy as the bot. Everybody else but the player falls, so nobody else
    // gives him a reason to hide.
    for (Character* character : match.Battle().Characters()) {
        if (character->Team() != player.Team() && CharacterExtensions::IsValidTarget(character) && !bot)
            bot = character;
        else if (character != &player)
            character->Health()->ForceSetValue(0, {});
    }
    // Tries the points within 30 m, and the last one from which the player is in sight is where
    // the bot stays.
    for (const NavigationPoint* point : NavigationManager::Instance()->GetPointsInCircle(player.WorldPosition(), 30))
        if (CharacterExtensions::IsInSight(point->Position(), player))
            bot->GetTransform().SetPosition(point->Position());
    // A fifth of the full health makes him count as hurt.
    bot->Health()->ForceSetValue(bot->Health()->GetMaxValue() / 5, {});
    // If no point was in sight, the bot would be hidden from the start and the wait below would
    // prove nothing.
    ASSERT_TRUE(CharacterExtensions::IsInSight(bot->WorldPosition(), player));
    EXPECT_TRUE(match.RunUntil([&] { return !CharacterExtensions::IsInSight(bot->WorldPosition(), player); }, 4));
    match.RunUntil([] { return false; }, 0.5);
    EXPECT_FALSE(CharacterExtensions::IsInSight(bot->WorldPosition(), player)) << "and stays there";
}

// He plays for somebody who left, with what that one brought along.
TEST(UtilityBotsTest, WhoeverCarriesAGunThatIsShotByHandTakesTheOther) {
    TestMatch match(5);
    ASSERT_TRUE(match.Start());
    Character& bot = *match.Battle().LocalCharacter();
    // The match has already equipped the character, so the new weapon counts only after OnStart
    // and OnRevive have run again.
    bot.battleLogic->spawnData.primaryWeapon = {.id = Data::WeaponId(12)};
    int nextId = 1500;
    bot.weapon->OnStart(nextId);
    bot.weapon->OnRevive();
    // Makes sure that the gun in hand is one shot by hand, or the wait below would be over at
    // once.
    ASSERT_TRUE(bot.weapon->ActiveWeapon()->IsManualShooting());
    EXPECT_TRUE(match.RunUntil([&] { return !bot.weapon->ActiveWeapon()->IsManualShooting(); }, 2));
}

// As those who stand in for players who have left.
TEST(UtilityBotsTest, DriveOnAndWaitNeitherBehindAMountedGunNorInAParkedCar) {
    TestMatch match(1, true, "Terminal");
    ASSERT_TRUE(match.Start());
    match.RunUntil([] { return false; }, 0.3);
    // Puts the bot at the entrance with the given index, lets a moment pass there and only then
    // has it enter. Tells whether it sat inside within 2 seconds.
    const auto enter = [&](Character& bot, const Engine::Component& machine, std::size_t seat) {
        ControllableEntrance& entrance =
            *machine.GetSceneObject().GetComponentsInChildren<ControllableEntrance>(true)[seat];
        bot.GetTransform().SetPosition(entrance.WorldPosition());
        match.RunUntil([] { return false; }, 0.1);
        bot.controllable->EnterControllable(entrance, true);
        return match.RunUntil([&] { return bot.InsideControllable(); }, 2);
    };
    // Waits up to 4 seconds. Where the answer is to be no, this is also the time during which the
    // others must stay seated.
    const auto getsOut = [&](const Character& bot) {
        return match.RunUntil([&] { return !bot.InsideControllable(); }, 4);
    };
    Character& own = *match.Battle().LocalCharacter();
    const auto& players = match.Battle().GetPlayers();
    // Any other player of the same team will do. There has to be one, as the result of the search
    // is used unchecked.
    Character& driver = *(*std::ranges::find_if(players, [&](const auto& player) {
                             return player->teamId == own.Team() && player->ActiveAvatar() != &own;
                         }))->ActiveAvatar();
    ASSERT_TRUE(enter(own, *Engine::Scenes::FindObject<MachineGun>(), 0));
    EXPECT_TRUE(getsOut(own));
    const Vehicle& car = *Engine::Scenes::FindObject<Vehicle>();
    ASSERT_TRUE(enter(driver, car, 0));
    ASSERT_TRUE(enter(own, car, 1));
    // The four seconds pass with both in the car. The driver stays at the wheel, and so the
    // passenger has no reason to leave either.
    EXPECT_FALSE(getsOut(driver));
    EXPECT_TRUE(own.InsideControllable());
    // With the driver gone the car is parked, which is what makes the passenger get out.
    driver.controllable->LeaveAtOnce();
    EXPECT_TRUE(getsOut(own));
}

TEST(NavigationManagerTest, PointsTellWhoHoldsThem) {
    TestMatch match(3);
    ASSERT_TRUE(match.Start());
    NavigationManager& navigation = *NavigationManager::Instance();
    const auto characters = match.Battle().Characters();
    const Vector3 place = navigation.GetNavigationPoints().front()->Position();
    std::vector<Character*> swat;
    for (Character* character : characters) {
        // Far away from the point, so that only the two put back below can influence it.
        character->GetTransform().SetPosition({200, 0, 200});
        if (character->Team() == TeamId::SWAT && CharacterExtensions::IsValidTarget(character))
            swat.push_back(character);
    }
    // The next lines use the first two entries.
    ASSERT_GE(swat.size(), 2u);
    swat[0]->GetTransform().SetPosition(place);
    swat[1]->GetTransform().SetPosition(place);
    // Takes the bases out of the sum, so that it comes from the characters alone. With an update
    // time of 0 the call below need not wait for its turn. Both must be set before it.
    AIConfig::Instance().navigationSettings.homeBaseInfluence = 0;
    AIConfig::Instance().navigationSettings.influenceUpdateTime = 0;
    navigation.UpdateInfluence(nullptr);
    const NavigationPoint& held = *navigation.GetPointsInCircle(place, 0.1f).front();
    EXPECT_FLOAT_EQ(held.GetTeamInfluence(TeamId::SWAT), 1);
    // Two characters right on the point bring 1 each, which the sum shows, while the team's own
    // influence stands at 1. For the other team the same point is as unsafe as can be expected of
    // it, at -1.
    EXPECT_FLOAT_EQ(held.SumInfluence, 2);
    EXPECT_FLOAT_EQ(held.GetTeamSafety(TeamId::GANG), -1);
    EXPECT_EQ(navigation.GetSafePointInRadius(*swat[0], 60), &held);
    // A team that has no base here gets no point, and callers have to be ready for null.
    EXPECT_EQ(navigation.GetSafePointOnBase(TeamId::ZOMBIE), nullptr);
}

} // namespace
