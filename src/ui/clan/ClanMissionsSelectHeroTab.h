#pragma once

#include "config/ids/Ids.h"
#include "ui/framework/ListScreenTab.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <array>
#include <set>

namespace Engine {
class UIText;
} // namespace Engine

namespace Game {
class ClanMissionData;
class HeroData;
} // namespace Game

namespace Game::UI {

class MultiFillBar;
class StaticOperatorRenderer;

// One of the player's heroes, and what he would do for a mission.
struct ClanMissionHero {
    bool IsFree() const;
    bool IsOnThisMission() const;

    const HeroData* heroData = nullptr; // null for a place without anybody
    const ClanMissionData* clanMissionData = nullptr;
    bool canBeChosen = true; // free ones and others can't be chosen together
    bool isChosen = false;
    bool isChoosing = false; // somebody is chosen
    Engine::Action<Data::HeroId> onElementClick;
};

class ClanMissionSelectHeroElement : public Engine::Component {
    REFLECTED(ClanMissionSelectHeroElement)

public:
    void SetData(const ClanMissionHero& data, bool isFirst);

    void Awake() override;

private:
    Engine::Button* _selectionButton = nullptr;
    StaticOperatorRenderer* _heroView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _efficiencyLabel = nullptr;
    MultiFillBar* _efficiencyBar = nullptr;
    Engine::SceneObject* _checkmarkRoot = nullptr;
    Engine::SceneObject* _checkmark = nullptr;
    Engine::SceneObject* _missionStatus = nullptr;
    Engine::UIText* _missionStatusLabel = nullptr;
    Engine::SceneObject* _fade = nullptr;
    Engine::Graphic* _border = nullptr;

    ClanMissionHero _data;
};

// A row of the list.
class ClanMissionsSelectHeroItemView : public InfiniteScrollItemView<const std::array<ClanMissionHero, 3>> {
    REFLECTED(ClanMissionsSelectHeroItemView)

protected:
    void OnDataSet(const std::array<ClanMissionHero, 3>* data) override;

private:
    std::vector<ClanMissionSelectHeroElement*> _clanMissionSelectHeroElements;
};

// Whom the player sends to a mission, or takes back from any. The first one that he chooses decides which of both.
class ClanMissionsSelectHeroTab : public ListScreenTab {
    REFLECTED(ClanMissionsSelectHeroTab)

public:
    void SetData(const ClanMissionData& mission) { missionData = &mission; }

    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateTab() override;
    void OnDataChanged() override;
    void OnBackButtonClicked() override;

protected:
    std::vector<ScrollRecord> GetItemsData() override;

private:
    enum class State : std::uint8_t { NoOneChosen, SendOnMission, ReturnFromMission };

    State GetState() const;
    // Those that can be chosen with one press: who is free, or who is on this mission.
    std::vector<Data::HeroId> AllToSelect() const;
    void OnElementClick(Data::HeroId heroId);
    void OnSelectAllButtonClick();
    void OnSendButtonClick();
    void OnReturnButtonClick();
    void Clear();
    void ShowState();

    Engine::SceneObject* _header = nullptr; // the screen's tabs and title, hidden meanwhile
    Engine::SceneObject* _titleHeader = nullptr;
    Engine::UIText* _title = nullptr;
    Engine::UIText* _tooSlowLabel = nullptr; // all missions would end before it is done
    Engine::Button* _sendButton = nullptr;
    Engine::Button* _returnButton = nullptr;
    Engine::UIText* _helpLabel = nullptr;
    Engine::Button* _selectAllButton = nullptr;
    Engine::SceneObject* _selectAllCheckmark = nullptr;
    Engine::UIText* _selectAllHelpLabel = nullptr;

    const ClanMissionData* missionData = nullptr;
    std::set<int> _selectedHeroes;
    bool _isSending = false; // they are all free, or else all on missions
};

} // namespace Game::UI
