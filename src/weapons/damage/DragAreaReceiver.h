#pragma once

#include "core/frame/FastBehaviour.h"

#include <vector>

namespace Engine {
class Rigidbody;
}

namespace Game {

// Lets drag areas slow down the bodies of its object. For those without a material of their own.
class DragAreaReceiver : public Utils::FastBehaviour {
    REFLECTED(DragAreaReceiver)

public:
    void Init();
    void ResetDrag();

    void Awake() override;
    void OnEnable() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnTriggerExitEvent(Engine::Collider& other) override;

private:
    bool _isInited = false;
    std::vector<Engine::Rigidbody*> _rigidbodies;
    std::vector<float> _initialDragValues;
};

} // namespace Game
