#include "content/battle/LevelData.h"

#include "account/Account.h"
#include "battle/BattleManagerModule.h"
#include "engine/graphics/Sprite.h"
#include "progression/ProgressionConfigs.h"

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
    if (_maxPlayersCount > 0)
        return _maxPlayersCount;
    switch (missionType) {
    case MissionType::ZombieMode:
        return 3;
    case MissionType::BattleRoyale:
        return 15;
    case MissionType::PointControlScoring:
        return 6;
    default:
        return 10;
    }
}

int LevelData::MinPlayerRating() const {
    const RatingProgressionConfig* config = RatingProgressionConfig::Instance();
    return config ? config->GetRequiredRatingForLevel(LevelId()) : 0;
}

bool LevelData::IsAvailableByPlayerProgression() const {
    return Account::Instance().MaxReachedRating() >= MinPlayerRating();
}

std::vector<LevelData*> LevelsDataCollection::GetTournamentLevels() const {
    std::vector<LevelData*> levels;
    for (LevelData* level : GetOnlineLevels())
        if (level->enabledInMatchmaker &&
            (level->missionType == MissionType::Deathmatch || level->missionType == MissionType::TeamDeathmatch ||
             level->missionType == MissionType::Control || level->missionType == MissionType::PointControlScoring))
            levels.push_back(level);
    return levels;
}

} // namespace Game
