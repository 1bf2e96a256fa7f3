/*
 * Hangs the character on a helper object, the root, which follows the parent's position and, if
 * asked, its rotation. SetParent measures the starting gap, and UpdateRoot closes it over the
 * blend time while the parent keeps moving. Awake must come before SetParent, since it creates the
 * root.
 */
#include "characters/CharacterConstraint.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/base/Format.h"
#include "engine/physics/SeenMovement.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(CharacterConstraint, Utils::FastBehaviour)

void CharacterConstraint::Awake() {
    _root =
        &Engine::SceneObject::Create(Engine::Format("TransformConstraint({0})", GetSceneObject().name)).GetTransform();
    if (Vexnet::NetworkEnviroment::IsClient())
        return;
    AddEvent(EventType::OnUpdate);
    if (Vexnet::NetworkEnviroment::IsServer())
        AddEvent(EventType::OnFixedUpdate);
}

// On a server only the steps count as time, but what he hangs on has moved since the last one.
void CharacterConstraint::OnUpdateEvent() {
    UpdateRoot(Vexnet::NetworkEnviroment::IsServer() ? 0 : deltaTime);
    if (_parent)
        Engine::SeenMovement::Current().Carry(*_root, *_parent);
}

void CharacterConstraint::OnDestroy() {
    if (_root)
        Engine::Destroy(&_root->GetSceneObject());
}

void CharacterConstraint::SetParent(Engine::Transform* parent, const Engine::Vector3& parentPositionOfset,
                                    bool useParentRotation, float blendTime) {
    _parent = parent;
    _useParentRotation = useParentRotation;
    Engine::Transform& own = GetTransform();
    // Detached before the root jumps to the new parent, which would otherwise drag the character
    // along and spoil the gap measured below.
    own.SetParent(nullptr);
    if (!parent)
        return;
    _root->SetPositionAndRotation(parent->Position(), parent->Rotation());
    _blendTime = blendTime;
    _timer = 0;
    _isBlended = blendTime == 0;
    own.SetParent(_root.Get());
    own.SetLocalRotation({});
    if (_isBlended)
        own.SetLocalPosition({});
    // The root starts on the parent and ends beyond it by the gap. With the parent at 10 and the
    // character at 7 the offset is 3: halfway they are at 11.5 and 8.5, at the end at 13 and 10.
    _offset = parentPositionOfset + (_isBlended ? Engine::Vector3() : _root->Position() - own.Position());
    UpdateRoot(0);
}

void CharacterConstraint::UpdateRoot(float dt) {
    if (!_isBlended) {
        _timer = std::min(_timer + dt, _blendTime);
        _isBlended = _timer >= _blendTime;
    }
    if (!_parent)
        return;
    // SetParent marks a blend time of zero as blended at once, so this never divides by zero.
    const float share = _isBlended ? 1 : _timer / _blendTime;
    _root->SetPosition(_parent->Position() + _offset * share);
    if (_useParentRotation)
        _root->SetRotation(_parent->Rotation());
}

} // namespace Game
