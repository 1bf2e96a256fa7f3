#include "ui/battle/displays/EventDisplays.h"

#include "content/battle/MissionType.h"
#include "content/events/GameplayEventData.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "ui/battle/displays/Compass.h"
#include "ui/battle/displays/InGameInfo.h"
#include "ui/battle/displays/Score.h"
#include "ui/battle/displays/Timer.h"

namespace Game::UI::GameScreenComponents {

REFLECT(EventDisplays, Engine::Component, FIELD(_missionType), FIELD(_compassPointerTemplate, Engine::MayBeMissing),
        FIELD(_scoresDisplayTemplate, Engine::MayBeMissing), FIELD(_inGameInfoDisplayTemplate, Engine::MayBeMissing),
        FIELD(_inGameTimerDisplayTemplate, Engine::MayBeMissing), FIELD(_goals), FIELD(_about), FIELD(_aboutRoyale))

const EventDisplays* EventDisplays::Of(const IBattleManagerModule& module) {
    const auto* component = dynamic_cast<const Engine::Component*>(&module);
    return component ? component->GetComponent<EventDisplays>() : nullptr;
}

const LevelData::Goals& EventDisplays::GoalsOf(const LevelData& level, const GameplayEventData* event) {
    if (!event)
        return level.goals;
    for (const BattleManagerModuleBehaviour* module : event->BattleModules())
        if (const EventDisplays* displays = Of(*module);
            displays && displays->_missionType == level.missionType && !displays->_goals.gangGoalDescription1.empty())
            return displays->_goals;
    return level.goals;
}

std::string EventDisplays::AboutOf(MissionType mission, const GameplayEventData* event) {
    const auto about = mission == MissionType::BattleRoyale ? &EventDisplays::_aboutRoyale : &EventDisplays::_about;
    if (event && (mission == MissionType::BattleRoyale || HasSides(mission)))
        for (const BattleManagerModuleBehaviour* module : event->BattleModules())
            if (const EventDisplays* displays = Of(*module);
                displays && module->IsFor(mission) && !(displays->*about).empty())
                return displays->*about;
    return {};
}

} // namespace Game::UI::GameScreenComponents
