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

// What somebody was hit for, beside him. Each hit adds to it; it fades once there are no more. Those who stand close
// together and are hit by one shot share a number, as "833 x4".
class DamageNumber : public Engine::Component {
    REFLECTED(DamageNumber)

public:
    void Clear();
    // Damage is positive, what was healed is not.
    void Add(Character& character, int value);
    bool IsAbout(const Character& character, const UI::GameScreenComponents::SignRoom& room) const;
    // Whether he was just hit beside those whom it is about.
    bool CanTake(const Character& character, int value, const UI::GameScreenComponents::SignRoom& room) const;
    void UpdateLogic(UI::GameScreenComponents::SignRoom& room);

    const Character* ItsCharacter() const { return _people.empty() ? nullptr : _people.front().Get(); }
    int DamageValue() const { return _damageValue; }

private:
    Engine::RectTransform* _rectTransform = nullptr;
    Engine::CanvasGroup* _group = nullptr;
    Engine::UIText* _text = nullptr;
    Engine::UIText* _outline = nullptr; // behind the text
    float _lifeTime = 1;                // seconds from the last hit
    float _fadeOutTime = 0.2f;          // seconds
    int _minDamageValue = 500;
    int _maxDamageValue = 2500;
    int _minTextSize = 20;
    int _maxTextSize = 35;
    Engine::Gradient _colorGradient; // from the least to the greatest value
    Engine::Gradient _colorGradientHeal;
    Engine::AnimationCurve _scaleCurve; // over its life
    Engine::Color _damageColorOutline;
    Engine::Color _healColorOutline;

    bool Counts(const Character& character) const;
    bool IsNear(const Character& character, const UI::GameScreenComponents::SignRoom& room) const;

    std::vector<Engine::Ref<Character>> _people; // it stands beside the first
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
    DamageNumber& NumberFor(const Character& receiver, int value);

    DamageNumber* _damageNumberTemplate = nullptr;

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
