/*
 * Works out which bonus cards and popups the player sees at the moment, from the schedule, timers,
 * the account and lists of items. The first purchase bonus goes through
 * FirstPurchaseBonusInfo::Actualize, which yields a value only when the offer is on for this
 * player; its amount and remaining time are then read from that value. Periodic rewards follow
 * their timer instead, and a hero's announcement ends once he is unlocked.
 */
#include "shop/products/Bonuses.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/Export.h"
#include "content/PurchaseProductId.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Needed.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "guide/SOAction.h"
#include "meta/ServerTime.h"
#include "progression/schedule/LobbyTimers.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/ItemsList.h"
#include "shop/products/Kits.h"

#include <algorithm>
#include <limits>

DATA_ID_SOURCE(RewardPopupDataId, RewardPopupDataCollection)

namespace Game {

REFLECT(DisplayOnlyProductPlacement, ProductPlacement, FIELD(_rewardDescription), FIELD(_bannerPriceLabelString),
        FIELD(_bannerBackImageColor), FIELD(_onClickAction, Engine::Needed), FIELD(_timer, Engine::NoPatch),
        FIELD(_disableIfListIsUseless))
REFLECT(FirstPurchaseBonus, ProductPlacement, FIELD(bonusValueCardDescriptionParams),
        FIELD(itemsListId, Engine::Needed))
REFLECT(PeriodicReward, ProductPlacement, FIELD(_periodicRewardTimer, Engine::NoPatch | Engine::Needed))
REFLECT(HeroAnnouncement, ProductPlacement, FIELD(_characterData))
REFLECT(RewardPopupData, Data::AbstractData, FIELD(_rewards, Engine::Needed), FIELD(_kitToBuy, Engine::Needed),
        FIELD(_popupMessage, Engine::Needed))
REFLECT(RewardPopupDataCollection, Data::AbstractDataCollection)

bool DisplayOnlyProductPlacement::Enabled() const {
    // The list may be missing. That matters only with _disableIfListIsUseless, where a missing
    // list turns the card off just as a useless one does. A card without a timer or an action
    // passes those tests.
    const ItemsList* list = KitItemsListIdExtensions::GetData(_rewardDescription.rewardListId);
    return ProductPlacement::Enabled() && (!_timer || _timer->TimeLeft >= 1) &&
           (!_disableIfListIsUseless || (list && !list->IsUseless())) &&
           (!_onClickAction || _onClickAction->CanExecute());
}

bool DisplayOnlyProductPlacement::HasAlert() const {
    return _onClickAction && _onClickAction->LeadsToNews();
}

bool FirstPurchaseBonus::Enabled() const {
    // The bonus is looked up anew on each call, so the card goes off as soon as the account counts
    // a real purchase. An info whose time has run out is refused too.
    const auto info = FirstPurchaseBonusInfo::Actualize();
    return ProductPlacement::Enabled() && info && info->EndTimeout() > 0;
}

std::optional<FirstPurchaseBonusInfo> FirstPurchaseBonusInfo::Actualize() {
    FirstPurchaseBonusInfo info;
    std::tie(info.firstPurchaseBonus, info._endTimestamp) =
        ScheduleConfig::Instance().GetCurrentData<FirstPurchaseBonus>();
    // The pointer is tested before its A/B test data is read, so the order of these conditions
    // matters.
    const bool isOn = PurchaseProductId::IsAnySold() && Account::Instance().RealPurchasesCount() == 0 &&
                      info.firstPurchaseBonus && info.firstPurchaseBonus->abTestEntityData.IsValid();
    return isOn ? std::optional(info) : std::nullopt;
}

int FirstPurchaseBonusInfo::EndTimeout() const {
    return Meta::ServerTime::GetRemainingSeconds(_endTimestamp);
}

std::string FirstPurchaseBonusInfo::GetRemainigTimeString() const {
    return Utils::TimeFormatter::Format(EndTimeout());
}

std::string FirstPurchaseBonusInfo::OfferDescription() {
    return TextsManager::GetText("str_firstbuy_offer_bonus_desc");
}

std::string FirstPurchaseBonusInfo::BonusValueString() const {
    // Needs an info from Actualize, which has made sure of the pointer; a default one holds null.
    const ItemsList* list = KitItemsListIdExtensions::GetData(firstPurchaseBonus->itemsListId);
    if (!list || list->items.empty())
        return {};
    // The first item alone speaks for the list, by its minValue, so in a mixed list the currency
    // has to come first.
    const Item& item = list->items.front();
    return item.type == Meta::KitRewardType::HardCurrency   ? UIConfig::FormatHardCurrency(item.minValue)
           : item.type == Meta::KitRewardType::SoftCurrency ? UIConfig::FormatSoftCurrency(item.minValue)
                                                            : std::string();
}

int PeriodicReward::Priority() const {
    // A larger number means a later place, as in SaleBanner::OnClick, so the highest int puts it
    // behind the others.
    return HasAlert() ? ProductPlacement::Priority() : std::numeric_limits<int>::max();
}

bool PeriodicReward::HasAlert() const {
    return _periodicRewardTimer && _periodicRewardTimer->IsReady;
}

int PeriodicReward::TimeLeft() const {
    // At least 1 while the timer isn't ready, even if its TimeLeft is 0, because 0 tells callers
    // that there is no wait.
    return _periodicRewardTimer && !_periodicRewardTimer->IsReady ? std::max(1, _periodicRewardTimer->TimeLeft) : 0;
}

bool HeroAnnouncement::ShouldShow() const {
    const HeroData* hero = HeroesDataCollection::Instance().GetItem(_characterData.character.heroSkinId);
    return hero && !Account::Instance().IsHeroUnlocked(hero->HeroId());
}

bool RewardPopupData::ShowPopupMessage() const {
    if (!_popupMessage) {
        Engine::Log::Error("_popupMessage is NULL {0}", *this);
        return false;
    }
    auto data = std::make_shared<UI::RewardPopupViewData>();
    // Points into this object, which therefore has to outlive the popup's data.
    data->rewards = &_rewards;
    data->kitToBuy = KitIdExtensions::GetData(_kitToBuy);
    return Popups().ShowPopupMessage(*_popupMessage, std::move(data));
}

Engine::Json FirstPurchaseBonus::ExportData() const {
    return Data::ExportRecord({{"id", id}, {"items_list_id", itemsListId}, {"ab_test_requirement", abTestEntityData}});
}

namespace {

const Data::ServerCopy firstPurchaseCopy("first_purchase_bonuses",
                                         Data::ExportRecords<ProductPlacementCollection, FirstPurchaseBonus>);

} // namespace

} // namespace Game
