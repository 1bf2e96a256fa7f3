#include "content/look/CensorshipManager.h"

#include "content/look/CensorshipConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "core/util/PrefsUtils.h"

namespace Game {

namespace {

const CensorshipConfig::Censorship* RuleFor(Meta::Language language) {
    return CensorshipConfig::Instance().GetCensorship(language);
}

} // namespace

CensorshipManager::ContentType CensorshipManager::GetCensoredContent(Meta::Language language) {
    const auto* rule = RuleFor(language);
    return rule ? rule->type : ContentType::None;
}

bool CensorshipManager::IsCensored(ContentType type) {
    const ContentType censored = GetCensoredContent(LocalSettings::Instance().Language());
    return (static_cast<int>(censored) & static_cast<int>(type)) != 0;
}

bool CensorshipManager::ShouldShowAgeConfirmation() {
    return !IsAgeConfirmationAsked() && RuleFor(TextsManager::GetDefaultLanguage());
}

bool CensorshipManager::IsAgeConfirmationAsked() {
    return Utils::PrefsUtils::GetInt(PREF_AGE_CONFIRMATION) == 1;
}

void CensorshipManager::SetIsAgeConfirmationAsked(bool value) {
    Utils::PrefsUtils::SetInt(PREF_AGE_CONFIRMATION, value ? 1 : 0);
}

} // namespace Game
