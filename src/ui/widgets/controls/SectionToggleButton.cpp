#include "ui/widgets/controls/SectionToggleButton.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI {

REFLECT(SectionToggleButton, Engine::Component, FIELD(_sections), FIELD(_checkMark), FIELD(_alert))

void SectionToggleButton::Init() {
    _button = GetSceneObject().GetComponent<Engine::Button>();
    _bodyCanvasGroup = GetSceneObject().GetComponent<CustomCanvasGroup>();
    _button->onClick.Clear();
    _button->onClick.Add(this, &SectionToggleButton::OnClick);
    _bodyCanvasGroup->SetActive(true, false, true);
    _checkMark->SetActive(false, true, false);
    _alert->SetActive(false, true, false);
}

void SectionToggleButton::SetCanvasGroupActive(bool isShown, bool immediately, bool check) {
    _bodyCanvasGroup->SetActive(isShown, immediately, check);
}

void SectionToggleButton::SetActive(bool isShown) {
    GetSceneObject().SetActive(isShown);
}

bool SectionToggleButton::ActiveSelf() const {
    return GetSceneObject().IsActiveSelf();
}

void SectionToggleButton::SetAlertActive(bool enable) {
    _alert->SetActive(enable, false, true);
}

void SectionToggleButton::TryActivateSectionCheckmark(FriendsScreenSections section) {
    _checkMark->SetActive(std::ranges::count(_sections, section) > 0, false, true);
}

} // namespace Game::UI
