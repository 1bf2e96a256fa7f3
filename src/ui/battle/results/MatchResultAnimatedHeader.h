#pragma once

#include "engine/math/Color.h"
#include "engine/routine/Routine.h"
#include "engine/scene/Component.h"

#include <string>

namespace Engine {
class UIText;
}

namespace Game::UI {

// Takes over where the battle's own title of the result goes: the same words rise to the top of the screen. Then it may
// tell how the player's rating changed.
class MatchResultAnimatedHeader : public Engine::Component {
    REFLECTED(MatchResultAnimatedHeader)

public:
    // They choose the title; it rises when the battle's has gone.
    void ShowVictory();
    void ShowDefeat(int place = 0);     // which it tells instead, where everybody fought for himself
    void StartMatchResultUpAnimation(); // without waiting for that
    bool HasTitle() const { return _currentMatchResultEffect; }
    bool IsShown() const;
    bool IsBusy() const { return _isBusy; }
    void Cleanup();

    // Place the effect for a rise, a fall or no change; it is seen once the title is up.
    void ShowProgressEffect(int delta);
    void ShowProgressEffectEnd() const; // once more, as the value has its last number
    void SetProgressValue(int value);
    void SetProgressDefaultValue();

    // Kits are opened over the same place.
    void DisableEffectForKitOpening();
    void EnableEffectAfterKitOpening();

    void Awake() override;

private:
    Engine::SceneObject& InitResultSceneObject(const Engine::SceneObject& source) const;
    void Choose(Engine::SceneObject& effect, const std::string& title, const Engine::Color& color);
    void OnMatchResultEffectHidden() { StartMatchResultUpAnimation(); }
    Engine::Routine AnimateMatchResultUpRoutine();
    static void SetShown(Engine::SceneObject* part, bool isShown);

    Engine::Transform* _fxBackground = nullptr; // the titles' place
    float _animationTime = 2;                   // seconds
    // The rating's change.
    Engine::SceneObject* _progressUpFx = nullptr;
    Engine::SceneObject* _progressDownFx = nullptr;
    Engine::SceneObject* _progressZeroFx = nullptr;
    Engine::SceneObject* _progressValueGroup = nullptr;
    Engine::UIText* _progressValueLabel = nullptr;
    Engine::SceneObject* _victoryResultTemplate = nullptr;
    Engine::SceneObject* _defeatResultTemplate = nullptr;
    float _matchResultFxPositionY = 3.6f; // to which it rises
    Engine::Color _victoryRatingProgressColor = Engine::Color::White();

    Engine::SceneObject* _victoryResultEffect = nullptr;
    Engine::SceneObject* _defeatResultEffect = nullptr;
    Engine::SceneObject* _currentMatchResultEffect = nullptr;
    Engine::SceneObject* _currentProgressEffect = nullptr;
    int _prevProgressValue = 0;
    bool _isBusy = false;
};

} // namespace Game::UI
