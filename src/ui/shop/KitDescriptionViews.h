#pragma once

#include "engine/math/Vector.h"
#include "ui/shop/KitContentView.h"

namespace Engine {
class UIImage;
} // namespace Engine

namespace Game::UI {

class WeaponPropertiesView;

// What the weapon in a kit can do.
class WeaponKitDescriptionView : public KitDescriptionView {
    REFLECTED(WeaponKitDescriptionView)

public:
    void SetData(const AbstractKit& kit) override;

private:
    WeaponPropertiesView* _standardView = nullptr;
    WeaponPropertiesView* _premiumView = nullptr; // tells more
};

// The same on a banner, with the name of the kit and the sign of the weapon's class.
class WeaponBannerDescriptionView : public KitDescriptionView {
    REFLECTED(WeaponBannerDescriptionView)

public:
    void SetData(const AbstractKit& kit) override;

private:
    Engine::UIText* _titleLabel = nullptr;
    Engine::UIImage* _weaponClassImage = nullptr;
    WeaponKitDescriptionView* _weaponDescriptionView = nullptr;
};

// Only a text.
class CurrencyKitDescriptionView : public KitDescriptionView {
    REFLECTED(CurrencyKitDescriptionView)

public:
    void SetData(const AbstractKit& kit) override;

protected:
    Engine::UIText* _descriptionLabel = nullptr;
};

// Has another place while the kit is the player's own offer.
class CurrencyKitOfferDescriptionView : public CurrencyKitDescriptionView {
    REFLECTED(CurrencyKitOfferDescriptionView)

public:
    void SetData(const AbstractKit& kit) override;
    void UpdateView(const AbstractKit& kit) override;

private:
    void Place(bool isSale);

    Engine::Vector2 _descriptionGroupSalePosition, _descriptionGroupDefaultPosition;

    bool _isSale = false;
};

} // namespace Game::UI

// How much money a kit brings besides.
class KitCurrenciesView : public Engine::Component {
    REFLECTED(KitCurrenciesView)

public:
    void SetData(const std::string& hard, const std::string& soft) const;

private:
    std::string GetCurrencyLabelText(const std::string& value) const;

    Engine::UIText* _hardLabel = nullptr;
    Engine::UIText* _softLabel = nullptr;
    bool _useCurrencySign = false;
};
