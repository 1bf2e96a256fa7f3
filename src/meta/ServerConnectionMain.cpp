/*
 * Drives the life of one WebSocket connection: opens it, notices when it closes or stalls, tells
 * listeners and tries again. Calls such as Reconnect only leave a wish in _reconnectRequest, and a
 * loss leaves a code in _disconnectCode; Update acts on both in a fixed order: read the socket,
 * check the deadline, replace or drop the line, start an attempt, log in or ping, then hand out
 * what was received. Reset is the common way back to the closed state, so whatever has to outlast
 * it must be set after it.
 */
#include "meta/ServerConnectionMain.h"

#include "config/settings/VersionsConfig.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "meta/MetaConnectionConfig.h"
#include "meta/ReconnectTokens.h"

#include <algorithm>
#include <utility>

namespace Meta {

REFLECT(ServerConnectionMain, ServerConnection)

namespace {

using Engine::Log;
using Engine::WebSocket;
using Utils::AnalyticsEvent;

// As LoggedInElsewhere, since the client is too old.
constexpr int outdatedClient = 4001;
// The game logs in again by itself, without what the server has refused.
constexpr int unauthorized = 4003, expiredToken = 4004;

const Game::MetaConnectionConfig& Config() {
    return Game::MetaConnectionConfig::Instance();
}

AnalyticsEvent ConnectionEvent(std::string_view name) {
    AnalyticsEvent event = AnalyticsEvent::Create("MetaConnectionReplacement" + std::string(name));
    event.AddConnectTypeParams();
    return event;
}

std::string_view NameOf(const std::optional<WebSocket::ReadyState>& state) {
    return state ? Engine::EnumName(*state) : "NULL";
}

} // namespace

// A deadline can only be compared with the clock it was set by, and the two drift apart whenever a
// frame takes longer than a third of a second.
double ServerConnectionMain::CurrentTime() const {
    return _useMonotonicTime ? Engine::Time::RealTime() : _time;
}

std::string ServerConnectionMain::Url() const {
    // Strips the trailing slashes before adding one, so "a//" and version "1.2" give "a/1.2". For
    // an empty address the search returns npos, npos + 1 wraps to 0, and just the slash and the
    // version remain.
    return _address.substr(0, _address.find_last_not_of('/') + 1).append("/").append(Game::VersionsConfig::gameVersion);
}

// An empty address keeps the previous one. The socket isn't opened here: Update does that once the
// old one is closed and the minimum interval since the last attempt has passed.
void ServerConnectionMain::Connect(int connectionId, std::string_view address) {
    Reset();
    _connectionId = connectionId;
    if (!address.empty())
        _address = address;
    // Lifts the ban that a disconnect code may have left. It must come before the request below,
    // which would otherwise be turned into None.
    _autoReconnectIsForbidden = false;
    SetReconnectRequest(ReconnectRequestState::ReconnectWhenPossible);
    SetShouldConnectOnEnable(true);
}

// Leaves a ban on reconnecting in place, so while one stands, shouldReconnect starts no attempt.
void ServerConnectionMain::Disconnect(bool shouldReconnect) {
    Reset();
    if (shouldReconnect)
        SetReconnectRequest(ReconnectRequestState::ReconnectWhenPossible);
    SetShouldConnectOnEnable(shouldReconnect);
}

// The forced request waits neither for the old socket to close nor for the minimum interval
// between attempts.
void ServerConnectionMain::Reconnect() {
    Reset();
    SetReconnectRequest(ReconnectRequestState::ForceReconnect);
    SetShouldConnectOnEnable(true);
}

// Setting the same value again doesn't move the deadline, so repeated calls can't put off the
// forced reconnect for ever. ReconnectWhenPossible doesn't weaken a ForceReconnect that still has
// to be carried out. A real change to anything but None starts a new deadline.
void ServerConnectionMain::SetReconnectRequest(ReconnectRequestState value) {
    using enum ReconnectRequestState;
    if (value == _reconnectRequest || (value == ReconnectWhenPossible && _reconnectRequest == ForceReconnect))
        return;
    const std::string name = GetType().FullName();
    // None passes even under a ban, so that Reset can still clear a request.
    if (value != None && _autoReconnectIsForbidden) {
        Log::Info("{0} FORBIDDEN reconnectRequest: {1} -> {2} instead of {3} -> {4}", name,
                  Engine::EnumName(_reconnectRequest), Engine::EnumName(None), Engine::EnumName(_reconnectRequest),
                  Engine::EnumName(value));
        _reconnectRequest = None;
        _connectionRequestTimeout = Never;
        return;
    }
    Log::Info("{0} reconnectRequest: {1} -> {2}", name, Engine::EnumName(_reconnectRequest), Engine::EnumName(value));
    _reconnectRequest = value;
    _connectionRequestTimeout = value == None ? Never : CurrentTime() + Config().ReplacementReconnectRequestTimeout();
}

// Requests that wait for a login stay; those in flight fail, unless the game ends: then nobody hears of it any more.
void ServerConnectionMain::Reset() {
    _disconnectCode.reset();
    _disconnectReason.clear();
    _disconnectMessage.clear();
    _requestId = 0;
    _busyRequestsAmount = 0;
    // Taken out of the member first, because a failure callback may send or reset and so change
    // _requests while the loop below runs.
    const auto failed = std::exchange(_requests, {});
    _received.clear();
    _draining = false;
    _connectionRequestTimeout = Never;
    _nextPingTime = CurrentTime() + _pingInterval;
    if (_webSocket)
        _webSocket->Close();
    // Set before the callbacks run: a request that one of them sends is then queued or refused
    // instead of going out on the closing socket.
    SetState(ConnectionState::Closed);
    SetReconnectRequest(ReconnectRequestState::None);
    if (Engine::World::Current().IsQuitting())
        return;
    for (const auto& [_, data] : failed)
        data.failureCallback();
}

void ServerConnectionMain::CreateWebSocket() {
    DestroyWebSocket();
    // The address this socket was made for; _address may change while it lives.
    _url = Url();
    Log::Info("Creating new WebSocket(id = {0}) for connection to {1}", _connectionId, _url);
    _webSocket = std::make_unique<WebSocket>(_url, Config().MaxMessageSize());
}

void ServerConnectionMain::DestroyWebSocket() {
    _webSocket.reset();
    // The flag speaks of the old socket and must not swallow the first close of a new one.
    _isCloseTold = false;
}

void ServerConnectionMain::ConnectInternal(bool isForced) {
    Log::Info("WebSocket(id = {0}): ConnectInternal", _connectionId);
    // Arms the deadline for this attempt. Opened sets the request back to None; if that doesn't
    // happen in time, CheckConnection forces a new attempt.
    SetReconnectRequest(ReconnectRequestState::ReconnectOnTimeout);
    SetState(ConnectionState::Connecting);
    // The count starts at -1, so the first attempt makes it 0 and isn't reported; the second makes
    // it 1 and is.
    if (++_connectionRetriesAmount > 0)
        ConnectionEvent("Connecting")
            .AddParams({{"retriesAmount", _connectionRetriesAmount}, {"isForced", isForced}})
            .Send();
    _nextAllowedConnectionAttemptTime = CurrentTime() + Config().ReplacementMinConnectionAttemptInterval();
    // The old socket is used again unless Url() has changed, as after Connect with another
    // address.
    if (!_webSocket || _webSocket->Url() != Url())
        CreateWebSocket();
    // A socket that is used again may still carry the mark of its last close, but a failure of
    // this attempt has to be reported.
    _isCloseTold = false;
    _webSocket->Connect();
}

void ServerConnectionMain::ProcessForcedReconnect() {
    // Comes before Reset, which would throw away answers and events that have already arrived.
    ProcessLast();
    Log::Info("WebSocket(id = {0}): force reconnect to {1}", _connectionId, Url());
    // Read after ProcessLast, whose handlers may have disconnected, and before Reset, which sets
    // Closed in any case. It spares listeners a disconnect when the line was already down.
    const bool wasClosed = State() == ConnectionState::Closed;
    Reset();
    if (!wasClosed)
        OnDisconnect().Raise(0);
    // The old socket may still be closing, so ConnectInternal has to make a new one.
    DestroyWebSocket();
    if (ShouldConnectOnEnable()) // unless a handler has left for good
        ConnectInternal(true);
}

void ServerConnectionMain::RecordDisconnect(int code, std::string reason, std::string message) {
    _disconnectCode = static_cast<std::uint16_t>(code);
    _disconnectReason = std::move(reason);
    _disconnectMessage = std::move(message);
}

void ServerConnectionMain::ProcessDisconnectCode() {
    // Copied, as Reset empties the optional before the code is passed on.
    const std::uint16_t code = *_disconnectCode;
    // These two codes stop automatic attempts. The token codes below don't: after 4004 the token
    // is forgotten and, if a connection is still wanted, a new attempt is requested at the end.
    if (code == ServerConnection::LoggedInElsewhere || code == outdatedClient)
        _autoReconnectIsForbidden = true;
    if (code == unauthorized || code == expiredToken)
        ReconnectTokens::Forget(_address, ReconnectTokens::Find(_address, PlayerId()).playerId);
    Log::Info("WebSocket(id = {0}): received {1} disconnect code with \"{2}\" reason and auto reconection is {3} "
              "forbidden",
              _connectionId, code, _disconnectReason, _autoReconnectIsForbidden ? "" : "not");
    ConnectionEvent("Disconnect")
        .AddParams({{"code", static_cast<int>(code)}, {"reason", _disconnectReason}, {"message", _disconnectMessage}})
        .Send();
    Reset();
    // Reset has just closed the socket. A Closed or Failed event that still follows is swallowed
    // in ReceiveAll, so OnDisconnect isn't raised twice for one loss.
    _isCloseTold = true;
    OnDisconnect().Raise(code);
    // Not after a disconnect that was meant to last.
    if (!_autoReconnectIsForbidden && ShouldConnectOnEnable())
        SetReconnectRequest(ReconnectRequestState::ReconnectWhenPossible);
}

void ServerConnectionMain::ReceiveAll() {
    using Kind = WebSocket::Event::Kind;
    // A flood takes several frames, so that the game goes on.
    constexpr int mostInFrame = 200;
    // With 450 events waiting, three calls read 200, 200 and 50. The socket is checked each time
    // round, because handlers run by ProcessLast may have an effect on it.
    for (int i = 0; i < mostInFrame && _webSocket; ++i) {
        const WebSocket::Event event = _webSocket->Receive();
        switch (event.kind) {
        case Kind::Nothing:
            return;
        case Kind::Opened:
            Log::Info("WebSocket(id = {0}): successfully connected to {1}", _connectionId, _url);
            // Hands the count to ReportRetries and starts again at -1, so that IsUseless also
            // counts from scratch after a later loss.
            _analyticsConnectionRetriesAmount = std::exchange(_connectionRetriesAmount, -1);
            SetState(ConnectionState::Connected);
            SetReconnectRequest(ReconnectRequestState::None);
            break;
        case Kind::Message:
            ReceiveMessage(event.message);
            break;
        case Kind::Closed:
            if (std::exchange(_isCloseTold, false))
                break;
            // Has to run before the state becomes Closed, since ProcessReceived hands out events
            // only while Authed.
            ProcessLast();
            Log::Warning("WebSocket(id = {0}) closed: code = {1}, message = {2}", _connectionId, event.code,
                         event.text);
            SetState(ConnectionState::Closed);
            RecordDisconnect(event.code, "WebSocket closed", event.text);
            break;
        case Kind::Failed:
            if (std::exchange(_isCloseTold, false))
                break;
            ProcessLast();
            Log::Error("WebSocket(id = {0}) error: {1}", _connectionId, event.text);
            SetState(ConnectionState::Closed);
            // An error brings no close code, so 0 stands for it, as it does for a request timeout.
            RecordDisconnect(0, "WebSocket error", event.text);
            break;
        }
    }
}

// When two attempts fail and the third succeeds, the count is 2 and is sent once. A success at the
// first try gives 0 and sends nothing, and -1 means there is nothing new.
void ServerConnectionMain::ReportRetries() {
    if (_analyticsConnectionRetriesAmount > 0)
        ConnectionEvent("Connected").AddParams({{"retriesAmount", _analyticsConnectionRetriesAmount}}).Send();
    _analyticsConnectionRetriesAmount = -1;
}

void ServerConnectionMain::CheckConnection() {
    if (_autoReconnectIsForbidden)
        return;
    if (CurrentTime() >= _connectionRequestTimeout) {
        Log::Warning("Didn't connect to meta in {0} seconds", Config().ReplacementReconnectRequestTimeout());
        SetReconnectRequest(ReconnectRequestState::ForceReconnect);
    } else if (_draining && !IsBusy()) {
        // A ping answer has set _draining. The line is replaced only when no request is in flight
        // or waiting, so that none fails because of it.
        Utils::Report("MetaConnectionReplacementDraining");
        _draining = false;
        SetReconnectRequest(ReconnectRequestState::ForceReconnect);
    } else if (_languageOfNewerTexts && _languageOfNewerTexts != Game::LocalSettings::Instance().Language() &&
               IsAuthed() && !IsBusy()) {
        // He reads another language now, and its newer texts come with a login.
        _languageOfNewerTexts.reset();
        SetReconnectRequest(ReconnectRequestState::ForceReconnect);
    }
}

void ServerConnectionMain::Ping() {
    if (CurrentTime() < _nextPingTime)
        return;
    // Once set, the flag stays, even if a later answer says otherwise.
    Send(PingRequest(), [this](PingRequest::Response& response) { _draining |= response.draining; });
    // Counted from now and not from the planned time, so a long gap is followed by one ping and
    // not by a burst.
    _nextPingTime = CurrentTime() + _pingInterval;
}

void ServerConnectionMain::Update() {
    constexpr float longestFrame = 1.0f / 3; // whatever took longer isn't the server's fault
    // A frame of 5 seconds counts as a third of one, so on this clock requests don't run out of
    // time while the game hangs.
    _time += std::min(Engine::Time::UnscaledDeltaTime(), longestFrame);
    ReceiveAll();
    ReportRetries();
    CheckConnection();
    // A forced reconnect goes first. Its Reset also clears a recorded code, which is then not
    // processed as well.
    if (_reconnectRequest == ReconnectRequestState::ForceReconnect)
        ProcessForcedReconnect();
    else if (_disconnectCode)
        ProcessDisconnectCode();
    // After a disconnect the socket may take some frames to close, and the request stands until
    // then.
    const bool isFree = !_webSocket || _webSocket->State() == WebSocket::ReadyState::Closed;
    if (_reconnectRequest == ReconnectRequestState::ReconnectWhenPossible && isFree &&
        CurrentTime() > _nextAllowedConnectionAttemptTime) {
        Log::Info("WebSocket(id = {0}): going to reconnect to {1}", _connectionId, Url());
        Reset();
        ConnectInternal(false);
    }

    if (State() == ConnectionState::Connected)
        ProcessConnected();
    else if (State() == ConnectionState::Authing || State() == ConnectionState::Authed)
        Ping();

    if (CheckTimeouts())
        return;
    ProcessReceived();
}

ServerConnectionMain::StateSnapshot ServerConnectionMain::Snapshot() const {
    StateSnapshot snapshot{.engineTime = Engine::Time::RealTime(),
                           .internalConnectionState = State(),
                           .reconnectRequest = _reconnectRequest};
    if (_webSocket)
        snapshot.webSocketConnectionState = _webSocket->State();
    return snapshot;
}

void ServerConnectionMain::OnApplicationPause(bool paused) {
    if (CurrentConnectionType() != ConnectionType())
        return;
    if (paused) {
        _prePauseState = Snapshot();
        return;
    }
    // What happened to the line meanwhile counts.
    ReceiveAll();
    const StateSnapshot now = Snapshot();
    const std::optional<StateSnapshot> before = std::exchange(_prePauseState, std::nullopt);
    // Uses real time, since _time hardly moves over a pause. Without a snapshot the result is -1,
    // which is below any limit of zero or more, so no reconnect is forced.
    const double secondsPaused = before ? now.engineTime - before->engineTime : -1;
    AnalyticsEvent event = ConnectionEvent("Unpause");
    event.AddParams({{"secondsPaused", secondsPaused}});
    if (before)
        event.AddParams({{"prePauseWebSocketConnectionState", NameOf(before->webSocketConnectionState)},
                         {"prePauseInternalConnectionState", Engine::EnumName(before->internalConnectionState)},
                         {"webSocketConnectionState", NameOf(now.webSocketConnectionState)},
                         {"internalConnectionState", Engine::EnumName(now.internalConnectionState)}});
    event.Send();

    if (!ShouldConnectOnEnable())
        return; // nobody wants a connection
    // With a limit of 60, a pause of 90 seconds replaces the line even if it still looks open.
    // After 20 seconds, only a socket that was open before and isn't now leads to a new attempt.
    if (secondsPaused > Config().ReplacementMaxPausedTimeBeforeForcedReconnect())
        SetReconnectRequest(ReconnectRequestState::ForceReconnect);
    else if (before && before->webSocketConnectionState == WebSocket::ReadyState::Open &&
             now.webSocketConnectionState != WebSocket::ReadyState::Open)
        SetReconnectRequest(ReconnectRequestState::ReconnectWhenPossible);
}

void ServerConnectionMain::OnEnable() {
    ServerConnection::OnEnable();
    // When Connect has already left this request, nothing changes and its deadline stays.
    if (ShouldConnectOnEnable())
        SetReconnectRequest(ReconnectRequestState::ReconnectWhenPossible);
}

void ServerConnectionMain::OnDisable() {
    ServerConnection::OnDisable();
    StopAllRoutines();
    Disconnect(false);
}

// It has been disabled before, and another connection may be in use by now.
void ServerConnectionMain::OnDestroy() {
    DestroyWebSocket();
}

void ServerConnectionMain::OnApplicationQuit() {
    // With the socket gone, the Reset inside Disconnect has nothing left to close.
    DestroyWebSocket();
    Disconnect(false);
}

} // namespace Meta
