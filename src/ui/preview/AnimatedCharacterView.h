/*
 * Declares a view that draws a character into an image through a capture wrapper it owns. Callers
 * use SetData at any time after OnInit; the parent's hooks decide when a scene exists.
 */
#pragma once

#include "ui/framework/ScreenView.h"
#include "ui/preview/RenderCaptureWrapper.h"

namespace Game::UI {

// A live hero on a screen, who performs a taunt when there is one.
class AnimatedCharacterView : public AbstractScreenView {
    REFLECTED(AnimatedCharacterView)

public:
    void SetData(Data::HeroSkinId operatorSkin, Data::HeroEmotionId emotion, Data::HatId hat,
                 ERenderSceneType sceneType);

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentUpdate() override;
    void OnParentDisable() override;

private:
    struct CharacterData {
        // Compares the four fields below, so a field added here also counts as a change in
        // SetData.
        bool operator==(const CharacterData&) const = default;

        Data::HeroSkinId operatorSkinId;
        Data::HeroEmotionId emotionId;
        Data::HatId hatId;
        ERenderSceneType sceneType = ERenderSceneType::None;
    };
    void InitializeRenderView();

    AsynchronousRawImage* _characterView = nullptr;
    UI::UsageContext _usageContext = UI::UsageContext::Default;

    // Created in OnInit and null until then.
    std::unique_ptr<DynamicCharactersRenderCaptureWrapper> _dynamicRenderCaptureWrapper;
    CharacterData _data;
};

} // namespace Game::UI
