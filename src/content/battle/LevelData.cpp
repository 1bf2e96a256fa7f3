#include "content/battle/LevelData.h"

#include "account/Account.h"
#include "battle/BattleManagerModule.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "config/settings/ABTestConfig.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/ZombieModeData.h"
#include "core/text/StringUtils.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Sprite.h"
#include "progression/RatingProgressionConfig.h"

#include <algorithm>

DATA_ID_SOURCE(LevelId, LevelsDataCollection)

namespace Game {

REFLECT(LevelData::Goals, Engine::NoBase, FIELD(swatGoalSprite), FIELD(gangGoalSprite), FIELD(swatGoalDescription1),
        FIELD(swatGoalDescription2), FIELD(swatGoalDescription3), FIELD(gangGoalDescription1),
        FIELD(gangGoalDescription2), FIELD(gangGoalDescription3))
REFLECT(LevelData, Data::AbstractData, FIELD(isDisabled, Engine::NoPatch), FIELD(networkType), FIELD(missionType),
        FIELD(sceneName), FIELD(name), FIELD(customCode), FIELD(enabledInMatchmaker), FIELD(frequency),
        FIELD(haveCutScenes), FIELD(_battleModules), FIELD(needFxTextureEmitters), FIELD(usedInABTest), FIELD(abTestId),
        FIELD(abTestGroup), FIELD(goals), FIELD(mapBackground, Engine::NoPatch), FIELD(background4x3, Engine::NoPatch),
        FIELD(map), FIELD(gameResultBackground, Engine::NoPatch), FIELD(missionTypeName), FIELD(tutorialHint),
        FIELD(swatIconPosition), FIELD(gangIconPosition), FIELD(bagIconPosition), FIELD(pointAPosition),
        FIELD(pointBPosition), FIELD(pointPosition, Engine::NoPatch), FIELD(skybox),
        FIELD(_maxPlayersCount, Engine::NoPatch))
REFLECT(LevelsDataCollection, Data::AbstractDataCollection)

int LevelData::MaxPlayersCount() const {
    return _maxPlayersCount > 0 ? _maxPlayersCount : MostPlayers(missionType);
}

int LevelData::MinPlayerRating() const {
    return RatingProgressionConfig::Instance().GetRequiredRatingForLevel(LevelId());
}

bool LevelData::IsAvailableByPlayerProgression() const {
    return Account::Instance().MaxReachedRating() >= MinPlayerRating();
}

bool LevelData::HasRules() const {
    return missionType == MissionType::ZombieMode
               ? !ZombieModeDataCollection::Instance().GetItems<ZombieModeData>().empty()
           : missionType == MissionType::BattleRoyale
               ? !BattleRoyaleDataCollection::Instance().GetItems<BattleRoyaleData>().empty()
               : true;
}

bool LevelData::IsInABTestGroup() const {
    return ABTestConfig::Instance().HasGroupForTest(abTestId, abTestGroup);
}

Engine::Json LevelData::ExportData() const {
    Engine::Json test;
    if (usedInABTest) {
        test = Engine::Json::Object();
        test.Set("test_id", static_cast<int>(abTestId));
        test.Set("group_id", static_cast<int>(abTestGroup));
    }
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("mode", Utils::StringUtils::ToUnderscoreCase(missionType));
    json.Set("custom_code", customCode.empty() ? Engine::Json() : Engine::Json(customCode));
    json.Set("min_player_rating", MinPlayerRating());
    json.Set("frequency", frequency);
    json.Set("enabled_in_matchmaker", enabledInMatchmaker);
    json.Set("ab_test", std::move(test));
    return json;
}

Engine::Json LevelsDataCollection::ExportData() const {
    std::vector<LevelData*> levels = GetOnlineLevels();
    std::ranges::sort(levels, {}, &LevelData::id);
    return Data::ExportAll(levels, &LevelData::ExportData);
}

std::vector<LevelData*> LevelsDataCollection::GetTournamentLevels() const {
    std::vector<LevelData*> levels;
    for (LevelData* level : GetOnlineLevels())
        if (level->enabledInMatchmaker && HasSides(level->missionType))
            levels.push_back(level);
    return levels;
}

namespace {

const Data::ServerCopy levelsCopy("levels", Data::Export<LevelsDataCollection>);

} // namespace

static const Data::ContentCheck sceneCheck(+[](const LevelData& level, std::string& message) {
    message = Engine::Format("there is no scene \"{0}\"", level.sceneName);
    return level.sceneName.empty() || Engine::Assets::Exists("scenes/" + level.sceneName);
});

static const Data::ContentCheck idCheck(+[](const LevelData& level, std::string& message) {
    message = "its id must be less than 256, as a match tells it in one byte";
    return level.id < 256;
});

static const Data::ContentCheck placesCheck(+[](const LevelData& level, std::string& message) {
    const int most = MostPlayers(level.missionType);
    message = Engine::Format("its mode has places for {0} players, not for {1}", most, level.MaxPlayersCount());
    return level.MaxPlayersCount() <= most;
});

} // namespace Game
