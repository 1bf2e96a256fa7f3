#include "ui/shop/ShopButton.h"

#include "account/Account.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "shop/VipShopData.h"
#include "shop/products/EventShopData.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(ShopButton, AbstractScreenView, FIELD(_shopButtonWide), FIELD(_shopLabel), FIELD(_colored),
        FIELD(_eventTimerLabel), FIELD(_shopButtonVip), FIELD(_vipCurrencyLabel))

namespace {

void OpenShop() {
    UIManager::Instance()->ActivateShopScreen(EventShopData::IsActiveForPlayer() ? ShopTab::EventKits : ShopTab::Sales,
                                              -1, EventShopData::IsActiveForPlayer());
}

void OpenVipShop() {
    const VipShopData& shop = VipShopData::CurrentInstance();
    UIManager::Instance()->ActivateVipShopScreen(shop, shop.VipShopTree().GetDefaultNodeId(), false);
}

} // namespace

void ShopButton::OnInit(IViewRoot*) {
    _shopButtonWide->onClick.Add(this, &OpenShop);
    _shopButtonVip->onClick.Add(this, &OpenVipShop);
}

void ShopButton::OnParentEnable(const EnableSate& state) {
    AbstractScreenView::OnParentEnable(state);
    UpdateView();
}

void ShopButton::UpdateView() {
    const bool isEvent = EventShopData::IsActiveForPlayer();
    const EventShopData& event = EventShopData::CurrentInstance();
    _shopLabel->SetText(isEvent ? event.ShopName() : TextsManager::GetText("shop_title"));
    const Engine::Color color = isEvent ? event.GeneralColor() : Engine::Color::White();
    for (Engine::Graphic* graphic : _colored)
        graphic->SetColor({color.r, color.g, color.b, graphic->GetColor().a});
    _shopButtonVip->GetSceneObject().SetActive(VipShopData::CurrentInstance().IsValid());
    _vipCurrencyLabel->SetText(UIConfig::FormatVipCurrency(Account::Instance().VipCurrency()));
    UpdateTimer();
}

void ShopButton::OnParentUpdate() {
    AbstractScreenView::OnParentUpdate();
    UpdateTimer();
}

void ShopButton::UpdateTimer() {
    const int left = EventShopData::IsActiveForPlayer()
                         ? Meta::ServerTime::GetRemainingSeconds(EventShopData::CurrentEndTimestamp())
                         : 0;
    if (std::exchange(_shownTime, left) == left)
        return;
    _eventTimerLabel->GetSceneObject().SetActive(left > 0);
    _eventTimerLabel->SetText(Utils::TimeFormatter::Format(left));
}

} // namespace Game::UI
