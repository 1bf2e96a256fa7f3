/*
 * Decides which battle sounds the player hears, and how loud, from where and at what pitch. The
 * functions of BattleSounds answer single events such as a passing bullet or a loss of health,
 * with HasPassed thinning out those that come in bursts. CharacterNoises instead watches one
 * character: Update compares its state with what was remembered from the call before and plays a
 * sound where something has begun. Loudness and choice of sound often depend on whose side the
 * character is on, judged against the battle's current viewer.
 */
#include "characters/visual/BattleSounds.h"

#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "battle/loot/LootBoxes.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/PickableLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/visual/GameCamera.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/buffs/BuffData.h"
#include "content/heroes/HeroData.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/damage/ColliderMaterial.h"

#include <array>
#include <span>

namespace Game {

using Engine::Vector3;
using Utils::AudioClipPlayer;

REFLECT(BattleSounds, Engine::ConfigAsset, FIELD(steps), FIELD(metalSteps), FIELD(metal), FIELD(jump), FIELD(land),
        FIELD(fall), FIELD(dash), FIELD(boost), FIELD(caseTaken), FIELD(caseLost), FIELD(boxOpened), FIELD(hurt),
        FIELD(death), FIELD(taunt), FIELD(sign), FIELD(ownHit), FIELD(drained), FIELD(magazineOut), FIELD(magazineIn),
        FIELD(bolt), FIELD(shellIn), FIELD(pump), FIELD(changeWeapon), FIELD(emptyClip), FIELD(whizz),
        FIELD(farExplosion), FIELD(start), FIELD(lastSeconds))

namespace {

const Controllable* SeatOf(const Character& character) {
    return character.controllable ? character.controllable->OperatedControllable() : nullptr;
}

// The one in whose place the player hears.
const Character* Listener() {
    const BattleManager* battle = BattleManager::Instance();
    return battle ? battle->Viewer() : nullptr;
}

// Without a listener everyone counts as a mate, so feet get the quieter share.
bool IsOnHisSide(const Character& character) {
    const Character* listener = Listener();
    return !listener || listener->Team() == character.Team();
}

float VoicePitch(const Character& character) {
    constexpr float zombie = 0.7f;
    if (character.Team() == TeamId::ZOMBIE)
        return zombie;
    const HeroData* hero = HeroIdExtensions::GetData(character.battleLogic->spawnData.hero.id);
    return hero ? hero->voicePitch : 1;
}

} // namespace

void BattleSounds::PlayWhizz(const Character* shooter, const Vector3& from, const Vector3& to) {
    constexpr float near = 1.8f, clear = 1; // metres from the head, and before the bullet ends
    AudioClipPlayer* player = Instance().whizz;
    const Character* listener = Listener();
    if (!player || !listener || !shooter || shooter == listener || shooter->Team() == listener->Team())
        return;
    const Vector3 head = listener->WorldPosition() + Vector3::Up() * 1.6f;
    const Vector3 way = to - from;
    const float length = way.Magnitude();
    // Also keeps the division by the length below away from zero.
    if (length <= clear)
        return;
    // How far along the path the bullet comes closest to the head. For a shot from (0,0,0) to
    // (10,0,0) and a head at (4,1,0) that is 4, the nearest point is (4,0,0) and the distance 1,
    // so it is heard there. A bullet that ends less than a metre beyond that point makes no whizz.
    const float along = Vector3::Dot(head - from, way / length);
    const Vector3 nearest = from + way / length * along;
    // HasPassed stands last because it starts a new pause when it agrees; a bullet too far off
    // mustn't do that.
    if (along > 0 && along < length - clear && Vector3::Distance(nearest, head) < near &&
        HasPassed(PelletPause, Instance()._lastWhizz))
        player->Play(0, 0, true, nearest);
}

void BattleSounds::PlayFarExplosion(const Vector3& position) {
    constexpr float far = 60; // metres
    const GameCamera* camera = GameCamera::Current();
    AudioClipPlayer* player = Instance().farExplosion;
    if (player && camera && Vector3::Distance(camera->FollowedPoint(), position) > far)
        player->Play(0, 0, true, position);
}

void BattleSounds::Cry(AudioClipPlayer* player, const Character& character) {
    const auto* voice = player ? player->Play(0, 0, true, character.WorldPosition()) : nullptr;
    if (voice && voice->clip)
        voice->clip->pitch *= VoicePitch(character);
}

void BattleSounds::PlaySign(const Character& character) {
    if (AudioClipPlayer* player = Instance().sign)
        player->Play(0, 0, true, character.WorldPosition());
}

// The pause runs from the last time it agreed, not from the last time it was asked. With a pause
// of 0.5, calls at 10, 10.3 and 10.6 give yes, no, yes if nothing came shortly before.
bool BattleSounds::HasPassed(double pause, double& last) {
    const double now = Engine::Time::Now();
    if (now - last < pause)
        return false;
    last = now;
    return true;
}

void BattleSounds::PlayOwnLoss(const Character& character, const ImpactDealer& dealer) {
    switch (dealer.damageType) {
    case DamageType::Electric:
    case DamageType::GasGrenade:
    case DamageType::GasEmitter:
    case DamageType::Radiation:
        if (HasPassed(DrainPause, Instance()._lastDrain))
            Play(Instance().drained);
        // Leaves even when the pause hasn't passed, so lasting harm isn't heard as a hit.
        return;
    default:
        break;
    }
    if (!HasPassed(PelletPause, Instance()._lastHit))
        return;
    const auto* voice = Instance().ownHit ? Instance().ownHit->Play() : nullptr;
    const GameCamera* camera = GameCamera::Current();
    // The hit has already been started; without a known dealer or a camera it merely isn't turned
    // to a side.
    if (!voice || !voice->clip || !dealer.character || !camera)
        return;
    constexpr float farthestTurn = 0.6f;
    const Vector3 way = dealer.character->WorldPosition() - character.WorldPosition();
    // A dealer straight to the camera's right gives 0.6, one to the left -0.6, and one straight
    // ahead or behind 0, so both ears hear something in each case.
    voice->clip->panStereo = farthestTurn * Vector3::Dot(camera->GetTransform().Right(), way.Normalized());
}

void BattleSounds::Play(AudioClipPlayer* player) {
    if (player)
        player->Play();
}

void CharacterNoises::Play(const Character& character, AudioClipPlayer* player, float ownShare,
                           float othersShare) const {
    constexpr float unknown = 0.3f; // seconds in which a device learns what has begun before it came
    // The callers remember the new state even when this stays silent, so what was under way on
    // arrival isn't announced later.
    if (!player || _time < unknown)
        return;
    const auto* voice = player->Play(0, 0, true, character.WorldPosition());
    if (voice && voice->clip)
        voice->clip->volume *= character.battleLogic->isLocal ? ownShare : othersShare;
}

// Who comes close is a danger or isn't.
void CharacterNoises::PlayFeet(const Character& character, AudioClipPlayer* player) const {
    constexpr float mate = 0.5f, enemy = 1.8f;
    Play(character, player, OwnStepsShare, IsOnHisSide(character) ? mate : enemy);
}

void CharacterNoises::Update(const Character& character, float deltaTime) {
    _time += deltaTime;
    const Controllable* seat = SeatOf(character);
    if (!seat || seat->HasProperty(Controllable::Property::UseCharacterController))
        Move(character);
    else
        _lastPosition = character.WorldPosition(); // he is carried
    Handle(character);
    Begin(character);
}

void CharacterNoises::Move(const Character& character) {
    const BattleSounds& sounds = BattleSounds::Instance();
    const bool isGrounded = character.Animator()->GetBool(character.animatorLogic->isGrounded.Id());
    // The new value is stored here before Walk reads it, so no step is counted in the frame of a
    // jump.
    if (isGrounded != std::exchange(_isGrounded, isGrounded))
        PlayFeet(character, isGrounded ? sounds.land : sounds.jump);
    Walk(character);
}

void CharacterNoises::Begin(const Character& character) {
    const BattleSounds& sounds = BattleSounds::Instance();
    // Plays only when the state turns from false to true. The last line also stores the way back
    // to false, which makes the next beginning audible again.
    const auto follow = [&](bool& was, bool is, AudioClipPlayer* player) {
        if (is && !std::exchange(was, is))
            Play(character, player);
        was = is;
    };
    const AbstractAbility* dash = character.dash ? character.dash->Ability() : nullptr;
    const int dashes = dash ? dash->syncData.currentCount : 0;
    // Only a falling count is a dash, as from 2 to 1; a dash that is regained raises it and stays
    // silent.
    if (dashes < std::exchange(_dashesLeft, dashes))
        Play(character, sounds.dash);
    follow(_isBoosted, character.buffLogic && character.buffLogic->HasActiveBuff(BuffData::Family::Adrenaline),
           sounds.boost);
    // The same pick-up is good news or bad, depending on whether the carrier is on the listener's
    // side.
    follow(_hasCase, character.picker && character.picker->GetItem(PickableItemType::MoneyCase),
           IsOnHisSide(character) ? sounds.caseTaken : sounds.caseLost);
    follow(_isAtBox, dynamic_cast<const AbstractBox*>(SeatOf(character)), sounds.boxOpened);
    follow(_isFallen, character.fallLogic && character.fallLogic->IsFallingRagdollActive(), sounds.fall);
}

void CharacterNoises::Walk(const Character& character) {
    constexpr float farthest = 2; // metres; more within a frame is a jump to another place
    constexpr float toGround = 0.4f;
    const Vector3 position = character.WorldPosition();
    // The position is stored before the checks below, so a way through the air or a jump to
    // another place is dropped and not added to the next step.
    Vector3 way = position - std::exchange(_lastPosition, position);
    way.y = 0;
    const float length = way.Magnitude();
    if (!_isGrounded || length > farthest)
        return;
    _wayToStep -= length;
    if (_wayToStep > 0)
        return;
    // Starts the full stride again; what was walked beyond the last one is not carried over.
    _wayToStep = Step;
    const BattleSounds& sounds = BattleSounds::Instance();
    // From 0.4 above the feet to 0.4 below them, so that slightly uneven ground is still found.
    const auto ground = Engine::Physics::Raycast(position + Vector3::Up() * toGround, -Vector3::Up(), 2 * toGround,
                                                 {1, Engine::TriggerQuery::Ignore});
    const ColliderMaterial* material = ground ? ColliderExtensions::GetMaterial(ground->collider) : nullptr;
    // The preset must exist, or ground without one would match when no metal is configured.
    const bool isMetal = material && material->Preset() && material->Preset() == sounds.metal;
    PlayFeet(character, isMetal ? sounds.metalSteps : sounds.steps);
}

// Out with the magazine, in with the next one; or one shell after the other.
void CharacterNoises::Handle(const Character& character) {
    const BattleSounds& sounds = BattleSounds::Instance();
    const Engine::Animator& animator = *character.Animator();
    const bool isChanging = animator.GetBool(character.animatorLogic->isChangingWeaponParam.Id());
    if (isChanging && !_isChangingWeapon)
        Play(character, sounds.changeWeapon);
    _isChangingWeapon = isChanging;

    const AbstractWeapon* weapon = character.weapon ? character.weapon->ActiveWeapon() : nullptr;
    // Whoever has none left at all hears it whenever he would fire.
    const bool isOutOfRounds =
        weapon && weapon->syncData.ammoAmount == 0 &&
        (character.reload->sync.isReloading || (weapon->IsSpent() && character.aim->sync.aimTarget));
    // Heard once for as long as the state lasts; the line after it lets go when rounds are back or
    // he stops trying.
    if (isOutOfRounds && !std::exchange(_isOutOfRounds, true))
        Play(character, sounds.emptyClip, OwnEmptyClipShare);
    _isOutOfRounds = isOutOfRounds;

    // Other devices may hear of the movement before they know how long it takes.
    if (!weapon || !animator.GetBool(character.animatorLogic->isReloadingParam.Id()) ||
        !character.reload->sync.isReloading) {
        // Below all the shares, so the next reload can pass each of them, the first included.
        _reloading = -1;
        return;
    }
    struct Moment {
        float share; // of the whole time
        AudioClipPlayer* player;
    };
    const std::array<Moment, 3> magazine = {
        {{0.1f, sounds.magazineOut}, {0.6f, sounds.magazineIn}, {0.88f, sounds.bolt}}};
    const std::array<Moment, 4> shells = {
        {{0.1f, sounds.shellIn}, {0.35f, sounds.shellIn}, {0.6f, sounds.shellIn}, {0.88f, sounds.pump}}};
    // A moment is heard in the frame in which the progress passes it: from 0.55 to 0.62 only the
    // one at 0.6. A long frame from 0.05 to 0.65 plays two at once. Progress that falls back for
    // another reload plays nothing by itself and makes the moments ahead audible again.
    const float before = std::exchange(_reloading, character.reload->Progress());
    const bool hasShells = weapon->DamageType() == DamageType::Shotgun;
    for (const auto& [share, player] : hasShells ? std::span<const Moment>(shells) : std::span<const Moment>(magazine))
        if (before < share && _reloading >= share)
            Play(character, player);
}

} // namespace Game
