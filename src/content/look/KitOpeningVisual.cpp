/*
 * Registers asset and effect for reflection; occasion stays out and is given in code.
 */
#include "content/look/KitOpeningVisual.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game::UI {

REFLECT(KitOpeningVisual, Engine::NoBase, FIELD(asset), FIELD(effect))

} // namespace Game::UI
