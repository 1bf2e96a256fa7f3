#include "ui/battle/displays/CustomizedPopupText.h"

#include "engine/animation/Animator.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"

namespace Game {

REFLECT(CustomizedPopupText, Engine::Component, FIELD(_textMeshes), FIELD(_animator))
REFLECT(CustomizedCountdown, CustomizedPopupText, FIELD(_numbersCount))

void CustomizedPopupText::Awake() {
    if (!_isShowed)
        Hide();
}

void CustomizedPopupText::Show(const std::string& text) {
    if (text.empty())
        return;
    _isShowed = true;
    SetObjectActive(true);
    for (Engine::UIText* mesh : _textMeshes)
        mesh->SetText(text);
    _animator->SetTrigger("Play");
}

void CustomizedPopupText::Hide() {
    SetObjectActive(false);
}

bool CustomizedPopupText::IsActive() const {
    return IsActiveSelf() && _animator->GetCurrentState().normalizedTime < 1;
}

void CustomizedCountdown::Show(int number) {
    if (number >= 0 && number < _numbersCount)
        CustomizedPopupText::Show(std::to_string(number));
}

} // namespace Game
