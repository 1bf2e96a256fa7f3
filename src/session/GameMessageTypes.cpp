/*
 * Ties each networked class of the game to its number in GameMessageType by defining the static
 * Number() that the class only declares. Because the definitions are gathered here, the headers of
 * the messages and components need not know the enum, while this source has to include them all.
 * Each line of the list also defines a specialisation of the empty Carrier template for its
 * number, which turns the list into a check at compile time. Nothing here runs at start-up and
 * nothing is registered: a number is known simply by calling Number() on the class.
 */
#include "abilities/AbstractAbility.h"
#include "abilities/buffs/BuffsLogic.h"
#include "abilities/concrete/HeavyLifterAbility.h"
#include "battle/BattleTriggers.h"
#include "battle/HeroTriggers.h"
#include "battle/events/BattleCollectibleItem.h"
#include "battle/points/AbstractActivationPoint.h"
#include "battle/royale/SafeZone.h"
#include "battle_net/GameMessageType.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/CharacterSync.h"
#include "characters/Health.h"
#include "characters/PickableItem.h"
#include "characters/controllable/Controllable.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/controllable/InjureLogic.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/MachineGun.h"
#include "characters/vehicles/RollingBall.h"
#include "characters/vehicles/VehicleSounds.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/IKLogic.h"
#include "session/GameMessages.h"
#include "session/InputMessages.h"
#include "session/SyncTimestampVarComponent.h"
#include "weapons/SyncAbstractWeaponComponent.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/objects/DestroyableObject.h"
#include "weapons/special/GravityGunWeapon.h"

namespace Game {

namespace {

// Defined once for each number that is taken.
template <GameMessageType>
struct Carrier;

} // namespace

// What carries each message of the game.
#define CARRIED_BY(Type, Class)                                                                                        \
    template <>                                                                                                        \
    struct Carrier<GameMessageType::Type> {};                                                                          \
    int Class::Number() {                                                                                              \
        return static_cast<int>(GameMessageType::Type);                                                                \
    }

// The first argument is the enumerator and the second the class, and their names may differ:
// SyncHealth is carried by Health, SyncCharacterBuffs by SyncBuffsComponent. The line for Cheat,
// for example, defines Carrier<GameMessageType::Cheat> and makes CheatMessage::Number() return
// that enumerator as an int. A second line with the same enumerator would define the same Carrier
// twice and fail to compile, and so would a second line for the same class, through Number(). A
// new class needs a declared Number(), its header above and one line here; without the line, a
// call of its Number() has no definition to link to.
CARRIED_BY(SelectPreset, SelectPresetMessage)
CARRIED_BY(PresetSelected, PresetSelectedMessage)
CARRIED_BY(UpdateRespawnState, UpdateRespawnStateMessage)
CARRIED_BY(SelectLoot, SelectLootMessage)
CARRIED_BY(LootSelected, LootSelectedMessage)
CARRIED_BY(GameStartCountdown, GameStartCountdownMessage)
CARRIED_BY(StartGame, StartGameMessage)
CARRIED_BY(GameResult, GameResultMessage)
CARRIED_BY(GameLogicEvent, GameLogicEventMessage)
CARRIED_BY(PlayerInput, PlayerInputMessage)
CARRIED_BY(PlayerActionInput, PlayerActionInputMessage)
CARRIED_BY(HeroEmotion, HeroEmotionMessage)
CARRIED_BY(HeroAbility, HeroAbilityMessage)
CARRIED_BY(Cheat, CheatMessage)
CARRIED_BY(Patch, PatchMessage)
CARRIED_BY(SyncTimestampVar, SyncTimestampVarComponent)
CARRIED_BY(SyncCharacterBasic, SyncCharacterBasicComponent)
CARRIED_BY(SyncCharacterControllable, SyncCharacterControllableComponent)
CARRIED_BY(SyncCharacterMovement, SyncCharacterMovementComponent)
CARRIED_BY(SyncCharacterWeapon, SyncCharacterWeaponComponent)
CARRIED_BY(SyncCharacterAbilities, SyncCharacterAbilitiesComponent)
CARRIED_BY(SyncCharacterAim, SyncCharacterAimComponent)
CARRIED_BY(SyncCharacterReload, SyncCharacterReloadComponent)
CARRIED_BY(SyncCharacterIK, SyncCharacterIKComponent)
CARRIED_BY(SyncCharacterBuffs, SyncBuffsComponent)
CARRIED_BY(SyncCharacterRagdoll, SyncCharacterRagdollComponent)
CARRIED_BY(SyncCharacterInjure, SyncCharacterInjureComponent)
CARRIED_BY(SyncCharacterBattleRoyale, SyncBattleRoyaleCharacterLogic)
CARRIED_BY(SyncHealth, Health)
CARRIED_BY(SyncDestroyableObject, DestroyableObject)
CARRIED_BY(SyncPickableItem, SyncPickableItemComponent)
CARRIED_BY(SyncAbstractWeapon, SyncAbstractWeaponComponent)
CARRIED_BY(SyncControllable, SyncControllableComponent)
CARRIED_BY(SyncVehicleEngineSound, SyncVehicleEngineSoundComponent)
CARRIED_BY(SyncAbstractAbility, SyncAbstractAbilityComponent)
CARRIED_BY(SyncMachineGun, SyncMachineGunComponent)
CARRIED_BY(SyncControlPointComponent, SyncControlPointComponent)
CARRIED_BY(SyncDrivenObject, SyncDrivenObjectComponent)
CARRIED_BY(SyncSafeZone, SyncSafeZoneComponent)
CARRIED_BY(SyncBattleCollectibleItem, SyncBattleCollectibleItemComponent)
CARRIED_BY(SyncGravityWeapon, SyncGravityWeaponComponent)
CARRIED_BY(SyncHeavyLifterAbility, SyncHeavyLifterAbilityComponent)
CARRIED_BY(SyncRollingBallControllable, SyncRollingBallControllable)
CARRIED_BY(TriggerWeaponShot, TriggerWeaponShotComponent)
CARRIED_BY(TriggerKill, TriggerKillComponent)
CARRIED_BY(TriggerExplodable, TriggerExplodableComponent)
CARRIED_BY(TriggerExplosionAlertMessage, TriggerExplosionAlertComponent)
CARRIED_BY(TriggerHeroEmotion, TriggerHeroEmotionComponent)
CARRIED_BY(TriggerDestroy, TriggerDestroyComponent)
CARRIED_BY(TriggerBulletReflect, TriggerBulletReflectComponent)
CARRIED_BY(TriggerHeroAbility, TriggerHeroAbilityComponent)

#undef CARRIED_BY

} // namespace Game
