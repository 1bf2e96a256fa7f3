/*
 * Puts up a popup with the rewards of the scheduled RewardPopupData and sells the kit behind them.
 * TryToShow decides whether it may appear, OnDataSet fills it from the view data, and the button
 * leads to Buy. Account changes and config patches run OnDataSet again while it is visible, so it
 * has to be repeatable. The stored cooldown links showings: it starts when the popup has finished
 * hiding, and TryToShow checks it.
 */
#include "ui/shop/RewardPopupMessage.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/ItemsListExtensions.h"
#include "shop/PurchaseHelper.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/products/Bonuses.h"
#include "shop/products/Kits.h"
#include "ui/shop/RewardView.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(RewardPopupMessage, SimplePopupMessage, FIELD(_nameLabel), FIELD(_rewardsRoot), FIELD(_rewardViewPrefab),
        FIELD(_highlighter), FIELD(_button), FIELD(_price))

namespace {

constexpr const char* prefShown = "reward_popup_shown"; // once a day is enough

// The kit's id doubles as its product placement id, under which the account counts purchases.
bool IsBought(Data::KitId kit) {
    return Account::Instance().GetPurchasesCount(Data::PPID(kit.Value())) > 0;
}

} // namespace

bool RewardPopupMessage::TryToShow() {
    const RewardPopupData* popup = ScheduleConfig::Instance().GetCurrentInstance<RewardPopupData>();
    return popup && !StoredCooldown::IsRunning(prefShown) && popup->id != 0 && !IsBought(popup->KitToBuy()) &&
           popup->ShowPopupMessage();
}

void RewardPopupMessage::OnInit() {
    _button->onClick.Add(this, &RewardPopupMessage::Buy);
    // A hidden popup skips the refresh, as it may not have view data yet.
    const auto update = [this] {
        if (IsVisible())
            OnDataSet();
    };
    Account::OnChanged().Add(this, update); // he may have got some of it on another device
    DataUpdateManager::OnPatchApplied().Add(this, update);
}

void RewardPopupMessage::OnDataSet() {
    const RewardPopupViewData* data = ViewData<RewardPopupViewData>();
    // What would give him nothing isn't in his crate.
    std::vector<const Reward*> rewards;
    for (const auto& reward : *data->rewards)
        if (!ItemsList::IsUseless(reward->RewardListId()))
            rewards.push_back(reward.get());
    // Without a kit the short-circuit leaves this false and kitToBuy isn't followed.
    const bool isMore = data->kitToBuy && ItemsListExtensions::GivesMoreOfTheRest(
                                              KitItemsListIdExtensions::GetData(data->kitToBuy->KitItemsListId()));
    // Views are added but not destroyed, so a refresh with fewer rewards hides the surplus below.
    // Being registered here, each button joins the highlighter once.
    while (_rewardViews.size() < rewards.size()) {
        _rewardViews.push_back(&Engine::Instantiate(*_rewardViewPrefab, &_rewardsRoot->GetTransform()));
        _rewardViews.back()->GetSceneObject().name = Engine::Format("Reward{0}", _rewardViews.size());
        _highlighter->Add(*_rewardViews.back()->Button());
    }
    // Up to three keep full size, and more shrink to fit: 4 give 3/4 = 0.75, 6 give 0.5. The inner
    // max keeps an empty list from dividing by zero.
    const float scale = std::min(1.0f, 3.0f / static_cast<float>(std::max<std::size_t>(rewards.size(), 1)));
    _rewardsRoot->GetTransform().SetLocalScale({scale, scale, 1});
    for (std::size_t i = 0; i < _rewardViews.size(); ++i) {
        const bool isShown = i < rewards.size();
        _rewardViews[i]->SetObjectActive(isShown);
        if (isShown)
            _rewardViews[i]->SetData(*rewards[i], isMore);
    }
    if (data->kitToBuy)
        _nameLabel->SetText(data->kitToBuy->nameLocalizationKey);
    // With no kit the price label gets an empty SaleInfo, so no price of an earlier kit stays.
    const SaleInfo sale =
        data->kitToBuy ? Price::GetSaleInfo(data->kitToBuy->BasePrice(), data->kitToBuy->SalePrice()) : SaleInfo();
    _price->SetData(sale.actualPrice, sale);
}

void RewardPopupMessage::OnHideRoutineFinish() {
    StoredCooldown::Start(prefShown, 86'400);
}

bool RewardPopupMessage::IsOver() const {
    const Kit* kit = ViewData<RewardPopupViewData>()->kitToBuy;
    return kit && IsBought(Data::KitId(kit->id));
}

// With nothing to sell the button just closes the popup. Otherwise it closes on success, and a
// purchase that doesn't succeed leaves it open.
void RewardPopupMessage::Buy() {
    const Kit* kit = ViewData<RewardPopupViewData>()->kitToBuy;
    if (!kit)
        return Hide(false);
    PurchaseHelper::TryToBuy(*kit, {.success = [this] { Hide(false); }, .analyticsSourceType = "OnetimeReward"});
}

} // namespace Game::UI
