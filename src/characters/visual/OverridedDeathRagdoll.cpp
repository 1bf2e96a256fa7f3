/*
 * Fades a dead character out in place of letting the body fall. InitCharacter gives the outfit and
 * hat the invisible material and makes copies of the weapon parts, collecting all their renderers
 * in _renderersToHide. UpdateRagdoll keeps the copies on their originals, and EnableInvisible
 * starts the routine that drives the collected renderers and then switches the object off. The
 * lists must be filled before the fade starts, since it touches nothing else.
 */
#include "characters/visual/OverridedDeathRagdoll.h"

#include "characters/Character.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/HatGeometry.h"
#include "characters/visual/VisualLogic.h"
#include "core/effects/ModelVisuals.h"
#include "engine/reflect/Copy.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

namespace Game {

using Engine::Color;
using Engine::Renderer;

REFLECT(OverridedDeathRagdoll, AbstractRagdoll, FIELD(_invisibleMat), FIELD(_settings))

void OverridedDeathRagdoll::InitCharacter(Character& character) {
    AbstractRagdoll::InitCharacter(character);
    // Both lists are only appended to below, so a second character would otherwise be mixed with
    // the first.
    _renderersToHide.clear();
    _weaponsMapping.clear();
    SetOtfit(character);
    ReplaceMaterialsInOutfit(character);
}

void OverridedDeathRagdoll::ReplaceMaterialsInOutfit(Character& character) {
    if (const CharacterHeroSkin* outfit = Outfit()) {
        for (Renderer* renderer : outfit->Renderers())
            ReplaceMaterialInRenderer(*renderer);
        if (outfit->hatGeometry)
            for (Renderer* renderer : outfit->hatGeometry->Renderers())
                ReplaceMaterialInRenderer(*renderer);
    }
    for (const Engine::SceneObject* weapon : character.visual->WeaponSkins())
        for (Renderer* original : weapon->GetComponentsInChildren<Renderer>(true)) {
            // Weapon parts are copied under this object because the originals still belong to the
            // character; changing their material would change the living weapon. The copy gets the
            // original's actual type, so fields can be copied one to one.
            Engine::SceneObject& object = Engine::SceneObject::Create(original->GetSceneObject().name, &GetTransform());
            auto& copy = static_cast<Renderer&>(*object.AddComponent(original->GetType()));
            Engine::CopyFields(original->GetType(), original, &copy);
            // This follows CopyFields, which would otherwise put the original material back.
            ReplaceMaterialInRenderer(copy);
            _weaponsMapping.push_back({&copy.GetTransform(), original});
        }
}

void OverridedDeathRagdoll::ReplaceMaterialInRenderer(Renderer& renderer) {
    static constexpr std::string_view kept[] = {"_MainTex", "_SkinTex"};
    if (_invisibleMat)
        RendererExtension::ReplaceMaterial(renderer, *_invisibleMat, kept);
    _renderersToHide.push_back(&renderer);
}

void OverridedDeathRagdoll::UpdateRagdoll() {
    TakePose();
    for (const auto& [copy, original] : _weaponsMapping) {
        // The reference is tested first: once the original is gone, its copy is hidden and stays
        // where it was.
        copy->SetObjectActive(original && original->IsActiveInHierarchy());
        if (original)
            copy->SetPositionAndRotation(original->WorldPosition(), original->GetTransform().Rotation());
    }
}

void OverridedDeathRagdoll::EnableInvisible() {
    // A fade still under way would write the same properties in turn with the new one.
    StopAllRoutines();
    StartRoutine(Fade());
}

Engine::Routine OverridedDeathRagdoll::Fade() {
    for (Renderer* renderer : _renderersToHide) {
        renderer->OverrideColor("_OutlineColor", {});
        renderer->OwnProperties().SetFloat("_Sihlouette", 0);
    }
    // Time starts at 0, so with an animationTime of 2 seconds the share is 0.25 after half a
    // second. It never reaches 1 in the loop; switching off afterwards completes the fade. A time
    // of 0 skips the loop and its division.
    for (float time = 0; time < _settings.animationTime; time += Engine::Time::DeltaTime()) {
        const float share = time / _settings.animationTime;
        for (Renderer* renderer : _renderersToHide) {
            renderer->OverrideColor("_Color", Color::Lerp(_settings.startColor, _settings.endColor, share));
            renderer->OwnProperties().SetFloat("_Power",
                                               Engine::Mathf::Lerp(_settings.startPower, _settings.endPower, share));
        }
        co_await Engine::NextFrame();
    }
    SetActive(false);
}

} // namespace Game
