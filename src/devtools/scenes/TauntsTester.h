#pragma once

#include "content/battle/TeamId.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Game {
class BattleManager;
class CharacterSpawner;
class HeroEmotionData;
} // namespace Game

// Has every taunt performed by a character of its own, in rows.
class TauntsTester : public Engine::Component {
    REFLECTED(TauntsTester)

public:
    void Awake() override;
    void Start() override { StartRoutine(PlayTaunts()); }

private:
    Engine::Routine PlayTaunts();
    Game::CharacterSpawner* AddSpawner(const Game::HeroEmotionData& taunt, int place);
    // As it stands above the character.
    static std::string GetPlayerName(const Game::HeroEmotionData& taunt);

    Game::BattleManager* _battleManager = nullptr; // inactive until its places are there
    Game::CharacterSpawner* _template = nullptr;
    float _tauntPlayTime = 4; // seconds until they begin
    Game::TeamId _teamId = Game::TeamId::SWAT;
    int _rowEntitiesAmount = 1;
    Engine::Vector3 _rowOffset; // between neighbours
    Engine::Vector3 _colOffset; // between rows

    std::vector<Game::HeroEmotionData*> _taunts;
    std::size_t _charactersAmount = 0;
};
