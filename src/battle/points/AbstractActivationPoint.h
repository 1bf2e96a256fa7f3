#pragma once

#include "battle_net/LogicSyncComponent.h"
#include "battle_net/WireRecord.h"
#include "content/battle/TeamId.h"
#include "core/frame/FastBehaviour.h"

namespace Game {

class Character;
class ControlPointEntrance;

// A place in the level that characters make their own by standing in it. It changes where the match is decided; other
// devices only show it. The gang attacks such points, and SWAT defends them.
class AbstractActivationPoint : public Utils::FastBehaviour {
    REFLECTED(AbstractActivationPoint)

public:
    enum class State : int { CapturedByDefenders = 0, CapturedByAttackers = 1, Activated = 2, Inactive = 3, Count = 4 };

    struct SyncData : Vexnet::WireRecord<SyncData> {
        void Fields(Vexnet::Wire& wire);
        bool operator==(const SyncData&) const = default;
        bool IsDifferent(const SyncData& other) const { return *this != other; }
        static SyncData Interpolate(const SyncData& from, const SyncData& to, float t);

        State state = State::CapturedByDefenders;
        TeamId contestingTeam = TeamId::GANG; // whose progress it is
        float captureProgress = 0;            // 0 to 1
        GameTime activationTime;              // a countdown or a moment, as the kind of point has it
        int defendersInside = 0;
        int attackersInside = 0;
        bool isOvertime = false;
        float overtimeValue = 0; // the share that is left
    };

    ControlPointEntrance* Entrance() const { return _entrance; }
    void SetEntrance(ControlPointEntrance* entrance) { _entrance = entrance; }
    int DefendersInside() const;
    int AttackersInside() const;
    // False for nobody.
    bool IsCapturedByAllies(const Character* character) const;

    virtual bool IsCapturedByAllies(TeamId team) const = 0;
    // One fixed step. Once the match is decided, the points stay as they were.
    void Step();

    SyncData syncData;

protected:
    virtual void UpdateState() = 0;
    int Inside(TeamId team) const { return team == TeamId::SWAT ? DefendersInside() : AttackersInside(); }

private:
    ControlPointEntrance* _entrance = nullptr;
};

// Tells other devices how a point stands.
class SyncControlPointComponent
    : public LogicSyncComponent<SyncControlPointComponent, AbstractActivationPoint::SyncData, AbstractActivationPoint> {
    REFLECTED(SyncControlPointComponent)

public:
    static int Number();
    State& Record() const { return _syncable->syncData; }
    void Apply(State& from, State& to, float t) { Record() = State::Interpolate(from, to, t); }
};

} // namespace Game
