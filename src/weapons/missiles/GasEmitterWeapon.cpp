/*
 * Lets a carrier give off gas by exploding one missile after another at his body. On the host
 * MakeAttack starts EmitGas, which waits, then releases charges at an interval and writes the
 * state into a sync variable. Outside the dedicated server UpdateEffect reads that variable frame
 * by frame and moves a separate particle effect along. Both routines run on the BattleManager and
 * not on the weapon, so they check after a wait whether the weapon still exists. A revival of the
 * owner ends the emission early.
 */
#include "weapons/missiles/GasEmitterWeapon.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/MissileVisuals.h"

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(GasEmitterWeapon, MissileWeapon, FIELD(_delay), FIELD(_duration), FIELD(_interval), FIELD(_gasEffectTemplate),
        FIELD(_friendlyGasEffectTemplate, Engine::MayBeMissing), FIELD(_state))

namespace {

bool IsStanding(const Character& owner) {
    return !owner.Health()->IsDead && !(owner.fallLogic && owner.fallLogic->IsFell());
}

// High on the back, or the middle of the body; that of whoever lies is where his body fell.
Vector3 SourceOf(const Character& owner) {
    // The sources are tried in order: the spine of an active ragdoll if the carrier doesn't stand,
    // the fourth spine bone, the first aim target, and at last the character's own position.
    const CharacterRagdoll* fallen = !IsStanding(owner) && owner.visual ? owner.visual->Ragdoll() : nullptr;
    if (fallen && fallen->Spine2() && fallen->IsActiveInHierarchy())
        return fallen->Spine2()->Position();
    constexpr std::size_t upperSpine = 3;
    const std::vector<Engine::Transform*>& bones = owner.weapon->WeaponSpineBones();
    if (bones.size() > upperSpine)
        return bones[upperSpine]->Position();
    const BattleEntity& entity = *owner.BattleEntity();
    return entity.aimTargets.empty() ? owner.WorldPosition() : entity.aimTargets[0]->Position();
}

} // namespace

void GasEmitterWeapon::OnSpawn(const Order& order, const Game::WeaponData& data) {
    MissileWeapon::OnSpawn(order, data);
    if (NetworkEnviroment::IsServer())
        return;
    // Set before MakeEffect can run, which needs the owner to choose between the two templates.
    _owner = order.owner;
    OnceBattleRuns(this, &GasEmitterWeapon::MakeEffect);
    BattleManager::Instance()->StartRoutine(UpdateEffect());
}

void GasEmitterWeapon::MakeEffect() {
    const bool isFriendly = _friendlyGasEffectTemplate && IsFriendlyToViewer(_owner.Get());
    const Engine::SceneObject* effect = isFriendly ? _friendlyGasEffectTemplate : _gasEffectTemplate;
    Engine::Destroy(_gasEffectInstance.Get());
    // UpdateEffect walks these plain pointers, so they must go together with the instance they
    // belong to, even if no new one follows.
    _gasEmmiters.clear();
    if (!effect)
        return;
    _gasEffectInstance = &Engine::Instantiate(*effect);
    _gasEmmiters = _gasEffectInstance->GetComponentsInChildren<Engine::ParticleSystem>(true);
}

void GasEmitterWeapon::ApplyOwner(Character* owner, bool onSpawn) {
    // Has to happen while _owner is still the former one. Otherwise his revival would stop the gas
    // of the new owner, and applying the same owner twice would subscribe twice.
    if (_owner)
        _owner->Health()->onRevive.Remove(this, &GasEmitterWeapon::StopEmission);
    MissileWeapon::ApplyOwner(owner, onSpawn);
    // The exchange stores the new owner and compares the former one in one go, so the effect is
    // remade only if the owner differs.
    if (std::exchange(_owner, owner) != owner && !NetworkEnviroment::IsServer())
        OnceBattleRuns(this, &GasEmitterWeapon::MakeEffect);
    if (NetworkEnviroment::IsHost() && owner)
        owner->Health()->onRevive.Add(this, &GasEmitterWeapon::StopEmission);
}

void GasEmitterWeapon::OnDestroy() {
    MissileWeapon::OnDestroy();
    // The effect was instantiated without a parent, so it is destroyed here explicitly.
    Engine::Destroy(_gasEffectInstance.Get());
}

void GasEmitterWeapon::SetState(State state) {
    if (_state)
        _state->SetValue(0, static_cast<int>(state));
}

// A stopped routine doesn't reach the line at its end that turns the state off, so that is done
// here.
void GasEmitterWeapon::StopEmission() {
    _gasRoutine.Stop();
    SetState(State::Off);
}

void GasEmitterWeapon::MakeAttack(Character* owner, GameTime) {
    if (!NetworkEnviroment::IsHost() || !GetSettings(owner) || !IsStanding(*owner))
        return;
    if (CharacterRagdoll* ragdoll = owner->visual ? owner->visual->Ragdoll() : nullptr)
        ragdoll->FallUnseen(); // it goes on where its carrier fell
    // A new attack replaces a running one, so that two routines don't release charges side by
    // side.
    _gasRoutine.Stop();
    _gasRoutine = BattleManager::Instance()->StartRoutine(EmitGas(owner));
}

// The references notice if the weapon or the carrier goes away between two frames, which the plain
// pointer couldn't. Death during the delay cancels the attack; once the gas flows, death no longer
// ends it.
Engine::Routine GasEmitterWeapon::EmitGas(Character* owner) {
    const Engine::Ref<GasEmitterWeapon> self(this);
    const Engine::Ref<Character> carrier(owner);
    for (float time = 0; time < _delay; time += Engine::Time::DeltaTime()) {
        co_await Engine::NextFrame();
        if (!self || !carrier || carrier->Health()->IsDead)
            co_return;
    }
    // Starts full, so that the first charge goes off right after the delay. With 15 seconds and an
    // interval of 1.5 that makes eleven charges, if nothing holds them back.
    float interval = _interval;
    // Whoever comes back as another hero leaves no gas behind either.
    for (float time = 0; time <= _duration && carrier->battleLogic->sync.isActiveAvatar;
         time += Engine::Time::DeltaTime()) {
        SetState(IsStanding(*carrier) ? State::FromStanding : State::FromFallen);
        // While abilities are forbidden the interval stands still but the duration runs on, so
        // that time is lost and not made up for later.
        if (!carrier->buffLogic || !carrier->buffLogic->HasRestriciton(BuffData::Restrictions::Abilities)) {
            interval += Engine::Time::DeltaTime();
            if (interval >= _interval) {
                // Subtracting keeps the rest of the frame time, where setting it to zero would
                // delay the charges a little more each time.
                interval -= _interval;
                ReleaseCharge(*carrier);
            }
        }
        co_await Engine::NextFrame();
        if (!self || !carrier)
            co_return;
    }
    SetState(State::Off);
}

// The missile doesn't fly: it is put in its place, initialised and exploded in the same call. If
// none is available, this charge is skipped and the next one comes an interval later.
void GasEmitterWeapon::ReleaseCharge(const Character& owner) {
    AbstractMissile* charge = GetNextMissile();
    if (!charge)
        return;
    charge->GetTransform().SetPosition(SourceOf(owner));
    charge->Init();
    charge->Teleport();
    charge->Explode();
}

Engine::Routine GasEmitterWeapon::UpdateEffect() {
    const Engine::Ref<GasEmitterWeapon> self(this);
    while (self) {
        // Standing and fallen both count as on. The emission is set in each frame, so an effect
        // that was just remade gets it as well.
        const bool isOn = _state && _state->GetValue(0) != static_cast<int>(State::Off);
        for (Engine::ParticleSystem* system : _gasEmmiters)
            system->SetEmitting(isOn);
        // Not moved while off, so the last particles aren't dragged along with the carrier.
        if (isOn && _gasEffectInstance && _owner)
            _gasEffectInstance->GetTransform().SetPosition(SourceOf(*_owner));
        co_await Engine::NextFrame();
    }
}

} // namespace Game
