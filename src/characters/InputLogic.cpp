#include "characters/InputLogic.h"

#include "battle/BattleHistory.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/input/CharacterInputSequence.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"
#include "core/util/AngleUtils.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <cmath>

namespace Game::CharacterLogic {

using Utils::AngleUtils;
using Vexnet::NetworkEnviroment;

REFLECT(InputLogic, AbstractLogic, FIELD(_directionSpeed), FIELD(_turnIntensity), FIELD(_turnDamp))

void InputLogic::OnStart(int&) {
    const GameplayConfig& config = *GameplayConfig::Instance();
    _inputQueueSize = config.InputQueueLength();
    _inputQueueItemLifetime = static_cast<int>(config.InputQueueItemLifetime() * 1000);
    _inputQueue.reserve(static_cast<std::size_t>(_inputQueueSize));
    ResetDirection();
}

void InputLogic::OnRevive() {
    ResetDirection();
    _rotationFreezes = 0;
    _inputQueue.clear();
}

void InputLogic::ResetDirection() {
    if (_c)
        _direction = _c->GetTransform().Rotation().EulerAngles().y;
}

void InputLogic::SetRotationFreezes(int value) {
    if (value < 0)
        Engine::Log::Error("Trying to set {0} to wrong value: {1}", "_rotationFreezes", value);
    _rotationFreezes = std::max(0, value);
}

bool InputLogic::IsReplaying() const {
    return _c->NetworkIdentity()->recordStatus == Vexnet::RecordStatus::Play;
}

void InputLogic::ModifyInput(PlayerInput& modified, const StickState* cameraStick, const StickState*,
                             float turnDirection) {
    if (IsReplaying())
        return;
    const CharacterSpawnData& spawnData = _c->battleLogic->spawnData;
    const bool hasSequence = spawnData.inputSequence && !spawnData.overrideInputSequence;
    if (hasSequence)
        modified = spawnData.inputSequence->GetInput(spawnData.inputDelayMs);

    const bool isStickPressed = cameraStick && cameraStick->isPressed;
    float turn = 0;
    if (Engine::Time::TimeScale() >= 0.95f) {
        if (isStickPressed) {
            const Engine::Vector2 delta = cameraStick->offset - _prevCameraStickDelta;
            const float x2 = delta.x * delta.x, y2 = delta.y * delta.y;
            turn = _directionSpeed * std::copysign(std::sqrt(x2 + std::min(x2, y2)), delta.x) *
                   GameplayConfig::Instance()->CameraStickSensetivity();
        }
        turn += turnDirection;
    }
    _prevCameraStickDelta = isStickPressed ? cameraStick->offset : Engine::Vector2();

    if (!hasSequence) {
        if (_rotationFreezes > 0)
            modified.direction = _direction;
        else
            modified.direction =
                AngleUtils::Normalize360(!cameraStick || isStickPressed ? turn + _direction : _direction);
    }
    if (NetworkEnviroment::IsClient())
        _direction = modified.direction;
}

void InputLogic::ApplyInput(const PlayerInput& applied) {
    if (IsReplaying() || _c->Health()->IsDead || (_c->fallLogic && _c->fallLogic->BlockInput()))
        return;
    input = applied;
    _direction = applied.direction;
    const CharacterSpawnData& spawnData = _c->battleLogic->spawnData;
    if (spawnData.inputSequence && spawnData.overrideInputSequence)
        spawnData.inputSequence->Add(applied);
}

void InputLogic::ApplyActionInput(PlayerActionInput actionInput) {
    const CharacterSpawnData& spawnData = _c->battleLogic->spawnData;
    if (spawnData.inputSequence && !spawnData.overrideInputSequence) {
        // Everything that the recording has for the time since the last call.
        while (spawnData.inputSequence->GetActionInput(_lastActionInputSequenceTiming, actionInput,
                                                       spawnData.inputDelayMs)) {
            _inputQueue.clear();
            _inputQueue.push_back(
                {actionInput, static_cast<float>(NetworkEnviroment::Now() + _inputQueueItemLifetime)});
            if (!ApplyFirstItem())
                return;
        }
        return;
    }
    if (spawnData.inputSequence)
        spawnData.inputSequence->Add(actionInput);
    const int now = NetworkEnviroment::Now();
    if (!actionInput.IsEmpty()) {
        if (!_inputQueue.empty() && static_cast<int>(_inputQueue.size()) >= _inputQueueSize)
            _inputQueue.erase(_inputQueue.begin());
        _inputQueue.push_back({actionInput, static_cast<float>(now + _inputQueueItemLifetime)});
    }
    while (!_inputQueue.empty() && _inputQueue.front().expirationTime < static_cast<float>(now))
        _inputQueue.erase(_inputQueue.begin());
    if (!_inputQueue.empty())
        ApplyFirstItem();
}

bool InputLogic::ApplyFirstItem() {
    if (_c->Health()->IsDead || (_c->fallLogic && _c->fallLogic->BlockActionInput()))
        return false;
    const PlayerActionInput action = _inputQueue.front().actionInput;
    const ActionRestrictions restrictions = CollectActionRestrictions();
    if (action.reloadWeapon && !restrictions.weaponReload)
        _c->reload->StartReload(true);
    if (action.switchWeapon && !restrictions.weaponSwitch) {
        _c->weapon->SetShouldChangeWeapon(true);
        LogAction(PlayerActionInputType::Switch);
    }
    if (!restrictions.manualFire)
        _c->weapon->ToggleManualAimMode(action.fireButton);
    if (action.crouchButton && !restrictions.crouch) {
        _c->movement->sync.isCrouching = !_c->movement->sync.isCrouching;
        LogAction(PlayerActionInputType::Crouch);
    }

    // Only a press of an ability waits for a later chance; the rest of its record has taken effect.
    if (!action.firstAbilityButton && !action.secondAbilityButton) {
        _inputQueue.erase(_inputQueue.begin());
        return true;
    }
    PlayerActionInput& waiting = _inputQueue.front().actionInput;
    waiting = {};
    waiting.firstAbilityButton = action.firstAbilityButton;
    waiting.firstAbilityParamsInputModifier = action.firstAbilityParamsInputModifier;
    waiting.secondAbilityButton = action.secondAbilityButton;
    waiting.secondAbilityParamsInputModifier = action.secondAbilityParamsInputModifier;
    waiting.fireButton = action.fireButton;
    return true;
}

void InputLogic::LogAction(PlayerActionInputType action) const {
    if (BattleTracker* tracker = BattleManager::Instance()->Tracker())
        tracker->LogEntry(std::make_shared<LogEntry::GameActionLogEntry>(*_c, action));
}

InputLogic::ActionRestrictions InputLogic::CollectActionRestrictions() const {
    if (_c->Health()->IsDead || (_c->fallLogic && _c->fallLogic->BlockActionInput()))
        return ActionRestrictions::TotalRestrictions();
    ActionRestrictions restrictions;
    // There are no abilities and nothing to get into.
    restrictions.firstAbility = restrictions.secondAbility = restrictions.dash = true;
    restrictions.controllableEnter = restrictions.controllableAction = true;
    restrictions.weaponSwitch = !_c->weapon->CanSwitchWeapons();
    const AbstractWeapon* active = _c->weapon->ActiveWeapon();
    restrictions.manualFire = active && active->IsManualShooting() && _c->reload->sync.isReloading;
    return restrictions;
}

void InputLogic::ClientUpdate() {
    const bool isOwn = _c->battleLogic->isLocal || _c->battleLogic->spawnData.inputSequence;
    if (isOwn && !BattleManager::Instance()->IsGameStarted)
        ResetDirection();
}

void InputLogic::AnimatorMoveEvent(float dt) {
    const float yaw = _c->GetTransform().Rotation().EulerAngles().y;
    const float most = _directionSpeed * _c->movement->sync.turnSpeed * dt;
    const float wanted = Engine::Mathf::DeltaAngle(yaw, _direction);
    const float delta = std::copysign(std::min(most, std::abs(wanted)), wanted);
    if (PhysicsBasedCharacterController* body = _c->PBController())
        body->RotateYaw(_direction);
    else
        _c->GetTransform().SetRotation(Engine::Quaternion::Euler(0, AngleUtils::Normalize360(yaw + delta), 0));

    const int turnParam = _c->animatorLogic->turnParam.Id();
    const float side = std::abs(delta) > 0.01f ? std::copysign(1.0f, delta) : 0;
    const float turn = _c->Animator()->GetFloat(turnParam) * _turnDamp + side * _turnIntensity * dt;
    _c->Animator()->SetFloat(turnParam, std::clamp(turn, -1.0f, 1.0f));
}

} // namespace Game::CharacterLogic
