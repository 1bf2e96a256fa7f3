/*
 * Gives the parts of the battle screen their common ground: the filter by mission type, the way to
 * the screen, canvas and camera above them, and the measuring of a sign's place. PriorityGroup
 * listens to the show events of its members and keeps those that want to be seen in a list sorted
 * by priority. When a higher one starts, the lower ones are stopped through OnScreenDisable; when
 * it ends, the next ones are let back through OnScreenEnable.
 */
#include "ui/battle/GameScreenComponent.h"

#include "characters/visual/GameCamera.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "ui/battle/GameScreen.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(GameScreenComponent, Engine::Component, FIELD(_updateWhenScreenDisabled), FIELD(_filterType),
        FIELD(_missionTypes))
REFLECT(PriorityGroup::PriorityGroupElement, Engine::NoBase, FIELD(component), FIELD(priority))
REFLECT(PriorityGroup, Engine::Component, FIELD(_components))

bool GameScreenComponent::IsEnabledAtMissionType(MissionType mission) const {
    const bool isListed = std::ranges::count(_missionTypes, mission) > 0;
    // An empty whitelist keeps the component out of every mode, an empty blacklist out of none.
    // Without a filter the list is not looked at.
    switch (_filterType) {
    case ComponentFilterType::Whitelist:
        return isListed;
    case ComponentFilterType::Blacklist:
        return !isListed;
    default:
        return true;
    }
}

GameScreen& GameScreenComponent::Screen() const {
    // Looked up through the parents at each call, so the component has to lie beneath a
    // GameScreen.
    return *GetSceneObject().GetComponentInParent<GameScreen>();
}

const Engine::RectTransform& GameScreenComponent::CanvasRectTransform() const {
    return GetSceneObject().GetComponentInParent<Engine::Canvas>()->Root().GetRectTransform();
}

const Engine::Camera& GameScreenComponent::Camera() const {
    return *Screen().GameCamera()->Camera();
}

Engine::Rect GameScreenComponent::PlaceOf(const Engine::RectTransform& sign) const {
    const Engine::RectTransform& canvas = CanvasRectTransform();
    const auto corners = sign.WorldCorners();
    const auto place = [&](const Engine::Vector3& corner) {
        const Engine::Vector3 point = canvas.GetTransform().InverseTransformPoint(corner);
        // Corners 0 and 2 lie opposite each other and are enough for the rectangle. On a canvas
        // from 0 to 1920 and 0 to 1080, the point (1060, 540) becomes (100, 0).
        return Engine::Vector2{point.x, point.y} - canvas.GetRect().Center();
    };
    return Engine::Rect::FromCorners(place(corners[0]), place(corners[2]));
}

void PriorityGroup::Awake() {
    for (const PriorityGroupElement& element : _components) {
        element.component->OnShowStarted.Add(this, &PriorityGroup::OnMemberShowStarted);
        element.component->OnShowEnded.Add(this, &PriorityGroup::OnMemberShowEnded);
    }
}

std::uint32_t PriorityGroup::GetComponentPriority(const GameScreenComponent& component) const {
    const auto found = std::ranges::find(_components, &component, &PriorityGroupElement::component);
    // A component that is not listed gets 0, the highest priority.
    return found == _components.end() ? 0 : found->priority;
}

// Over a copy: a component that is stopped or let back may tell at once that it ends or starts showing.
template <class Call>
void PriorityGroup::ForPriority(std::uint32_t priority, Call call) {
    for (const PriorityGroupElement& element : std::vector(_showingElements))
        if (element.priority == priority)
            call(*element.component);
}

void PriorityGroup::OnMemberShowStarted(GameScreenComponent& component) {
    // A member that is let back may report its start again while it is still in the list.
    if (std::ranges::count(_showingElements, &component, &PriorityGroupElement::component) > 0)
        return;
    const std::uint32_t priority = GetComponentPriority(component);
    // Read before the insertion, which may change the front. If 2 is showing and 1 starts, the
    // larger number, 2, is stopped; if 3 starts instead, the newcomer itself has to wait.
    const std::uint32_t top = _showingElements.empty() ? priority : _showingElements.front().priority;
    _showingElements.insert(std::ranges::upper_bound(_showingElements, priority, {}, &PriorityGroupElement::priority),
                            {&component, priority});
    if (priority != top)
        ForPriority(std::max(priority, top), [](GameScreenComponent& member) { member.OnScreenDisable(); });
}

void PriorityGroup::OnMemberShowEnded(GameScreenComponent& component) {
    const auto ended = std::ranges::find(_showingElements, &component, &PriorityGroupElement::component);
    if (ended == _showingElements.end())
        return;
    // Kept because the element is gone after the erase. When one of two members with priority 1
    // ends, the front is still 1 and nobody has to be called.
    const std::uint32_t priority = ended->priority;
    _showingElements.erase(ended);
    if (!_showingElements.empty() && _showingElements.front().priority != priority)
        ForPriority(_showingElements.front().priority,
                    [](GameScreenComponent& member) { member.OnScreenEnable(nullptr); });
}

} // namespace Game::UI::GameScreenComponents
