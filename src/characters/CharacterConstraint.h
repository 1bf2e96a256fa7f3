#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"

namespace Game {

// Attaches the character to something that moves, to which it slides from where it stood.
class CharacterConstraint : public Utils::FastBehaviour {
    REFLECTED(CharacterConstraint)

public:
    // Null sets it free. Times in seconds.
    void SetParent(Engine::Transform* parent, float blendTime) { SetParent(parent, {}, false, blendTime); }
    void SetParent(Engine::Transform* parent, const Engine::Vector3& parentPositionOfset, bool useParentRotation,
                   float blendTime);
    void UpdateRoot(float dt);

    void Awake() override;
    void OnDestroy() override;
    void OnUpdateEvent() override;
    void OnFixedUpdateEvent() override { UpdateRoot(fixedDeltaTime); }

private:
    Engine::Ref<Engine::Transform> _parent;
    bool _useParentRotation = true;
    Engine::Ref<Engine::Transform> _root;
    float _blendTime = 0;
    float _timer = 0;
    Engine::Vector3 _offset; // at the end of the slide
    bool _isBlended = false;
};

} // namespace Game
