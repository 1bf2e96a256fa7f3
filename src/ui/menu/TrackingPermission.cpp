/*
 * Asks for tracking permission on iOS in two ways. One goes back to the previous screen, shows the
 * game's own dialog there and lets its button trigger the system request. The other queues the
 * system request directly for one test group. Both check IsDue before asking, and both end in
 * ShowNativeIdfaRequestDialog.
 */
#include "ui/menu/TrackingPermission.h"

#include "analytics/RewardAnalytics.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "guide/Announcements.h"
#include "platform/QORVManager.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game {

namespace {

bool IsDue() {
    return !LocalSettings::IsIDFAMessageShown() && QORVManager::ShouldShowTrackingAuthorizationDialog();
}

} // namespace

void TrackingPermission::PrepareIDFAPermissionDialog() {
    // The dialog is handed over as a callback, to follow the return to the previous screen.
    UIManager::Instance()->ActivatePreviousScreen(false, true, false, &TrackingPermission::ShowIDFAPermissionDialog);
}

void TrackingPermission::ShowIDFAPermissionDialog() {
    if (!IsDue())
        return;
    UI::PopupMessages().ShowDialogMessage(
        {.message = TextsManager::GetText("dialog_message_ios_permissions_idfa"),
         .ok = {{.label = TextsManager::GetText("dialog_message_ios_permissions_idfa_ok_button"), .onClick = [] {
                     ShowNativeIdfaRequestDialog(true);
                 }}}});
}

void TrackingPermission::ShowNativeIdfaRequestDialog(bool sendRewardAnalytics) {
    UI::PopupMessages().HideDialogMessage();
    QORVManager::RequestTrackingAuthorization();
    // True only when the player came through the game's own dialog; the test group passes false,
    // having had none to close.
    if (sendRewardAnalytics)
        Utils::Analitycs::RewardAnalytics::PopupClosed("", "idfa_permission", "Unknown", 0, false, "None");
}

void ABTestIdfaRequestIos::ActiveTestUpdated(ABTestConfig& config) {
    if (IsDue() && UIManager::HasInstance() &&
        config.HasGroupForTest(Meta::ABTestId::IdfaRequestIos, Meta::ABTestGroup::A))
        Announcements::Tell({.id = "tracking",
                             .rank = Announcement::Rank::Service,
                             .say =
                                 [] {
                                     TrackingPermission::ShowNativeIdfaRequestDialog(false);
                                     return true;
                                 },
                             .isOver =
                                 [] {
                                     // The request can stop being due while the announcement
                                     // waits, for example when the other path has asked meanwhile.
                                     return !IsDue();
                                 }});
}

} // namespace Game
