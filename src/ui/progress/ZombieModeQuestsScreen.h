/*
 * Declares the quests tab, whose rows come from GetItemsData(), and the screen around it, which
 * ends with the zombie mode season.
 */
#pragma once

#include "ui/framework/ListScreenTab.h"
#include "ui/progress/ZombieModeSubscreen.h"

namespace Game::UI {

class ZombieModeQuestsScreenTab : public ListScreenTab {
    REFLECTED(ZombieModeQuestsScreenTab)

public:
    void Enable(const EnableSate& state) override;
    void OnDataChanged() override;
    // The tab has no way back of its own, so its parent decides where back leads.
    void OnBackButtonClicked() override { ParentScreen().OnBackButtonClicked(); }

protected:
    std::vector<ScrollRecord> GetItemsData() override;

private:
    Engine::SceneObject* _questsDone = nullptr;
};

class ZombieModeQuestsScreen : public ZombieModeSubscreen {
    REFLECTED(ZombieModeQuestsScreen)

public:
    bool HasEnded() const override; // with the season
};

} // namespace Game::UI
