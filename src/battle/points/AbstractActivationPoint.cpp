/*
 * Keeps the state of a point that characters capture, and carries it over the network. Step passes
 * control to the subclass's UpdateState until the match is finished, Fields both writes and reads
 * the state, and Interpolate blends two states. The head counts come from the entrance, which must
 * be set before they are asked for.
 */
#include "battle/points/AbstractActivationPoint.h"

#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "battle/points/ControlPointEntrance.h"
#include "characters/Character.h"
#include "engine/math/Mathf.h"

namespace Game {

REFLECT(AbstractActivationPoint, Utils::FastBehaviour, FIELD(_entrance))
REFLECT(SyncControlPointComponent, Vexnet::AbstractSyncComponent)

void AbstractActivationPoint::SyncData::Fields(Vexnet::Wire& wire) {
    constexpr float leastProgress = 0.001f;
    constexpr int mostInside = 10;
    wire.Int(state, 0, static_cast<int>(State::Count));
    wire.Int(contestingTeam, 0, static_cast<int>(TeamId::Count));
    // Progress of 0.001 or less travels as a single false and is read as exactly 0. When reading,
    // the value computed here is replaced by the one from the wire.
    bool hasProgress = captureProgress > leastProgress;
    wire.Bool(hasProgress);
    if (hasProgress)
        wire.Float(captureProgress, 10, 0, 1);
    else if (wire.IsReading())
        captureProgress = 0;
    wire.GameTime(activationTime);
    wire.Int(defendersInside, 0, mostInside);
    wire.Int(attackersInside, 0, mostInside);
    wire.Bool(isOvertime);
    // The flag has to go first, since the reader decides by it whether a value follows.
    if (isOvertime)
        wire.Float(overtimeValue, 6, 0, 1);
}

AbstractActivationPoint::SyncData AbstractActivationPoint::SyncData::Interpolate(const SyncData& from,
                                                                                 const SyncData& to, float t) {
    // Whatever can't be blended, such as the state and the head counts, is taken from the later
    // record.
    SyncData between = to;
    between.captureProgress = Engine::Mathf::Lerp(from.captureProgress, to.captureProgress, t);
    // If overtime has only just begun, the earlier record has no share to start from, so both ends
    // are the later one: 0.8 stays 0.8 for any t.
    between.overtimeValue =
        Engine::Mathf::Lerp(from.isOvertime ? from.overtimeValue : to.overtimeValue, to.overtimeValue, t);
    return between;
}

void AbstractActivationPoint::Step() {
    const BattleManager* battle = BattleManager::Instance();
    // Without a BattleManager the point still updates.
    if (!battle || !battle->IsGameFinished)
        UpdateState();
}

int AbstractActivationPoint::DefendersInside() const {
    return _entrance->DefendersInside;
}

int AbstractActivationPoint::AttackersInside() const {
    return _entrance->AttackersInside;
}

bool AbstractActivationPoint::IsCapturedByAllies(const Character* character) const {
    return character && IsCapturedByAllies(character->Team());
}

} // namespace Game
