#include "ui/clan/ClanRows.h"

#include "account/Account.h"
#include "content/look/UIConfigSets.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/passes/PassInfo.h"
#include "social/AccountInfoExtensions.h"
#include "social/Friends.h"
#include "social/Group.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"
#include "ui/clan/ClanActions.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/PlayerCardPopup.h"
#include "ui/widgets/images/AvatarView.h"

#include <algorithm>

namespace Game::UI {

using Engine::Format;
using Meta::ClanMemberRole;

REFLECT(RatingLabel, Engine::Component, FIELD(_label), FIELD(_image), FIELD(_backImage))
REFLECT(ClanScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button, Engine::MayBeMissing), FIELD(_positionLabel),
        FIELD(_nameLabel), FIELD(_membersCounterLabel), FIELD(_clanPointsLabel), FIELD(_flagImage), FIELD(_iconImage),
        FIELD(_back), FIELD(_infoGroupRoot), FIELD(_positionWidth), FIELD(_minRating), FIELD(_privateLabel))
REFLECT(ClanInviteScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_fromLabel), FIELD(_clanView))
REFLECT(ClanMemberItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_positionLabel), FIELD(_nameLabel),
        FIELD(_levelLabel), FIELD(_rating), FIELD(_progressPointsLabel), FIELD(_clanPointsLabel),
        FIELD(_clanCurrencyLabel), FIELD(_flagImage), FIELD(_avatarView), FIELD(_roleImage), FIELD(_roleLabel),
        FIELD(_back))

namespace {

Engine::Color ColorOf(bool isLocal) {
    return isLocal ? UIConfig::Instance().goldColor : Engine::Color::White();
}

// Of the pass that runs now.
std::string PassValue(const std::vector<Meta::ClanMember::KeyValue>& values, std::string (*format)(std::int64_t)) {
    const ClanPassInfo* info = Account::Instance().GetClanPassInfo();
    if (!info)
        return {};
    const auto found = std::ranges::find_if(
        values, [&](const Meta::ClanMember::KeyValue& value) { return value.key.Value() == info->passId; });
    return format(found == values.end() ? 0 : static_cast<std::int64_t>(found->value));
}

// By the player's role in his clan.
void AddClanActions(std::vector<FoldoutAction>& actions, const Meta::ClanMember& member) {
    const std::string& id = member.info.playerId;
    const Clan& clan = Clan::Instance();
    const auto may = ClansConfig::Instance().GetPermissionSet(clan.ClanInfo().entryPolicy, clan.Role());
    if (may.changeRole && member.role == ClanMemberRole::Rookie)
        actions.push_back(ClanActions::GetPromoteMemberData(id, ClanMemberRole::Advanced));
    else if (may.changeRole)
        actions.push_back(ClanActions::GetDemoteMemberData(
            id, member.role == ClanMemberRole::Leader ? ClanMemberRole::Advanced : ClanMemberRole::Rookie));
    if (clan.Role() == ClanMemberRole::Leader)
        actions.push_back(ClanActions::GetMakeAPresidentData(id, AccountInfoExtensions::Name(member.info)));
    if (may.kick && member.role > clan.Role())
        actions.push_back(ClanActions::GetKickClanMemberData(id, AccountInfoExtensions::Name(member.info)));
}

std::vector<FoldoutAction> ActionsFor(const ClanMemberData& data) {
    const Meta::ClanMember& member = data.memberInfo;
    const std::string& id = member.info.playerId;
    const std::string name = AccountInfoExtensions::Name(member.info);
    std::vector<FoldoutAction> actions{ClanActions::GetPlayerInfoData(member)};
    if (AccountInfoExtensions::IsLocal(member.info))
        return actions;
    const bool isFriend = Friends::Instance().IsAlreadyFriend(id);
    if (!isFriend)
        actions.push_back(ClanActions::GetAddToFriendData(id, name));
    if (!Group::Instance().IsAlreadyMember(id) && (isFriend || data.isMyClanMember))
        actions.push_back(ClanActions::GetInviteGroupData(id, name));
    if (data.isMyClanMember && !Clan::Instance().IsEmpty())
        AddClanActions(actions, member);
    actions.push_back({TextsManager::GetText("profile_player_card"), FoldoutSign::Profile, [info = member.info] {
                           PlayerCardPopup::Open(info);
                       }});
    return actions;
}

} // namespace

void RatingLabel::Show(int rating, int number) {
    const auto& division = PlayerProgressionConfig::Instance().GetDivisionIconSet(rating);
    _image->Show(division.Icon());
    _backImage->Show(division.iconBack);
    _label->SetText(UIConfig::FormatValueWithCurrencyDelimiter(number));
}

void RatingLabel::SetLimit(int rating) {
    Show(rating, PlayerProgressionConfig::Instance().GetDivisionIconSet(rating).lowerRatingLevel);
}

void ClanScrollItemView::OnInit() {
    if (_button)
        _button->onClick.Add(this, &ClanScrollItemView::OnClick);
}

void ClanScrollItemView::OnDataSet(const ClanItemData* data) {
    const Meta::ClanPreviewInfo& clan = data->clan;
    const bool isMyClan = ClanPreviewInfoExtensions::IsLocal(clan);
    const bool isPrivate = clan.entryPolicy == Meta::ClanEntryPolicy::Private;
    GetSceneObject().name = clan.name;
    _back->SetActive(isMyClan);
    _positionLabel->SetEnabled(data->position != 0);
    _positionLabel->SetText(std::to_string(data->position));
    _infoGroupRoot->SetOffsets({data->position != 0 ? _positionWidth : 0, _infoGroupRoot->OffsetMin().y},
                               _infoGroupRoot->OffsetMax());
    _nameLabel->SetText(ClanPreviewInfoExtensions::GetFormattedName(clan));
    _nameLabel->SetColor(ColorOf(isMyClan));
    _membersCounterLabel->SetText(Format("{0} / {1}", clan.membersCount, clan.capacity));
    _clanPointsLabel->SetText(UIConfig::FormatValueWithCurrencyDelimiter(static_cast<std::int64_t>(clan.clanPoints)));
    _flagImage->Show(ClanPreviewInfoExtensions::GetFlagSprite(clan));
    _iconImage->Show(ClanPreviewInfoExtensions::GetIconSprite(clan));
    _privateLabel->SetActive(isPrivate);
    _minRating->SetObjectActive(!isPrivate);
    _minRating->SetLimit(clan.minRating);
}

void ClanScrollItemView::OnClick() {
    if (UIManager::Instance()->IsBusy())
        return;
    onClick.Raise();
    ClanActions::ViewClan(Data()->clan.clanId, false);
}

void ClanInviteScrollItemView::OnInit() {
    _button->onClick.Add(this, &ClanInviteScrollItemView::OnClick);
}

void ClanInviteScrollItemView::OnDataSet(const Meta::ClanInvite* data) {
    GetSceneObject().name = data->clan.name;
    _fromLabel->SetText(TextsManager::GetTextFormat(
        "clan_screen_invites_from", Format("<color={1}>{0}</color>", AccountInfoExtensions::Name(data->inviter),
                                           UIConfig::Instance().GoldColorHex())));
    _clanView->SetData(std::make_shared<ClanItemData>(data->clan));
}

void ClanInviteScrollItemView::OnCanvasEnabled() {
    _clanView->SetCanvasEnabled(true);
}

void ClanInviteScrollItemView::OnCanvasDisabled() {
    _clanView->SetCanvasEnabled(false);
}

void ClanInviteScrollItemView::OnClick() {
    if (UIManager::Instance()->IsBusy())
        return;
    const std::string& clanId = Data()->clan.clanId;
    const std::string inviter = AccountInfoExtensions::Name(Data()->inviter);
    PopupMessages().ShowFoldoutActionListDialog({ClanActions::GetRespondToClanInviteData(clanId, true, inviter),
                                                 ClanActions::GetRespondToClanInviteData(clanId, false, inviter),
                                                 ClanActions::GetViewClanData(clanId, true)},
                                                ClanPreviewInfoExtensions::GetFormattedName(Data()->clan));
}

void ClanMemberItemView::OnInit() {
    _button->onClick.Add(this, &ClanMemberItemView::OnClick);
}

void ClanMemberItemView::OnDataSet(const ClanMemberData* data) {
    const Meta::ClanMember& member = data->memberInfo;
    const bool isLocal = AccountInfoExtensions::IsLocal(member.info);
    GetSceneObject().name = member.info.name;
    _back->SetActive(isLocal);
    _positionLabel->SetText(std::to_string(data->position));
    _positionLabel->SetColor(ColorOf(isLocal));
    _nameLabel->SetText(AccountInfoExtensions::Name(member.info));
    _nameLabel->SetColor(ColorOf(isLocal));
    _levelLabel->SetText(
        Format("{0} {1}", TextsManager::GetText("gameresults_level"), AccountInfoExtensions::Level(member.info)));
    _rating->SetData(AccountInfoExtensions::Rating(member.info));
    _progressPointsLabel->SetText(
        UIConfig::FormatValueWithCurrencyDelimiter(static_cast<std::int64_t>(member.progressPoints)));
    _clanPointsLabel->SetText(PassValue(member.clanPassPoints, UIConfig::FormatClanPoints));
    _clanCurrencyLabel->SetText(PassValue(member.clanPassCurrency, UIConfig::FormatClanCurrency));
    const CountryCodes::LocalizationData* country = AccountInfoExtensions::LocalizationData(member.info);
    _flagImage->SetObjectActive(country);
    _flagImage->Show(country ? country->flagSprite : nullptr);
    _avatarView->SetData(member.info, true);
    const auto& role = UIConfig::Instance().GetClanMemberRoleSet(member.role);
    _roleImage->Show(role.icon);
    _roleImage->SetColor(role.color);
    _roleLabel->SetText(member.role == ClanMemberRole::Leader     ? TextsManager::GetText("clan_role_leader")
                        : member.role == ClanMemberRole::Advanced ? TextsManager::GetText("clan_role_deputy")
                                                                  : std::string());
    _roleLabel->SetColor(role.color);
}

void ClanMemberItemView::OnClick() {
    if (UIManager::Instance()->IsBusy())
        return;
    onClick.Raise();
    PopupMessages().ShowFoldoutActionListDialog(ActionsFor(*Data()),
                                                AccountInfoExtensions::Name(Data()->memberInfo.info));
}

} // namespace Game::UI
