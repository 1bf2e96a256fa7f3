#pragma once

#include "engine/math/Vector.h"
#include "ui/battle/GameScreenComponent.h"

namespace Engine {
class RectTransform;
}

namespace Game::UI::GameScreenComponents {

class BattleLog;

// A column of messages. It closes up whenever one of them comes or goes.
class GameScreenLogPanel : public GameScreenComponent {
    REFLECTED(GameScreenLogPanel)

public:
    class GameScreenLogPanelComponent : public GameScreenComponent {
        REFLECTED(GameScreenLogPanelComponent)

    public:
        virtual bool IsActive() const = 0; // it takes room
        Engine::RectTransform& RectTransform() const;

    protected:
        GameScreenLogPanelComponent() = default;
    };

    struct GameModeSettings {
        REFLECTED_RECORD(GameModeSettings)
        MissionType missionType = MissionType::Undefined;
        Engine::Vector2 position;
        int logsPoolSize = 0; // lines of the battle log
    };
    struct LogPanelComponent {
        REFLECTED_RECORD(LogPanelComponent)
        GameScreenLogPanelComponent* component = nullptr;
        float spacing = 0; // above it
    };

    void Init() override;
    void OnScreenEnable(Character* target) override;

private:
    void OnMemberUpdate(GameScreenComponent&) { OnUpdate(); }
    void OnUpdate();
    void Restack(float share) const;

    std::vector<GameModeSettings> _gameModeSettings;
    std::vector<LogPanelComponent> _components; // from the top
    float _shiftTime = 0.2f;                    // seconds
};

} // namespace Game::UI::GameScreenComponents
