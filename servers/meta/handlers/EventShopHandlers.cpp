#include "config/ids/IdExtensions.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Refresh.h"
#include "servers/meta/operations/Rewards.h"
#include "shop/VipShopData.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/RewardSquareData.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <vector>

using namespace Meta;
using Game::GoodsSetData, Game::RewardSquareData, Game::VipShopData, Game::VipShopTreeNode;

namespace {

// --- VIP shops

bool IsUnlocked(const Account::VipShop& shop, const VipShopTreeNode& node) {
    const auto isBought = [&](const VipShopTreeNode::VipShopNodeId& other) {
        return Contains(shop.purchasedNodes, other.id);
    };
    const auto& needed = node.nodeDependencies;
    return needed.empty() ||
           (node.dependencyType == VipShopTreeNode::DependencyType::Any ? std::ranges::any_of(needed, isBought)
                                                                        : std::ranges::all_of(needed, isBought));
}

void BuyNode(ServedPlayer& player, const BuyVipTreeNodeRequest& request, BuyVipTreeNodeRequest::Response& response) {
    Account::VipShop* shop = Goods::Find(player.account.vipShops, request.vipShopId);
    const VipShopTreeNode* node =
        Game::VipShopIdExtensions::GetData(request.vipShopId)->VipShopTree().GetNode(request.nodeId);
    if (!shop || !node || Contains(shop->purchasedNodes, request.nodeId) || !IsUnlocked(*shop, *node) ||
        shop->vipCurrency < node->price)
        response.result = BuyResult::PurchaseUnavailable;
    else if (node->price != static_cast<int>(request.price))
        response.result = BuyResult::PossibleDataMismatch;
    else {
        shop->vipCurrency -= node->price;
        shop->purchasedNodes.push_back(request.nodeId);
        Due due(node->kitItemsListId);
        due.instead = node->alternativeKitItemsListId;
        Goods::Reward(player, {due}, response);
    }
}

// What was spent elsewhere becomes the shop's currency.
void ClaimCurrency(ServedPlayer& player, const ClaimVipCurrencyRewardRequest& request,
                   ClaimVipCurrencyRewardRequest::Response& response) {
    using enum ClaimVipCurrencyRewardRequest::ResponseType;
    Account::VipShop* shop = player.account.vipShops.empty() ? nullptr : &player.account.vipShops.back();
    const VipShopData* data = shop ? Game::VipShopIdExtensions::GetData(shop->id) : nullptr;
    if (!data) {
        response.result = VipShopIsNotActive;
        return;
    }
    const auto rate = static_cast<std::int64_t>(data->SpendingCurrencyToVipConversion().Value());
    if (rate <= 0 || rate != request.rateValue)
        response.result = PossibleDataMismatch;
    else if (shop->spendingCurrency < rate)
        response.result = NotEnoughCurrency;
    else {
        KitReward reward;
        reward.type = KitRewardType::VipCurrency;
        reward.vipShopId = shop->id;
        reward.amount = static_cast<std::uint32_t>(shop->spendingCurrency / rate);
        shop->spendingCurrency %= rate;
        Goods::Reward(player, {reward}, response);
    }
}

// --- Reward squares

void BuyCell(ServedPlayer& player, const BuyRewardSquareNodeRequest& request,
             BuyRewardSquareNodeRequest::Response& response) {
    const auto* data = Game::RewardSquareDataIdExtensions::GetData(Data::RewardSquareDataId(request.rewardSquareId));
    auto& square = player.account.rewardSquare;
    response.result = BuyResult::PurchaseUnavailable;
    if (!data || !square || square->id != data->id)
        return;
    const auto cell = std::ranges::find(data->RewardCells(), static_cast<int>(request.nodeId),
                                        &RewardSquareData::RewardSquareCell::Id);
    if (cell == data->RewardCells().end() || Contains(square->purchasedCellIds, request.nodeId) ||
        !std::ranges::all_of(cell->dependencyIds, [&](int id) { return Contains(square->purchasedCellIds, id); }))
        return;
    const auto* chosen = Goods::Find(square->overrideCells, request.nodeId);
    const Game::Reward* reward = cell->GetReward(chosen ? chosen->rewardId : -1);
    response.result = reward ? Goods::Buy(player, cell->ActualPrice(), request) : BuyResult::NotEnoughRewards;
    if (response.result != BuyResult::Success)
        return;
    square->purchasedCellIds.push_back(request.nodeId);
    Goods::LookBehindSquare(player.account);
    Goods::Reward(player, {*reward}, response);
}

// --- Goods

const GoodsSetData* SetOf(Data::PPID id) {
    return Game::ProductPlacementCollection::Instance().GetItem<GoodsSetData>(id.Value());
}

// Of the event's shop that is on.
const GoodsSetData::Goods* FindGoods(Data::PPID set, int id) {
    const GoodsSetData* data = SetOf(set);
    if (!data || !data->Enabled())
        return nullptr;
    const auto found = std::ranges::find(data->GetGoods(), id, &GoodsSetData::Goods::id);
    return found == data->GetGoods().end() ? nullptr : &*found;
}

Dues DuesOf(const GoodsSetData::Goods& goods) {
    Dues dues;
    for (const auto& reward : goods.rewards)
        dues.emplace_back(*reward);
    return dues;
}

void BuyGoods(ServedPlayer& player, const BuyGoodsRequest& request, BuyGoodsRequest::Response& response) {
    const GoodsSetData::Goods* goods = FindGoods(request.goodsSetId, request.goodsId);
    Account::GoodsSet* set = Goods::Find(player.account.goodsSets, request.goodsSetId);
    Account::FreeGoods* free = set ? Goods::Find(set->freeGoods, std::uint32_t{request.goodsId}) : nullptr;
    // The request names the usual price all the same.
    const bool isFree = goods && goods->availableForFree && free && free->amount > 0;
    response.result = !goods || SetOf(request.goodsSetId)->IsToSend() ? BuyResult::PurchaseUnavailable
                      : isFree                                        ? BuyResult::Success
                                                                      : Goods::Buy(player, goods->price, request);
    if (response.result != BuyResult::Success)
        return;
    if (isFree)
        --free->amount;
    Goods::Reward(player, DuesOf(*goods), response);
}

// Friends and members of his clan, each once, and no more than the set's popup lets him choose. Empty for others.
std::vector<ServedPlayer*> AddresseesOf(ServedPlayer& player, const GiftGoodsRequest& request) {
    std::vector<ServedPlayer*> addressees;
    for (const std::string& id : request.recipientPlayerIds) {
        ServedPlayer* addressee = player.server.Find(id);
        const bool isNear = addressee && addressee != &player &&
                            (Contains(player.friends, id) || (player.clan && addressee->clan == player.clan));
        if (!isNear)
            return {};
        addressees.push_back(addressee);
    }
    const GoodsSetData* set = SetOf(request.goodsSetId);
    return set && std::ssize(addressees) <= set->MaxPlayers() ? addressees : std::vector<ServedPlayer*>();
}

// Each addressee finds it in his inbox. The price is that of one. A gift to nobody asks for what is free by now.
void GiftGoods(ServedPlayer& player, const GiftGoodsRequest& request, GiftGoodsRequest::Response& response) {
    if (request.recipientPlayerIds.empty())
        return Progress::Refresh(player);
    const GoodsSetData::Goods* goods = FindGoods(request.goodsSetId, request.goodsId);
    Account::GoodsSet* set = Goods::Find(player.account.goodsSets, request.goodsSetId);
    Account::FreeGoods* free = set ? Goods::Find(set->freeGoods, std::uint32_t{request.goodsId}) : nullptr;
    const bool isFree = goods && goods->availableForFree && free && free->amount > 0 && request.price == 0;
    const std::vector<ServedPlayer*> friends = AddresseesOf(player, request);
    const auto count = static_cast<int>(friends.size());
    if (!goods || count == 0 || !SetOf(request.goodsSetId)->IsToSend() ||
        (isFree && count > static_cast<int>(free->amount)))
        response.result = BuyResult::PurchaseUnavailable;
    else if (!isFree &&
             (static_cast<int>(request.price) != goods->price.Value() || request.currency != goods->price.type))
        response.result = BuyResult::PossibleDataMismatch;
    else if (!isFree && !Goods::Pay(player.account, goods->price.type, goods->price.Value() * count))
        response.result = BuyResult::PurchaseUnavailable;
    if (response.result != BuyResult::Success)
        return;
    if (isFree)
        free->amount -= static_cast<decltype(free->amount)>(count);
    for (ServedPlayer* friendly : friends)
        Goods::Mail(*friendly, InboxMessage::Type::Gift, DuesOf(*goods), {player.account.name, goods->nameKey},
                    InboxType::Gift);
}

} // namespace

void AddEventShopHandlers(RequestServer& server) {
    server.On<BuyVipTreeNodeRequest>(BuyNode);
    server.On<ClaimVipCurrencyRewardRequest>(ClaimCurrency);
    server.On<BuyRewardSquareNodeRequest>(BuyCell);
    server.On<BuyGoodsRequest>(BuyGoods);
    server.On<GiftGoodsRequest>(GiftGoods);
}
