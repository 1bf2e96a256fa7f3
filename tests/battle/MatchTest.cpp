/*
 * Plays whole matches in a test world and checks them from outside. The first tests reduce the
 * state of a match to one hash and compare runs that may differ in seed, in being watched or in
 * smooth display, since the rules must not depend on the last two. Others follow complete matches
 * step by step for characters that stand still or leave the level, steer the local character
 * through an input handler, or start with an extreme loadout. They build a TestMatch, set what is
 * special, and then let it run.
 */
#include "account/LoadoutActions.h"
#include "battle/BattleEntity.h"
#include "battle/TestMatch.h"
#include "characters/BattleLogic.h"
#include "characters/InputLogic.h"
#include "characters/input/IInputHandler.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/heroes/HeroData.h"
#include "engine/graphics/Display.h"
#include "engine/physics/Physics.h"
#include "engine/physics/SeenMovement.h"
#include "engine/ui/EventSystem.h"
#include "ui/battle/GameScreen.h"
#include "weapons/AbstractWeapon.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <map>

using namespace Game;
using Engine::Vector3;
using testing::IsEmpty;

namespace {

// Takes up the bytes one after another, so their order counts as well as their values. The product
// wraps around at 64 bits, which is well defined for unsigned numbers. Passing the result in again
// as hash chains several blocks.
std::uint64_t Add(std::uint64_t hash, const void* data, std::size_t size) {
    const auto* bytes = static_cast<const unsigned char*>(data);
    for (std::size_t i = 0; i < size; ++i)
        hash = (hash ^ bytes[i]) * 1099511628211ull;
    return hash;
}

// Everything that a player could notice of how the match stands.
std::uint64_t HashOf(BattleManager& battle) {
    std::uint64_t hash = 14695981039346656037ull;
    for (const Character* character : battle.Characters()) {
        // The raw bytes of the position go in, so the slightest drift in a float changes the hash.
        // The order of Characters() counts as well.
        const Vector3 position = character->WorldPosition();
        const int values[] = {character->Health()->GetValue(), character->weapon->PrimaryWeapon()->syncData.ammoAmount,
                              character->Player->Score};
        hash = Add(Add(hash, &position, sizeof position), values, sizeof values);
    }
    return hash;
}

std::uint64_t HashAfter(std::uint64_t seed, double seconds, bool isSeen = false, const char* level = "Yard") {
    TestMatch match(seed, true, level);
    // Set either way, so the run does not hang on what the display held before. It has to come
    // before RunUntil(), whose condition never holds and which therefore lasts the full time.
    Engine::Display::Current().isWatched = isSeen;
    if (isSeen)
        Engine::Physics::ShowExtras();
    match.RunUntil([] { return false; }, seconds);
    return HashOf(match.Battle());
}

} // namespace

TEST(Match, TheSameSeedPlaysTheSameMatch) {
    const std::uint64_t first = HashAfter(7, 40);
    EXPECT_EQ(first, HashAfter(7, 40));
    // Another seed must differ, or a hash that misses the match altogether would pass the check
    // above.
    EXPECT_NE(first, HashAfter(8, 40));
}

// The dead fall only where somebody looks, also among crates and cars.
TEST(Match, ItIsTheSameWhetherOrNotSomebodyLooks) {
    for (const char* level : {"Yard", "Terminal"})
        EXPECT_EQ(HashAfter(7, 60, false, level), HashAfter(7, 60, true, level)) << level;
}

// It moves evenly on every screen, and the rules know nothing of that.
TEST(Match, ItIsTheSameHoweverItIsSeen) {
    const auto play = [](bool isSeenBetweenSteps) {
        TestMatch match(7);
        // The one thing that differs between the two runs; both open the same screen and take the
        // same steps.
        Engine::SeenMovement::Current().isOn = isSeenBetweenSteps;
        match.Start();
        Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
        UI::GameScreen::OpenAlone("templates/hud/GameScreen");
        // Counts 30 seconds on the clock of the match, about 4320 steps of 1/144 s.
        for (const double end = match.world.clock.time + 30; match.world.clock.time < end;)
            match.world.Step(1 / 144.0);
        // Has to come before HashOf(), which reads the characters' positions: what was moved for
        // the eye must not get into the hash.
        Engine::SeenMovement::Current().PutBack();
        return HashOf(match.Battle());
    };
    EXPECT_EQ(play(false), play(true));
}

class WholeMatch : public testing::TestWithParam<int> {};
// Range() leaves out its end, so the seeds are 1 to 20.
INSTANTIATE_TEST_SUITE_P(Seeds, WholeMatch, testing::Range(1, 21));

TEST_P(WholeMatch, EndsByItsRulesWithEverybodyInPlay) {
    TestMatch match(static_cast<std::uint64_t>(GetParam()), true, "Yard", Loadouts::Shipped);
    ASSERT_TRUE(match.Start());
    // Where a character was when his time last started afresh, and when that was. Distance is
    // measured from that place and not from the last step, so slow walking adds up: two stretches
    // of 0.3 in one direction make 0.6 and renew the entry.
    struct Watched {
        Vector3 place;
        double since = 0;
    };
    std::map<const Character*, Watched> watched;
    const bool isOver = match.RunUntil(
        [&] {
            if (match.result)
                return true;
            for (const Character* character : match.Battle().Characters()) {
                const Vector3& place = character->WorldPosition();
                Watched& last = watched[character];
                // The dead, those without an active avatar and everybody after the end are renewed
                // at each step, so their 60 seconds begin when they are back in play.
                if (Vector3::Distance(place, last.place) > 0.5f || !character->battleLogic->sync.isActiveAvatar ||
                    character->Health()->IsDead || match.Battle().IsGameFinished)
                    last = {place, match.world.clock.time};
                EXPECT_LT(match.world.clock.time - last.since, 60) << character->battleLogic->Name << " stands still";
                // Also fails for a coordinate that is not a number, since no such comparison
                // holds.
                EXPECT_LT(std::abs(place.x) + std::abs(place.y) + std::abs(place.z), 60) << "outside the level";
            }
            // Ends the run at the first failure, which would otherwise be reported again at each
            // step. The result is then still empty, and the assertion below ends the test.
            return testing::Test::HasFailure();
        },
        500);
    ASSERT_TRUE(isOver && match.result);
    const MatchResultsData& result = *match.result;
    const int best = std::max(result.GangScore, result.SwatScore);
    EXPECT_TRUE(best >= 60 || result.MatchTime >= 300);
    // A draw goes to SWAT: at 40 to 40 the comparison is false.
    EXPECT_EQ(result.Winners, result.GangScore > result.SwatScore ? TeamId::GANG : TeamId::SWAT);
    EXPECT_GT(std::min(result.GangScore, result.SwatScore), 0);
    EXPECT_EQ(result.Rounds.at(0).Players.size(), 10u);
    int kills = 0, deaths = 0;
    for (const PlayerResultData& player : result.Rounds.at(0).Players) {
        kills += player.Kills();
        deaths += player.Deaths();
    }
    // Deaths without a killer may put deaths above kills, but each kill needs its death.
    EXPECT_LE(kills, deaths) << "kills after the end count";
    EXPECT_THAT(match.complaints, IsEmpty());
}

namespace {

// Walks towards a point and looks at another one, as a player's device would say it.
struct Steering : IInputHandler {
    PlayerInput GetPlayerInput() override {
        const Character* own = BattleManager::Instance()->LocalCharacter();
        const Vector3 way = goal - own->WorldPosition();
        PlayerInput input;
        // The direction is 0 along z and 90 along x, hence x before z. atan2 gives -180 to 180
        // degrees, and adding 360 and taking the remainder turns -90 into 270.
        input.direction = std::fmod(std::atan2(way.x, way.z) * 57.29578f + 360, 360.0f);
        // He stops within 0.3 of the goal, well inside the 0.5 that the test waits for.
        input.speed = std::hypot(way.x, way.z) > 0.3f ? 1.0f : 0.0f;
        if (lookAt) {
            const Vector3 look = *lookAt - own->WorldPosition();
            // Drops the walking speed, so he stands still and turns.
            input = {};
            input.direction = std::fmod(std::atan2(look.x, look.z) * 57.29578f + 360, 360.0f);
        }
        return input;
    }
    // No action is asked for; in the test below, looking at the enemy is all it takes to shoot
    // him.
    PlayerActionInput GetPlayerActionInput() override { return {}; }

    Vector3 goal;
    std::optional<Vector3> lookAt;
};

} // namespace

TEST(Match, APlayersInputWalksAndKills) {
    TestMatch match(5, false);
    Steering steering;
    ClientManager::Instance()->SetInputHandler(&steering);
    ASSERT_TRUE(match.Start());
    match.RunUntil([] { return false; }, 0.1); // everybody takes his place
    // Alone on the field with one who does not defend himself.
    Character* enemy = nullptr;
    for (const auto& player : match.Battle().GetPlayers()) {
        player->aiControlled = false;
        // An empty input takes the place of the AI's last one, so that nobody walks on with it.
        player->ActiveAvatar()->input->ApplyInput({});
        // The first of SWAT becomes the target. The other bots go to a spot 38 away along z from
        // where the two will meet.
        if (player->teamId == TeamId::SWAT && !enemy)
            enemy = player->ActiveAvatar();
        else if (player->isBot)
            player->ActiveAvatar()->GetTransform().SetPosition({-30, 0, 20});
    }
    Character& own = *match.Battle().LocalCharacter();
    enemy->GetTransform().SetPosition({-20, 0, -18});
    enemy->weapon->SetCanUseWeapon(true);

    // Eight from the enemy at the same z, so he later looks along x.
    steering.goal = {-28, 0, -18};
    EXPECT_TRUE(match.RunUntil([&] { return Vector3::Distance(own.WorldPosition(), steering.goal) < 0.5f; }, 15));

    steering.lookAt = enemy->WorldPosition();
    const AbstractWeapon& weapon = *own.weapon->PrimaryWeapon();
    const int health = enemy->Health()->GetValue();
    constexpr int damage = 118; // the rifle's at its level
    int hits = 0;
    enemy->Health()->onValueChanged.Add([&](const Health::ChangeInfo& change) {
        // The last hit takes just what is left. A health of 300 would go by 118, 118 and 64.
        EXPECT_EQ(change.delta, std::min(damage, health - damage * hits));
        ++hits;
    });
    EXPECT_TRUE(match.RunUntil([&] { return enemy->Health()->IsDead; }, 6))
        << enemy->WorldPosition().ToString() << own.WorldPosition().ToString();
    // Division rounded up: for 300 it is (300 + 117) / 118 = 3 hits.
    EXPECT_EQ(hits, (health + damage - 1) / damage);
    // At least half of the shots must have hit.
    EXPECT_LE(weapon.ClipCapacity() - weapon.syncData.ammoAmount, 2 * hits);
    EXPECT_EQ(own.Player->CurrentStats()->TotalKills(), 1);
    EXPECT_EQ(match.Battle().GameLogic()->GetTeamScore(TeamId::GANG) % 2, 0);
}

// Everything that a character throws has an id among his own.
TEST(Match, TheGreatestLoadoutLeavesTheOthersTheirIds) {
    TestMatch match(3);
    std::vector<AccountPreset> presets;
    // Each playable operator gets the same loadout, so it does not matter which of them comes into
    // play. The presets must be in place before Start().
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        presets.push_back({.primaryWeaponId = Data::WeaponId(12), // mortar
                           .secondaryWeaponId = Data::WeaponId(7),
                           .firstAbilityId = Data::AbilityId(33), // air strike
                           .secondAbilityId = Data::AbilityId(9100),
                           .heroId = hero->HeroId()});
    LoadoutActions::Instance().OverridePresets(presets);
    ASSERT_TRUE(match.Start());
    EXPECT_THAT(match.complaints, IsEmpty());
}
