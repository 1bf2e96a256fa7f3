#pragma once

#include "core/settings/LocalSettings.h"
#include "core/text/Language.h"

#include <string>

// What rows of the settings do beyond changing a value on this device.
namespace Game::UI::OptionsActions {

// Where the device's own language has rules about blood, the player first confirms his age.
void ChangeLanguage(Meta::Language language);
void RedeemPromoCode();
// Whether the player is logged in with such an account. That of the platform also has to be signed in there.
bool IsLinked(LocalSettings::AuthenticationType type);
// Links the account with an e-mail address, or lets go of the one with which this device is logged in.
void ChangeSocialAccount();
void ChangeAppleAccount();
void ChangeEmailAccount();
void EnterMatchmakingString();
void EnterTournamentString();
// Between the nearest regions and those that the player chooses.
void ChangeRegionMode();
void ToggleRegion(const std::string& name);
void ShowGameVersion();
void ClearLocalPrefs();
// Measures the frame rate of a few matches. What it was is written to files.
void LaunchTests();

} // namespace Game::UI::OptionsActions
