#pragma once

#include "battle/BattleManagerModule.h"
#include "content/battle/LevelData.h"

namespace Game {
class GameplayEventData;
}

namespace Game::UI::GameScreenComponents {

class AbstractCompassPointer;
class AbstractInGameInfoDisplay;
class AbstractInGameTimerDisplay;
class AbstractScoresDisplay;

// What an event shows in place of a mode's own displays. It stands beside the battle module that changes the mode.
class EventDisplays : public Engine::Component {
    REFLECTED(EventDisplays)

public:
    // Null unless a module of this battle brings one for the mode.
    template <class Display>
    static const Display* Find(MissionType mission, Display* EventDisplays::* display) {
        for (const IBattleManagerModule* module : BattleManager::Instance()->ActiveModules())
            if (const EventDisplays* displays = Of(*module); displays && displays->_missionType == mission)
                return displays->*display;
        return nullptr;
    }

    // What a match is about: the event's word, where it changes that. Null: there is none.
    static const LevelData::Goals& GoalsOf(const LevelData& level, const GameplayEventData* event);
    // What else there is to do in matches of this kind. A key; empty: nothing.
    static std::string AboutOf(MissionType mission, const GameplayEventData* event);

    AbstractCompassPointer* _compassPointerTemplate = nullptr;
    AbstractScoresDisplay* _scoresDisplayTemplate = nullptr;
    AbstractInGameInfoDisplay* _inGameInfoDisplayTemplate = nullptr;
    AbstractInGameTimerDisplay* _inGameTimerDisplayTemplate = nullptr;

private:
    static const EventDisplays* Of(const IBattleManagerModule& module);

    MissionType _missionType{};
    LevelData::Goals _goals;          // signs stay the level's
    std::string _about, _aboutRoyale; // for two teams, and on the island
};

} // namespace Game::UI::GameScreenComponents
