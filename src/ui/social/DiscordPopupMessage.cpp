/*
 * Invites the player to the community. HasOccasion decides from the rating limit and a stored key;
 * Enable sets that key, and a press on the button hides the popup and settles the teaser and the
 * alert as well. The static methods let other code use the same limit, its wording and the same
 * key.
 */
#include "ui/social/DiscordPopupMessage.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/IPopups.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/teasers/TeasersConfig.h"

namespace Game::UI {

REFLECT(DiscordPopupMessage, SimplePopupMessage, FIELD(_discordButton))

namespace {

constexpr std::string_view prefShown = "community_popup_shown"; // once is enough

} // namespace

bool DiscordPopupMessage::IsCommunityLocked() {
    // The highest rating reached counts, so a later fall doesn't lock the community again. With a
    // limit of 300, 299 is locked and 300 is open.
    return Account::Instance().MaxReachedRating() < RatingProgressionConfig::Instance().RatingForDiscord();
}

std::string DiscordPopupMessage::CommunityCondition() {
    return TextsManager::GetTextFormat(
        "dialog_message_screen_rating_dependency",
        UIConfig::FormatValueWithCurrencyDelimiter(RatingProgressionConfig::Instance().RatingForDiscord()),
        UIConfig::Instance().GoldColorHex());
}

void DiscordPopupMessage::TellCommunityCondition() {
    const std::string name = TextsManager::GetText("feedback_community");
    Popups().ShowDialogMessage(TextsManager::GetTextFormat("screen_name", name, UIConfig::Instance().GoldColorHex()) +
                               "\n" + CommunityCondition());
}

void DiscordPopupMessage::MarkCommunityAsFound() {
    PlayerPrefs::SetInt(prefShown, 1);
    TeasersConfig::Instance().SetTeaserFeatureUsed(TeasersConfig::Feature::Discord);
    AlertManager::DeactivateAlerts<DiscordAlert>();
}

bool DiscordPopupMessage::HasOccasion() const {
    // A limit of 0 locks out nobody who has a rating, so it is tested apart: the popup then has no
    // occasion at all.
    return RatingProgressionConfig::Instance().RatingForDiscord() > 0 && !IsCommunityLocked() &&
           !PlayerPrefs::HasKey(prefShown);
}

void DiscordPopupMessage::Enable() {
    // Set on showing and not on the press, so a player who just closes the popup isn't invited
    // again.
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
    MarkCommunityAsFound();
}

} // namespace Game::UI
