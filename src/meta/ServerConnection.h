#pragma once

#include "engine/base/Event.h"
#include "engine/base/Log.h"
#include "engine/scene/Component.h"
#include "meta/ConnectionType.h"
#include "meta/Message.h"
#include "meta/mock/IMetaConnection.h"

#include <concepts>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Meta {

// The client's one channel to the meta server. It connects, logs in and comes back by itself; whoever wants something
// of the server sends a request and gets the answer on the main thread.
class ServerConnection : public Engine::Component, public Mock::IMetaConnection {
    REFLECTED(ServerConnection)

public:
    enum class ConnectionState : std::int32_t { Closed = 0, Connecting = 1, Connected = 2, Authing = 3, Authed = 4 };

    static constexpr float ADV_REQUEST_TIMEOUT = advertisementTimeout;

    // The connection in use. On first use it is the one of the configured kind; none when no scene has it.
    static ServerConnection* Instance();
    static bool HasInstance();
    // The same, but none for a client that was started to play without a meta server.
    static ServerConnection* Current();
    static Meta::ConnectionType CurrentConnectionType();
    static void SwitchConnectionType(Meta::ConnectionType targetType);

    // After each login: first, and once everything that came with it is in place.
    static Engine::Event<>& OnAuthed();
    static Engine::Event<>& OnConnect();
    // With the close code; 0 for a broken or silent line.
    static Engine::Event<std::uint16_t>& OnDisconnect();
    static constexpr std::uint16_t LoggedInElsewhere = 4000; // such a code: it doesn't come back by itself

    virtual Meta::ConnectionType ConnectionType() const { return Meta::ConnectionType::None; }
    // Not logged in, and the last requests have waited for it in vain.
    virtual bool IsUseless() const = 0;
    virtual bool IsAuthed() const { return _state == ConnectionState::Authed; }
    // Requests are on their way.
    virtual bool IsBusy() const = 0;
    virtual bool ForceReconnectAfterPause() const = 0;
    virtual void SetForceReconnectAfterPause(bool value) = 0;
    // Whether times go on while the application stands still.
    virtual bool UseMonotonicTime() const = 0;
    virtual void SetUseMonotonicTime(bool value) = 0;

    virtual void ForgetLastAuthedSocialId() = 0;
    // Link the account to the one that the player has with the platform, or with Apple.
    virtual void SocialAuth() = 0;
    virtual void AppleSignIn() = 0;
    // The player keeps the account of this device.
    virtual void ChooseSocialAccount(Engine::Action<> success, FailureCallback failure) = 0;
    virtual void ChooseAppleAccount(Engine::Action<> success, FailureCallback failure) = 0;

    // An empty address keeps the one that the scene gives.
    virtual void Connect(int connectionId = 0, std::string_view address = {}) = 0;
    virtual void Disconnect(bool shouldReconnect) = 0;
    virtual void Reconnect() = 0;

    // Takes an event as if the server had sent it.
    void InvokeEvent(std::unique_ptr<AbstractEvent> event) override;
    // What can't be sent now waits for the next login or fails. Callbacks may be left out.
    using Mock::IMetaConnection::Send;
    template <std::derived_from<AbstractRequest> T>
    void Send(const T& request, Engine::Function<void(typename T::Response&)> responseCallback = {},
              FailureCallback failureCallback = {}) {
        ResponseCallback call;
        if (responseCallback)
            call = [responseCallback](AbstractResponse& response) {
                responseCallback(static_cast<typename T::Response&>(response));
            };
        Send(std::make_unique<T>(request), std::move(call), std::move(failureCallback));
    }

    // Sends it over the connection in use. Without one, as on a device that plays alone, it fails at once.
    template <std::derived_from<AbstractRequest> T>
    static void Ask(const T& request, Engine::Function<void(typename T::Response&)> responseCallback = {},
                    FailureCallback failureCallback = {}) {
        if (ServerConnection* connection = Reachable())
            connection->Send(request, std::move(responseCallback), std::move(failureCallback));
        else
            failureCallback();
    }

    // One handler for each kind of event; a second one replaces the first.
    template <std::derived_from<AbstractEvent> T>
    void RegisterEventHandler(Engine::Function<void(T&)> handler) {
        if (HasEventHandler<T>())
            Engine::Log::Warning("Event handler for {0} is already registered!", T::StaticType.FullName());
        _eventHandlers[T().Type()] = [handler](AbstractEvent& event) {
            handler(static_cast<T&>(event));
        };
    }
    template <std::derived_from<AbstractEvent> T>
    void RemoveEventHandler() {
        _eventHandlers.erase(T().Type());
    }
    template <std::derived_from<AbstractEvent> T>
    bool HasEventHandler() const {
        return _eventHandlers.contains(T().Type());
    }

    ConnectionState State() const { return _state; }
    double StateTime() const; // seconds since it changed

    void OnEnable() override;
    void OnDisable() override;

protected:
    ServerConnection();

    void SetState(ConnectionState state);
    static bool ShouldConnectOnEnable();
    static void SetShouldConnectOnEnable(bool value);

    std::string _address; // without the protocol's version, which is added
    std::string _url;
    float _pingInterval = 1;
    double _nextPingTime = 0;
    bool _isBot = false; // many of them share one device, so that each adds a suffix to its id
    std::string _botDeviceIdSuffix;
    std::map<EventType, Engine::Function<void(AbstractEvent&)>> _eventHandlers;

private:
    static ServerConnection* Reachable();

    double _lastStateChangeTime = 0; // UTC
    ConnectionState _state = ConnectionState::Closed;
};

} // namespace Meta
