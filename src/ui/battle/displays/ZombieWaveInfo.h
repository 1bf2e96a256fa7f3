#pragma once

#include "ui/battle/GameScreenComponent.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class ZombieModeGameLogic;
class ZombieQuestData;
} // namespace Game

namespace Game::UI {
class CustomCanvasGroup;
}

namespace Game::UI::GameScreenComponents {

// How the fight against the zombies stands: the floor, the time, what is left of the wave or the seconds to the next
// one, and the floor's quest.
class ZombieWaveInfo : public GameScreenComponent {
    REFLECTED(ZombieWaveInfo)

public:
    struct StateView {
        REFLECTED_RECORD(StateView)
        void SetActive(bool enabled, bool immediately);
        void SetDescription(const std::string& text);

        Engine::UIText* _label = nullptr;
        CustomCanvasGroup* _rootCustomCanvasGroup = nullptr;
    };
    // Shows one of its three views, by how the quest stands.
    struct CurrentQuestView {
        REFLECTED_RECORD(CurrentQuestView)
        void Init();
        void UpdateData(const ZombieModeGameLogic& logic);
        void UpdateState(const ZombieModeGameLogic& logic, bool immediately);

        CustomCanvasGroup* _rootCustomCanvasGroup = nullptr;
        StateView _missionActiveStateView;
        StateView _missionCompleteStateView;
        StateView _missionFailedStateView;
        const ZombieQuestData* _zombieQuestData = nullptr;
        int _secondsLeft = -1; // that are told
    };

    void Init() override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    void ShowWave(const ZombieModeGameLogic& logic);
    void ShowZombiesLeft(const ZombieModeGameLogic& logic);
    Engine::Routine UpdateSecondaryZombieCountSlider();

    Engine::UIText* _zombieWaveText = nullptr;
    Engine::SceneObject* _zombieCountRoot = nullptr;
    Engine::UIText* _zombieCountText = nullptr;
    Engine::UIImage* _zombieCountSlider = nullptr;          // what is left
    Engine::UIImage* _zombieCountSecondarySlider = nullptr; // what has just fallen, behind it
    Engine::SceneObject* _waveTimerRoot = nullptr;
    Engine::UIText* _nextWaveInLabel = nullptr;
    Engine::UIText* _floorProgressTimeLabel = nullptr;
    float _zombieCountUpdateSpeed = 3;    // percent for each frame
    float _zombieCountUpdateDelay = 0.4f; // seconds
    CurrentQuestView _currentQuestView;

    float _prevZombiesLeft = -1;
    int _prevWave = -1;
    int _floorSeconds = -1, _nextWaveSeconds = -1; // that are shown
    Engine::RoutineHandle _updatingZombieCount;
};

} // namespace Game::UI::GameScreenComponents
