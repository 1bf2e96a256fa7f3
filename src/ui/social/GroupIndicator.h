#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class RectTransform;
}

namespace Game::UI {

// Ties a member of the squad to those above and below him in a list.
class GroupIndicator : public Engine::Component {
    REFLECTED(GroupIndicator)

public:
    // As long as the way to the other one.
    void TopSetActive(bool enable, float height) const;
    void BottomSetActive(bool enable, float height) const;

    void Awake() override;

private:
    Engine::SceneObject* _top = nullptr;
    Engine::SceneObject* _bottom = nullptr;
    Engine::RectTransform* _topToTeamMateRoot = nullptr;
    Engine::RectTransform* _bottomToTeamMateRoot = nullptr;
};

} // namespace Game::UI
