#pragma once

#include <cstdint>
#include <memory>

namespace Engine {

class SoundMix;

// Makes the current world's sounds heard while it exists.
class SoundCard {
public:
    // Null when this machine can have no sound; the reason is logged. A card may also come later.
    static std::unique_ptr<SoundCard> Open();
    ~SoundCard();

    // To be called in each frame: when the card is gone, as headphones are that were pulled out, another one goes on.
    // So does the first one that comes.
    void KeepUp();

    // For as long as nobody steps the world: what goes round would sound on and on.
    void SetPaused(bool value);

private:
    explicit SoundCard(std::shared_ptr<SoundMix> mix) : _mix(std::move(mix)) {}

    bool OpenDevice();

    std::shared_ptr<SoundMix> _mix;
    unsigned _device = 0;
    std::uint64_t _nextTry = 0;
    bool _isPaused = false;
};

} // namespace Engine
