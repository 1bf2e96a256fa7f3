#pragma once

#include "engine/math/Color.h"
#include "engine/math/Rect.h"
#include "ui/battle/SignRoom.h"
#include "ui/battle/displays/ModeDisplayHolder.h"

#include <optional>
#include <set>
#include <string>

namespace Engine {
class Animator;
class CanvasGroup;
class UIText;
} // namespace Engine

namespace Game {
class TeamDeathmatchGameLogic;
}

namespace Game::UI {
class FadeGroup;
}

namespace Game::UI::GameScreenComponents {

// Tells what a mode wants of the player: by a line that stays, and by larger messages that pop up.
class AbstractInGameInfoDisplay : public Engine::Component {
    REFLECTED(AbstractInGameInfoDisplay)

public:
    virtual void Initialize();
    virtual void ManualUpdate(Character& target, bool immediately) = 0;
    // The line stands in one of the two, by whether the player is out.
    virtual void UpdateParent(Engine::RectTransform& inGameGroup, Engine::RectTransform& respawnGroup);
    virtual void ResetParent();

    // Hides everything while there is nothing to tell, such as after the end. False then.
    bool UpdateActiveState(const Character* target, bool isScreenDisabled);

    // At the start, when a mate has the hero whom he chose. The mode's own message comes first.
    void TellOtherHero(const Character& target);

    const Engine::UIText& Line() const { return *infoLabel; }
    Engine::RectTransform& LineRoot() const;
    Engine::Vector2 LinePlace() const { return {0, _infoRise}; } // of its root, while there is room
    virtual bool IsLineFixed() const { return false; }           // as it is a part of something else
    // Long enough for a free place.
    bool HasWaited() const;
    const Engine::UIText& PopupMessage() const { return *mainMessageLabel; }

    Engine::Event<AbstractInGameInfoDisplay&> onShowStarted, onShowEnded; // of the line

protected:
    AbstractInGameInfoDisplay() = default;

    // A message that is there already stays as it is.
    void ShowInfo(std::string message, bool indefinitely);
    // The same for a text's key, which stays until another one comes, and perhaps for that of a second line. False when
    // it was there. Both are members of the display.
    bool ShowInfoText(std::string_view key, std::string_view secondKey = {});
    // And nobody whom he watches, so that he may be spoken to.
    static bool IsPlayer(const Character* character);
    // To which all is said. A spectator's stays, whomever he follows.
    static TeamId SideOf(const Character& target);
    // As everything of that team has it.
    const Engine::Color& ColorOf(TeamId team, const Character& target) const;
    // The line has the colour of his side; without one its own.
    void ShowDoer(const Character* doer, const Character& target);
    void HideInfo();
    void ShowPopupMessage(std::string message, bool force);
    void HidePopupMessage();
    bool IsPopupShown() const;
    virtual void HideCustomizedTexts() const {} // what a mode shows besides
    void SetPopupMessageColor(const Engine::Color& color);

    Engine::UIText* infoLabel = nullptr;
    Engine::Color _allyColor{0.5f, 0.8f, 1, 1}, _enemyColor{1, 0.58f, 0.18f, 1};

private:
    Engine::Routine InfoRoutine(bool indefinitely);
    void FitInfo();
    void FadeReadInfo();

    Engine::Animator* _animator = nullptr; // shows the popup by its triggers "Show" and "Hide"
    FadeGroup* infoFadeGroup = nullptr;
    float infoMessageDisplayDuration = 5; // seconds
    float _readingTime = 0;               // seconds after which a line that stays is gone all the same; 0: never
    float _infoRise = 0;                  // above the usual place, where the scores leave room
    Engine::UIText* mainMessageLabel = nullptr;

    std::string infoMessage, mainMessage;
    std::string_view _infoKey, _secondInfoKey; // of the line
    Engine::RoutineHandle infoRoutine;
    Engine::CanvasGroup* _infoOpacity = nullptr;     // without one it stays as it is
    float _infoAge = 0;                              // seconds in which it could be read
    float _infoWait = 0;                             // seconds in which somebody stood behind it
    std::set<std::string> _knownInfos;               // that were read
    Engine::Transform* _defaultInfoParent = nullptr; // the line's parent at the start
};

// Names the one player of the other team who is worth more, and warns whoever is that himself.
class TeamDeathmatchInGameInfoDisplay : public AbstractInGameInfoDisplay {
    REFLECTED(TeamDeathmatchInGameInfoDisplay)

public:
    // Keys.
    struct PopupMessages {
        REFLECTED_RECORD(PopupMessages)
        std::string playerIsPriorityTarget;
    };
    struct InfoMessages {
        REFLECTED_RECORD(InfoMessages)
        std::string respawnScreen, playerIsPriorityTarget, enemyPriorityTargetAlive, noPriorityTarget;
    };

    void ManualUpdate(Character& target, bool immediately) override;

protected:
    // The key of what is said to whoever is hunted, and perhaps has somebody to hunt.
    virtual std::string_view HuntedMessage(bool isHunting) const { return _infoMessages.playerIsPriorityTarget; }

private:
    PopupMessages _popupMessages;
    InfoMessages _infoMessages;

    bool _isHunted = false; // the player, as far as he was told
};

// Tells also when the next kill wins, and whoever is hunted whether the other team has such a player, too.
class HuntInGameInfoDisplay : public TeamDeathmatchInGameInfoDisplay {
    REFLECTED(HuntInGameInfoDisplay)

public:
    void ManualUpdate(Character& target, bool immediately) override;

protected:
    std::string_view HuntedMessage(bool isHunting) const override;

private:
    std::string _onlyTargetMessage, _overtimeMessage; // keys
};

// Holds the display of the mode.
class InGameInfo : public ModeDisplayHolder<AbstractInGameInfoDisplay> {
    REFLECTED(InGameInfo)

public:
    void SetCustomInfoDisplay(const AbstractInGameInfoDisplay& displayTemplate) { SetDisplay(displayTemplate); }
    // What the line below the score covers, and the room of the message that has popped up, from the middle of the
    // canvas.
    std::optional<Engine::Rect> ShownLine() const;
    std::optional<Engine::Rect> ShownMessage() const;

    void OnScreenEnable(Character* target) override;
    void OnScreenDisable() override;

protected:
    const AbstractInGameInfoDisplay* FindTemplate(MissionType mission) const override;
    void Initialize(AbstractInGameInfoDisplay& display) override;
    void Drive(AbstractInGameInfoDisplay& display, Character* target, bool immediately) override;
    void Release(AbstractInGameInfoDisplay& display) override { display.ResetParent(); }

private:
    void PassShowStarted(AbstractInGameInfoDisplay&) { OnShowStarted.Raise(*this); }
    void PassShowEnded(AbstractInGameInfoDisplay&) { OnShowEnded.Raise(*this); }

    Engine::RectTransform* _infoLabelInGameGroupParent = nullptr;
    Engine::RectTransform* _infoLabelRespawnGroupParent = nullptr;

    void AskForLine(const AbstractInGameInfoDisplay& display);

    bool _isScreenDisabled = false;
    SignRoom::Sign _line;
    std::string _placedLine; // its text
};

} // namespace Game::UI::GameScreenComponents
