/*
 * Presents one product as an offer, with a shop card, the rewards inside and notes about them.
 * OnDataSet builds the whole view, and runs again when a patch is applied or when the useful items
 * have changed while the popup is visible. The card's press leads to Buy, which makes a fresh card
 * to find out how the product is bought, and its info button leads to ShowInfo. UpdatePopup keeps
 * the card current, and IsOver ends an offer whose time has run out.
 */
#include "ui/shop/OfferPopupMessage.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/passes/PassInfo.h"
#include "shop/ItemsListExtensions.h"
#include "shop/products/Bonuses.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Kits.h"
#include "shop/products/PassProducts.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/KitContentItems.h"
#include "ui/shop/KitOpeningScreen.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/shop/RandomRewardPreviews.h"
#include "ui/shop/RewardLook.h"

#include <algorithm>

namespace Game::UI {

REFLECT(OfferPopupMessage, SimplePopupMessage, FIELD(_personalTag), FIELD(_card), FIELD(_rewards), FIELD(_mayBeInside),
        FIELD(_customBackgroundImage), FIELD(_firstPurchaseBonusGroup), FIELD(_firstPurchaseBonusLabel),
        FIELD(_firstPurchaseBonusValueLabel), FIELD(_gearNote))

namespace {

// Null for a product that is not a kit, so callers have to check before they use the list.
const ItemsList* ListOf(const ProductPlacement& product) {
    const auto* kit = dynamic_cast<const AbstractKit*>(&product);
    return kit ? KitItemsListIdExtensions::GetData(kit->KitItemsListId()) : nullptr;
}

// Shards of a hero count without a list. Otherwise nested lists are searched too, and gear that is
// useless to the player does not count.
bool BringsGear(const ProductPlacement& product, const ItemsList* list) {
    return dynamic_cast<const HeroShards*>(&product) ||
           (list && std::ranges::any_of(ItemsList::GetAllNestedItems(list->items),
                                        [](const Item* item) { return IsGear(item->type) && !item->IsUseless(); }));
}

} // namespace

ProductPlacement& OfferPopupMessage::Product() const {
    return *ViewData<OfferViewData>()->productPlacement;
}

std::string OfferPopupMessage::BundleId() const {
    return ViewData<OfferViewData>() ? Product().name : std::string();
}

void OfferPopupMessage::OnInit() {
    DataUpdateManager::OnPatchApplied().Add(this, [this] {
        if (IsVisible() && !IsOver())
            OnDataSet(); // it may cost something else
    });
    Account::OnChanged().Add(this, [this] {
        // The comparison with what OnDataSet stored keeps other changes of the account from
        // rebuilding the popup.
        if (IsVisible() && !IsOver() && UsefulItems() != _shownItems)
            OnDataSet(); // he has got some of it on another device
    });
}

void OfferPopupMessage::OnDataSet() {
    ProductPlacement& product = Product();
    ShopCard card = ShopCard::Of(product, VisualDataType::Offer);
    // The elite pass is worth more to who has all that the pass gives for nothing.
    const BattlePassInfo* pass =
        dynamic_cast<EliteBattlePass*>(&product) ? Account::Instance().GetBattlePassInfo() : nullptr;
    // For anything but the elite pass, a description that is not empty is enough. For the elite
    // pass, the basic rewards must also have been claimed.
    if (!product.offerDescriptionParams.textString.empty() && (!pass || pass->allBasicRewardsClaimed))
        card.description = &product.offerDescriptionParams;
    product.isAnalyticsSent = true; // whoever offers it has told them
    _isPersonal = product.GetOfferTimeout().has_value();
    _personalTag->SetActive(_isPersonal && !(card.signBoard && card.signBoard->enabled)); // which says it already
    // The shown card must not buy by itself: a press has to go through Buy, which also closes this
    // popup.
    card.buy = {};
    card.press = [this] {
        Buy();
    };
    const ItemsList* list = ListOf(product);
    const ProductPlacement::InfoButton* info = product.InfoButtonSettings();
    card.info = {};
    // Without a list there is nothing to look into. ShowInfo relies on this, as it takes the
    // product for a kit and its list for present.
    if (info && !info->_hideOnOffer && list)
        card.info = [this] {
            ShowInfo();
        };
    // Only when every item has a place, say 4 items for 6 places, and only if the remark is
    // exactly this text; another remark stays.
    if (const auto* kit = dynamic_cast<const Kit*>(&product);
        kit && list && std::ssize(list->items) <= std::ssize(_rewards) &&
        card.remark == KitContentValueView::TextOfExtras(kit->KitItemsListId()))
        card.remark.clear(); // or it would read as if that came on top of the rewards below
    _customBackgroundImage->Show(card.content.customOfferBackground);
    ShowFirstPurchaseBonus(card.price);
    _card->SetShown(true);
    // The card is moved from here, so whatever else needs its price or background has to come
    // before.
    _card->SetData(std::make_shared<ShopCard>(std::move(card)));

    _gearNote->SetActive(BringsGear(product, list));
    // With 2 results out of 5 items, the player gets only some of them, and the note appears. With
    // 5 out of 5, or a count of 0, it does not.
    _mayBeInside->SetActive(list && list->resultCount > 0 && list->resultCount < std::ssize(list->items));
    const std::vector<const Item*> useful = _shownItems = UsefulItems();
    const bool isMore = ItemsListExtensions::GivesMoreOfTheRest(list);
    // Useful items fill the places in the order of the list. Places left over are hidden, and
    // items beyond the last place are left out.
    for (std::size_t i = 0; i < _rewards.size(); ++i) {
        const bool isShown = i < useful.size();
        _rewards[i]->SetShown(isShown);
        if (!isShown)
            continue;
        const auto reward = std::make_shared<KitReward>(ItemConvertor::ConvertItemToKitReward(*useful[i]));
        // Added to what the conversion has set, so a reward already marked as the least amount
        // stays so.
        reward->isLeast |= isMore && useful[i]->IsSpent();
        _rewards[i]->SetData(reward);
    }
}

std::vector<const Item*> OfferPopupMessage::UsefulItems() const {
    std::vector<const Item*> useful;
    // The pointers lead into the list itself, so comparing two results tells whether the same
    // items are still useful.
    if (const ItemsList* list = ListOf(Product()))
        for (const Item& item : list->items)
            if (!item.IsUseless())
                useful.push_back(&item);
    return useful;
}

void OfferPopupMessage::ShowFirstPurchaseBonus(const Price& price) const {
    // The bonus belongs to purchases with real money; for other currencies it is not even looked
    // up.
    const auto bonus = price.type == Meta::Currency::Real ? FirstPurchaseBonusInfo::Actualize()
                                                          : std::optional<FirstPurchaseBonusInfo>();
    _firstPurchaseBonusGroup->SetActive(bonus.has_value());
    if (!bonus)
        return;
    _firstPurchaseBonusLabel->SetText(FirstPurchaseBonusInfo::OfferDescription());
    _firstPurchaseBonusValueLabel->SetText(bonus->BonusValueString());
}

void OfferPopupMessage::UpdatePopup() {
    _card->UpdateView();
}

bool OfferPopupMessage::IsOver() const {
    // Whether the offer is timed was settled in OnDataSet. If its timeout has since gone, that
    // counts as 0 and the offer is over, whereas a product that had none then does not end this
    // way.
    return SimplePopupMessage::IsOver() || (_isPersonal && Product().GetOfferTimeout().value_or(0) <= 0);
}

void OfferPopupMessage::OnHideRoutineFinish() {
    _card->SetShown(false);
    for (KitRewardScrollItemView* reward : _rewards)
        reward->SetShown(false);
}

void OfferPopupMessage::ShowInfo() {
    const auto& kit = dynamic_cast<const AbstractKit&>(Product());
    // The simple window is tried first, unless the product asks for the full screen, which also
    // serves when that window does not open.
    if (!Product().InfoButtonSettings()->_useKitRewardsPreviewScreen && TryToShowSimplifiedWindow(*ListOf(kit)))
        return;
    UIManager::Instance()->TryToActivateRewardsPreviewScreen(kit, {}, false);
}

void OfferPopupMessage::OnCloseButtonClick() {
    if (!UIManager::Instance()->IsBusy())
        Close(false);
}

void OfferPopupMessage::Buy() {
    _hideContext = HidePopupMessageContext::Confirmed;
    ProductPlacement& product = Product();
    // Made anew, because the shown card has lost its buy, and its press would lead straight back
    // here.
    const ShopCard card = ShopCard::Of(product);
    // A direct purchase gets the hiding as a callback, while the other ways hide the popup before
    // they go on.
    if (card.buy)
        return card.buy([this] { Hide(true); });
    Hide(true);
    // A card with choices cannot be settled by one press, so the player is taken to the product in
    // the shop.
    if (card.choices.empty() && card.press)
        card.press();
    else
        UIManager::Instance()->ActivateShopScreen(product.TabId(), product.id, true, 0);
}

} // namespace Game::UI
