#include "content/look/CurrencyVisualsData.h"

#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(CurrencyVisualsData::CurrencyKitsToggleIcon, Engine::NoBase, FIELD(enabled), FIELD(diasabled))
REFLECT(CurrencyVisualsData, Engine::ConfigAsset, FIELD(_toggleIcon), FIELD(_currencySign), FIELD(_currencySignColor),
        FIELD(_currencyNumbersColor), FIELD(_customCurrencyRewardSprite), FIELD(_pointsSpriteReference))

} // namespace Game
