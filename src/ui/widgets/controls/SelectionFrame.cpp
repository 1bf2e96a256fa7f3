#include "ui/widgets/controls/SelectionFrame.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"

namespace Game::UI {

REFLECT(SelectionFrame, Engine::UIBehaviour, FIELD(_canvas))

void SelectionFrame::LateUpdate() {
    const auto* events = Engine::EventSystem::Current();
    Engine::SceneObject* selected = events && !events->IsPointing() ? events->Selected() : nullptr;
    const bool isShown = selected && Engine::EventSystem::IsInReach(*selected);
    _canvas->SetEnabled(isShown);
    if (!isShown)
        return;
    const auto corners = selected->GetComponent<Engine::RectTransform>()->WorldCorners();
    const Engine::Vector3 size = (corners[2] - corners[0]) / _canvas->ScaleFactor();
    GetRectTransform().SetSizeDelta({size.x, size.y});
    GetTransform().SetPosition((corners[0] + corners[2]) / 2);
}

} // namespace Game::UI
