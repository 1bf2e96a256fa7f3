#pragma once

#include "config/ids/Ids.h"
#include "core/frame/ConfigSingleton.h"
#include "meta/messages/Rewards.h"

#include <algorithm>
#include <vector>

namespace Game {

// In which order lists show items.
class DisplayOrderConfig : public Utils::ConfigSingleton<DisplayOrderConfig> {
    REFLECTED(DisplayOrderConfig)

public:
    // -1 for what isn't listed: it comes first.
    template <class T>
    static int PositionIn(const std::vector<T>& order, const T& item) {
        const auto found = std::find(order.begin(), order.end(), item);
        return found == order.end() ? -1 : static_cast<int>(found - order.begin());
    }

    std::vector<Data::KelmManProfileId> kelmManProfiles;
    std::vector<Data::HeroId> heroes;
    std::vector<Data::WeaponId> weapons;
    std::vector<Data::WeaponClass> weaponClasses;
    std::vector<Data::AbilityId> abilities;
    std::vector<Data::PatchId> patches;
    std::vector<Meta::KitRewardType> rewardTypes;
};

} // namespace Game
