#include "battle/rules/AbstractPvPGameLogic.h"

#include "battle/BattleEntity.h"
#include "battle_net/CheatCommand.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Copy.h"
#include "engine/scene/MayBeMissing.h"

#include <algorithm>

namespace Game {

using Engine::Vector3;

REFLECT(AbstractPvPGameLogic, AbstractGameLogic, FIELD(_mapCenter, Engine::MayBeMissing),
        FIELD(_rotateRespawnPointsToCenter), FIELD(_pickRandomRespawnPoint), FIELD(_gangRespawnsPoints),
        FIELD(_swatRespawnsPoints), FIELD(_minRespawnPointsSelectionSize),
        FIELD(_respawnPointToCharacterIgnoreDistance))

void AbstractPvPGameLogic::Awake() {
    if (!_rotateRespawnPointsToCenter || !_mapCenter)
        return;
    for (const auto* points : {&_gangRespawnsPoints, &_swatRespawnsPoints})
        for (Engine::Transform* point : *points)
            point->LookAt({_mapCenter->Position().x, point->Position().y, _mapCenter->Position().z});
}

Engine::Transform* AbstractPvPGameLogic::GetRespawnPoint(TeamId team) {
    const std::vector<Engine::Transform*>& own = PointsOf(team);
    if (own.empty())
        return nullptr;
    Engine::Transform* chosen = nullptr;
    if (_pickRandomRespawnPoint) {
        FillRespawnPoints(own);
        KeepFarPoints(team == TeamId::GANG ? TeamId::SWAT : TeamId::GANG);
        KeepFarPoints(team);
        if (_respawnPoints.empty()) {
            Engine::Log::Warning("No suitable respawn point found, picking random");
            FillRespawnPoints(own);
        }
        chosen = Utils::RandomUtils::PickRandom(_respawnPoints);
        const Vector3& place = chosen->Position();
        chosen->SetPosition({place.x, 0, place.z});
    } else {
        int& index = team == TeamId::GANG ? _gangRespawnPointIndex : _swatRespawnPointIndex;
        chosen = own[index];
        index = (index + 1) % static_cast<int>(own.size());
    }
    TryPutRespawnPointOnGround(*chosen);
    return chosen;
}

void AbstractPvPGameLogic::FillRespawnPoints(const std::vector<Engine::Transform*>& own) {
    _respawnPoints.clear();
    for (Engine::Transform* point : own)
        if (_respawnPoints.size() < RespawnPointsCapacity)
            _respawnPoints.push_back(point);
        else
            Engine::Log::Error("RespawnPoints buffer too small!");
}

// Leaves the third that is farthest from the team's living characters, the farthest first.
void AbstractPvPGameLogic::KeepFarPoints(TeamId team) {
    _sortedRespawnPoints.clear();
    for (Engine::Transform* point : _respawnPoints) {
        float distance = std::numeric_limits<float>::infinity();
        for (const Character* character : Battle().Characters())
            if (character->Team() == team && character->battleLogic->sync.isActiveAvatar &&
                !character->Health()->IsDead)
                distance = std::min(distance, Vector3::Distance(point->Position(), character->WorldPosition()));
        if (distance > _respawnPointToCharacterIgnoreDistance)
            _sortedRespawnPoints.push_back({distance, _sortedRespawnPoints.size(), point});
    }
    std::sort(_sortedRespawnPoints.begin(), _sortedRespawnPoints.end());
    const std::size_t wanted = std::max(_sortedRespawnPoints.size() / 3,
                                        static_cast<std::size_t>(std::max(0, _minRespawnPointsSelectionSize)));
    _respawnPoints.clear();
    for (std::size_t i = 0; i < std::min(wanted, _sortedRespawnPoints.size()); ++i)
        _respawnPoints.push_back(_sortedRespawnPoints[i].point);
}

void AbstractPvPGameLogic::OnCheatMessage(CheatCommand command, Character* character) {
    AbstractGameLogic::OnCheatMessage(command, character);
    if (character && (command == CheatCommand::Win || command == CheatCommand::Loose)) {
        _endgameCheat = true;
        _gangWin = character->Team() == (command == CheatCommand::Win ? TeamId::GANG : TeamId::SWAT);
    }
}

void AbstractPvPGameLogic::CopyTo(AbstractGameLogic& other) const {
    AbstractGameLogic::CopyTo(other);
    auto* same = dynamic_cast<AbstractPvPGameLogic*>(&other);
    if (!same)
        return;
    Engine::CopyFields(StaticType, this, same); // what the level says
    same->_gangWin = _gangWin;
    same->_endgameCheat = _endgameCheat;
}

} // namespace Game
