#pragma once

#include <memory>

namespace Engine {

class SoundMix;

// Makes the current world's sounds heard while it exists.
class SoundCard {
public:
    // Null when this machine has no sound; the reason is logged.
    static std::unique_ptr<SoundCard> Open();
    ~SoundCard();

    // For as long as nobody steps the world: what goes round would sound on and on.
    void SetPaused(bool value);

private:
    explicit SoundCard(std::shared_ptr<SoundMix> mix) : _mix(std::move(mix)) {}

    std::shared_ptr<SoundMix> _mix;
    unsigned _device = 0;
    bool _isPaused = false;
};

} // namespace Engine
