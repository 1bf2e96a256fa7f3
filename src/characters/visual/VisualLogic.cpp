/*
 * Joins a character to what is seen and heard of him: skin, ragdoll, particles, ground marks and
 * sounds. OnStart spawns the parts, and OnGameStart creates the VisualBehaviour once sides can be
 * compared. From then on ClientUpdate gathers the state of each frame and passes it on. Death and
 * revival swap the standing figure for a body and back. Visibility goes through SetVisualsActive,
 * whose last result other methods read, and the local character flags his target through _isAimed
 * on the target's own instance.
 */
#include "characters/visual/VisualLogic.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "battle_net/sync/WorldState.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/visual/BattleSounds.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/GameCamera.h"
#include "characters/visual/HatGeometry.h"
#include "characters/visual/OverridedDeathRagdoll.h"
#include "characters/weapon/AimLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/effects/ParticlesEmitter.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <utility>

namespace Game::CharacterLogic {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;
using Family = BuffData::Family;

// Templates marked MayBeMissing are tested for null before use or go through EmittersOf, which
// makes an empty list of null. Whoever adds one has to do the same.
REFLECT(VisualLogic::BuffEffect, Engine::NoBase, FIELD(_buffFamily), FIELD(_effectTemplate),
        FIELD(_effectRoot, Engine::MayBeMissing))
REFLECT(VisualLogic, AbstractLogic, FIELD(_ragdollTemplate), FIELD(_overridedDeathRagdollTemplate), FIELD(_hips),
        FIELD(_head), FIELD(_leftHand), FIELD(_blob), FIELD(_ring), FIELD(_onHealthChangedEffectTemplate),
        FIELD(_onHealthChangedByLocalCharacterEffectTemplate, Engine::MayBeMissing),
        FIELD(_onHealthIncreasedEffectTemplate),
        FIELD(_onHealthIncreasedLocalCharacterEffectTemplate, Engine::MayBeMissing),
        FIELD(_healthChangedEffectCooldown), FIELD(_onDeathEffectTemplate),
        FIELD(_onOverridedDeathEffectTemplate, Engine::MayBeMissing), FIELD(_onHealthChangedEffectRoot),
        FIELD(_zombieNoBloodRagdollModificator, Engine::MayBeMissing), FIELD(_buffEffects),
        FIELD(_fxGrassDeformEmitterTemplate, Engine::MayBeMissing), FIELD(_fxGrassDeformTemplate, Engine::MayBeMissing),
        FIELD(_deformTimer), FIELD(_smokeVisibilityLayerMask), FIELD(_ultimatePlayer, Engine::MayBeMissing))

namespace {

// Shared by all characters.
struct EffectsCache : ParticleEmittersCache {
    EffectsCache() : ParticleEmittersCache("Character.VisualLogic.Effects") {}
};
// As emitters are shared, none belongs to one character. Positions are therefore passed with each
// emission, and health effects carry the object id of their character.
const Engine::WorldLocal<EffectsCache> effectsCache;

// No effect gives an empty list, so callers can loop over the result without a test.
VisualLogic::Emitters EmittersOf(const Engine::SceneObject* effect) {
    return effect ? effectsCache->GetParticalEmmiters(*effect) : VisualLogic::Emitters();
}

void EmitAt(const VisualLogic::Emitters& emitters, const Vector3& position, std::uint32_t randomSeed = 0) {
    for (ParticlesEmitter* emitter : emitters)
        emitter->Emit({.position = position, .rotation = {}, .randomSeed = randomSeed});
}

void SetShown(const Engine::Ref<Engine::SceneObject>& object, bool isShown) {
    if (object)
        object->SetActive(isShown);
}

} // namespace

bool VisualLogic::IsZombie() const {
    return _c->Team() == TeamId::ZOMBIE;
}

// Judged by the mesh of the skin alone, so it is false as long as no skin is installed.
bool VisualLogic::IsVisualsActive() const {
    return _heroSkin && _heroSkin->mesh && _heroSkin->mesh->IsEnabled();
}

bool VisualLogic::IsVisualsActiveFalling() const {
    return _c->fallLogic && _c->fallLogic->IsFallingRagdollActive();
}

// Once he has fallen, the head of the ragdoll counts, because the standing skeleton no longer
// shows where he lies.
Engine::Transform* VisualLogic::CurrentHead() const {
    return _ragdoll && _c->fallLogic && _c->fallLogic->IsFell() ? _ragdoll->Head() : _head;
}

// Searches inactive children too and takes the first exact match. Null when there is none.
Engine::Transform* VisualLogic::FindBone(std::string_view name) const {
    for (Engine::Transform* bone : GetSceneObject().GetComponentsInChildren<Engine::Transform>(true))
        if (bone->GetSceneObject().name == name)
            return bone;
    return nullptr;
}

// May come before or after OnGameStart. The effects are stored for the behaviour still to be made,
// and handed on at once if it exists already.
void VisualLogic::InitInvisibilityEffects(const Engine::SceneObject* enter, const Engine::SceneObject* exit) {
    _enterFx = enter;
    _exitFx = exit;
    if (_visualBehaviour) // the ability was found in the match
        _visualBehaviour->InitInvisibleEffects(enter, exit);
}

void VisualLogic::OnStart(int& freeNetworkId) {
    // Stands before the return below, so the ragdoll exists and uses up its network ids on a
    // server or an unwatched display too. It also has to precede SpawnVisuals, which dresses it.
    // Whoever has a substitute effect gets no ragdoll.
    if (_ragdollTemplate && !_c->modificators->ragdollSubstituteEffect)
        SpawnRagdoll(freeNetworkId);
    if (NetworkEnviroment::IsServer() || !Engine::Display::Current().isWatched)
        return;
    InitEffects();
    SpawnVisuals();
    // The behaviour is chosen by comparing with the local character, so it waits for the start of
    // the game.
    BattleManager::Instance()->OnGameStart.Add(this, &VisualLogic::OnGameStart);
    const LocalSettings& settings = LocalSettings::Instance();
    if (settings.HasOverrideDeathEffect(IsZombie()) && _overridedDeathRagdollTemplate) {
        // Made in advance and kept inactive until ShowDeathEffects needs it.
        _overridedDeathRagdollInstance =
            &Engine::Instantiate(*_overridedDeathRagdollTemplate, GetTransform().GetParent());
        _overridedDeathRagdollInstance->InitCharacter(*_c);
        _overridedDeathRagdollInstance->SetActive(false);
    }
    _c->Health()->onChangeSeen.Add(this, &VisualLogic::OnHealthChangedUpdateVisual);
}

// Takes as many ids from the shared counter as the ragdoll has identities, inactive ones included.
// With three of them and a counter at 40, they get 40, 41 and 42, and the caller goes on with 43.
// Skipping or adding an identity on one side would shift the ids of whatever is spawned later.
void VisualLogic::SpawnRagdoll(int& freeNetworkId) {
    const Vexnet::NetworkIdentity& own = *_c->NetworkIdentity();
    const bool isRecorded = own.recordStatus != Vexnet::RecordStatus::None;
    CharacterRagdoll& ragdoll =
        Engine::Instantiate(*_ragdollTemplate, isRecorded ? GetTransform().GetParent() : nullptr);
    _ragdoll = &ragdoll;
    ragdoll.InitCharacter(*_c);
    for (auto* identity : ragdoll.GetSceneObject().GetComponentsInChildren<Vexnet::NetworkIdentity>(true)) {
        if (isRecorded)
            identity->FollowRecording(own, freeNetworkId);
        identity->objectId = freeNetworkId++;
    }
    // Comes after the loop, so that the ragdoll is registered with its final ids.
    NetworkEnviroment::World().RegisterObject(ragdoll.GetSceneObject());
    ragdoll.SetActive(false);
}

void VisualLogic::InitEffects() {
    _onHealthChangedEmitters = EmittersOf(_onHealthChangedEffectTemplate);
    _onHealthChangedByLocalCharacterEmitters = EmittersOf(_onHealthChangedByLocalCharacterEffectTemplate);
    _onHealthIncreasedEmitters = EmittersOf(_onHealthIncreasedEffectTemplate);
    _onHealthIncreasedLocalCharacterEmitters = EmittersOf(_onHealthIncreasedLocalCharacterEffectTemplate);
    const LocalSettings& settings = LocalSettings::Instance();
    // Either the replacing effect is instantiated or the usual emitters are looked up. The
    // instance is kept and switched on and off with each death and revival.
    if (settings.HasOverrideDeathEffect(IsZombie()) && _onOverridedDeathEffectTemplate) {
        _onOverridedDeathEffect = &Engine::Instantiate(*_onOverridedDeathEffectTemplate);
        _onOverridedDeathEffect->SetActive(false);
    } else {
        _onDeathEmitters = EmittersOf(_onDeathEffectTemplate);
    }
    const Engine::SceneObject* substitute = _c->modificators->ragdollSubstituteEffect;
    // Swaps one substitute for another: a zombie without any substitute doesn't get the bloodless
    // one.
    if (substitute && _zombieNoBloodRagdollModificator && IsZombie() && !settings.CanShowBlood(true))
        substitute = _zombieNoBloodRagdollModificator;
    _ragdollSubstituteEmitters = EmittersOf(substitute);
    for (BuffEffect& effect : _buffEffects)
        effect.emitters = EmittersOf(effect.Template());
    const LevelData* level = BattleManager::Instance()->Level();
    // On other levels both grass members stay empty, which is what makes UpdateGrass do nothing
    // there.
    if (!level || !level->needFxTextureEmitters)
        return;
    if (_fxGrassDeformTemplate)
        _grassDeformInstance = &Engine::Instantiate(*_fxGrassDeformTemplate);
    _grassDeformEmitters = EmittersOf(_fxGrassDeformEmitterTemplate);
}

void VisualLogic::SpawnVisuals() {
    const CharacterSpawnData::Hero& hero = _c->battleLogic->spawnData.hero;
    _heroSkin = CharacterHeroSkin::Install(hero.skinId, hero.hatId, GetTransform(), _head, true);
    if (_heroSkin) {
        // Zombies wear no vest.
        if (!IsZombie())
            _heroSkin->WearVest();
        if (_heroSkin->hatGeometry)
            _heroSkin->hatGeometry->OnAnimatorOptimized();
    }
    // With an overridden death effect another ragdoll is shown, so this one stays undressed.
    // InitRenderers leaves it out by the same test, and the two should change together.
    if (_ragdoll && !LocalSettings::Instance().HasOverrideDeathEffect(IsZombie()))
        _ragdoll->SetOtfit(*_c);
}

void VisualLogic::OnGameStart() {
    _visualBehaviour = VisualBehaviourFactory::GetVisualBehaviour(*this);
    // Includes the weapon skins that were added before there was a behaviour.
    _visualBehaviour->AddRenderers(InitRenderers());
    _visualBehaviour->InitInvisibleEffects(_enterFx, _exitFx);
    // Either outfit may be null: the skin may not be installed, and there may be no ragdoll.
    for (const CharacterHeroSkin* outfit : {HeroSkin(), _ragdoll ? _ragdoll->Outfit() : nullptr})
        if (outfit)
            outfit->ColorVest(TeamColor());
}

// Who wears the same as the player, who may come back as another hero; and who is seen through as he stands before him,
// or he would look like one of the dead.
void VisualLogic::UpdateDye() {
    const Character* viewer = BattleManager::Instance()->Viewer();
    const bool looksLikePlayer =
        viewer && viewer != _c && viewer->battleLogic->spawnData.hero.skinId == _c->battleLogic->spawnData.hero.skinId;
    const bool isDyed = looksLikePlayer || CoversPlayer();
    // Dyes only when the answer changes: false to true applies the colour, true to true returns
    // here.
    if (std::exchange(_isDyed, isDyed) == isDyed)
        return;
    // White takes the dye off. CoversPlayer holds just for the viewer's own side, so the orange
    // tone is reached only through wearing the same skin as the viewer.
    const Engine::Color color = !isDyed             ? Engine::Color::White()
                                : IsOnViewersSide() ? Engine::Color{0.5f, 0.8f, 1.2f, 1}
                                                    : Engine::Color{1.2f, 0.6f, 0.3f, 1};
    for (const CharacterHeroSkin* outfit : {HeroSkin(), _ragdoll ? _ragdoll->Outfit() : nullptr})
        if (outfit)
            outfit->Dye(color);
}

// A spectator is nobody on the field, so this is false for every character while he watches.
bool VisualLogic::IsViewer() const {
    return !LocalSettings::Instance().IsSpectator && BattleManager::Instance()->Viewer() == _c;
}

// Spectators, and anyone without a viewed character, look on from the side of SWAT. For them a
// SWAT character gets light blue in TeamColor and a GANG character orange.
bool VisualLogic::IsOnViewersSide() const {
    const Character* viewer = BattleManager::Instance()->Viewer();
    const TeamId viewers = LocalSettings::Instance().IsSpectator || !viewer ? TeamId::SWAT : viewer->Team();
    return _c->Team() == viewers;
}

const Engine::Color& VisualLogic::TeamColor() const {
    const UIConfig& colors = UIConfig::Instance();
    return IsOnViewersSide() ? colors.lightBlueColor : colors.orangeColor;
}

Engine::Color VisualLogic::ColorForViewer() const {
    return IsViewer() ? Engine::Color::White() : TeamColor();
}

// True for the target that the game rules give the local player's team, and for the holder of the
// money case. The local character is never his own goal, and without one there is no goal.
bool VisualLogic::IsGoal() const {
    const BattleManager& battle = *BattleManager::Instance();
    const Character* local = battle.LocalCharacter();
    return local && local != _c &&
           (battle.GameLogic()->GetPriorityTarget(local->Team()) == _c || DeathmatchGameLogic::MoneyCaseHolder() == _c);
}

// One reason is enough: same side, in sight, or less than 5 metres from the local character. The
// last can't hold while there is no local character.
bool VisualLogic::IsSeenInSmoke() const {
    constexpr float reach = 5; // metres
    const Character* local = BattleManager::Instance()->LocalCharacter();
    return IsOnViewersSide() || isInSight ||
           (local && Vector3::Distance(local->WorldPosition(), _c->WorldPosition()) < reach);
}

// Inactive children count as well, so that parts shown later are painted too. The blob and the
// ring are left out because UpdateBlob and UpdateRing colour them on their own.
std::vector<VisualLogic::CharacterRenderer> VisualLogic::InitRenderers() const {
    std::vector<CharacterRenderer> all;
    const auto add = [&](const Engine::SceneObject& object, CharacterRenderer::Type type) {
        for (Engine::Renderer* renderer : object.GetComponentsInChildren<Engine::Renderer>(true))
            if (renderer != _blob && renderer != _ring)
                all.push_back({type, renderer});
    };
    add(GetSceneObject(), CharacterRenderer::Type::Outfit);
    if (_ragdoll && !LocalSettings::Instance().HasOverrideDeathEffect(IsZombie()))
        add(_ragdoll->GetSceneObject(), CharacterRenderer::Type::Ragdoll);
    for (const Engine::SceneObject* weapon : _weaponSkins)
        add(*weapon, CharacterRenderer::Type::Weapons);
    return all;
}

void VisualLogic::AddWeaponSkins(const std::vector<Engine::SceneObject*>& skins) {
    _weaponSkins.insert(_weaponSkins.end(), skins.begin(), skins.end());
    // The one before may have hidden them.
    for (Engine::SceneObject* skin : skins)
        skin->SetActive(IsVisualsActiveForced);
    // Before the game starts it is enough to remember the skins, as OnGameStart collects them
    // through InitRenderers.
    if (_visualBehaviour)
        ApplyNewWeaponGeometry(skins);
}

// Needs an existing behaviour; the caller tests for it.
void VisualLogic::ApplyNewWeaponGeometry(const std::vector<Engine::SceneObject*>& skins) {
    std::vector<CharacterRenderer> renderers;
    for (const Engine::SceneObject* skin : skins)
        for (Engine::Renderer* renderer : skin->GetComponentsInChildren<Engine::Renderer>(true))
            renderers.push_back({CharacterRenderer::Type::Weapons, renderer});
    _visualBehaviour->AddRenderers(renderers);
}

void VisualLogic::RemoveWeaponSkins(const std::vector<Engine::SceneObject*>& skins) {
    for (const Engine::SceneObject* skin : skins) {
        std::erase(_weaponSkins, skin);
        // The renderers have to be given back too, or this character would go on painting a weapon
        // that is no longer his.
        if (_visualBehaviour)
            _visualBehaviour->RemoveRenderers(skin->GetComponentsInChildren<Engine::Renderer>(true));
    }
}

// A wish to be shown is overruled while a falling ragdoll is active or he sits inside something; a
// wish to be hidden always holds. So SetVisualsActive(true) with _isInside set ends as false.
void VisualLogic::SetVisualsActive(bool isEnabled) {
    isEnabled &= !IsVisualsActiveFalling() && !_isInside;
    // Stored ahead of the early return, because AddWeaponSkins and UpdateBlob read it even when
    // nothing has to be switched.
    IsVisualsActiveForced = isEnabled;
    if (isEnabled == IsVisualsActive())
        return;
    if (_heroSkin)
        _heroSkin->SwitchVisualState(isEnabled);
    for (const auto* parts : {&_weaponSkins, &_accessories})
        for (Engine::SceneObject* part : *parts)
            part->SetActive(isEnabled);
}

void VisualLogic::SetInside(bool isInside) {
    // Set first, since SetVisualsActive reads it. For a dead character just the flag is kept, and
    // it takes effect when ShowAfterUpdate tries to show him after his revival.
    _isInside = isInside;
    if (!_c->Health()->IsDead)
        SetVisualsActive(!isInside);
}

// Writes the synced flag that UpdateBlob reads on the clients: in the air under his own body, and
// not fallen.
void VisualLogic::ServerUpdate(bool) {
    const PhysicsBasedCharacterController* body = _c->PBController();
    const bool isFell = _c->fallLogic && _c->fallLogic->IsFell();
    // Whoever got into a seat from the air flies no longer.
    _c->battleLogic->sync.isBlobVisible = !isFell && body && body->IsEnabled() && !body->IsGrounded();
}

// The order matters. AimAtOthers may flag a character whose update has already run in this frame;
// he then uses the flag in the next one. Each instance clears its own flag after using it, so
// aiming has to be renewed every frame.
void VisualLogic::ClientUpdate() {
    if (!Engine::Display::Current().isWatched)
        return;
    UpdateGrass();
    ShowBuffEffects();
    AimAtOthers();
    if (_visualBehaviour) {
        UpdateDye();
        const BuffsLogic* buffs = _c->buffLogic;
        const BuffsLogic::Buff* invisibility = buffs ? buffs->GetBuff(Family::Invisibility) : nullptr;
        constexpr float longSince = 1; // seconds
        // An invisibility first applied 2 seconds ago sets wasInvisible, one applied 0.4 seconds
        // ago doesn't. The null test has to come before firstApplyTime is read.
        const VisualBehaviour::UpdateMaterialProperties properties{
            .aimed = _isAimed,
            .marked = buffs && buffs->GetBuff(Family::MarkTarget),
            .invisible = invisibility != nullptr,
            .wasInvisible = invisibility && HasPassed(invisibility->firstApplyTime, longSince),
            .visibleInSmoke = IsVisibleInSmoke(),
            .coversPlayer = CoversPlayer()};
        _visualBehaviour->UpdateMaterial(properties);
        // After UpdateMaterial, because the ragdoll of an enemy is painted with the outline width
        // stepped there.
        if (_ragdoll && _ragdoll->IsActiveSelf())
            _visualBehaviour->UpdateRagdollMaterials(properties);
        // What takes time goes twice as fast on a character that stands.
        if (_c->Health()->IsCapable() && !IsVisualsActiveFalling())
            _visualBehaviour->UpdateMaterial(properties);
    }
    _isAimed = false;
    // The blob goes first: UpdateRing hides the ring while the blob is on.
    UpdateBlob();
    UpdateRing();
    MoveEffects();
}

void VisualLogic::UpdateGrass() {
    const Vector3& place = _c->WorldPosition();
    if (_grassDeformInstance)
        _grassDeformInstance->GetTransform().SetPosition(place);
    // The timer runs only if there are emitters. With _deformTimer at 0.1 and frames of 0.04
    // seconds it goes 0.06, 0.02, -0.02, so the third frame emits and sets it back to 0.1.
    if (_grassDeformEmitters.empty() || (_curTimer -= Engine::Time::DeltaTime()) >= 0)
        return;
    _curTimer = _deformTimer;
    EmitAt(_grassDeformEmitters, place);
}

void VisualLogic::ShowBuffEffects() const {
    // Particles would betray one who is fully invisible, so he emits none, whatever buffs he has.
    if (!_c->buffLogic || _buffEffects.empty() || AI::CharacterExtensions::IsFullyInvisible(_c))
        return;
    for (const BuffEffect& effect : _buffEffects)
        if (effect.Root() && _c->buffLogic->HasActiveBuff(effect.Family()) &&
            (effect.Family() != Family::Bleeding || LocalSettings::Instance().CanShowBlood(IsZombie())))
            EmitAt(effect.emitters, SeenPosition(effect.Root()));
}

// The one at whom the player aims stands out.
void VisualLogic::AimAtOthers() const {
    const LocalSettings& settings = LocalSettings::Instance();
    // Runs on with the local character alone, so at most one target is flagged from this device.
    if (!_c->battleLogic->isLocal || !_c->aim->sync.aimTarget || settings.IsSpectator || !Switches::BattleSigns.IsOn())
        return;
    const Game::BattleEntity* target = _c->aim->sync.aimTarget.Get();
    for (const Character* other : BattleManager::Instance()->Characters()) {
        // Aiming at a ragdoll counts as aiming at its owner, since the ragdoll has a battle entity
        // of its own. Characters without visuals are passed over.
        VisualLogic* visual = other->visual;
        if (!visual ||
            (other->BattleEntity() != target && !(visual->_ragdoll && visual->_ragdoll->BattleEntity() == target)))
            continue;
        visual->_isAimed = true;
        return;
    }
}

bool VisualLogic::IsVisibleInSmoke() const {
    const BattleManager& battle = *BattleManager::Instance();
    const Character* local = battle.LocalCharacter();
    // Meant for a living local player who has the ability, and for a character who is on the
    // field.
    if (!local || !local->modificators->hasSmokeVisibility || !_c->battleLogic->sync.isActiveAvatar ||
        !battle.IsLocalPlayerAlive())
        return false;
    GameCamera* camera = GameCamera::Current();
    // In view, yet blocked for the layers of the mask. One who can be seen plainly gives false and
    // needs no special look.
    return camera && camera->IsInView(_c->WorldPosition()) &&
           !camera->CanSee(_c, static_cast<std::uint32_t>(_smokeVisibilityLayerMask));
}

// Seen from the camera, most of one lies before the other.
bool VisualLogic::CoversPlayer() const {
    constexpr float width = 0.75f, height = 1.5f; // metres, where the player is
    const Character* local = BattleManager::Instance()->LocalCharacter();
    const GameCamera* camera = GameCamera::Current();
    if (!local || local == _c || !camera || !IsOnViewersSide())
        return false;
    const Engine::Transform& eye = camera->Camera()->GetTransform();
    const Vector3 player = eye.InverseTransformPoint(local->WorldPosition());
    const Vector3 own = eye.InverseTransformPoint(_c->WorldPosition());
    // Whoever is behind the camera or no nearer than the player can't cover him. It also keeps the
    // division below from meeting zero.
    if (own.z <= 0 || own.z >= player.z)
        return false;
    // Moves his position along the line of sight to the depth of the player. With the player at
    // (0, 0, 10), one at (0.3, 0.2, 5) is doubled to (0.6, 0.4, 10) and covers him; one at (0.5,
    // 0.2, 5) ends 1 metre aside, beyond 0.75, and doesn't.
    const Vector3 apart = own * (player.z / own.z) - player;
    return std::abs(apart.x) < width && std::abs(apart.y) < height;
}

void VisualLogic::UpdateBlob() {
    constexpr float delay = 0.35f; // seconds in the air
    if (!_blob)
        return;
    // Nobody is given away by it whom the viewer can't see.
    const bool isSeenInAir = !_c->battleLogic->isLocal && _c->battleLogic->sync.isBlobVisible && IsVisualsActiveForced;
    // Any frame that fails the test starts the count again, so short hops show nothing. In frames
    // of 0.1 seconds the blob appears with the fourth, at 0.4. The local character gets none.
    _blobTimer = isSeenInAir ? _blobTimer + Engine::Time::DeltaTime() : 0;
    _blob->SetEnabled(_blobTimer > delay && Switches::BattleMarks.IsOn());
    if (_blob->IsEnabled())
        _blob->OverrideColor("_Color", TeamColor());
}

// Friend, foe and oneself are told from above at a glance.
void VisualLogic::UpdateRing() const {
    if (!_ring)
        return;
    // Stands for a visible, capable character who is no zombie. Blob and ring exclude each other,
    // so there is one mark under him at a time.
    _ring->SetEnabled(IsVisualsActive() && _c->Health()->IsCapable() && !IsZombie() && !(_blob && _blob->IsEnabled()) &&
                      !AI::CharacterExtensions::IsFullyInvisible(_c) && Switches::BattleMarks.IsOn());
    if (!_ring->IsEnabled())
        return;
    const Engine::Color color = ColorForViewer();
    _ring->color = {0, 0, 0, IsViewer() ? 0.8f : IsOnViewersSide() ? 0.75f : 0.9f};
    // Multiplying the colour by itself deepens it: a part of 0.5 falls to 0.25 while 1 stays 1, so
    // the white of the viewer is unchanged.
    _ring->OverrideColor("_Glow", color * color); // a thin line pales
}

Vector3 VisualLogic::SeenPosition(const Engine::Transform* part) const {
    // Once the ragdoll stands for him, the bone of the character has to be turned into that of the
    // ragdoll. The mapping leads the other way, hence the search by value. A part without a
    // counterpart falls back to the effect root of the ragdoll.
    if (_ragdoll && (IsVisualsActiveFalling() || !_c->Health()->IsCapable())) {
        const auto& bones = _ragdoll->Mapping();
        const auto bone = std::ranges::find_if(bones, [part](const auto& pair) { return pair.second == part; });
        part = bone == bones.end() ? _ragdoll->HealthChangedEffectRoot() : bone->first;
    }
    return part ? part->Position() : _c->WorldPosition();
}

void VisualLogic::MoveEffects() const {
    // Past this time the particles started by ShowOnHealthChangedEffect have run out, and there is
    // nothing left to move.
    if (Engine::Time::Now() > _effectsEnd)
        return;
    const Vector3 place = EffectPosition();
    for (const Emitters* emitters : {&_onHealthIncreasedEmitters, &_onHealthIncreasedLocalCharacterEmitters,
                                     &_onHealthChangedEmitters, &_onHealthChangedByLocalCharacterEmitters})
        for (ParticlesEmitter* emitter : *emitters)
            emitter->UpdateParticlesPosition(place, static_cast<std::uint32_t>(_c->NetworkIdentity()->objectId));
}

void VisualLogic::OnHealthChangedUpdateVisual(const Health::ChangeInfo& info) {
    const ImpactDealer& dealer = info.impactDealer;
    // These kinds show no effect and make no hurt sound here, whichever way the health moved.
    switch (dealer.damageType) {
    case DamageType::Electric:
    case DamageType::GasGrenade:
    case DamageType::GasEmitter:
    case DamageType::Radiation:
        return;
    default:
        break;
    }
    // Clients learn first how healthy somebody is, and then that he is there.
    if (info.delta == 0 || !_c->battleLogic->sync.isActiveAvatar || AI::CharacterExtensions::IsFullyInvisible(_c))
        return;
    // The special effect for the local player is optional; when its list is empty, the general one
    // is used.
    const auto choose = [](bool isLocal, const Emitters& ofLocal, const Emitters& ofAll) -> const Emitters& {
        return isLocal && !ofLocal.empty() ? ofLocal : ofAll;
    };
    // Healing looks at whether this character is local, damage at whether its dealer is. Each
    // keeps its own last time, so a heal doesn't hold back the next hit. The hurt sound is tied to
    // the effect: it is silent when blood is switched off or the cooldown still runs.
    if (info.increased)
        ShowOnHealthChangedEffect(
            choose(_c->battleLogic->isLocal, _onHealthIncreasedLocalCharacterEmitters, _onHealthIncreasedEmitters),
            _lastOnHealthIncreasedEffectTime);
    else if (LocalSettings::Instance().CanShowBlood(IsZombie()) &&
             ShowOnHealthChangedEffect(choose(dealer.character && dealer.character->battleLogic->isLocal,
                                              _onHealthChangedByLocalCharacterEmitters, _onHealthChangedEmitters),
                                       _lastOnHealthChangedEffectTime))
        BattleSounds::PlayHurt(*_c);
}

// Within the cooldown nothing changes and false comes back: with 0.2 seconds and a last time of
// 5.0, a call at 5.1 is refused and one at 5.3 passes. An empty list still starts the cooldown and
// returns true.
bool VisualLogic::ShowOnHealthChangedEffect(const Emitters& emitters, double& lastTime) {
    const double now = Engine::Time::Now();
    if (now < lastTime + _healthChangedEffectCooldown)
        return false;
    lastTime = now;
    // Keeps the latest end, so a short effect can't cut off a longer one. Lifetimes of 0.5 and 1.2
    // from time 10 give 11.2.
    for (const ParticlesEmitter* emitter : emitters)
        _effectsEnd = std::max(_effectsEnd, now + emitter->Lifetime());
    EmitAt(emitters, EffectPosition(), static_cast<std::uint32_t>(_c->NetworkIdentity()->objectId));
    return true;
}

void VisualLogic::OnDeath(const Health::DeathInfo& info) {
    // The body comes before the effects, because ShowDeathEffects takes the hips of an active
    // ragdoll as the place for them.
    if (NetworkEnviroment::IsHost())
        ShowBody();
    if (!NetworkEnviroment::IsServer()) {
        ShowDeathEffects(info);
        // Deaths that are replayed to catch up with the match make no sound.
        if (!Vexnet::CatchUp::IsRunning())
            BattleSounds::PlayDeath(*_c);
    }
    if (_visualBehaviour)
        _visualBehaviour->OnDeath();
    // Drops a showing still pending from OnRevive, or one who dies right after it would be made
    // visible again.
    BattleManager::Instance()->OnGameUpdate.Remove(this, &VisualLogic::ShowAfterUpdate);
}

void VisualLogic::ShowBody() {
    // Whoever was already falling keeps the body as it lies, and just its lock is released.
    // Otherwise the old bodies are put away first and the new one is shown last, since his own
    // ragdoll may be among those switched off.
    if (IsVisualsActiveFalling()) {
        if (_ragdoll)
            _ragdoll->SetRessurectLock(false);
    } else {
        // A player leaves one body at a time.
        if (_c->Player)
            for (const Character* avatar : _c->Player->avatars)
                if (CharacterRagdoll* old = avatar->visual ? avatar->visual->Ragdoll() : nullptr)
                    old->SetActive(false);
        if (_ragdoll)
            _ragdoll->ShowRagdoll({});
    }
    if (_ragdoll)
        _ragdoll->UpdateColliderMaterials(nullptr);
}

void VisualLogic::ShowDeathEffects(const Health::DeathInfo& info) const {
    const LocalSettings& settings = LocalSettings::Instance();
    const Vector3& place = _c->WorldPosition();
    if (settings.HasOverrideDeathEffect(IsZombie())) {
        if (_overridedDeathRagdollInstance) {
            // The pose is updated before the ragdoll is switched on, so it doesn't appear in an
            // old one.
            _overridedDeathRagdollInstance->UpdateRagdoll();
            _overridedDeathRagdollInstance->SetActive(true);
            _overridedDeathRagdollInstance->EnableInvisible();
        }
        if (_onOverridedDeathEffect)
            _onOverridedDeathEffect->GetTransform().SetPosition(place);
        SetShown(_onOverridedDeathEffect, true);
        return;
    }
    // Done even while catching up, as it concerns the state of the body; the return after it skips
    // just the passing effects.
    if (_ragdoll)
        _ragdoll->Reset();
    if (Vexnet::CatchUp::IsRunning())
        return;
    const ImpactDealer& dealer = info.damageDealer;
    // Blood on death is kept for kills by the local player, and among those for weapons, the
    // stationary gun and zombie melee.
    const bool isShotByPlayer =
        dealer.character && dealer.character->battleLogic->isLocal &&
        (DamageTypeExtensions::IsWeapon(dealer.damageType) || dealer.damageType == DamageType::StationaryMachineGun ||
         dealer.damageType == DamageType::ZombieMelee);
    if (isShotByPlayer && settings.CanShowBlood(IsZombie())) {
        const bool hasBody = _ragdoll && _ragdoll->IsActiveSelf();
        EmitAt(_onDeathEmitters, hasBody ? _ragdoll->Hips()->Position() : EffectPosition());
    }
    // Independent of who killed him. The local position of each emitter serves as its offset from
    // the character, so the parts of the effect keep their arrangement.
    for (ParticlesEmitter* emitter : _ragdollSubstituteEmitters)
        emitter->Emit({.position = place + emitter->GetTransform().LocalPosition()});
}

void VisualLogic::OnRevive() {
    if (NetworkEnviroment::IsHost() && _ragdoll)
        _ragdoll->HideRagdoll();
    if (NetworkEnviroment::IsServer())
        return;
    if (_visualBehaviour)
        _visualBehaviour->OnRevive();
    SetShown(_onOverridedDeathEffect, false);
    // The character is shown on the next game update instead of at once; OnDeath can still cancel
    // that.
    BattleManager::Instance()->OnGameUpdate.Add(this, &VisualLogic::ShowAfterUpdate);
}

// Runs once for each revival. Without the removal it would switch the visuals on at every update,
// against an EnemyVisualBehaviour that hides an invisible enemy. Being inside or falling still
// keeps him hidden.
void VisualLogic::ShowAfterUpdate() {
    BattleManager::Instance()->OnGameUpdate.Remove(this, &VisualLogic::ShowAfterUpdate);
    SetVisualsActive(true);
}

void VisualLogic::OnEnable() {
    AbstractLogic::OnEnable();
    SetShown(_grassDeformInstance, true);
    // Both marks start switched off, until ClientUpdate has worked out whether they are due.
    for (Engine::Renderer* mark : {static_cast<Engine::Renderer*>(_blob), static_cast<Engine::Renderer*>(_ring)})
        if (mark)
            mark->SetEnabled(false);
    if (NetworkEnviroment::IsServer() || !BattleManager::HasInstance())
        return;
    BattleManager& battle = *BattleManager::Instance();
    if (battle.IsGameStarted) {
        TryPlaySpawnVoiceLine();
        return;
    }
    // Removed before it is added, so that being enabled several times before the start doesn't
    // leave several subscriptions.
    battle.OnGameStart.Remove(this, &VisualLogic::TryPlaySpawnVoiceLine);
    battle.OnGameStart.Add(this, &VisualLogic::TryPlaySpawnVoiceLine);
}

void VisualLogic::OnDisable() {
    AbstractLogic::OnDisable();
    // The instance was created without a parent, so it doesn't vanish along with the character.
    SetShown(_grassDeformInstance, false);
}

void VisualLogic::TryPlaySpawnVoiceLine() {
    // Being disabled doesn't end the subscription, so the call may reach an inactive character. It
    // then leaves the flag unset, and the line can still be played from a later OnEnable.
    if (_isSpawnVoiceLinePlayed || !_c || !_c->battleLogic->isLocal || !IsActiveInHierarchy())
        return;
    // Set before the hero is looked up, so a hero without voice lines isn't tried again.
    _isSpawnVoiceLinePlayed = true;
    const HeroData* hero = HeroIdExtensions::GetData(_c->battleLogic->spawnData.hero.id);
    if (hero && hero->spawnVoiceLines)
        hero->spawnVoiceLines->Play(0, 0, true, _c->WorldPosition());
}

} // namespace Game::CharacterLogic
