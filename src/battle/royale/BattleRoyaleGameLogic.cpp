#include "battle/royale/BattleRoyaleGameLogic.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/royale/SafeZone.h"
#include "battle_net/CheatCommand.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/peers/ServerEntity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "bots/Grid.h"
#include "bots/navigation/NavigationManager.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "core/util/AngleUtils.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"
#include "engine/scene/MayBeMissing.h"
#include "session/ClientManager.h"
#include "session/GameMessages.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>

namespace Game {

using BattleRoyale::BattleRoyaleLootBox;
using Utils::RandomUtils;
using Vexnet::NetworkEnviroment;
using ReasonGone = BattleRoyaleGameLogic::Result::ReasonGone;

REFLECT(BattleRoyaleGameLogic, AbstractGameLogic, FIELD(_respawnsPoints), FIELD(_randomSpawnAngleRange),
        FIELD(_safeZone), FIELD(_lootBoxAlwaysSpawnPointsRoot), FIELD(_lootBoxSpawnPointsRoot),
        FIELD(_uncommonLootBoxSpawnPointsRoot), FIELD(_rareLootBoxSpawnPointsRoot),
        FIELD(_carsSpawnPointsRoot, Engine::MayBeMissing), FIELD(_carsRoot, Engine::MayBeMissing))

namespace {

enum { PlayersLeftVar = 0, CurrentPhaseVar = 1 };

std::vector<Engine::Transform*> ShuffledPlaces(const Engine::SceneObject& root) {
    std::vector<Engine::Transform*> places = root.GetTransform().Children();
    return RandomUtils::Shuffle(places);
}

void MoveTo(Engine::Transform& object, const Engine::Transform& place) {
    object.SetPositionAndRotation(place.Position(), place.Rotation());
}

} // namespace

// A new configuration may have fewer than there were.
const BattleRoyaleData::PhaseSettings& BattleRoyaleGameLogic::CurrentPhaseSettings() const {
    return _data->phases.at(std::min(static_cast<std::size_t>(CurrentPhaseIndex()), _data->phases.size() - 1));
}

int BattleRoyaleGameLogic::PlayersLeft() const {
    return IntSync().GetValue(PlayersLeftVar);
}

int BattleRoyaleGameLogic::CurrentPhaseIndex() const {
    return IntSync().GetValue(CurrentPhaseVar);
}

// Nobody comes back, and everybody has his place for the start already.
Engine::Transform* BattleRoyaleGameLogic::GetRespawnPoint(TeamId) {
    return nullptr;
}

void BattleRoyaleGameLogic::LimitReloads(AbstractWeapon& weapon) const {
    const auto* limits = _data ? _data->GetWeaponUsageSettings(weapon.Id) : nullptr;
    if (!limits)
        return;
    weapon.ReloadCount = weapon.syncData.reloadCount = limits->startReloads;
    weapon.ReloadCountMax = limits->maxReloads;
}

int BattleRoyaleGameLogic::GetPosition(const Player& player) {
    Result result;
    return TryGetPlayerResult(player.id, result) ? result.position : 0;
}

void BattleRoyaleGameLogic::CommonInit() {
    SpawnBoxes(_data->lootBoxTemplate, _data->lootBoxesCount);
    SpawnBoxes(_data->uncommonLootBoxTemplate, _data->uncommonLootBoxesCount);
    SpawnBoxes(_data->rareLootBoxTemplate, _data->rareLootBoxesCount);
    _lootManager = std::make_unique<BattleRoyale::BattleRoyaleLootManager>(_lootBoxes, *this);
    if (AI::Grid* grid = AI::Grid::Instance())
        grid->ProcessChangesInLevelStructure(); // bots go around the boxes
}

void BattleRoyaleGameLogic::SpawnBoxes(Engine::SceneObject* boxTemplate, int count) {
    for (int i = 0; boxTemplate && i < count; ++i) {
        Engine::SceneObject& object = Engine::Instantiate(*boxTemplate);
        NetworkEnviroment::World().SpawnObject(object, boxTemplate, "");
        _lootBoxes.push_back(object.GetComponent<BattleRoyaleLootBox>());
        _lootBoxes.back()->OnBoxOpened.Add(this, [this](AbstractBox& box, bool hasLoot, Character* opener) {
            OnLootBoxOpened.Raise(box, hasLoot, opener);
        });
    }
}

void BattleRoyaleGameLogic::InitLootBoxPositions() {
    const int always = _lootBoxAlwaysSpawnPointsRoot->GetTransform().ChildCount();
    std::size_t next = PlaceLootBoxes(*_lootBoxAlwaysSpawnPointsRoot, 0, always);
    next = PlaceLootBoxes(*_lootBoxSpawnPointsRoot, next, _data->lootBoxesCount - always);
    next = PlaceLootBoxes(*_uncommonLootBoxSpawnPointsRoot, next, _data->uncommonLootBoxesCount);
    PlaceLootBoxes(*_rareLootBoxSpawnPointsRoot, next, _data->rareLootBoxesCount);
}

std::size_t BattleRoyaleGameLogic::PlaceLootBoxes(const Engine::SceneObject& root, std::size_t start, int count) const {
    const std::vector<Engine::Transform*> places = ShuffledPlaces(root);
    const std::size_t end = std::min(start + static_cast<std::size_t>(std::max(0, count)), _lootBoxes.size());
    if (places.size() < end - start)
        Engine::Log::Error("Not enought loot box positions! {0} < {1}", places.size(), end - start);
    else
        for (std::size_t i = start; i < end; ++i)
            MoveTo(_lootBoxes[i]->GetTransform(), *places[i - start]);
    return end;
}

void BattleRoyaleGameLogic::InitCarsPositions() {
    if (!_carsRoot || !_carsSpawnPointsRoot)
        return;
    const std::vector<Engine::Transform*> places = ShuffledPlaces(*_carsSpawnPointsRoot);
    const std::vector<Engine::Transform*>& cars = _carsRoot->GetTransform().Children();
    for (std::size_t i = 0; i < std::min(cars.size(), places.size()); ++i)
        MoveTo(*cars[i], *places[i]);
}

void BattleRoyaleGameLogic::SetupStartPositions(const Players& players) {
    if (_respawnsPoints.size() < players.size()) {
        Engine::Log::Error("Not enough respawn points to setup all Players");
        return;
    }
    RandomUtils::Shuffle(_respawnsPoints);
    for (std::size_t i = 0; i < players.size(); ++i) {
        const float turn = RandomUtils::Next(-_randomSpawnAngleRange, _randomSpawnAngleRange);
        _respawnsPoints[i]->SetRotation(Engine::Quaternion::Euler(0, turn, 0) * _respawnsPoints[i]->Rotation());
        Character& avatar = *players[i]->ActiveAvatar();
        MoveTo(avatar.GetTransform(), *_respawnsPoints[i]);
        // He looks there until he turns.
        players[i]->lastInput.direction = Utils::AngleUtils::Normalize360(avatar.GetTransform().Rotation().Yaw());
    }
}

bool BattleRoyaleGameLogic::TakesPart(const Player& player) {
    return !player.stats.empty() && !player.metaPresets.empty();
}

void BattleRoyaleGameLogic::StartBattle() {
    AbstractGameLogic::StartBattle();
    if (!NetworkEnviroment::IsHost())
        return;
    OnPhaseChanged();
    const auto count =
        std::ranges::count_if(Battle().GetPlayers(), [](const auto& player) { return TakesPart(*player); });
    IntSync().SetValue(PlayersLeftVar, static_cast<int>(count));
    _lootManager->OnStart();
}

void BattleRoyaleGameLogic::OnPhaseChanged() {
    const BattleRoyaleData::PhaseSettings& phase = CurrentPhaseSettings();
    const GameTime start = NetworkEnviroment::Now();
    const GameTime end = NetworkEnviroment::TimeManager().ConvertToGameTime(start, phase.duration);
    const Engine::Vector3 center = _zoneCenter ? _zoneCenter->Position() : _safeZone->WorldPosition();
    // The new circle lies within the old one. Where no place fits, the centre stays.
    if (const AI::NavigationManager* navigation = AI::NavigationManager::Instance())
        if (const auto places =
                navigation->GetPointsInCircle(center, _safeZone->CurrentRadius() - phase.targetZoneRadius);
            !places.empty())
            _zoneCenter = RandomUtils::PickRandom(places);
    _safeZone->StartShrinking(start, end, phase.targetZoneRadius, _zoneCenter ? _zoneCenter->Position() : center);
    const bool isLast = CurrentPhaseIndex() + 1 >= std::ssize(_data->phases);
    _currentPhaseEndTs = isLast ? GameTime::Never() : end;
}

void BattleRoyaleGameLogic::UpdateLogic() {
    if (!_currentPhaseEndTs || *_currentPhaseEndTs >= NetworkEnviroment::Now())
        return;
    IntSync().SetValue(CurrentPhaseVar, CurrentPhaseIndex() + 1);
    OnPhaseChanged();
}

void BattleRoyaleGameLogic::AddResult(const Player& player, ReasonGone reason, int position, int left,
                                      Character* killer) {
    if (left >= 0 && left < MAX_PLAYERS_COUNT)
        _results[static_cast<std::size_t>(left)] = {reason, player.id, position, player.teamId, killer};
}

void BattleRoyaleGameLogic::OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) {
    const GameTime now = NetworkEnviroment::Now();
    if (Player::Stats* stats = player.CurrentStats())
        stats->IsDead = true;
    player.LastDeathTime = now;
    if (std::exchange(_resultTimestamp, now) != now)
        _position = PlayersLeft();
    const int left = PlayersLeft() - 1;
    IntSync().SetValue(PlayersLeftVar, left);

    Character* killer = info.damageDealer.character.Get();
    const ReasonGone reason = !killer                                       ? ReasonGone::Zone
                              : BattleManager::GetPlayer(killer) == &player ? ReasonGone::SelfMurdered
                                                                            : ReasonGone::Killed;
    AddResult(player, reason, _position, left, killer);
    TellResult(player, TeamId::NONE, _position, reason == ReasonGone::Killed ? killer : nullptr);
}

void BattleRoyaleGameLogic::FinishBattle(TeamId winnerTeam) {
    AbstractGameLogic::FinishBattle(winnerTeam);
    if (!NetworkEnviroment::IsHost())
        return;
    Result result;
    for (const auto& player : Battle().GetPlayers())
        if (TakesPart(*player) && !player->ActiveAvatar()->Health()->IsDead && TryGetPlayerResult(player->id, result))
            TellResult(*player, winnerTeam, result.position, nullptr);
}

void BattleRoyaleGameLogic::TellResult(const Player& player, TeamId winnerTeam, int position, Character* killer) {
    auto message = Vexnet::GetMessage<GameResultMessage>();
    message->winnerTeam = winnerTeam;
    message->position = position;
    message->killerData = SelectPresetMessage::CreateKillerDataForCharacter(killer);
    if (NetworkEnviroment::IsServer())
        NetworkEnviroment::Server().SendMessage(std::move(message), player.id, Vexnet::UDPSendType::Reliable);
    else if (player.ActiveAvatar()->battleLogic->isLocal)
        ClientManager::Instance()->OnGameResultRecieved.Raise(*message);
}

void BattleRoyaleGameLogic::TryToFindWinner() {
    if (PlayersLeft() > 1 || AllPlayerResultsAreCollected())
        return;
    for (const auto& player : Battle().GetPlayers())
        if (TakesPart(*player) && !player->ActiveAvatar()->Health()->IsDead)
            return AddResult(*player, ReasonGone::None, 1, 0);
}

bool BattleRoyaleGameLogic::TryGetPlayerResult(std::string_view playerId, Result& result) {
    TryToFindWinner();
    const auto found = std::ranges::find(_results, playerId, &Result::playerId);
    result = found == _results.end() ? Result() : *found;
    return found != _results.end();
}

TeamId BattleRoyaleGameLogic::GetWinner(const Players& players) {
    if (_endgameCheat) {
        FillInCheatResults(players);
        return _results[0].team;
    }
    TryToFindWinner();
    // The last ones may have died in the same moment.
    if (AllPlayerResultsAreCollected())
        return _results[0].position == 1 ? _results[0].team : TeamId::ZOMBIE;
    if (!IsTimeOver())
        return TeamId::NONE;
    int place = 0;
    for (const auto& player : players)
        if (TakesPart(*player) && !player->ActiveAvatar()->Health()->IsDead)
            AddResult(*player, ReasonGone::None, PlayersLeft(), place++);
    return TeamId::ZOMBIE;
}

float BattleRoyaleGameLogic::LootBoxesLeftRatio() const {
    if (_lootBoxes.empty())
        return 0;
    const auto left = std::ranges::count_if(_lootBoxes, [](const auto* box) { return box->Unlocked(); });
    return static_cast<float>(left) / static_cast<float>(_lootBoxes.size());
}

void BattleRoyaleGameLogic::OnCheatMessage(CheatCommand command, Character* character) {
    AbstractGameLogic::OnCheatMessage(command, character);
    if (character && (command == CheatCommand::Win || command == CheatCommand::Loose)) {
        _endgameCheat = true;
        _winCheat = command == CheatCommand::Win;
        _playerIdUsingCheat = character->PlayerId();
    }
}

void BattleRoyaleGameLogic::FillInCheatResults(const Players& players) {
    for (const auto& player : players) {
        if (!player->CurrentStats() || player->CurrentStats()->IsDead)
            continue;
        if (_winCheat && player->id == _playerIdUsingCheat) {
            AddResult(*player, ReasonGone::None, 1, 0);
            continue;
        }
        const int left = PlayersLeft() - 1;
        IntSync().SetValue(PlayersLeftVar, left);
        AddResult(*player, ReasonGone::Zone, left + 1, left);
    }
    if (!_winCheat && _results[0].playerId == _playerIdUsingCheat)
        std::swap(_results[0], _results[1]);
}

} // namespace Game
