#pragma once

#include "core/settings/LocalSettings.h"
#include "engine/net/WebSocket.h"
#include "meta/ServerConnection.h"
#include "meta/messages/SessionMessages.h"

#include <limits>
#include <vector>

namespace Meta {

// The connection over a WebSocket.
class ServerConnectionMain : public ServerConnection {
    REFLECTED(ServerConnectionMain)

public:
    enum class ReconnectRequestState : std::int32_t {
        None = 0,
        ReconnectWhenPossible = 1,
        ForceReconnect = 2,
        ReconnectOnTimeout = 3 // an attempt is on its way; when it takes too long, it is forced
    };

    // What came with a login. The account and the group take their parts from here, before OnConnect.
    static Engine::Event<const AuthRequest::Response&>& OnLogin();
    // A link leads to another account, and the player has to choose.
    static Engine::Event<const MismatchedAccount&, Game::LocalSettings::AuthenticationType>& OnAccountsMismatch();
    // Who plays here since the last login, and comes back with the next one; nobody before the first. Where it is empty
    // the server chooses.
    static std::optional<std::string>& PlayerId();
    // How the player stays signed in if another way that he tries comes to nothing.
    static Game::LocalSettings::AuthenticationType& LinkBefore();
    // The group to leave with the next login; cleared by it.
    static std::optional<std::string>& GroupIdToLeave();
    // Leads the player to what his group plays. True when he was elsewhere: what he has asked for there is void.
    static Engine::Function<bool(const GroupInfo&)>& FollowGroup();

    Meta::ConnectionType ConnectionType() const override { return Meta::ConnectionType::Main; }
    // Also once two attempts to connect have failed, which is as long as a request may wait.
    bool IsUseless() const override { return !IsAuthed() && (_pendingIsUseless || _connectionRetriesAmount > 1); }
    bool IsBusy() const override { return _busyRequestsAmount > 0 || !_pendingRequests.empty(); }
    bool ForceReconnectAfterPause() const override { return _forceReconnectAfterPause; }
    void SetForceReconnectAfterPause(bool value) override { _forceReconnectAfterPause = value; }
    bool UseMonotonicTime() const override { return _useMonotonicTime; }
    void SetUseMonotonicTime(bool value) override { _useMonotonicTime = value; }

    void ForgetLastAuthedSocialId() override { _lastAuthedSocialId.clear(); }
    void SocialAuth() override;
    void AppleSignIn() override;
    void ChooseSocialAccount(Engine::Action<> success, FailureCallback failure) override;
    void ChooseAppleAccount(Engine::Action<> success, FailureCallback failure) override;

    void Connect(int connectionId, std::string_view address) override;
    void Disconnect(bool shouldReconnect) override;
    void Reconnect() override;

    void InvokeEvent(std::unique_ptr<AbstractEvent> event) override;
    using ServerConnection::Send;
    void Send(std::unique_ptr<AbstractRequest> request, ResponseCallback responseCallback,
              FailureCallback failureCallback) override;

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;
    void Update() override;

private:
    static constexpr double Never = std::numeric_limits<float>::max();

    struct RequestData {
        std::unique_ptr<AbstractRequest> request;
        ResponseCallback responseCallback;
        FailureCallback failureCallback;
        double timeout = 0; // 0 until the first look at it
        bool isReadable = true;
    };
    struct StateSnapshot {
        double engineTime = 0;
        std::optional<Engine::WebSocket::ReadyState> webSocketConnectionState;
        ConnectionState internalConnectionState{};
        ReconnectRequestState reconnectRequest{};
    };

    double CurrentTime() const;
    std::string Url() const;
    StateSnapshot Snapshot() const;

    // The connection, in ServerConnectionMain.cpp.
    void SetReconnectRequest(ReconnectRequestState value);
    void Reset();
    void CreateWebSocket();
    void DestroyWebSocket();
    void ConnectInternal(bool isForced);
    void ProcessForcedReconnect();
    void RecordDisconnect(int code, std::string reason, std::string message);
    void ProcessDisconnectCode();
    void ReceiveAll();
    void ReportRetries();
    void CheckConnection();
    void Ping();

    // Requests and events, in ServerConnectionRequests.cpp.
    bool CanSend(RequestType type) const;
    bool MayWait(const AbstractRequest& request) const;
    void HandleImpossibleSend(RequestData data);
    void SendNow(RequestData data);
    void ReceiveMessage(const std::vector<std::uint8_t>& message);
    void ReceiveEvent(EventType type, Engine::ByteReader& reader);
    // True when one has waited too long.
    bool CheckTimeouts();
    void FailPendingRequests(bool keepBackground);
    void ProcessReceived();
    void ProcessLast(); // before the line is given up
    void Answer(std::uint32_t requestId);

    // The login, in ServerConnectionLogin.cpp.
    void ProcessConnected();
    void ProcessLogin(AuthRequest::Response& response, Language language);
    void SendPendingRequests();
    Engine::Routine AskWhichAccount(MismatchedAccount found, Game::LocalSettings::AuthenticationType type);
    void ChooseAccount(std::string socialId, Engine::Action<> success, FailureCallback failure);

    bool _forceReconnectAfterPause = false;
    bool _useMonotonicTime = false;
    double _time = 0; // also goes on while a battle stands still
    std::unique_ptr<Engine::WebSocket> _webSocket;
    int _connectionId = 0; // for the log
    std::uint32_t _requestId = 0;
    ReconnectRequestState _reconnectRequest = ReconnectRequestState::None;
    bool _autoReconnectIsForbidden = false;
    int _connectionRetriesAmount = -1, _analyticsConnectionRetriesAmount = -1;

    bool _pendingIsUseless = false;
    int _busyRequestsAmount = 0;                    // in flight, without pings
    std::map<std::uint32_t, RequestData> _requests; // in flight, by id
    std::vector<RequestData> _pendingRequests;
    // What came and is still to be handled.
    struct Received {
        std::unique_ptr<AbstractEvent> event; // none for an answer
        std::uint32_t requestId = 0;          // which is answered
    };
    std::vector<Received> _received;

    // Waits for the next update.
    std::optional<std::uint16_t> _disconnectCode;
    std::string _disconnectReason, _disconnectMessage;
    bool _isCloseTold = false; // the socket is closing, and everybody knows why

    bool _draining = false;
    double _nextAllowedConnectionAttemptTime = 0;
    double _connectionRequestTimeout = Never;
    std::optional<Language> _languageOfNewerTexts; // that came with the login; none where what ships counts
    std::string _lastAuthedSocialId;
    std::optional<StateSnapshot> _prePauseState;
};

} // namespace Meta
