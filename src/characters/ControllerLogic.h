#pragma once

#include "characters/AbstractLogic.h"

namespace Game {
class ColliderMaterial;
}

namespace Game::CharacterLogic {

// Between the animation and the body: hands on the animation's steps, lets pushes fade, notices deep falls and keeps
// the capsule as tall as the animated figure.
class ControllerLogic : public AbstractLogic {
    REFLECTED(ControllerLogic)

public:
    ColliderMaterial* DamagerReceiverMaterial() const { return _damageReceiverMaterial; }
    const std::vector<Engine::Transform*>& BoundingLimbsY() const { return _boundingLimbsY; }
    // Of a push.
    void AddVelocity(const Engine::Vector3& velocity) { _velocity += velocity; }
    bool IsInSmoke() const;

    void OnStart(int& freeNetworkId) override;
    void OnDeath(const Health::DeathInfo& info) override;
    void OnRevive() override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;
    void AnimatorMoveEvent(float dt) override;

    bool IsHeightLocked = false;

private:
    void MoveBy(const Engine::Vector3& step);
    void FollowControllable(bool isLed);
    void FadePush(float dt);
    void UpdateAltitude();
    float FindAltitude() const;
    void UpdateCharacterSize();

    ColliderMaterial* _damageReceiverMaterial = nullptr;
    std::vector<Engine::Transform*> _boundingLimbsY;
    float _controllerUpdateSizeEpsilon = 0.01f;
    float _drag = 3; // share of a push that is lost per second
    float _gravityThreshold = -1;
    float _altitudeThresholdToDeath = 10;
    int _smokeMask = 0;
    float _smokeCheckRadius = 0.5f;
    bool _usePrototypeFramerateIndependentMovement = false;
    Engine::Vector3 _velocity;
    float _altitude = 0;
    Engine::Vector3 _lastPosition;
    Engine::Vector3 _lastAnimatorDeltaPosition;
    float _lastAnimatorDeltaTime = 1;
};

} // namespace Game::CharacterLogic
