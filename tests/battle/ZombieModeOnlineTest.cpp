/*
 * Plays zombie matches with a server and one or more clients, and checks that the clients see what
 * the server decides. A test names the players, lets them join, starts the match and lets time
 * pass with Run or RunUntil. The lambdas given to On get the battle of one side: the server's is
 * used to kill zombies, heal or hand out loot, a client's to read what arrived there. As news
 * reaches a client later, such checks wait in RunUntil, and an expected false means that the
 * condition did not come true during the whole stretch.
 */
#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/ShipLogic.h"
#include "battle/loot/LootSpawner.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIText.h"
#include "session/OnlineMatch.h"
#include "ui/battle/GameScreen.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/WeaponTriggers.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

// What one side knows of the floor. The defaulted comparison takes in all four fields, so two
// clients agree only if wave, activity, percent and number of living zombies are the same.
struct SeenWave {
    int wave = 0;
    bool isActive = false;
    int percent = 0;
    std::size_t living = 0;
    bool operator==(const SeenWave&) const = default;
};

// The cast is unchecked, so this may only be asked of a battle that is played by the zombie rules.
SeenWave LookAtWave(const BattleManager& battle) {
    const auto& rules = static_cast<const ZombieModeGameLogic&>(*battle.GameLogic());
    // The percent is read only during a wave and is 0 otherwise, so that a value between two waves
    // cannot make equal sides differ. The living are left at 0 here and counted below.
    SeenWave seen{rules.Wave(), rules.WaveActive(), rules.WaveActive() ? rules.ZombiesLeftPercentInt() : 0};
    for (const Character* character : battle.Characters())
        seen.living += character->Team() == TeamId::ZOMBIE && character->battleLogic->sync.isActiveAvatar &&
                       !character->Health()->IsDead;
    return seen;
}

// A text counts only if it begins with the words and the canvas group above it is not fully
// transparent, since a faded panel keeps its old text. IsPlaying comes first, because the
// predicates also run while the client is cut off. The clients asked here have hasScreen set.
bool Reads(OnlineMatch::Client& client, std::string_view words) {
    return client.IsPlaying() && client.On([&](BattleManager&) {
        const auto texts = UI::GameScreen::Instance()->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
        return std::ranges::any_of(texts, [&](const Engine::UIText* text) {
            return text->GetText().starts_with(words) && Engine::CanvasGroup::Above(text->GetTransform()).alpha > 0;
        });
    });
}

} // namespace

// Two players from the beginning, and one who comes when the first wave is there.
TEST(ZombieModeOnlineTest, EverybodySeesTheSameFloorAlsoWhoComesLate) {
    OnlineMatch match(Data::LevelId(38), {"Kim", "Eve", "Ada"});
    // Set before anybody joins. It comes back at the end as the "[AB]" before the name, which
    // every client has to show.
    match.document.Players[0].Tag = "AB";
    match.Join("Kim").hasScreen = true;
    match.Join("Eve");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    // More than two living zombies on the first client mean that the wave is well under way, so
    // the third player enters in the middle of a fight and not before it.
    ASSERT_TRUE(match.RunUntil(
        [&] { return match.clients[0]->On([](BattleManager& battle) { return LookAtWave(battle).living > 2; }); }, 40));
    OnlineMatch::Client& late = match.Join("Ada");
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 20));
    match.Run(2);
    const SeenWave first = match.clients[0]->On(LookAtWave);
    EXPECT_TRUE(first.isActive);
    EXPECT_GT(first.living, 0u);
    // If a client's own character stands at place 1 and the skins by place are 5, 6, 7, the list
    // grows from 5 to 6, 5 and then to 6, 5, 7. Equal lists on all clients therefore mean that
    // each player sees himself in the same skin, although the characters keep their places.
    const auto looksOf = [](BattleManager& battle) {
        std::vector<int> skins; // his own, then those of the others
        for (int place = 0; place < 3; ++place) {
            const Character* character = battle.Characters()[place];
            const int skin = character->battleLogic->spawnData.hero.skinId.Value();
            skins.insert(character == battle.LocalCharacter() ? skins.begin() : skins.end(), skin);
        }
        return skins;
    };
    const std::vector<int> looks = match.clients[0]->On(looksOf);
    for (const auto& client : match.clients) {
        EXPECT_EQ(client->On(LookAtWave), first) << client->name;
        EXPECT_EQ(client->On(looksOf), looks) << client->name << " is the first one, as in the lobby";
        // The place in the list does not depend on who looks: the first character has the same
        // name on every client, also on the late one.
        EXPECT_EQ(client->On([](BattleManager& battle) { return battle.Characters()[0]->battleLogic->playerName; }),
                  "[AB]Kim");
    }
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

// Between the floors, before which he had read it of the first one.
TEST(ZombieModeOnlineTest, WhoComesBackReadsOnlyWhatIsNew) {
    OnlineMatch match(Data::LevelId(38), {"Kim"});
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    const auto isWarned = [&] {
        return Reads(client, "They are coming");
    };
    // Wave and activity are asked together, because the number already moves on in the pause: wave
    // 2 that is not active is the time between the first floor and the second.
    const auto isAtWave = [&](int wave, bool isActive) {
        return client.IsPlaying() && client.On([&](BattleManager& battle) {
            const SeenWave seen = LookAtWave(battle);
            return seen.wave == wave && seen.isActive == isActive;
        });
    };
    ASSERT_TRUE(match.RunUntil(isWarned, 10));
    // The zombies are killed on the server, and the client has to learn from it that the floor is
    // over.
    match.server->On(
        [](BattleManager* battle) { static_cast<ZombieModeGameLogic*>(battle->GameLogic())->KillAllActiveZombies(); });
    ASSERT_TRUE(match.RunUntil([&] { return isAtWave(2, false); }, 60));
    match.server->DropPlayers();
    // The loss of the connection is awaited first. Otherwise the next condition, which was true
    // before the drop, could be met by the old connection and would prove nothing about the
    // return.
    ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 5));
    ASSERT_TRUE(match.RunUntil([&] { return isAtWave(2, false); }, 15));
    // A warning in this half second would be the old one shown again. Should wave 2 begin within
    // it, the warning is rightly there, and the second half of the condition leaves that case out.
    EXPECT_FALSE(match.RunUntil([&] { return isWarned() && !isAtWave(2, true); }, 0.5));
    EXPECT_TRUE(match.RunUntil(isWarned, 30));
    EXPECT_TRUE(isAtWave(2, true));
}

// He found a weapon before his line was broken, and finds another one now.
TEST(ZombieModeOnlineTest, WhoComesBackIsToldOnlyOfWhatHeFindsNow) {
    OnlineMatch match(Data::LevelId(38), {"Kim"});
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    match.Run(1);
    // A weapon that exists but is not active itself is still waiting to be found. The first such
    // spawner gives its loot and the return leaves the lambda, so a single call finds one weapon,
    // and the failure is reached only when none is left.
    const auto find = [&] {
        match.server->On([](BattleManager* battle) {
            for (LootSpawner* found : Engine::Scenes::FindObjects<LootSpawner>(true))
                if (found->spawnedWeapon && !found->spawnedWeapon->IsActiveSelf())
                    return found->GiveLoot(*battle->GetCharacter("Kim"));
            ADD_FAILURE() << "there is nothing to find";
        });
    };
    const auto isTold = [&] {
        return Reads(client, "New weapon");
    };
    find();
    ASSERT_TRUE(match.RunUntil(isTold, 3));
    match.server->DropPlayers();
    ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 5));
    // A client that is not playing is told nothing either, so the return is asserted before the
    // silence on the next line is tested.
    ASSERT_TRUE(match.Start());
    EXPECT_FALSE(match.RunUntil(isTold, 2));
    find();
    EXPECT_TRUE(match.RunUntil(isTold, 3));

    const auto ability = [&] {
        return client.On([](BattleManager& battle) {
            const AbstractAbility& own = *battle.LocalCharacter()->firstAbility->Ability();
            return AbilityIdExtensions::GetData(own.Id())->GetFormatedName();
        });
    };
    // Read before the loot is given, since the name of the replaced ability can't be asked for
    // afterwards.
    const std::string before = ability();
    match.server->On([](BattleManager* battle) {
        for (LootSpawner* found : Engine::Scenes::FindObjects<LootSpawner>(true))
            if (found->spawnedAbility && !found->spawnedAbility->IsActiveSelf())
                return found->GiveLoot(*battle->GetCharacter("Kim"));
        ADD_FAILURE() << "there is no ability to find";
    });
    // The name is asked for anew at each check, so the expected text changes once the client has
    // the new ability. It is put together before Reads looks at IsPlaying, so the client has to be
    // connected here.
    EXPECT_TRUE(
        match.RunUntil([&] { return Reads(client, "New ability: " + ability() + "\nInstead of " + before); }, 3));
}

// Its gun is turned to those whom it hits, and not to the ground.
TEST(ZombieModeOnlineTest, TheBossIsSeenToAimAtThePlayers) {
    OnlineMatch match(Data::LevelId(38), {"Kim"});
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    // The return type is written out because a plain lambda would deduce a value and copy the
    // rules instead of referring to them.
    const auto rules = [](BattleManager& battle) -> ZombieModeGameLogic& {
        return static_cast<ZombieModeGameLogic&>(*battle.GameLogic());
    };
    // Kills floor by floor up to wave 4 and then stops, as the next kill would take the boss too.
    // The refill is for everyone who is not dead, zombies included, so neither side can end the
    // fight. It has to be called again and again to keep this up.
    const auto clearFloors = [&](BattleManager* battle) {
        if (rules(*battle).Wave() < 4)
            rules(*battle).KillAllActiveZombies();
        for (const Character* character : battle->Characters()) // they outlive the fight
            if (!character->Health()->IsDead)
                character->Health()->ForceSetValue(character->Health()->GetMaxValue(), {});
        return rules(*battle).BossSpawned();
    };
    // The angle between a shot component of the boss and the way he faces, as the client sees it.
    // A target still at the zero vector counts as not aimed yet, and without any aimed shot the
    // result is empty.
    const auto angleOfGun = [](BattleManager& battle) -> std::optional<float> {
        for (const Character* boss : battle.Characters())
            if (boss->animatorLogic->Body() == BodyType::Boss)
                for (const auto* shot :
                     boss->GetSceneObject().GetComponentsInChildren<TriggerWeaponShotComponent>(true))
                    if (shot->targetPos != Engine::Vector3())
                        return Engine::Vector3::Angle(shot->GetTransform().Forward(), boss->GetTransform().Forward());
        return {};
    };
    ASSERT_TRUE(match.RunUntil([&] { return match.server->On(clearFloors); }, 150));
    const auto hasFired = [&] {
        match.server->On(clearFloors);
        return client.On(angleOfGun).has_value();
    };
    ASSERT_TRUE(match.RunUntil(hasFired, 30));
    match.Run(0.1);
    // An empty optional compares as less than any number, so the assertion that he has fired must
    // come before this one.
    EXPECT_LT(client.On(angleOfGun), 45);
    // Looks at the weapon type that the client's animator holds for the boss, and goes on healing
    // through the server so that he lives through the whole stretch.
    const auto hasEmptyHands = [&] {
        match.server->On(clearFloors);
        return client.On([](BattleManager& battle) {
            return std::ranges::any_of(battle.Characters(), [](const Character* boss) {
                return boss->animatorLogic->Body() == BodyType::Boss &&
                       boss->Animator()->GetInteger(boss->animatorLogic->currentWeaponTypeParam.Id()) == 0;
            });
        });
    };
    EXPECT_FALSE(match.RunUntil(hasEmptyHands, 18)) << "it keeps its claws while it calls the air strike";
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

// Nobody draws the level where the match is decided.
TEST(ZombieModeOnlineTest, TheHookInTheShaftSwings) {
    OnlineMatch match(Data::LevelId(38));
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    // Measures how far the first child of the ship leans from the vertical, on the client. The
    // ship needs at least one child for this.
    const auto tilt = [](BattleManager&) {
        const Engine::Transform& crane = Engine::Scenes::FindObject<ShipLogic>()->GetTransform();
        return Engine::Vector3::Angle(crane.Children().front()->Up(), Engine::Vector3::Up());
    };
    // It has to hang straight at first, or the tilt of more than 5 below would not show that it
    // began to move.
    EXPECT_LT(client.On(tilt), 1);
    EXPECT_TRUE(match.RunUntil([&] { return client.On(tilt) > 5; }, 40));
}
