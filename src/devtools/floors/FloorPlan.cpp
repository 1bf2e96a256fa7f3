/*
 * Lists the fields of a floor plan and of its marks for reflection. Only a mark's paint is
 * declared as one that may be missing; it is null by default.
 */
#include "devtools/floors/FloorPlan.h"

#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"

namespace Game {

REFLECT(FloorPlan::Mark, Engine::NoBase, FIELD(kind), FIELD(from), FIELD(to), FIELD(width), FIELD(dash), FIELD(fray),
        FIELD(number), FIELD(color), FIELD(paint, Engine::MayBeMissing))
REFLECT(FloorPlan, Engine::ConfigAsset, FIELD(scene), FIELD(middle), FIELD(size), FIELD(fineness), FIELD(symmetry),
        FIELD(marks), FIELD(corners), FIELD(arc), FIELD(numberPlace), FIELD(numberHeight))

} // namespace Game
