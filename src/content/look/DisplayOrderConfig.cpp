#include "content/look/DisplayOrderConfig.h"

namespace Game {

REFLECT(DisplayOrderConfig, Engine::ConfigAsset, FIELD(kelmManProfiles, Engine::NoPatch), FIELD(heroes), FIELD(weapons),
        FIELD(weaponClasses), FIELD(abilities), FIELD(patches), FIELD(rewardTypes))

} // namespace Game
