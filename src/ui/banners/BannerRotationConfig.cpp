#include "ui/banners/BannerRotationConfig.h"

#include "engine/reflect/RemoteReference.h"

DEFINE_REMOTE_REFERENCE(Game::BannerRotationSystem::BannerRotationConfig)

namespace Game::BannerRotationSystem {

REFLECT(BannerData, Engine::NoBase, FIELD(_basePriority), FIELD(_alertPriority), FIELD(_isCustomShowTime),
        FIELD(_customShowTime), FIELD(_template))
REFLECT(BannerPoolData, Engine::NoBase, FIELD(_isPoolActive), FIELD(_distributionStrategyBySlot), FIELD(_banners))
REFLECT(BannerRotationConfig, Engine::ConfigAsset, FIELD(_defaultBannerShowTime), FIELD(_bannerPools))

} // namespace Game::BannerRotationSystem
