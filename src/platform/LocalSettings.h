#pragma once

#include "engine/base/Event.h"
#include "engine/reflect/Reflected.h"
#include "meta/Language.h"

namespace Game {

// The player's settings on this device. Every change is stored at once.
class LocalSettings {
public:
    REFLECTED_RECORD(LocalSettings)

    static constexpr const char* PREF_KEY = "LocalSettings0.994";

    // Read from the preferences on first use; stored then if there are none yet.
    static LocalSettings& Instance();

    // Raised after a change.
    static Engine::Event<>& OnChanged();

    Meta::Language Language() const { return _language; }
    void SetLanguage(Meta::Language value);

    bool CanRecolorBlood(bool isZombie) const { return true; }

    void Save() const;
    // Saves and tells everyone.
    void Update() const;

private:
    Meta::Language _language = Meta::Language::English;
};

} // namespace Game
