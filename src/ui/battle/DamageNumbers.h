#pragma once

#include "characters/Health.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Gradient.h"
#include "engine/math/Rect.h"
#include "ui/battle/GameScreenComponent.h"

#include <vector>

namespace Engine {
class CanvasGroup;
class UIText;
} // namespace Engine

namespace Game {

// A number that floats over a character and fades.
class DamageNumber : public Engine::Component {
    REFLECTED(DamageNumber)

public:
    // Damage is positive, what was healed is not.
    void Init(Character& character, Engine::Transform& pivot, int value);
    void UpdateLogic(const Engine::Camera& camera, const Engine::Rect& canvas, const Engine::RectTransform& iconRoot);

    const Character* ItsCharacter() const { return _character.Get(); }
    float Timer() const { return _timer; }
    int DamageValue() const { return _damageValue; }

private:
    Engine::RectTransform* _rectTransform = nullptr;
    Engine::CanvasGroup* _group = nullptr;
    Engine::UIText* _text = nullptr;
    Engine::UIText* _outline = nullptr;             // behind the text
    Engine::Vector3 _offset;                        // on the screen
    float _topMargin = 0;                           // it stays below the score
    float _lifeTime = 1;                            // seconds
    float _fadeOutTime = 0.2f;                      // seconds
    Engine::Vector3 _lifeTimeOffset{0.1f, 0.1f, 0}; // how far it floats
    Engine::AnimationCurve _lifeTimeOffsetCurve;
    float _lifeTimeOffsetDelay = 0.3f; // seconds
    int _minDamageValue = 500;
    int _maxDamageValue = 2500;
    int _minTextSize = 20;
    int _maxTextSize = 35;
    Engine::Gradient _colorGradient; // from the least to the greatest value
    Engine::Gradient _colorGradientHeal;
    Engine::AnimationCurve _scaleCurve; // over its life
    Engine::Color _damageColorOutline;
    Engine::Color _healColorOutline;

    Engine::Ref<Character> _character;
    Engine::Ref<Engine::Transform> _pivot;
    float _timer = 0;
    int _damageValue = 0;
};

// Tells the player what he does to others. Hits in quick succession add up.
class DamageNumbersController : public UI::GameScreenComponents::GameScreenComponent {
    REFLECTED(DamageNumbersController)

public:
    void Init() override;
    void OnScreenEnable(Character* target) override;
    void OnScreenDisable() override;
    void LateUpdateComponent(Character* target, bool immediately) override;

    const std::vector<DamageNumber*>& DamageNumbers() const { return _damageNumbers; }

private:
    // The character is asked for when something happens.
    template <class Receiver>
    void Listen(Health& health, Receiver receiver);
    void OnHealthChanged(Character* receiver, const Health::ChangeInfo& change);
    void Clear() const;

    DamageNumber* _damageNumberTemplate = nullptr;
    Engine::RectTransform* _root = nullptr; // the area in which numbers may be
    float _mergeTime = 0.1f;                // seconds

    Engine::Ref<Character> _target;
    std::vector<DamageNumber*> _damageNumbers;
    std::size_t _index = 0; // of the next one to be used
    struct Listener {
        Engine::Ref<Health> health;
        Engine::Action<const Health::ChangeInfo&> handler;
    };
    std::vector<Listener> _listeners;
};

} // namespace Game
