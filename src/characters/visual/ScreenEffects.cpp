/*
 * Turns the state of the followed character into numbers for the display's effects and for the
 * sound. UpdateState has to run again and again, since it reads buffs, health and the clock afresh
 * and the fades move on through it. Blindness, the zone and the dance lights are for the player's
 * own character, while the glow of second breath shows for whoever is followed. Blindness and zone
 * share one distortion, of which the stronger wins.
 */
#include "characters/visual/ScreenEffects.h"

#include "battle/BattleManager.h"
#include "battle/events/DanceFloor.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "characters/Health.h"
#include "characters/HealthLogic.h"
#include "characters/visual/ScreenDistortions.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/audio/GameAudioManager.h"
#include "engine/graphics/Display.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game {

REFLECT(ScreenEffects, Engine::Component, FIELD(_effectCurve), FIELD(_muteCurve), FIELD(_frequencyCurve),
        FIELD(_powerCurve), FIELD(_speedCurve), FIELD(_sound), FIELD(_soundFadeOutDelay), FIELD(_minimumDurationMS),
        FIELD(_transitionDurationMS), FIELD(_secondBreathColor))

void ScreenEffects::UpdateState(const Character* character) {
    const GameTime now = Vexnet::NetworkEnviroment::Now();
    UpdateZone(character);
    UpdateBlindness(character == BattleManager::Instance()->LocalCharacter() ? character : nullptr, now);
    UpdateSecondBreath(character, now);
    UpdateSoundLights(character);
}

void ScreenEffects::Reset() {
    // With no blind duration UpdateBlindness finds nothing left, whatever the clock says.
    _blindUntil = _blindDuration = _secondBreathChange = {};
    _isSecondBreathActive = false;
    _secondBreathFrom = 0;
    SetDeafened(false);
    Engine::Display::Effects& effects = Engine::Display::Current().effects;
    effects.distortion = effects.lights = effects.edge.a = 0;
    BattleRoyaleZoneEffect::SetEffectValue(0);
    DroneDistortion::ApplyDistortion(0);
    TaserDistortion::ApplyBuff(nullptr);
}

// Who watches somebody else feels nothing of it.
void ScreenEffects::UpdateZone(const Character* character) {
    const auto* royale = character ? character->battleRoyaleLogic : nullptr;
    const bool isOutside = royale && !royale->InSafeZone() && !character->Health()->IsDead &&
                           character == BattleManager::Instance()->LocalCharacter();
    BattleRoyaleZoneEffect::SetEffectValue(isOutside ? 1 : 0);
}

void ScreenEffects::UpdateSoundLights(const Character* character) const {
    const bool isOwn = character && character == BattleManager::Instance()->LocalCharacter();
    const auto* dancer = isOwn ? character->GetComponent<CharacterLogic::DancerLogic>() : nullptr;
    const float left = dancer ? dancer->TimeLeftRatio() : 0;
    const float danced = 1 - std::min(left, 1.0f);
    Engine::Display::Effects& effects = Engine::Display::Current().effects;
    effects.lights = left > 0 ? _powerCurve.Evaluate(danced) : 0;
    // The speed is summed up over time, so that the lights do not jump when it changes. With a
    // quarter of the dance left, the default curves give power 0.825 and speed 2.5.
    effects.lightsTime += _speedCurve.Evaluate(danced) * Engine::Time::DeltaTime();
}

void ScreenEffects::UpdateBlindness(const Character* character, GameTime now) {
    const BuffsLogic::Buff* buff = character ? character->buffLogic->GetBuff(BuffData::Family::Blindness) : nullptr;
    if (buff) {
        // By default a buff of 1000 ms is stretched to 3000, and 1500 ms in, half is left. The end
        // is kept here, so the effect runs out by itself after the buff is gone.
        _blindDuration = std::max(buff->endTime - buff->lastApplyTime, GameTime::Milliseconds(_minimumDurationMS));
        _blindUntil = buff->lastApplyTime + _blindDuration;
    }
    const float left = _blindDuration > GameTime() ? std::max(0.0f, (_blindUntil - now) / _blindDuration) : 0;
    Engine::Display::Current().effects.distortion =
        std::max(left > 0 ? _effectCurve.Evaluate(left) : 0, BattleRoyaleZoneEffect::Distortion());
    SetDeafened(left > 0);
    if (left > 0)
        Muffle(_muteCurve.Evaluate(1 - left), _frequencyCurve.Evaluate(1 - left));
}

void ScreenEffects::SetDeafened(bool value) {
    // UpdateBlindness calls this each time, but the ringing must start and stop just when the
    // state changes.
    if (std::exchange(_isDeafened, value) == value)
        return;
    if (value) {
        _sound->Play();
        return;
    }
    _sound->Stop(_soundFadeOutDelay);
    // Other sounds are left with what both curves give at 1, so these must end at the unmuffled
    // values.
    Muffle(_muteCurve.Evaluate(1), _frequencyCurve.Evaluate(1));
}

void ScreenEffects::Muffle(float volume, float frequency) {
    if (auto* audio = AudioManager::Instance())
        audio->UpdateMutableSounds(volume, frequency);
}

void ScreenEffects::UpdateSecondBreath(const Character* character, GameTime now) {
    Engine::Color& edge = Engine::Display::Current().effects.edge;
    const bool isActive = character && character->Health()->IsSecondBreathActive();
    if (isActive != _isSecondBreathActive) {
        _isSecondBreathActive = isActive;
        // The change starts from the glow as it is: with a full alpha of 1, one that turns back
        // halfway through its 350 ms goes on from 0.5 without a jump.
        _secondBreathFrom = edge.a;
        _secondBreathChange = now;
    }
    const float share = (now - _secondBreathChange) / GameTime::Milliseconds(_transitionDurationMS);
    edge = _secondBreathColor;
    edge.a = Engine::Mathf::Lerp(_secondBreathFrom, isActive ? _secondBreathColor.a : 0, share);
}

void ScreenEffects::OnDisable() {
    // This also clears what the other components on the camera have written.
    Engine::Display::Current().effects = {};
    SetDeafened(false);
}

} // namespace Game
