#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/Rect.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

namespace Engine {

class RawImage;
class Texture;

// A short film: pictures of one size in the rows of a texture, from the upper left. All of it is in memory.
class VideoClip : public ConfigAsset {
    REFLECTED(VideoClip)

public:
    double Length() const { return static_cast<double>(frameCount) / frameRate; } // seconds
    // The picture's place in the texture, in shares of it.
    Rect FrameAt(double time) const;

    Texture* texture = nullptr;
    int columns = 1, rows = 1;
    int frameCount = 1;
    float frameRate = 10; // pictures a second
};

// Shows a clip in an image, in unscaled time.
class VideoPlayer : public Component {
    REFLECTED(VideoPlayer)

public:
    void Play(const VideoClip& clip);
    void Stop();
    bool IsPlaying() const { return _clip.Get(); }

    void Update() override;

private:
    RawImage* _view = nullptr; // hidden while nothing plays
    bool _isLooping = false;

    Ref<const VideoClip> _clip;
    double _startTime = 0;
};

} // namespace Engine
