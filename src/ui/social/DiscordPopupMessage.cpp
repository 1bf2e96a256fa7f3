#include "ui/social/DiscordPopupMessage.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/WebPage.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/teasers/TeasersConfig.h"

namespace Game::UI {

REFLECT(DiscordPopupMessage, SimplePopupMessage, FIELD(_discordButton), FIELD(_url))

namespace {

constexpr std::string_view prefShown = "community_popup_shown"; // once is enough

} // namespace

bool DiscordPopupMessage::HasOccasion() const {
    const int rating = RatingProgressionConfig::Instance().RatingForDiscord();
    return rating > 0 && Account::Instance().MaxReachedRating() >= rating && !PlayerPrefs::HasKey(prefShown);
}

void DiscordPopupMessage::Enable() {
    PlayerPrefs::SetInt(prefShown, 1);
}

void DiscordPopupMessage::OnInit() {
    _discordButton->onClick.Add(this, &DiscordPopupMessage::OnDiscordButtonClick);
}

void DiscordPopupMessage::OnShowRoutineFinish() {
    Report("DiscordPopupShow");
}

void DiscordPopupMessage::OnDiscordButtonClick() {
    Hide(true);
    TeasersConfig::Instance().SetTeaserFeatureUsed(TeasersConfig::Feature::Discord);
    AlertManager::DeactivateAlerts<DiscordAlert>();
    OpenWebPage(_url);
}

} // namespace Game::UI
