/*
 * Gathers a squad in a lobby before a zombie match. GetGroupPlayers turns the group's data into
 * plain Player records, and a slot draws one such record through SetData. A slot remembers whom it
 * showed last and whether it is taken, so a change in the group needn't move the players who stay.
 * The widget pointers start as null and have to be filled before a group can be drawn.
 */
#pragma once

#include "content/look/RenderDisplayData.h"
#include "ui/framework/AbstractScreen.h"

#include <array>
#include <memory>
#include <optional>

namespace Engine {
class Button;
class UIText;
} // namespace Engine

namespace Meta {
struct GroupInfo;
}

namespace Game::UI {

class AsynchronousRawImage;
class CustomCanvasGroup;
class DynamicCharactersRenderCaptureWrapper;
class RenderSceneInteractionsZombieModeLobby;
class ZombieModePassPanel;
class ZombieModeRewardsPanel;

// Where a squad of up to three gathers before it goes down to the zombies.
class ZombieModeScreen : public AbstractScreen {
    REFLECTED(ZombieModeScreen)

public:
    static constexpr std::size_t MAX_GROUP_SIZE = 3;

    // One of the squad, somebody who was invited, or a free place.
    struct Player {
        bool isLocal = false;
        bool isMember = false;
        bool isLeader = false;
        bool isReady = false;
        std::string name;
        std::string playerId;
    };
    struct PlayerSlot {
        REFLECTED_RECORD(PlayerSlot)
        void SetData(const Player& player);

        Engine::UIText* _playerNameLabel = nullptr;
        CustomCanvasGroup* _addFriendIndicatorCanvasGroup = nullptr;
        CustomCanvasGroup* _firendInvitedIndicatorCanvasGroup = nullptr;
        CustomCanvasGroup* _readyIndicator = nullptr;
        CustomCanvasGroup* _crown = nullptr;
        Engine::Button* _crownButton = nullptr; // the whole place

        std::string playerId; // who was shown last
        bool isTaken = false;
    };

    ZombieModeScreen();
    // Has to be defined in the source file: _renderCaptureWrapper is a unique_ptr to a type that
    // is only declared here, and deleting it needs the whole type.
    ~ZombieModeScreen() override;

    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnHomeButtonClicked() override;

private:
    void ShowOperationInfoMessage();
    void ShowHeroes();
    // The optional may be empty, so having no group at all is a case to handle too.
    void OnGroupChanged(const std::optional<Meta::GroupInfo>& group);
    // Gives three records even for a group of one, so free places must be told by what a record
    // holds and not by the count.
    static std::array<Player, MAX_GROUP_SIZE> GetGroupPlayers(const Meta::GroupInfo& group);
    // Whoever has a place keeps it.
    void TryTakePlayerSlot(const Player& player);
    void LeaveZombieLobby();
    static void GoToStartScreen(bool hasAnswer);

    Engine::Button* _captionInfoButton = nullptr;
    AsynchronousRawImage* _heroesView = nullptr;
    std::vector<PlayerSlot> _playerSlots;
    ZombieModeRewardsPanel* _rewardsPanel = nullptr;
    float _characterFadeTime = 0.2f;
    ZombieModePassPanel* _passPanel = nullptr;
    Engine::Button* _questsButton = nullptr;
    Engine::Button* _leadersButton = nullptr;

    std::unique_ptr<DynamicCharactersRenderCaptureWrapper> _renderCaptureWrapper;
    std::vector<RenderCharacterDisplayData> _charactersDisplayData;
    RenderSceneInteractionsZombieModeLobby* _sceneInteractions = nullptr;
    bool _leaving = false;
    int _zombieModeEndTime = 0;
};

} // namespace Game::UI
