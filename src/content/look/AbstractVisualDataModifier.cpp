#include "content/look/AbstractVisualDataModifier.h"

#include "engine/reflect/Reflect.h"

namespace Game::UI {

REFLECT(AbstractVisualDataModifier, Engine::ConfigAsset)

} // namespace Game::UI
