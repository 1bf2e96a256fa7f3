/*
 * Registers the currency's look for reflection and writes an amount as one piece of rich text: the
 * delimited number, a space, the sign.
 */
#include "content/look/CurrencyVisualsData.h"

#include "content/look/UIConfig.h"
#include "engine/base/Format.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(CurrencyVisualsData::CurrencyKitsToggleIcon, Engine::NoBase, FIELD(enabled), FIELD(diasabled))
REFLECT(CurrencyVisualsData, Engine::ConfigAsset, FIELD(_toggleIcon), FIELD(_currencySign), FIELD(_currencySignColor),
        FIELD(_currencyNumbersColor), FIELD(_customCurrencyRewardSprite), FIELD(_pointsSpriteReference))

std::string CurrencyVisualsData::FormatCustomCurrency(std::int64_t value) const {
    // Argument {2} opens the tag, so the number takes the sign's colour too, not
    // _currencyNumbersColor.
    return Engine::Format("<color={2}>{0} {1}</color>", UIConfig::FormatValueWithCurrencyDelimiter(value),
                          _currencySign, UIConfig::GetHexColor(_currencySignColor));
}

} // namespace Game
