#include "session/Tutorial.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "battle/BattleManager.h"
#include "config/settings/ABTestConfig.h"
#include "content/battle/LevelData.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "meta/ServerConnection.h"
#include "session/ClientManager.h"
#include "social/Group.h"

namespace Game {

bool Tutorial::IsPassed() {
    return PlayerPrefs::HasKey(LocalSettings::PREF_TUTORIAL_PASSED);
}

void Tutorial::SetPassed() {
    PlayerPrefs::SetInt(LocalSettings::PREF_TUTORIAL_PASSED, 1);
}

void Tutorial::Enter(ClientManager& session) {
    for (const LevelData* level : LevelsDataCollection::Instance().GetItems<LevelData>())
        if (level->missionType == MissionType::Tutorial) {
            session.EnterOfflineMatch(level->LevelId(), TeamId::GANG, false);
            return;
        }
}

void Tutorial::End(ClientManager& session) {
    const bool isLost = BattleManager::Instance()->WinnerTeam == TeamId::SWAT;
    const Data::LevelId level = session.ActiveLevel()->LevelId();
    using Meta::ServerConnection;
    const bool isConnected = ServerConnection::HasInstance() && ServerConnection::Instance()->IsAuthed();
    const bool isFresh =
        isConnected && !IsPassed() && Account::Instance().AccountAgeDays() < 1 &&
        ABTestConfig::Instance().HasGroupForTest(Meta::ABTestId::StartMatchmakingAfterTutorial, Meta::ABTestGroup::B);
    session.LeaveMatch(isFresh);
    if (isLost) {
        session.EnterOfflineMatch(level, TeamId::GANG, false);
        return;
    }
    const bool isFirst = !IsPassed() && Account::Instance().MatchesCount() == 0;
    SetPassed();
    if (isFresh)
        session.EnterOnlineMatch(Meta::MatchType::Rating, {});
    else if (isFirst && isConnected && !Group::Instance().IsGroupActive()) // whose squad waits has seen its button
        session.Screens().ShowDialog({.kind = SessionDialog::Kind::Question,
                                      .text = TextsManager::GetText("tutorial_to_first_match"),
                                      .confirm =
                                          [] {
                                              ClientManager& now = *ClientManager::Instance();
                                              now.Screens().HideDialog();
                                              now.EnterOnlineMatch(Meta::MatchType::Rating, {});
                                          },
                                      .confirmLabel = TextsManager::GetText("play"),
                                      .costsNothing = true});
}

} // namespace Game
