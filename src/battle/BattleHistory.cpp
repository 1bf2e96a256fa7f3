#include "battle/BattleHistory.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/ControllerLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

namespace LogEntry {

REFLECT(IGameLogEntry, Engine::Reflected, FIELD(type), FIELD(time))
REFLECT(SpawnLogEntry, IGameLogEntry, FIELD(playerId), FIELD(primaryWeaponClass), FIELD(secondaryWeaponClass),
        FIELD(heroId), FIELD(heroSkinId), FIELD(hatId), FIELD(firstAbilityId), FIELD(secondAbilityId))
REFLECT(KillLogEntry, IGameLogEntry, FIELD(damageType), FIELD(killerId), FIELD(killerTeamId), FIELD(killerHeroId),
        FIELD(killerHatId), FIELD(killerWeaponClass), FIELD(targetId), FIELD(targetTeamId), FIELD(targetHeroId),
        FIELD(targetHatId), FIELD(targetWeaponClass), FIELD(isRevenge), FIELD(isTargetInSmoke))
REFLECT(AssistsLogEntry, IGameLogEntry, FIELD(assistantId), FIELD(assistantHeroId), FIELD(targetId))
REFLECT(GameActionLogEntry, IGameLogEntry, FIELD(playerId), FIELD(gameActionType), FIELD(controllableType))
REFLECT(EnterControllableLogEntry, IGameLogEntry, FIELD(playerId), FIELD(controllableType))
REFLECT(MoneyCaseHeldLogEntry, IGameLogEntry, FIELD(duration), FIELD(holderId), FIELD(holderPrimaryWeaponClass),
        FIELD(holderSecondaryWeaponClass), FIELD(holderHeroId), FIELD(holderHeroSkinId), FIELD(hatId),
        FIELD(holderFirstAbilityId), FIELD(holderSecondAbilityId))

namespace {

int WeaponClass(const AbstractWeapon* weapon) {
    return weapon ? weapon->Class.Value() : 0;
}

std::string IdOf(const Character& character) {
    return character.Player ? character.Player->id : std::string();
}

} // namespace

IGameLogEntry::IGameLogEntry(std::string type, const Character* subject)
    : type(std::move(type)), time(Vexnet::NetworkEnviroment::Now()) {
    if (!subject)
        return;
    Position = subject->GetTransform().Position();
    IsBot = subject->Player && subject->Player->aiControlled;
}

SpawnLogEntry::SpawnLogEntry(const Character& character) : IGameLogEntry("spawn", &character) {
    const CharacterSpawnData& data = character.battleLogic->spawnData;
    playerId = IdOf(character);
    primaryWeaponClass = WeaponClass(character.weapon->PrimaryWeapon());
    secondaryWeaponClass = WeaponClass(character.weapon->SecondaryWeapon());
    heroId = data.hero.id.Value();
    heroSkinId = data.hero.skinId.Value();
    hatId = data.hero.hatId.Value();
    firstAbilityId = data.firstAbility.id.Value();
    secondAbilityId = data.secondAbility.id.Value();
}

KillLogEntry::KillLogEntry(const Character& target, const ImpactDealer& dealer, bool isRevenge)
    : IGameLogEntry("kill", &target), damageType(dealer.damageType), isRevenge(isRevenge) {
    if (const Character* killer = dealer.character.Get()) {
        killerId = IdOf(*killer);
        killerTeamId = killer->BattleEntity()->teamId;
        killerHeroId = killer->battleLogic->spawnData.hero.id.Value();
        killerHatId = killer->battleLogic->spawnData.hero.hatId.Value();
        killerWeaponClass = WeaponClass(killer->weapon->PrimaryWeapon());
    }
    targetId = IdOf(target);
    targetTeamId = target.BattleEntity()->teamId;
    targetHeroId = target.battleLogic->spawnData.hero.id.Value();
    targetHatId = target.battleLogic->spawnData.hero.hatId.Value();
    targetWeaponClass = WeaponClass(target.weapon->PrimaryWeapon());
    isTargetInSmoke = target.controllerLogic->IsInSmoke();
}

AssistsLogEntry::AssistsLogEntry(const Character& assistant, const Character& target)
    : IGameLogEntry("assist", &assistant), assistantId(IdOf(assistant)),
      assistantHeroId(assistant.battleLogic->spawnData.hero.id.Value()), targetId(IdOf(target)) {
    IsBot = target.Player && target.Player->aiControlled;
}

GameActionLogEntry::GameActionLogEntry(const Character& character, PlayerActionInputType action)
    : IGameLogEntry("game_action", &character), playerId(IdOf(character)), gameActionType(action),
      controllableType(character.controllable ? character.controllable->sync.Type().Value() : 0) {}

EnterControllableLogEntry::EnterControllableLogEntry(const Character& character, Data::ControllableType type)
    : IGameLogEntry("enter_controllable", &character), playerId(IdOf(character)), controllableType(type.Value()) {}

MoneyCaseHeldLogEntry::MoneyCaseHeldLogEntry(const Character& holder, int duration)
    : IGameLogEntry("money_case_held", &holder), duration(duration) {
    const SpawnLogEntry loadout(holder);
    holderId = loadout.playerId;
    holderPrimaryWeaponClass = loadout.primaryWeaponClass;
    holderSecondaryWeaponClass = loadout.secondaryWeaponClass;
    holderHeroId = loadout.heroId;
    holderHeroSkinId = loadout.heroSkinId;
    hatId = loadout.hatId;
    holderFirstAbilityId = loadout.firstAbilityId;
    holderSecondAbilityId = loadout.secondAbilityId;
}

} // namespace LogEntry

void BattleHistory::LogEntry(Entry entry) {
    if (!BattleManager::Instance()->IsGameFinished && log.size() <= MaxLogSize)
        log.push_back(std::move(entry));
}

} // namespace Game
