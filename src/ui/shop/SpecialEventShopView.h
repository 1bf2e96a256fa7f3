#pragma once

#include "engine/ui/UIBehaviour.h"

namespace Engine {
class Button;
class Graphic;
class UIText;
} // namespace Engine

namespace Game::UI {

class AsynchronousImage;
class CustomText;

// Stands before the cards of an event's shop and says what it is about.
class SpecialEventShopView : public Engine::UIBehaviour {
    REFLECTED(SpecialEventShopView)

public:
    // While it is seen.
    void Load();
    void Unload();

    void Awake() override;

private:
    static void OnClick();
    static void ShowInfo();

    Engine::Button* _button = nullptr;
    Engine::Button* _infoButton = nullptr;
    AsynchronousImage* _bg = nullptr;
    std::vector<Engine::Graphic*> _colored; // as the event is
    Engine::UIText* _titleLabel = nullptr;
    CustomText* _descriptionLabel = nullptr;
};

} // namespace Game::UI
