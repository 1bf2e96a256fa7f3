#pragma once

#include "config/ids/Ids.h"
#include "content/Price.h"
#include "meta/Currency.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedPlayer.h"

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

// What players own and pay. It reads the shipped records, but asks nothing of the client's own account.
namespace Goods {

// Of what a player lacks, a fresh one is added.
template <class Record, class Id>
Record& Of(std::vector<Record>& list, Id id) {
    for (Record& record : list)
        if (record.id == id)
            return record;
    Record& record = list.emplace_back();
    record.id = id;
    return record;
}
template <class Record, class Id>
Record* Find(std::vector<Record>& list, Id id) {
    for (Record& record : list)
        if (record.id == id)
            return &record;
    return nullptr;
}

// What he has of it; nothing leaves no record.
Meta::ShardedItem Owned(const std::vector<Meta::ShardedItem>& items, int id);
Meta::ShardedItem Owned(const Meta::Account& account, Data::WeaponSkinId id, Data::WeaponClass weaponClass);
// He has it already, so it would give him nothing.
bool IsOwned(Meta::Account& account, const Meta::KitReward& reward);
// How many shards he has for a hero, and how many all levels that are left need.
std::pair<int, int> ShardsOf(Meta::Account& account, Data::HeroId id);

Meta::Account::Weapon* FindWeapon(Meta::Account& account, Data::WeaponId id);
Meta::Account::Weapon& Weapon(Meta::Account& account, Data::WeaponId id);

// What he may wear, be it his own or his clan's.
bool HasAvatar(const ServedPlayer& player, Data::AvatarId id);
bool HasHat(const ServedPlayer& player, Data::HatId id);
bool CanWear(const ServedPlayer& player, Data::HeroId hero, Data::HatId id); // not every hat is for every hero
bool HasWeaponSkin(const ServedPlayer& player, Data::WeaponSkinId id, Data::WeaponClass weaponClass);
void TakeOffWhatHeLacks(ServedPlayer& player);
// What was his for a time only. False when he keeps everything.
bool TakeBackWhatHasRunOut(ServedPlayer& player);
// Of his nodes those that the hero's tree has.
std::size_t CountTalents(const Meta::Account::Hero& hero);
// What he has bought stays his, but counts only as far as the configuration has levels.
Meta::Account WithinLevels(Meta::Account account);

// What a newcomer has: the loadouts of the configuration, and all that is free.
Meta::Account NewAccount();
// To everybody, as his client takes it for his. Newer configuration may have more.
void GiveWhatIsFree(Meta::Account& account);
int LevelOf(const Meta::Account& account);
// False once he has all that the hero's levels take.
bool NeedsShards(Meta::Account& account, Data::HeroId id);
int DivisionOf(const Meta::Account& account); // from 1
// By the division, after a match; tells by how much.
int ChangeRating(Meta::Account& account, bool hasWon);

// False, with nothing taken, when he can't pay. Real money is always there.
bool Pay(Meta::Account& account, Meta::Currency currency, std::int64_t price);
bool Pay(Meta::Account& account, const Game::Price& price);
// The same, but real money only counts in tests: no store tells this server who has paid.
bool Pay(ServedPlayer& player, const Game::Price& price);

// All cells of the one that he has.
bool HasWholeSquare(const Meta::Account& account);
// Whoever has them all gets at what is behind it.
void LookBehindSquare(Meta::Account& account);
// Only things; what is spent or belongs to something else is left out.
void Own(Meta::Account& account, const Meta::KitReward& reward);

Meta::KitReward Money(Meta::Currency currency, std::int64_t amount);

} // namespace Goods
