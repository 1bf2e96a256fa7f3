/*
 * Keeps the queues that carry a frame to the components: those waiting for Start, one list each
 * for Update, FixedUpdate and LateUpdate, and the objects marked for destruction. Enable and
 * Disable enter and remove components, while Run starts the waiting ones, walks one list and then
 * closes its gaps. Hooks may enable, disable or mark others in the middle of a walk, so the lists
 * are walked by index, and whoever leaves one just blanks his slot.
 */
#include "engine/scene/SceneCalls.h"

#include "engine/base/Log.h"
#include "engine/scene/Guard.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <exception>

namespace Engine {

namespace {

const WorldLocal<SceneCalls> sceneCalls;

} // namespace

SceneCalls& SceneCalls::Current() {
    return *sceneCalls;
}

void SceneCalls::Enable(Component& component) {
    if (component._isOn)
        return;
    component._isOn = true;
    if (!component._isStarted)
        _toStart.push_back(&component);
    // Kinds 0, 1 and 2 are Update, FixedUpdate and LateUpdate, with the bits 1, 2 and 4 in _unused
    // and _listed. A component whose _unused is 5 in these bits is entered for FixedUpdate alone.
    for (int kind = 0; kind < 3; ++kind) {
        const auto bit = static_cast<std::uint8_t>(1 << kind);
        if (component._unused & bit)
            continue;
        component._callIndex[kind] = static_cast<std::uint32_t>(_lists[kind].members.size());
        component._listed |= bit;
        _lists[kind].members.push_back(&component);
    }
    Guard(component, [&] { component.OnEnable(); });
}

void SceneCalls::Disable(Component& component) {
    if (!component._isOn)
        return;
    component._isOn = false;
    for (int kind = 0; kind < 3; ++kind)
        Remove(component, kind);
    Guard(component, [&] { component.OnDisable(); });
}

void SceneCalls::Remove(Component& component, int kind) {
    const auto bit = static_cast<std::uint8_t>(1 << kind);
    if (!(component._listed & bit))
        return;
    component._listed &= static_cast<std::uint8_t>(~bit);
    // Erasing would shift the later members, which would make their _callIndex wrong and let a
    // running walk skip one.
    _lists[kind].members[component._callIndex[kind]] = nullptr;
    ++_lists[kind].gaps;
}

template <class Call>
void SceneCalls::Run(int kind, Call call) {
    StartPending();
    List& list = _lists[kind];
    const auto bit = static_cast<std::uint8_t>(1 << kind);
    // Who is enabled meanwhile is called from the next time on, after its start.
    const std::size_t count = list.members.size();
    for (std::size_t i = 0; i < count; ++i) {
        Component* component = list.members[i];
        if (!component)
            continue;
        try {
            call(*component);
        } catch (const std::exception& error) {
            Log::Error("{0}: {1}", *component, error.what());
        }
        // The bit can turn up during the call itself. The component then leaves this list, and
        // Enable doesn't enter it there while the bit is set.
        if (component->_unused & bit) [[unlikely]]
            Remove(*component, kind);
    }
    if (list.gaps == 0)
        return;
    // Moves the members up in their order and renumbers them: of A, null, C, the last goes from
    // index 2 to 1, and the list shrinks to two.
    std::uint32_t kept = 0;
    for (Component* component : list.members) {
        if (!component)
            continue;
        component->_callIndex[kind] = kept;
        list.members[kept++] = component;
    }
    list.members.resize(kept);
    list.gaps = 0;
}

void SceneCalls::StartPending() {
    // The size is read anew in each round, since Start may enable further components, which then
    // start in this same pass. One that is disabled before its turn is dropped here and queued
    // again by Enable; one that was queued twice is stopped by _isStarted.
    for (std::size_t i = 0; i < _toStart.size(); ++i) {
        Component* component = _toStart[i].Get();
        if (!component || !component->_isOn || component->_isStarted)
            continue;
        component->_isStarted = true;
        Guard(*component, [&] { component->Start(); });
    }
    _toStart.clear();
}

void SceneCalls::BeginFrame() {
    StartPending();
}

void SceneCalls::Update() {
    Run(0, [](Component& component) { component.Update(); });
}

void SceneCalls::FixedUpdate() {
    Run(1, [](Component& component) { component.FixedUpdate(); });
}

void SceneCalls::LateUpdate() {
    Run(2, [](Component& component) { component.LateUpdate(); });
}

void SceneCalls::ApplicationPause(bool paused) {
    for (Component* component : Scenes::FindObjects<Component>())
        Guard(*component, [&] { component->OnApplicationPause(paused); });
}

void SceneCalls::ApplicationQuit() {
    for (Component* component : Scenes::FindObjects<Component>())
        Guard(*component, [&] { component->OnApplicationQuit(); });
}

void SceneCalls::Mark(Object& object, double at) {
    _doomed.push_back({&object, at});
}

void SceneCalls::DestroyMarked() {
    const double now = Time::Now();
    for (std::size_t i = 0; i < _doomed.size(); ++i) {
        if (_doomed[i].at > now)
            continue;
        Object* object = _doomed[i].object.Get();
        // Emptied before the hooks run, so that the sweep at the end drops the entry. What the
        // hooks mark is appended, and still handled in this loop if its time has come.
        _doomed[i].object = nullptr;
        if (auto* sceneObject = dynamic_cast<SceneObject*>(object)) {
            const Transform* parent = sceneObject->GetTransform().GetParent();
            sceneObject->Teardown();
            delete sceneObject;
            if (parent)
                parent->TellChildrenChanged();
        } else if (auto* component = dynamic_cast<Component*>(object)) {
            // OnDisable comes before OnDestroy, and erasing the owning pointer below frees the
            // component, so nothing may touch it after that.
            Disable(*component);
            if (component->_isAwake)
                Guard(*component, [&] { component->OnDestroy(); });
            std::erase_if(component->_sceneObject->_components,
                          [&](const auto& owned) { return owned.get() == component; });
        }
    }
    std::erase_if(_doomed, [](const Doomed& doomed) { return !doomed.object; });
}

} // namespace Engine
