/*
 * Lists the goods of an event's shop and takes a purchase from the choice to the reward. TryToBuy
 * finds the goods and whether they are free; Give checks the money, prepares the question and the
 * replies to refusals, then has ShopActions send a gift or a purchase. The account keeps how many
 * free ones are left, and listing the goods both reads that and asks for a renewal. What runs
 * after an answer works on copies and on the id of the goods, not on the reference that Give got.
 */
#include "shop/products/GoodsSetData.h"

#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Needed.h"
#include "engine/world/Time.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "guide/Operation.h"
#include "meta/messages/EconomyMessages.h"
#include "shop/ItemsListExtensions.h"
#include "shop/PurchaseHelper.h"
#include "shop/products/EventShopData.h"

#include <algorithm>

namespace Game {

// _nextFreeGoodsUpdate isn't listed, since it only holds the pauses of the running game.
REFLECT(GoodsSetData::Goods, Engine::NoBase, FIELD(id), FIELD(availableForFree), FIELD(rewards, Engine::Needed),
        FIELD(nameKey, Engine::Needed), FIELD(price))
REFLECT(GoodsSetData, ProductPlacement, FIELD(_goods, Engine::Needed), FIELD(_toSend),
        FIELD(_eventShopId, Engine::Needed), FIELD(_backImage), FIELD(_popupImage), FIELD(_maxPlayers))

const ItemsList* GoodsSetData::Goods::GetList() const {
    // Only the first reward is looked at, so name, description, value and picture all follow it,
    // whatever else the goods hold.
    return rewards.empty() ? nullptr : KitItemsListIdExtensions::GetData(rewards.front()->RewardListId());
}

const Item* GoodsSetData::Goods::GetItem() const {
    const ItemsList* list = GetList();
    return list && !list->items.empty() ? &list->items.front() : nullptr;
}

std::string GoodsSetData::Goods::Name() const {
    return ItemsListExtensions::GetName(nameKey, GetList());
}

std::string GoodsSetData::Goods::RewardDescription() const {
    return ItemsListExtensions::GetDescription(GetList());
}

int GoodsSetData::Goods::RewardValue() const {
    const Item* item = GetItem();
    return item ? item->minValue : 0;
}

UI::DialogThing GoodsSetData::Goods::Picture() const {
    return rewards.empty()
               ? UI::DialogThing()
               : UI::DialogThing{.list = rewards.front()->RewardListId(), .look = rewards.front()->TemplateId()};
}

// The remark stands between the amount and the coloured sign, and no space is added after it. An
// amount of 120 with the remark "of 200 " reads "120 of 200 " and then the sign; without the last
// space the sign would touch the 200.
std::string GoodsSetData::Goods::PlayerCurrencyString(std::int64_t currency, std::string_view remark) const {
    const UIConfig& look = UIConfig::Instance();
    return Engine::Format("{0} {3}<color={2}>{1}</color>", UIConfig::FormatCurrency(currency, Meta::Currency::Event),
                          look.EventCurrencySign(), look.EventCurrencyColorHex(), remark);
}

// The pointer leads into _goods and holds only as long as that vector isn't changed.
const GoodsSetData::Goods* GoodsSetData::Find(int goodsId) const {
    const auto found = std::ranges::find(_goods, goodsId, &Goods::id);
    return found == _goods.end() ? nullptr : &*found;
}

// With no event on, the current shop is an invalid one with id 0. IsValid keeps a set whose own
// shop id is 0 from matching it.
bool GoodsSetData::Enabled() const {
    const EventShopData& current = EventShopData::CurrentInstance();
    return ProductPlacement::Enabled() && current.IsValid() && current.EventShopId() == _eventShopId;
}

std::vector<const GoodsSetData::Goods*> GoodsSetData::GetActiveGoods() const {
    std::vector<const Goods*> active;
    for (const Goods& goods : _goods) {
        const auto* free =
            goods.availableForFree ? Account::Instance().GetFreeGoods(ProductPlacementId(), goods.id) : nullptr;
        // An expired record only starts the renewal. The goods are still judged by the amount at
        // hand, and free ones without a record are left out.
        if (free && free->TimeLeft() < 1)
            UpdateFreeGoods(goods);
        if (!goods.availableForFree || (free && free->amount > 0))
            active.push_back(&goods);
    }
    return active;
}

bool GoodsSetData::HasAlert() const {
    // Paid goods are in the list too, so the flag is what counts: a free one gets there only with
    // an amount above 0. Through the list this may also ask the server for a renewal, but not for
    // sets that are to be sent.
    return !_toSend && std::ranges::any_of(GetActiveGoods(), &Goods::availableForFree);
}

void GoodsSetData::UpdateFreeGoods(const Goods& goods) const {
    // A gift to nobody: the account comes back with what is free now. A server that has nothing new yet isn't asked at
    // once again, although the answer draws the shop anew.
    constexpr double pause = 30; // seconds
    const double now = Engine::Time::UtcNow();
    // A first look makes an entry of 0, so the first request goes out at once. Each goods id has
    // its own pause.
    double& next = _nextFreeGoodsUpdate[goods.id];
    if (now < next)
        return;
    // Set before the request, so that a redraw caused by the answer finds the pause already
    // running. Asked at 1000, the next request can go at 1030; a call at 1029 returns above.
    next = now + pause;
    ShopActions::Instance().GiftGoods(*this, goods.id, {}, Price(Meta::Currency::Soft, 0), GiftAddressees::Friends, {},
                                      {});
}

void GoodsSetData::TryToBuy(int goodsId, const std::vector<std::string>& playerIds, GiftAddressees section,
                            const Engine::Action<>& onSuccess, const Engine::Action<>& onLeave) const {
    const Goods* goods = Find(goodsId);
    // Unknown goods, or a gift without addressees, end here silently: neither onSuccess nor
    // onLeave is called.
    if (!goods || (_toSend && playerIds.empty()))
        return;
    const auto* free =
        goods->availableForFree ? Account::Instance().GetFreeGoods(ProductPlacementId(), goodsId) : nullptr;
    Give(*goods, playerIds, free && free->amount > 0, section, onSuccess, onLeave);
}

void GoodsSetData::Give(const Goods& goods, const std::vector<std::string>& playerIds, bool isFree,
                        GiftAddressees section, const Engine::Action<>& onSuccess,
                        const Engine::Action<>& onLeave) const {
    // Only a free gift is sent with a price of 0. Free goods for the player himself still go with
    // their usual price, though canPay asks nothing for them.
    const Price price = isFree && _toSend ? Price(Meta::Currency::Soft, 0) : goods.price; // as the server is told
    // The price for all addressees together: goods at 50 for 3 players make 150. It serves the
    // check and the question, while the request gets the price for one.
    const Price sum(goods.price.type, goods.price.Value() * (_toSend ? static_cast<int>(playerIds.size()) : 1));
    // Used now and again just before sending, so it holds copies of the name, the sum and onLeave.
    const auto canPay = [=, name = goods.Name()] {
        if (isFree || sum.IsAffordable())
            return true;
        Popups().NotEnoughCurrencyToBuy(name, sum, "dialog_message_not_enough_currency_to_buy", onLeave);
        return false;
    };
    if (!canPay())
        return;
    UI::Operation<Meta::BuyGoodsRequest> giving{.thing = goods.Picture(),
                                                .stake = UI::DialogStake::Price,
                                                .isWaitingHeard = true,
                                                .refusals = PurchaseHelper::Refusals(),
                                                .unanswered = PurchaseHelper::Unanswered(isFree)};
    if (!isFree)
        giving.question = TextsManager::GetTextFormat(
            _toSend ? "dialog_message_gift_for_currency_popup" : "dialog_message_buy_for_currency_popup", goods.Name(),
            UIConfig::GetPriceString(sum), UIConfig::Instance().GoldColorHex());
    // Has to come after the question about the price, because it is handed that question and
    // replaces it. The first item alone decides whether this is gear.
    if (const Item* item = goods.GetItem(); !isFree && item && IsGear(item->type))
        giving.question = AskForGear(giving.question);
    if (_toSend && Enabled()) { // somebody is no friend any more; the next list lacks him
        const auto explain = [=, this, id = goods.id, count = static_cast<int>(playerIds.size())] {
            // The caller leaves before the message is shown, whichever of the messages it will be.
            onLeave();
            const auto& products = ProductPlacementCollection::Instance().elements;
            if (!Enabled() || !Find(id) || std::ranges::find(products, this) == products.end()) // any more
                return UI::Say("dialog_message_purchase_unavailable")();
            const auto* free = Account::Instance().GetFreeGoods(ProductPlacementId(), id);
            // Tells a lack of means from a lost addressee. With 3 chosen and 2 free left it is
            // false and the general error is shown; with 3 left, the message says that somebody
            // has gone from the clan or the friends, depending on the section.
            const bool isEnough = isFree ? free && free->amount >= count : sum.IsAffordable();
            UI::Say(!isEnough                                ? "dialog_message_error_during_perform_operation"
                    : section == GiftAddressees::ClanMembers ? "clan_screen_member_has_left"
                                                             : "friends_screen_player_removed")();
        };
        // Put in front of the common refusals, so that it comes before whatever they hold for the
        // same result.
        giving.refusals.insert(giving.refusals.begin(), {Meta::BuyResult::PurchaseUnavailable, explain});
    }
    giving.Run([=, this, id = goods.id](auto done, auto refused) {
        if (!canPay()) // he has spent it on another device
            return;
        const auto sent = [=] {
            done();
            onSuccess();
        };
        if (_toSend)
            return ShopActions::Instance().GiftGoods(*this, id, playerIds, price, section, sent, refused);
        const auto bought = [=, this](const Account::Rewards& rewards) {
            done();
            // The opening screen comes up after done and before onSuccess, so the caller's
            // reaction finds it already requested. Gifts skip it, as their rewards go to others.
            IScreens::Current()->ActivateKitOpeningScreen(*this, KitRewardExtensions::Convert(rewards), {});
            onSuccess();
        };
        ShopActions::Instance().BuyGoods(*this, id, price, bought, refused);
    });
}

Engine::Json GoodsSetData::Goods::ExportData() const {
    return Data::ExportRecord(
        {{"id", id}, {"available_for_free", availableForFree}, {"item_list_pairs", rewards}, {"price", price}});
}

// The images and _maxPlayers stay out of the server's record.
Engine::Json GoodsSetData::ExportData() const {
    return Data::ExportRecord({{"id", id}, {"to_send", _toSend}, {"event_shop_id", _eventShopId}, {"goods", _goods}});
}

namespace {

const Data::ServerCopy goodsSetsCopy("goods_sets", Data::ExportRecords<ProductPlacementCollection, GoodsSetData>);

} // namespace

} // namespace Game
