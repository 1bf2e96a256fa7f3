#pragma once

#include "core/frame/Singletons.h"

namespace Utils {

// Measures how many frames a second are drawn, anew every half second.
class FramerateCounter : public SingletonCrossSceneAutoCreate<FramerateCounter> {
    REFLECTED(FramerateCounter)

public:
    // Of the last whole interval; 0 before there was one.
    float FPS() const { return _fps; }

    void Update() override;

private:
    static constexpr float UPDATE_INTERVAL = 0.5f; // seconds

    float _fps = 0;
    float _accum = 0;
    int _frames = 0;
    float _timeleft = UPDATE_INTERVAL;
};

} // namespace Utils
