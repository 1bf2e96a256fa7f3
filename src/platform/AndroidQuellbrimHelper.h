#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Utils {

// What the application's own helper on Android knows about the phone and does there.
class AndroidQuellbrimHelper {
public:
    // Into the engine's facts about the device, at the start.
    static void ReadDeviceInfo();
    // 0 on other systems. Asked again until the phone has told it.
    static int APILevel();
    static void OpenAppSettings();
    static void ApplicationQuit();
    static bool AreNotificationsEnabled();
    static void DeleteUnlistedNotificationChannels(const std::vector<std::string>& channelIds);
    // The link that opened the application; empty when it was opened otherwise.
    static std::string GetIntentData();
    // From then on a link that is opened while the application runs comes as a message "OnDeepLink".
    static void SetDeeplinksHandler();
    // From then on the answer comes as a message "OnGetAdvertisingId".
    static void SetAdvertisingIdCallback();

    // Some phones name a wrong height.
    static int GetNotchHeight(std::string_view deviceModel);
};

} // namespace Utils
