#include "ui/progress/EventRewards.h"

#include "account/ClaimActions.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/quests/QuestsPoolData.h"
#include "shop/RewardOperation.h"
#include "ui/progress/QuestCard.h"
#include "ui/shop/RewardView.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <string>

namespace Game::UI {

REFLECT(ClaimRewardGroup, Engine::Component, FIELD(_progressBar), FIELD(_claimButton), FIELD(_claimedGroup),
        FIELD(_showFillBarWhenReadyToClaim))
REFLECT(EventLeaderboardMilestoneView, AbstractScreenView, FIELD(_rewardView), FIELD(_rewardLabel),
        FIELD(_rewardLabelFormatLocKey), FIELD(_claimRewardGroup))
REFLECT(SpendRewardView, AbstractScreenView, FIELD(_claimRewardGroup), FIELD(_rewardLabel), FIELD(_rewardLabelLocKey),
        FIELD(_spendType))
REFLECT(EventScoresView, AbstractScreenView, FIELD(_currencyValue))

void ClaimRewardGroup::InitClaimButton(Engine::Action<> onClaimButtonClicked) {
    _claimButton->onClick.Add(this, std::move(onClaimButtonClicked));
}

void ClaimRewardGroup::UpdateGroup(bool isAlreadyClaimed, bool isReadyToClaim, float currentBarValue,
                                   float maxBarValue) {
    _currentState = isAlreadyClaimed ? State::AlreadyClaimed : isReadyToClaim ? State::ReadyToClaim : State::InProgress;
    _progressBar->SetValue(currentBarValue, maxBarValue);
    _progressBar->SetObjectActive(_currentState == State::InProgress ||
                                  (_currentState == State::ReadyToClaim && _showFillBarWhenReadyToClaim));
    _claimButton->SetObjectActive(isReadyToClaim);
    _claimedGroup->SetActive(isAlreadyClaimed);
}

void EventLeaderboardMilestoneView::OnInit(IViewRoot* topParent) {
    _claimRewardGroup->InitClaimButton([this] { ClaimQuests({_currentQuest}); });
}

void EventLeaderboardMilestoneView::SetData(const CurrencyVisualsData* currency, const QuestsPoolData* questPool) {
    _currencyVisualData = currency;
    _questPool = questPool;
    UpdateViews();
}

// The progress of each quest counts from the start of the pool.
void EventLeaderboardMilestoneView::UpdateViews() {
    const bool isShown = _questPool && !_questPool->Quests().empty();
    SetObjectActive(isShown);
    if (!isShown)
        return;
    const Account& account = Account::Instance();
    const std::vector<QuestData>& quests = _questPool->Quests();
    const auto claimed =
        std::ranges::count_if(quests, [&](const QuestData& quest) { return account.IsQuestCompleted(quest.id); });
    const auto index = std::min(claimed, std::ssize(quests) - 1), remaining = std::ssize(quests) - claimed;
    const QuestData &first = quests.front(), &current = quests[static_cast<std::size_t>(index)];
    _currentQuest = current.id;
    _rewardView->SetData(first.ListId(), first.TemplateId(), KitOpeningOf({first.id}));

    const int step = first.GoalCounter();
    const std::string left = std::to_string(remaining);
    _rewardLabel->SetText(TextsManager::GetTextFormat(
        _rewardLabelFormatLocKey, TextsManager::GetText(first.name),
        _currencyVisualData ? _currencyVisualData->FormatCustomCurrency(step) : std::to_string(step),
        remaining > 0 ? left : UIConfig::GetColorizedString(left, UIConfig::Instance().redColor)));
    _claimRewardGroup->UpdateGroup(remaining < 1, account.IsReadyQuest(current.id),
                                   static_cast<float>(account.GetQuestProgress(current.id) - index * step),
                                   static_cast<float>(step));
}

void SpendRewardView::OnInit(IViewRoot* topParent) {
    _claimRewardGroup->InitClaimButton([] { ClaimCurrencyBonus(); });
}

void SpendRewardView::SetData(const EventData& event) {
    _eventData = &event;
    UpdateView();
}

void SpendRewardView::UpdateView() {
    const int threshold = !_eventData                     ? 0
                          : _spendType == SpendType::Hard ? _eventData->HardCurrencyPurchaseBonusThreshold()
                                                          : _eventData->SoftCurrencyPurchaseBonusThreshold();
    const bool isShown = threshold > 0 && _eventData->PurchaseBonusValue() > 0;
    SetObjectActive(isShown);
    if (!isShown)
        return;
    const auto& progress = Account::Instance().GetEvent(_eventData->EventId());
    _claimRewardGroup->UpdateGroup(
        false, progress.HasCurrencyBonusToClaim(),
        static_cast<float>(progress.bonusCurrencyProgress - progress.bonusCurrencyClaimedProgress),
        static_cast<float>(threshold));
    const CurrencyVisualsData* currency = _eventData->CustomCurrencyVisuals();
    const int bonus = _eventData->PurchaseBonusValue();
    _rewardLabel->SetText(TextsManager::GetTextFormat(
        _rewardLabelLocKey, currency ? currency->FormatCustomCurrency(bonus) : UIConfig::FormatEventCurrency(bonus),
        _spendType == SpendType::Hard ? UIConfig::FormatHardCurrency(threshold)
                                      : UIConfig::FormatSoftCurrency(threshold)));
}

void EventScoresView::OnDataChanged() {
    const CurrencyVisualsData* currency = EventData::CurrentInstance()->CustomCurrencyVisuals();
    SetObjectActive(currency);
    if (!currency)
        return;
    _currencyValue->SetText(currency->FormatCustomCurrency(Account::Instance().TotalEventCurrency()));
    _currencyValue->SetColor(currency->CurrencyColor());
}

KitOpeningVisual BoxOfEvent(const KitOpeningVisual& box) {
    return box.For(TextsManager::GetText(EventData::CurrentInstance()->EventName()));
}

void ClaimCurrencyBonus() {
    ClaimRewards(
        Operation<Meta::ClaimEventCurrencyBonusRequest>{.otherwise = Say("str_battlepass_error_already_claimed")},
        BoxOfEvent(EventData::CurrentInstance()->EventReward().kitOpeningVisual),
        [](auto given, auto refused) { ClaimActions::Instance().ClaimEventCurrencyBonus(given, refused); });
}

} // namespace Game::UI
