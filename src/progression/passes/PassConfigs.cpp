/*
 * Picks the sprites and objective texts for battle and clan passes out of configured sets: the
 * account's current pass decides between basic and elite, and the objective's type finds the text.
 */
#include "progression/passes/PassConfigs.h"

#include "account/Account.h"
#include "engine/graphics/Sprite.h"
#include "progression/passes/PassInfo.h"

#include <algorithm>

namespace Game {

REFLECT(PassSpriteSet, Engine::NoBase, FIELD(icon), FIELD(iconSmall))
REFLECT(BattlePassConfig::ObjectiveLocalSet, Engine::NoBase, FIELD(type), FIELD(localizationKey))
REFLECT(BattlePassConfig, Engine::ConfigAsset, FIELD(_basicSpriteSet), FIELD(_eliteSpriteSet),
        FIELD(_objectiveLocalSets), FIELD(_remainingTimeToColorTimeToRed), FIELD(kitOpeningVisual))
REFLECT(ClanPassConfig::ObjectiveLocalSet, Engine::NoBase, FIELD(type), FIELD(localizationKey))
REFLECT(ClanPassConfig, Engine::ConfigAsset, FIELD(_basicSpriteSet), FIELD(_eliteSpriteSet), FIELD(_objectiveLocalSets))

namespace {

// Gives a copy, and a blank set where no type matches, so callers need no null check; of two sets
// with the same type the first wins.
template <class Set, class Type>
Set FindSet(const std::vector<Set>& sets, Type type) {
    const auto found = std::ranges::find(sets, type, &Set::type);
    return found == sets.end() ? Set() : *found;
}

} // namespace

const PassSpriteSet& BattlePassConfig::CurrentSpriteSet() const {
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    // Without a current pass the basic sprites are shown, since the null test comes before
    // hasElite is read.
    return info && info->hasElite ? _eliteSpriteSet : _basicSpriteSet;
}

BattlePassConfig::ObjectiveLocalSet BattlePassConfig::GetObjectiveLocalSet(BattlePass::ObjectiveType type) const {
    return FindSet(_objectiveLocalSets, type);
}

const PassSpriteSet& ClanPassConfig::CurrentSpriteSet() const {
    const ClanPassInfo* info = Account::Instance().GetClanPassInfo();
    return info && info->hasElite ? _eliteSpriteSet : _basicSpriteSet;
}

ClanPassConfig::ObjectiveLocalSet ClanPassConfig::GetObjectiveLocalSet(ClanPass::ObjectiveType type) const {
    return FindSet(_objectiveLocalSets, type);
}

} // namespace Game
