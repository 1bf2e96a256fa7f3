/*
 * Keeps the "new" marks of an account's items in device preferences, as one line of names parted
 * by spaces, and puts them back later. Restore must run first for a player, since Save does
 * nothing until the state holds his id. Both walk the account through VisitMarks, so a mark is
 * written and looked up under the same name. Rating rewards and VIP shop nodes are no simple flags
 * and have name forms of their own.
 */
#include "account/StoredNews.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/util/PrefsUtils.h"
#include "engine/base/Format.h"
#include "engine/world/World.h"
#include "shop/VipShopData.h"

#include <cstdio>
#include <cstdlib>
#include <set>
#include <sstream>

namespace Game::StoredNews {

namespace {

// As it is stored, and whose it is: before that is known nothing may take its place.
struct State {
    // The text mirrors the stored preference, which lets Save skip writing when nothing has
    // changed.
    std::string playerId, text;
};
const Engine::WorldLocal<State> stored;

// The player's id is part of the key, so accounts used on one device do not overwrite each other's
// marks.
std::string Key(const Account& account) {
    return "unseen_news." + account.PlayerId();
}

std::string NameOf(std::string_view kind, std::int64_t id) {
    // Kind and id are joined directly, as in "hat12". A kind must hold no space, because Restore
    // splits on them, and must not begin with "road", which Restore reads as a reward index.
    // Renaming a kind orphans the marks already stored.
    return Engine::Format("{0}{1}", kind, id);
}

// Each mark that something of his may have, by the kind and the thing.
template <class Visit>
void VisitMarks(const Account& account, Visit visit) {
    // The flags are passed as they lie in the account, so a visitor that takes bool& can change
    // them, while one that takes bool only reads.
    for (Account::Weapon& weapon : account.Weapons())
        if (weapon.level > 0)
            visit("weapon", weapon.id.Value(), weapon.isNew);
    for (const auto* data : CollectibleWeaponsDataCollection::Instance().GetItems<CollectibleWeaponData>())
        visit("collectible", data->id, account.GetCollectibleWeapon(Data::CollectibleWeaponId(data->id)).isNew);
    // The same skin has a separate mark for each weapon class, so the key is made of both.
    for (const Data::WeaponClass weaponClass : account.GetAvailableClasses())
        for (const auto* data : WeaponSkinsDataCollection::Instance().GetItems<WeaponSkinData>())
            visit("finish", Account::WeaponSkin::KeyOf(weaponClass, data->WeaponSkinId()),
                  account.GetWeaponSkin(data->WeaponSkinId(), weaponClass).isNew);
    for (const auto* data : AbilitiesDataCollection::Instance().GetItems<AbilityData>())
        if (Account::Ability& ability = account.GetAbility(data->AbilityId()); ability.isUnlocked)
            visit("ability", data->id, ability.isNew);
    for (const HeroData* data : HeroesDataCollection::Instance().GetPlayableOperators()) {
        // For heroes, firstUnlocked plays the part that isNew has elsewhere.
        visit("hero", data->id, account.GetHero(data->HeroId()).firstUnlocked);
        for (const Data::HeroSkinId skin : data->skins)
            visit("outfit", skin.Value(), account.GetHeroSkin(skin).isNew);
    }
    for (const auto* data : AvatarsDataCollection::Instance().GetItems<AvatarData>())
        visit("avatar", data->id, account.GetAvatar(Data::AvatarId(data->id)).isNew);
    for (Account::Emotion& emotion : account.Emotions())
        visit("taunt", emotion.id.Value(), emotion.isNew);
    for (const auto* data : HatsDataCollection::Instance().GetItems<HatData>())
        if (Account::Hat& hat = account.GetHat(data->HatId()); hat.isUnlocked)
            visit("hat", data->id, hat.isNew);
}

constexpr std::string_view road = "road";

} // namespace

void Save(const Account& account) {
    // Without this, a save before Restore would replace the stored marks with those of an account
    // that has not got them back yet.
    if (stored->playerId != account.PlayerId())
        return;
    std::string text;
    VisitMarks(account, [&text](const char* kind, std::int64_t id, bool isNew) {
        if (isNew)
            text += NameOf(kind, id) + " ";
    });
    for (const int index : account.NewRatingRewardIndexes())
        text += NameOf(road, index) + " ";
    // There it is the other way round: what he can pay has a dot until he has seen it.
    if (const VipShopData& shop = VipShopData::CurrentInstance(); shop.IsValid()) {
        const Account::VipShop& own = account.GetVipShop(shop.VipShopId());
        // The number of purchases is stored with the node so that Restore can tell an earlier
        // round of the shop: shop 3 with two nodes bought and node 5 seen gives "vip3_2_5".
        for (const int node : own.SeenNodesIds())
            text += Engine::Format("vip{0}_{1}_{2} ", shop.id, own.purchasedNodesIds.size(), node);
    }
    if (text != stored->text)
        Utils::PrefsUtils::SetString(Key(account), stored->text = text);
}

// Indexes are appended to ratingRewardIndexes; what the caller already has there stays.
void Restore(const Account& account, std::vector<int>& ratingRewardIndexes) {
    *stored = {account.PlayerId(), Utils::PrefsUtils::GetString(Key(account))};
    std::set<std::string> names;
    std::istringstream text(stored->text);
    // Each name joins the set after the body has run, road and vip names included; those match
    // nothing in VisitMarks.
    for (std::string name; text >> name; names.insert(name)) {
        // With "vip3_2_5" stored, node 5 is marked as seen if at least two nodes are bought now;
        // with one, the name is passed over.
        int shop = 0, node = 0;
        std::size_t bought = 0;
        if (name.starts_with(road))
            ratingRewardIndexes.push_back(std::atoi(name.c_str() + road.size()));
        else if (std::sscanf(name.c_str(), "vip%d_%zu_%d", &shop, &bought, &node) == 3)
            if (Account::VipShop& own = account.GetVipShop(Data::VipShopId(shop));
                own.purchasedNodesIds.size() >= bought) // else it has begun anew
                own.MarkAvailableNodeAsSeen(node);
    }
    if (!names.empty())
        VisitMarks(account, [&names](const char* kind, std::int64_t id, bool& isNew) {
            // Or-ing only adds marks: an item that became new in the meantime keeps its own,
            // though its name was not stored.
            isNew |= names.contains(NameOf(kind, id));
        });
}

} // namespace Game::StoredNews
