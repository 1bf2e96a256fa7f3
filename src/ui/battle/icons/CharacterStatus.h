#pragma once

#include "characters/Health.h"
#include "config/ids/Ids.h"
#include "core/frame/FastBehaviour.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/scene/Transform.h"
#include "engine/ui/UIText.h"
#include "ui/battle/SignRoom.h"

#include <optional>
#include <vector>

namespace Engine {
class CanvasGroup;
class RectTransform;
class Sprite;
class UIImage;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;
class GradientBlinkGroup;

// The sign of one buff. It blinks more and more towards the buff's end.
class BuffIconsElement : public Engine::Component {
    REFLECTED(BuffIconsElement)

public:
    void SetIconVisuals(bool isDebuff, const Engine::Color& color);
    // With the share of the buff's time that has passed; 1 hides it.
    void UpdateIcon(float passed);
    bool Enabled() const { return _isShown; }
    Engine::RectTransform& RectTransform() const { return _label->GetRectTransform(); }

private:
    Engine::UIText* _label = nullptr;
    Engine::CanvasGroup* _canvasGroup = nullptr;
    Engine::AnimationCurve _blinckCurve; // visible where it is above 0

    bool _isShown = false;
};

namespace GameScreenComponents {

// Floats over a character: its name, its health, its buffs, what it says with an icon, and an arrow to it while it is
// out of view.
class CharacterStatus : public Utils::FastBehaviour {
    REFLECTED(CharacterStatus)

public:
    enum class DrawMode : std::int32_t { Player = 0, Ally = 1, AllyInZombieMode = 2, Enemy = 3, Spectator = 4 };

    // It belongs to this character from now on, and hears of its health.
    void Follow(Character& character, DrawMode mode);
    // Null once the character is gone.
    Character* Owner() const { return _owner.Get(); }
    // Also of who has been knocked down.
    Engine::Vector3 HeadPosition() const;
    void SetActive(bool isActive);
    // Whoever is behind a wall, or among others.
    void ShowFaint(bool isFaint) const;
    void HideAll();
    // In a color of its own, if it has one.
    void SetNickname(const std::string& name, const std::optional<Engine::Color>& color);
    void ShowNickname(bool isShown);
    bool IsNameShown() const;       // to be read
    void ShowPointer(bool isShown); // to who is out of view
    void ShowHealth(bool isShown, bool immediately);
    void UpdateHealthBarSize(int maxHealth);
    void UpdateHealth(float share);
    void SetHealthBarColor(const Engine::Color& color);
    const Engine::Color& HealthBarColor() const { return _healthBarColor; }
    void SetPointerColor(const Engine::Color& color) const; // of the arrow
    void ShowHeroEmotionIcon(Engine::Sprite* icon, const Engine::Color& color, std::string name, float seconds);
    void UpdateUltimateIcon(bool isKnown);
    void UpdateBuffIcons(bool isShown);
    void SetRotation(float degrees); // of the arrow
    // What is shown of it with or without the name, from its middle.
    Engine::Rect Reach(bool hasName) const;

    Engine::RectTransform& RectTransform() const { return *_rectTransform; }
    GradientBlinkGroup& Gradient() const { return *_gradient; }
    DrawMode Mode() const { return _drawMode; }

    void Awake() override;
    void OnUpdateEvent() override;

    bool ShowingChatIcon = false;
    bool Injured = false;
    SignRoom::Sign sign;
    Data::HeroEmotionId emotionId; // what the character wants to tell; not shown yet

private:
    // The bar shows for a while what an enemy lost to the player.
    void Health_onValueChanged(const Health::ChangeInfo& change);
    void ProcessSecondBreath(bool isActive);
    void OnRevive();
    void RefreshPointer() const;
    void PaintHealthBar() const;
    float GetFillAmount(const Engine::UIImage& fill) const;
    void SetFillAmount(const Engine::UIImage& fill, float amount) const;
    Engine::Routine ShrinkSecondaryFill();
    bool IsBuffShown(std::size_t family) const;
    void LayoutBuffIcons(std::size_t count) const;

    Engine::RectTransform* _rectTransform = nullptr;
    GradientBlinkGroup* _gradient = nullptr;
    Engine::CanvasGroup* _canvasGroup = nullptr;
    Engine::CanvasGroup* _nicknameCanvasGroup = nullptr;
    Engine::CanvasGroup* _offScreenPointerCanvasGroup = nullptr;
    std::vector<Engine::UIText*> _texts; // all show the name
    Engine::UIText* _nicknameShadow = nullptr;
    CustomCanvasGroup* _healthBarFadeGroup = nullptr;
    Engine::UIImage* _healthBarFill = nullptr; // lies on the background, as the second one does
    Engine::UIImage* _healthBarSecondaryFill = nullptr;
    Engine::UIImage* _healthBarBack = nullptr;
    float _healthbarUpdateDelay = 0.5f;            // seconds until the second filling shrinks
    int _healthbarUpdateSpeed = 2;                 // then by so many hundredths in each frame
    Engine::UIImage* _ultimateIndicator = nullptr; // may be missing
    Engine::Color _allyUltimateColor = Engine::Color::White(), _enemyUltimateColor = Engine::Color::White();
    CustomCanvasGroup* _heroEmotionIconCustomCanvasGroup = nullptr;
    Engine::UIImage* _heroEmotionIcon = nullptr;
    Engine::UIText* _heroEmotionLabel = nullptr;
    float _scale = 1.2f; // to which the icon grows
    float _timeToShow = 0.2f;
    Engine::AnimationCurve _showCurve;
    int _maxBuffsCountVisible = 3;
    BuffIconsElement* _buffIconsElementTemplate = nullptr;
    CustomCanvasGroup* _buffCustomCanvasGroup = nullptr;
    float _buffSpacing = 2;

    Engine::Ref<Character> _owner;
    Engine::Transform* _head = nullptr;
    std::vector<BuffIconsElement*> _buffElements;
    Engine::Vector3 _startScale;
    Engine::Vector2 _emotionPlace;
    float _nameWidth = 0; // as it is read
    float _timer = 0;
    double _timeTillOff = 0;
    float _backAlpha = 1;
    Engine::RoutineHandle _shrinking;
    DrawMode _drawMode = DrawMode::Player;
    bool _isActive = true;
    bool _isPointerWanted = false;
    Engine::Color _healthBarColor;
    std::optional<Engine::Color> _healthBarColorOverride;
};

} // namespace GameScreenComponents
} // namespace Game::UI
