#pragma once

#include "core/frame/Singletons.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <vector>

namespace Game::LogEntry {
class IGameLogEntry;
}

namespace Utils::Analitycs::HeatMap {

// Counts where on the level things happen to people in a playtest, by the cells of a grid on the ground, and writes it
// to a file when the battle ends.
class HeatMapAnalytics : public Utils::Singleton<HeatMapAnalytics> {
    REFLECTED(HeatMapAnalytics)

public:
    struct AbilityWeight {
        REFLECTED_RECORD(AbilityWeight)
        int id = 0;
        int weight = 0;
    };
    struct HeatMapNodeData {
        REFLECTED_RECORD(HeatMapNodeData)
        void AddAbilityWeight(int abilityId);

        int heatWeight = 0; // how often somebody was there
        int deathWeight = 0;
        int dashWeight = 0;
        int reloadWeight = 0;
        std::vector<AbilityWeight> abilityWeights; // in the order of their first use
    };

    void Start() override;
    // Of the battle's history.
    void ParseLogEntry(const Game::LogEntry::IGameLogEntry& entry);

private:
    void OnBattleStart();
    void OnBattleEnd();
    Engine::Routine LogHeat();
    void SaveHeatMap() const;
    // Null outside the grid.
    HeatMapNodeData* NodeAt(const Engine::Vector3& place);

    static constexpr float TIME_BETWEEN_HEAT_LOGS = 0.25f; // seconds

    float _gridCellSize = 1;
    int _dimensionX = 150;
    int _dimensionZ = 150;
    int _originX = -75; // the middle of the first cell
    int _originZ = -75;
    std::vector<HeatMapNodeData> _heatMapNodes; // by x, then z; none before the start
    bool _gameIsRunning = false;
};

} // namespace Utils::Analitycs::HeatMap
