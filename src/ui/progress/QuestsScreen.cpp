#include "ui/progress/QuestsScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/UnixTime.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/ProductPlacement.h"
#include "social/clan/Clan.h"
#include "ui/framework/NavigationGraph.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/RewardOperation.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>

namespace Game::UI {

REFLECT(QuestsScreen, AbstractScreen, FIELD(_clanMissionsButton))
REFLECT(QuestsTab, ListScreenTab, FIELD(_scrollItemsViewRoot), FIELD(_eventInfoCardRoot), FIELD(_eventNameLabel),
        FIELD(_eventDescriptionLabel), FIELD(_eventTimer), FIELD(_questsDone))
REFLECT(CommonQuestsTab, QuestsTab)
REFLECT(TimedQuestsTab, QuestsTab, FIELD(_timer))
REFLECT(PeriodicQuestsTab, TimedQuestsTab)
REFLECT(WeeklyQuestTab, TimedQuestsTab)

REFLECT(QuestBar, AbstractScreenView, FIELD(_button), FIELD(_questScreenLabel), FIELD(_border), FIELD(_kitIcon),
        FIELD(_alertObject), FIELD(_questScreenTabIds))

namespace {

constexpr double refreshPause = 10; // seconds after a refresh that brought nothing

std::vector<QuestData*> QuestsOf(QuestType type) {
    return Account::Instance().GetQuestsByType(type, true);
}

void Append(std::vector<QuestData*>& quests, const std::vector<QuestData*>& more) {
    quests.insert(quests.end(), more.begin(), more.end());
}

void ReadyFirst(std::vector<QuestData*>& quests) {
    std::vector<QuestData*> others;
    std::erase_if(quests, [&](QuestData* quest) {
        const bool isReady = Account::Instance().IsReadyQuest(quest->id);
        if (!isReady)
            others.push_back(quest);
        return !isReady;
    });
    Append(quests, others);
}

} // namespace

int QuestsScreen::GetTabIndex(QuestId id) const {
    const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance()->GetQuestsPool(id);
    if (!pool || pool->Type() == QuestType::Tutorial || pool->Type() == QuestType::Common)
        return AbstractScreen::GetTabIndex<CommonQuestsTab>();
    return pool->Type() == QuestType::Periodic ? AbstractScreen::GetTabIndex<PeriodicQuestsTab>()
                                               : AbstractScreen::GetTabIndex<WeeklyQuestTab>();
}

// Whoever asks for a quest need not know its tab.
void QuestsScreen::Enable(const EnableSate& state) {
    EnableSate place = state;
    if (state.dataId > 0)
        place.tabIndex = GetTabIndex(state.dataId);
    AbstractScreen::Enable(place);
    UpdateClanButton();
}

void QuestsScreen::UpdateScreen() {
    AbstractScreen::UpdateScreen();
    for (AbstractScreenTab* tab : Tabs())
        if (auto* timed = dynamic_cast<TimedQuestsTab*>(tab))
            timed->UpdateTimer();
}

void QuestsScreen::OnClanChanged() {
    AbstractScreen::OnClanChanged();
    UpdateClanButton();
}

// The missions belong to clans.
void QuestsScreen::UpdateClanButton() const {
    _clanMissionsButton->GetSceneObject().SetActive(!Clan::Instance().IsEmpty());
}

void QuestsTab::Enable(const EnableSate& state) {
    ListScreenTab::Enable(state);
    OnDataChanged();
    ScrollToQuest(state.dataId);
}

std::vector<ScrollRecord> QuestsTab::GetItemsData() {
    return ScrollRecord::ListOf(GetQuests());
}

void QuestsTab::OnDataChanged() {
    ListScreenTab::OnDataChanged();
    _questsDone->SetActive(ItemsData().empty());
    if (Enabled())
        UpdateEventInfo();
}

void QuestsTab::ScrollToQuest(int questId) const {
    const std::vector<QuestData*> quests = GetQuests();
    const auto found = std::ranges::find(quests, questId, &QuestData::id);
    if (!quests.empty() && (found != quests.end() || questId < 0))
        ItemsContent()->ScrollTo(found == quests.end() ? 0 : static_cast<int>(found - quests.begin()), true);
}

void QuestsTab::UpdateEventInfo() {
    const EventData& event = *EventData::CurrentInstance();
    const std::optional<QuestType> type = EventQuestPoolType();
    const bool isShown = type && event.IsValid() && event.ShowQuestSubView() && event.ShowQuestsInTab() &&
                         std::ranges::any_of(event.QuestsPoolIds(), [&](Data::QuestsPoolId id) {
                             const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance()->GetItem(id);
                             return pool && pool->Type() == *type;
                         });
    _eventInfoCardRoot->GetSceneObject().SetActive(isShown);
    constexpr float margin = 40, gap = 16;
    Engine::Vector2 corner = _scrollItemsViewRoot->OffsetMin();
    corner.x = margin + (isShown ? _eventInfoCardRoot->Size().x + gap : 0);
    _scrollItemsViewRoot->SetOffsets(corner, _scrollItemsViewRoot->OffsetMax());
    if (!isShown)
        return;
    const EventData::EventQuestSubviewData& text = event.QuestSubviewData();
    _eventNameLabel->SetText(TextsManager::GetText(text.titleLocalizationKey));
    _eventDescriptionLabel->SetText(TextsManager::GetText(text.description1LocalizationKey) + "\n" +
                                    TextsManager::GetText(text.description2LocalizationKey));
    _eventTimer->SetData(Meta::ServerTime::GetRemainingSeconds(EventData::CurrentEndTimestamp()));
}

std::vector<QuestData*> CommonQuestsTab::GetQuests() const {
    std::vector<QuestData*> common = QuestsOf(QuestType::Common);
    ReadyFirst(common);
    std::vector<QuestData*> quests = QuestsOf(QuestType::Tutorial);
    Append(quests, common);
    const EventData& event = *EventData::CurrentInstance();
    if (event.IsValid() && !event.ShowQuestsInTab())
        for (const Data::QuestsPoolId id : event.QuestsPoolIds())
            std::erase_if(quests, [&](const QuestData* quest) {
                return QuestsPoolsDataCollection::Instance()->GetQuestsPool(quest->id)->QuestsPoolId() == id;
            });
    return quests;
}

void TimedQuestsTab::OnDataChanged() {
    QuestsTab::OnDataChanged();
    _poolExpirationTime = Utils::UnixTime::UnixTimeNow() + SecondsLeft();
}

void TimedQuestsTab::UpdateTimer() {
    const double now = Utils::UnixTime::UnixTimeNow();
    const double left = std::max(0.0, _poolExpirationTime - now);
    _timer->SetData(static_cast<std::int64_t>(left));
    const auto* connection = Meta::ServerConnection::HasInstance() ? Meta::ServerConnection::Instance() : nullptr;
    if (left > 0 || _isUpdatingQuests || now < _nextRefresh || !connection || !connection->IsAuthed())
        return;
    _isUpdatingQuests = true;
    const auto answered = [this] {
        _isUpdatingQuests = false;
        _nextRefresh = Utils::UnixTime::UnixTimeNow() + refreshPause;
    };
    Account::Instance().UpdateQuests(answered, answered);
}

std::vector<QuestData*> PeriodicQuestsTab::GetQuests() const {
    std::vector<QuestData*> quests = QuestsOf(QuestType::Periodic);
    if (Account::Instance().GetClanPassInfo())
        Append(quests, QuestsOf(QuestType::ClanPass));
    ReadyFirst(quests);
    return quests;
}

int PeriodicQuestsTab::SecondsLeft() const {
    return Account::Instance().PereodicQuestsTimeout();
}

std::vector<QuestData*> WeeklyQuestTab::GetQuests() const {
    std::vector<QuestData*> quests = QuestsOf(QuestType::Weekly);
    if (!ScheduleConfig::Instance()->IsActive<EventData>())
        std::erase_if(quests,
                      [](const QuestData* quest) { return quest->rewardType == QuestData::RewardType::EventCurrency; });
    return quests;
}

int WeeklyQuestTab::SecondsLeft() const {
    return Account::Instance().WeeklyQuestsTimeout();
}

void QuestBar::OnInit(IViewRoot* topParent) {
    AbstractScreenView::OnInit(topParent);
    _button->onClick.Add(this, &QuestBar::OnClick);
}

void QuestBar::OnDataChanged() {
    const bool hasKit = Account::Instance().GetFirstAvailableKit().IsValidValue();
    const EventData& event = *EventData::CurrentInstance();
    const bool isOfEvent = !hasKit && event.HasQuests() && event.ShowQuestsInTab();
    const Engine::Color& color = isOfEvent ? event.GeneralColor() : UIConfig::Instance()->whiteColor;
    _kitIcon->SetActive(hasKit);
    _questScreenLabel->SetText(TextsManager::GetText(hasKit ? "quest_bar_open_kit" : "quest_bar_quest_screen_open") +
                               (isOfEvent ? " " + UIConfig::Instance()->EventCurrencySign() : ""));
    _questScreenLabel->SetColor(color);
    _border->SetColor(color);
    _alertObject->SetActive(hasKit || NavigationGraph::IsPainted(UIManager::Instance()->QuestsScreenNodeId()));
}

void QuestBar::OnClick() {
    if (Account::Instance().GetFirstAvailableKit().IsValidValue())
        return OpenKit();
    const auto news = std::ranges::find_if(_questScreenTabIds, NavigationGraph::IsPainted);
    const auto tab = news == _questScreenTabIds.end() ? 0 : news - _questScreenTabIds.begin();
    const auto open = [tab] {
        UIManager::Instance()->ActivateQuestsScreen(static_cast<int>(tab), -1);
    };
    UIManager::ProcessAfterConnectionCheck(open, {}, true);
}

void QuestBar::OpenKit() const {
    const Data::PPID kit = Account::Instance().GetFirstAvailableKit();
    const ProductPlacement* placement = PPIDExtensions::GetData(kit);
    ClaimRewards(Operation<Meta::OpenKitRequest>{.waiting = "dialog_message_opening_kit",
                                                 .isWaitingHeard = true,
                                                 .otherwise = Say("dialog_message_error_during_open_kits")},
                 placement ? placement->KitOpeningData() : KitOpeningVisual(),
                 [kit](auto given, auto refused) { Account::Instance().OpenKit(kit, given, refused); });
}

} // namespace Game::UI
