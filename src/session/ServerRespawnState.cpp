#include "session/ServerRespawnState.h"

#include "account/Account.h"
#include "analytics/PresetData.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ServerEntity.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Game {

using Player = BattleManager::Player;
using Vexnet::NetworkEnviroment;

namespace {

struct State {
    BattleManager::Players players;
    RespawnState client;
    Engine::Event<> onStateUpdate;
};

const Engine::WorldLocal<State> state;

void Take(RespawnState newState) {
    state->client = std::move(newState);
    const int preset = Account::Instance().GetPresetIndexByHeroId(ClientRespawnState::GetLocalPlayerHero());
    if (preset >= 0)
        Utils::Analitycs::PresetData::ChangedLoadout(preset);
    state->onStateUpdate.Raise();
}

Data::HeroId HeroOf(const Player& player, int preset) {
    return player.presets[preset].hero.id;
}

// Bots give way to people, and to each other.
bool IsInTheWay(const Player& other, const Player& player) {
    return &other != &player && other.teamId == player.teamId && (player.isBot || !other.isBot);
}

bool IsBlocked(const Player& player, int preset) {
    const Data::HeroId hero = HeroOf(player, preset);
    const HeroData* data = HeroIdExtensions::GetData(hero);
    if (!player.isBot && data && player.rating < data->ratingThreshold)
        return true;
    return std::any_of(state->players.begin(), state->players.end(), [&](const auto& other) {
        return IsInTheWay(*other, player) && HeroOf(*other, other->activePreset) == hero;
    });
}

void MoveOffBlocked(Player& player) {
    constexpr int mostTries = 100;
    for (int i = 0; i < mostTries && IsBlocked(player, player.activePreset); ++i)
        player.activePreset = Utils::RandomUtils::Next(static_cast<int>(player.presets.size()));
}

} // namespace

void ServerRespawnState::InitAndChangeActivePresets(const BattleManager::Players& players) {
    state->players = players;
    for (const bool isBotsTurn : {false, true})
        for (const auto& player : players)
            if (player->isBot == isBotsTurn)
                MoveOffBlocked(*player);
    SendUpdateRespawnStateForAll();
}

void ServerRespawnState::HandleSelectPreset(const PresetSelectedMessage&, std::string_view playerId) {
    const Player* player = GetPlayer(playerId);
    for (const auto& other : state->players)
        if (player && other->isBot && IsInTheWay(*player, *other))
            MoveOffBlocked(*other); // when it comes back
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
    if (!player)
        return NetworkEnviroment::IsOffline();
    return message.presetIndex >= 0 && message.presetIndex < static_cast<int>(player->presets.size()) &&
           !IsBlocked(*player, message.presetIndex);
}

RespawnState ServerRespawnState::GetRespawnState(std::string_view playerId) {
    RespawnState result;
    if (const Player* player = GetPlayer(playerId))
        for (const auto& other : state->players)
            if (other.get() == player || IsInTheWay(*other, *player))
                result.usedHeroes[other->id] = HeroOf(*other, other->activePreset);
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

void ClientRespawnState::Clear() {
    state->client = {};
}

Data::HeroId ClientRespawnState::GetLocalPlayerHero() {
    const auto found = state->client.usedHeroes.find(Account::Instance().PlayerId());
    return found == state->client.usedHeroes.end() ? Data::HeroId() : found->second;
}

bool ClientRespawnState::IsHeroUsed(Data::HeroId hero) {
    return std::any_of(state->client.usedHeroes.begin(), state->client.usedHeroes.end(), [&](const auto& entry) {
        return entry.second == hero && entry.first != Account::Instance().PlayerId();
    });
}

Engine::Event<>& ClientRespawnState::onStateUpdate() {
    return state->onStateUpdate;
}

} // namespace Game
