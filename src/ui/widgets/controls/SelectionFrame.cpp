#include "ui/widgets/controls/SelectionFrame.h"

#include "characters/input/MappedInputManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/world/Time.h"
#include "ui/widgets/input/CustomInputField.h"

#include <cmath>

namespace Game::UI {

REFLECT(SelectionFrame, Engine::UIBehaviour, FIELD(_canvas), FIELD(_frame), FIELD(_keyboardNote))

void SelectionFrame::LateUpdate() {
    const auto* events = Engine::EventSystem::Current();
    Engine::SceneObject* selected = events && !events->IsPointing() ? events->Selected() : nullptr;
    const bool isShown = selected && events->sendNavigationEvents && Engine::EventSystem::IsInReach(*selected);
    _canvas->SetEnabled(isShown);
    if (isShown)
        Surround(*selected);
}

void SelectionFrame::Surround(const Engine::SceneObject& selected) {
    const auto corners = selected.GetComponent<Engine::RectTransform>()->WorldCorners();
    const Engine::Vector3 size = (corners[2] - corners[0]) / _canvas->ScaleFactor();
    GetRectTransform().SetSizeDelta({size.x, size.y});
    GetTransform().SetPosition((corners[0] + corners[2]) / 2);
    constexpr float nearest = 8, widest = 14;
    const auto breath = static_cast<float>(std::sin(Engine::Time::UnscaledTime() * 5) + 1) / 2;
    const float distance = Engine::Mathf::Lerp(nearest, widest, breath);
    _frame->SetSizeDelta({distance, distance});
    const auto* field = selected.GetComponent<CustomInputField>();
    _keyboardNote->SetActive(field && field->IsFocused() && field->InPlaceEditing() &&
                             MappedInputManager::Instance()->ControllerType == Engine::ControllerType::Gamepad);
}

} // namespace Game::UI
