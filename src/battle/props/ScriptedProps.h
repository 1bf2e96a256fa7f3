#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/math/Vector.h"

#include <string>
#include <vector>

namespace Engine {
class Animator;
class Renderer;
class Rigidbody;
class Texture;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Vexnet {
class SyncFloatVarComponent;
class TriggerEmptyComponent;
} // namespace Vexnet

namespace Game {

// A tank, or another machine without a driver, that comes to life at its time, plays its scene, sets things off on the
// way and fades out of sight.
class TankLogic : public Utils::FastBehaviour {
    REFLECTED(TankLogic)

public:
    struct Event {
        REFLECTED_RECORD(Event)
        float timing = 0; // seconds after the tank's start
        Engine::SceneObject* enableObject = nullptr;
        bool enable = true;
        bool active = false; // it has happened
    };

    void Awake() override;
    void OnFixedUpdateEvent() override;
    void OnUpdateEvent() override;

private:
    void UpdateEvents(float now);
    void Fade(float shown) const;

    float _startTime = 25; // seconds of game time
    Engine::Animator* _animator = nullptr;
    std::string _animationName;
    Engine::Animator* _tankEngineAnimator = nullptr;
    Vexnet::SyncFloatVarComponent* _syncTankMaterial = nullptr; // value 0
    Engine::Renderer* _tankVisual = nullptr; // fades with all that is below it
    int _tankMaterialEventIndex = 0;   // which event begins the fading
    float _tankMaterialChangeTime = 1; // seconds
    Vexnet::SyncFloatVarComponent* _leftWheelsSync = nullptr;
    Vexnet::SyncFloatVarComponent* _rightWheelSync = nullptr;
    std::vector<Engine::Transform*> _leftWheels;
    std::vector<Engine::Transform*> _rightWheels;
    std::vector<Event> _events;
    bool _enabled = false; // it has started
};

// Lets a track run as its bone rises: by pictures of it, each a little farther along.
class TankCaterpillar : public Utils::FastBehaviour {
    REFLECTED(TankCaterpillar)

public:
    void Awake() override;
    void OnUpdateEvent() override;

private:
    Engine::Renderer* _renderer = nullptr;
    Engine::Transform* _transform = nullptr; // at each metre of height the pictures begin anew
    std::vector<Engine::Texture*> _pictures;
};

// Crosses the level again and again, behind a signal light, and stops for nobody.
class TrainLogic : public Utils::FastBehaviour {
    REFLECTED(TrainLogic)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override;

private:
    void Go();
    void Depart();
    void UpdateSemaphore(float now);

    // Seconds of game time.
    float _startTime = 12;          // the first departure, and from each one to the next
    float _moveTime = 11;           // for one crossing
    Engine::Vector3 _startPosition; // in the space of the train's parent
    Engine::Vector3 _finalPosition;
    Engine::Rigidbody* _train = nullptr;
    Utils::AudioClipPlayer* _audioPlayer = nullptr;
    Vexnet::TriggerEmptyComponent* _trigger = nullptr;
    Engine::Animator* _semaphoreAnimator = nullptr;
    float _semaphoreStartTime = 12; // after the next departure's time
    float _semaphoreLifeTime = 11;

    bool _isTrainGoing = false;
    float _movementTimer = 0;
    float _currentStartTime = 0;
    bool _isSemaphore = false;
    float _currentSemaphoreStartTime = 0;
};

} // namespace Game
