// Who takes part in a battle: its players and their characters, teams and enemies.
#include "battle/BattleManager.h"

#include "account/Account.h"
#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "bots/AIConfig.h"
#include "bots/AbstractBehaviour.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "core/settings/LocalSettings.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

// Regroups from nothing. The lists hold plain pointers to players owned by _players, so call this
// again after _players or somebody's teamId changes; until then GetTeamPlayers answers from the
// old grouping.
void BattleManager::FillTeams() {
    _teamPlayers.clear();
    for (const auto& player : _players)
        _teamPlayers[player->teamId].push_back(player.get());
}

// A group is made just when its first character goes into it, so none is empty and front() needs
// no check. Groups stand in the order of their first characters: player indices 2, 0, 2 give two
// groups, the first and third character, then the second.
std::vector<std::vector<Character*>> BattleManager::CharactersByPlayer() const {
    std::vector<std::vector<Character*>> players;
    for (Character* character : _characters) {
        const auto own = std::ranges::find_if(players, [&](const auto& player) {
            return player.front()->battleLogic->playerIndex == character->battleLogic->playerIndex;
        });
        (own == players.end() ? players.emplace_back() : *own).push_back(character);
    }
    return players;
}

BattleManager::Player* BattleManager::GetPlayer(const Character* character) {
    return character ? character->Player : nullptr;
}

// A player may have several characters with his id. This gives the first in _characters, which
// need not be his active one.
Character* BattleManager::GetCharacter(std::string_view playerId) const {
    for (Character* character : _characters)
        if (character->battleLogic->playerId == playerId)
            return character;
    return nullptr;
}

Character* BattleManager::GetCharacter(const BattleEntity* entity) const {
    const auto found = _bEntityToCharacterMapping.find(entity);
    return found == _bEntityToCharacterMapping.end() ? nullptr : found->second;
}

// Null for a team without players. The pointer leads into _teamPlayers, which FillTeams clears, so
// don't keep it across that call.
const BattleManager::TeamPlayers* BattleManager::GetTeamPlayers(TeamId team) const {
    const auto found = _teamPlayers.find(team);
    return found == _teamPlayers.end() ? nullptr : &found->second;
}

// Takes the active avatar, even a dead one; failing that, the first who lives; failing that, the
// first there is. Null therefore means that there are no local characters.
Character* BattleManager::LocalCharacter() const {
    for (Character* character : _localCharacters)
        if (character->battleLogic->sync.isActiveAvatar)
            return character;
    for (Character* character : _localCharacters)
        if (!character->Health()->IsDead)
            return character;
    return _localCharacters.empty() ? nullptr : _localCharacters[0];
}

// The condition covers both parts before the question mark: a spectator who has no target gets
// null here, not a local character.
Character* BattleManager::Viewer() const {
    return SpectatorTarget || LocalSettings::Instance().IsSpectator ? SpectatorTarget.Get() : LocalCharacter();
}

bool BattleManager::HasActiveLocalCharacter() const {
    return std::any_of(_localCharacters.begin(), _localCharacters.end(),
                       [](const Character* character) { return character->battleLogic->sync.isActiveAvatar; });
}

bool BattleManager::IsLocalPlayerAlive() const {
    const Character* character = LocalCharacter();
    return character && !character->Health()->IsDead;
}

// This and the next four methods use _gameLogic without a check, so the rules must exist before
// they are called.
const std::vector<Character*>* BattleManager::GetEnemies(TeamId team) const {
    return _gameLogic->GetEnemies(team);
}

const std::vector<BattleEntity*>* BattleManager::GetBEnemies(TeamId team) const {
    return _gameLogic->GetBEnemies(team);
}

const std::vector<BattleTarget*>* BattleManager::GetEnemyTargets(TeamId team) const {
    return _gameLogic->GetEnemyTargets(team);
}

void BattleManager::RebuildEnemies() {
    _gameLogic->RebuildEnemies();
}

void BattleManager::RebuildTargets() {
    _gameLogic->RebuildTargets();
}

// The first relation of an entity stays: a second one is logged and dropped, even if it names the
// same character. Nulls are logged too and never get into the map.
void BattleManager::RegisterBattleEntityToCharacterRelation(const BattleEntity* entity, Character* character) {
    const auto known = _bEntityToCharacterMapping.find(entity);
    const auto text = [](const Engine::Object* object) {
        return object ? object->ToString() : std::string("null");
    };
    if (!entity || !character)
        Engine::Log::Info("Failed to register {0} ({1}) >>> {2} ({3}): invalid incoming data", "BattleEntity",
                          text(entity), "Character", text(character));
    else if (known != _bEntityToCharacterMapping.end())
        Engine::Log::Info("Failed to register {0} ({1}) >>> {2} ({3}): battle entity already associated with character "
                          "{4}",
                          "BattleEntity", text(entity), "Character", text(character), text(known->second));
    else
        _bEntityToCharacterMapping.emplace(entity, character);
}

void BattleManager::RemoveCharacter(Character& character) {
    std::erase(_characters, &character);
    std::erase(_localCharacters, &character);
    // The map is keyed by entity, and several entities may lead to one character, so the search
    // goes by value through the whole map.
    std::erase_if(_bEntityToCharacterMapping, [&](const auto& relation) { return relation.second == &character; });
    if (_gameLogic) // when all of the level goes, the rules may go first
        _gameLogic->RemoveCharacter(character);
    Player* player = character.Player;
    // The empty iterator only fills the place when there is no player; the check below asks for
    // the player first, so it is never compared.
    const auto avatar = player ? std::find(player->avatars.begin(), player->avatars.end(), &character)
                               : std::vector<Character*>::iterator();
    if (!player || avatar == player->avatars.end())
        return;
    // The place is emptied, not erased, because avatars, ai and activeAvatar share one index.
    // Taking B out of {A, B, C} leaves {A, null, C}, destroys the behaviour at 1, and C is still
    // found at 2.
    const auto place = static_cast<std::size_t>(avatar - player->avatars.begin());
    *avatar = nullptr;
    if (place < player->ai.size() && player->ai[place])
        Engine::Destroy(&player->ai[place]->GetSceneObject());
}

// Null has two meanings: no human takes part, or more than one does.
BattleManager::Player* BattleManager::GetHumanPlayer() const {
    Player* human = nullptr;
    for (const auto& player : _players) {
        if (player->isBot)
            continue;
        if (human)
            return nullptr;
        human = player.get();
    }
    return human;
}

// Differs from 1 only when a bot deals the damage and the battle's single human is on another
// team; the curve is then read at his rating. The one who is hurt just needs a player, so bots
// beside the human take the same scaled damage.
float BattleManager::GetDamageMultiplier(const Character* healthOwner, const Character* damageDealer) const {
    const Player* dealer = GetPlayer(damageDealer);
    if (!GetPlayer(healthOwner) || !dealer || !dealer->isBot)
        return 1;
    const Player* human = GetHumanPlayer();
    return human && human->teamId != dealer->teamId
               ? AIConfig::Instance().ratingDamageMultCurve.Evaluate(static_cast<float>(human->rating))
               : 1;
}

// Works offline only. The index is stored as it comes, so the caller must bring one that fits the
// presets. The character now in play is not touched.
void BattleManager::ChangePreset(int presetIndex) {
    if (!NetworkEnviroment::IsOffline())
        return;
    for (const auto& player : _players)
        if (player->id == Account::Instance().PlayerId())
            player->activePreset = presetIndex;
}

} // namespace Game
