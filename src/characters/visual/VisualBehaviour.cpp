/*
 * Swaps the materials of a character's renderers for ones that can show outline, silhouette, rim
 * and greyness, and paints them as his state changes. AddRenderers prepares them; then
 * UpdateMaterial drives invisibility and smoke, UpdateSilhouetteValue, UpdateOutlineValue and
 * UpdateColor move the shared values by the frame's time, and Show or ShowOnRagdoll write a paint.
 * Both remember the last one and skip one that is the same. Ragdoll renderers stay out of the
 * material animations and are painted by ShowOnRagdoll.
 */
#include "characters/visual/VisualBehaviour.h"

#include "battle/BattleEntity.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/visual/VisualLogic.h"
#include "config/ids/IdExtensions.h"
#include "core/effects/ModelVisuals.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game::CharacterLogic {

using Engine::Color;
using Type = VisualBehaviour::CharacterRenderer::Type;

VisualBehaviour::VisualBehaviour(VisualLogic& visualLogic, VisualBehaviourType type)
    : _visualLogic(visualLogic), _settings(CharacterVisualsConfig::Instance().GetSettings(type)),
      _markTargetColor(_settings.defaultSilhouetteColor), _outlineColor(_settings.defaultSilhouetteColor) {
    // The owner's battleLogic and its spawn data must be there already. Whether the skin is
    // animated is settled here, since SetupMaterialsForRenderer picks the material by it.
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(visualLogic.Owner().battleLogic->spawnData.hero.skinId);
    _isHeroSkinAnimated = skin && skin->asset && skin->asset->isAnimated;
}

VisualBehaviour::~VisualBehaviour() = default;

void VisualBehaviour::AddRenderers(const std::vector<CharacterRenderer>& renderers) {
    for (const CharacterRenderer& renderer : renderers) {
        if (!renderer.renderer || std::ranges::find(_renderers, renderer) != _renderers.end())
            continue;
        _renderers.push_back(renderer);
        SetupMaterialsForRenderer(renderer);
        if (renderer.type == Type::Ragdoll)
            _ragdollRenderers.push_back(renderer.renderer);
    }
    // Newcomers have not been painted yet, so the last paint is forgotten and the next one is
    // written even if nothing in it changed.
    _shown.reset();
    _shownOnRagdoll.reset();
}

void VisualBehaviour::RemoveRenderers(const std::vector<Engine::Renderer*>& renderers) {
    const auto isAmong = [&](const auto& entry) {
        return std::ranges::find(renderers, entry.renderer.Get()) != renderers.end();
    };
    // Materials are given back while _materials still has the entries; once they are erased, the
    // base material could not be looked up.
    for (const MaterialData& data : _materials)
        for (MaterialAnimation* animation : {_fadeMatAnimation.get(), _smokeVisibilityMatAnimation.get()})
            if (animation && data.renderer && isAmong(data))
                animation->GiveBack(*data.renderer, data.baseMaterial);
    std::erase_if(_renderers, isAmong);
    std::erase_if(_materials, isAmong);
}

void VisualBehaviour::SetupMaterialsForRenderer(const CharacterRenderer& character) {
    Engine::Renderer& renderer = *character.renderer;
    const bool isWeapon = character.type == Type::Weapons;
    std::vector<std::string_view> kept = {"_Color", "_MainTex"};
    const auto keep = [&](std::initializer_list<std::string_view> names) {
        kept.insert(kept.end(), names);
    };
    MaterialData data{.renderer = &renderer};
    // Taken before the material is replaced, as the weapon's check below asks what the renderer
    // had before, not what the new material brings.
    const Engine::MaterialPropertyBlock before = renderer.CurrentProperties();
    if (isWeapon) {
        data.baseMaterial = _settings.silhouetteWeaponMaterial;
        keep({"_SkinTex", "_SkinAnimTex", "_SkinAnimPower", "_SkinAnimSpeed", "_SkinAnimScroll", "_Negative", "_Width",
              "_AddColor", "_BlendToColor"});
    } else if (_isHeroSkinAnimated) {
        data.baseMaterial = _settings.silhouetteMaterial;
        keep({"_MainTex_ST", "_BColor", "_BlendTex", "_BlendTex_ST", "_BTexBr", "_BlendTexScroll", "_MaskTex",
              "_MaskTex_ST"});
    } else {
        data.baseMaterial = _settings.nonAnimatedSilhouetteMaterial;
    }
    // Without a configured material the renderer keeps its own, and the properties below are set
    // on that.
    if (data.baseMaterial)
        RendererExtension::ReplaceMaterial(renderer, *data.baseMaterial, kept);
    Engine::MaterialPropertyBlock& properties = renderer.OwnProperties();
    if (isWeapon) {
        // A weapon without a skin of its own shows its main texture in the skin's place.
        if (Engine::Texture* texture = before.GetTexture("_MainTex");
            texture && !before.HasTexture("_SkinTex") && properties.HasTexture("_SkinTex"))
            properties.SetTexture("_SkinTex", texture);
        properties.SetFloat("_VertexColorForce", 0);
    }
    properties.SetFloat("_Amount", 0);
    properties.SetFloat("_Sihlouette", 0);
    // A ragdoll gets no entry in _materials, so invisibility and smoke leave it alone.
    if (character.type == Type::Ragdoll)
        return;
    const CharacterVisualsConfig& config = CharacterVisualsConfig::Instance();
    const auto materialOf = [&](const Game::MaterialAnimation* animation) -> Engine::Material* {
        if (!animation || !animation->characterMat)
            return nullptr;
        return isWeapon ? animation->weaponMat : animation->characterMat;
    };
    data.invisible = materialOf(config.invisibilityAnimation);
    data.smokeVisibility = materialOf(config.smokeVisibilityAnimation);
    _materials.push_back(data);
}

void VisualBehaviour::InitInvisibleEffects(const Engine::SceneObject* enter, const Engine::SceneObject* exit) {
    const auto replace = [](Engine::Ref<Engine::SceneObject>& made, const Engine::SceneObject* effect) {
        if (made)
            Engine::Destroy(made.Get());
        // Made ahead and kept inactive, so that ActivateInvisEffect merely has to place it and
        // switch it on. A null effect leaves none, and activating it then does nothing.
        made = effect ? &Engine::Instantiate(*effect) : nullptr;
        if (made)
            made->SetActive(false);
    };
    replace(_enableEffect, enter);
    replace(_disableEffect, exit);
}

void VisualBehaviour::ActivateInvisEffect(bool enable) {
    _activeEffect = enable ? _enableEffect : _disableEffect;
    if (!_activeEffect)
        return;
    // Placed first, so that it does not begin where it was last used.
    _activeEffect->GetTransform().SetPosition(_visualLogic.Owner().WorldPosition());
    _activeEffect->SetActive(true);
}

void VisualBehaviour::FollowCharacter() {
    if (_activeEffect && _activeEffect->IsActiveSelf())
        _activeEffect->GetTransform().SetPosition(_visualLogic.Owner().WorldPosition());
}

void VisualBehaviour::EnableInvisibility(bool enable, bool immediate) {
    // A wish that comes during a fade is dropped, but UpdateMaterial asks again on its next call,
    // so it is met once the fade is over.
    if (IsFading() || IsInvisible == enable)
        return;
    if (enable)
        EnableSmokeVisibility(false, true); // or it would be taken for his usual look
    IsInvisible = enable;
    const Game::MaterialAnimation* animation = CharacterVisualsConfig::Instance().invisibilityAnimation;
    if (_fadeMatAnimation && animation)
        _fadeMatAnimation->StartTransition(enable, enable ? animation->enterAnimSettings : animation->exitAnimSettings,
                                           immediate);
}

void VisualBehaviour::EnableSmokeVisibility(bool enable, bool immediate) {
    const bool isChanging = _smokeVisibilityMatAnimation && _smokeVisibilityMatAnimation->IsActive;
    // An immediate call can cut short a change still under way, even one to the state it already
    // heads for.
    if (IsInSmoke == enable && !(immediate && isChanging))
        return;
    IsInSmoke = enable;
    const Game::MaterialAnimation* animation = CharacterVisualsConfig::Instance().smokeVisibilityAnimation;
    if (_smokeVisibilityMatAnimation && animation)
        _smokeVisibilityMatAnimation->StartTransition(
            enable, enable ? animation->enterAnimSettings : animation->exitAnimSettings, immediate);
}

void VisualBehaviour::UpdateSilhouetteValue(bool increase, float customTime) {
    // A negative customTime means the configured time, and 0 means at once. Over 0.5 seconds, a
    // frame of 0.02 moves the value by 0.04.
    const float time = customTime >= 0 ? customTime : increase ? _settings.enableTime : _settings.disableTime;
    const float step = time > 0 ? Engine::Time::DeltaTime() / time : 1;
    _silhouetteValue = Engine::Mathf::Clamp01(_silhouetteValue + (increase ? step : -step));
}

void VisualBehaviour::UpdateOutlineValue(bool increase) {
    const float most = _settings.outlineExtrusionAmount;
    const float time = _settings.outlineExtrusionTime;
    // The time is for the whole way, however wide the outline gets: for 0.1 in 0.2 seconds, a
    // frame of 0.02 adds 0.01.
    const float step = time > 0 ? Engine::Time::DeltaTime() * most / time : most;
    _outlineValue = std::clamp(_outlineValue + (increase ? step : -step), 0.0f, most);
}

void VisualBehaviour::UpdateColor(bool toAimColor) {
    const float step = _settings.colorLerpTime > 0 ? Engine::Time::DeltaTime() / _settings.colorLerpTime : 1;
    _colorLerpValue = Engine::Mathf::Clamp01(_colorLerpValue + (toAimColor ? step : -step));
    // Mixed anew from both ends, so a new mark color shows at once and rounding does not add up.
    _outlineColor = Color::Lerp(_markTargetColor, _settings.aimColor, _colorLerpValue);
}

void VisualBehaviour::Apply(Engine::Renderer& renderer, const Paint& paint) {
    Engine::MaterialPropertyBlock& properties = renderer.OwnProperties();
    properties.SetFloat("_Amount", paint.amount);
    properties.SetFloat("_Sihlouette", paint.silhouette);
    // Without a color or a power in the paint, the renderer keeps what it was last given.
    if (paint.outlineColor)
        properties.SetColor("_OutlineColor", *paint.outlineColor);
    if (paint.power)
        properties.SetColor("_Direction", {0, 0, 0, *paint.power});
    properties.SetFloat("_AlphaPower", paint.opacity);
    properties.SetFloat("_Greyness", paint.greyness);
    properties.SetColor("_RimColor", paint.rim);
    properties.SetFloat("_RimOver", paint.rimOver);
}

void VisualBehaviour::AddRim(Paint& paint) const {
    if (!Switches::BattleMarks.IsOn())
        return;
    const bool isGoal = _visualLogic.IsGoal();
    // Gold is whom to shoot at: a mate who carries the goal would be taken for an enemy.
    paint.rim = isGoal && !_visualLogic.IsOnViewersSide() ? Color{1, 0.9f, 0.2f, 1} : _visualLogic.ColorForViewer();
    // Whoever is seen through walls is seen through smoke, too.
    const bool isSeenInSmoke = paint.silhouette > 0 || _visualLogic.IsSeenInSmoke();
    // The goal and the viewer's own character come first with 1, then whoever is seen through
    // walls or smoke with 0.5.
    paint.rimOver = isGoal || _visualLogic.IsViewer() ? 1 : isSeenInSmoke ? 0.5f : 0;
}

void VisualBehaviour::Show(Paint paint) {
    // This comes before the comparison, since the rim can change while the caller's paint stays
    // the same.
    AddRim(paint);
    if (_shown == paint)
        return;
    ForEachMaterial([&](Engine::Renderer& renderer, const MaterialData&) { Apply(renderer, paint); });
    _shown = paint;
}

void VisualBehaviour::ShowOnRagdoll(Paint paint) {
    // Nobody takes the dead for one who still fights, nor, until he has fallen, for one of neither side.
    if (_visualLogic.Owner().Health()->IsDead) {
        constexpr float fallTime = 0.35f; // seconds
        constexpr float grey = 0.9f, clear = 0.4f;
        // Each call goes on from the last greyness: at 0.035 seconds a frame it grows by 0.09 and
        // reaches 0.9 after ten, while opacity sinks to 0.6. With no last paint, as after
        // AddRenderers, he is fully grey at once.
        const float before = _shownOnRagdoll ? _shownOnRagdoll->greyness : grey;
        paint.greyness = std::min(grey, before + grey * Engine::Time::DeltaTime() / fallTime);
        paint.opacity = 1 - clear * paint.greyness / grey;
        paint.amount = paint.silhouette = 0; // also of who lay there before
        paint.outlineColor = Color{0, 0, 0, 0};
    } else if (_visualLogic.IsVisualsActiveFalling()) {
        AddRim(paint);
    }
    if (_shownOnRagdoll == paint)
        return;
    for (const auto& renderer : _ragdollRenderers)
        if (renderer)
            Apply(*renderer, paint);
    _shownOnRagdoll = paint;
}

void VisualBehaviour::UpdateMaterial(const UpdateMaterialProperties& properties) {
    // Invisibility is settled first, because the smoke look on the next line gives way to it and
    // to its fade. The animations move after both, so a transition begun here already takes its
    // first step.
    EnableInvisibility(properties.invisible, properties.wasInvisible);
    EnableSmokeVisibility(properties.visibleInSmoke && !IsInvisible && !IsFading(), false);
    if (_fadeMatAnimation)
        _fadeMatAnimation->UpdateMaterial();
    if (_smokeVisibilityMatAnimation)
        _smokeVisibilityMatAnimation->UpdateMaterial();
    FollowCharacter();
}

void VisualBehaviour::UpdateRagdollMaterials(const UpdateMaterialProperties& properties) {
    const Character& character = _visualLogic.Owner();
    const bool isLying = !character.Health()->IsDead && _visualLogic.IsVisualsActiveFalling();
    // Aim and mark count just while he lies there alive; otherwise the value sinks, and the
    // ragdoll is shown without a silhouette.
    UpdateSilhouetteValue(isLying && (properties.aimed || properties.marked));
    ShowOnRagdoll({.silhouette = isLying ? _silhouetteValue : 0});
}

bool VisualBehaviour::HasBlood() const {
    return LocalSettings::Instance().CanShowBlood(_visualLogic.IsZombie());
}

void VisualBehaviour::OnDeath() {
    // Asked before UpdateMaterial below, which may end the invisibility this depends on.
    if (IsInvisible && !LocalSettings::Instance().HasOverrideDeathEffect(_visualLogic.IsZombie()))
        ActivateInvisEffect(false);
    _outlineValue = 0;
    _shownOnRagdoll = Paint{}; // in his own colours
    UpdateMaterial({});
    UpdateRagdollMaterials({});
    if (HasBlood())
        return;
    ShowOnRagdoll({.outlineColor = _outlineColor});
    IsInBlink = false;
}

void VisualBehaviour::OnRevive() {
    _silhouetteValue = 0;
    _outlineValue = 0;
    // A fade that death interrupted is over, wherever it led.
    if (IsFading()) {
        // EnableInvisibility does nothing during a fade or when the flag already fits. Stopping
        // the fade and marking him invisible lets the call below through, so that his usual look
        // is back at once.
        _fadeMatAnimation->IsActive = false;
        IsInvisible = true;
    }
    EnableInvisibility(false, true);
    EnableSmokeVisibility(false, true);
}

void VisualBehaviour::ResetColors() {
    _silhouetteValue = 0;
    _outlineColor = _settings.defaultSilhouetteColor;
    // The outline keeps its present width here, while its color goes back to the default.
    Show({.amount = _outlineValue, .outlineColor = _outlineColor});
}

} // namespace Game::CharacterLogic
