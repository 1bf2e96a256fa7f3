/*
 * Shows after a match which quests moved forward, a few cards at a time. QuestsOfMatch compares
 * the account's quests with their previous state, keeps those that gained progress and sorts them
 * by kind. GameResultQuestsList takes that list when its parent screen opens and pages through it
 * on a timer, fading between batches. Each card fills its bar from the old progress to the new
 * one, and a click leads to the place where the quest lives.
 */
#include "ui/progress/ResultQuests.h"

#include "account/Account.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "progression/EventData.h"
#include "ui/framework/UIManager.h"
#include "ui/progress/EventScreen.h"
#include "ui/progress/QuestCard.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <map>
#include <span>

namespace Game::UI {

REFLECT(QuestCardMiniScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_nameLabel),
        FIELD(_descriptionLabel), FIELD(_progressBar), FIELD(_progressBarLabel), FIELD(_claimLabel),
        FIELD(_completedVFX), FIELD(_progressFillTime), FIELD(_progressFillDelay))
REFLECT(GameResultQuestsList, AbstractScreenView, FIELD(_scrollContent), FIELD(_canvasGroup), FIELD(_listRenewTime),
        FIELD(_maxItemsCount))

namespace {

using Feature = QuestsPoolData::FeatureType;

// Below every real rank, it marks a quest that is left out of the list rather than put last.
constexpr int hidden = -1;

// Where its kind stands among the others.
int RankOf(const QuestData& quest, const QuestsPoolData& pool) {
    // Event quests come first, but only while the event is valid, the quest isn't for a later day
    // and, for a neverending one, a page exists to lead to.
    if (pool.Feature() == Feature::Event) {
        // While another event stands before theirs, the prize for all of them is on no page.
        const bool isOnPage =
            pool.Type() != QuestType::Neverending ||
            QuestsPoolsDataCollection::Instance().GetEventQuestUINavigationNodeId(quest.id).first.IsValidValue();
        return isOnPage && EventData::CurrentInstance()->IsValid() && !IsOfLaterDay(quest) ? 0 : hidden;
    }
    // Decided by feature before the type is looked at, so such a quest gets 1 whatever its type,
    // the same as a neverending one.
    if (pool.Feature() == Feature::BattleRoyale)
        return 1;
    switch (pool.Type()) {
    case QuestType::Neverending:
        return 1;
    case QuestType::ClanPass:
        return 2;
    case QuestType::Tutorial:
    case QuestType::Common:
        return 3;
    case QuestType::Periodic:
        return 4;
    case QuestType::Weekly:
        return 5;
    default:
        return hidden;
    }
}

// Some pools show only the first one that the player has.
bool IsActiveIn(const QuestsPoolData& pool, const QuestData& quest) {
    if (!pool.ShowOnlyFirstActiveQuest())
        return true;
    // The first quest in pool order that is either this one or held by the player decides. With A,
    // B, C in the pool and B and C held, asking for B gives true, while asking for C stops at B
    // and gives false.
    for (const QuestData& other : pool.Quests())
        if (other.id == quest.id || Account::Instance().HasQuest(other.id))
            return other.id == quest.id;
    return false;
}

// The player has its reward.
bool IsReceived(const QuestData& quest) {
    // Relies on a quest leaving the account once its reward is taken, so it holds for any quest
    // the account lacks. Ask it only about quests that the player has had.
    return !Account::Instance().HasQuest(quest.id);
}

std::vector<QuestCardData> QuestsOfMatch() {
    const Account& account = Account::Instance();
    const auto& before = account.PreviousQuests();
    const QuestsPoolsDataCollection& pools = QuestsPoolsDataCollection::Instance();
    // A multimap keeps equal keys in the order of insertion: ranks 3, 0, 3 come out as 0, then
    // both 3s in the account's order.
    std::multimap<int, QuestCardData> found; // those of the same rank as the account has them
    for (const auto& quest : account.Quests()) {
        const QuestData* data = pools.GetQuest(quest.id);
        const QuestsPoolData* pool = pools.GetQuestsPool(quest.id);
        if (!data || !pool)
            continue;
        // A quest that wasn't there before counts from 0, so one that is new and stands at 2 is
        // shown as a gain from 0 to 2.
        const auto old = std::ranges::find(before, quest.id, &AccountRecords::Quest::id);
        const int progress = old == before.end() ? 0 : old->progress;
        const int rank = RankOf(*data, *pool);
        // Progress has to have grown, not merely exist. A quest to be done within one match is
        // listed only when it is ready, so its partial progress is not shown.
        if (quest.progress > progress && (!data->duringOneMatch || quest.ready) && rank != hidden &&
            IsActiveIn(*pool, *data))
            found.emplace(rank, QuestCardData{.questData = data, .previousProgress = progress});
    }
    std::vector<QuestCardData> quests;
    for (const auto& [rank, card] : found)
        quests.push_back(card);
    return quests;
}

} // namespace

void QuestCardMiniScrollItemView::OnInit() {
    _button->onClick.Add(this, &QuestCardMiniScrollItemView::OnButtonClick);
}

void QuestCardMiniScrollItemView::OnDataSet(const QuestCardData* card) {
    if (!card)
        return;
    const QuestData& quest = *card->questData;
    const int goal = quest.GoalCounter();
    AccountRecords::Quest state = Account::Instance().GetQuest(quest.id);
    const bool isReceived = IsReceived(quest);
    // The account no longer holds this quest, so its state is filled in as complete: the card of a
    // reward claimed meanwhile shows a full bar and not an empty one.
    if (isReceived) {
        state.ready = true;
        state.progress = goal;
    }
    _nameLabel->SetText(TextsManager::GetText(quest.name));
    _descriptionLabel->SetText(TextsManager::GetTextFormat(quest.description, goal));
    _claimLabel->SetObjectActive(state.ready);
    _claimLabel->SetText(isReceived ? "zombie_ratings_reward_received" : "str_event_goal_complete_1");
    _completedVFX->SetActive(false);
    _progressBarLabel->SetObjectActive(!state.ready);
    _progressBarLabel->SetText(Engine::Format("{0} / {1}", state.progress, goal));
    // A view can get new data while its bar is still running; without the stop two routines would
    // write to the same bar.
    _filling.Stop();
    // An inactive view gets the final value at once, with no animation and no completion effect.
    if (!IsActiveAndEnabled()) // as after the screen was left
        return _progressBar->SetValue(static_cast<float>(state.progress), static_cast<float>(goal));
    _filling = StartRoutine(FillProgress(static_cast<float>(card->previousProgress), static_cast<float>(state.progress),
                                         static_cast<float>(goal)));
}

// Holds the old value for the delay, then moves evenly. From 2 to 6 of 10, half of the fill time
// gives 4. The share is capped at 1, so a long last frame ends exactly at the new value, and the
// effect appears only if that reaches the goal.
Engine::Routine QuestCardMiniScrollItemView::FillProgress(float from, float to, float goal) {
    _progressBar->SetValue(from, goal);
    co_await Engine::Seconds(_progressFillDelay);
    for (float time = 0; time < _progressFillTime;) {
        co_await Engine::NextFrame();
        time += Engine::Time::DeltaTime();
        _progressBar->SetValue(from + (to - from) * std::min(time / _progressFillTime, 1.0f), goal);
    }
    _completedVFX->SetActive(to >= goal);
}

void QuestCardMiniScrollItemView::OnCanvasDisabled() {
    _filling.Stop();
}

// Does nothing for an empty card, a reward already taken or a busy interface. A quest without an
// event page opens the quests screen; otherwise the event screen, if there is one, is told of the
// quest before it is activated.
void QuestCardMiniScrollItemView::OnButtonClick() {
    if (!Data() || IsReceived(*Data()->questData) || UIManager::Instance()->IsBusy())
        return;
    const QuestId quest = Data()->questData->id;
    const auto [screen, tab] = QuestsPoolsDataCollection::Instance().GetEventQuestUINavigationNodeId(quest);
    if (!screen.IsValidValue())
        return UIManager::Instance()->ActivateQuestsScreen(0, quest);
    if (auto* event = UIManager::Instance()->GetScreenInstance<EventScreen>())
        event->LeadTo(quest);
    UIManager::Instance()->ActivateUINode(screen, false, tab);
}

// On a return the list is kept, so quests claimed in between stay on it and appear as received.
// Paging starts again from the first batch either way.
void GameResultQuestsList::OnParentEnable(const EnableSate& state) {
    if (!state.isReturn || _currentMatchQuests.empty()) // some of them may be over by now
        _currentMatchQuests = QuestsOfMatch();
    _nextQuest = 0;
    _canvasGroup->Hide(Fade::None);
    ShowNextQuests();
}

void GameResultQuestsList::OnParentDisable() {
    _scrollContent->Cleanup();
}

void GameResultQuestsList::OnParentUpdate() {
    _scrollContent->UpdateContent();
    // Still 0 after ShowNextQuests means that there were no quests at all, so there is nothing to
    // time.
    if (_nextQuest == 0)
        return;
    if (Engine::EventSystem::IsFramedIn(GetTransform()))
        _listRenewTimer = 0; // he reads them
    _listRenewTimer += Engine::Time::DeltaTime();
    // Hiding starts early by the length of the fade, so that it is over when the batch changes.
    // With 5 seconds and a fade of 0.5, it begins at 4.5.
    if (_listRenewTimer >= _listRenewTime - _canvasGroup->FadeTime())
        _canvasGroup->Hide();
    if (_listRenewTimer >= _listRenewTime)
        ShowNextQuests();
}

// After the last ones nothing.
void GameResultQuestsList::ShowNextQuests() {
    _listRenewTimer = 0;
    const auto rest = std::span(_currentMatchQuests).subspan(_nextQuest);
    const std::size_t count = std::min(rest.size(), static_cast<std::size_t>(_maxItemsCount));
    // The index moves by what was taken and so never passes the end, which subspan requires. Seven
    // quests with three to a batch give 3, 3, 1 and then 0, when the group is hidden.
    _nextQuest += count;
    _scrollContent->SetData(std::vector(rest.begin(), rest.begin() + static_cast<std::ptrdiff_t>(count)));
    _scrollContent->UpdateContent();
    _canvasGroup->SetShown(count > 0);
}

} // namespace Game::UI
