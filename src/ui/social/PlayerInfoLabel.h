#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

// The player in small: his name, which he can change here, his avatar and how far he is on the way to the next level.
class PlayerInfoLabel : public Engine::Component {
    REFLECTED(PlayerInfoLabel)

public:
    void Init();
    void OnDataChanged();

    void Awake() override { Init(); }

private:
    static void OnNameButtonClick();
    void UpdateExperience();

    Engine::Button* _nameButton = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _levelLabel = nullptr;
    Engine::UIImage* _levelProgress = nullptr;
    Engine::Button* _avatarButton = nullptr;
    Engine::UIImage* _avatarImage = nullptr; // on that button
};

} // namespace Game::UI
