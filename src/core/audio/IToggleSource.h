#pragma once

#include "engine/base/Event.h"

namespace Utils {

// A toggle of the game's own, to whoever listens to it. It is a component.
class IToggleSource {
public:
    virtual ~IToggleSource() = default;
    virtual bool IsOn() const = 0;
    virtual Engine::Event<bool>& OnValueChanged() = 0;
};

} // namespace Utils
