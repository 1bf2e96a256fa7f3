#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflected.h"

#include <string>

namespace Game::UI {

class AbstractScreen;

// Where a screen stands. Its objects are made from its layout when somebody first goes there, for all of them at once
// would keep the player waiting at the start.
struct ScreenPlace {
    REFLECTED_RECORD(ScreenPlace)

    Data::UINavigationNodeId node;
    std::string layout;               // the path of its template
    AbstractScreen* screen = nullptr; // once it is made
};

} // namespace Game::UI
