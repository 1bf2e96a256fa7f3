/*
 * Shows the results of a zombie match in a table of prepared rows. The screen's SetData hands out
 * the rows to the players in the order of the results, and the row's own SetData writes a player's
 * numbers and adds up his kills. The continue button is tied to OnBackButtonClicked in Init, so it
 * leaves the screen the way going back does.
 */
#include "ui/zombies/ZombieModeResultScreen.h"

#include "content/battle/ZombieModeConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/framework/UIManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ZombieModeResultTableElement::KindLabel, Engine::NoBase, FIELD(zombieId), FIELD(label))
REFLECT(ZombieModeResultTableElement, Engine::Component, FIELD(_background), FIELD(_nameLabel), FIELD(_overallLabel),
        FIELD(_fallLabel), FIELD(_reviveLabel), FIELD(_zombieLabels))
REFLECT(ZombieModeResultScreen, AbstractScreen, FIELD(_tableElements), FIELD(_lastPassedFloorLabel),
        FIELD(_lastPassedFloorTimeLabel), FIELD(_continueButton), FIELD(_splitElementBackColor),
        FIELD(_mainElementBackColor))

void ZombieModeResultTableElement::SetData(const Meta::ZombieMatchResults::Player& player,
                                           const Engine::Color& backColor) {
    _background->SetColor(backColor);
    _nameLabel->SetText(player.tag.empty() ? player.name : "[" + player.tag + "]" + player.name);
    _fallLabel->SetText(std::to_string(player.injures));
    _reviveLabel->SetText(std::to_string(player.cures));
    int overall = 0;
    for (const KindLabel& kind : _zombieLabels) {
        int kills = 0;
        // Entries of the same kind are added, so 3 and 4 give 7, and a kind without an entry shows
        // 0. Columns of 7 and 5 make an overall of 12, which therefore matches what is on the
        // screen.
        for (const auto& stat : player.killsByZombieType)
            if (stat.zombieType == kind.zombieId.Value())
                kills += stat.kills;
        kind.label->SetText(std::to_string(kills));
        overall += kills;
    }
    _overallLabel->SetText(std::to_string(overall));
}

void ZombieModeResultScreen::Init() {
    AbstractScreen::Init();
    _continueButton->onClick.Add(this, &ZombieModeResultScreen::OnBackButtonClicked);
}

void ZombieModeResultScreen::OnBackButtonClicked() {
    // The mode may have closed since the match began; its lobby is then no place to return to.
    if (ZombieModeConfig::IsActive())
        UIManager::Instance()->ActivateZombieModeScreen(true);
    else
        UIManager::Instance()->ActivateStartScreen();
}

void ZombieModeResultScreen::SetData(const Meta::ZombieMatchResults& results) {
    for (std::size_t i = 0; i < _tableElements.size(); ++i) {
        // Rows beyond the players are hidden; players beyond the rows are left out.
        const bool isTaken = i < results.players.size();
        _tableElements[i]->GetSceneObject().SetActive(isTaken);
        if (isTaken)
            _tableElements[i]->SetData(results.players[i], i % 2 == 0 ? _mainElementBackColor : _splitElementBackColor);
    }
    _lastPassedFloorLabel->SetText(
        TextsManager::GetTextFormat("zombie_matchstats_last_floor", results.completedWaves));
    _lastPassedFloorTimeLabel->SetText(
        TextsManager::GetTextFormat("zombie_matchstats_last_floor_time",
                                    Utils::TimeFormatter::FormatMinutesAndSeconds(results.completedWaveTime)));
}

} // namespace Game::UI
