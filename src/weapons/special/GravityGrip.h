#pragma once

#include "engine/base/Function.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Quaternion.h"
#include "engine/object/Ref.h"

namespace Engine {
class Rigidbody;
}

namespace Vexnet {
class NetworkIdentity;
class Wire;
} // namespace Vexnet

namespace Game {

class Character;
class CharacterRagdoll;

// A loose thing that somebody holds or could take, as other devices are told of it.
struct GravityTarget {
    static constexpr unsigned BITS_FRACTION = 5;
    static constexpr int MAX_OBJECT_SIZE = 15;

    bool HasTarget() const { return static_cast<bool>(identity); }
    bool IsSameTarget(const GravityTarget& other) const;
    void TargetFields(Vexnet::Wire& wire);
    Engine::Vector3 Center() const; // in the world; zero without a target
    // Other devices aren't told whose a missile is that somebody caught.
    void ShowHeldBy(Character& holder) const;

    Engine::Ref<Vexnet::NetworkIdentity> identity;
    Engine::Vector3 centerOfMass; // in the target's space
};

// How it is held in the air: on a spring before its holder, and turning with him.
class GravityGrip {
public:
    static Engine::Vector3 ClosestPoint(const Engine::Rigidbody& body, const Engine::Vector3& point);
    // An intact door, or another part on a joint, stands for the whole vehicle.
    static const Engine::Rigidbody& WholeOf(const Engine::Rigidbody& body);
    // Not what is gone, nor what something else has taken along.
    static bool IsLoose(const Engine::Rigidbody* body);

    // From now on the holder is answerable for what it hits. He loses somebody's body that is put elsewhere.
    void Take(const Engine::Rigidbody& body, Character& holder, Engine::Function<void()> onLost);
    // He is answerable for a while after that. The body may be gone.
    void Release(const Engine::Rigidbody* body);
    // Whose body is held, if it is one.
    CharacterRagdoll* Ragdoll() const { return _ragdoll.Get(); }
    // It stays as far from him as it is, within these limits.
    void KeepDistance(const Engine::Rigidbody& body, const Engine::Vector3& center, const Character& holder,
                      float minDistance, float maxDistance);
    Engine::Vector3 HoldingPoint(const Character& holder, float height) const;
    // Whether it was caught behind a wall while he went on. To be asked in each step.
    bool IsLeftBehind(const Engine::Vector3& center);

    struct Spring {
        float force = 0; // newtons per metre
        float slowingFactor = 0;
        const Engine::AnimationCurve& turning; // by the share of half a turn that is missing
    };
    void Pull(Engine::Rigidbody& body, const Engine::Vector3& way, const Character& holder, const Spring& spring) const;
    // With what hangs on it, such as a car's doors.
    static void Throw(Engine::Rigidbody& body, const Engine::Vector3& velocity);

private:
    void OnTeleport(CharacterRagdoll*) { _onLost(); }

    Engine::Ref<Character> _holder;
    Engine::Ref<CharacterRagdoll> _ragdoll;
    Engine::Function<void()> _onLost;
    Engine::Quaternion _holderRotationInversed;
    Engine::Quaternion _bodyRotation;
    float _distance = 0;
    float _hiddenTime = 0; // seconds, without a break
};

} // namespace Game
