/*
 * Counts battle time in whole fixed steps and tells the peers when a send is due. FixedUpdate
 * clears the send flag, and IsNewUpdate sets it once the clock enters a later send interval than
 * the last one.
 */
#include "battle_net/TimeManager.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/world/Time.h"

namespace Vexnet {

void TimeManager::Init(int time) {
    CurrentTime = time;
    _prevSendTick = INT_MIN;
}

void TimeManager::FixedUpdate() {
    _isNewSend = false;
    CurrentTime += NetworkEnviroment::Settings().MsInFixedUpdate();
    InterpolationAddition = 0;
    _fixedUpdateTime = Engine::Time::Now();
}

void TimeManager::Update() {
    InterpolationAddition = static_cast<int>(static_cast<float>(Engine::Time::Now() - _fixedUpdateTime) * 1000.0f);
}

bool TimeManager::IsNewUpdate() {
    const NetworkConfig& settings = NetworkEnviroment::Settings();
    const int interval = NetworkEnviroment::IsClient() ? settings.ClientSendInterval() : settings.ServerSendInterval();
    const int tick = interval == 0 ? 0 : CurrentTime / interval;
    // With an interval of 50, times 100 to 149 share tick 2. A clock set back sends nothing new
    // until it passes the last tick.
    if (tick > _prevSendTick) {
        _prevSendTick = tick;
        _isNewSend = true;
    }
    return _isNewSend;
}

GameTime TimeManager::ConvertToGameTime(GameTime startTime, GameTime duration) const {
    const int step = NetworkEnviroment::Settings().MsInFixedUpdate();
    // Step 20: 41 becomes 60 / 20 * 20 = 60, and 40 stays 40.
    return startTime + GameTime::Milliseconds((duration.InMilliseconds() + step - 1) / step * step);
}

GameTime TimeManager::ConvertToGameTime(GameTime startTime, float seconds) const {
    return ConvertToGameTime(startTime, GameTime::Seconds(seconds));
}

} // namespace Vexnet
