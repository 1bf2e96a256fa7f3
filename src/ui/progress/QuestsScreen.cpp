/*
 * Runs the quests screen with its tabs, the event's card beside a list, and the bar that leads to
 * the screen. The screen finds the tab for a wanted quest, shows or hides the toggles of clan and
 * season, and passes its update on to the tabs' timers. Each tab builds its list in GetQuests from
 * the account, while QuestsTab does the scrolling, the marking of the wanted quest and the layout
 * around the event's card. A timed tab whose time has run out asks the server for new quests, with
 * a pause between requests.
 */
#include "ui/progress/QuestsScreen.h"

#include "account/AccountSnapshot.h"
#include "account/ClaimActions.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/look/UIConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/text/UnixTime.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "guide/NavigationGraph.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "meta/messages/EconomyMessages.h"
#include "progression/EventData.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/RewardOperation.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/products/ProductPlacement.h"
#include "social/clan/Clan.h"
#include "ui/clan/ClanMissionsSelectHeroTab.h"
#include "ui/clan/ClanMissionsTab.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/QuestCard.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>

namespace Game::UI {

// QuestsTab tests its two fields marked MayBeMissing for null before it uses them. A new optional
// field needs the same test.
REFLECT(QuestsScreen, AbstractScreen, FIELD(_clanMissionsButton), FIELD(_emptyClanMissionsButton),
        FIELD(_battleRoyaleToggleRoot))
REFLECT(EventQuestInfoCardView, Engine::Component, FIELD(_button), FIELD(_nameLabel), FIELD(_descriptionLabel),
        FIELD(_progressLabel), FIELD(_progressBar), FIELD(_timer), FIELD(_image), FIELD(_eventGraphics))
REFLECT(QuestsTab, ListScreenTab, FIELD(_scrollItemsViewRoot), FIELD(_eventInfoView),
        FIELD(_eventSign, Engine::MayBeMissing), FIELD(_questsDone), FIELD(_clubPassTerms, Engine::MayBeMissing))
REFLECT(CommonQuestsTab, QuestsTab)
REFLECT(TimedQuestsTab, QuestsTab, FIELD(_timer))
REFLECT(PeriodicQuestsTab, TimedQuestsTab)
REFLECT(WeeklyQuestTab, TimedQuestsTab, FIELD(_clubPassButton))
REFLECT(BattleRoyaleQuestsTab, QuestsTab, FIELD(_timer))

REFLECT(QuestBar, AbstractScreenView, FIELD(_button), FIELD(_questScreenLabel), FIELD(_border), FIELD(_kitIcon),
        FIELD(_questsIcon), FIELD(_alertObject), FIELD(_questScreenTabIds), FIELD(DefaultQuestScreenTabId))

namespace {

constexpr double refreshPause = 10; // seconds after a refresh that brought nothing

std::vector<QuestData*> QuestsOf(QuestType type) {
    return Account::Instance().GetQuestsByType(type, true);
}

void Append(std::vector<QuestData*>& quests, const std::vector<QuestData*>& more) {
    quests.insert(quests.end(), more.begin(), more.end());
}

// The event's pools of one kind.
std::vector<QuestsPoolData*> PoolsOf(const EventData& event, QuestType type) {
    // The pools keep the order in which the event lists them, on which the first quest of the
    // event's card depends. Ids without a pool are skipped.
    std::vector<QuestsPoolData*> pools;
    for (const Data::QuestsPoolId id : event.QuestsPoolIds())
        if (QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetItem(id); pool && pool->Type() == type)
            pools.push_back(pool);
    return pools;
}

// Who plays without a server has none of them.
bool HasQuestsInTabs(const EventData& event) {
    return event.HasQuests() && event.ShowQuestsInTab() && !LaunchParams::WithoutMeta();
}

bool HasQuestsInTab(const EventData& event, QuestType type) {
    return HasQuestsInTabs(event) && !PoolsOf(event, type).empty();
}

void AskToJoinClan() {
    // A player who isn't far enough for clans is told so and never gets to the question.
    if (!Clan::IsAvailableByPlayerProgression())
        return Clan::ShowNotAvailableByProgressionDialog();
    const auto ask = [] {
        const std::string clans =
            UIConfig::GetColorizedString(TextsManager::GetText("clan_screen"), UIConfig::Instance().goldColor);
        Popups().ShowDialogMessage({.message = TextsManager::GetTextFormat("clan_missions_empty_clan_message", clans),
                                    .confirm = {{.onClick =
                                                     [] {
                                                         // The dialog is closed before the clan screen opens,
                                                         // so that it doesn't stay on top of it.
                                                         Popups().HideDialogMessage();
                                                         UIManager::Instance()->ActivateEmptyClanScreen();
                                                     }}},
                                    .cancel = {{}}});
    };
    // The question comes only after the connection check, as the way to a clan is of no use
    // offline.
    UIManager::ProcessAfterConnectionCheck(ask, {}, false);
}

// Both groups keep their order: of a, B, c, D with B and D ready, the result is B, D, a, c. The
// others are gathered while they are being removed, which works because the predicate sees each
// quest once and in order. With the ready ones on top, the card that claims for all is the first
// one in the list.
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

// A page ends with the clan or the season that it belongs to, also while the player looks at it.
bool IsGone(const AbstractScreenTab& tab) {
    // The season's page goes by the season alone; being without a clan doesn't close it.
    if (dynamic_cast<const BattleRoyaleQuestsTab*>(&tab))
        return !BattleRoyaleQuestsTab::IsAvailable();
    return Clan::Instance().IsEmpty() &&
           (dynamic_cast<const ClanMissionsTab*>(&tab) || dynamic_cast<const ClanMissionsSelectHeroTab*>(&tab));
}

} // namespace

int QuestsScreen::GetTabIndex(QuestId id) const {
    const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(id);
    // A quest without a pool lands on the common tab, so a wrong id still opens a page.
    if (!pool || pool->Type() == QuestType::Tutorial || pool->Type() == QuestType::Common)
        return AbstractScreen::GetTabIndex<CommonQuestsTab>();
    if (pool->Type() == QuestType::Neverending)
        return AbstractScreen::GetTabIndex<BattleRoyaleQuestsTab>();
    // Every type not named above goes to the periodic tab.
    return pool->Type() == QuestType::Weekly ? AbstractScreen::GetTabIndex<WeeklyQuestTab>()
                                             : AbstractScreen::GetTabIndex<PeriodicQuestsTab>(); // with the clan's
}

void QuestsScreen::Init() {
    _emptyClanMissionsButton->onClick.Add(this, &AskToJoinClan);
}

// Whoever asks for a quest need not know its tab.
void QuestsScreen::BeforeEnable(EnableSate& state) {
    // An id of 0 or less stands for no quest, and the tab that the caller asked for is kept.
    if (state.dataId > 0)
        state.tabIndex = GetTabIndex(state.dataId);
    UpdateToggles();
}

void QuestsScreen::UpdateScreen() {
    // Tabs that aren't open get their update, too, so a timed tab can ask for new quests before
    // the player turns to it.
    for (AbstractScreenTab* tab : Tabs())
        if (auto* quests = dynamic_cast<QuestsTab*>(tab))
            quests->UpdateTimer();
        else if (const auto* missions = dynamic_cast<const ClanMissionsTab*>(tab))
            missions->UpdateTimer();
    // The open tab is looked up only while the screen is enabled. If its clan or season has ended,
    // the screen falls back to the first tab.
    if (IsEnabled() && IsGone(*Tabs()[CurrentTabIndex()])) {
        if (PopupMessages().IsDialogMessageShown()) // what he was asked there has gone with it
            Popups().HideDialogMessage();
        ToggleTab(0);
    }
}

Engine::Selectable* QuestsScreen::NextToEmpty() const {
    // Takes the first tab that has a visible toggle, isn't open itself and is painted in the
    // navigation graph, the same sign that lights the alert on the quest bar. Null if there is no
    // such tab.
    for (const AbstractScreenTab* tab : Tabs())
        if (CustomToggle* toggle = tab->Toggle(); toggle && toggle->IsActiveAndEnabled() && !tab->Enabled() &&
                                                  NavigationGraph::IsPainted(tab->NavigationNodeId()))
            return toggle->GetButton();
    return nullptr;
}

void QuestsScreen::OnDataChanged() {
    UpdateToggles();
}

void QuestsScreen::OnClanChanged() {
    UpdateToggles();
}

// The last tab asks who has no clan to join one.
void QuestsScreen::TurnPage(int step) {
    // Only a step forward from the last page button counts, and only while the button for players
    // without a clan is visible. Its submit runs AskToJoinClan, which Init has hooked to it.
    if (step > 0 && _emptyClanMissionsButton->IsActiveAndEnabled() && OpenTab() == PageButtons().back())
        _emptyClanMissionsButton->OnSubmit();
    else
        AbstractScreen::TurnPage(step);
}

// The missions belong to clans.
void QuestsScreen::UpdateToggles() const {
    // Exactly one of the two clan buttons is visible at a time.
    const bool hasClan = !Clan::Instance().IsEmpty();
    _clanMissionsButton->SetObjectActive(hasClan);
    _emptyClanMissionsButton->SetObjectActive(!hasClan);
    _battleRoyaleToggleRoot->SetActive(BattleRoyaleQuestsTab::IsAvailable());
    // The signs of closed tabs are brought up to date, too; a tab's own OnDataChanged doesn't do
    // it.
    for (AbstractScreenTab* tab : Tabs())
        if (auto* quests = dynamic_cast<QuestsTab*>(tab))
            quests->UpdateEventSign();
}

void QuestsTab::Enable(const EnableSate& state) {
    // The mark of the previous quest must go before _wantedQuest changes, because that id is how
    // MarkWantedQuest finds it.
    MarkWantedQuest(false);
    _wantedQuest = state.dataId;
    // The mark is set before the refresh, since a card reads it, and clears it, when it is given
    // its quest.
    MarkWantedQuest(true);
    HandleDataChanged();
    // A player who comes back from another screen keeps his place in the list.
    if (!state.isReturn)
        ScrollToQuest(state.dataId);
}

void QuestsTab::Disable() {
    // If no card has used up the mark, it would otherwise light up a card at some later time.
    MarkWantedQuest(false);
    _eventInfoView->Cleanup();
}

void QuestsTab::MarkWantedQuest(bool isMarked) const {
    // Without a wanted quest the lookup finds nothing and no mark changes.
    if (QuestData* quest = QuestsPoolsDataCollection::Instance().GetQuest(_wantedQuest))
        quest->isRecommendation = isMarked;
}

std::vector<ScrollRecord> QuestsTab::GetItemsData() {
    return ScrollRecord::ListOf(GetQuests());
}

void QuestsTab::OnDataChanged() {
    _questsDone->SetActive(IsDone());
    // Without a server an empty list doesn't mean that all is done, so the label gives the lack of
    // a connection as the reason.
    if (LaunchParams::WithoutMeta())
        _questsDone->GetComponent<LocalizationText>()->SetText("quests_need_connection");
    if (_clubPassTerms)
        _clubPassTerms->SetActive(!IsDone() && !Account::Instance().IsClubPassActive());
    // A closed tab leaves the event's card alone, or it would load the picture again that Disable
    // has let go.
    if (Enabled())
        UpdateEventInfo();
}

void QuestsTab::ScrollToQuest(int questId) const {
    const std::vector<QuestData*> quests = GetQuests();
    const auto found = std::ranges::find(quests, questId, &QuestData::id);
    // With the ids 7, 12 and 30, a wish for 12 scrolls to index 1. A negative id scrolls to the
    // top, while 0 or an id that isn't in this list leaves the place as it is. An empty list is
    // never scrolled.
    if (!quests.empty() && (found != quests.end() || questId < 0))
        ItemsContent()->ScrollTo(found == quests.end() ? 0 : static_cast<int>(found - quests.begin()), true, true,
                                 false, true);
}

void QuestsTab::UpdateEventInfo() {
    const EventData& event = *EventData::CurrentInstance();
    const std::optional<QuestType> type = EventQuestPoolType();
    // The card needs one condition more than the sign on the tab: the event must also want its sub
    // view shown.
    const bool isShown = type && HasQuestsInTab(event, *type) && event.ShowQuestSubView();
    _eventInfoView->SetObjectActive(isShown);
    constexpr float margin = 40, gap = 16, frame = 8; // the list has room for that around its cards
    Engine::Vector2 corner = _scrollItemsViewRoot->OffsetMin();
    const auto& card = *_eventInfoView->GetComponent<Engine::RectTransform>();
    // Only the left edge moves. Without the card it is 40 - 8 = 32; with a card 300 wide it is 32
    // + 300 + 16 = 348, which leaves the gap between the card and the frame around the list's
    // cards.
    corner.x = margin - frame + (isShown ? card.Size().x + gap : 0);
    _scrollItemsViewRoot->SetOffsets(corner, _scrollItemsViewRoot->OffsetMax());
    // The data comes only to a card that is shown, so the event's picture isn't loaded for
    // nothing.
    if (isShown)
        _eventInfoView->SetData(event, *type);
}

// To the event's page with its quests.
void EventQuestInfoCardView::Awake() {
    _button->onClick.Add(this, [this] {
        // The quest is read when the button is pressed, so it is the one from the latest SetData.
        const auto [screen, tab] = QuestsPoolsDataCollection::Instance().GetEventQuestUINavigationNodeId(_firstQuest);
        UIManager::Instance()->ActivateUINode(screen, false, tab);
    });
}

// What the player doesn't have any more counts as done.
void EventQuestInfoCardView::SetData(const EventData& event, QuestType type) {
    const EventData::EventQuestSubviewData& text = event.QuestSubviewData();
    _nameLabel->SetText(TextsManager::GetText(text.titleLocalizationKey));
    _image->Load(text._imageReference);
    for (Engine::Graphic* graphic : _eventGraphics) {
        Engine::Color color = event.GeneralColor();
        // The event's colour replaces that of each graphic, but not its transparency.
        color.a = graphic->GetColor().a;
        graphic->SetColor(color);
    }
    const Account& account = Account::Instance();
    int done = 0, all = 0;
    bool hasLater = false;
    for (const QuestsPoolData* pool : PoolsOf(event, type))
        for (const QuestData& quest : pool->Quests()) {
            // The count is still 0 only at the very first quest, whichever pool it is in. The
            // button leads to the page of that quest.
            if (all++ == 0)
                _firstQuest = quest.id;
            const bool isLater = IsOfLaterDay(quest);
            hasLater |= isLater;
            // Quests of later days count in the total but never as done. Of 6 quests, with 2 for
            // later days, 1 ready, 2 that the player no longer has and 1 still running, 3 of 6 are
            // done. Without the test for later days, those he doesn't have yet would count as done
            // as well.
            done += !isLater && (account.IsReadyQuest(quest.id) || !account.HasQuest(quest.id));
        }
    // On the last day no new ones are promised.
    _descriptionLabel->SetText(
        (hasLater ? TextsManager::GetText(text.description1LocalizationKey) + "\n" : std::string()) +
        TextsManager::GetText(text.description2LocalizationKey));
    _progressLabel->SetText(TextsManager::GetTextFormat("str_event_goal_complete_0_new", done, all));
    _progressBar->SetValue(static_cast<float>(done), static_cast<float>(all));
}

void EventQuestInfoCardView::UpdateView() {
    // The time comes from the server's clock, so the player's own clock doesn't change what is
    // left.
    _timer->SetData(Meta::ServerTime::GetRemainingSeconds(EventData::CurrentEndTimestamp()));
}

void EventQuestInfoCardView::Cleanup() {
    _image->Unload();
}

// The event's currency and colour tell which tabs have its quests.
void QuestsTab::UpdateEventSign() {
    if (!_eventSign)
        return;
    const EventData& event = *EventData::CurrentInstance();
    const std::optional<QuestType> type = EventQuestPoolType();
    // The sign doesn't depend on whether the event's card is shown beside the list.
    const bool isShown = type && HasQuestsInTab(event, *type);
    _eventSign->SetObjectActive(isShown);
    if (isShown)
        _eventSign->SetText(UIConfig::Instance().EventCurrencySign());
    _eventSign->SetColor(event.GeneralColor());
}

void QuestsTab::UpdateTimer() {
    // While the card is hidden, its timer needn't run.
    if (_eventInfoView->IsActiveSelf())
        _eventInfoView->UpdateView();
}

std::vector<QuestData*> CommonQuestsTab::GetQuests() const {
    std::vector<QuestData*> common = QuestsOf(QuestType::Common);
    // Only the common quests are sorted by readiness. Those of the tutorial keep their order and
    // stay on top, ready or not.
    ReadyFirst(common);
    std::vector<QuestData*> quests = QuestsOf(QuestType::Tutorial);
    Append(quests, common);
    const EventData& event = *EventData::CurrentInstance();
    // An event that keeps its quests out of the tabs has them taken out here, pool by pool. One
    // that does show them leaves the list as it is.
    if (event.IsValid() && !event.ShowQuestsInTab())
        for (const Data::QuestsPoolId id : event.QuestsPoolIds())
            std::erase_if(quests, [&](const QuestData* quest) {
                return QuestsPoolsDataCollection::Instance().GetQuestsPool(quest->id)->QuestsPoolId() == id;
            });
    return quests;
}

void TimedQuestsTab::UpdateTimer() {
    QuestsTab::UpdateTimer();
    const double now = Utils::UnixTime::UnixTimeNow();
    // SecondsLeft counts from the account's snapshot and not from now. With a snapshot at 1000 and
    // 600 seconds left, the timer shows 150 at 1450; from 1600 on it stays at 0 rather than going
    // below.
    const double left = std::max(0.0, AccountSnapshotTime() + SecondsLeft() - now);
    _timer->SetObjectActive(!LaunchParams::WithoutMeta()); // the next ones wait for the server
    _timer->SetData(static_cast<std::int64_t>(left),
                    left > 0 ? FormattedTimer::FormatType::Standart : FormattedTimer::FormatType::Duration);
    // HasInstance is asked first, so that the timer doesn't reach for a connection before there is
    // one.
    const auto* connection = Meta::ServerConnection::HasInstance() ? Meta::ServerConnection::Instance() : nullptr;
    // New quests are asked for only when the time is up, no request is under way, the pause after
    // the last one is over and the server knows the player. This runs at every update, so without
    // the flag and the pause the requests would pile up.
    if (left > 0 || _isUpdatingQuests || now < _nextRefresh || !connection || !connection->IsAuthed())
        return;
    // Set before the request goes out, so that even an answer that came at once would leave it
    // cleared.
    _isUpdatingQuests = true;
    // Success and failure end the same way. After an answer at 2000 the next request goes out at
    // 2010 at the earliest, and only if the new snapshot still leaves no time.
    const auto answered = [this] {
        _isUpdatingQuests = false;
        _nextRefresh = Utils::UnixTime::UnixTimeNow() + refreshPause;
    };
    ClaimActions::Instance().UpdateQuests(answered, answered);
}

std::vector<QuestData*> PeriodicQuestsTab::GetQuests() const {
    std::vector<QuestData*> quests = QuestsOf(QuestType::Periodic);
    // The clan's quests are left out while the account has no clan pass.
    if (Account::Instance().GetClanPassInfo())
        Append(quests, QuestsOf(QuestType::ClanPass));
    // Sorted after both kinds are joined, so a ready quest of the clan comes before a periodic one
    // that isn't ready.
    ReadyFirst(quests);
    return quests;
}

int PeriodicQuestsTab::SecondsLeft() const {
    return Account::Instance().PereodicQuestsTimeout();
}

void WeeklyQuestTab::Init(AbstractScreen& parentScreen) {
    _clubPassButton->onClick.Add(this, &MetaOffersConfig::TryToShowPremiumSubscriptionOffer);
}

// Those that are hidden meanwhile count, too.
bool WeeklyQuestTab::IsDone() const {
    return QuestsOf(QuestType::Weekly).empty();
}

std::vector<QuestData*> WeeklyQuestTab::GetQuests() const {
    std::vector<QuestData*> quests = QuestsOf(QuestType::Weekly);
    // Outside an event its currency is of no use, so the quests that pay it are hidden. IsDone
    // asks the account and not this list, so the page can be empty without counting as done.
    if (!ScheduleConfig::Instance().IsActive<EventData>())
        std::erase_if(quests,
                      [](const QuestData* quest) { return quest->rewardType == QuestData::RewardType::EventCurrency; });
    return quests;
}

int WeeklyQuestTab::SecondsLeft() const {
    return Account::Instance().WeeklyQuestsTimeout();
}

bool BattleRoyaleQuestsTab::IsAvailable() {
    // A season without quest pools counts like no season at all: the toggle is hidden, and a
    // player who has the page open is moved to the first tab.
    const auto* season = ScheduleConfig::Instance().GetCurrentInstance<BattleRoyaleData>();
    return season && !season->QuestsPoolIds().empty();
}

std::vector<QuestData*> BattleRoyaleQuestsTab::GetQuests() const {
    std::vector<QuestData*> quests = Account::Instance().GetBattleRoyaleQuests();
    ReadyFirst(quests);
    return quests;
}

void BattleRoyaleQuestsTab::UpdateTimer() {
    QuestsTab::UpdateTimer();
    // Counts down to the end of the season by the server's time. Unlike the timed tabs, this one
    // asks for no new quests at zero.
    _timer->SetData(
        Meta::ServerTime::GetRemainingSeconds(ScheduleConfig::Instance().GetCurrentData<BattleRoyaleData>().second));
}

void QuestBar::OnInit(IViewRoot* topParent) {
    _button->onClick.Add(this, &QuestBar::OnClick);
}

void QuestBar::OnParentEnable(const EnableSate& state) {
    // The index, counted from 0, of the tab of the parent screen on which the bar stays hidden.
    constexpr int tabWithoutIt = 3;
    SetObjectActive(!LaunchParams::WithoutMeta() && state.tabIndex != tabWithoutIt); // only a server has quests
    // The account may have changed while the screen was closed, so the bar is filled anew each
    // time that it appears.
    OnDataChanged();
}

void QuestBar::OnDataChanged() {
    const bool hasKit = Account::Instance().GetFirstAvailableKit().IsValidValue();
    const EventData& event = *EventData::CurrentInstance();
    // A kit to open comes before the event: while there is one, the bar has neither the event's
    // colour nor its currency sign.
    const bool isOfEvent = !hasKit && HasQuestsInTabs(event);
    const Engine::Color& color = isOfEvent ? event.GeneralColor() : UIConfig::Instance().whiteColor;
    _kitIcon->SetActive(hasKit);
    _questsIcon->SetActive(!hasKit);
    _questScreenLabel->SetText(TextsManager::GetText(hasKit ? "quest_bar_open_kit" : "quest_bar_quest_screen_open") +
                               (isOfEvent ? " " + UIConfig::Instance().EventCurrencySign() : ""));
    _questScreenLabel->SetColor(color);
    _border->SetColor(color);
    // A waiting kit lights the alert by itself; otherwise it follows the mark of the quests screen
    // in the navigation graph.
    _alertObject->SetActive(hasKit || NavigationGraph::IsPainted(UIManager::Instance()->QuestsScreenNodeId()));
}

void QuestBar::OnClick() {
    // The kit is looked up again at the press, by the same rule as in OnDataChanged, so that the
    // bar does what its label says.
    if (Account::Instance().GetFirstAvailableKit().IsValidValue())
        return OpenKit();
    // The order of the ids decides: the first tab with news is opened, and the default one if none
    // has any.
    const auto news = std::ranges::find_if(_questScreenTabIds, NavigationGraph::IsPainted);
    // The tab is chosen now and copied, since the opening may have to wait for the connection
    // check. An id that isn't valid opens the screen without naming a tab.
    const auto open = [tab = news == _questScreenTabIds.end() ? DefaultQuestScreenTabId : *news] {
        if (tab.IsValidValue())
            UIManager::Instance()->ActivateQuestsScreen(tab);
        else
            UIManager::Instance()->ActivateQuestsScreen();
    };
    UIManager::ProcessAfterConnectionCheck(open, {}, true);
}

void QuestBar::OpenKit() const {
    const Data::PPID kit = Account::Instance().GetFirstAvailableKit();
    // A kit without a placement can still be opened. It then gets a plain KitOpeningVisual, with
    // no name for the box.
    const ProductPlacement* placement = PPIDExtensions::GetData(kit);
    // No refusal has a text of its own here, unlike in ClaimQuests, so one message serves for
    // them. The kit's id is copied into the request, which therefore stays with this kit even if
    // another becomes the first one meanwhile.
    ClaimRewards(Operation<Meta::OpenKitRequest>{.waiting = "dialog_message_opening_kit",
                                                 .isWaitingHeard = true,
                                                 .otherwise = Say("dialog_message_error_during_open_kits")},
                 placement ? placement->KitOpeningData().For(TextsManager::GetText(placement->nameLocalizationKey))
                           : KitOpeningVisual(),
                 [kit](auto given, auto refused) { ClaimActions::Instance().OpenKit(kit, given, refused); });
}

} // namespace Game::UI
