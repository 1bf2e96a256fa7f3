#include "content/look/RewardPassUISettings.h"

#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(RewardPassRowUISettings, Engine::ConfigAsset, FIELD(nameLocalizationKey), FIELD(iconSpriteReference),
        FIELD(backSpriteReference), FIELD(progressIconSpriteReference), FIELD(kitOpeningScreenIconSpriteReference),
        FIELD(bannerProgressIconSpriteReference))
REFLECT(UI::RewardPassUISettings::RowIdRowSettings, Engine::NoBase, FIELD(rowId), FIELD(rowUISettings))
REFLECT(UI::RewardPassUISettings, Engine::ConfigAsset, FIELD(_nameLocalizationKey),
        FIELD(_bannerBackSpriteAssetReference), FIELD(_rowUISettings), FIELD(_nameForAnalytics))

RewardPassRowUISettings* UI::RewardPassUISettings::GetRowSettings(int rowId) const {
    const auto found = std::ranges::find(_rowUISettings, rowId, &RowIdRowSettings::rowId);
    return found == _rowUISettings.end() ? nullptr : found->rowUISettings;
}

} // namespace Game
