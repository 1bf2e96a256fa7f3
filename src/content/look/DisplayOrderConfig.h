#pragma once

#include "config/ids/Ids.h"
#include "core/frame/ConfigSingleton.h"
#include "meta/messages/Rewards.h"

#include <algorithm>
#include <functional>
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
    // Those of one place stay as they are. The function gives the item's id.
    template <class T, class TId, class TIdOf>
    static void Sort(std::vector<T>& items, const std::vector<TId>& order, TIdOf idOf) {
        const auto place = [&](const T& item) {
            return PositionIn(order, std::invoke(idOf, item));
        };
        for (auto next = items.begin(); next != items.end(); ++next)
            std::rotate(std::ranges::upper_bound(items.begin(), next, place(*next), {}, place), next, next + 1);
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
