#pragma once

#include "abilities/buffs/BuffsLogic.h"

namespace Game::CharacterLogic {

// What changes a character's health over time: it grows back after a while without damage, runs out during a second
// breath, and follows buffs.
class HealthLogic : public AbstractLogic {
    REFLECTED(HealthLogic)

public:
    bool DisableRegeneration() const { return _disableRegeneration; }
    float RegenerationDelay() const { return _regenerationDelay; }
    float RegenerationTime() const { return _regenerationTime; }
    // A share of the whole, over the time, whatever hits the character meanwhile.
    void StartForcedRegenerationForPercent(float percent, float regenerationTime);

    void ServerUpdate(bool fullUpdate) override;

    bool _disableRegeneration = false;
    float _regenerationDelay = 3; // seconds without damage
    float _regenerationTime = 5;  // seconds from nothing to full

private:
    void ReturnToLevel();
    void TickSecondBreath();
    void Regenerate();
    void RegenerateByForce();
    void ApplyBuffs();

    float _healthAdd = 0; // parts of a hit point
    GameTime _nextSecondBreathTickTime;
    int _hpToRegenerate = 0;
    float _forceRegenSpeed = 0; // hit points per second
    float _forceRegenRest = 0;  // parts of a hit point that are due
    Engine::Vector3 _footing;   // where he last stood
};

// Gives buffs for as long as the second breath lasts.
class SecondBreathBuffsLogic : public AbstractLogic {
    REFLECTED(SecondBreathBuffsLogic)

public:
    void Setup(const std::vector<Data::BuffId>& buffs);

private:
    void OnSecondBreathStateChanged(bool isActive);

    std::vector<Data::BuffId> _buffs;
    bool _secondBreathPreviousActiveState = false;
};

// A character's buffs. Modificators make it immune to some and change others; zombies take none.
class CharacterBuffsLogic : public BuffsLogic {
    REFLECTED(CharacterBuffsLogic)

public:
    float ApplyBuff(Data::BuffId id, const ImpactDealer& dealer, const Upgrades& upgrades = {}) override;
};

} // namespace Game::CharacterLogic
