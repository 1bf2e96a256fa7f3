#pragma once

#include "engine/base/Event.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIBehaviour.h"

namespace Game::UI {

// Hears a finger, or a mouse that is held, pass over it or what lies on it to the side. That presses nothing there.
class Swipe : public Engine::UIBehaviour, public Engine::IDragHandler, public Engine::IEndDragHandler {
    REFLECTED(Swipe)

public:
    void OnDrag(Engine::PointerEventData&) override {}
    void OnEndDrag(Engine::PointerEventData& pointer) override;

    Engine::Event<int> onTurn; // 1: to the next page, -1: back
};

} // namespace Game::UI
