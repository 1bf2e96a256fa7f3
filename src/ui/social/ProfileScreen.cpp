/*
 * Runs the profile screen's account button and its info tab, which sums up the player: name,
 * avatar, level, clan, country, fights and rating. Init ties the buttons to dialogs, other screens
 * and requests, and OnDataChanged redraws the tab block by block from Account, Clan and the
 * configs. The Update methods don't depend on one another's results. Two things don't end within
 * the call: a change of country runs as an Operation, and the place in the rating is delivered to
 * a callback.
 */
#include "ui/social/ProfileScreen.h"

#include "account/Account.h"
#include "account/PositionInTopContainer.h"
#include "account/ServiceActions.h"
#include "config/ids/IdExtensions.h"
#include "content/CountryCodes.h"
#include "content/cosmetics/AvatarData.h"
#include "content/look/UIConfig.h"
#include "core/text/Percent.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/device/SystemServices.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "meta/messages/AccountMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/CountryPicker.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/ChangeAvatarPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/AvatarFramePreviewPopup.h"
#include "ui/social/ProfileFigures.h"
#include "ui/social/VostrelinIdDialog.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AvatarFrameVisual.h"

#include <algorithm>

namespace Game::UI {

// Widgets are bound by the names listed here, so a renamed field must be renamed in this list as
// well. The code below uses them without null checks and counts on each being set.
REFLECT(ProfileScreen, AbstractScreen, FIELD(_accountButton))
REFLECT(ProfileInfoTab::ProfileInfoBestWeaponData, Engine::NoBase, FIELD(weaponClass), FIELD(localizationKey),
        FIELD(weaponClassSprite))
REFLECT(ProfileInfoTab, AbstractScreenTab, FIELD(_avatarImage), FIELD(_avatarFrame), FIELD(_framesButton),
        FIELD(_avatarAlertCanvasGroup), FIELD(_changeAvatarButton), FIELD(_playerNameButton),
        FIELD(_copyPublicIdButton), FIELD(_playerNameLabel), FIELD(_publicIdLabel), FIELD(_countryImage),
        FIELD(_countryLabel), FIELD(_countryButton), FIELD(_countryPicker), FIELD(_clanLabel), FIELD(_clanImage),
        FIELD(_levelCircle), FIELD(_levelLabel), FIELD(_killrateValueLabel), FIELD(_totalKillsLabel),
        FIELD(_winrateLabel), FIELD(_winrateBar), FIELD(_totalWinsLabel), FIELD(_bestWeaponImage),
        FIELD(_bestWeaponKillrateLabel), FIELD(_weaponBestWeaponData), FIELD(_metalImage), FIELD(_divisionImage),
        FIELD(_currentRatingLabel), FIELD(_divisionNameLabel), FIELD(_positionInRatingLabel), FIELD(_ratingGroupButton),
        FIELD(_clanGroupButton))

using Engine::Format;

namespace {

// Yields 0 for a whole of zero or less, so a bar stays empty instead of getting an invalid number.
// 30 of 40 gives 0.75. The result isn't capped at 1.
float Share(int part, int whole) {
    return whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0;
}

} // namespace

void ProfileScreen::MandatoryInit() {
    // The dialog is handed over as a function to run after the connection check, not opened
    // directly.
    _accountButton->onClick.Add(this,
                                [] { UIManager::ProcessAfterConnectionCheck(&VostrelinIdDialog::Open, {}, true); });
}

void ProfileInfoTab::Init(AbstractScreen& parentScreen) {
    _playerNameButton->onClick.Add(this, [] { PopupMessages().ShowChangeNameDialogMessage(); });
    _copyPublicIdButton->onClick.Add(this, &ProfileInfoTab::CopyPublicId);
    _framesButton->onClick.Add(this, [] { AvatarFramePreviewPopup::Open(Account::Instance().AvatarCurrent()); });
    _changeAvatarButton->onClick.Add(this, &ChangeAvatarPopup::Open);
    // The code is read when the button is pressed, so the picker opens with the country the player
    // has by then.
    _countryButton->onClick.Add(this, [this] { _countryPicker->Open(Account::Instance().CountryCode()); });
    // The lambda is needed because ChangeCountry takes a second argument, done, which the picker
    // doesn't supply.
    _countryPicker->onSelect.Add(this, [](const std::string& code) { ChangeCountry(code); });
    _ratingGroupButton->onClick.Add(this, [] { UIManager::Instance()->ActivateRatingTablesScreen(1); });
    _clanGroupButton->onClick.Add(this, &ProfileInfoTab::OpenClan);
}

void ProfileInfoTab::Enable(const EnableSate& state) {
    HandleDataChanged();
}

// Does nothing while the tab isn't enabled; Enable asks for a refresh when it is shown.
void ProfileInfoTab::OnDataChanged() {
    if (!Enabled())
        return;
    UpdatePlayer();
    UpdateClan();
    UpdateCountry();
    UpdateFigures();
    UpdateBestWeapon();
    UpdateRatingInfo();
}

// Stands apart from the redraw so that the mark on the avatar can change alone. UpdatePlayer calls
// it too, which keeps the mark right after a full refresh.
void ProfileInfoTab::OnAlertsChanged() {
    _avatarAlertCanvasGroup->SetShown(AlertManager::HasAlertsOfType(AvatarAlert::StaticType));
}

void ProfileInfoTab::UpdatePlayer() {
    const Account& account = Account::Instance();
    _playerNameLabel->SetText(account.FormattedName());
    _publicIdLabel->SetText(account.PublicId());
    _copyPublicIdButton->SetObjectActive(!account.PublicId().empty()); // a server gives it
    // An avatar id without data leaves the former picture and frame in place.
    if (const auto* avatar = AvatarIdExtensions::GetDataOrDefault(account.AvatarCurrent())) {
        _avatarImage->SetSprite(avatar->Icon());
        constexpr int own = -1;
        _avatarFrame->SetData(avatar->frameId, own, own);
    }
    OnAlertsChanged();

    const auto& progression = PlayerProgressionConfig::Instance();
    // start is the experience at which the current level begins. It is set from level, so the
    // order of the two in this line matters.
    const int level = progression.GetLevel(account.Experience()), start = progression.GetExperience(level);
    _levelLabel->SetText(std::to_string(level));
    // Shows the progress within the level, not the total. If the level begins at 1000 and the next
    // at 1500, 1200 experience fill (1200 - 1000) / (1500 - 1000) = 0.4 of the circle. Should the
    // next level not lie higher than this one, Share returns 0 and the circle is empty.
    _levelCircle->SetFillAmount(Share(account.Experience() - start, progression.GetExperience(level + 1) - start));
}

// Without a clan the picture is hidden and the label says so; the clan's info is read only past
// that point. The picture is switched on again here once there is a clan.
void ProfileInfoTab::UpdateClan() {
    const Clan& clan = Clan::Instance();
    _clanImage->SetObjectActive(!clan.IsEmpty());
    if (clan.IsEmpty())
        return _clanLabel->SetText(TextsManager::GetText("player_not_in_clan"));
    const Meta::ClanInfo& info = clan.ClanInfo();
    // An unknown icon id keeps the sprite that was there before, while the name and tag are still
    // updated.
    if (const auto* icon = ClanIconIdExtensions::GetDataOrDefault(info.iconId))
        _clanImage->SetSprite(icon->Sprite());
    _clanLabel->SetText(
        ClansConfig::FormatClanName(info.name, info.tag, ClansConfig::Instance().GetTagColor(info.tagColor)));
}

void ProfileInfoTab::UpdateCountry() {
    const std::string& own = Account::Instance().CountryCode();
    // A player without a country code is looked up under NoCountry, so that this case can have a
    // flag and a name of its own.
    const std::string_view code = own.empty() ? CountryCodes::NoCountry : own;
    const CountryCodes::LocalizationData* country = CountryCodes::Instance().FindByCode(code);
    // A code that isn't found gives a null flag and an empty label, so nothing of the former
    // country is left in the text.
    _countryImage->Show(country ? country->flagSprite : nullptr);
    _countryLabel->SetText(country ? Utils::StringUtils::ToUpper(CountryCodes::Instance().GetName(code)) : "");
}

// Copies the id as the account holds it and then tells the player. UpdatePlayer hides the button
// while the id is empty, so there is something to copy when it's pressed.
void ProfileInfoTab::CopyPublicId() {
    Engine::SystemServices::Current().SetClipboardText(Account::Instance().PublicId());
    Explain("profile_public_id_popup")();
}

// Choosing the country the player already has ends here without a request, and done isn't called
// then. A caller mustn't wait for done as a sign that the choice was handled.
void ProfileInfoTab::ChangeCountry(const std::string& code, const Engine::Action<>& done) {
    if (CountryCodes::IsSame(code, Account::Instance().CountryCode()))
        return;
    // In test mode the code is written straight to the account; otherwise the request goes through
    // ServiceActions. Both lambdas hold their own copy of the code, since the reference may not
    // outlive the call. The done inside Run's lambda is the one Operation passes in, not the
    // parameter of this method.
    Operation<Meta::UpdateCountryCodeRequest>{.inTestMode = [code] { Account::Instance().SetCountryCode(code); },
                                              .waiting = "popup_message_changing_country",
                                              .done = done}
        .Run([code](auto done, auto refused) { ServiceActions::Instance().UpdateCountryCode(code, done, refused); });
}

void ProfileInfoTab::UpdateFigures() {
    const Account& account = Account::Instance();
    // Goes through the format even for 0, so a player without deaths sees "0.0" here, where the
    // list of figures has a plain "0".
    _killrateValueLabel->SetText(
        TextsManager::Format("{0:0.0}", KillsPerDeath(account.TotalKills(), account.TotalDeaths())));
    _totalKillsLabel->SetText(TextsManager::GetTextFormat(
        "profile_kills_total_format", UIConfig::FormatValueWithCurrencyDelimiter(account.TotalKills())));
    // One share feeds both the text and the bar: 45 wins in 80 matches are 0.5625, written as 56
    // and drawn as 0.5625 of the bar. Without matches both show 0.
    const float won = Share(account.WinsCount(), account.MatchesCount());
    _winrateLabel->SetText(Percent(Format("{0:0}", won * 100)));
    _winrateBar->SetFillAmount(won);
    _totalWinsLabel->SetText(TextsManager::GetTextFormat(
        "profile_wins_total_format", UIConfig::FormatValueWithCurrencyDelimiter(account.WinsCount())));
}

// Picks the weapon class with the most kills. The list mustn't be empty, as front() is taken
// unchecked. The result refers into the list, so it is valid only while the list lives and isn't
// changed.
const ProfileInfoTab::ProfileInfoBestWeaponData&
ProfileInfoTab::ProfileInfoBestWeaponData::Best(const std::vector<ProfileInfoBestWeaponData>& weapons) {
    const Account& account = Account::Instance();
    const ProfileInfoBestWeaponData* best = &weapons.front();
    // With >= the later of two equals wins: kills of 5, 9 and 9 give the third entry, and a player
    // with no kills gets the last one. The order of the list thus decides ties.
    for (const ProfileInfoBestWeaponData& data : weapons)
        if (account.GetWeaponAllKills(data.weaponClass) >= account.GetWeaponAllKills(best->weaponClass))
            best = &data;
    return *best;
}

void ProfileInfoTab::UpdateBestWeapon() {
    const Account& account = Account::Instance();
    const ProfileInfoBestWeaponData& best = ProfileInfoBestWeaponData::Best(_weaponBestWeaponData);
    _bestWeaponImage->SetSprite(best.weaponClassSprite);
    // The class was chosen by GetWeaponAllKills, but its ratio is made from GetWeaponKills and
    // GetWeaponDeaths. The best class therefore needn't be the one with the highest ratio, and
    // with no deaths it shows 0.0.
    const float killRate =
        KillsPerDeath(account.GetWeaponKills(best.weaponClass), account.GetWeaponDeaths(best.weaponClass));
    _bestWeaponKillrateLabel->SetText(
        TextsManager::GetTextFormat(best.localizationKey, TextsManager::Format("{0:0.0}", killRate)));
}

void ProfileInfoTab::UpdateRatingInfo() {
    const int rating = Account::Instance().Rating();
    _currentRatingLabel->SetText(UIConfig::FormatValueWithCurrencyDelimiter(rating));
    // The division follows from the rating alone, and its metal, icon and name are taken from the
    // same set so that they match.
    const auto& division = PlayerProgressionConfig::Instance().GetDivisionIconSet(rating);
    _metalImage->SetMaterial(division.MetalMaterial());
    _divisionImage->SetSprite(division.Icon());
    _divisionNameLabel->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(division.name)));
    // Holds the label until the place is known. It must be set before the request: if the callback
    // ran at once, this line would otherwise wipe out the answer.
    _positionInRatingLabel->SetText("…");
    PositionInTopContainer::GetPositionInRating(
        [label = Engine::Ref(_positionInRatingLabel)](int place) {
            // The answer may come after the label is gone, so it is held by an Engine::Ref and
            // checked first. A place of 0 or less isn't a position and is shown as a dash.
            if (label)
                label->SetText(place > 0
                                   ? TextsManager::GetTextFormat("profile_position_in_rating",
                                                                 UIConfig::FormatValueWithCurrencyDelimiter(place))
                                   : "–");
        },
        {}, false);
}

void ProfileInfoTab::OpenClan() {
    UIManager& ui = *UIManager::Instance();
    // The required progression is checked before membership, so a player below it gets the notice
    // even if they have a clan.
    if (!Clan::IsAvailableByPlayerProgression())
        return ui.ShowScreenNotAvailable("clan_screen", Clan::RequiredPlayerProgression());
    if (Clan::Instance().IsEmpty())
        ui.ActivateEmptyClanScreen();
    else
        ui.ActivateClanScreen();
}

} // namespace Game::UI
