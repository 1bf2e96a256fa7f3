#pragma once

#include "account/Account.h"
#include "engine/base/Event.h"
#include "meta/messages/CompetitionRecords.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/schedule/ScheduleConfig.h"

#include <map>
#include <memory>

namespace Game::Competition {

enum class PositionStatus { None, Rise, Fall };

// The player's standing in one competition.
class CompetitionInfo {
public:
    struct PositionInfo {
        int position = 0;
        PositionStatus status = PositionStatus::None; // since the state before
    };
    // The one to show: the first that is not both reached and claimed.
    struct MilestoneInfo {
        AbstractCompetitionData::Milestone milestone; // as the record had it, which a patch may replace
        int progressPoints = 0;
        bool isReadyToClaim = false;
    };

    const AbstractCompetitionData* CompetitionData() const { return _competitionData; }
    const std::optional<MilestoneInfo>& CurrentMilestoneInfo() const { return _currentMilestoneInfo; }
    int Points() const { return _points; }
    int EndTimeout() const; // seconds

    void OnStateChanged(const Meta::CompetitionState& state);
    void SetPosition(int position);
    // Brings it in line with the schedule and the account. None without an entry, and before the first state came.
    CompetitionInfo* Actualize(const Schedule::Entry* entry, std::int64_t accountVersion, const std::string& playerId);
    void CheckTimeIsOver();
    // Until the next state comes. Returns none.
    CompetitionInfo* Forget();
    bool IsKnown() const { return _initialized; }

    PositionInfo positionInfo;
    std::int32_t EndTimestamp = 0;
    Engine::Event<CompetitionInfo&> OnTimerEnd; // once

private:
    bool _initialized = false;
    bool _isStateChanged = false;
    bool _isTimeOver = false;
    bool _isEndUntold = false; // of the run before
    const AbstractCompetitionData* _competitionData = nullptr;
    std::optional<MilestoneInfo> _currentMilestoneInfo;
    Data::CompetitionDataId _competitionId;
    int _points = 0;
    std::vector<int> _completedMilestoneIds, _claimedMilestoneIds;
    std::string _playerId;
    std::int64_t _accountVersion = -1;
};

// All the player's standings, and the competitions that ended for him. The server pushes them, and is asked whenever
// the current competition changes.
class CompetitionsHelper {
public:
    static CompetitionsHelper& Instance();

    void RegisterMetaServerEventHandlers();

    // With force one is made where there is none.
    CompetitionInfo* GetCompetitionInfo(Data::CompetitionDataId id, bool force);
    CompetitionInfo* TryToGetActualCompetitionInfo(Data::CompetitionDataId id);
    CompetitionInfo* TryToGetActualCompetitionInfo(const Schedule::Entry* entry);
    template <class T>
    CompetitionInfo* TryToGetActualCompetitionInfo() {
        return TryToGetActualCompetitionInfo(ScheduleConfig::Instance().GetCurrentEntry<T>());
    }
    // Of every current entry that the player has a standing in.
    template <class T>
    std::vector<CompetitionInfo*> TryToGetActualCompetitionInfos() {
        std::vector<CompetitionInfo*> infos;
        for (const Schedule::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<T>())
            if (CompetitionInfo* info = TryToGetActualCompetitionInfo(entry))
                infos.push_back(info);
        return infos;
    }

    void OnStateChanged(const Meta::CompetitionState& state);
    // Asks the server for all of them. The account comes with the answer.
    void CheckCompetitionStatus();
    // In the order in which they ended.
    const std::vector<Meta::CompetitionFinished>& FinishedCompetitions() const { return _finishedCompetitions; }
    // That run of it, which the schedule's version tells apart from others.
    bool HasFinished(Data::CompetitionDataId id, const std::string& scheduleVersion) const;
    // After its reward was claimed.
    void TryToRemoveFinishedCompetition(Data::CompetitionDataId id);

    Engine::Event<const Meta::CompetitionState&> OnChanged;
    Engine::Event<CompetitionInfo&> OnTimerEnd;
    Engine::Event<const Meta::CompetitionFinished&> OnFinished;

private:
    void RegisterInSchedule();
    void ForgetPlayer();
    void OnCompetitionFinished(const Meta::CompetitionFinished& finished);

    std::map<int, std::unique_ptr<CompetitionInfo>> _competitions;
    std::vector<Meta::CompetitionFinished> _finishedCompetitions;
    bool _isRegistred = false;
};

enum class Status { None, InProgress, WaitingForNext };

// Whether a competition of the kind T runs or comes.
template <class T>
struct CompetitionStatus {
    CompetitionStatus() {
        info = CompetitionsHelper::Instance().TryToGetActualCompetitionInfo<T>();
        if (info) {
            status = Status::InProgress;
            return;
        }
        const auto [next, start] = ScheduleConfig::Instance().GetNextData<T>();
        if (!next || next->id == 0 || start == Schedule::Never)
            return;
        nextData = next;
        nextDataStartTimestamp = start;
        status = Status::WaitingForNext;
    }

    Competition::Status status = Status::None;
    CompetitionInfo* info = nullptr;
    AbstractCompetitionData* nextData = nullptr;
    std::int32_t nextDataStartTimestamp = 0;
};

} // namespace Game::Competition
