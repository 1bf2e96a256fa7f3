#pragma once

#include "battle_net/GameTime.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

class Character;

// What the player's character feels, over the whole picture of the battle. It stands on the battle's camera, which
// tells it whom it follows.
class ScreenEffects : public Engine::Component {
    REFLECTED(ScreenEffects)

public:
    // Null when it follows nobody.
    void UpdateState(const Character* character);
    // Another battle begins, or this one is left: its times mean nothing any more.
    void Reset();

    void OnDisable() override;

private:
    // Blinded: the picture swims, the ears ring, and other sounds are muffled.
    void UpdateBlindness(const Character* character, GameTime now);
    // Held by his second breath: the edges glow.
    void UpdateSecondBreath(const Character* character, GameTime now);
    // Outside the safe zone of a battle royale the air swims before his eyes.
    static void UpdateZone(const Character* character);
    // Dancing for an event: lights that grow stronger and faster until the dance counts.
    void UpdateSoundLights(const Character* character) const;
    static void Muffle(float volume, float frequency);
    void SetDeafened(bool value);

    Engine::AnimationCurve _effectCurve = Engine::AnimationCurve::Linear(0, 0, 1, 1);   // by what is left of it
    Engine::AnimationCurve _muteCurve, _frequencyCurve;                                 // by what has passed
    Engine::AnimationCurve _powerCurve = Engine::AnimationCurve::Linear(0, 0.3f, 1, 1); // by how much was danced
    Engine::AnimationCurve _speedCurve = Engine::AnimationCurve::Linear(0, 1, 1, 3);    // of the lights, by the same
    Utils::AudioClipPlayer* _sound = nullptr;                                           // the ringing
    float _soundFadeOutDelay = 0.5f;                                                    // seconds
    int _minimumDurationMS = 3000;
    int _transitionDurationMS = 350;
    Engine::Color _secondBreathColor = Engine::Color::White();

    GameTime _blindUntil, _blindDuration;
    bool _isSecondBreathActive = false;
    float _secondBreathFrom = 0;
    GameTime _secondBreathChange;
    bool _isDeafened = false;
};

} // namespace Game
