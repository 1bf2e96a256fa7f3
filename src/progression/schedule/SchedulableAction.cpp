/*
 * Runs scheduled actions one at a time: ExecuteNext walks the entries that are on, in schedule
 * order, and stops at the first whose TryToExecute succeeds. An attempt must get past the
 * connection, the free moment, the leisure rule, the action's own consent and the memory of
 * earlier runs. That memory lives in PlayerPrefs under a key made from the entry's id, so
 * WasExecuted and MarkAsExecuted have to arrive at the same key.
 */
#include "progression/schedule/SchedulableAction.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdSource.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "guide/Announcements.h"
#include "guide/SOAction.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "progression/schedule/ScheduleConfig.h"
#include "session/ClientManager.h"

#include <algorithm>

DATA_ID_SOURCE(SchedulableActionId, SchedulableActionCollection)

namespace Game {

REFLECT(SchedulableAction, Data::AbstractData, FIELD(_action, Engine::Needed), FIELD(_hasTimeout), FIELD(_timeout),
        FIELD(_isForLeisure, Engine::NoPatch))
REFLECT(SchedulableActionCollection, Data::AbstractDataCollection)

std::int32_t SchedulableAction::EntryId() const {
    // The key comes from the entry, not the record, so a record that is placed in another entry
    // later can run again. While no entry has it on, its own id serves instead.
    for (const Schedule::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<SchedulableAction>())
        if (entry->schedulable == this)
            return entry->id;
    return id;
}

std::string SchedulableAction::ActionKey() const {
    return Engine::Format("EXECUTED_ACTION_{0}", EntryId());
}

bool SchedulableAction::CanExecute() {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    return connection && connection->IsAuthed() && !connection->IsBusy() && Announcements::Is(Moment::Free);
}

static bool IsAtLeisure() {
    const bool hasFought =
        Account::Instance().MatchesCount() > 0 || ClientManager::Instance()->FinishedMatchesCount > 0;
    return hasFought && Announcements::Is(Moment::AtLeisure);
}

bool SchedulableAction::WasExecuted() const {
    const std::string key = ActionKey();
    // With a timeout the stored number is the last second that still bars the action: marked at
    // 1000 with a timeout of 60 it is 1060, so 1061 is free. Otherwise the key's mere presence
    // bars it.
    return _hasTimeout ? PlayerPrefs::GetInt(key) >= Meta::ServerTime::UtcNowTimestamp() : PlayerPrefs::HasKey(key);
}

void SchedulableAction::MarkAsExecuted() const {
    PlayerPrefs::SetInt(ActionKey(), Meta::ServerTime::UtcNowTimestamp() + _timeout);
}

bool SchedulableAction::TryToExecute() const {
    if (!_action) {
        Engine::Log::Error("Can't execute Schedulable action. Action is null. {0}", *this);
        return false;
    }
    if (!CanExecute() || (_isForLeisure && !IsAtLeisure()) || !_action->CanExecute() || WasExecuted())
        return false;
    _action->Execute();
    MarkAsExecuted();
    return true;
}

bool SchedulableAction::ExecuteNext() {
    return std::ranges::any_of(ScheduleConfig::Instance().GetCurrentEntries<SchedulableAction>(),
                               [](const Schedule::Entry* entry) {
                                   return static_cast<const SchedulableAction*>(entry->schedulable)->TryToExecute();
                               });
}

} // namespace Game
