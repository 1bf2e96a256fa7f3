#pragma once

#include "core/text/Language.h"

#include <cstdint>

namespace Game {

// Some markets don't allow blood or skulls to be shown. Who chooses a picture or an effect asks here first.
class CensorshipManager {
public:
    // Flags.
    enum class ContentType : std::uint8_t { None = 0, Blood = 1, Skull = 2 };

    static constexpr const char* PREF_AGE_CONFIRMATION = "pref_age_confirmation";

    static ContentType GetCensoredContent(Meta::Language language);
    // Whether any of the kinds is censored for the language that the player uses.
    static bool IsCensored(ContentType type);

    // The confirmation of the player's age is asked for once in the life of an installation, and only where the default
    // language has an entry, whichever language the player uses.
    static bool ShouldShowAgeConfirmation();
    static bool IsAgeConfirmationAsked();
    static void SetIsAgeConfirmationAsked(bool value);
    static void OnAgeConfirmationShowed() { SetIsAgeConfirmationAsked(true); }
};

} // namespace Game
