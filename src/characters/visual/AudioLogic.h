#pragma once

#include "characters/AbstractLogic.h"
#include "characters/visual/BattleSounds.h"

#include <cstdint>
#include <vector>

namespace Engine {
class AudioSource;
}

namespace Utils {
class AudioClipPlayer;
}

namespace Game::CharacterLogic {

// A character's own voice, and the sound of bullets that hit it. What it voices follows the animator.
class AudioLogic : public AbstractLogic {
    REFLECTED(AudioLogic)

public:
    enum class Mode : std::int32_t { Idle = 0, Attack = 1, Rage = 2 };

    // It is silent until it has these. The delays between two are in seconds.
    void SetupIdleSound(const std::vector<Engine::AudioSource*>& sources, float minDelay, float maxDelay);
    void ResetIdleSoundTimer();

    void OnStart(int& freeNetworkId) override;
    void OnDeath(const Health::DeathInfo& info) override;
    void OnRevive() override;
    void ClientUpdate() override;

private:
    void PlayOnHealthChangedAudio(const Health::ChangeInfo& change);
    void PlaySound(Mode mode) const;
    void OnSoundModeChange(Mode mode);
    void StopAllBut(const Utils::AudioClipPlayer* kept) const;

    Utils::AudioClipPlayer* _onBulletCatchTemplate = nullptr;
    Utils::AudioClipPlayer* _idleSoundPlayer = nullptr;
    Utils::AudioClipPlayer* _attackSoundPlayer = nullptr;
    float _attackSoundDelay = 0; // seconds after the mode began
    Utils::AudioClipPlayer* _rageSoundPlayer = nullptr;
    float _rageSoundDelay = 0; // seconds after the mode began

    Utils::AudioClipPlayer* _onHealthChangedInstance = nullptr;
    std::uint64_t _lastHitFrame = 0;
    bool _soundsEnabled = false;
    float _idleSoundMinDelay = 0;
    float _idleSoundMaxDelay = 0;
    float _timeTillSound = 0;
    Mode _prevMode = Mode::Idle;
    CharacterNoises _noises;
};

} // namespace Game::CharacterLogic
