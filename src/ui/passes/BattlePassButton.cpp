/*
 * Shows on a button which level of the battle pass the player is at, how far he has come and
 * whether a reward waits. A change of data or the enabling of the parent redraws all of it through
 * ActualizeView, which picks one of four states and hands level, text and progress to Show.
 * Updates of the parent in between only decide whether the content is visible.
 */
#include "ui/passes/BattlePassButton.h"

#include "account/Account.h"
#include "account/Passes.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "progression/passes/PassInfo.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/FillBars.h"

#include <algorithm>

namespace Game::UI {

REFLECT(BattlePassButton, AbstractScreenView, FIELD(_content), FIELD(_button), FIELD(_levelLabel), FIELD(_nextLevel),
        FIELD(_reachedLevel), FIELD(_reachedLevelColor), FIELD(_label), FIELD(_claimMark), FIELD(_labelCanvasGroup),
        FIELD(_progressBar), FIELD(_moreRewardsFX))

void BattlePassButton::OnInit(IViewRoot*) {
    _button->onClick.Add(this, [] { UIManager::Instance()->ActivateBattlePassScreen(); });
}

void BattlePassButton::OnParentEnable(const EnableSate& state) {
    ActualizeView();
}

void BattlePassButton::OnParentUpdate() {
    // Time runs out without a change of data, so the end of the pass has to be looked for here.
    ShowWhileItRuns(Account::Instance().GetBattlePassInfo());
}

void BattlePassButton::ShowWhileItRuns(const BattlePassInfo* info) const {
    _content->SetActive(info && info->EndTimeout() > 0);
}

void BattlePassButton::ActualizeView() {
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    ShowWhileItRuns(info);
    if (!info)
        return;
    const int last = static_cast<int>(info->passData->levels.size());
    const auto& goal = info->currentObjectiveInfo;
    // Rewards alone aren't enough: the current objective must be complete too, or the button would
    // look finished while progress can still be made.
    const bool hasAll = info->allBasicRewardsClaimed && info->hasElite && info->allEliteRewardsClaimed &&
                        !info->HasReadyToClaimRewards() && goal.currentProgress >= goal.requiredProgress;
    _labelCanvasGroup->alpha = hasAll ? 0.5f : 1;
    _moreRewardsFX->SetActive(info->HasReadyToClaimRewards());
    // Cleared first, since a single branch below sets it and the progress bar is shown or hidden
    // by it at the end.
    _claimMark->SetActive(false);
    if (hasAll)
        Show(goal.levelId, TextsManager::GetText("str_battlepass_passed"), 1);
    else if (!info->hasElite && info->passData->extraLevelCycle.empty() && info->allBasicRewardsClaimed)
        Show(last, TextsManager::GetText("str_battlepass_more_rewards"), 1);
    else if (info->HasReadyToClaimRewards()) {
        // Something is ready, yet neither regular list holds it, so it belongs to an extra level
        // and the current level is shown. Otherwise it is the lowest unclaimed level, but no
        // higher than the last: 53 of 50 becomes 50.
        const bool isBeyondLast = info->readyToClaimBasicRewards.empty() && info->readyToClaimEliteRewards.empty();
        Show(isBeyondLast ? goal.levelId : std::min(info->GetMinNonClaimedLevelId(), last), {}, 1);
        _claimMark->SetActive(true);
    } else
        Show(goal.levelId, Engine::Format("{0} / {1}", goal.currentProgress, goal.requiredProgress),
             goal.requiredProgress > 0
                 ? static_cast<float>(goal.currentProgress) / static_cast<float>(goal.requiredProgress)
                 : 0);
    // The level that waits isn't the one that he is on his way to.
    _progressBar->SetObjectActive(!_claimMark->IsActiveSelf());
}

void BattlePassButton::Show(int level, const std::string& text, float progress) const {
    // Progress is a share: 30 of 40 gives 0.75 and the mark of the next level, while 1 marks the
    // level as reached. The states with nothing left to fill pass 1 themselves.
    const bool isReached = progress >= 1;
    _levelLabel->SetText(std::to_string(level));
    _levelLabel->SetColor(isReached ? _reachedLevelColor : Engine::Color::White());
    _reachedLevel->SetActive(isReached);
    _nextLevel->SetActive(!isReached);
    _label->SetText(text);
    _progressBar->SetValue(progress, 1);
}

} // namespace Game::UI
