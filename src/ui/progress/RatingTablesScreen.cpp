/*
 * Runs the rating screen: the country and world tables, the event leaderboard, and the frame
 * around the rating road. A match given to SetData before the screen opens is kept by the road
 * tab, and the frame reads it back from there to hide some parts, switch off navigation and take
 * the level's picture as background. On an ordinary opening BeforeEnable drops that match first,
 * so the later steps see none. The table tabs ask for their data when enabled, and a request that
 * fails leads back to the road.
 */
#include "ui/progress/RatingTablesScreen.h"

#include "account/ServiceActions.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/look/CompetitionUISettings.h"
#include "core/assets/AssetReferenceWrapper.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "guide/Operation.h"
#include "meta/messages/LeaderboardMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/competitions/CompetitionData.h"
#include "social/AccountInfoExtensions.h"
#include "ui/framework/CountryPicker.h"
#include "ui/framework/UIManager.h"
#include "ui/progress/EventViews.h"
#include "ui/progress/Leaderboard.h"
#include "ui/social/ProfileScreen.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"

#include <utility>

namespace Game::UI {

REFLECT(RatingTablesScreenTab, AbstractScreenTab, FIELD(_isOfCountry), FIELD(_ratingTable),
        FIELD(_countryPicker, Engine::MayBeMissing), FIELD(_changeCountryButton, Engine::MayBeMissing),
        FIELD(_countryLabels))
REFLECT(EventLeaderboardTab, AbstractScreenTab, FIELD(_leaderbordView), FIELD(_backgroundImage))
REFLECT(RatingTablesScreen::LeaderboardToggle, Engine::NoBase, FIELD(participantType), FIELD(root), FIELD(label))
REFLECT(RatingTablesScreen, AbstractScreen, FIELD(_eventToggles), FIELD(_hiddenAfterMatch), FIELD(_background))

void RatingTablesScreenTab::Init(AbstractScreen& parentScreen) {
    // The country's name is localized, so it has to be written again when the language changes.
    TextsManager::onLanguageUpdate().Add(this, &RatingTablesScreenTab::NameCountry);
    // Without a picker there is nothing to wire. A view that has the picker must have the button
    // too, as the next line uses it unchecked.
    if (!_countryPicker)
        return;
    _changeCountryButton->onClick.Add(this, [this] { _countryPicker->Open(_countryCode); });
    // With a country already set, a choice only browses another table. Without one, the choice
    // becomes the player's own country, and the table is asked for with the code the account then
    // holds.
    _countryPicker->onSelect.Add(this, [this](const std::string& code) {
        if (HasCountry())
            GetTables(code);
        else
            ProfileInfoTab::ChangeCountry(code, [this] { GetTables(Account::Instance().CountryCode()); });
    });
}

bool RatingTablesScreenTab::HasCountry() {
    return !CountryCodes::IsSame(Account::Instance().CountryCode(), CountryCodes::NoCountry);
}

// Coming back keeps the country that was being browsed; a fresh opening starts from the account's.
// The exchange stands last in the condition, so the question counts as asked only when the picker
// really opens.
void RatingTablesScreenTab::Enable(const EnableSate& state) {
    GetTables(state.isReturn ? _countryCode : Account::Instance().CountryCode());
    if (_countryPicker && !state.isReturn && !HasCountry() && !std::exchange(_wasAsked, true))
        _countryPicker->Open(_countryCode, false);
}

void RatingTablesScreenTab::Disable() {
    NameCountry();
}

void RatingTablesScreenTab::OnScreenEnable() {
    NameCountry();
}

// Three cases: an enabled tab names the country on show, a disabled one names the account's, and a
// disabled one without an account country shows a general caption instead.
void RatingTablesScreenTab::NameCountry() {
    const std::string& code = IsEnabled() ? _countryCode : Account::Instance().CountryCode();
    const std::string name = IsEnabled() || HasCountry() ? CountryCodes::Instance().GetName(code)
                                                         : TextsManager::GetText("rating_tab_country");
    for (CustomText* label : _countryLabels)
        label->SetText(name);
}

// The places depend on the player's rating, so a rating other than the one noted at the last
// request makes the table load again, for the same country. Other data changes only refresh the
// name.
void RatingTablesScreenTab::OnDataChanged() {
    NameCountry();
    if (IsEnabled() && _rating != Account::Instance().Rating())
        _ratingTable->Renew([this] { GetTables(_countryCode); });
}

// Notes country and rating before asking, since NameCountry and OnDataChanged compare with them.
// The callbacks capture the code by value because they can run after the caller's string has gone
// or changed.
void RatingTablesScreenTab::GetTables(const std::string& countryCode) {
    _countryCode = countryCode;
    _rating = Account::Instance().Rating();
    NameCountry();
    using Request = Meta::GetTopLeaderboardRequest;
    // Both failure paths switch to the road before the message is shown.
    const auto leave = [this](const Engine::Action<>& say) {
        return [this, say] {
            ParentScreen().ToggleTab(RatingTablesScreen::RoadTab);
            say();
        };
    };
    _ratingTable->AskFor(
        Operation<Request>{.waiting = "ratings_table_getting_tables",
                           .otherwise = leave(SayDisconnected()),
                           .unanswered = leave(SayDisconnected())},
        [this, countryCode] { GetTables(countryCode); },
        [this, countryCode](auto done, auto refused) {
            ServiceActions::Instance().GetLeaderboard(
                countryCode,
                [this, done](const Request::Response& response) {
                    std::vector<LeaderboardPlace> places;
                    // One response carries both tables; the tab's own flag picks which of them is
                    // shown.
                    for (const auto& player :
                         (_isOfCountry ? response.countryLeaderboard : response.globalLeaderboard).players) {
                        LeaderboardPlace& place = places.emplace_back();
                        place.place = static_cast<int>(player.rank);
                        place.points = AccountInfoExtensions::Rating(player.accountInfo);
                        // The division icon isn't in the response but is worked out from the same
                        // rating that is shown as points.
                        place.icon = RatingNode::DivisionOf(static_cast<int>(place.points)).Icon();
                        place.player = player.accountInfo;
                    }
                    _ratingTable->SetPlaces(std::move(places));
                    done();
                },
                refused);
        });
}

void EventLeaderboardTab::Init(AbstractScreen& parentScreen) {
    _leaderbordView->onFailureAction = [this] {
        ParentScreen().ToggleTab(RatingTablesScreen::RoadTab);
    };
}

// The look is found even for a competition outside its dates or above the player's rating, while
// UpdateToggles leaves out only the rating check. With no competition or no picture the image
// object stays hidden.
void EventLeaderboardTab::Enable(const EnableSate& state) {
    constexpr std::int32_t ignored = Schedule::EntryFilter::DateRange | Schedule::EntryFilter::MinRating;
    const AbstractCompetitionData* competition =
        EventLeaderbordView::GetCompetition(_leaderbordView->ParticipantType(), ignored);
    const bool hasPicture = competition && competition->Look().BgReference().RuntimeKeyIsValid();
    _backgroundImage->SetObjectActive(hasPicture);
    if (!hasPicture)
        return;
    _backgroundImage->Load(competition->Look().BgReference());
    _backgroundImage->GetComponent<Engine::UIImage>()->SetColor(competition->Look().BgColor());
}

void EventLeaderboardTab::Disable() {
    _backgroundImage->Unload();
    _backgroundImage->SetObjectActive(false);
}

// The cast is to a reference, so it throws if the tab at index RoadTab is of another type. The
// order of tabs in the layout has to match that constant.
RatingProgressionScreenTab& RatingTablesScreen::Road() const {
    return dynamic_cast<RatingProgressionScreenTab&>(*Tabs()[RoadTab]);
}

// Must be called before the screen is enabled. The flag marks the match as news for the next
// opening only: BeforeEnable uses it up.
void RatingTablesScreen::SetData(const Meta::MatchDoneEvent* match) {
    Road().SetData(match);
    _isMatchNews = match;
}

// What a match has changed came with its result.
bool RatingTablesScreen::HasAllItShows() const {
    return Road().IsAfterMatch();
}

void RatingTablesScreen::Init() {
    TextsManager::onLanguageUpdate().Add(this, &RatingTablesScreen::UpdateToggles);
}

// Opened with a match, the flag is set and the match stays. Opened again without one, the flag is
// already false and the match is cleared. On a return it is kept, so the player finds the result
// he left. The parts are switched afterwards, because they depend on what remains.
void RatingTablesScreen::BeforeEnable(EnableSate& state) {
    // Whoever was called away from it comes to see the tables.
    if (!std::exchange(_isMatchNews, false) && !state.isReturn)
        Road().SetData(nullptr);
    for (Engine::SceneObject* part : _hiddenAfterMatch)
        part->SetActive(!Road().IsAfterMatch());
}

void RatingTablesScreen::Enable(const EnableSate& state) {
    TryToSetBackground();
    if (Road().IsAfterMatch())
        UIManager::Instance()->DisableNavigationElements();
    UpdateToggles();
}

void RatingTablesScreen::OnDataChanged() {
    UpdateToggles();
}

// A toggle is shown only while its participant type has a competition; its name and color are left
// alone otherwise, as there is nothing to read them from.
void RatingTablesScreen::UpdateToggles() {
    for (const LeaderboardToggle& toggle : _eventToggles) {
        const AbstractCompetitionData* competition =
            EventLeaderbordView::GetCompetition(toggle.participantType, Schedule::EntryFilter::MinRating);
        toggle.root->SetActive(competition);
        if (competition) {
            toggle.label->SetText(competition->Look().NameString());
            toggle.label->SetColor(competition->Look().GeneralColor());
        }
    }
}

// The picture needs a match, a known level and a valid reference; if one is missing, the
// background object is hidden.
void RatingTablesScreen::TryToSetBackground() const {
    const auto& match = Road().Match();
    const LevelData* level = match ? LevelIdExtensions::GetData(match->ratingMatchResults.levelId) : nullptr;
    const bool hasPicture = level && level->gameResultBackground.RuntimeKeyIsValid();
    _background->SetObjectActive(hasPicture);
    if (hasPicture)
        _background->Load(level->gameResultBackground, GameResourceUsageContext::UI_Screen);
}

void RatingTablesScreen::Disable() {
    _background->Unload();
}

} // namespace Game::UI
