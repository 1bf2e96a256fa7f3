#include "account/AccountAlerts.h"

#include "account/Account.h"
#include "account/StoredNews.h"
#include "config/ids/IdExtensions.h"
#include "config/model/AbstractEnum.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "guide/AlertGenerator.h"
#include "guide/Alerts.h"
#include "guide/IScreens.h"
#include "progression/EventData.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/competitions/Competitions.h"
#include "progression/quests/QuestsPoolData.h"
#include "shop/VipShopData.h"
#include "shop/products/Advertisements.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/PassProducts.h"
#include "shop/products/ProductPlacement.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>

namespace Game {

namespace {

using namespace UI;

const Account& Player() {
    return Account::Instance();
}

// Some classes of primary weapons have a secondary one, too, which may be all that the player owns of them.
bool IsCarriedAsPrimary(Data::WeaponClass weaponClass) {
    return Data::WeaponClassExtensions::IsPrimary(weaponClass) &&
           std::ranges::any_of(WeaponsDataCollection::Instance().GetPrimaryWeapons(), [&](const WeaponData* weapon) {
               return weapon->classType == weaponClass && Player().IsWeaponUnlocked(weapon->WeaponId());
           });
}

void AddWeapons(AlertSection& section) {
    for (const Data::WeaponClass weaponClass : Player().GetAvailableClasses()) {
        for (const WeaponSkinData* skin : WeaponSkinsDataCollection::Instance().GetItems<WeaponSkinData>()) {
            if (Player().IsNewWeaponSkin(skin->WeaponSkinId(), weaponClass))
                AddWeaponSkinAlert(section, skin->WeaponSkinId(), weaponClass);
        }
        for (const CollectibleWeaponData* weapon :
             CollectibleWeaponsDataCollection::Instance().GetItems<CollectibleWeaponData>()) {
            const Data::CollectibleWeaponId id(weapon->id);
            if (weapon->classType != weaponClass || !Player().IsCollectibleWeaponNew(id))
                continue;
            if (IsCarriedAsPrimary(weaponClass))
                section.AddAlert<PrimaryCollectibleWeaponAlert>(id, weaponClass);
            else
                section.AddAlert<SecondaryCollectibleWeaponAlert>(id, weaponClass);
        }
    }
    const auto hasNew = [](WeaponSlot slot) {
        return std::ranges::any_of(Player().Weapons(), [slot](const AccountRecords::Weapon& weapon) {
            const WeaponData* data = WeaponIdExtensions::GetData(weapon.id);
            return weapon.isNew && weapon.level > 0 && data && data->slot == slot;
        });
    };
    if (hasNew(WeaponSlot::Primary))
        section.AddAlert<PrimaryWeaponsScreenAlert>();
    if (hasNew(WeaponSlot::Secondary))
        section.AddAlert<SecondaryWeaponsScreenAlert>();
}

void AddHeroes(AlertSection& section) {
    bool canUpgrade = false;
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators()) {
        if (Player().IsFirstUnlockedHero(hero->HeroId()))
            section.AddAlert<HeroShardsAlert>(hero->HeroId());
        for (const Data::HeroSkinId skin : hero->skins)
            if (const HeroSkinData* data = HeroSkinIdExtensions::GetData(skin); data && Player().IsNewHeroSkin(skin))
                section.AddAlert<HeroSkinAlert>(skin, hero->HeroId(), data->rarity);
        canUpgrade |= hero->CanUpgradeOrUnlockHero();
    }
    if (canUpgrade)
        section.AddAlert<HeroAlert>();
}

void AddLooks(AlertSection& section) {
    for (const AvatarData* avatar : AvatarsDataCollection::Instance().GetItems<AvatarData>())
        if (Player().IsNewAvatar(Data::AvatarId(avatar->id)))
            section.AddAlert<AvatarAlert>(Data::AvatarId(avatar->id));
    for (const AccountRecords::Emotion& emotion : Player().Emotions())
        if (emotion.isNew)
            section.AddAlert<HeroEmotionAlert>(emotion.id);
    for (const AbilityData* ability : AbilitiesDataCollection::Instance().GetItems<AbilityData>())
        if (Player().IsNewAbility(ability->AbilityId()) && Player().IsAbilityUnlocked(ability->AbilityId())) {
            section.AddAlert<AbilityAlert>();
            break;
        }
    if (Player().HasNewHats())
        section.AddAlert<HatAlert>();
}

void AddUnlockedScreen(AlertSection& section, RatingReward::UnlockableScreen screen, int index) {
    using enum RatingReward::UnlockableScreen;
    if (screen == Clan)
        section.AddAlert<ClansUnlockAlert>(index);
    else if (screen == Friends && IScreens::Current())
        section.AddAlertAt<FriendsUnlockAlert>(IScreens::Current()->FriendsScreenNodeId(), index);
    else if (screen == Equipment)
        section.AddAlert<EquipmentUnlockAlert>(index);
}

void AddWeaponsOfGrade(AlertSection& section, int grade, int index) {
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetItems<WeaponData>()) {
        if (weapon->grade != grade || weapon->isPremium)
            continue;
        if (weapon->slot == WeaponSlot::Primary)
            section.AddAlert<PrimaryWeaponGradeUnlockAlert>(index, grade, weapon->classType);
        else
            section.AddAlert<SecondaryWeaponGradeUnlockAlert>(index, grade, weapon->classType);
    }
}

void AddRatingRewards(AlertSection& section) {
    const RatingProgressionConfig& config = RatingProgressionConfig::Instance();
    const int claimed = config.GetRewardDataByRating(Player().MaxClaimedRatingReward()).index;
    const int claimable = config.GetNextClaimableRewardInd(claimed);
    if (claimable >= 0 && claimable <= config.GetRewardDataByRating(Player().Rating()).index)
        section.AddAlert<RatingProgressionAlert>(claimable);
    const std::vector<RatingReward>& road = config.rewardsLine;
    for (const int index : Player().NewRatingRewardIndexes()) {
        if (index < 0 || index >= static_cast<int>(road.size()))
            continue;
        const RatingReward& reward = road[index];
        switch (reward.rewardType) {
        case RatingRewardType::UnlockWeaponGrade:
            AddWeaponsOfGrade(section, reward.weaponGrade, index);
            break;
        case RatingRewardType::UnlockVoiceChat:
            section.AddAlert<VoiceChatAlert>(index);
            break;
        case RatingRewardType::UnlockDiscord:
            section.AddAlert<DiscordAlert>(index);
            break;
        case RatingRewardType::UnlockScreen:
            AddUnlockedScreen(section, reward.unlockableScreen, index);
            break;
        default:
            break;
        }
    }
}

std::ptrdiff_t CountReady(QuestType type, bool clearTempData) {
    const EventData& event = *EventData::CurrentInstance();
    return std::ranges::count_if(Player().GetQuestsByType(type, clearTempData), [&](const QuestData* quest) {
        const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(quest->id);
        const bool isElsewhere = type == QuestType::Common && event.IsValid() && !event.ShowQuestsInTab() && pool &&
                                 std::ranges::count(event.QuestsPoolIds(), pool->QuestsPoolId()) > 0;
        const bool needsEvent = type == QuestType::Weekly && quest->rewardType == QuestData::RewardType::EventCurrency;
        return !isElsewhere && !(needsEvent && !event.IsValid()) && Player().IsReadyQuest(quest->id);
    });
}

bool IsAnyReady(QuestType type, bool clearTempData) {
    return CountReady(type, clearTempData) > 0;
}

void AddQuests(AlertSection& section) {
    if (IsAnyReady(QuestType::Tutorial, true) || IsAnyReady(QuestType::Common, true))
        section.AddAlert<CommonQuestAlert>();
    const bool hasClanPass = Player().GetClanPassInfo() != nullptr; // whose quests stand among the daily ones
    if (IsAnyReady(QuestType::Periodic, false) || (hasClanPass && IsAnyReady(QuestType::ClanPass, false)))
        section.AddAlert<PeriodicQuestAlert>();
    if (Player().IsClubPassActive())
        for (std::ptrdiff_t left = CountReady(QuestType::Weekly, true); left > 0; --left)
            section.AddAlert<WeeklyQuestAlert>();
    if (std::ranges::any_of(Player().GetBattleRoyaleQuests(),
                            [](const QuestData* quest) { return Player().IsReadyQuest(quest->id); }))
        section.AddAlert<BattleRoyaleQuestAlert>();
    if (ZombieModeConfig::IsActive() && IsAnyReady(QuestType::ZombieMode, false)) // else no way leads there
        section.AddAlert<ZombieModeQuestAlert>();
}

// The next reward for points of such a competition, where it belongs to the event that is on.
template <class T>
bool HasMilestone(const EventData& event) {
    const auto standings = Competition::CompetitionsHelper::Instance().TryToGetActualCompetitionInfos<T>();
    return std::ranges::any_of(standings, [&](const Competition::CompetitionInfo* standing) {
        return standing->CompetitionData()->rewards.eventId == event.EventId() && standing->CurrentMilestoneInfo() &&
               standing->CurrentMilestoneInfo()->isReadyToClaim;
    });
}

void AddCompetitions(AlertSection& section) {
    const EventData& event = *EventData::CurrentInstance();
    if (!event.IsValid())
        return;
    if (HasMilestone<LeaderboardCompetitionData>(event))
        section.AddAlert<EventLeaderboardAlert>();
    if (HasMilestone<EventCompetitionData>(event))
        section.AddAlert<EventCompetitionAlert>(event.EventId());
}

void AddGoods(AlertSection& section) {
    if (const VipShopData& shop = VipShopData::CurrentInstance(); shop.IsValid()) {
        const AccountRecords::VipShop& own = Player().GetVipShop(shop.VipShopId());
        for (const VipShopTreeNode* node : shop.VipShopTree().GetAllAvailableToPurchaseNodes(own.currency))
            if (!own.IsAvailableNodeSeen(node->Key()))
                section.AddAlert<VipShopAlert>(shop.VipShopId(), node->Key());
        if (shop.HasGift())
            section.AddAlert<VipGiftAlert>();
    }
    const ProductPlacementCollection& products = ProductPlacementCollection::Instance();
    if (const Ads* ads = products.GetAds(); ads && ads->Enabled() && ads->HasAlert())
        section.AddAlert<AdsAlert>();
    if (!EventShopData::IsActiveForPlayer())
        return;
    if (const SalePass* pass = products.GetSalePass(); pass && pass->CanClaim())
        section.AddAlert<SalePassAlert>();
    const auto isReady = [](const ProductPlacement* product) {
        return product->Enabled() && product->HasAlert();
    };
    if (std::ranges::any_of(products.GetItems<BonusProduct>(), isReady) ||
        std::ranges::any_of(products.GetItems<GoodsSetData>(), isReady))
        section.AddAlert<BonusProductAlert>();
}

} // namespace

void AddWeaponSkinAlert(AlertSection& section, Data::WeaponSkinId skin, Data::WeaponClass weaponClass) {
    if (IsCarriedAsPrimary(weaponClass))
        section.AddAlert<PrimaryWeaponSkinAlert>(skin, weaponClass);
    else
        section.AddAlert<SecondaryWeaponSkinAlert>(skin, weaponClass);
}

void GenerateAccountAlerts() {
    AlertSection& section = AlertManager::Account();
    section.OnUpdateDataProvider = [] {
        Account::Instance().ForceGenerateAlerts();
    };
    section.GenerateAlerts([&section] {
        AddLooks(section);
        AddWeapons(section);
        AddHeroes(section);
        AddRatingRewards(section);
        AddGoods(section);
        AddQuests(section);
        AddCompetitions(section);
    });
    StoredNews::Save(Player());
}

// What takes the marks away that news stand for.
namespace UI {

void AdsAlert::Deactivate() const {
    if (Ads* ads = ProductPlacementCollection::Instance().GetAds(); ads && Ads::HasNewAds())
        ads->ShowInstantAdsAlert = false;
}

void ClanMissionAlert::Deactivate() const {
    ClansConfig::SetClanMissionsNotNew();
}

void GoldSaleAlert::Deactivate() const {
    AlertGenerationConfig::Instance().CanShowGoldSaleAlert = false;
}

void RandomAdsAlert::Deactivate() const {
    if (RandomAdsKit* kit = ProductPlacementCollection::Instance().GetRandomAdsKit(); kit && kit->HasAlert())
        kit->ShowRandomAdsAlert = false;
}

void HeroShardsAdsAlert::Deactivate() const {
    AlertGenerationConfig::Instance().CanShowHeroShardsAdsAlert = false;
}

void AbilityAlert::Deactivate() const {
    Account::Instance().SetUnlockedAbilitiesAreNotNew();
}

void HatAlert::Deactivate() const {
    Account::Instance().ResetAllHatAlerts();
    if (!Clan::Instance().IsEmpty())
        Clan::Instance().ResetAllClanHatsAlerts();
}

void AvatarAlert::Deactivate() const {
    Account::Instance().SetAvatarAsNotNew(avatarId, false);
    if (!Clan::Instance().IsEmpty())
        Clan::Instance().SetClanAvatarIsNotNew(avatarId);
}

void WeaponSkinAlert::Deactivate() const {
    if (!Clan::Instance().IsEmpty())
        Clan::Instance().SetClanWeaponSkinIsNotNew(skinId);
    Account::Instance().SetWeaponSkinNotNew(skinId);
}

void CollectibleWeaponAlert::Deactivate() const {
    Account::Instance().SetCollectibleWeaponNotNew(collectibleWeaponId, false);
}

void HeroShardsAlert::Deactivate() const {
    Account::Instance().SetHeroNotFirstUnlocked(heroId, true);
}

void HeroSkinAlert::Deactivate() const {
    Account::Instance().SetHeroSkinNotNew(heroSkinId);
}

void HeroEmotionAlert::Deactivate() const {
    Account::Instance().SetHeroEmotionIsNotNew(emotionId);
}

void RatingProgressionAlert::Deactivate() const {
    Account::Instance().SetRatingRewardNotNew(ratingRewardIndex);
}

void PrimaryWeaponsScreenAlert::Deactivate() const {
    Account::Instance().SetUnlockedWeaponsAreNotNew(WeaponSlot::Primary);
}

void SecondaryWeaponsScreenAlert::Deactivate() const {
    Account::Instance().SetUnlockedWeaponsAreNotNew(WeaponSlot::Secondary);
}

} // namespace UI

} // namespace Game
