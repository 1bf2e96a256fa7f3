/*
 * Runs the longer actions behind the settings rows: free functions that check the connection where
 * a server is needed, ask the player through the shared dialog and finish in callbacks. The code
 * prompts share AskForCode, which holds back empty input. Social and Apple linking share
 * ChangeLink, which sets the login type to None during a try and keeps the former one in
 * LinkBefore(), so that a failed try can put it back. Region changes end in SendRegions, whose
 * message stays until the request reports back.
 */
#include "ui/options/OptionsActions.h"

#include "account/Account.h"
#include "account/PlayerLocal.h"
#include "analytics/AnalyticsManager.h"
#include "config/settings/VersionsConfig.h"
#include "content/look/CensorshipManager.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/device/SystemServices.h"
#include "engine/world/Application.h"
#include "guide/Operation.h"
#include "meta/ServerConnectionMain.h"
#include "progression/Tournament.h"
#include "session/ClientManager.h"
#include "session/RegionPrioritiesConfig.h"
#include "shop/PurchaseHelper.h"
#include "social/Group.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/MergeAccount.h"
#include "ui/social/VostrelinIdDialog.h"
#ifndef RELEASE_VERSION
#include "devtools/testing/TestsLauncher.h"
#include "engine/assets/Assets.h"
#endif

namespace Game::UI::OptionsActions {

namespace {

// What the player entered last, offered to him again.
struct Codes {
    std::string matchmaking, tournament;
};
// The handle is const, but what it leads to is written. A code is stored here before it is used,
// so it is offered again even if the search for it fails.
const PlayerLocal<Codes> codes;

// Opens a dialog with a text field that starts with last and takes at most limit characters. The
// lambdas hold copies of last and onEntered, since the references may be gone when the player
// confirms. Of messageKey they copy the view alone, so its characters must outlive the dialog; the
// callers pass string literals.
void AskForCode(std::string_view messageKey, const std::string& last, int limit,
                const Engine::Action<const std::string&>& onEntered) {
    if (UIManager::Instance()->TryToShowConnectionWarning()) // before he types it in vain
        return;
    // What holds for his squad, such as that it doesn't play against itself, stands out once he has one.
    const UIConfig& look = UIConfig::Instance();
    const std::string squadColor = Group::Instance().IsGroupActive() ? look.GoldColorHex() : look.WhiteColorHex();
    Popups().ShowDialogMessage({.message = TextsManager::GetTextFormat(messageKey, squadColor),
                                .confirm = {{.label = TextsManager::GetText("game_ok"),
                                             .onEntered =
                                                 [=](const std::string& code) {
                                                     // The message for an empty entry gets a callback
                                                     // that opens this dialog again with the same
                                                     // arguments, so onEntered can count on at least one
                                                     // character.
                                                     if (code.empty())
                                                         PopupMessages().ShowEmptyInputFieldMessage(
                                                             [=] { AskForCode(messageKey, last, limit, onEntered); });
                                                     else
                                                         onEntered(code);
                                                 }}},
                                .cancel = {{}},
                                .entry = {{.defaultText = last, .charsLimit = limit}}});
}

// Hands itself to ActivateCode as the last callback, which brings the dialog back with the typed
// text still in it, ready to be corrected.
void AskForPromoCode(const std::string& mistyped) {
    AskForCode("dialog_message_enter_promocode", mistyped, 30, [](const std::string& code) {
        PromoCodeActivator::ActivateCode(code, {}, [code] { AskForPromoCode(code); });
    });
}

} // namespace

void ChangeLanguage(Meta::Language language) {
    LocalSettings& settings = LocalSettings::Instance();
    const auto showsAll = [](Meta::Language shown) {
        return CensorshipManager::GetCensoredContent(shown) == CensorshipManager::ContentType::None;
    };
    if (showsAll(settings.Language())) // he has seen it, so nobody asks him on the way back
        CensorshipManager::OnAgeConfirmationShowed();
    // Has to follow the check above, which may just have marked the question as shown. Example: on
    // the way from an uncensored language to a censored one it is marked first, and then the
    // language changes here without a dialog.
    if (!showsAll(language) || !CensorshipManager::ShouldShowAgeConfirmation())
        return settings.SetLanguage(language);
    Popups().ShowDialogMessage({.message = TextsManager::GetText("dialog_language_change_age_confirmation"),
                                .confirm = {{.onClick =
                                                 [language] {
                                                     LocalSettings::Instance().SetLanguage(language);
                                                     CensorshipManager::OnAgeConfirmationShowed();
                                                     Popups().HideDialogMessage();
                                                 }}},
                                .cancel = {{}}});
}

void RedeemPromoCode() {
    AskForPromoCode("");
}

bool IsLinked(LocalSettings::AuthenticationType type) {
    using enum LocalSettings::AuthenticationType;
    if (LocalSettings::Instance().AuthType() != type)
        return false;
    // The stored type is checked against a second source where there is one. A Social login
    // without a user id from the platform counts as not linked, while AppleId rests on the stored
    // type alone.
    return type == Social        ? !Engine::SystemServices::Current().SocialUserId().empty()
           : type == VostrelinId ? Account::Instance().EmailRegistered() // somebody else may play on this device now
                                 : true;
}

namespace {

using AuthType = LocalSettings::AuthenticationType;

// Who is signed in lets go of it; otherwise the account is linked anew.
void ChangeLink(AuthType type, void (*link)(Meta::ServerConnection&)) {
    UIManager::ProcessAfterConnectionCheck(
        [type, link] {
            LocalSettings& settings = LocalSettings::Instance();
            if (IsLinked(type))
                return settings.SetAuthType(AuthType::Local);
            // None marks a try under way, so a second tap must not overwrite what is remembered.
            // Example: a player linked by VostrelinId taps Apple; LinkBefore() becomes VostrelinId
            // and the type None. Tapping again finds None and leaves VostrelinId in place. A type
            // that is stored but no longer linked is remembered as Local.
            if (const AuthType now = settings.AuthType(); now != AuthType::None) // no other try is still under way
                Meta::ServerConnectionMain::LinkBefore() = IsLinked(now) ? now : AuthType::Local;
            settings.SetAuthType(AuthType::None);
            if (Meta::ServerConnection* connection = Meta::ServerConnection::Instance())
                link(*connection);
        },
        {}, true);
}

} // namespace

void ChangeSocialAccount() {
    ChangeLink(AuthType::Social, [](Meta::ServerConnection& connection) {
        connection.ForgetLastAuthedSocialId();
        connection.SocialAuth();
        // With a platform user at hand the type stays None while the waiting message is up; Social
        // isn't set here.
        if (!Engine::SystemServices::Current().SocialUserId().empty())
            return AwaitAnswers("dialog_message_performing_operation");
        // Nobody is signed in on the platform. If AppleId was linked before, it is put back; if it
        // was Local, the type stays None and the try remains open.
        const AuthType before = Meta::ServerConnectionMain::LinkBefore();
        if (before != AuthType::Local) // whoever isn't signed in at all is linked as soon as the phone knows him
            LocalSettings::Instance().SetAuthType(before);
        // Only the system's own settings lead into the Game Center.
        if (Engine::Device::Info().platform == Engine::Platform::IPhone)
            Explain("screen_social_gamecenter_advice")();
    });
}

void ChangeAppleAccount() {
    ChangeLink(AuthType::AppleId, [](Meta::ServerConnection&) {
        Engine::SystemServices::Current().SignInWithApple([](bool isSignedIn) {
            Meta::ServerConnection* connection = Meta::ServerConnection::Instance();
            LocalSettings& settings = LocalSettings::Instance();
            // Without a connection even a successful sign-in can't be passed on, so it is treated
            // like a failed one.
            if (isSignedIn && connection) {
                connection->AppleSignIn();
                return AwaitAnswers("dialog_message_performing_operation");
            }
            if (settings.AuthType() == AuthType::None) // his last try may have succeeded meanwhile
                settings.SetAuthType(Meta::ServerConnectionMain::LinkBefore());
        });
    });
}

// Doesn't go through ChangeLink: opening the dialog leaves the login type and LinkBefore() as they
// are, so nothing has to be restored here.
void ChangeEmailAccount() {
    UIManager::ProcessAfterConnectionCheck(
        [] {
            if (IsLinked(AuthType::VostrelinId))
                LocalSettings::Instance().SetAuthType(AuthType::Local);
            else
                VostrelinIdDialog::Open();
        },
        {}, true);
}

void EnterMatchmakingString() {
    // Also the one by which he followed a mate.
    const ClientManager& session = *ClientManager::Instance();
    // The session's code replaces the stored one if it belongs to a custom match, isn't empty and
    // the stored one hasn't been searched for.
    if (const std::string& last = session.SearchedCode();
        session.MatchType() == Meta::MatchType::Custom && !last.empty() && !session.HasSearchedFor(codes->matchmaking))
        codes->matchmaking = last;
    AskForCode("dialog_message_enter_matchmaking_string", codes->matchmaking, 50, [](const std::string& code) {
        codes->matchmaking = code;
        Popups().HideDialogMessage();
        UIManager::Instance()->PlayButtonClick(Meta::MatchType::Custom, code);
    });
}

void EnterTournamentString() {
    AskForCode("dialog_message_enter_tournament_string", codes->tournament, 50, [](const std::string& code) {
        codes->tournament = code;
        // Takes the place of the entry dialog until one of the two callbacks below runs.
        Popups().ShowPerformingOperationMessage();
        Tournament::GetTournamentMatchSeries(
            code,
            [code](const Meta::TournamentMatchSeries& series) {
                UIManager::Instance()->ActivateTournamentScreen(code, series);
                Popups().HideDialogMessage();
            },
            [] { Popups().ShowDisconnectMessage(); });
    });
}

namespace {

// Sends the whole list of chosen regions and not a difference, so callers pass the list as it
// should be afterwards. The message can't be dismissed, which keeps a second change from being
// sent in the meantime.
void SendRegions(bool turnManual, std::vector<std::string> chosen) {
    Popups().ShowDialogMessage(
        {.message = Utils::StringUtils::ToUpper(TextsManager::GetText("settings_change_playable_region")),
         .useOnShowAudio = false,
         .canBeHided = false});
    RegionPrioritiesConfig::Instance().SendChangeRegionRequest(turnManual, std::move(chosen), [](bool isDone) {
        if (isDone)
            Popups().HideDialogMessage();
        else
            Popups().ShowDisconnectMessage();
    });
}

} // namespace

// Going back to automatic asks nothing, going to manual is confirmed first. Both send an empty
// list; ToggleRegion fills it later.
void ChangeRegionMode() {
    if (UIManager::Instance()->TryToShowConnectionWarning())
        return;
    if (Account::Instance().UseManualMatchmakingRegions())
        return SendRegions(false, {});
    Popups().ShowDialogMessage({.message = TextsManager::GetText("dialog_message_manual_region_selection_warning"),
                                .confirm = {{.onClick =
                                                 [] {
                                                     SendRegions(true, {});
                                                 }}},
                                .cancel = {{}}});
}

void ToggleRegion(const std::string& name) {
    const Account& account = Account::Instance();
    // The mode is checked first, so that a tap in automatic mode doesn't bring up the connection
    // warning.
    if (!account.UseManualMatchmakingRegions() || UIManager::Instance()->TryToShowConnectionWarning())
        return;
    std::vector<std::string> chosen = account.ManualPriorityRegions();
    // Zero removed means that the region wasn't chosen yet, so it is added at the end. Example:
    // with A and B chosen, tapping A leaves B, and tapping C gives A, B, C. Taking out the last
    // one sends an empty list and stays in manual mode.
    if (std::erase(chosen, name) == 0)
        chosen.push_back(name);
    SendRegions(true, std::move(chosen));
}

void ShowGameVersion() {
    Popups().ShowDialogMessage(TextsManager::GetTextFormat("settings_game_version", VersionsConfig::gameVersion));
}

void ClearLocalPrefs() {
    Popups().ShowDialogMessage({.message = TextsManager::GetText("dialog_message_forget_device"),
                                .stake = DialogStake::Loss,
                                .confirm = {{.label = TextsManager::GetText("dialog_message_forget_device_confirm"),
                                             .onClick =
                                                 [] {
                                                     // The order matters: the event is reported while the
                                                     // game still runs, the emptied preferences are
                                                     // saved, and quitting comes last so that it can't
                                                     // cut off the saving.
                                                     Utils::AnalyticsManager::Instance()->OnClearPlayerPrefs();
                                                     Engine::Preferences::DeleteAll();
                                                     Engine::Preferences::Save();
                                                     Engine::Application::Quit();
                                                 }}},
                                .cancel = {{}}});
}

void LaunchTests() {
#ifndef RELEASE_VERSION
    // A collection that can't be loaded gives null, and then nothing starts.
    if (const auto* tests = Engine::Assets::Load<Testing::MatchTestsCollection>("devtools/tests/FrameRate"))
        Testing::TestsLauncher::Instance()->LaunchMultipleTests(*tests);
#endif
}

} // namespace Game::UI::OptionsActions
