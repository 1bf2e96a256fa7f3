#pragma once

#include "ui/battle/GameScreenComponent.h"

#include <map>

namespace Game::UI::GameScreenComponents {

// Blurs, greys and darkens the battle behind what the screen shows. Everybody who asks for it has an id of his own, and
// what they ask for adds up.
class GameCameraPostEffectControl : public GameScreenComponent {
    REFLECTED(GameCameraPostEffectControl)

public:
    // All 0 to 1.
    void SetParams(int id, float blur, float desaturate, float fade) { _params[id] = {blur, desaturate, fade}; }

    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    // The camera outlives the battle, and its effects would be seen in the menus.
    void OnScreenDisable() override;

private:
    struct Params {
        float blur = 0, desaturate = 0, fade = 0;
    };

    // A second.
    float _blurSpeed = 1;
    float _desaturateSpeed = 1;
    float _fadeSpeed = 1;

    std::map<int, Params> _params;
};

} // namespace Game::UI::GameScreenComponents
