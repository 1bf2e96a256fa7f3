/*
 * Picks the hints and pictures for a match type, then narrows the hints to the player's level,
 * which is derived from the account's experience. Zombie matches are settled first, so an event
 * can't replace their set.
 */
#include "progression/HintsConfig.h"

#include "account/Account.h"
#include "engine/reflect/RemoteReference.h"
#include "progression/EventData.h"
#include "progression/PlayerProgressionConfig.h"

REMOTE_REFERENCE(Game::UI::AsynchronousImage)

namespace Game {

using ModeConfig = HintsConfig::HintsAndParallaxModeConfig;

REFLECT(ModeConfig::Hint, Engine::NoBase, FIELD(minLevel), FIELD(maxLevel), FIELD(key), FIELD(heroId, Engine::NoPatch))
REFLECT(ModeConfig, Engine::NoBase, FIELD(parallaxes, Engine::NoPatch), FIELD(hints))
REFLECT(HintsConfig, Engine::ConfigAsset, FIELD(hintLifetime), FIELD(ratingMode), FIELD(zombieMode))

std::vector<const ModeConfig::Hint*> ModeConfig::GetHints() const {
    const int level = PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience());
    // Both lists point into hints, so they hold only while that vector stays unchanged. Level
    // bounds are inclusive: a hint for 5 to 10 fits at 5 and at 10.
    std::vector<const Hint*> all, found;
    for (const Hint& hint : hints) {
        all.push_back(&hint);
        if (hint.minLevel <= level && level <= hint.maxLevel)
            found.push_back(&hint);
    }
    return found.empty() ? all : found;
}

const ModeConfig& HintsConfig::ConfigFor(Meta::MatchType matchType) const {
    if (matchType == Meta::MatchType::Zombie)
        return zombieMode;
    const EventData* event = EventData::CurrentInstance();
    return event && event->ShowEventHintsAndParallax() ? event->HintsAndParallaxModeConfig() : ratingMode;
}

} // namespace Game
