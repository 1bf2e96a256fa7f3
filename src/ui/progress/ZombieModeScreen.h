#pragma once

#include "ui/framework/AbstractScreen.h"
#include "ui/framework/ScreenView.h"

namespace Engine {
class Button;
}

namespace Game::UI {

class AsynchronousRawImage;
class CustomText;
class DynamicCharactersRenderCaptureWrapper;
class RenderSceneInteractionsZombieModeLobby;

// A seat of the squad.
class ZombieModePlayerSlot : public Engine::Component {
    REFLECTED(ZombieModePlayerSlot)

public:
    struct Player {
        bool isMember = false, isLeader = false, isReady = false;
        std::string name; // empty for a free seat
        std::string playerId;
    };

    void SetData(const Player& player);
    const std::string& PlayerId() const { return _playerId; }

    Engine::Button* inviteButton = nullptr;

private:
    CustomText* _playerNameLabel = nullptr;
    Engine::SceneObject* _firendInvitedIndicator = nullptr;
    Engine::SceneObject* _readyIndicator = nullptr;
    Engine::SceneObject* _crown = nullptr;

    std::string _playerId;
};

// How often the player may go in; without a pass, how he gets the next one.
class ZombieModePassPanel : public AbstractScreenView {
    REFLECTED(ZombieModePassPanel)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentUpdate() override;
    void OnDataChanged() override;

private:
    void OnBuyPassButtonClick();
    // By an advertisement. The countdown then runs to its new end.
    void OnSpeedUpNewPassButtonClick();
    int ShownSecondsUntilNewPass() const;

    Engine::Button* _playZombieModeButton = nullptr;
    CustomText* _playButtonLabel = nullptr;
    Engine::SceneObject* _quietFace = nullptr; // over its own, while a press takes back that he is ready
    Engine::SceneObject* _waitForReadyResponceGroup = nullptr;
    CustomText* _attemptsCounterLabel = nullptr;
    Engine::SceneObject* _buyPassPanel = nullptr;
    Engine::Button* _buyPassButton = nullptr;
    CustomText* _priceLabel = nullptr;
    CustomText* _newPassTimerLabel = nullptr;
    Engine::Button* _speedUpNewPassButton = nullptr;
    CustomText* _speedUpLabel = nullptr;

    int _jump = 0; // seconds that an advertisement took off
    double _jumpTime = 0;
    double _playableFrom = 0; // by keys that aren't led there
};

// Where a squad gathers before it goes among the zombies. Without a season it closes.
class ZombieModeScreen : public AbstractScreen {
    REFLECTED(ZombieModeScreen)

public:
    static constexpr int MAX_GROUP_SIZE = 3;

    ZombieModeScreen();
    ~ZombieModeScreen() override;

    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnDataChanged() override;
    void OnPlayButtonClicked() override;
    void OnHomeButtonClicked() override;
    void OnBackButtonClicked() override { OnHomeButtonClicked(); }

    // They don't play here.
    static bool IsSquadForOtherMatches();

private:
    void ShowOperationInfoOnce() const;
    void ShowHeroes();
    void OnGroupChanged();
    void LeaveZombieLobby();

    std::vector<ZombieModePlayerSlot*> _playerSlots; // the player's own first
    AsynchronousRawImage* _heroesView = nullptr;
    std::string _alternateIdlePoseName;
    std::vector<Data::HeroSkinId> _mateSkins; // in which they stand in the level
    float _characterFadeTime = 0.2f;          // seconds
    Engine::Button* _captionInfoButton = nullptr;
    Engine::Button* _questsButton = nullptr;
    Engine::Button* _leadersButton = nullptr;
    Engine::Button* _giveUpButton = nullptr; // while a match that he has left goes on

    std::unique_ptr<DynamicCharactersRenderCaptureWrapper> _renderCaptureWrapper;
    RenderSceneInteractionsZombieModeLobby* _sceneInteractions = nullptr;
    bool _leaving = false;
};

} // namespace Game::UI
