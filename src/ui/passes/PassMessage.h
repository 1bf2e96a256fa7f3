#pragma once

#include "ui/popups/PopupMessage.h"

namespace Engine {
class UIText;
}

namespace Game::UI {

// What the battle pass is.
class PassMessage : public SimplePopupMessage {
    REFLECTED(PassMessage)

public:
    static void Open();

    void Enable() override;

private:
    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _adviceLabel = nullptr;
};

} // namespace Game::UI
