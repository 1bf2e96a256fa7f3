#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/scene/Component.h"

namespace Engine {

// Plays one clip on its object and those below it, without a state machine.
class ClipPlayer : public Component {
    REFLECTED(ClipPlayer)

public:
    void Play() { _isPlaying = true; }
    void Stop() { _isPlaying = false; }
    bool IsPlaying() const { return _isPlaying; }

    // In seconds. A looping clip wraps, another one stays at its ends.
    float GetTime() const { return _time; }
    void SetTime(float seconds);

    void Start() override;
    void Update() override;
    void FixedUpdate() override;

    AnimationClip* clip = nullptr;
    bool playAutomatically = true;
    bool animatePhysics = false; // moves in fixed steps
    float speed = 1;

private:
    void Advance(float seconds);
    void Sample();

    bool _isPlaying = false;
    float _time = 0;
};

} // namespace Engine
