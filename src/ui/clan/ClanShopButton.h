#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

// The way to the clan's shop. While a clan sale runs, it says for how long, and looks otherwise.
class ClanShopButton : public Engine::Component {
    REFLECTED(ClanShopButton)

public:
    void Awake() override;
    void OnEnable() override;
    void Update() override;

private:
    Engine::UIText* _clanShopbuttonLabel = nullptr;
    Engine::UIImage* _background = nullptr; // during a sale
    Engine::UIImage* _border = nullptr;     // at other times
    Engine::SceneObject* _glowFx = nullptr;

    Engine::Color _defaultTextColor;
    int _shownSecond = 0; // on the server's clock
};

} // namespace Game::UI
