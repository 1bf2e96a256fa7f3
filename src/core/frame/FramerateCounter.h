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
    static constexpr float interval = 0.5f; // seconds

    float _fps = 0;
    float _sum = 0;
    int _frames = 0;
    float _timeLeft = interval;
};

} // namespace Utils
