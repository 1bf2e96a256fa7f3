#pragma once

namespace Game {

// Advertisements for rewards. They are switched off: nothing that needs them is shown.
class AdvertisingManager {
public:
    static constexpr bool IsEnabled() { return false; }
};

} // namespace Game
