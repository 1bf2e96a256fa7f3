/*
 * Opens the rating popup, follows it through its three callbacks and reports the outcome to
 * analytics and the server. ShowRateMe resets a small shared state, the confirm and feedback
 * callbacks change it, and the exit callback reads it to choose which event is still owed. Closing
 * with at least one star sends a request whose success opens the reward screen; closing with none
 * sends a postponement instead.
 */
#include "ui/menu/StoreReviewManager.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "analytics/RewardAnalytics.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/device/Device.h"
#include "engine/world/World.h"
#include "guide/Announcements.h"
#include "guide/Operation.h"
#include "guide/WebPage.h"
#include "meta/ServerConnection.h"
#include "meta/messages/SessionMessages.h"
#include "progression/RateMeConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/RateMePopupMessage.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game {

namespace {

// Holds from one ShowRateMe to the next. The first flag stays true until a rating is confirmed;
// the second turns true once the feedback text has been reported, so that it isn't reported again
// on exit.
struct State {
    bool sendRateMeClosedEvent = true;
    bool isFeedbackSent = false;
};
const Engine::WorldLocal<State> state;

void SendFeedbackAnalytics(const char* name, int rating, const std::string& userInput) {
    Report(name, {{"feedback", userInput}, {"ratingStars", rating}});
    state->isFeedbackSent = true;
}

void ShowClaimRewardUi() {
    const RateMeConfig& config = RateMeConfig::Instance();
    Meta::KitReward reward;
    reward.type = Meta::KitRewardType::SoftCurrency;
    // The amount comes from the same config value that the popup announces, not from the server's
    // response.
    reward.amount = static_cast<std::uint32_t>(config.SoftRewardValue());
    UIManager::Instance()->ActivateKitOpeningScreen(config.KitOpeningData(), KitRewardExtensions::Convert({reward}),
                                                    {});
}

void RatedRequest(Meta::RateMeRequest::EventType type) {
    using enum Meta::RateMeRequest::ResponseType;
    const auto thank = [] {
        ShowClaimRewardUi();
        Utils::Analitycs::RewardAnalytics::LogEarnedCurrency(Meta::Currency::Soft,
                                                             RateMeConfig::Instance().SoftRewardValue(), "RateMe");
    };
    UI::Operation<Meta::RateMeRequest>{.done = thank,
                                       .unanswered = UI::Say("dialog_message_error_during_perform_operation")}
        .Run([type](auto done, auto refused) {
            Meta::RateMeRequest request;
            request.rateMeEvent = type;
            Meta::ServerConnection::Ask(
                request,
                [=](Meta::RateMeRequest::Response& response) {
                    // The account is refreshed before done is called, so the reward screen opens
                    // with the new account in place; a refused result refreshes it as well.
                    Account::Instance().Init(response.account, true);
                    if (response.result == Success)
                        done();
                    else
                        refused(response.result);
                },
                [=] { refused(); });
        });
}

} // namespace

std::string StoreReviewManager::RateMeUrl() {
    switch (Engine::Device::Info().platform) {
    case Engine::Platform::Android:
        // The market and itms-apps schemes open the store app itself instead of a web page.
        return "market://details?id=com.vostrelin.quellbrim";
    case Engine::Platform::IPhone:
        return "itms-apps://itunes.apple.com/app/quellbrim";
    default:
        return "https://quellbrim.example/";
    }
}

void StoreReviewManager::ShowRateMe() {
    Report("RateMeShown");
    *state = {};
    UI::RateMePopupMessage::Open({.onExit = &StoreReviewManager::OnExitClick,
                                  .onConfirm = &StoreReviewManager::OnConfirmRatingClick,
                                  .onFeedback = &StoreReviewManager::OnFeedbackClick});
}

void StoreReviewManager::AskHere() {
    Announcements::Tell({.id = "rate_me",
                         .rank = Announcement::Rank::Offer,
                         .when = Moment::Free,
                         .say =
                             [] {
                                 ShowRateMe();
                                 return true;
                             },
                         .isOver =
                             [here = UIManager::Instance()->CurrentScreen()] {
                                 return UIManager::Instance()->CurrentScreen() != here;
                             }});
}

void StoreReviewManager::OnConfirmRatingClick(int rating, bool isUserWantedToGiveBadRating) {
    Report("RateMeSent", {{"ratingStars", rating}});
    state->sendRateMeClosedEvent = false;
    // The rating alone isn't enough: someone who first chose few stars and then 5 has been sent to
    // the feedback form and doesn't get the store page on top.
    if (rating >= RateMeConfig::Instance().GoodRatingThreshold() && !isUserWantedToGiveBadRating)
        OpenWebPage(RateMeUrl());
}

void StoreReviewManager::OnFeedbackClick(int rating, const std::string& userInput) {
    SendFeedbackAnalytics("RateMeMessageSent", rating, userInput);
}

void StoreReviewManager::OnExitClick(int rating, bool isFromFeedback, const std::string& userInput) {
    // Leaving unconfirmed reports a close. Leaving the feedback form unsent reports the text as it
    // stands; after a sent form no further event is owed.
    if (state->sendRateMeClosedEvent)
        Report("RateMeClosed", {{"ratingStars", rating}});
    else if (isFromFeedback && !state->isFeedbackSent)
        SendFeedbackAnalytics("RateMeMessageClosed", rating, userInput);
    using EventType = Meta::RateMeRequest::EventType;
    if (rating >= 1)
        return RatedRequest(isFromFeedback ? EventType::Feedback : EventType::Rate);
    // No stars were given, so this goes out without reward or error dialog, and not at all when
    // there is no connection object.
    Meta::RateMeRequest request;
    request.rateMeEvent = EventType::Postpone;
    if (auto* meta = Meta::ServerConnection::Instance())
        meta->Send(request,
                   [](Meta::RateMeRequest::Response& response) { Account::Instance().Init(response.account, false); });
}

} // namespace Game
