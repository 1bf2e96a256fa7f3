#pragma once

#include "config/ids/Ids.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Button;
}

namespace Game::UI {

// Lets the button of its object, or the given one, lead a step back.
class ActivatePreviousScreenOnClick : public Engine::Component {
    REFLECTED(ActivatePreviousScreenOnClick)

public:
    void Awake() override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
};

// The same to a place of the menus. It hides while that isn't built.
class ActivateNavigationNodeOnClick : public Engine::Component {
    REFLECTED(ActivateNavigationNodeOnClick)

public:
    void Awake() override;
    void Start() override;

private:
    void OnClick();

    Data::UINavigationNodeId _navigationNodeId;
    Data::UINavigationNodeId _childNodeId; // a place within that screen
    Engine::Button* _button = nullptr;
};

// Tells analytics which button led to a screen.
class NavigationSourceButton : public Engine::Component {
    REFLECTED(NavigationSourceButton)

public:
    static Engine::Event<const NavigationSourceButton&>& OnClick();

    Data::NavigationSource NavigationSource() const { return _navigationSource; }
    // Whether it can have led there.
    bool IsAuthoredForNode(Data::UINavigationNodeId id) const;

    void Awake() override;

private:
    void HandleClick() { OnClick().Raise(*this); }

    Data::NavigationSource _navigationSource;
    bool isAuthoredForAnyNode = false;
    std::vector<Data::UINavigationNodeId> _authoredTargetNodeIds;
};

// Reports which screens are visited, from where, and how long the player stayed there before.
class UIEventObserver {
public:
    // By the screen manager.
    static void Init();
    static void LogTabVisitsToAnalytics(Data::UINavigationNodeId tab, Data::UINavigationNodeId before);
};

} // namespace Game::UI
