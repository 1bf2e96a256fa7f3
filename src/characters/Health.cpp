/*
 * Keeps health, its maximum and whether the character is dead or injured, and carries them over
 * the network. Damage and healing go through SetValue, which filters the change, remembers who
 * dealt it, may begin a second breath, tells the listeners and at zero makes the character
 * incapable. Capture fills a state for sending, Fields gives its form on the wire, and Apply
 * brings the receiver to it by reviving, curing and forced changes, so that listeners there learn
 * of it too.
 */
#include "characters/Health.h"

#include "abilities/buffs/BuffsLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "characters/CharacterRelations.h"
#include "characters/NetworkedCharacter.h"
#include "content/battle/BattleSettings.h"
#include "engine/scene/MayBeMissing.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(Health, Vexnet::AbstractSyncComponent, FIELD(_type), FIELD(_value), FIELD(_lowHealthThreshold),
        FIELD(_buffsLogic, Engine::MayBeMissing), FIELD(Resurrectable))

namespace {

void Tell(Health& health, int loss) {
    // A loss is positive and healing negative. The percentage is that after the change: when a
    // blow has just begun a second breath it is 1, although the delta is a loss.
    const Health::ChangeInfo change{.increased = loss < 0,
                                    .delta = loss,
                                    .percent = static_cast<float>(health.GetValue()) /
                                               static_cast<float>(health.GetMaxValue()),
                                    .impactDealer = health.LastImpactDealer};
    health.onValueChanged.Raise(change);
    // A second breath that runs out is nobody's hit.
    if (!Vexnet::CatchUp::IsRunning() && change.impactDealer.extraDamageType != DamageType::SecondBreath)
        health.onChangeSeen.Raise(change);
}

} // namespace

void Health::SecondBreathInfo::Enable(float share, float tickInterval, float reduction) {
    additionalHealthShareBase = share;
    tickIntervalBase = tickInterval;
    healthShareReductionPerTickBase = reduction;
    IsCapable = true;
}

// Factors pile up apart from the base values: shares of 1.5 and 2 make 3, whether Enable comes
// before or after them.
void Health::SecondBreathInfo::Multiply(float share, float tickInterval, float reduction) {
    additionalHealthShareMultiplier *= share;
    tickIntervalMultiplier *= tickInterval;
    healthShareReductionPerTickMultiplier *= reduction;
}

void Health::Prepare() {
    // At least 1, so that the share of the maximum in Tell never starts with a division by zero.
    _value = std::max(1, _value);
    _maxValue = _baseValue = _value;
}

bool Health::IsImmune() const {
    return _buffsLogic && _buffsLogic->GetBuff(BuffData::Family::Immunity);
}

void Health::SetMaxValue(int value) {
    // If the maximum was 100 and is 50 during a second breath, raising it to 70 makes this 120, to
    // which EndSecondBreath returns.
    _maxValueBeforeSecondBreath += value - _maxValue; // what is added during one stays
    _maxValue = value;
    _value = std::clamp(_value, 0, _maxValue);
}

// Works from the base and not from the present maximum: with a base of 100, a factor of 1.5 gives
// 150, and 1.2 after it gives 120, not 180.
void Health::SetMultiplier(float multiplier) {
    if (_baseValue == 1)
        _baseValue = _maxValue;
    SetMaxValue(static_cast<int>(static_cast<float>(_baseValue) * multiplier));
}

void Health::SetSecondBreathActive(bool value) {
    // Setting the same value again would restart the time and raise the event twice.
    if (value == _secondBreathInfo.isActive)
        return;
    _secondBreathInfo.isActive = value;
    _secondBreathInfo.startTime = value ? NetworkEnviroment::Now() : GameTime();
    onSecondBreathStateChanged.Raise(value);
}

void Health::EndSecondBreath() {
    if (!IsSecondBreathActive())
        return;
    // Elsewhere the maximum comes with the state, in Apply.
    if (NetworkEnviroment::IsHost())
        SetMaxValue(_maxValueBeforeSecondBreath);
    SetSecondBreathActive(false);
}

void Health::SetValue(int value, const ImpactDealer& dealer, bool isForced) {
    const int old = _value;
    if (!IsCapable() || value == old || (!isForced && NetworkEnviroment::IsClientBehaviour(NetworkIdentity())) ||
        (dealer.damageType == DamageType::AntiZombie && _type != HealthType::Zombie))
        return;
    const int wanted = std::clamp(value, 0, _maxValue);
    // Unless forced, healing does nothing during a second breath, and damage does nothing to an
    // immune character.
    if (wanted == old || (!isForced && (wanted > old ? IsSecondBreathActive() : IsImmune())))
        return;
    _value = wanted;
    if (NetworkEnviroment::IsActive())
        RememberDealer(dealer, wanted < old);
    // Must see the value at 0, before a second breath fills it again, because a blow that took
    // everything clears the untold hits.
    RememberToTell(LastImpactDealer, old - wanted);
    if (_value == 0 && dealer.damageType != DamageType::Physics && NetworkEnviroment::IsHost() &&
        _secondBreathInfo.IsCapable && !IsSecondBreathActive()) {
        // With a maximum of 200 and a share of 0.5 he goes on with 100 of 100. A share that comes
        // to 0 leaves him at 0, and the check at the end makes him incapable at once.
        _maxValueBeforeSecondBreath = _maxValue;
        _maxValue = static_cast<int>(_secondBreathInfo.AdditionalHealthShare() * static_cast<float>(_maxValue));
        _value = _maxValue;
        SetSecondBreathActive(true);
    }
    // Tells what the blow took, not the difference to the refilled value.
    Tell(*this, old - wanted);
    if (_value == 0)
        BecomeIncapable();
}

void Health::RememberDealer(const ImpactDealer& dealer, bool isDamage) {
    // Who caused a second breath keeps the credit when it runs out.
    if (dealer.extraDamageType == DamageType::SecondBreath && IsSecondBreathActive())
        LastImpactDealer.extraDamageType = DamageType::SecondBreath;
    else
        LastImpactDealer = dealer;
    // Healing changes the last dealer, but neither the time of damage nor the assists.
    if (!isDamage)
        return;
    DealtDamageTiming = NetworkEnviroment::Now();
    // Only the host gathers assists. A player has one entry, which his later hits overwrite with
    // the newest character and time.
    if (!dealer.character || !NetworkEnviroment::IsHost())
        return;
    // An earlier hero's mine and his present one's shot are one player's help.
    const auto known = std::ranges::find_if(_assists, [&](const Assist& assist) {
        return CharacterRelationsTypeExtension::AreOnePlayer(assist.character.Get(), dealer.character.Get());
    });
    (known == _assists.end() ? _assists.emplace_back() : *known) = {dealer.character, DealtDamageTiming};
}

void Health::RememberToTell(const ImpactDealer& dealer, int damage) {
    if (damage <= 0 || _value == 0 || !NetworkEnviroment::IsServer()) {
        _untoldHits.clear(); // the whole is told at once
        return;
    }
    // Hits by one dealer are added up: 10 by A, 5 by B and 20 by A become 30 for A and 5 for B.
    const auto known = std::ranges::find(_untoldHits, dealer, &Hits::dealer);
    (known == _untoldHits.end() ? _untoldHits.emplace_back(dealer) : *known).damage += damage;
}

void Health::BecomeIncapable() {
    // Ended first, so that those who hear of the death find the normal maximum again.
    if (NetworkEnviroment::IsHost())
        EndSecondBreath();
    const DeathInfo info{LastImpactDealer, &_assists};
    if (_behaviour == HealthBehaviour::Injure) {
        IsInjured = true;
        onInjure.Raise(info);
    } else {
        IsDead = true;
        onDeath.Raise(info);
    }
    onBecameIncapable.Raise(info);
}

void Health::Revive() {
    // Comes before the filling, as on the host it restores the maximum.
    EndSecondBreath();
    _value = _maxValue;
    LastImpactDealer = {};
    DealtDamageTiming = {};
    IsDead = false;
    onRevive.Raise();
    onBecameCapable.Raise();
}

void Health::Cure() {
    const BattleSettings::ReviveSettings& settings = BattleSettings::Instance().reviveSettings;
    // With a factor of 0.3 and a maximum of 150 he gets 45, and never less than 1.
    _value = std::clamp(static_cast<int>(settings.reviveHpMul * static_cast<float>(_maxValue)), 1, _maxValue);
    LastImpactDealer = {};
    DealtDamageTiming = settings.instantRegeneration ? GameTime() : NetworkEnviroment::Now();
    IsInjured = false;
    onCure.Raise();
    onBecameCapable.Raise();
}

// A state names one dealer. When several hit at once each has a state of his own, or he wouldn't see that he hit.
void Health::Capture(HealthState& state, Vexnet::SyncChanges& changes) {
    // Each call uses up one untold hit and adds back those still to come. If A took 30 and B 5
    // from 100, the first state says 70 by A and the second 65 by B.
    int value = _value;
    ImpactDealer dealer = LastImpactDealer;
    if (!_untoldHits.empty()) {
        dealer = _untoldHits.front().dealer;
        _untoldHits.erase(_untoldHits.begin());
        for (const Hits& later : _untoldHits)
            value += later.damage;
    }
    changes.Take(0, state.maxValue, _maxValue);
    // Adding hits back may pass a maximum that was lowered meanwhile, and Fields sizes the value
    // by the maximum.
    changes.Take(1, state.value, std::min(value, _maxValue));
    changes.Take(1, state.impactDealer, dealer);
    if (Resurrectable)
        changes.Take(1, state.resurrectInProgress, ResurrectInProgress);
    changes.Take(1, state.isSecondBreathActive, IsSecondBreathActive());
}

void Health::Fields(Vexnet::SyncWire& wire, HealthState& state) {
    constexpr int lastDamageType = static_cast<int>(DamageType::Count) - 1;
    // Goes before the value, whose range depends on it.
    if (!wire.IsKnown(0))
        wire.Int(state.maxValue, 0, MAX_VALUE);
    wire.Int(state.value, 0, state.maxValue + 1);
    WriteCharacter(wire, state.impactDealer.character);
    wire.Int(state.impactDealer.damageType, 0, lastDamageType);
    wire.Int(state.impactDealer.extraDamageType, 0, lastDamageType);
    if (Resurrectable)
        wire.Bool(state.resurrectInProgress);
    wire.Bool(state.isSecondBreathActive);
}

void Health::Apply(HealthState& from, HealthState& to, float) {
    if (Resurrectable)
        ResurrectInProgress = to.resurrectInProgress;
    // Has to precede the new value, which SetValue would refuse for one who is down.
    if (to.value > 0 && IsDead)
        Revive();
    else if (to.value > 0 && IsInjured)
        Cure();
    // Noted before the next two calls change the state and the maximum. One who had 30 is told a
    // loss of 30 and then has the full second breath.
    const int lost = to.isSecondBreathActive && !IsSecondBreathActive() ? _value : 0; // the blow took all that he had
    SetSecondBreathActive(to.isSecondBreathActive);
    SetMaxValue(to.maxValue);
    if (lost > 0) {
        _value = _maxValue;
        RememberDealer(to.impactDealer, true);
        Tell(*this, lost);
    }
    // Shown 100, from 70 by A and to 65 by B: A's 30 is applied first and B's 5 after it, so each
    // is seen as his own hit.
    if (to.value < from.value && from.value < _value) // two came together, and the first wasn't shown
        ForceSetValue(from.value, from.impactDealer);
    ForceSetValue(to.value, to.impactDealer);
}

} // namespace Game
