#pragma once

#include "abilities/concrete/ChanceAbility.h"

namespace Vexnet {
class AbstractTriggerMessage;
}
namespace Utils {
class AudioClipPlayer;
}

namespace Game {

class ParticlesEmitter;
class TriggerExplodableComponent;

// Its owner vanishes and comes back a little farther on, behind whatever stood in the way. Meanwhile nothing touches
// him.
class BlinkAbility : public ChanceAbility {
    REFLECTED(BlinkAbility)

public:
    bool DisableTarget() const override { return syncData.isActive; }
    void UpdateLogic(Character& owner) override;
    void UpdateVisual(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void ResetAmmo(Character& owner) override;
    void Interrupt(Character& owner) override;

protected:
    void SetOwner(Character& owner) override;

private:
    // Where there is room, or where the owner stands. Only the level's border holds him back.
    Engine::Vector3 FindLanding(const Character& owner, const Engine::Vector3& direction) const;
    void Glide(Character& owner);
    void SetActive(Character& owner, bool isActive);
    void Burst(const Engine::Vector3& position);
    void OnTrigger(Vexnet::AbstractTriggerMessage& message);

    int _staticMask = 0;  // what one can stand on
    float _usageTime = 1; // seconds
    float _distance = 5;
    ParticlesEmitter* _emitter = nullptr;
    TriggerExplodableComponent* _trigger = nullptr; // tells the clients where it was
    Utils::AudioClipPlayer* _audioClipPlayer = nullptr;

    float _timer = 0;
    Engine::Vector3 _startPosition;
    Engine::Vector3 _targetPosition;
    bool _isUntouchable = false;
    bool _isHidden = false;
    bool _isSubscribed = false;
    Engine::Ref<Character> _owner;
};

} // namespace Game
