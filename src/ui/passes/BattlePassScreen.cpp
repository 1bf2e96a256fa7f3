#include "ui/passes/BattlePassScreen.h"

#include "account/PassClaims.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/device/Preferences.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/passes/PassInfo.h"
#include "shop/ItemsListExtensions.h"
#include "shop/PassProducts.h"
#include "shop/PurchaseHelper.h"
#include "ui/framework/Operation.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/KitOpeningScreen.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>

namespace Game::UI {

REFLECT(PassRewardView, Engine::Component, FIELD(_contentView), FIELD(_button), FIELD(_claimButton), FIELD(_lockImage),
        FIELD(_alreadyClaimedImage), FIELD(_readyToClaimFX), FIELD(_inactiveOverlay))
REFLECT(PassScollItemView, AbstractInfiniteScrollItemView, FIELD(_gradeLabel), FIELD(_reachedGroup),
        FIELD(_basicRewardView), FIELD(_eliteRewardView))
REFLECT(BattlePassScreen, AbstractScreen, FIELD(_titleLabel), FIELD(_timerLabel), FIELD(_objectiveLabel),
        FIELD(_objectiveCounter), FIELD(_progressLabel), FIELD(_objectiveProgressBar), FIELD(_scrollContent),
        FIELD(_buyElitePassButton), FIELD(_elitePassBuyLevelsButton), FIELD(_elitePassBuyLevelsLabel),
        FIELD(_buyElitePassAdviceLabel))

PassRewardData PassRewardData::Of(const BattlePassInfo& info, const BattlePass::Level& level, int number,
                                  bool isElite) {
    const PassReward& reward = isElite ? level.eliteReward : level.basicReward;
    const std::vector<int>& ready = isElite ? info.readyToClaimEliteRewards : info.readyToClaimBasicRewards;
    PassRewardData data;
    data.reward = reward.RewardListId().IsValidValue() ? &reward : nullptr;
    data.pass = info.passData->BattlePassId();
    data.levelId = level.id;
    data.isElite = isElite;
    data.isLocked = isElite && !info.hasElite;
    data.isReached = info.passed || number < info.currentObjectiveInfo.levelId;
    data.isReadyToClaim = data.reward && std::ranges::find(ready, level.id) != ready.end();
    data.isClaimed = data.isReached && !data.isLocked && !data.isReadyToClaim;
    return data;
}

void PassRewardView::Awake() {
    _button->onClick.Add(this, &PassRewardView::OnClick);
    _claimButton->onClick.Add(this, &PassRewardView::Claim);
}

void PassRewardView::SetData(const PassRewardData& data) {
    _data = data;
    GetSceneObject().SetActive(data.reward);
    if (data.reward)
        _contentView->ShowList(data.reward->RewardListId(), data.reward->TemplateId());
    _claimButton->GetSceneObject().SetActive(data.isReadyToClaim);
    _readyToClaimFX->SetActive(data.isReadyToClaim);
    _lockImage->SetActive(data.isLocked);
    _alreadyClaimedImage->SetActive(data.isClaimed);
    _inactiveOverlay->SetActive(data.isClaimed);
}

void PassRewardView::OnClick() {
    if (const ItemsList* list = KitItemsListIdExtensions::GetData(_data.reward->RewardListId()))
        UIManager::Instance()->TryToActivateRewardsPreviewScreen(list->items, _data.reward->KitOpeningVisual(), {},
                                                                 true);
}

void PassRewardView::Claim() {
    using Request = Meta::ClaimBattlePassRewardRequest;
    const auto rewards = std::make_shared<Account::Rewards>();
    const auto goOn = [] {
        UIManager::Instance()->ActivatePreviousScreen();
        const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
        if (info && !info->hasElite && info->allBasicRewardsClaimed)
            BattlePassScreen::TryShowOffer(*info, 1);
    };
    const Operation<Request> claim{
        .isWaitingHeard = true,
        .done =
            [reward = _data.reward, rewards, goOn] {
                UIManager::Instance()->ActivateKitOpeningScreen(reward->KitOpeningVisual(),
                                                                KitRewardExtensions::Convert(*rewards), goOn);
            },
        .refusals = {{Request::ResponseType::AlreadyClaimed, Say("str_battlepass_error_already_claimed")},
                     {Request::ResponseType::RewardNotAvailable, Say("str_battlepass_error_not_available")}}};
    claim.Run([data = _data, rewards](auto done, auto refused) {
        ClaimBattlePassReward(
            data.pass, data.levelId, data.isElite,
            [=](const Account::Rewards& given) {
                *rewards = given;
                done();
            },
            refused);
    });
}

void PassScollItemView::OnDataSet(const PassLevelData* data) {
    GetSceneObject().name = Engine::Format("Level{0}", data->number);
    _gradeLabel->SetText(std::to_string(data->number));
    _reachedGroup->SetActive(data->isCurrent || data->basic.isReached);
    _basicRewardView->SetData(data->basic);
    _eliteRewardView->SetData(data->elite);
}

void BattlePassScreen::TryShowOffer(const BattlePassInfo& info, std::optional<int> condition) {
    if (condition) {
        const std::string key = Engine::Format("buy_elite_battle_pass_{0}_advice_{1}", info.passId, *condition);
        if (Engine::Preferences::HasKey(key))
            return;
        Engine::Preferences::SetInt(key, 0);
        Engine::Preferences::Save();
    }
    if (info.passData->productPlacement)
        info.passData->productPlacement->ShowAsOffer(PurchaseContext::CustomRecommendation,
                                                     AbstractOffer::ContextType::Unknown);
}

void BattlePassScreen::Init() {
    AbstractScreen::Init();
    _buyElitePassButton->onClick.Add(this, &BattlePassScreen::OnBuyElitePassButtonClick);
    _elitePassBuyLevelsButton->onClick.Add(this, &BattlePassScreen::OnBuyLevelsButtonClick);
}

void BattlePassScreen::Enable(const EnableSate& state) {
    _battlePassEnded = false;
    UpdateData();
    AbstractScreen::Enable(state);
    if (_fakeBattlePass || state.isReturn)
        return;
    const auto asksForAttention = [](const PassLevelData& level) {
        return level.isCurrent || level.HasAlert();
    };
    const auto first = std::ranges::find_if(_levels, asksForAttention);
    if (first != _levels.end())
        _scrollContent->ScrollTo(static_cast<int>(first - _levels.begin()), true, true, false, true);
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    if (info && !info->hasElite && info->allBasicRewardsClaimed)
        TryShowOffer(*info);
}

void BattlePassScreen::Disable() {
    AbstractScreen::Disable();
    _scrollContent->Cleanup();
    _fakeBattlePass = nullptr;
}

void BattlePassScreen::OnDataChanged() {
    AbstractScreen::OnDataChanged();
    if (IsEnabled())
        UpdateData();
}

void BattlePassScreen::UpdateScreen() {
    AbstractScreen::UpdateScreen();
    _scrollContent->UpdateContent();
    if (_fakeBattlePass || _battlePassEnded)
        return;
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    if (info && info->EndTimeout() > 0) {
        _timerLabel->SetText(info->GetRemainigTimeString(info->hasElite));
    } else {
        _battlePassEnded = true;
        UIManager::Instance()->ActivateStartScreen();
    }
}

void BattlePassScreen::UpdateData() {
    if (_fakeBattlePass) {
        BattlePassInfo info;
        info.passData = _fakeBattlePass;
        return UpdateLevels(info);
    }
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    if (!info)
        return;
    const auto& goal = info->currentObjectiveInfo;
    const int levelCount = static_cast<int>(info->passData->levels.size());
    const std::string green = UIConfig::Instance()->GreenColorHex();
    _titleLabel->SetText(TextsManager::GetTextFormat("str_battlepass_top_title", info->passData->battlePassIdForUI));
    _buyElitePassAdviceLabel->SetText(
        TextsManager::GetTextFormat("str_battlepass_bot_desc", UIConfig::Instance()->BattlePassColorHex()));
    _objectiveLabel->SetText(info->passed
                                 ? TextsManager::GetText("str_battle_pass_max_objective")
                                 : TextsManager::GetTextFormat("str_battle_pass_objective_kill",
                                                               goal.requiredProgress - goal.currentProgress, green));
    _objectiveCounter->SetText(std::to_string(std::min(goal.levelId, levelCount)));
    _progressLabel->SetText(Engine::Format("{0} / {1}", goal.currentProgress, goal.requiredProgress));
    _objectiveProgressBar->SetFillAmount(goal.requiredProgress > 0 ? static_cast<float>(goal.currentProgress) /
                                                                         static_cast<float>(goal.requiredProgress)
                                                                   : 1);
    _buyElitePassButton->GetSceneObject().SetActive(!info->hasElite);
    _buyElitePassAdviceLabel->SetEnabled(!info->hasElite);
    const BattlePassPoints* points = info->passData->pointsProductPlacement;
    const bool canBuyLevels = points && info->hasElite && !info->passed;
    _elitePassBuyLevelsButton->GetSceneObject().SetActive(canBuyLevels);
    if (canBuyLevels)
        _elitePassBuyLevelsLabel->SetText(TextsManager::GetTextFormat(
            "battle_pass_buy_levels", info->passData->BuyableLevels(), UIConfig::GetPriceString(points->price)));
    UpdateLevels(*info);
}

void BattlePassScreen::UpdateLevels(const BattlePassInfo& info) {
    _levels.clear();
    const auto add = [&](const BattlePass::Level& level, int number) {
        PassLevelData& shown = _levels.emplace_back();
        shown.number = number;
        shown.isCurrent = number == info.currentObjectiveInfo.levelId;
        shown.basic = PassRewardData::Of(info, level, number, false);
        shown.elite = PassRewardData::Of(info, level, number, true);
    };
    for (const BattlePass::Level& level : info.passData->levels)
        add(level, level.id);
    const std::vector<BattlePass::Level>& extra = info.passData->extraLevelCycle;
    for (const BattlePass::Level& level : extra)
        add(level, static_cast<int>(info.passData->levels.size() +
                                    extra.size() * static_cast<std::size_t>(info.extraLevelCyclesCount)) +
                       level.id);
    _scrollContent->SetData(_levels);
}

void BattlePassScreen::OnBuyElitePassButtonClick() {
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    const BattlePass* pass = _fakeBattlePass ? _fakeBattlePass : info && !info->hasElite ? info->passData : nullptr;
    if (pass && pass->productPlacement)
        pass->productPlacement->ShowAsOffer(PurchaseContext::UserInteraction, AbstractOffer::ContextType::Unknown);
}

void BattlePassScreen::OnBuyLevelsButtonClick() {
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    if (info && info->hasElite && !info->passed && info->passData->pointsProductPlacement)
        PurchaseHelper::TryToBuy(*info->passData->pointsProductPlacement);
}

} // namespace Game::UI
