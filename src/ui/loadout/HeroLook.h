#pragma once

#include "content/look/RenderDisplayData.h"

#include <string>
#include <vector>

namespace Game {
class HatData;
class HeroData;
} // namespace Game

namespace Game::UI {

// "Health 950 (+120)": what his first level brings, and what further ones and his talents add.
std::string HealthText(const HeroData& hero, int level, const std::vector<int>& talents);

// The pose that is the hero's own, moving.
RenderCharacterDisplayOptions::AnimationDisplayInfo OwnPoseOf(const HeroData& hero);

// Whom the player fights with; an account without loadouts has the first one.
const HeroData& HeroOfLoadout();

// The hat that belongs to his skin, worn where the player chose none. Null for a bare head.
const HatData* OwnHatOf(const HeroData& hero);

} // namespace Game::UI
