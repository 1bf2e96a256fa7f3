/*
 * Gives messages their numbers, copies and bytes by way of reflection. A number is found by the
 * class's name in the enums of MessageTypes.h, so both must be named alike. Bodies go through Wire
 * in both directions, and Serialize puts the type and the id before the body of a request.
 */
#include "meta/Message.h"

#include "engine/base/Log.h"
#include "engine/reflect/Copy.h"
#include "engine/reflect/Reflect.h"
#include "meta/MessageTypes.h"
#include "meta/Wire.h"

namespace Meta {

REFLECT(AbstractResponse, Engine::Reflected)
REFLECT(AbstractRequest, Engine::Reflected)
REFLECT(AbstractEvent, Engine::Reflected)

namespace {

template <class Number>
Number NumberOf(const Engine::Type& message, std::string_view ending) {
    const std::string_view name = message.SimpleName();
    // SocialAuthRequest has 17 characters; without the 7 of the ending it is looked up as
    // SocialAuth.
    const auto number = Engine::TypeOf<Number>::value->EnumValue(name.substr(0, name.size() - ending.size()));
    if (!number)
        Engine::Log::Error("{0} has no number in MessageTypes.h", name);
    // An unknown name is logged and goes on as number 0. Callers in Message.h keep the result in a
    // static, so the lookup runs once for each class.
    return static_cast<Number>(number.value_or(0));
}

template <class Message>
std::unique_ptr<Message> CopyOf(const Message& original) {
    const Engine::Type& type = original.GetType();
    // Created by its runtime type, so that a copy made through the base class is still the full
    // derived message.
    std::unique_ptr<Message> copy(static_cast<Message*>(static_cast<Engine::Reflected*>(type.create())));
    Engine::CopyFields(type, &original, copy.get());
    return copy;
}

} // namespace

RequestType RequestTypeOf(const Engine::Type& request) {
    return NumberOf<RequestType>(request, "Request");
}

EventType EventTypeOf(const Engine::Type& event) {
    return NumberOf<EventType>(event, "Event");
}

std::string AbstractRequest::ResponseName() const {
    return GetType().FullName() + ".Response";
}

std::unique_ptr<AbstractRequest> AbstractRequest::Copy() const {
    return CopyOf(*this);
}

std::unique_ptr<AbstractEvent> AbstractEvent::Copy() const {
    return CopyOf(*this);
}

void AbstractResponse::Deserialize(Engine::ByteReader& reader) {
    Wire::Read(reader, *this);
}

bool AbstractRequest::SerializeData(Engine::ByteWriter& writer) const {
    return Wire::Write(writer, *this);
}

std::vector<std::uint8_t> AbstractRequest::Serialize() const {
    Engine::ByteWriter writer;
    // Sixteen bits on the wire, though the enum has 32: request numbers must stay within 0 to
    // 65535.
    writer.Write(static_cast<std::uint16_t>(_type));
    writer.Write(id);
    // Type and id are in the buffer already when the body fails, so the whole buffer is dropped.
    return SerializeData(writer) ? writer.Take() : std::vector<std::uint8_t>{};
}

void AbstractEvent::Deserialize(Engine::ByteReader& reader) {
    Wire::Read(reader, *this);
}

} // namespace Meta
