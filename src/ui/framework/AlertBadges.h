#pragma once

#include "guide/NavigationNode.h"
#include "ui/framework/INavigationAlertBehaviour.h"
#include "ui/widgets/layout/RootUIElement.h"

namespace Game::UI {

class CustomCanvasGroup;

// Base of what lights a red dot when there is news for its button.
class NavigationWatcher : public Engine::Component, public IEnablable {
    REFLECTED(NavigationWatcher)

public:
    void UpdateAlert() const;

    void Awake() override;
    void OnEnable() override { UpdateAlert(); }
    void OnDestroy() override;

protected:
    NavigationWatcher() = default;
    virtual bool EnableAlert() const = 0;

private:
    void OnNavigationChanged(Data::UINavigationNodeId);

    Engine::Component* _alertBehaviourComponent = nullptr; // on whose object the dot is
    INavigationAlertBehaviour* _alertBehaviour = nullptr;
};

// For one kind of news, wherever the player is.
class AlertWatcher : public NavigationWatcher {
    REFLECTED(AlertWatcher)

protected:
    bool EnableAlert() const override;

private:
    AlertTypeWrapper _alertType;
};

// For a button that leads towards news.
class UINodeWatcher : public NavigationWatcher {
    REFLECTED(UINodeWatcher)

public:
    Data::UINavigationNodeId WatchedNode() const { return _watchedNodeId; }
    void OverrideWatchedNodeId(Data::UINavigationNodeId id);

protected:
    bool EnableAlert() const override;

private:
    Data::UINavigationNodeId _watchedNodeId;
};

// The dot, which fades.
class CanvasGroupAlertBehaviour : public Engine::Component, public INavigationAlertBehaviour {
    REFLECTED(CanvasGroupAlertBehaviour)

public:
    void SetAlertActive(bool enable) override;

private:
    CustomCanvasGroup* _alertCanvasGroup = nullptr;
};

} // namespace Game::UI
