/*
 * Shows the periodic reward of the player's division and lets him claim it or go on to the
 * subscription offer. Open hands over the reward and the claim action and then shows the popup;
 * enabling it draws the current state, and account changes redraw it while it is visible. The
 * action is used up by the first claim.
 */
#include "ui/shop/PeriodicRewardMessage.h"

#include "account/Account.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/products/Bonuses.h"
#include "ui/popups/GetPopup.h"

namespace Game::UI {

REFLECT(PeriodicRewardMessage, SimplePopupMessage, FIELD(_currentRankImage), FIELD(_rankGradient),
        FIELD(_currentRankRewardCommonLabel), FIELD(_currentRankRewardPremiumLabel), FIELD(_leftButton),
        FIELD(_leftButtonBg), FIELD(_rightButton), FIELD(_dialogBorder))

void PeriodicRewardMessage::Open(const PeriodicReward& reward, const Engine::Action<>& claim) {
    // The popup is filled before it is shown, since IsOver reads the reward. Only a pointer to the
    // reward is kept, so it must outlive its use here.
    auto& popup = GetPopup<PeriodicRewardMessage>("templates/screens/shop/PeriodicRewardPopup");
    popup._reward = &reward;
    popup._claim = claim;
    popup.Show(false);
}

void PeriodicRewardMessage::OnInit() {
    // Has to be read before UpdateVisual first moves the button, or the place to return to would
    // be lost.
    _leftButtonInitialPosition = _leftButton->GetComponent<Engine::RectTransform>()->AnchoredPosition();
    _leftButton->onClick.Add(this, &PeriodicRewardMessage::Claim);
    _rightButton->onClick.Add(this, [this] {
        if (IsBusy())
            return;
        Hide(true); // no offer comes over another popup
        MetaOffersConfig::TryToShowPremiumSubscriptionOffer();
    });
    // A hidden popup skips the change and catches up in Enable.
    Account::OnChanged().Add(this, [this] {
        if (IsVisible())
            UpdateVisual();
    });
}

void PeriodicRewardMessage::Enable() {
    UpdateVisual();
}

// He has claimed it on another device.
bool PeriodicRewardMessage::IsOver() const {
    return !_reward->HasAlert();
}

// Does nothing while the popup is busy or once the action is gone, so a second press can't claim
// twice.
void PeriodicRewardMessage::Claim() {
    if (IsBusy() || !_claim)
        return;
    Hide(false);
    // The member is emptied before the action runs. Should the action open this popup again, the
    // new one it stores isn't wiped afterwards.
    std::exchange(_claim, {})();
}

void PeriodicRewardMessage::UpdateVisual() {
    const Account& account = Account::Instance();
    const PlayerProgressionConfig& config = PlayerProgressionConfig::Instance();
    const UIConfig& ui = UIConfig::Instance();
    const auto reward = [&](bool hasPremium) {
        return config.GetNextPeriodicRewardText(account, hasPremium, -1);
    };
    const bool hasPremium = account.IsClubPassActive();
    const auto& division = config.GetDivisionIconSet(account.Rating());
    _currentRankImage->SetSprite(division.Icon());
    _rankGradient->SetMaterial(division.MetalMaterial());
    // Without the pass both amounts are there to compare; with it only the premium one remains.
    _currentRankRewardCommonLabel->SetObjectActive(!hasPremium);
    _currentRankRewardCommonLabel->SetText(
        TextsManager::GetTextFormat("periodic_reward_message_no_premium", reward(false)));
    _currentRankRewardPremiumLabel->SetText(
        TextsManager::GetTextFormat("periodic_reward_message_premium", ui.WhiteColorHex(), reward(true)));
    _rightButton->SetObjectActive(!hasPremium);
    // With the pass the right button is gone, so the left one moves to x = 0 and keeps its height:
    // (-150, 40) would become (0, 40). Both cases are set, as the pass may begin or end between
    // two updates.
    _leftButton->GetComponent<Engine::RectTransform>()->SetAnchoredPosition(
        hasPremium ? Engine::Vector2(0, _leftButtonInitialPosition.y) : _leftButtonInitialPosition);
    _dialogBorder->SetColor(hasPremium ? ui.clubPassBrightColor : ui.whiteColor);
    _leftButtonBg->SetColor(hasPremium ? ui.clubPassBrightColor : ui.darkGreenColor);
}

} // namespace Game::UI
