/*
 * Rates a device's graphics power as a tier from its hardware name, processor cores and screen.
 * DetectQualitySetting finds the vendor, then searches that vendor's table for a key within the
 * name, or asks a vendor function. The rule found there turns cores, clusters or screen size into
 * a tier, where higher means stronger. What no rule knows gets a low tier with the fallback flag
 * set.
 */
#include "core/settings/AndroidDeviceInfo.h"

#include "core/text/StringUtils.h"
#include "engine/device/Device.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <vector>

namespace Game {

namespace {

using Info = AndroidQualityInfo;

struct Screen {
    int longer, shorter; // pixels
};
// The tier of devices with so many cores, or graphics hardware with so many clusters.
struct Count {
    int count, tier;
};

// Tier is for answers from a rule, Fallback for guesses; the two differ just in the flag.
Info Tier(int tier) {
    return {tier, false};
}
Info Fallback(int tier) {
    return {tier, true};
}

// Between two known counts the weaker one holds.
Info ByCores(int cores, std::initializer_list<Count> points) {
    // Points must be in rising order of count. With {4, 3}, {8, 5}, 4 cores give 3, 6 cores give
    // min(3, 5) = 3 and 10 cores give the last tier, 5.
    const Count* previous = nullptr;
    for (const Count& point : points) {
        if (point.count == cores)
            return Tier(point.tier);
        if (point.count > cores) {
            if (previous)
                return Tier(std::min(previous->tier, point.tier));
            // Below the lowest count the tier is one less: {4, 3} gives 2 for 2 cores. From a tier
            // of 2 or 1 it becomes the flagged guess 1.
            return point.tier > 2 ? Tier(point.tier - 1) : Fallback(1);
        }
        previous = &point;
    }
    return previous ? Tier(previous->tier) : Fallback(1);
}

// The count is all that stands behind "MP" in the name.
Info ByClusters(std::string_view renderer, std::initializer_list<Count> points, int withoutClusters) {
    constexpr std::string_view prefix = "MP";
    const std::size_t at = renderer.find(prefix);
    if (at == std::string_view::npos)
        return Tier(withoutClusters);
    renderer.remove_prefix(at + prefix.size());
    // Text from a second "MP" on is ignored. Trimming is needed because from_chars accepts no
    // leading space.
    const std::string count = Utils::StringUtils::Trim(renderer.substr(0, renderer.find(prefix)));
    int clusters = 0;
    const auto [end, error] = std::from_chars(count.data(), count.data() + count.size(), clusters);
    // The whole text must be a number: "8 r0", or nothing at all, counts as no known clusters,
    // which for G71 means 6.
    if (error != std::errc() || end != count.data() + count.size())
        return Tier(withoutClusters);
    // For G71, "MP8" gives tier 5 and "MP6" gives 4, the tier of the last point that isn't above
    // 6. Points must rise here too, and there must be at least one, as the first is the answer for
    // a smaller count.
    int tier = points.begin()->tier;
    for (const Count& point : points)
        if (point.count <= clusters)
            tier = point.tier;
    return Tier(tier);
}

struct Model {
    std::string_view key; // within the hardware's name
    Info (*rule)(std::string_view renderer, int cores, const Screen& screen);
};

template <int Value>
Info Always(std::string_view, int, const Screen&) {
    return Tier(Value);
}

// The points are pasted into the lambda's body because a lambda that captures anything can't
// become the plain function pointer in Model.
#define BY_CORES(...)                                                                                                  \
    [](std::string_view, int cores, const Screen&) {                                                                   \
        return ByCores(cores, {__VA_ARGS__});                                                                          \
    }
#define BY_CLUSTERS(withoutClusters, ...)                                                                              \
    [](std::string_view renderer, int, const Screen&) {                                                                \
        return ByClusters(renderer, {__VA_ARGS__}, withoutClusters);                                                   \
    }

// The screen matters where the hardware can hardly fill it.
template <int Weakest>
Info ByCoresAndScreen(std::string_view, int cores, const Screen& screen) {
    // For Weakest = 1, two cores give 1 on a 1280-pixel screen and 2 on one of 1024; four cores
    // give 2 at 1920 and 3 at 1280.
    return cores < 4 ? Tier(screen.longer > 1024 ? Weakest : Weakest + 1)
                     : Tier(screen.longer > 1800 ? Weakest + 1 : Weakest + 2);
}

Info OfG6430(std::string_view, int cores, const Screen& screen) {
    // With 4 cores a shorter side of 1200 gives 3, while 1080 and 1440 both give 5. With 2 cores
    // it is one less, 2 or 4.
    return ByCores(cores, {{4, screen.shorter > 1080 && screen.shorter <= 1200 ? 3 : 5}});
}

// The first key that is found counts.
constexpr Model powerVr[] = {{"531", ByCoresAndScreen<1>},
                             {"540", ByCoresAndScreen<1>},
                             {"544", ByCoresAndScreen<2>},
                             {"Rogue Han", BY_CORES({4, 3})},
                             {"Rogue Hood", BY_CORES({4, 3})},
                             {"G6200", BY_CORES({4, 3}, {8, 5})},
                             {"G6430", OfG6430},
                             {"GX6250", BY_CORES({4, 5}, {6, 5}, {8, 5})},
                             {"GE8320", BY_CORES({4, 4})},
                             {"7XTP", BY_CORES({4, 6})},
                             {"Rogue Marlowe", BY_CORES({4, 5})}};
// A single point still covers other counts: 540 with {8, 6} gives 5 for 6 cores and 6 for 10.
constexpr Model adreno[] = {{"203", Always<1>},
                            {"220", Always<1>},
                            {"225", Always<1>},
                            {"302", Always<1>},
                            {"304", Always<2>},
                            {"305", Always<2>},
                            {"306", Always<2>},
                            {"308", Always<2>},
                            {"320", Always<2>},
                            {"330", BY_CORES({4, 4})},
                            {"405", Always<2>},
                            {"418", Always<4>},
                            {"420", Always<4>},
                            {"430", Always<4>},
                            {"505", Always<3>},
                            {"506", Always<4>},
                            {"508", Always<5>},
                            {"509", Always<5>},
                            {"510", BY_CORES({4, 5}, {6, 5}, {8, 5})},
                            {"512", Always<5>},
                            {"530", BY_CORES({4, 6}, {8, 6})},
                            {"540", BY_CORES({8, 6})},
                            {"610", BY_CORES({8, 5})},
                            {"615", BY_CORES({8, 6})},
                            {"616", BY_CORES({8, 6})},
                            {"630", BY_CORES({8, 6})},
                            {"640", Always<6>}};
// The counts of BY_CORES are processor cores, not the number behind "MP": 400 on 3 cores gives
// min(2, 3) = 2. Just G71 and G72 go by clusters.
constexpr Model mali[] = {{"400", BY_CORES({2, 2}, {4, 3})},
                          {"450", BY_CORES({4, 3}, {8, 3})},
                          {"604", BY_CORES({2, 3})},
                          {"622", BY_CORES({6, 3})},
                          {"624", BY_CORES({6, 3})},
                          {"628", BY_CORES({4, 3}, {8, 4})},
                          {"720", BY_CORES({4, 2}, {8, 3})},
                          {"760", BY_CORES({8, 5})},
                          {"764", BY_CORES({2, 3}, {4, 3}, {8, 4})},
                          {"830", BY_CORES({8, 4})},
                          {"860", BY_CORES({8, 5})},
                          {"880", BY_CORES({4, 5}, {8, 6})},
                          {"G51", BY_CORES({8, 4})},
                          {"G71", BY_CLUSTERS(6, {1, 2}, {4, 4}, {8, 5}, {12, 6})},
                          {"G72", BY_CLUSTERS(6, {1, 2}, {3, 5}, {8, 6})},
                          {"G76", Always<6>}};

#undef BY_CORES
#undef BY_CLUSTERS

bool Has(std::string_view text, std::string_view part) {
    return text.find(part) != std::string_view::npos;
}

// The keys are tried in table order, so one that contains another must stand before it. An
// unlisted name gets the flagged guess 2.
Info Find(std::span<const Model> models, std::string_view renderer, int cores, const Screen& screen) {
    for (const Model& model : models)
        if (Has(renderer, model.key))
            return model.rule(renderer, cores, screen);
    return Fallback(2);
}

Info OfNvidia(std::string_view renderer, int cores, const Screen& screen, int openGl) {
    if (Has(renderer, "Tegra 3"))
        return Tier(3);
    // Must be tested before "K1", which this name contains: two cores mean 6 here, but 5 there.
    if (Has(renderer, "K1-64"))
        return ByCores(cores, {{2, 6}});
    if (Has(renderer, "K1") || Has(renderer, "Kepler") || openGl >= 3)
        return ByCores(cores, {{2, 5}, {4, 6}});
    if (Has(renderer, "X1") || Has(renderer, "Maxwell"))
        return ByCores(cores, {{2, 6}});
    // One core is caught first, since ByCores would rate it 1. Two cores get 1 on a screen longer
    // than 1024 pixels, otherwise 2; three cores get the same, four get 4.
    return cores < 2 ? Fallback(2) : ByCores(cores, {{2, screen.longer > 1024 ? 1 : 2}, {4, 4}});
}

Info OfVivante(std::string_view renderer, int cores) {
    // The tier is 1 for any number of cores, but a single core gets it as a flagged guess.
    if (Has(renderer, "GC1000") || Has(renderer, "GC2000"))
        return ByCores(cores, {{2, 1}, {4, 1}});
    if (!Has(renderer, "GC7000"))
        return Fallback(1);
    return ByCores(cores, {{4, Has(renderer, "GC7000UL") ? 2 : Has(renderer, "GC7000L") ? 3 : 4}});
}

} // namespace

AndroidQualityInfo AndroidDeviceInfo::DetectQualitySetting(const Engine::DeviceInfo& device) {
    const std::string_view renderer = device.graphicsName;
    const int cores = device.processorCount;
    // Sorted by length, so the rules don't depend on how the device is held.
    const Screen screen = {std::max(device.screenWidth, device.screenHeight),
                           std::min(device.screenWidth, device.screenHeight)};
    const auto isBy = [&](std::string_view vendor) {
        return Has(device.graphicsVendor, vendor) || Has(renderer, vendor);
    };
    // This is the one place that gives tier 0; for a single core the table isn't asked.
    if (isBy("PowerVR"))
        return cores == 1 ? Tier(0) : Find(powerVr, renderer, cores, screen);
    if (isBy("Adreno"))
        return cores == 1 ? Tier(1) : Find(adreno, renderer, cores, screen);
    if (isBy("Mali"))
        return Find(mali, renderer, cores, screen);
    if (isBy("NVIDIA Tegra") || isBy("ULP GeForce"))
        return OfNvidia(renderer, cores, screen, GetOpenGLESVersion(device.graphicsVersion));
    if (isBy("Vivante"))
        return OfVivante(renderer, cores);
    return isBy("VideoCore") && Has(renderer, "IV HW") ? ByCores(cores, {{2, 2}}) : Fallback(1);
}

// Gives the major version: "OpenGL ES 3.2" gives 3. Without that text, or with anything but a
// digit behind it, the result is -1, which OfNvidia takes as below 3.
int AndroidDeviceInfo::GetOpenGLESVersion(std::string_view graphicsVersion) {
    constexpr std::string_view name = "OpenGL ES ";
    const std::size_t at = graphicsVersion.find(name);
    if (at == std::string_view::npos || at + name.size() >= graphicsVersion.size())
        return -1;
    const char digit = graphicsVersion[at + name.size()];
    return digit >= '0' && digit <= '9' ? digit - '0' : -1;
}

} // namespace Game
