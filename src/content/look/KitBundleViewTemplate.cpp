/*
 * Registers the layout of kit pictures and picks what applies to the place a kit is drawn in.
 * GetSettings gives an element's placement there, DescriptionView the custom description, if one
 * is switched on. A content check refuses a template whose switched-on parts are missing.
 */
#include "content/look/KitBundleViewTemplate.h"

#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/SceneObject.h"

DATA_ID_SOURCE(KitBundleViewTemplateId, KitBundleViewTemplateCollection)

namespace Game {

namespace UI {

REFLECT(VisualElementSettings, Engine::NoBase, FIELD(enabled), FIELD(position), FIELD(flipByX), FIELD(flipByY),
        FIELD(size), FIELD(angle), FIELD(showKit))
REFLECT(KitContentClickBehaviour, Engine::ConfigAsset)
REFLECT(KitBundleViewTemplate::Element, Engine::NoBase, FIELD(type), FIELD(useRandomWeaponSkin),
        FIELD(_useKitSpriteReferences), FIELD(kitBaseSprite), FIELD(kitContentSprite), FIELD(_kitBaseSpriteReference),
        FIELD(_kitContentSpriteReference), FIELD(settings), FIELD(offerSettings), FIELD(bannerSettings),
        FIELD(rewardSettings), FIELD(salePassSettings), FIELD(squareButtonSettings), FIELD(_useCustomSpriteReference),
        FIELD(_customSpriteReference), FIELD(customSprite), FIELD(customSpriteColor), FIELD(sceneObjectTemplate),
        FIELD(valueRewardType), FIELD(valueFontSize), FIELD(useValueOutline), FIELD(valueOutlineColor),
        FIELD(valueOutlineSize))
REFLECT(KitBundleViewTemplate, Data::AbstractData, FIELD(_useCustomOfferBackground),
        FIELD(_customOfferBackgroundSprite), FIELD(_enableCustomDescription), FIELD(_kitDescriptionTemplate),
        FIELD(_offerDescriptionTemplate), FIELD(_bannerDescriptionTemplate), FIELD(_kitContentClickBehaviour),
        FIELD(_viewMode), FIELD(elements))

const VisualElementSettings& KitBundleViewTemplate::Element::GetSettings(VisualDataType place) const {
    switch (place) {
    case VisualDataType::Kit:
        return settings;
    case VisualDataType::Offer:
        return offerSettings;
    case VisualDataType::Banner:
        return bannerSettings;
    case VisualDataType::Reward:
        return rewardSettings;
    case VisualDataType::SalePass:
        return salePassSettings;
    // Serves SquareButton, and would also serve a place added to the enum without a case of its
    // own.
    default:
        return squareButtonSettings;
    }
}

// Null has two causes: custom descriptions are off, or the template chosen for this place isn't
// set. IsComplete asks for just one of the three, so with only the kit's template set, Offer still
// gives null even though the check passes.
const Engine::Component* KitBundleViewTemplate::DescriptionView(VisualDataType place) const {
    if (!_enableCustomDescription)
        return nullptr;
    // Reward, SalePass and SquareButton have no template of their own and share the banner's.
    return place == VisualDataType::Kit     ? _kitDescriptionTemplate
           : place == VisualDataType::Offer ? _offerDescriptionTemplate
                                            : _bannerDescriptionTemplate;
}

namespace {

const Data::ContentCheck descriptionCheck(+[](const KitBundleViewTemplate& look, std::string& message) {
    // Written before the test, so it is filled even when the template passes; the returned value
    // alone tells the outcome. One text covers both the background and the description.
    message = "a description of its own, or a background, is switched on and missing";
    return look.IsComplete();
});

} // namespace

} // namespace UI

// Both the sprite and the reference are registered, but only the reference has a getter.
REFLECT(KitBundleViewTemplateCollection, Data::AbstractDataCollection, FIELD(kitBaseSprite),
        FIELD(_kitBaseSpriteReference))

} // namespace Game
