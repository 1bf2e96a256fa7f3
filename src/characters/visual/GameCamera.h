#pragma once

#include "engine/graphics/Picture.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <optional>
#include <utility>
#include <vector>

namespace Engine {
class AudioListener;
class Camera;
class Rigidbody;
class SceneObject;
class Transform;
} // namespace Engine

namespace Game {

class Border;
class Character;
class Landmark;

// Follows a character through the battle, from behind and above: a holder at its place that turns with it, one that
// looks down, one that stands back, and the camera.
class GameCamera : public Engine::Component {
    REFLECTED(GameCamera)

public:
    // Where it stands; seats and vehicles may have their own.
    struct ZoomParams {
        REFLECTED_RECORD(ZoomParams)
        bool enabled = false;
        float heigth = -15; // along the view axis, behind the character
        float offset = 4;   // metres ahead of the character at which it looks
        float slope = 40;   // degrees downwards
    };

    Engine::Camera* Camera() const { return _camera; }
    Engine::AudioListener* Listener() const { return _listener; }
    Engine::SceneObject* Snow() const { return _currentSnow; }
    Engine::SceneObject* Rain() const { return _rain; }

    void Init();
    void InitializeCurrentUsageData() { Init(); }
    // Once per frame. Without a target it stays where it is.
    void UpdateCamera(Character* target, bool immediately, bool enableSnow, bool enableRain, bool enableSkyBox,
                      float lowestHeight);
    // Both curves or none. The nearer the source, the longer and stronger.
    void Shake(const Engine::Vector3& shakeSourcePosition, float power, float timeMul,
               const Engine::AnimationCurve* ampCurve = nullptr, const Engine::AnimationCurve* periodCurve = nullptr);
    // Another snow until the battle screen closes.
    void OverrideSnow(const Engine::SceneObject* snow);
    void ResetSnowOverride();
    void ApplyDefaultSettings();
    // Nothing that somebody felt in another battle is left.
    void ResetEffects();
    // What stands for the character: its body while it is dead or lies.
    static Engine::Transform& GetTargetTransform(Character& target);
    // With nothing on the layers between the camera and its head, but for walls that are opened for the player.
    bool CanSee(const Character* character, std::uint32_t layers) const;
    // Within the picture, whatever may hide it.
    bool IsInView(const Engine::Vector3& point) const;

    // Through which the player looks at the battle. None without a picture.
    static GameCamera* Current();
    // Where the one is whom the player sees.
    Engine::Vector3 FollowedPoint() const;

    void Awake() override;

    bool isTurnedBySpectator = false; // and not by the one whom it follows

private:
    void UpdateShake();
    void UpdatePosition(Character& target, bool immediately);
    // What hides the one whom it follows is opened.
    void UpdateOpening(Character* target, bool immediately);
    // Those among the covers, and those that are nearer to the camera than that. The other covers are left.
    void HideLandmarks(std::vector<Engine::SceneObject*>& covers, float room, const Engine::Picture::Opening& opening,
                       bool immediately);
    void OpenCovers(const std::vector<Engine::SceneObject*>& covers, bool immediately);
    // What stands between the camera and a point, but for what is open and for his own car.
    std::vector<Engine::SceneObject*> FindCovers(const Engine::Vector3& point, std::uint32_t layers,
                                                 const Engine::Transform* ownCar = nullptr) const;
    // While the camera is outside the level: where its outer wall begins, seen from there, or his car beside it.
    std::optional<Engine::Vector3> FindEdgeBeforeCamera(const Engine::Transform* ownCar) const;
    // Shadows reach to the lowest ground that is seen.
    void UpdateFrustum(float lowestHeight);
    void UpdateFollowedPoint(Character& target, bool immediately);
    void UpdateListener(Character* target);
    void UpdateFieldOfView(Character* target, bool immediately);

    Engine::Camera* _camera = nullptr;
    Engine::AudioListener* _listener = nullptr;
    Engine::Transform* _targetHolder = nullptr;
    Engine::Transform* _offsetHolder = nullptr;
    Engine::Transform* _cameraHolder = nullptr;
    // Seconds, and degrees or metres per second.
    float _directionSmoothTime = 0.1f;
    float _directionMaxSpeed = 360;
    float _slopeSmoothTime = 0.1f;
    float _slopeMaxSpeed = 360;
    float _heigthSmoothTime = 0.1f;
    float _heigthMaxSpeed = 10;
    float _offsetSmoothTime = 0.1f;
    float _offsetMaxSpeed = 10;
    float _droneSmoothTime = 0.1f; // of the ground's height below a drone
    ZoomParams _defaultZoomParams;
    float _maxShakeDistance = 10;
    Engine::Vector3 _shakeAmplitude = {1, 1, 1};
    Engine::Vector3 _shakePeriod = {1, 1, 1};
    float _minShakeTime = 0.2f;
    float _maxShakeTime = 1;
    Engine::AnimationCurve _velocityToFOVCurve; // factor by metres per second
    float _fovSmooth = 0.1f;
    float _openingTime = 0.15f; // seconds
    Engine::SceneObject* _snow = nullptr;
    Engine::SceneObject* _rain = nullptr;

    Engine::Vector3 _cameraCastHalfExt{0.5f, 0.1f, 0.5f}; // what feels for the ground below a drone
    std::uint32_t _ignoreCastLayers = 0;
    Engine::Vector3 _listenerOffset{0, 0, -1}; // as a drone sees it
    float _droneDeathSmoothTime = 0.3f;        // of the way back to the owner
    float _droneDeathSmoothMaxSpeed = 1000;

    Engine::Ref<Character> _turnedAround; // by the spectator

    struct OpenCover {
        Engine::Ref<Engine::SceneObject> object;
        float share = 0; // that has vanished
        float rest = 0;  // seconds for which it stays open though it hides him no longer
    };
    std::vector<OpenCover> _openCovers;

    Engine::Ref<Border> _border;                                    // the level's; some have none
    std::vector<std::pair<Engine::Ref<Landmark>, bool>> _landmarks; // with true for those that are hidden
    Engine::Vector3 _prevPosition;                                  // the point that it follows
    float _prevPosVelocity = 0;
    Engine::Vector3 _drivenObjectDeathSmoothVelocity;
    bool _isAway = false;                         // with a drone
    const Engine::Transform* _followed = nullptr; // only to tell whether it is another one
    Engine::Vector3 _wayBack;                     // that is left to that
    float _directionVelocity = 0;
    float _slopeVelocity = 0;
    float _heigthVelocity = 0;
    float _offsetVelocity = 0;
    bool _isShaking = false;
    float _shakeTime = 0;
    float _shakeTimer = 0;
    Engine::Vector3 _shakeRandom; // phases
    Engine::Vector3 _shakeOffset;
    float _shakePower = 0;
    // Copies: who shook it may go before it rests.
    std::optional<Engine::AnimationCurve> _customShakeCurve;
    std::optional<Engine::AnimationCurve> _customShakePeriodCurve;
    bool _isSnowOverridden = false;
    Engine::SceneObject* _currentSnow = nullptr;
    float _defaultFov = 60;
    Engine::Vector3 _prevTargetPosition;
};

} // namespace Game
