/*
 * Keeps the player's standings by competition id, and the runs that have ended for him. States
 * arrive as server pushes or in the answer to a request sent when the schedule's entries update,
 * and both ways end in the same OnStateChanged and OnCompetitionFinished. A CompetitionInfo then
 * stores the raw state; Actualize works out its end, data and milestone when somebody asks for the
 * actual info. Infos are not erased while the helper lives, so pointers handed out survive a
 * change of account.
 */
#include "progression/competitions/Competitions.h"

#include "config/ids/IdExtensions.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/world/World.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "meta/messages/CompetitionMessages.h"
#include "progression/schedule/ScheduleManager.h"

#include <algorithm>
#include <utility>

namespace Game::Competition {

using Engine::Log;
using Meta::ServerConnection, Meta::ServerTime;

namespace {

constinit const Engine::WorldLocal<CompetitionsHelper> instance;

bool Contains(const std::vector<int>& ids, int id) {
    return std::find(ids.begin(), ids.end(), id) != ids.end();
}

} // namespace

int CompetitionInfo::EndTimeout() const {
    return ServerTime::GetRemainingSeconds(EndTimestamp);
}

// A smaller number is a better place: from 5 to 8 is a fall, from 8 to 3 a rise. A place of 0
// before means none was known, so the first one that comes gives no direction, and a repeated
// place sets the status back to None.
void CompetitionInfo::SetPosition(int position) {
    const int before = positionInfo.position;
    positionInfo.status = before == 0 || position == before ? PositionStatus::None
                          : position > before               ? PositionStatus::Fall
                                                            : PositionStatus::Rise;
    positionInfo.position = position;
}

void CompetitionInfo::OnStateChanged(const Meta::CompetitionState& state) {
    const int position = static_cast<int>(state.position);
    SetPosition(position);
    _points = static_cast<int>(state.points);
    _completedMilestoneIds.assign(state.completedMilestoneIds.begin(), state.completedMilestoneIds.end());
    _claimedMilestoneIds.assign(state.claimedMilestoneIds.begin(), state.claimedMilestoneIds.end());
    _competitionId = state.competitionId;
    _initialized = true;
    // Gets the next Actualize past its shortcut even if the account's version has not moved.
    _isStateChanged = true;

    auto event = Utils::AnalyticsEvent::Create("CompetitionStateChanged");
    event.AddParams({{"competitionId", _competitionId.Value()},
                     {"position", position},
                     {"points", _points},
                     {"completedMilestones", static_cast<int>(_completedMilestoneIds.size())},
                     {"claimedMilestones", static_cast<int>(_claimedMilestoneIds.size())}});
    // Several competitions may run at once and this looks at one entry, so the minutes are sent
    // only if it is this competition's. They are whole ones: 150 seconds give 2.
    const Schedule::Entry* entry = ScheduleConfig::Instance().GetCurrentEntry<AbstractCompetitionData>();
    if (entry && entry->SchedulableId() == _competitionId.Value())
        event.AddParams({{"minutesSinceStart", (ServerTime::UtcNowTimestamp() - entry->StartTimestamp()) / 60}});
    event.Send();
}

// Points, milestones and EndTimestamp stay as they were; clearing _initialized makes Actualize
// refuse them until OnStateChanged sets it again.
CompetitionInfo* CompetitionInfo::Forget() {
    _initialized = false;
    _isTimeOver = _isEndUntold = false;
    return nullptr;
}

CompetitionInfo* CompetitionInfo::Actualize(const Schedule::Entry* entry, std::int64_t accountVersion,
                                            const std::string& playerId) {
    if (!entry || !_initialized)
        return Forget();
    if (_accountVersion >= accountVersion && _playerId == playerId && !_isStateChanged)
        return this;
    const auto* data = dynamic_cast<const AbstractCompetitionData*>(entry->Schedulable());
    if (!data)
        return Forget();
    _competitionData = data;
    _playerId = playerId;
    _accountVersion = accountVersion;
    _isStateChanged = false;
    if (EndTimestamp != entry->EndTimestamp()) { // it may run again, or longer
        // EndTimeout still reads the old end here, so this must come before EndTimestamp is
        // replaced. If the old run is over and its end was not told, that is kept for
        // CheckTimeIsOver. An old end of 0 means there was no run before.
        _isEndUntold |= EndTimestamp > 0 && EndTimeout() <= 0 && !_isTimeOver;
        _isTimeOver = false;
    }
    EndTimestamp = entry->EndTimestamp();
    _competitionId = data->CompetitionDataId();
    _currentMilestoneInfo.reset();
    // With milestones 1, 2 and 3, of which 1 and 2 are completed and 1 is claimed, this stops at 2
    // and marks it ready to claim. If all are claimed, the info stays empty.
    for (const auto& milestone : data->rewards.milestones) {
        const bool isCompleted = Contains(_completedMilestoneIds, milestone.id);
        if (isCompleted && Contains(_claimedMilestoneIds, milestone.id))
            continue;
        _currentMilestoneInfo = {milestone, _points, isCompleted};
        break;
    }
    return this;
}

void CompetitionInfo::CheckTimeIsOver() {
    const bool isOver = EndTimeout() <= 0 && !_isTimeOver;
    // The exchange stands first so that it clears the flag on each call. If the run before and
    // this one are both over, one event serves for both.
    if (!std::exchange(_isEndUntold, false) && !isOver)
        return;
    // Set before the event, so a handler that calls back in does not raise it again. Telling only
    // the old run's end leaves it false, and the new run's end can still be told.
    _isTimeOver |= isOver;
    OnTimerEnd.Raise(*this);
}

CompetitionsHelper& CompetitionsHelper::Instance() {
    return *instance;
}

void CompetitionsHelper::RegisterMetaServerEventHandlers() {
    ServerConnection::Instance()->RegisterEventHandler<Meta::CompetitionStateChangedEvent>(
        [](Meta::CompetitionStateChangedEvent& event) { Instance().OnStateChanged(event.state); });
    ServerConnection::Instance()->RegisterEventHandler<Meta::CompetitionFinishedEvent>(
        [](Meta::CompetitionFinishedEvent& event) { Instance().OnCompetitionFinished(event.state); });
    Account::OnPlayerIdChanged().Add(this, &CompetitionsHelper::ForgetPlayer);
}

// Another account has standings and rewards of its own.
void CompetitionsHelper::ForgetPlayer() {
    _finishedCompetitions.clear();
    for (const auto& [id, info] : _competitions) {
        info->Forget();
        // Otherwise the next account's first place would be compared with this one's and show a
        // rise or fall.
        info->positionInfo = {};
    }
}

void CompetitionsHelper::RegisterInSchedule() {
    if (_isRegistred)
        return;
    _isRegistred = true;
    Managers::ScheduleManager::Instance()->GetManager<AbstractCompetitionData>().OnEntriesGroupUpdate.Add(
        [this](const auto&) { CheckCompetitionStatus(); });
}

// This is also where the helper hooks into the schedule, whether or not an info is found. An info
// made by force stays unknown until a state reaches it.
CompetitionInfo* CompetitionsHelper::GetCompetitionInfo(Data::CompetitionDataId id, bool force) {
    RegisterInSchedule();
    const auto found = _competitions.find(id.Value());
    if (found != _competitions.end())
        return found->second.get();
    if (!force)
        return nullptr;
    auto& info = _competitions[id.Value()];
    info = std::make_unique<CompetitionInfo>();
    info->OnTimerEnd.Add([this](CompetitionInfo& ended) { OnTimerEnd.Raise(ended); });
    return info.get();
}

CompetitionInfo* CompetitionsHelper::TryToGetActualCompetitionInfo(Data::CompetitionDataId id) {
    for (const Schedule::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<AbstractCompetitionData>())
        if (entry->SchedulableId() == id.Value())
            return TryToGetActualCompetitionInfo(entry);
    // It is not among the current entries, so its last standing is given as it is. Actualize
    // without an entry would forget it.
    CompetitionInfo* over = CompetitionDataIdExtensions::GetData(id) ? GetCompetitionInfo(id, false) : nullptr;
    return over && over->IsKnown() ? over : nullptr;
}

CompetitionInfo* CompetitionsHelper::TryToGetActualCompetitionInfo(const Schedule::Entry* entry) {
    const Data::CompetitionDataId id(entry ? entry->SchedulableId() : 0);
    // The schedule may still hold one that newer configuration took away.
    CompetitionInfo* info = CompetitionDataIdExtensions::GetData(id) ? GetCompetitionInfo(id, false) : nullptr;
    const Account& account = Account::Instance();
    return info ? info->Actualize(entry, account.Version().first, account.PlayerId()) : nullptr;
}

void CompetitionsHelper::OnStateChanged(const Meta::CompetitionState& state) {
    GetCompetitionInfo(state.competitionId, true)->OnStateChanged(state);
    OnChanged.Raise(state);
}

bool CompetitionsHelper::HasFinished(Data::CompetitionDataId id, const std::string& scheduleVersion) const {
    return std::ranges::any_of(_finishedCompetitions, [&](const Meta::CompetitionFinished& run) {
        return run.competitionId == id && run.scheduleVersion == scheduleVersion;
    });
}

void CompetitionsHelper::OnCompetitionFinished(const Meta::CompetitionFinished& finished) {
    // The same run can come both as a push and in an answer; the first is kept and told, the
    // repeat dropped.
    if (HasFinished(finished.competitionId, finished.scheduleVersion))
        return;
    _finishedCompetitions.push_back(finished);
    OnFinished.Raise(finished);
}

// With runs of 7, 9 and 7 in the list, a call for 7 leaves 9 and 7.
void CompetitionsHelper::TryToRemoveFinishedCompetition(Data::CompetitionDataId id) {
    // He is told of its runs one after the other.
    const auto first = std::ranges::find(_finishedCompetitions, id, &Meta::CompetitionFinished::competitionId);
    if (first != _finishedCompetitions.end())
        _finishedCompetitions.erase(first);
}

void CompetitionsHelper::CheckCompetitionStatus() {
    if (!ServerConnection::HasInstance())
        return;
    using Request = Meta::CheckCompetitionStatesRequest;
    ServerConnection::Ask<Request>(
        {},
        [this](Request::Response& response) {
            // The account goes first, so that handlers of the events below already see the new
            // one.
            Account::Instance().Init(response.account, true);
            for (const Meta::CompetitionState& state : response.competitionStateChangedEvents)
                OnStateChanged(state);
            for (const Meta::CompetitionFinished& finished : response.competitionFinishedEvents)
                OnCompetitionFinished(finished);
            for (const auto& [id, info] : _competitions)
                info->CheckTimeIsOver();
        },
        [] { Log::Info("Recived CheckCompetitionStatesRequest FAILURE"); });
}

} // namespace Game::Competition
