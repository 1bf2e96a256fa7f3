#pragma once

#include "engine/math/Vector.h"

#include <cstdint>
#include <vector>

namespace Game {

namespace UI {

// Where the interface shows a model.
enum class UsageContext : std::int32_t {
    Default = 1,
    Orthographic = 2,
    UI_RecommendationsBanner = 1000,
    UI_OfferBanner = 1001,
    UI_OfferPopup = 1002,
    UI_ShopCard = 1003,
    UI_KitRewardCard = 1004,
    UI_RewardTree = 1005,
    UI_BRStartingGear = 1006,
    UI_RewardView = 1007,
    UI_EventScreen = 1008
};

} // namespace UI

struct TransformSettings {
    REFLECTED_RECORD(TransformSettings)

    static TransformSettings Default() { return {}; }

    Engine::Vector3 position;
    Engine::Vector3 eulerAngles;
    Engine::Vector3 scale{1, 1, 1};
};

// How a model is placed in one of these contexts.
struct UsageContextTransformSettings {
    REFLECTED_RECORD(UsageContextTransformSettings)

    // Those of the context, or else those of the default one; null when there are neither.
    static const TransformSettings* Find(const std::vector<UsageContextTransformSettings>& list,
                                         UI::UsageContext context);

    UI::UsageContext usageContext = UI::UsageContext::Default;
    TransformSettings settings;
};

} // namespace Game

template <>
inline constexpr int Engine::EnumReach<Game::UI::UsageContext> = 1016;
