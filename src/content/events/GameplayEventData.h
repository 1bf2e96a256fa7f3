/*
 * Describes seasonal events as configuration records: an abstract base, two concrete kinds of
 * event and the collection that finds them by id. A concrete event must supply two things, the
 * modifiers it switches on in a match and the type name it is exported under. Battle modules sit
 * in the base, so an event can consist of nothing but them. The getters only hand out loaded
 * values; the templates and modules come out as plain pointers.
 */
#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/loadout/CharacterSpawnData.h"
#include "engine/json/Json.h"

namespace Engine {
class SceneObject;
}

namespace Game {

class BattleManagerModuleBehaviour;

namespace AI {
class AbstractBehaviour;
}

// Bits: what a seasonal event switches on in a match.
enum class MatchModifiers : std::uint8_t { None = 0, DanceFloor = 2, EasterBunnies = 4, HatKillConfirm = 8 };

// The rules that a seasonal event adds to matches. When it runs is said elsewhere.
class GameplayEventData : public Data::AbstractData {
    REFLECTED(GameplayEventData)

public:
    Data::GameplayEventId IngameEventId() const { return Data::GameplayEventId(id); }
    const std::vector<BattleManagerModuleBehaviour*>& BattleModules() const { return _battleModules; }

    // Game:: is required: inside the class the bare name finds this method, not the enum.
    virtual Game::MatchModifiers MatchModifiers() const = 0;

    // The record as the server's copy of the configuration has it.
    virtual std::string_view ExportType() const = 0;
    virtual Engine::Json ExportData() const;

private:
    std::vector<BattleManagerModuleBehaviour*> _battleModules;
};

// Bunnies that run away from the players.
class GameplayEventEasterBunniesData : public GameplayEventData {
    REFLECTED(GameplayEventEasterBunniesData)

public:
    static constexpr int MaxSimultaneousBunniesAmount = 1;

    struct Range {
        REFLECTED_RECORD(Range)
        float min = 0;
        float max = 0;
    };

    Game::MatchModifiers MatchModifiers() const override { return Game::MatchModifiers::EasterBunnies; }
    std::string_view ExportType() const override { return "NPCChase"; }

    Engine::SceneObject* CharacterTemplate() const { return _characterTemplate; }
    AI::AbstractBehaviour* AITemplate() const { return _aiTemplate; }
    const CharacterSpawnData& SpawnData() const { return _spawnData; }
    float RetreatDelay() const { return _retreatDelay; }
    const Range& RetreatRadiusLimits() const { return _retreatRadiusLimits; }
    float InitialSpawnDelay() const { return _initialSpawnDelay; }
    float RepawnDelay() const { return _repawnDelay; }

private:
    // Both templates are marked Engine::Needed in the REFLECT entry; the other fields are not and
    // start from the defaults here.
    Engine::SceneObject* _characterTemplate = nullptr;
    AI::AbstractBehaviour* _aiTemplate = nullptr;
    CharacterSpawnData _spawnData;
    // Seconds and metres.
    float _retreatDelay = 0;
    Range _retreatRadiusLimits;
    float _initialSpawnDelay = 0;
    float _repawnDelay = 0;
};

// All its work is done by its battle modules.
class GameplayEventNewYear2022Data : public GameplayEventData {
    REFLECTED(GameplayEventNewYear2022Data)

public:
    Game::MatchModifiers MatchModifiers() const override { return Game::MatchModifiers::None; }
    std::string_view ExportType() const override { return "NewYear2022"; }
};

class GameplayEventsDataCollection : public Data::DataCollection<GameplayEventsDataCollection> {
    REFLECTED(GameplayEventsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    GameplayEventData* GetItem(Data::GameplayEventId id) const {
        // Comes back as the base type, so a caller that wants fields of a derived event has to
        // cast.
        return AbstractDataCollection::GetItem<GameplayEventData>(id.Value());
    }
    // The using above keeps the base's template visible; without it this declaration would hide
    // the very GetItems it calls.
    const std::vector<GameplayEventData*>& GetItems() const { return GetItems<GameplayEventData>(); }

    Engine::Json ExportData() const;
};

} // namespace Game
