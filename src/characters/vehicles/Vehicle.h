#pragma once

#include "characters/Health.h"

namespace Utils {
class VehicleController;
}

namespace Game {

class Controllable;
class Explodable;

// The body of a car: smokes and burns as its health goes down, and blows up at the end.
class Vehicle : public Engine::Component {
    REFLECTED(Vehicle)

public:
    const std::vector<Controllable*>& Seats() const { return _seats; }
    Utils::VehicleController& Controller() const { return *_controller; }
    Game::Health& Health() const { return *_health; }
    float Speed() const; // km/h
    // No longer once it has burst or lost two wheels.
    bool CanDrive() const;

    void Awake() override;

    bool IsDead = false;

private:
    void OnDeath(const Health::DeathInfo& info);
    void OnHealthChanged(const Health::ChangeInfo& info);
    void OnWheelLost();
    void ShowHealthEffect(int index);

    std::vector<Controllable*> _seats;
    std::vector<Engine::SceneObject*> _healthEffects; // templates, the worst first
    Engine::Transform* _healthEffectRoot = nullptr;
    float _healthEffectTransitionTime = 1; // seconds for which the old one stays
    Engine::SceneObject* _deathExplosionEffectTemplate = nullptr;
    Engine::Transform* _deathExplostionRoot = nullptr;
    Explodable* _deathExplodable = nullptr;

    Utils::VehicleController* _controller = nullptr;
    Game::Health* _health = nullptr;
    Engine::Ref<Engine::SceneObject> _currentHealthEffect;
    int _currentHealthEffectIndex = -1;
    int _lostWheels = 0;
};

} // namespace Game
