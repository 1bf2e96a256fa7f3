/*
 * Voices a character on the client by the mode its animator is in, and plays the sounds of the
 * hits it takes. ClientUpdate reads the mode each watched frame, lets OnSoundModeChange set the
 * timer and silence the other voices, and plays when the timer runs out. SetupIdleSound has to
 * succeed before the voice is heard, while hits and the character's noises don't depend on it.
 * Hits come in through the health event that OnStart subscribes to.
 */
#include "characters/visual/AudioLogic.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "engine/base/Random.h"
#include "engine/graphics/Display.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/world/Time.h"

#include <limits>
#include <utility>

namespace Game::CharacterLogic {

using Vexnet::NetworkEnviroment;

REFLECT(AudioLogic, AbstractLogic, FIELD(_onBulletCatchTemplate, Engine::MayBeMissing),
        FIELD(_idleSoundPlayer, Engine::MayBeMissing), FIELD(_attackSoundPlayer, Engine::MayBeMissing),
        FIELD(_attackSoundDelay), FIELD(_rageSoundPlayer, Engine::MayBeMissing), FIELD(_rageSoundDelay))

void AudioLogic::SetupIdleSound(const std::vector<Engine::AudioSource*>& sources, float minDelay, float maxDelay) {
    if (!_idleSoundPlayer || sources.empty())
        return;
    _idleSoundMinDelay = minDelay;
    _idleSoundMaxDelay = maxDelay;
    _idleSoundPlayer->SetupClips(sources);
    // Draws from the two delays, so they have to be set first.
    ResetIdleSoundTimer();
    _soundsEnabled = true;
}

void AudioLogic::ResetIdleSoundTimer() {
    _timeTillSound = Engine::Random::Looks().Range(_idleSoundMinDelay, _idleSoundMaxDelay);
}

void AudioLogic::OnStart(int&) {
    // Without a template there is no subscription either, so the handler can use its instance
    // unchecked.
    if (NetworkEnviroment::IsServer() || !_onBulletCatchTemplate)
        return;
    _onHealthChangedInstance = &Engine::Instantiate(*_onBulletCatchTemplate);
    _c->Health()->onChangeSeen.Add(this, &AudioLogic::PlayOnHealthChangedAudio);
}

void AudioLogic::PlayOnHealthChangedAudio(const Health::ChangeInfo& change) {
    const DamageType type = change.impactDealer.damageType;
    if (change.increased || change.delta == 0)
        return;
    if (_c->battleLogic->isLocal)
        BattleSounds::PlayOwnLoss(*_c, change.impactDealer);
    // The check for the frame comes after these, so a change that is filtered out here doesn't use
    // up the frame's one sound.
    if (!DamageTypeExtensions::IsWeapon(type) || type == DamageType::Knife ||
        !LocalSettings::Instance().CanShowBlood(_c->Team() == TeamId::ZOMBIE))
        return;
    // All pellets of a shot are heard as one hit.
    if (std::exchange(_lastHitFrame, Engine::Time::FrameCount()) != Engine::Time::FrameCount())
        _onHealthChangedInstance->Play(0, 0, true, _c->WorldPosition());
}

void AudioLogic::ClientUpdate() {
    if (!Engine::Display::Current().isWatched)
        return;
    // Ahead of the check for the voice, since steps and reloads are heard from characters without
    // idle clips too.
    if (!NetworkEnviroment::IsServer() && !_c->Health()->IsDead)
        _noises.Update(*_c, Engine::Time::DeltaTime());
    if (!_soundsEnabled)
        return;
    const auto mode = static_cast<Mode>(_c->Animator()->GetInteger(_c->animatorLogic->audioLogicMode.Id()));
    // Done before the timer is counted down, so a delay of 0 is heard in the very frame in which
    // the mode changes.
    if (mode != _prevMode)
        OnSoundModeChange(mode);
    _timeTillSound -= Engine::Time::DeltaTime();
    if (_timeTillSound >= 0)
        return;
    // Idle repeats after a new random delay. Attack and rage sound once: the largest float isn't
    // made smaller by a frame's time, so the timer stays put until the mode changes.
    if (mode == Mode::Idle)
        ResetIdleSoundTimer();
    else if (mode == Mode::Attack || mode == Mode::Rage)
        _timeTillSound = std::numeric_limits<float>::max();
    PlaySound(mode);
}

void AudioLogic::OnSoundModeChange(Mode mode) {
    _prevMode = mode;
    switch (mode) {
    case Mode::Idle:
        ResetIdleSoundTimer();
        StopAllBut(_idleSoundPlayer);
        break;
    case Mode::Attack:
        _timeTillSound = _attackSoundDelay;
        StopAllBut(_attackSoundPlayer);
        break;
    case Mode::Rage:
        _timeTillSound = _rageSoundDelay;
        StopAllBut(_rageSoundPlayer);
        break;
    }
}

void AudioLogic::PlaySound(Mode mode) const {
    Utils::AudioClipPlayer* player = mode == Mode::Idle     ? _idleSoundPlayer
                                     : mode == Mode::Attack ? _attackSoundPlayer
                                     : mode == Mode::Rage   ? _rageSoundPlayer
                                                            : nullptr;
    if (player)
        player->Play();
}

void AudioLogic::StopAllBut(const Utils::AudioClipPlayer* kept) const {
    for (Utils::AudioClipPlayer* player : {_attackSoundPlayer, _rageSoundPlayer, _idleSoundPlayer})
        if (player && player != kept)
            player->Stop();
}

void AudioLogic::OnDeath(const Health::DeathInfo&) {
    // Null spares none of the three players.
    if (_soundsEnabled && !NetworkEnviroment::IsServer())
        StopAllBut(nullptr);
}

void AudioLogic::OnRevive() {
    if (!_soundsEnabled || NetworkEnviroment::IsServer())
        return;
    ResetIdleSoundTimer();
    _c->Animator()->SetInteger(_c->animatorLogic->audioLogicMode.Id(), static_cast<int>(Mode::Idle));
    // Set along with the animator, or the next ClientUpdate could take the return to idle for a
    // change of mode and draw the delay anew.
    _prevMode = Mode::Idle;
    PlaySound(Mode::Idle);
}

} // namespace Game::CharacterLogic
