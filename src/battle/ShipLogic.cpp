/*
 * Plays one animation when game time passes _startTime, wherever the match isn't run as a client.
 * _enabled turns the fixed update from waiting to posing, which a server does from the next step
 * on. A client's animator is off and it gets no updates.
 */
#include "battle/ShipLogic.h"

#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "engine/animation/Animator.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(ShipLogic, Utils::FastBehaviour, FIELD(_startTime), FIELD(_animator), FIELD(_animationName))

void ShipLogic::Awake() {
    if (NetworkEnviroment::IsClient())
        _animator->SetEnabled(false);
    else
        AddEvent(EventType::OnFixedUpdate);
}

void ShipLogic::OnFixedUpdateEvent() {
    if (_enabled) {
        // No picture does it here, and the clients see what is sent.
        if (NetworkEnviroment::IsServer())
            _animator->Pose();
        return;
    }
    const BattleManager* battle = BattleManager::Instance();
    if (!battle || !battle->IsGameStarted || !HasPassed(_startTime))
        return;
    _enabled = true;
    _animator->Play(_animationName);
}

} // namespace Game
