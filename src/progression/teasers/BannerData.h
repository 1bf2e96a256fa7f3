#pragma once

#include "config/model/AbstractDataCollection.h"
#include "progression/schedule/Schedule.h"

namespace Engine {
class Sprite;
}

namespace Game {

// A banner that the schedule puts up.
class BannerData : public Data::AbstractData, public ISchedulable {
    REFLECTED(BannerData)

public:
    // Hides itself, whatever the schedule says.
    virtual bool Ignore() const { return false; }
    virtual void OnClick() {}

    Data::BannerDataId BannerDataId() const { return Data::BannerDataId(id); }
    int Weight() const { return _weight; } // in the draw among several
    const std::string& TitleLocalizationKey() const { return _titleLocalizationKey; }
    const std::string& DescriptionLocalizationKey() const { return _descriptionLocalizationKey; }
    Engine::Sprite* BackImageSprite() const { return _backImageSprite; }
    // Of the banner that is on; 0 when none is.
    std::int32_t EndTimestamp() const;

private:
    int _weight = 0;
    std::string _titleLocalizationKey;
    std::string _descriptionLocalizationKey;
    Engine::Sprite* _backImageSprite = nullptr;
};

class BannerDataCollection : public Data::DataCollection<BannerDataCollection> {
    REFLECTED(BannerDataCollection)
};

} // namespace Game
