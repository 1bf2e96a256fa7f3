#pragma once

#include "battle/points/AbstractActivationPoint.h"
#include "engine/math/Color.h"

#include <optional>

namespace Engine {
class AreaRenderer;
class Graphic;
class ShapeRenderer;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

// Shows how a control point stands, in the colours of friend and foe, and lets hear how it is taken.
class ControlPointVisualLogic : public Utils::FastBehaviour {
    REFLECTED(ControlPointVisualLogic)

public:
    // The point's letter.
    Engine::Graphic* CharRenderer() const { return _charRenderer; }

    void Awake() override;
    void OnUpdateEvent() override;
    void OnDestroy() override;

protected:
    struct Colors {
        Engine::Color area;
        Engine::Color area2;
        Engine::Color glow;
        Engine::Color letter;
    };

    const AbstractActivationPoint::SyncData& Data() const { return _controlPoint->syncData; }
    const Engine::Color& AreaColor(bool isAllied) const { return isAllied ? _allyAreaColor : _enemyAreaColor; }
    // Who looks on; a spectator sees it as SWAT does.
    static TeamId ViewerTeam();
    Colors HeldColors() const;
    void Show(const Colors& colors);
    // The whole progress fills so much of the area.
    void ShowProgress(float wholeOffset);
    virtual bool IsOpen() const { return Data().state != AbstractActivationPoint::State::Inactive; }
    void PlaySounds();
    // By the change of the progress since the previous frame.
    virtual bool IsHeardBeingTaken(float change) const { return change > 0; }

    Engine::Graphic* _charRenderer = nullptr;

private:
    Utils::AudioClipPlayer* ChangeSound() const;

    AbstractActivationPoint* _controlPoint = nullptr;
    Engine::AreaRenderer* _areaRenderer = nullptr;
    Engine::ShapeRenderer* _glowRenderer = nullptr;
    Engine::Color _allyAreaColor;
    Engine::Color _enemyAreaColor;
    Engine::Color _allyCharColor;
    Engine::Color _enemyCharColor;
    Engine::Color _allyGlowColor;
    Engine::Color _enemyGlowColor;
    Utils::AudioClipPlayer* _captureLoopSound = nullptr;
    Utils::AudioClipPlayer* _onCaptureSound = nullptr;
    Utils::AudioClipPlayer* _onLossSound = nullptr;    // in its place when the other team comes to hold it
    Utils::AudioClipPlayer* _onNeutralSound = nullptr; // and when nobody holds it any more
    float _captureSoundFadeInTime = 0.1f;              // seconds
    float _captureSoundFadeOutTime = 0.1f;
    std::optional<AbstractActivationPoint::SyncData> _lastData; // of the previous frame
    float _captureTimer = 0;
    bool _isCaptureLoopPlaying = false;
};

// The same for a point that brings a score: it is shown while it is neutral and closed, too.
class ScorebringerControlPointVisualLogic : public ControlPointVisualLogic {
    REFLECTED(ScorebringerControlPointVisualLogic)

public:
    void OnUpdateEvent() override;

private:
    Colors StateColors() const;
    bool IsHeardBeingTaken(float change) const override;
    bool IsOpen() const override { return true; }

    Engine::Color _inactiveAreaColor;
    Engine::Color _neutralAreaColor;
    Engine::Color _inactiveCharColor;
    Engine::Color _neutralCharColor;
    Engine::Color _inactiveGlowColor;
    Engine::Color _neutralGlowColor;
};

} // namespace Game
