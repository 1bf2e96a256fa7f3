/*
 * Registers the clan's icons and flags for reflection and id lookup, checks that an icon which may
 * be censored has a replacement, and takes the default looks from the config of an empty account.
 */
#include "social/clan/ClanLooks.h"

#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Needed.h"
#include "engine/text/Font.h"
#include "progression/ProgressionConfigs.h"

DATA_ID_SOURCE(ClanFlagId, ClanFlagsDataCollection)
DATA_ID_SOURCE(ClanIconId, ClanIconsDataCollection)

namespace Game {

// Only sprite is Needed outright. Whether censoredSprite may be left out depends on censoredType,
// which iconCheck looks at.
REFLECT(ClanIconData, Data::AbstractData, FIELD(rarity), FIELD(sprite, Engine::Needed), FIELD(censoredType),
        FIELD(censoredSprite))
REFLECT(ClanIconsDataCollection, Data::AbstractDataCollection)
REFLECT(ClanFlagData, Data::AbstractData, FIELD(rarity), FIELD(censoredType), FIELD(_spriteAssetReference),
        FIELD(_censoredSpriteAssetReference))
REFLECT(TaggedClanFlagData, ClanFlagData, FIELD(_font), FIELD(_tagColor), FIELD(_position), FIELD(_fontSize),
        FIELD(_labelSize), FIELD(_renderTextureSize, Engine::NoPatch))
REFLECT(ClanFlagsDataCollection, Data::AbstractDataCollection)

namespace {

// The message is set before the outcome is known, so it means something only when the result is
// false. An icon of type None passes without a replacement.
const Data::ContentCheck iconCheck(+[](const ClanIconData& icon, std::string& message) {
    message = "the replacement for a censored icon is missing";
    return icon.censoredType == CensorshipManager::ContentType::None || icon.censoredSprite;
});

} // namespace

Data::AbstractData* ClanIconsDataCollection::DefaultItem() const {
    return GetItem(EmptyAccountConfig::Instance().defaultClanIcon);
}

Data::AbstractData* ClanFlagsDataCollection::DefaultItem() const {
    return GetItem(EmptyAccountConfig::Instance().defaultClanFlag);
}

} // namespace Game
