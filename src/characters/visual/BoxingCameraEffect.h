#pragma once

#include "engine/math/Rect.h"
#include "engine/scene/Component.h"

namespace Engine {
class Camera;
}

namespace Game {

// Shows the battle in the nearest of a few shapes of screens, between black bars, so that nobody sees more than others.
class BoxingCameraEffect : public Engine::Component {
    REFLECTED(BoxingCameraEffect)

public:
    static float FindClosestAspectRatio(float width, float height);
    // The part of the present screen that a battle fills, in shares of it.
    static Engine::Rect PictureOnScreen();

    void OnDisable() override;
    void LateUpdate() override;

private:
    Engine::Camera* _targetCamera = nullptr;
};

} // namespace Game
