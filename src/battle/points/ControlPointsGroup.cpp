#include "battle/points/ControlPointsGroup.h"

#include "battle/points/AbstractActivationPoint.h"
#include "battle_net/NetworkEnviroment.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Game {

using PointState = AbstractActivationPoint::State;

REFLECT(ControlPointsGroup, Utils::FastBehaviour, FIELD(_controlPoints))

void ControlPointsGroup::Awake() {
    if (!Vexnet::NetworkEnviroment::IsHost())
        return;
    OverrideUpdate(nullptr);
    AddEvent(EventType::OnFixedUpdate);
}

void ControlPointsGroup::OverrideUpdate(Engine::Function<void()> handler) {
    _onUpdate = handler ? std::move(handler) : Engine::Function<void()>(this, &ControlPointsGroup::ProcessUpdate);
}

void ControlPointsGroup::ReplaceControlPoint(AbstractActivationPoint* oldPoint, AbstractActivationPoint* newPoint) {
    if (!oldPoint || !newPoint)
        return;
    const auto found = std::ranges::find(_controlPoints, oldPoint);
    if (found == _controlPoints.end())
        Engine::Log::Error("Control point replacement failed: can't find {0} old control point", *oldPoint);
    else
        *found = newPoint;
}

void ControlPointsGroup::ProcessUpdate() {
    for (AbstractActivationPoint* point : _controlPoints) {
        point->Step();
        if (point->syncData.state != PointState::CapturedByAttackers && point->syncData.state != PointState::Activated)
            continue;
        for (AbstractActivationPoint* other : _controlPoints)
            if (other != point)
                other->syncData.state = PointState::Inactive;
        return;
    }
    for (AbstractActivationPoint* point : _controlPoints)
        if (point->syncData.state == PointState::Inactive)
            point->syncData = {};
}

} // namespace Game
