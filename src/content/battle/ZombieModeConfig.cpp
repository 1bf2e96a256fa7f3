#include "content/battle/ZombieModeConfig.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/battle/BattleSettings.h"
#include "content/battle/ZombieModeData.h"
#include "content/weapons/WeaponData.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/SceneObject.h"
#include "progression/schedule/ScheduleConfig.h"

#include <algorithm>

namespace Game {

REFLECT(ZombieModeReward, Engine::NoBase, FIELD(floorNumber), FIELD(softCurrency), FIELD(hardCurrency),
        FIELD(eventCurrency), FIELD(avatarId), FIELD(weaponSkinId), FIELD(weaponSkinShards), FIELD(heroSkinId),
        FIELD(intels), FIELD(intelRarity))
REFLECT(ZombieModeConfig, Engine::ConfigAsset, FIELD(totalZombiesCountLimit, Engine::Needed),
        FIELD(BossToBossDamageMul), FIELD(lootPickUpTime), FIELD(lootToSelect, Engine::Needed),
        FIELD(lootSpawnerTemplate), FIELD(firstTimePassCount), FIELD(rewardsRenewPeriod),
        FIELD(maxAdWatchingCountPerPeriod), FIELD(freePassPeriod), FIELD(rewards), FIELD(kitOpeningVisual),
        FIELD(speedUpNewPassForAdsTime), FIELD(speedUpAnimationTime), FIELD(speedUpAnimationSteps),
        FIELD(zombiePassSprite), FIELD(noZombiePassSprite), FIELD(passHardCurrencyPrice),
        FIELD(operationInfoDialogData), FIELD(freeAvatarId), FIELD(leaderBoardRewardAvatarFrameId))

namespace {

constexpr std::string_view LAST_ZOMBIE_WELCOME_MESSAGE_TIMESTAMP = "LastZombieWelcomeMessageTimestamp";

const Data::ContentCheck rewardsCheck(+[](const ZombieModeConfig& config, std::string& message) {
    std::size_t floors = 0;
    for (const ZombieModeData* season : ZombieModeDataCollection::Instance().GetItems<ZombieModeData>())
        floors = std::max(floors, season->waves.size());
    message = Engine::Format("no season has more than {0} floors", floors);
    return std::ranges::all_of(config.rewards, [floors](const ZombieModeReward& reward) {
        return reward.floorNumber <= static_cast<int>(floors);
    });
});

const Data::ServerCopy zombieModeCopy("zombie_mode", Data::Export<ZombieModeConfig>);

} // namespace

Data::WeaponClass ZombieModeReward::ClassOfSkins() {
    return WeaponsDataCollection::Instance().GetEquippableWeapons().front()->classType;
}

Engine::Json ZombieModeReward::ExportData() const {
    return Data::ExportRecord({{"floor", floorNumber},
                               {"soft_currency", softCurrency},
                               {"hard_currency", hardCurrency},
                               {"event_currency", eventCurrency},
                               {"avatar_id", avatarId},
                               {"hero_skin_id", heroSkinId},
                               {"weapon_skin_id", weaponSkinId},
                               {"weapon_skin_shards", weaponSkinShards},
                               {"schemes_amount", intels},
                               {"schemes_rarity", intelRarity}});
}

Engine::Json ZombieModeConfig::ExportData() const {
    return Data::ExportRecord({{"initial_passes", firstTimePassCount},
                               {"rewards_renewal_period", rewardsRenewPeriod},
                               {"max_ads_per_free_pass_period", maxAdWatchingCountPerPeriod},
                               {"free_pass_period_speed_up_per_ad", speedUpNewPassForAdsTime},
                               {"free_pass_period", freePassPeriod},
                               {"price", passHardCurrencyPrice},
                               {"floor_rewards", rewards},
                               {"free_avatar_id", freeAvatarId},
                               {"leaderboard_reward_avatar_frame_id", leaderBoardRewardAvatarFrameId}});
}

bool ZombieModeConfig::IsActive() {
    return ScheduleConfig::Instance().IsActive<ZombieModeData>();
}

std::int32_t ZombieModeConfig::EndTimestamp() {
    return ScheduleConfig::Instance().GetCurrentTimeBounds<ZombieModeData>().endTimestamp;
}

const ZombieModeData* ZombieModeConfig::Season() {
    const ZombieModeData* season = ScheduleConfig::Instance().GetCurrentData<ZombieModeData>().first;
    return season ? season : ZombieModeIdExtensions::GetData(BattleSettings::Instance().OfflineZombieModeId());
}

bool ZombieModeConfig::HasAvatar() {
    return Account::Instance().IsAvatarUseless(Instance().freeAvatarId);
}

bool ZombieModeConfig::WasWelcomeMessageShown() {
    return PlayerPrefs::HasKey(LAST_ZOMBIE_WELCOME_MESSAGE_TIMESTAMP) &&
           PlayerPrefs::GetInt(LAST_ZOMBIE_WELCOME_MESSAGE_TIMESTAMP) == EndTimestamp();
}

bool ZombieModeConfig::ShouldShowWelcomeMessage() {
    return IsActive() && (!HasAvatar() || !WasWelcomeMessageShown());
}

void ZombieModeConfig::TryToMarkWelcomeMessageAsShown() {
    if (HasAvatar())
        MarkAsFound();
}

void ZombieModeConfig::MarkAsFound() {
    PlayerPrefs::SetInt(LAST_ZOMBIE_WELCOME_MESSAGE_TIMESTAMP, EndTimestamp());
}

} // namespace Game
