#pragma once

#include "engine/base/Bytes.h"
#include "engine/reflect/Reflected.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

// In MessageTypes.h, which only those include who ask for a particular number.
enum class RequestType : std::int32_t;
enum class EventType : std::int32_t;

// The number that belongs to the name of a message's class.
RequestType RequestTypeOf(const Engine::Type& request);
EventType EventTypeOf(const Engine::Type& event);

// What the server answers to one request.
class AbstractResponse : public Engine::Reflected {
    REFLECTED(AbstractResponse)

    void Deserialize(Engine::ByteReader& reader);
};

// Something asked of the server. It owns the reply, which is empty until the answer has come.
class AbstractRequest : public Engine::Reflected {
    REFLECTED(AbstractRequest)

    RequestType Type() const { return _type; }
    AbstractResponse& GetResponse() const { return *_response; }
    std::string ResponseName() const;

    // Works for the connection rather than for the player: it may wait while the player's requests are failed.
    virtual bool IsBackground() const { return false; }
    // May wait for the next login even after others have waited in vain.
    virtual bool PendingAlwaysUseful() const { return false; }
    // Seconds, in place of the configured time.
    virtual std::optional<float> CustomTimeout() const { return {}; }

    // False when a text or a list is too long for the wire.
    bool SerializeData(Engine::ByteWriter& writer) const;
    // The whole frame; empty when the body can't be written.
    std::vector<std::uint8_t> Serialize() const;
    // The same question anew, with an empty reply of its own.
    std::unique_ptr<AbstractRequest> Copy() const;

    std::uint32_t id = 0; // given by the connection

protected:
    AbstractRequest(RequestType type, std::unique_ptr<AbstractResponse> response)
        : _type(type), _response(std::move(response)) {}

private:
    RequestType _type;
    std::unique_ptr<AbstractResponse> _response;
};

// Something that the server tells by itself.
class AbstractEvent : public Engine::Reflected {
    REFLECTED(AbstractEvent)

    EventType Type() const { return _type; }
    void Deserialize(Engine::ByteReader& reader);
    std::unique_ptr<AbstractEvent> Copy() const;

    template <class T>
    static std::unique_ptr<AbstractEvent> Deserialize(Engine::ByteReader& reader) {
        auto event = std::make_unique<T>();
        event->AbstractEvent::Deserialize(reader);
        return event;
    }

protected:
    explicit AbstractEvent(EventType type) : _type(type) {}

private:
    EventType _type;
};

// Base of each request: its class lists the fields of the body and has the reply as its Response.
template <class Derived>
struct Request : AbstractRequest {
    Request() : AbstractRequest(Number(), std::make_unique<typename Derived::Response>()) {}
    Request(const Request&) : Request() {}

private:
    static RequestType Number() {
        static const RequestType number = RequestTypeOf(Derived::StaticType);
        return number;
    }
};

template <class Derived>
struct BackgroundRequest : Request<Derived> {
    bool IsBackground() const override { return true; }
};

inline constexpr float advertisementTimeout = 20; // seconds

// The player has earned it by watching: it gets more time than others, and may always wait.
template <class Derived>
struct AdvertisementRequest : Request<Derived> {
    bool PendingAlwaysUseful() const override { return true; }
    std::optional<float> CustomTimeout() const override { return advertisementTimeout; }
};

template <class Derived>
struct PushedEvent : AbstractEvent {
    PushedEvent() : AbstractEvent(Number()) {}

private:
    static EventType Number() {
        static const EventType number = EventTypeOf(Derived::StaticType);
        return number;
    }
};

} // namespace Meta
