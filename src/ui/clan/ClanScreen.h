#pragma once

#include "meta/messages/ClanRecords.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/AbstractScreenTab.h"

namespace Engine {
class Button;
}

namespace Game::UI {

class ClanBrowseView;
class ClanView;

// For who has a clan: his own one, the ranking of all, and whichever he looks at.
class ClanScreen : public AbstractScreen {
    REFLECTED(ClanScreen)

public:
    void Enable(const EnableSate& state) override;
    bool CanBeReturnedTo() const override; // by who still has a clan
};

class ClanScreenMyClanTab : public AbstractScreenTab {
    REFLECTED(ClanScreenMyClanTab)

public:
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateTab() override; // who has lost his clan is led to the start
    void OnDataChanged() override;
    void OnAlertsChanged() override { HandleDataChanged(); }
    void OnClanChanged() override { OnDataChanged(); }

private:
    ClanView* _clanView = nullptr;
};

// Has no toggle: it opens by UIManager::ActivateOtherClan.
class ClanScreenOtherClanTab : public AbstractScreenTab {
    REFLECTED(ClanScreenOtherClanTab)

public:
    struct ClanViewShowInfo {
        Meta::ClanInfo clanInfo;
        bool byRespond = false;  // it has invited the player
        bool isFromList = false; // of this screen, to which the way back then leads
    };

    void SetData(const ClanViewShowInfo& data);
    bool IsFromList() const { return _data.isFromList; }

    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateTab() override;
    void OnBackButtonClicked() override;

private:
    ClanView* _clanView = nullptr;
    Engine::SceneObject* _screenHeader = nullptr; // hidden meanwhile
    Engine::SceneObject* _ownCurrency = nullptr;

    ClanViewShowInfo _data;
    bool _isSeeking = false; // he had no clan when he came
};

class ClanScreenClanBrowseTab : public AbstractScreenTab {
    REFLECTED(ClanScreenClanBrowseTab)

public:
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void OnScreenPreload() override;
    void UpdateTab() override;

private:
    ClanBrowseView* _clanBrowseView = nullptr;
};

// For who has no clan: clans to join, or one to found.
class EmptyClanScreen : public AbstractScreen {
    REFLECTED(EmptyClanScreen)

public:
    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    bool CanBeReturnedTo() const override; // by who has no clan yet

private:
    Engine::Button* _createClanButton = nullptr;
    ClanBrowseView* _clanBrowseView = nullptr;
};

} // namespace Game::UI
