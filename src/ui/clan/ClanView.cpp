/*
 * Shows one clan, the player's own or another, with its rules, its sorted members and the buttons
 * that fit the player's standing. SetData keeps a copy of the clan and fills the view from it. The
 * buttons are worked out again when the player's clan or invites change, and go by both that copy
 * and the live Clan. UpdateView has to be called repeatedly for the join button's look to follow
 * time. Disable lets go of the flag and the rows but keeps the copy, with which the next SetData
 * compares.
 */
#include "ui/clan/ClanView.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "progression/PlayerProgressionConfig.h"
#include "social/AccountInfoExtensions.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClansConfig.h"
#include "ui/clan/ClanActions.h"
#include "ui/clan/ClanFlagView.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/FriendsScreen.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/PinnedItemView.h"

#include <algorithm>
#include <tuple>

namespace Game::UI {

using Engine::Format;

REFLECT(ClanView, Engine::Component, FIELD(_clanMissionsButton), FIELD(_clanShopButton), FIELD(_clanPassButton),
        FIELD(_clanSettingsButton), FIELD(_leaveClanButton), FIELD(_inviteToClanButton), FIELD(_joinClanButton),
        FIELD(_minRatingButton), FIELD(_privateButton), FIELD(_clanPointsButton), FIELD(_clanMissionDoublersButton),
        FIELD(_clanMissionsAlert), FIELD(_clanPassAlert), FIELD(_flagView), FIELD(_countryFlagIcon),
        FIELD(_countryLabel), FIELD(_clanIconImage), FIELD(_nameLabel), FIELD(_clanPointsLabel),
        FIELD(_clanPointDoublersLabel), FIELD(_clanMessageLabel), FIELD(_membersCountLabel), FIELD(_minRating),
        FIELD(_clanMembersScrollContent), FIELD(_helperView))

namespace {

constexpr Data::UINavigationNodeId clanMissionsTab(7702); // of the quests

void Show(Engine::Component& part, bool isShown) {
    part.SetObjectActive(isShown);
}

ClansConfig::ClanMemberPermissionSet Permissions() {
    const Clan& clan = Clan::Instance();
    return clan.IsEmpty() ? ClansConfig::ClanMemberPermissionSet()
                          : ClansConfig::Instance().GetPermissionSet(clan.ClanInfo().entryPolicy, clan.Role());
}

// The leader first, then by what they did; equals as the server has them.
std::vector<ClanMemberData> RowsOf(const Meta::ClanInfo& clan, bool isMyClan) {
    std::vector<ClanMemberData> rows;
    // The number given here is the server's order, from 1. It serves the sort below as the last
    // tie-break.
    for (const Meta::ClanMember& member : clan.members)
        rows.push_back({member, isMyClan, static_cast<int>(rows.size()) + 1});
    // Points and rating are taken crosswise so that more comes first: of two with the same role,
    // 80 points stand before 50. Lower role values come before higher ones. The sort itself
    // doesn't keep the order of equals, hence the position at the end.
    std::ranges::sort(rows, [](const ClanMemberData& a, const ClanMemberData& b) {
        const Meta::ClanMember &first = a.memberInfo, &second = b.memberInfo;
        return std::tuple(first.role, second.progressPoints, second.info.rating, a.position) <
               std::tuple(second.role, first.progressPoints, first.info.rating, b.position);
    });
    int position = 0;
    // From here on the position is the rank in the sorted list, no longer the server's order.
    for (ClanMemberData& row : rows)
        row.position = ++position;
    return rows;
}

// Somebody has another role, or is gone.
bool HaveRolesChanged(const Meta::ClanInfo& before, const Meta::ClanInfo& now) {
    // Goes through the earlier members only, so a newcomer alone changes nothing, and an empty
    // earlier list gives false.
    return std::ranges::any_of(before.members, [&](const Meta::ClanMember& member) {
        return std::ranges::none_of(now.members, [&](const Meta::ClanMember& other) {
            return other.info.playerId == member.info.playerId && other.role == member.role;
        });
    });
}

bool IsInvitedBy(const std::string& clanId) {
    return std::ranges::any_of(Clan::Instance().Invites(),
                               [&](const Meta::ClanInvite& invite) { return invite.clan.clanId == clanId; });
}

} // namespace

bool ClanView::HasPermissionForSettings() {
    const auto may = Permissions();
    return may.clanName || may.clanTag || may.clanIcon || may.clanFlag || may.clanMinRating || may.clanEntryPolicy ||
           may.clanMessage || may.clanCountry;
}

void ClanView::Awake() {
    UIManager& screens = *UIManager::Instance();
    _clanMissionsButton->onClick.Add(this, [&screens] { screens.ActivateQuestsScreen(clanMissionsTab); });
    _clanShopButton->onClick.Add(this, [&screens] { screens.ActivateClanShopScreen(); });
    _clanPassButton->onClick.Add(this, [&screens] { screens.ActivateClanPassScreen(); });
    _clanSettingsButton->onClick.Add(this, [&screens] { screens.ActivateClanSettingsScreen(); });
    _inviteToClanButton->onClick.Add(this, [&screens] { screens.Open<FriendsScreen>(true); });
    _leaveClanButton->onClick.Add(this, [] { ClanActions::Leave(); });
    // Obstacle is asked at the press, not when the button is drawn, since the clan or the player's
    // own state may have changed meanwhile.
    _joinClanButton->onClick.Add(this, [this] {
        const std::string_view obstacle = Obstacle();
        obstacle.empty() ? ClanActions::Join(_clanInfo, _byRespond) : Say(obstacle)();
    });
    _minRatingButton->onClick.Add(this, &ClanView::OnMinRatingButtonClick);
    _privateButton->onClick.Add(this, Explain("clan_settings_clan_type_1_description"));
    _clanPointsButton->onClick.Add(this, Explain("clan_points_description"));
    _clanMissionDoublersButton->onClick.Add(this, Explain("clan_currency_doubler_description"));
    Clan::Instance().onInvitesChanged.Add(this, &ClanView::ShowButtons);
    Clan::Instance().onChanged.Add(this, &ClanView::ShowButtons); // he may have joined one on another device
}

void ClanView::SetData(const Meta::ClanInfo& clanInfo, bool isMyClan, bool byRespond) {
    // The open list of what can be done with a member goes by their roles.
    if (HaveRolesChanged(_clanInfo, clanInfo) && dynamic_cast<FoldoutActionListDialog*>(PopupMessages().VisiblePopup()))
        PopupMessages().HideFoldoutActionListDialog();
    // Compared, like the roles above, before _clanInfo is overwritten; afterwards nothing would
    // differ.
    const bool isOther = _clanInfo.clanId != clanInfo.clanId;
    _clanInfo = clanInfo;
    _isMyClan = isMyClan;
    _byRespond = byRespond;
    ShowButtons();
    _minRating->SetLimit(clanInfo.minRating);
    // An unknown country hides the icon and clears its sprite, while the label still takes
    // whatever GetName gives for the code.
    const CountryCodes::LocalizationData* country = CountryCodes::Instance().FindByCode(clanInfo.country);
    _countryFlagIcon->SetObjectActive(country);
    _countryFlagIcon->Show(country ? country->flagSprite : nullptr);
    _countryLabel->SetText(CountryCodes::Instance().GetName(clanInfo.country));
    _flagView->Load(clanInfo.flagId, clanInfo.tag);
    const ClanIconData* icon = ClanIconIdExtensions::GetDataOrDefault(clanInfo.iconId);
    _clanIconImage->SetSprite(icon ? icon->Sprite() : nullptr);
    _nameLabel->SetText(ClansConfig::FormatClanName(clanInfo.name, clanInfo.tag,
                                                    ClansConfig::Instance().GetTagColor(clanInfo.tagColor)));
    _clanPointsLabel->SetText(
        UIConfig::FormatValueWithCurrencyDelimiter(static_cast<std::int64_t>(clanInfo.clanPoints)));
    // The doublers are those of the player's own clan, whichever clan is shown. ShowButtons hides
    // their button for other clans.
    _clanPointDoublersLabel->SetText(UIConfig::FormatValueWithCurrencyDelimiter(Clan::Instance().Doublers()));
    _clanMessageLabel->SetText(ClansConfig::FixString(clanInfo.message));
    _membersCountLabel->SetText(TextsManager::GetTextFormat(
        "clan_screen_members_counter", Format("{0} / {1}", clanInfo.members.size(), clanInfo.capacity)));
    ShowMembers();
    // A refresh of the same clan doesn't reset the scroll, so the player keeps his place in the
    // list.
    if (isOther)
        ShowFirstMembers();
    UpdateAlerts();
}

// The first obstacle found is the one told, so the order matters: a player who has a clan hears of
// that before anything about this one. The texts are literals, so the returned view stays valid.
std::string_view ClanView::Obstacle() const {
    if (!Clan::Instance().IsEmpty()) // meanwhile, on another device
        return "clan_screen_invite_fail_laready_in_clan";
    // An invite opens a private clan, but the checks of room and rating below still apply to it.
    if (!_byRespond && _clanInfo.entryPolicy == Meta::ClanEntryPolicy::Private && !IsInvitedBy(_clanInfo.clanId))
        return "clan_screen_join_clan_fail_clan_private";
    if (_clanInfo.members.size() >= _clanInfo.capacity)
        return "clan_screen_join_clan_fail_clan_is_full";
    // Equal is enough: with a minimum of 1000, a rating of 1000 passes and 999 doesn't.
    return Account::Instance().Rating() < _clanInfo.minRating ? "clan_screen_join_clan_fail_rating" : "";
}

void ClanView::ShowButtons() {
    const bool isPrivate = _clanInfo.entryPolicy == Meta::ClanEntryPolicy::Private;
    Show(*_clanMissionsButton, _isMyClan && Clan::Instance().HasOpenClanMissions());
    Show(*_leaveClanButton, _isMyClan);
    Show(*_clanShopButton, _isMyClan);
    Show(*_clanSettingsButton, _isMyClan && HasPermissionForSettings());
    Show(*_inviteToClanButton, _isMyClan && Permissions().invite);
    // He may have joined this one while the line broke.
    const bool isMember = !Clan::Instance().IsEmpty() && Clan::Instance().ClanInfo().clanId == _clanInfo.clanId;
    // When an invite is being answered, even a player with another clan sees the button, and a
    // press then names the obstacle. Otherwise it takes a player without a clan. Members of this
    // clan don't see it in either case.
    Show(*_joinClanButton, !isMember && (_byRespond || (!_isMyClan && Clan::Instance().IsEmpty())));
    Show(*_clanMissionDoublersButton, _isMyClan && Clan::Instance().Doublers() > 0);
    Show(*_privateButton, isPrivate);
    Show(*_minRatingButton, !isPrivate);
}

void ClanView::ShowMembers() {
    const std::vector<ClanMemberData> rows = RowsOf(_clanInfo, _isMyClan);
    // Looked up after the sort, because the pinned view gets the index in the rows as shown: the
    // third row gives 2. In another clan, or without a row of his own, it gets -1.
    const auto own = std::ranges::find_if(
        rows, [](const ClanMemberData& row) { return AccountInfoExtensions::IsLocal(row.memberInfo.info); });
    _clanMembersScrollContent->SetData(rows);
    _clanMembersScrollContent->UpdateContent();
    _helperView->SetIndex(_isMyClan && own != rows.end() ? static_cast<int>(own - rows.begin()) : -1);
}

void ClanView::ShowFirstMembers() {
    _clanMembersScrollContent->ResetPosition();
}

void ClanView::UpdateAlerts() {
    Show(*_clanPassButton, _isMyClan && Account::Instance().GetClanPassInfo());
    _clanMissionsAlert->SetShown(_isMyClan && !AlertManager::GetAlerts<ClanMissionAlert>().empty(),
                                 FadeUnless(!_isMyClan));
    _clanPassAlert->SetShown(_isMyClan && !AlertManager::GetAlerts<ClanPassAlert>().empty(), FadeUnless(!_isMyClan));
}

void ClanView::UpdateView() {
    // The timeout only dims the button. Obstacle doesn't know of it, so a press meanwhile still
    // goes to ClanActions::Join.
    const bool canJoin = Obstacle().empty() && Clan::JoiningTimeout() == 0;            // which ends while he looks
    _joinClanButton->GetComponent<Engine::CanvasGroup>()->alpha = canJoin ? 1 : 0.45f; // it says why
    _clanMembersScrollContent->UpdateContent();
    _helperView->UpdateView();
}

void ClanView::Disable() {
    _flagView->Unload();
    _clanMembersScrollContent->Cleanup();
    _helperView->SetIndex(-1);
}

void ClanView::OnMinRatingButtonClick() {
    // The popup names the division found by the clan's minimum and shows that division's lower
    // bound, not the clan's exact number.
    const auto& division = PlayerProgressionConfig::Instance().GetDivisionIconSet(_clanInfo.minRating);
    Popups().ShowDialogMessage(Format(
        "{0}\n\n<color={3}>{1} {2}</color>", TextsManager::GetText("clan_settings_min_rating"),
        TextsManager::GetText(division.name), UIConfig::FormatValueWithCurrencyDelimiter(division.lowerRatingLevel),
        UIConfig::Instance().GoldColorHex()));
}

} // namespace Game::UI
