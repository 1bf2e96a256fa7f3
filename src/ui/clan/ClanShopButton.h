#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class UIText;
}

namespace Game::UI {

// The way to the clan's shop. While a clan sale runs, it says for how long.
class ClanShopButton : public Engine::Component {
    REFLECTED(ClanShopButton)

public:
    void OnEnable() override;
    void Update() override;

private:
    Engine::UIText* _clanShopbuttonLabel = nullptr;
    Engine::SceneObject* _glowFx = nullptr;

    int _shownSecond = 0; // on the server's clock
};

} // namespace Game::UI
