/*
 * Connects the game to the application's Android helper by sending named calls over the engine's
 * PlatformBridge. An answer is optional, and each query turns a missing one into a plain fallback
 * such as 0, false or an empty string. The facts about the phone are written into the engine's
 * shared DeviceInfo, which also serves as the cache for the API level.
 */
#include "platform/AndroidQuellbrimHelper.h"

#include "engine/device/Device.h"
#include "engine/device/PlatformBridge.h"

#include <algorithm>
#include <cctype>

namespace Utils {

using Engine::Json;

namespace {

std::optional<Json> Call(std::string_view method, std::initializer_list<Json> arguments = {}) {
    return Engine::PlatformBridge::Ask("QuellbrimHelper." + std::string(method), arguments);
}

// The fallback covers two cases: no answer at all, and an answer that AsInt can't use as a number.
int Number(std::string_view method, int fallback = 0) {
    const auto answer = Call(method);
    return answer ? static_cast<int>(answer->AsInt(fallback)) : fallback;
}

} // namespace

void AndroidQuellbrimHelper::ReadDeviceInfo() {
    Engine::DeviceInfo& device = Engine::Device::Info();
    if (device.platform != Engine::Platform::Android)
        return;
    // Called for its effect: it stores the API level and, from 28 on, the safe insets in the same
    // DeviceInfo.
    APILevel();
    device.notchHeight = GetNotchHeight(device.model);
    // Bytes to mebibytes: 1073741824 >> 20 is 1024. Without an answer the earlier value stays.
    if (const auto bytes = Call("GetSystemMemorySize"))
        device.systemMemory = static_cast<int>(bytes->AsInt() >> 20);
}

int AndroidQuellbrimHelper::APILevel() {
    Engine::DeviceInfo& device = Engine::Device::Info();
    // A level above 0 counts as known and is returned without another call; 0 leads to a new
    // attempt next time.
    if (device.platform != Engine::Platform::Android || device.androidApiLevel > 0)
        return device.androidApiLevel;
    device.androidApiLevel = Number("GetAPILevel");
    // Android has display cutouts since API level 28. The insets are read only here, in the call
    // that first learns the level.
    if (device.androidApiLevel >= 28)
        device.safeInsets = {Number("GetSafeInsetLeft"), Number("GetSafeInsetRight"), Number("GetSafeInsetTop"),
                             Number("GetSafeInsetBottom")};
    return device.androidApiLevel;
}

int AndroidQuellbrimHelper::GetNotchHeight(std::string_view deviceModel) {
    std::string model(deviceModel);
    // Makes the comparison below ignore case. The unsigned char matters because std::tolower is
    // undefined for negative values other than EOF.
    std::ranges::transform(model, model.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return model == "xiaomi pocophone f1" ? 100 : Number("GetNotchHeight");
}

void AndroidQuellbrimHelper::OpenAppSettings() {
    Call("OpenAppSettings");
}

void AndroidQuellbrimHelper::ApplicationQuit() {
    Call("ApplicationQuit");
}

bool AndroidQuellbrimHelper::AreNotificationsEnabled() {
    const auto answer = Call("AreNotificationsEnabled");
    return answer && answer->AsBool();
}

// Older systems have no channels.
void AndroidQuellbrimHelper::DeleteUnlistedNotificationChannels(const std::vector<std::string>& channelIds) {
    // Channels exist since API level 26. An empty list ends here too, so it doesn't mean that all
    // channels are to be deleted. Other systems leave as well, since their level is 0.
    if (channelIds.empty() || APILevel() <= 25)
        return;
    // Joined into one string argument: "news" and "gifts" become "news/gifts".
    std::string ids;
    for (const std::string& id : channelIds)
        ids += (ids.empty() ? "" : "/") + id;
    Call("DeleteUnlistedNotificationChannels", {ids});
}

std::string AndroidQuellbrimHelper::GetIntentData() {
    const auto answer = Call("GetIntentData");
    return answer ? answer->AsString() : "";
}

void AndroidQuellbrimHelper::SetDeeplinksHandler() {
    Call("SetDeeplinksHandler");
}

void AndroidQuellbrimHelper::SetAdvertisingIdCallback() {
    Call("SetAdvertisingIdCallback");
}

} // namespace Utils
