/*
 * Asks three static render views to show the hero skin, primary weapon and first ability from a
 * season's spawn data, and lets Cleanup release all three. The views are used unchecked, so they
 * have to be assigned before either method is called.
 */
#include "ui/battle/ZombieModeLoadoutPreset.h"

#include "content/battle/ZombieModeData.h"
#include "engine/reflect/Reflect.h"
#include "ui/preview/RenderViews.h"

namespace Game::UI {

REFLECT(ZombieModeLoadoutPreset, Engine::Component, FIELD(_heroSkinRawImage), FIELD(_weaponRawImage),
        FIELD(_abilityRawImage))

void ZombieModeLoadoutPreset::UpdateInfo(const ZombieModeData& season) {
    const CharacterSpawnData& operatorData = season.operatorSpawnData;
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = operatorData.hero.skinId;
    _heroSkinRawImage->Prepare(ERenderSceneType::Static_SingleCharacterDefaultPortrait, hero);
    _weaponRawImage->Prepare(ERenderSceneType::Static_SingleWeaponDefault,
                             RenderWeaponDisplayData{.id = operatorData.primaryWeapon.id.Value()});
    // The ability goes through the same scene type as the weapon; isAbility is what marks its id
    // as an ability's.
    _abilityRawImage->Prepare(ERenderSceneType::Static_SingleWeaponDefault,
                              RenderWeaponDisplayData{.id = operatorData.firstAbility.id.Value(), .isAbility = true});
}

void ZombieModeLoadoutPreset::Cleanup() {
    for (StaticRenderView* view : {_heroSkinRawImage, _weaponRawImage, _abilityRawImage})
        view->Release();
}

} // namespace Game::UI
