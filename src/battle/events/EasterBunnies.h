#pragma once

#include "battle/BattleManager.h"
#include "characters/AbstractLogic.h"
#include "core/frame/Singletons.h"

namespace Game {

class GameplayEventEasterBunniesData;

namespace AI {
class EasterBunnyBehaviour;
}

namespace CharacterLogic {

// A bunny trembles once somebody has found it, except while it runs. Bots leave the search to the players.
class EasterBunnyLogic : public AbstractLogic {
    REFLECTED(EasterBunnyLogic)

public:
    static constexpr std::string_view ANIM_PARAM_IS_TREMBLING = "IsTrembling";

    void SetupLogic(AI::EasterBunnyBehaviour& ai);

    void OnAwake(Character& character) override;
    void OnDeath(const Health::DeathInfo& info) override;

private:
    void SetFound(bool isFound);

    AI::EasterBunnyBehaviour* _ai = nullptr;
    bool _isFound = false;
};

} // namespace CharacterLogic

// Where the bunny of the event hides, and where it comes back after it was killed.
class EasterBunniesManager : public Utils::Singleton<EasterBunniesManager> {
    REFLECTED(EasterBunniesManager)

public:
    // The match's bunnies; none when its event has no such thing, or against bots the level no place for it. They are
    // one player of their own.
    static std::shared_ptr<BattleManager::Player> SpawnBunnies(const MatchInfo& matchInfo);

    void RegisterBunny(Character& character);

    void Start() override;

private:
    void ProcessBattleStart();
    Engine::Routine ActivateBunny(float delay, bool isRevival);
    void ProcessBunnyDeath(Character& character);
    Engine::Transform& GetInitialSpawnPoint() const;
    // One of those that are far from all players.
    Engine::Transform& GetRevivalSpawnPoint() const;

    std::vector<Engine::Transform*> _initialSpawnPoints;
    std::vector<Engine::Transform*> _revivalSpawnPoints;
    std::vector<Character*> _availableBunnies; // that wait
};

} // namespace Game
