/*
 * Ties a vehicle's health to its looks and to whether it can still be driven. Awake subscribes to
 * the health of the body and of each wheel, and the rest happens in those callbacks: damage picks
 * an effect, a lost wheel counts against driving, and death sets off the explosion. The effects
 * share one slot, so a new one replaces the last.
 */
#include "characters/vehicles/Vehicle.h"

#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/Character.h"
#include "characters/controllable/Controllable.h"
#include "characters/vehicles/VehicleController.h"
#include "characters/vehicles/VehicleWheel.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/Explodable.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(Vehicle, Engine::Component, FIELD(_seats), FIELD(_healthEffects), FIELD(_healthEffectRoot),
        FIELD(_healthEffectTransitionTime), FIELD(_deathExplosionEffectTemplate), FIELD(_deathExplostionRoot),
        FIELD(_deathExplodable))

void Vehicle::Awake() {
    _controller = GetComponent<Utils::VehicleController>();
    _health = GetComponent<Game::Health>();
    // Where the vehicle is only a client's copy, the controller is switched off so that it doesn't
    // drive the wheels there.
    if (NetworkEnviroment::IsClientBehaviour(GetComponent<Vexnet::NetworkIdentity>()))
        _controller->SetEnabled(false);
    _health->onDeath.Add([this](const Health::DeathInfo& info) { OnDeath(info); });
    _health->onValueChanged.Add([this](const Health::ChangeInfo& info) { OnHealthChanged(info); });
    // Each wheel needs a Health of its own, since it is dereferenced unchecked. Inactive wheels
    // are included.
    for (const VehicleWheel* wheel : GetSceneObject().GetComponentsInChildren<VehicleWheel>(true))
        wheel->GetComponent<Game::Health>()->onDeath.Add([this](const Health::DeathInfo&) { OnWheelLost(); });
}

bool Vehicle::CanDrive() const {
    constexpr int needless = 1;
    return !IsDead && _lostWheels <= needless;
}

float Vehicle::Speed() const {
    return _controller->Speed();
}

void Vehicle::OnDeath(const Health::DeathInfo& info) {
    if (_deathExplodable) {
        const Engine::Transform& place = _deathExplodable->GetTransform();
        // The blast is credited to whoever dealt the final damage, which may be nobody.
        _deathExplodable->Explode(place.Position(), place.Rotation(), info.damageDealer.character.Get());
    }
    if (!NetworkEnviroment::IsServer() && _deathExplosionEffectTemplate)
        Engine::Instantiate(*_deathExplosionEffectTemplate, _deathExplostionRoot).SetActive(true);
    // Set last, so whatever Explode triggers still finds the vehicle alive.
    IsDead = true;
}

void Vehicle::OnHealthChanged(const Health::ChangeInfo& info) {
    const int count = static_cast<int>(_healthEffects.size());
    for (int i = 0; i < count; ++i)
        if (info.percent <= static_cast<float>(i + 1) / static_cast<float>(count + 1)) {
            ShowHealthEffect(i);
            break;
        }
    const Character* dealer = info.impactDealer.character.Get();
    // Healing is left out, and so is damage without a player behind it.
    if (!info.increased && dealer && dealer->Player && dealer->Player->CurrentStats())
        dealer->Player->CurrentStats()->OutcomeVehicleDamage += info.delta;
}

// It smokes as if it were damaged itself.
void Vehicle::OnWheelLost() {
    ++_lostWheels;
    // Only a vehicle without an effect gets the mildest one, so a lost wheel never replaces a
    // worse one.
    if (_currentHealthEffectIndex < 0 && !_healthEffects.empty())
        ShowHealthEffect(static_cast<int>(_healthEffects.size()) - 1);
}

void Vehicle::ShowHealthEffect(int index) {
    // A server returns before the index is stored, so there it stays at -1. The index itself isn't
    // checked and must lie within _healthEffects.
    if (index == _currentHealthEffectIndex || NetworkEnviroment::IsServer())
        return;
    if (_currentHealthEffect)
        Engine::Destroy(_currentHealthEffect.Get(), _healthEffectTransitionTime);
    _currentHealthEffect = &Engine::Instantiate(*_healthEffects[index], _healthEffectRoot);
    _currentHealthEffectIndex = index;
}

} // namespace Game
