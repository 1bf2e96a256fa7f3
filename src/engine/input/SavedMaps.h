#pragma once

namespace Engine {

// Where the Preferences keep the maps that InputMapper has saved.
inline constexpr const char* savedMapsKey = "ControllerMaps";

} // namespace Engine
