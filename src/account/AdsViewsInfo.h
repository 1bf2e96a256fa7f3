#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <vector>

namespace Game {

// What an advertisement was watched for. Any counts all of them.
enum class AdsType : std::int32_t { Any = 0, Ads = 1, RandomAdsKit = 2, HeroShardsAds = 3, Count = 4 };

// Which advertisements the player watched on the last days. Who watches them often is told of new ones.
class AdsViewsInfo {
public:
    // With each snapshot: a new day may have begun.
    void InitActiveDay(int rating);
    void AddView(AdsType type);
    bool IsAdsLover(AdsType type) const { return _lovedAdsTypes.contains(type); }
    struct Views {
        int days = 0; // with any
        int total = 0;
    };
    // On so many of the last days.
    Views AdsViewsPerNumberOfDays(AdsType type, int days) const;

    // Once set, they stay.
    bool BecameAdsLoverToday = false;
    bool ShowHeroShardsAlertFirstTime = false; // the player has just come to the screen for heroes

private:
    struct ActiveDay {
        int day = 0; // since 1970
        std::array<int, static_cast<std::size_t>(AdsType::Count)> views{};
    };

    std::vector<ActiveDay> _activeDays; // the oldest first
    std::set<AdsType> _lovedAdsTypes;
    int _rating = 0;
};

} // namespace Game
