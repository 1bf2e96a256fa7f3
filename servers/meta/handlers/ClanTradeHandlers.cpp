#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Sprite.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClanMissionData.h"
#include "social/clan/ClanShopItemData.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <functional>
#include <string>
#include <type_traits>
#include <vector>

using namespace Meta;

namespace {

int SlotPrice(int slot) {
    const auto& pools = Game::ClanMissionsPoolsDataCollection::Instance().PoolLevels();
    return slot < static_cast<int>(pools.size()) ? pools[slot]->Price() : -1;
}

constexpr int hasIt = -1, isNotOffered = -2; // in place of a price

struct Thing {
    std::string_view name; // the key of its text
    std::string picture;   // the path, for what has no name of its own
};

Thing Describe(const Game::ClanShopItemData& item) {
    const Data::AbstractData* thing = item.Thing();
    if (const auto* flag = dynamic_cast<const Game::ClanFlagData*>(thing))
        return {item.NameKey(), flag->SpriteAssetReference().ToString()};
    const auto* icon = dynamic_cast<const Game::ClanIconData*>(thing);
    const auto* avatar = dynamic_cast<const Game::AvatarData*>(thing);
    const Engine::Object* picture = icon ? icon->sprite : avatar ? avatar->icon : nullptr;
    const auto& assets = Engine::Assets::Named();
    const auto found = std::ranges::find(assets, picture, [](const auto& asset) { return asset.second; });
    return {item.NameKey(), picture && found != assets.end() ? found->first : std::string()};
}

// The others read what became of the clan's money: in one letter, about the last purchase.
void TellOthers(ServedPlayer& buyer, const Thing& thing, int cost) {
    for (const ClanMember& member : buyer.clan->clan.clanInfo.members) {
        ServedPlayer& player = buyer.server.Player(member.info.playerId);
        if (&player == &buyer || player.isInhabitant)
            continue;
        Inbox::Send(
            player, InboxType::Note,
            {.id = "clan-purchase", .bindings = {std::string(thing.name), std::to_string(cost), thing.picture}});
    }
}

template <class Request>
void OnClanPurchase(RequestServer& server, std::function<Thing(const Request&)> thing,
                    std::function<int(ServedPlayer&, const Request&)> price,
                    std::function<void(Clan&, const Request&)> give) {
    using Result = decltype(Request::Response::result);
    server.On<Request>([=](ServedPlayer& player, const Request& request, auto& response) {
        const int cost = player.clan ? price(player, request) : 0;
        if (!player.clan || player.clan->Member(player.account.playerId)->role != ClanMemberRole::Leader)
            response.result = Result::NotPermitted;
        else if (cost < 0)
            response.result = cost == isNotOffered ? static_cast<Result>(ClanBuyShopItemResultType::NotAvailable)
                                                   : Result::AlreadyPurchased;
        else if (player.clan->clan.clanCurrency < static_cast<std::uint64_t>(cost))
            response.result = Result::NotEnoughClanCurrency;
        else {
            player.clan->clan.clanCurrency -= static_cast<std::uint64_t>(cost);
            give(player.clan->clan, request);
            if constexpr (std::is_same_v<Request, BuyClanCapacityIncreaseRequest>)
                player.clan->AddPlaces();
            player.clan->UpdateMissions();
            player.clan->Changed(&player);
            TellOthers(player, thing(request), cost);
        }
    });
}

template <class Request>
void OnShopItem(RequestServer& server, std::vector<Data::ClanShopItemDataId> (*offers)(const ServedClan&)) {
    OnClanPurchase<Request>(
        server,
        [](const Request& request) { return Describe(*Game::ClanShopItemDataIdExtensions::GetData(request.itemId)); },
        [offers](ServedPlayer& player, const Request& request) {
            const auto& owned = player.clan->clan.itemIds;
            const auto* item = Game::ClanShopItemDataIdExtensions::GetData(request.itemId);
            const bool isOwned =
                std::ranges::find(owned, static_cast<std::uint32_t>(request.itemId.Value())) != owned.end();
            return isOwned ? hasIt : !Contains(offers(*player.clan), request.itemId) ? isNotOffered : item->basePrice;
        },
        [](Clan& clan, const Request& request) {
            clan.itemIds.push_back(static_cast<std::uint32_t>(request.itemId.Value()));
        });
}

} // namespace

void AddClanTradeHandlers(RequestServer& server) {
    OnClanPurchase<BuyClanCapacityIncreaseRequest>(
        server, [](const auto&) { return Thing{"clan_settings_members_limit", {}}; },
        [](ServedPlayer& player, const auto& request) {
            const auto& prices = Game::ClansConfig::Instance().shopMembersLimitLevelPrices;
            const std::size_t level = player.clan->clan.shopCapacityLevel;
            return request.shopCapacityLevel != level + 1 || level >= prices.size() ? -1 : prices[level];
        },
        [](Clan& clan, const auto&) { ++clan.shopCapacityLevel; });
    OnClanPurchase<BuyClanMissionSlotRequest>(
        server, [](const auto&) { return Thing{"clan_shop_item_clanmission_name", {}}; },
        [](ServedPlayer& player, const auto& request) {
            const int slots = player.clan->clan.missionSlotsCount;
            return request.slot == slots + 1 ? SlotPrice(slots) : -1;
        },
        [](Clan& clan, const auto&) { ++clan.missionSlotsCount; });
    OnClanPurchase<BuyClanTagColorRequest>(
        server, [](const auto&) { return Thing{"clan_shop_item_clantag_upgrade_name", {}}; },
        [](ServedPlayer& player, const auto& request) {
            const auto& colors = Game::ClansConfig::Instance().tagColors;
            const bool isNext = request.color == player.clan->clan.clanInfo.tagColor + 1;
            return isNext && request.color < colors.size() ? colors[request.color].price : -1;
        },
        [](Clan& clan, const auto& request) { clan.clanInfo.tagColor = request.color; });
    OnShopItem<BuyClanShopItemRequest>(server, [](const ServedClan& clan) { return clan.Offers(); });
    OnShopItem<BuyEliteClanShopItemRequest>(server, [](const ServedClan&) {
        const Game::EliteClanShop* shop = Game::EliteClanShop::CurrentInstance();
        return shop ? shop->clanShopItemIds : std::vector<Data::ClanShopItemDataId>();
    });
    server.On<DonateToIncreaseClanCapacityRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum DonateToIncreaseClanCapacityRequest::ResponseType;
        const auto& levels = Game::ClansConfig::Instance().donationMembersLimitLevels;
        if (!player.clan) {
            response.result = NoClan;
            return;
        }
        Clan& clan = player.clan->clan;
        if (request.donationCapacityLevel != clan.donationCapacityLevel ||
            clan.donationCapacityLevel >= levels.size()) {
            response.result = AlreadyIncreased;
            return;
        }
        const auto& level = levels[clan.donationCapacityLevel];
        const bool isSoft = level.priceType == Currency::Soft;
        if (!Goods::Pay(player.account, level.priceType, level.portionPriceValue)) {
            response.result = isSoft ? NotEnoughSoftCurrency : NotEnoughHardCurrency;
            return;
        }
        const auto portion = static_cast<std::uint64_t>(level.portionPriceValue);
        ClanMember& member = *player.clan->Member(player.account.playerId);
        (isSoft ? member.clanSoftDonations : member.clanHardDonations) += portion;
        (isSoft ? member.totalSoftDonations : member.totalHardDonations) += portion;
        std::uint64_t& collected = isSoft ? clan.softCurrency : clan.hardCurrency;
        collected += portion;
        if (collected >= static_cast<std::uint64_t>(level.requiredPriceValue)) {
            collected = 0;
            ++clan.donationCapacityLevel;
            player.clan->AddPlaces();
        }
        player.clan->Changed(&player);
    });
}
