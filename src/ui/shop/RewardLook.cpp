#include "ui/shop/RewardLook.h"

#include "account/Account.h"
#include "account/Rewards.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/KitBundleViewTemplate.h"
#include "content/look/RewardPassUISettings.h"
#include "content/look/UIConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/TextsManager.h"
#include "progression/passes/RewardPassData.h"
#include "shop/ItemsListExtensions.h"
#include "shop/VipShopData.h"
#include "shop/products/KitSet.h"
#include "shop/products/Kits.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClanShopItemData.h"

#include <algorithm>
#include <tuple>

namespace Game::UI {

namespace {

auto IdentityOf(const KitReward& reward) {
    return std::tuple(reward.type, reward.causeType, reward.cause, reward.abilityId, reward.avatarId,
                      reward.weaponClass, reward.heroEmotionId, reward.hatId, reward.heroId, reward.heroSkinId,
                      reward.rarity, reward.weaponId, reward.skinId, reward.collectibleWeaponId, reward.avatarFrameId,
                      reward.vipShopId, reward.rewardPassDataId, reward.rewardPassRowId, reward.clanShopItemId);
}

struct Filler {
    using Type = Meta::KitRewardType;

    const KitReward& reward;
    RewardLook look;

    void SetRarity(Meta::ItemRarity rarity) {
        look.rarity = rarity;
        look.color = UIConfig::Instance().GetRarityColorSet(rarity).color;
    }

    void Money(std::string value, UIConfig::CurrencyPackType pack) {
        look.value = std::move(value);
        if (const auto* picture = UIConfig::Instance().GetCurrencySpriteReference(pack, reward.value, false))
            look.picture = *picture;
    }

    void Shards(Meta::ItemRarity rarity) {
        look.value = UIConfig::FormatShards(reward.value, rarity);
        SetRarity(rarity);
    }

    void Hero() {
        const HeroData* hero = HeroIdExtensions::GetData(reward.heroId);
        SetRarity(hero ? hero->rarity : reward.rarity);
        look.name = TextsManager::GetText(hero ? hero->name : "rating_screen_bar_subtext_random_operator");
    }

    // A skin that the player has already comes as some of its shards.
    void WeaponSkin() {
        const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(reward.skinId);
        if (skin && reward.type == Type::WeaponSkin && reward.value > 1 && reward.value != skin->requiredShards &&
            reward.dropChance <= 0)
            look.value = UIConfig::FormatShards(reward.value, skin->rarity);
        SetRarity(skin ? skin->rarity : reward.rarity);
        look.name = TextsManager::GetText(skin ? skin->name : "rating_screen_bar_subtext_random_skin_all_weapons_0");
        // A whole one is for all weapons, and only called what it is: "all weapons" would sound as if it brought them.
        if (reward.type == Type::WeaponSkinShards)
            look.weaponClass = reward.weaponClass;
        const std::string weapons = UIConfig::Instance().GetWeaponHUDWeaponClassName(look.weaponClass, false);
        if (!weapons.empty() || skin)
            look.weapons = TextsManager::GetText(weapons.empty() ? "weapon_skin_one" : weapons);
    }

    void HeroSkin() {
        if (const HeroSkinData* skin = HeroSkinIdExtensions::GetData(reward.heroSkinId)) {
            SetRarity(skin->rarity);
            look.name = skin->GetFullFormatedName();
        }
    }

    void Avatar() {
        const AvatarData* avatar = AvatarIdExtensions::GetData(reward.avatarId);
        SetRarity(avatar ? avatar->rarity : reward.rarity);
        look.name = TextsManager::GetText(avatar ? "kitreward_avatar" : "rating_screen_bar_subtext_random_avatar");
        look.icon = avatar ? avatar->Icon() : nullptr;
    }

    // What the shop of clans sells to decorate them.
    void Clan() {
        const ClanShopItemData* item = ClanShopItemDataIdExtensions::GetData(reward.clanShopItemId);
        if (!item)
            return;
        if (item->type == ClanShopItemData::Type::ClanIcon) {
            const ClanIconData* icon = ClanIconIdExtensions::GetData(item->clanIconId);
            look.name = TextsManager::GetText("clan_settings_icon");
            look.icon = icon ? icon->Sprite() : nullptr;
        } else if (item->type == ClanShopItemData::Type::ClanFlag) {
            const ClanFlagData* flag = ClanFlagIdExtensions::GetData(item->clanFlagId);
            look.name = TextsManager::GetText("clan_settings_flag");
            if (flag)
                look.picture = flag->SpriteAssetReference();
            look.clanFlag = item->clanFlagId;
        }
    }

    void Fill() {
        const int value = reward.value;
        switch (reward.type) {
        case Type::SoftCurrency:
            return Money(UIConfig::FormatSoftCurrency(value), UIConfig::CurrencyPackType::Soft);
        case Type::HardCurrency:
            return Money(UIConfig::FormatHardCurrency(value), UIConfig::CurrencyPackType::Hard);
        case Type::EventCurrency:
            look.icon = UIConfig::Instance().EventCurrencyRewardSprite(); // the running event's own
            if (!look.icon)
                return Money(UIConfig::FormatEventCurrency(value), UIConfig::CurrencyPackType::Event);
            look.value = UIConfig::FormatEventCurrency(value);
            break;
        case Type::ClanCurrency:
            return Money(UIConfig::FormatClanCurrency(value), UIConfig::CurrencyPackType::Clan);
        case Type::VipCurrency:
            Money(UIConfig::FormatVipCurrency(value, reward.vipShopId), UIConfig::CurrencyPackType::Vip);
            if (const VipShopData* shop = VipShopIdExtensions::GetData(reward.vipShopId); shop && shop->VisualData())
                look.picture = shop->VisualData()->currencyImageBigRef;
            break;
        case Type::ClanPoints:
            look.value = UIConfig::FormatClanPoints(value);
            look.name = TextsManager::GetText("clan_points");
            break;
        case Type::ClanPassPoints:
            look.value = UIConfig::FormatClanPassPoints(value);
            look.name = TextsManager::GetText("clan_pass");
            break;
        case Type::ClanMissionsProgress:
            look.value = UIConfig::FormatClanMissionProgress(value);
            look.name = TextsManager::GetText("clan_missions");
            break;
        case Type::ClanPointDoublers:
            look.value = UIConfig::FormatClanMissionDoublers(value);
            look.name = TextsManager::GetText("clan_doublers");
            break;
        case Type::CompetitionPoints:
            look.value = UIConfig::FormatBattleRoyalePoints(value);
            break;
        case Type::Intels:
            look.value = UIConfig::FormatIntelCurrency(value, reward.rarity);
            look.name = Configs::IntelVisualConfig::NameOf(reward.rarity);
            return SetRarity(reward.rarity);
        case Type::Weapon:
            if (const WeaponData* weapon = WeaponIdExtensions::GetData(reward.weaponId)) {
                look.name = weapon->GetFullFormattedName(false);
                if (weapon->isPremium)
                    look.color = UIConfig::Instance().goldColor;
            }
            break;
        case Type::Ability:
            if (const AbilityData* ability = AbilityIdExtensions::GetData(reward.abilityId))
                look.name = ability->GetFormatedName();
            break;
        case Type::Hero:
            if (const HeroData* hero = HeroIdExtensions::GetData(reward.heroId); hero && !hero->upgrades.empty())
                look.value = UIConfig::FormatShards(hero->upgrades.front().requiredShards, hero->rarity);
            return Hero();
        case Type::ClubPass:
            look.name = TextsManager::GetText("shop_club_pass_name");
            return SetRarity(Meta::ItemRarity::Rare);
        case Type::BattlePass:
            look.name = TextsManager::GetText("shop_elite_battle_pass_name");
            break;
        case Type::PremiumClanPass:
            look.name = TextsManager::GetText("shop_elite_clan_pass_name");
            break;
        case Type::HeroShards:
        case Type::HeroRarityShards: {
            const HeroData* hero = HeroIdExtensions::GetData(reward.heroId);
            Shards(hero ? hero->rarity : reward.rarity);
            return Hero();
        }
        case Type::WeaponSkin:
            return WeaponSkin();
        case Type::WeaponSkinShards:
            Shards(reward.Rarity());
            return WeaponSkin();
        case Type::HeroSkinShards:
            if (const HeroSkinData* skin = HeroSkinIdExtensions::GetData(reward.heroSkinId))
                Shards(skin->rarity);
            return HeroSkin();
        case Type::HeroSkin:
            return HeroSkin();
        case Type::Avatar:
            return Avatar();
        case Type::AvatarShards: {
            const AvatarData* avatar = AvatarIdExtensions::GetData(reward.avatarId);
            Shards(avatar ? avatar->rarity : reward.rarity);
            return Avatar();
        }
        case Type::Emotion:
            if (const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(reward.heroEmotionId)) {
                SetRarity(emotion->Rarity());
                look.name = emotion->IsQuellicon()
                                ? TextsManager::GetText("kitreward_quellicon")
                                : TextsManager::GetTextFormat("profile_season_taunt", emotion->GetFormatedName());
                if (!emotion->IsTaunt()) {
                    look.icon = emotion->Icon();
                    look.iconColor = emotion->PrimaryIconColor();
                }
            }
            break;
        case Type::Hat:
            if (const HatData* hat = HatIdExtensions::GetData(reward.hatId)) {
                SetRarity(hat->rarity);
                look.name = TextsManager::GetText(hat->name);
            }
            break;
        case Type::CollectibleWeapon:
            if (const CollectibleWeaponData* weapon =
                    CollectibleWeaponIdExtensions::GetData(reward.collectibleWeaponId)) {
                look.name = weapon->GetFormattedName();
                look.color = UIConfig::Instance().collectibleColor;
            }
            break;
        case Type::RewardPassRow: {
            const RewardPassData* pass = RewardPassDataIdExtensions::GetData(reward.rewardPassDataId);
            const RewardPassRowUISettings* row = pass ? pass->Look().GetRowSettings(reward.rewardPassRowId) : nullptr;
            if (row) {
                look.name = TextsManager::GetText(row->nameLocalizationKey);
                look.picture = row->kitOpeningScreenIconSpriteReference;
            }
            break;
        }
        case Type::ClanShopItem:
            return Clan();
        case Type::AvatarFrameLevelup:
            look.name = TextsManager::GetText("kitreward_avatar_frame");
            break;
        default:
            break;
        }
    }
};

} // namespace

std::string RewardLook::FullName() const {
    return weapons.empty() ? name : Engine::Format("{0} ({1})", name, weapons);
}

RewardLook RewardLook::Of(const KitReward& reward) {
    Filler filler{reward, {}};
    filler.Fill();
    if (reward.isLeast)
        filler.look.value = OrMore(std::move(filler.look.value));
    return std::move(filler.look);
}

std::string OrMore(std::string amount) {
    if (const std::size_t end = amount.find("</color>"); end != amount.npos)
        amount.insert(end, "+");
    return amount;
}

std::string DescriptionOf(const Reward& reward, const std::string& injected) {
    const std::string& key = reward.CurrentCustomDescriptionKey();
    return reward.useCustomDescription && !key.empty() ? TextsManager::GetTextFormat(key, injected) : std::string();
}

Engine::AssetReference PictureOf(Data::KitBundleViewTemplateId id) {
    if (const KitBundleViewTemplate* look = KitBundleViewTemplateIdExtensions::GetData(id))
        for (const KitBundleViewTemplate::Element& element : look->elements)
            for (const Engine::AssetReference& picture :
                 {element._kitContentSpriteReference, element._customSpriteReference})
                if (picture.RuntimeKeyIsValid())
                    return picture;
    return {};
}

Engine::AssetReference PictureOf(Data::KitItemsListId id) {
    const Game::ItemsList* list = KitItemsListIdExtensions::GetData(id);
    return list && !list->items.empty()
               ? RewardLook::Of(ItemConvertor::ConvertItemToKitReward(list->items.front())).picture
               : Engine::AssetReference();
}

void AddToPile(std::vector<KitReward>& piles, const KitReward& reward) {
    const auto same = std::ranges::find(piles, IdentityOf(reward), IdentityOf);
    if (same != piles.end()) {
        same->value += reward.value;
    } else {
        piles.push_back(reward);
        piles.back().dropChance = -1;
    }
}

std::vector<KitReward> GetCombinedRewards(const std::vector<KitReward>& rewards) {
    std::vector<KitReward> combined;
    for (const KitReward& reward : rewards)
        AddToPile(combined, reward);
    const std::vector<Meta::KitRewardType>& order = DisplayOrderConfig::Instance().rewardTypes;
    const auto place = [&](const KitReward& reward) {
        return std::pair(std::ranges::find(order, reward.type), reward.causeType);
    };
    std::vector<KitReward> sorted;
    for (KitReward& reward : combined) {
        const auto behind = std::ranges::upper_bound(sorted, place(reward), {}, place);
        sorted.insert(behind, std::move(reward));
    }
    return sorted;
}

} // namespace Game::UI
