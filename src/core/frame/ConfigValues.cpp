/*
 * Makes the constant's inherited value known to reflection, under its concrete class.
 */
#include "core/frame/ConfigValues.h"

#include "engine/reflect/Reflect.h"

namespace Utils::ConfigAssets::Values {

REFLECT(FloatConstant, Engine::ConfigAsset, FIELD(_value))

} // namespace Utils::ConfigAssets::Values
