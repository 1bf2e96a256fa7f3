/*
 * Turns a finished sideways drag into a single page step, raised through onTurn; short or mostly
 * vertical drags raise nothing.
 */
#include "ui/widgets/input/Swipe.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/Transform.h"

#include <cmath>

namespace Game::UI {

REFLECT(Swipe, Engine::UIBehaviour)

void Swipe::OnEndDrag(Engine::PointerEventData& pointer) {
    constexpr float shortest = 40;
    // Dividing by the scale measures the drag in the element's own units: at scale 2, -100 counts
    // as -50, which is far enough and raises 1.
    const Engine::Vector2 way = (pointer.position - pointer.pressPosition) / GetTransform().LossyScale().x;
    if (std::abs(way.x) > shortest && std::abs(way.x) > std::abs(way.y))
        onTurn.Raise(way.x < 0 ? 1 : -1);
}

} // namespace Game::UI
