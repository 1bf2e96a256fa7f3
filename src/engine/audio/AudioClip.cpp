/*
 * Makes clips from WAV files and puts off decoding where it can. FromWavFile takes the length from
 * the file's first bytes if they are enough, and otherwise decodes at once, so a clip it returns
 * has its length. The path waits in _file until the samples are asked for; ReadFile then takes it
 * out, has SDL decode the file and replaces the empty samples with floats in one or two channels.
 */
#include "engine/audio/AudioClip.h"

#include "engine/base/Log.h"
#include "engine/base/ReadFile.h"
#include "engine/device/Sdl.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <optional>
#include <system_error>
#include <utility>

namespace Engine {

REFLECT(AudioClip, Object)

namespace {

// How nearly every WAV file begins: with nothing but its values to follow.
struct PlainStart {
    // Copied over the first 44 bytes of the file as they are, so order and sizes of the members
    // must stay. Each falls on its natural alignment, which leaves no padding.
    char riff[4];
    std::uint32_t restOfFile;
    char wave[4], format[4];
    std::uint32_t formatBytes;
    std::uint16_t kind, channels;
    std::uint32_t frequency, bytesPerSecond;
    std::uint16_t bytesPerFrame, bitsPerValue;
    char data[4];
    std::uint32_t dataBytes;
};

// In seconds. Nothing for a file that has to be read to know it.
std::optional<double> LengthByStart(const std::string& file) {
    PlainStart start;
    std::string bytes;
    if (!Engine::ReadFile(file, bytes, sizeof start) || bytes.size() < sizeof start)
        return std::nullopt;
    std::memcpy(&start, bytes.data(), sizeof start);
    const std::string_view tags[] = {{start.riff, 4}, {start.wave, 4}, {start.format, 4}, {start.data, 4}};
    std::error_code error;
    const bool isPlain = std::ranges::equal(tags, std::array{"RIFF", "WAVE", "fmt ", "data"}) && start.kind == 1 &&
                         start.frequency > 0 && start.bytesPerFrame > 0 &&
                         std::filesystem::file_size(file, error) >= sizeof start + std::uintmax_t{start.dataBytes};
    if (!isPlain)
        return std::nullopt;
    // Whole frames only: 192000 bytes at 4 per frame are 48000 frames, at 48000 hertz one second.
    return static_cast<double>(start.dataBytes / start.bytesPerFrame) / start.frequency;
}

} // namespace

std::unique_ptr<Object> AudioClip::FromWavFile(std::string_view path, const std::string& file) {
    auto clip = std::make_unique<AudioClip>();
    // Without a slash rfind gives npos, and npos + 1 is 0: the whole path becomes the name.
    clip->name = path.substr(path.rfind('/') + 1);
    clip->_file = file;
    if (const auto length = LengthByStart(file))
        clip->_length = *length;
    else if (clip->ReadFile())
        clip->_length = clip->_samples->Length();
    else
        return nullptr;
    return clip;
}

bool AudioClip::ReadFile() const {
    // Emptied before anything can fail, so a file that can't be decoded is tried and logged once;
    // Samples() then hands out the empty samples.
    const std::string file = std::exchange(_file, {});
    SDL_AudioSpec spec;
    Uint8* data = nullptr;
    Uint32 size = 0;
    if (!SDL_LoadWAV(file.c_str(), &spec, &data, &size)) {
        Log::Error("{0}: {1}", file, SDL_GetError());
        return false;
    }
    AudioSamples samples{.channels = std::min<int>(spec.channels, 2), .frequency = spec.freq};
    SDL_AudioCVT conversion;
    std::vector<Uint8> buffer;
    const int needed = SDL_BuildAudioCVT(&conversion, spec.format, spec.channels, spec.freq, AUDIO_F32SYS,
                                         static_cast<Uint8>(samples.channels), spec.freq);
    if (needed >= 0 && spec.freq > 0) {
        // SDL converts in place and may need len_mult times the room on the way.
        buffer.resize(static_cast<std::size_t>(size) * static_cast<std::size_t>(conversion.len_mult));
        std::copy_n(data, size, buffer.data());
        conversion.buf = buffer.data();
        conversion.len = static_cast<int>(size);
        // SDL_ConvertAudio sets this anew, but isn't called when the format fits already; the size
        // below then comes from here.
        conversion.len_cvt = conversion.len;
    }
    SDL_FreeWAV(data);
    if (needed < 0 || spec.freq <= 0 || (needed > 0 && SDL_ConvertAudio(&conversion) != 0)) {
        Log::Error("{0}: {1}", file, SDL_GetError());
        return false;
    }
    samples.values.resize(static_cast<std::size_t>(conversion.len_cvt) / sizeof(float));
    std::memcpy(samples.values.data(), buffer.data(), samples.values.size() * sizeof(float));
    _samples = std::make_shared<AudioSamples>(std::move(samples));
    return true;
}

} // namespace Engine
