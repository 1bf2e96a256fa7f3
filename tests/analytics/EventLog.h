#pragma once

#include "analytics/AnalyticsManager.h"

#include <algorithm>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

// Keeps the analytics events of a world. It must outlive the world.
struct EventLog : Utils::IAnalyticsTransport {
    // In the current world, from now on.
    void Listen() { Utils::AnalyticsManager::Instance()->RegisterExternalAnalytic(*this); }
    void TrackEvent(std::string_view event, const Engine::Json& parameters) override {
        events.emplace_back(event, parameters);
    }

    int Count(std::string_view name) const {
        return static_cast<int>(std::ranges::count(events, name, &std::pair<std::string, Engine::Json>::first));
    }
    // The newest of that name; null when there is none.
    Engine::Json Last(std::string_view name) const {
        for (std::size_t i = events.size(); i-- > 0;)
            if (events[i].first == name)
                return events[i].second;
        return {};
    }
    // Some of its parameters: R"(3 true "Yard")".
    std::string Values(std::string_view name, std::initializer_list<std::string_view> keys) const {
        const Engine::Json event = Last(name);
        std::string text;
        for (const std::string_view key : keys)
            text += (text.empty() ? "" : " ") + event[key].ToText();
        return text;
    }

    std::vector<std::pair<std::string, Engine::Json>> events;
};
