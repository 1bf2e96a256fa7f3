#include "engine/audio/AudioClip.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <SDL.h>

#include <algorithm>
#include <cstring>

namespace Engine {

REFLECT(AudioClip, Object)

std::unique_ptr<Object> AudioClip::FromWav(std::string_view path, std::string_view bytes) {
    SDL_AudioSpec spec;
    Uint8* data = nullptr;
    Uint32 size = 0;
    if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, &spec, &data, &size)) {
        Log::Error("{0}: {1}", path, SDL_GetError());
        return nullptr;
    }
    AudioSamples samples{.channels = std::min<int>(spec.channels, 2), .frequency = spec.freq};
    SDL_AudioCVT conversion;
    std::vector<Uint8> buffer;
    const int needed = SDL_BuildAudioCVT(&conversion, spec.format, spec.channels, spec.freq, AUDIO_F32SYS,
                                         static_cast<Uint8>(samples.channels), spec.freq);
    if (needed >= 0 && spec.freq > 0) {
        buffer.resize(static_cast<std::size_t>(size) * static_cast<std::size_t>(conversion.len_mult));
        std::copy_n(data, size, buffer.data());
        conversion.buf = buffer.data();
        conversion.len = static_cast<int>(size);
        conversion.len_cvt = conversion.len;
    }
    SDL_FreeWAV(data);
    if (needed < 0 || spec.freq <= 0 || (needed > 0 && SDL_ConvertAudio(&conversion) != 0)) {
        Log::Error("{0}: {1}", path, SDL_GetError());
        return nullptr;
    }
    samples.values.resize(static_cast<std::size_t>(conversion.len_cvt) / sizeof(float));
    std::memcpy(samples.values.data(), buffer.data(), samples.values.size() * sizeof(float));
    auto clip = std::make_unique<AudioClip>(std::move(samples));
    clip->name = path.substr(path.rfind('/') + 1);
    return clip;
}

} // namespace Engine
