/*
 * Leads a spectator from typing a code to entering the match that goes with it. The match comes
 * either in the reply to AskForMatch or in an event from the server, and both reach
 * StartSpectating only while IsAwaited holds for their code. Cancelling and failing both end in
 * Reset.
 */
#include "ui/battle/SpectatorManager.h"

#include "account/Account.h"
#include "account/PlayerLocal.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "guide/Announcements.h"
#include "meta/ServerConnection.h"
#include "meta/messages/MatchMessages.h"
#include "session/ClientManager.h"
#include "session/MatchInfoExtensions.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game {

namespace {

// Only the holder is const; the string in it is changed through Secret().
const PlayerLocal<std::string> secret;

} // namespace

std::string& SpectatorManager::Secret() {
    return *secret;
}

void SpectatorManager::RegisterMetaServerEventHandlers() {
    using Event = Meta::SpectatorMatchReadyEvent;
    Meta::ServerConnection::Instance()->RegisterEventHandler<Event>([](Event& event) {
        if (IsAwaited(event.secret))
            StartSpectating(event.matchInfo, event.matchSession);
    });
    // The match may have begun while the line was broken.
    Meta::ServerConnection::OnConnect().Add([] {
        // The current code is compared with itself here, so only the spectator setting and the
        // idle client decide.
        if (IsAwaited(Secret()))
            AskForMatch();
    });
}

void SpectatorManager::EnterSpectatorMode() {
    if (UIManager::Instance()->TryToShowConnectionWarning())
        return;
    UI::PopupMessages().ShowDialogMessage({.message = TextsManager::GetText("dialog_message_enter_spectate_string"),
                                           .confirm = {{.label = TextsManager::GetText("game_ok"),
                                                        .onEntered =
                                                            [](const std::string& code) {
                                                                // Stored before the test for emptiness, so a blank
                                                                // entry also replaces the earlier code that the
                                                                // dialog would offer.
                                                                Secret() = code;
                                                                if (code.empty())
                                                                    UI::PopupMessages().ShowEmptyInputFieldMessage(
                                                                        &EnterSpectatorMode);
                                                                else
                                                                    Search();
                                                            }}},
                                           .cancel = {{}},
                                           .entry = {{.defaultText = Secret(), .charsLimit = 50}}});
}

void SpectatorManager::TellOfSearch() {
    const auto giveUp = [] {
        UI::PopupMessages().HideDialogMessage();
        Reset();
    };
    // isOver keeps its own copy of the code. The dialog thus counts as over once another code is
    // entered, even if a new search is running.
    UI::DialogContent search{
        .message = TextsManager::GetTextFormat("dialog_searching_match_to_spectate", ClansConfig::FixString(Secret())),
        .ok = {{.label = TextsManager::GetText("game_cancel"), .onClick = giveUp}},
        .isOver = [code = Secret()] {
            return !IsAwaited(code);
        }};
    // The capture copies the content before onUnread is set, so the announced copy does not carry
    // this handler itself.
    search.onUnread = [search] {
        Announcements::Tell(search, Announcement::Rank::Wish);
    };
    UI::PopupMessages().ShowDialogMessage(std::move(search));
}

void SpectatorManager::Search() {
    // Has to come first, because IsAwaited is false without it, and both the dialog and the
    // answers depend on that.
    LocalSettings::Instance().IsSpectator = true;
    TellOfSearch();
    AskForMatch();
}

void SpectatorManager::AskForMatch() {
    Meta::SpectateMatchRequest request;
    request.secret = Secret();
    Meta::ServerConnection::Instance()->Send(
        request,
        [code = Secret()](Meta::SpectateMatchRequest::Response& response) {
            using Answer = Meta::SpectateMatchRequest::ResponseType;
            // If he gave up code A and now searches with B, a late answer for A is dropped here.
            if (!IsAwaited(code))
                return;
            // Any other result leaves the search open, and the event can still bring the match.
            if (response.result == Answer::MatchFound)
                StartSpectating(response.matchInfo, response.matchSession);
            else if (response.result == Answer::TooManySpectators)
                HandleFailure();
        },
        [code = Secret()] {
            // Without this test, a late failure of an abandoned search would call LeaveMatch on
            // the match that he has entered since.
            if (IsAwaited(code))
                HandleFailure();
        });
}

// He may have given up since, and be in a match or look for another one.
bool SpectatorManager::IsAwaited(const std::string& code) {
    // The idle test also keeps a reply and an event for the same code from both starting a match,
    // once the client is busy with the first.
    return LocalSettings::Instance().IsSpectator && ClientManager::Instance()->IsIdle() && code == Secret();
}

void SpectatorManager::StartSpectating(const Meta::MatchInfo& matchInfo, const Meta::MatchSession& matchSession) {
    UI::PopupMessages().HideDialogMessage();
    ClientManager::Instance()->EnterOnlineMatchAsSpectator(MatchInfoExtensions::ToPlayed(matchInfo), matchSession);
}

void SpectatorManager::HandleFailure() {
    UI::PopupMessages().ShowErrorDuringPerformOperationMessage();
    Reset();
}

// Also runs when a search ends before any match was entered.
void SpectatorManager::Reset() {
    ClientManager::Instance()->LeaveMatch(true);
}

} // namespace Game
