/*
 * Fills a match with characters, through SpawnCharacters where it is run and ClientSpawnCharacters
 * where it is followed. Both first let the zombie mode change the spawners, then go through
 * _spawners in order and give each the first player of its team who has no place yet, or a bot.
 * After them come the characters of modules, the bunnies, the zombies and the loot. The order of
 * _spawners thus decides who stands where, and a change to the order of steps on one side needs
 * the same on the other.
 */
#include "battle/SpawnHelper.h"

#include "account/Account.h"
#include "battle/BattleEntity.h"
#include "battle/BattleManagerModule.h"
#include "battle/BattlePlayer.h"
#include "battle/CharacterSpawner.h"
#include "battle/events/EasterBunnies.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "bots/AIConfig.h"
#include "bots/AbstractBehaviour.h"
#include "bots/Grid.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/MovementLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/events/ZombieData.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/util/RandomUtils.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "session/DataConverters.h"

#include <algorithm>
#include <set>

namespace Game {

using Player = BattleManager::Player;
using Players = BattleManager::Players;
using Directions = std::array<AI::Grid::NodePositionType, 5>;
using Vexnet::NetworkEnviroment;

namespace {

Directions GetAIDirections() {
    using Type = AI::Grid::NodePositionType;
    // Shuffled, these send the first five bots of a team one to each side, one through the middle
    // and two wherever they like.
    Directions directions{Type::Left, Type::Center, Type::Right, Type::Any, Type::Any};
    return Utils::RandomUtils::Shuffle(directions);
}

// Those for the account's rating, or all.
std::vector<const AIConfig::BotData*> BotPool(const AIConfig& config) {
    std::vector<const AIConfig::BotData*> all, fitting;
    const int rating = Account::Instance().Rating();
    for (const AIConfig::BotData& bot : config.bots) {
        all.push_back(&bot);
        // Both ends of the range count, so a bot for 100 to 200 fits a rating of 200. On a server
        // the rating plays no part.
        if (NetworkEnviroment::IsServer() || (bot.minRating <= rating && rating <= bot.maxRating))
            fitting.push_back(&bot);
    }
    // Thus the pool is empty only if the config has no bots at all.
    return fitting.empty() ? all : fitting;
}

// Where everybody gets the same. His name stays as others read it.
void LeaveGearBehind(Player& player) {
    Player::Gear gear;
    // The name is read before the presets are replaced, as it may come from the first of them.
    gear.name = player.presets.empty() ? player.name : player.presets[0].name;
    player.presets = {gear};
    // One preset is left, so an index such as 2 would point past the end.
    player.activePreset = 0;
}

// One whose hero is new to the team, as far as there are such.
const AIConfig::BotData& PickBot(const std::vector<const AIConfig::BotData*>& pool, const Players& players,
                                 TeamId team) {
    std::set<Data::HeroId> taken;
    // Looks at the hero in use, not at the others a player brought. Those without presets, such as
    // characters placed in the scene, have no hero to compare.
    for (const auto& player : players)
        if (player->teamId == team && !player->presets.empty())
            taken.insert(player->presets[static_cast<std::size_t>(player->activePreset)].hero.id);
    std::vector<const AIConfig::BotData*> free;
    for (const AIConfig::BotData* bot : pool)
        if (!taken.contains(bot->hero.id))
            free.push_back(bot);
    // With heroes A and B in the pool and A on the team, B comes; once both are taken, either may
    // come again. The pool itself mustn't be empty.
    return *Utils::RandomUtils::PickRandom(free.empty() ? pool : free);
}

// For when he is away.
bool HasStandIn(const Player& player) {
    return player.isBot || LaunchParams::ForcedAI() || !BattleManager::Instance()->GameLogic()->HasOneLife();
}

// Tells the character whose it is.
void Introduce(const Character& character, const Player& player, int playerIndex) {
    CharacterLogic::BattleLogic& logic = *character.battleLogic;
    logic.playerId = player.id;
    logic.groupIndex = player.groupIndex;
    logic.isBot = player.isBot;
    logic.playerIndex = playerIndex;
    logic.Name = player.name;
    logic.Tag = player.tag;
    logic.TagColor = player.tagColor;
}

} // namespace

void SpawnHelper::Init(CharacterSpawner* offlineSpawner) {
    // Without a spawner to prefer, the order stays as it was.
    if (!offlineSpawner || _spawners.empty())
        return;
    const auto found = std::find(_spawners.begin(), _spawners.end(), offlineSpawner);
    // A spawner from outside the list takes the first place and pushes its holder out. One already
    // listed changes places with the first, so none is lost or used twice.
    if (found == _spawners.end())
        _spawners[0] = offlineSpawner;
    else
        std::swap(_spawners[0], *found);
}

// Gives characters that already stand in the level a player record each, so that the rest of the
// battle can treat them like spawned ones. They count as bots but come without an AI of their own,
// and they are first in the result.
void SpawnHelper::AddSceneCharacters(Players& result) {
    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.PrepareComponents<Character>();
    for (const Engine::Ref<Character>& character : *world.GetComponents<Character>()) {
        auto player = std::make_shared<Player>();
        player->id = character->battleLogic->playerName;
        player->teamId = character->Team();
        player->avatars = {character.Get()};
        player->ai = {nullptr};
        player->isBot = player->aiControlled = true;
        player->patchState = PlayerPatchState(player->id, player->teamId, {});
        player->stats.emplace_back();
        // A plain pointer, which stays good because moving the shared pointer into the result
        // doesn't move the player. The result has to keep him alive as long as the character uses
        // him.
        character->Player = player.get();
        character->movement->sync.isCrouching = false;
        character->battleLogic->sync.isActiveAvatar = true;
        character->SetActive(true);
        character->BattleEntity()->SetEnabled(true);
        character->input->ModifyInput(player->lastInput, nullptr, nullptr, 0);
        result.push_back(std::move(player));
    }
}

const ZombieModeData* SpawnHelper::PrepareZombieMode(const MatchInfo& matchInfo) const {
    auto* logic = dynamic_cast<ZombieModeGameLogic*>(BattleManager::Instance()->GameLogic());
    // Null tells the callers that this is another mode. Any other answer means the cast succeeded,
    // which is what lets them use static_cast later.
    if (!logic)
        return nullptr;
    const ZombieModeData* season = ZombieModeIdExtensions::GetData(matchInfo.zombieModeId);
    if (!season) {
        // An unknown season is replaced by the first one, so that the match can still go on. The
        // collection must not be empty.
        season = ZombieModeDataCollection::Instance().GetItems<ZombieModeData>().front();
        Engine::Log::Error("The match names no known season of zombies: {0}", matchInfo.zombieModeId.Value());
    }
    logic->SetupData(*season);
    for (CharacterSpawner* spawner : _spawners) {
        // Copied, since the next line overwrites it.
        const CharacterSpawnData::Hero look = spawner->spawnData.hero; // the only thing in which they differ
        spawner->spawnData = season->operatorSpawnData;
        // Skin and hat are kept only where they belong to the season's hero. If a spawner had hero
        // 5 with skin 2 and the season has hero 5, skin 2 stays; if the season has hero 7, its own
        // skin and hat are used.
        if (look.id != spawner->spawnData.hero.id)
            continue;
        spawner->spawnData.hero.skinId = look.skinId;
        spawner->spawnData.hero.hatId = look.hatId;
    }
    return season;
}

// Makes the whole stock of zombies at the start, poolSize of each kind. Clients make them as well,
// but only a host hands them to the mode's logic.
void SpawnHelper::SpawnZombies(ZombieModeGameLogic& logic) const {
    const Player::Gear noGear;
    int count = 0;
    const std::vector<ZombieData*>& kinds = ZombiesDataCollection::Instance().GetItems();
    // The first kind with a template stands in for those without one. If there is none, no zombies
    // are made and the function ends with an error in the log.
    const auto ordinary = std::ranges::find_if(kinds, [](const ZombieData* kind) { return kind->characterTemplate; });
    if (ordinary == kinds.end())
        return Engine::Log::Error("No zombie has a known template");
    for (const ZombieData* kind : kinds) {
        // One that is newer than this client. The waves wait for each kind, so others come in its place.
        const ZombieData* zombie = kind->characterTemplate ? kind : *ordinary;
        if (zombie != kind)
            Engine::Log::Error("The template of zombie {0} is unknown, {1} comes instead", kind->name, zombie->name);
        // The number is that of the kind asked for, even when another comes in its place, and
        // below it is registered under that kind's id. So the logic finds as many of it as it
        // expects.
        for (int i = 0; i < kind->poolSize; ++i) {
            // They wait far from the level.
            const CharacterSpawner::Spawned spawned =
                CharacterSpawner::Spawn({.gear = noGear,
                                         .ignoreIncomeData = true,
                                         .ai = zombie->ai,
                                         .teamId = TeamId::ZOMBIE,
                                         .spawnData = zombie->spawnData,
                                         .characterTemplate = zombie->characterTemplate,
                                         .positionRange = {1, 1, 1},
                                         .position = {100, 0, 0}});
            Character& character = *spawned.character;
            character.Health()->NeedImmuneOnRevive = false;
            character.battleLogic->isBot = true;
            character.battleLogic->playerIndex = -1;
            character.UpdatePeriod = _zombiesUpdatePeriod;
            // Spreads the updates over the period: with 3 the zombies get 1, 2, 0, 1 and so on,
            // counted across all kinds. A period of 0 would mean dividing by zero, so it is
            // handled apart.
            character.UpdateOffset = _zombiesUpdatePeriod == 0 ? 0 : ++count % _zombiesUpdatePeriod;
            // Takes the controllers in turn within a kind, so with two of them five zombies get 0,
            // 1, 0, 1, 0. Without any, the animator keeps what it has.
            if (const auto& controllers = zombie->overrideControllers; !controllers.empty())
                character.Animator()->SetController(controllers[static_cast<std::size_t>(i) % controllers.size()]);
            if (NetworkEnviroment::IsHost())
                logic.RegisterZombie(kind->ZombieDataId(), character, spawned.ai);
        }
    }
}

// Bots find nothing, but what they could have found takes its numbers, too.
void SpawnHelper::SpawnLoot(ZombieModeGameLogic& logic, const ZombieModeData& season, const MatchInfo& matchInfo) {
    // Without a valid list the logic is given no storages at all, not even an empty set.
    if (!season.lootDropListId.IsValidValue())
        return;
    std::vector<std::unique_ptr<Loot::PlayerDropStorage>> storages;
    const auto add = [&](const std::string& playerId) {
        storages.push_back(std::make_unique<Loot::PlayerDropStorage>(season.lootDropListId, playerId));
    };
    // Offline the account is the only one to find anything; otherwise there is one storage for
    // each player in the match data, in its order.
    if (NetworkEnviroment::IsOffline())
        add(Account::Instance().PlayerId());
    else
        for (const PlayerData& player : matchInfo.Players)
            add(player.PlayerId);
    logic.SetSpawnedLoot(std::move(storages));
}

// The world numbers what is made in its order, so a server and its clients make the same here, one after the other.
Players SpawnHelper::SpawnCharacters(const Players& players, const MatchInfo& matchInfo) {
    const AIConfig& config = AIConfig::Instance();
    const std::vector<const AIConfig::BotData*> pool = BotPool(config);
    // Has to come before the loop, as it rewrites the spawn data that the spawners use there.
    const ZombieModeData* zombieMode = PrepareZombieMode(matchInfo);
    // A copy that shrinks as names are used. Those of all players go first, so that a bot made
    // early can't take the name of somebody placed later.
    std::vector<std::string> names = config.BotNames();
    for (const auto& player : players)
        AIConfig::RemoveName(names, player->name);
    if (NetworkEnviroment::IsOffline())
        AIConfig::RemoveName(names, Account::Instance().Name()); // players are told without one there
    Players result;
    AddSceneCharacters(result);

    const std::array<Directions, 2> directions{GetAIDirections(), GetAIDirections()};
    std::array<std::size_t, 2> directionsUsed{};
    std::array<int, 2> updateOffsets{}; // of players and zombies
    std::set<const Player*> taken;
    for (std::size_t place = 0; place < _spawners.size(); ++place) {
        CharacterSpawner& spawner = *_spawners[place];
        // Players are taken in their order within the team. One for whom no spawner of his team is
        // left does not get into the result.
        const auto found = std::find_if(players.begin(), players.end(), [&](const auto& player) {
            return player->teamId == spawner.teamId && !taken.contains(player.get());
        });
        const AIConfig::BotData& bot = PickBot(pool, result, spawner.teamId);
        std::shared_ptr<Player> player =
            found == players.end() ? config.GenerateRandomBotPlayer(bot, names, spawner.teamId) : *found;
        taken.insert(player.get());
        std::erase(names, player->name); // names are ids
        // Must happen before the lists below are sized, because it changes the number of presets
        // to one.
        if (spawner.IgnoresIncomeData() || zombieMode)
            LeaveGearBehind(*player);
        player->avatars.assign(player->presets.size(), nullptr);
        // For now each slot holds the AI to make; SpawnAvatars puts the made one in its place.
        player->ai.assign(player->presets.size(),
                          HasStandIn(*player) ? config.GetAI(bot, BattleManager::Instance()->GameLogic()) : nullptr);
        player->activeAvatar = player->activePreset;
        player->aiUpdateTime = {};
        player->stats.emplace_back();
        result.push_back(player);

        const bool isZombie = spawner.teamId == TeamId::ZOMBIE;
        // Zombies and players count their offsets apart, as their periods may differ.
        SpawnAvatars(spawner, *player, static_cast<int>(place), updateOffsets[isZombie]);
        const auto team = static_cast<std::size_t>(spawner.teamId);
        // Only the first two teams have directions. Each avatar's AI uses one up, so of two
        // players with three presets each the sixth AI gets none and keeps what it had.
        if (team < directions.size())
            for (const auto& ai : player->ai)
                if (ai && directionsUsed[team] < directions[team].size())
                    ai->InitDirection = directions[team][directionsUsed[team]++];
        player->CurrentStats()->metaPreset = player->ActiveMetaPreset();
    }
    // Called once all places are filled, so modules see the complete list and may add to it.
    for (IBattleManagerModule* module : BattleManager::Instance()->ActiveModules())
        module->SpawnCharacters(result, matchInfo);
    if (std::shared_ptr<Player> bunnies = EasterBunniesManager::SpawnBunnies(matchInfo))
        result.push_back(std::move(bunnies));
    if (zombieMode) {
        auto& logic = static_cast<ZombieModeGameLogic&>(*BattleManager::Instance()->GameLogic());
        // The logic is set up before the zombies are registered with it.
        logic.CommonInit();
        logic.InitOnServer();
        SpawnZombies(logic);
        SpawnLoot(logic, *zombieMode, matchInfo);
    }
    return result;
}

// Makes one character for each preset of a player and ties both together. The caller must have
// sized avatars and ai to the presets, since they are written here by index.
void SpawnHelper::SpawnAvatars(CharacterSpawner& spawner, Player& player, int place, int& updateOffset) {
    const bool isZombie = spawner.teamId == TeamId::ZOMBIE;
    const int period = isZombie ? _zombiesUpdatePeriod : _playersUpdatePeriod;
    const bool isLocal = NetworkEnviroment::IsOffline() && player.id == Account::Instance().PlayerId();
    // Where the mode chooses the starting places itself, the spawner is told not to start the
    // character.
    const bool startsHere = !BattleManager::Instance()->GameLogic()->ChoosesStartPlaces();
    player.lastInput = {};
    for (std::size_t i = 0; i < player.presets.size(); ++i) {
        const CharacterSpawner::Spawned spawned = spawner.Spawn(
            player.presets[i], player.id, isLocal, player.ai[i].Get(), startsHere && NetworkEnviroment::IsOffline());
        Character& character = *spawned.character;
        player.avatars[i] = &character;
        player.ai[i] = spawned.ai;
        character.Player = &player;
        character.UpdatePeriod = period;
        // All avatars of a player share one offset, and the count goes up once per player. With a
        // period of 2, players get 0, 1, 0, 1.
        character.UpdateOffset = period == 0 ? 0 : updateOffset % period;
        // Gets an index instead of the character, so the avatar is put into its slot before.
        BattleManager::Instance()->GameLogic()->SetupOnHealthEvents(player, static_cast<int>(i));
        character.input->ModifyInput(player.lastInput, nullptr, nullptr, 0);

        Introduce(character, player, isZombie ? -1 : place);
    }
    ++updateOffset;
}

// The player at this device looks like the season's operator, and the others as in the lobby, where he is the first.
void SpawnHelper::PutOwnLookFirst(const MatchInfo& matchInfo) const {
    const auto own = std::ranges::find(matchInfo.Players, Account::Instance().PlayerId(), &PlayerData::PlayerId);
    const auto place = static_cast<std::size_t>(own - matchInfo.Players.begin());
    // Moves the first look step by step to the player's own place, and those between one place
    // forward. With looks A, B, C, D and the player third, the result is B, C, A, D. If he isn't
    // in the match, or is the first, nothing changes.
    for (std::size_t i = 1; own != matchInfo.Players.end() && i <= place && i < _spawners.size(); ++i)
        std::swap(_spawners[i]->spawnData.hero, _spawners[i - 1]->spawnData.hero);
}

void SpawnHelper::ClientSpawnCharacters(const MatchInfo& matchInfo) {
    const ZombieModeData* zombieMode = PrepareZombieMode(matchInfo);
    if (zombieMode)
        PutOwnLookFirst(matchInfo);
    std::vector<std::vector<Character*>> characters;
    std::set<const PlayerData*> taken;
    for (std::size_t place = 0; place < _spawners.size(); ++place) {
        const CharacterSpawner& spawner = *_spawners[place];
        // The same choice as in SpawnCharacters, so a player gets the same spawner on both sides
        // as long as the order of players and spawners agrees.
        const auto found =
            std::find_if(matchInfo.Players.begin(), matchInfo.Players.end(),
                         [&](const PlayerData& data) { return data.Team == spawner.teamId && !taken.contains(&data); });
        std::shared_ptr<Player> player;
        if (found != matchInfo.Players.end()) {
            taken.insert(&*found);
            player = DataConverters::ToPlayer(*found);
        } else {
            // A place without match data still needs its character, so a nameless bot with one
            // empty preset holds it. Its number serves as the id.
            player = std::make_shared<Player>();
            player->id = std::to_string(place);
            player->isBot = true;
            player->presets.emplace_back();
        }
        if (spawner.IgnoresIncomeData())
            LeaveGearBehind(*player);
        std::vector<Character*>& own = characters.emplace_back();
        // The player made here is dropped after his turn, so Introduce hands the character what it
        // needs of him. No AI is passed, as a client doesn't steer anybody.
        for (const Player::Gear& gear : player->presets) {
            // Whoever has left the match may watch it, with a bot in his place.
            const bool isLocal = player->id == Account::Instance().PlayerId() && !LocalSettings::Instance().IsSpectator;
            own.push_back(spawner.Spawn(gear, "", isLocal, nullptr, false).character);
            Introduce(*own.back(), *player, static_cast<int>(place));
        }
    }
    // The outer list goes by spawner and the inner one by preset, so characters[2][0] is the first
    // avatar at the third place.
    for (IBattleManagerModule* module : BattleManager::Instance()->ActiveModules())
        module->ClientSpawnCharacters(characters, matchInfo);
    // Called for the characters it makes; there is no list of players here to add the result to.
    EasterBunniesManager::SpawnBunnies(matchInfo);
    if (zombieMode) {
        auto& logic = static_cast<ZombieModeGameLogic&>(*BattleManager::Instance()->GameLogic());
        // InitOnServer is left out on this side, while zombies and loot follow in the same order
        // as there.
        logic.CommonInit();
        SpawnZombies(logic);
        SpawnLoot(logic, *zombieMode, matchInfo);
    }
}

} // namespace Game
