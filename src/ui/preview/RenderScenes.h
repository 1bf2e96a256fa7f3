#pragma once

#include "ui/preview/EntityRenderScene.h"
#include "ui/preview/RenderCharacter.h"

namespace Game::UI {

// Lets a screen change what the heroes of a live scene do: those of the section that was set up last.
class CharactersRenderSceneDisplayController : public RenderSceneDisplayController {
public:
    using AnimationDisplayInfo = RenderCharacterDisplayOptions::AnimationDisplayInfo;
    using Characters = std::vector<std::unique_ptr<RenderCharacter>>;

    void Initialize(const Characters& characters);
    void Forget(const Characters& characters); // before they go
    bool IsCharacterIndexValid(int characterIndex) const;
    // He holds a weapon if he did so by himself, or as told. A wrong index does nothing.
    void OverrideAnimationInfo(int characterIndex, const AnimationDisplayInfo& animationInfo, bool instant);
    void OverrideAnimationInfo(int characterIndex, bool displayWeapon, const AnimationDisplayInfo& animationInfo,
                               bool instant);
    void ResetAnimationInfoOverride(int characterIndex, bool instant);

private:
    struct Default {
        AnimationDisplayInfo animation;
        bool holdsWeapon;
    };

    const Characters* _characters = nullptr;
    std::vector<Default> _defaults;
};

class CharactersRenderSceneStatic : public StaticEntityRenderScene<RenderCharacter> {
    REFLECTED(CharactersRenderSceneStatic)

protected:
    std::unique_ptr<RenderCharacter> Create(Engine::Transform& root, const DisplayData& displayData) override {
        return std::make_unique<RenderCharacter>(root, *_characterTemplate, displayData);
    }
    void Restart(RenderCharacter& character) override;

private:
    UILeader* _characterTemplate = nullptr;
};

// Heroes that are set up anew go on with the animation of those who stood there.
class CharactersRenderSceneDynamic : public DynamicEntityRenderScene<RenderCharacter> {
    REFLECTED(CharactersRenderSceneDynamic)

public:
    RenderSceneDisplayController* SceneDisplay() override { return &_sceneDisplay; }
    void Clear(int renderSectionIndex) override;

protected:
    void SetupEntitiesInternal(const std::vector<DisplayData>& displayData, int section,
                               SectionCallback sceneLoaded) override;
    std::unique_ptr<RenderCharacter> Create(Engine::Transform& root, const DisplayData& displayData) override {
        return std::make_unique<RenderCharacter>(root, *_characterTemplate, displayData);
    }
    void OnDisplayed(int section) override;

private:
    struct AnimationInfo {
        std::string poseName;
        float playbackTime;
    };

    UILeader* _characterTemplate = nullptr;
    std::vector<AnimationInfo> _displayedCharactersAnimationInfo; // of those who were cleared last
    double _clearedAt = -1;
    CharactersRenderSceneDisplayController _sceneDisplay;
};

class WeaponsRenderSceneStatic : public StaticEntityRenderScene<RenderWeapon> {
    REFLECTED(WeaponsRenderSceneStatic)
};

class WeaponsRenderSceneDynamic : public DynamicEntityRenderScene<RenderWeapon> {
    REFLECTED(WeaponsRenderSceneDynamic)
};

class HatsRenderSceneStatic : public StaticEntityRenderScene<RenderHat> {
    REFLECTED(HatsRenderSceneStatic)
};

class ModulesRenderSceneStatic : public StaticEntityRenderScene<RenderModule> {
    REFLECTED(ModulesRenderSceneStatic)
};

} // namespace Game::UI
