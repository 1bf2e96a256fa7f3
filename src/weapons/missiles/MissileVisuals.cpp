/*
 * Decides how missiles and their effects look to the one who watches, as his own side's or the
 * other's. MissileVisualLogic takes the answer for an owner in Init, swaps the material and
 * switches objects, and checks again on each update so that marks and a newly followed player
 * show. MissileTrail lives on an object of its own that follows the missile for a fixed time; it
 * needs OnSpawn before Show.
 */
#include "weapons/missiles/MissileVisuals.h"

#include "abilities/buffs/BuffsLogic.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/Character.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/physics/SeenMovement.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/missiles/AbstractMissile.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(MissileTrail, Engine::Component, FIELD(_destroyTime), FIELD(_trailsEnableDelay))
REFLECT(MissileVisualLogic, Utils::FastBehaviour, FIELD(_friendlyMaterial, Engine::MayBeMissing),
        FIELD(_friendlyObjects), FIELD(_hasOutlineMaterial), FIELD(_outlineWidth), FIELD(_outlineExtrusionSpeed),
        FIELD(_silhouetteExtrusionSpeed), FIELD(_renderer, Engine::MayBeMissing))
REFLECT(DelayedExplosionEffect, Engine::Component, FIELD(_friendlyEffect, Engine::MayBeMissing),
        FIELD(_enemyEffect, Engine::MayBeMissing))

namespace {

const Character* Viewer() {
    const BattleManager* battle = BattleManager::Instance();
    return battle ? battle->Viewer() : nullptr;
}

} // namespace

bool IsFriendlyToViewer(const Character* owner) {
    // What belongs to nobody is shown as friendly, even when no viewer is known.
    if (!owner)
        return true;
    const TeamId team = owner->Team();
    // For a spectator the side is fixed here, whomever he follows. IsFriendlyNow goes by the
    // followed one instead.
    if (LocalSettings::Instance().IsSpectator)
        return team == TeamId::SWAT;
    const Character* viewer = Viewer();
    return viewer && viewer->Team() == team;
}

void MissileTrail::OnSpawn(AbstractMissile& missile) {
    _missile = &missile;
    _trails = GetSceneObject().GetComponentsInChildren<Engine::TrailRenderer>(true);
    SetObjectActive(false);
}

void MissileTrail::Show() {
    // It is moved while switched off and only then shown, so that no line is drawn from the end of
    // the last flight to the new start.
    SetObjectActive(false);
    GetTransform().SetPosition(_missile->WorldPosition());
    _time = 0;
    _isTrailsEnabled = false;
    SetObjectActive(true);
}

void MissileTrail::ClearTrails() {
    for (Engine::TrailRenderer* trail : _trails)
        trail->Clear();
}

void MissileTrail::Update() {
    _time += Engine::Time::DeltaTime();
    // A missile that has gone hides the trail early.
    if (_time >= _destroyTime || !_missile) {
        SetObjectActive(false);
        return;
    }
    GetTransform().SetPosition(_missile->WorldPosition());
    Engine::SeenMovement::Current().Carry(GetTransform(), _missile->GetTransform());
    // What was drawn until now leads from where the missile lay before.
    if (!_isTrailsEnabled)
        ClearTrails();
    // Set after the clearing, so the frame that passes the delay is still cleared. With a delay of
    // 0.1 and frames of 0.04 seconds, the trail is cleared at 0.04, 0.08 and 0.12 and stays from
    // 0.16 on.
    _isTrailsEnabled = _time >= _trailsEnableDelay;
}

void MissileVisualLogic::Awake() {
    _buffsLogic = GetComponent<BuffsLogic>();
    if (!_renderer)
        _renderer = GetComponent<Engine::Renderer>();
    // Without buffs there is no mark to follow, so the look stays as Init left it.
    if (_buffsLogic && !NetworkEnviroment::IsServer())
        AddEvent(EventType::OnUpdate);
}

// May be called for each new owner. The materials change places only when the answer differs from
// the last, and a second change brings the first material back. The flag starts as false, so the
// renderer has to begin with the enemy's material.
void MissileVisualLogic::Init(const Character* owner) {
    const bool isFriendly = IsFriendlyToViewer(owner);
    // Each waits in the other's place.
    if (std::exchange(_isFriendly, isFriendly) != isFriendly && _friendlyMaterial && _renderer)
        std::swap(_renderer->sharedMaterial, _friendlyMaterial);
    ShowFriendlyObjects(isFriendly);
}

// A spectator sees them as the one he follows does.
bool MissileVisualLogic::IsFriendlyNow() const {
    if (!LocalSettings::Instance().IsSpectator)
        return _isFriendly;
    const auto* missile = GetComponent<AbstractMissile>();
    const Character* owner = missile ? missile->Owner() : nullptr;
    const Character* viewer = Viewer();
    // A missing owner or viewer counts as friendly.
    return !owner || !viewer || owner->Team() == viewer->Team();
}

void MissileVisualLogic::OnUpdateEvent() {
    const bool isMarked = _buffsLogic->HasActiveBuff(BuffData::Family::MarkTarget);
    ShowFriendlyObjects(isMarked || IsFriendlyNow());
    if (_hasOutlineMaterial && _renderer)
        ShowMark(isMarked && Switches::BattleSigns.IsOn());
}

void MissileVisualLogic::ShowMark(bool isMarked) {
    // Moves a value towards its goal by this frame's share, and a time of 0 jumps there at once.
    // With a frame of 0.02 seconds and 0.25 for the whole silhouette a step is 0.08, so it takes
    // 13 frames.
    const auto grow = [&](float value, float time, float most) {
        const float step = time > 0 ? deltaTime / time : most;
        return std::clamp(value + (isMarked ? step : -step), 0.0f, most);
    };
    const float outline = grow(_outlineValue, _outlineExtrusionSpeed, _outlineWidth);
    const float silhouette = grow(_silhouetteValue, _silhouetteExtrusionSpeed, 1);
    if (outline == _outlineValue && silhouette == _silhouetteValue)
        return;
    _outlineValue = outline;
    _silhouetteValue = silhouette;
    Engine::MaterialPropertyBlock& properties = _renderer->OwnProperties();
    properties.SetFloat("_Amount", outline);
    properties.SetFloat("_Sihlouette", silhouette);
    // While the outline shrinks the mark may already be gone. Then GetBuff finds nothing and the
    // old colour stays until both values are 0.
    if (outline == 0 && silhouette == 0)
        properties.SetColor("_OutlineColor", {}); // or its edges would go on glowing
    else if (const auto* mark = _buffsLogic->GetBuff(BuffData::Family::MarkTarget))
        properties.SetColor("_OutlineColor", mark->data->visuals.color);
}

void MissileVisualLogic::ShowFriendlyObjects(bool isShown) {
    // Works only on a change. As the flag starts as false, the objects have to be off in the
    // template.
    if (isShown == std::exchange(_isShownAsFriendly, isShown))
        return;
    for (Engine::SceneObject* object : _friendlyObjects)
        object->SetActive(isShown);
}

Vexnet::NetworkIdentity* DelayedExplosionEffect::NetworkIdentity() const {
    if (!_networkIdentity)
        _networkIdentity = GetComponent<Vexnet::NetworkIdentity>();
    return _networkIdentity;
}

void DelayedExplosionEffect::Update() {
    GetTransform().SetRotation(Engine::Quaternion::Euler(0, 1, 0));
    const Character* viewer = Viewer();
    // Here a missing viewer or owner counts as an enemy, other than in IsFriendlyToViewer.
    const bool isFriendly = viewer && _owner && viewer->Team() == _owner->Team();
    if (_friendlyEffect)
        _friendlyEffect->SetActive(isFriendly);
    if (_enemyEffect)
        _enemyEffect->SetActive(!isFriendly);
}

} // namespace Game
