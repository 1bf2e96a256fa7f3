#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/base/Function.h"

#include <vector>

namespace Game {

class AbstractActivationPoint;

// The points of a level that depend on each other: while the attackers have one, the others are closed.
class ControlPointsGroup : public Utils::FastBehaviour {
    REFLECTED(ControlPointsGroup)

public:
    const std::vector<AbstractActivationPoint*>& ControlPoints() const { return _controlPoints; }

    // Does nothing unless both are there.
    void ReplaceControlPoint(AbstractActivationPoint* oldPoint, AbstractActivationPoint* newPoint);
    // Another rule in place of the regular one; none brings that back.
    void OverrideUpdate(Engine::Function<void()> handler);

    void Awake() override;
    void OnFixedUpdateEvent() override { _onUpdate(); }

private:
    void ProcessUpdate();

    std::vector<AbstractActivationPoint*> _controlPoints;
    Engine::Function<void()> _onUpdate;
};

} // namespace Game
