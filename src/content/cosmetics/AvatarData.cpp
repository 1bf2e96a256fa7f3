#include "content/cosmetics/AvatarData.h"

#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Needed.h"
#include "engine/reflect/RemoteReference.h"
#include "progression/ProgressionConfigs.h"

REMOTE_REFERENCE(Game::UI::AvatarFrameVisual)

DATA_ID_SOURCE(AvatarFrameDataId, AvatarFrameDataCollection)
DATA_ID_SOURCE(AvatarId, AvatarsDataCollection)

namespace Game {

REFLECT(AvatarData, Data::AbstractData, FIELD(rarity), FIELD(isUnique), FIELD(requiredShards), FIELD(censoredType),
        FIELD(icon, Engine::Needed), FIELD(fxMaterial), FIELD(censoredIcon), FIELD(frameId), FIELD(hideIfLocked))
REFLECT(AvatarsDataCollection, Data::AbstractDataCollection)
REFLECT(AvatarFrameData, Data::AbstractData, FIELD(maxLevel, Engine::Needed), FIELD(maxGrade, Engine::Needed),
        FIELD(visualTemplate, Engine::Needed))
REFLECT(AvatarFrameDataCollection, Data::AbstractDataCollection)

Engine::Sprite* AvatarData::Icon() const {
    return CensorshipManager::IsCensored(censoredType) ? censoredIcon : icon;
}

std::string AvatarData::GetFormattedName() const {
    return UIConfig::GetColorizedString(TextsManager::GetText("kitreward_avatar"),
                                        UIConfig::Instance().GetRarityColorSet(rarity).color);
}

Engine::Json AvatarData::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("is_auxiliary", isAuxiliary);
    json.Set("rarity", Utils::StringUtils::ToUnderscoreCase(rarity));
    json.Set("frame_id", frameId.Value());
    json.Set("required_shards", requiredShards);
    json.Set("is_unique", isUnique);
    json.Set("name", name);
    return json;
}

Data::AbstractData* AvatarsDataCollection::DefaultItem() const {
    return GetItem(EmptyAccountConfig::Instance().defaultAvatar);
}

Engine::Json AvatarsDataCollection::ExportData() const {
    return Data::ExportAll(GetItems(), &AvatarData::ExportData);
}

Engine::Json AvatarFrameData::ExportDate() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("max_level", maxLevel);
    return json;
}

Engine::Json AvatarFrameDataCollection::ExportData() const {
    return Data::ExportAll(GetItems(), &AvatarFrameData::ExportDate);
}

namespace {

const Data::ContentCheck avatarCheck(+[](const AvatarData& avatar, std::string& message) {
    message = "the replacement for a censored icon is missing";
    return avatar.ValidateCensoredIcon();
});

const Data::ContentCheck someAvatar(+[](const AvatarsDataCollection& avatars, std::string& message) {
    message = "everybody needs an avatar";
    return !avatars.GetItems().empty();
});

const Data::ServerCopy avatarsCopy("avatars", Data::Export<AvatarsDataCollection>);
const Data::ServerCopy framesCopy("avatar_frames", Data::Export<AvatarFrameDataCollection>);

} // namespace

} // namespace Game
