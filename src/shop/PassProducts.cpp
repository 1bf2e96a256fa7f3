/*
 * Lists for reflection which fields of the pass products are known by name, with each type tied to
 * its base.
 */
#include "shop/PassProducts.h"

namespace Game {

REFLECT(ExtraPriceProductPlacement, ProductPlacement, FIELD(price), FIELD(extraPrice), FIELD(oldPrice),
        FIELD(defaultImage), FIELD(eliteImage))
REFLECT(EliteBattlePass, ExtraPriceProductPlacement)
REFLECT(EliteClanPass, ExtraPriceProductPlacement, FIELD(extraItemList))
REFLECT(BattlePassPoints, ProductPlacement, FIELD(price), FIELD(points))

} // namespace Game
