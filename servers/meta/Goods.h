#pragma once

#include "account/Rewards.h"
#include "config/ids/Ids.h"
#include "content/Price.h"
#include "engine/reflect/Reflect.h"
#include "meta/Currency.h"
#include "servers/meta/AccountServer.h"

#include <stdexcept>

namespace Game {
class RouletteData;
}

// What players own, pay and get. It reads the shipped records, but asks nothing of the client's own account.
namespace Goods {

// A field of a record that the client keeps to itself, because it is the server's business.
template <class T>
const T& Field(const Engine::Reflected& record, std::string_view name) {
    const Engine::Field* field = record.GetType().FindField(name);
    if (!field || field->type != Engine::TypeOf<T>::value)
        throw std::logic_error(record.GetType().FullName() + " has no such field: " + std::string(name));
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

Meta::Account::Weapon* FindWeapon(Meta::Account& account, Data::WeaponId id);
Meta::Account::Weapon& Weapon(Meta::Account& account, Data::WeaponId id);

// What a newcomer has: the loadouts of the configuration, and all that is free.
Meta::Account NewAccount();
int LevelOf(const Meta::Account& account);

// False, with nothing taken, when he can't pay. Real money is always there.
bool Pay(Meta::Account& account, Meta::Currency currency, std::int64_t price);
bool Pay(Meta::Account& account, const Game::Price& price);

// What he saw must still be the price.
template <class Request>
Meta::BuyResult Buy(ServedPlayer& player, const Game::Price& price, const Request& request) {
    if (price.type != request.currency || price.Value() != static_cast<int>(request.price))
        return Meta::BuyResult::PossibleDataMismatch;
    return Pay(player.account, price) ? Meta::BuyResult::Success : Meta::BuyResult::PurchaseUnavailable;
}
// A record with a price and perhaps a sale price.
template <class Record, class Request>
Meta::BuyResult Buy(ServedPlayer& player, const Record* record, const Request& request) {
    return record ? Buy(player, Game::Price::GetActualPrice(record->BasePrice(), record->SalePrice()), request)
                  : Meta::BuyResult::PossibleDataMismatch;
}

// What a record gives.
Data::KitItemsListId ListOf(const Game::Reward& reward, bool isAlternative = false);
// To him: what takes its place once he has all of it.
Data::KitItemsListId ListFor(const Meta::Account& account, const Game::Reward& reward);

void Grant(ServedPlayer& player, const Meta::KitReward& reward);
// Draws from a loot list. Each time the same for the same account.
std::vector<Meta::KitReward> Draw(ServedPlayer& player, Data::KitItemsListId id);

// Grants them, and leaves a message in the inbox for a client that doesn't live to show them.
template <class Response>
void Reward(ServedPlayer& player, std::vector<Meta::KitReward> rewards, Response& response) {
    for (const Meta::KitReward& reward : rewards)
        Grant(player, reward);
    player.lastRewards = rewards;
    if constexpr (requires { response.inboxMessageId; })
        if (!rewards.empty()) {
            Meta::InboxMessage message;
            message.id = response.inboxMessageId = player.server.NewId("rewards");
            message.type = Meta::InboxMessage::Type::NotSeenRewards;
            message.sortKey = "0:" + std::to_string(static_cast<std::int64_t>(player.server.Now()));
            message.rewards = rewards;
            player.Inbox(Meta::InboxType::Event).push_back(message);
        }
    response.rewards = std::move(rewards);
}
template <class Response>
void Reward(ServedPlayer& player, Data::KitItemsListId list, Response& response) {
    Reward(player, Draw(player, list), response);
}

// What a player's wheels turn to, with the prizes that he gets for it.
std::vector<Meta::RouletteResult> SpinRoulette(ServedPlayer& player, const Game::RouletteData& roulette);

Meta::KitReward Money(Meta::Currency currency, std::int64_t amount);

} // namespace Goods
