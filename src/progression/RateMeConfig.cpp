/*
 * Picks the placement at which the player may next be asked for a rating, and exports the
 * campaign's numbers under "rate_me". The placements are gone through in order, with the account's
 * count of viewed ones as the index. ShouldShow in the header takes the result and lets the
 * placement judge the value.
 */
#include "progression/RateMeConfig.h"

#include "account/Account.h"
#include "config/model/Export.h"
#include "core/text/StringUtils.h"
#include "engine/device/Device.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(RateMePlacement, Engine::ConfigAsset)
REFLECT(RoulettePlacement, RateMePlacement, FIELD(circleIndex))
REFLECT(WinStreakPlacement, RateMePlacement, FIELD(winStreakCount))
REFLECT(RateMeConfig, Engine::ConfigAsset, FIELD(winStreakToRateApp), FIELD(_showDelay), FIELD(_rateMeCountryCodes),
        FIELD(_editorCountryCode), FIELD(_activePlatforms), FIELD(_goodRatingThreshold), FIELD(_softRewardValue),
        FIELD(_kitOpeningData), FIELD(_placements), FIELD(_version))

const RateMePlacement* RateMeConfig::NextPlacement() const {
    const auto& player = Account::Instance().CurrentRateMeData();
    const auto platform = static_cast<Platform>(Engine::Device::Info().platform);
    // Both lists have to match, so an empty one means that nobody is asked. Case does not matter:
    // "ru" matches "RU".
    const bool isAskedHere =
        std::ranges::count(_activePlatforms, platform) > 0 &&
        std::ranges::any_of(_rateMeCountryCodes, [&](const std::string& code) {
            return Utils::StringUtils::ToUpper(code) == Utils::StringUtils::ToUpper(_editorCountryCode);
        });
    // Of three placements, a count of 2 gives the last and 3 gives null. A negative count turns
    // into a huge unsigned index and gives null too.
    const auto index = static_cast<std::size_t>(player.viewedPlacements);
    return isAskedHere && player.version < _version && player.isTimerInactive && index < _placements.size()
               ? _placements[index]
               : nullptr;
}

Engine::Json RateMeConfig::ExportData() const {
    return Data::ExportRecord({{"soft_currency", _softRewardValue},
                               {"timeout", _showDelay},
                               {"placements", PlacemenetsCount()},
                               {"version", _version}});
}

namespace {

const Data::ServerCopy rateMeCopy("rate_me", Data::Export<RateMeConfig>);

} // namespace

} // namespace Game
