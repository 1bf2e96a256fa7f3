/*
 * Decides which messages greet the player in the menu, and fills and closes them: the daily
 * reward, the end of a season, events, and competitions with their results. MenuPopups::Awake
 * registers functions that each try to show one message and return whether they did. The messages
 * test in HasOccasion whether they have something to say, mostly by asking the account or the
 * configuration. What has been seen is marked either on opening or by a callback on closing, and
 * that mark keeps a message from coming again. Claiming the daily reward also fetches the other
 * gifts that WaitingGifts lists.
 */
#include "ui/progress/MenuPopups.h"

#include "account/ClaimActions.h"
#include "account/LoadoutActions.h"
#include "account/PassClaims.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/look/CompetitionUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "meta/ServerTime.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/EventData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/SeasonConfig.h"
#include "progression/competitions/Competitions.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/teasers/FeatureTeaserData.h"
#include "session/ClientManager.h"
#include "shop/AdvertisingManager.h"
#include "shop/RewardOperation.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderViews.h"
#include "ui/progress/CompetitionPopups.h"
#include "ui/progress/RatingTablesScreen.h"
#include "ui/shop/KitOpeningScreen.h"
#include "ui/shop/MarathonPopupMessage.h"
#include "ui/shop/RewardPopupMessage.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(DailyRewardView, Engine::Component, FIELD(_dayName), FIELD(_claimedMark), FIELD(_todayGroup), FIELD(_reward),
        FIELD(_moneyLabel), FIELD(_currentDayScale))
REFLECT(DailyRewardMessage, SimplePopupMessage, FIELD(_days), FIELD(_strip), FIELD(_lastDay), FIELD(_actionButtonLabel),
        FIELD(_actionButton))
REFLECT(SeasonEndingMessage, SimplePopupMessage, FIELD(_timerLabel))
REFLECT(EventWelcomeMessage, ParallaxPopup, FIELD(_markAsShown), FIELD(_toLeaderboardButton, Engine::MayBeMissing))
REFLECT(RaduzevivWelcomePopup, EventWelcomeMessage, FIELD(_hatView), FIELD(_hatId), FIELD(_questId))
REFLECT(PopupEventTimerGroup, Engine::Component, FIELD(_eventId), FIELD(_group), FIELD(_timerLabel))
REFLECT(MenuPopups, Engine::Component, FIELD(_competitionWelcome), FIELD(_competitionResult), FIELD(_dailyReward),
        FIELD(_news))

namespace {

using DayReward = PlayerProgressionConfig::Reward;

constexpr int week = 7; // every seventh day is special

// What stands on the day's card. A hero counts more than the money beside him.
KitReward CardOf(const DayReward& day, int number) {
    KitReward card;
    // Days are counted from 1, but the account counts them from 0, so day 1 asks for index 0.
    const Data::HeroId hero = Account::Instance().GetDailyRewardHeroId(number - 1);
    if (hero.IsValidValue()) {
        card.type = Meta::KitRewardType::HeroShards;
        card.heroId = hero;
        // The number of shards is the same for each hero's day and doesn't come from the day
        // itself. Money given besides is added by SetDay in a label of its own.
        card.value = PlayerProgressionConfig::Instance().DailyReward().heroShards;
    } else {
        card.type = day.ShowHardCurrency() ? Meta::KitRewardType::HardCurrency : Meta::KitRewardType::EventCurrency;
        card.value = day.ShowHardCurrency() ? day.hardCurrency : day.eventCurrency;
    }
    return card;
}

std::string TimeLeft(std::int32_t endTimestamp) {
    return TextsManager::GetTextFormat(
        "profile_season_until_the_end_timer_format",
        Utils::TimeFormatter::Format(Meta::ServerTime::GetRemainingSeconds(endTimestamp)));
}

// Without the currency's colour: it stands on a button of that colour.
std::string Money(const DayReward& day) {
    // Any event currency at all goes before hard currency. A day with 0 of the former and 50 of
    // the latter is written as 50 with the hard sign.
    const bool isHard = day.eventCurrency < 1;
    const UIConfig& ui = UIConfig::Instance();
    return UIConfig::FormatValueWithCurrencyDelimiter(isHard ? day.hardCurrency : day.eventCurrency) + " " +
           (isHard ? ui.hardCurrencySign : ui.EventCurrencySign());
}

// For coming back. One press fetches all that waits, once he has met each.
enum class Gift : std::uint8_t { OfTheDay, OfSevenDays, OfSomeHours };

// The day's gift is listed without a test, because the message asking for the list appears only
// when that gift is due.
std::vector<Gift> WaitingGifts() {
    const Account& account = Account::Instance();
    std::vector<Gift> gifts{Gift::OfTheDay};
    // Before the first daily reward has been claimed nothing else is added.
    if (account.ClaimedDailyRewards() == 0)
        return gifts;
    if (account.TryToGetReadyToShowMarathon())
        gifts.push_back(Gift::OfSevenDays);
    // Where there are advertisements he may have it doubled.
    if (account.NextPeriodicRewardTime() < Engine::Time::UtcNow() && !AdvertisingManager::IsEnabled())
        gifts.push_back(Gift::OfSomeHours);
    return gifts;
}

// What they are for.
std::string NamesOf(const std::vector<Gift>& gifts) {
    std::string names;
    // The separator is put before each name but the first, so one gift has none and two are joined
    // by a single plus.
    for (const Gift gift : gifts)
        names += (names.empty() ? "" : " + ") + TextsManager::GetText(gift == Gift::OfTheDay ? "daily_reward_title"
                                                                      : gift == Gift::OfSevenDays
                                                                          ? "marathon_title"
                                                                          : "shop_periodic_reward_name");
    return names;
}

// Claims one gift and ends in exactly one of two ways: take with the rewards, or leave with 0 if
// it was refused.
void Fetch(Gift gift, const Account::Rewarded& take, const Engine::Action<int>& leave) {
    const Account& account = Account::Instance();
    // Accepts whatever arguments a refusal brings, as the three claims need not agree on them. It
    // holds leave by copy, because the answer may come after this function has returned.
    const auto refused = [leave](const auto&...) {
        leave(0);
    };
    // The day's reward is the one reported here, and before it is passed on.
    const auto takeOfTheDay = [take](const Account::Rewards& rewards) {
        Utils::Analitycs::RewardAnalytics::LogRewards(KitRewardExtensions::Convert(rewards), "DailyReward");
        take(rewards);
    };
    switch (gift) {
    case Gift::OfTheDay:
        return ClaimActions::Instance().ClaimDailyReward(takeOfTheDay, refused);
    case Gift::OfSevenDays:
        // Needs an active marathon, so this gift should come from WaitingGifts, which lists it
        // only when one is ready to be shown.
        return ClaimMarathonReward(account.ActiveMarathon()->marathonId, take, refused);
    case Gift::OfSomeHours:
        return ClaimActions::Instance().ClaimPeriodicReward(take, refused);
    }
}

} // namespace

// Shows a day, counted from 1, as claimed, today's or still to come. With 3 claimed, days 1 to 3
// are faded and marked, 4 is today and enlarged, and 5 is plain.
void DailyRewardView::SetDay(int day) {
    const int claimed = Account::Instance().ClaimedDailyRewards();
    const bool isToday = day == claimed + 1, isClaimed = day <= claimed;
    _dayName->SetText(isToday ? TextsManager::GetText("daily_reward_message_today")
                              : TextsManager::GetTextFormat("daily_reward_message_day", day));
    Engine::Color color = day % week == 0 ? UIConfig::Instance().goldColor : UIConfig::Instance().whiteColor;
    // Set after the colour is chosen, so a claimed seventh day stays gold but is half transparent.
    color.a = isClaimed ? 0.5f : 1;
    _dayName->SetColor(color);
    _claimedMark->SetActive(isClaimed);
    _todayGroup->SetActive(isToday);
    // The others are set back to 1, because the same view may have stood for today before.
    GetTransform().SetLocalScale(Engine::Vector3::One() * (isToday ? _currentDayScale : 1));
    // Undoes Release, which hid the reward when the message last closed.
    _reward->SetShown(true);
    const DayReward& reward = PlayerProgressionConfig::Instance().GetDailyReward(day - 1);
    const auto card = std::make_shared<KitReward>(CardOf(reward, day));
    _reward->SetData(card);
    // The card of a hero has no room for the money, so it is written beside it. Without a hero the
    // card itself shows the money.
    const bool hasMore = card->heroId.IsValidValue() && reward.hardCurrency > 0;
    _moneyLabel->SetText(hasMore ? "+ " + UIConfig::FormatHardCurrency(reward.hardCurrency) : "");
}

void DailyRewardView::Release() const {
    _reward->SetShown(false);
}

// Finds the first day of the strip, so that today stands in the middle where it can. With 5 shown
// of 28, 2 claimed give 1 and put today, day 3, in the middle; 3 claimed give 2, with day 4 in the
// middle. With 26 claimed the middle would need 25, but the strip may start at 24 at the latest to
// end with day 28.
int DailyRewardMessage::FindStart(int claimed, int shown, int all) {
    const int half = (shown + 1) / 2;
    return half >= claimed + 1 ? 1 : std::max(1, std::min(claimed - half + 2, all - shown + 1));
}

// Once all days are claimed the message stays away, unless the configuration gets more of them.
bool DailyRewardMessage::HasOccasion() const {
    const Account& account = Account::Instance();
    return account.ClaimedDailyRewards() < PlayerProgressionConfig::Instance().DailyRewardsCount() &&
           account.NextDailyRewardTime() < Engine::Time::UtcNow();
}

void DailyRewardMessage::OnInit() {
    // Has to be remembered before OnDataSet first moves the strip.
    _stripPlace = _strip->AnchoredPosition().x;
    _actionButton->onClick.Add(this, &DailyRewardMessage::Claim);
    Account::OnChanged().Add(this, [this] { // as after newer configuration, which may give more
        // If the number of claims has changed, refilling would move the strip on to the next day
        // under the player's eyes.
        if (IsVisible() && !IsOver())
            OnDataSet();
    });
}

// He has claimed it on another device.
bool DailyRewardMessage::IsOver() const {
    // Compares with the number that OnDataSet last saw, so his own claim ends it just as well.
    return Account::Instance().ClaimedDailyRewards() != _claimed;
}

// Only another screen ends it, or a lost connection; the player takes what is his.
void DailyRewardMessage::Close(bool immediately) {
    if (immediately)
        Hide(true);
    else
        FailWithoutConnection();
}

void DailyRewardMessage::OnDataSet() {
    const PlayerProgressionConfig& config = PlayerProgressionConfig::Instance();
    // With fewer days than views, the spare views are hidden below and the strip never asks for a
    // day beyond the last.
    const int all = config.DailyRewardsCount(), shown = std::min(static_cast<int>(_days.size()), all);
    const int claimed = _claimed = Account::Instance().ClaimedDailyRewards();
    const int start = FindStart(claimed, shown, all);
    for (int i = 0; i < std::ssize(_days); ++i) {
        DailyRewardView& view = *_days[i];
        view.SetObjectActive(i < shown);
        if (i < shown)
            view.SetDay(start + i);
    }
    // The last day has its own card as long as the strip doesn't reach it. A start of 2 with 5
    // shown ends at day 6 of 28, so it stands apart; a start of 24 ends at 28, and the strip moves
    // to 0 instead of showing that day twice.
    const bool isLastApart = start + shown <= all;
    _strip->SetAnchoredPosition({isLastApart ? _stripPlace : 0, _strip->AnchoredPosition().y});
    _lastDay->SetObjectActive(isLastApart);
    if (isLastApart)
        _lastDay->SetDay(all);

    // The number of claimed days is also today's index, counted from 0. It must be below the
    // number of days, which HasOccasion makes sure of.
    const DayReward& today = config.GetDailyReward(claimed);
    // With a hero, a skin or an avatar among the rewards the button names no sum, as money would
    // be only part of it.
    const bool isMoney = today.heroes.empty() && !today.weaponSkin.IsValidValue() && !today.avatar.IsValidValue();
    _actionButtonLabel->SetText(
        TextsManager::GetTextFormat("periodic_reward_dialogmessage_button", isMoney ? Money(today) : std::string()));
}

// The rewards are let go only after the hiding has finished, so that they don't vanish from a
// message still in sight. Views hidden by a short strip are released too.
void DailyRewardMessage::OnHideRoutineFinish() {
    for (const DailyRewardView* day : _days)
        day->Release();
    _lastDay->Release();
}

void DailyRewardMessage::Claim() {
    if (FailWithoutConnection())
        return;
    // Runs after the claim, so the number reported includes the day just claimed.
    const auto finish = [this] {
        const Account& account = Account::Instance();
        Report("ClaimDailyReward", {{"claimedDailyRewards", account.ClaimedDailyRewards()}});
        Hide(false);
    };
    const auto leave = [this] {
        SayDisconnected()();
        OnFail();
    };
    // The gifts are listed twice: now to name the box, and again when the request really runs,
    // since one may have become due or gone in between. The number that comes with a refusal is
    // dropped, because refused takes none.
    ClaimRewards(
        Operation<Meta::ClaimDailyRewardRequest>{.done = finish, .unanswered = leave},
        PlayerProgressionConfig::Instance().DailyReward().kitOpeningVisual.For(NamesOf(WaitingGifts())),
        [](auto given, auto refused) { AskForEach(WaitingGifts(), &Fetch, given, [refused](int) { refused(); }); });
}

bool SeasonEndingMessage::HasOccasion() const {
    constexpr int soon = 14 * 24 * 3600; // seconds
    const SeasonConfig& season = SeasonConfig::Instance();
    // Speaks only in the last fourteen days, that is with fewer than 1209600 seconds left, and
    // until the banner is marked as shown.
    return season.IsSeasonActive() && Meta::ServerTime::GetRemainingSeconds(season.seasonEndDate) < soon &&
           !season.WasSeasonEndingBannerShown();
}

// Marked on opening and not on closing, so it comes once however it ends. The end is kept here, so
// that the timer stays with this season.
void SeasonEndingMessage::Enable() {
    const SeasonConfig& season = SeasonConfig::Instance();
    season.MarkSeasonEndingBannerAsShown();
    _endTimestamp = season.seasonEndDate;
}

void SeasonEndingMessage::UpdatePopup() {
    _timerLabel->SetText(TimeLeft(_endTimestamp));
    if (Meta::ServerTime::GetRemainingSeconds(_endTimestamp) == 0)
        Hide(false);
}

void EventWelcomeMessage::OnInit() {
    // The field is declared as one that may be missing, so a message without the button is
    // complete.
    if (!_toLeaderboardButton)
        return;
    _toLeaderboardButton->onClick.Add(this, [this] {
        // Closed before the screen changes, since this way counts as a final close. Were the new
        // screen to close it, the message would come again.
        Close(false);
        UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::EventTab);
    });
}

namespace {

// The quests' page has them, too.
bool HasClaimedQuestsOf(const EventData& event) {
    // One completed quest in any of the event's pools is enough. An id without a pool is passed
    // over.
    return std::ranges::any_of(event.QuestsPoolIds(), [](Data::QuestsPoolId id) {
        const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetItem(id);
        return pool && std::ranges::any_of(pool->Quests(), [](const QuestData& quest) {
                   return Account::Instance().IsQuestCompleted(quest.id);
               });
    });
}

} // namespace

// What only informs comes whenever it is asked for.
bool EventWelcomeMessage::HasOccasion() const {
    // Three cases let it come: it isn't one to be marked, there is no current event, or the player
    // has neither found the event nor completed a quest of it.
    const EventData* event = EventData::CurrentInstance();
    return !_markAsShown || !event || !(event->WasFound() || HasClaimedQuestsOf(*event));
}

// With another screen it goes, and comes again.
void EventWelcomeMessage::Close(bool immediately) {
    // Only a close by the player himself ends it for good, and only if it is one to be marked.
    Hide(immediately);
    if (_markAsShown && !immediately)
        CallOnFinalClose();
}

// Whoever has put it on where it was given needn't hear of it.
bool RaduzevivWelcomePopup::HasOccasion() const {
    // All of this must hold: the quest is known and completed, its reward wasn't the alternative
    // one, the hat is unlocked, and no unlocked hero wears it.
    const Account& account = Account::Instance();
    const QuestData* quest = QuestsPoolsDataCollection::Instance().GetQuest(_questId);
    return quest && account.IsQuestCompleted(_questId) && !quest->IsAlternativeReward() &&
           account.IsHatUnlocked(_hatId) &&
           std::ranges::none_of(account.GetAllUnlockedHeroes(), [&](const HeroData* hero) {
               return account.GetSelectedHeroHat(hero->HeroId()) == _hatId;
           });
}

void RaduzevivWelcomePopup::OnDataSet() {
    // What is prepared here is released when hiding has finished, so the hat stays visible until
    // then.
    _hatView->Prepare(ERenderSceneType::Static_SingleHatDefault, RenderHatDisplayData{_hatId});
}

void RaduzevivWelcomePopup::OnHideRoutineFinish() {
    _hatView->Release();
}

void RaduzevivWelcomePopup::TryToEquipHat() {
    const auto finish = [this] {
        // Hiding alone doesn't count as final, and Close isn't used here, so the callback is
        // called directly. It is tied to success: the message counts as done once the hat is on.
        CallOnFinalClose();
        Hide(false);
    };
    Operation<Meta::ChangeHatRequest>{.isWaitingHeard = true, .done = finish}.Run(
        [hat = _hatId](auto done, auto refused) {
            LoadoutActions& account = LoadoutActions::Instance();
            account.SetHatNotNew(hat);
            // The hat goes to the hero of the active preset, looked up when the request runs.
            account.ChangeHat(account.GetPresetHero(account.ActivePreset()), hat, done, refused);
        });
}

void PopupEventTimerGroup::Awake() {
    // Needs its counterpart in OnDestroy, or the list would keep a component that no longer
    // exists.
    RootUIElement::RegisterEnablableComponent(this);
}

void PopupEventTimerGroup::OnEnable() {
    _endTimestamp = EventData::CurrentEndTimestamp();
    // A group without an event id stays hidden, and the current event isn't even looked at then.
    _group->SetActive(_eventId.IsValidValue() && EventData::CurrentInstance()->EventId() == _eventId);
}

void PopupEventTimerGroup::Update() {
    // Done before the text is written, so the timer shows the new end at once. As long as nothing
    // new has begun, this is repeated at each update.
    if (Meta::ServerTime::GetRemainingSeconds(_endTimestamp) == 0) // perhaps the next one has begun
        OnEnable();
    _timerLabel->SetText(TimeLeft(_endTimestamp));
}

void PopupEventTimerGroup::OnDestroy() {
    RootUIElement::DelistEnablableComponent(this);
}

void MenuPopups::Awake() {
    using enum Announcement::Rank;
    // For what belongs to the home screen. The missed result below is registered without it,
    // because it may also appear on one other screen.
    const auto watch = [this](Announcement::Rank rank, Moment when, Engine::Function<bool()> say) {
        Announcements::Watch(*this, {.rank = rank, .when = when, .isForHome = true, .say = std::move(say)});
    };
    Announcements::Watch(*this, {.rank = Result, .say = [] {
                                     const UIManager& ui = *UIManager::Instance(); // his squad stays in the lobby
                                     return (ui.IsAtHome() || ui.CurrentScreenName() == "ZombieModeScreen") &&
                                            ClientManager::Instance()->ShowMissedResult();
                                 }});
    watch(Reward, Moment::Unhurried, [this] { return ShowCompetitionResult(); });
    watch(Reward, Moment::Unhurried,
          [this] { return Popups().ShowPopupMessage(*_dailyReward, std::make_shared<BasicPopupViewData>()); });
    watch(Reminder, Moment::Unhurried, &MarathonPopupMessage::ShowNewDay);
    watch(News, Moment::AtLeisure, [] {
        const EventData& event = *EventData::CurrentInstance();
        return event.IsValid() && event.TryToShowWelcomeMessage(EventData::CurrentEndTimestamp());
    });
    watch(News, Moment::AtLeisure, [this] { return ShowCompetitionWelcome(); });
    // Each function keeps its own copy of the pointer, as the loop's variable is gone by the time
    // it is called.
    for (const AbstractPopupMessage* popup : _news)
        watch(News, Moment::AtLeisure,
              [popup] { return Popups().ShowPopupMessage(*popup, std::make_shared<ParalaxPopupViewData>()); });
    watch(News, Moment::AtLeisure, &MenuPopups::ShowTeaser);
    watch(News, Moment::AtLeisure, &RewardPopupMessage::TryToShow);
}

// The first teaser that fits decides: if its message can't be shown, later ones aren't tried in
// this round.
bool MenuPopups::ShowTeaser() {
    for (const Schedule::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<AbstractFeatureTeaserData>()) {
        const auto* teaser = dynamic_cast<const AbstractFeatureTeaserData*>(entry->Schedulable());
        if (teaser && teaser->HasPopupMessage() && !teaser->WasFeaturePopupMessageShown() && teaser->IsActive(0))
            return Popups().ShowFeaturePopupMessage(*teaser);
    }
    return false;
}

// Several end at once, and each one's prize has a box. So he has time for something else in between. One whose claim
// has failed rests for some minutes, and keeps nobody from the next.
bool MenuPopups::ShowCompetitionResult() {
    constexpr double pause = 45; // seconds
    for (const Meta::CompetitionFinished& finished :
         Competition::CompetitionsHelper::Instance().FinishedCompetitions()) {
        const Data::CompetitionDataId id = finished.competitionId;
        const AbstractCompetitionData* competition = CompetitionDataIdExtensions::GetData(id);
        if (!competition) // newer configuration may lack it
            continue;
        // After a result closed at second 100, another competition's waits until 145. The same
        // competition isn't held up by its own pause. Returning ends the round for those behind
        // it, too.
        if (_toldResult && _toldResult->first != id && Engine::Time::Now() < _toldResult->second + pause)
            return false;
        const AbstractPopupMessage* own = competition->CustomCompetitionResultPopup();
        // If this one can't be shown, the loop goes on to the next. The time is taken when the
        // callback runs and not when the message opens, so reading it doesn't use up the pause.
        if (Popups().ShowPopupMessage(own ? *own : *_competitionResult,
                                      std::make_shared<CompetitionResultPopupViewData>(finished),
                                      [this, id] { _toldResult = {id, Engine::Time::Now()}; }))
            return true;
    }
    return false;
}

// Shows the welcome of the first running competition that has one left to show. Those without
// settings for the interface are passed over.
bool MenuPopups::ShowCompetitionWelcome() const {
    for (const Schedule::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<AbstractCompetitionData>()) {
        const auto* competition = dynamic_cast<const AbstractCompetitionData*>(entry->Schedulable());
        if (!competition || !competition->uiSettings || !competition->ShowWellcomeMessage() ||
            competition->WasWelcomeMessageShown())
            continue;
        // Its screen can't be opened before the server has told how the player stands.
        if (!Competition::CompetitionsHelper::Instance().TryToGetActualCompetitionInfo(entry))
            continue;
        const auto data = std::make_shared<CompetitionPopupViewData>();
        data->competitionId = competition->CompetitionDataId();
        data->name = competition->Look().NameString();
        data->reward = competition->rewards.GetReward(1);
        data->timestamp = entry->EndTimestamp();
        const AbstractPopupMessage* own = competition->CustomCompetitionWelcomePopup();
        // The mark is set by the callback, not on opening. CompetitionLeaderboardView::Actualize
        // sets it as well, when the player has found the table before any welcome.
        return Popups().ShowPopupMessage(own ? *own : *_competitionWelcome, data,
                                         [competition] { competition->MarkWelcomeMessageAsShown(); });
    }
    return false;
}

} // namespace Game::UI
