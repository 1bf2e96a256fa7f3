#pragma once

#include "battle_net/sync/SyncComponent.h"
#include "engine/base/Event.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"

#include <optional>
#include <utility>

namespace Vexnet {

// In degrees.
float AngleBetween(const Engine::Quaternion& a, const Engine::Quaternion& b);

// For what jumped between two states: holds the old one until the end of the interval.
template <class State>
void JumpOver(State*& from, State*& to, float t) {
    if (from->teleporationBit != to->teleporationBit)
        (t > 0.99f ? from : to) = t > 0.99f ? to : from;
}

struct PoseState {
    bool teleporationBit = false;
    Engine::Vector3 position;
    Engine::Quaternion rotation;
};

// Where an object stands in the world.
class SyncTransformComponent : public SyncComponent<SyncTransformComponent, PoseState> {
    REFLECTED(SyncTransformComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncTransform); }
    int GetSyncPartsCount() const override { return 5; } // teleport bit, x, y, z, rotation

    void Capture(PoseState& state, SyncChanges& changes);
    void Fields(SyncWire& wire, PoseState& state);
    void Apply(PoseState& from, PoseState& to, float t);
    // On clients: back to where it was last told to be, whatever it hangs on has moved since.
    void HoldPlace();

    // Flipped when the object is moved by a jump: clients don't let it slide there.
    bool ServerTeleporatationBit = false;
    Engine::Event<> onJump; // on clients, once it is there

    bool _syncPosition = true;
    bool _syncRotation = true;
    bool _canTeleport = false;
    bool _canAlignToYAxis = false; // upright objects send only their yaw
    float _positionDifferPrecision = 0.005f;
    float _rotationDifferPrecision = 0.05f; // degrees
    int _bitsPerPositionFraction = 7;
    int _bitsPerQuaternionFraction = 9;
    int _boundariesExpand = 1; // times the size of the world

protected:
    void Prepare() override { PreparePhysicsComponents(false); }

private:
    void WriteRotation(SyncWire& wire, Engine::Quaternion& rotation) const;

    std::optional<std::pair<Engine::Vector3, Engine::Quaternion>> _shownPose;
};

struct LocalRotationState {
    bool teleporationBit = false;
    Engine::Quaternion rotation;
};

class SyncLocalRotationComponent : public SyncComponent<SyncLocalRotationComponent, LocalRotationState> {
    REFLECTED(SyncLocalRotationComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncLocalRotation); }
    void Capture(LocalRotationState& state, SyncChanges& changes);
    void Fields(SyncWire& wire, LocalRotationState& state);
    void Apply(LocalRotationState& from, LocalRotationState& to, float t);

    bool ServerTeleporatationBit = false;

    bool _canTeleport = false;
    float _rotationDifferPrecision = 0.05f;
    int _bitsPerQuaternionFraction = 7;

protected:
    void Prepare() override { PreparePhysicsComponents(false); }
};

class SyncLocalPositionComponent : public SyncComponent<SyncLocalPositionComponent, Engine::Vector3> {
    REFLECTED(SyncLocalPositionComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncLocalPosition); }
    void Capture(Engine::Vector3& position, SyncChanges& changes);
    void Fields(SyncWire& wire, Engine::Vector3& position);
    void Apply(Engine::Vector3& from, Engine::Vector3& to, float t);

    bool _syncX = true, _syncY = true, _syncZ = true;
    float _positionDifferPrecision = 0.005f;
    int _bitsPerPositionFraction = 7;

protected:
    void Prepare() override { PreparePhysicsComponents(false); }
};

} // namespace Vexnet
