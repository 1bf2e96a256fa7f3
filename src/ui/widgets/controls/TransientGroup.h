#pragma once

#include "engine/scene/Component.h"

namespace Game::UI {

class CustomCanvasGroup;

// Something that is shown for a while and goes by itself: a note, or the glow around what was recommended.
class TransientGroup : public Engine::Component {
    REFLECTED(TransientGroup)

public:
    void Show();
    void Hide();

    void Awake() override;

private:
    Engine::Routine ShowForAWhile();

    CustomCanvasGroup* _group = nullptr;
    float _time = 4; // seconds
};

} // namespace Game::UI
