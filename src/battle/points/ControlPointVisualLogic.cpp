#include "battle/points/ControlPointVisualLogic.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Graphic.h"

#include <utility>

namespace Game {

using PointState = AbstractActivationPoint::State;

REFLECT(ControlPointVisualLogic, Utils::FastBehaviour, FIELD(_controlPoint), FIELD(_areaRenderer),
        FIELD(_charRenderer, Engine::MayBeMissing), FIELD(_glowRenderer, Engine::MayBeMissing), FIELD(_allyAreaColor),
        FIELD(_enemyAreaColor), FIELD(_allyCharColor), FIELD(_enemyCharColor), FIELD(_allyGlowColor),
        FIELD(_enemyGlowColor), FIELD(_captureLoopSound, Engine::MayBeMissing),
        FIELD(_onCaptureSound, Engine::MayBeMissing), FIELD(_onLossSound, Engine::MayBeMissing),
        FIELD(_onNeutralSound, Engine::MayBeMissing), FIELD(_captureSoundFadeInTime), FIELD(_captureSoundFadeOutTime))
REFLECT(ScorebringerControlPointVisualLogic, ControlPointVisualLogic, FIELD(_inactiveAreaColor),
        FIELD(_neutralAreaColor), FIELD(_inactiveCharColor), FIELD(_neutralCharColor), FIELD(_inactiveGlowColor),
        FIELD(_neutralGlowColor))

void ControlPointVisualLogic::Awake() {
    if (!Vexnet::NetworkEnviroment::IsServer())
        AddEvent(EventType::OnUpdate);
}

TeamId ControlPointVisualLogic::ViewerTeam() {
    if (LocalSettings::Instance().IsSpectator)
        return TeamId::SWAT;
    const BattleManager* battle = BattleManager::Instance();
    const Character* viewer = battle ? battle->LocalCharacter() : nullptr;
    return viewer ? viewer->Team() : TeamId::NONE;
}

// The area has the holders' colour, and the colour of those who take it from them grows in it.
ControlPointVisualLogic::Colors ControlPointVisualLogic::HeldColors() const {
    const TeamId viewer = ViewerTeam();
    const bool isAllied = viewer != TeamId::NONE && _controlPoint->IsCapturedByAllies(viewer);
    const bool isAllyFirst = (Data().state == PointState::CapturedByDefenders) == isAllied;
    return {AreaColor(isAllyFirst), AreaColor(!isAllyFirst), isAllied ? _allyGlowColor : _enemyGlowColor,
            isAllied ? _allyCharColor : _enemyCharColor};
}

void ControlPointVisualLogic::Show(const Colors& colors) {
    _areaRenderer->color = colors.area;
    _areaRenderer->color2 = colors.area2;
    if (_glowRenderer)
        _glowRenderer->color = colors.glow;
    if (_charRenderer)
        _charRenderer->SetColor(colors.letter);
}

void ControlPointVisualLogic::ShowProgress(float wholeOffset) {
    const float progress = Data().captureProgress;
    _areaRenderer->offset = wholeOffset * (Data().state == PointState::CapturedByDefenders ? progress : 1 - progress);
}

void ControlPointVisualLogic::PlaySounds() {
    const BattleManager* battle = BattleManager::Instance();
    if (!battle || !battle->IsGameStarted) // until then a device learns how the point stands
        return;
    const std::optional<AbstractActivationPoint::SyncData> last = std::exchange(_lastData, Data());
    if (!last)
        return;
    if (Data().state != last->state && last->state != PointState::Inactive && IsOpen())
        Utils::AudioClipPlayer::PlayAny(ChangeSound());
    if (!_captureLoopSound)
        return;
    constexpr float breakTime = 0.1f;
    if (IsHeardBeingTaken(Data().captureProgress - last->captureProgress)) {
        if (!_isCaptureLoopPlaying)
            _captureLoopSound->Play(_captureSoundFadeInTime);
        _isCaptureLoopPlaying = true;
        _captureTimer = 0;
    } else if (_isCaptureLoopPlaying && (_captureTimer += deltaTime) > breakTime) {
        _captureLoopSound->Stop(_captureSoundFadeOutTime);
        _isCaptureLoopPlaying = false;
    }
}

Utils::AudioClipPlayer* ControlPointVisualLogic::ChangeSound() const {
    if (Data().state == PointState::Activated)
        return _onNeutralSound ? _onNeutralSound : _onCaptureSound;
    return _onLossSound && !_controlPoint->IsCapturedByAllies(ViewerTeam()) ? _onLossSound : _onCaptureSound;
}

void ControlPointVisualLogic::OnDestroy() {
    if (_captureLoopSound && _isCaptureLoopPlaying)
        _captureLoopSound->Stop();
}

void ControlPointVisualLogic::OnUpdateEvent() {
    PlaySounds();
    const bool isOpen = IsOpen();
    _areaRenderer->SetEnabled(isOpen);
    if (_glowRenderer)
        _glowRenderer->SetObjectActive(isOpen);
    if (!isOpen)
        return;
    ShowProgress(1);
    Show(HeldColors());
}

ControlPointVisualLogic::Colors ScorebringerControlPointVisualLogic::StateColors() const {
    switch (Data().state) {
    case PointState::Activated:
        return {AreaColor(Data().contestingTeam == ViewerTeam()), _neutralAreaColor, _neutralGlowColor,
                _neutralCharColor};
    case PointState::Inactive:
        return {_inactiveAreaColor, _inactiveAreaColor, _inactiveGlowColor, _inactiveCharColor};
    default:
        return HeldColors();
    }
}

void ScorebringerControlPointVisualLogic::OnUpdateEvent() {
    if (Data().state != PointState::Inactive)
        ShowProgress(0.8f);
    Show(StateColors());
    PlaySounds();
}

bool ScorebringerControlPointVisualLogic::IsHeardBeingTaken(float change) const {
    return change > 0 || (change < 0 && Data().state == PointState::CapturedByAttackers);
}

} // namespace Game
