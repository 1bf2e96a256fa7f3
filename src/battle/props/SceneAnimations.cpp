#include "battle/props/SceneAnimations.h"

#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncObjectComponents.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(LoopedAnimationSyncHelper, Utils::FastBehaviour, FIELD(_animation), FIELD(_startDelayMs), FIELD(_loopDelayMs))
REFLECT(DelayedSceneAction, Utils::FastBehaviour, FIELD(_activationTimeMs))
REFLECT(DelayedAnimation, DelayedSceneAction, FIELD(_animation))
REFLECT(DelayedAnimatorEnabler, DelayedSceneAction, FIELD(_animator))
REFLECT(ArenaAnimationLogic, Utils::FastBehaviour, FIELD(_startTime), FIELD(_animation))
REFLECT(InteractiveObjects::GameTrigger, Engine::NoBase, FIELD(_activationType), FIELD(triggerPoint))
REFLECT(InteractiveObjects::AbstractTriggeredSceneObject, Utils::FastBehaviour, FIELD(_triggers))
REFLECT(InteractiveObjects::TriggeredAnimationObject, InteractiveObjects::AbstractTriggeredSceneObject,
        FIELD(_triggerResetTimer), FIELD(_animation))
REFLECT(AbsractArenaObjectSound, Utils::FastBehaviour, FIELD(_syncSound), FIELD(_startPlayer), FIELD(_loopPlayer),
        FIELD(_loopDelay), FIELD(_stopPlayer), FIELD(_stopDelay))

namespace {

// None before the battle has begun.
std::optional<GameTime> BattleTime() {
    const BattleManager* battle = BattleManager::Instance();
    return battle && battle->IsGameStarted ? std::optional(NetworkEnviroment::Now()) : std::nullopt;
}

} // namespace

void LoopedAnimationSyncHelper::Awake() {
    _nextStartTime = GameTime::Milliseconds(_startDelayMs);
    _clipLength = GameTime::Milliseconds(static_cast<int>(std::ceil(_animation->clip->length * 1000)));
    if (GameTime::Milliseconds(_loopDelayMs) < _clipLength)
        Engine::Log::Error("Loop time is less than animationClip lenght! {0}", true);
    AddEvent(EventType::OnFixedUpdate);
}

void LoopedAnimationSyncHelper::ShowAt(float seconds) {
    _untouched = false;
    _animation->Play();
    _animation->SetTime(seconds);
}

// A device that hung for a while would show it late until the next loop.
void LoopedAnimationSyncHelper::KeepUp(GameTime now) {
    constexpr float mostLag = 0.05f; // seconds
    const GameTime start = _nextStartTime - GameTime::Milliseconds(_loopDelayMs);
    const float due = std::min((now - start).InSeconds(), _animation->clip->length);
    if (!_untouched && std::abs(due - _animation->GetTime()) > mostLag)
        _animation->SetTime(due);
}

void LoopedAnimationSyncHelper::OnFixedUpdateEvent() {
    const std::optional<GameTime> now = BattleTime();
    if (!now)
        return;
    if (*now < _nextStartTime)
        return KeepUp(*now);
    if (*now < _nextStartTime + _clipLength)
        ShowAt((*now - _nextStartTime).InSeconds());
    else if (_untouched)
        ShowAt(_animation->clip->length);
    _nextStartTime += GameTime::Milliseconds(_loopDelayMs);
}

void DelayedSceneAction::Awake() {
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
}

void DelayedSceneAction::OnFixedUpdateEvent() {
    if (BattleTime().value_or(GameTime()) <= GameTime::Milliseconds(_activationTimeMs))
        return;
    Act();
    SetEnabled(false);
}

void DelayedAnimation::Act() {
    _animation->Play();
}

void DelayedAnimatorEnabler::Awake() {
    DelayedSceneAction::Awake();
    if (NetworkEnviroment::IsServer())
        _animator->updateMode = Engine::AnimatorUpdateMode::AnimatePhysics;
}

void DelayedAnimatorEnabler::Act() {
    _animator->SetEnabled(true);
}

void ArenaAnimationLogic::Awake() {
    _animation->animatePhysics = NetworkEnviroment::IsServer();
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
}

void ArenaAnimationLogic::OnFixedUpdateEvent() {
    if (!_enabled && BattleTime().value_or(GameTime()) > GameTime::Seconds(_startTime)) {
        _enabled = true;
        _animation->Play();
    }
    if (!_enabled || _animation->GetTime() < _animation->clip->length)
        return;
    _animation->Stop();
    SetEnabled(false);
}

namespace InteractiveObjects {

void AbstractTriggeredSceneObject::Awake() {
    if (!NetworkEnviroment::IsHost())
        return;
    for (const GameTrigger& trigger : _triggers)
        if (trigger._activationType == ActivationTrigger::OnPointActivated)
            trigger.triggerPoint->OnActivation.Add(this, &AbstractTriggeredSceneObject::OnSimpleEvent);
}

void AbstractTriggeredSceneObject::OnSimpleEvent() {
    if (_triggered || !IsActiveInHierarchy())
        return;
    _triggered = true;
    StartRoutine(OnTriggerAction());
}

void TriggeredAnimationObject::Awake() {
    AbstractTriggeredSceneObject::Awake();
    _syncComp = GetComponent<Vexnet::SyncAnimationComponent>();
}

Engine::Routine TriggeredAnimationObject::OnTriggerAction() {
    if (_syncComp)
        _syncComp->SwitchResetFlag();
    _animation->SetTime(0);
    _animation->Play();
    if (_triggerResetTimer <= 0)
        co_return;
    co_await Engine::Seconds(_triggerResetTimer);
    _triggered = false;
}

} // namespace InteractiveObjects

void AbsractArenaObjectSound::Awake() {
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnUpdate);
}

void AbsractArenaObjectSound::OnUpdateEvent() {
    if (_syncSound->GetValue(0)) {
        if (!_startSource)
            OnStart();
        else if (!_loopSource)
            OnLoopStart();
        else
            OnLoop();
    } else if (!_stopSource && (_loopSource || _startSource)) {
        OnStop();
    }
}

void AbsractArenaObjectSound::OnStart() {
    _startSource = _startPlayer->Play();
    _loopSource = _stopSource = nullptr;
}

void AbsractArenaObjectSound::OnLoopStart() {
    _loopSource = _loopPlayer->Play(_loopDelay);
}

void AbsractArenaObjectSound::OnStop() {
    _startSource = _loopSource = nullptr;
    _startPlayer->Stop();
    _loopPlayer->Stop();
    _stopSource = _stopPlayer->Play(_stopDelay);
}

} // namespace Game
