#pragma once

#include "abilities/concrete/DashAbility.h"
#include "characters/Health.h"
#include "engine/math/AnimationCurve.h"

namespace Game {

class Explodable;

// A leap that ends with a bang where its owner comes down.
class JumpAbility : public AbstractDashAbility {
    REFLECTED(JumpAbility)

public:
    // How it looks for the ground.
    struct GroundDetectionData {
        REFLECTED_RECORD(GroundDetectionData)
        Engine::Vector3 castPositionOffset; // taken off the owner's position
        float castSphereRadius = 0;
        float castDistance = 0;
        int castLayerMask = 0;
        float detectionStartDelay = 0; // seconds
    };

    void UpdateLogic(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void UpdateVisual(Character& owner) override;

protected:
    void OnSpawn(Character& owner, int& networkId) override;
    void SetOwner(Character& owner) override;

private:
    void Step(Character& owner);
    bool FindsGround(const Character& owner) const;
    void OnOwnerIncapable(const Health::DeathInfo&) { syncData.isActive = false; }

    bool _rotateTowardsJump = false;
    // Over the seconds of the jump: how high it is, and how hard it pushes on.
    Engine::AnimationCurve _jumpCurveVerical;
    Engine::AnimationCurve _jumpCurveHorizontal;
    Explodable* _movementEndExplodable = nullptr;
    float _jumpForce = 0;
    GroundDetectionData _groundDetectionData;

    float _timer = 0;             // since the jump began
    bool _wasSeenJumping = false; // where the match is only followed
};

} // namespace Game
