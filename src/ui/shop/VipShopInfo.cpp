/*
 * Explains a VIP shop to the player and follows his progress towards its currency. The info screen
 * settles which shop it is about and passes it to its pages, each of which turns its canvas on
 * only if it was made for that shop's look. UpdateScreen then keeps the countdown going.
 * Independently of the screen, the currency label listens to account changes and shows either the
 * progress or the button for claiming.
 */
#include "ui/shop/VipShopInfo.h"

#include "account/Account.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/MathUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>

namespace Game::UI {

REFLECT(VipShopInfoView, AbstractScreenView, FIELD(_canvas), FIELD(_visualData))
REFLECT(GoldShopInfoView, VipShopInfoView, FIELD(_conversionLabel), FIELD(_infoLabel), FIELD(_infoLabelLocalizationKey))
REFLECT(VipShopInfoScreen, AbstractScreen, FIELD(_content), FIELD(_titleLabel), FIELD(_formattedTimer), FIELD(_pages))
REFLECT(VipCurrencyInfoLabel, CurrencyInfoLabel, FIELD(_progressBar), FIELD(_progressLabel), FIELD(_progressGroup),
        FIELD(_claimButton), FIELD(_errorResponseTexts))

bool VipShopInfoView::Enabled() const {
    return _canvas->IsEnabled();
}

float VipShopInfoView::Height() const {
    return GetComponent<Engine::RectTransform>()->GetRect().height;
}

void VipShopInfoView::SetData(const VipShopData& shop) {
    // Looks are compared by address, so a page fits only the very visual data object it refers to.
    _canvas->SetEnabled(shop.VisualData() == _visualData);
}

void GoldShopInfoView::SetData(const VipShopData& shop) {
    VipShopInfoView::SetData(shop);
    // The cast drops any fraction. The rate is what one unit of VIP currency costs in spending,
    // hence the 1 in the text below.
    const int gold = static_cast<int>(shop.SpendingCurrencyToVipConversion().Value());
    _conversionLabel->SetText(std::to_string(gold));
    _infoLabel->SetText(TextsManager::GetTextFormat(_infoLabelLocalizationKey, UIConfig::FormatHardCurrency(gold),
                                                    UIConfig::FormatVipCurrency(1)));
}

void VipShopInfoScreen::OnDataChanged() {
    const VipShopData& current = VipShopData::CurrentInstance();
    // _data is tested before SecondsLeft, which reads it. A shop that was set stays until its time
    // is up, and gives way only to a valid one.
    if (current.IsValid() && (!_data || SecondsLeft() == 0)) // the player came without naming one
        _data = &current;
    if (!_data)
        return;
    // SecondsLeft is never below 0, so -1 makes the next UpdateScreen write the timer whatever
    // time is left.
    _secondsRemaining = -1;
    _titleLabel->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(_data->VisualData()->titleLocalizationKey)));
    for (VipShopInfoView* page : _pages) {
        page->SetData(*_data);
        if (page->Enabled())
            _content->SetSizeDelta({_content->SizeDelta().x, page->Height()});
    }
}

int VipShopInfoScreen::SecondsLeft() const {
    return std::max(0, static_cast<int>(Meta::ServerTime::GetRemainingSeconds(_data->GetCurrentEndTimestamp())));
}

void VipShopInfoScreen::UpdateScreen() {
    if (!_data)
        return;
    const int left = SecondsLeft();
    // Stores the new value and compares the old one in one go, so the label is set only when the
    // number of seconds changes.
    if (std::exchange(_secondsRemaining, left) != left)
        _formattedTimer->SetData(left);
}

void VipCurrencyInfoLabel::Initialize() {
    CurrencyInfoLabel::Initialize();
    _claimButton->onClick.Add(this, &VipCurrencyInfoLabel::Claim);
    Account::OnChanged().Add(this, &VipCurrencyInfoLabel::UpdateProgress);
    UpdateProgress();
}

void VipCurrencyInfoLabel::UpdateProgress() {
    const VipShopData& shop = VipShopData::CurrentInstance();
    const auto& rate = shop.SpendingCurrencyToVipConversion();
    // Also guards the division below: a rate of 0, or one in another currency, counts as no
    // progress.
    const bool isOn = shop.IsValid() && rate.Type() == Meta::Currency::Hard && rate.Value() > 0;
    const auto spent =
        isOn ? static_cast<double>(Account::Instance().GetVipShop(shop.VipShopId()).spendingCurrency) : 0;
    const bool isReady = isOn && shop.HasCurrencyToClaim();
    _claimButton->SetObjectActive(isReady);
    _progressGroup->SetActive(!isReady);
    // With a rate of 200 and 50 spent, the bar is a quarter full and 150 are still missing.
    _progressBar->SetFillAmount(isOn ? static_cast<float>(spent / rate.Value()) : 0);
    const auto missing = Utils::MathUtils::Whole<std::int64_t>(rate.Value() - spent);
    _progressLabel->SetText(isOn ? TextsManager::GetTextFormat("vip_spend_for", UIConfig::FormatHardCurrency(missing),
                                                               UIConfig::FormatVipCurrency(1))
                                 : std::string());
}

void VipCurrencyInfoLabel::Claim() {
    VipShopData::CurrentInstance().ClaimVipCurrencyReward(_errorResponseTexts);
}

} // namespace Game::UI
