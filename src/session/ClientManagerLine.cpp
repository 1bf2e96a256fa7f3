// What the line to the meta server means for the match.
#include "session/ClientManager.h"

#include "account/PaidOrder.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/world/World.h"
#include "guide/Announcements.h"
#include "guide/IScreens.h"
#include "meta/ServerConnection.h"
#include "session/UnpaidTrainings.h"

namespace Game {

namespace {

// On another device, until he answers that he goes on here.
const Engine::WorldLocal<bool> isPlayedElsewhere;

// Why else the server closes the line for good.
constexpr std::uint16_t outdatedClient = 4001, serverUpdates = 4002, unauthorized = 4003, expiredToken = 4004;

} // namespace

void ClientManager::OnMetaServerConnect() {
    _isMatchmakingStartedEventObsolete = true;
    _hasLostMatch = false;
    *isPlayedElsewhere = false;
    ListenToMetaServer();
    PaidOrder::AskAgain();
    if (LaunchParams::HasOwnServers())
        ClaimUnpaidTrainings(*this);
}

void ClientManager::OnMetaServerDisconnect(std::uint16_t code) {
    _isMatchKnown = _isAwaitedElsewhere = false; // the next login tells whether there still is a match
    if (code >= Meta::ServerConnection::LoggedInElsewhere && code <= expiredToken) {
        if (!IsIdle() && _clientMode == ClientMode::Online) {
            LeaveMatch();
            if (code == serverUpdates) // of which he is told only once
                _screens->ShowDisconnectMessage();
        }
        if (_state == ClientState::IdleDuringMatch)
            SetState(ClientState::Idle);
        return TellWhyClosed(code); // last, as his answer to it is what brings the player back
    }
    // The line broke and comes back by itself.
    if (_state == ClientState::SearchingMatch) {
        _matchmaking.changeScreenOnFailure = true;
        StartMatchmaking(_matchmaking);
    } else if (_state == ClientState::IdleDuringMatch) {
        _hasLostMatch = true;
        SetState(ClientState::Idle);
    }
}

// Whoever fights bots needn't know before the end.
void ClientManager::TellWhyClosed(std::uint16_t code) {
    if (code == Meta::ServerConnection::LoggedInElsewhere) {
        *isPlayedElsewhere = true;
        const auto comeBack = [this] {
            *isPlayedElsewhere = false;
            _screens->HideDialog();
            Meta::ServerConnection::Instance()->Connect();
        };
        return Announcements::Tell({.message = TextsManager::GetText("dialog_message_kick_multilogin"),
                                    .ok = {{.onClick = comeBack}},
                                    .isOver =
                                        [] {
                                            return !*isPlayedElsewhere;
                                        }},
                                   Announcement::Rank::Service);
    }
    const auto say = [this, code] {
        if (code == outdatedClient)
            _screens->ShowUpdateGameDialog();
        else if (code == serverUpdates)
            _screens->ShowServerUpdatingMessage();
        else if (code == unauthorized)
            _screens->ShowAuthorizationFailedPopup();
        else
            _screens->ShowReconnectTokenExpiredPopup();
        return true;
    };
    Announcements::Tell({.id = "closed", .rank = Announcement::Rank::Service, .say = say, .isOver = [] {
                             return Meta::ServerConnection::Instance()->IsAuthed();
                         }});
}

} // namespace Game
