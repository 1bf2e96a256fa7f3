/*
 * Holds the sign, colours and pictures of a currency as an asset and hands them out read-only. The
 * values are filled through reflection; only FormatCustomCurrency computes anything, from the sign
 * and its colour.
 */
#pragma once

#include "engine/assets/AssetReference.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/math/Color.h"

#include <string>

namespace Engine {
class Sprite;
}

namespace Game {

// How the currency of one event looks.
class CurrencyVisualsData : public Engine::ConfigAsset {
    REFLECTED(CurrencyVisualsData)

public:
    struct CurrencyKitsToggleIcon {
        REFLECTED_RECORD(CurrencyKitsToggleIcon)

        Engine::Sprite* enabled = nullptr;
        // The FIELD list names this member as spelt here, so a rename has to reach both.
        Engine::Sprite* diasabled = nullptr;
    };

    // This and the other getters that return references point into the asset, so they hold only as
    // long as it lives.
    const CurrencyKitsToggleIcon& ToggleIcon() const { return _toggleIcon; }
    const std::string& CurrencySign() const { return _currencySign; }
    const Engine::Color& CurrencyColor() const { return _currencySignColor; }
    const Engine::Color& CurrencyNumbersColor() const { return _currencyNumbersColor; }
    Engine::Sprite* CustomCurrencyRewardSprite() const { return _customCurrencyRewardSprite; }
    const Engine::AssetReferenceAtlasedSprite& PointsSprite() const { return _pointsSpriteReference; }
    // An amount and its sign.
    std::string FormatCustomCurrency(std::int64_t value) const;

private:
    CurrencyKitsToggleIcon _toggleIcon;
    std::string _currencySign;
    Engine::Color _currencySignColor = Engine::Color::White();
    Engine::Color _currencyNumbersColor = Engine::Color::White();
    // Null until the asset sets it, and the getter passes that null on.
    Engine::Sprite* _customCurrencyRewardSprite = nullptr;
    Engine::AssetReferenceAtlasedSprite _pointsSpriteReference;
};

} // namespace Game
