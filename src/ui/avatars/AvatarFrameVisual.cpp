/*
 * Registers the marker component with reflection; it has no fields.
 */
#include "ui/avatars/AvatarFrameVisual.h"

#include "engine/reflect/Reflect.h"

namespace Game::UI {

REFLECT(AvatarFrameVisual, Engine::Component)

} // namespace Game::UI
