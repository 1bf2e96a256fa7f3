/*
 * Keeps a live render of one character in step with the view's data and visibility. SetData stores
 * what to show, InitializeRenderView turns it into a scene request, and the parent's hooks start,
 * drive and release the capture. _data outlives a release, so enabling the parent again rebuilds
 * the same character.
 */
#include "ui/preview/AnimatedCharacterView.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"

namespace Game::UI {

REFLECT(AnimatedCharacterView, AbstractScreenView, FIELD(_characterView), FIELD(_usageContext))

void AnimatedCharacterView::OnInit(IViewRoot* topParent) {
    // The other hooks use the wrapper without a null check, so this has to run before them.
    _dynamicRenderCaptureWrapper =
        std::make_unique<DynamicCharactersRenderCaptureWrapper>(_characterView, _usageContext);
}

void AnimatedCharacterView::SetData(Data::HeroSkinId operatorSkin, Data::HeroEmotionId emotion, Data::HatId hat,
                                    ERenderSceneType sceneType) {
    const CharacterData data{operatorSkin, emotion, hat, sceneType};
    // Equal data returns early, so repeated calls don't restart the scene.
    if (data == _data)
        return;
    _data = data;
    // While hidden the data is just stored; OnParentEnable builds the scene later.
    if (ParentIsEnabled() && IsEnabled())
        InitializeRenderView();
}

void AnimatedCharacterView::InitializeRenderView() {
    if (!_data.operatorSkinId.IsValidValue())
        return _dynamicRenderCaptureWrapper->Release();
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = _data.operatorSkinId;
    hero.character.hatId = _data.hatId;
    hero.options.weaponDisplayFallback = RenderCharacterDisplayOptions::EWeaponDisplayType::None;
    using Animation = RenderCharacterDisplayOptions::AnimationDisplayInfo;
    hero.options.animation = Animation::DynamicIdle();
    if (const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(_data.emotionId)) {
        // Without a pose name the idle stays, but the emotion's transform settings still apply.
        if (!emotion->UIAnimationPoseName().empty()) {
            hero.options.animation = Animation(true, emotion->UIAnimationPoseName());
            hero.options.animation.specialAnimationProps = emotion->SpecialAnimationProps();
        }
        hero.SetOptionalTransformSettings(emotion->RenderTransformSettings());
    }
    const Engine::Vector2 size = _characterView->GetRectTransform().Size();
    // The casts cut fractions: a width of 512.7 becomes 512.
    _dynamicRenderCaptureWrapper->PrepareDynamicScene(_data.sceneType, {hero}, static_cast<int>(size.x),
                                                      static_cast<int>(size.y));
}

void AnimatedCharacterView::OnParentEnable(const EnableSate& state) {
    InitializeRenderView();
}

void AnimatedCharacterView::OnParentUpdate() {
    if (_dynamicRenderCaptureWrapper->IsScenePrepared())
        _dynamicRenderCaptureWrapper->RequestDynamicRender();
}

void AnimatedCharacterView::OnParentDisable() {
    _dynamicRenderCaptureWrapper->Release();
}

} // namespace Game::UI
