/*
 * Shows a group for a set time and then fades it out, unless Hide removes it at once.
 */
#include "ui/widgets/controls/TransientGroup.h"

#include "engine/reflect/Reflect.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

REFLECT(TransientGroup, Engine::Component, FIELD(_group), FIELD(_time))

void TransientGroup::Awake() {
    _group->Hide(Fade::None);
}

void TransientGroup::Show() {
    // Otherwise the countdown of an earlier Show would hide the group too soon.
    StopAllRoutines();
    StartRoutine(ShowForAWhile());
}

Engine::Routine TransientGroup::ShowForAWhile() {
    _group->Show();
    co_await Engine::Seconds(_time);
    _group->Hide();
}

void TransientGroup::Hide() {
    StopAllRoutines();
    _group->Hide(Fade::None);
}

} // namespace Game::UI
