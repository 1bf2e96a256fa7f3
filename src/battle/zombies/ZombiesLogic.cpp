#include "battle/zombies/ZombiesLogic.h"

#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "engine/animation/Animator.h"
#include "engine/reflect/Reflect.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(ZombiesLogic, Utils::FastBehaviour, FIELD(_startTime), FIELD(_animator), FIELD(_animationName))

void ZombiesLogic::Awake() {
    if (NetworkEnviroment::IsClient())
        _animator->SetEnabled(false);
    else
        AddEvent(EventType::OnFixedUpdate);
}

void ZombiesLogic::OnFixedUpdateEvent() {
    const BattleManager* battle = BattleManager::Instance();
    if (_enabled || !battle || !battle->IsGameStarted || !HasPassed(_startTime))
        return;
    _enabled = true;
    _animator->Play(_animationName);
}

} // namespace Game
