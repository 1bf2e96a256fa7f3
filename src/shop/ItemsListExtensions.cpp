/*
 * Puts what an item or a list gives into one line of text, and carries items over to KitReward and
 * back. The text of an item is chosen by its type, with names and rarities looked up by id in the
 * configs. GetName and GetAmount come down to that same text for the first item of a list, after
 * testing for null and emptiness. Nothing here changes the lists it reads.
 */
#include "shop/ItemsListExtensions.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <array>

namespace Game {

namespace {

std::string RarityColor(Meta::ItemRarity rarity) {
    return UIConfig::GetHexColor(UIConfig::Instance().GetRarityColorSet(rarity).color);
}

// Shards that make up exactly the required number are told as the whole skin, without a number.
// With 100 required, 100 gives the skin's name alone, while 30 gives the text for shards with 30
// and the currency sign. An unknown skin has an empty text.
std::string DescribeWeaponSkin(const Item& item) {
    const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(item.weaponSkinId);
    if (!skin)
        return {};
    if (item.minValue == skin->requiredShards)
        return TextsManager::GetTextFormat("profile_season_weapon_skin_format", TextsManager::GetText(skin->name),
                                           RarityColor(skin->rarity));
    return TextsManager::GetTextFormat("reward_weapon_skin_shards_1", skin->GetFormatedName(),
                                       std::to_string(item.minValue) + UIConfig::Instance().gearCurrencySign,
                                       RarityColor(skin->rarity));
}

} // namespace

// Where a number is told it is minValue, so an item that gives 10 to 20 is described by 10. Names
// come from the configs, where an id may lead to nothing, which is why the pointers are tested
// before use.
std::string ItemsListExtensions::GetDescription(const Item& item) {
    using enum Meta::KitRewardType;
    switch (item.type) {
    case SoftCurrency:
        return UIConfig::FormatSoftCurrency(item.minValue);
    case HardCurrency:
        return UIConfig::FormatHardCurrency(item.minValue);
    case EventCurrency:
        return UIConfig::FormatEventCurrency(item.minValue);
    case ClanCurrency:
        return UIConfig::FormatClanCurrency(item.minValue);
    case ClanPoints:
        return UIConfig::FormatClanPoints(item.minValue);
    case ClanPassPoints:
        return UIConfig::FormatClanPassPoints(item.minValue);
    case ClanMissionsProgress:
        return UIConfig::FormatClanMissionProgress(item.minValue);
    case VipCurrency:
        return UIConfig::FormatVipCurrency(item.minValue);
    case HeroShards: {
        const HeroData* hero = HeroIdExtensions::GetData(item.heroId);
        // An unknown hero counts as Common here, so that the number of shards is still told.
        return UIConfig::FormatShards(item.minValue, hero ? hero->rarity : Meta::ItemRarity::Common);
    }
    case Intels:
        return UIConfig::FormatIntelCurrency(item.minValue, item.rarity);
    case WeaponSkin:
        return DescribeWeaponSkin(item);
    case Avatar: {
        const AvatarData* avatar = AvatarIdExtensions::GetData(item.avatarId);
        return avatar ? avatar->GetFormattedName() : std::string();
    }
    case HeroSkin: {
        const HeroSkinData* skin = HeroSkinIdExtensions::GetData(item.heroSkinId);
        return skin ? skin->GetFullFormatedName() : std::string();
    }
    case HeroRarityShards:
        return TextsManager::GetTextFormat(GetHeroShardsLocalizationKeyByRarity(item.rarity), item.minValue);
    case Emotion: {
        const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(item.emotionId);
        // Unlike avatars and hats, an unknown emotion still gets the surrounding text, with an
        // empty name in it.
        return TextsManager::GetTextFormat("profile_season_taunt",
                                           emotion ? emotion->GetFormatedName() : std::string());
    }
    case Hat: {
        const HatData* hat = HatIdExtensions::GetData(item.hatId);
        return hat ? TextsManager::GetTextFormat("profile_season_hat_format", TextsManager::GetText(hat->name),
                                                 RarityColor(hat->rarity))
                   : std::string();
    }
    case AvatarFrameLevelup:
        return TextsManager::GetText("kitreward_avatar_frame_lower");
    default:
        Engine::Log::Warning("Reward View: unexpected KitRewardType: {0}", Engine::EnumName(item.type));
        return {};
    }
}

std::string ItemsListExtensions::GetDescription(const ItemsList* list) {
    const bool hasText = list && !list->items.empty() && list->items.front().type != Meta::KitRewardType::ItemsList;
    return hasText ? GetDescription(list->items.front()) : std::string();
}

std::string ItemsListExtensions::GetName(std::string_view key, const ItemsList* list) {
    // A single item of Intels overrides the key, so that its rarity and number are told. With two
    // items the key counts again, if there is one.
    const bool isOfPlans = list && list->items.size() == 1 && list->items.front().type == Meta::KitRewardType::Intels;
    return key.empty() || isOfPlans ? GetDescription(list) : TextsManager::GetText(key);
}

std::string ItemsListExtensions::GetAmount(const ItemsList* list) {
    using enum Meta::KitRewardType;
    constexpr std::array counted{SoftCurrency, HardCurrency, EventCurrency, ClanPassPoints, Intels, HeroShards};
    // Two counted items give nothing, since one amount couldn't stand for both: 100 soft currency
    // alone has a text, together with 5 hard currency it has none.
    const bool isCounted = list && list->items.size() == 1 && std::ranges::count(counted, list->items.front().type) > 0;
    return isCounted ? GetDescription(list->items.front()) : std::string();
}

bool ItemsListExtensions::GivesMoreOfTheRest(const ItemsList* list) {
    if (!list)
        return false;
    const auto count = std::ssize(list->items), useless = std::ranges::count_if(list->items, &Item::IsUseless);
    // Compares what is left of use with what one draw gives; a resultCount of 0 stands for the
    // whole list. With 5 items and 3 results, 2 useless ones leave 3, which is enough; a third
    // leaves 2, and the answer is true. An empty list gives false, as 0 isn't less than 0.
    return count - useless < (list->resultCount > 0 ? list->resultCount : count);
}

std::string_view ItemsListExtensions::GetHeroShardsLocalizationKeyByRarity(Meta::ItemRarity rarity) {
    switch (rarity) {
    case Meta::ItemRarity::Uncommon:
        return "kit_uncommon_shards_description_bp";
    case Meta::ItemRarity::Rare:
        return "kit_rare_shards_description_bp";
    case Meta::ItemRarity::Epic:
        return "kit_epic_shards_description_bp";
    default:
        return "";
    }
}

const ItemsList* ItemsListExtensions::InsteadOfWhatHeHas() {
    // Looked up by its name in the config, so renaming that list there makes this return null.
    const std::vector<ItemsList*>& all = ItemsListCollection::Instance().GetItems();
    const auto found = std::ranges::find(all, "InsteadOfWhatHeHas", &ItemsList::name);
    return found == all.end() ? nullptr : *found;
}

bool IsGear(Meta::KitRewardType type) {
    using enum Meta::KitRewardType;
    constexpr std::array gear{Weapon, Ability, Hero, Module, CollectibleWeapon, HeroShards, HeroRarityShards, Intels};
    return std::ranges::find(gear, type) != gear.end();
}

std::string AskForGear(const std::string& question) {
    return Engine::Format("{0}\n<size=17>{1}</size>", question, TextsManager::GetText("purchase_for_bots"));
}

KitReward ItemConvertor::ConvertItemToKitReward(const Item& item) {
    KitReward reward;
    reward.type = item.type;
    reward.value = item.minValue;
    // A range keeps its lower end and is marked as a minimum: 10 to 20 becomes 10 with isLeast,
    // while 10 to 10 is an exact 10.
    reward.isLeast = item.maxValue > item.minValue;
    reward.heroId = item.heroId;
    reward.weaponId = item.weaponId;
    reward.abilityId = item.abilityId;
    reward.skinId = item.weaponSkinId;
    reward.heroSkinId = item.heroSkinId;
    reward.avatarId = item.avatarId;
    reward.avatarFrameId = item.avatarFrameId;
    reward.heroEmotionId = item.emotionId;
    reward.hatId = item.hatId;
    reward.collectibleWeaponId = item.collectibleWeaponId;
    reward.rarity = item.rarity;
    reward.clanShopItemId = item.clanShopItemId;
    reward.rewardPassDataId = Data::RewardPassDataId(item.rewardPassId);
    reward.rewardPassRowId = item.rewardPassRowId;
    return reward;
}

Item ItemConvertor::ConvertKitRewardToItem(const KitReward& reward) {
    Item item;
    item.type = reward.type;
    // Both ends get the same number, so a range doesn't survive the way to a reward and back: 10
    // to 20 returns as 10 to 10.
    item.minValue = item.maxValue = reward.value;
    item.heroId = reward.heroId;
    item.weaponId = reward.weaponId;
    item.abilityId = reward.abilityId;
    item.weaponSkinId = reward.skinId;
    item.heroSkinId = reward.heroSkinId;
    item.avatarId = reward.avatarId;
    item.avatarFrameId = reward.avatarFrameId;
    item.emotionId = reward.heroEmotionId;
    item.hatId = reward.hatId;
    item.collectibleWeaponId = reward.collectibleWeaponId;
    item.rarity = reward.rarity;
    item.clanShopItemId = reward.clanShopItemId;
    return item;
}

} // namespace Game
