#include "core/audio/AudioTriggers.h"

#include "core/audio/AudioClipPlayer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"

namespace Utils {

REFLECT(AudioButton, Engine::Component, FIELD(_player, Engine::MayBeMissing))
REFLECT(AudioToggle, Engine::Component, FIELD(_player, Engine::MayBeMissing))
REFLECT(AudioPlayOnStart, Engine::Component, FIELD(_delay))
REFLECT(AudioStopOnDestroy, Engine::Component, FIELD(_delay))
REFLECT(AudioPlayOnCollision, Engine::Component, FIELD(_interval))
REFLECT(Audio::AudioPlayOnEnable, Engine::Component, FIELD(_delay))
REFLECT(PlayOnEnable, FastBehaviour, FIELD(_particleSystem))

void AudioButton::Init() {
    if (std::exchange(_isInitialized, true))
        return;
    _button = GetComponent<Engine::Button>();
    if (!_player)
        _player = GetComponent<AudioClipPlayer>();
    if (_button)
        _button->onClick.Add(this, &AudioButton::PlayClick);
}

void AudioButton::PlayClick() {
    if (_player)
        _player->Play();
}

void AudioButton::SetActive(bool enabled) {
    Init();
    if (_button)
        _button->SetEnabled(enabled);
    if (_player)
        _player->SetEnabled(enabled);
}

void AudioButton::RemoveListeners() {
    Init();
    if (!_button)
        return;
    _button->onClick.Clear();
    _button->onClick.Add(this, &AudioButton::PlayClick);
}

void AudioButton::OverrideOnClickListener(Engine::Action<> action) {
    RemoveListeners();
    AddListener(std::move(action));
}

void AudioButton::AddListener(Engine::Action<> action) {
    Init();
    if (_button)
        _button->onClick.Add(std::move(action));
}

void AudioToggle::Awake() {
    if (!_player)
        _player = GetComponent<AudioClipPlayer>();
    if (auto* toggle = GetComponent<Engine::Toggle>()) {
        _wasOn = toggle->IsOn();
        toggle->onValueChanged.Add(this, &AudioToggle::OnValueChanged);
    } else if (auto* own = GetComponent<IToggleSource>()) {
        own->OnValueChanged().Add(this, [this](bool isOn) {
            _wasOn = !isOn; // it may have been changed without a word
            OnValueChanged(isOn);
        });
    }
}

void AudioToggle::OnValueChanged(bool isOn) {
    if (isOn && !_wasOn && _player)
        _player->Play();
    _wasOn = isOn;
}

void AudioPlayOnStart::Start() {
    StartRoutine(PlayWhenPossible(GetComponent<AudioClipPlayer>(), _delay));
}

Engine::Routine AudioPlayOnStart::PlayWhenPossible(Engine::Ref<AudioClipPlayer> player, float delay) {
    while (!AudioManager::HasInstance()) // no search in every frame
        co_await Engine::NextFrame();
    if (player)
        player->Play(delay);
}

void AudioStopOnDestroy::OnDestroy() {
    if (auto* player = GetComponent<AudioClipPlayer>())
        player->Stop(_delay);
}

void AudioPlayOnCollision::OnCollisionEnter(const Engine::Collision&) {
    Sound();
}

void AudioPlayOnCollision::OnEnable() {
    _lastPosition = WorldPosition();
    _lastVelocity = {};
}

// What another device moves has no body here and meets nothing. It is heard when it is turned or braked all at once.
void AudioPlayOnCollision::Update() {
    const float passed = Engine::Time::DeltaTime();
    if (passed <= 0 || GetComponent<Engine::Rigidbody>())
        return;
    constexpr float jump = 60, impact = 2.5f; // m/s; gravity brings less between two messages
    const Engine::Vector3 position = WorldPosition();
    const Engine::Vector3 velocity = (position - _lastPosition) / passed;
    const float before = _lastVelocity.Magnitude();
    if (before < jump && velocity.Magnitude() < before && (velocity - _lastVelocity).Magnitude() > impact)
        Sound();
    _lastPosition = position;
    _lastVelocity = velocity;
}

void AudioPlayOnCollision::Sound() {
    const double now = Engine::Time::Now();
    auto* player = GetComponent<AudioClipPlayer>();
    if (!player || now - _lastTime < _interval)
        return;
    _lastTime = now;
    player->Play();
}

void Audio::AudioPlayOnEnable::Awake() {
    _player = GetComponent<AudioClipPlayer>();
}

void Audio::AudioPlayOnEnable::OnEnable() {
    if (_player)
        _player->Play(_delay);
}

void Audio::AudioPlayOnEnable::OnDisable() {
    constexpr float fade = 0.2f; // seconds
    if (_player && _player->IsLoop())
        _player->Stop(fade);
}

void PlayOnEnable::OnEnable() {
    FastBehaviour::OnEnable();
    if (!_particleSystem)
        return;
    _particleSystem->Clear();
    _particleSystem->Play();
}

} // namespace Utils
