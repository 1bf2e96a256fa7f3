#include "engine/scene/Component.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/routine/Routines.h"
#include "engine/scene/SceneCalls.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

REFLECT(Component, Object, FIELD(enabled))

Component::~Component() {
    if (_routines > 0)
        Routines::Current().StopAllOf(this);
}

Transform& Component::GetTransform() const {
    return _sceneObject->GetTransform();
}

const Vector3& Component::WorldPosition() const {
    return GetTransform().Position();
}

void Component::SetObjectActive(bool value) {
    _sceneObject->SetActive(value);
}

bool Component::IsActiveSelf() const {
    return _sceneObject->IsActiveSelf();
}

bool Component::IsActiveInHierarchy() const {
    return _sceneObject->IsActiveInHierarchy();
}

void Component::SetEnabled(bool value) {
    if (enabled == value)
        return;
    enabled = value;
    if (!_isAwake || !_sceneObject->IsActiveInHierarchy())
        return;
    if (value)
        SceneCalls::Current().Enable(*this);
    else
        SceneCalls::Current().Disable(*this);
}

RoutineHandle Component::StartRoutine(Routine routine) {
    if (!_sceneObject->IsActiveInHierarchy()) {
        Log::Error("{0} is inactive and can't start a routine", *this);
        return {};
    }
    return Routines::Current().Start(this, std::move(routine));
}

void Component::StopAllRoutines() {
    if (_routines > 0)
        Routines::Current().StopAllOf(this);
}

std::string Component::ToString() const {
    return (_sceneObject ? _sceneObject->name : std::string()) + " (" + DottedName(GetType().name) + ")";
}

} // namespace Engine
