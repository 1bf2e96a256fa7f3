#pragma once

#include "config/model/AbstractDataCollection.h"
#include "config/settings/ABTest.h"
#include "content/battle/MissionType.h"
#include "engine/assets/AssetReference.h"
#include "engine/math/Vector.h"

namespace Engine {
class Json;
class Sprite;
} // namespace Engine

namespace Game {

class BattleManagerModuleBehaviour;

// A map in one mode.
class LevelData : public Data::AbstractData {
    REFLECTED(LevelData)

public:
    // Bits: a level may be for both.
    enum class NetworkType : std::uint8_t { None = 0, Online = 1, Offline = 2, Both = 3 };
    using MissionType = Game::MissionType;
    enum class LevelSkybox : std::uint8_t { Light = 0, Cloudy = 1, Dark = 2, Gloomy = 3, Default = 4, None = 5 };

    // What the teams have to do, as the screen before the match tells it.
    struct Goals {
        REFLECTED_RECORD(Goals)
        Engine::Sprite* swatGoalSprite = nullptr;
        Engine::Sprite* gangGoalSprite = nullptr;
        std::string swatGoalDescription1;
        std::string swatGoalDescription2;
        std::string swatGoalDescription3;
        std::string gangGoalDescription1;
        std::string gangGoalDescription2;
        std::string gangGoalDescription3;
    };

    Data::LevelId LevelId() const { return Data::LevelId(id); }
    const std::vector<BattleManagerModuleBehaviour*>& BattleModules() const { return _battleModules; }
    int MaxPlayersCount() const;
    bool HasNetworkTypeFlag(NetworkType flag) const {
        return (static_cast<int>(flag) & static_cast<int>(networkType)) != 0;
    }
    int MinPlayerRating() const;
    bool IsAvailableByPlayerProgression() const;
    // Zombies and battle royales are played by a season's rules, and a configuration may have none.
    bool HasRules() const;
    // Counts only for a level that is used in a test.
    bool IsInABTestGroup() const;
    Engine::Json ExportData() const;

    bool isDisabled = false;
    NetworkType networkType = NetworkType::None;
    MissionType missionType = MissionType::Undefined;
    std::string sceneName;
    std::string name;
    std::string customCode;
    bool enabledInMatchmaker = false;
    float frequency = 1;
    bool haveCutScenes = false;
    bool needFxTextureEmitters = false;
    bool usedInABTest = false;
    Meta::ABTestId abTestId{};
    Meta::ABTestGroup abTestGroup{};
    Goals goals;
    Engine::AssetReferenceAtlasedSprite mapBackground;
    Engine::AssetReferenceAtlasedSprite background4x3;
    Engine::Sprite* map = nullptr;
    Engine::AssetReferenceAtlasedSprite gameResultBackground;
    std::string missionTypeName;
    std::string tutorialHint;
    // Where the minimap shows what.
    Engine::Vector2 swatIconPosition;
    Engine::Vector2 gangIconPosition;
    Engine::Vector2 bagIconPosition;
    Engine::Vector2 pointAPosition;
    Engine::Vector2 pointBPosition;
    Engine::Vector2 pointPosition;
    LevelSkybox skybox = LevelSkybox::Default;

private:
    std::vector<BattleManagerModuleBehaviour*> _battleModules;
    int _maxPlayersCount = -1; // none: the mode's
};

class LevelsDataCollection : public Data::DataCollection<LevelsDataCollection> {
    REFLECTED(LevelsDataCollection)

public:
    using AbstractDataCollection::GetItems;
    using NetworkType = LevelData::NetworkType;

    LevelData* GetItem(Data::LevelId id) const { return AbstractDataCollection::GetItem<LevelData>(id.Value()); }
    const std::vector<LevelData*>& GetItems() const { return GetItems<LevelData>(); }
    const std::vector<LevelData*>& GetItems(NetworkType networkType) const {
        return _cacheByNetworkType.GetResult(*this, static_cast<int>(networkType));
    }
    const std::vector<LevelData*>& GetOnlineLevels() const { return GetItems(NetworkType::Online); }
    const std::vector<LevelData*>& GetOfflineLevels() const { return GetItems(NetworkType::Offline); }
    std::vector<LevelData*> GetTournamentLevels() const;
    // The online levels by their ids.
    Engine::Json ExportData() const;

private:
    mutable Data::Caches::AllByKey<LevelsDataCollection, LevelData, int> _cacheByNetworkType{
        [](const LevelData& level, const auto& add) {
            for (const NetworkType flag : {NetworkType::Online, NetworkType::Offline, NetworkType::Both})
                if (level.HasNetworkTypeFlag(flag))
                    add(static_cast<int>(flag));
        }};
};

} // namespace Game
