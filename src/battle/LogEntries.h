#pragma once

#include "battle_net/GameTime.h"
#include "characters/input/PlayerActionInputType.h"
#include "config/ids/Ids.h"
#include "config/model/AbstractEnum.h"
#include "content/battle/DamageType.h"
#include "content/battle/TeamId.h"
#include "engine/math/Vector.h"
#include "engine/reflect/Reflected.h"

#include <optional>
#include <string>
#include <vector>

// What a match's history is made of. It grows with what quests ask about, so only those include it who read it: whoever
// tells that something happened calls the BattleTracker.
namespace Game {

class Character;
struct ImpactDealer;

namespace LogEntry {

// Something that happened in a match, as its result tells the meta server. The names of the fields are the keys.
class IGameLogEntry : public Engine::Reflected {
    REFLECTED(IGameLogEntry)

public:
    const std::string& Type() const { return type; }

    std::string type;
    int time = 0; // ms of game time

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
    bool killerMoneyCase = false;
    std::string targetId;
    TeamId targetTeamId = TeamId::NONE;
    int targetHeroId = 0;
    int targetHatId = 0;
    int targetWeaponClass = 0;
    bool targetMoneyCase = false;
    bool isRevenge = false;
    bool isTargetInSmoke = false;
    // What they were in last.
    int targetControllableType = 0;
    int killerControllableType = 0;
    int killerControllableSeatsCount = 0;
    // With the killer; none without one.
    std::optional<std::vector<std::string>> killerControllablePlayers;
    std::optional<std::string> killerControllableDriver;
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
    GameActionLogEntry(const Character& character, PlayerActionInputType action, Data::AbilityId ability = {});

    std::string playerId;
    PlayerActionInputType gameActionType = PlayerActionInputType::Action;
    int controllableType = 0;
    Data::AbilityId ability; // that was used; not sent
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
    MoneyCaseHeldLogEntry(const Character& holder, GameTime duration);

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

class ItemCollectLogEntry : public IGameLogEntry {
    REFLECTED(ItemCollectLogEntry)

public:
    ItemCollectLogEntry() = default;
    ItemCollectLogEntry(const Character* collector, Data::BattleCollectibleItemId item, const Character* lastOwner,
                        bool firstInMatch);

    bool firstInMatch = false;
    int collectibleItemId = 0;
    int relationType = 0; // the collector's to the last owner, a CharacterRelationsType
    std::string playerId;
};

class EasterBunnyFoundLogEntry : public IGameLogEntry {
    REFLECTED(EasterBunnyFoundLogEntry)

public:
    EasterBunnyFoundLogEntry() = default;
    explicit EasterBunnyFoundLogEntry(const Character* finder);

    std::string playerId;
};

class BattleRoyaleLootBoxOpenEntry : public IGameLogEntry {
    REFLECTED(BattleRoyaleLootBoxOpenEntry)

public:
    BattleRoyaleLootBoxOpenEntry() = default;
    BattleRoyaleLootBoxOpenEntry(const Character* collector, int boxType);

    int boxType = 0;
    std::string playerId;
};

} // namespace LogEntry

} // namespace Game
