#pragma once

#include "battle_net/LogicSyncComponent.h"
#include "core/frame/FastBehaviour.h"
#include "engine/math/Vector.h"

namespace Game::BattleRoyale {

// The circle that keeps shrinking around those who are left. Whoever is outside is hurt.
class SafeZone : public Utils::FastBehaviour {
    REFLECTED(SafeZone)

public:
    // The way from one circle to the next.
    struct SyncData {
        void Fields(Vexnet::Wire& wire);
        // The places change only together with the times.
        bool IsDifferent(const SyncData& other) const;

        // Game times; equal before the first way.
        GameTime startTs;
        GameTime endTs;
        float startRadius = 0; // metres
        float endRadius = 0;
        Engine::Vector3 startPosition;
        Engine::Vector3 endPosition;
    };

    void StartShrinking(GameTime startTime, GameTime endTime, float targetRadius,
                        const Engine::Vector3& targetPosition);
    float CurrentRadius() const { return _radius; }
    bool Contains(const Engine::Vector3& position) const; // seen from above

    void Awake() override;
    void OnFixedUpdateEvent() override;

    SyncData sync;

private:
    void ShowRadius();

    Engine::Transform* _zoneVisual = nullptr; // with a radius of 1
    float _radius = 100;                      // metres
};

} // namespace Game::BattleRoyale

namespace Game {

class SyncSafeZoneComponent
    : public LogicSyncComponent<SyncSafeZoneComponent, BattleRoyale::SafeZone::SyncData, BattleRoyale::SafeZone> {
    REFLECTED(SyncSafeZoneComponent)

public:
    static int Number();
    BattleRoyale::SafeZone::SyncData& Record() const { return _syncable->sync; }
};

} // namespace Game
