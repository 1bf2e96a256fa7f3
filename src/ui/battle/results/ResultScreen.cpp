/*
 * Presents the outcome of a finished match and decides what the player meets afterwards. Init
 * copies the match event into _data, and the later steps, from the tables and the title to the
 * background and the offer, read that copy. ShowMatch can therefore run again whenever the
 * island's places arrive or the language changes. Enabling the screen loads the picture and may
 * start the rating question; disabling it undoes both and arms FollowUp for the next finished
 * screen change. GameResultScreen adds the team table, the leaders, the animated header and the
 * training pay, and needs its table filled before it picks a title.
 */
#include "ui/battle/results/ResultScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/look/UIConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/Announcements.h"
#include "meta/MatchDoneExtensions.h"
#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "progression/RateMeConfig.h"
#include "session/ClientManager.h"
#include "shop/offers/MetaOffersConfig.h"
#include "ui/battle/results/GameResultLeaders.h"
#include "ui/battle/results/GameResultTable.h"
#include "ui/battle/results/MatchResultAnimatedHeader.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/StoreReviewManager.h"
#include "ui/progress/ResultQuests.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

namespace Game::UI {

// The listed fields are set from the scene. Only the quests list is marked as possibly missing,
// which is why Init tests it; the other pointers are used unchecked, so a scene has to supply
// them.
REFLECT(AntiBotView, Engine::Component)
REFLECT(ResultScreen, AbstractScreen, FIELD(_background), FIELD(_antiBotView),
        FIELD(_gameResultQuestsList, Engine::MayBeMissing), FIELD(_popupDelay))
REFLECT(GameResultTableTab, AbstractScreenTab, FIELD(_tablesRoot), FIELD(_tableTemplate))
REFLECT(GameResultScreen, ResultScreen, FIELD(_tableTab), FIELD(_leadersTab), FIELD(_equipmentTab), FIELD(_header),
        FIELD(_playAgainButton), FIELD(_leadersContinueButton), FIELD(_trainingCashLabel))

void AntiBotView::SetData(const Meta::MatchDoneEvent& match) {
    SetObjectActive(MatchDoneExtensions::IsForNothing(match));
}

// Reads the object's own flag and not that of its parents, so the answer already holds while the
// screen around it is still closed.
bool AntiBotView::IsActive() const {
    return IsActiveSelf();
}

// The view is set before the quests list, because its active flag is the stored answer to whether
// the match counted for nothing.
void ResultScreen::Init(const Meta::MatchDoneEvent& match) {
    _data = match;
    _antiBotView->SetData(match);
    if (_gameResultQuestsList) // such a match doesn't count for them either, nor does one against bots
        _gameResultQuestsList->SetObjectActive(!_antiBotView->IsActive() &&
                                               match.matchType != Meta::MatchType::Training);
}

void ResultScreen::MandatoryInit() {
    // Also while the player still looks at his rewards, or already at his quests.
    ClientManager::Instance()->OnIslandPlaces.Add(this, [this](const Meta::MatchDoneEvent& match) {
        // The places may belong to a match other than the one shown. Only the player list is taken
        // over; the rest of _data stays as Init left it.
        if (match.matchId != _data.matchId)
            return;
        _data.battleRoyaleResults.players = match.battleRoyaleResults.players;
        ShowAnew();
    });
    TextsManager::onLanguageUpdate().Add(this, &ResultScreen::ShowAnew);
    OnEnableEvent.Add(this, [this](const EnableSate&) { TryToSetBackground(); });
    // Stopping the routine keeps the rating question from popping up over another screen. If it is
    // stopped during its delay, _wasAsked is still false and an offer remains possible. Removing
    // FollowUp before adding it leaves one subscription even when the screen closes twice before a
    // screen change has ended.
    OnDisableEvent.Add(this, [this] {
        _background->Unload();
        _ratingQuestion.Stop();
        auto& onArrival = UIManager::Instance()->OnScreenChangeEnd;
        onArrival.Remove(this, &ResultScreen::FollowUp);
        onArrival.Add(this, &ResultScreen::FollowUp);
    });
}

// Nobody sees it any more once somebody else plays, and nothing can be made on it.
void ResultScreen::ShowAnew() {
    // A hidden screen may skip this, as _data is already up to date and Init draws everything for
    // the next match.
    if (IsActiveInHierarchy())
        ShowMatch();
}

void ResultScreen::SpeakToPlayer(const EnableSate& state) {
    Announcements::Tell({.rank = Announcement::Rank::Event,
                         .when = Moment::Free,
                         .say =
                             [] {
                                 const EventData& event = *EventData::CurrentInstance();
                                 return event.IsValid() &&
                                        event.TryToShowWelcomeMessage(EventData::CurrentEndTimestamp());
                             },
                         .isOver =
                             [this] {
                                 return !IsEnabled();
                             }});
    // Coming back from another screen doesn't start the delay again, so one opening leads to one
    // question at most.
    if (!state.isReturn && _fromFakeScreen && _data.matchType == Meta::MatchType::Rating)
        _ratingQuestion = StartRoutine(AskForRating());
}

Engine::Routine ResultScreen::AskForRating() {
    // Cleared before the wait, so that an answer from an earlier match can't hold back the offer
    // if this routine is stopped early. The condition is looked up after the delay, not when the
    // screen opens.
    _wasAsked = false;
    co_await Engine::Seconds(_popupDelay);
    _wasAsked = CanShowNewRateMe();
    if (_wasAsked)
        StoreReviewManager::AskHere();
}

// Not before: no offer covers the pages that tell how a match ended.
void ResultScreen::FollowUp() {
    UIManager& ui = *UIManager::Instance();
    // Unsubscribes before anything else, so this runs once for each closing. If the change led
    // anywhere but to the start screen, the offer is dropped and not kept for later.
    ui.OnScreenChangeEnd.Remove(this, &ResultScreen::FollowUp);
    if (ui.CurrentState().navigationNodeId != ui.StartScreenNodeId())
        return;
    // What he presses once more would begin the next match. Whoever points elsewhere goes on.
    constexpr double timeToFindFrame = 1.2; // seconds
    // With a pointer in use and a default control found, only presses inside that control's
    // rectangle are ignored. Otherwise there is no area to single out, and presses are ignored
    // everywhere for 1.2 seconds.
    const Engine::Selectable* play = Engine::EventSystem::IsPointing() ? Engine::Selectable::FindDefault() : nullptr;
    if (play)
        Engine::EventSystem::IgnorePressesIn(*play->GetComponent<Engine::RectTransform>());
    else
        Engine::EventSystem::IgnorePresses(timeToFindFrame);
    // The offer needs a rating match, an arrival through the fake screen and no rating question
    // this time, so the player doesn't get both. The callback captures this and hands out the
    // address of _data, so the screen has to outlive it.
    if (_data.matchType == Meta::MatchType::Rating && _fromFakeScreen && !_wasAsked)
        MetaOffersConfig::OfferHere([this] {
            return MetaOffersConfig::Instance().TryShowOffer(
                {.type = AbstractOffer::ContextType::GameResult, .matchDoneEvent = &_data});
        });
}

void ResultScreen::TryToSetBackground() {
    const bool isTraining = _data.matchType == Meta::MatchType::Training;
    // Training keeps its level in the rating results, while other matches are resolved by
    // GetLevelId. An unknown level or one without a picture unloads the background, so the picture
    // of an earlier match can't stay behind.
    const LevelData* level = LevelIdExtensions::GetData(isTraining ? _data.ratingMatchResults.levelId
                                                                   : MatchDoneExtensions::GetLevelId(_data));
    if (level && level->gameResultBackground.RuntimeKeyIsValid())
        _background->Load(level->gameResultBackground, GameResourceUsageContext::UI_Screen);
    else
        _background->Unload();
}

// Builds a fresh table from the template each time instead of refilling the old one. ShowMatch
// comes here again for new places or another language, so nobody should hold on to a table across
// those calls.
void GameResultTableTab::SetData(const Meta::MatchDoneEvent& match) {
    if (_table)
        Engine::Destroy(&_table->GetSceneObject());
    _table = &Engine::Instantiate(*_tableTemplate, &_tablesRoot->GetTransform());
    _table->SetData(match, match.ratingMatchResults.winners);
}

int GameResultTableTab::PlaceOfPlayer() const {
    return _table ? _table->PlaceOfPlayer() : 0;
}

// Subscribes once, apart from any match. The pay can arrive after the table is on screen, so it is
// stored first and then drawn by the same method that ShowMatch uses.
void GameResultScreen::Init() {
    _playAgainButton->onClick.Add(this, &GameResultScreen::OnPlayAgainButtonClick);
    _leadersContinueButton->onClick.Add(this, &GameResultScreen::OnHomeButtonClicked);
    ClientManager::Instance()->OnTrainingPaid.Add(this, [this](ClientManager::TrainingPay pay, int cash) {
        _trainingPay = {pay, cash};
        ShowTrainingCash();
    });
}

// The order matters: the base stores the match that ShowMatch reads, the reset keeps the last
// training's pay off the label, and HasLeaders and ChooseTitle rely on the tabs that ShowMatch has
// just filled.
void GameResultScreen::Init(const Meta::MatchDoneEvent& match) {
    ResultScreen::Init(match);
    _trainingPay.reset();
    ShowMatch();
    const bool hasLeaders = _leadersTab->HasLeaders(); // alone the table needs no tab
    _tableTab->Toggle()->SetObjectActive(hasLeaders);
    _leadersTab->Toggle()->SetObjectActive(hasLeaders);
    _playAgainButton->SetObjectActive(match.matchType == Meta::MatchType::Training);
    ChooseTitle();
}

void GameResultScreen::ShowMatch() {
    _tableTab->SetData(Match());
    _leadersTab->SetData(Match());
    ShowTrainingCash();
}

void GameResultScreen::ShowTrainingCash() const {
    if (!_trainingPay)
        return _trainingCashLabel->SetText({});
    using enum ClientManager::TrainingPay;
    const auto [pay, cash] = *_trainingPay;
    // Checked from top to bottom, so the offline text is reached only when none of the four
    // special cases applies. The cash and the time left are passed along whichever text is chosen.
    const char* text = pay == UsedUp                 ? "gameresults_training_unpaid"
                       : pay == Later                ? "gameresults_training_later"
                       : pay == Unearned             ? "gameresults_training_unearned"
                       : pay == Unfair               ? "gameresults_rewards_ignored"
                       : LaunchParams::WithoutMeta() ? "gameresults_training_paid_offline"
                                                     : "gameresults_training_paid";
    constexpr int day = Meta::ServerTime::SecondsOfDay; // which begins for all players at the same moment
    // With 86400 seconds in a day, 23:00 UTC gives 86400 - 82800 = 3600, one hour. At midnight
    // exactly the result is the whole day, never 0.
    const int untilNextDay = day - Meta::ServerTime::UtcNowTimestamp() % day;
    _trainingCashLabel->SetText(TextsManager::GetTextFormat(text, UIConfig::FormatSoftCurrency(cash),
                                                            Utils::TimeFormatter::Format(untilNextDay)));
}

// From what somebody carried the way leads back into the results first.
void GameResultScreen::OnHomeButtonClicked() {
    // The back button ends up here too, through OnBackButtonClicked, so both buttons close the
    // equipment before they leave the results.
    if (_equipmentTab->Enabled())
        return _equipmentTab->OnBackButtonClicked();
    // A match that earns no rating comes here straight from the battle.
    if (ClientManager::Instance()->IsIdle() && !UIManager::Instance()->IsBusy())
        ClientManager::CloseLevel();
    // The base takes the player home only if there is no tournament to return to.
    if (!UIManager::Instance()->TryToReturnToTournament(Match()))
        ResultScreen::OnHomeButtonClicked();
}

// Any winner other than the player's own team counts as a defeat. The place comes from the table,
// so SetData must have run for this match; without a table it would be 0.
void GameResultScreen::ChooseTitle() {
    const Meta::RatingMatchResults& results = Match().ratingMatchResults;
    if (results.team == results.winners)
        _header->ShowVictory();
    else
        _header->ShowDefeat(_tableTab->PlaceOfPlayer());
}

// Whoever comes back from another screen still sees how the match ended.
void GameResultScreen::Enable(const EnableSate& state) {
    // Disable cleans the header up, so the title is chosen again if it is gone. A header that is
    // already shown, for instance through SetFromFakeScreen, isn't animated a second time.
    if (!_header->HasTitle())
        ChooseTitle();
    if (!_header->IsShown())
        _header->StartMatchResultUpAnimation();
    SpeakToPlayer(state);
}

// The battle's title, which this one follows, has gone by then.
void GameResultScreen::SetFromFakeScreen(bool value) {
    ResultScreen::SetFromFakeScreen(value);
    if (value)
        _header->StartMatchResultUpAnimation();
}

void GameResultScreen::Disable() {
    _header->Cleanup();
}

bool GameResultScreen::CanShowNewRateMe() const {
    // The win streak is read from the account at the moment of the call, which AskForRating makes
    // after its delay.
    return RateMeConfig::Instance().ShouldShow<WinStreakPlacement>(Account::Instance().WinStreak());
}

// Repeats the level and the side of the last match. Init shows the button after training only.
void GameResultScreen::OnPlayAgainButtonClick() {
    const Meta::RatingMatchResults& last = Match().ratingMatchResults;
    UIManager::Instance()->EnterOfflineMatch(last.levelId, static_cast<TeamId>(last.team));
}

} // namespace Game::UI
