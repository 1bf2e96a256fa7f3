#pragma once

#include "ui/shop/KitContentView.h"

namespace Game::UI {

class WeaponPropertiesView;

// What the weapon in a kit can do.
class WeaponKitDescriptionView : public KitDescriptionView {
    REFLECTED(WeaponKitDescriptionView)

public:
    void SetData(const AbstractKit& kit) override;

private:
    WeaponPropertiesView* _properties = nullptr;
};

} // namespace Game::UI
