/*
 * Follows the collectible items of an event in an offline match: an enemy falls, his hat leaves a
 * pumpkin, somebody picks it up, and its look tells whose it is. The event has to be written into
 * the shared GameplayConfig before Start. The items exist in the scene from the beginning and are
 * switched on when needed, so tests search the inactive ones too. One test halts the bots to stage
 * a single drop, another shows one item twice in a row, and the last lets bots play to the end.
 */
#include "battle/BattleEntity.h"
#include "battle/TestMatch.h"
#include "battle/events/RaduzevivBattleManagerModule.h"
#include "characters/BattleLogic.h"
#include "characters/FallLogic.h"
#include "characters/InputLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/json/FieldsJson.h"
#include "ui/battle/events/EventCollectibleVisuals.h"

#include <algorithm>
#include <gmock/gmock.h>

using namespace Game;

namespace {

constexpr Data::BattleCollectibleItemId pumpkin{3710};

// The search takes in inactive items as well, and those still waiting to be used are then dropped
// from the list.
std::vector<BattleCollectibleItem*> ActivePumpkins() {
    std::vector<BattleCollectibleItem*> items = Engine::Scenes::FindObjects<BattleCollectibleItem>(true);
    std::erase_if(items, [](const auto* item) { return !item->IsActive(); });
    return items;
}

} // namespace

// The hat of a fallen enemy leaves a pumpkin, which is worth more to whoever wears the hat of the event.
TEST(Pumpkins, AreDroppedByHatsAndPickedUp) {
    TestMatch match(3);
    Engine::FromJson(Engine::Json::Parse(R"({"_offlineMatchEventId": 3710})"), GameplayConfig::Instance());
    ASSERT_TRUE(match.Start());
    Character *victim = match.Battle().LocalCharacter(), *killer = nullptr;
    // All players are made to stand still with empty input, so that nobody else kills or collects.
    // The killer ends up being the last player of the other team in the list.
    for (const auto& player : match.Battle().GetPlayers()) {
        player->aiControlled = false;
        player->ActiveAvatar()->input->ApplyInput({});
        player->ActiveAvatar()->weapon->SetCanUseWeapon(true);
        if (player->teamId != victim->Player->teamId)
            killer = player->ActiveAvatar();
    }
    // Without a hat nothing would be dropped, so this is checked before he dies.
    EXPECT_TRUE(victim->battleLogic->spawnData.hero.hatId.IsValidValue());
    victim->GetTransform().SetPosition(victim->WorldPosition() +
                                       Engine::Vector3{12, 0, 0}); // away from who picks it up
    // The killer is named along with the damage, as the drop is meant for the death of an enemy.
    victim->Health()->SetValue(0, {killer, DamageType::Pistol});
    // A condition that stays false simply lets one second pass.
    match.RunUntil([] { return false; }, 1);
    // This has to stop the test on failure, since the first pumpkin is used by index below.
    ASSERT_EQ(ActivePumpkins().size(), 1u);

    auto& module = *match.Battle().GetModule<RaduzevivBattleManagerModule>();
    // Only hat 3 doubles the score. The ordinary hat 2 comes after it to show that the bonus goes
    // away with the hat.
    for (const auto& [hat, score] : {std::pair(1, 1), std::pair(3, 2), std::pair(2, 1)}) {
        killer->battleLogic->spawnData.hero.hatId = Data::HatId(hat);
        EXPECT_EQ(module.GetPickupScore(pumpkin, *victim, *killer), score);
    }
    // He is put on the pumpkin and knocked over with no time between, so he cannot pick it up
    // before he falls.
    killer->GetTransform().SetPosition(ActivePumpkins()[0]->WorldPosition());
    killer->fallLogic->Fall({}, 0.5f);
    EXPECT_TRUE(match.RunUntil([] { return ActivePumpkins().empty(); }, 4)) << "he stands up on it";
    Engine::Json told = Engine::Json::Object();
    module.AddAnalyticsParams(AnalyticsEventName::MatchFinished, told, {});
    // Only the beginning is compared, because the match time differs. The scores are zero although
    // a pumpkin was just taken.
    EXPECT_THAT(told.ToText(),
                testing::StartsWith(R"({"gangEventScore":0,"swatEventScore":0,"gangPumpkin":0,"swatPumpkin":0,)"
                                    R"("gangPremiumPumpkinsAmount":0,"swatPremiumPumpkinsAmount":0,)"
                                    R"("gangKillConfirmed":0,"swatKillConfirmed":0,"matchTime":)"))
        << "only a battle server counts";
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

// It may have been taken and dropped by somebody else between two messages of the server.
TEST(Pumpkins, ShowWhoseTheyAreAlsoWhenOneFollowsAnother) {
    TestMatch match(3);
    Engine::FromJson(Engine::Json::Parse(R"({"_offlineMatchEventId": 3710})"), GameplayConfig::Instance());
    ASSERT_TRUE(match.Start());
    Character& own = *match.Battle().LocalCharacter();
    const auto& players = match.Battle().GetPlayers();
    const auto enemy = std::ranges::find_if(players, [&](const auto& player) { return player->teamId != own.Team(); });
    BattleCollectibleItem& item = *Engine::Scenes::FindObjects<BattleCollectibleItem>(true)[0];
    for (const auto& [owner, look] : {std::pair(&own, "Ally"), std::pair((*enemy)->ActiveAvatar(), "Enemy")}) {
        // The second round shows the same item for the enemy without hiding it first, so the look
        // has to change from one owner straight to the next.
        item.Show({pumpkin, item.syncData.deactivationTime + GameTime::Seconds(60), owner, {}, {}});
        item.SetObjectActive(true);
        match.RunUntil([] { return false; }, 0.1);
        const auto shown = Engine::Scenes::FindObjects<EventBattleCollectibleItemVisualItem>();
        // Exactly one look may be visible. If the ally's stayed on beside the enemy's, there would
        // be two.
        ASSERT_EQ(shown.size(), 1u);
        EXPECT_EQ(shown[0]->GetSceneObject().name, look);
    }
}

TEST(Pumpkins, BotsPlayTheEventToItsEnd) {
    TestMatch match(6);
    Engine::FromJson(Engine::Json::Parse(R"({"_offlineMatchEventId": 3710})"), GameplayConfig::Instance());
    int picked = 0;
    ASSERT_TRUE(match.Start());
    // Every item is listened to, inactive ones included, because any of them may be the one
    // dropped later. This waits for Start, when the items are there.
    for (BattleCollectibleItem* item : Engine::Scenes::FindObjects<BattleCollectibleItem>(true))
        item->OnCollected.Add([&](BattleCollectibleItem&, Character&) { ++picked; });
    ASSERT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 700));
    EXPECT_GT(picked, 0);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}
