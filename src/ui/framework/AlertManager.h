#pragma once

#include "config/ids/Ids.h"
#include "ui/framework/IAlertableScrollItem.h"

#include <algorithm>
#include <variant>
#include <vector>

namespace Game::UI {

// A grade of a weapon class became available.
struct WeaponGradeUnlockAlert {
    int ratingRewardIndex = 0;
    int weaponGrade = 0;
    Data::WeaponClass weaponClass;
    bool operator==(const WeaponGradeUnlockAlert&) const = default;
};

// A skin can be taken.
struct WeaponSkinAlert {
    Data::WeaponSkinId skinId;
    Data::WeaponClass weaponClass;
    bool operator==(const WeaponSkinAlert&) const = default;
};
struct HeroSkinAlert {
    Data::HeroId heroId;
    bool operator==(const HeroSkinAlert&) const = default;
};

// What the player has not looked at yet.
class AlertManager {
public:
    using Alert = std::variant<WeaponGradeUnlockAlert, WeaponSkinAlert, HeroSkinAlert>;

    static AlertManager& Instance();

    bool HasAlert(const Alert& alert) const {
        return std::find(_pending.begin(), _pending.end(), alert) != _pending.end();
    }
    void Add(const Alert& alert) {
        if (!HasAlert(alert))
            _pending.push_back(alert);
    }
    void Remove(const Alert& alert) { std::erase(_pending, alert); }

private:
    std::vector<Alert> _pending;
};

} // namespace Game::UI
