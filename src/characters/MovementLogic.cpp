/*
 * Keeps the pose weights and the turn speed in one record that starts as standing, can be compared
 * and packed for the network, and feeds the client's animator. On revival the host alone resets
 * it.
 */
#include "characters/MovementLogic.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "engine/animation/Animator.h"

#include <cmath>

namespace Game::CharacterLogic {

REFLECT(MovementLogic, AbstractLogic)

void MovementLogic::SyncData::Fields(Vexnet::Wire& wire) {
    wire.Bool(isCrouching);
    wire.Bool(isUniformTurnSpeed);
    wire.Float(turnSpeed, 6, 0, 3);
    wire.Float(runPower, 6, 0, 1);
    wire.Float(stayPower, 6, 0, 1);
    // The third weight isn't sent but follows from the sum of 1: run 0.25 and stay 0.5 give crouch
    // 0.25. The max keeps rounding of the two sent values from pushing it below 0.
    if (wire.IsReading())
        crouchPower = std::max(0.0f, 1 - runPower - stayPower);
}

bool MovementLogic::SyncData::IsDifferent(const SyncData& other) const {
    const auto differs = [](float a, float b) {
        return std::abs(a - b) > 0.01f;
    };
    return isCrouching != other.isCrouching || isUniformTurnSpeed != other.isUniformTurnSpeed ||
           differs(turnSpeed, other.turnSpeed) || differs(runPower, other.runPower) ||
           differs(stayPower, other.stayPower) || differs(crouchPower, other.crouchPower);
}

void MovementLogic::OnStart(int&) {
    sync.turnSpeed = 1;
    sync.runPower = 0;
    sync.stayPower = 1;
    sync.crouchPower = 0;
}

void MovementLogic::OnRevive() {
    if (Vexnet::NetworkEnviroment::IsHost())
        sync = {};
}

void MovementLogic::ClientUpdate() {
    if (_c->IsClientBehaviour())
        _c->Animator()->SetFloat(_c->animatorLogic->turnSpeedParam.Id(), sync.isUniformTurnSpeed ? 1 : sync.turnSpeed);
}

} // namespace Game::CharacterLogic
