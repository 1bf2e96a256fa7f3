/*
 * Shows the rewards for zombie floors as a list of views made from a template, with those already
 * earned marked. Build reads the completed waves from the account and fills a fresh view for each
 * reward in the config; Enable calls it when that number changed. UpdateLogic counts down to the
 * next period and, when it begins, resets the account, rebuilds the list and fades it in. The
 * account thus has to be up to date before Build runs.
 */
#include "ui/zombies/ZombieModeRewardsPanel.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/look/UIConfig.h"
#include "content/looks/AvatarData.h"
#include "content/looks/HeroSkinData.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

REFLECT(ZombieModeRewardView, Engine::Component, FIELD(_borderBackground), FIELD(_circleUncomplete),
        FIELD(_circleRewardTaken), FIELD(_rewardTakenLabel), FIELD(_progressLine), FIELD(_floorNumberLabel),
        FIELD(_softCurrencyLabel), FIELD(_hardCurrencyLabel), FIELD(_eventCurrencyLabel), FIELD(_intelsLabel),
        FIELD(_avatarGroupRoot), FIELD(_avatarView), FIELD(_avatarNameLabel), FIELD(_weaponSkinShardsLabel),
        FIELD(_heroSkinLabel))
REFLECT(ZombieModeRewardsPanel, Engine::Component, FIELD(_rewardViewTemplate), FIELD(_rewardRoot),
        FIELD(_nextRewardsTimerLabel), FIELD(_contentCanvas))

namespace {

// A hidden row keeps its old text. The text argument is built either way, so callers must be able
// to make it even for a row that isn't shown.
void ShowRow(Engine::UIText& row, bool isShown, const std::string& text) {
    row.GetSceneObject().SetActive(isShown);
    if (isShown)
        row.SetText(text);
}

} // namespace

bool ZombieModeRewardView::IsRewardTaken(const ZombieModeReward& reward) {
    // With 10 waves completed, floors 5 and 10 count as taken and 15 doesn't.
    return Account::Instance().ZombieModeMaxCompletedWaves() >= reward.floorNumber;
}

void ZombieModeRewardView::SetData(const ZombieModeReward& reward) {
    const bool isTaken = IsRewardTaken(reward);
    _floorNumberLabel->SetText(std::to_string(reward.floorNumber));
    // Currencies and intels stay listed after the reward is taken; ShowLooks hides its rows then.
    ShowRow(*_softCurrencyLabel, reward.softCurrency > 0, UIConfig::FormatSoftCurrency(reward.softCurrency));
    ShowRow(*_hardCurrencyLabel, reward.hardCurrency > 0, UIConfig::FormatHardCurrency(reward.hardCurrency));
    ShowRow(*_eventCurrencyLabel, reward.eventCurrency > 0, UIConfig::FormatEventCurrency(reward.eventCurrency));
    ShowRow(*_intelsLabel, reward.HasIntels(), UIConfig::FormatIntelCurrency(reward.intels, reward.intelRarity));
    ShowLooks(reward, isTaken);
    _borderBackground->SetActive(!isTaken);
    _circleUncomplete->SetActive(!isTaken);
    _circleRewardTaken->SetActive(isTaken);
    _rewardTakenLabel->SetActive(isTaken);
    // No colour is set otherwise: Build makes new views, so an open floor keeps the template's.
    if (isTaken)
        _progressLine->SetColor(UIConfig::Instance()->zombieGreenColor);
}

void ZombieModeRewardView::ShowLooks(const ZombieModeReward& reward, bool isTaken) {
    const Account& account = Account::Instance();
    const AvatarData* avatar = AvatarIdExtensions::GetData(reward.avatarId);
    const bool hasAvatar = avatar && !isTaken && !account.IsAvatarUseless(reward.avatarId);
    _avatarGroupRoot->SetActive(hasAvatar);
    if (hasAvatar) {
        _avatarView->SetSprite(avatar->Icon());
        _avatarNameLabel->SetText(avatar->GetFormattedName());
    }
    ShowRow(*_weaponSkinShardsLabel, reward.ShowShards() && !isTaken,
            TextsManager::GetTextFormat("reward_zombie_weapon_skin_shards", reward.weaponSkinShards));
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(reward.heroSkinId);
    // The skin may be null here, and its name is asked for before ShowRow can decide.
    ShowRow(*_heroSkinLabel, skin && !isTaken && !account.IsHeroSkinUnlocked(reward.heroSkinId),
            skin ? skin->GetFullFormatedName() : std::string());
}

void ZombieModeRewardsPanel::Build() {
    _currentMaxCompletedWaves = Account::Instance().ZombieModeMaxCompletedWaves();
    for (ZombieModeRewardView* view : _rewardViews)
        Engine::Destroy(&view->GetSceneObject());
    _rewardViews.clear();
    for (const ZombieModeReward& reward : ZombieModeConfig::Instance()->rewards) {
        _rewardViews.push_back(&Engine::Instantiate(*_rewardViewTemplate, _rewardRoot));
        _rewardViews.back()->SetData(reward);
    }
}

void ZombieModeRewardsPanel::Enable() {
    // Closing and opening the panel reuses the views unless the waves changed.
    if (_rewardViews.empty() || _currentMaxCompletedWaves != Account::Instance().ZombieModeMaxCompletedWaves())
        Build();
    _contentCanvas->SetActive(true, true, true);
}

void ZombieModeRewardsPanel::UpdateLogic() {
    Account& account = Account::Instance();
    // The next period begins here at once; the server tells the exact time later.
    if (account.SecondsUntilNewRewards() < 1) {
        // Counted from now, not from the old end: at 5000 with a period of 600 it becomes 5600.
        account.SetNextZombieModeRewardsTime(Meta::ServerTime::UtcNowTimestamp() +
                                             ZombieModeConfig::Instance()->rewardsRenewPeriod);
        // Before Build, which would otherwise mark the floors of the last period as taken.
        account.SetZombieModeMaxCompletedWaves(0);
        Build();
        // Hidden at once and then shown with a fade, so the new list comes in softly.
        _contentCanvas->SetActive(false, true, false);
        _contentCanvas->SetActive(true, false, false);
    }
    _nextRewardsTimerLabel->SetText(TextsManager::GetTextFormat(
        "zombie_lobby_next_rewards", Utils::TimeFormatter::Format(account.SecondsUntilNewRewards())));
}

} // namespace Game::UI
