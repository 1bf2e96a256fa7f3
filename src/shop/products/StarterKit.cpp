/*
 * Works out what a kit can still sell to this player, what its cards show and what one purchase
 * carries. The lists of heroes, weapons, skins and avatars filter the game's records by the kit's
 * settings and by what the account lacks; the offer, the card and the ownership test build on
 * them, so a changed filter moves them together. The kit object itself holds two pieces of state:
 * the content drawn for cards, and the ids chosen through SetRewards. That choice has to be set
 * before GetPurchaseData and Buy, which read it from the kit rather than from arguments.
 */
#include "shop/products/StarterKit.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/cosmetics/AvatarData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/TextsManager.h"
#include "engine/base/Random.h"
#include "shop/ItemsList.h"

#include <algorithm>

namespace Game {

// The drawn content and the four chosen ids are missing from these field lists on purpose of their
// role: they are state of the running game, not configuration.
REFLECT(StarterKit::WeaponSkinRewardPool, Engine::NoBase, FIELD(type), FIELD(weaponSkinIds), FIELD(weaponSkinRarity))
REFLECT(StarterKit::AvatarRewardPool, Engine::NoBase, FIELD(type), FIELD(avatarIds), FIELD(avatarRarity))
REFLECT(StarterKit, ProductPlacement, FIELD(_kitType), FIELD(_weaponType), FIELD(_basePrice), FIELD(_salePrice),
        FIELD(_purchasesLimit), FIELD(_heroRarity), FIELD(_showHeroNameBackground), FIELD(_colorNameInRarityColor),
        FIELD(_weaponGrade), FIELD(_isWeaponPremium), FIELD(_enableWeaponSkinOnContentView),
        FIELD(_offerOnlyFirstAvailableWeaponSkin), FIELD(_weaponSkinRewardPools), FIELD(_avatarRewardPools),
        FIELD(_additionalRewardsListId), FIELD(_kitsLenghtForUI), FIELD(restrictionPPIDs), FIELD(showLimitedTimerInUI),
        FIELD(_kitBundleViewTemplateId, Engine::NoPatch))

namespace {

// Keeps the order of the records, on which "first available" in OfferedWeaponSkins relies.
template <class Record, class Condition>
std::vector<Record*> Filter(const std::vector<Record*>& records, Condition condition) {
    std::vector<Record*> fitting;
    std::ranges::copy_if(records, std::back_inserter(fitting), condition);
    return fitting;
}

// Ids without a record are dropped, so callers may dereference what they get; the order of the ids
// stays.
template <class Record, class Id>
std::vector<Record*> RecordsOf(const std::vector<Id>& ids) {
    std::vector<Record*> records;
    for (const Id id : ids)
        if (Record* record = IdExtensions<Id>::GetData(id))
            records.push_back(record);
    return records;
}

// Keeps the earlier pick while it is still in the list, so a card doesn't change between two
// calls. With A picked, {A, B} leaves A; once A is gone, {B, C} draws anew; an empty list resets
// the pick to null.
template <class Record>
void PickOne(Record*& picked, const std::vector<Record*>& records) {
    if (records.empty())
        picked = nullptr;
    else if (std::ranges::find(records, picked) == records.end())
        picked = records[static_cast<std::size_t>(Engine::Random::Looks().Range(0, static_cast<int>(records.size())))];
}

} // namespace

// Const, yet it refreshes the mutable pick on each call, as the player may have gained something
// since. The result refers to that member, so a later call can change what an earlier caller still
// holds.
const StarterKit::Content& StarterKit::ShownContent() const {
    const bool hasHero = _kitType != KitType::Weapon, hasWeapon = _kitType != KitType::Hero;
    PickOne(_shownContent.hero, hasHero ? GetHeroes() : std::vector<HeroData*>());
    PickOne(_shownContent.weapon, hasWeapon ? GetWeaponsByGrade() : std::vector<WeaponData*>());
    PickOne(_shownContent.weaponSkin, hasWeapon ? OfferedWeaponSkins() : std::vector<WeaponSkinData*>());
    // An avatar belongs to kits of a single kind; one with both hero and weapon gets an empty list
    // and so null.
    PickOne(_shownContent.avatar, hasHero && hasWeapon ? std::vector<AvatarData*>() : GetAvatarDataFromPools());
    return _shownContent;
}

std::string StarterKit::GetDescription(bool isOnBanner) const {
    const Content& shown = ShownContent();
    const std::string& key = (isOnBanner ? bannerDescriptionParams : cardDescriptionParams).textString;
    if (_kitType == KitType::HeroAndWeapon)
        return TextsManager::GetText(key);
    // The hero text names the rarity, not the drawn hero, and takes the same number for two
    // placeholders.
    if (_kitType == KitType::Hero) {
        const auto& look = UIConfig::Instance().GetRarityColorSet(_heroRarity);
        return TextsManager::GetTextFormat(
            key, UIConfig::GetColorizedString(TextsManager::GetText(look.localizationKey), look.color),
            _kitsLenghtForUI, _kitsLenghtForUI);
    }
    const std::string weapon = shown.weapon ? shown.weapon->GetFormattedLastName() : std::string();
    const std::string skin = shown.weaponSkin ? shown.weaponSkin->GetFormatedName() : std::string();
    // Zero as the third argument tells the text that no additional rewards come with the weapon.
    if (_weaponType != WeaponType::Secondary)
        return TextsManager::GetTextFormat(key, weapon, skin,
                                           _additionalRewardsListId.IsValidValue() ? _kitsLenghtForUI : 0);
    // Either amount stays an empty string if the list lacks that currency. If one occurs twice,
    // the later item wins, and of an item's range the lower end is told.
    std::string cash, gold;
    if (const ItemsList* list = KitItemsListIdExtensions::GetData(_additionalRewardsListId))
        for (const Item& item : list->items)
            if (item.type == Meta::KitRewardType::SoftCurrency || item.type == Meta::KitRewardType::HardCurrency)
                (item.type == Meta::KitRewardType::SoftCurrency ? cash : gold) =
                    UIConfig::FormatValueWithCurrencyDelimiter(item.minValue);
    // The banner leaves out the skin, which shifts the placeholders: gold is the third argument
    // there but the fourth on a card.
    return isOnBanner ? TextsManager::GetTextFormat(key, weapon, cash, gold)
                      : TextsManager::GetTextFormat(key, weapon, skin, cash, gold);
}

bool StarterKit::ShouldShow() const {
    if (!_basePrice.IsValid())
        return false;
    // For a weapon alone, having one left to sell is enough. Earlier purchases and the restriction
    // list aren't asked here, so such a kit can return while other fitting weapons are lacking.
    if (_kitType == KitType::Weapon)
        return !GetWeaponsByGrade().empty();
    // A hero kit needs an avatar besides the hero, a double kit a weapon. Missing skins don't hide
    // either.
    const bool hasContent = !GetHeroes().empty() && (_kitType == KitType::Hero ? !GetAvatarDataFromPools().empty()
                                                                               : !GetWeaponsByGrade().empty());
    return hasContent && abTestEntityData.IsValid() &&
           !Account::Instance().WasProductPlacementPurchased(ProductPlacementId()) && !IsRestrictionKitsPurchased();
}

bool StarterKit::IsRestrictionKitsPurchased() const {
    return std::ranges::any_of(restrictionPPIDs,
                               [](Data::PPID id) { return Account::Instance().WasProductPlacementPurchased(id); });
}

// A hero counts as lacking below potential level 1: at 0 he is offered, at 1 he drops out.
std::vector<HeroData*> StarterKit::GetHeroes() const {
    return Filter(HeroesDataCollection::Instance().GetPlayableOperators(), [this](const HeroData* hero) {
        return hero->rarity == _heroRarity && Account::Instance().GetHeroPotentialLevel(hero->HeroId()) < 1;
    });
}

std::vector<WeaponData*> StarterKit::GetWeaponsByGrade() const {
    return Filter(WeaponsDataCollection::Instance().GetItems(WeaponSlot()), [this](const WeaponData* weapon) {
        return weapon->isPremium == _isWeaponPremium && weapon->grade == _weaponGrade &&
               !Account::Instance().IsWeaponUnlocked(weapon->WeaponId());
    });
}

// Pools are tried in their configured order and not merged. If the player has no use for the skins
// of the first, the second decides alone; with none left in any pool the result is empty.
std::vector<WeaponSkinData*> StarterKit::GetWeaponSkinDataFromPools() const {
    for (const WeaponSkinRewardPool& pool : _weaponSkinRewardPools) {
        const bool isArray = pool.type == RewardPoolType::Array;
        const auto skins = Filter(isArray ? RecordsOf<WeaponSkinData>(pool.weaponSkinIds)
                                          : WeaponSkinsDataCollection::Instance().GetItems(),
                                  [&](const WeaponSkinData* skin) {
                                      // Listed ids count whatever their rarity; the pool's rarity
                                      // matters just for the other type, which searches the whole
                                      // collection.
                                      return (isArray || skin->rarity == pool.weaponSkinRarity) &&
                                             !Account::Instance().IsWeaponSkinUseless(skin->WeaponSkinId());
                                  });
        if (!skins.empty())
            return skins;
    }
    return {};
}

// A weapon kit narrows the list to the drawn skin, so that what the card shows is what can be
// chosen. The draw is made here too, because this may be called before ShownContent; that one then
// finds its pick in the list and keeps it. The flag for the first skin thus has an effect only on
// the other kit types: {A, B, C} becomes {A}.
std::vector<WeaponSkinData*> StarterKit::OfferedWeaponSkins() const {
    std::vector<WeaponSkinData*> skins = GetWeaponSkinDataFromPools();
    if (_kitType == KitType::Weapon)
        PickOne(_shownContent.weaponSkin, skins);
    if (_kitType == KitType::Weapon && _shownContent.weaponSkin)
        skins = {_shownContent.weaponSkin};
    else if (_offerOnlyFirstAvailableWeaponSkin && !skins.empty())
        skins.resize(1);
    return skins;
}

// Works through the pools like the skins do. Unique avatars are left out of a search by rarity,
// but can be sold by listing their ids.
std::vector<AvatarData*> StarterKit::GetAvatarDataFromPools() const {
    for (const AvatarRewardPool& pool : _avatarRewardPools) {
        const bool isArray = pool.type == RewardPoolType::Array;
        const auto avatars =
            Filter(isArray ? RecordsOf<AvatarData>(pool.avatarIds) : AvatarsDataCollection::Instance().GetItems(),
                   [&](const AvatarData* avatar) {
                       return (isArray || (avatar->rarity == pool.avatarRarity && !avatar->isUnique)) &&
                              !Account::Instance().IsAvatarUseless(avatar->AvatarId());
                   });
        if (!avatars.empty())
            return avatars;
    }
    return {};
}

// Overwrites the whole choice, so an id left invalid clears what an earlier call had set.
void StarterKit::SetRewards(Data::HeroId heroId, Data::WeaponId weaponId, Data::WeaponSkinId weaponSkinId,
                            Data::AvatarId avatarId) {
    _heroId = heroId;
    _weaponId = weaponId;
    _weaponSkinId = weaponSkinId;
    _avatarId = avatarId;
}

void StarterKit::Buy(const PurchaseOrder& order) const {
    order.account.BuyCustomKit(*this, order);
}

// Reads the choice from the kit at the time of the call, so a later SetRewards also changes the
// name of purchase data made before. The cast relies on productPlacement being a StarterKit, as
// GetPurchaseData sets it.
std::string StarterKitPurchaseData::PurchasableName() const {
    const auto& kit = static_cast<const StarterKit&>(*productPlacement);
    const HeroData* hero = HeroIdExtensions::GetData(kit.HeroId());
    const WeaponData* weapon = WeaponIdExtensions::GetData(kit.WeaponId());
    if (!hero && !weapon)
        return PurchaseData::PurchasableName();
    return (hero ? TextsManager::GetText(hero->name) : "") + (hero && weapon ? " + " : "") +
           (weapon ? weapon->GetFullFormattedName(false) : "");
}

bool StarterKitPurchaseData::IsOwned() const {
    const auto& kit = static_cast<const StarterKit&>(*productPlacement);
    // Owned means chosen but absent from the list of what is lacking. Invalid ids are skipped, or
    // a kit without a hero would count as owned.
    const auto has = [](auto id, const auto& lacking) {
        return id.IsValidValue() && std::ranges::count(lacking, IdExtensions<decltype(id)>::GetData(id)) == 0;
    };
    return has(kit.HeroId(), kit.GetHeroes()) || has(kit.WeaponId(), kit.GetWeaponsByGrade()) ||
           has(kit.WeaponSkinId(), kit.GetWeaponSkinDataFromPools()) ||
           has(kit.AvatarId(), kit.GetAvatarDataFromPools());
}

StarterKitPurchaseData StarterKit::GetPurchaseData() const {
    StarterKitPurchaseData data;
    data.basePrice = _basePrice;
    data.salePrice = _salePrice;
    data.modifierId = GetModifier() ? GetModifier()->id : 0;
    data.productPlacement = this;
    data.purchaseMessageDialogColor = GetPurchaseMessageColor();
    // Without a hero or weapon chosen the reward stays unset. It is a copy, so unlike the name it
    // doesn't follow later choices.
    if (_heroId.IsValidValue() || _weaponId.IsValidValue()) {
        KitReward chosen;
        // With both chosen the weapon gives the type, while the hero's id is still filled in.
        chosen.type = _weaponId.IsValidValue() ? Meta::KitRewardType::Weapon : Meta::KitRewardType::Hero;
        chosen.heroId = _heroId;
        chosen.weaponId = _weaponId;
        chosen.skinId = _weaponSkinId; // in which it is seen
        data.thing.reward = std::make_shared<KitReward>(chosen);
    }
    return data;
}

SaleInfo StarterKit::GetSaleInfo() const {
    SaleInfo sale = Price::GetSaleInfo(_basePrice, _salePrice);
    sale.showOldPrice = sale.showProfit;
    return sale;
}

// The hero's rarity decides whenever a hero is part of the kit, even beside a premium weapon.
Engine::Color StarterKit::GetPurchaseMessageColor() const {
    const UIConfig& config = UIConfig::Instance();
    if (_kitType != KitType::Weapon)
        return config.GetRarityColorSet(_heroRarity).color;
    return _isWeaponPremium ? config.goldColor : config.whiteColor;
}

// The type itself isn't exported: a pool turns into either one rarity or a list of ids, and the
// form tells which.
Engine::Json StarterKit::WeaponSkinRewardPool::ExportData() const {
    return type == RewardPoolType::ByRarity ? Data::ExportValue(weaponSkinRarity) : Data::ExportValue(weaponSkinIds);
}

Engine::Json StarterKit::AvatarRewardPool::ExportData() const {
    return type == RewardPoolType::ByRarity ? Data::ExportValue(avatarRarity) : Data::ExportValue(avatarIds);
}

Engine::Json StarterKit::ExportData() const {
    // Grade and premium are left null for a hero kit, and rarity for a weapon kit. The weapon type
    // follows its own setting instead, and is null just for None.
    const bool hasHero = _kitType != KitType::Weapon, hasWeapon = _kitType != KitType::Hero;
    return Data::ExportRecord(
        {{"id", id},
         {"enabled", EnabledForMeta()},
         {"hero_rarity", hasHero ? Data::ExportValue(_heroRarity) : Engine::Json()},
         {"weapon_type", _weaponType == WeaponType::None
                             ? Engine::Json()
                             : Engine::Json(Data::ExportValue(_weaponType).AsString() + "_weapon")},
         {"weapon_grade", hasWeapon ? Engine::Json(_weaponGrade) : Engine::Json()},
         {"weapon_is_premium", hasWeapon ? Engine::Json(_isWeaponPremium) : Engine::Json()},
         {"weapon_skin_pools", _weaponSkinRewardPools},
         {"avatar_pools", _avatarRewardPools},
         {"additional_rewards_list_id", _additionalRewardsListId},
         {"base_price", _basePrice},
         {"sale_price", _salePrice},
         {"purchases_limit", _purchasesLimit}});
}

namespace {

// Constructed during static initialization; no other code here refers to it by name.
const Data::ServerCopy starterKitsCopy("custom_kits", Data::ExportSorted<ProductPlacementCollection, StarterKit>);

} // namespace

} // namespace Game
