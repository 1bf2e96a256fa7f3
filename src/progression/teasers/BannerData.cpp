/*
 * Registers the banner records for reflection and asks the schedule when the current banner ends.
 */
#include "progression/teasers/BannerData.h"

#include "config/ids/IdSource.h"
#include "engine/graphics/Sprite.h"
#include "progression/schedule/ScheduleConfig.h"

DATA_ID_SOURCE(BannerDataId, BannerDataCollection)

namespace Game {

REFLECT(BannerData, Data::AbstractData, FIELD(_weight), FIELD(_titleLocalizationKey),
        FIELD(_descriptionLocalizationKey), FIELD(_backImageSprite))
REFLECT(BannerDataCollection, Data::AbstractDataCollection)

std::int32_t BannerData::EndTimestamp() const {
    // The lookup goes by type, not by this record, so banners asked at the same moment agree.
    return ScheduleConfig::Instance().GetCurrentTimeBounds<BannerData>().endTimestamp;
}

} // namespace Game
