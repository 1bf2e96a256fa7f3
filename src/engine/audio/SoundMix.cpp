#include "engine/audio/SoundMix.h"

#include "engine/math/Mathf.h"

#include <algorithm>

namespace Engine {

void SoundMix::SetVoices(std::vector<Voice> voices) {
    std::lock_guard lock(_mutex);
    _wanted.swap(voices);
}

void SoundMix::TakeOver() {
    std::lock_guard lock(_mutex);
    for (Running& running : _running)
        running.isWanted = false;
    for (const Voice& voice : _wanted) {
        const auto known = std::ranges::find(_running, voice.id, [](const Running& r) { return r.voice.id; });
        if (known == _running.end()) {
            _running.push_back({voice, voice.start * voice.samples->frequency, voice.left, voice.right});
        } else {
            known->voice = voice;
            known->isWanted = true;
        }
    }
}

void SoundMix::Render(float* out, int frames) {
    std::fill_n(out, frames * 2, 0.0f);
    TakeOver();
    for (Running& running : _running)
        Add(running, out, frames);
    std::erase_if(_running, [](const Running& running) { return !running.isWanted; });
    for (int i = 0; i < frames * 2; ++i)
        out[i] = std::clamp(out[i], -1.0f, 1.0f);
}

void SoundMix::Add(Running& running, float* out, int frames) {
    const Voice& voice = running.voice;
    const AudioSamples& samples = *voice.samples;
    const std::size_t count = samples.Frames(), channels = static_cast<std::size_t>(samples.channels);
    const double step = static_cast<double>(voice.pitch) * samples.frequency / Frequency;
    const float damping = 1 - std::exp(-2 * Mathf::Pi * voice.cutoff / Frequency);
    const bool isDamped = voice.cutoff < 20000;
    // Loudness slides to its new value, and what was stopped slides to silence: a jump would click.
    const float leftStep = ((running.isWanted ? voice.left : 0) - running.left) / static_cast<float>(frames);
    const float rightStep = ((running.isWanted ? voice.right : 0) - running.right) / static_cast<float>(frames);
    for (int i = 0; i < frames; ++i) {
        if (running.frame >= static_cast<double>(count)) {
            if (!voice.loop || count == 0)
                return;
            running.frame = std::fmod(running.frame, static_cast<double>(count));
        }
        const auto at = static_cast<std::size_t>(running.frame);
        const std::size_t next = at + 1 < count ? at + 1 : voice.loop ? 0 : at;
        const float share = static_cast<float>(running.frame - static_cast<double>(at));
        float value[2];
        for (std::size_t side = 0; side < 2; ++side) {
            const std::size_t channel = std::min(side, channels - 1);
            const float from = samples.values[at * channels + channel], to = samples.values[next * channels + channel];
            value[side] = from + (to - from) * share;
            running.damped[side] += (value[side] - running.damped[side]) * damping;
            if (isDamped)
                value[side] = running.damped[side];
        }
        running.left += leftStep;
        running.right += rightStep;
        out[i * 2] += value[0] * running.left;
        out[i * 2 + 1] += value[1] * running.right;
        running.frame += step;
    }
}

} // namespace Engine
