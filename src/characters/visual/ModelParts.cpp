#include "characters/visual/ModelParts.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(CharacterAccessoryVisualBehaviour, Engine::Component)
REFLECT(SpecialAnimationProps, Engine::Component)

} // namespace Game
