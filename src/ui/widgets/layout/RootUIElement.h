#pragma once

#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Game::UI {

// Marks components that have work to do only while the screen, popup or bar around them is shown. They register when
// they wake and delist when they are destroyed.
class IEnablable {
public:
    virtual ~IEnablable() = default;
};

// Base of what the interface shows and hides as a whole. It switches the components that registered with it.
class RootUIElement : public Engine::Component {
    REFLECTED(RootUIElement)

public:
    // With the nearest root above. Without one, and for a component that has one already, nothing happens.
    static void RegisterEnablableComponent(IEnablable* component);
    static void DelistEnablableComponent(IEnablable* component);

    // With this root alone.
    void RegisterEnableableComponent(IEnablable& component) { _enableableComponents.emplace_back(&component); }
    void DelistEnableableComponent(IEnablable& component);

    // Takes in all switchable components below, also those that did not wake yet, and switches them off.
    void InitEnablableComponentsList();
    virtual void SetEnableableComponents(bool enabled);
    void OnShow() { SetEnableableComponents(true); }
    void OnHide() { SetEnableableComponents(false); }

protected:
    RootUIElement() = default;

private:
    std::vector<Engine::Ref<IEnablable>> _enableableComponents; // in the order in which they came
};

} // namespace Game::UI
