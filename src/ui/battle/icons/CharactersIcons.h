#pragma once

#include "config/ids/Ids.h"
#include "core/frame/FastBehaviour.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Gradient.h"
#include "engine/math/Vector.h"
#include "ui/battle/OnScreenIconsPositionHelper.h"
#include "ui/battle/SignRoom.h"

#include <optional>
#include <string>

namespace Engine {
class CanvasGroup;
class RectTransform;
class UIText;
} // namespace Engine

namespace Game {
class Health;
}

namespace Game::UI::GameScreenComponents {

class CharacterStatus;

// A short text that rises and fades.
class CharacterFloatingText : public Utils::FastBehaviour {
    REFLECTED(CharacterFloatingText)

public:
    void Show(const std::string& text, Engine::Vector2 position);
    // By its own height, for the next one.
    void MakeRoom();
    void Hide();

    void Awake() override;
    void OnUpdateEvent() override;

private:
    Engine::RectTransform* _rectTransform = nullptr;
    Engine::CanvasGroup* _canvasGroup = nullptr;
    Engine::UIText* _text = nullptr;
    float _duration = 1; // seconds; the curves run over 0 to 1 of them
    Engine::Vector2 _offset;
    Engine::AnimationCurve _movementCurve, _alphaCurve;

    Engine::Vector2 _initialPosition;
    float _timer = 0;
};

// Keeps a status over every character whom the player may know of, and decides in each frame what it tells.
class CharactersIcons : public GameScreenComponent {
    REFLECTED(CharactersIcons)

public:
    static constexpr std::size_t MaxElements = 80;

    // The middle of the name that is shown over him; none while it isn't.
    std::optional<Engine::Vector2> FindName(const Character& character) const;
    // Over the character whom the player controls or watches.
    void ShowFloatingText(const std::string& text);

    void Init() override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGroupChanged(const Meta::GroupInfo* group) override;
    void OnGameOver() override { OnScreenDisable(); }
    void OnScreenDisable() override;

private:
    using Icons = OnScreenIconsPositionHelper;

    // What the target knows of a character.
    struct Sight {
        Icons::OnScreenPositionInfo place;
        bool isAlly = false;
        bool isMarked = false;
        bool isOpponent = false; // of the target
        bool isAttacker = false; // he aims at the target
        bool isHunted = false;   // by the target's team
        bool isSeen = false;     // nothing covers him
        bool isNamed = false;

        bool IsNear() const { return isAlly || isMarked || isOpponent; }
    };

    void InitElements(const Character& target);
    void Follow(CharacterStatus& status, Character& character, const Character& target) const;
    void ShowName(CharacterStatus& status) const; // in a color that the arrow shares
    void UpdateElement(CharacterStatus& status, const Character& target, const Icons::CameraData& camera);
    // Whether he has his name and health over him.
    static bool IsTold(const CharacterStatus& status, const Sight& sight);
    static void Tell(CharacterStatus& status, const Sight& sight);
    void AskForRoom(CharacterStatus& status, const Sight& sight, Engine::Vector2 place) const;
    void ShowEmotion(CharacterStatus& status, const Sight& sight) const;
    void OnHeroEmotionMessage(Data::HeroEmotionId emotion, Character* character);

    Engine::RectTransform* _root = nullptr; // its anchors bound the places of the arrows
    CharacterStatus* _iconTemplate = nullptr;
    CharacterFloatingText* _floatingTextTemplate = nullptr;
    float _offset = 0.5f; // metres above the head
    Engine::Gradient _alliesGradient, _enemyGradient;
    Engine::Color _teammateColor; // of the names and arrows of the player's own squad

    std::vector<CharacterStatus*> _elements; // made when they are first needed, and kept
    bool _isInitialized = false;
    std::vector<CharacterFloatingText*> _floatingTexts;
    std::size_t _nextFloatingTextIndex = 0;
    Engine::Vector2 _targetPosition;
    Engine::Rect _canvasRect;
};

} // namespace Game::UI::GameScreenComponents
