/*
 * Reads a frame as the message that its leading type number names, creating the object by its
 * reflected name.
 */
#include "meta/Message.h"
#include "meta/MessageTypes.h"

#include <string>

// Any frame that a server could send: replies to every request, and events. Reading must end without harm.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    Engine::ByteReader reader(data, size);
    const int type = reader.Read<std::uint16_t>();
    // Requests and events share one range of numbers, with the events above the last request.
    const bool isEvent = type > static_cast<int>(Meta::RequestType::MaxValue);
    const std::string name(isEvent ? Engine::EnumName(static_cast<Meta::EventType>(type))
                                   : Engine::EnumName(static_cast<Meta::RequestType>(type)));
    const Engine::Type* found = Engine::Type::Find("Meta::" + name + (isEvent ? "Event" : "Request"));
    if (!found || !found->create)
        return 0;
    const std::unique_ptr<Engine::Reflected> message(static_cast<Engine::Reflected*>(found->create()));
    // An event is read into itself, but a request is created only for its response, which is what
    // a server sends.
    if (isEvent)
        static_cast<Meta::AbstractEvent&>(*message).Deserialize(reader);
    else
        static_cast<Meta::AbstractRequest&>(*message).GetResponse().Deserialize(reader);
    return 0;
}
