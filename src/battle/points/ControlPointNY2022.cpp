#include "battle/points/ControlPointNY2022.h"

#include "battle_net/sync/components/SyncVarComponents.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphic.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Game {

REFLECT(ControlPointNY2022, ControlPoint, FIELD(_defendersCaptureBasicSpeed), FIELD(_defendersCapturePerPlayerSpeed),
        FIELD(_attackersUncaptureBasicSpeed), FIELD(_attackersUncapturePerPlayerSpeed),
        FIELD(_defenceUncaptureAutoSpeed), FIELD(_intSync), FIELD(_maxCapturesAmount))
REFLECT(ControlPointNY2022VisualLogic, ControlPointVisualLogic)

void ControlPointNY2022::ApplyEventSettings(const ControlPoint& regularPoint, float captureRestrictionCooldown) {
    _captureRestrictionCooldown = captureRestrictionCooldown;
    syncData = regularPoint.syncData;
    const auto* regular = regularPoint.GetSceneObject().GetComponentInChildren<ControlPointVisualLogic>(true);
    auto* own = GetSceneObject().GetComponentInChildren<ControlPointNY2022VisualLogic>(true);
    if (regular && own)
        own->GrabRequiredDefaultVisualLogicSettings(*regular);
    else
        Engine::Log::Error("Required default controll point stuff grab failed: defaultVisualLogic ({0}) or "
                           "eventVisualLogic ({1}) is NULL",
                           regular != nullptr, own != nullptr);
}

int ControlPointNY2022::CurrentCaptureRestrictionCooldown() const {
    return _intSync->GetValue(0);
}

void ControlPointNY2022::SetCooldown(float seconds) {
    _currentCaptureRestrictionCooldown = seconds;
    _intSync->SetValue(0, static_cast<int>(std::ceil(std::max(0.0f, seconds))));
}

bool ControlPointNY2022::IsCapturedByAllies(TeamId team) const {
    const bool isAttackers = syncData.state == State::CapturedByAttackers || syncData.state == State::Activated;
    return team == (isAttackers ? TeamId::GANG : TeamId::SWAT);
}

float ControlPointNY2022::Gain(int players) const {
    if (Holder() == TeamId::SWAT)
        return ControlPoint::Gain(players);
    return Engine::Time::FixedDeltaTime() *
           (_defendersCaptureBasicSpeed + _defendersCapturePerPlayerSpeed * static_cast<float>(players));
}

float ControlPointNY2022::Loss(int players) const {
    if (Holder() == TeamId::SWAT)
        return ControlPoint::Loss(players);
    return Engine::Time::FixedDeltaTime() *
           (_attackersUncaptureBasicSpeed + _attackersUncapturePerPlayerSpeed * static_cast<float>(players));
}

float ControlPointNY2022::AutoLoss() const {
    return Holder() == TeamId::SWAT ? ControlPoint::AutoLoss()
                                    : Engine::Time::FixedDeltaTime() * _defenceUncaptureAutoSpeed;
}

void ControlPointNY2022::UpdateState() {
    if (HasCaptureRestrictionCooldown()) {
        SetCooldown(_currentCaptureRestrictionCooldown - Engine::Time::FixedDeltaTime());
        if (!HasCaptureRestrictionCooldown())
            onCaptureRestrictionCooldownEnded.Raise(*this);
    }
    ControlPoint::UpdateState();
}

void ControlPointNY2022::OnTaken() {
    (Holder() == TeamId::GANG ? onCapturedByAttackers : onCapturedByDefenders).Raise(*this);
}

void ControlPointNY2022::OnHeld() {
    syncData = {};
    if (++_currentCapturesAmount >= _maxCapturesAmount) {
        syncData.state = State::Activated;
    } else if (_captureRestrictionCooldown > 0) {
        SetCooldown(_captureRestrictionCooldown);
        syncData.state = State::Inactive;
    }
    onCaptureTimerEnded.Raise(*this);
}

void ControlPointNY2022VisualLogic::GrabRequiredDefaultVisualLogicSettings(const ControlPointVisualLogic& regular) {
    if (!_charRenderer || !regular.CharRenderer())
        return;
    Engine::Transform& letter = regular.CharRenderer()->GetTransform();
    letter.SetParent(_charRenderer->GetTransform().GetParent(), false);
    Engine::Destroy(&_charRenderer->GetSceneObject());
    _charRenderer = regular.CharRenderer();
}

// Its letter is seen while it rests, too.
void ControlPointNY2022VisualLogic::OnUpdateEvent() {
    ControlPointVisualLogic::OnUpdateEvent();
    if (!IsOpen())
        Show(HeldColors());
}

bool ControlPointNY2022VisualLogic::IsOpen() const {
    return Data().state == AbstractActivationPoint::State::CapturedByDefenders ||
           Data().state == AbstractActivationPoint::State::CapturedByAttackers;
}

} // namespace Game
