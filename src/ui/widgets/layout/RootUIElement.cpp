/*
 * Lets a root switch the components registered with it on or off together. A map shared by the
 * roots remembers where a component was registered, so delisting reaches that root even after the
 * component has moved. InitEnablableComponentsList gathers those below the root and leaves them
 * switched off until SetEnableableComponents turns them on.
 */
#include "ui/widgets/layout/RootUIElement.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/World.h"

#include <algorithm>
#include <unordered_map>

namespace Game::UI {

REFLECT(RootUIElement, Engine::Component)

namespace {

// To which root a component belongs, by its number.
const Engine::WorldLocal<std::unordered_map<std::uint64_t, Engine::Ref<RootUIElement>>> _registeredEnablables;

} // namespace

void RootUIElement::RegisterEnablableComponent(IEnablable* enablable) {
    const auto* component = dynamic_cast<Engine::Component*>(enablable);
    if (!component || _registeredEnablables->contains(component->GetInstanceId()))
        return;
    // With no root above it nothing is noted, so the component can still be registered later.
    if (auto* root = component->GetSceneObject().GetComponentInParent<RootUIElement>()) {
        root->RegisterEnableableComponent(*enablable);
        _registeredEnablables->emplace(component->GetInstanceId(), root);
    }
}

void RootUIElement::DelistEnablableComponent(IEnablable* enablable) {
    const auto* component = dynamic_cast<Engine::Component*>(enablable);
    if (!component)
        return;
    const auto found = _registeredEnablables->find(component->GetInstanceId());
    if (found == _registeredEnablables->end())
        return;
    // It may stand below another root by now.
    if (found->second)
        found->second->DelistEnableableComponent(*enablable);
    _registeredEnablables->erase(found);
}

void RootUIElement::DelistEnableableComponent(IEnablable& component) {
    std::erase(_enableableComponents, &component);
}

void RootUIElement::InitEnablableComponentsList() {
    for (IEnablable* enablable : GetSceneObject().GetComponentsInChildren<IEnablable>(true)) {
        _registeredEnablables->emplace(dynamic_cast<Engine::Component*>(enablable)->GetInstanceId(), this);
        // Keeps a component that was registered earlier from being listed twice.
        if (std::ranges::find(_enableableComponents, enablable) == _enableableComponents.end())
            RegisterEnableableComponent(*enablable);
    }
    SetEnableableComponents(false);
}

void RootUIElement::SetEnableableComponents(bool isOn) {
    // Goes over a copy, because switching a component could register or delist others and so
    // change the list during the loop.
    for (const auto& component : std::vector(_enableableComponents))
        if (component)
            dynamic_cast<Engine::Component*>(component.Get())->SetEnabled(isOn);
}

} // namespace Game::UI
