#pragma once

#include "battle/TeamId.h"
#include "characters/InputLogic.h"
#include "config/model/AbstractEnum.h"
#include "engine/base/Function.h"
#include "engine/math/Vector.h"
#include "engine/reflect/Reflected.h"
#include "weapons/damage/ImpactDealer.h"

#include <memory>
#include <string>
#include <vector>

namespace Game {

namespace LogEntry {

// Something that happened in a match, as its result tells the meta server. The names of the fields are the keys.
class IGameLogEntry : public Engine::Reflected {
    REFLECTED(IGameLogEntry)

public:
    const std::string& Type() const { return type; }

    std::string type;
    int time = 0; // game time

    // Not sent.
    Engine::Vector3 Position;
    bool IsBot = false;

protected:
    IGameLogEntry() = default;
    IGameLogEntry(std::string type, const Character* subject);
};

class SpawnLogEntry : public IGameLogEntry {
    REFLECTED(SpawnLogEntry)

public:
    SpawnLogEntry() = default;
    explicit SpawnLogEntry(const Character& character);

    std::string playerId;
    int primaryWeaponClass = 0;
    int secondaryWeaponClass = 0;
    int heroId = 0;
    int heroSkinId = 0;
    int hatId = 0;
    int firstAbilityId = 0;
    int secondAbilityId = 0;
};

class KillLogEntry : public IGameLogEntry {
    REFLECTED(KillLogEntry)

public:
    KillLogEntry() = default;
    KillLogEntry(const Character& target, const ImpactDealer& dealer, bool isRevenge);

    DamageType damageType = DamageType::None;
    std::string killerId;
    TeamId killerTeamId = TeamId::NONE;
    int killerHeroId = 0;
    int killerHatId = 0;
    int killerWeaponClass = 0;
    std::string targetId;
    TeamId targetTeamId = TeamId::NONE;
    int targetHeroId = 0;
    int targetHatId = 0;
    int targetWeaponClass = 0;
    bool isRevenge = false;
    bool isTargetInSmoke = false;
};

class AssistsLogEntry : public IGameLogEntry {
    REFLECTED(AssistsLogEntry)

public:
    AssistsLogEntry() = default;
    AssistsLogEntry(const Character& assistant, const Character& target);

    std::string assistantId;
    int assistantHeroId = 0;
    std::string targetId;
};

class GameActionLogEntry : public IGameLogEntry {
    REFLECTED(GameActionLogEntry)

public:
    GameActionLogEntry() = default;
    GameActionLogEntry(const Character& character, PlayerActionInputType action);

    std::string playerId;
    PlayerActionInputType gameActionType = PlayerActionInputType::Action;
    int controllableType = 0;
};

class EnterControllableLogEntry : public IGameLogEntry {
    REFLECTED(EnterControllableLogEntry)

public:
    EnterControllableLogEntry() = default;
    EnterControllableLogEntry(const Character& character, Data::ControllableType type);

    std::string playerId;
    int controllableType = 0;
};

// Somebody had the money case in his hands.
class MoneyCaseHeldLogEntry : public IGameLogEntry {
    REFLECTED(MoneyCaseHeldLogEntry)

public:
    MoneyCaseHeldLogEntry() = default;
    MoneyCaseHeldLogEntry(const Character& holder, int duration);

    int duration = 0; // ms
    std::string holderId;
    int holderPrimaryWeaponClass = 0;
    int holderSecondaryWeaponClass = 0;
    int holderHeroId = 0;
    int holderHeroSkinId = 0;
    int hatId = 0;
    int holderFirstAbilityId = 0;
    int holderSecondAbilityId = 0;
};

} // namespace LogEntry

// What happened in a battle, until it ends or the log is full.
class BattleHistory {
public:
    static constexpr std::size_t MaxLogSize = 15000;
    using Entry = std::shared_ptr<const LogEntry::IGameLogEntry>;

    void LogEntry(Entry entry);

    std::vector<Entry> log;
};

// Through it the game's code tells what happened.
class BattleTracker {
public:
    explicit BattleTracker(BattleHistory& history) : _battleHistory(history) {}
    void LogEntry(BattleHistory::Entry entry) { _battleHistory.LogEntry(std::move(entry)); }

private:
    BattleHistory& _battleHistory;
};

} // namespace Game
