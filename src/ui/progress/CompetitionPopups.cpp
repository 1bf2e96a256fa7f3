/*
 * Fills the popups that announce a competition or tell how it ended, and claims the reward of the
 * latter before they go. OnDataSet looks the competition up by its id and takes texts and pictures
 * from its look through virtual getters, which the result popup overrides. In CompetitionEnd an
 * ordinary Close leads through ClaimResult and ClaimRewards to AskForReward. Success sets
 * _isClaimed and hides the popup, while failure goes to OnFail, so the player can try again.
 */
#include "ui/progress/CompetitionPopups.h"

#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/look/CompetitionUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/ui/Selectable.h"
#include "meta/ServerConnection.h"
#include "meta/messages/CompetitionMessages.h"
#include "progression/competitions/Competitions.h"
#include "shop/RewardOperation.h"
#include "social/InboxMessage.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/RewardView.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

REFLECT(CompetitionPopup, ParallaxPopup, FIELD(_titleLabel), FIELD(_subtitleLabel), FIELD(_descriptionLabel),
        FIELD(_buttonLabel), FIELD(_iconImage), FIELD(_titleImage), FIELD(_rewardView))
REFLECT(CompetitionResultPopup, CompetitionPopup)
REFLECT(CompetitionResultSimplePopupMessage, SimplePopupMessage)

namespace {

// Sends the claim and sorts the answer: given gets the rewards, refused gets the code of a
// refusal. The same refused is handed to Ask for a request that fails on the way, so it must
// accept whatever Ask calls it with.
template <class Given, class Refused>
void AskForReward(const Meta::ClaimCompetitionRewardRequest& request, int points, Given given, Refused refused) {
    using Request = Meta::ClaimCompetitionRewardRequest;
    // Everything is captured by copy, so the answer doesn't depend on the caller's locals.
    const auto take = [=](Request::Response& response) {
        // Both steps come before the result is looked at, so even a refusal brings the account up
        // to date and tries to drop the competition from the finished ones.
        Account::Instance().Init(response.account, true);
        Competition::CompetitionsHelper::Instance().TryToRemoveFinishedCompetition(request.competitionId);
        if (response.result != Request::ResponseType::Success)
            return refused(response.result);
        const int competition = request.competitionId.Value();
        Report("ClaimCompetitionReward", {{"competitionId", competition}});
        if (!response.rewards.empty())
            Utils::Analitycs::RewardAnalytics::LogRewards(KitRewardExtensions::Convert(response.rewards),
                                                          "CompetitionReward", {{"competitionId", competition}});
        // Reported even if the place won nothing; only the log of rewards above is skipped for an
        // empty list.
        Report("CompetitionFinished",
               {{"competitionId", competition}, {"position", static_cast<int>(request.position)}, {"points", points}});
        given(response.rewards);
        InboxMessage::DeleteNotSeenRewardsMessage(response.inboxMessageId);
    };
    Meta::ServerConnection::Ask(request, take, refused);
}

// He has claimed it on another device.
bool IsTaken(const CompetitionResultPopupViewData* result) {
    // A missing result counts as not taken. The id alone wouldn't do, because a later run of the
    // same competition shares it and differs only in scheduleVersion.
    return result &&
           !Competition::CompetitionsHelper::Instance().HasFinished(result->competitionId, result->scheduleVersion);
}

// The player is told why he gets nothing.
void ClaimResult(const CompetitionResultPopupViewData* result, const Engine::Action<>& success,
                 const Engine::Action<>& failure) {
    using Request = Meta::ClaimCompetitionRewardRequest;
    // Failure is still called, so the popup that waits for an outcome gets one.
    if (!result) {
        Engine::Log::Error("Send Claim Request: Data is NULL!");
        return failure();
    }
    Request request;
    request.competitionId = result->competitionId;
    request.scheduleVersion = result->scheduleVersion;
    request.position = static_cast<std::uint16_t>(result->position);
    // Joins a message and the failure callback into one action: the player reads the reason first,
    // then the popup reacts. Both are held by copy, since the action runs after this function is
    // done with them.
    const auto fail = [failure](const Engine::Action<>& say) {
        return [failure, say] {
            say();
            failure();
        };
    };
    const Operation<Request> claim{.done = success,
                                   .refusals = {{Request::ResponseType::CompetitionNotAvailable,
                                                 fail(Say("dialog_message_competition_not_available"))}},
                                   .otherwise = fail(Say("dialog_message_error_during_perform_operation")),
                                   .unanswered = fail(SayDisconnected())};
    const AbstractCompetitionData* competition = CompetitionDataIdExtensions::GetData(result->competitionId);
    // If the configuration doesn't know the competition, the name falls back to the general title
    // that the view data was built with.
    const std::string occasion = competition ? competition->Look().NameString() : result->name; // others end with it
    // A place without a reward gets a default visual and is claimed all the same, so that the
    // server and the list of finished competitions hear of it. The lambda copies the points and
    // the request and keeps no pointer to the result.
    ClaimRewards(claim, (result->reward ? result->reward->KitOpeningVisual() : KitOpeningVisual()).For(occasion),
                 [request, points = result->points](auto given, auto refused) {
                     AskForReward(request, points, given, refused);
                 });
}

} // namespace

// The inherited fields are set in the body, because an initializer list can't name members of a
// base. The position is already set by then, and the search for the reward relies on it. The
// reward stays null if the configuration lacks the competition.
CompetitionResultPopupViewData::CompetitionResultPopupViewData(const Meta::CompetitionFinished& finished)
    : position(static_cast<int>(finished.position)), points(static_cast<int>(finished.points)),
      scheduleVersion(finished.scheduleVersion) {
    competitionId = finished.competitionId;
    name = TextsManager::GetText("competition_endwindow_title");
    if (const AbstractCompetitionData* data = CompetitionDataIdExtensions::GetData(competitionId))
        reward = data->rewards.GetReward(position);
}

void CompetitionPopup::OnDataSet() {
    const auto* data = ViewData<CompetitionPopupViewData>();
    const AbstractCompetitionData* competition =
        data ? CompetitionDataIdExtensions::GetData(data->competitionId) : nullptr;
    // Leaves before any widget is touched, so the popup keeps what it showed before.
    if (!competition)
        return Engine::Log::Error("competitionViewData is NULL");
    const CompetitionUISettings& look = competition->Look();
    _iconImage->Load(look.iconImageAssetReference);
    // The title is either a picture or a text. The label is emptied when there is a picture, or a
    // text from earlier data would stay beside it.
    const bool hasPicture = look.nameAssetReference.RuntimeKeyIsValid();
    _titleImage->SetObjectActive(hasPicture);
    if (hasPicture)
        _titleImage->Load(look.nameAssetReference);
    _titleLabel->SetText(hasPicture ? "" : data->name);
    _subtitleLabel->SetText(GetSubtitleString(look));
    _descriptionLabel->SetText(GetDescriptionString(look));
    _buttonLabel->SetText(GetButtonLabelString(look));
    _rewardView->SetObjectActive(data->reward);
    if (data->reward)
        _rewardView->SetData(*data->reward);
    if (look.popupParallax)
        SetParallax(*look.popupParallax);
}

void CompetitionPopup::OnButtonClick() {
    // The data is read after hiding, so it has to outlive the call to Hide.
    Hide(false);
    if (const auto* data = ViewData<CompetitionPopupViewData>())
        UIManager::Instance()->ActivateCompetitionScreen(data->competitionId);
}

std::string CompetitionPopup::GetButtonLabelString(const CompetitionUISettings& look) const {
    return look.PopupButtonLabel();
}

std::string CompetitionPopup::GetSubtitleString(const CompetitionUISettings& look) const {
    return look.PopupSubtitle();
}

std::string CompetitionPopup::GetDescriptionString(const CompetitionUISettings& look) const {
    return look.PopupDescription();
}

template <class Popup>
void CompetitionEnd<Popup>::OnDataSet() {
    Popup::OnDataSet();
    // The same popup may be given another result. With the flag left from the last one, Close
    // would hide it without a claim.
    _isClaimed = false;
}

template <class Popup>
bool CompetitionEnd<Popup>::IsOver() const {
    return IsTaken(this->template ViewData<CompetitionResultPopupViewData>());
}

template <class Popup>
void CompetitionEnd<Popup>::Close(bool immediately) {
    // An immediate close sends nothing and leaves the reward unclaimed. After a successful claim
    // only hiding remains, so no second request goes out.
    if (_isClaimed || immediately)
        return this->Hide(immediately);
    // The flag stays false and the popup isn't hidden here, so the next Close tries again.
    if (this->FailWithoutConnection())
        return;
    // This and the failure callback hold the popup itself, so it must live until the claim has
    // ended.
    const auto finish = [this] {
        _isClaimed = true;
        this->Hide(false);
    };
    ClaimResult(this->template ViewData<CompetitionResultPopupViewData>(), finish, [this] { this->OnFail(); });
}

std::string CompetitionResultPopup::GetButtonLabelString(const CompetitionUISettings& look) const {
    return look.PopupResultButtonLabel();
}

std::string CompetitionResultPopup::GetSubtitleString(const CompetitionUISettings& look) const {
    return look.PopupResultSubtitle();
}

// The place is wrapped in its own markup first and then put into {0} of the description: place 3
// becomes a bold golden 3 of size 48 within the sentence. Without data the markup encloses
// nothing.
std::string CompetitionResultPopup::GetDescriptionString(const CompetitionUISettings& look) const {
    const auto* data = ViewData<CompetitionResultPopupViewData>();
    return Engine::Format(look.PopupResultDescription(), Engine::Format("<color={0}><b><size=48>{1}</size></b></color>",
                                                                        UIConfig::Instance().GoldColorHex(),
                                                                        data ? std::to_string(data->position) : ""));
}

void CompetitionResultPopup::OnDataSet() {
    CompetitionEnd::OnDataSet();
    const auto* data = ViewData<CompetitionResultPopupViewData>();
    // Without a reward the main button is hidden, but the close button takes the same way through
    // Close and still sends the claim.
    MainButton()->SetObjectActive(data && data->reward);
}

} // namespace Game::UI
