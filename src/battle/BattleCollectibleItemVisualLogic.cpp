/*
 * Registers the base component for collectible visuals, without any reflected fields.
 */
#include "battle/BattleCollectibleItemVisualLogic.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(BattleCollectibleItemVisualLogic, Engine::Component)

} // namespace Game
