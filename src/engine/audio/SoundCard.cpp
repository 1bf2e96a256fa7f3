/*
 * Plays a SoundMix on the system's preferred audio device. Open connects the mix to the playing
 * sources even if no device opens, and KeepUp, called again and again, then tries to get one.
 * SDL's callback pulls the frames from the mix.
 */
#include "engine/audio/SoundCard.h"

#include "engine/audio/SoundMix.h"
#include "engine/base/Log.h"
#include "engine/device/Sdl.h"

#include <utility>

namespace Engine {

std::unique_ptr<SoundCard> SoundCard::Open() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        Log::Warning("No sound: {0}", SDL_GetError());
        return nullptr;
    }
    std::unique_ptr<SoundCard> card(new SoundCard(std::make_shared<SoundMix>()));
    if (!card->OpenDevice())
        Log::Warning("No sound: {0}", SDL_GetError());
    SoundMix::Connect(card->_mix);
    return card;
}

// The one that the system prefers now.
bool SoundCard::OpenDevice() {
    SDL_AudioSpec wanted = {};
    wanted.freq = SoundMix::Frequency;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 512;
    wanted.userdata = _mix.get();
    wanted.callback = [](void* mix, Uint8* out, int bytes) {
        // Two floats make a frame: 4096 bytes are 512 frames.
        static_cast<SoundMix*>(mix)->Render(reinterpret_cast<float*>(out), bytes / static_cast<int>(2 * sizeof(float)));
    };
    _device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    // SDL opens devices paused; this starts the new one, or keeps it paused if the card was
    // before.
    if (_device != 0)
        SDL_PauseAudioDevice(_device, _isPaused);
    return _device != 0;
}

void SoundCard::KeepUp() {
    constexpr std::uint64_t pause = 2000; // milliseconds between two tries
    // SDL reports the number 0 as stopped too, so this covers a device that never opened as well
    // as a lost one.
    if (SDL_GetAudioDeviceStatus(_device) != SDL_AUDIO_STOPPED || SDL_GetTicks64() < _nextTry)
        return;
    _nextTry = SDL_GetTicks64() + pause;
    if (SDL_GetNumAudioDevices(0) == 0) // trying all the same, some systems complain each time
        return;
    SDL_CloseAudioDevice(_device);
    OpenDevice();
}

SoundCard::~SoundCard() {
    // The callback holds a bare pointer to the mix, so the device must close before _mix is
    // released.
    if (_device)
        SDL_CloseAudioDevice(_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundCard::SetPaused(bool value) {
    if (std::exchange(_isPaused, value) != value)
        SDL_PauseAudioDevice(_device, value);
}

} // namespace Engine
