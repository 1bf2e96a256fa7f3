/*
 * Turns events of a battle into log entries and keeps them in order of arrival. Each entry's
 * constructor copies ids, teams and loadout out of the live characters, so the entry stays true
 * after they die, respawn or change weapons. A BattleTracker method builds the entry, shows it to
 * the heat map if there is one, and hands it to BattleHistory, which drops it once the match is
 * finished or the log is full. Entries are shared as pointers to const, so nobody changes them
 * after they are logged.
 */
#include "battle/BattleHistory.h"

#include "analytics/HeatMapAnalytics.h"
#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/LogEntries.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "characters/ControllerLogic.h"
#include "characters/PickableLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/base/Recycled.h"
#include "engine/reflect/Reflect.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/damage/ImpactDealer.h"

namespace Game {

namespace LogEntry {

// The reflected names are the members' own, so renaming a member changes what a reader of these
// fields sees. Position, IsBot and the ability of a game action are held by the entries but not
// listed here.
REFLECT(IGameLogEntry, Engine::Reflected, FIELD(type), FIELD(time))
REFLECT(SpawnLogEntry, IGameLogEntry, FIELD(playerId), FIELD(primaryWeaponClass), FIELD(secondaryWeaponClass),
        FIELD(heroId), FIELD(heroSkinId), FIELD(hatId), FIELD(firstAbilityId), FIELD(secondAbilityId))
REFLECT(KillLogEntry, IGameLogEntry, FIELD(damageType), FIELD(killerId), FIELD(killerTeamId), FIELD(killerHeroId),
        FIELD(killerHatId), FIELD(killerWeaponClass), FIELD(killerMoneyCase), FIELD(targetId), FIELD(targetTeamId),
        FIELD(targetHeroId), FIELD(targetHatId), FIELD(targetWeaponClass), FIELD(targetMoneyCase), FIELD(isRevenge),
        FIELD(isTargetInSmoke), FIELD(targetControllableType), FIELD(killerControllableType),
        FIELD(killerControllableSeatsCount), FIELD(killerControllablePlayers), FIELD(killerControllableDriver))
REFLECT(AssistsLogEntry, IGameLogEntry, FIELD(assistantId), FIELD(assistantHeroId), FIELD(targetId))
REFLECT(GameActionLogEntry, IGameLogEntry, FIELD(playerId), FIELD(gameActionType), FIELD(controllableType))
REFLECT(EnterControllableLogEntry, IGameLogEntry, FIELD(playerId), FIELD(controllableType))
REFLECT(MoneyCaseHeldLogEntry, IGameLogEntry, FIELD(duration), FIELD(holderId), FIELD(holderPrimaryWeaponClass),
        FIELD(holderSecondaryWeaponClass), FIELD(holderHeroId), FIELD(holderHeroSkinId), FIELD(hatId),
        FIELD(holderFirstAbilityId), FIELD(holderSecondAbilityId))
REFLECT(ItemCollectLogEntry, IGameLogEntry, FIELD(firstInMatch), FIELD(collectibleItemId), FIELD(relationType),
        FIELD(playerId))
REFLECT(EasterBunnyFoundLogEntry, IGameLogEntry, FIELD(playerId))
REFLECT(BattleRoyaleLootBoxOpenEntry, IGameLogEntry, FIELD(boxType), FIELD(playerId))

namespace {

// An empty weapon slot is logged as class 0.
int WeaponClass(const AbstractWeapon* weapon) {
    return weapon ? weapon->Class.Value() : 0;
}

// A character without a player gets an empty id, so an entry can still be made for him.
std::string IdOf(const Character& character) {
    return character.Player ? character.Player->id : std::string();
}

// For entries whose character may be missing altogether; null also gives an empty id.
std::string IdOf(const Character* character) {
    return character ? IdOf(*character) : std::string();
}

// Also after it was left, until the next life.
const Controllable* LastControllable(const Character& character) {
    return character.controllable ? character.controllable->LastUsedControllable.Get() : nullptr;
}

} // namespace

// The time is the network clock's, in milliseconds. Without a subject, Position and IsBot keep
// their defaults.
IGameLogEntry::IGameLogEntry(std::string type, const Character* subject)
    : type(std::move(type)), time(Vexnet::NetworkEnviroment::Now().InMilliseconds()) {
    if (!subject)
        return;
    Position = subject->WorldPosition();
    // This tells who is steering at the moment: a person whose place a bot has taken for a while
    // counts as a bot here, too.
    IsBot = subject->Player && subject->Player->aiControlled;
}

// The weapon classes come from the weapons he holds, the hero, the cosmetics and the abilities
// from his spawn data. battleLogic and weapon must exist, as neither is checked.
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

// The subject is the victim, so Position and IsBot of the base are his and not the killer's.
KillLogEntry::KillLogEntry(const Character& target, const ImpactDealer& dealer, bool isRevenge)
    : IGameLogEntry("kill", &target), damageType(dealer.damageType), isRevenge(isRevenge) {
    // Damage need not come from a character. Then all the killer's fields keep their defaults, and
    // the two optional ones stay unset.
    if (const Character* killer = dealer.character.Get()) {
        killerId = IdOf(*killer);
        killerTeamId = killer->Team();
        killerHeroId = killer->battleLogic->spawnData.hero.id.Value();
        killerHatId = killer->battleLogic->spawnData.hero.hatId.Value();
        killerWeaponClass = WeaponClass(killer->weapon->PrimaryWeapon());
        killerMoneyCase = killer->picker && killer->picker->GetItem(PickableItemType::MoneyCase);
        // From here on the optional list and driver are set, even if empty: a killer on foot has
        // an empty list, while no killer at all has none.
        std::vector<std::string>& players = killerControllablePlayers.emplace();
        killerControllableDriver.emplace();
        if (const Controllable* used = LastControllable(*killer)) {
            killerControllableType = used->Type().Value();
            // The controllable itself counts as one: with two others connected to it the result is
            // 3.
            killerControllableSeatsCount = 1 + used->ConnectedControllablesCount();
            // The killer goes in first, and the players of the connected controllables are added
            // behind him to the same list.
            if (killer->Player)
                players.push_back(killerId);
            used->GetConnectedControllablePlayers(players);
            killerControllableDriver = used->GetDriverPlayerId();
        }
    }
    targetId = IdOf(target);
    targetTeamId = target.Team();
    targetHeroId = target.battleLogic->spawnData.hero.id.Value();
    targetHatId = target.battleLogic->spawnData.hero.hatId.Value();
    targetWeaponClass = WeaponClass(target.weapon->PrimaryWeapon());
    // The killer is asked for what he carries now, the victim for what he had when he died.
    targetMoneyCase = target.picker && target.picker->HadAtDeath(PickableItemType::MoneyCase);
    // For the victim only the type of the controllable is kept, without seats, players or driver.
    if (const Controllable* used = LastControllable(target))
        targetControllableType = used->Type().Value();
    isTargetInSmoke = target.controllerLogic->IsInSmoke();
}

// The place of the entry is that of the assistant, not that of the victim.
AssistsLogEntry::AssistsLogEntry(const Character& assistant, const Character& target)
    : IGameLogEntry("assist", &assistant), assistantId(IdOf(assistant)),
      assistantHeroId(assistant.battleLogic->spawnData.hero.id.Value()), targetId(IdOf(target)) {
    IsBot = target.Player && target.Player->aiControlled;
}

// The type is that of the controllable in use according to the synced state, not the last used one
// as in a kill. A character that cannot use any is logged with 0.
GameActionLogEntry::GameActionLogEntry(const Character& character, PlayerActionInputType action,
                                       Data::AbilityId ability)
    : IGameLogEntry("game_action", &character), playerId(IdOf(character)), gameActionType(action),
      controllableType(character.controllable ? character.controllable->sync.Type().Value() : 0), ability(ability) {}

// The type is handed in by the caller and not read from the character, so it does not depend on
// whether his state has already changed.
EnterControllableLogEntry::EnterControllableLogEntry(const Character& character, Data::ControllableType type)
    : IGameLogEntry("enter_controllable", &character), playerId(IdOf(character)), controllableType(type.Value()) {}

MoneyCaseHeldLogEntry::MoneyCaseHeldLogEntry(const Character& holder, GameTime duration)
    : IGameLogEntry("money_case_held", &holder), duration(duration.InMilliseconds()) {
    // A spawn entry is built just to read the loadout the same way as at a spawn. It is thrown
    // away afterwards and never reaches the log.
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

// The relation between the collector and the last owner is worked out now and stored as a number,
// so later changes of team do not alter it. The collector's id is empty if there is none.
ItemCollectLogEntry::ItemCollectLogEntry(const Character* collector, Data::BattleCollectibleItemId item,
                                         const Character* lastOwner, bool firstInMatch)
    : IGameLogEntry("collect_item", collector), firstInMatch(firstInMatch), collectibleItemId(item.Value()),
      relationType(static_cast<int>(CharacterRelationsTypeExtension::GetRelationsType(collector, lastOwner))),
      playerId(IdOf(collector)) {}

EasterBunnyFoundLogEntry::EasterBunnyFoundLogEntry(const Character* finder)
    : IGameLogEntry("easter_bunny_found", finder), playerId(IdOf(finder)) {}

BattleRoyaleLootBoxOpenEntry::BattleRoyaleLootBoxOpenEntry(const Character* collector, int boxType)
    : IGameLogEntry("battle_royale_box_opened", collector), boxType(boxType), playerId(IdOf(collector)) {
    // Overrides what the base constructor has set: only a real bot counts here, not a person whom
    // a bot stands in for.
    IsBot = collector && collector->Player && collector->Player->isBot;
}

} // namespace LogEntry

// Reads the finished flag of the battle manager, which must exist by then. What comes too late or
// finds the log full is dropped silently, and older entries are never pushed out for new ones.
void BattleHistory::LogEntry(Entry entry) {
    if (!BattleManager::Instance()->IsGameFinished && log.size() <= MaxLogSize)
        log.push_back(std::move(entry));
}

namespace {

// For what is logged all the time.
template <class Entry, class... Args>
std::shared_ptr<Entry> NewEntry(const Args&... args) {
    // The entry and its reference counts share one block from the recycling allocator, which
    // spares the general heap for entries that come often. The arguments are passed on as const
    // references and are only read while the entry is built.
    return std::allocate_shared<Entry>(Engine::RecyclingAllocator<Entry>(), args...);
}

} // namespace

// Spawns are rare compared with actions, so a plain shared pointer will do here, as for kills and
// the other seldom events.
void BattleTracker::LogSpawn(const Character& character) {
    LogEntry(std::make_shared<Game::LogEntry::SpawnLogEntry>(character));
}

void BattleTracker::LogKill(const Character& target, const ImpactDealer& dealer, bool isRevenge) {
    LogEntry(std::make_shared<Game::LogEntry::KillLogEntry>(target, dealer, isRevenge));
}

void BattleTracker::LogAssist(const Character& assistant, const Character& target) {
    LogEntry(std::make_shared<Game::LogEntry::AssistsLogEntry>(assistant, target));
}

// Callers leave the ability out for actions that have none; the entry then holds a default id.
void BattleTracker::LogAction(const Character& character, PlayerActionInputType action, Data::AbilityId ability) {
    LogEntry(NewEntry<Game::LogEntry::GameActionLogEntry>(character, action, ability));
}

void BattleTracker::LogEntering(const Character& character, Data::ControllableType type) {
    LogEntry(NewEntry<Game::LogEntry::EnterControllableLogEntry>(character, type));
}

void BattleTracker::LogMoneyCase(const Character& holder, GameTime duration) {
    LogEntry(std::make_shared<Game::LogEntry::MoneyCaseHeldLogEntry>(holder, duration));
}

void BattleTracker::LogItem(const Character* collector, Data::BattleCollectibleItemId item, const Character* lastOwner,
                            bool firstInMatch) {
    LogEntry(std::make_shared<Game::LogEntry::ItemCollectLogEntry>(collector, item, lastOwner, firstInMatch));
}

// The finder may be null; the entry then has no player id and no position of its own.
void BattleTracker::LogEasterBunny(const Character* finder) {
    LogEntry(std::make_shared<Game::LogEntry::EasterBunnyFoundLogEntry>(finder));
}

void BattleTracker::LogLootBox(const Character* collector, Data::BoxType box) {
    LogEntry(std::make_shared<Game::LogEntry::BattleRoyaleLootBoxOpenEntry>(collector, box.Value()));
}

// All the methods above end here, so whatever has to see every event belongs in this place.
void BattleTracker::LogEntry(BattleHistory::Entry entry) {
    using Utils::Analitycs::HeatMap::HeatMapAnalytics;
    // The heat map must come before the move below, which leaves the pointer empty. It also hears
    // of entries that the history then drops.
    if (HeatMapAnalytics::HasInstance())
        HeatMapAnalytics::Instance()->ParseLogEntry(*entry);
    _battleHistory.LogEntry(std::move(entry));
}

} // namespace Game
