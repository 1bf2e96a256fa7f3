/*
 * Points from the ground around the followed character to where damage came from, with a fixed
 * pool of ten markers. ChangeTarget moves the subscription to health changes from one character to
 * the next; OnHealthChanged then renews a marker of nearly the same bearing or takes a free one.
 * LateUpdateComponent runs the timers down and has Place lay out the active markers anew, so that
 * they move with the character while the remembered origin stays. The pool comes from Init;
 * without a template no marker becomes active.
 */
#include "ui/battle/DamageDirectionMarker.h"

#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "characters/FallLogic.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "core/settings/Switches.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/graphics/Material.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Engine::Quaternion;
using Engine::Vector3;
namespace Mathf = Engine::Mathf;

REFLECT(DamageDirectionMarker, UI::GameScreenComponents::GameScreenComponent, FIELD(_markerTemplate),
        FIELD(_markerSize), FIELD(_mergeThreshold), FIELD(_radius), FIELD(_offset), FIELD(_timing),
        FIELD(_alphaMaxValue), FIELD(_alphaCurve), FIELD(_scaleMult), FIELD(_scaleCurve), FIELD(_damageScaleCurve))

bool DamageDirectionMarker::Marker::IsActive() const {
    return instance && instance->IsActiveSelf();
}

void DamageDirectionMarker::Init() {
    if (!_markerTemplate)
        return;
    // The markers hang under a root of their own that survives loading, not under this component,
    // so hiding them is up to Clear.
    Engine::SceneObject& root = Engine::SceneObject::Create("DamageDirectionMarkersRoot");
    Engine::Scenes::KeepAcrossLoads(root);
    for (Marker& marker : _markers) {
        marker.instance = &Utils::SceneObjectUtils::Instantiate(*_markerTemplate, &root.GetTransform(), false);
        marker.renderers = marker.instance->GetComponentsInChildren<Engine::Renderer>(true);
    }
}

void DamageDirectionMarker::ChangeTarget(Character* target) {
    // Called each frame with mostly the same target; going on would subscribe and clear each time.
    if (_target.Get() == target)
        return;
    // The old subscription has to go before _target is overwritten, or his hits would still arrive
    // here.
    if (_target)
        _target->Health()->onChangeSeen.Remove(this, &DamageDirectionMarker::OnHealthChanged);
    _target = target;
    if (target)
        target->Health()->onChangeSeen.Add(this, &DamageDirectionMarker::OnHealthChanged);
    Clear(); // it wasn't he who was hurt
}

void DamageDirectionMarker::Clear() const {
    for (const Marker& marker : _markers)
        if (marker.instance)
            marker.instance->SetActive(false);
}

void DamageDirectionMarker::OnScreenEnable(Character* target) {
    ChangeTarget(target);
    // ChangeTarget returns early for an unchanged target, so markers from before are cleared here
    // as well.
    Clear();
}

float DamageDirectionMarker::BearingOf(const Vector3& origin) const {
    // In the character's own space x is sideways and z ahead: straight ahead gives 0 degrees, (1,
    // 0, 0) gives 90, behind gives 180.
    const Vector3 seen = _target->GetTransform().InverseTransformPoint(origin);
    return std::atan2(seen.x, seen.z) * Mathf::RadToDeg;
}

void DamageDirectionMarker::OnHealthChanged(const Health::ChangeInfo& change) {
    const Character* dealer = change.impactDealer.character.Get();
    if (change.increased || !dealer || CharacterRelationsTypeExtension::AreOnePlayer(dealer, _target.Get()) ||
        !Switches::BattleMarks.IsOn())
        return;
    const Vector3& origin = dealer->WorldPosition();
    const float bearing = BearingOf(origin);
    // The old origin's bearing is taken anew, as the character may have turned or moved since.
    // DeltaAngle wraps around: 175 and -175 are 10 degrees apart and merge at a threshold of 15.
    const auto near = std::ranges::find_if(_markers, [&](const Marker& marker) {
        return marker.IsActive() &&
               std::abs(Mathf::DeltaAngle(BearingOf(marker.damageOrigin), bearing)) <= _mergeThreshold;
    });
    if (near != _markers.end()) {
        near->timer = _timing;
        near->damage += change.delta;
        return;
    }
    const auto free = std::ranges::find_if(
        _markers, [](const Marker& marker) { return marker.instance && !marker.instance->IsActiveSelf(); });
    // With the whole pool in use, a hit from a new side isn't shown.
    if (free == _markers.end())
        return;
    free->damageOrigin = origin;
    free->timer = _timing;
    free->damage = change.delta;
    free->instance->SetActive(true);
}

void DamageDirectionMarker::LateUpdateComponent(Character* target, bool) {
    ChangeTarget(target);
    if (!target)
        return;
    for (Marker& marker : _markers) {
        if (!marker.IsActive())
            continue;
        marker.timer -= Engine::Time::DeltaTime();
        if (marker.timer <= 0)
            marker.instance->SetActive(false);
        Place(marker);
    }
}

void DamageDirectionMarker::Place(Marker& marker) const {
    // With a timing of 1 and 0.25 left the age is 0.75. The clamp matters for a marker that has
    // just run out, whose timer may be below zero.
    const float age = Mathf::Clamp01(1 - marker.timer / _timing);
    const float alpha = _alphaCurve.Evaluate(age) * _alphaMaxValue;
    for (Engine::Renderer* renderer : marker.renderers) {
        renderer->OwnProperties().SetFloat("_AlphaPower", alpha);
        renderer->OwnProperties().SetFloat("_Sihlouette", alpha); // also within what he takes cover behind
    }
    const float scale = _damageScaleCurve.Evaluate(static_cast<float>(marker.damage)) * _scaleCurve.Evaluate(age);
    const Vector3 size = {scale * _scaleMult.x, 1, scale * _scaleMult.z};

    const CharacterRagdoll* body = _target->visual ? _target->visual->Ragdoll() : nullptr;
    const bool isLying = body && _target->fallLogic && _target->fallLogic->IsFell();
    // While he lies, the ragdoll's hips tell where the body is.
    const Vector3 place = isLying ? body->Hips()->Position() : _target->WorldPosition();
    Vector3 direction = marker.damageOrigin - (place + _offset);
    // The height is dropped so that the marker stays level when the dealer stands higher or lower.
    direction.y = 0;
    direction = direction.Normalized();
    Engine::Transform& transform = marker.instance->GetTransform();
    transform.SetLocalScale(size);
    // Half the marker's length is taken off, so that a centred marker keeps its outer edge at the
    // radius when it grows: with the defaults and a scale of 1 it stands at 5 - 0.75 = 4.25, with
    // a scale of 2 at 3.5.
    transform.SetPositionAndRotation(place + _offset * 2 + direction * (_radius - _markerSize * size.z / 2),
                                     Quaternion::LookRotation(direction));
}

} // namespace Game
