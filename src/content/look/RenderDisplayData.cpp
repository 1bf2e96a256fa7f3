#include "content/look/RenderDisplayData.h"

#include "account/Account.h"
#include "characters/visual/ModelParts.h"
#include "config/ids/IdExtensions.h"
#include "engine/reflect/Reflect.h"

namespace Game::UI {

using Utils::HashHelper;

REFLECT(RenderCharacterDisplayOptions::AnimationDisplayInfo, Engine::NoBase, FIELD(isDynamic),
        FIELD(animationDisplayType), FIELD(customAnimationName), FIELD(animationTiming, Engine::NoPatch),
        FIELD(specialAnimationProps), FIELD(specialAnimationPropsTimings, Engine::NoPatch))
REFLECT(RenderCharacterDisplayOptions, Engine::NoBase, FIELD(animation), FIELD(weaponDisplayFallback),
        FIELD(outlinePresetId))
REFLECT(RenderCharacterDisplayData::CharacterInfo, Engine::NoBase, FIELD(heroSkinId), FIELD(weaponId),
        FIELD(weaponGeometryId), FIELD(weaponSkinId), FIELD(spinedWeaponId), FIELD(spinedWeaponGeometryId),
        FIELD(spinedWeaponSkinId), FIELD(weaponModules), FIELD(spinedWeaponModules), FIELD(firstAbilityId),
        FIELD(secondAbilityId), FIELD(hatId))
REFLECT(RenderCharacterDisplayData, Engine::NoBase, FIELD(character), FIELD(options),
        FIELD(hasOptionalTransformSettings), FIELD(optionalTransformSettings))

namespace {

template <class T>
int HashOfList(const std::vector<T>& list) {
    int hash = HashHelper::NO_HASH;
    for (const T& element : list)
        hash = HashHelper::CombineHashes({hash, HashHelper::CalculateHash(element)});
    return hash;
}

} // namespace

int RenderCharacterDisplayOptions::AnimationDisplayInfo::GetHashCode() const {
    return HashHelper::CombineHashes(
        {HashHelper::CalculateHash(isDynamic, animationDisplayType, customAnimationName, animationTiming),
         HashOfList(specialAnimationProps), HashOfList(specialAnimationPropsTimings)});
}

int RenderCharacterDisplayOptions::GetHashCode() const {
    return HashHelper::CalculateHash(animation, weaponDisplayFallback, outlinePresetId);
}

int RenderCharacterDisplayData::CharacterInfo::GetHashCode() const {
    return HashHelper::CombineHashes(
        {HashHelper::CalculateHash(heroSkinId, weaponId, weaponGeometryId, weaponSkinId, spinedWeaponId,
                                   spinedWeaponGeometryId, spinedWeaponSkinId, firstAbilityId, secondAbilityId),
         HashOfList(weaponModules), HashOfList(spinedWeaponModules)});
}

std::optional<RenderCharacterDisplayData> RenderCharacterDisplayData::WithPresetLooks() const {
    const bool hasSkin = HeroSkinIdExtensions::IsActiveInPresetValue(character.heroSkinId);
    const bool hasHat = HatIdExtensions::IsActiveInPresetValue(character.hatId);
    if (!hasSkin && !hasHat)
        return std::nullopt;
    const Account& account = Account::Instance();
    const Data::HeroId hero = account.GetPresetHero(account.ActivePreset());
    RenderCharacterDisplayData data = *this;
    if (hasSkin)
        data.character.heroSkinId = account.GetSelectedHeroSkin(hero);
    if (hasHat)
        data.character.hatId = account.GetSelectedHeroHat(hero);
    return data;
}

void RenderCharacterDisplayData::SetOptionalTransformSettings(std::vector<UsageContextTransformSettings> settings) {
    optionalTransformSettings = std::move(settings);
    hasOptionalTransformSettings = !optionalTransformSettings.empty();
}

int RenderCharacterDisplayData::GetHashCode() const {
    return HashHelper::CalculateHash(character, options);
}

bool RenderWeaponDisplayData::operator==(const RenderWeaponDisplayData& other) const {
    return id == other.id && geometryId == other.geometryId && skinId == other.skinId && isAbility == other.isAbility &&
           modules == other.modules;
}

int RenderWeaponDisplayData::GetHashCode() const {
    return HashHelper::CombineHashes(
        {HashHelper::CalculateHash(id, geometryId, skinId, isAbility), HashOfList(modules)});
}

} // namespace Game::UI
