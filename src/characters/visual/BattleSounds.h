#pragma once

#include "core/frame/ConfigSingleton.h"
#include "engine/math/Vector.h"

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

class Character;
class ColliderMaterialPreset;

// What sounds alike wherever it happens in a battle.
class BattleSounds : public Utils::ConfigSingleton<BattleSounds> {
    REFLECTED(BattleSounds)

public:
    // A bullet that flies close by the player's own head.
    static void PlayWhizz(const Character* shooter, const Engine::Vector3& from, const Engine::Vector3& to);
    // The thunder of what exploded too far away to be heard well.
    static void PlayFarExplosion(const Engine::Vector3& position);
    // The last cry; those of zombies are deeper.
    static void PlayDeath(const Character& character);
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
    Utils::AudioClipPlayer* boxOpened = nullptr;
    Utils::AudioClipPlayer* death = nullptr;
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
};

// What a character's feet and hands are doing, as it can be heard.
class CharacterNoises {
public:
    // Once a frame.
    void Update(const Character& character, float deltaTime);

private:
    static constexpr float Step = 1.5f; // metres
    // The player's own are always near.
    static constexpr float OwnStepsShare = 0.35f, OwnShare = 0.6f;

    void Move(const Character& character);
    void Walk(const Character& character);
    void Handle(const Character& character);
    // What the character begins to do.
    void Begin(const Character& character);
    void Play(const Character& character, Utils::AudioClipPlayer* player, float ownShare = OwnShare) const;

    float _time = 0; // seconds for which he is known
    Engine::Vector3 _lastPosition;
    float _wayToStep = Step;
    bool _isGrounded = true;
    bool _isChangingWeapon = false;
    bool _isFallen = false, _isDashing = false, _isBoosted = false, _hasCase = false, _isAtBox = false;
    float _reloading = -1; // the share that is done; below 0 while it doesn't
};

} // namespace Game
