/*
 * Keeps the list of battle regions and turns measured ranks into three levels of priority, by two
 * thresholds from the configuration. Lookup, colours and ordering read those levels, and so does
 * the request that tells the account service which regions the player wants. OnMeasured is raised
 * after the levels have been set, so its listeners read the new ones.
 */
#include "session/RegionPrioritiesConfig.h"

#include "account/ServiceActions.h"
#include "config/model/ContentCheck.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

#include <algorithm>

namespace Game {

using Engine::NoBase, Engine::NoPatch;

// Of RegionData's fields only priority bears NoPatch: UpdateRegionPriorities sets it while the
// game runs.
REFLECT(RegionPrioritiesConfig::ColorData, NoBase, FIELD(priority), FIELD(color))
REFLECT(RegionPrioritiesConfig::IPData, NoBase, FIELD(a), FIELD(b), FIELD(c), FIELD(d))
REFLECT(RegionPrioritiesConfig::RegionData, NoBase, FIELD(name), FIELD(localizationName), FIELD(IPs),
        FIELD(priority, NoPatch))
REFLECT(RegionPrioritiesConfig, Engine::ConfigAsset, FIELD(highPriorityThreshold), FIELD(mediumPriorityThreshold),
        FIELD(colors), FIELD(percentageOfSendingLatencyMeasurementError), FIELD(regions))

namespace {

// GetRegionData returns the first region of a name, so a second one with that name gets a pointer
// to another element than itself. With several such pairs the message names the last one found.
const Data::ContentCheck namesCheck(+[](const RegionPrioritiesConfig& config, std::string& message) {
    for (const auto& region : config.regions)
        if (config.GetRegionData(region.name) != &region)
            message = Engine::Format("there are two regions \"{0}\"", region.name);
    return message.empty();
});

} // namespace

// It outlives a configuration.
static constinit const Engine::WorldLocal<Engine::Event<>> onMeasured;

Engine::Event<>& RegionPrioritiesConfig::OnMeasured() {
    return *onMeasured;
}

std::string RegionPrioritiesConfig::IPData::ToString() const {
    // The casts have the bytes written as numbers, where an eight-bit type could be taken for a
    // character.
    return Engine::Format("{0}.{1}.{2}.{3}", int{a}, int{b}, int{c}, int{d});
}

// With thresholds 1 and 3, rank 1 becomes High, 2 and 3 Medium, and 4 Low. The event comes even
// when no level has changed.
void RegionPrioritiesConfig::UpdateRegionPriorities(const std::map<std::string, int>& regionPriorities) {
    for (RegionData& region : regions)
        if (const auto found = regionPriorities.find(region.name); found != regionPriorities.end())
            region.priority = found->second <= highPriorityThreshold     ? Priority::High
                              : found->second <= mediumPriorityThreshold ? Priority::Medium
                                                                         : Priority::Low;
    OnMeasured().Raise();
}

// The pointer leads into regions, so it holds only as long as that vector is not changed.
const RegionPrioritiesConfig::RegionData* RegionPrioritiesConfig::GetRegionData(std::string_view regionName) const {
    const auto found = std::ranges::find(regions, regionName, &RegionData::name);
    return found == regions.end() ? nullptr : &*found;
}

Engine::Color RegionPrioritiesConfig::GetRegionPriorityColor(Priority priority) const {
    const auto found = std::ranges::find(colors, priority, &ColorData::priority);
    // A level without an entry in colors gets this fixed colour.
    return found == colors.end() ? Engine::Color{0, 1, 1, 1} : found->color;
}

// One pass for each level keeps the configuration's order among regions of equal priority. The
// pointers lead into regions, as with GetRegionData.
std::vector<const RegionPrioritiesConfig::RegionData*> RegionPrioritiesConfig::Ordered() const {
    std::vector<const RegionData*> ordered;
    for (const Priority priority : {Priority::High, Priority::Medium, Priority::Low})
        for (const RegionData& region : regions)
            if (region.priority == priority)
                ordered.push_back(&region);
    return ordered;
}

void RegionPrioritiesConfig::SendChangeRegionRequest(bool turnManual, std::vector<std::string> chosen,
                                                     const Engine::Action<bool>& callback) const {
    // He can't switch off those that a newer configuration lacks.
    std::erase_if(chosen, [this](const std::string& name) { return !GetRegionData(name); });
    // Comes after the unknown names are gone, so a choice made up only of those also falls back to
    // the nearest regions.
    if (chosen.empty())
        for (const RegionData& region : regions)
            if (region.priority == Priority::High)
                chosen.push_back(region.name);
    // Stays empty when the choice is left to the measurement. By hand, each chosen region gets the
    // same 1, so none of them is preferred to another.
    std::vector<std::pair<std::string, int>> priorities;
    if (turnManual)
        for (const std::string& name : chosen)
            priorities.emplace_back(name, 1);
    ServiceActions::Instance().UpdateRegionPriorities(priorities, true, callback);
}

} // namespace Game
