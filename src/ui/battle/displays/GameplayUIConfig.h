/*
 * Holds, by mission type, the templates from which the battle screen's displays are made, and
 * beside them a sprite and a text key by damage type. Each config struct wraps one list of rows
 * and a lookup by mission. Callers reach them through the singleton's const accessors, so they can
 * read the lists but not change them. For the info display, InGameInfo::FindTemplate asks here
 * once the event displays have none for the mission, and ModeDisplayHolder makes an instance of
 * what it gets.
 */
#pragma once

#include "content/battle/DamageType.h"
#include "content/battle/MissionType.h"
#include "core/frame/ConfigSingleton.h"

#include <string>
#include <vector>

namespace Engine {
class Sprite;
}

namespace Game::UI::GameScreenComponents {
// Pointers to these are all that the header holds, so declarations are enough. Whoever uses a
// member of a template has to include that display's own header.
class AbstractCompassPointer;
class AbstractInGameInfoDisplay;
class AbstractInGameTimerDisplay;
class AbstractScoresDisplay;
} // namespace Game::UI::GameScreenComponents

namespace Game {

// What each mode shows in the battle screen. A mode without a row shows nothing in that place; of several rows the
// first one counts.
class GameplayUIConfig : public Utils::ConfigSingleton<GameplayUIConfig> {
    REFLECTED(GameplayUIConfig)

public:
    struct CompassPointerSettings {
        REFLECTED_RECORD(CompassPointerSettings)
        MissionType missionType = MissionType::Undefined;
        UI::GameScreenComponents::AbstractCompassPointer* pointerTemplate = nullptr;
    };
    struct InGameInfoDisplaySettings {
        REFLECTED_RECORD(InGameInfoDisplaySettings)
        MissionType missionType = MissionType::Undefined;
        // A template, not a running display: ModeDisplayHolder instantiates it and drives the
        // copy. If it is null, the holder treats the mode as one without a display and doesn't
        // search again until the screen is enabled or disabled.
        UI::GameScreenComponents::AbstractInGameInfoDisplay* inGameInfoDisplayTemplate = nullptr;
    };
    struct InGameTimerDisplaySettings {
        REFLECTED_RECORD(InGameTimerDisplaySettings)
        MissionType missionType = MissionType::Undefined;
        UI::GameScreenComponents::AbstractInGameTimerDisplay* inGameTimerDisplayTemplate = nullptr;
    };
    struct ScoresDisplaySettings {
        REFLECTED_RECORD(ScoresDisplaySettings)
        MissionType missionType = MissionType::Undefined;
        UI::GameScreenComponents::AbstractScoresDisplay* pScoresDisplayTemplate = nullptr;
    };

    // For the battle log, and for who was eliminated by it.
    struct DamageTypeImage {
        REFLECTED_RECORD(DamageTypeImage)
        DamageType damageType = DamageType::None;
        Engine::Sprite* sprite = nullptr;
        std::string name; // a key
    };

    struct CompassPointersConfig {
        REFLECTED_RECORD(CompassPointersConfig)
        UI::GameScreenComponents::AbstractCompassPointer* GetCompassPointerTemplate(MissionType mission) const;
        std::vector<CompassPointerSettings> _pointersSettings;
    };
    struct InGameInfoDisplayConfig {
        REFLECTED_RECORD(InGameInfoDisplayConfig)
        UI::GameScreenComponents::AbstractInGameInfoDisplay* GetInGameInfoDisplayTemplate(MissionType mission) const;
        std::vector<InGameInfoDisplaySettings> _inGameInfoDisplaySettings;
    };
    struct InGameTimerDisplayConfig {
        REFLECTED_RECORD(InGameTimerDisplayConfig)
        UI::GameScreenComponents::AbstractInGameTimerDisplay* GetInGameTimerDisplayTemplate(MissionType mission) const;
        std::vector<InGameTimerDisplaySettings> _inGameTimerDisplaySettings;
    };
    struct ScoresDisplayConfig {
        REFLECTED_RECORD(ScoresDisplayConfig)
        UI::GameScreenComponents::AbstractScoresDisplay* GetScoresDisplayTemplate(MissionType mission) const;
        std::vector<ScoresDisplaySettings> _scoresDisplaySettings;
    };

    // These accessors return references into the singleton, so asking in every frame copies no
    // list.
    const CompassPointersConfig& CompassPointers() const { return _compassPointers; }
    const InGameInfoDisplayConfig& InGameInfoDisplay() const { return _inGameInfoDisplay; }
    const InGameTimerDisplayConfig& InGameTimerDisplay() const { return _inGameTimerDisplay; }
    const ScoresDisplayConfig& ScoresDisplay() const { return _scoresDisplay; }
    // That of None where a type isn't listed.
    const DamageTypeImage& GetDamageTypeImage(DamageType type) const;

private:
    CompassPointersConfig _compassPointers;
    InGameInfoDisplayConfig _inGameInfoDisplay;
    InGameTimerDisplayConfig _inGameTimerDisplay;
    ScoresDisplayConfig _scoresDisplay;
    // GetDamageTypeImage returns a reference and so can't report a miss. The entry of None stands
    // in for one, which is why it has to stay in the list.
    std::vector<DamageTypeImage> _damageTypeImages; // of all but weapons; that of None first
};

} // namespace Game
