/*
 * Moves a character's health on each server update: first a fall out of the level, then either the
 * loss of a second breath or healing, and last the buffs. Each step works out a new value and
 * hands it to Health::SetValue, which may refuse it. Health is a whole number while the steps are
 * often smaller, so both ways of healing carry their fractions from one update to the next. The
 * other two classes decide which buffs a character gets: one follows the second breath's event,
 * the other filters and upgrades what is applied.
 */
#include "characters/HealthLogic.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/vehicles/RollingBall.h"
#include "config/ids/IdExtensions.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Game::CharacterLogic {

using Vexnet::NetworkEnviroment;

REFLECT(HealthLogic, AbstractLogic, FIELD(_disableRegeneration), FIELD(_regenerationDelay), FIELD(_regenerationTime))
REFLECT(SecondBreathBuffsLogic, AbstractLogic)
REFLECT(CharacterBuffsLogic, BuffsLogic)

void HealthLogic::StartForcedRegenerationForPercent(float percent, float regenerationTime) {
    // Rounded up, so a small share still heals something: 0.25 of 1001 gives 251. A new call
    // replaces what was left of the previous one.
    _hpToRegenerate = static_cast<int>(std::ceil(static_cast<float>(_c->Health()->GetMaxValue()) * percent));
    // Without a time the whole amount is spread over one fixed step, so the next update that
    // regenerates gives it all at once.
    _forceRegenSpeed = static_cast<float>(_hpToRegenerate) /
                       (regenerationTime > 0 ? regenerationTime : Engine::Time::FixedDeltaTime());
    _forceRegenRest = 0;
}

void HealthLogic::ServerUpdate(bool) {
    constexpr float lost = 10; // metres below the level
    Health& health = *_c->Health();
    // A blow may press somebody at a wall through the ground. He would fall for ever.
    if (_c->WorldPosition().y < BattleManager::Instance()->LowestHeigth() - lost) {
        // Moved before the health drops to 0, so that whatever follows the injury already finds
        // him back on the level.
        if (_c->injureLogic)
            ReturnToLevel();
        health.SetValue(0, {_c, DamageType::Physics}); // as of any fall
    } else if (_c->PBController() && _c->PBController()->IsGrounded()) {
        _footing = _c->WorldPosition();
    }
    // The second breath shuts out both ways of healing, for zombies too. Otherwise
    // _disableRegeneration stops just the usual healing, while a forced one still runs.
    if (health.IsCapable()) {
        if (health.IsSecondBreathActive()) {
            TickSecondBreath();
        } else if (_c->Team() != TeamId::ZOMBIE) {
            if (!_disableRegeneration)
                Regenerate();
            if (health.GetValue() >= health.GetMaxValue())
                _hpToRegenerate = 0; // the next wound heals as usual
            else if (_hpToRegenerate > 0)
                RegenerateByForce();
        }
    }
    if (_c->buffLogic)
        ApplyBuffs();
}

// Whoever can be cured has to lie where others get to.
void HealthLogic::ReturnToLevel() {
    _c->GetTransform().SetPosition(_footing);
    _c->PBController()->ForceStopMovement();
    // The bit is flipped, not set: its change marks the jump, so two returns in a row both show.
    if (Vexnet::SyncTransformComponent* sync = _c->SyncTransform())
        sync->ServerTeleporatationBit = !sync->ServerTeleporatationBit;
}

void HealthLogic::TickSecondBreath() {
    Health& health = *_c->Health();
    const GameTime now = NetworkEnviroment::Now();
    if (_nextSecondBreathTickTime >= now)
        return;
    // A deadline from before this breath costs nothing. With a start at 10 s and an interval of 1
    // s, the first pass sets the deadline to about 11 s and the first loss comes after that.
    const Health::SecondBreathInfo& info = health.SecondBreath();
    // The first tick only starts the count.
    if (info.startTime < _nextSecondBreathTickTime) {
        // The share is of the maximum, not of what is left, so the loss per tick is even. The
        // fraction is dropped: 0.125 of 1001 takes 125.
        const float loss = info.HealthShareReductionPerTick() * static_cast<float>(health.GetMaxValue());
        health.SetValue(health.GetValue() - static_cast<int>(loss),
                        {nullptr, DamageType::None, DamageType::SecondBreath});
    }
    _nextSecondBreathTickTime = now + info.TickInterval();
}

void HealthLogic::Regenerate() {
    Health& health = *_c->Health();
    // Damage or riding a rolling ball also discards the saved fraction, so healing starts afresh
    // afterwards.
    if (NetworkEnviroment::Now() - health.DealtDamageTiming < GameTime::Seconds(_regenerationDelay) ||
        RollingBallControllable::Of(*_c)) {
        _healthAdd = 0;
        return;
    }
    if (health.GetValue() >= health.GetMaxValue())
        return;
    // With a maximum of 100, 5 seconds and a step of 0.02 s, this adds 0.4 per update: the third
    // makes 1.2, of which 1 is healed and 0.2 stays.
    _healthAdd += static_cast<float>(health.GetMaxValue()) / _regenerationTime * Engine::Time::FixedDeltaTime();
    const float whole = std::floor(_healthAdd);
    _healthAdd -= whole;
    health.SetValue(health.GetValue() + static_cast<int>(whole), {});
}

void HealthLogic::RegenerateByForce() {
    Health& health = *_c->Health();
    _forceRegenRest += _forceRegenSpeed * Engine::Time::FixedDeltaTime();
    // The small addition counts a sum such as 9.9999 as 10, as adding floats may end just short.
    // The minimum keeps the last step from healing more than was promised.
    const int step = std::min(_hpToRegenerate, static_cast<int>(_forceRegenRest + 0.001f));
    _forceRegenRest -= static_cast<float>(step);
    _hpToRegenerate -= step;
    if (step > 0)
        health.SetValue(std::min(health.GetMaxValue(), health.GetValue() + step), {});
}

void HealthLogic::ApplyBuffs() {
    Health& health = *_c->Health();
    ImpactDealer dealer;
    const int value = health.GetValue();
    const int target = static_cast<int>(_c->buffLogic->GetBuffedValue(
        static_cast<float>(value), static_cast<float>(health.GetMaxValue()), BuffData::Type::Health, &dealer));
    if (target == value)
        return;
    // Positive for harm, negative for healing. The multiplier touches harm alone: from 100 to 90
    // with 0.5 the loss is 5 and the health becomes 95.
    int loss = value - target;
    if (loss > 0 && _c->modificators)
        loss = static_cast<int>(static_cast<float>(loss) * _c->modificators->buffIncomingDamageMult);
    health.SetValue(value - loss, dealer);
}

void SecondBreathBuffsLogic::Setup(const std::vector<Data::BuffId>& buffs) {
    if (!NetworkEnviroment::IsHost())
        return;
    _buffs = buffs;
    _c->Health()->onSecondBreathStateChanged.Add(this, &SecondBreathBuffsLogic::OnSecondBreathStateChanged);
}

void SecondBreathBuffsLogic::OnSecondBreathStateChanged(bool isActive) {
    // A repeated report of the same state must not give the buffs twice.
    if (isActive == _secondBreathPreviousActiveState)
        return;
    _secondBreathPreviousActiveState = isActive;
    if (!_c || !_c->buffLogic) {
        Engine::Log::Error("Second breath buff failed bad state. _c: {0}, _c.buffLogic: {1}", _c ? "set" : "NULL",
                           _c && _c->buffLogic ? "set" : "NULL");
        return;
    }
    for (const Data::BuffId id : _buffs) {
        // Buffs are given by id but removed by family, so the removal needs the buff's data and
        // takes no account of who gave it.
        if (isActive)
            _c->buffLogic->ApplyBuff(id, {});
        else if (const BuffData* data = BuffIdExtensions::GetData(id))
            _c->buffLogic->RemoveBuff(data->family);
        else
            Engine::Log::Error("Second breath buff removal failed: invalid data for {0} buff", id.Value());
    }
}

// Returns 0 when the buff is refused: an invalid id, no data, a zombie, the one excluded family,
// or an immunity.
float CharacterBuffsLogic::ApplyBuff(Data::BuffId id, const ImpactDealer& dealer, const Upgrades& upgrades) {
    const BuffData* data = id.IsValidValue() ? BuffIdExtensions::GetData(id) : nullptr;
    if (!data || _c->Team() == TeamId::ZOMBIE || data->family == Family::DroneRestrictedArea)
        return 0;
    if (const ModificatorsLogic* values = _c->modificators) {
        if (values->HasBuffImmunity(data->family))
            return 0;
        if (const auto own = values->incomingBuffUpgrades.find(data->family);
            own != values->incomingBuffUpgrades.end()) {
            // The character's own upgrades go after the caller's, in a copy, since the caller's
            // list is const.
            Upgrades all = upgrades;
            all.insert(all.end(), own->second.begin(), own->second.end());
            return BuffsLogic::ApplyBuff(id, dealer, all);
        }
    }
    return BuffsLogic::ApplyBuff(id, dealer, upgrades);
}

} // namespace Game::CharacterLogic
