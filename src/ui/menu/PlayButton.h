#pragma once

#include "engine/base/Function.h"
#include "meta/messages/SocialRecords.h"
#include "ui/widgets/layout/RootUIElement.h"

#include <optional>
#include <string_view>

namespace Engine {
class Button;
class Canvas;
class Graphic;
class GraphicRaycaster;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::Competition {
class CompetitionInfo;
}

namespace Game::UI {

class CustomCanvasGroup;

// The large button above those menus that want it. It leads into a match, or says that the player is ready for one with
// his squad, whose members it shows.
class PlayButton : public RootUIElement {
    REFLECTED(PlayButton)

public:
    // What needs the meta server and can't be done with the squad of ordinary matches; the player may leave that.
    static void PerformAfterGroupCheck(const Engine::Action<>& action);
    // Once he means it: from their lobby. Whoever leaves somebody behind is asked.
    static void LeadToZombies();
    // The match that the player has left goes on without him, and he may look for another one.
    static void GiveUpMatch(const Engine::Action<>& then = {});

    void Activate(bool flag, bool isFriendsButtonInteractable);
    void UpdateGroup(const std::optional<Meta::GroupInfo>& group);

    void Awake() override;
    // Follows the screen that is shown.
    void Update() override;

private:
    void UpdateColors();
    void UpdateLabels();
    void UpdateAlerts();
    void OnMainButtonClick();
    void OnGroupButtonClick();
    static void OnZombieModeButtonClick();
    void OnCompetitionButtonClick();
    static void OnNextModeButtonClick();
    static void AskToLeaveGroup(const Engine::Action<>& action);
    static void LeaveGroup(const Engine::Action<>& action);

    Engine::Button* _mainButton = nullptr;
    Engine::UIText* _label = nullptr;
    Engine::UIText* _noteLabel = nullptr; // what it brings, or who waits for whom
    Engine::UIImage* _image = nullptr;
    Engine::Sprite* _activeSprite = nullptr;
    Engine::Sprite* _inactiveSprite = nullptr;
    std::vector<Engine::Graphic*> _effects; // that glow while it leads to a match
    Engine::Canvas* _canvas = nullptr;
    Engine::GraphicRaycaster* _raycaster = nullptr;
    Engine::Button* _groupButton = nullptr;
    CustomCanvasGroup* _friendAlertGroup = nullptr; // somebody waits for an answer
    std::vector<Engine::UIImage*> _groupIndicators; // one for each seat
    Engine::Sprite* _emptyGroupIndicatorSprite = nullptr;
    Engine::Sprite* _activeGroupIndicatorSprite = nullptr; // of those who are ready
    Engine::Sprite* _inactiveGroupIndicatorSprite = nullptr;
    Engine::SceneObject* _waitForReadyResponceGroup = nullptr; // in place of the text
    // Beside it stands one of these.
    Engine::Button* _zombieModeButton = nullptr;  // while its season is on
    Engine::Button* _competitionButton = nullptr; // of the battle royale, while one runs
    Engine::Button* _nextModeButton = nullptr;    // tells of the one that comes next
    Engine::UIText* _nextModeLabel = nullptr;
    Engine::SceneObject* _aloneSign = nullptr; // on it, for whoever would have to leave his squad
    Engine::Button* _giveUpButton = nullptr;   // while a match that he has left goes on
    Competition::CompetitionInfo* _competitionInfo = nullptr;
};

} // namespace Game::UI
