#include "battle/points/TriggerPoint.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(TriggerPoint, AbstractActivationPoint, FIELD(_captureBasicSpeed), FIELD(_capturePerPlayerSpeed),
        FIELD(_uncaptureAutoSpeed), FIELD(_activationTime))

void TriggerPoint::Awake() {
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
}

void TriggerPoint::UpdateState() {
    if (syncData.state == State::Inactive) {
        syncData.activationTime = std::max(GameTime(), syncData.activationTime - NetworkEnviroment::Step());
        if (syncData.activationTime == GameTime())
            syncData.state = State::CapturedByDefenders;
        return;
    }
    if (syncData.state != State::CapturedByDefenders)
        return;
    const auto [fewer, more] = std::minmax({AttackersInside(), DefendersInside()});
    float& progress = syncData.captureProgress;
    if (more == 0)
        progress -= _uncaptureAutoSpeed * Engine::Time::FixedDeltaTime();
    else if (fewer == 0)
        progress +=
            (_captureBasicSpeed + _capturePerPlayerSpeed * static_cast<float>(more)) * Engine::Time::FixedDeltaTime();
    progress = std::clamp(progress, 0.0f, 1.0f);
    if (progress < 1)
        return;
    syncData = {.state = State::Inactive,
                .activationTime = NetworkEnviroment::TimeManager().ConvertToGameTime({}, _activationTime)};
    OnActivation.Raise();
}

} // namespace Game
