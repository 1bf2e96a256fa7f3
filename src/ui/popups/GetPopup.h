#pragma once

#include "engine/assets/Assets.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game::UI {

// The one popup that is made from this template.
template <class Popup>
Popup& GetPopup(std::string_view templatePath) {
    return *PopupMessages().RegisterPopupMessage(
        *Engine::Assets::LoadTemplate(templatePath)->template GetComponent<Popup>());
}

} // namespace Game::UI
