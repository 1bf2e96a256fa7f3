/*
 * Works out what a kit can still give to a player, and lets him take a pass or a bonus a single
 * time. Both rest on his account: the choices leave out what he owns already, and the purchase
 * counts of his product placements tell what he has bought or taken. Working out the choices books
 * nothing, while a successful take raises the count that blocks the next one.
 */
#include "servers/meta/operations/Products.h"

#include "content/cosmetics/AvatarData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/operations/Goods.h"
#include "shop/products/PassProducts.h"
#include "shop/products/StarterKit.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

using namespace Meta;
using namespace Game;

namespace {

// What his clan lends him isn't his own.
bool Owns(ServedPlayer& player, Data::WeaponSkinId id) {
    return Goods::IsOwned(player.account, {.type = KitRewardType::WeaponSkin, .weaponSkinId = id});
}
bool Owns(ServedPlayer& player, Data::AvatarId id) {
    return Goods::IsOwned(player.account, {.type = KitRewardType::Avatar, .avatarId = id});
}

// Id comes first because it can't be deduced from the arguments and each caller has to name it.
// The ids keep the order of the records.
template <class Id, class Records, class Condition>
std::vector<Id> IdsOf(const Records& records, Condition fits) {
    std::vector<Id> ids;
    for (const auto* record : records)
        if (fits(*record))
            ids.emplace_back(record->id);
    return ids;
}

// Those that the pools of a kit hold and he lacks; none where there is nothing left of them.
template <class Id, class Records, class Pool>
std::optional<std::vector<Id>> FromPools(ServedPlayer& player, const Records& records, const std::vector<Pool>& pools,
                                         std::vector<Id> Pool::* ids, Meta::ItemRarity Pool::* rarity) {
    // The member pointers let the same code serve skins and avatars, whose pools name their fields
    // differently. A pool of type Array lists its ids, any other goes by rarity. As the loop runs
    // over the records and not over the pools, something that two pools hold appears once.
    std::vector<Id> left = IdsOf<Id>(records, [&](const auto& record) {
        return std::ranges::any_of(pools,
                                   [&](const Pool& pool) {
                                       return pool.type == StarterKit::RewardPoolType::Array
                                                  ? Contains(pool.*ids, Id(record.id))
                                                  : record.rarity == pool.*rarity;
                                   }) &&
               !Owns(player, Id(record.id));
    });
    return left.empty() ? std::nullopt : std::optional(std::move(left));
}

} // namespace

// Returns a reference, so that the callers below can raise the count in place.
Meta::Account::ProductPlacement& Goods::Bought(ServedPlayer& player, Data::PPID id) {
    return Goods::Of(player.account.productPlacements, id);
}

// The order of the conditions matters: the count rises only after both checks have passed, so a
// refusal changes nothing. The last comparison merely turns the increment into true. The event
// currency is compared with the threshold but not spent.
bool Goods::TakeOnce(ServedPlayer& player, const SalePass& pass) {
    Meta::Account::ProductPlacement& owned = Bought(player, pass.ProductPlacementId());
    return owned.purchasesCount == 0 && player.account.totalEventCurrency >= pass.CurrencyThreshold() &&
           ++owned.purchasesCount > 0;
}

bool Goods::TakeOnce(ServedPlayer& player, const BonusProduct& bonus) {
    // Counts different kits, not purchases: with a threshold of 2, one kit bought three times and
    // another never make 1, which isn't enough. A kit's purchases are found under its own id, used
    // as that of a product placement.
    const auto bought = std::ranges::count_if(bonus.RelatedProducts(), [&player](Data::KitId id) {
        return Bought(player, Data::PPID(id.Value())).purchasesCount > 0;
    });
    Meta::Account::ProductPlacement& taken = Bought(player, bonus.ProductPlacementId());
    return taken.purchasesCount == 0 && bought >= bonus.BuyThreshold() && ++taken.purchasesCount > 0;
}

Goods::KitChoices Goods::ChoicesOf(ServedPlayer& player, const StarterKit& kit) {
    using SkinPool = StarterKit::WeaponSkinRewardPool;
    using AvatarPool = StarterKit::AvatarRewardPool;
    // Any type besides Weapon and Hero counts as both, and such a kit gets heroes and weapons but
    // no avatars.
    const bool hasHero = kit.Type() != StarterKit::KitType::Weapon, hasWeapon = kit.Type() != StarterKit::KitType::Hero;
    KitChoices choices;
    if (hasHero)
        choices.heroes =
            IdsOf<Data::HeroId>(HeroesDataCollection::Instance().GetPlayableOperators(), [&](const HeroData& hero) {
                // An entry at level 0 doesn't count as owned, so that hero can still be chosen;
                // the same goes for weapons below.
                const Meta::Account::Hero* own = Find(player.account.heroes, hero.HeroId());
                return hero.rarity == kit.HeroRarity() && (!own || own->level == 0);
            });
    if (hasWeapon) {
        choices.weapons = IdsOf<Data::WeaponId>(
            WeaponsDataCollection::Instance().GetItems(kit.WeaponSlot()), [&](const WeaponData& weapon) {
                const Meta::Account::Weapon* own = FindWeapon(player.account, weapon.WeaponId());
                return weapon.isPremium == Field<bool, "_isWeaponPremium">(kit) &&
                       weapon.grade == Field<int, "_weaponGrade">(kit) && (!own || own->level == 0);
            });
        // Unlike the lists of heroes and weapons, which are merely empty when nothing fits, this
        // one has no value then.
        choices.weaponSkins = FromPools(player, WeaponSkinsDataCollection::Instance().GetItems(),
                                        Field<std::vector<SkinPool>, "_weaponSkinRewardPools">(kit),
                                        &SkinPool::weaponSkinIds, &SkinPool::weaponSkinRarity);
    }
    if (!hasHero || !hasWeapon)
        choices.avatars = FromPools(player, AvatarsDataCollection::Instance().GetItems(),
                                    Field<std::vector<AvatarPool>, "_avatarRewardPools">(kit), &AvatarPool::avatarIds,
                                    &AvatarPool::avatarRarity);
    return choices;
}
