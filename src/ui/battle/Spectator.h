#pragma once

#include "engine/object/Ref.h"
#include "ui/battle/GameScreenComponent.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class CanvasGroup;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {
class FadeGroup;
}

namespace Game::UI::GameScreenComponents {

// The card of a player whom a spectator can follow.
class SpectatorPlayerElement : public Engine::Component {
    REFLECTED(SpectatorPlayerElement)

public:
    // The characters of one player; none for a card that nobody has.
    void SetTargets(const std::vector<Character*>& targets);
    bool HasTargets() const { return !_targets.empty(); }
    // The one in play, or that was.
    Character* LastTarget() const { return _lastTarget.Get(); }
    // What chooses it on the keyboard.
    void SetKey(int digit) const;
    // With whom the camera follows.
    void UpdateView(const Character* cameraTarget);

    void Awake() override;

    Engine::Event<> OnClick;

private:
    void FindLastTarget();

    Engine::Button* _button = nullptr;
    Engine::UIText* _targetName = nullptr;
    Engine::UIText* _keyLabel = nullptr;
    Engine::UIText* _targetNameMasked = nullptr; // seen where the indicator covers the name
    Engine::UIImage* _targetIndicator = nullptr;
    Engine::UIImage* _targetIndicatorMasked = nullptr;
    Engine::UIImage* _healthBarValue = nullptr;
    Engine::UIImage* _healthBarBack = nullptr;
    Engine::SceneObject* _healthBarGroup = nullptr;
    Engine::UIImage* _bagIndicator = nullptr;
    Engine::CanvasGroup* _canvasGroup = nullptr;

    std::vector<Engine::Ref<Character>> _targets; // they end with their battle
    Engine::Ref<Character> _lastTarget;
};

// Lets a spectator choose whom he follows, by a card or a key, and whether the camera turns as that one does.
class SpectatorController : public GameScreenComponent {
    REFLECTED(SpectatorController)

public:
    bool IsCameraFixed() const { return _isCameraFixed; }
    // Whom to follow now; none when the chosen card has nobody.
    Character* PickTarget();

    void Init() override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnScreenDisable() override;

private:
    void MakeCards(int count);
    void ShareOutPlayers();
    void PassOnCards(const Character* followed);
    int PressedCard() const;
    // The next one in that direction that somebody has.
    int NextCard(int index, int step) const;

    Engine::RectTransform* _controlsRoot = nullptr;
    SpectatorPlayerElement* _elementTemplate = nullptr;
    float _padding = 10;
    int _cardsPerTeam = 3; // at most
    Engine::Button* _fixedCameraButton = nullptr;
    Engine::UIImage* _fixedCameraIndicator = nullptr;
    Engine::UIImage* _manualCameraIndicator = nullptr;
    Engine::UIText* _cameraKeyLabel = nullptr;

    bool _isCameraFixed = true;
    std::vector<SpectatorPlayerElement*> _controls; // SWAT's first
    std::vector<std::vector<Engine::Ref<Character>>> _withoutCard;
    int _lastTargetIndex = -1; // none was chosen
    std::string _lastPlayer;   // whom he followed last
};

// Names the one whom the camera follows while the player himself is out.
class SpectatorInfo : public GameScreenComponent {
    REFLECTED(SpectatorInfo)

public:
    void OnScreenEnable(Character* target) override { LateUpdateComponent(target, true); }
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    FadeGroup* _fadeGroup = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _leaveLabel = nullptr; // for those with keys; the others have a button
    float _yAlone = 0;                     // of the name, without that
};

} // namespace Game::UI::GameScreenComponents
