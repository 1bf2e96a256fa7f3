/*
 * Declares one popup for two kinds of pass. Each kind has settings of its own with texts, pictures
 * and a colour, while the title, the advice and the effects that these fill are shared.
 */
#pragma once

#include "engine/math/Color.h"
#include "ui/popups/PopupMessage.h"

namespace Engine {
class Graphic;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class LocalizationText;

// What the battle pass is, or that of the clan.
class PassMessage : public SimplePopupMessage {
    REFLECTED(PassMessage)

public:
    // Ties a picture and its label in the popup to what goes into them.
    struct PassImageView {
        REFLECTED_RECORD(PassImageView)

        Engine::UIImage* image = nullptr;
        LocalizationText* label = nullptr;
        Engine::Sprite* sprite = nullptr;
        std::string textKey;
    };
    struct PassMessageSettings {
        REFLECTED_RECORD(PassMessageSettings)

        std::string titleKey, adviceKey;
        std::vector<PassImageView> passViews;
        Engine::Color fxColor;
    };

    static void Open(bool isForClan);

    void Enable() override;

private:
    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _adviceLabel = nullptr;
    std::vector<Engine::Graphic*> _fx; // in the colour of the pass
    PassMessageSettings _battlePassMessageSettings, _clanPassMessageSettings;

    // Not among the reflected fields: Open sets it before the popup is shown.
    bool _isForClan = false;
};

} // namespace Game::UI
