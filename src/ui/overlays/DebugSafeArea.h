#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Canvas;
class RectTransform;
} // namespace Engine

namespace Game::UI {

// Bars over what a camera, round corners or the system may cover, so that one sees what of the interface lies there.
class DebugSafeArea : public Engine::Component {
    REFLECTED(DebugSafeArea)

public:
    void SetActive(bool flag);

    void Start() override;

private:
    void Resize();

    Engine::Canvas* _canvas = nullptr;
    Engine::RectTransform* _top = nullptr;
    Engine::RectTransform* _bottom = nullptr;
    Engine::RectTransform* _left = nullptr;
    Engine::RectTransform* _right = nullptr;
};

} // namespace Game::UI
