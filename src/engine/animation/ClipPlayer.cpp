/*
 * Plays a clip by writing its curves' values into the local position, rotation and scale of the
 * player's object and of those below it. Update or FixedUpdate, whichever animatePhysics chooses,
 * hands its time step to Advance, which moves the time on through SetTime. SetTime brings the time
 * into the clip's range, samples the curves and, in fixed steps, turns the new places of kinematic
 * bodies into moves for physics. It can be called directly as well and samples even while nothing
 * plays.
 */
#include "engine/animation/ClipPlayer.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Engine {

REFLECT(ClipPlayer, Component, FIELD(clip), FIELD(playAutomatically), FIELD(animatePhysics), FIELD(speed))

namespace {

Transform* TargetOf(const ClipPlayer& player, const ClipCurve& curve) {
    return curve.object.empty() ? &player.GetTransform() : player.GetTransform().Find(curve.object);
}

// Kinematic bodies come there in the next step of physics: so they take along what stands on them.
void CarryBodies(const ClipPlayer& player) {
    const auto forMoved = [&player](auto call) {
        for (const ClipCurve& curve : player.clip->curves) {
            Transform* target = TargetOf(player, curve);
            auto* body = target ? target->GetComponent<Rigidbody>() : nullptr;
            if (body && body->isKinematic && target->Position() != body->Position())
                call(*target, *body);
        }
    };
    // Nothing goes back before all know their way: several curves may move one object.
    forMoved([](const Transform& target, Rigidbody& body) { body.MovePosition(target.Position()); });
    // The body makes the move in the physics step, so the transform returns to where the body
    // still is.
    forMoved([](Transform& target, const Rigidbody& body) { target.SetPosition(body.Position()); });
}

} // namespace

void ClipPlayer::Start() {
    // Keeps a Play() that came before Start.
    _isPlaying |= playAutomatically;
}

void ClipPlayer::Update() {
    if (!animatePhysics)
        Advance(Time::DeltaTime());
}

void ClipPlayer::FixedUpdate() {
    if (animatePhysics)
        Advance(Time::FixedDeltaTime());
}

void ClipPlayer::Advance(float seconds) {
    if (_isPlaying && clip && speed != 0)
        SetTime(_time + seconds * speed);
}

void ClipPlayer::SetTime(float seconds) {
    if (!clip || clip->length <= 0)
        return;
    const float before = _time;
    if (clip->isLooping) {
        // fmod keeps the sign, so running backwards needs the correction below: with length 2,
        // -0.5 stays -0.5 and becomes 1.5.
        _time = std::fmod(seconds, clip->length);
        if (_time < 0)
            _time += clip->length;
    } else {
        _time = std::clamp(seconds, 0.0f, clip->length);
    }
    Sample();
    // A larger change is a jump, not a movement: wrapping from 1.95 to 0.05 in a clip of length 2
    // changes the time by 1.9, and bodies aren't carried along.
    constexpr float jump = 0.1f; // seconds
    if (animatePhysics && Physics::AutoSimulation() && std::abs(_time - before) < jump)
        CarryBodies(*this);
}

void ClipPlayer::Sample() {
    for (const ClipCurve& curve : clip->curves) {
        Transform* target = TargetOf(*this, curve);
        if (!target)
            continue;
        const float value = curve.curve.Evaluate(_time);
        // Works on a copy and replaces one axis, so curves for the other axes of the same object
        // keep their values.
        const auto axis = [&](Vector3 vector) {
            (curve.axis == 0 ? vector.x : curve.axis == 1 ? vector.y : vector.z) = value;
            return vector;
        };
        switch (curve.property) {
        case ClipCurve::Property::Position:
            target->SetLocalPosition(axis(target->LocalPosition()));
            break;
        case ClipCurve::Property::Rotation:
            target->SetLocalRotation(Quaternion::Euler(axis(target->LocalRotation().EulerAngles())));
            break;
        case ClipCurve::Property::Scale:
            target->SetLocalScale(axis(target->LocalScale()));
            break;
        case ClipCurve::Property::Parameter:
            break;
        }
    }
}

} // namespace Engine
