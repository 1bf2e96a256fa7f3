#include "engine/animation/ClipPlayer.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Engine {

REFLECT(ClipPlayer, Component, FIELD(clip), FIELD(playAutomatically), FIELD(animatePhysics), FIELD(speed))

void ClipPlayer::Start() {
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
    if (clip->isLooping) {
        _time = std::fmod(seconds, clip->length);
        if (_time < 0)
            _time += clip->length;
    } else {
        _time = std::clamp(seconds, 0.0f, clip->length);
    }
    Sample();
}

void ClipPlayer::Sample() {
    for (const ClipCurve& curve : clip->curves) {
        Transform* target = curve.object.empty() ? &GetTransform() : GetTransform().Find(curve.object);
        if (!target)
            continue;
        const float value = curve.curve.Evaluate(_time);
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
