/*
 * Passes the clicks of the button on its own object to onClick, and shows or hides a check mark,
 * an alert and the body. Init must run before the body is faded, as it looks up the body's group.
 */
#include "ui/widgets/controls/SectionToggleButton.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI {

REFLECT(SectionToggleButton, Engine::Component, FIELD(_sections), FIELD(_checkMark), FIELD(_alert))

void SectionToggleButton::Init() {
    _button = GetComponent<Engine::Button>();
    _bodyCanvasGroup = GetComponent<CustomCanvasGroup>();
    // Clearing first keeps a second Init from raising onClick twice for a click.
    _button->onClick.Clear();
    _button->onClick.Add(this, &SectionToggleButton::OnClick);
    _bodyCanvasGroup->Show();
    _checkMark->Hide(Fade::None);
    _alert->Hide(Fade::None);
}

void SectionToggleButton::SetCanvasGroupActive(bool isShown, bool immediately, bool check) {
    _bodyCanvasGroup->SetActive(isShown, immediately, check);
}

void SectionToggleButton::SetActive(bool isShown) {
    SetObjectActive(isShown);
}

bool SectionToggleButton::ActiveSelf() const {
    return IsActiveSelf();
}

void SectionToggleButton::SetAlertActive(bool enable) {
    _alert->SetShown(enable);
}

void SectionToggleButton::TryActivateSectionCheckmark(FriendsScreenSections section) {
    // A button with SearchPlayers and Requests is checked for Requests and unchecked for Squad;
    // with no sections it is never checked.
    _checkMark->SetShown(std::ranges::count(_sections, section) > 0);
}

} // namespace Game::UI
