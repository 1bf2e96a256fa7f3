#include "engine/audio/SoundCard.h"

#include "engine/audio/SoundMix.h"
#include "engine/base/Log.h"

#include <SDL.h>

#include <utility>

namespace Engine {

std::unique_ptr<SoundCard> SoundCard::Open() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        Log::Warning("No sound: {0}", SDL_GetError());
        return nullptr;
    }
    std::unique_ptr<SoundCard> card(new SoundCard(std::make_shared<SoundMix>()));
    SDL_AudioSpec wanted = {};
    wanted.freq = SoundMix::Frequency;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.userdata = card->_mix.get();
    wanted.callback = [](void* mix, Uint8* out, int bytes) {
        static_cast<SoundMix*>(mix)->Render(reinterpret_cast<float*>(out), bytes / static_cast<int>(2 * sizeof(float)));
    };
    card->_device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (card->_device == 0) {
        Log::Warning("No sound: {0}", SDL_GetError());
        return nullptr;
    }
    SoundMix::Connect(card->_mix);
    SDL_PauseAudioDevice(card->_device, 0);
    return card;
}

SoundCard::~SoundCard() {
    if (_device)
        SDL_CloseAudioDevice(_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundCard::SetPaused(bool value) {
    if (std::exchange(_isPaused, value) != value)
        SDL_PauseAudioDevice(_device, value);
}

} // namespace Engine
