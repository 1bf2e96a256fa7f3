#include "account/AdsViewsInfo.h"

#include "core/text/UnixTime.h"
#include "progression/RatingProgressionConfig.h"
#include "shop/products/Advertisements.h"

#include <algorithm>

namespace Game {

void AdsViewsInfo::InitActiveDay(int rating) {
    const AdsViewsInfoConfig& config = AdsViewsInfoConfig::Instance();
    const int today = Utils::UnixTime::UnixDay(Utils::UnixTime::FromUnixTime(Utils::UnixTime::UnixTimeNow()));
    // Room for today is made on each call, also when today is there already.
    const int tooMany = static_cast<int>(_activeDays.size()) - std::max(config.ActiveDaysCount(), 1) + 1;
    _activeDays.erase(_activeDays.begin(), _activeDays.begin() + std::max(tooMany, 0));
    if (_activeDays.empty() || _activeDays.back().day < today)
        _activeDays.push_back({.day = today});
    for (const AdsType type : {AdsType::Any, AdsType::Ads, AdsType::RandomAdsKit, AdsType::HeroShardsAds}) {
        const auto& settings = config.GetTrackingSettings(type);
        const int views = AdsViewsPerNumberOfDays(type, settings.numbersOfDaysToTrack).total;
        if (views == 0) {
            _lovedAdsTypes.erase(type);
        } else if (views >= settings.numbersOfViewsToEnable && _lovedAdsTypes.insert(type).second) {
            BecameAdsLoverToday |= type == AdsType::Any;
        }
    }
    const int required =
        RatingProgressionConfig::Instance().GetRequiredRatingForScreen(RatingReward::UnlockableScreen::Equipment);
    ShowHeroShardsAlertFirstTime |= _rating < rating && rating >= required;
    _rating = rating;
}

void AdsViewsInfo::AddView(AdsType type) {
    if (_activeDays.empty())
        return;
    ++_activeDays.back().views[static_cast<std::size_t>(type)];
    if (type == AdsType::HeroShardsAds && ShowHeroShardsAlertFirstTime)
        _lovedAdsTypes.insert(type);
}

AdsViewsInfo::Views AdsViewsInfo::AdsViewsPerNumberOfDays(AdsType type, int days) const {
    Views sum;
    for (auto day = _activeDays.rbegin(); day != _activeDays.rend() && days-- > 0; ++day) {
        const int views = day->views[static_cast<std::size_t>(type)];
        sum.total += views;
        sum.days += views > 0;
    }
    return sum;
}

} // namespace Game
