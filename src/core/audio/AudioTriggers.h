#pragma once

#include "core/audio/IToggleSource.h"
#include "core/frame/FastBehaviour.h"
#include "engine/base/Event.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"

namespace Engine {
class Button;
class ParticleSystem;
} // namespace Engine

namespace Utils {

class AudioClipPlayer;

// Each of these plays, or stops, the clip player on its own object, unless it names another one.

class AudioButton : public Engine::Component {
    REFLECTED(AudioButton)

public:
    void Awake() override { Init(); }
    void Init();

    // Switches the button and its sound.
    void SetActive(bool enabled);

    // What else a click does. The sound always stays.
    void OverrideOnClickListener(Engine::Action<> action);
    void RemoveListeners();
    void AddListener(Engine::Action<> action);

private:
    void PlayClick();

    Engine::Ref<AudioClipPlayer> _player;
    Engine::Ref<Engine::Button> _button;
    bool _isInitialized = false;
};

// Sounds when the toggle of its object goes on.
class AudioToggle : public Engine::Component {
    REFLECTED(AudioToggle)

public:
    void Awake() override;

private:
    void OnValueChanged(bool isOn);

    Engine::Ref<AudioClipPlayer> _player; // that of its object when not set
    bool _wasOn = false;
};

class AudioPlayOnStart : public Engine::Component {
    REFLECTED(AudioPlayOnStart)

public:
    void Start() override;

private:
    static Engine::Routine PlayWhenPossible(Engine::Ref<AudioClipPlayer> player, float delay);

    float _delay = 0;
};

class AudioStopOnDestroy : public Engine::Component {
    REFLECTED(AudioStopOnDestroy)

public:
    void OnDestroy() override;

private:
    float _delay = 0;
};

// Sounds when something hits it, or it hits something.
class AudioPlayOnCollision : public Engine::Component {
    REFLECTED(AudioPlayOnCollision)

public:
    void OnCollisionEnter(const Engine::Collision& collision) override;
    void OnEnable() override;
    void Update() override;

private:
    void Sound();

    float _interval = 0.15f; // seconds, at least
    double _lastTime = -1;
    Engine::Vector3 _lastPosition, _lastVelocity; // only for one without a body
};

namespace Audio {

class AudioPlayOnEnable : public Engine::Component {
    REFLECTED(AudioPlayOnEnable)

public:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override; // ends what goes round

private:
    float _delay = 0;
    Engine::Ref<AudioClipPlayer> _player;
};

} // namespace Audio

// Starts a particle effect anew whenever it is enabled.
class PlayOnEnable : public FastBehaviour {
    REFLECTED(PlayOnEnable)

public:
    void OnEnable() override;

private:
    Engine::Ref<Engine::ParticleSystem> _particleSystem;
};

} // namespace Utils
