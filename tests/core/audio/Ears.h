#pragma once

#include "core/audio/AudioManager.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <limits>
#include <map>
#include <string>
#include <string_view>
#include <utility>

// The ears of somebody in the current world. Listen after each step.
class Ears {
public:
    Ears() {
        Engine::Scenes::KeepAcrossLoads(_manager);
        _manager.AddComponent<Utils::AudioManager>();
    }

    void Listen() {
        constexpr float silent = std::numeric_limits<float>::max();
        for (const auto* source : _manager.GetComponentsInChildren<Engine::AudioSource>(true)) {
            const bool isPlaying = source->IsPlaying() && source->clip;
            const float time = isPlaying ? source->GetTime() : silent;
            const float before = std::exchange(_times.try_emplace(source, silent).first->second, time);
            if (isPlaying && (before == silent || (time < before && !source->loop)))
                ++heard[source->clip->name.substr(0, source->clip->name.find_last_not_of("0123456789") + 1)];
        }
    }

    // Now.
    bool Hears(std::string_view name) const {
        return std::ranges::any_of(_manager.GetComponentsInChildren<Engine::AudioSource>(), [&](const auto* source) {
            return source->IsPlaying() && source->clip && source->clip->name == name;
        });
    }

    std::map<std::string, int> heard; // how often a sound began, by its name without the number of the variant

private:
    Engine::SceneObject& _manager = Engine::SceneObject::Create("AudioManager");
    std::map<const Engine::AudioSource*, float> _times; // seconds
};
