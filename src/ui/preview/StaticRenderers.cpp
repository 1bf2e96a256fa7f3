/*
 * Draws still pictures of operators, weapons, abilities and hats for cards, and skips the work
 * when the data hasn't changed. The SetData methods turn game data into display data, falling back
 * on the account's choices, and pass it to Show, which compares it with the last picture and
 * requests a new one. The first Show also subscribes to the parent screen: closing it releases the
 * picture and sets its data aside, and opening it shows that data again.
 */
#include "ui/preview/StaticRenderers.h"

#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/ui/RectTransform.h"

namespace Game::UI {

REFLECT(StaticOperatorRenderer, Engine::Component, FIELD(_view), FIELD(_sceneType))
REFLECT(StaticWeaponRenderer, Engine::Component, FIELD(_view))
REFLECT(StaticHatRenderer, Engine::Component, FIELD(_view))

template <class TDisplayData>
AsynchronousRawImage& StaticRenderer<TDisplayData>::View() {
    if (!_view)
        _view = this->template GetComponent<AsynchronousRawImage>();
    return *_view;
}

template <class TDisplayData>
void StaticRenderer<TDisplayData>::Show(ERenderSceneType sceneType, const TDisplayData& displayData) {
    // Only the data is compared: the same data with another scene type draws nothing new.
    if (_prevDisplayData == displayData)
        return;
    _prevDisplayData = displayData;
    _prevSceneType = sceneType;
    if (!_renderCaptureWrapper) {
        _renderCaptureWrapper = std::make_unique<StaticRenderCaptureWrapper>(&View());
        // Without a parent screen there is nothing to subscribe to, and the picture stays until
        // Disable or destruction.
        if (auto* screen = this->GetSceneObject().template GetComponentInParent<IViewRoot>()) {
            screen->OnDisableEvent.Add(this, &StaticRenderer::OnScreenClosed);
            screen->OnEnableEvent.Add(this, &StaticRenderer::OnScreenOpened);
        }
    }
    const Engine::Vector2 size = ViewRectTransform().Size();
    _renderCaptureWrapper->RequestStaticRender(sceneType, std::vector{displayData}, static_cast<int>(size.x),
                                               static_cast<int>(size.y));
}

template <class TDisplayData>
void StaticRenderer<TDisplayData>::OnScreenClosed() {
    // Emptying _prevDisplayData lets Show draw the same data again on reopening. A second close
    // finds nothing there and so leaves the data set aside untouched.
    if (std::optional<TDisplayData> shown = std::exchange(_prevDisplayData, std::nullopt)) {
        _closedDisplayData = std::move(shown);
        _renderCaptureWrapper->Release();
    }
}

template <class TDisplayData>
void StaticRenderer<TDisplayData>::OnScreenOpened(const EnableSate&) {
    // Data shown while the screen was closed is newer and wins; the old data is dropped either
    // way.
    if (std::optional<TDisplayData> shown = std::exchange(_closedDisplayData, std::nullopt); shown && !_prevDisplayData)
        Show(_prevSceneType, *shown);
}

void StaticOperatorRenderer::SetData(const HeroData* operatorData, const HeroSkinData* skinData, const HatData* hatData,
                                     bool useAccountHat) {
    if (!operatorData)
        return;
    RenderCharacterDisplayData displayData;
    displayData.character.heroSkinId = skinData ? skinData->HeroSkinId() : operatorData->ActualAccountData().skinId;
    // With useAccountHat false, hatId keeps its default and even a given hatData is ignored.
    if (useAccountHat)
        displayData.character.hatId = hatData ? hatData->HatId() : operatorData->ActualAccountData().hatId;
    Show(_sceneType, displayData);
}

RenderWeaponDisplayData StaticWeaponRenderer::Describe(const WeaponData& weapon, const WeaponSkinData* skin,
                                                       Data::WeaponGeometryId geometryId) {
    const WeaponData::AccountData& owned = weapon.ActualAccountData();
    return {.id = weapon.id,
            .geometryId = geometryId.IsValidValue() ? geometryId : owned.geometryId,
            .skinId = skin ? skin->WeaponSkinId() : owned.skinId,
            .modules = owned.modulesIds};
}

void StaticWeaponRenderer::SetData(const WeaponData* weaponData, const WeaponSkinData* skinData,
                                   Data::WeaponGeometryId geometryId) {
    if (!weaponData)
        return;
    RenderWeaponDisplayData weapon = Describe(*weaponData, skinData, geometryId);
    // Without modules in the data, a change of modules alone doesn't cause a new picture.
    weapon.modules.clear();
    Show(ERenderSceneType::Static_SingleWeaponDefault, weapon);
}

void StaticWeaponRenderer::SetData(const AbilityData& ability) {
    Show(ERenderSceneType::Static_KitSingleAbility, {.id = ability.id, .isAbility = true});
}

void StaticHatRenderer::SetData(const HatData* hatData) {
    if (hatData)
        Show(ERenderSceneType::Static_SingleHatDefault, {hatData->HatId()});
}

// The template's bodies are in this source file, so each display type used elsewhere must be
// instantiated here.
template class StaticRenderer<RenderCharacterDisplayData>;
template class StaticRenderer<RenderWeaponDisplayData>;
template class StaticRenderer<RenderHatDisplayData>;

} // namespace Game::UI
