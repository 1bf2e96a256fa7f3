/*
 * Picks a random quest for each floor reached and watches the wave for whatever breaks it.
 * OnFloorReached chooses and starts the quest; OnInjured, OnDamage and UpdateLogic each check the
 * one task they concern and call Fail when it is broken. They share _currentQuest and
 * _isQuestFailed.
 */
#include "battle/zombies/ZombieQuestManager.h"

#include "analytics/RecordName.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "config/ids/IdExtensions.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"
#include "progression/quests/ZombieQuestData.h"

namespace Game::ZombieMode {

using Task = ZombieQuestData::Task;
using Vexnet::NetworkEnviroment;

Data::ZombieQuestId ZombieQuestManager::CurrentQuestId() const {
    return _currentQuest ? _currentQuest->ZombieQuestId() : Data::ZombieQuestId();
}

void ZombieQuestManager::OnFloorReached(const ZombieModeData::Wave& wave) {
    _currentQuest = nullptr;
    // Stays true unless OnQuestStart clears it, so a null _currentQuest always comes with a failed
    // quest. The event methods test this flag first and rely on that before they read the quest.
    _isQuestFailed = true;
    if (wave.quests.empty())
        return;
    _currentQuest = ZombieQuestIdExtensions::GetData(Utils::RandomUtils::PickRandom(wave.quests));
    if (_currentQuest)
        OnQuestStart();
}

void ZombieQuestManager::OnQuestStart() {
    _isQuestFailed = false;
    Engine::Log::Info("{0}  started", Utils::Analitycs::RecordName(CurrentQuestId()));
    if (_currentQuest->task != Task::CompleteInTime)
        return;
    _questStartTimestamp = NetworkEnviroment::Now();
    _completeTargetTS = NetworkEnviroment::TimeManager().ConvertToGameTime(_questStartTimestamp, _currentQuest->time);
}

void ZombieQuestManager::Fail() {
    _isQuestFailed = true;
    Engine::Log::Info("{0}  failed", Utils::Analitycs::RecordName(CurrentQuestId()));
}

void ZombieQuestManager::OnInjured() {
    if (!_isQuestFailed && _currentQuest->task == Task::NoInjured)
        Fail();
}

void ZombieQuestManager::OnDamage() {
    if (!_isQuestFailed && _currentQuest->task == Task::NoDamage)
        Fail();
}

void ZombieQuestManager::UpdateLogic(bool isWaveActive) {
    if (!isWaveActive || _isQuestFailed || _currentQuest->task != Task::CompleteInTime)
        return;
    // Whole seconds are compared: with a time of 30, the quest still holds at 30 and fails at 31.
    const int wholeSeconds = (NetworkEnviroment::Now() - _questStartTimestamp).InWholeSeconds();
    if (_currentQuest->time < static_cast<float>(wholeSeconds))
        Fail();
}

} // namespace Game::ZombieMode
