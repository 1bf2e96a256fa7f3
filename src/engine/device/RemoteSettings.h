#pragma once

#include "engine/base/Event.h"
#include "engine/json/Json.h"

#include <string>
#include <string_view>

namespace Engine {

// Values by key that the operator can change while clients run. A source delivers them; until it does there are none.
class RemoteSettings {
public:
    static bool HasKey(std::string_view key);
    static bool GetBool(std::string_view key, bool fallback = false);

    // Asks the source for the newest values. They arrive later, or not at all.
    static void ForceUpdate();
    // Raised on the main thread whenever values have arrived.
    static Event<>& OnUpdated();

    // The source is a JSON object at this address, which is asked for at once.
    static void FetchFrom(std::string address);
    // For another source: what ForceUpdate calls, and where the values go (a JSON object). Main thread.
    static void SetSource(Action<> fetch);
    static void Deliver(Json values);
};

} // namespace Engine
