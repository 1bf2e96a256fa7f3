#pragma once

#include "characters/Health.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Gradient.h"
#include "ui/battle/SignRoom.h"

#include <vector>

namespace Engine {
class CanvasGroup;
class UIText;
} // namespace Engine

namespace Game {

// What somebody was hit for, beside him. It rises and fades.
class DamageNumber : public Engine::Component {
    REFLECTED(DamageNumber)

public:
    // Begins anew. Damage is positive, what was healed is not.
    void Init(Character& character, int value);
    void UpdateLogic(UI::GameScreenComponents::SignRoom& room);

    const Character* ItsCharacter() const { return _character.Get(); }
    float Timer() const { return _timer; } // seconds
    int DamageValue() const { return _damageValue; }

private:
    Engine::Vector2 Way(float share) const; // of its rise, in pixels

    Engine::RectTransform* _rectTransform = nullptr;
    Engine::CanvasGroup* _group = nullptr;
    Engine::UIText* _text = nullptr;
    Engine::UIText* _outline = nullptr; // behind the text
    // How far from its place it begins, and goes on from there, as shares of the picture.
    Engine::Vector3 _offset;
    Engine::Vector3 _lifeTimeOffset{0.1f, 0.1f, 0};
    Engine::AnimationCurve _lifeTimeOffsetCurve = Engine::AnimationCurve::Linear(0, 0, 1, 1);
    float _lifeTimeOffsetDelay = 0.3f; // seconds
    float _lifeTime = 1;               // seconds from the last hit
    float _fadeOutTime = 0.2f;         // seconds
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
    UI::GameScreenComponents::SignRoom::Sign _sign;
    Engine::Vector2 _size;
    float _timer = 0;
    int _damageValue = 0;
};

// Tells the player what he does to others.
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
    float _mergeTime = 0.1f; // seconds in which a hit adds to the number of the last one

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
