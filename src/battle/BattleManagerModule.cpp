#include "battle/BattleManagerModule.h"

#include "analytics/AnalyticsEvent.h"
#include "battle/BattlePlayer.h"
#include "engine/base/Log.h"

namespace Game {

REFLECT(BattleManagerModuleBehaviour, Engine::Component)
REFLECT(GameLogicSwapBattleManagerModule, BattleManagerModuleBehaviour)

void BattleManagerModuleBehaviour::AddAnalyticsParams(AnalyticsEventName eventName, Parameters& parameters,
                                                      const std::vector<std::any>& additionalData) {
    const auto* const* player =
        additionalData.size() == 1 ? std::any_cast<const BattleManager::Player*>(&additionalData[0]) : nullptr;
    if (eventName == AnalyticsEventName::MatchStats && (!player || !*player))
        Engine::Log::Error("Error in {0} analitycs parameters modification: event {1} requires {2} parameter as [0] "
                           "member of {3}",
                           GetType().FullName(), Engine::EnumName(eventName), "Player", "additionalData");
    else
        AddAnalyticsParamsInternal(eventName, parameters, additionalData);
}

} // namespace Game
