#pragma once

#include "engine/reflect/RemoteReference.h"

#include <cstdint>

namespace Game::UI {

class AbstractPopupMessage;

// What a popup is to show. Popups derive their own kinds.
struct BasicPopupViewData {
    virtual ~BasicPopupViewData() = default;

    bool showButton = false;
};

struct ParalaxPopupViewData : BasicPopupViewData {
    std::int32_t timestamp = 0; // the end of its countdown on the server's clock; none at 0 and below
};

} // namespace Game::UI

// Lets records name the template of a popup without knowing popups.
REMOTE_REFERENCE(Game::UI::AbstractPopupMessage)
