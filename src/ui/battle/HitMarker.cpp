/*
 * Turns the health events of a match into markers flashing around whoever the player has hit.
 * OnScreenEnable subscribes to the characters and balls and remembers the player's character,
 * against which the handlers test who dealt the damage. The handlers do no drawing: they choose a
 * colour and sound and set countdowns. LateUpdateComponent runs these down by the frame time, gets
 * opacity and scale from them, and passes the scale to Surround while something is visible.
 */
#include "ui/battle/HitMarker.h"

#include "battle/BattleEntity.h"
#include "battle_net/sync/CatchUp.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "characters/geometry/EllipticCone.h"
#include "characters/vehicles/RollingBall.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/SignRoom.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/settings/AimWeaponSettings.h"

#include <algorithm>

namespace Game {

using Engine::Vector3;
using UI::GameScreenComponents::SignRoom;

REFLECT(HitMarker, UI::GameScreenComponents::GameScreenComponent, FIELD(_group), FIELD(_alphaTiming),
        FIELD(_alphaCurve), FIELD(_scaleTiming), FIELD(_scaleCurve), FIELD(_markers), FIELD(_defaultColor),
        FIELD(_backHitColor), FIELD(_deathColor), FIELD(_deathTiming), FIELD(_deathMult),
        FIELD(_hitSound, Engine::MayBeMissing), FIELD(_killSound, Engine::MayBeMissing), FIELD(_hitSoundCooldown))

void HitMarker::OnScreenEnable(Character* target) {
    _target = target;
    _deathTimer = _alphaTimer = _scaleTimer = 0; // of the match before
    for (const auto* ball : Engine::Scenes::FindObjects<RollingBallControllable>(true))
        ListenToChanges(*ball->Health());
    for (const Character* character : BattleManager::Instance()->Characters()) {
        ListenToChanges(*character->Health());
        // The screen can be enabled again with the same characters, so the handler is taken off
        // before it is added. Registered twice, it would play the kill sound twice for one death.
        character->Health()->onDeath.Remove(this, &HitMarker::OnHealthDeath);
        character->Health()->onDeath.Add(this, &HitMarker::OnHealthDeath);
    }
}

void HitMarker::ListenToChanges(Health& health) {
    // The handler is bound to its health here, because OnHealthChanged needs to know whose health
    // it was and is handed this alongside the info.
    const Engine::Action<const Health::ChangeInfo&> handler = [this, hit = &health](const Health::ChangeInfo& info) {
        OnHealthChanged(*hit, info);
    };
    health.onChangeSeen.Remove(handler);
    health.onChangeSeen.Add(this, handler);
}

void HitMarker::Flash(const Engine::Color& color) {
    // A hit during a flash starts it over. With 0.5 seconds of opacity and 0.4 left, the curve is
    // at 1 - 0.4 / 0.5 = 0.2 and goes back to 0.
    _alphaTimer = _alphaTiming;
    _scaleTimer = _scaleTiming;
    for (Engine::UIImage* marker : _markers)
        marker->SetColor(color);
}

void HitMarker::OnHealthChanged(const Health& health, const Health::ChangeInfo& info) {
    if (info.increased ||
        !CharacterRelationsTypeExtension::AreOnePlayer(info.impactDealer.character.Get(), _target.Get()))
        return;
    // Null for a ball, which has health but is no character. Such a hit flashes but can't count as
    // a kill below.
    _hit = health.GetComponent<Character>();
    Flash(_target->aim->sync.isBackAim ? _backHitColor : _defaultColor);
    const bool isKill = _hit && health.Behaviour() == HealthBehaviour::Die && info.percent <= 0;
    // The kill sound replaces the hit sound, as OnHealthDeath plays it. Where none is set, the hit
    // sound is heard for a kill, too.
    const bool hasOwnSound = isKill && _killSound;
    // Hits in quick succession share one sound: at 0.05 seconds, a second hit 0.02 after the first
    // flashes silently. The start value of -1 lets the first hit of all be heard.
    if (_hitSound && !hasOwnSound && Engine::Time::Now() - _lastHitSoundTime >= _hitSoundCooldown) {
        _hitSound->Play();
        _lastHitSoundTime = Engine::Time::Now();
    }
}

void HitMarker::OnHealthDeath(const Health::DeathInfo& info) {
    if (Vexnet::CatchUp::IsRunning() ||
        !CharacterRelationsTypeExtension::AreOnePlayer(info.damageDealer.character.Get(), _target.Get()))
        return;
    _deathTimer = _deathTiming;
    Flash(_deathColor);
    if (_killSound)
        _killSound->Play();
}

void HitMarker::LateUpdateComponent(Character* target, bool) {
    if (_target.Get() != target)
        _deathTimer = _alphaTimer = _scaleTimer = 0; // it wasn't he who hit
    _target = target;
    const float passed = Engine::Time::DeltaTime();
    float strength = 1;
    if (_deathTimer > 0) {
        strength = _deathMult;
        _deathTimer = std::max(0.0f, _deathTimer - passed);
        // Reached once per kill, in the frame in which the timer runs out, since the block is
        // entered with time left.
        if (_deathTimer == 0)
            for (Engine::UIImage* marker : _markers)
                marker->SetColor(_defaultColor);
    }
    _alphaTimer = std::max(0.0f, _alphaTimer - passed);
    _scaleTimer = std::max(0.0f, _scaleTimer - passed);
    // The share of time gone by goes into the curve: 0 at the hit, 1 once it is over. At rest the
    // curve's end value decides whether anything is seen. The timings must be above zero, as they
    // are divisors.
    _group->alpha = strength * _alphaCurve.Evaluate(1 - _alphaTimer / _alphaTiming);
    const float scale = strength * _scaleCurve.Evaluate(1 - _scaleTimer / _scaleTiming);
    if (_hit && _hit->Health()->IsDead && _deathTimer == 0) // somebody else ended him
        _group->alpha = 0;
    if (target && _group->alpha > 0)
        Surround(*target, scale);
}

// Nothing of it lies on who is hit, and it is at his head, as others may stand before him. It stays with him when
// somebody else is aimed at, and is small around who is far away, or it would enclose his neighbours, too.
void HitMarker::Surround(const Character& target, float scale) {
    constexpr float distance = 3, atPoint = 24; // above him stands his name
    _lastPoint = FindPoint(target);
    const SignRoom& room = *Screen().Signs();
    const Character* opponent = _hit && !_hit->Health()->IsDead && room.Opponent() ? room.Opponent() : _hit.Get();
    Engine::Rect body = opponent ? room.Outline(*opponent) : Engine::Rect();
    if (body.width <= 0) {
        // Without an outline, a box of 24 by 24 around the last point stands in. Viewport places
        // run from 0 to 1, canvas places from the middle: 0.75 on a canvas 1920 wide is 480, so
        // the box begins at 468.
        const Engine::Vector2 canvas = CanvasRectTransform().Size();
        const Engine::Vector2 place = Camera().WorldToViewportPoint(_lastPoint, canvas.x / canvas.y);
        body = {(place.x - 0.5f) * canvas.x - atPoint / 2, (place.y - 0.5f) * canvas.y - atPoint / 2, atPoint, atPoint};
    }
    constexpr float upperPart = 0.55f;
    // A body 200 high gets markers over its upper 110. One of 30 would get 16.5 and is raised to
    // 24.
    const float height = std::max(atPoint, body.height * upperPart);
    constexpr float wholeSize = 110, smallest = 0.6f; // pixels of who has them at full size
    // A height of 88 gives 88 / 110 = 0.8. From 66 down it stays at 0.6, so that the markers can
    // still be seen.
    const float size = scale * std::clamp(body.height / wholeSize, smallest, 1.0f);
    for (const Engine::UIImage* marker : _markers)
        marker->GetTransform().SetLocalScale({size, size, size});
    auto& place = *_group->GetComponent<Engine::RectTransform>();
    place.SetAnchoredPosition({body.Center().x, body.Max().y - height / 2});
    place.SetSizeDelta({body.width + 2 * distance * scale, height});
}

Vector3 HitMarker::FindPoint(const Character& target) const {
    AbstractWeapon* weapon = target.weapon->ActiveWeapon();
    if (weapon && target.aim->sync.aimTarget && !weapon->IsAimVisualDisabled())
        return target.aim->TargetPoint();
    if (_alphaTimer > 0 || !weapon)
        return _lastPoint;
    const AbstractWeaponSettings* settings = weapon->GetSettings(&target);
    const float distance = settings && settings->aimSettings ? settings->aimSettings->viewCone->Height()
                                                             : weapon->DefaultCrosshairDistance();
    // The camera's tilt is dropped before normalizing, or looking down would shorten the distance:
    // (0.6, -0.8, 0) becomes (1, 0, 0), and a range of 10 stays 10 and not 6.
    const Vector3 ahead = Camera().GetTransform().Forward();
    return target.WorldPosition() +
           Vector3(ahead.x, 0, ahead.z).Normalized() * distance * weapon->Modificators().FireRangeMult(&target);
}

} // namespace Game
