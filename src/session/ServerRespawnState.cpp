/*
 * Settles which hero each player of a battle gets, so that people of one team don't share one
 * where that can be helped, and tells each player what his team plays. The server's half starts
 * from a full assignment and then corrects it as choices, refusals and deaths come in, sending the
 * result after each. The client's half keeps the last state received and answers questions from
 * it. Both use one State per world; offline the server's half hands its result straight to the
 * client's.
 */
#include "session/ServerRespawnState.h"

#include "account/Account.h"
#include "analytics/PresetData.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ServerEntity.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"
#include "session/ClientManager.h"
#include "session/GameMessages.h"
#include "session/MatchInfo.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <string>

namespace Game {

using Player = BattleManager::Player;
using Vexnet::NetworkEnviroment;

namespace {

// The server's half works with players and undecided, the client's with the rest.
struct State {
    BattleManager::Players players;
    // People who haven't got a hero of their own choice, and the loadout that somebody else was in the way of.
    std::map<std::string, std::optional<int>, std::less<>> undecided;
    RespawnState client;
    bool isHeroTold = false;
    Engine::Event<> onStateUpdate;
};

const Engine::WorldLocal<State> state;

void Take(RespawnState newState) {
    // Stored first, because GetLocalPlayerHero below and the listeners of the event read it.
    state->client = std::move(newState);
    const int preset = Account::Instance().GetPresetIndexByHeroId(ClientRespawnState::GetLocalPlayerHero());
    if (preset >= 0)
        Utils::Analitycs::PresetData::ChangedLoadout(preset);
    state->onStateUpdate.Raise();
}

Data::HeroId HeroOf(const Player& player, int preset) {
    // The index isn't checked here; CanTake does that for one that comes from a message.
    return player.presets[preset].hero.id;
}

// Whom he plays. What he chooses meanwhile is for his next life.
int CurrentPreset(const Player& player) {
    const Character* avatar = BattleManager::Instance()->IsGameStarted ? player.ActiveAvatar() : nullptr;
    // A living avatar counts with the hero it has now. Before the start, without an avatar or
    // after death it is the preset chosen for the next life.
    return avatar && !avatar->Health()->IsDead ? player.activeAvatar : player.activePreset;
}

// Bots give way to people, and to each other.
bool IsInTheWay(const Player& other, const Player& player) {
    // The second one is who wants a hero. A person is hindered only by other people of his team, a
    // bot by everybody else in it.
    return &other != &player && other.teamId == player.teamId && (player.isBot || !other.isBot);
}

// Until the match begins, a hero whom somebody was only given is there for whoever chooses him.
bool GivesWay(const Player& player) {
    return player.isBot || (state->undecided.contains(player.id) && !BattleManager::Instance()->IsGameStarted);
}

// By a tournament's leaders.
bool IsBanned(const Player& player, int preset) {
    // A negative index becomes a huge number here and fails the size check. Presets beyond the end
    // of the list count as not banned.
    const auto place = static_cast<std::size_t>(preset);
    return place < player.isPresetBlocked.size() && player.isPresetBlocked[place];
}

// There are three grounds: a ban, a rating below the hero's threshold, which bots are exempt from,
// and somebody who already has the hero. The condition says who counts as that somebody:
// MoveOffBlocked takes the strict view, CanTake a milder one.
template <class Condition>
bool IsBlocked(const Player& player, int preset, Condition isInTheWay) {
    if (IsBanned(player, preset))
        return true;
    const Data::HeroId hero = HeroOf(player, preset);
    const HeroData* data = HeroIdExtensions::GetData(hero);
    if (!player.isBot && data && player.rating < data->ratingThreshold)
        return true;
    return std::ranges::any_of(state->players, [&](const auto& other) {
        // Heroes are compared, not indexes, since the same index may mean another hero for another
        // player.
        return isInTheWay(*other, player) && HeroOf(*other, CurrentPreset(*other)) == hero;
    });
}

void MoveOffBlocked(Player& player) {
    // Drawing at random may never find a free hero, so the tries are limited.
    constexpr int mostTries = 100;
    for (int i = 0; i < mostTries && IsBlocked(player, player.activePreset, IsInTheWay); ++i)
        player.activePreset = Utils::RandomUtils::Next(static_cast<int>(player.presets.size()));
    // Where fewer heroes are left than a team has players, some have the same one.
    const auto left = std::ranges::find(player.isPresetBlocked, std::uint8_t{0});
    // If the draws end on a banned preset, the first one not banned is taken even if a teammate
    // has its hero: with {1, 1, 0, 1} that is index 2. If all are banned, the last draw stays.
    if (IsBanned(player, player.activePreset) && left != player.isPresetBlocked.end())
        player.activePreset = static_cast<int>(left - player.isPresetBlocked.begin());
}

// People choose first.
template <class Condition>
void MoveOffBlocked(Condition isMoved) {
    // Bots come in the second round, so they are placed around the heroes that people have by
    // then.
    for (const bool isBotsTurn : {false, true})
        for (const auto& player : state->players)
            if (player->isBot == isBotsTurn && isMoved(*player))
                MoveOffBlocked(*player);
}

// The range is checked first, because IsBlocked reads the preset by its index. A person may take a
// hero whose holder gives way, so two can have the same one until Decide has moved the other.
bool CanTake(const Player& player, int preset) {
    return preset >= 0 && preset < static_cast<int>(player.presets.size()) &&
           !IsBlocked(
               player, preset,
               [](const Player& other, const Player& chooser) {
                   return IsInTheWay(other, chooser) && (chooser.isBot || !GivesWay(other));
               });
}

// He has the hero whom he chose.
void Decide(const Player& player) {
    // Needs activePreset to hold the choice already. Once erased here, he no longer gives way to
    // others. The others are moved only if their own preset is in fact blocked, so most calls
    // change little.
    state->undecided.erase(player.id);
    // Bots change when they come back.
    MoveOffBlocked([&](const Player& other) { return GivesWay(other) && IsInTheWay(player, other); });
}

// Whoever was in the way may have changed his mind before the match.
void GrantWishes() {
    // Once the match runs, people no longer give way, and HandleDeath deals with changes of hero.
    if (BattleManager::Instance()->IsGameStarted)
        return;
    for (const auto& player : state->players) {
        const auto found = state->undecided.find(player->id);
        // Passes over those who have decided, those who were never refused and those whose wish is
        // still blocked. When two want the same hero, the earlier in the list gets it, and the
        // check then fails for the other.
        if (found == state->undecided.end() || !found->second || !CanTake(*player, *found->second))
            continue;
        // Set before Decide, which moves others away from the hero found under this index. Decide
        // also erases the entry, so found must not be used after it.
        player->activePreset = *found->second;
        Decide(*player);
    }
}

} // namespace

void ServerRespawnState::InitAndChangeActivePresets(const BattleManager::Players& players) {
    // The list holds pointers, so changes to activePreset made here reach the same players that
    // the caller has.
    state->players = players;
    state->undecided.clear();
    // Each person counts as undecided at first, even with a preset active, so the hero he is given
    // below can still go to somebody who chooses it.
    for (const auto& player : players)
        if (!player->isBot)
            state->undecided.try_emplace(player->id);
    MoveOffBlocked([](const Player&) { return true; });
    SendUpdateRespawnStateForAll();
}

// The message isn't read: Decide goes by activePreset, which must have been set to the choice
// before. The hero he leaves may be the one another was refused, hence GrantWishes.
void ServerRespawnState::HandleSelectPreset(const PresetSelectedMessage&, std::string_view playerId) {
    if (const Player* player = GetPlayer(playerId))
        Decide(*player);
    GrantWishes();
    SendUpdateRespawnStateForAll();
}

void ServerRespawnState::HandleRefusedPreset(const PresetSelectedMessage& message, std::string_view playerId) {
    // Only the latest refused preset is remembered, and only for somebody still undecided;
    // GrantWishes tries it again after the next choice.
    if (const auto found = state->undecided.find(playerId); found != state->undecided.end())
        found->second = message.presetIndex;
    SendUpdateRespawnState(playerId); // so that he reads who is in the way
}

// During his life activePreset may have moved on to another hero while activeAvatar is the one he
// played. If he played preset 0 and chose 2, he gets 2 if no person in his team has that hero by
// now, and otherwise goes back to 0. Bots with that hero are moved.
void ServerRespawnState::HandleDeath(Player& player) {
    if (player.isBot || player.activePreset == player.activeAvatar)
        return;
    if (CanTake(player, player.activePreset))
        Decide(player);
    else
        player.activePreset = player.activeAvatar;
    SendUpdateRespawnStateForAll();
}

Player* ServerRespawnState::GetPlayer(std::string_view playerId) {
    for (const auto& player : state->players)
        if (player->id == playerId)
            return player.get();
    return nullptr;
}

bool ServerRespawnState::CanSelectPreset(const PresetSelectedMessage& message, std::string_view playerId) {
    const Player* player = GetPlayer(playerId);
    // Somebody not in the list may choose freely offline, and not at all online.
    if (!player)
        return NetworkEnviroment::IsOffline();
    return CanTake(*player, message.presetIndex);
}

// Holds his own team only, himself included, since the client finds its own hero in it too. For an
// unknown id it is empty.
RespawnState ServerRespawnState::GetRespawnState(std::string_view playerId) {
    RespawnState result;
    if (const Player* player = GetPlayer(playerId))
        for (const auto& other : state->players)
            if (other->teamId == player->teamId)
                result.usedHeroes[other->id] = HeroOf(*other, CurrentPreset(*other));
    return result;
}

void ServerRespawnState::SendUpdateRespawnStateForAll() {
    for (const auto& player : state->players)
        SendUpdateRespawnState(player->id);
}

void ServerRespawnState::SendUpdateRespawnState(std::string_view playerId) {
    if (!NetworkEnviroment::IsOffline()) {
        auto message = Vexnet::GetMessage<UpdateRespawnStateMessage>();
        message->state = GetRespawnState(playerId);
        NetworkEnviroment::Server().SendMessage(std::move(message), playerId, Vexnet::UDPSendType::Reliable);
    } else if (playerId == Account::Instance().PlayerId()) {
        ClientRespawnState::HandleOfflineUpdate(GetRespawnState(playerId));
    }
}

void ClientRespawnState::HandleUpdateRespawnStateMessage(const UpdateRespawnStateMessage& message) {
    Take(message.state);
}

void ClientRespawnState::HandleOfflineUpdate(RespawnState newState) {
    Engine::Log::Info("Used heroes: {0}", newState.usedHeroes.size());
    Take(std::move(newState));
}

// Resets the client's part alone, without raising the event; players and undecided stay until the
// next InitAndChangeActivePresets.
void ClientRespawnState::Clear() {
    state->client = {};
    state->isHeroTold = false;
}

Data::HeroId ClientRespawnState::GetLocalPlayerHero() {
    const auto found = state->client.usedHeroes.find(Account::Instance().PlayerId());
    // Before the first state has come, or after Clear, this is a default id, which MissedHero
    // checks for.
    return found == state->client.usedHeroes.end() ? Data::HeroId() : found->second;
}

// Bots give way.
bool ClientRespawnState::IsHeroUsed(Data::HeroId hero) {
    // Without a match nobody can be recognised as a bot, so each teammate's hero counts as used.
    const MatchInfo* match = ClientManager::IsCreated() ? ClientManager::Instance()->CurrentMatchInfo() : nullptr;
    return std::any_of(state->client.usedHeroes.begin(), state->client.usedHeroes.end(), [&](const auto& entry) {
        const PlayerData* player = match ? match->GetPlayerData(entry.first) : nullptr;
        return entry.second == hero && entry.first != Account::Instance().PlayerId() && !(player && player->IsBot);
    });
}

// The hero whom the player chose but a teammate has, for telling him why he plays another. Null if
// he got his choice, if no state has come yet, or if the chosen hero is held by nobody but a bot.
const HeroData* ClientRespawnState::MissedHero() {
    const Account& account = Account::Instance();
    const Data::HeroId chosen = account.GetPresetHero(account.ActivePreset()), own = GetLocalPlayerHero();
    return own.IsValidValue() && own != chosen && IsHeroUsed(chosen) ? HeroIdExtensions::GetData(chosen) : nullptr;
}

// Returned by reference so that the caller can set it; Clear puts it back to false.
bool& ClientRespawnState::isHeroTold() {
    return state->isHeroTold;
}

Engine::Event<>& ClientRespawnState::onStateUpdate() {
    return state->onStateUpdate;
}

} // namespace Game
