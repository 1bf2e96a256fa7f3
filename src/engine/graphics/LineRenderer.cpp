#include "engine/graphics/LineRenderer.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/Transform.h"

namespace Engine {

REFLECT(LineRenderer, Component, FIELD(points), FIELD(color), FIELD(opacity))

} // namespace Engine
