#pragma once

#include "config/ids/Ids.h"
#include "guide/PopupViewData.h"

namespace Game::UI {

// What an event's welcome and its explanation know of it.
struct EventWelcomeViewData : ParalaxPopupViewData {
    Data::EventId eventDataId;
};

} // namespace Game::UI
