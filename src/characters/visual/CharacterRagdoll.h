#pragma once

#include "battle_net/sync/SyncComponent.h"
#include "core/frame/FastBehaviour.h"
#include "engine/base/Event.h"
#include "engine/object/Ref.h"
#include "engine/physics/Rigidbody.h"

#include <array>
#include <unordered_map>
#include <vector>

namespace Engine {
class Collider;
class ParticleSystem;
} // namespace Engine

namespace Utils {
class SurfaceMark;
}

namespace Vexnet {
class SyncTransformComponent;
}

namespace Game {

class BattleEntity;
class Character;
class CharacterHeroSkin;
class ColliderMaterial;
class ControllableEntrance;

// A second body of a character, which takes its place when it can't stand.
class AbstractRagdoll : public Utils::FastBehaviour {
    REFLECTED(AbstractRagdoll)

public:
    virtual void SetActive(bool isActive);
    virtual void InitCharacter(Character& character);
    // Takes the character's pose.
    virtual void UpdateRagdoll() {}

    // Dresses it like the character.
    void SetOtfit(Character& character);
    CharacterHeroSkin* Outfit() const { return _outfit.Get(); }

    Engine::Transform* Head() const { return _head; }
    Engine::Transform* Hips() const { return _hips; }
    // From the hips on, each followed by those below it. Only bones that the character has under the same names.
    const std::vector<Engine::Transform*>& RagdollBones() const { return _ragdollBones; }
    // To the character's own bones.
    const std::unordered_map<Engine::Transform*, Engine::Transform*>& Mapping() const { return _ragdollMapping; }

    Character* AssociatedCharacter() const { return _associatedCharacter.Get(); }

    void OnDestroy() override;

protected:
    // Each bone stands where the character's is.
    void TakePose();

    Engine::Transform* _head = nullptr;
    Engine::Transform* _hips = nullptr;
    Engine::Ref<Character> _associatedCharacter;

private:
    void FillRagdollMappingAndBones(Engine::Transform& characterBone, Engine::Transform& bone);

    Engine::Ref<CharacterHeroSkin> _outfit;
    std::vector<Engine::Transform*> _ragdollBones;
    std::unordered_map<Engine::Transform*, Engine::Transform*> _ragdollMapping;
};

// The body that falls: one rigid body for each bone. It lies there for a while after its character died, or until the
// character gets up. The dead are only seen: the match goes on as if they weren't there, unless somebody holds or
// throws them. Whatever can take hold of them calls Physics::ShowExtras, so that they lie in the same place in every
// match.
class CharacterRagdoll : public AbstractRagdoll {
    REFLECTED(CharacterRagdoll)

public:
    void InitCharacter(Character& character) override;
    void UpdateRagdoll() override;
    // The match depends on where it will lie, so it falls whether or not somebody looks.
    void FallUnseen();
    // In the character's place, with its speed. Only where the match is decided.
    void ShowRagdoll(const Engine::Vector3& force);
    void HideRagdoll() { SetActive(false); }
    void Reset();
    // Clients don't let it slide here, and who held it has lost it.
    void Teleport();
    // Held still while its character gets up.
    bool RessurectLocked() const { return _ressurectLocked; }
    void SetRessurectLock(bool value);
    void SetRigidbodiesIsKinematic(bool value);
    // Hits on it hurt the character from now on, or nobody.
    void UpdateColliderMaterials(Character* character);
    void SetBonesVelocity(const Engine::Vector3& velocity, const Engine::Vector3& angularVelocity);
    // The whole of it, so that one of its bodies comes to the position.
    void Move(const Engine::Rigidbody& rigidbody, const Engine::Vector3& targetPosition);
    void Move(const Engine::Vector3& delta);

    // One for each bone; none where it has no body, and on devices that only follow the match.
    const std::vector<Engine::Ref<Engine::Rigidbody>>& Rigidbodies() const { return _ragdollRigidbodies; }
    Game::BattleEntity* BattleEntity() const { return _battleEntity; }
    Engine::Transform* HealthChangedEffectRoot() const { return _healthChangedEffectRoot; }
    Engine::Transform* Spine2() const { return spine2; }
    Engine::Vector3 RessurectPosition() const;
    float GravityGunPullForceMult() const { return _gravityGunPullForceMult; }
    float GravityGunPushForceMult() const { return _gravityGunPushForceMult; }
    // How many weapons and abilities hold it.
    int GravityAffectorsCount() const { return _gravityAffectorsCount; }
    void SetGravityAffectorsCount(int value) { _gravityAffectorsCount = std::max(0, value); }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdateEvent() override;
    void OnFixedUpdateEvent() override;

    Engine::Event<CharacterRagdoll*> OnTeleport; // for one time only
    Engine::Event<> onEnabled;
    Engine::Event<> onDisabled;

private:
    bool IsLeftAlone() const;
    void TipOver();
    void UpdateLayer();
    void SetExtra(bool value);
    void PlaceBloodSplatter();

    Engine::Transform* spine2 = nullptr;
    float _lifeTime = 10; // seconds after its character's death
    Utils::SurfaceMark* _bloodSplatterTemplate = nullptr;
    int _layerMask = 1; // the ground for it
    float _verticalOffset = 0.05f;
    ControllableEntrance* _resurrectControllableEntrance = nullptr;
    float _gravityGunPullForceMult = 0.15f;
    float _gravityGunPushForceMult = 0.5f;
    Game::BattleEntity* _battleEntity = nullptr;
    Engine::Transform* _healthChangedEffectRoot = nullptr;
    // Where it lies: shots pass over the dead.
    int _ragdollLayer = 0;
    int _livingLayer = 0;
    int _defaultLayer = 0; // of its hips while it is thrown or held
    // What the dead hit others with, only then.
    Engine::Collider* _impact = nullptr;

    std::vector<ColliderMaterial*> _colliderMaterials;
    int _gravityAffectorsCount = 0;
    int _layer = -1; // of all its bones
    Engine::Ref<Utils::SurfaceMark> _bloodSplatterInstance;
    Engine::Vector3 _hipsPrevPosition;
    float _restTime = 0; // seconds since it moved last
    bool _ressurectLocked = false;
    bool _isUpright = false; // one of the dead who has only just appeared
    std::vector<Engine::Ref<Engine::Rigidbody>> _ragdollRigidbodies;
    float _timer = 0;
};

struct RagdollState {
    static constexpr std::size_t MAX_JOINTS = 15;

    bool teleporationBit = false;
    std::array<Engine::Quaternion, MAX_JOINTS> rotations;
};

// How the limbs of a ragdoll are turned. Where it lies is told by the transform of its hips.
class SyncCharacterRagdollComponent : public Vexnet::SyncComponent<SyncCharacterRagdollComponent, RagdollState> {
    REFLECTED(SyncCharacterRagdollComponent)

public:
    static int Number();
    int GetSyncPartsCount() const override { return static_cast<int>(_transforms.size()) + 1; }

    void Capture(RagdollState& state, Vexnet::SyncChanges& changes);
    void Fields(Vexnet::SyncWire& wire, RagdollState& state);
    void Apply(RagdollState& from, RagdollState& to, float t);

    // Flipped whenever it jumps into another pose.
    bool ServerTeleporatationBit = false;

protected:
    void Prepare() override;

private:
    bool _canTeleport = false;
    float _rotationDifferPrecision = 0.05f; // degrees
    int _bitsPerQuaternionFraction = 7;

    std::vector<Engine::Transform*> _transforms; // of the joints
};

} // namespace Game
