#include "engine/audio/SoundMix.h"

#include "engine/math/Mathf.h"

#include <algorithm>
#include <array>

namespace Engine {

namespace {

// What lies between the values of a recording, by the eight around it. Straight lines would add a hiss above its
// highest tone.
class Between {
public:
    static constexpr std::ptrdiff_t Taps = 8, Before = 3; // of them

    Between() {
        for (std::size_t phase = 0; phase < Phases; ++phase) {
            float sum = 0;
            for (std::size_t tap = 0; tap < _weights[phase].size(); ++tap) {
                const float away =
                    static_cast<float>(tap) - Before - static_cast<float>(phase) / static_cast<float>(Phases);
                const float angle = Mathf::Pi * away;
                const float window = std::cos(angle / Taps);
                _weights[phase][tap] = away == 0 ? 1 : std::sin(angle) / angle * window * window;
                sum += _weights[phase][tap];
            }
            for (float& weight : _weights[phase])
                weight /= sum;
        }
    }

    // For a place that share of the way from one value to the next.
    const std::array<float, Taps>& Weights(double share) const {
        return _weights[static_cast<std::size_t>(share * static_cast<double>(Phases))];
    }

private:
    static constexpr std::size_t Phases = 512;

    std::array<std::array<float, Taps>, Phases> _weights;
};

// Nothing jumps where the sum is too great for the card.
float Bend(float value) {
    constexpr float knee = 0.7f;
    const float over = std::abs(value) - knee;
    return over <= 0 ? value : std::copysign(knee + (1 - knee) * std::tanh(over / (1 - knee)), value);
}

} // namespace

void SoundMix::SetVoices(std::vector<Voice> voices, double now) {
    std::lock_guard lock(_mutex);
    // Several frames may pass within a block. After many, nobody listens.
    constexpr int most = 10;
    if (++_framesUnheard < most)
        for (Voice& voice : _wanted)
            if (voice.isEnding)
                voices.push_back(std::move(voice));
    _wanted.swap(voices);
    _told = now;
}

// Blocks and frames come at moments of their own. All sounds wait equally long for the one in which they are heard, so
// even fire stays even.
int SoundMix::FramesUntil(double begun) const {
    constexpr double delay = 0.025; // seconds: what began two frames ago is not too late
    return std::max(0, static_cast<int>((begun + delay - _now) * Frequency));
}

void SoundMix::TakeOver(int frames) {
    std::lock_guard lock(_mutex);
    constexpr double largest = 0.1, share = 0.05; // of what the clocks are apart
    const double apart = _told - _now;
    _now += std::abs(apart) > largest ? apart : apart * share;
    for (Running& running : _running)
        running.isWanted = running.isEnding;
    for (const Voice& voice : _wanted) {
        const auto known = std::ranges::find(_running, voice.id, [](const Running& r) { return r.voice.id; });
        if (known == _running.end()) {
            // One that goes round may begin anywhere in a wave.
            const float share = voice.loop ? 0 : 1;
            _running.push_back({voice, voice.start * voice.samples->frequency, voice.left * share, voice.right * share,
                                FramesUntil(voice.begun)});
            _running.back().isEnding = voice.isEnding;
        } else {
            known->voice = voice;
            known->isWanted = true;
            known->isEnding = voice.isEnding;
        }
    }
    std::erase_if(_wanted, &Voice::isEnding);
    _framesUnheard = 0;
    _now += static_cast<double>(frames) / Frequency;
}

void SoundMix::Render(float* out, int frames) {
    std::fill_n(out, frames * 2, 0.0f);
    TakeOver(frames);
    for (Running& running : _running)
        Add(running, out, frames);
    std::erase_if(_running, [](const Running& running) { return !running.isWanted || running.isOver; });
    for (int i = 0; i < frames * 2; ++i)
        out[i] = Bend(out[i]);
}

void SoundMix::Add(Running& running, float* out, int frames) {
    const Voice& voice = running.voice;
    const AudioSamples& samples = *voice.samples;
    static const Between between;
    const auto count = static_cast<std::ptrdiff_t>(samples.Frames());
    const std::ptrdiff_t channels = samples.channels;
    const double step = static_cast<double>(voice.pitch) * samples.frequency / Frequency;
    const float damping = 1 - std::exp(-2 * Mathf::Pi * voice.cutoff / Frequency);
    const bool isDamped = voice.cutoff < 20000;
    // Loudness slides to its new value, and what was stopped slides to silence: a jump would click.
    const float leftStep = ((running.isWanted ? voice.left : 0) - running.left) / static_cast<float>(frames);
    const float rightStep = ((running.isWanted ? voice.right : 0) - running.right) / static_cast<float>(frames);
    const int first = std::min(running.wait, frames);
    running.wait -= first;
    for (int i = first; i < frames; ++i) {
        if (running.frame >= static_cast<double>(count)) {
            if (!voice.loop || count == 0) {
                running.isOver = running.isEnding;
                return;
            }
            running.frame = std::fmod(running.frame, static_cast<double>(count));
        }
        const auto at = static_cast<std::ptrdiff_t>(running.frame);
        const auto& weights = between.Weights(running.frame - static_cast<double>(at));
        float value[2] = {};
        for (std::ptrdiff_t tap = 0; tap < Between::Taps; ++tap) {
            std::ptrdiff_t frame = at - Between::Before + tap;
            if (frame < 0 || frame >= count) {
                if (!voice.loop)
                    continue;
                frame = (frame + count * Between::Taps) % count;
            }
            const float* values = &samples.values[frame * channels];
            value[0] += values[0] * weights[tap];
            value[1] += values[channels - 1] * weights[tap];
        }
        for (std::size_t side = 0; side < 2; ++side) {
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
