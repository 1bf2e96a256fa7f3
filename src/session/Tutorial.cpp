/*
 * Starts the offline tutorial match and decides what follows it: a lost one begins anew, any other
 * is remembered in the preferences and may lead straight into an online match.
 */
#include "session/Tutorial.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "battle/BattleManager.h"
#include "config/settings/ABTestConfig.h"
#include "content/battle/LevelData.h"
#include "core/settings/LocalSettings.h"
#include "meta/ServerConnection.h"
#include "session/ClientManager.h"

namespace Game {

bool Tutorial::IsPassed() {
    // The presence of the key counts, not the value under it.
    return PlayerPrefs::HasKey(LocalSettings::PREF_TUTORIAL_PASSED);
}

void Tutorial::SetPassed() {
    PlayerPrefs::SetInt(LocalSettings::PREF_TUTORIAL_PASSED, 1);
}

void Tutorial::Enter(ClientManager& session) {
    // The first tutorial level in the collection wins; without one nothing happens.
    for (const LevelData* level : LevelsDataCollection::Instance().GetItems<LevelData>())
        if (level->missionType == MissionType::Tutorial) {
            session.EnterOfflineMatch(level->LevelId(), TeamId::GANG, false);
            return;
        }
}

void Tutorial::End(ClientManager& session) {
    const bool isLost = BattleManager::Instance()->WinnerTeam == TeamId::SWAT;
    // Taken before LeaveMatch, like the winner, because the restart needs the level of the match
    // being left.
    const Data::LevelId level = session.ActiveLevel()->LevelId();
    using Meta::ServerConnection;
    const bool isConnected = ServerConnection::HasInstance() && ServerConnection::Instance()->IsAuthed();
    // Must be settled before SetPassed, after which IsPassed would rule out everybody.
    const bool isFresh =
        isConnected && !IsPassed() && Account::Instance().AccountAgeDays() < 1 &&
        ABTestConfig::Instance().HasGroupForTest(Meta::ABTestId::StartMatchmakingAfterTutorial, Meta::ABTestGroup::B);
    session.LeaveMatch(isFresh);
    if (isLost) {
        session.EnterOfflineMatch(level, TeamId::GANG, false);
        return;
    }
    SetPassed();
    if (isFresh)
        session.EnterOnlineMatch(Meta::MatchType::Rating, {});
}

} // namespace Game
