#pragma once

#include "engine/base/Recycled.h"
#include "engine/physics/Pose.h"

#include <cstdint>
#include <limits>
#include <optional>

namespace Engine {

class PhysicsSpace;

// What the amount of a push means: newtons over the next step, newton seconds at once, or the same two for a body of
// one kilogram.
enum class ForceMode : std::uint8_t { Force, Impulse, Acceleration, VelocityChange };

// Continuous bodies are stopped at what they would otherwise fly through within one step.
enum class CollisionDetectionMode : std::uint8_t { Discrete, Continuous };

// A rigid thing that the simulation moves. Pushes add up and act in the next step; velocities can be read and written
// at any time.
class Body {
public:
    enum Freeze : std::uint8_t {
        FreezeNone = 0,
        FreezePositionX = 1,
        FreezePositionY = 2,
        FreezePositionZ = 4,
        FreezePosition = 7,
        FreezeRotationX = 8,
        FreezeRotationY = 16,
        FreezeRotationZ = 32,
        FreezeRotation = 56,
        FreezeAll = 63
    };

    Body() = default;
    ~Body();
    Body(const Body&) = delete;
    Body& operator=(const Body&) = delete;

    void AddForce(const Vector3& force, ForceMode mode = ForceMode::Force);
    void AddTorque(const Vector3& torque, ForceMode mode = ForceMode::Force);
    void AddForceAtPosition(const Vector3& force, const Vector3& position, ForceMode mode = ForceMode::Force);
    // Away from the centre, weaker towards the radius. It seems to come from so much farther below, which lifts things.
    void AddExplosionForce(float force, const Vector3& center, float radius, float upwardsModifier = 0,
                           ForceMode mode = ForceMode::Force);
    Vector3 VelocityAt(const Vector3& point) const;

    // Where the simulation has the body. Its transform follows after the step; where code puts the transform, the body
    // is from the next step or question on.
    const Vector3& Position() const { return _pose.position; }
    const Quaternion& Rotation() const { return _pose.rotation; }
    // A kinematic body goes there during the next step and pushes what is in its way; any other is there at once.
    void MovePosition(const Vector3& position);
    void MoveRotation(const Quaternion& rotation);
    // Puts it somewhere else without a movement in between.
    void Teleport(const Pose& pose);
    // The same for a body whose transform is there already.
    void Follow(const Pose& transform);

    // In the body's own space. Until it is set, it follows from the colliders.
    const Vector3& CenterOfMass() const { return _center; }
    void SetCenterOfMass(const Vector3& center);
    Vector3 WorldCenterOfMass() const { return _pose.position + _pose.rotation * _center; }

    // A body that has come to rest is left alone until something moves it, its surroundings change or its fields are
    // written.
    bool IsSleeping() const { return _isSleeping; }

    // An extra is there to be seen, and nothing else depends on it: whatever it meets pushes it, but it pushes and
    // wakes nothing, and only triggers and questions that ask for extras find it. Extras pass through each other.
    bool IsExtra() const { return _isExtra; }
    void SetExtra(bool value);
    // It will move once somebody looks (PhysicsSpace::ShowExtras).
    bool IsWaiting() const;
    // For an extra whose place somebody needs: it moves though nobody looks. To be set before it begins to.
    bool movesUnseen = false;

    float mass = 1;
    // The share of the velocity that is lost in a second, taken off in each step.
    float drag = 0;
    float angularDrag = 0.05f;
    bool useGravity = true;
    // Moved by code alone, and by nothing it meets.
    bool isKinematic = false;
    // Without it the body touches nothing and sets off no trigger; rays still hit it.
    bool detectCollisions = true;
    std::uint8_t frozen = FreezeNone;
    // Metres or radians per second below which it comes to rest.
    float sleepThreshold = 0.02f;
    CollisionDetectionMode detectionMode = CollisionDetectionMode::Discrete;
    // Metres per second upwards that what it touches can give it. Who is light and stands isn't thrown by what presses
    // him.
    float mostLift = std::numeric_limits<float>::infinity();

    Vector3 velocity;
    Vector3 angularVelocity; // radians per second

private:
    friend class ContactSolver;
    friend class PhysicsSpace;

    bool IsHeld() const { return isKinematic || _isSleeping || !_isItsTurn || frozen == FreezeAll; }
    void Wake();
    // Wakes when its owner has changed it.
    bool SleepsOn();
    void Rest(float seconds);
    int Switches() const { return frozen << 3 | useGravity << 2 | isKinematic << 1 | detectCollisions; }
    void ApplyPushes(const Vector3& gravity, float seconds);
    void FollowTarget(float seconds);
    void ClearPushes();
    Pose Target() const;
    Vector3 TurnedBy(const Vector3& angularImpulse) const;
    // False when it stays where it is.
    bool Advance(float seconds);

    Pose _pose;
    std::optional<Vector3> _targetPosition;
    std::optional<Quaternion> _targetRotation;
    bool _hasMoved = false;

    // Indexed by ForceMode.
    Vector3 _pushes[4];
    Vector3 _turns[4];

    // The principal axes, and the inertia about them of one kilogram.
    Vector3 _center;
    Quaternion _axes;
    Vector3 _inertia = {1, 1, 1};
    bool _hasOwnCenter = false;

    float _restTime = 0; // seconds since it last moved
    bool _isSleeping = false;
    int _switchesAtRest = 0;

    bool _isExtra = false;
    bool _isItsTurn = true;
    int _step = 0; // up to which an extra has come

    PhysicsSpace* _space = nullptr;
    BriefList<std::uint32_t> _colliders;
    int _solverBody = -1;
};

} // namespace Engine
