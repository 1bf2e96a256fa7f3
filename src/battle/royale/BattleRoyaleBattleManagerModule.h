#pragma once

#include "battle/BattleManagerModule.h"

namespace Game {

class BattleRoyaleData;
class BattleRoyaleGameLogic;

namespace BattleRoyale {

// Joins the document of a match, its season's settings and the rules. It comes into every battle royale by itself.
class BattleRoyaleBattleManagerModule : public BattleManagerModuleBehaviour {
    REFLECTED(BattleRoyaleBattleManagerModule)

public:
    void ProcessMapLoaded(const MatchInfo& matchInfo) override;
    void ProcessMatchLoadingFinished(const MatchInfo& matchInfo) override;
    void SpawnCharacters(const Players& players, const MatchInfo& matchInfo) override;
    void ClientSpawnCharacters(const std::vector<std::vector<Character*>>& characters,
                               const MatchInfo& matchInfo) override;
    void StartBattle() override;

protected:
    void AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                    const std::vector<std::any>& additionalData) override;

private:
    void HandleCharacter(Character& character) const;
    void AddResult(const BattleManager::Player& player, Parameters& parameters) const;

    const BattleRoyaleData* _battleRoyaleData = nullptr;
    BattleRoyaleGameLogic* _battleRoyaleGameLogic = nullptr;
};

} // namespace BattleRoyale
} // namespace Game
