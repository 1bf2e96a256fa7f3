#pragma once

#include "engine/scene/SceneObject.h"
#include "meta/ServerConnection.h"

#include <memory>
#include <string_view>
#include <vector>

// A connection whose server is the test: it keeps what was asked, for the test to answer, and takes events. It is in
// use from its making.
class TestMetaConnection : public Meta::ServerConnection {
    REFLECTED(TestMetaConnection)

public:
    static TestMetaConnection& Create() {
        return Engine::SceneObject::Create("Connection").AddComponent<TestMetaConnection>();
    }

    using Meta::ServerConnection::Send;
    void Send(std::unique_ptr<Meta::AbstractRequest> request, Meta::ResponseCallback responseCallback,
              Meta::FailureCallback failureCallback) override;

    // Answers the oldest request of the kind with what the call puts into the reply. Gives the request, or null when
    // there is none.
    template <class Request, class Fill>
    std::unique_ptr<Request> Answer(Fill fill) {
        Asked asked = Take(Request().Type());
        if (!asked.request)
            return nullptr;
        fill(static_cast<typename Request::Response&>(asked.request->GetResponse()));
        asked.success(asked.request->GetResponse());
        return std::unique_ptr<Request>(static_cast<Request*>(asked.request.release()));
    }
    template <class Request>
    bool Fail() {
        const Asked asked = Take(Request().Type());
        if (asked.request && asked.failure)
            asked.failure();
        return asked.request != nullptr;
    }
    // Nobody will answer what was asked so far.
    void ForgetAsked() { _asked.clear(); }
    template <class Event>
    void Push(Event event) {
        if (const auto handler = _eventHandlers.find(event.Type()); handler != _eventHandlers.end())
            handler->second(event);
    }

    bool IsUseless() const override { return false; }
    bool IsAuthed() const override { return true; }
    bool IsBusy() const override { return !_asked.empty(); }
    bool ForceReconnectAfterPause() const override { return false; }
    void SetForceReconnectAfterPause(bool) override {}
    bool UseMonotonicTime() const override { return false; }
    void SetUseMonotonicTime(bool) override {}
    void ForgetLastAuthedSocialId() override {}
    void SocialAuth() override {}
    void AppleSignIn() override {}
    void ChooseSocialAccount(Engine::Action<>, Meta::FailureCallback) override {}
    void ChooseAppleAccount(Engine::Action<>, Meta::FailureCallback) override {}
    void Connect(int, std::string_view) override {}
    void Disconnect(bool) override {}
    void Reconnect() override {}

private:
    struct Asked {
        std::unique_ptr<Meta::AbstractRequest> request;
        Meta::ResponseCallback success;
        Meta::FailureCallback failure;
    };

    Asked Take(Meta::RequestType type);

    std::vector<Asked> _asked;
};
