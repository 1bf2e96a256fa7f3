#pragma once

#include "battle_net/sync/TriggerComponent.h"
#include "engine/math/Quaternion.h"

namespace Game {

class ProjectileWeapon;

struct ShotEvent {};

// Tells the clients of a shot, and where its last bullet went when that must not differ. The place travels in the
// component: its owner writes it before, and reads it after.
class TriggerWeaponShotComponent : public Vexnet::TriggerComponent<TriggerWeaponShotComponent, ShotEvent> {
    REFLECTED(TriggerWeaponShotComponent)

public:
    static int Number();
    void Fill(ShotEvent&) {}
    void Fields(Vexnet::Wire& wire, ShotEvent& event);
    bool SyncTargetPos() const { return _syncTargetPos; }

    Engine::Vector3 targetPos;

private:
    bool _syncTargetPos = false;
    int _bitsPerPositionFraction = 7;
};

// Where something happened, and which way up.
struct PoseEvent {
    Engine::Vector3 position;
    Engine::Quaternion rotation;
};

// Tells the clients of an event at a place. Its owner sets the place before.
template <class Derived>
class TriggerPoseComponent : public Vexnet::TriggerComponent<Derived, PoseEvent>, public PoseEvent {
public:
    void Fill(PoseEvent& event) { event = *this; }
    void Fields(Vexnet::Wire& wire, PoseEvent& event);
};

class TriggerExplodableComponent : public TriggerPoseComponent<TriggerExplodableComponent> {
    REFLECTED(TriggerExplodableComponent)

public:
    static int Number();
};

class TriggerDestroyComponent : public TriggerPoseComponent<TriggerDestroyComponent> {
    REFLECTED(TriggerDestroyComponent)

public:
    static int Number();
};

// Warns of an explosion.
class TriggerExplosionAlertComponent : public TriggerPoseComponent<TriggerExplosionAlertComponent> {
    REFLECTED(TriggerExplosionAlertComponent)

public:
    static int Number();
};

struct BulletReflectEvent {};

// Tells the clients that a shield threw a bullet back. Like a shot's, its values travel in the component.
class TriggerBulletReflectComponent
    : public Vexnet::TriggerComponent<TriggerBulletReflectComponent, BulletReflectEvent> {
    REFLECTED(TriggerBulletReflectComponent)

public:
    static int Number();
    void Fill(BulletReflectEvent&) {}
    void Fields(Vexnet::Wire& wire, BulletReflectEvent& event);

    ProjectileWeapon* weapon = nullptr; // that fired it
    Engine::Vector3 hitPos;
    Engine::Vector3 targetPos;

private:
    int _bitsPerPositionFraction = 7;
};

} // namespace Game
