/*
 * Puts a character's renderers into an effect material and brings them back, gradually or at once.
 * StartTransition stores the direction and settings and calls the start hook. UpdateMaterial then
 * runs the clock each frame, calling the update hook until the time is up and the end hook after
 * that. The two derived classes put the material on when entering starts and take it off only when
 * leaving ends, so it stays on in between. They share _savedMaterialProperties, which holds the
 * property block a renderer had before PutOn and also tells which renderers wear the effect.
 */
#include "characters/visual/MaterialAnimation.h"

#include "characters/visual/VisualBehaviour.h"
#include "core/effects/ModelVisuals.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

namespace Game {

REFLECT(MaterialAnimation::MaterialAnimationSettings, Engine::NoBase, FIELD(animationTime), FIELD(effectEnableTime),
        FIELD(startColor), FIELD(endColor), FIELD(startPower), FIELD(endPower), FIELD(startSpeed), FIELD(endSpeed))
REFLECT(MaterialAnimation, Engine::ConfigAsset, FIELD(characterMat), FIELD(weaponMat), FIELD(enterAnimSettings),
        FIELD(exitAnimSettings))

namespace CharacterLogic {

namespace {

// The same list goes to PutOn and TakeOff, so what is carried onto the effect material is carried
// back as well.
constexpr std::string_view fadeProperties[] = {"_MainTex", "_SkinTex"};
constexpr std::string_view smokeProperties[] = {"_MainTex",       "_SkinTex",        "_SkinAnimTex", "_SkinAnimPower",
                                                "_SkinAnimSpeed", "_SkinAnimScroll", "_Negative",    "_Width",
                                                "_AddColor",      "_BlendToColor",   "_MaskTex"};

} // namespace

void MaterialAnimation::StartTransition(bool enable, const Settings& settings, bool immediate) {
    _enable = enable;
    _settings = settings;
    if (immediate) {
        IsActive = false;
        if (enable) {
            OnTransitionStart();
            // The end is past at once: Progress() gives 1 / 1 = 1, so the update hook writes the
            // end values even if the configured time was 0. _settings is a copy, so the asset
            // keeps its own time.
            _time = _settings.animationTime = 1; // as it is at its end
            OnAnimationUpdate();
        }
        OnTransitionEnd();
        return;
    }
    _isEffectEnabled = false;
    IsActive = true;
    _time = 0;
    OnTransitionStart();
}

void MaterialAnimation::UpdateMaterial() {
    if (!IsActive)
        return;
    // The end is tested before the clock moves. With an animationTime of 1 and frames of 0.4
    // seconds, three calls draw at 0.4, 0.8 and 1.2, and the fourth ends the transition. A time of
    // 0 ends on the first call, before Progress() could divide by it.
    if (_time >= _settings.animationTime) {
        IsActive = false;
        OnTransitionEnd();
        return;
    }
    _time += Engine::Time::DeltaTime();
    // The flag lets this happen once per transition; StartTransition clears it.
    if (!_isEffectEnabled && _time >= _settings.effectEnableTime) {
        _visualBehaviour.ActivateInvisEffect(_enable);
        _isEffectEnabled = true;
    }
    OnAnimationUpdate();
}

void MaterialAnimation::GiveBack(Engine::Renderer& renderer, Engine::Material* baseMaterial) {
    // Taking the entry out also drops the raw pointer that is its key, so nothing here refers to
    // the renderer once it is used elsewhere. No entry means that PutOn never changed it, and it
    // is left alone.
    const auto saved = _savedMaterialProperties.extract(&renderer);
    if (!saved)
        return;
    renderer.sharedMaterial = baseMaterial;
    renderer.propertyBlock = saved.mapped();
}

// The member pointer chooses which of the materials in MaterialData to use. try_emplace succeeds
// only for a renderer without an entry, so entering twice in a row can't overwrite the saved look
// with that of the effect.
void MaterialAnimation::PutOn(Engine::Material* MaterialData::* material, PropertyNames keptProperties) {
    _visualBehaviour.ForEachMaterial([&](Engine::Renderer& renderer, const MaterialData& data) {
        if (renderer.sharedMaterial && data.*material &&
            _savedMaterialProperties.try_emplace(&renderer, renderer.CurrentProperties()).second)
            RendererExtension::ReplaceMaterial(renderer, *(data.*material), keptProperties);
    });
}

void MaterialAnimation::TakeOff(PropertyNames keptProperties) {
    _visualBehaviour.ForEachMaterial([&](Engine::Renderer& renderer, const MaterialData& data) {
        if (data.baseMaterial)
            RendererExtension::ReplaceMaterial(renderer, *data.baseMaterial, keptProperties);
        // The saved block is assigned after the material is replaced, so it has the last word over
        // whatever the replacement wrote.
        if (const auto saved = _savedMaterialProperties.find(&renderer); saved != _savedMaterialProperties.end())
            renderer.propertyBlock = saved->second;
    });
    // Without this the next PutOn would find old entries and skip those renderers.
    _savedMaterialProperties.clear();
}

void FadeMaterialAnimation::OnTransitionStart() {
    if (_enable)
        PutOn(&MaterialData::invisible, fadeProperties);
    // On entering, only renderers that took the material get the speed; on leaving, all do. It
    // travels negated in the fourth component: a speed of 2 is written as -2.
    _visualBehaviour.ForEachMaterial([&](Engine::Renderer& renderer, const MaterialData&) {
        if (!_enable || _savedMaterialProperties.contains(&renderer))
            renderer.OwnProperties().SetColor("_Direction", {0, 0, 0, -_settings.startSpeed});
    });
}

void FadeMaterialAnimation::OnAnimationUpdate() {
    const Engine::Color color = Engine::Color::Lerp(_settings.startColor, _settings.endColor, Progress());
    const float power = Engine::Mathf::Lerp(_settings.startPower, _settings.endPower, Progress());
    _visualBehaviour.ForEachMaterial([&](Engine::Renderer& renderer, const MaterialData&) {
        renderer.OwnProperties().SetColor("_Color", color);
        renderer.OwnProperties().SetFloat("_Power", power);
    });
}

void FadeMaterialAnimation::OnTransitionEnd() {
    if (!_enable) {
        // TakeOff brings whole old property blocks back, so the colours are reset after it; the
        // other way round they would be overwritten.
        TakeOff(fadeProperties);
        _visualBehaviour.ResetColors();
        return;
    }
    _visualBehaviour.ForEachMaterial([&](Engine::Renderer& renderer, const MaterialData&) {
        renderer.OwnProperties().SetColor("_Direction", {0, 0, 0, -_settings.endSpeed});
        renderer.OwnProperties().SetColor("_OutlineColor", _visualBehaviour.MarkTargetColor());
    });
}

void SmokeVisibilityMaterialAnimation::OnTransitionStart() {
    if (_enable)
        PutOn(&MaterialData::smokeVisibility, smokeProperties);
}

void SmokeVisibilityMaterialAnimation::OnAnimationUpdate() {
    // Only the powers of the settings count here: from 2 to 6, a quarter of the way gives 3.
    const float power = Engine::Mathf::Lerp(_settings.startPower, _settings.endPower, Progress());
    _visualBehaviour.ForEachMaterial(
        [&](Engine::Renderer& renderer, const MaterialData&) { renderer.OwnProperties().SetFloat("_Power", power); });
}

void SmokeVisibilityMaterialAnimation::OnTransitionEnd() {
    if (!_enable)
        TakeOff(smokeProperties);
}

} // namespace CharacterLogic
} // namespace Game
