#include "engine/device/PlatformBridge.h"

#include "engine/world/World.h"

#include <mutex>
#include <vector>

namespace Engine {

namespace {

struct Bridge {
    Bridge() {
        World::Current().AddCall(Phase::Input, [this] { Deliver(); });
    }
    void Deliver() {
        std::vector<std::pair<std::string, Json>> told;
        {
            const std::scoped_lock lock(mutex);
            told.swap(messages);
        }
        for (const auto& [name, message] : told)
            onMessage.Raise(name, message);
    }

    std::unique_ptr<PlatformBridge> current = std::make_unique<PlatformBridge>();
    Event<const std::string&, const Json&> onMessage;
    std::mutex mutex;
    std::vector<std::pair<std::string, Json>> messages;
};

const WorldLocal<Bridge> bridge;

} // namespace

std::optional<Json> PlatformBridge::Ask(std::string_view name, std::initializer_list<Json> arguments) {
    Json list = Json::Array();
    for (const Json& argument : arguments)
        list.Add(argument);
    return Current().Call(name, list);
}

PlatformBridge& PlatformBridge::Current() {
    return *bridge->current;
}

void PlatformBridge::Use(std::unique_ptr<PlatformBridge> current) {
    bridge->current = std::move(current);
}

Event<const std::string&, const Json&>& PlatformBridge::OnMessage() {
    return bridge->onMessage;
}

void PlatformBridge::Tell(std::string name, Json message) {
    const std::scoped_lock lock(bridge->mutex);
    bridge->messages.emplace_back(std::move(name), std::move(message));
}

} // namespace Engine
