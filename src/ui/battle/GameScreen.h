#pragma once

#include "engine/base/Event.h"
#include "engine/object/Ref.h"
#include "ui/framework/AbstractScreen.h"

#include <string_view>
#include <vector>

namespace Engine {
class Button;
class AudioMixerGroup;
class CanvasGroup;
class RectTransform;
} // namespace Engine

namespace Meta {
struct GroupInfo;
struct MatchDoneEvent;
} // namespace Meta

namespace Game {
class Character;
class GameCamera;
struct MatchInfo;
} // namespace Game

namespace Game::UI {

class CustomCanvasGroup;
class GameResultTable;

namespace GameScreenComponents {
class ActionButtonsComponent;
class CharactersIcons;
class Compass;
class GameScreenComponent;
class HeroEmotionsWheelComponent;
class InGameInfo;
class RoundResult;
class Score;
class ScreenJoystick;
class SignRoom;
class SpectatorController;
class Timer;
} // namespace GameScreenComponents

// The screen of a battle. It owns the camera and everything that is shown over the battle, and keeps both at the
// character whom the player controls.
class GameScreen : public AbstractScreen {
    REFLECTED(GameScreen)

public:
    // The one that woke last; null when there is none.
    static GameScreen* Instance();
    // Where there are no menus: shows it for the battle that has begun.
    static GameScreen& OpenAlone(std::string_view templatePath);

    GameScreenComponents::ActionButtonsComponent* ActionButtons() const { return _actionButtons; }
    GameScreenComponents::CharactersIcons* CharacterIcons() const { return _charactersIcons; }
    GameScreenComponents::SignRoom* Signs() const { return _signs; }
    GameScreenComponents::Compass* Compass() const { return _compass; }
    GameScreenComponents::Score* Scores() const { return _scores; }
    GameScreenComponents::InGameInfo* InGameInfo() const { return _inGameInfo; }
    GameScreenComponents::Timer* InGameTimer() const { return _inGameTimer; }
    GameScreenComponents::ScreenJoystick* MovementStick() const { return _movementStick; }
    GameScreenComponents::ScreenJoystick* CameraStick() const { return _cameraStick; }
    GameScreenComponents::HeroEmotionsWheelComponent* Emotions() const { return _emotions; }
    Game::GameCamera* GameCamera() const { return _gameCamera; }
    // A spectator chooses whom he follows, unless he turns the camera himself.
    bool NeedsPointer() const;
    // He is out of a battle royale and was shown long enough by whom. It only goes on where a bot plays for him.
    bool HasSeenHisEnd() const;
    // Until then, when somebody eliminated him.
    bool IsReadingByWhom() const;

    void Init() override;
    // Before the screen is shown for a match. A match that this device alone decides has no document.
    void Init(const MatchInfo* matchInfo);
    void MandatoryInit() override;
    void Preload(int tabIndex, int dataId) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void LateUpdateScreen() override;
    // Leaves what is open above the battle, or else the match.
    void OnHomeButtonClicked() override;
    void OnBackButtonClicked() override { OnHomeButtonClicked(); }

    // The battle manager prepares another battle.
    void PrepareForBattle();
    // The match has its result: shows who did what.
    void ProcessMatchDoneEvent(const Meta::MatchDoneEvent& match);

    void Awake() override;
    void LateUpdate() override;

    // A spectator follows somebody of the other team than before, or the first one.
    Engine::Event<> OnSpectatorPickedTarget;

private:
    using Component = GameScreenComponents::GameScreenComponent;

    // Whom the player controls or, as a spectator, follows.
    Character* PickTarget();
    // Somebody who still fights: first whoever eliminated the last one.
    Character* PickSurvivor();
    void UpdateGameCamera(Character* target, bool immediately);
    bool IsOver() const;
    void EndFight();
    void ChooseComponents(); // those of the match's mode
    void WelcomeNewcomer() const;
    void ShowMobileSticks() const;
    void HideResultTable();
    void StopBattleSounds() const;
    void Hold(bool isHeld) const;
    void ShowSigns() const;
    void OnGroupChanged(const Meta::GroupInfo* group);

    CustomCanvasGroup* _resultBackGroup = nullptr; // stands behind the results; may be missing
    CustomCanvasGroup* _globalGroup = nullptr;     // all that goes when the match is over
    GameScreenComponents::ActionButtonsComponent* _actionButtons = nullptr;
    GameScreenComponents::CharactersIcons* _charactersIcons = nullptr;
    GameScreenComponents::SignRoom* _signs = nullptr;
    GameScreenComponents::Compass* _compass = nullptr;
    GameScreenComponents::Score* _scores = nullptr;
    GameScreenComponents::InGameInfo* _inGameInfo = nullptr;
    GameScreenComponents::Timer* _inGameTimer = nullptr;
    GameScreenComponents::ScreenJoystick* _movementStick = nullptr;
    GameScreenComponents::ScreenJoystick* _cameraStick = nullptr;
    GameScreenComponents::HeroEmotionsWheelComponent* _emotions = nullptr;
    GameScreenComponents::SpectatorController* _spectatorController = nullptr; // may be missing
    std::vector<Component*> _initFromMatchInfoComponents;
    std::vector<Component*> _components; // in the order in which they are called
    Game::GameCamera* _gameCamera = nullptr;
    float _disableDelay = 2;                              // seconds from the end of the match until all is over
    float _ownEndDuration = 6;                            // seconds for which the fallen sees by whom
    std::vector<Engine::AudioMixerGroup*> _gameplayAudio; // ends with the screen
    float _gameplayAudioDisableDelay = 1;                 // seconds in which it fades
    std::vector<Engine::CanvasGroup*> _mobileSticks;      // and what else only fingers need
    Engine::Button* _leaveButton = nullptr;
    Engine::RectTransform* _tablesRoot = nullptr;
    GameResultTable* _tableTemplate = nullptr;
    GameScreenComponents::RoundResult* _roundResult = nullptr;

    std::vector<Component*> _activeComponents; // those of this match
    bool _isGameFinished = false;
    Engine::Ref<Character> _survivor; // whom the fallen follows
    Engine::Ref<GameResultTable> _table;
};

} // namespace Game::UI
