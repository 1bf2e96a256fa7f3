/*
 * Sends requests over the connection and brings answers and events back to those who wait for
 * them. A request that can't go out yet waits in _pendingRequests or fails at once; one that is
 * sent stays in _requests under its id until its answer is handed out. Arriving messages are only
 * decoded and put into _received, and ProcessReceived later runs the callbacks in order of
 * arrival. Callbacks may send, disconnect or reset, so entries are taken out of their container
 * before their callback is called.
 */
#include "meta/ServerConnectionMain.h"

#include "meta/MessageTypes.h"
#include "meta/MetaConnectionConfig.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchResults.h"
#include "meta/messages/SocialMessages.h"

#include <algorithm>
#include <utility>

namespace Meta {

namespace {

using Engine::Log;

struct KnownEvent {
    EventType type;
    std::unique_ptr<AbstractEvent> (*read)(Engine::ByteReader& reader);
};

// Asks a default-made T for its type, so that the type and the reader in one row can't disagree.
template <class T>
KnownEvent Known() {
    return {T().Type(), &AbstractEvent::Deserialize<T>};
}

// The events that reach handlers. Others are only logged.
const KnownEvent* FindEvent(EventType type) {
    // Built on the first call. An event class that is missing here doesn't get from the socket
    // into _received, even if a handler is registered for it.
    static const KnownEvent known[] = {Known<MatchReadyEvent>(),
                                       Known<MatchDoneEvent>(),
                                       Known<GroupInviteEvent>(),
                                       Known<GroupChangedEvent>(),
                                       Known<GroupKickEvent>(),
                                       Known<MatchmakingStartedEvent>(),
                                       Known<MatchmakingCancelledEvent>(),
                                       Known<FriendInviteEvent>(),
                                       Known<AccountChangedEvent>(),
                                       Known<SpectatorMatchReadyEvent>(),
                                       Known<PotentialMatchCreatedEvent>(),
                                       Known<MatchmakingFailedEvent>(),
                                       Known<ClanChangedEvent>(),
                                       Known<ClanInvitesEvent>(),
                                       Known<ClanMissionsChangedEvent>(),
                                       Known<NewInboxMessageEvent>(),
                                       Known<CompetitionStateChangedEvent>(),
                                       Known<CompetitionFinishedEvent>(),
                                       Known<ClanSaleStateChangedEvent>(),
                                       Known<FriendInviteAcceptedEvent>()};
    const auto* found = std::ranges::find(known, type, &KnownEvent::type);
    return found == std::end(known) ? nullptr : found;
}

// A type that the enum doesn't name, say 9000, is logged as "9000".
std::string NameOf(EventType type) {
    const std::string_view name = Engine::EnumName(type);
    return name.empty() ? std::to_string(static_cast<int>(type)) : std::string(name);
}

void Fail(const FailureCallback& callback) {
    callback();
}

} // namespace

// Takes the request over and sends it, queues it or fails it. The failure callback may therefore
// run before Send returns.
void ServerConnectionMain::Send(std::unique_ptr<AbstractRequest> request, ResponseCallback responseCallback,
                                FailureCallback failureCallback) {
    RequestData data{.request = std::move(request),
                     .responseCallback = std::move(responseCallback),
                     .failureCallback = std::move(failureCallback)};
    if (CanSend(data.request->Type()))
        SendNow(std::move(data));
    else
        HandleImpossibleSend(std::move(data));
}

bool ServerConnectionMain::CanSend(RequestType type) const {
    if (!_webSocket || _webSocket->State() != Engine::WebSocket::ReadyState::Open)
        return false;
    // Keeps the order of the login: Auth goes out only in Connected, pings from Authing on, and
    // the rest once Authed.
    switch (type) {
    case RequestType::Ping:
        return State() == ConnectionState::Authing || State() == ConnectionState::Authed;
    case RequestType::Auth:
        return State() == ConnectionState::Connected;
    default:
        return State() == ConnectionState::Authed;
    }
}

// After waiting requests have timed out, only those with PendingAlwaysUseful may still join the
// queue. Auth and Ping concern the present line and don't wait for a later one. In Authed there is
// no login left to wait for, so a failed send is reported at once.
bool ServerConnectionMain::MayWait(const AbstractRequest& request) const {
    if (_pendingIsUseless && !request.PendingAlwaysUseful())
        return false;
    return request.Type() != RequestType::Auth && request.Type() != RequestType::Ping &&
           State() != ConnectionState::Authed;
}

void ServerConnectionMain::HandleImpossibleSend(RequestData data) {
    if (!MayWait(*data.request)) {
        Fail(data.failureCallback);
        return;
    }
    Log::Info("Pending request with type = {0}", Engine::EnumName(data.request->Type()));
    _pendingRequests.push_back(std::move(data));
}

void ServerConnectionMain::SendNow(RequestData data) {
    AbstractRequest& request = *data.request;
    // The id must be in the request before it is serialized, but _requestId advances only after a
    // successful send. After Reset the first id is 1; if that send fails, the old id is put back
    // and the next request tries 1 again.
    const std::uint32_t previousId = std::exchange(request.id, _requestId + 1);
    const bool isPing = request.Type() == RequestType::Ping;
    if (!isPing)
        Log::Info("WebSocket(id = {0}): sending request with type = {1} and id = {2}", _connectionId,
                  Engine::EnumName(request.Type()), request.id);
    std::vector<std::uint8_t> frame = request.Serialize();
    if (frame.empty() || !_webSocket || !_webSocket->Send(std::move(frame))) {
        Log::Error("WebSocket send failed: {0}", Engine::EnumName(request.Type()));
        request.id = previousId;
        // Send gets here only in states where MayWait refuses the request, so its failure callback
        // runs right away.
        HandleImpossibleSend(std::move(data));
        return;
    }
    ++_requestId;
    // Pings are left out, as otherwise they could hold back the reconnects in CheckConnection that
    // wait for IsBusy to end.
    if (!isPing)
        ++_busyRequestsAmount;
    // The reference points to the object behind the pointer, which stays where it is when data is
    // moved, so the id can still be read.
    _requests[request.id] = std::move(data);
}

void ServerConnectionMain::ReceiveMessage(const std::vector<std::uint8_t>& message) {
    Engine::ByteReader reader(message);
    // Events and responses share one range of numbers: above MaxValue it is an event, otherwise a
    // response, and its four-byte id follows.
    const int type = reader.Read<std::uint16_t>();
    if (type > static_cast<int>(RequestType::MaxValue)) {
        ReceiveEvent(static_cast<EventType>(type), reader);
        return;
    }
    const auto id = reader.Read<std::uint32_t>();
    if (reader.HasFailed()) {
        Log::Warning("WebSocket(id = {0}): received a damaged message", _connectionId);
        return;
    }
    const auto found = _requests.find(id);
    if (found == _requests.end()) {
        Log::Warning("WebSocket(id = {0}): received response, but can't handle because requestId doesn't exists",
                     _connectionId);
        return;
    }
    // The response is read into the request's own object and waits there for Answer. The entry
    // stays in _requests until then, so the request still counts as busy.
    found->second.request->GetResponse().Deserialize(reader);
    found->second.isReadable = !reader.HasFailed();
    // The answer is here, so the time it spends in _received must not make it late.
    found->second.timeout = Never;
    // A damaged answer is queued too, and Answer calls the failure callback when its turn comes.
    // If the same id is queued twice, the second finds no entry there and is dropped.
    _received.push_back({.requestId = id});
    const auto requestType = static_cast<RequestType>(type);
    if (reader.HasFailed())
        Log::Error("WebSocket(id = {0}): the response with type = {1} and requestId = {2} is damaged", _connectionId,
                   Engine::EnumName(requestType), id);
    else if (requestType != RequestType::Ping)
        Log::Info("WebSocket(id = {0}): received response with type = {1} and requestId = {2}", _connectionId,
                  Engine::EnumName(requestType), id);
}

void ServerConnectionMain::ReceiveEvent(EventType type, Engine::ByteReader& reader) {
    if (const KnownEvent* known = FindEvent(type)) {
        std::unique_ptr<AbstractEvent> event = known->read(reader);
        // A half-read event is dropped here, before a handler can act on it.
        if (reader.HasFailed()) {
            Log::Error("WebSocket(id = {0}): the event with type = {1} is damaged", _connectionId, NameOf(type));
            return;
        }
        _received.push_back({.event = std::move(event)});
    }
    Log::Info("Received event with type = {0}", NameOf(type));
}

bool ServerConnectionMain::CheckTimeouts() {
    const double now = CurrentTime();
    const auto isLate = [&](RequestData& data) {
        // The clock starts at the first check and not in Send. With a CustomTimeout of 5 and a
        // first look at time 100, the request is late from 105 on.
        if (data.timeout == 0)
            data.timeout = now + data.request->CustomTimeout().value_or(
                                     Game::MetaConnectionConfig::Instance().ReplacementRequestTimeout());
        return now >= data.timeout;
    };

    std::string lateResponse;
    // Goes in order of id, so the lowest late one is named. None is failed here: that is left to
    // the Reset that follows the disconnect.
    for (auto& [_, data] : _requests)
        if (lateResponse.empty() && isLate(data))
            lateResponse = data.request->ResponseName();
    if (lateResponse.empty()) {
        const auto late = std::ranges::find_if(_pendingRequests, isLate);
        if (late == _pendingRequests.end())
            return false;
        lateResponse = late->request->ResponseName();
        // Set before the callbacks run, as otherwise a request that one of them sends again could
        // go straight back into the queue.
        _pendingIsUseless = true;
        FailPendingRequests(false);
    }
    // Only recorded here; the next Update acts on it.
    if (!_autoReconnectIsForbidden)
        RecordDisconnect(0, "Request timeout", "Request timeout. Type = " + lateResponse);
    return true;
}

// Empties the queue and puts the kept requests back before the first callback runs. What the
// callbacks send then lines up behind the kept ones and isn't failed in the same pass.
void ServerConnectionMain::FailPendingRequests(bool keepBackground) {
    std::vector<RequestData> kept, failed;
    for (RequestData& data : std::exchange(_pendingRequests, {}))
        (keepBackground && data.request->IsBackground() ? kept : failed).push_back(std::move(data));
    _pendingRequests = std::move(kept);
    for (const RequestData& data : failed)
        Fail(data.failureCallback);
}

void ServerConnectionMain::Answer(std::uint32_t requestId) {
    const auto found = _requests.find(requestId);
    if (found == _requests.end())
        return; // dropped meanwhile
    // Moved out, erased and uncounted before the callback, which may send, reset or ask IsBusy.
    // The local data keeps the request and its response alive until the callback returns.
    const RequestData data = std::move(found->second);
    _requests.erase(found);
    if (data.request->Type() != RequestType::Ping)
        --_busyRequestsAmount;
    if (!data.isReadable)
        Fail(data.failureCallback);
    else
        data.responseCallback(data.request->GetResponse());
}

// In the order in which it came, answers and events alike, so that the newest state stands in the end. Events that
// nobody handles stay. A handler may reset it all.
void ServerConnectionMain::ProcessReceived() {
    std::size_t next = 0;
    // The number of turns is fixed at the start, so events added by handlers can't keep the loop
    // going. With an unhandled event, answer 7 and a handled event in the queue, next moves to 1
    // and the other two are then taken out at position 1, one after the other. The second
    // condition ends the loop when a handler has cleared the queue.
    for (std::size_t left = _received.size(); left > 0 && next < _received.size(); --left) {
        const AbstractEvent* event = _received[next].event.get();
        const auto handler = event ? _eventHandlers.find(event->Type()) : _eventHandlers.end();
        // Checked anew for each entry, since an earlier handler may have changed the state.
        // Answers pass in any state, because the one to Auth comes before Authed.
        if (event && (State() != ConnectionState::Authed || handler == _eventHandlers.end())) {
            ++next;
            continue;
        }
        const Received received = std::move(_received[next]);
        _received.erase(_received.begin() + static_cast<std::ptrdiff_t>(next));
        if (!received.event) {
            Answer(received.requestId);
            continue;
        }
        const auto call = handler->second; // which may replace itself
        call(*received.event);
    }
}

// Nobody says it again. Only invitations that are still open come with the next login; the others may have ended while
// the game didn't listen.
void ServerConnectionMain::ProcessLast() {
    std::erase_if(_received, [](const Received& received) {
        return received.event && received.event->Type() == EventType::GroupInvite;
    });
    ProcessReceived();
}

// Joins the same queue as events from the socket, so the handler runs in a later ProcessReceived
// and not inside this call. FindEvent isn't asked, so a type that it doesn't list can also reach a
// handler this way.
void ServerConnectionMain::InvokeEvent(std::unique_ptr<AbstractEvent> event) {
    Log::Info("Invoked event with type = {0}", NameOf(event->Type()));
    _received.push_back({.event = std::move(event)});
}

} // namespace Meta
