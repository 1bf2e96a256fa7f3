#pragma once

#include "config/ids/Ids.h"
#include "core/frame/FastBehaviour.h"
#include "engine/object/Ref.h"

#include <vector>

namespace Engine {
class Collider;
class SphereCollider;
} // namespace Engine

namespace Game {

class AbstractMissile;
class BuffsLogic;
class Character;
class ElectricFieldAbility;
enum class TeamId : std::int32_t;

// Something that the discharge of an electric field can strike, and what that does to it.
class ElectricFieldTarget : public Engine::Component {
    REFLECTED(ElectricFieldTarget)

public:
    enum class TargetAction : std::int32_t { Stun = 0, Stop = 1, Destroy = 2 };
    // The greatest is the most important one.
    enum class TargetPriority : std::int32_t {
        None = 0,
        Mine = 1,
        CharacterAbilityUse = 2,
        Missile = 3,
        CharacterAdrenalineBuff = 4,
        CharacterAdrenalineUse = 5
    };

    // The target of a collider, or of the character to whom it belongs. Null without one.
    static ElectricFieldTarget* Of(const Engine::Collider& collider);

    TargetAction Action() const { return _action; }
    bool ShowHitEffect() const { return _showHitEffect; }
    Engine::SceneObject& TargetObject() const { return GetSceneObject(); }
    void Attack(const ElectricFieldAbility& ability);

    virtual bool IsAlive() const { return true; }
    virtual bool IsValid() const { return true; }
    virtual TargetPriority Priority() const { return TargetPriority::None; }
    virtual Character* GetOwner() const { return nullptr; }
    virtual Game::TeamId TeamId() const = 0;
    virtual int NetworkId() const = 0;
    virtual void Kill() = 0;
    virtual void Stop() = 0;
    virtual void ApplyBuffs(const std::vector<Data::BuffId>& ids, Character* owner) = 0;
    virtual Engine::Transform& GetAimTarget() const { return GetTransform(); }

private:
    TargetAction _action = TargetAction::Stun;
    bool _showHitEffect = false;
};

class ElectricFieldCharacterTarget : public ElectricFieldTarget {
    REFLECTED(ElectricFieldCharacterTarget)

public:
    bool IsAlive() const override;
    bool IsValid() const override;
    TargetPriority Priority() const override;
    Character* GetOwner() const override { return _character; }
    Game::TeamId TeamId() const override;
    int NetworkId() const override;
    void Kill() override {}
    void Stop() override {}
    void ApplyBuffs(const std::vector<Data::BuffId>& ids, Character* owner) override;
    Engine::Transform& GetAimTarget() const override;

    void Awake() override;

private:
    bool IsExcited() const;

    float _abilityUseDetectionTime = 0.1f; // seconds after a use in which it is worth a strike
    Character* _character = nullptr;
};

class ElectricFieldMissileTarget : public ElectricFieldTarget {
    REFLECTED(ElectricFieldMissileTarget)

public:
    bool IsAlive() const override;
    bool IsValid() const override;
    TargetPriority Priority() const override {
        return _needMarkTargetBuffCheck ? TargetPriority::Mine : TargetPriority::Missile;
    }
    Character* GetOwner() const override;
    Game::TeamId TeamId() const override;
    int NetworkId() const override;
    void Kill() override;
    void Stop() override;
    void ApplyBuffs(const std::vector<Data::BuffId>& ids, Character* owner) override;

    void Awake() override;

private:
    bool _needMarkTargetBuffCheck = false; // it lies hidden until it is marked
    AbstractMissile* _missile = nullptr;
    BuffsLogic* _buffsLogic = nullptr;
};

// Knows which enemies are within a sphere around its owner, and which of them is worth the most.
class ElectricFieldTrigger : public Utils::FastBehaviour {
    REFLECTED(ElectricFieldTrigger)

public:
    float Range() const;
    void SetRange(float value);
    // Before anybody enters.
    void ApplyOwner(Character* owner, ElectricFieldAbility* ownerAbility);
    ElectricFieldTarget* GetTarget() const; // null when there is none
    bool HasTarget(const ElectricFieldTarget& target) const;
    void RemoveTarget(const ElectricFieldTarget& target);
    void ClearTargets() { _targets.clear(); }

    void Awake() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnTriggerExitEvent(Engine::Collider& other) override;

private:
    Engine::SphereCollider* _collider = nullptr;
    Engine::Ref<Character> _owner;
    ElectricFieldAbility* _ownerAbility = nullptr;
    std::vector<Engine::Ref<ElectricFieldTarget>> _targets;
};

} // namespace Game
