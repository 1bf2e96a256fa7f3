#include "content/cosmetics/HeroSkinData.h"

#include "characters/visual/MaterialAnimation.h"
#include "characters/visual/ModelParts.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/assets/OnlySeen.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/SceneObject.h"
#include "progression/ProgressionConfigs.h"

#include <algorithm>

DATA_ID_SOURCE(HeroSkinId, HeroSkinsDataCollection)

namespace Game {

REFLECT(CharacterHeroSkinData::StaticAccessory, Engine::NoBase, FIELD(type), FIELD(mesh, Engine::OnlySeen),
        FIELD(rootBoneName), FIELD(material, Engine::OnlySeen), FIELD(textureAssetReference))
REFLECT(CharacterHeroSkinData::SkinnedAccessory, Engine::NoBase, FIELD(type), FIELD(mesh, Engine::OnlySeen),
        FIELD(material, Engine::OnlySeen), FIELD(textureAssetReference),
        FIELD(_visualBehaviourTemplate, Engine::OnlySeen))
REFLECT(CharacterHeroSkinData::PickableItemStaticVisual, Engine::NoBase, FIELD(accessory))
REFLECT(CharacterHeroSkinData::PickableItemSkinnedVisual, Engine::NoBase, FIELD(accessory))
REFLECT(CharacterHeroSkinData::Effect, Engine::NoBase, FIELD(objTemplate, Engine::OnlySeen), FIELD(rootBoneName))
REFLECT(CharacterHeroSkinData, Engine::ConfigAsset, FIELD(isAnimated), FIELD(mesh, Engine::OnlySeen),
        FIELD(material, Engine::OnlySeen), FIELD(headType), FIELD(defaultHatId), FIELD(staticAccessories),
        FIELD(skinnedAccessories), FIELD(staticPickableVisuals), FIELD(skinnedPickableVisuals), FIELD(effects),
        FIELD(textureAssetReference, Engine::NoPatch))
REFLECT(HeroSkinData, Data::AbstractData, FIELD(asset, Engine::Needed), FIELD(rarity), FIELD(requiredShards),
        FIELD(hideIfLocked), FIELD(name, Engine::Needed), FIELD(spriteReference), FIELD(overrideLeaderPose),
        FIELD(specialAnimationName), FIELD(specialAnimationProps), FIELD(propTypeMask), FIELD(primaryWeaponId),
        FIELD(primaryWeaponSkinId), FIELD(secondaryWeaponId), FIELD(secondaryWeaponSkinId), FIELD(abilityId))
REFLECT(HeroSkinsDataCollection, Data::AbstractDataCollection)
REFLECT(VisualBehaviourSettings, Engine::NoBase, FIELD(type), FIELD(nonAnimatedSilhouetteMaterial),
        FIELD(silhouetteMaterial), FIELD(silhouetteWeaponMaterial), FIELD(defaultSilhouetteColor), FIELD(enableTime),
        FIELD(disableTime), FIELD(outlineExtrusionAmount), FIELD(outlineExtrusionTime), FIELD(aimColor),
        FIELD(colorLerpTime))
REFLECT(CharacterVisualsConfig, Engine::ConfigAsset, FIELD(visualBehaviourSettings), FIELD(invisibilityAnimation),
        FIELD(smokeVisibilityAnimation), FIELD(vest, Engine::NoPatch), FIELD(hands, Engine::NoPatch))

bool CharacterHeroSkinData::HasBag() const {
    constexpr int bag = 3; // a value without a name in the list of items
    return std::any_of(skinnedAccessories.begin(), skinnedAccessories.end(),
                       [](const SkinnedAccessory& accessory) { return static_cast<int>(accessory.type) == bag; });
}

bool CharacterHeroSkinData::ValidateMaterial(const Engine::Material* material, std::string& message) {
    const Engine::Texture* texture = material ? material->properties.GetTexture("_MainTex") : nullptr;
    if (!material)
        message = "Material cannot be NULL";
    else if (!texture)
        message = "Material main texture is NULL";
    else if (!texture->name.ends_with("_small"))
        message = "Material main texture does not use small version of a texture";
    else
        return true;
    return false;
}

std::string HeroSkinData::GetFormatedName() const {
    return UIConfig::GetColorizedString(TextsManager::GetText(name),
                                        UIConfig::Instance().GetRarityColorSet(rarity).color);
}

std::string HeroSkinData::GetFullFormatedName() const {
    const auto& heroes = HeroesDataCollection::Instance();
    const HeroData* hero = heroes.GetItem(HeroSkinId());
    if (!hero) {
        Engine::Log::Error("Hero Data is null. Probably skin is not attached to any character");
        return GetFormatedName();
    }
    const std::string skin =
        TextsManager::GetTextFormat("profile_season_reward_operator_skin_format", TextsManager::GetText(name),
                                    UIConfig::GetHexColor(UIConfig::Instance().GetRarityColorSet(rarity).color));
    return TextsManager::GetTextFormat("upgrade_pack_popup_message_no_enough_money", hero->GetFormatedName(false),
                                       skin);
}

bool HeroSkinData::ValidateSpriteReference(const Engine::AssetReference& reference) const {
    if (name.empty() || !reference.RuntimeKeyIsValid())
        return name.empty() && !reference.RuntimeKeyIsValid();
    return !reference.SubObjectName().empty();
}

Data::AbstractData* HeroSkinsDataCollection::DefaultItem() const {
    return GetItem(EmptyAccountConfig::Instance().defaultOperatorSkinId);
}

VisualBehaviourSettings CharacterVisualsConfig::GetSettings(VisualBehaviourType type) const {
    const auto found = std::find_if(visualBehaviourSettings.begin(), visualBehaviourSettings.end(),
                                    [&](const VisualBehaviourSettings& settings) { return settings.type == type; });
    return found == visualBehaviourSettings.end() ? VisualBehaviourSettings() : *found;
}

namespace {

const Data::ContentCheck heroSkinCheck(+[](const HeroSkinData& skin, std::string& message) {
    message = "the skin's name or its icon is missing, or its special animation";
    return skin.ValidateSpriteReference(skin.spriteReference) &&
           skin.ValidateSpecialAnimationName(skin.specialAnimationName);
});
const Data::ContentCheck wearerCheck(+[](const HeroSkinData& skin, std::string& message) {
    message = "no hero can wear it";
    return HeroesDataCollection::Instance().GetItem(skin.HeroSkinId()) != nullptr;
});
const Data::ContentCheck modelCheck(+[](const HeroSkinData& skin, std::string& message) {
    const HeroData* wearer = HeroesDataCollection::Instance().GetItem(skin.HeroSkinId());
    message = "its mesh is missing, or the textureAssetReference with its colours";
    return !wearer || wearer->playableType != HeroData::OperatorPlayableType::Playable ||
           (skin.asset && skin.asset->mesh && skin.asset->textureAssetReference.RuntimeKeyIsValid());
});
const Data::ContentCheck materialCheck(+[](const CharacterHeroSkinData& skin, std::string& message) {
    return CharacterHeroSkinData::ValidateMaterial(skin.material, message);
});

} // namespace

} // namespace Game
