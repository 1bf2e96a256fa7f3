#pragma once

#include <cstdint>

namespace Game::UI {

// The banner that tells of a maintenance of the servers.
class ServiceMessage {
public:
    enum class State : std::uint8_t { Hided, Minimized, Maximized };

    // Hidden without maintenance, whatever is asked for.
    void UpdateState(bool maximize);
    State GetState() const { return _state; }

private:
    State _state = State::Hided;
};

} // namespace Game::UI
