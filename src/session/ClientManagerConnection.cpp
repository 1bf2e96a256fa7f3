// The way to the battle server, directly or through a proxy, and back after a loss.
#include "session/ClientManager.h"

#include "account/Account.h"
#include "analytics/BattleAnalytics.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ClientEntity.h"
#include "battle_net/peers/PeerEntity.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "meta/messages/MatchRecords.h"
#include "session/AuthData.h"
#include "session/GameServerConfig.h"
#include "session/GameServerProxy.h"

namespace Game {

using Utils::Analitycs::BattleAnalytics;
using Vexnet::NetworkEnviroment;

// Called for a direct connection, after a proxy port has been found, and again when a lost
// connection is restored, so it has to work with a network that already runs as well as without
// one.
void ClientManager::StartClient(std::string_view playerSessionId, std::string_view serverIp, int serverPort) {
    SetState(ClientState::ConnectingToGameServer);
    if (!NetworkEnviroment::IsActive())
        StartNetwork(Vexnet::NetworkType::Client);
    Vexnet::ClientEntity& client = NetworkEnviroment::Client();
    // Taking the handler off first keeps it from being registered twice when the same client is
    // used for another attempt. Registered twice, one loss of the connection would be handled as
    // two.
    const auto listen = [this](auto& event, auto handler) {
        event.Remove(this, handler);
        event.Add(this, handler);
    };
    listen(client.onConnect, &ClientManager::OnGameServerConnect);
    listen(client.onDisconnect, &ClientManager::OnGameServerDisconnect);
    listen(client.onAuthMessageSent, &ClientManager::OnAuthMessageSent);
    listen(client.onNetworkError, &ClientManager::OnNetworkError);
    client.onMessageReceived = [this](const Vexnet::ClientEntity::MessageReceivedData& data) {
        return HandleBattleMessage(data.stream, data.msgType, data.lastHandledMsgType, data.packetTime);
    };
    if (LaunchParams::WithoutMeta())
        listen(client.onPartialBinaryArrayReceived, &ClientManager::HandleMatchDocument);
    client.InitHost(0, 1);

    const Account& account = Account::Instance();
    if (LaunchParams::WithoutMeta()) {
        _authData = std::make_unique<AuthExtraData>(AuthExtraData::OfAccount());
    } else {
        auto data = std::make_unique<AuthTutorialFlagData>();
        data->tutorialFlag = account.Rating() == 0;
        _authData = std::move(data);
    }
    std::string playerId = account.PlayerId();
    // A spectator joins under his account id with the session id appended, so "p1" in session "s7"
    // becomes "p1s7" and differs from the plain id of a player.
    if (LocalSettings::Instance().IsSpectator)
        playerId += playerSessionId;
    client.ConnectToServer(playerId, playerSessionId, _authData.get(), serverIp, serverPort);
}

void ClientManager::ConnectViaProxy() {
    SetState(ClientState::ConnectingToGameServer);
    // Each call makes the answers to earlier ones void. If query 1 is still open when query 2 is
    // sent, the answer to 1 finds 1 != 2 and does nothing, whether it brings a port or a failure.
    const int query = ++_proxyQuery;
    GameServerProxy::Instance()->RetrieveProxyPort(
        _matchSession->host, _matchSession->port, _matchSession->proxyHost, _matchSession->proxyPort,
        [this, query](int port) {
            // The session may have been dropped while the port was looked up, and its fields are
            // needed here.
            if (query == _proxyQuery && _matchSession)
                StartClient(_matchSession->playerSessionId, _matchSession->proxyHost, port);
        },
        [this, query] {
            if (query != _proxyQuery)
                return;
            Engine::Log::Error("Can't retreive proxy port");
            LeaveMatch();
            _screens->ShowDisconnectMessage();
        });
}

bool ClientManager::IsTimedOut(float limit, std::string_view message) const {
    // Reaching the limit counts as too long. With a limit of 30, 29.9 seconds give false and 30.7
    // give true, logged as 30.
    if (_timer < limit)
        return false;
    Engine::Log::Error("{0}", Engine::Format(message, static_cast<int>(_timer)));
    return true;
}

void ClientManager::WaitForMatchSession() {
    // The limit is checked before the session, so one that comes too late isn't used any more.
    // Without either, nothing happens and the state goes on.
    if (IsTimedOut(GameServerConfig::Instance().waitMatchReadyTimeout, "Didn't receive matchReadyEvent in {0} seconds"))
        ForceDisconnect(true);
    else if (_matchSession && _shouldConnectViaProxy)
        ConnectViaProxy();
    else if (_matchSession)
        StartClient(_matchSession->playerSessionId, _matchSession->host, _matchSession->port);
}

void ClientManager::OnGameServerConnect() {
    Engine::Log::Info("Successfully connected to server!");
    if (_state != ClientState::ConnectingToGameServer) {
        Engine::Log::Error("OnGameServerConnect called in wrong state = {0}", Engine::EnumName(_state));
        return;
    }
    // Reads the flag and clears it in one step, so that a later first connection isn't reported as
    // a reconnect. The time sent is that of the connecting state in milliseconds, without the
    // preparation before it: 2.5 seconds give 2500.
    if (std::exchange(_isReconnecting, false)) {
        Utils::AnalyticsEvent::Create("BattleReconnect")
            .AddConnectTypeParams()
            .AddParams({{"reconnectionTime", static_cast<int>(_timer * 1000)}})
            .Send();
        if (!LaunchParams::WithoutMeta())
            _screens->HideDialog();
    }
    BattleAnalytics::OnBattleConnect(_shouldConnectViaProxy);
}

// This, and not OnGameServerConnect, moves the state on. Without a meta server the match is still
// unknown and has to come from the battle server; otherwise it was known before connecting, and
// the loading can be reported as finished at once.
void ClientManager::OnAuthMessageSent() {
    if (LaunchParams::WithoutMeta()) {
        SetState(ClientState::WaitingMatchInfoWithoutMeta);
        return;
    }
    SetState(ClientState::WaitingForOtherPlayers);
    NetworkEnviroment::Client().SendLoadingFinishedMessage();
}

void ClientManager::OnGameServerDisconnect() {
    HandleGameServerDisconnect("Disconnect", {});
}

void ClientManager::OnNetworkError(const Vexnet::NetworkErrorData& error) {
    HandleGameServerDisconnect(Engine::EnumName(error.errorCode), error.operation);
}

void ClientManager::HandleGameServerDisconnect(std::string_view reason, std::string_view operation) {
    Engine::Log::Info("Disconnected from server!");
    Engine::Log::Info("Reason: {0} {1}", reason, operation);
    if (LaunchParams::WithoutMeta()) {
        // Has to be read before LeaveMatch, which changes the state. The player is told of the
        // loss only if it cut off a running battle.
        const bool isLost = _state == ClientState::Playing;
        LeaveMatch();
        if (isLost)
            _screens->ShowDisconnectMessage();
        return;
    }
    switch (_state) {
    case ClientState::Idle:
    case ClientState::IdleDuringMatch:
    case ClientState::SearchingMatch:
        Engine::Log::Error("HandleGameServerDisconnect called in wrong state = {0}", Engine::EnumName(_state));
        break;
    case ClientState::ConnectingToGameServer:
        // A direct connection that fails gets one more try through the proxy, if the session names
        // one. As the flag is set from then on, a failure there goes on to the message below. A
        // reconnect that fails here ends the match too, and isn't tried again.
        if (!_shouldConnectViaProxy && _matchSession && !_matchSession->proxyHost.empty()) {
            _shouldConnectViaProxy = true;
            if (NetworkEnviroment::IsActive())
                NetworkEnviroment::Shutdown();
            ConnectViaProxy();
            break;
        }
        Engine::Log::Error("Didn't connect to gameServer");
        LeaveMatch();
        _screens->ShowDialog({.text = TextsManager::GetText("dialog_message_cant_connect_to_game_server")});
        break;
    case ClientState::PlayingFinishedGame:
    case ClientState::WaitingGameResult:
        // The battle is over and its result comes from the meta server, so the connection is only
        // closed and not restored.
        if (NetworkEnviroment::IsActive())
            NetworkEnviroment::Shutdown();
        break;
    default:
        Reconnect(reason, operation);
    }
}

void ClientManager::Reconnect(std::string_view reason, std::string_view operation) {
    constexpr int mostReconnects = 5;
    // Five losses in a match are made good. At the sixth the count is already 5, and the player is
    // taken out of the match.
    if (_successiveReconnectsCount >= mostReconnects) {
        Engine::Log::Error("Too many reconnects in one match");
        LeaveMatch();
        _screens->ShowDisconnectMessage();
        return;
    }
    ++_successiveReconnectsCount;
    BattleAnalytics::OnBattleDisconnected(reason, operation, _shouldConnectViaProxy);
    // The old network has to be gone before the preparation leads to StartClient, which starts a
    // new one only if none is active.
    if (NetworkEnviroment::IsActive())
        NetworkEnviroment::Shutdown();
    _screens->ShowDialog({.kind = SessionDialog::Kind::Waiting,
                          .text = TextsManager::GetText("dialog_message_reconnecting_to_game_server"),
                          .playSound = false});
    // OnGameServerConnect takes this as the sign to report the reconnect and to close the waiting
    // dialog shown above.
    _isReconnecting = true;
    Prepare(PrepareMatch(false));
}

} // namespace Game
