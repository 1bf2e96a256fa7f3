#pragma once

#include "core/frame/Singletons.h"
#include "engine/physics/Rigidbody.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

class CharacterRagdoll;
class Hook;

// Knows all hooks of the battle: a thing hangs on one of them only.
class CoHooking : public Utils::SingletonAutoCreate<CoHooking> {
    REFLECTED(CoHooking)

public:
    void RegisterHook(Hook* hook) { registeredHooks.emplace_back(hook); }

    std::vector<Engine::Ref<Hook>> registeredHooks;
};

// Flies out, catches the first thing it touches and drags it back to its owner.
class Hook : public Engine::Component {
    REFLECTED(Hook)

public:
    enum class State : std::uint8_t { Forward = 0, Backward = 1 };
    // What of a character hangs on it: himself, his body while he lies on the ground, or the one that he left.
    enum class RagdollHookState : std::uint8_t { None = 0, Falling = 1, Dead = 2 };

    // The pivot is in the owner's space; only the direction to the target counts.
    void Init(Character& owner, const Engine::Vector3& pivot, const Engine::Vector3& targetPosition, float maxDistance);
    static Engine::Vector3 GetPivotPosition(const Character& owner, const Engine::Vector3& pivot);
    Character* HookedCharacter() const { return _hookedCharacter.Get(); }

    void Awake() override;
    void FixedUpdate() override;
    void OnTriggerEnter(Engine::Collider& other) override;

private:
    bool CanCatch(const Character* character, const Engine::Rigidbody& body) const;
    void Catch(Character* character, Engine::Rigidbody& body);
    void CatchRagdoll(CharacterRagdoll* ragdoll);
    void Drag();
    // He fell, died or got up meanwhile.
    bool HasChangedBody();
    void LetGo();
    bool IsOver() const;
    void Finish();

    State _state = State::Forward;
    float _speed = 15;                   // metres per second
    float _maxHookTargetHoldingTime = 1; // seconds
    Data::BuffId _buffOnHook;
    float _maxMassToHook = 500; // of what is no character
    bool _canAffectTeammates = false;

    float _maxDistance = 0;
    Engine::Ref<Character> _owner;
    Engine::Vector3 _initialPosition;
    Engine::Vector3 _way; // of length 1
    double _hookEndTime = 0;
    Engine::Ref<Character> _hookedCharacter;
    Engine::Ref<Engine::Rigidbody> _hookedRigidbody;
    Engine::Vector3 _hookedObjectPivot; // where it hangs from the hook
    RagdollHookState _hookedRagdollState = RagdollHookState::None;
};

// Throws a hook at the nearest enemy in its cone.
class HookWeapon : public AbstractWeapon {
    REFLECTED(HookWeapon)

public:
    Game::Hook* Hook() const { return _hook.Get(); }
    void UpdateViewCones(const Character& owner, AbstractWeaponSettings& settings) override;

protected:
    void MakeAttack(Character* owner, GameTime time) override;
    bool CheckCanAttack(const Character*) override { return true; }
    void OnSpawn(const Order& order, const Game::WeaponData& data) override;

private:
    const Engine::Transform* FindTarget(const Character& owner, const Utils::EllipticCone& viewCone) const;

    Game::Hook* _hookTemplate = nullptr;
    Engine::Vector3 _hookOffsetFromOwner;
    Engine::Ref<Game::Hook> _hook;
};

} // namespace Game
