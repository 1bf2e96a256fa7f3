#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/base/Event.h"
#include "engine/math/Rect.h"
#include "engine/ui/Canvas.h"

namespace Engine {
class Camera;
}

namespace Game::UI {

// Keeps its element within the part of the screen that nothing covers.
class SafeAreaUIScaler : public Engine::Component {
    REFLECTED(SafeAreaUIScaler)

public:
    enum class ResizeMethod : std::uint8_t { Scale = 0, Resize = 1, ScaleInverted = 2 };

    // In pixels.
    static Engine::Rect GetSafeArea();
    // The scale with which everything fits into it.
    static float SafeScale();
    static float GlobalScale();
    static void SetGlobalScale(float scale);

    // Some elements stay as they are on old phones.
    bool Ignore() const;
    void Init() { Init(GlobalScale()); }
    void Init(float scale);
    void ApplySafeArea(const Engine::Rect& area);

    void Awake() override { Init(); }

private:
    bool _minimumAndroidAPILevel28 = false;
    ResizeMethod _resizeMethod = ResizeMethod::Scale;
    bool _byXAxis = true, _byYAxis = true;
};

// Serves the scene that has no screen manager yet.
class LaunchSceneUIScaler : public Engine::Component {
    REFLECTED(LaunchSceneUIScaler)

public:
    void Start() override;
};

// Keeps its element at its own size, or takes it away, where the scaler above it scales.
class SafeAreaChildHandler : public Engine::Component {
    REFLECTED(SafeAreaChildHandler)

public:
    enum class HandleType : std::uint8_t { Unscale = 0, Disable = 1 };

    void Awake() override;

private:
    HandleType _type = HandleType::Unscale;
    SafeAreaUIScaler* _scaler = nullptr; // the nearest one when not set
};

// Scales the interface by the height of screens that are wider than it was made for, by the width of others.
class CustomCanvasScaler : public Engine::CanvasScaler {
    REFLECTED(CustomCanvasScaler)

public:
    bool IsWideScreen() const { return _isWideScreen; }

    Engine::Event<bool> onMatchChanged; // with what it was before

protected:
    void Handle() override;

private:
    bool _isWideScreen = false;
};

// Lets a camera see as much from left to right on every screen.
class CameraScaler : public Utils::FastBehaviour {
    REFLECTED(CameraScaler)

public:
    void Awake() override;
    void OnUpdateEvent() override;

private:
    Engine::Camera* _camera = nullptr;
    float _initalOrthographicSize = 0;
};

// Makes an object as much higher as the screen is narrower.
class GeometryScaler : public Utils::FastBehaviour {
    REFLECTED(GeometryScaler)

public:
    void Awake() override;
    void OnUpdateEvent() override;

private:
    Engine::Vector3 _initalScale;
};

// Makes an element as wide as its parent without changing its proportions: a backdrop, say, where the screen is wider
// than the picture.
class PreservingAspectScaler : public Utils::FastBehaviour {
    REFLECTED(PreservingAspectScaler)

public:
    void Awake() override;
    void OnUpdateEvent() override;

private:
    // With which nothing of the parent is left uncovered.
    float CoveringScale() const;

    bool _neverShrinks = false;
    bool _covers = false; // also where the screen is taller than the picture
    Engine::RectTransform* _rectTransform = nullptr;
    Engine::RectTransform* _parentRectTransform = nullptr;
};

// A picture behind everything, perhaps as wide as the whole interface.
class Background : public Engine::Component {
    REFLECTED(Background)

public:
    void Init();

private:
    bool _resizeByUIRoot = false;
};

} // namespace Game::UI
