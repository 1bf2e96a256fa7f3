/*
 * Counts on a grid over the map where human players stay, die, dash, reload and use abilities, and
 * writes the grid to a JSON file when the battle ends. Start sets up the grid and listens to the
 * battle, but only in an offline playtest. During the battle LogHeat samples positions at
 * intervals while ParseLogEntry adds single actions, and both find their cell through NodeAt. The
 * flag _gameIsRunning ends the sampling.
 */
#include "analytics/HeatMapAnalytics.h"

#include "battle/BattlePlayer.h"
#include "battle/LogEntries.h"
#include "characters/Character.h"
#include "core/text/UnixTime.h"
#include "engine/device/Storage.h"
#include "engine/json/FieldsJson.h"

#include <algorithm>
#include <cmath>

namespace Utils::Analitycs::HeatMap {

namespace {

// The file. It calls the second axis of the ground y.
struct HeatMapReport {
    REFLECTED_RECORD(HeatMapReport)

    std::string mapName;
    int arrayDimensionX = 0;
    int arrayDimensionY = 0;
    int originPositionX = 0;
    int originPositionY = 0;
    float gridCellSize = 0;
    // Row after row along the first axis: cell (x, y) is at x * arrayDimensionY + y, as NodeAt
    // lays them out.
    std::vector<HeatMapAnalytics::HeatMapNodeData> nodes;
};

} // namespace

REFLECT(HeatMapAnalytics::AbilityWeight, Engine::NoBase, FIELD(id), FIELD(weight))
REFLECT(HeatMapAnalytics::HeatMapNodeData, Engine::NoBase, FIELD(heatWeight), FIELD(deathWeight), FIELD(dashWeight),
        FIELD(reloadWeight), FIELD(abilityWeights))
REFLECT(HeatMapReport, Engine::NoBase, FIELD(mapName), FIELD(arrayDimensionX), FIELD(arrayDimensionY),
        FIELD(originPositionX), FIELD(originPositionY), FIELD(gridCellSize), FIELD(nodes))
REFLECT(HeatMapAnalytics, Engine::Component)

void HeatMapAnalytics::HeatMapNodeData::AddAbilityWeight(int abilityId) {
    // Each ability has one entry per cell, created with weight 1 at its first use and raised by 1
    // at each later one.
    const auto known = std::ranges::find(abilityWeights, abilityId, &AbilityWeight::id);
    if (known == abilityWeights.end())
        abilityWeights.push_back({abilityId, 1});
    else
        ++known->weight;
}

void HeatMapAnalytics::Start() {
    Game::BattleManager* battle = Game::BattleManager::Instance();
    // In other modes the grid isn't created here. While it is empty NodeAt finds no cell, so log
    // entries are ignored as well.
    if (!battle || !Game::BattleManager::IsOfflinePlaytest())
        return;
    // The size must match the index that NodeAt computes from the same two dimensions.
    _heatMapNodes.resize(static_cast<std::size_t>(_dimensionX * _dimensionZ));
    battle->OnGameStart.Add(this, &HeatMapAnalytics::OnBattleStart);
    battle->OnGameEnd.Add(this, &HeatMapAnalytics::OnBattleEnd);
}

void HeatMapAnalytics::OnBattleStart() {
    // Must be set before the routine starts, as its loop ends as soon as it reads false.
    _gameIsRunning = true;
    StartRoutine(LogHeat());
}

void HeatMapAnalytics::OnBattleEnd() {
    _gameIsRunning = false;
    SaveHeatMap();
}

// Each weight is one sample, so a player who stands still for three rounds adds 3 to his cell.
// Bots, players under AI control and those without a capable avatar are left out.
Engine::Routine HeatMapAnalytics::LogHeat() {
    Engine::Log::Info("Started logging heat on {0}", GetSceneObject().name);
    while (_gameIsRunning) {
        for (const auto& player : Game::BattleManager::Instance()->GetPlayers()) {
            const Game::Character* avatar = player->ActiveAvatar();
            if (player->isBot || player->aiControlled || !avatar || !avatar->Health()->IsCapable())
                continue;
            if (HeatMapNodeData* node = NodeAt(avatar->WorldPosition()))
                ++node->heatWeight;
        }
        co_await Engine::Seconds(TIME_BETWEEN_HEAT_LOGS);
    }
    // Reached only after the last wait is over, so up to one interval after the battle's end.
    Engine::Log::Info("Stopped logging heat on {0}", GetSceneObject().name);
}

// Rounds to the nearest cell, so the origin is the middle of cell 0 and not its edge. With origin
// -10 and cell size 2, x = -6.8 gives 1.6 and thus cell 2. The result is null outside the grid,
// and callers must check it.
HeatMapAnalytics::HeatMapNodeData* HeatMapAnalytics::NodeAt(const Engine::Vector3& place) {
    const float x = std::nearbyint((place.x - static_cast<float>(_originX)) / _gridCellSize);
    const float z = std::nearbyint((place.z - static_cast<float>(_originZ)) / _gridCellSize);
    // Compared as floats before the casts below, since casting a value that doesn't fit into an
    // int is undefined. NaN fails the comparison too.
    const bool isInside =
        x >= 0 && z >= 0 && x < static_cast<float>(_dimensionX) && z < static_cast<float>(_dimensionZ);
    if (!isInside || _heatMapNodes.empty())
        return nullptr;
    // With 50 cells along z, cell (2, 3) is at 2 * 50 + 3 = 103.
    return &_heatMapNodes[static_cast<int>(x) * _dimensionZ + static_cast<int>(z)];
}

void HeatMapAnalytics::ParseLogEntry(const Game::LogEntry::IGameLogEntry& entry) {
    using Action = Game::PlayerActionInputType;
    // Entries of bots are treated like places outside the grid.
    HeatMapNodeData* node = entry.IsBot ? nullptr : NodeAt(entry.Position);
    if (!node)
        return;
    if (dynamic_cast<const Game::LogEntry::KillLogEntry*>(&entry)) {
        ++node->deathWeight;
    } else if (const auto* action = dynamic_cast<const Game::LogEntry::GameActionLogEntry*>(&entry)) {
        // Other kinds of action leave the cell unchanged.
        if (action->gameActionType == Action::Action)
            node->AddAbilityWeight(action->ability.Value());
        else if (action->gameActionType == Action::Dash)
            ++node->dashWeight;
        else if (action->gameActionType == Action::Reload)
            ++node->reloadWeight;
    }
}

void HeatMapAnalytics::SaveHeatMap() const {
    const HeatMapReport report{.mapName = std::string(Engine::Scenes::Active().Name()),
                               .arrayDimensionX = _dimensionX,
                               .arrayDimensionY = _dimensionZ,
                               .originPositionX = _originX,
                               .originPositionY = _originZ,
                               .gridCellSize = _gridCellSize,
                               .nodes = _heatMapNodes};
    const std::string text = Engine::ToJson(report).ToText();
    // A map Arena of 100 by 80 cells gives HM_Arena_D100x80_T, then the local time down to the
    // second, which keeps files of later battles apart.
    const std::string file = Engine::Format("HM_{0}_D{1}x{2}_T{3}.json", report.mapName, _dimensionX, _dimensionZ,
                                            Utils::TimeZoneInfoUtils::LocalTimeNow("%d_%m_%Y_%H_%M_%S"));
    const std::string& folder = Engine::Storage::Folder();
    // A failed write is only logged and not tried again.
    if (Engine::Storage::Write(file, text.data(), text.size()))
        Engine::Log::Info("Saved {0} to {1}\n{1}/{0}", file, folder);
    else
        Engine::Log::Error("The heat map {0} can't be written to {1}", file, folder);
}

} // namespace Utils::Analitycs::HeatMap
