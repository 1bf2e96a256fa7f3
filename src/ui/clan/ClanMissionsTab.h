#pragma once

#include "social/clan/Clan.h"
#include "ui/framework/ListScreenTab.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class AsynchronousImage;
class FormattedTimer;

// A mission of the clan, as the server last told it. Until it tells more, time and progress go on by themselves.
struct ClanMissionItemData : IAlertableScrollItem {
    bool HasAlert() const override { return clanMission.state == Meta::ClanMission::State::Ready; }
    int TimeLeft() const;
    int Progress() const;

    const ClanMissionData* mission = nullptr;
    Clan::ClanMission clanMission;
    bool isAllHeroesOnMission = false; // on this one or another
};

class ClanMissionScrollItemView : public InfiniteScrollItemView<ClanMissionItemData> {
    REFLECTED(ClanMissionScrollItemView)

public:
    void OnInit() override;
    void UpdateView() override;

protected:
    void OnDataSet(ClanMissionItemData* data) override;

private:
    void ShowState();
    void ShowProgress();
    void OnClick();
    Engine::Routine Act();
    static void ClaimMissionReward(const ClanMissionData& mission);

    Engine::Button* _button = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    AsynchronousImage* _missionImage = nullptr;
    Engine::UIText* _clanRewardLabel = nullptr;
    Engine::UIText* _personalRewardLabel = nullptr;
    Engine::SceneObject* _doubler = nullptr; // while the reward waits
    Engine::UIText* _doublerLabel = nullptr; // while the reward waits
    Engine::SceneObject* _clubPass = nullptr;
    Engine::UIText* _clubPassLabel = nullptr;
    Engine::SceneObject* _progressBar = nullptr;
    Engine::UIImage* _progressBarImage = nullptr;
    Engine::UIText* _progressBarLabel = nullptr;
    Engine::SceneObject* _timerGroup = nullptr;
    Engine::UIText* _timerLabel = nullptr;
    Engine::SceneObject* _noOperatorsLabel = nullptr;
    Engine::SceneObject* _missionFailedGroup = nullptr;
    Engine::SceneObject* _claimButton = nullptr;
    Engine::SceneObject* _actionButton = nullptr; // to send heroes or take them back
    Engine::UIText* _actionButtonLabel = nullptr;
    Engine::SceneObject* _isNewMissionAlert = nullptr;
    Engine::Graphic* _border = nullptr;

    bool _isWaitingAnimation = false; // of the button, which was pressed
    double _lastUpdateTime = 0;
};

// The missions that the clan has now.
class ClanMissionsTab : public ListScreenTab {
    REFLECTED(ClanMissionsTab)

public:
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateTab() override;
    void UpdateTimer() const; // which is seen from the other tabs, too
    void OnClanChanged() override;

protected:
    std::vector<ScrollRecord> GetItemsData() override;

private:
    FormattedTimer* _timer = nullptr; // until there are others
    Engine::SceneObject* _missionsDoneGroup = nullptr;

    bool _isClanMissionsRequested = false; // since they ran out
};

} // namespace Game::UI
