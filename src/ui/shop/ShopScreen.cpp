/*
 * Runs the shop: ShopScreen chooses which tab may open and keeps toggles, timers and alerts
 * current, while ShopScreenTab turns the products of its type into cards. On opening, BeforeEnable
 * may redirect to the default tab; the tab's Enable then marks the product asked for, rebuilds the
 * cards and scrolls, and OnScreenEnable may show an offer. The screen holds two flags for its
 * tabs, isForMoney and SkipOffer, which the tab takes and clears. Remember keeps the last used
 * card both as a product id and as a place, so that a return can tell whether it has moved.
 */
#include "ui/shop/ShopScreen.h"

#include "account/Account.h"
#include "content/PurchaseProductId.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TimeFormatter.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "meta/ServerTime.h"
#include "progression/EventAlerts.h"
#include "session/ClientManager.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/products/Advertisements.h"
#include "shop/products/Bonuses.h"
#include "shop/products/EventShopData.h"
#include "shop/products/Intel.h"
#include "social/clan/ActiveClanSale.h"
#include "ui/framework/Arrival.h"
#include "ui/shop/ShopCardView.h"
#include "ui/shop/SpecialEventShopView.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ShopScreenTab, ListScreenTab, FIELD(_type), FIELD(_alertCanvasGroup), FIELD(_scrollItemsViewRoot),
        FIELD(_specialViewRoot), FIELD(_specialView))
REFLECT(ShopScreen::EventToggle, Engine::NoBase, FIELD(tab), FIELD(toggle), FIELD(timerLabel))
REFLECT(ShopScreen, AbstractScreen, FIELD(_eventToggles), FIELD(_eventKitsLabel), FIELD(_clanSaleTimer))

ProductPlacement& ShopScreenTab::ProductOf(const ScrollRecord& card) {
    return *card.As<ShopCard>()->product;
}

// Event currency needs a valid sale; event kits need both kits on the account and an event that is
// active for the player. Other tabs can be shown at any time.
bool ShopScreenTab::CanShow() const {
    if (_type == ShopTab::EventCurrency)
        return EventCurrencySaleData::CurrentInstance().IsValid();
    return _type != ShopTab::EventKits || (Account::Instance().HasEventKits() && EventShopData::IsActiveForPlayer());
}

// Not simply wider than CanShow. Event kits pass here with a valid shop that has a special view,
// even without kits on the account, while event currency must also have a custom currency.
// ChangeTab and OnDataChanged accept a tab that passes either test.
bool ShopScreenTab::IsOffered() const {
    const EventShopData& shop = EventShopData::CurrentInstance();
    if (_type == ShopTab::EventCurrency)
        return EventCurrencySaleData::CurrentInstance().IsValid() && shop.HasCustomCurrency();
    return _type != ShopTab::EventKits || EventShopData::IsActiveForPlayer() ||
           (shop.IsValid() && shop.ShopConfig() && shop.ShopConfig()->SpecialEventShopViewTemplate());
}

int ShopScreenTab::TimeLeft() const {
    switch (_type) {
    case ShopTab::EventKits:
        return Meta::ServerTime::GetRemainingSeconds(EventShopData::CurrentEndTimestamp());
    case ShopTab::EventCurrency:
        return Meta::ServerTime::GetRemainingSeconds(EventCurrencySaleData::CurrentEndTimestamp());
    default:
        return 0;
    }
}

// A gold sale alert counts for the hard currency tab even if none of its products has an alert
// itself.
bool ShopScreenTab::HasNews(ShopTab tab) {
    if (LaunchParams::WithoutMeta()) // nothing can be claimed
        return false;
    return (tab == ShopTab::HardCurrency && AlertManager::HasAlertsOfType(GoldSaleAlert::StaticType)) ||
           std::ranges::any_of(ProductPlacementCollection::Instance().GetProductsForTab(tab),
                               [](const ProductPlacement* product) { return product->HasAlert(); });
}

void ShopScreenTab::UpdateAlert() const {
    _alertCanvasGroup->SetShown(HasNews(_type));
}

// Builds the cards from the present state of the products, so Enable has to set the recommendation
// and _beginsWithCards before it asks for new data.
std::vector<ScrollRecord> ShopScreenTab::GetItemsData() {
    std::vector<ShopCard> cards;
    for (ProductPlacement* product : ProductPlacementCollection::Instance().GetProductsForTab(_type)) {
        cards.push_back(ShopCard::Of(*product));
        if (_type == ShopTab::EventKits || _type == ShopTab::EventCurrency)
            cards.back().color = EventShopData::CurrentInstance().GeneralColor();
        // Tested after push_back, so the size is 1 for the first card and the mark can fall on
        // that one alone.
        cards.back().isStart = _beginsWithCards && cards.size() == 1;
        // Opening the info counts as using the card. The callback moves into a wrapper that first
        // notes the card's place in this list and then runs it. The wrapper holds this, so the tab
        // has to outlive the cards.
        if (cards.back().info)
            cards.back().info = [this, index = static_cast<int>(cards.size()) - 1,
                                 show = std::move(cards.back().info)] {
                Remember(index);
                show();
            };
    }
    return ScrollRecord::ListOf(cards);
}

std::vector<ScrollRecord> ShopScreenTab::GetActiveItemData(const ScrollRecord& itemData) {
    return ScrollRecord::ListOf(itemData.As<ShopCard>()->choices);
}

// Cards are built anew when the data changes, so the old and the new one are matched by the
// address of their product. -1 means that it is no longer in the list.
int ShopScreenTab::GetActiveItemDataIndexByOldData(const ScrollRecord& oldItemData) {
    const auto isSame = [&](const ScrollRecord& card) {
        return &ProductOf(card) == &ProductOf(oldItemData);
    };
    const auto found = std::ranges::find_if(ItemsData(), isSame);
    return found == ItemsData().end() ? -1 : static_cast<int>(found - ItemsData().begin());
}

// dataId names the product to go to. A fresh visit marks it as recommended and scrolls to it; a
// return leaves its mark as it was and scrolls only to a place out of sight. An id that isn't
// found resets the list on a fresh visit and leaves it alone on a return.
void ShopScreenTab::Enable(const EnableSate& state) {
    _recommendation = nullptr;
    for (ProductPlacement* product : ProductPlacementCollection::Instance().GetProductsForTab(_type)) {
        // Cleared before the cards are built: each visit reports its products anew, and one
        // unlocked earlier is no longer highlighted for that reason.
        product->isAnalyticsSent = product->isJustUnlocked = false;
        if (product->id != state.dataId) {
            product->isRecommendation = false;
        } else if (!state.isReturn) {
            product->isRecommendation = true;
            _recommendation = product;
        }
    }
    // Taken before HandleDataChanged, because GetItemsData reads it. The exchange clears the
    // screen's flag, so it holds for one page.
    _beginsWithCards = std::exchange(static_cast<ShopScreen&>(ParentScreen()).isForMoney, false);
    HandleDataChanged();
    const auto asked =
        std::ranges::find_if(ItemsData(), [&](const ScrollRecord& card) { return ProductOf(card).id == state.dataId; });
    if (asked == ItemsData().end()) {
        if (!state.isReturn)
            ItemsContent()->ResetPosition();
        return;
    }
    const int index = static_cast<int>(asked - ItemsData().begin());
    if (state.isReturn) {
        // The list still stands where he left it. What was claimed goes to its end, but not the player.
        const bool isElsewhere = _usedIndex >= 0 && index != _usedIndex;
        // If the pressed card stood at 2 and its product is now at 7, place stays 2. The min
        // covers a list that got shorter: with 2 cards left, place becomes 1.
        const int place = isElsewhere ? std::min(_usedIndex, static_cast<int>(ItemsData().size()) - 1) : index;
        if (!ItemsContent()->IsSeen(place))
            ItemsContent()->ScrollTo(place, true, true, false);
        if (isElsewhere) {
            // Whoever presses on through a reward doesn't mean to buy what stands in its place.
            if (Engine::EventSystem* events = Engine::EventSystem::Current())
                events->BeginAnew();
            // Leaves before the choices could open, since the product asked for no longer stands
            // where the player was.
            return;
        }
    } else {
        Remember(index);
        if (index > 0)
            ItemsContent()->ScrollTo(index, true, true, true);
        else // he may have left the list elsewhere
            ItemsContent()->ResetPosition();
    }
    if (state.showActiveItem && index > 0)
        ActivateItemsData(index, true, state.activeDataId);
}

// Needs the tab's cards to be built already. A product that is not among them changes nothing.
void ShopScreenTab::OpenChoices(int product, int choice) {
    const auto card =
        std::ranges::find_if(ItemsData(), [&](const ScrollRecord& one) { return ProductOf(one).id == product; });
    if (card == ItemsData().end())
        return;
    const int index = static_cast<int>(card - ItemsData().begin());
    Remember(index);
    ActivateItemsData(index, true, choice);
}

// Leaving a tab switches off the alerts that belong to it. The event view gives up what
// ShowEventView loaded, but stays for the next visit.
void ShopScreenTab::Disable() {
    if (_type == ShopTab::Sales)
        AlertManager::DeactivateAlerts<AdsAlert>();
    if (_type == ShopTab::HardCurrency)
        AlertManager::DeactivateAlerts<GoldSaleAlert>();
    if (_type == ShopTab::Shards) {
        Intel::RecommendNothing();
        AlertManager::DeactivateAlerts<HeroShardsAlert>();
        AlertManager::DeactivateAlerts<RandomAdsAlert>();
    }
    if (_eventView)
        _eventView->Unload();
}

void ShopScreenTab::OnScreenEnable() {
    // Leaves before touching SkipOffer, so a tab that isn't enabled doesn't use it up.
    if (!Enabled())
        return;
    bool& skipOffer = static_cast<ShopScreen&>(ParentScreen()).SkipOffer;
    // Taken out even when the offer is skipped, so it can't turn up at a later opening. The
    // callback below works with its own copy, as the member is null by then.
    const ProductPlacement* recommendation = std::exchange(_recommendation, nullptr);
    if (std::exchange(skipOffer, false))
        return;
    OnceArrived(ParentScreen(), [recommendation] {
        if (recommendation)
            recommendation->ShowAsOffer(PurchaseContext::Recommendation, AbstractOffer::ContextType::ShopScreen);
        else
            MetaOffersConfig::Instance().TryShowOffer({.type = AbstractOffer::ContextType::ShopScreen});
    });
}

void ShopScreenTab::OnItemClick(int dataIndex) {
    ListScreenTab::OnItemClick(dataIndex);
    Remember(dataIndex);
    // Once pressed, the card needs no recommendation; its view reads this mark when the card is
    // next set.
    ProductOf(ItemsData()[dataIndex]).isRecommendation = false;
}

// Despite its name, _lastUsedItemIndex gets the product's id; the place goes into _usedIndex.
// Enable finds a product by id and compares places to see whether it has moved. dataIndex must be
// a valid place in ItemsData.
void ShopScreenTab::Remember(int dataIndex) {
    _lastUsedItemIndex = ProductOf(ItemsData()[dataIndex]).id;
    _usedIndex = dataIndex;
}

void ShopScreenTab::OnDataChanged() {
    if (IsEnabled())
        UpdateSpecialView();
}

// Event kits get the event's view, the other tabs the first purchase bonus. The cards begin where
// the column ends: a column 300 wide puts their left offset at 300, a hidden one at 0.
void ShopScreenTab::UpdateSpecialView() {
    const bool isShown = _type == ShopTab::EventKits ? ShowEventView() : ShowFirstPurchaseBonus();
    _specialViewRoot->SetObjectActive(isShown);
    _scrollItemsViewRoot->SetOffsets({isShown ? _specialViewRoot->Size().x : 0, _scrollItemsViewRoot->OffsetMin().y},
                                     _scrollItemsViewRoot->OffsetMax());
}

// Returns false, which hides the column, when there is no bonus or its time is up.
bool ShopScreenTab::ShowFirstPurchaseBonus() {
    const std::optional<FirstPurchaseBonusInfo> bonus = FirstPurchaseBonusInfo::Actualize();
    if (!bonus || bonus->EndTimeout() <= 0)
        return false;
    ShopCard card = ShopCard::Of(*bonus->firstPurchaseBonus);
    if (_type == ShopTab::HardCurrency) { // to which it leads
        // The player is already where the card would lead, so the way there is removed. The empty
        // action also hides the price label.
        card.press = {};
        card.action.clear();
    }
    _specialView->SetShown(true);
    _specialView->SetData(std::make_shared<ShopCard>(std::move(card)));
    return true;
}

// Another event has another one.
bool ShopScreenTab::ShowEventView() {
    const EventShopData& shop = EventShopData::CurrentInstance();
    // Shops are compared by address. The exchange comes first in the condition, so the new shop is
    // noted even without a view to destroy. _eventView becomes null in the same step, which lets
    // the code below create another.
    if (std::exchange(_shownEventShop, &shop) != &shop && _eventView)
        Engine::Destroy(&std::exchange(_eventView, nullptr)->GetSceneObject());
    const EventShopDataConfig* season = shop.IsValid() ? shop.ShopConfig() : nullptr;
    if (!season || !season->SpecialEventShopViewTemplate())
        return false;
    if (!_eventView)
        _eventView = Engine::Instantiate(*season->SpecialEventShopViewTemplate(), &_specialViewRoot->GetTransform())
                         .GetComponent<SpecialEventShopView>();
    // Both views share the column, so the bonus card makes way for the event's.
    _specialView->SetObjectActive(false);
    _eventView->Load();
    return true;
}

void ShopScreenTab::UpdateTab() {
    if (OpenIndex() >= 0) // it may have moved
        _usedIndex = OpenIndex();
    Account::Instance().CheckOffersExpiration();
    // A hidden column, or a special view that was never given a card, has nothing to count down.
    if (!_specialView->Data() || !_specialViewRoot->IsActiveSelf())
        return;
    _specialView->UpdateView();
    // When the time is up the column is decided anew; without a bonus it hides and gives its width
    // back to the cards.
    if (_specialView->Data()->timeLeft() <= 0)
        UpdateSpecialView();
}

int ShopScreen::IndexOf(ShopTab tab) const {
    const auto isIt = [tab](const AbstractScreenTab* one) {
        // The cast relies on each tab of this screen being a ShopScreenTab, as do the other casts
        // from Tabs().
        return static_cast<const ShopScreenTab*>(one)->TabId() == tab;
    };
    const auto found = std::ranges::find_if(Tabs(), isIt);
    return found == Tabs().end() ? -1 : static_cast<int>(found - Tabs().begin());
}

// Falls back to 0, the first tab, when there is no event tab or it can't be shown.
int ShopScreen::DefaultTabIndex() const {
    const int event = IndexOf(ShopTab::EventKits);
    return event >= 0 && static_cast<const ShopScreenTab*>(Tabs()[static_cast<std::size_t>(event)])->CanShow() ? event
                                                                                                               : 0;
}

bool ShopScreen::ShowPlayButton() const {
    return AbstractScreen::ShowPlayButton() && !ClientManager::Instance()->IsZombieModeActive();
}

void ShopScreen::Init() {
    // A closed screen needs no rebuild here, since a tab's Enable makes its cards anew.
    _clanSaleTimer->OnTimerChanged.Add(this, [this](bool) {
        if (IsEnabled())
            HandleDataChanged();
    });
}

void ShopScreen::BeforeEnable(EnableSate& state) {
    if (static_cast<ShopScreenTab*>(Tabs()[state.tabIndex])->CanShow())
        return;
    state.tabIndex = DefaultTabIndex();
    // The id named a product of the tab that was asked for, so it is dropped together with that
    // tab.
    state.dataId = -1;
}

void ShopScreen::Enable(const EnableSate& state) {
    // Noted on opening, so that UpdateScreen reacts to changes from here on.
    _isStoreOpen = PurchaseProductId::IsAnySold();
    UpdateEventToggles();
}

void ShopScreen::ChangeTab(int tabIndex, int dataId, int choice) {
    if (tabIndex < 0 || static_cast<std::size_t>(tabIndex) >= Tabs().size())
        return Engine::Log::Error("Trying to access nonexistent tab.");
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->BeginAnew();
    auto* tab = static_cast<ShopScreenTab*>(Tabs()[tabIndex]);
    // A tab that can't be opened gives way to the default one, and the product id is dropped with
    // it.
    if (tab->CanShow() || tab->IsOffered())
        OnToggle(tabIndex, true, dataId, false);
    else
        OnToggle(DefaultTabIndex(), true, -1, false);
    isForMoney = false; // the page may have been open already
    // If the default tab was opened instead, the one asked for isn't enabled and no choices open.
    if (choice >= 0 && tab->Enabled())
        tab->OpenChoices(dataId, choice);
}

void ShopScreen::OnDataChanged() {
    UpdateEventToggles();
    const auto& open = static_cast<const ShopScreenTab&>(*Tabs()[CurrentTabIndex()]);
    if (!open.CanShow() && !open.IsOffered()) // its event has ended
        ToggleTab(DefaultTabIndex());
}

void ShopScreen::UpdateScreen() {
    // Lets the rest run once per second of the server's clock: exchange stores the new second and
    // returns the old one.
    if (const int now = Meta::ServerTime::UtcNowTimestamp(); std::exchange(_shownSecond, now) == now)
        return;
    for (const EventToggle& event : _eventToggles)
        event.timerLabel->SetText(Utils::TimeFormatter::Format(event.tab->TimeLeft()));
    for (const AbstractScreenTab* tab : Tabs())
        static_cast<const ShopScreenTab*>(tab)->UpdateAlert();
    // Cards built while the store was in another state are built again, whether it has opened or
    // closed.
    if (const bool isOpen = PurchaseProductId::IsAnySold(); std::exchange(_isStoreOpen, isOpen) != isOpen)
        HandleDataChanged();
}

void ShopScreen::UpdateEventToggles() {
    for (const EventToggle& event : _eventToggles)
        event.toggle->SetActive(event.tab->IsOffered());
    // Without a valid shop the label keeps its former text.
    if (const EventShopData& shop = EventShopData::CurrentInstance(); shop.IsValid())
        _eventKitsLabel->SetText(shop.ShopScreenTabName());
}

} // namespace Game::UI
