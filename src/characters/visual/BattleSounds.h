#pragma once

#include "core/frame/ConfigSingleton.h"
#include "engine/math/Vector.h"

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

class Character;
class ColliderMaterialPreset;
struct ImpactDealer;

// What sounds alike wherever it happens in a battle.
class BattleSounds : public Utils::ConfigSingleton<BattleSounds> {
    REFLECTED(BattleSounds)

public:
    // A bullet that flies close by the player's own head.
    static void PlayWhizz(const Character* shooter, const Engine::Vector3& from, const Engine::Vector3& to);
    // The thunder of what exploded too far away to be heard well.
    static void PlayFarExplosion(const Engine::Vector3& position);
    // A cry of who is hurt, and the last one, each in his own voice.
    static void PlayHurt(const Character& character) { Cry(Instance().hurt, character); }
    static void PlayDeath(const Character& character) { Cry(Instance().death, character); }
    static void PlayTaunt(const Character& character) { Cry(Instance().taunt, character); }
    // A sign that he gives, as soon as it is seen.
    static void PlaySign(const Character& character);
    // What the player himself feels of it.
    static void PlayOwnLoss(const Character& character, const ImpactDealer& dealer);
    // For everybody in the battle.
    static void PlayStart() { Play(Instance().start); }
    static void PlayLastSecond() { Play(Instance().lastSeconds); }

    Utils::AudioClipPlayer* steps = nullptr;
    Utils::AudioClipPlayer* metalSteps = nullptr;
    ColliderMaterialPreset* metal = nullptr; // what that is
    Utils::AudioClipPlayer* jump = nullptr;
    Utils::AudioClipPlayer* land = nullptr;
    Utils::AudioClipPlayer* fall = nullptr; // off one's feet
    Utils::AudioClipPlayer* dash = nullptr;
    Utils::AudioClipPlayer* boost = nullptr; // of what makes one run faster
    Utils::AudioClipPlayer* caseTaken = nullptr;
    Utils::AudioClipPlayer* caseLost = nullptr; // the others have taken it
    Utils::AudioClipPlayer* boxOpened = nullptr;
    Utils::AudioClipPlayer* hurt = nullptr;
    Utils::AudioClipPlayer* death = nullptr;
    Utils::AudioClipPlayer* taunt = nullptr;
    Utils::AudioClipPlayer* sign = nullptr;
    Utils::AudioClipPlayer* ownHit = nullptr;
    Utils::AudioClipPlayer* drained = nullptr; // by gas, electricity or outside the zone
    Utils::AudioClipPlayer* magazineOut = nullptr;
    Utils::AudioClipPlayer* magazineIn = nullptr;
    Utils::AudioClipPlayer* bolt = nullptr;
    Utils::AudioClipPlayer* shellIn = nullptr; // of shotguns
    Utils::AudioClipPlayer* pump = nullptr;    // of shotguns
    Utils::AudioClipPlayer* changeWeapon = nullptr;
    Utils::AudioClipPlayer* emptyClip = nullptr;
    Utils::AudioClipPlayer* whizz = nullptr;
    Utils::AudioClipPlayer* farExplosion = nullptr;
    Utils::AudioClipPlayer* start = nullptr;
    Utils::AudioClipPlayer* lastSeconds = nullptr; // for each of them

private:
    static void Play(Utils::AudioClipPlayer* player);
    static void Cry(Utils::AudioClipPlayer* player, const Character& character);

    // Seconds; the pellets of one shot are heard as one.
    static constexpr double DrainPause = 0.3, PelletPause = 0.06;
    static bool HasPassed(double pause, double& last);

    double _lastDrain = 0, _lastHit = 0, _lastWhizz = 0;
};

// What a character's feet and hands are doing, as it can be heard.
class CharacterNoises {
public:
    // Once a frame.
    void Update(const Character& character, float deltaTime);

private:
    static constexpr float Step = 1.5f; // metres
    // The player's own are always near.
    static constexpr float OwnStepsShare = 0.35f, OwnShare = 0.6f, OwnEmptyClipShare = 2;

    void Move(const Character& character);
    void Walk(const Character& character);
    void Handle(const Character& character);
    // What the character begins to do.
    void Begin(const Character& character);
    void Play(const Character& character, Utils::AudioClipPlayer* player, float ownShare = OwnShare,
              float othersShare = 1) const;
    void PlayFeet(const Character& character, Utils::AudioClipPlayer* player) const;

    float _time = 0; // seconds for which he is known
    Engine::Vector3 _lastPosition;
    float _wayToStep = Step;
    bool _isGrounded = true;
    bool _isChangingWeapon = false;
    bool _isFallen = false, _isBoosted = false, _hasCase = false, _isAtBox = false, _isOutOfRounds = false;
    int _dashesLeft = 0;
    float _reloading = -1; // the share that is done; below 0 while it doesn't
};

} // namespace Game
