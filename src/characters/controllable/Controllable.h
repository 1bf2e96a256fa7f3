#pragma once

#include "battle_net/LogicSyncComponent.h"
#include "characters/input/PlayerInput.h"
#include "characters/visual/GameCamera.h"
#include "config/ids/Ids.h"
#include "config/model/AbstractEnum.h"
#include "core/frame/FastBehaviour.h"

namespace Engine {
class HingeJoint;
class Rigidbody;
class Sprite;
} // namespace Engine

namespace Vexnet {
class NetworkIdentity;
}

namespace Game {

class AbstractAbility;
class Character;
class ColliderMaterial;
class ControllableEntrance;
class Health;
struct PlayerActionInput;

// What a character can get into and operate: a seat, a mounted gun, but also a pose that it holds for a while. One
// character at a time.
class Controllable : public Utils::FastBehaviour {
    REFLECTED(Controllable)

public:
    // Each kind has a fixed set of them, as bits.
    struct Property {
        enum : std::int32_t {
            None = 0,
            IgnoreControllableDirectionOnEnter = 1, // the occupant keeps looking where it looked
            HideContextButton = 2,
            UseCharacterController = 4, // the character still moves by itself
            SavesWeaponChange = 8,      // a wish to change the weapon waits
            ShowMovementStick = 16,
            // No animation: the kind itself ends getting in or out.
            IgnoreMountTrigger = 32,
            IgnoreUnmountTrigger = 64,
            ShowWeaponAssets = 128,
            ShowAbilityAssets = 256,
            CanCharacterDieFromCollision = 512,
            ShowSilhouetteBehindObstacles = 1024,
            CanEnterWhileInjured = 2048,
            HideActionButtonsHud = 4096,
            HideWeaponHud = 8192,
            HideEmotionsHud = 16384,
            HideInGameInfo = 32768,
            EmulateNoControllable = 65536 // others believe that the character is in none
        };
    };
    // What the occupant can still do, as bits.
    struct ActionName {
        enum : std::int32_t { None = 0, SwitchWeapon = 1, Reload = 2, Crouch = 4, Dash = 8, UseAbility = 16 };
    };
    struct SyncData {
        bool operator==(const SyncData&) const = default;
        int actionButtonState = 0; // which of the button's icons
    };
    // Of the occupant, for as long as it is inside.
    struct AbilityOverride {
        REFLECTED_RECORD(AbilityOverride)
        bool _enabled = false;
        Data::AbilityId _overrideAbilityId;
    };

    virtual int PropertyMask() const { return 0; }
    virtual bool IsActionAvailable(int actionName) const { return (_allowedActions & actionName) != 0; }
    virtual Game::Health* Health() const { return _health; }
    virtual void ApplyInput(const PlayerInput& input) {}
    virtual void ApplyActionInput(const PlayerActionInput& input) {}
    virtual float GetActionButtonProgress() const { return 1; }
    virtual bool CanEnter(const Character* character) const;
    virtual bool ShouldExit() const { return false; }
    virtual bool ShouldExitFast() const { return false; }
    // Who is knocked down does it no longer.
    virtual bool EndsWithFall() const { return false; }
    virtual void OnEnterStarted(Character& character, ControllableEntrance& entrance);
    virtual void OnEnterFinished();
    virtual void OnExitStarted() {}
    virtual void OnExitFinished();
    virtual void OnCharacterDeath() { ClearOccupant(); }
    virtual void OnCharacterInjured() { OnCharacterDeath(); }
    // On devices that only show the match.
    virtual void OnClientCharacterEnter(Character& character);
    virtual void OnClientCharacterExit(Character& character);

    bool HasProperty(int property) const { return (PropertyMask() & property) != 0; }
    bool CanCharacterDieFromCollision() const { return HasProperty(Property::CanCharacterDieFromCollision); }
    bool ShowSihlouetteBehindObstacles() const { return HasProperty(Property::ShowSilhouetteBehindObstacles); }
    bool AllowCharacterAbilitiesUsage() const { return IsActionAvailable(ActionName::UseAbility); }

    Game::Character* Character() const { return _character.Get(); }
    Game::Character* LastCharacter() const { return _lastCharacter.Get(); }
    bool HasSomeoneInside() const { return Character() != nullptr; }
    // Where whoever sits there can be hit; it then has his character. None in what is closed.
    const ColliderMaterial* OccupantHitbox() const { return _occupantHitbox; }
    Vexnet::NetworkIdentity* NetworkIdentity() const;
    Data::ControllableType Type() const { return _type; }
    // Of the car or gun that it is part of.
    const Engine::Transform* Root() const { return _root; }
    bool IsStationary() const { return _isStationary; }
    float ExitCollisionImmunity() const { return _exitCollisionImmunity; }
    int CameraDirectionMaxSpeed() const { return _cameraDirectionMaxSpeed; }
    const GameCamera::ZoomParams& CameraZoomParams() const { return _cameraZoomParams; }
    Engine::Sprite* ContextButtonIcon() const { return _contextButtonIcon; }
    int ActionButtonStatesCount() const { return static_cast<int>(_actionButtonIcons.size()); }
    Engine::Sprite* ActionButtonIcon() const;
    bool CanUseWeapon() const { return _canUseWeapon; }
    Engine::Transform* PointOfView() const { return _pointOfView; }
    Engine::Transform* AimOrigin() const { return _aimOrigin; }
    float WeaponAimDirection() const { return _weaponAimDirection; }
    float WeaponAimRangeStart() const { return _weaponAimRangeStart; }
    float WeaponAimRangeFinish() const { return _weaponAimRangeFinish; }

    int ConnectedControllablesCount() const {
        return static_cast<int>(_connectedControllables.size() + _additionalConnectedControllables.size());
    }
    void GetConnectedControllablePlayers(std::vector<std::string>& playerIds) const;
    // Empty when nobody drives.
    std::string GetDriverPlayerId() const;

    void Start() override;
    void OnFixedUpdateEvent() override { UpdateCollisionDeath(); }

    SyncData syncData;
    std::vector<Engine::Transform*> ikTargets;

protected:
    void ClearOccupant();

    Game::Health* _health = nullptr;
    Engine::Ref<ControllableEntrance> _entrance; // through which the occupant came

private:
    void OverrideAbilities(Game::Character& owner, bool isOn) const;
    void ExposeOccupant(Game::Character* occupant) const;
    // What is thrown at the occupant meets the hitbox.
    void OnCollision(const Engine::Collision& collision);
    // Whoever is torn from a joint that he holds on to dies of it.
    void UpdateCollisionDeath();

    mutable Vexnet::NetworkIdentity* _networkIdentity = nullptr;
    Data::ControllableType _type;
    Engine::Transform* _root = nullptr;
    bool _isStationary = false;
    float _exitCollisionImmunity = 1;                   // seconds
    std::vector<Controllable*> _connectedControllables; // the other seats; none for an enemy
    std::vector<Controllable*> _additionalConnectedControllables;
    int _cameraDirectionMaxSpeed = 200;
    GameCamera::ZoomParams _cameraZoomParams{true, -20, 4, 40};
    ColliderMaterial* _occupantHitbox = nullptr; // where shots hit whoever is inside, whose own body rests
    Engine::Rigidbody* _collisionDeathJointRoot = nullptr;
    Engine::HingeJoint* _collisionDeathJointTemplate = nullptr; // on a body of its own
    std::vector<Engine::Sprite*> _actionButtonIcons;
    Engine::Sprite* _contextButtonIcon = nullptr;
    int _allowedActions = 0;
    bool _canUseWeapon = false;
    Engine::Transform* _pointOfView = nullptr;
    Engine::Transform* _aimOrigin = nullptr;
    // Degrees, seen from the controllable.
    float _weaponAimDirection = 0;
    float _weaponAimRangeStart = 0;
    float _weaponAimRangeFinish = 0;
    AbilityOverride _firstAbilityOverride;
    AbilityOverride _secondAbilityOverride;
    AbstractAbility* _characterFirstAbilityOverrideInstance = nullptr;
    AbstractAbility* _characterSecondAbilityOverrideInstance = nullptr;

    Engine::Ref<Game::Character> _character;
    Engine::Ref<Game::Character> _lastCharacter;
    Engine::Ref<Engine::HingeJoint> _collisionDeathJointInstance;
    bool _hasCollisionDeathJoint = false;
};

class SyncControllableComponent
    : public LogicSyncComponent<SyncControllableComponent, Controllable::SyncData, Controllable> {
    REFLECTED(SyncControllableComponent)

public:
    static int Number();
    Controllable::SyncData& Record() const { return _syncable->syncData; }
    void Fields(Vexnet::SyncWire& wire, Controllable::SyncData& state);
};

// The place from which a character gets in: a trigger collider beside a door, behind a gun.
class ControllableEntrance : public Engine::Component {
    REFLECTED(ControllableEntrance)

public:
    Game::Controllable* Controllable() const { return _controllable; }
    Data::ControllableType Type() const { return _type; } // chooses the animation of getting in
    bool ConstraintToParentRotation() const { return _constraintToParentRotation; }
    const Engine::Vector3& StartPositionOffset() const { return _startPositionOffset; }
    const Engine::Vector3& FinalPositionOffset() const { return _finalPositionOffset; }

    bool isTransformConstrained = true;                   // the character is held at these places
    Engine::Transform* animationStartTransform = nullptr; // while it gets in
    Engine::Transform* animationFinalTransform = nullptr; // and then
    float blendTime = 0;                                  // seconds

private:
    Game::Controllable* _controllable = nullptr;
    Data::ControllableType _type;
    bool _constraintToParentRotation = true;
    Engine::Vector3 _startPositionOffset;
    Engine::Vector3 _finalPositionOffset;
};

} // namespace Game
