/*
 * Builds the preview scenes for heroes, weapons, hats and modules; the hero scenes alone add
 * behaviour here. When a live hero scene changes, Clear saves the pose and time of the heroes that
 * go, SetupEntitiesInternal drops what it finds to be stale, and OnDisplayed lets the new heroes
 * resume from the rest. OnDisplayed then hands them to the display controller, through which a
 * screen overrides or resets animations. The controller points at the scene's own list of heroes,
 * so Clear must make it forget that list before the heroes go.
 */
#include "ui/preview/RenderScenes.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/world/Time.h"

namespace Game::UI {

REFLECT(CharactersRenderSceneStatic, RenderSceneBase, FIELD(_characterTemplate))
REFLECT(CharactersRenderSceneDynamic, RenderSceneBase, FIELD(_characterTemplate))
REFLECT(WeaponsRenderSceneStatic, RenderSceneBase)
REFLECT(WeaponsRenderSceneDynamic, RenderSceneBase)
REFLECT(HatsRenderSceneStatic, RenderSceneBase)
REFLECT(ModulesRenderSceneStatic, RenderSceneBase)

void CharactersRenderSceneDisplayController::Initialize(const Characters& characters) {
    _characters = &characters;
    _defaults.clear();
    for (const auto& character : characters) {
        const RenderCharacterDisplayOptions& options = character->DisplayData().options;
        // The weapon default comes from the options, not from what is visible now, so later
        // overrides can't alter it.
        _defaults.push_back({options.animation,
                             options.weaponDisplayFallback != RenderCharacterDisplayOptions::EWeaponDisplayType::None});
    }
}

void CharactersRenderSceneDisplayController::Forget(const Characters& characters) {
    // Another section's list may be cleared while this one is still displayed; its pointer
    // differs, so the controller keeps working.
    if (_characters == &characters)
        _characters = nullptr;
}

bool CharactersRenderSceneDisplayController::IsCharacterIndexValid(int characterIndex) const {
    const auto index = static_cast<std::size_t>(characterIndex);
    // Forget leaves _defaults filled, so the null check is what turns every index away afterwards.
    return characterIndex >= 0 && _characters && index < _characters->size() && index < _defaults.size();
}

void CharactersRenderSceneDisplayController::OverrideAnimationInfo(int characterIndex,
                                                                   const AnimationDisplayInfo& animationInfo,
                                                                   bool instant) {
    if (IsCharacterIndexValid(characterIndex))
        OverrideAnimationInfo(characterIndex, _defaults[characterIndex].holdsWeapon, animationInfo, instant);
}

void CharactersRenderSceneDisplayController::OverrideAnimationInfo(int characterIndex, bool displayWeapon,
                                                                   const AnimationDisplayInfo& animationInfo,
                                                                   bool instant) {
    if (!IsCharacterIndexValid(characterIndex))
        return;
    RenderCharacter& character = *(*_characters)[characterIndex];
    character.ChangeAnimation(animationInfo, instant);
    character.ShowWeapon(displayWeapon);
}

void CharactersRenderSceneDisplayController::ResetAnimationInfoOverride(int characterIndex, bool instant) {
    // Goes through the overload without displayWeapon, so the weapon returns to its default
    // together with the animation.
    if (IsCharacterIndexValid(characterIndex))
        OverrideAnimationInfo(characterIndex, _defaults[characterIndex].animation, instant);
}

void CharactersRenderSceneStatic::Restart(RenderCharacter& character) {
    character.PlayAnimation(character.DisplayData().options.animation.animationTiming.NormalizedTime());
}

// A preview that changes is cleared and set up again at once.
void CharactersRenderSceneDynamic::Clear(int renderSectionIndex) {
    const auto& displayed = _entities[renderSectionIndex].displayed;
    // Clearing an empty section keeps what was saved before, so a second Clear in a row doesn't
    // lose the poses.
    if (!displayed.empty())
        _displayedCharactersAnimationInfo.clear();
    for (const auto& character : displayed)
        _displayedCharactersAnimationInfo.push_back(
            {character->AnimationPoseName(), character->AnimationNormalizedTime()});
    _clearedAt = Engine::Time::UnscaledTime();
    _sceneDisplay.Forget(displayed);
    DynamicEntityRenderScene::Clear(renderSectionIndex);
}

void CharactersRenderSceneDynamic::SetupEntitiesInternal(const std::vector<DisplayData>& displayData, int section,
                                                         SectionCallback sceneLoaded) {
    // Poses saved at another time belong to an earlier preview, and its successors start afresh.
    // Exact comparison works because both values are read from the same clock.
    if (_clearedAt != Engine::Time::UnscaledTime())
        _displayedCharactersAnimationInfo.clear();
    DynamicEntityRenderScene::SetupEntitiesInternal(displayData, section, std::move(sceneLoaded));
    _displayedCharactersAnimationInfo.clear();
}

void CharactersRenderSceneDynamic::OnDisplayed(int section) {
    const auto& displayed = _entities[section].displayed;
    for (std::size_t i = 0; i < displayed.size(); ++i) {
        // Heroes are matched by position and must have the same pose. With two saved and three new
        // ones, the third starts at 0, as does one whose pose differs.
        const bool goesOn = i < _displayedCharactersAnimationInfo.size() &&
                            _displayedCharactersAnimationInfo[i].poseName == displayed[i]->AnimationPoseName();
        displayed[i]->PlayAnimation(goesOn ? _displayedCharactersAnimationInfo[i].playbackTime : 0);
        if (!_propsRoot)
            continue;
        for (const auto& prop : displayed[i]->ExternalProps())
            if (prop)
                prop->GetTransform().SetParent(_propsRoot);
    }
    _sceneDisplay.Initialize(displayed);
}

} // namespace Game::UI
