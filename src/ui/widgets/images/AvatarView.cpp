/*
 * Shows an avatar's picture with its rarity border and frame, and marks whether a player is
 * online. The SetData overloads reduce a match player, an account, an avatar or a bare frame to an
 * avatar id plus frame, level and grade. They store the id in _avatar, and Show then draws from
 * it, so _avatar has to be set before Show is called.
 */
#include "ui/widgets/images/AvatarView.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/look/UIConfig.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "progression/ProgressionConfigs.h"
#include "session/MatchInfo.h"
#include "social/AccountInfoExtensions.h"
#include "ui/widgets/images/AvatarFrameVisual.h"

#include <algorithm>

namespace Game::UI {

REFLECT(AvatarView, Engine::Component, FIELD(_avatarImage), FIELD(_rarityBorder), FIELD(frameView),
        FIELD(_onlineIndicator))
REFLECT(PlayerOnlineIndicator, Engine::Component, FIELD(_onlineImage), FIELD(_offlineImage), FIELD(_exitImage))

PlayerOnlineIndicator::Status PlayerOnlineIndicator::GetProperStatus(bool isActiveMember,
                                                                     Meta::AccountInfo::PlayerStatus status) {
    // Membership is checked first: someone who is no longer active gets Exit whether online or
    // not.
    return !isActiveMember                                      ? Status::Exit
           : status == Meta::AccountInfo::PlayerStatus::Offline ? Status::Offline
                                                                : Status::Online;
}

void PlayerOnlineIndicator::SetData(Status status) {
    // The three conditions exclude each other, so one status never shows two images.
    _onlineImage->SetObjectActive(status == Status::Online);
    _offlineImage->SetObjectActive(status == Status::Offline);
    _exitImage->SetObjectActive(status == Status::Exit);
}

void AvatarView::Awake() {
    // Hidden until SetOnlineStatus asks for it, since most ways of setting an avatar say nothing
    // about presence.
    if (_onlineIndicator)
        _onlineIndicator->SetActive(false);
}

void AvatarView::SetOnlineStatus(bool showIndicator, Meta::AccountInfo::PlayerStatus status) {
    if (!_onlineIndicator)
        return;
    _onlineIndicator->SetActive(showIndicator);
    _onlineIndicator->SetData(status != Meta::AccountInfo::PlayerStatus::Offline);
}

Data::AvatarId AvatarView::Avatar() const {
    // Before any SetData the stored id is invalid, and callers get the default avatar instead.
    return _avatar.IsValidValue() ? _avatar : EmptyAccountConfig::Instance().defaultAvatar;
}

void AvatarView::SetColor(const Engine::Color& color) {
    _avatarImage->SetColor(color);
}

void AvatarView::SetData(const PlayerData& player) {
    SetData(Data::AvatarId(player.AvatarId), player.AvatarFrameLevel, player.AvatarFrameGrade);
}

void AvatarView::SetData(const Meta::AccountInfo& player, bool showIndicator) {
    using Info = AccountInfoExtensions;
    SetData(Info::AvatarId(player), Info::AvatarFrameLevel(player), Info::AvatarFrameGrade(player));
    SetOnlineStatus(showIndicator, player.playerStatus);
}

void AvatarView::SetData(Data::AvatarId avatar, int frameLevel, int frameGrade) {
    // An id without data is replaced by the default, so Avatar() then returns the default and not
    // the id passed in.
    _avatar = AvatarIdExtensions::GetData(avatar) ? avatar : EmptyAccountConfig::Instance().defaultAvatar;
    // The frame comes from the avatar's own data; only its level and grade come from the caller.
    if (const AvatarData* data = AvatarIdExtensions::GetData(_avatar))
        Show(data->frameId, frameLevel, frameGrade);
}

void AvatarView::SetData(Data::AvatarFrameDataId frame, int frameLevel, int frameGrade,
                         const AvatarData* defaultAvatar) {
    const Account& account = Account::Instance();
    const auto hasFrame = [frame](const AvatarData* avatar) {
        return avatar && avatar->frameId == frame;
    };
    const AvatarData* own = AvatarIdExtensions::GetData(account.AvatarCurrent());
    // The starting choice, kept if neither the player's current avatar nor the search below finds
    // one with this frame.
    _avatar = defaultAvatar ? defaultAvatar->AvatarId() : EmptyAccountConfig::Instance().defaultAvatar;
    // The player's current avatar is preferred, which also spares the search through the
    // collection.
    if (hasFrame(own)) {
        _avatar = own->AvatarId();
    } else {
        const auto& avatars = AvatarsDataCollection::Instance().GetItems();
        // The first match in the collection's order is taken, so that order decides between
        // several avatars with the same frame.
        const auto found = std::ranges::find_if(avatars, [&](const AvatarData* avatar) {
            return hasFrame(avatar) && account.IsAvatarUseless(avatar->AvatarId());
        });
        if (found != avatars.end())
            _avatar = (*found)->AvatarId();
    }
    // The frame is passed on its own, because a fallback avatar may belong to another frame.
    Show(frame, frameLevel, frameGrade);
}

void AvatarView::Show(Data::AvatarFrameDataId frame, int frameLevel, int frameGrade) {
    const AvatarData* data = AvatarIdExtensions::GetData(_avatar);
    // Without data everything stays as it was, including the previous picture and frame.
    if (!data)
        return;
    _avatarImage->SetSprite(data->Icon());
    _rarityBorder->SetColor(UIConfig::Instance().GetRarityColorSet(data->rarity).color);
    // Called even if the avatar has its own material, because this call also builds the frame.
    Engine::Material* ofFrame = frameView->SetData(frame, frameLevel, frameGrade);
    // The avatar's own effect wins over the frame's; if both are null, the image gets null and so
    // its usual material.
    _avatarImage->SetMaterial(data->fxMaterial ? data->fxMaterial : ofFrame);
}

} // namespace Game::UI
