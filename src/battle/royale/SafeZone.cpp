/*
 * Moves and shrinks a circle between two game times. StartShrinking records one way in the synced
 * data, and each fixed update works out radius and position anew from that record and the network
 * clock, so nothing adds up from step to step. Contains tests against the circle as the last
 * update left it.
 */
#include "battle/royale/SafeZone.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/WirePlace.h"
#include "engine/math/Mathf.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(BattleRoyale::SafeZone, Utils::FastBehaviour, FIELD(_zoneVisual), FIELD(_radius))
REFLECT(SyncSafeZoneComponent, Vexnet::AbstractSyncComponent)

namespace BattleRoyale {

void SafeZone::SyncData::Fields(Vexnet::Wire& wire) {
    constexpr int fracBits = 6;
    constexpr int greatestRadius = 200;
    wire.GameTime(startTs);
    wire.GameTime(endTs);
    wire.Float(startRadius, fracBits, 0, greatestRadius);
    wire.Float(endRadius, fracBits, 0, greatestRadius);
    for (Vector3* position : {&startPosition, &endPosition}) {
        // Height isn't sent; whoever reads sets it to zero.
        Vexnet::Coordinate(wire, *position, Vexnet::Axis::X, fracBits);
        Vexnet::Coordinate(wire, *position, Vexnet::Axis::Z, fracBits);
        if (wire.IsReading())
            position->y = 0;
    }
}

bool SafeZone::SyncData::IsDifferent(const SyncData& other) const {
    return startTs != other.startTs || endTs != other.endTs || startRadius != other.startRadius ||
           endRadius != other.endRadius;
}

void SafeZone::Awake() {
    ShowRadius();
    AddEvent(EventType::OnFixedUpdate);
}

void SafeZone::StartShrinking(GameTime startTime, GameTime endTime, float targetRadius, const Vector3& targetPosition) {
    // The way starts from the present radius and place, so a call in the middle of another way
    // goes on without a jump.
    sync = {startTime, endTime, _radius, targetRadius, WorldPosition(), targetPosition};
}

bool SafeZone::Contains(const Vector3& position) const {
    Vector3 offset = position - WorldPosition();
    offset.y = 0;
    return offset.SqrMagnitude() <= _radius * _radius;
}

void SafeZone::OnFixedUpdateEvent() {
    // Equal times mean that there is no way yet, and would divide by zero below.
    if (sync.startTs == sync.endTs)
        return;
    const float share = Engine::Mathf::Clamp01((NetworkEnviroment::Now() - sync.startTs) / (sync.endTs - sync.startTs));
    // Shrinking from 100 to 40, a share of 0.25 gives 100 - 0.25 * 60 = 85. At the end the target
    // is taken as it is, free of rounding.
    _radius = share == 1 ? sync.endRadius : sync.startRadius - share * (sync.startRadius - sync.endRadius);
    GetTransform().SetPosition(sync.startPosition + (sync.endPosition - sync.startPosition) * share);
    ShowRadius();
}

void SafeZone::ShowRadius() {
    _zoneVisual->SetLocalScale({_radius, 1, _radius});
}

} // namespace BattleRoyale
} // namespace Game
