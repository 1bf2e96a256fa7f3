#pragma once

#include "battle/BattleManager.h"
#include "engine/json/Json.h"
#include "engine/scene/Component.h"

#include <any>

namespace Game {

struct PlayerData;
enum class AnalyticsEventName : std::int32_t;

// A plug-in of a battle: seasonal and special modes add to a match through these calls, which the battle manager makes
// on each module in turn.
class IBattleManagerModule {
public:
    using Players = BattleManager::Players;
    using Parameters = Engine::Json; // an object

    virtual ~IBattleManagerModule() = default;

    // On the template: a match is made up without the meta server.
    virtual void ModifyPlayerWithoutMeta(MatchInfo& matchInfo, PlayerData& player) = 0;
    virtual void ProcessMapLoaded(const MatchInfo& matchInfo) = 0;
    virtual void ProcessMatchLoadingFinished(const MatchInfo& matchInfo) = 0;
    virtual void SpawnBattleObjects(const Players& players, const MatchInfo& matchInfo) = 0;
    virtual void ClientSpawnBattleObjects(const MatchInfo& matchInfo) = 0;
    virtual void SpawnCharacters(const Players& players, const MatchInfo& matchInfo) = 0;
    virtual void ClientSpawnCharacters(const std::vector<std::vector<Character*>>& characters,
                                       const MatchInfo& matchInfo) = 0;
    virtual void ModifyAIContext(AI::AIContext& context) = 0;
    virtual void StartBattle() = 0;
    virtual void FinishBattle(TeamId winnerTeam) = 0;
    virtual void AddAnalyticsParams(AnalyticsEventName eventName, Parameters& parameters,
                                    const std::vector<std::any>& additionalData) = 0;
};

// The base of the modules that are made from a template in configuration.
class BattleManagerModuleBehaviour : public Engine::Component, public IBattleManagerModule {
    REFLECTED(BattleManagerModuleBehaviour)

public:
    // Also on the template: whether matches of this mode have anything of it.
    virtual bool IsFor(MissionType) const { return true; }

    void ModifyPlayerWithoutMeta(MatchInfo&, PlayerData&) override {}
    void ProcessMapLoaded(const MatchInfo&) override {}
    void ProcessMatchLoadingFinished(const MatchInfo&) override {}
    void SpawnBattleObjects(const Players&, const MatchInfo&) override {}
    void ClientSpawnBattleObjects(const MatchInfo&) override {}
    void SpawnCharacters(const Players&, const MatchInfo&) override {}
    void ClientSpawnCharacters(const std::vector<std::vector<Character*>>&, const MatchInfo&) override {}
    void ModifyAIContext(AI::AIContext&) override {}
    void StartBattle() override {}
    void FinishBattle(TeamId) override {}

    // Passes on only what has the data that belongs to the event: the statistics of a match come with their player.
    void AddAnalyticsParams(AnalyticsEventName eventName, Parameters& parameters,
                            const std::vector<std::any>& additionalData) final;

protected:
    virtual void AddAnalyticsParamsInternal(AnalyticsEventName, Parameters&, const std::vector<std::any>&) {}
};

// The base of the modules that bring game logic of their own.
class GameLogicSwapBattleManagerModule : public BattleManagerModuleBehaviour {
    REFLECTED(GameLogicSwapBattleManagerModule)

public:
    void ProcessMapLoaded(const MatchInfo& matchInfo) override { SwapGameLogic(matchInfo); }

protected:
    virtual void SwapGameLogic(const MatchInfo& matchInfo) = 0;
    // Puts the event's rules in the place of the regular ones. A level of another mode stays as it is.
    template <class Regular, class Seasonal, class Settings>
    static void ReplaceRegularLogic(const MatchInfo& matchInfo, MissionType mission, const Settings& settings) {
        auto* regular = dynamic_cast<Regular*>(FindRegularLogic(matchInfo, mission, Regular::StaticType));
        if (!regular)
            return;
        auto& logic = regular->GetSceneObject().template AddComponent<Seasonal>();
        logic.ReplaceDefaultLogic(*regular, settings);
        BattleManager::Instance()->SwapGameLogic(&logic);
    }

private:
    static AbstractGameLogic* FindRegularLogic(const MatchInfo& matchInfo, MissionType mission,
                                               const Engine::Type& type);
};

} // namespace Game
