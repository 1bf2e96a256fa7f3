#pragma once

#include "battle_net/sync/TriggerComponent.h"
#include "core/util/AnimatorUtils.h"

namespace Engine {
class Animator;
}

namespace Vexnet {

struct NoPayload {};

// An event that says nothing but that it happened.
class TriggerEmptyComponent : public TriggerComponent<TriggerEmptyComponent, NoPayload> {
    REFLECTED(TriggerEmptyComponent)

public:
    static int Number() { return static_cast<int>(MessageType::TriggerEmpty); }
    void Fill(NoPayload&) {}
    void Fields(Wire&, NoPayload&) {}
};

class TriggerBoolComponent : public TriggerComponent<TriggerBoolComponent, bool> {
    REFLECTED(TriggerBoolComponent)

public:
    static int Number() { return static_cast<int>(MessageType::TriggerBool); }
    void Fill(bool& payload) { payload = value; }
    void Fields(Wire& wire, bool& payload) { wire.Bool(payload); }

    bool value = false; // what the next event carries
};

// Sets triggers of the object's animator, here and on the clients.
class TriggerAnimatorComponent : public TriggerComponent<TriggerAnimatorComponent, int> {
    REFLECTED(TriggerAnimatorComponent)

public:
    static int Number() { return static_cast<int>(MessageType::TriggerAnimator); }
    struct TriggerParameter {
        REFLECTED_RECORD(TriggerParameter)
        Utils::AnimatorParameter param;
    };

    void SetTrigger(std::string_view param);
    Engine::Animator* Animator();

    void Fill(int& payload) { payload = _animationTriggerIndex; }
    void Fields(Wire& wire, int& payload) { wire.Int(payload, 0, static_cast<int>(_triggerParameters.size())); }

    void Awake() override;

    std::vector<TriggerParameter> _triggerParameters;

private:
    void Play(AbstractTriggerMessage& msg);

    Engine::Animator* _animator = nullptr;
    int _animationTriggerIndex = 0;
};

} // namespace Vexnet
