/*
 * Decides what a player owns, may wear and can pay for, and changes his account accordingly.
 * IsOwned and Own are counterparts over the same kinds of reward: one asks whether a thing is
 * already there, the other puts it there. New accounts are filled from configuration through
 * GiveWhatIsFree, which works by the same helpers for levels and shards. What a clan has bought
 * counts for wearing but is not written into the account, so whatever takes a hat or a clan away
 * must be followed by TakeOffWhatHeLacks. Payments go through Pay, which changes nothing when it
 * refuses.
 */
#include "servers/meta/operations/Goods.h"

#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "config/model/AbstractEnum.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/PresetsConfig.h"
#include "progression/ProgressionConfigs.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "shop/VipShopData.h"
#include "shop/products/RewardSquareData.h"
#include "social/clan/ClanShopItemData.h"

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

using namespace Game;
using Meta::KitRewardType;

namespace Goods {

// A copy, and a default item where there is none, so callers can read isUnlocked without asking
// first whether the item exists.
Meta::ShardedItem Owned(const std::vector<Meta::ShardedItem>& items, int id) {
    const auto found = std::ranges::find(items, id, &Meta::ShardedItem::id);
    return found == items.end() ? Meta::ShardedItem() : *found;
}
// The same skin can be listed once for each class of weapons, so id and class must both match.
Meta::ShardedItem Owned(const Meta::Account& account, Data::WeaponSkinId id, Data::WeaponClass weaponClass) {
    for (const Meta::Account::WeaponSkin& skin : account.weaponSkins)
        if (skin.skinData.id == id.Value() && skin.weaponClass == weaponClass)
            return skin.skinData;
    return {};
}

namespace {

// A weapon unknown to the configuration is sought among the primary ones. FindWeapon and Weapon
// both choose their list here and so cannot disagree about it.
std::vector<Meta::Account::Weapon>& WeaponsOf(Meta::Account& account, Data::WeaponId id) {
    const WeaponData* data = WeaponIdExtensions::GetData(id);
    return data && data->IsSecondary() ? account.secondaryWeapons : account.primaryWeapons;
}

// Keeps the list free of duplicates; the order of what is there stays.
template <class T>
void Add(std::vector<T>& list, const T& value) {
    if (std::ranges::find(list, value) == list.end())
        list.push_back(value);
}

// A price of zero in a currency that is not virtual does not count as free.
bool IsFree(const Price& price) {
    return price.type == Meta::Currency::None || (price.IsVirtual() && price.Value() == 0);
}

// Lifts and never lowers, and gives at least the first level: 0 with a least of 0 becomes 1, while
// 3 with a least of 2 stays 3. The least has to fit into eight bits, as it is narrowed before it
// is compared.
void LiftTo(std::uint8_t& level, int least) {
    level = std::max(level, static_cast<std::uint8_t>(std::max(1, least)));
}

void GivePreset(Meta::Account& account, const PresetsConfig::DefaultPreset& preset) {
    Meta::Account::Hero& hero = Of(account.heroes, preset.hero);
    // Skin and hat are put on only while the hero is still at level 0. This has to be asked before
    // his level is lifted below; otherwise a new hero would go without them. Later calls leave
    // alone what the player has chosen since.
    if (hero.level == 0) {
        hero.skinId = preset.heroSkin;
        hero.hatId = preset.heroHat;
    }
    LiftTo(hero.level, preset.heroLevel);
    if (preset.heroSkin.IsValidValue())
        Of(account.heroSkins, static_cast<std::uint16_t>(preset.heroSkin.Value())).isUnlocked = true;
    for (const auto& [id, level] : {std::pair(preset.primaryWeapon, preset.primaryWeaponLevel),
                                    std::pair(preset.secondaryWeapon, preset.secondaryWeaponLevel)})
        if (id.IsValidValue())
            LiftTo(Weapon(account, id).level, level);
    for (const Data::AbilityId id : {preset.firstAbility, preset.secondAbility})
        if (id.IsValidValue())
            Of(account.abilities, id).isUnlocked = true;
}

// Whoever has more than can be told has as much as can be told.
void AddUpToMost(std::uint16_t& owned, std::uint32_t more) {
    constexpr std::uint32_t most = std::numeric_limits<std::uint16_t>::max();
    // Only what still fits is added: with 65000 owned and 1000 more, 535 are added and the sum
    // stops at 65535 instead of wrapping to a small number.
    owned = static_cast<std::uint16_t>(owned + std::min(more, most - owned));
}

// One collected piece by piece is whole with the last one.
void AddShards(Meta::ShardedItem& item, int shards, int required) {
    // Stops at 255, the most that eight bits hold.
    item.shards = static_cast<std::uint8_t>(std::min(255, item.shards + shards));
    // Unlocks but never locks again, even if the required number has grown since. With 8 shards, 5
    // more and 10 required, the item has 13 and is whole. Adding 0 shards only compares anew,
    // which GiveWhatIsFree makes use of.
    item.isUnlocked |= item.shards >= required;
}

// One class of weapons at a time, that of its own weapon unless another one is named.
Meta::ShardedItem& WeaponSkin(Meta::Account& account, Data::WeaponSkinId id, Data::WeaponClass weaponClass = {}) {
    // Finds the entry for skin and class or appends one. Appending can move the whole list, so a
    // reference from an earlier call must not be used after another one.
    const WeaponSkinData* data = WeaponSkinIdExtensions::GetData(id);
    const WeaponData* weapon = data ? WeaponIdExtensions::GetData(data->weaponId) : nullptr;
    // If the skin or its weapon is unknown, the class stays as it was passed, and the entry is
    // kept under that.
    if (!weaponClass.IsValidValue() && weapon)
        weaponClass = weapon->classType;
    for (Meta::Account::WeaponSkin& skin : account.weaponSkins)
        if (skin.skinData.id == id.Value() && skin.weaponClass == weaponClass)
            return skin.skinData;
    Meta::Account::WeaponSkin& skin = account.weaponSkins.emplace_back();
    skin.weaponClass = weaponClass;
    skin.skinData.id = static_cast<std::uint16_t>(id.Value());
    return skin.skinData;
}

// What a clan buys is for all members.
bool HasClan(const ServedPlayer& player, ClanShopItemData::Type type, int id, Data::WeaponClass weaponClass = {}) {
    // Without a clan the answer is false.
    return player.clan && std::ranges::any_of(player.clan->clan.itemIds, [&](std::uint32_t itemId) {
               const auto* item =
                   ClanShopItemDataIdExtensions::GetData(Data::ClanShopItemDataId(static_cast<int>(itemId)));
               // The class matters for weapon skins alone; for avatars and hats callers leave it
               // out. Items the configuration does not know are passed over.
               return item && item->type == type && item->GetNormalizedId() == id &&
                      (type != ClanShopItemData::Type::WeaponSkin || item->weaponClass == weaponClass);
           });
}

// For every class that players carry.
bool HasWeaponSkin(const Meta::Account& account, Data::WeaponSkinId id) {
    // One class still locked is enough for false. Only the classes in the display order are asked,
    // not all that exist.
    return std::ranges::all_of(DisplayOrderConfig::Instance().weaponClasses, [&](Data::WeaponClass weaponClass) {
        return Owned(account, id, weaponClass).isUnlocked;
    });
}

// Of the others too, as his client asks for each.
void UnlockWeaponSkin(Meta::Account& account, Data::WeaponSkinId id) {
    // WeaponSkin adds the entries that are missing, so the list can grow with each step.
    for (const auto& element : Data::WeaponClass::Source()->elements)
        WeaponSkin(account, id, Data::WeaponClass(element.value)).isUnlocked = true;
}

} // namespace

// Gives the shards he has and the shards that all his remaining levels take together, not just the
// next one.
std::pair<int, int> ShardsOf(Meta::Account& account, Data::HeroId id) {
    const Meta::Account::Hero* hero = Find(account.heroes, id);
    const HeroData* data = HeroIdExtensions::GetData(id);
    int required = 0;
    // The upgrade to the next level stands at the index of the present level. If the upgrades ask
    // for 10, 20 and 40 shards, a hero of level 1 still needs 20 + 40 = 60, and one he does not
    // have needs all 70. An unknown hero or one at the top needs 0.
    for (std::size_t level = hero ? hero->level : 0; data && level < data->upgrades.size(); ++level)
        required += data->upgrades[level].requiredShards;
    return {hero ? hero->shards : 0, required};
}

// Asks the account alone and leaves out what his clan has bought, unlike HasAvatar and HasHat.
bool IsOwned(Meta::Account& account, const Meta::KitReward& reward) {
    switch (reward.type) {
    case KitRewardType::Weapon: {
        const Meta::Account::Weapon* weapon = FindWeapon(account, reward.weaponId);
        return weapon && weapon->level > 0;
    }
    case KitRewardType::Ability: {
        const Meta::Account::Ability* ability = Find(account.abilities, reward.abilityId);
        return ability && ability->isUnlocked;
    }
    case KitRewardType::Hero: {
        const Meta::Account::Hero* hero = Find(account.heroes, reward.heroId);
        return hero && hero->level > 0;
    }
    // Shards count as owned once he has enough for all remaining levels, so a fully upgraded hero
    // always says yes here.
    case KitRewardType::HeroShards:
        return !NeedsShards(account, reward.heroId);
    case KitRewardType::HeroSkin:
    case KitRewardType::HeroSkinShards:
        return Owned(account.heroSkins, reward.heroSkinId.Value()).isUnlocked;
    case KitRewardType::Avatar:
    case KitRewardType::AvatarShards:
        return Owned(account.avatars, reward.avatarId.Value()).isUnlocked;
    case KitRewardType::WeaponSkin:
        return HasWeaponSkin(account, reward.weaponSkinId);
    // Enough if this one class is unlocked, whereas the whole skin above needs every class that
    // players carry.
    case KitRewardType::WeaponSkinShards:
        return HasWeaponSkin(account, reward.weaponSkinId) ||
               Owned(account, reward.weaponSkinId, reward.weaponClass).isUnlocked;
    case KitRewardType::Emotion:
        return Find(account.emotions, reward.emotionId) != nullptr;
    // A lent hat is not yet owned, so that a reward can still make it his for good. HasHat does
    // count it, since it can be worn meanwhile.
    case KitRewardType::Hat: {
        const Meta::Account::Hat* hat = Find(account.hats, reward.hatId);
        return hat && !hat->timeoutFound;
    }
    case KitRewardType::CollectibleWeapon:
        return Contains(account.collectibles, reward.collectibleId.Value());
    // Level and grade rise separately in Own, so the frame is finished only when both are at their
    // most. A frame the configuration does not know is never finished.
    case KitRewardType::AvatarFrameLevelup: {
        const Meta::Account::AvatarFrame* frame = Find(account.avatarFrames, reward.avatarFrameId);
        const AvatarFrameData* data = AvatarFrameDataIdExtensions::GetData(reward.avatarFrameId);
        return frame && data && frame->level >= data->maxLevel && frame->grade >= data->maxGrade;
    }
    // Money and the like can always be given again.
    default:
        return false;
    }
}

// Null when he does not have the weapon. A weapon that is listed may still be at level 0, which
// IsOwned does not take as owned. The pointer is good only until the list grows.
Meta::Account::Weapon* FindWeapon(Meta::Account& account, Data::WeaponId id) {
    return Find(WeaponsOf(account, id), id);
}

Meta::Account::Weapon& Weapon(Meta::Account& account, Data::WeaponId id) {
    return Of(WeaponsOf(account, id), id);
}

// An avatar of the clan is his only as long as he is a member, as nothing of it is written into
// his account.
bool HasAvatar(const ServedPlayer& player, Data::AvatarId id) {
    return HasClan(player, ClanShopItemData::Type::Avatar, id.Value()) ||
           Owned(player.account.avatars, id.Value()).isUnlocked;
}

// Lent hats count as long as they are listed, even with no time left. TakeBackWhatHasRunOut has to
// remove them before this says no.
bool HasHat(const ServedPlayer& player, Data::HatId id) {
    return HasClan(player, ClanShopItemData::Type::Hat, id.Value()) ||
           std::ranges::count(player.account.hats, id, &Meta::Account::Hat::id) > 0;
}

// A hat must be known, available to him and not excluded for this hero. An unknown id is refused
// before anything else is asked.
bool CanWear(const ServedPlayer& player, Data::HeroId hero, Data::HatId id) {
    const HatData* hat = HatIdExtensions::GetData(id);
    return hat && HasHat(player, id) && std::ranges::count(hat->excludedHeroes, hero) == 0;
}

// Here one class is asked, that of the weapon which is to wear the skin; the account's other
// classes do not matter.
bool HasWeaponSkin(const ServedPlayer& player, Data::WeaponSkinId id, Data::WeaponClass weaponClass) {
    return HasClan(player, ClanShopItemData::Type::WeaponSkin, id.Value(), weaponClass) ||
           Owned(player.account, id, weaponClass).isUnlocked;
}

// Puts everything worn back in line with what he may wear. It takes nothing out of his possession,
// so it can be called at any time, and a second call finds nothing more to change.
void TakeOffWhatHeLacks(ServedPlayer& player) {
    Meta::Account& account = player.account;
    if (!HasAvatar(player, account.avatarId))
        account.avatarId = EmptyAccountConfig::Instance().defaultAvatar;
    for (Meta::Account::Hero& hero : account.heroes) {
        if (!CanWear(player, hero.id, hero.hatId))
            hero.hatId = {};
        const HeroData* data = HeroIdExtensions::GetData(hero.id);
        // A skin is replaced only when the configuration does not know it; the hero's first one
        // takes its place. Whether the worn skin is unlocked is not asked here. A hero without
        // skins keeps what he has, as there is no first one to take.
        if (data && !data->skins.empty() && !HeroSkinIdExtensions::GetData(hero.skinId))
            hero.skinId = data->skins.front();
    }
    for (auto* weapons : {&account.primaryWeapons, &account.secondaryWeapons})
        for (Meta::Account::Weapon& weapon : *weapons)
            if (const WeaponData* data = WeaponIdExtensions::GetData(weapon.id);
                data && !HasWeaponSkin(player, weapon.skinId, data->classType))
                weapon.skinId = {};
}

// True when at least one hat went, so the caller knows that the account has changed.
bool TakeBackWhatHasRunOut(ServedPlayer& player) {
    // Zero seconds alone say nothing about a hat of his own; only one with a timeout can run out.
    const auto hasRunOut = [](const Meta::Account::Hat& hat) {
        return hat.timeoutFound && hat.secondsUntilExpiredHat == 0;
    };
    // The hats must leave the list before anything is taken off, since CanWear goes by the list
    // and would let him keep them on.
    if (std::erase_if(player.account.hats, hasRunOut) == 0)
        return false;
    TakeOffWhatHeLacks(player);
    return true;
}

// Talents beyond the nodes of the tree are not counted: 9 in a tree of 7 make 7. Where hero or
// tree is unknown, all of them count.
std::size_t CountTalents(const Meta::Account::Hero& hero) {
    const HeroData* data = HeroIdExtensions::GetData(hero.id);
    const TalentTreeData* tree = data ? TalentTreeIdExtensions::GetData(data->TalentTree()) : nullptr;
    return tree ? std::min(hero.talents.size(), static_cast<std::size_t>(tree->NodesCount())) : hero.talents.size();
}

// Works on a copy, so the account passed in keeps its higher levels and only the returned one is
// cut to what the configuration knows.
Meta::Account WithinLevels(Meta::Account account) {
    // The number of levels is the highest level: 12 with ten entries becomes 10, and 4 stays 4.
    const auto limit = [](std::uint8_t& level, const auto& levels) {
        level = static_cast<std::uint8_t>(std::min<std::size_t>(level, levels.size()));
    };
    for (Meta::Account::Hero& hero : account.heroes) {
        // Without this check, a hero with no upgrades listed would be cut to level 0, as if he
        // were not owned.
        if (const HeroData* data = HeroIdExtensions::GetData(hero.id); data && !data->upgrades.empty())
            limit(hero.level, data->upgrades);
        // Can only shorten the list, because CountTalents never gives more than there are.
        hero.talents.resize(CountTalents(hero));
    }
    for (Meta::Account::AvatarFrame& frame : account.avatarFrames)
        if (const AvatarFrameData* data = AvatarFrameDataIdExtensions::GetData(frame.id)) {
            frame.level = static_cast<std::uint8_t>(std::min<int>(frame.level, data->maxLevel));
            frame.grade = static_cast<std::uint8_t>(std::min<int>(frame.grade, data->maxGrade));
        }
    if (const BattlePass* pass = BattlePassIdExtensions::GetData(account.battlePass.id))
        for (auto* claimed : {&account.battlePass.claimedLevelIds, &account.battlePass.claimedEliteLevelIds})
            std::erase_if(*claimed, [pass](int id) {
                // A claimed level stays if it is among the regular levels or in the cycle that
                // follows them. If the pass itself is unknown, there is nothing to compare with
                // and all claims stay.
                return std::ranges::count(pass->levels, id, &BattlePass::Level::id) == 0 &&
                       std::ranges::count(pass->extraLevelCycle, id, &BattlePass::Level::id) == 0;
            });
    for (Meta::Account::Ability& ability : account.abilities)
        std::erase_if(ability.upgrades, [&](Meta::Account::Ability::Upgrade& upgrade) {
            // An upgrade the configuration does not have is dropped altogether; a known one is
            // only cut to its highest level.
            const auto* data = AbilitiesDataCollection::Instance().GetAbilityUpgrade(ability.id, upgrade.id);
            if (data)
                limit(upgrade.level, data->levels);
            return !data;
        });
    return account;
}

int LevelOf(const Meta::Account& account) {
    return PlayerProgressionConfig::Instance().GetLevel(static_cast<int>(account.experience));
}

// Rating levels are shifted up by one here, so that level 0 is division 1.
int DivisionOf(const Meta::Account& account) {
    return 1 + PlayerProgressionConfig::Instance().GetRatingLevel(static_cast<int>(account.rating));
}

// Having exactly as many as required is enough: 60 of 60 needs no more, 59 of 60 does.
bool NeedsShards(Meta::Account& account, Data::HeroId id) {
    const auto [shards, required] = ShardsOf(account, id);
    return shards < required;
}

// Gives the change that really took place, which can be smaller than the one configured.
int ChangeRating(Meta::Account& account, bool hasWon) {
    int change = 0;
    // The last division whose lower bound he reaches decides, so the sets have to be in rising
    // order. With bounds of 0, 100 and 200, a rating of 150 passes the first two and takes the
    // delta of the second. Below all bounds nothing changes.
    for (const auto& division : PlayerProgressionConfig::Instance().divisionSets)
        if (static_cast<int>(account.rating) >= division.lowerRatingLevel)
            change = hasWon ? division.winDelta : division.loseDelta;
    const int before = static_cast<int>(account.rating);
    // Whoever is already above the maximum is not thrown back to it, but cannot rise further
    // either. With a maximum of 1000, a win at 1010 brings 0, and a win of 20 at 990 brings 10. At
    // the lower end, a loss of 8 at a rating of 5 gives 0 and returns -5.
    const int most = std::max(before, AccountLimitationsConfig::Instance().maximumRatingValue);
    account.rating = static_cast<std::uint32_t>(std::clamp(before + change, 0, most));
    return static_cast<int>(account.rating) - before;
}

Meta::Account NewAccount() {
    const EmptyAccountConfig& config = EmptyAccountConfig::Instance();
    Meta::Account account;
    account.name = config.defaultName;
    account.avatarId = config.defaultAvatar;
    // The totals begin with the starting money, so that it counts as received.
    account.softCurrency = account.totalSoftCurrency = config.softCurrency;
    account.hardCurrency = account.totalHardCurrency = config.hardCurrency;
    account.experience = static_cast<std::uint32_t>(config.experience);
    account.rating = static_cast<std::uint32_t>(config.rating);
    account.maxClaimedRatingReward = static_cast<std::uint16_t>(config.maxClaimedRatingReward);
    // Has to come after the experience is set, because the free weapon levels and abilities depend
    // on the player's level.
    GiveWhatIsFree(account);
    for (const PresetsConfig::DefaultPreset& preset : PresetsConfig::Instance().DefaultPresets())
        account.presets.push_back(
            {preset.primaryWeapon, preset.secondaryWeapon, preset.firstAbility, preset.secondAbility, preset.hero});
    for (const Data::HeroEmotionId id : config.DefaultEmotionIds())
        account.equippedEmotions.push_back(static_cast<std::uint16_t>(id.Value()));
    account.zombieMode.passes = static_cast<std::uint8_t>(ZombieModeConfig::Instance().firstTimePassCount);
    return account;
}

// Nothing here takes away or lowers anything, so it suits an account already in use as well as a
// new one, and brings it whatever has become free for it.
void GiveWhatIsFree(Meta::Account& account) {
    for (const PresetsConfig::DefaultPreset& preset : PresetsConfig::Instance().DefaultPresets())
        GivePreset(account, preset);
    // The client takes a hero it was told nothing of for one of the first level.
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        Of(account.heroes, hero->HeroId());

    const int playerLevel = LevelOf(account);
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetEquippableWeapons()) {
        // Finds the first upgrade that costs something or asks for a higher player level; the
        // number of those before it is the level he gets for nothing. With prices of 0, 0, 100 and
        // 0 that is level 2: the free one behind the paid one does not count.
        const auto paid = std::ranges::find_if_not(weapon->upgrades, [playerLevel](const auto& level) {
            return level.softPrice == 0 && level.hardPrice == 0 &&
                   static_cast<int>(level.minPlayerLevel) <= playerLevel;
        });
        // A weapon whose very first level is paid must be skipped, as LiftTo would give it level 1
        // regardless.
        if (const auto free = paid - weapon->upgrades.begin(); free > 0)
            LiftTo(Weapon(account, weapon->WeaponId()).level, static_cast<int>(free));
    }
    for (const AbilityData* ability :
         AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable))
        if (ability->price.IsFree() && ability->minPlayerLevel <= playerLevel)
            Of(account.abilities, ability->AbilityId()).isUnlocked = true;
    for (const HeroSkinData* skin : HeroSkinsDataCollection::Instance().GetItems())
        if (skin->requiredShards == 0)
            Of(account.heroSkins, static_cast<std::uint16_t>(skin->id)).isUnlocked = true;
    // Named without a class, the skin is unlocked just for the class of its own weapon, not for
    // all as when it is given as a reward.
    for (const WeaponSkinData* skin : WeaponSkinsDataCollection::Instance().GetItems())
        if (skin->requiredShards == 0)
            WeaponSkin(account, skin->WeaponSkinId()).isUnlocked = true;
    for (const AvatarData* avatar : AvatarsDataCollection::Instance().GetItems())
        if (avatar->requiredShards == 0)
            Of(account.avatars, static_cast<std::uint16_t>(avatar->id)).isUnlocked = true;
    // A newer configuration may ask for fewer shards than he has.
    const auto unlockFull = [](Meta::ShardedItem& item, const auto* data) {
        // No shards are added, only the comparison with the required number is made again. Items
        // without data stay as they are.
        if (data)
            AddShards(item, 0, data->requiredShards);
    };
    for (Meta::ShardedItem& skin : account.heroSkins)
        unlockFull(skin, HeroSkinIdExtensions::GetData(Data::HeroSkinId(skin.id)));
    for (Meta::ShardedItem& avatar : account.avatars)
        unlockFull(avatar, AvatarIdExtensions::GetData(Data::AvatarId(avatar.id)));
    for (Meta::Account::WeaponSkin& skin : account.weaponSkins)
        unlockFull(skin.skinData, WeaponSkinIdExtensions::GetData(Data::WeaponSkinId(skin.skinData.id)));
    for (const HatData* hat : HatsDataCollection::Instance().GetItems())
        if (IsFree(hat->BasePrice()))
            Of(account.hats, hat->HatId());
    for (const HeroEmotionData* emotion : HeroEmotionsDataCollection::Instance().GetItems())
        if (IsFree(emotion->BasePrice()))
            Of(account.emotions, emotion->HeroEmotionId());
}

// Refusing leaves the account untouched. Whoever sells something can therefore pay first and hand
// out the goods only on true.
bool Pay(Meta::Account& account, Meta::Currency currency, std::int64_t price) {
    // Compares before it subtracts, so a balance cannot fall below zero. A price equal to the
    // balance is accepted and leaves 0.
    const auto take = [price](std::int64_t& balance, std::int64_t& spent) {
        if (balance < price)
            return false;
        balance -= price;
        spent += price;
        return true;
    };
    // What is spent anywhere counts in the VIP shop.
    const auto spend = [&](std::int64_t& balance, std::int64_t& spent) {
        // The VIP shops are credited only after the money has gone; a refused payment must not
        // count there.
        if (!take(balance, spent))
            return false;
        // Only shops that convert this very currency are credited, each with the full price.
        for (Meta::Account::VipShop& vip : account.vipShops)
            if (const Game::VipShopData* shop = Game::VipShopIdExtensions::GetData(vip.id);
                shop && shop->SpendingCurrencyToVipConversion().Type() == currency)
                vip.spendingCurrency += price;
        return true;
    };
    switch (currency) {
    case Meta::Currency::None:
        return price == 0;
    case Meta::Currency::Soft:
        return spend(account.softCurrency, account.softCurrencySpent);
    case Meta::Currency::Hard:
        return spend(account.hardCurrency, account.hardCurrencySpent);
    // Uses take alone, so event currency brings nothing in the VIP shops.
    case Meta::Currency::Event:
        return take(account.eventCurrency, account.eventCurrencySpent);
    // There is no balance to check, so this always succeeds. Whether real money may be used at all
    // is decided in the overload for ServedPlayer. A negative price counts as 0, as it would
    // become a huge number when made unsigned.
    case Meta::Currency::Real:
        ++account.realPurchasesCount;
        account.moneySpent += static_cast<std::uint32_t>(std::max<std::int64_t>(0, price));
        return true;
    // Each VIP shop has its own balance, and the first that covers the whole price pays. With 30
    // in one and 40 in another, a price of 50 is refused, as balances are not put together.
    case Meta::Currency::Vip: {
        const auto shop = std::ranges::find_if(
            account.vipShops, [price](const Meta::Account::VipShop& vip) { return vip.vipCurrency >= price; });
        // Only there because take wants somewhere to count; nothing keeps what was spent here.
        std::int64_t spent = 0;
        return shop != account.vipShops.end() && take(shop->vipCurrency, spent);
    }
    case Meta::Currency::Clan:
        return false; // the clan's, not the player's
    default:
        break;
    }
    // The remaining currencies are kinds of intel, kept by rarity instead of in a balance of their
    // own.
    Meta::Account::Intel* intel = nullptr;
    for (Meta::Account::Intel& owned : account.intels)
        if (owned.rarity == Price::ConvertIntelTypeToItemRarity(currency))
            intel = &owned;
    if (!intel || intel->amount < price)
        return false;
    // Fits again into sixteen bits, since the amount was just found to cover the price.
    intel->amount = static_cast<std::uint16_t>(intel->amount - price);
    return true;
}

bool Pay(Meta::Account& account, const Price& price) {
    return Pay(account, price.type, price.Value());
}

// Real money is accepted only on a server for tests. Elsewhere the account is not even reached, so
// no purchase is counted.
bool Pay(ServedPlayer& player, const Price& price) {
    return (price.type != Meta::Currency::Real || player.server.isForTests) && Pay(player.account, price);
}

Meta::KitReward Money(Meta::Currency currency, std::int64_t amount) {
    Meta::KitReward reward;
    reward.causeType = Meta::KitReward::CauseType::Default;
    // Every currency other than hard and event becomes soft, so kinds of intel or VIP money must
    // not be passed here.
    reward.type = currency == Meta::Currency::Hard    ? KitRewardType::HardCurrency
                  : currency == Meta::Currency::Event ? KitRewardType::EventCurrency
                                                      : KitRewardType::SoftCurrency;
    reward.amount = static_cast<std::uint32_t>(amount);
    return reward;
}

// False without a square or with one the configuration does not know. Cells he bought that are no
// longer in it do no harm, as only the present ones are asked for.
bool HasWholeSquare(const Meta::Account& account) {
    const auto& square = account.rewardSquare;
    const auto* data = square ? RewardSquareDataIdExtensions::GetData(Data::RewardSquareDataId(square->id)) : nullptr;
    return data && std::ranges::all_of(data->RewardCells(), [&](const RewardSquareData::RewardSquareCell& cell) {
               return Contains(square->purchasedCellIds, cell.Id());
           });
}

void LookBehindSquare(Meta::Account& account) {
    if (!HasWholeSquare(account))
        return;
    // Square and data need no check of their own, because HasWholeSquare is true only where both
    // exist.
    const auto* data = RewardSquareDataIdExtensions::GetData(Data::RewardSquareDataId(account.rewardSquare->id));
    std::uint32_t& progress = Of(account.rewardPasses, data->RewardPassDataId()).progress;
    // Progress beyond 1 is kept, so calling this again changes nothing.
    progress = std::max(progress, 1u); // he may have been there before newer configuration had another cell
}

// Gives without asking whether he has it already. Most kinds can be repeated without effect, but
// shards and frame levels add up with each call. Currencies fall through to the default and change
// nothing here.
void Own(Meta::Account& account, const Meta::KitReward& reward) {
    switch (reward.type) {
    case KitRewardType::Weapon: {
        // A weapon already upgraded keeps its level; only one at 0 is lifted to 1.
        std::uint8_t& level = Weapon(account, reward.weaponId).level;
        level = std::max<std::uint8_t>(level, 1);
        break;
    }
    case KitRewardType::Ability:
        Of(account.abilities, reward.abilityId).isUnlocked = true;
        break;
    case KitRewardType::Hero: {
        std::uint8_t& level = Of(account.heroes, reward.heroId).level;
        level = std::max<std::uint8_t>(level, 1);
        break;
    }
    case KitRewardType::HeroShards:
        AddUpToMost(Of(account.heroes, reward.heroId).shards, reward.heroShards);
        break;
    case KitRewardType::WeaponSkinShards: {
        // Where the skin is unknown, a single shard makes it whole; so it is for hero skins and
        // avatars below.
        const WeaponSkinData* data = WeaponSkinIdExtensions::GetData(reward.weaponSkinId);
        AddShards(WeaponSkin(account, reward.weaponSkinId, reward.weaponClass), reward.shards,
                  data ? data->requiredShards : 1);
        // Once the last of the classes that players carry is whole, the remaining ones are
        // unlocked too. The shards have to be added first, or the completing one would not be
        // noticed.
        if (HasWeaponSkin(account, reward.weaponSkinId))
            UnlockWeaponSkin(account, reward.weaponSkinId);
        break;
    }
    case KitRewardType::HeroSkinShards: {
        const HeroSkinData* data = HeroSkinIdExtensions::GetData(reward.heroSkinId);
        AddShards(Of(account.heroSkins, static_cast<std::uint16_t>(reward.heroSkinId.Value())), reward.shards,
                  data ? data->requiredShards : 1);
        break;
    }
    case KitRewardType::AvatarShards: {
        const AvatarData* data = AvatarIdExtensions::GetData(reward.avatarId);
        AddShards(Of(account.avatars, static_cast<std::uint16_t>(reward.avatarId.Value())), reward.shards,
                  data ? data->requiredShards : 1);
        break;
    }
    case KitRewardType::WeaponSkin:
        UnlockWeaponSkin(account, reward.weaponSkinId); // its message has no place for a class
        break;
    case KitRewardType::Avatar:
        Of(account.avatars, static_cast<std::uint16_t>(reward.avatarId.Value())).isUnlocked = true;
        break;
    case KitRewardType::HeroSkin:
        Of(account.heroSkins, static_cast<std::uint16_t>(reward.heroSkinId.Value())).isUnlocked = true;
        break;
    case KitRewardType::Emotion:
        Of(account.emotions, reward.emotionId);
        break;
    case KitRewardType::Hat:
        Of(account.hats, reward.hatId) = {.id = reward.hatId}; // a lent one becomes his own
        break;
    case KitRewardType::CollectibleWeapon:
        Add(account.collectibles, static_cast<std::uint16_t>(reward.collectibleId.Value()));
        break;
    case KitRewardType::AvatarFrameLevelup: {
        Meta::Account::AvatarFrame& frame = Of(account.avatarFrames, reward.avatarFrameId);
        const AvatarFrameData* data = AvatarFrameDataIdExtensions::GetData(reward.avatarFrameId);
        // Level and grade each go up by one until their own limit. A frame at level 2 of 5 and
        // grade 3 of 3 comes out at level 3 and grade 3; with both at the limit nothing changes.
        if (data && frame.level < data->maxLevel)
            ++frame.level;
        if (data && frame.grade < data->maxGrade)
            ++frame.grade;
        break;
    }
    default:
        break;
    }
}

} // namespace Goods
