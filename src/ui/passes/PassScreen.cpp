#include "ui/passes/PassScreen.h"

#include "account/KitReward.h"
#include "engine/device/Preferences.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/passes/PassInfo.h"
#include "ui/framework/PopupMessage.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/RandomRewardPreviews.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>

namespace Game::UI {

REFLECT(PassRewardView, Engine::Component, FIELD(_contentView), FIELD(_button), FIELD(_claimButton), FIELD(_lockImage),
        FIELD(_alreadyClaimedImage), FIELD(_readyToClaimFX), FIELD(_inactiveOverlay), FIELD(_bonusGroup), FIELD(_bonusLabel))
REFLECT(PassScollItemView, AbstractInfiniteScrollItemView, FIELD(_gradeLabel), FIELD(_reachedGroup),
        FIELD(_rewardsRoot), FIELD(_rewardViews))
REFLECT(PassScreen, AbstractScreen, FIELD(_titleLabel), FIELD(_timerLabel), FIELD(_objectiveLabel),
        FIELD(_objectiveCounter), FIELD(_progressLabel), FIELD(_objectiveProgressBar), FIELD(_scrollContent),
        FIELD(_buyElitePassButton), FIELD(_elitePassBuyLevelsButton), FIELD(_elitePassBuyLevelsLabel),
        FIELD(_buyElitePassAdviceLabel))

void PassRewardView::Awake() {
    _button->onClick.Add(this, &PassRewardView::OnClick);
    _claimButton->onClick.Add(this, [this] { _data.claim(); });
}

void PassRewardView::SetData(const PassRewardData& data) {
    _data = data;
    GetSceneObject().SetActive(data.reward);
    if (data.reward)
        _contentView->ShowList(data.reward->RewardListId(), data.reward->TemplateId());
    else
        Clear();
    _claimButton->GetSceneObject().SetActive(data.isReadyToClaim);
    _readyToClaimFX->SetActive(data.isReadyToClaim);
    _lockImage->SetActive(data.isLocked);
    _alreadyClaimedImage->SetActive(data.isClaimed);
    _inactiveOverlay->SetActive(data.isClaimed);
    _bonusGroup->SetActive(data.reward && !data.reward->eventPointsBonusString.empty());
    _bonusLabel->SetText(data.reward ? data.reward->eventPointsBonusString : std::string());
}

void PassRewardView::Clear() {
    _contentView->SetShown(false);
}

void PassRewardView::OnClick() {
    PreviewReward(_data.reward->RewardListId(), _data.reward->KitOpeningVisual());
}

bool PassLevelData::HasAlert() const {
    return std::ranges::any_of(rewards, &PassRewardData::isReadyToClaim);
}

void PassScollItemView::OnDataSet(const PassLevelData* data) {
    GetSceneObject().name = Engine::Format("Level{0}", data->number);
    _gradeLabel->SetText(std::to_string(data->number));
    _reachedGroup->SetActive(data->isCurrent || data->rewards.front().isReached);
    const auto placeOf = [this](std::size_t row) -> Engine::RectTransform& {
        return *_rewardViews[row]->GetSceneObject().GetComponent<Engine::RectTransform>();
    };
    const Engine::Vector2 first = placeOf(0).AnchoredPosition(), step = placeOf(1).AnchoredPosition() - first;
    while (_rewardViews.size() < data->rewards.size()) {
        _rewardViews.push_back(&Engine::Instantiate(*_rewardViews.front(), &_rewardsRoot->GetTransform()));
        placeOf(_rewardViews.size() - 1)
            .SetAnchoredPosition(first + step * static_cast<float>(_rewardViews.size() - 1));
    }
    const float scale = std::min(1.0f, 2.0f / static_cast<float>(data->rewards.size()));
    _rewardsRoot->GetTransform().SetLocalScale({scale, scale, 1});
    for (std::size_t i = 0; i < _rewardViews.size(); ++i)
        _rewardViews[i]->SetData(i < data->rewards.size() ? data->rewards[i] : PassRewardData());
}

void PassScollItemView::Cleanup() {
    InfiniteScrollItemView::Cleanup();
    for (PassRewardView* view : _rewardViews)
        view->Clear();
}

void PassScreen::Init() {
    AbstractScreen::Init();
    _buyElitePassButton->onClick.Add(this, [this] { OnBuyElitePassButtonClick(); });
    _elitePassBuyLevelsButton->onClick.Add(this, [this] { OnBuyPointsButtonClick(); });
}

void PassScreen::Enable(const EnableSate& state) {
    _passEnded = false;
    UpdateData();
    AbstractScreen::Enable(state);
    if (IsPreview() || state.isReturn)
        return;
    const auto asksForAttention = [](const PassLevelData& level) {
        return level.isCurrent || level.HasAlert();
    };
    const auto first = std::ranges::find_if(_levels, asksForAttention);
    if (first != _levels.end())
        _scrollContent->ScrollTo(static_cast<int>(first - _levels.begin()), true, true, false, true);
    const BasePassInfo* info = Info();
    if (info && !info->hasElite && info->allBasicRewardsClaimed)
        TryShowOffer({});
}

void PassScreen::Disable() {
    AbstractScreen::Disable();
    _scrollContent->Cleanup();
}

void PassScreen::OnDataChanged() {
    AbstractScreen::OnDataChanged();
    if (IsEnabled())
        UpdateData();
}

void PassScreen::UpdateScreen() {
    AbstractScreen::UpdateScreen();
    _scrollContent->UpdateContent();
    if (IsPreview() || _passEnded)
        return;
    const BasePassInfo* info = Info();
    if (info && info->EndTimeout() > 0) {
        _timerLabel->SetText(info->GetRemainigTimeString(info->hasElite));
    } else {
        _passEnded = true;
        UIManager::Instance()->ActivateStartScreen();
        if (AbstractPopupMessage* popup = UIManager::Instance()->PopupMessages().VisiblePopup())
            popup->Hide(false); // it tells of the pass
    }
}

void PassScreen::ShowObjective(const BasePassInfo& info, int levelCount, const std::string& text) {
    const auto& goal = info.currentObjectiveInfo;
    _objectiveLabel->SetText(text);
    _objectiveCounter->SetText(std::to_string(std::min(goal.levelId, levelCount)));
    _progressLabel->SetText(Engine::Format("{0} / {1}", goal.currentProgress, goal.requiredProgress));
    _objectiveProgressBar->SetFillAmount(goal.requiredProgress > 0 ? static_cast<float>(goal.currentProgress) /
                                                                         static_cast<float>(goal.requiredProgress)
                                                                   : 1);
    _buyElitePassButton->GetSceneObject().SetActive(!info.hasElite);
    _buyElitePassAdviceLabel->SetEnabled(!info.hasElite);
}

void PassScreen::ShowBuyPoints(const std::string& text) {
    _elitePassBuyLevelsButton->GetSceneObject().SetActive(!text.empty());
    _elitePassBuyLevelsLabel->SetText(text);
}

void PassScreen::ShowLevels(std::vector<PassLevelData> levels) {
    _levels = std::move(levels);
    _scrollContent->SetData(_levels);
}

bool PassScreen::IsFirstTime(const std::string& occasion) {
    if (Engine::Preferences::HasKey(occasion))
        return false;
    Engine::Preferences::SetInt(occasion, 0);
    Engine::Preferences::Save();
    return true;
}

Engine::Action<> PassScreen::Open(const PassReward& reward,
                                  std::shared_ptr<std::vector<Meta::KitReward>> rewards) const {
    const auto goOn = [this] {
        UIManager::Instance()->ActivatePreviousScreen();
        const BasePassInfo* info = Info();
        if (info && !info->hasElite && info->allBasicRewardsClaimed)
            TryShowOffer(1);
    };
    return [&reward, rewards, goOn] {
        UIManager::Instance()->ActivateKitOpeningScreen(reward.KitOpeningVisual(),
                                                        KitRewardExtensions::Convert(*rewards), goOn);
    };
}

} // namespace Game::UI
