#pragma once

#include "engine/base/Event.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIBehaviour.h"

namespace Game::UI {

// Lies invisibly over a preview and tells how the player drags and taps it.
class TouchInputRegion : public Engine::UIBehaviour,
                         public Engine::IPointerClickHandler,
                         public Engine::IPointerDownHandler,
                         public Engine::IPointerUpHandler {
    REFLECTED(TouchInputRegion)

public:
    enum class Axis : std::uint8_t { X = 0, Y = 1, Both = 2 };

    void OnPointerClick(Engine::PointerEventData& data) override;
    void OnPointerDown(Engine::PointerEventData& data) override;
    void OnPointerUp(Engine::PointerEventData& data) override;
    void Update() override;
    void OnDisable() override { _eventData = nullptr; }
    bool IsHeld() const { return _eventData; }

    Engine::Function<void(const Engine::Vector2&)> onClick; // a tap, with its place from the region's lower left corner
    Engine::Event<> onPointerDown;
    Engine::Event<> onPointerUp;
    Engine::Event<const Engine::Vector2&>
        onDrag; // in every frame while it is held: how far since the last one, in units of the interface

private:
    Engine::Vector2 Moved(const Engine::Vector2& pixels) const;

    Axis _axis = Axis::Both;
    float _onClickThreshold = 10;                         // units; what moved farther was a drag
    const Engine::PointerEventData* _eventData = nullptr; // while it is held
};

} // namespace Game::UI
