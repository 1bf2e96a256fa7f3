#pragma once

#include "account/Rewards.h"
#include "config/ids/Ids.h"
#include "content/Price.h"
#include "engine/reflect/Reflect.h"
#include "meta/Currency.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/AccountServer.h"

#include <algorithm>
#include <cstddef>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <vector>

namespace Game {
class BonusProduct;
class RewardDoublerSettings;
class RouletteData;
class SalePass;
class StarterKit;
} // namespace Game

// What players own, pay and get. It reads the shipped records, but asks nothing of the client's own account.
namespace Goods {

// What the server reads of records though the client keeps it to itself. A test looks for each, so that a renamed field
// is found there and not when somebody buys.
struct ReadField {
    const Engine::Type* record = nullptr;
    std::string_view name{};
    const Engine::Type* type = nullptr;
};
std::vector<ReadField>& ReadFields();

template <std::size_t Size>
struct FieldName {
    constexpr FieldName(const char (&name)[Size]) { std::copy_n(name, Size, text); }
    char text[Size];
};

template <class T, FieldName name, class Record>
const bool isListed = (ReadFields().push_back({&Record::StaticType, name.text, Engine::TypeOf<T>::value}), true);

// Field<int, "_minRating">(record).
template <class T, FieldName name, class Record>
const T& Field(const Record& record) {
    const Engine::Field* field = isListed<T, name, Record> ? record.GetType().FindField(name.text) : nullptr;
    if (!field || field->type != Engine::TypeOf<T>::value)
        throw std::logic_error(record.GetType().FullName() + " has no such field: " + name.text);
    return *static_cast<const T*>(field->In(static_cast<const void*>(&record)));
}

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

// What comes with a purchase in real money: currencies of the shops that are on, and something for the first one.
void GiveStoreBonuses(ServedPlayer& player, const Game::Price& price);

// What he saw must still be the price.
template <class Request>
Meta::BuyResult Buy(ServedPlayer& player, const Game::Price& price, const Request& request) {
    if (price.type != request.currency || price.Value() != static_cast<int>(request.price))
        return Meta::BuyResult::PossibleDataMismatch;
    if (!Pay(player, price))
        return Meta::BuyResult::PurchaseUnavailable;
    GiveStoreBonuses(player, price);
    return Meta::BuyResult::Success;
}
// A record with a price and perhaps a sale price.
template <class Record, class Request>
Meta::BuyResult Buy(ServedPlayer& player, const Record* record, const Request& request) {
    return record ? Buy(player, Game::Price::GetActualPrice(record->BasePrice(), record->SalePrice()), request)
                  : Meta::BuyResult::PossibleDataMismatch;
}

// The first or the second of a record's lists.
Data::KitItemsListId ListOf(const Game::Reward& reward, bool isAlternative);
// Where he has what a closed cell of his square would give him, another one of its rewards takes its place.
void ChooseCellRewards(ServedPlayer& player);
// All cells of the one that he has.
bool HasWholeSquare(const Meta::Account& account);
// Whoever has them all gets at what is behind it.
void LookBehindSquare(Meta::Account& account);
// Nothing in it would give him anything.
bool IsUseless(ServedPlayer& player, Data::KitItemsListId id);

// What a shop gives once to who has reached enough; false when he hasn't, or has had it.
bool TakeOnce(ServedPlayer& player, const Game::SalePass& pass);
bool TakeOnce(ServedPlayer& player, const Game::BonusProduct& bonus);

// What he may choose of each kind, as he lacks it; none of a kind that isn't part of the kit.
struct KitChoices {
    std::optional<std::vector<Data::HeroId>> heroes;
    std::optional<std::vector<Data::WeaponId>> weapons;
    std::optional<std::vector<Data::WeaponSkinId>> weaponSkins;
    std::optional<std::vector<Data::AvatarId>> avatars;
};
KitChoices ChoicesOf(ServedPlayer& player, const Game::StarterKit& kit);

// One of them, by their weights.
template <class Record>
const Record& Choose(Engine::Random& random, const std::vector<const Record*>& from) {
    float place = 0;
    for (const Record* record : from)
        place += record->weight;
    place *= random.Value();
    for (const Record* record : from)
        if ((place -= record->weight) < 0)
            return *record;
    return *from.back();
}

// Only things; what is spent or belongs to something else is left out.
void Own(Meta::Account& account, const Meta::KitReward& reward);
void Grant(ServedPlayer& player, const Meta::KitReward& reward);
// What they would bring him, each chosen as if he had those before it. Who has all that one could give gets money.
std::vector<Meta::KitReward> Draw(ServedPlayer& player, const Dues& dues);
// The same, and it is his.
std::vector<Meta::KitReward> Give(ServedPlayer& player, const Dues& dues);

// In the inbox, for a client that doesn't live to show them. Its id; none without rewards.
std::string LeaveMessage(ServedPlayer& player, const std::vector<Meta::KitReward>& rewards);
// Gives them, and leaves such a message.
template <class Response>
void Reward(ServedPlayer& player, const Dues& dues, Response& response) {
    response.rewards = Give(player, dues);
    player.doubles.clear();
    std::ranges::move(std::exchange(player.untoldBonus, {}), std::back_inserter(response.rewards));
    if constexpr (requires { response.inboxMessageId; })
        response.inboxMessageId = LeaveMessage(player, response.rewards);
    else
        player.unheardRewards = response.rewards;
}

// He may have more of them for an advertisement, until he gets something else.
void OfferDouble(ServedPlayer& player, const Game::RewardDoublerSettings& settings,
                 const std::vector<Meta::KitReward>& rewards);

// What he fetches there. Its id; nothing is sent without anything due. The bindings are keys of texts.
std::string Mail(ServedPlayer& player, Meta::InboxMessage::Type type, const Dues& dues,
                 std::vector<std::string> bindings = {}, Meta::InboxType inbox = Meta::InboxType::Event);
// What he had earned and not fetched in time is his, with a message about it. Its header says what it is for.
std::string GiveLeft(ServedPlayer& player, const Dues& dues, std::string_view header);
// It holds something that he can fetch.
bool IsWaiting(const Meta::InboxMessage& message);
// What he has got since the message came is no longer in it, but something else.
void ChooseAnew(ServedPlayer& player, Meta::InboxMessage& message);

// What a player's wheels turn to, with the prizes that he gets for it. An extra turn takes no energy.
std::vector<Meta::RouletteResult> SpinRoulette(ServedPlayer& player, const Game::RouletteData& roulette, bool hasWon,
                                               bool isExtra = false);

Meta::KitReward Money(Meta::Currency currency, std::int64_t amount);

} // namespace Goods
