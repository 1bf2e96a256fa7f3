#pragma once

#include "battle_net/GameTime.h"
#include "battle_net/sync/SyncComponent.h"
#include "engine/base/Event.h"
#include "weapons/damage/ImpactDealer.h"

#include <vector>

namespace Engine {
class Collider;
}

namespace Game {

class BuffsLogic;

enum class HealthType : std::uint8_t { Default = 0, Car = 1, Zombie = 2, Event = 3 };
// What happens at 0.
enum class HealthBehaviour : std::uint8_t { Die = 0, Injure = 1 };

struct HealthState {
    int maxValue = 0;
    int value = 0;
    ImpactDealer impactDealer;
    bool resurrectInProgress = false;
    bool isSecondBreathActive = false;
};

// The hit points of whatever can be damaged: who took them, who helped, and what follows when none are left.
class Health : public Vexnet::SyncComponent<Health, HealthState> {
    REFLECTED(Health)

public:
    static int Number();
    static constexpr int MAX_VALUE = 65536;

    struct Assist {
        Engine::Ref<Character> character;
        GameTime time; // of its last damage
    };
    // In the order of their first damage. Never cleared: the time tells what still counts.
    using Assists = std::vector<Assist>;

    struct DeathInfo {
        ImpactDealer damageDealer;
        const Assists* assists = nullptr;
    };

    struct ChangeInfo {
        bool increased = false;
        int delta = 0;     // what was lost
        float percent = 0; // what is left, as a share
        ImpactDealer impactDealer;
        DamageType actualDamageType = DamageType::None;
    };

    // More life after a knock-out, that runs out by itself.
    struct SecondBreathInfo {
        float AdditionalHealthShare() const { return additionalHealthShareBase * additionalHealthShareMultiplier; }
        GameTime TickInterval() const { return GameTime::Seconds(tickIntervalBase * tickIntervalMultiplier); }
        float HealthShareReductionPerTick() const {
            return healthShareReductionPerTickBase * healthShareReductionPerTickMultiplier;
        }
        void Enable(float share, float tickInterval, float reduction);
        void Multiply(float share, float tickInterval, float reduction);

        float additionalHealthShareBase = 0;
        float tickIntervalBase = 0; // in seconds
        float healthShareReductionPerTickBase = 0;
        float additionalHealthShareMultiplier = 1;
        float tickIntervalMultiplier = 1;
        float healthShareReductionPerTickMultiplier = 1;
        GameTime startTime;
        bool isActive = false;
        bool IsCapable = false;
    };

    HealthType Type() const { return _type; }
    HealthBehaviour Behaviour() const { return _behaviour; }
    void SetBehaviour(HealthBehaviour value) { _behaviour = value; }

    int GetValue() const { return _value; }
    int GetMaxValue() const { return _maxValue; }
    // Neither dead nor injured.
    bool IsCapable() const { return _behaviour == HealthBehaviour::Die ? !IsDead : !IsInjured; }
    bool IsImmune() const;
    bool IsLow() const { return static_cast<float>(_value) / static_cast<float>(_maxValue) < _lowHealthThreshold; }

    // Refused on devices that only follow the match, for all that is incapable already, and healing during a second
    // breath.
    void SetValue(int value, const ImpactDealer& dealer) { SetValue(value, dealer, false); }
    void ForceSetValue(int value, const ImpactDealer& dealer) { SetValue(value, dealer, true); }
    // Both keep the value within the maximum and raise no events.
    void SetMaxValue(int value);
    void SetMultiplier(float multiplier);

    void Revive(); // from death
    void Cure();   // from injury

    void AddSecondBreath(float additionalHealthMultiplier, float tickInterval, float healthPercentsReductionPerTick) {
        _secondBreathInfo.Enable(additionalHealthMultiplier, tickInterval, healthPercentsReductionPerTick);
    }
    void ModifySecondBreath(float share, float tickInterval, float reduction) {
        _secondBreathInfo.Multiply(share, tickInterval, reduction);
    }
    const SecondBreathInfo& SecondBreath() const { return _secondBreathInfo; }
    bool IsSecondBreathActive() const { return _secondBreathInfo.isActive; }
    void SetSecondBreathActive(bool value);

    // The sync component's part.
    int GetSyncPartsCount() const override { return 2; }
    void Capture(HealthState& state, Vexnet::SyncChanges& changes);
    void Fields(Vexnet::SyncWire& wire, HealthState& state);
    void Apply(HealthState& from, HealthState& to, float t);

    Engine::Event<const DeathInfo&> onDeath;
    Engine::Event<const DeathInfo&> onInjure;
    Engine::Event<const ChangeInfo&> onValueChanged;
    // The same, but not of what was before this device came into the match: for what is only seen or heard.
    Engine::Event<const ChangeInfo&> onChangeSeen;
    Engine::Event<bool> onSecondBreathStateChanged;
    Engine::Event<> onRevive;
    Engine::Event<> onCure;
    Engine::Event<const DeathInfo&> onBecameIncapable;
    Engine::Event<> onBecameCapable;

    bool NeedImmuneOnRevive = true;
    bool Resurrectable = false; // clients are told of a resurrection in progress
    bool ResurrectInProgress = false;
    bool IsDead = false;
    bool IsInjured = false;
    ImpactDealer LastImpactDealer;
    GameTime DealtDamageTiming; // of the last damage; the start of the battle after a revival
    std::vector<Engine::Collider*> DamageReceivers;

protected:
    void Prepare() override;

private:
    void SetValue(int value, const ImpactDealer& dealer, bool isForced);
    void RememberDealer(const ImpactDealer& dealer, bool isDamage);
    void RememberToTell(const ImpactDealer& dealer, int damage);
    void EndSecondBreath();
    void BecomeIncapable();

    HealthType _type = HealthType::Default;
    HealthBehaviour _behaviour = HealthBehaviour::Die;
    int _value = 1;
    int _maxValue = 1;
    int _baseValue = 1;
    float _lowHealthThreshold = 0.5f;
    BuffsLogic* _buffsLogic = nullptr; // may make it immune
    Assists _assists;
    struct Hits {
        ImpactDealer dealer;
        int damage = 0;
    };
    std::vector<Hits> _untoldHits; // of which clients haven't heard yet
    SecondBreathInfo _secondBreathInfo;
    int _maxValueBeforeSecondBreath = 1;
};

} // namespace Game
