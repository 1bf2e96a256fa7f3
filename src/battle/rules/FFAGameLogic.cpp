#include "battle/rules/FFAGameLogic.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle_net/CheatCommand.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "content/battle/GameplayConfig.h"
#include "core/util/RandomUtils.h"
#include "engine/physics/Physics.h"

#include <algorithm>
#include <optional>

namespace Game {

REFLECT(FFAGameLogic, AbstractGameLogic, FIELD(_respawnsPoints), FIELD(_quietPlaces), FIELD(_scoreMap))

namespace {

constexpr int leaderVar = 0;

struct ScoreSlot {
    std::size_t component;
    int var;
};

// None for the teams of other modes.
std::optional<ScoreSlot> SlotOf(TeamId team, std::size_t componentsCount) {
    constexpr int each = Vexnet::SyncIntVarComponent::MAX_VARS_COUNT;
    const int index = static_cast<int>(team) - static_cast<int>(TeamId::A);
    if (index < 0 || index >= static_cast<int>(componentsCount) * each)
        return std::nullopt;
    return ScoreSlot{static_cast<std::size_t>(index / each), index % each};
}

} // namespace

int FFAGameLogic::GetTeamScore(TeamId team) const {
    const std::optional<ScoreSlot> slot = SlotOf(team, _scoreMap.size());
    return slot ? _scoreMap[slot->component]->GetValue(slot->var) : 0;
}

void FFAGameLogic::AddKill(TeamId team) {
    if (const std::optional<ScoreSlot> slot = SlotOf(team, _scoreMap.size()))
        _scoreMap[slot->component]->SetValue(slot->var, GetTeamScore(team) + 1);
    if (GetTeamScore(team) > GetTeamScore(GetMaxScoreTeam()))
        IntSync().SetValue(leaderVar, static_cast<int>(team));
}

TeamId FFAGameLogic::GetMaxScoreTeam() const {
    return static_cast<TeamId>(IntSync().GetValue(leaderVar));
}

bool FFAGameLogic::IsEvenWithOthers(TeamId team) const {
    int same = 0;
    for (int other = 0; other < static_cast<int>(TeamId::Count); ++other)
        same += GetTeamScore(static_cast<TeamId>(other)) == GetTeamScore(team);
    return same > 1;
}

int FFAGameLogic::GetPlace(TeamId team) const {
    const TeamId best = GetMaxScoreTeam();
    const int score = GetTeamScore(team);
    int place = 1 + (score > 0 && score == GetTeamScore(best) && team != best);
    for (int other = 0; other < static_cast<int>(TeamId::Count); ++other)
        place += GetTeamScore(static_cast<TeamId>(other)) > score;
    return place;
}

void FFAGameLogic::OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) {
    if (player.teamId == TeamId::ZOMBIE)
        return;
    Player* killer = BattleManager::GetPlayer(info.damageDealer.character.Get());
    if (killer && killer->teamId != player.teamId) {
        AddKill(killer->teamId);
        killer->Score += GameplayConfig::Instance().deathmatchSettings.ScorePerDeath();
    }
    AbstractGameLogic::OnPlayerDeathEvent(player, info);
}

std::vector<Engine::Transform*> FFAGameLogic::QuietestPlaces(TeamId team) const {
    constexpr Engine::Vector3 head{0, 1.5f, 0};
    constexpr std::uint32_t walls = 1;
    struct Place {
        bool isSeen = false;
        float distance = Engine::Physics::Endless; // to the nearest enemy
        Engine::Transform* point;
    };
    std::vector<Place> places;
    for (Engine::Transform* point : _respawnsPoints) {
        Place place{.point = point};
        for (const Character* enemy : Battle().Characters()) {
            if (enemy->Team() == team || !enemy->battleLogic->sync.isActiveAvatar || enemy->Health()->IsDead)
                continue;
            place.distance =
                std::min(place.distance, Engine::Vector3::Distance(point->Position(), enemy->WorldPosition()));
            place.isSeen =
                place.isSeen || !Engine::Physics::Linecast(point->Position() + head, enemy->WorldPosition() + head,
                                                           {walls, Engine::TriggerQuery::Ignore});
        }
        places.push_back(place);
    }
    std::ranges::sort(places, [](const Place& one, const Place& other) {
        return one.isSeen != other.isSeen ? other.isSeen : one.distance > other.distance;
    });
    std::vector<Engine::Transform*> points;
    for (const Place& place : places)
        points.push_back(place.point);
    return points;
}

Engine::Transform* FFAGameLogic::GetRespawnPoint(TeamId team) {
    if (_respawnsPoints.empty())
        return nullptr;
    if (_quietPlaces <= 0)
        return Utils::RandomUtils::PickRandom(_respawnsPoints);
    std::vector<Engine::Transform*> places = QuietestPlaces(team);
    places.resize(std::min(places.size(), static_cast<std::size_t>(_quietPlaces)));
    return Utils::RandomUtils::PickRandom(places);
}

float FFAGameLogic::RespawnDelay() const {
    return GameplayConfig::Instance().deathmatchSettings.RespawnDelay();
}

TeamId FFAGameLogic::GetWinner(const Players&) {
    return IsTimeOver() || _endgameCheat ? GetMaxScoreTeam() : TeamId::NONE;
}

// He is first by one kill, or somebody else.
void FFAGameLogic::OnCheatMessage(CheatCommand command, Character* character) {
    AbstractGameLogic::OnCheatMessage(command, character);
    if (!character || (command != CheatCommand::Win && command != CheatCommand::Loose))
        return;
    _endgameCheat = true;
    const Players& players = Battle().GetPlayers();
    const auto winner = std::ranges::find_if(players, [&](const auto& player) {
        return (player->teamId == character->Team()) == (command == CheatCommand::Win);
    });
    for (int missing = GetTeamScore(GetMaxScoreTeam()) + 1 - GetTeamScore((*winner)->teamId); missing > 0; --missing)
        AddKill((*winner)->teamId);
}

} // namespace Game
