/*
 * Lists the player's zombie mode quests, shows a separate object when there are none, and tells
 * when the screen has outlived its season.
 */
#include "ui/progress/ZombieModeQuestsScreen.h"

#include "account/Account.h"
#include "content/battle/ZombieModeConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/reflect/Reflect.h"
#include "progression/quests/QuestType.h"
#include "progression/quests/QuestsPoolData.h"

#include <vector>

namespace Game::UI {

REFLECT(ZombieModeQuestsScreenTab, ListScreenTab, FIELD(_questsDone))
REFLECT(ZombieModeQuestsScreen, ZombieModeSubscreen)

void ZombieModeQuestsScreenTab::Enable(const EnableSate& state) {
    HandleDataChanged();
}

void ZombieModeQuestsScreenTab::OnDataChanged() {
    // Asks the same query that supplies the rows, so the object shows only while there is no quest
    // to list.
    _questsDone->SetActive(GetItemsData().empty());
}

std::vector<ScrollRecord> ZombieModeQuestsScreenTab::GetItemsData() {
    return ScrollRecord::ListOf(Account::Instance().GetQuestsByType(QuestType::ZombieMode, true));
}

bool ZombieModeQuestsScreen::HasEnded() const {
    // Launched without meta, the screen never counts as ended.
    return !ZombieModeConfig::IsActive() && !LaunchParams::WithoutMeta();
}

} // namespace Game::UI
