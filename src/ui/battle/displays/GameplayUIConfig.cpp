#include "ui/battle/displays/GameplayUIConfig.h"

#include "config/model/ContentCheck.h"
#include "engine/base/Format.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "ui/battle/displays/Compass.h"
#include "ui/battle/displays/InGameInfo.h"
#include "ui/battle/displays/Score.h"
#include "ui/battle/displays/Timer.h"

#include <algorithm>

namespace Game {

using namespace UI::GameScreenComponents;

// In the order of the data patches.
REFLECT(GameplayUIConfig::CompassPointerSettings, Engine::NoBase, FIELD(missionType), FIELD(pointerTemplate))
REFLECT(GameplayUIConfig::InGameInfoDisplaySettings, Engine::NoBase, FIELD(missionType),
        FIELD(inGameInfoDisplayTemplate))
REFLECT(GameplayUIConfig::InGameTimerDisplaySettings, Engine::NoBase, FIELD(missionType),
        FIELD(inGameTimerDisplayTemplate))
REFLECT(GameplayUIConfig::ScoresDisplaySettings, Engine::NoBase, FIELD(missionType), FIELD(pScoresDisplayTemplate))
REFLECT(GameplayUIConfig::CompassPointersConfig, Engine::NoBase, FIELD(_pointersSettings))
REFLECT(GameplayUIConfig::InGameInfoDisplayConfig, Engine::NoBase, FIELD(_inGameInfoDisplaySettings))
REFLECT(GameplayUIConfig::InGameTimerDisplayConfig, Engine::NoBase, FIELD(_inGameTimerDisplaySettings))
REFLECT(GameplayUIConfig::ScoresDisplayConfig, Engine::NoBase, FIELD(_scoresDisplaySettings))
REFLECT(GameplayUIConfig::DamageTypeImage, Engine::NoBase, FIELD(damageType), FIELD(sprite), FIELD(name))
REFLECT(GameplayUIConfig, Engine::ConfigAsset, FIELD(_compassPointers), FIELD(_inGameInfoDisplay),
        FIELD(_inGameTimerDisplay), FIELD(_scoresDisplay), FIELD(_damageTypeImages, Engine::NoPatch))

namespace {

template <class Row, class Display>
Display* FindDisplay(const std::vector<Row>& rows, Display* Row::* display, MissionType mission) {
    const auto found = std::ranges::find(rows, mission, &Row::missionType);
    return found == rows.end() ? nullptr : (*found).*display;
}

template <class Config, auto rows>
bool HasNoDuplicates(const Config& config, std::string& message) {
    const auto& all = config.*rows;
    for (auto row = all.begin(); row != all.end(); ++row)
        if (std::any_of(row + 1, all.end(), [&](const auto& other) { return other.missionType == row->missionType; })) {
            message = Engine::Format("Mission type {0} has duplicates!", Engine::EnumName(row->missionType));
            return false;
        }
    return true;
}

using Config = GameplayUIConfig;
const Data::ContentCheck
    pointersCheck(&HasNoDuplicates<Config::CompassPointersConfig, &Config::CompassPointersConfig::_pointersSettings>);
const Data::ContentCheck infoCheck(
    &HasNoDuplicates<Config::InGameInfoDisplayConfig, &Config::InGameInfoDisplayConfig::_inGameInfoDisplaySettings>);
const Data::ContentCheck timerCheck(
    &HasNoDuplicates<Config::InGameTimerDisplayConfig, &Config::InGameTimerDisplayConfig::_inGameTimerDisplaySettings>);
const Data::ContentCheck
    scoresCheck(&HasNoDuplicates<Config::ScoresDisplayConfig, &Config::ScoresDisplayConfig::_scoresDisplaySettings>);

} // namespace

AbstractCompassPointer* GameplayUIConfig::CompassPointersConfig::GetCompassPointerTemplate(MissionType mission) const {
    return FindDisplay(_pointersSettings, &CompassPointerSettings::pointerTemplate, mission);
}

AbstractInGameInfoDisplay*
GameplayUIConfig::InGameInfoDisplayConfig::GetInGameInfoDisplayTemplate(MissionType mission) const {
    return FindDisplay(_inGameInfoDisplaySettings, &InGameInfoDisplaySettings::inGameInfoDisplayTemplate, mission);
}

AbstractInGameTimerDisplay*
GameplayUIConfig::InGameTimerDisplayConfig::GetInGameTimerDisplayTemplate(MissionType mission) const {
    return FindDisplay(_inGameTimerDisplaySettings, &InGameTimerDisplaySettings::inGameTimerDisplayTemplate, mission);
}

AbstractScoresDisplay* GameplayUIConfig::ScoresDisplayConfig::GetScoresDisplayTemplate(MissionType mission) const {
    return FindDisplay(_scoresDisplaySettings, &ScoresDisplaySettings::pScoresDisplayTemplate, mission);
}

const GameplayUIConfig::DamageTypeImage& GameplayUIConfig::GetDamageTypeImage(DamageType type) const {
    const auto found = std::ranges::find(_damageTypeImages, type, &DamageTypeImage::damageType);
    return found == _damageTypeImages.end() ? _damageTypeImages.front() : *found;
}

} // namespace Game
