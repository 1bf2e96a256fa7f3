#pragma once

#include "battle/rules/AbstractGameLogic.h"

namespace Game {

// The rules of the modes with two teams, each with places of its own to come back to.
class AbstractPvPGameLogic : public AbstractGameLogic {
    REFLECTED(AbstractPvPGameLogic)

public:
    const std::vector<Engine::Transform*>& GangRespawnsPoints() const { return _gangRespawnsPoints; }
    const std::vector<Engine::Transform*>& SwatRespawnsPoints() const { return _swatRespawnsPoints; }

    static constexpr std::size_t RespawnPointsCapacity = 100;

    AbstractPvPGameLogic() {
        _respawnPoints.reserve(RespawnPointsCapacity);
        _sortedRespawnPoints.reserve(RespawnPointsCapacity);
    }

    // Far from everybody, or in turn.
    Engine::Transform* GetRespawnPoint(TeamId team) override;
    void CopyTo(AbstractGameLogic& other) const override;
    void Awake() override;

protected:
    // The winner that a cheat set; NONE without one.
    TeamId CheatWinner() const { return !_endgameCheat ? TeamId::NONE : _gangWin ? TeamId::GANG : TeamId::SWAT; }

private:
    struct SortedRespawnPoint {
        // The farthest first, equal ones as they are listed.
        bool operator<(const SortedRespawnPoint& other) const {
            return distance != other.distance ? distance > other.distance : order < other.order;
        }

        float distance;
        std::size_t order;
        Engine::Transform* point;
    };

    const std::vector<Engine::Transform*>& PointsOf(TeamId team) const {
        return team == TeamId::GANG ? _gangRespawnsPoints : _swatRespawnsPoints;
    }
    void FillRespawnPoints(const std::vector<Engine::Transform*>& own);
    void KeepFarPoints(TeamId team);
    void OnCheatMessage(CheatCommand command, Character* character) override;

    Engine::Transform* _mapCenter = nullptr;
    bool _rotateRespawnPointsToCenter = true;
    bool _pickRandomRespawnPoint = true;
    std::vector<Engine::Transform*> _gangRespawnsPoints;
    std::vector<Engine::Transform*> _swatRespawnsPoints;
    int _minRespawnPointsSelectionSize = 3;
    float _respawnPointToCharacterIgnoreDistance = 0; // nearer points are no choice
    // Those that are still a choice; kept, so that coming back allocates nothing.
    std::vector<Engine::Transform*> _respawnPoints;
    std::vector<SortedRespawnPoint> _sortedRespawnPoints;
    int _gangRespawnPointIndex = 0;
    int _swatRespawnPointIndex = 0;
    bool _gangWin = false;
    bool _endgameCheat = false;
};

} // namespace Game
