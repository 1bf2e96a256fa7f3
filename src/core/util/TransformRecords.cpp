/*
 * Registers the fields of both records, so that reflection can reach them by name.
 */
#include "core/util/TransformRecords.h"

#include "engine/reflect/Reflect.h"

namespace Utils {

REFLECT(TransformValues, Engine::NoBase, FIELD(position), FIELD(rotation), FIELD(scale))
REFLECT(TransformOffset, Engine::NoBase, FIELD(position), FIELD(rotation))

} // namespace Utils
