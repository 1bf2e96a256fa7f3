#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
class RectTransform;
class SceneObject;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;

// An arrow that points to what is outside the view, such as news.
class ArrowAlert : public Engine::Component {
    REFLECTED(ArrowAlert)

public:
    enum class Direction : std::int32_t { Right = 0, Left = 1, Up = 2, Down = 3 };

    void SetActive(bool enable, bool immediately);
    // Otherwise it only leads on.
    void SetNews(bool isThere);

    void Awake() override;

    Engine::Event<> OnClick;

private:
    void HandleClick() { OnClick.Raise(); }
    void Point();

    Direction _direction = Direction::Right;
    CustomCanvasGroup* _canvasGroup = nullptr;
    Engine::Button* _button = nullptr;
    Engine::RectTransform* _arrowImageRect = nullptr;
    Engine::RectTransform* _exclamationIconRect = nullptr; // within the arrow; stays upright
    Engine::SceneObject* _newsMark = nullptr;              // may be missing
    float _horisontalIconOffset = 0, _verticalIconOffset = 0;
};

} // namespace Game::UI
