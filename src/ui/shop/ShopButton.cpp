/*
 * Chooses the look, target and timer of a screen's shop buttons. Place finds the node data of the
 * open tab or of the screen, CurrentLook combines that with the running event, and TargetTab turns
 * the look into a shop tab. The view is rebuilt when the parent is enabled, its data changes or
 * the place changes, while the timer is checked on each parent update. _shownPlace and _shownTime
 * remember what is on display, so unchanged frames cost little.
 */
#include "ui/shop/ShopButton.h"

#include "account/Account.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/NodeUIData.h"
#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "shop/VipShopData.h"
#include "shop/products/EventShopData.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/ShopScreen.h"

namespace Game::UI {

REFLECT(ShopNewsWatcher, UINodeWatcher, FIELD(_button))
REFLECT(ShopButton, AbstractScreenView, FIELD(_shopButtonWide), FIELD(_news), FIELD(_shopLabel), FIELD(_colored),
        FIELD(_eventTimerLabel), FIELD(_shopButtonVip), FIELD(_vipCurrencyLabel))

static void OpenVipShop() {
    const VipShopData& shop = VipShopData::CurrentInstance();
    UIManager::Instance()->ActivateVipShopScreen(shop, shop.VipShopTree().GetDefaultNodeId());
}

void ShopButton::OnInit(IViewRoot* topParent) {
    _screen = dynamic_cast<const AbstractScreen*>(topParent);
    _shopButtonWide->onClick.Add(this, [this] { OpenShop(); });
    _shopButtonVip->onClick.Add(this, &OpenVipShop);
}

// An open index out of range, or a tab without a valid node id, falls back to the screen's own
// data. A negative index becomes huge through the cast and fails the same range check.
const AbstractNodeUIData& ShopButton::Place() const {
    const auto open = static_cast<std::size_t>(_screen->CurrentTabIndex());
    const auto& tabs = _screen->Tabs();
    if (open < tabs.size() && tabs[open]->NavigationNodeId().IsValidValue())
        return tabs[open]->Data();
    return _screen->Data();
}

ShopButton::Look ShopButton::CurrentLook() const {
    const AbstractNodeUIData& place = Place();
    const EventData* event = EventData::CurrentInstance();
    // An event look needs the place's consent as well as a valid event that wants the button. The
    // place's timer flag then picks which: with it only the event shop qualifies, without it only
    // the currency sale. If that one isn't active, the plain shop look is still possible.
    if (place.CanShowShopButtonWideEvent() && event && event->IsValid() && event->ShowShopButtonWideOnUI()) {
        if (place.ShowShopButtonEventTimer() && EventShopData::IsActiveForPlayer())
            return Look::EventShop;
        if (!place.ShowShopButtonEventTimer() && EventCurrencySaleData::CurrentInstance().IsValid() &&
            EventShopData::CurrentInstance().HasCustomCurrency())
            return Look::EventCurrency;
    }
    return place.ShopButtonWide() ? Look::Shop : Look::None;
}

ShopTab ShopButton::TargetTab() const {
    const Look look = CurrentLook();
    // A plain shop button also leads to the event kits while the player's event shop is active,
    // though it keeps its usual look.
    const bool leadsToEvent = look == Look::EventShop || (look == Look::Shop && EventShopData::IsActiveForPlayer());
    return leadsToEvent ? ShopTab::EventKits : look == Look::EventCurrency ? ShopTab::EventCurrency : ShopTab::Sales;
}

void ShopButton::OpenShop() const {
    // The last argument is true for both event looks and false for the shop itself.
    UIManager::Instance()->ActivateShopScreen(TargetTab(), -1, CurrentLook() != Look::Shop);
}

// For the plain look the answer is yes without a check, leaving the decision to the base watcher.
// For an event look the target tab must have news itself.
bool ShopButton::LeadsToNews() const {
    // The dot wakes before the screen has its place.
    return _shownPlace && (CurrentLook() == Look::Shop || ShopScreenTab::HasNews(TargetTab()));
}

bool ShopNewsWatcher::EnableAlert() const {
    return UINodeWatcher::EnableAlert() && _button->LeadsToNews();
}

void ShopButton::OnParentEnable(const EnableSate& state) {
    UpdateView();
}

void ShopButton::UpdateView() {
    // This comes first, because the VIP state below and the dot's LeadsToNews both read it.
    _shownPlace = &Place();
    const Look look = CurrentLook();
    _shopButtonWide->SetObjectActive(look != Look::None);
    const EventShopData& event = EventShopData::CurrentInstance();
    _shopLabel->SetText(look == Look::EventShop       ? event.ShopName()
                        : look == Look::EventCurrency ? TextsManager::GetText("shop_tab_event_currency")
                                                      : TextsManager::GetText("shop_title"));
    const Engine::Color color = look == Look::Shop ? Engine::Color::White() : event.GeneralColor();
    // The event changes the tint but leaves each graphic its own alpha.
    for (Engine::Graphic* graphic : _colored)
        graphic->SetColor({color.r, color.g, color.b, graphic->GetColor().a});
    // A VIP shop that isn't valid hides its button whatever the place asks for.
    const ShopVipState vip =
        VipShopData::CurrentInstance().IsValid() ? _shownPlace->ShopButtonVipState() : ShopVipState::Disabled;
    _shopButtonVip->SetObjectActive(vip != ShopVipState::Disabled);
    _vipCurrencyLabel->SetText(vip == ShopVipState::Currency
                                   ? UIConfig::FormatVipCurrency(Account::Instance().VipCurrency())
                                   : UIConfig::Instance().VipShopCurrencySign());
    SetObjectActive(look != Look::None || vip != ShopVipState::Disabled); // or it takes no room
    _news->UpdateAlert();
    UpdateTimer();
}

void ShopButton::OnParentUpdate() {
    // Places are compared by address, which is enough to notice a tab change without building the
    // view again.
    if (_shownPlace != &Place())
        UpdateView(); // another tab is open
    UpdateTimer();
}

void ShopButton::UpdateTimer() {
    const int left = CurrentLook() == Look::EventShop
                         ? Meta::ServerTime::GetRemainingSeconds(EventShopData::CurrentEndTimestamp())
                         : 0;
    // The label is touched once per changed second. Starting from -1 makes the first call write
    // even when left is 0, which hides the label.
    if (std::exchange(_shownTime, left) == left)
        return;
    _eventTimerLabel->SetObjectActive(left > 0);
    _eventTimerLabel->SetText(Utils::TimeFormatter::Format(left));
}

} // namespace Game::UI
