/*
 * Lets UI views show models as still pictures or live scenes, sized to the image that displays
 * them. A view's Prepare makes a capture wrapper on first need and passes it the scene type,
 * models, size and lighting; Release frees what the wrapper holds but keeps the wrapper for the
 * next Prepare. The hero and weapon views also remember what their live scene was made for, so
 * that an equal request doesn't rebuild it. Live heroes are drawn on every update, while weapons
 * without an animated skin are drawn when their scene has loaded or the screen is resized.
 */
#include "ui/preview/RenderViews.h"

#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/base/Log.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/RectTransform.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/preview/RenderSceneInteractions.h"
#include "ui/preview/TouchInputRegion.h"

namespace Game::UI {

REFLECT(RenderViewBase, Utils::FastBehaviour, FIELD(_usageContext), FIELD(_view))
REFLECT(StaticRenderView, RenderViewBase)
REFLECT(CharactersRenderView, RenderViewBase, FIELD(_touchInputRegion, Engine::MayBeMissing))
REFLECT(WeaponsRenderView, RenderViewBase)

void RenderViewBase::SetUsageContext(UI::UsageContext value) {
    if (value == _usageContext)
        return;
    _usageContext = value;
    // The wrapper was given its context when it was made, so a later value reaches this field but
    // not the wrapper, and the mismatch is logged.
    if (const RenderCaptureWrapper* wrapper = Wrapper())
        Engine::Log::Error("{0} RenderCaptureWrapper was initialized for another usage context. Current: {1}, new: {2}",
                           dynamic_cast<const StaticRenderCaptureWrapper*>(wrapper) ? "Static" : "Dynamic",
                           Engine::EnumName(wrapper->UsageContext()), Engine::EnumName(value));
}

AsynchronousRawImage* RenderViewBase::View() const {
    // Looked up on first use and then kept, so the field can stay unset when the image sits on the
    // same object.
    if (!_view)
        _view = GetComponent<AsynchronousRawImage>();
    return _view;
}

int RenderViewBase::Width() const {
    // The cast drops the fraction: 255.9 becomes 255. These whole numbers are also what Shown
    // compares, so a change within the same pixel doesn't count as a new size.
    return static_cast<int>(View()->GetRectTransform().Size().x);
}

int RenderViewBase::Height() const {
    return static_cast<int>(View()->GetRectTransform().Size().y);
}

void RenderViewBase::RefuseToPrepare(std::string_view displayData) const {
    Engine::Log::Error("Prepare {0} as not implemented in {1}", displayData, GetType().FullName());
}

// The base versions log an error and draw nothing. A view overrides those for the models it can
// show; a call with another kind compiles and ends up here.
void RenderViewBase::Prepare(ERenderSceneType, const std::vector<RenderCharacterDisplayData>&,
                             const RenderSceneLighting*) {
    RefuseToPrepare("RenderCharacterDisplayData");
}

void RenderViewBase::Prepare(ERenderSceneType, const std::vector<RenderWeaponDisplayData>&,
                             const RenderSceneLighting*) {
    RefuseToPrepare("RenderWeaponDisplayData");
}

void RenderViewBase::Prepare(ERenderSceneType, const std::vector<RenderHatDisplayData>&, const RenderSceneLighting*) {
    RefuseToPrepare("RenderHatDisplayData");
}

void RenderViewBase::Prepare(ERenderSceneType, const std::vector<RenderModuleDisplayData>&,
                             const RenderSceneLighting*) {
    RefuseToPrepare("RenderModuleDisplayData");
}

template <class TDisplayData>
void StaticRenderView::Request(ERenderSceneType sceneType, const std::vector<TDisplayData>& displayData,
                               const RenderSceneLighting* lightingOverrideTemplate) {
    // Image and usage context are fixed at the first request; later requests reuse the wrapper
    // with new models and sizes.
    if (!_staticRenderCaptureWrapper)
        _staticRenderCaptureWrapper = std::make_unique<StaticRenderCaptureWrapper>(View(), UsageContext());
    _staticRenderCaptureWrapper->RequestStaticRender(sceneType, displayData, Width(), Height(),
                                                     lightingOverrideTemplate);
}

void StaticRenderView::Release() {
    if (_staticRenderCaptureWrapper)
        _staticRenderCaptureWrapper->Release();
}

void CharactersRenderView::Prepare(ERenderSceneType sceneType,
                                   const std::vector<RenderCharacterDisplayData>& characters,
                                   const RenderSceneLighting* lightingOverrideTemplate) {
    // Comes before the early return, since Release disables the view and an unchanged scene still
    // needs its updates.
    SetEnabled(true);
    _isSceneDynamic = ERenderSceneTypeExtension::IsDynamic(sceneType);
    const Shown<RenderCharacterDisplayData> shown{sceneType, characters, lightingOverrideTemplate, Width(), Height()};
    // Equal parameters aren't enough: _shown outlives Release, so the wrapper must confirm that
    // its scene is still prepared. Lighting is compared by address. Going from 300 by 400 to 300
    // by 401 makes a new scene, and a static type is requested anew each time.
    const bool isThere = _isSceneDynamic && _dynamicRenderCaptureWrapper &&
                         _dynamicRenderCaptureWrapper->IsScenePrepared() && shown == _shown;
    if (isThere)
        return;
    _shown = shown;
    if (_isSceneDynamic) {
        if (!_dynamicRenderCaptureWrapper)
            _dynamicRenderCaptureWrapper =
                std::make_unique<DynamicCharactersRenderCaptureWrapper>(View(), UsageContext());
        // The optional holds a value whose showFlag is false, which differs from leaving it empty.
        const RenderSceneParams alone{.flag = RenderSceneParams::FlagSceneParams{}};
        _dynamicRenderCaptureWrapper->PrepareDynamicScene(sceneType, characters, Width(), Height(), alone,
                                                          lightingOverrideTemplate);
        // The rotation controller is looked up by scene type and may be missing, hence the
        // separate check before it is enabled.
        if (_touchInputRegion)
            _rotation = RenderCaptureManager::Instance()
                            ->GetSceneInteractionsController<RenderSceneInteractionsCharacterRotate>(sceneType);
        if (_rotation)
            _rotation->Enable(_touchInputRegion, false);
        return;
    }
    if (!_staticRenderCaptureWrapper)
        _staticRenderCaptureWrapper = std::make_unique<StaticRenderCaptureWrapper>(View(), UsageContext());
    _staticRenderCaptureWrapper->RequestStaticRender(sceneType, characters, Width(), Height(),
                                                     lightingOverrideTemplate);
}

const RenderCaptureWrapper* CharactersRenderView::Wrapper() const {
    // A view that has shown both kinds owns both wrappers; the static one is then the answer,
    // whichever was used last.
    if (_staticRenderCaptureWrapper)
        return _staticRenderCaptureWrapper.get();
    return _dynamicRenderCaptureWrapper.get();
}

CharactersRenderSceneDisplayController* CharactersRenderView::DisplayController() const {
    return _dynamicRenderCaptureWrapper ? _dynamicRenderCaptureWrapper->RenderSceneCharacterDisplayController()
                                        : nullptr;
}

void CharactersRenderView::OnUpdateEvent() {
    // No null check is needed: Prepare leaves the flag true only once the dynamic wrapper exists,
    // and Release clears it.
    if (_isSceneDynamic)
        _dynamicRenderCaptureWrapper->RequestDynamicRender();
}

void CharactersRenderView::Release() {
    SetEnabled(false);
    if (_rotation)
        _rotation->Disable(true);
    _isSceneDynamic = false;
    if (_staticRenderCaptureWrapper)
        _staticRenderCaptureWrapper->Release();
    if (_dynamicRenderCaptureWrapper)
        _dynamicRenderCaptureWrapper->Release();
}

void WeaponsRenderView::Prepare(ERenderSceneType sceneType, const std::vector<RenderWeaponDisplayData>& weapons,
                                const RenderSceneLighting* lightingOverrideTemplate) {
    // Refused before anything is touched, so weapons already on display stay as they are.
    if (!ERenderSceneTypeExtension::IsDynamic(sceneType)) {
        Engine::Log::Error("WeaponsRenderView is designed to work with dinamic render scenes only. Static scenes are "
                           "not supported!");
        return;
    }
    if (!_renderCaptureWrapper) {
        _renderCaptureWrapper = std::make_unique<DynamicWeaponsRenderCaptureWrapper>(View(), UsageContext());
        // Both handlers are added where the wrapper is made, and so once per view, however often
        // Prepare runs.
        _renderCaptureWrapper->OnSceneLoaded.Add(this, &WeaponsRenderView::ProcessWeaponsRenderSceneLoaded);
        if (RenderCaptureManager* manager = RenderCaptureManager::Instance())
            manager->OnScreenResized.Add(this, [this] {
                // Weapons that don't move aren't drawn on update, so a resize has to ask for their
                // picture explicitly.
                if (_renderCaptureWrapper->IsEnabled())
                    _renderCaptureWrapper->RequestDynamicRender();
            });
    }
    SetEnabled(true);
    const Shown<RenderWeaponDisplayData> shown{sceneType, weapons, lightingOverrideTemplate, Width(), Height()};
    if (_renderCaptureWrapper->IsScenePrepared() && shown == _shown)
        return;
    _shown = shown;
    // One animated skin is enough to have the whole scene drawn on every update; a skin without
    // data counts as still. This is settled before the scene is prepared because the loaded
    // handler reads it, even if loading should end within that call.
    _isAnySkinAnimated = std::ranges::any_of(weapons, [](const RenderWeaponDisplayData& weapon) {
        const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(weapon.skinId);
        return skin && skin->IsAnimated();
    });
    _renderCaptureWrapper->PrepareDynamicScene(sceneType, weapons, Width(), Height(), lightingOverrideTemplate);
    // Still weapons wait for the loaded handler to request their picture, so the image shows
    // loading meanwhile, unless the wrapper is already enabled.
    if (!_isAnySkinAnimated && !_renderCaptureWrapper->IsEnabled())
        View()->ShowLoading();
}

void WeaponsRenderView::OnUpdateEvent() {
    if (_isAnySkinAnimated)
        _renderCaptureWrapper->RequestDynamicRender();
}

void WeaponsRenderView::ProcessWeaponsRenderSceneLoaded() {
    // Loading may end after Release has disabled the view; then no picture is requested, but
    // listeners are still told.
    if (IsEnabled() && !_isAnySkinAnimated)
        _renderCaptureWrapper->RequestDynamicRender();
    OnWeaponsRenderSceneLoaded.Raise();
}

void WeaponsRenderView::Release() {
    SetEnabled(false);
    _isAnySkinAnimated = false;
    if (_renderCaptureWrapper)
        _renderCaptureWrapper->Release();
}

} // namespace Game::UI
