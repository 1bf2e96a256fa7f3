/*
 * Covers the time from a death to the return: which place is drawn, how long it takes, what the
 * player sees meanwhile and what the new life keeps or loses. Deaths are made by setting health to
 * zero with a named dealer, and time then runs for the delay that the rules give for that player.
 * The choice of a character, the statistics and the list of hunted enemies are read from the
 * player, since the active avatar may be another one afterwards. Two tests work without a respawn:
 * one sends the killer's data through a stream, the other drives the server's update by hand.
 */
#include "battle/BattleUIHelper.h"
#include "battle/rules/AbstractPvPGameLogic.h"
#include "characters/AbilityLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/MissionType.h"
#include "session/GameMessages.h"
#include "weapons/ShootingRange.h"

#include <set>

using namespace Game;
using Engine::Vector3;

namespace {

struct RespawnTest : ShootingRange {
    RespawnTest() : rules(static_cast<AbstractPvPGameLogic&>(*match.Battle().GameLogic())) {}

    // Places are told apart by z alone, so no two may share it. Sixty draws make it unlikely to
    // miss one: with seven equal chances a given place is left out with (6/7)^60, about once in
    // 10000 runs.
    std::set<float> PlacesDrawn() {
        std::set<float> places;
        for (int i = 0; i < 60; ++i)
            places.insert(rules.GetRespawnPoint(TeamId::GANG)->Position().z);
        return places;
    }

    AbstractPvPGameLogic& rules;
};

} // namespace

TEST_F(RespawnTest, BackWhereTheEnemiesAreFarthest) {
    // The team's seven places stand in a row.
    std::set<float> all;
    for (const Engine::Transform* point : rules.GangRespawnsPoints())
        all.insert(point->Position().z);
    ASSERT_EQ(all.size(), 7u);
    Set(rules, R"({"_minRespawnPointsSelectionSize": 3})");
    for (Character* enemy : enemies)
        enemy->GetTransform().SetPosition({-20, 0, -30});
    // The enemies stand at z = -30, so the farthest places have the greatest z. The set is sorted,
    // and of its seven entries the last three, from index 4 on, are the ones drawn.
    EXPECT_EQ(PlacesDrawn(), std::set<float>(std::next(all.begin(), 4), all.end()));

    // Earlier complaints are dropped, so that those checked below come from these draws.
    match.complaints.clear();
    // At this distance no place is suitable any more. The rules then fall back to any of the seven
    // and complain about it.
    Set(rules, R"({"_respawnPointToCharacterIgnoreDistance": 1000})");
    EXPECT_EQ(PlacesDrawn(), all);
    EXPECT_THAT(match.complaints, testing::Each("No suitable respawn point found, picking random"));
}

TEST_F(RespawnTest, TheDeadComeBackWholeAndAreHuntedAgain) {
    Character& victim = *enemies[0];
    BattleManager::Player& player = *victim.Player;
    // The active avatar is looked up anew on each call, as the list holds characters and not
    // players.
    const auto isHunted = [&] {
        const auto& hunted = *rules.GetEnemies(TeamId::GANG);
        return std::find(hunted.begin(), hunted.end(), player.ActiveAvatar()) != hunted.end();
    };
    const std::size_t lives = player.stats.size();
    const auto countParts = [&] {
        return victim.GetSceneObject().GetComponents<Engine::Component>().size();
    };
    const std::size_t parts = countParts();
    // He dies while flying up, which would show if the old speed were carried into the next life.
    victim.PBController()->AddForce({0, 9, 0}, Engine::ForceMode::VelocityChange);
    Run(0.04);
    victim.Health()->SetValue(0, {own, DamageType::Pistol});
    // No time has passed since the blow, so the list and the statistics must be up to date as soon
    // as health reaches zero.
    EXPECT_FALSE(isHunted());
    EXPECT_TRUE(player.stats.back().IsDead);
    EXPECT_EQ(player.LastKiller, own);

    const double died = Now();
    EXPECT_TRUE(match.RunUntil([&] { return !player.ActiveAvatar()->Health()->IsDead; }, 20));
    EXPECT_NEAR(Now() - died, rules.GetRespawnDelay(player), 0.05);
    EXPECT_TRUE(isHunted());
    EXPECT_LT(player.ActiveAvatar()->PBController()->Velocity().Magnitude(), 0.5f) << "he flies on";
    // Each life has its own entry, with the current one at the back.
    EXPECT_EQ(player.stats.size(), lives + 1);
    EXPECT_EQ(player.ActiveAvatar()->Health()->GetValue(), player.ActiveAvatar()->Health()->GetMaxValue());
    // The count is taken on the same object as before his death, so anything added by coming back
    // would show.
    EXPECT_EQ(countParts(), parts) << "each life adds something";
}

TEST_F(RespawnTest, WhoFellThroughTheGroundComesBack) {
    own->GetTransform().SetPosition({0, -12, 0});
    ASSERT_TRUE(match.RunUntil([&] { return own->Health()->IsDead; }, 1));
    // Nobody pushed him, so he counts as his own killer, with physics as the cause.
    EXPECT_EQ(own->Health()->LastImpactDealer, (ImpactDealer{own, DamageType::Physics})) << "he reads that he fell";
    const auto isBack = [&] {
        const Character& avatar = *own->Player->ActiveAvatar();
        return !avatar.Health()->IsDead && avatar.WorldPosition().y > -1;
    };
    EXPECT_TRUE(match.RunUntil(isBack, 10));
}

TEST_F(RespawnTest, AnotherChosenCharacterComesBackAndTheOldOneLosesItsUltimate) {
    BattleManager::Player& player = *own->Player;
    ASSERT_GT(player.avatars.size(), 1u);
    const int chosen = player.activeAvatar == 0 ? 1 : 0;
    // Puts a fresh ability into the first slot and returns the one now held there. The reference
    // is good as long as that slot is not filled again.
    const auto give = [&](Character& character) -> AbstractAbility& {
        CharacterSpawnData::Ability order;
        order.id = Data::AbilityId(3);
        character.firstAbility->ReplaceAbility(AbstractAbility::Spawn(character, order, nextId));
        return *character.firstAbility->Ability();
    };
    AbstractAbility& old = give(*own);
    give(*player.avatars[chosen]);
    old.syncData.ultimateProgress = 1;
    // The choice is made while he still lives. It takes effect with the respawn, so he is killed
    // next and the whole delay runs out.
    match.Battle().ChangePreset(chosen);
    own->Health()->SetValue(0, {enemies[0], DamageType::Pistol});
    Run(rules.GetRespawnDelay(player) + 0.1);
    EXPECT_EQ(player.activeAvatar, chosen);
    EXPECT_FALSE(player.ActiveAvatar()->Health()->IsDead);
    // The old character is no longer active, yet its ability still exists and must have lost the
    // full progress set above.
    EXPECT_EQ(old.syncData.ultimateProgress, 0);

    player.CalculateFinalStats(true);
    EXPECT_EQ(player.finalStats.deaths, 1);
    EXPECT_EQ(player.finalStats.preset->FirstAbility.Id, 3);
}

TEST_F(RespawnTest, TheDeadPlayerSeesWhoKilledHimAndChoosesUntilHeIsBack) {
    BattleUIHelper& choice = match.Battle().BattleUIHelper();
    SelectPresetMessage::Data offered;
    int ends = 0;
    choice.OnSelectPreset.Add([&](const SelectPresetMessage::Data& data) { offered = data; });
    choice.OnSelectPresetFinished.Add([&] { ++ends; });
    own->Health()->SetValue(0, {enemies[1], DamageType::Pistol});
    EXPECT_EQ(offered.killerData.killer, enemies[1]);
    // The choice stays open 0.3 s longer than the respawn takes.
    EXPECT_NEAR(choice.SelectPresetTime, rules.GetRespawnDelay(*own->Player) + 0.3f, 1e-3f);
    Run(1);
    EXPECT_EQ(ends, 0);
    // Together with the second before, this is the delay plus 1 s, which is past the extra 0.3 s.
    Run(rules.GetRespawnDelay(*own->Player));
    EXPECT_EQ(ends, 1);

    // From a server, half a second ago.
    const auto message = Vexnet::GetMessage<SelectPresetMessage>();
    message->time = Vexnet::NetworkEnviroment::Now().InMilliseconds() - 500;
    message->selectPresetPenalty = 2;
    choice.HandleSelectPreset(*message);
    // The penalty of 2 s is added and the half second on the way taken off: 0.3 + 2 - 0.5 = 1.8 s
    // beyond the delay.
    EXPECT_NEAR(choice.SelectPresetTime, rules.GetRespawnDelay(*own->Player) + 1.8f, 1e-3f);
}

TEST_F(RespawnTest, KillerTravelsWithoutWhatNobodyKnows) {
    KillerData sent;
    Vexnet::BinaryStream empty(16);
    EXPECT_TRUE(sent.Serialize(empty));
    // With no killer, a single byte is all that is sent.
    EXPECT_EQ(empty.Offset(), 1u);

    sent = SelectPresetMessage::CreateKillerDataForCharacter(enemies[0]);
    sent.avatarId = Data::AvatarId(60000); // its frame is not known, nor how far its levels go
    sent.avatarFrameLevel = 3;
    sent.countryCode = std::string(40, 'x');
    sent.isSecondaryWeaponSelected = true;
    Vexnet::BinaryStream stream(256);
    EXPECT_TRUE(sent.Serialize(stream));
    // Goes back to the start, so that reading begins where writing did.
    stream.Reset();
    KillerData received;
    received.Deserialize(stream);
    EXPECT_EQ(received.killer, enemies[0]);
    EXPECT_EQ(received.avatarId, sent.avatarId);
    // The level means nothing without a known frame and arrives as 0, while the unknown avatar id
    // itself is kept. The country code is cut from 40 letters to 30.
    EXPECT_EQ(received.avatarFrameLevel, 0);
    EXPECT_EQ(received.countryCode, std::string(30, 'x'));
    EXPECT_TRUE(received.isSecondaryWeaponSelected);
}

TEST_F(RespawnTest, AServerLetsBotsStandInForSilentPlayers) {
    BattleManager& battle = match.Battle();
    BattleManager::Player& player = *own->Player;
    battle.IsUpdateEnabled = false; // the device's own turns
    const std::vector<std::string> connected{player.id};
    const GameTime now = Vexnet::NetworkEnviroment::Now();
    // Sets how long the player has been silent, then lets the server take exactly one turn.
    // Updates are off at all other times, so nothing else changes the durations compared below.
    const auto update = [&](GameTime inputTime) {
        player.lastInputTime = inputTime;
        battle.IsUpdateEnabled = true;
        battle.UpdateServerBattle(connected);
        battle.IsUpdateEnabled = false;
    };
    battle.HandlePlayerInput({.speed = 1, .direction = 45}, player.id, now);
    // This input is stamped a millisecond earlier than the one already taken, so it must not
    // replace it.
    battle.HandlePlayerInput({.speed = -1}, player.id, now - GameTime::Milliseconds(1)); // came late
    update(now - GameTime::Milliseconds(3500));
    EXPECT_FALSE(player.aiControlled);
    EXPECT_EQ(own->input->input.speed, 1);
    EXPECT_EQ(own->input->input.direction, 45);
    EXPECT_TRUE(enemies[0]->Player->aiControlled);
    const float played = player.InGameAliveDuration;
    const float bots = enemies[0]->Player->InGameAliveDuration;
    EXPECT_GT(played, 0);

    // Silence of 3500 ms was still accepted, and one millisecond more hands him to a bot although
    // he is still connected. His own time alive stops there, while that of the other bots goes on.
    update(now - GameTime::Milliseconds(3501));
    EXPECT_TRUE(player.aiControlled);
    EXPECT_EQ(player.InGameAliveDuration, played);
    EXPECT_GT(enemies[0]->Player->InGameAliveDuration, bots);
}
