#pragma once

#include "characters/AbstractLogic.h"
#include "characters/CharacterCapsule.h"
#include "engine/math/AnimationCurve.h"

namespace Game::CharacterLogic {

// Hurts the character when heavy things hit it fast, and knocks it down when they do so hard enough. One thing can take
// only so much within a moment.
class CollisionLogic : public AbstractLogic {
    REFLECTED(CollisionLogic)

public:
    void TryFallFromCollision(const Engine::Collision& collision);
    // Pressed against something by what an enemy moves, he is hurt and knocked down as by a blow. False when it is
    // nobody's or a friend's doing, or nothing can fell him now.
    bool TryFallFromSqueeze(const Engine::Rigidbody& body);

    void OnStart(int& freeNetworkId) override;
    void OnRevive() override { _damages.clear(); }
    void ServerUpdate(bool fullUpdate) override;
    void OnCollisionEnterEvent(const Engine::Collision& collision) override { TryFallFromCollision(collision); }
    void OnCollisionStayEvent(const Engine::Collision& collision) override;

private:
    struct DamageRB {
        const Engine::Rigidbody* rb;
        GameTime timing; // until then it counts
        int damage;
    };

    PartDividedCapsule* _partDividedCapsule = nullptr;
    Engine::AnimationCurve _massDamageCurve;   // the most that a body of this mass can take
    Engine::AnimationCurve _velocityMultCurve; // by its speed
    Engine::AnimationCurve _impulseMultCurve;
    Engine::AnimationCurve _fallDurationCurve; // by the damage
    int _damageToFall = 2000;
    float _damageWindowDuration = 0.2f;
    int _minCollisionDamage = 100;
    bool _printDebugLog = false;
    std::vector<DamageRB> _damages; // the oldest first
    // What struck him while he got up: it counts once he stands, if it still pushes him then.
    const Engine::Rigidbody* _pusher = nullptr;
};

} // namespace Game::CharacterLogic
