#pragma once

namespace Game::UI {

// Shows that there is news behind an element.
class INavigationAlertBehaviour {
public:
    virtual ~INavigationAlertBehaviour() = default;
    virtual void SetAlertActive(bool enable) = 0;
};

} // namespace Game::UI
