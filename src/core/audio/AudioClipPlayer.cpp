#include "core/audio/AudioClipPlayer.h"

#include "core/util/RandomUtils.h"

#include <algorithm>

namespace Utils {

REFLECT(AudioClipPlayer, Engine::Component, FIELD(_clips), FIELD(_follow), FIELD(_dontPlayTwice), FIELD(_dontReplay),
        FIELD(_sequencePlay))

namespace {

// Where nobody listens there is none, and thousands of sounds needn't search for it.
AudioManager* Voices() {
    return AudioManager::HasInstance() ? AudioManager::Instance() : nullptr;
}

} // namespace

AudioManager::Source* AudioClipPlayer::Play(float delay, float time, bool playIfBusy,
                                            std::optional<Engine::Vector3> position) {
    AudioManager* manager = Voices();
    if (!manager || _clips.empty() || (_isBusy && !playIfBusy) || _isDestroyed)
        return nullptr;
    if (_dontReplay && _lastSourcePlayed && _lastSourcePlayed->player == this && _lastSourcePlayed->clip &&
        _lastSourcePlayed->clip->IsPlaying())
        return _lastSourcePlayed;
    _prevClipIndex = ChooseClip();
    const Engine::AudioSource* original = _clips[_prevClipIndex];
    if (!original)
        return nullptr;
    const bool isOwner = !playIfBusy;
    _lastSourcePlayed = manager->Play(*original, this, position.value_or(WorldPosition()), _follow, delay, time,
                                      [self = Engine::Ref(this), isOwner] {
                                          if (!self)
                                              return;
                                          if (isOwner)
                                              self->_isBusy = false;
                                          self->OnPlayEnd.Raise(*self);
                                      });
    if (_lastSourcePlayed && isOwner)
        _isBusy = true;
    return _lastSourcePlayed;
}

int AudioClipPlayer::ChooseClip() const {
    const int count = static_cast<int>(_clips.size());
    if (_sequencePlay)
        return (_prevClipIndex + 1) % count;
    const bool isPreviousLeftOut = _dontPlayTwice && _prevClipIndex >= 0 && _prevClipIndex < count && count > 1;
    if (!isPreviousLeftOut)
        return RandomUtils::Next(count, Engine::Random::Looks());
    const int chosen = RandomUtils::Next(count - 1, Engine::Random::Looks());
    return chosen < _prevClipIndex ? chosen : chosen + 1;
}

void AudioClipPlayer::Stop(float delay) {
    _lastSourcePlayed = nullptr; // one that fades out is no longer what is wanted
    if (AudioManager* manager = Voices())
        manager->Stop(*this, delay);
}

bool AudioClipPlayer::IsLoop() const {
    return std::ranges::any_of(_clips, [](const Engine::AudioSource* clip) { return clip && clip->loop; });
}

void AudioClipPlayer::OnDestroy() {
    Stop(0);
    _isDestroyed = true;
}

} // namespace Utils
