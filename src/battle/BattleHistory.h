#pragma once

#include "battle_net/GameTime.h"
#include "config/ids/Ids.h"
#include "config/model/AbstractEnum.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Game {

class Character;
struct ImpactDealer;
enum class PlayerActionInputType : std::uint8_t;

namespace LogEntry {
class IGameLogEntry;
}

// What happened in a battle, until it ends or the log is full.
class BattleHistory {
public:
    static constexpr std::size_t MaxLogSize = 15000;
    using Entry = std::shared_ptr<const LogEntry::IGameLogEntry>;

    void LogEntry(Entry entry);

    std::vector<Entry> log;
};

// Through it the game's code tells what happened. In a playtest the heat map hears of it, too.
class BattleTracker {
public:
    explicit BattleTracker(BattleHistory& history) : _battleHistory(history) {}

    void LogSpawn(const Character& character);
    void LogKill(const Character& target, const ImpactDealer& dealer, bool isRevenge);
    void LogAssist(const Character& assistant, const Character& target);
    void LogAction(const Character& character, PlayerActionInputType action, Data::AbilityId ability = {});
    void LogEntering(const Character& character, Data::ControllableType type);
    // Somebody had the money case in his hands.
    void LogMoneyCase(const Character& holder, GameTime duration);
    void LogItem(const Character* collector, Data::BattleCollectibleItemId item, const Character* lastOwner,
                 bool firstInMatch);
    void LogEasterBunny(const Character* finder);
    void LogLootBox(const Character* collector, Data::BoxType box);

    void LogEntry(BattleHistory::Entry entry);

private:
    BattleHistory& _battleHistory;
};

} // namespace Game
