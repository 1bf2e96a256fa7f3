/*
 * Checks what battle modules are given before they act on it. The analytics call is final and
 * reaches the overridable AddAnalyticsParamsInternal only when the data fits the event. The logic
 * lookup serves ReplaceRegularLogic, which leaves the battle's rules alone when it gets null. The
 * battle manager must therefore have its regular logic before the modules process the loaded map.
 */
#include "battle/BattleManagerModule.h"

#include "battle/BattlePlayer.h"
#include "battle/rules/AbstractGameLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"

namespace Game {

REFLECT(BattleManagerModuleBehaviour, Engine::Component)
REFLECT(GameLogicSwapBattleManagerModule, BattleManagerModuleBehaviour)

void BattleManagerModuleBehaviour::AddAnalyticsParams(AnalyticsEventName eventName, Parameters& parameters,
                                                      const std::vector<std::any>& additionalData) {
    // The entry must hold exactly a pointer to a const Player. A plain Player* doesn't match the
    // cast and gives null, as does a list of two entries.
    const auto* const* player =
        additionalData.size() == 1 ? std::any_cast<const BattleManager::Player*>(&additionalData[0]) : nullptr;
    if (eventName == AnalyticsEventName::MatchStats && (!player || !*player))
        Engine::Log::Error("Error in {0} analitycs parameters modification: event {1} requires {2} parameter as [0] "
                           "member of {3}",
                           GetType().FullName(), Engine::EnumName(eventName), "Player", "additionalData");
    else
        AddAnalyticsParamsInternal(eventName, parameters, additionalData);
}

AbstractGameLogic* GameLogicSwapBattleManagerModule::FindRegularLogic(const MatchInfo& match, MissionType mission,
                                                                      const Engine::Type& type) {
    const LevelData* level = LevelIdExtensions::GetData(Data::LevelId(match.LevelId));
    if (!level) {
        Engine::Log::Error("Game logic swap failed: no level data found for {0} level id", match.LevelId);
        return nullptr;
    }
    // Another mission is an ordinary case and ends quietly, while a missing level or unsuitable
    // logic is logged.
    if (level->missionType != mission)
        return nullptr;
    AbstractGameLogic* logic = BattleManager::Instance()->GameLogic();
    if (logic && logic->GetType().IsA(type))
        return logic;
    Engine::Log::Error("Game logic swap failed: no suitable game logic found for {0} mission type",
                       Engine::EnumName(mission));
    return nullptr;
}

} // namespace Game
