#include "ui/widgets/images/AvatarView.h"

#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "content/looks/AvatarData.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "progression/ProgressionConfigs.h"
#include "session/MatchInfo.h"
#include "ui/widgets/images/AvatarFrameVisual.h"

namespace Game::UI {

REFLECT(AvatarView, Engine::Component, FIELD(_avatarImage), FIELD(_rarityBorder), FIELD(frameView))

Data::AvatarId AvatarView::Avatar() const {
    return _avatar.IsValidValue() ? _avatar : EmptyAccountConfig::Instance()->defaultAvatar;
}

void AvatarView::SetColor(const Engine::Color& color) {
    _avatarImage->SetColor(color);
}

void AvatarView::SetData(const PlayerData& player) {
    SetData(Data::AvatarId(player.AvatarId), player.AvatarFrameLevel, player.AvatarFrameGrade);
}

void AvatarView::SetData(Data::AvatarId avatar, int frameLevel, int frameGrade) {
    _avatar = AvatarIdExtensions::GetData(avatar) ? avatar : EmptyAccountConfig::Instance()->defaultAvatar;
    const AvatarData* data = AvatarIdExtensions::GetData(_avatar);
    if (!data)
        return;
    _avatarImage->SetSprite(data->Icon());
    _rarityBorder->SetColor(UIConfig::Instance()->GetRarityColorSet(data->rarity).color);
    Engine::Material* ofFrame = frameView->SetData(data->frameId, frameLevel, frameGrade);
    _avatarImage->SetMaterial(data->fxMaterial ? data->fxMaterial : ofFrame);
}

} // namespace Game::UI
