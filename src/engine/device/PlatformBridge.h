#pragma once

#include "engine/base/Event.h"
#include "engine/json/Json.h"

#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// Speaks to the services of a phone and of those who publish the game there, which live outside the application. The
// base is a machine that has none of them.
class PlatformBridge {
public:
    virtual ~PlatformBridge() = default;

    // Nothing where there is nobody to ask. The name is a class and its method, as the other side has them.
    virtual std::optional<Json> Call(std::string_view name, const Json& arguments = Json::Array()) { return {}; }

    // The same of the current one, with the arguments one by one.
    static std::optional<Json> Ask(std::string_view name, std::initializer_list<Json> arguments = {});

    static PlatformBridge& Current();
    static void Use(std::unique_ptr<PlatformBridge> bridge);

    // What the other side tells by itself, or as the late answer to a call: heard in the next frame. Telling is safe
    // from any thread that works for this world.
    static Event<const std::string&, const Json&>& OnMessage();
    static void Tell(std::string name, Json message);
};

} // namespace Engine
