#pragma once

#include "engine/reflect/Reflect.h"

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

// Lets records name the template of a popup without knowing popups; defined beside the class.
extern const Engine::Type popupReference;

} // namespace Game::UI

template <>
struct Engine::TypeOf<Game::UI::AbstractPopupMessage*> {
    static constexpr const Type* value = &Game::UI::popupReference;
};
