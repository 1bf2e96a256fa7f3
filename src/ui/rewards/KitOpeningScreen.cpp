/*
 * Registers the box's two objects; IsValid needs both to be set.
 */
#include "ui/rewards/KitOpeningScreen.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game::UI {

REFLECT(KitOpeningScreen::VisualData, Engine::NoBase, FIELD(asset), FIELD(effect))

} // namespace Game::UI
