#pragma once

#include "core/audio/AudioManager.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <map>
#include <memory>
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
        for (const auto* source : _manager.GetComponentsInChildren<Engine::AudioSource>(true)) {
            const bool isPlaying = source->IsPlaying() && source->clip;
            const Voice now{isPlaying ? source->clip : nullptr, source->GetTime()};
            const Voice before = std::exchange(_voices[source], now);
            if (isPlaying && (now.clip != before.clip || (now.time < before.time && !source->loop)))
                ++heard[source->clip->name.substr(0, source->clip->name.find_last_not_of("0123456789") + 1)];
        }
    }

    // Now.
    bool Hears(std::string_view name) const {
        return std::ranges::any_of(_manager.GetComponentsInChildren<Engine::AudioSource>(), [&](const auto* source) {
            return source->IsPlaying() && source->clip && source->clip->name == name;
        });
    }

    // What begins to sound in the frames of that.
    template <class Action>
    static std::map<std::string, int> HearWhile(Action action) {
        const auto ears = std::make_shared<Ears>();
        Engine::World::Current().AddCall(Engine::Phase::Draw, [ears] { ears->Listen(); });
        action();
        return ears->heard;
    }

    std::map<std::string, int> heard; // how often a sound began, by its name without the number of the variant

private:
    struct Voice {
        const Engine::AudioClip* clip = nullptr;
        float time = 0; // seconds
    };
    Engine::SceneObject& _manager = Engine::SceneObject::Create("AudioManager");
    std::map<const Engine::AudioSource*, Voice> _voices; // as they were when listening last
};
