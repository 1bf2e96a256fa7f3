#pragma once

#include "ui/popups/PopupMessage.h"

namespace Engine {
class Graphic;
class UIText;
} // namespace Engine

namespace Game {
class Intel;
class IntelSet;
} // namespace Game

namespace Game::UI {

// Turns intel into rarer intel, as much as the player likes.
class IntelWorkshopPopup : public SimplePopupMessage {
    REFLECTED(IntelWorkshopPopup)

public:
    // A rarity that the player can choose.
    struct Toggle {
        REFLECTED_RECORD(Toggle)

        Engine::Button* button = nullptr;
        Engine::UIText* label = nullptr;
        Engine::SceneObject* pickedGroup = nullptr;
    };

    static void Open(const Intel& intel);

    void OnInit() override;

private:
    const IntelSet& CurrentSet() const;
    int MaxAmount() const;
    void Pick(std::size_t set);
    void SetAmount(int amount);
    void UpdateView();
    void Convert();

    std::vector<Toggle> _toggles;
    Engine::Button* _minusButton = nullptr;
    Engine::Button* _plusButton = nullptr;
    Engine::Button* _maxButton = nullptr;
    Engine::SceneObject* _sliderGroup = nullptr; // with what was bought, spent and is left
    Engine::UIText* _boughtLabel = nullptr;
    Engine::UIText* _spentLabel = nullptr;
    Engine::UIText* _intelsLabel = nullptr; // all that the player has
    Engine::Button* _convertButton = nullptr;
    Engine::UIText* _notEnoughLabel = nullptr;

    const Intel* _intel = nullptr;
    std::size_t _currentSet = 0;
    int _amount = 1;
};

} // namespace Game::UI
