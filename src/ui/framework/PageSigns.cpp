/*
 * Puts the two gamepad signs at the ends of the current screen's tabs and hides them when they
 * don't apply. The tabs are collected anew in each LateUpdate, so the signs follow a change of
 * screen, layout or input device.
 */
#include "ui/framework/PageSigns.h"

#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/input/CustomInputField.h"

#include <vector>

namespace Game::UI {

REFLECT(PageSigns, Engine::UIBehaviour, FIELD(_previous), FIELD(_next), FIELD(_distance))

void PageSigns::LateUpdate() {
    std::vector<Engine::Selectable*> tabs;
    // Otherwise the list stays empty, which hides both signs below.
    if (UIManager::Instance()->CanTurnPages() && CustomInputField::IsGamepadUsed())
        tabs = UIManager::Instance()->CurrentScreen()->PageButtons();
    // Of two pages each may have only the button to the other.
    const auto show = [&tabs](auto* sign, auto tab) {
        // The size is checked first, since with no tabs the iterator must not be dereferenced. A
        // single tab gets no signs either.
        const bool isShown = tabs.size() > 1 && Engine::EventSystem::IsInReach((*tab)->GetSceneObject());
        sign->SetObjectActive(isShown);
        return isShown;
    };
    const bool hasPrevious = show(_previous, tabs.begin()), hasNext = show(_next, tabs.rbegin());
    if (!hasPrevious && !hasNext)
        return;
    namespace Action = MappedConstants::Action;
    GamepadSpriteCollection::ShowSigns(_signsOf, {{_previous, Action::PrevTab}, {_next, Action::NextTab}});
    // A sign is shown only with two tabs or more, so front and back exist here.
    const auto first = tabs.front()->GetRectTransform().WorldCorners();
    auto last = tabs.back()->GetRectTransform().WorldCorners();
    // The distance is scaled to world units: 40 at a scale of 0.5 moves a sign by 20.
    const Engine::Vector3 way{_distance * GetTransform().LossyScale().x, 0, 0};
    _previous->GetTransform().SetPosition((first[0] + first[1]) / 2 - way);
    // The last tab's top lies below the first one's bottom, for example at 90 under 100.
    if (last[2].y < first[0].y) { // a column has both at its left
        _next->GetTransform().SetPosition((last[0] + last[1]) / 2 - way);
        return;
    }
    // What only looks like another tab leads elsewhere, but stands in their row.
    const Engine::Transform* row = tabs.back()->GetTransform().GetParent();
    // Only with a common parent is it one row. Of its active children the one that reaches
    // furthest right sets the place of the next sign.
    if (row == tabs.front()->GetTransform().GetParent())
        for (const Engine::Transform* place : row->Children())
            if (const auto* beside = place->GetComponent<Engine::RectTransform>();
                beside && place->GetSceneObject().IsActiveSelf() && beside->WorldCorners()[2].x > last[2].x)
                last = beside->WorldCorners();
    _next->GetTransform().SetPosition((last[2] + last[3]) / 2 + way);
}

} // namespace Game::UI
