/*
 * Shows the results of a finished zombie match: a row for each player that the table has room for,
 * and how far the squad got. SetData() hands the results to the rows and keeps the floor count and
 * time, from which ShowFloors() builds its texts at once and again whenever the language changes.
 */
#include "ui/progress/ZombieModeResultScreen.h"

#include "account/Account.h"
#include "battle/BattlePlayer.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/battle/ZombieModeData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "meta/messages/MatchResults.h"
#include "session/ClientManager.h"
#include "social/AccountInfoExtensions.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/results/ResultScreen.h"
#include "ui/progress/ZombieModeScreen.h"
#include "ui/social/PlayerCardPopup.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

using Meta::ZombieMatchResults;

REFLECT(ZombieModeResultTableElement::KindLabel, Engine::NoBase, FIELD(zombie), FIELD(label))
REFLECT(ZombieModeResultTableElement, Engine::Component, FIELD(_avatarView), FIELD(_nameLabel), FIELD(_overallLabel),
        FIELD(_kindLabels), FIELD(_fallLabel), FIELD(_reviveLabel), FIELD(_playerButton))
REFLECT(ZombieModeResultScreen, ZombieModeSubscreen, FIELD(_tableElements), FIELD(_lastPassedFloorLabel),
        FIELD(_lastPassedFloorTimeLabel), FIELD(_antiBotView), FIELD(_continueButton))

void ZombieModeResultTableElement::SetData(const ZombieMatchResults& results, std::size_t index) {
    // The table has a fixed number of rows; those past the last player are hidden before anything
    // is read for them.
    const bool isThere = index < results.players.size();
    SetObjectActive(isThere);
    if (!isThere)
        return;
    const ZombieMatchResults::Player& player = results.players[index];
    _avatarView->SetData(player);
    _nameLabel->SetText(
        ClansConfig::FormatName(player.name, player.tag, ClansConfig::Instance().GetTagColor(player.tagColor)));
    _nameLabel->SetColor(player.playerId == Account::Instance().PlayerId() ? UIConfig::Instance().goldColor
                                                                           : UIConfig::Instance().whiteColor);
    // The total is the sum of the labelled kinds, so 12 and 5 give 17. Kills of a zombie type
    // without a label are not in it.
    int all = 0;
    for (const KindLabel& kind : _kindLabels) {
        int kills = 0;
        for (const auto& stat : player.killsByZombieType)
            if (stat.zombieType == kind.zombie.Value())
                kills += stat.kills;
        kind.label->SetText(std::to_string(kills));
        all += kills;
    }
    _overallLabel->SetText(std::to_string(all));
    _fallLabel->SetText(std::to_string(player.injures));
    _reviveLabel->SetText(std::to_string(player.cures));
    // The row can be filled more than once, and without this each filling would add another popup
    // to the click.
    _playerButton->onClick.Clear();
    // The handler owns its account info, as the results needn't live until the click.
    _playerButton->onClick.Add(this, [player = AccountInfoExtensions::Of(player)] { PlayerCardPopup::Open(player); });
}

void ZombieModeResultScreen::Init() {
    _continueButton->onClick.Add(this, [this] { OnBackButtonClicked(); });
    TextsManager::onLanguageUpdate().Add(this, &ZombieModeResultScreen::ShowFloors); // the side menu leads there
}

void ZombieModeResultScreen::SetData(const Meta::MatchDoneEvent& match) {
    const ZombieMatchResults& results = match.zombieMatchResults;
    _antiBotView->SetData(match);
    for (std::size_t i = 0; i < _tableElements.size(); ++i)
        _tableElements[i]->SetData(results, i);
    // Kept because a language change calls ShowFloors() without the match.
    _floors = results.completedWaves;
    _lastFloorTime = results.completedWaveTime;
    ShowFloors();
}

void ZombieModeResultScreen::ShowFloors() {
    const ZombieModeData* season = ZombieModeConfig::Season();
    // With 30 waves in the season, 30 floors are a victory and 29 are not. Without a season there
    // is none, and the check for 0 keeps an empty wave list from turning no floors into one.
    const bool isVictory = season && _floors > 0 && _floors >= std::ssize(season->waves);
    _lastPassedFloorLabel->SetText(TextsManager::GetTextFormat(
        isVictory ? "zombie_matchstats_all_floors" : "zombie_matchstats_last_floor", _floors));
    // Without a passed floor there is no time to tell, so the text set below stays unseen.
    _lastPassedFloorTimeLabel->SetEnabled(_floors > 0);
    _lastPassedFloorTimeLabel->SetText(TextsManager::GetTextFormat(
        "zombie_matchstats_last_floor_time", Utils::TimeFormatter::FormatMinutesAndSeconds(_lastFloorTime)));
}

} // namespace Game::UI
