#pragma once

#include "engine/assets/ConfigAsset.h"
#include "ui/banners/BannerView.h"

#include <vector>

namespace Game::BannerRotationSystem {

// Where a pool's banners go.
enum class BannerBehavioralStrategy : std::int32_t {
    RightTop = 0,
    LeftTop = 1,
    LeftBottom = 2,
    LeftBottomIfIsEmptyElseTop = 3
};

struct BannerData {
    REFLECTED_RECORD(BannerData)

    BannerPriority _basePriority = BannerPriority::Low;
    BannerPriority _alertPriority = BannerPriority::Low; // while it has news
    bool _isCustomShowTime = false;
    float _customShowTime = 0; // seconds
    UI::BannerView* _template = nullptr;
};

struct BannerPoolData {
    REFLECTED_RECORD(BannerPoolData)

    bool _isPoolActive = true;
    BannerBehavioralStrategy _distributionStrategyBySlot = BannerBehavioralStrategy::RightTop;
    std::vector<BannerData> _banners;
};

// Which banners take turns in the menu.
class BannerRotationConfig : public Engine::ConfigAsset {
    REFLECTED(BannerRotationConfig)

public:
    float _defaultBannerShowTime = 10; // seconds
    std::vector<BannerPoolData> _bannerPools;
};

} // namespace Game::BannerRotationSystem
