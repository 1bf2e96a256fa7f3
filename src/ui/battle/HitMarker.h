#pragma once

#include "characters/Health.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "ui/battle/GameScreenComponent.h"

namespace Engine {
class CanvasGroup;
class UIImage;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

// Flashes around whom the player aims at whenever he hits or kills somebody.
class HitMarker : public UI::GameScreenComponents::GameScreenComponent {
    REFLECTED(HitMarker)

public:
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    void ListenToChanges(Health& health);
    void OnHealthChanged(const Health& health, const Health::ChangeInfo& info);
    void OnHealthDeath(const Health::DeathInfo& info);
    void Flash(const Engine::Color& color);
    void Surround(const Character& target, float scale);
    Engine::Vector3 FindPoint(const Character& target) const;

    Engine::CanvasGroup* _group = nullptr;
    // Seconds, and curves over 0 to 1 of them.
    float _alphaTiming = 0.5f;
    Engine::AnimationCurve _alphaCurve;
    float _scaleTiming = 0.25f;
    Engine::AnimationCurve _scaleCurve;
    std::vector<Engine::UIImage*> _markers;
    Engine::Color _defaultColor, _backHitColor, _deathColor;
    float _deathTiming = 1;
    float _deathMult = 2; // on opacity and size
    Utils::AudioClipPlayer* _hitSound = nullptr;
    Utils::AudioClipPlayer* _killSound = nullptr;
    float _hitSoundCooldown = 0.05f;

    Engine::Ref<Character> _target;
    Engine::Ref<Character> _hit; // none in a ball
    // Seconds left.
    float _deathTimer = 0;
    float _alphaTimer = 0;
    float _scaleTimer = 0;
    Engine::Vector3 _lastPoint;
    double _lastHitSoundTime = -1;
};

} // namespace Game
