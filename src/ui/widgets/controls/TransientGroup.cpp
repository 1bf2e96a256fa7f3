#include "ui/widgets/controls/TransientGroup.h"

#include "engine/reflect/Reflect.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

REFLECT(TransientGroup, Engine::Component, FIELD(_group), FIELD(_time))

void TransientGroup::Awake() {
    _group->SetActive(false, true, false);
}

void TransientGroup::Show() {
    StopAllRoutines();
    StartRoutine(ShowForAWhile());
}

Engine::Routine TransientGroup::ShowForAWhile() {
    _group->SetActive(true, false, true);
    co_await Engine::Seconds(_time);
    _group->SetActive(false, false, true);
}

void TransientGroup::Hide() {
    StopAllRoutines();
    _group->SetActive(false, true, true);
}

} // namespace Game::UI
