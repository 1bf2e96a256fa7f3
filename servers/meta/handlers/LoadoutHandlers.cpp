#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/LoadoutMessages.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/Rewards.h"
#include "shop/products/Intel.h"

#include <algorithm>
#include <utility>
#include <vector>

using namespace Meta;
using namespace Game;

namespace {

using Upgraded = QuestCounter::ItemUpgradedModifier::ItemType;

template <class Id>
bool Owns(std::vector<ShardedItem>& items, Id id) {
    const ShardedItem* item = Goods::Find(items, static_cast<std::uint16_t>(id.Value()));
    return item && item->isUnlocked;
}

Meta::Account::Hero* FindHero(ServedPlayer& player, Data::HeroId id) {
    Meta::Account::Hero* hero = Goods::Find(player.account.heroes, id);
    return hero && hero->level > 0 ? hero : nullptr;
}

// Empty places are nobody's.
bool Owns(ServedPlayer& player, const Meta::AccountPreset& preset) {
    const auto hasWeapon = [&](Data::WeaponId id) {
        const Meta::Account::Weapon* weapon = Goods::FindWeapon(player.account, id);
        return !id.IsValidValue() || (weapon && weapon->level > 0);
    };
    const auto hasAbility = [&](Data::AbilityId id) {
        const Meta::Account::Ability* ability = Goods::Find(player.account.abilities, id);
        return !id.IsValidValue() || (ability && ability->isUnlocked);
    };
    return FindHero(player, preset.heroId) && hasWeapon(preset.primaryWeaponId) &&
           hasWeapon(preset.secondaryWeaponId) && hasAbility(preset.firstAbilityId) &&
           hasAbility(preset.secondAbilityId);
}

bool AreAlike(const Meta::AccountPreset& a, const Meta::AccountPreset& b) {
    return a.heroId == b.heroId && a.primaryWeaponId == b.primaryWeaponId &&
           a.secondaryWeaponId == b.secondaryWeaponId && a.firstAbilityId == b.firstAbilityId &&
           a.secondAbilityId == b.secondAbilityId;
}

// Levels are sold for either currency.
BuyResultObsolete BuyLevel(Meta::Account& account, std::int64_t soft, std::int64_t hard, int minLevel, int minRating,
                           Currency currency, std::int64_t shown) {
    using enum BuyResultObsolete;
    if (Goods::LevelOf(account) < minLevel)
        return NotEnoughPlayerLevel;
    // Whoever was there once may go on, though he has lost some of it again.
    if (std::max<int>(account.rating, account.maxClaimedRatingReward) < minRating)
        return NotEnoughPlayerRating;
    if (currency != Currency::Soft && currency != Currency::Hard)
        return ItemNotPurchasable;
    const std::int64_t price = currency == Currency::Soft ? soft : hard;
    if (price == 0 && soft + hard != 0)
        return ItemNotPurchasable; // not for this currency
    if (price != shown)
        return PriceChanged;
    if (!Goods::Pay(account, currency, price))
        return currency == Currency::Soft ? NotEnoughSoftCurrency : NotEnoughHardCurrency;
    return Success;
}

// Either of two weapons opens the way to another.
bool IsWayOpen(Meta::Account& account, const WeaponData& weapon) {
    bool isOpen = true;
    for (const Data::WeaponId id : {weapon.unlockDependency, weapon.additionalUnlockDependency}) {
        if (!WeaponData::CanDependOn(id))
            continue;
        const Meta::Account::Weapon* owned = Goods::FindWeapon(account, id);
        if (owned && owned->level > 0)
            return true;
        isOpen = false;
    }
    return isOpen;
}

void BuyWeaponLevel(ServedPlayer& player, const BuyItemLevelRequest& request, BuyItemLevelRequest::Response& response) {
    using enum BuyResultObsolete;
    const WeaponData* data = WeaponIdExtensions::GetData(request.itemId);
    const Meta::Account::Weapon* owned = Goods::FindWeapon(player.account, request.itemId);
    const int level = owned ? owned->level : 0;
    if (request.level == 0 || request.level > data->upgrades.size())
        response.result = ItemNotPurchasable;
    else if (request.level <= level)
        response.result = AlreadyPurchased;
    else if (request.level != level + 1 || (level == 0 && !IsWayOpen(player.account, *data)))
        response.result = UnlockDependencyIsRequired;
    else {
        WeaponData::UpgradeData upgrade = data->upgrades[request.level - 1u];
        const Price& sale = data->SalePrice(); // which doesn't change the currency
        if (request.level == 1 && sale.IsValid() && sale.type == (upgrade.softPrice ? Currency::Soft : Currency::Hard))
            (upgrade.softPrice ? upgrade.softPrice : upgrade.hardPrice) = static_cast<std::uint32_t>(sale.Value());
        response.result =
            BuyLevel(player.account, upgrade.softPrice, upgrade.hardPrice, static_cast<int>(upgrade.minPlayerLevel),
                     static_cast<int>(upgrade.minPlayerRating), request.priceType, request.price);
    }
    if (response.result != Success)
        return;
    Goods::Weapon(player.account, request.itemId).level = request.level;
    Progress::CountBought(player, {.weaponId = request.itemId, .level = request.level});
    if (request.level > 1)
        Progress::CountUpgraded(player, data->IsSecondary() ? Upgraded::SecondaryWeapon : Upgraded::PrimaryWeapon);
}

void UnlockHeroLevel(ServedPlayer& player, const UnlockShardedItemLevelRequest& request,
                     UnlockShardedItemLevelRequest::Response& response) {
    using enum UnlockShardedItemLevelRequest::ResponseType;
    const HeroData* data = HeroIdExtensions::GetData(request.itemId);
    Meta::Account::Hero& hero = Goods::Of(player.account.heroes, request.itemId);
    if (request.level <= hero.level)
        response.result = AlreadyUnlocked;
    else if (request.level > data->upgrades.size())
        response.result = NotEnoughItemLevel;
    else {
        int required = 0; // by all levels on the way
        for (std::size_t level = hero.level; level < request.level; ++level)
            required += data->upgrades[level].requiredShards;
        if (static_cast<int>(request.requiredShards) != required)
            response.result = RequiredShardsChanged;
        else if (hero.shards < required)
            response.result = NotEnoughShards;
        else {
            hero.shards = static_cast<std::uint16_t>(hero.shards - required);
            if (std::exchange(hero.level, request.level) > 0)
                Progress::CountUpgraded(player, Upgraded::Hero);
        }
    }
}

void UpgradeAbility(ServedPlayer& player, const UpgradeAbilityRequest& request,
                    UpgradeAbilityRequest::Response& response) {
    using enum BuyResultObsolete;
    const AbilityData* data = AbilityIdExtensions::GetData(request.abilityId);
    Meta::Account::Ability& ability = Goods::Of(player.account.abilities, request.abilityId);
    const auto upgrade = std::ranges::find(data->upgrades, request.upgradeId, &AbilityData::Upgrade::id);
    if (upgrade == data->upgrades.end() || request.level == 0 || request.level > upgrade->levels.size()) {
        response.result = ItemNotPurchasable;
        return;
    }
    Meta::Account::Ability::Upgrade& owned = Goods::Of(ability.upgrades, request.upgradeId);
    if (!ability.isUnlocked || request.level > owned.level + 1)
        response.result = UnlockDependencyIsRequired;
    else if (request.level <= owned.level)
        response.result = AlreadyPurchased;
    else {
        const AbilityData::Upgrade::Level& level = upgrade->levels[request.level - 1u];
        response.result = BuyLevel(player.account, level.softPrice, level.hardPrice, level.minPlayerLevel,
                                   level.minPlayerRating, request.priceType, request.price);
    }
    if (response.result != Success)
        return;
    owned.level = request.level;
    Progress::CountUpgraded(player, Upgraded::Ability);
}

// Modules and talents cost intel of their rarity.
BuyResult PayIntel(Meta::Account& account, ItemRarity rarity, int price, std::uint32_t shown) {
    if (price != static_cast<int>(shown))
        return BuyResult::PossibleDataMismatch;
    for (Meta::Account::Intel& intel : account.intels)
        if (intel.rarity == rarity && intel.amount >= price) {
            intel.amount = static_cast<std::uint16_t>(intel.amount - price);
            return BuyResult::Success;
        }
    return BuyResult::PurchaseUnavailable;
}

void MountModule(ServedPlayer& player, const MountModuleRequest& request, MountModuleRequest::Response& response) {
    using enum MountModuleRequest::ResponseType;
    const ModuleData& data = *ModuleIdExtensions::GetData(request.moduleId);
    const WeaponData& weapon = *WeaponIdExtensions::GetData(request.weaponId);
    Meta::Account::Module* module = Goods::Find(player.account.modules, request.moduleId);
    const Meta::Account::Weapon* owned = Goods::FindWeapon(player.account, request.weaponId);
    const auto slot = std::ranges::find(weapon.slotUnlockDependencies, data.slot,
                                        &WeaponData::WeaponModuleSlotUnlockDependency::moduleSlotId);
    if (!module)
        response.result = NotFoundModule;
    else if (!weapon.CanUseModules() || slot == weapon.slotUnlockDependencies.end())
        response.result = ModulesDisabled;
    else if (!owned || owned->level < slot->level)
        response.result = NotEnoughWeaponLevel;
    else {
        // A place holds one module.
        for (Meta::Account::Module& other : player.account.modules)
            if (const ModuleData* otherData = ModuleIdExtensions::GetData(other.id);
                other.weaponId == request.weaponId && otherData && otherData->slot == data.slot)
                other.weaponId = {};
        module->weaponId = request.weaponId;
    }
}

void BuyTalentNode(ServedPlayer& player, const BuyTalentNodeForIntelRequest& request,
                   BuyTalentNodeForIntelRequest::Response& response) {
    const TalentTreeData* tree =
        TalentTreeIdExtensions::GetData(HeroIdExtensions::GetData(request.heroId)->TalentTree());
    const TalentNode* node = tree ? tree->GetNode(request.nodeIndex) : nullptr;
    Meta::Account::Hero* hero = FindHero(player, request.heroId);
    // Nodes are bought in their order.
    if (!node || !hero || request.nodeIndex != hero->talents.size() || hero->level < node->OperatorLevelMinimum())
        response.result = BuyResult::PurchaseUnavailable;
    else
        response.result = request.rarity == node->Rarity()
                              ? PayIntel(player.account, node->Rarity(), node->PriceInIntels(), request.price)
                              : BuyResult::PossibleDataMismatch;
    if (response.result == BuyResult::Success)
        hero->talents.push_back(0);
}

const IntelSet* FindSet(ItemRarity rarity, Currency currency, int quantity) {
    for (const Intel* intel : ProductPlacementCollection::Instance().GetItems<Intel>())
        for (const IntelSet& set : intel->Sets())
            if (set.rarity == rarity && set.ActualPrice().type == currency &&
                (quantity == 0 || set.quantity == quantity))
                return &set;
    return nullptr;
}

// None for what there are no plans of.
Currency CurrencyOf(ItemRarity plans) {
    for (int type = static_cast<int>(Currency::CommonIntel); type <= static_cast<int>(Currency::LegendaryIntel); ++type)
        if (Price::ConvertIntelTypeToItemRarity(static_cast<Currency>(type)) == plans)
            return static_cast<Currency>(type);
    return Currency::None;
}

void ConvertIntels(ServedPlayer& player, const ConvertIntelsRequest& request,
                   ConvertIntelsRequest::Response& response) {
    using enum ConvertIntelsRequest::ResponseType;
    Meta::Account before = player.account;
    const auto pays = [&](Currency currency, std::int64_t amount) {
        const IntelSet* set = FindSet(request.desiredIntels.rarity, currency, 0);
        if (!set || amount != std::int64_t{set->ActualPrice().Value()} * request.desiredIntels.amount)
            return ConvertingCurrencyMismatch;
        return Goods::Pay(player.account, currency, amount) ? Success : NotEnoughCurrency;
    };
    response.result = request.softCurrencyToSpent > 0 ? pays(Currency::Soft, request.softCurrencyToSpent)
                      : request.intelsToSpent.empty() ? ConvertingCurrencyMismatch
                                                      : Success;
    for (const ConvertIntelsRequest::Intels& spent : request.intelsToSpent)
        if (response.result == Success)
            response.result = pays(CurrencyOf(spent.rarity), spent.amount);
    if (response.result != Success) {
        player.account = std::move(before);
        return;
    }
    Meta::KitReward reward;
    reward.type = KitRewardType::Intels;
    reward.rarity = request.desiredIntels.rarity;
    reward.amount = request.desiredIntels.amount;
    player.unheardRewards = Goods::Give(player, {reward});
}

void AddUpgrades(RequestServer& server) {
    server.On<BuyItemLevelRequest>(BuyWeaponLevel);
    server.On<UnlockShardedItemLevelRequest>(UnlockHeroLevel);
    server.On<BuyAbilityRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum BuyResultObsolete;
        const AbilityData* data = AbilityIdExtensions::GetData(request.abilityId);
        Meta::Account::Ability& ability = Goods::Of(player.account.abilities, request.abilityId);
        if (data->price.type == Currency::None)
            response.result = ItemNotPurchasable;
        else if (ability.isUnlocked)
            response.result = AlreadyPurchased;
        else if (Goods::LevelOf(player.account) < data->minPlayerLevel)
            response.result = NotEnoughPlayerLevel;
        else if (data->price.type != request.priceType || data->price.Value() != static_cast<int>(request.price))
            response.result = PriceChanged;
        else if (!Goods::Pay(player.account, data->price))
            response.result = request.priceType == Currency::Soft ? NotEnoughSoftCurrency : NotEnoughHardCurrency;
        else {
            ability.isUnlocked = true;
            Progress::CountBought(player, {.abilityId = request.abilityId});
        }
    });
    server.On<UpgradeAbilityRequest>(UpgradeAbility);
}

void AddLooks(RequestServer& server) {
    // Looks that the player lacks stay as they were.
    server.On<ChangeHeroSkinRequest>([](ServedPlayer& player, const auto& request, auto&) {
        Meta::Account::Hero* hero = FindHero(player, request.heroId);
        if (hero && Owns(player.account.heroSkins, request.skinId))
            hero->skinId = request.skinId;
    });
    server.On<ChangeWeaponSkinRequest>([](ServedPlayer& player, const auto& request, auto&) {
        Meta::Account::Weapon* weapon = Goods::FindWeapon(player.account, request.weaponId);
        const WeaponData* data = WeaponIdExtensions::GetData(request.weaponId);
        if (weapon && (!request.skinId.IsValidValue() || Goods::HasWeaponSkin(player, request.skinId, data->classType)))
            weapon->skinId = request.skinId;
    });
    server.On<ChangeAvatarRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (Goods::HasAvatar(player, request.avatarId))
            player.account.avatarId = request.avatarId;
    });
    server.On<ChangeHatRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account::Hero* hero = FindHero(player, request.heroId);
        if (!hero || (request.hatId.IsValidValue() && !Goods::CanWear(player, hero->id, request.hatId)))
            response.result = ChangeHatRequest::ResponseType::NoHat;
        else
            hero->hatId = request.hatId;
    });
    server.On<EquipEmotionRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum EquipEmotionRequest::ResponseType;
        auto& equipped = player.account.equippedEmotions;
        const auto id = static_cast<std::uint16_t>(request.emotionId.Value());
        if (!Goods::Find(player.account.emotions, request.emotionId))
            response.result = NoEmotion;
        else if (request.emotionPosition >= equipped.size())
            response.result = InvalidEmotionPosition;
        else if (std::uint16_t& place = equipped[request.emotionPosition]; place == id)
            response.result = EmotionAlreadyChanged;
        else { // from another place it changes with what is here, so that nothing is there twice
            std::ranges::replace(equipped, id, place);
            place = id;
        }
    });
    server.On<ChangeCollectibleWeaponRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ChangeCollectibleWeaponRequest::ResponseType;
        const CollectibleWeaponData* data = CollectibleWeaponIdExtensions::GetData(request.collectibleId);
        const WeaponData& weaponData = *WeaponIdExtensions::GetData(request.weaponId);
        Meta::Account::Weapon* weapon = Goods::FindWeapon(player.account, request.weaponId);
        const auto id = static_cast<std::uint16_t>(request.collectibleId.Value());
        if (!weapon)
            response.result = WeaponDataHasChanged;
        else if (data && data->classType != weaponData.classType)
            response.result = InvalidWeaponClass;
        else if (id != 0 && std::ranges::find(player.account.collectibles, id) == player.account.collectibles.end())
            response.result = NotAvailableCollectibleWeapon;
        else
            weapon->collectibleId = request.collectibleId;
    });
    server.On<BuyHatRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const HatData* data = HatIdExtensions::GetData(request.hatId);
        response.result = Goods::Find(player.account.hats, request.hatId) ? BuyResult::PurchaseUnavailable
                                                                          : Goods::Buy(player, data, request);
        if (response.result == BuyResult::Success)
            player.unheardRewards =
                Goods::Give(player, {Meta::KitReward{.type = KitRewardType::Hat, .hatId = request.hatId}});
    });
    server.On<BuyEmotionRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const HeroEmotionData* data = HeroEmotionIdExtensions::GetData(request.emotionId);
        response.result = Goods::Find(player.account.emotions, request.emotionId) ? BuyResult::PurchaseUnavailable
                                                                                  : Goods::Buy(player, data, request);
        if (response.result != BuyResult::Success)
            return;
        Meta::KitReward reward;
        reward.type = KitRewardType::Emotion;
        reward.emotionId = request.emotionId;
        Goods::Reward(player, {reward}, response);
    });
}

void AddModulesAndTalents(RequestServer& server) {
    server.On<MountModuleRequest>(MountModule);
    server.On<UnmountModuleRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (Meta::Account::Module* module = Goods::Find(player.account.modules, request.moduleId))
            module->weaponId = {};
    });
    server.On<BuyModuleForIntelRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const ModuleData* data = ModuleIdExtensions::GetData(request.moduleId);
        const bool isReady =
            !Goods::Find(player.account.modules, request.moduleId) &&
            std::ranges::all_of(data->dependencyModules, [&](const ModuleData* needed) {
                return !needed->ModuleId().GetSource() || Goods::Find(player.account.modules, needed->ModuleId());
            });
        response.result = !isReady ? BuyResult::PurchaseUnavailable
                                   : PayIntel(player.account, data->rarity,
                                              ModulesConfig::Instance().weaponModulePriceValueInIntels, request.price);
        if (response.result == BuyResult::Success)
            player.unheardRewards =
                Goods::Give(player, {Meta::KitReward{.type = KitRewardType::Module, .moduleId = request.moduleId}});
    });
    server.On<BuyTalentNodeForIntelRequest>(BuyTalentNode);
    server.On<ChangeTalentsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account::Hero* hero = FindHero(player, request.heroId);
        if (hero && Goods::CountTalents(*hero) == request.talents.size())
            std::ranges::copy(request.talents, hero->talents.begin());
        else
            response.result = ChangeTalentsRequest::ResponseType::UnlockedTalentsCountMismatch;
    });
}

} // namespace

void AddLoadoutHandlers(RequestServer& server) {
    AddUpgrades(server);
    AddLooks(server);
    AddModulesAndTalents(server);
    server.On<UpdatePresetsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        constexpr std::size_t mostPresets = 16;
        if (request.presets.empty() || request.presets.size() > mostPresets ||
            request.activePreset >= request.presets.size() ||
            !std::ranges::all_of(request.presets, [&](const auto& preset) { return Owns(player, preset); })) {
            response.result = UpdatePresetsRequest::ResponseType::InvalidPresets;
            return;
        }
        const std::vector<Meta::AccountPreset> before = std::exchange(player.account.presets, request.presets);
        player.account.activePreset = request.activePreset;
        for (const Meta::AccountPreset& loadout : request.presets)
            if (std::ranges::none_of(before,
                                     [&](const Meta::AccountPreset& other) { return AreAlike(loadout, other); }))
                Progress::CountEquipped(player, loadout);
    });
    server.On<BuyIntelsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const IntelSet* set = FindSet(request.rarity, request.currency, request.amount);
        response.result = set ? Goods::Buy(player, set->ActualPrice(), request) : BuyResult::PossibleDataMismatch;
        if (response.result != BuyResult::Success)
            return;
        Meta::KitReward reward;
        reward.type = KitRewardType::Intels;
        reward.rarity = request.rarity;
        reward.amount = request.amount;
        Goods::Reward(player, {reward}, response);
    });
    server.On<ConvertIntelsRequest>(ConvertIntels);
}
