#include "battle_net/sync/components/TriggerComponents.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/animation/Animator.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Vexnet {

REFLECT(TriggerEmptyComponent, AbstractTriggerComponent)
REFLECT(TriggerBoolComponent, AbstractTriggerComponent, FIELD(value))
REFLECT(TriggerAnimatorComponent::TriggerParameter, Engine::NoBase, FIELD(param))
REFLECT(TriggerAnimatorComponent, AbstractTriggerComponent, FIELD(_triggerParameters))

void TriggerAnimatorComponent::Awake() {
    OnTrigger.Add(this, &TriggerAnimatorComponent::Play);
}

Engine::Animator* TriggerAnimatorComponent::Animator() {
    if (!_animator)
        _animator = GetComponent<Engine::Animator>();
    return _animator;
}

void TriggerAnimatorComponent::SetTrigger(std::string_view param) {
    const auto found = std::find_if(_triggerParameters.begin(), _triggerParameters.end(),
                                    [&](const TriggerParameter& known) { return known.param.Name() == param; });
    if (found == _triggerParameters.end())
        return;
    _animationTriggerIndex = static_cast<int>(found - _triggerParameters.begin());
    if (Animator())
        Animator()->SetTrigger(found->param.Id());
    if (NetworkEnviroment::IsServerBehaviour(NetworkIdentity()))
        Trigger();
}

void TriggerAnimatorComponent::Play(AbstractTriggerMessage& msg) {
    if (msg.Type() != Number())
        return;
    // The range on the wire holds one value more than there are parameters.
    const auto index = static_cast<std::size_t>(static_cast<TriggerMessage&>(msg).payload);
    if (index < _triggerParameters.size() && Animator())
        Animator()->SetTrigger(_triggerParameters[index].param.Id());
}

} // namespace Vexnet
