#pragma once

#include "session/Choices.h"
#include "ui/battle/GameScreenComponent.h"

namespace Engine {
class CanvasGroup;
class UIText;
} // namespace Engine

namespace Game::UI {
class CustomCanvasGroup;
class LoadoutPreset;
class LoadoutPresetsGroup;
} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

class GameCameraPostEffectControl;
class KillerView;

// Counts the seconds until the player is back, and lets him choose with which loadout.
class RespawnInfo : public GameScreenComponent {
    REFLECTED(RespawnInfo)

public:
    void Init() override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGameOver() override { _gameOver = true; }
    void OnScreenDisable() override;

private:
    bool IsWanted() const;
    void ProcessSelectPresetStarted(const PresetChoice& data);
    void ProcessHeroesInUseUpdated() { RefreshOperatorsLocks(false); }
    void ProcessPresetClick(LoadoutPreset& preset);
    void RefreshOperatorsLocks(bool immediately);
    void RefreshOperatorsUltimates() const;

    float _showDelay = 1; // seconds after the death
    CustomCanvasGroup* _canvasGroup = nullptr;
    LoadoutPresetsGroup* _loadoutPresets = nullptr;
    Engine::CanvasGroup* _choiceGroup = nullptr; // of the loadouts
    Engine::UIText* _respawnDelayLabel = nullptr;
    KillerView* _killerView = nullptr;
    GameCameraPostEffectControl* _postEffectControl = nullptr;
    float _blurValue = 0.5f, _fadeValue = 0.5f; // of the battle behind it

    int _currentPresetIndex = 0;
    KillerData _killerData;
    bool _isChoiceNew = false; // what can be chosen isn't shown yet
    bool _isKillerShown = false;
    bool _gameOver = false;
    float _timer = 0;      // seconds for which it has been wanted
    float _arrowsTime = 0; // for which he has held arrow keys in this life
    int _shownSeconds = -1;
};

} // namespace Game::UI::GameScreenComponents
