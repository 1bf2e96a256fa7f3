/*
 * Plays a clip by moving the uv rectangle of a RawImage over a texture that holds all pictures.
 * Play remembers the start, and each Update derives the picture from the time since then, so slow
 * frames skip pictures instead of delaying the film.
 */
#include "engine/ui/VideoPlayer.h"

#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Engine {

REFLECT(VideoClip, ConfigAsset, FIELD(texture), FIELD(columns), FIELD(rows), FIELD(frameCount), FIELD(frameRate))
REFLECT(VideoPlayer, Component, FIELD(_view), FIELD(_isLooping))

Rect VideoClip::FrameAt(double time) const {
    // At 10 pictures a second, 0.25 s shows picture 2. The clamp keeps a time at or past the end
    // on the last one.
    const int frame = std::clamp(static_cast<int>(time * frameRate), 0, frameCount - 1);
    const float width = 1.0f / static_cast<float>(columns), height = 1.0f / static_cast<float>(rows);
    // Half a pixel less at each edge, so that the neighbours don't shine in.
    const Vector2 edge{0.5f / static_cast<float>(texture->Width()), 0.5f / static_cast<float>(texture->Height())};
    // Pictures count from the top, but v grows upwards: with 4 columns and 2 rows, picture 5
    // begins at 0.25, 0 before the edge is added.
    return {static_cast<float>(frame % columns) * width + edge.x,
            1 - static_cast<float>(frame / columns + 1) * height + edge.y, width - 2 * edge.x, height - 2 * edge.y};
}

void VideoPlayer::Play(const VideoClip& clip) {
    _clip = &clip;
    _startTime = Time::UnscaledTime();
    _view->SetTexture(clip.texture);
    _view->SetUvRect(clip.FrameAt(0));
    _view->SetEnabled(true);
}

void VideoPlayer::Stop() {
    _clip = {};
    _view->SetEnabled(false);
}

void VideoPlayer::Update() {
    const VideoClip* clip = _clip.Get();
    if (!clip)
        return;
    const double time = Time::UnscaledTime() - _startTime;
    // Tested before fmod, which would wrap a finished clip to its first picture.
    if (time >= clip->Length() && !_isLooping)
        return Stop();
    _view->SetUvRect(clip->FrameAt(std::fmod(time, clip->Length())));
}

} // namespace Engine
