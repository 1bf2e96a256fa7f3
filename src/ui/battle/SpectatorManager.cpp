#include "ui/battle/SpectatorManager.h"

#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/world/World.h"
#include "meta/ServerConnection.h"
#include "session/ClientManager.h"
#include "session/MatchInfoExtensions.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game {

namespace {

const Engine::WorldLocal<std::string> secret;

} // namespace

std::string& SpectatorManager::Secret() {
    return *secret;
}

void SpectatorManager::EnterSpectatorMode() {
    UI::Popups().ShowDialogMessage({.message = TextsManager::GetText("dialog_message_enter_matchmaking_string"),
                                    .confirm = {{.onEntered =
                                                     [](const std::string& code) {
                                                         Secret() = code;
                                                         if (code.empty())
                                                             UI::Popups().ShowEmptyInputFieldMessage();
                                                         else
                                                             Search();
                                                     }}},
                                    .cancel = {{}},
                                    .entry = {{.defaultText = Secret(), .charsLimit = 50}}});
}

void SpectatorManager::Search() {
    UI::Popups().ShowDialogMessage({.message = TextsManager::GetText("dialog_searching_match_to_spectate"),
                                    .ok = {{.label = TextsManager::GetText("game_cancel"), .onClick = [] {
                                                UI::Popups().HideDialogMessage();
                                                Reset();
                                            }}}});
    LocalSettings::Instance().IsSpectator = true;
    Meta::ServerConnection& meta = *Meta::ServerConnection::Instance();
    meta.RemoveEventHandler<Meta::SpectatorMatchReadyEvent>();
    meta.RegisterEventHandler<Meta::SpectatorMatchReadyEvent>(&SpectatorManager::HandleSpectatorMatchReadyEvent);
    Meta::SpectateMatchRequest request;
    request.secret = Secret();
    // He may have given up before the answer comes, and be in a match or look for another one.
    const auto isAwaited = [code = Secret()] {
        return LocalSettings::Instance().IsSpectator && ClientManager::Instance()->IsIdle() && code == Secret();
    };
    meta.Send(
        request,
        [isAwaited](Meta::SpectateMatchRequest::Response& response) {
            using Answer = Meta::SpectateMatchRequest::ResponseType;
            if (!isAwaited())
                return;
            if (response.result == Answer::MatchFound)
                StartSpectating(response.matchInfo, response.matchSession);
            else if (response.result == Answer::TooManySpectators)
                HandleFailure();
        },
        [isAwaited] {
            if (isAwaited())
                HandleFailure();
        });
}

void SpectatorManager::HandleSpectatorMatchReadyEvent(const Meta::SpectatorMatchReadyEvent& event) {
    if (event.secret != Secret())
        return;
    // His squad may have taken him into a match since.
    if (!ClientManager::Instance()->IsIdle())
        return Meta::ServerConnection::Instance()->RemoveEventHandler<Meta::SpectatorMatchReadyEvent>();
    StartSpectating(event.matchInfo, event.matchSession);
}

void SpectatorManager::StartSpectating(const Meta::MatchInfo& matchInfo, const Meta::MatchSession& matchSession) {
    UI::Popups().HideDialogMessage();
    const MatchInfo match = MatchInfoExtensions::ToPlayed(matchInfo);
    ClientManager::Instance()->EnterOnlineMatchAsSpectator(match, matchSession);
    // The last call, for it may end the one that was asked to handle the event.
    Meta::ServerConnection::Instance()->RemoveEventHandler<Meta::SpectatorMatchReadyEvent>();
}

void SpectatorManager::HandleFailure() {
    UI::Popups().ShowErrorDuringPerformOperationMessage();
    Reset();
}

void SpectatorManager::Reset() {
    Meta::ServerConnection::Instance()->RemoveEventHandler<Meta::SpectatorMatchReadyEvent>();
    ClientManager::Instance()->LeaveMatch(true);
}

} // namespace Game
