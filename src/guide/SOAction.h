#pragma once

#include "engine/assets/ConfigAsset.h"

#include <cstdint>

namespace Game {

namespace UI {
class AbstractPopupMessage;
}

// Something that a banner, a bonus or the schedule does, as the configuration says. They don't know what it is.
class SOAction : public Engine::ConfigAsset {
    REFLECTED(SOAction)

public:
    virtual void Execute() = 0;
    virtual bool CanExecute() const { return true; }
    // Something waits where it leads.
    virtual bool LeadsToNews() const { return false; }

protected:
    SOAction() = default;
};

class ShowPopupAction : public SOAction {
    REFLECTED(ShowPopupAction)

public:
    void Execute() override;

protected:
    // Of what it tells, on the server's clock: the popup counts down to it. None at 0.
    virtual std::int32_t EndTimestamp() const { return 0; }

private:
    UI::AbstractPopupMessage* _popupMessagePrefab = nullptr;
};

} // namespace Game
