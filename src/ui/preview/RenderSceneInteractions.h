#pragma once

#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Lamp;
class Renderer;
struct Vector2;
} // namespace Engine

namespace Game::UI {

class TouchInputRegion;

// How a preview scene answers the player, or the screen that shows it.
class RenderSceneInteractions : public Engine::Component {
    REFLECTED(RenderSceneInteractions)
};

// Turns the model under the player's finger, and lets it turn on for a while.
class RenderSceneInteractionsCharacterRotate : public RenderSceneInteractions {
    REFLECTED(RenderSceneInteractionsCharacterRotate)

public:
    // Listens to the region until Disable. Both may first turn the model back to where it started.
    void Enable(TouchInputRegion* touchInputRegion, bool resetRotation);
    void Disable(bool resetRotation);

    float CircleAngle() const { return _circleAngle; } // degrees
    void SetCircleAngle(float value);
    // Turns it without a flick.
    void ProcessDrag(float deltaX);

    void Start() override { _startRotation = _circleAngle; }
    void Update() override;
    void OnDestroy() override { Disable(true); }

private:
    void OnPointerDown() { _isDragging = true; }
    void OnPointerUp() { _isDragging = false; }
    void OnDrag(const Engine::Vector2& delta);

    Engine::Transform* _characterRoot = nullptr;
    bool _rotateRootChildren = false; // each of them in place of the root itself
    float _springFadeDrag = 10;       // how fast it comes to rest; 0: at once

    bool _isDragging = false;
    Engine::Ref<TouchInputRegion> _touchInputRegion;
    float _currentDeltaX = 0;
    float _startRotation = 0;
    float _circleAngle = 0;
};

// The turntable on which the heroes of the loadouts stand.
class RenderSceneInteractionsMainMenu : public RenderSceneInteractions {
    REFLECTED(RenderSceneInteractionsMainMenu)

public:
    float CircleAngle() const;
    void SetCircleAngle(float value);
    // The lamps take these colours, the more the less transparent they are.
    void SetBannerLights(const Engine::Color& left, const Engine::Color& right);

    void Awake() override;

private:
    Engine::Transform* _circleRoot = nullptr;
    Engine::Lamp* _leftBannerLight = nullptr;
    Engine::Lamp* _rightBannerLight = nullptr;

    Engine::Color _leftLight, _rightLight; // without banners
};

// The player and two squad mates: black figures until they join.
class RenderSceneInteractionsZombieModeLobby : public RenderSceneInteractions {
    REFLECTED(RenderSceneInteractionsZombieModeLobby)

public:
    static constexpr int EXPECTED_CHARACTERS_AMOUNT = 3;

    // 0 and 1 are the mates.
    void SetCharacterActive(int index, bool enable, float fadeTime);

    void Update() override;

private:
    struct Character {
        bool enabled = false;
        float ratio = 0; // of its brightness
    };

    void Init();

    Engine::Transform* _charactersRoot = nullptr;
    std::vector<Character> _characters;
    bool _isInitialized = false;
    float _fadeTime = 0; // seconds
};

} // namespace Game::UI
