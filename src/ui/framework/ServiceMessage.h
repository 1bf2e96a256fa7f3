#pragma once

#include "engine/scene/Component.h"

#include <cstdint>

namespace Engine {
class Button;
class Canvas;
class GraphicRaycaster;
} // namespace Engine

namespace Game::UI {

// Tells of a maintenance of the servers as long as there is one. The player can put it aside, and open it again.
class ServiceMessage : public Engine::Component {
    REFLECTED(ServiceMessage)

public:
    enum class State : std::uint8_t { Hided, Minimized, Maximized };

    void Init();
    // Hidden without maintenance, whatever is asked for.
    void UpdateState(bool maximize);
    // False when it isn't open.
    bool PutAside();

private:
    void SetCurrentState(State value);

    Engine::Canvas* _canvas = nullptr;
    Engine::GraphicRaycaster* _raycaster = nullptr;
    Engine::Button* _buttonShow = nullptr; // all that is left of it when it is put aside
    Engine::Button* _buttonHide = nullptr;
    Engine::SceneObject* _body = nullptr;
};

} // namespace Game::UI
