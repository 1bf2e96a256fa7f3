/*
 * Registers the component with reflection; the singleton base supplies its behaviour.
 */
#include "core/frame/RoutinesHelper.h"

namespace Utils {

REFLECT(RoutinesHelper, Engine::Component)

} // namespace Utils
