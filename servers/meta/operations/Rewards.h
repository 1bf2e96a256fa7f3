#pragma once

#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Goods.h"

#include <vector>

namespace Game {
class RewardDoublerSettings;
}

// What players get: for money, by chance, or because they have earned it.
namespace Goods {

void Grant(ServedPlayer& player, const Meta::KitReward& reward);
// What they would bring him, each chosen as if he had those before it. Who has all that one could give gets money.
std::vector<Meta::KitReward> Draw(ServedPlayer& player, const Dues& dues);
// The same, and it is his.
std::vector<Meta::KitReward> Give(ServedPlayer& player, const Dues& dues);

// The same, and each of them remembers how many rewards are its own.
std::vector<Meta::KitReward> DrawShown(ServedPlayer& player, Dues& dues);
// Nothing in it would give him anything.
bool IsUseless(ServedPlayer& player, Data::KitItemsListId id);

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

// Where he has what a closed cell of his square would give him, another one of its rewards takes its place.
void ChooseCellRewards(ServedPlayer& player);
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

// He may have more of them for an advertisement, until he gets something else.
void OfferDouble(ServedPlayer& player, const Game::RewardDoublerSettings& settings,
                 const std::vector<Meta::KitReward>& rewards);

// It holds something that he can fetch.
bool IsWaiting(const Meta::InboxMessage& message);
// What he has got since the message came is no longer in it, but something else.
void ChooseAnew(ServedPlayer& player, Meta::InboxMessage& message);

} // namespace Goods
