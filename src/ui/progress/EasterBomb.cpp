#include "ui/progress/EasterBomb.h"

#include "account/EventClaims.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "meta/ServerTime.h"
#include "progression/quests/QuestCounter.h"
#include "shop/RewardOperation.h"
#include "ui/framework/UIManager.h"
#include "ui/progress/EventRewards.h"
#include "ui/progress/QuestCard.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(BombTimerView, AbstractScreenView, FIELD(_progressbar), FIELD(_timerLabel), FIELD(_maxStringLength),
        FIELD(_minStringLengthForRequest), FIELD(_sendRequestTime), FIELD(_sendRequestDelay), FIELD(_displayErrorTime),
        FIELD(_blinkCurve), FIELD(_repeatPeriod), FIELD(_errorClip), FIELD(_acceptClip))
REFLECT(EasterBombButtonView, Engine::Component, FIELD(button), FIELD(_backgroundImage), FIELD(_enabledColor),
        FIELD(_disabledColor), FIELD(_selectedImage), FIELD(_alert), FIELD(_completed))
REFLECT(NumpadButton, EasterBombButtonView, FIELD(_label), FIELD(_clickSound), FIELD(_lockedSound))
REFLECT(AdditionalRewardButton, EasterBombButtonView, FIELD(_contentView))
REFLECT(EasterBombView::ButtonData, Engine::NoBase, FIELD(questId), FIELD(buttonNumber), FIELD(bombButton))
REFLECT(EasterBombView, AbstractEventScreenView, FIELD(_bombData), FIELD(_bombTimerView), FIELD(_questView),
        FIELD(_highlightEffect))
REFLECT(EasterEventScreenView, MainEventScreenView, FIELD(_eventLeaderboardMilestoneView), FIELD(_spendRewardView))

namespace {

constexpr const char* DEFUSED_STR = "DEFUSED";
constexpr const char* ERROR_STR = "ERROR";

// Then the server refuses the code as it does a wrong one.
bool IsPaid(const std::string& secret) {
    return std::ranges::any_of(QuestsPoolsDataCollection::Instance().GetItems(), [&](const QuestsPoolData* pool) {
        return std::ranges::any_of(pool->Quests(), [&](const QuestData& quest) {
            return Account::Instance().IsQuestCompleted(quest.id) &&
                   std::ranges::any_of(quest.counters, [&](const QuestCounter& counter) {
                       return counter.type == QuestCounter::Type::QuestSecretSent &&
                              counter.questSecretSentModifier.secret == secret;
                   });
        });
    });
}

} // namespace

void BombTimerView::OnParentEnable(const EnableSate& state) {
    ResetTimer();
}

void BombTimerView::InputNumber(int number) {
    if (_state == State::Processing)
        return;
    _state = State::Input;
    _stateTimer = 0;
    _secretString += std::to_string(number);
    const auto length = static_cast<std::size_t>(_maxStringLength);
    if (_secretString.size() > length)
        _secretString.erase(0, _secretString.size() - length);
    SetAlpha(1);
    _timerLabel->SetText(_secretString);
}

void BombTimerView::SetDefused(bool isDefused) {
    _isDefused = isDefused;
    if (isDefused && _state == State::Timer)
        _timerLabel->SetText(DEFUSED_STR);
}

void BombTimerView::ResetTimer() {
    _secretString.clear();
    _state = State::Timer;
    _stateTimer = 0;
    SetProgress(0);
    SetAlpha(1);
    SetDefused(_isDefused);
}

void BombTimerView::OnParentUpdate() {
    _stateTimer += Engine::Time::DeltaTime();
    if (_state == State::Timer && !_isDefused)
        _timerLabel->SetText(
            std::to_string(Meta::ServerTime::GetRemainingSeconds(Game::EventData::CurrentEndTimestamp())));
    if (_state == State::Input) {
        SetProgress(std::min(_stateTimer / _sendRequestTime, 1.0f));
        if (_stateTimer < _sendRequestTime + _sendRequestDelay)
            return;
        if (_secretString.size() < static_cast<std::size_t>(_minStringLengthForRequest))
            DisplayError();
        else
            SendSecret();
    } else if (_state == State::DisplayError) {
        SetAlpha(_blinkCurve.Evaluate(std::fmod(_stateTimer, _repeatPeriod)));
        if (_stateTimer >= _displayErrorTime)
            ResetTimer();
    }
}

void BombTimerView::DisplayError() {
    _errorClip->Play();
    _state = State::DisplayError;
    _stateTimer = 0;
    _secretString.clear();
    _timerLabel->SetText(ERROR_STR);
    SetProgress(0);
}

void BombTimerView::SendSecret() {
    if (UIManager::Instance()->TryToShowConnectionWarning())
        return DisplayError();
    _state = State::Processing;
    const Engine::Ref self(this); // the page goes with its event
    const auto fail = [self](const Engine::Action<>& react) {
        return [self, react] {
            react();
            if (self)
                self->DisplayError();
        };
    };
    const auto explain = [secret = _secretString] {
        (IsPaid(secret) ? Say("str_battlepass_error_already_claimed") : CloseDialog())();
    };
    const Operation<Meta::ClaimSecretQuestRewardsRequest> claim{
        .isWaitingHeard = true,
        .done =
            [self] {
                if (self)
                    self->_acceptClip->Play();
            },
        .otherwise = fail(explain),
        .unanswered = fail(Say("dialog_message_error_during_perform_operation"))};
    ClaimRewards(
        claim, BoxOfEvent(UIConfig::Instance().QuestKitOpeningVisual()),
        [secret = _secretString](auto given, auto refused) { ClaimSecretQuestRewards(secret, given, refused); });
}

void BombTimerView::SetProgress(float progress) {
    const auto lit = static_cast<std::size_t>(static_cast<float>(_progressbar.size()) * progress);
    for (std::size_t i = 0; i < _progressbar.size(); ++i)
        _progressbar[i]->SetObjectActive(i < lit);
}

void BombTimerView::SetAlpha(float alpha) {
    Engine::Color color = _timerLabel->GetColor();
    color.a = alpha;
    _timerLabel->SetColor(color);
}

const QuestData* EasterBombButtonView::Quest() const {
    return QuestsPoolsDataCollection::Instance().GetQuest(_quest);
}

bool EasterBombButtonView::IsQuestDone() const {
    return Account::Instance().IsReadyQuest(_quest) || Account::Instance().IsQuestCompleted(_quest);
}

void EasterBombButtonView::UpdateView(QuestId selected) {
    _selectedImage->SetActive(selected == _quest);
    _alert->SetActive(Account::Instance().IsReadyQuest(_quest));
    _completed->SetActive(Account::Instance().IsQuestCompleted(_quest));
    _backgroundImage->SetColor(IsQuestDone() ? _enabledColor : _disabledColor);
}

void NumpadButton::SetData(QuestId quest, int number) {
    EasterBombButtonView::SetData(quest, number);
    _label->SetText(std::to_string(number));
    button->onClick.Add(this, [this] { (IsQuestDone() ? _clickSound : _lockedSound)->Play(); });
}

void AdditionalRewardButton::SetShown(bool isShown) {
    const QuestData* quest = isShown ? Quest() : nullptr;
    if (quest)
        _contentView->ShowList(quest->ListId(), quest->TemplateId());
    else
        _contentView->ShowList({}, {});
}

void EasterBombView::OnInit(IViewRoot* topParent) {
    std::erase_if(_bombData, [](const ButtonData& data) {
        const bool exists = QuestsPoolsDataCollection::Instance().GetQuest(data.questId);
        data.bombButton->SetObjectActive(exists);
        if (exists)
            data.bombButton->SetData(data.questId, data.buttonNumber);
        else
            Engine::Log::Error("The bomb's quest {0} doesn't exist", data.questId);
        return !exists;
    });
    for (const ButtonData& data : _bombData)
        data.bombButton->button->onClick.Add(this, [this, &data] { OnButtonClicked(data); });
}

void EasterBombView::SetData(const Game::EventData&, const ScheduleConfig::TimeBounds&) {
    if (!_selected || !IsEnabled())
        return;
    for (const ButtonData& data : _bombData)
        data.bombButton->SetShown(true); // he may have got that elsewhere, and gets something else
    UpdateView();
}

void EasterBombView::OnParentEnable(const EnableSate& state) {
    AbstractEventScreenView::OnParentEnable(state);
    // A match's result leads to one of them.
    const bool isSought = std::ranges::count(_bombData, state.dataId, &ButtonData::questId) > 0;
    _selected = isSought ? state.dataId : FirstReadyQuest();
    _questView->SetShown(_selected);
    for (const ButtonData& data : _bombData)
        data.bombButton->SetShown(true);
    UpdateView();
}

void EasterBombView::OnParentDisable() {
    _questView->SetShown(false);
    for (const ButtonData& data : _bombData)
        data.bombButton->SetShown(false);
}

QuestId EasterBombView::FirstReadyQuest() const {
    const auto ready = std::ranges::find_if(
        _bombData, [](const ButtonData& data) { return Account::Instance().IsReadyQuest(data.questId); });
    return _bombData.empty() ? 0 : (ready == _bombData.end() ? _bombData.front() : *ready).questId;
}

void EasterBombView::OnButtonClicked(const ButtonData& key) {
    _selected = key.questId;
    if (!key.bombButton->IsQuestDone())
        StartRoutine(Highlight());
    else if (key.buttonNumber > 0)
        _bombTimerView->InputNumber(key.buttonNumber);
    UpdateView();
}

Engine::Routine EasterBombView::Highlight() {
    _highlightEffect->SetActive(true);
    co_await Engine::Seconds(0.6);
    _highlightEffect->SetActive(false);
}

void EasterBombView::UpdateView() {
    QuestData* quest = QuestsPoolsDataCollection::Instance().GetQuest(_selected);
    if (!quest)
        return;
    _questView->SetData(quest);
    for (const ButtonData& data : _bombData)
        data.bombButton->UpdateView(_selected);
    _bombTimerView->SetDefused(std::ranges::all_of(
        _bombData, [](const ButtonData& data) { return data.buttonNumber <= 0 || data.bombButton->IsQuestDone(); }));
}

void EasterEventScreenView::SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) {
    MainEventScreenView::SetData(event, bounds);
    constexpr std::size_t currencyPool = 2;
    const std::vector<Data::QuestsPoolId> pools = event.QuestsPoolIds();
    _eventLeaderboardMilestoneView->SetData(
        event.CustomCurrencyVisuals(),
        pools.size() > currencyPool ? QuestsPoolsDataCollection::Instance().GetItem(pools[currencyPool]) : nullptr);
    _spendRewardView->SetData(event);
}

} // namespace Game::UI
