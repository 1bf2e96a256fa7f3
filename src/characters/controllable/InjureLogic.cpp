/*
 * Keeps an injured character on the ground and counts its revival. The host puts it into a
 * controllable made for it at the start, raises or lowers the progress each tick depending on
 * whether someone is healing, and cures it when the progress reaches 1. Clients get only the
 * progress and draw it at the character's place.
 */
#include "characters/controllable/InjureLogic.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/controllable/PoseControllables.h"
#include "content/battle/BattleSettings.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(CharacterLogic::InjureLogic, CharacterLogic::AbstractLogic)
REFLECT(SyncCharacterInjureComponent, Vexnet::AbstractSyncComponent)
REFLECT(AddInjureLogic, AbstractModificator, FIELD(_controllableTemplate),
        FIELD(_reviveVisualTemplate, Engine::MayBeMissing))

void AddInjureLogic::Modify(Character& character, int&) const {
    character.AddInjureLogic(_controllableTemplate, _reviveVisualTemplate);
}

namespace CharacterLogic {

void InjureLogic::SetupTemplates(const InjuredCharacterControllable* controllableTemplate,
                                 const Engine::SceneObject* reviveVisualTemplate) {
    _controllableTemplate = controllableTemplate;
    _reviveVisualTemplate = reviveVisualTemplate;
}

// Makes everything once and hides it, so an injury later only has to switch it on.
void InjureLogic::OnStart(int& freeNetworkId) {
    _controllable = &Engine::Instantiate(*_controllableTemplate);
    _controllableEntrance = _controllable->GetComponent<ControllableEntrance>();
    // Ids are taken in a fixed order that host and clients must share. From 40, the body gets 40,
    // the healing controllable 41, and the next user starts at 42.
    _controllable->NetworkIdentity()->objectId = freeNetworkId++;
    _controllable->HealingConrollable()->NetworkIdentity()->objectId = freeNetworkId++;
    NetworkEnviroment::World().RegisterObject(_controllable->GetSceneObject());
    _controllable->SetObjectActive(false);
    const BattleSettings::ReviveSettings& settings = BattleSettings::Instance().reviveSettings;
    _reviveTime = settings.reviveTime;
    _reviveResetTime = settings.reviveResetTime;
    // A pure server draws nothing, and the template may be missing; _reviveVisual then stays null.
    if (NetworkEnviroment::IsServer() || !_reviveVisualTemplate)
        return;
    _reviveVisual = &Engine::Instantiate(*_reviveVisualTemplate);
    _reviveVisual->SetActive(false);
}

bool InjureLogic::IsThrownDown() const {
    return _c->fallLogic && _c->fallLogic->IsFell();
}

// Who was thrown down by what injured him gets his place when he would stand up.
void InjureLogic::LieDown() {
    if (IsThrownDown())
        return;
    // Switched on and moved to the character before entering, so that he is attached where he
    // fell.
    _controllable->SetObjectActive(true);
    _controllable->GetTransform().SetPosition(_c->WorldPosition());
    // The true skips the waiting time, which leaving a seat through the injury has just started.
    _c->controllable->EnterControllable(*_controllableEntrance, true);
}

void InjureLogic::OnInjure(const Health::DeathInfo&) {
    if (!NetworkEnviroment::IsHost())
        return;
    LieDown();
    sync.reviveProgress = 0;
    if (_c->Player && _c->Player->CurrentStats())
        ++_c->Player->CurrentStats()->Injures;
}

void InjureLogic::OnCure() {
    if (!NetworkEnviroment::IsHost())
        return;
    sync.reviveProgress = 0;
    _controllable->SetObjectActive(false);
}

void InjureLogic::ServerUpdate(bool) {
    UpdateLogic(Engine::Time::FixedDeltaTime());
}

void InjureLogic::UpdateLogic(float dt) {
    if (!_c->Health()->IsInjured)
        return;
    // Nobody is inside while he is still thrown down, as LieDown() refused then. It is tried again
    // every tick until the fall is over; only an active but empty controllable is an error.
    if (!_controllable->HasSomeoneInside()) {
        if (_controllable->IsActiveSelf())
            Engine::Log::Error("InjureLogic.UpdateLogic _controllable.Character == null");
        LieDown();
    }
    // With 5 seconds to revive, a multiplier of 1 and ticks of 0.02, each tick adds 0.004, so 250
    // ticks fill it. Without healing it sinks at the pace of _reviveResetTime instead of dropping
    // to 0.
    const float change =
        _controllable->IsHealing() ? dt / _reviveTime * _controllable->ReviveMul() : -dt / _reviveResetTime;
    sync.reviveProgress = Engine::Mathf::Clamp01(sync.reviveProgress + change);
    if (sync.reviveProgress < 1)
        return;
    // The healer is credited before Cure(), while he is still attached to the healing
    // controllable.
    const Character* healer = _controllable->Healer();
    if (healer && healer->Player && healer->Player->CurrentStats())
        ++healer->Player->CurrentStats()->Cures;
    _c->Health()->Cure();
}

void InjureLogic::ClientUpdate() {
    UpdateVisual();
}

void InjureLogic::UpdateVisual() {
    if (!_reviveVisual)
        return;
    const bool isShown = _c->Health()->IsInjured;
    if (isShown) {
        // Lifted by 0.1 to keep it off the ground surface.
        _reviveVisual->GetTransform().SetPosition(_c->WorldPosition() + Engine::Vector3{0, 0.1f, 0});
        AbilityUtils::ShowProgress(*_reviveVisual, sync.reviveProgress);
    }
    if (_reviveVisual->IsActiveSelf() != isShown)
        _reviveVisual->SetActive(isShown);
}

} // namespace CharacterLogic
} // namespace Game
