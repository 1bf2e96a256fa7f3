/*
 * Dresses a character model at run time. Install finds the skin's data, adds the component to the
 * root and lets PutOn copy the body, hands, hat, accessories, carried items and effects onto it.
 * Copies are tied to the model by bone names, so the table of names is filled before anything is
 * copied. Textures arrive later through callbacks; a counter for the skin's own and a flag for the
 * hat's decide together when OnTexturesLoaded is raised. Parts that couldn't be made stay as empty
 * entries, which the other methods skip.
 */
#include "characters/visual/CharacterHeroSkin.h"

#include "battle/BattleManagerModule.h"
#include "characters/visual/HatGeometry.h"
#include "characters/visual/ModelParts.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HatData.h"
#include "core/effects/ModelVisuals.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/SceneView.h"

#include <algorithm>

namespace Game {

using Engine::Renderer;
using Engine::Transform;
using Utils::SceneObjectUtils;

REFLECT(CharacterHeroSkin, Engine::Component)

namespace {

// Types are taken as bit masks, so a part may answer to several items: 3 shares a bit with 2 but
// not with 4, and 0 shares none with anything.
bool SharesBit(PickableItemType a, PickableItemType b) {
    return (static_cast<int>(a) & static_cast<int>(b)) != 0;
}

// A module of the running battle may replace the skin's visuals; without a battle, a module or an
// answer from it the skin's own are used. The result is a reference, so the module's list has to
// live for as long as the caller walks through it.
template <class Interface, class Visuals>
const Visuals& VisualsOf(const Visuals& own, const Visuals* (Interface::*get)(Data::HeroSkinId), Data::HeroSkinId id) {
    const BattleManager* battle = BattleManager::HasInstance() ? BattleManager::Instance() : nullptr;
    Interface* module = battle ? battle->GetModule<Interface>() : nullptr;
    const Visuals* replacement = module ? (module->*get)(id) : nullptr;
    return replacement ? *replacement : own;
}

} // namespace

// Gives null where nothing is watched or no model is found, so callers have to check the result.
CharacterHeroSkin* CharacterHeroSkin::Install(Data::HeroSkinId skinId, Data::HatId hatId, Transform& root,
                                              Transform* head, bool useEffects) {
    if (!Engine::Display::Current().isWatched) // and no model was read
        return nullptr;
    // Newer configuration may lack what somebody in the running match wears. He must be seen all the same.
    const HeroSkinData* data = HeroSkinIdExtensions::GetDataOrDefault(skinId);
    if (!data || !data->asset) {
        Engine::Log::Error("Hero skin {0} has no model", skinId.Value());
        return nullptr;
    }
    auto& skin = root.GetSceneObject().AddComponent<CharacterHeroSkin>();
    // The id is taken from the data that was found, not from the argument: after a fallback, the
    // hat and the carried items must fit the skin that is really worn.
    skin.PutOn(*data->asset, data->HeroSkinId(), hatId, head, useEffects);
    return &skin;
}

// The vest joins the skinned accessories, so it is hidden and shown along with them. It is also
// kept in _vest, by which ColorVest and Dye tell it from the rest. PutOn has to come first, as it
// fills _bones.
void CharacterHeroSkin::WearVest() {
    const CharacterHeroSkinData::SkinnedAccessory& vest = CharacterVisualsConfig::Instance().vest;
    if (!vest.mesh)
        return;
    _vest = InstallSkinned(vest.mesh, vest.material, vest.textureAssetReference, true, _bones);
    skinnedAccessories.push_back({vest.type, _vest});
}

void CharacterHeroSkin::ColorVest(const Engine::Color& color) const {
    if (_vest)
        _vest->OverrideColor("_Color", color);
}

void CharacterHeroSkin::Dye(const Engine::Color& color) const {
    for (Renderer* renderer : Renderers())
        if (renderer != _vest.Get())
            renderer->OverrideColor("_Color", color);
    // Renderers() leaves the hat out, so it is dyed here, including those of its parts that are
    // inactive now.
    if (hatGeometry)
        for (Renderer* renderer : hatGeometry->GetSceneObject().GetComponentsInChildren<Renderer>(true))
            renderer->OverrideColor("_Color", color);
}

void CharacterHeroSkin::OpenHand(Engine::AvatarIKGoal hand, float share) {
    // Weights go from 0 to 100, so a share of 0.25 gives 25. Shape 1 is the left hand; any other
    // goal moves shape 0.
    if (hands)
        hands->SetBlendShapeWeight(hand == Engine::AvatarIKGoal::LeftHand ? 1 : 0, 100 * share);
}

void CharacterHeroSkin::PutOn(const CharacterHeroSkinData& asset, Data::HeroSkinId skinId, Data::HatId hatId,
                              Transform* head, bool useEffects) {
    // Before anything is put on, or the transforms of copied parts would get into the table and
    // take the place of real bones with the same name. Of two bones with one name the later one
    // stays.
    for (Transform* bone : GetSceneObject().GetComponentsInChildren<Transform>(true))
        _bones[bone->GetSceneObject().name] = bone;
    const Bones& bones = _bones;
    mesh = InstallSkinned(asset.mesh, asset.material, asset.textureAssetReference, true, bones);
    // The hands come from the common configuration but wear the skin's material and texture. The
    // body has asked for the same texture already, so nothing more is loaded for them.
    if (const Renderer* ownHands = CharacterVisualsConfig::Instance().hands)
        hands = dynamic_cast<Engine::SkinnedRenderer*>(
            InstallSkinned(ownHands, asset.material, asset.textureAssetReference, true, bones));
    if (head)
        InitializeHat(asset, skinId, hatId, *head);
    const auto installSkinned = [&](const CharacterHeroSkinData::SkinnedAccessory& accessory, bool enable) {
        return Part<Renderer>{accessory.type, InstallSkinned(accessory.mesh, accessory.material,
                                                             accessory.textureAssetReference, enable, bones)};
    };
    for (const auto& accessory : asset.staticAccessories)
        staticAccessories.push_back({accessory.type, InstallStatic(accessory, true, bones)});
    for (const auto& accessory : asset.skinnedAccessories)
        skinnedAccessories.push_back(installSkinned(accessory, true));
    // What can be carried is copied now but stays hidden until SwitchPickableVisualState shows it.
    for (const auto& [accessory] : VisualsOf(
             asset.staticPickableVisuals, &ICharacterStaticPickableVisuals::GetCharacterStaticPickableVisuals, skinId))
        staticPickableVisuals.push_back({accessory.type, InstallStatic(accessory, false, bones)});
    for (const auto& [accessory] :
         VisualsOf(asset.skinnedPickableVisuals, &ICharacterSkinnedPickableVisuals::GetCharacterSkinnedPickableVisuals,
                   skinId)) {
        skinnedPickableVisuals.push_back(installSkinned(accessory, false));
        // Adds one entry even if there is no behaviour, so that the list of behaviours keeps the
        // same indices as that of the skinned visuals.
        InstallBehaviour(accessory, bones);
    }
    if (useEffects)
        InitializeEffects(asset, bones);
    // If something is still loading, the last callback raises the event instead.
    if (!LoadingInProgress())
        OnTexturesLoaded.Raise();
}

// Copies a renderer below the root and makes it move with this model: its parts point to bones of
// their own, which are exchanged for the model's bones of the same name. A bone that the model
// lacks is reported and left as it was, and the part is still put on.
Renderer* CharacterHeroSkin::InstallSkinned(const Renderer* original, Engine::Material* material,
                                            const Engine::AssetReference& texture, bool enable, const Bones& bones) {
    if (!original) {
        Engine::Log::Error("Assing valid mesh!");
        return nullptr;
    }
    Renderer& installed = SceneObjectUtils::Instantiate(*original, &GetTransform(), enable);
    if (auto* skinned = dynamic_cast<Engine::SkinnedRenderer*>(&installed))
        for (Engine::SkinnedRenderer::Part& part : skinned->parts) {
            if (!part.bone)
                continue;
            const std::string& name = part.bone->GetSceneObject().name;
            if (const auto bone = bones.find(name); bone != bones.end())
                part.bone = bone->second;
            else
                Engine::Log::Warning("Can't find child bone = {0}", name);
        }
    installed.sharedMaterial = material;
    // The copy gets its material first; its texture is laid over it now if it is known, or else
    // when it is loaded.
    TryToLoadSkinTexture(texture, installed);
    return &installed;
}

// Hangs a rigid part on a single bone, with its own material and no texture to load. Null means
// that the mesh or the bone is missing; PutOn stores that as an empty part.
Renderer* CharacterHeroSkin::InstallStatic(const CharacterHeroSkinData::StaticAccessory& accessory, bool enable,
                                           const Bones& bones) {
    if (!accessory.mesh) {
        Engine::Log::Error("Assing valid mesh!");
        return nullptr;
    }
    const auto bone = bones.find(accessory.rootBoneName);
    if (bone == bones.end()) {
        Engine::Log::Warning("Bone {0} was not found in bones mapping for {1}", accessory.rootBoneName, GetTransform());
        return nullptr;
    }
    Renderer& installed = SceneObjectUtils::Instantiate(*accessory.mesh, bone->second, enable);
    installed.sharedMaterial = accessory.material;
    return &installed;
}

void CharacterHeroSkin::InstallBehaviour(const CharacterHeroSkinData::SkinnedAccessory& accessory, const Bones& bones) {
    auto& slot = skinnedPickableVisualBehaviours.emplace_back();
    const CharacterAccessoryVisualBehaviour* original = accessory.VisualBehaviourTemplate();
    if (!original)
        return;
    const auto bone = bones.find(original->AttachBoneName());
    // Without its bone the behaviour is attached to the root rather than dropped.
    slot = {accessory.type,
            &SceneObjectUtils::Instantiate(*original, bone == bones.end() ? &GetTransform() : bone->second)};
}

void CharacterHeroSkin::InitializeHat(const CharacterHeroSkinData& asset, Data::HeroSkinId skinId, Data::HatId hatId,
                                      Transform& head) {
    // The wanted hat goes before the skin's own. If a valid one turns out to have no data or no
    // asset, the head stays bare; the default isn't tried then.
    const Data::HatId id = hatId.IsValidValue() ? hatId : asset.defaultHatId;
    if (!id.IsValidValue())
        return;
    const HatData* data = HatIdExtensions::GetData(id);
    if (!data) {
        Engine::Log::Error("Hat initialization failed: no data found for {0} hat", id.Value());
        return;
    }
    const HatGeometry* geometry = data->GetAsset(asset.headType, skinId);
    if (!geometry) {
        Engine::Log::Error("Hat initialization failed: no asset found for {0} hat", id.Value());
        return;
    }
    hatGeometry = &SceneObjectUtils::Instantiate(*geometry, &head);
    // A hat that has nothing to load leaves the flag false, so the skin's textures alone decide
    // when loading is over.
    if (!hatGeometry->LoadingInProgress())
        return;
    _isHatTexturesLoading = true;
    hatGeometry->OnTexturesLoaded.Add(this, &CharacterHeroSkin::OnHatTexturesLoaded);
}

void CharacterHeroSkin::InitializeEffects(const CharacterHeroSkinData& asset, const Bones& bones) {
    for (const CharacterHeroSkinData::Effect& effect : asset.effects) {
        // Takes its place before the bone is looked up, so the list keeps the order of the asset's
        // effects even where one of them fails.
        auto& slot = effects.emplace_back();
        const auto bone = bones.find(effect.rootBoneName);
        if (bone == bones.end())
            Engine::Log::Error("Failed to initialize character effect: unable to find {0} character bone",
                               effect.rootBoneName);
        else if (effect.objTemplate)
            slot = &SceneObjectUtils::Instantiate(*effect.objTemplate, bone->second);
    }
}

// Loads each texture once, however many parts wear it. A part that comes while the texture is
// still loading is added to the wearers and gets it in the callback; one that comes later gets it
// at once.
void CharacterHeroSkin::TryToLoadSkinTexture(const Engine::AssetReference& reference, Renderer& renderer) {
    if (!reference.RuntimeKeyIsValid())
        return;
    const auto known = std::ranges::find(_textures, reference, &SkinTexture::reference);
    if (known != _textures.end()) {
        known->wearers.emplace_back(&renderer);
        if (known->texture)
            renderer.OverrideTexture("_MainTex", known->texture);
        return;
    }
    // The callback keeps an index, not a pointer: _textures grows with further parts, and its
    // elements may move in memory.
    const std::size_t place = _textures.size();
    _textures.push_back({.reference = reference, .wearers = {&renderer}});
    auto& wrapper = _textureAssetReferenceWrappers.emplace_back(
        Addressables::AssetReferenceWrapper::CreateTextureFromAnySourceWrapper(
            this, {},
            [this, place](const Engine::AssetReference&, ResourceLoadingResult result, Engine::Texture* texture) {
                OnCharacterTextureLoaded(_textures[place], result, texture);
            }));
    // Counted before the request is made, so that an answer finds its own request in the counter.
    ++_loadingCharacterTexturesAmount;
    wrapper->SetAssetReference(reference);
}

void CharacterHeroSkin::OnCharacterTextureLoaded(SkinTexture& loaded, ResourceLoadingResult result,
                                                 Engine::Texture* texture) {
    // A failed texture still counts as finished, so it doesn't hold up the event. Of two textures
    // with one failure the counter goes from 2 to 1 to 0 and the event is raised; the wearers of
    // the failed one keep what their material shows.
    if (result != ResourceLoadingResult::Success)
        Engine::Log::Error("Character texture load failed");
    else
        loaded.texture = texture;
    // Wearers may have been destroyed while the texture was loading.
    for (const Engine::Ref<Renderer>& wearer : loaded.wearers)
        if (loaded.texture && wearer)
            wearer->OverrideTexture("_MainTex", loaded.texture);
    if (--_loadingCharacterTexturesAmount == 0 && !_isHatTexturesLoading)
        OnTexturesLoaded.Raise();
}

// The counterpart of the check in OnCharacterTextureLoaded: whichever of the two ends last raises
// the event.
void CharacterHeroSkin::OnHatTexturesLoaded() {
    _isHatTexturesLoading = false;
    if (_loadingCharacterTexturesAmount <= 0)
        OnTexturesLoaded.Raise();
}

Engine::BriefList<Renderer*> CharacterHeroSkin::Renderers() const {
    Engine::BriefList<Renderer*> all;
    const auto add = [&](const Engine::Ref<Renderer>& renderer) {
        if (renderer)
            all.push_back(renderer.Get());
    };
    add(mesh);
    if (hands)
        all.push_back(hands.Get());
    // The vest is among the skinned accessories, so whoever wants to leave it out has to compare
    // with _vest, as Dye does.
    for (const auto* parts : {&skinnedAccessories, &skinnedPickableVisuals, &staticPickableVisuals, &staticAccessories})
        for (const auto& [type, part] : *parts)
            add(part);
    return all;
}

// Renderers are enabled or disabled here, while SwitchPickableVisualState makes their objects
// active or inactive. As the two are kept apart, a character who comes back into sight still shows
// what he carries in place of what he wears.
void CharacterHeroSkin::SwitchVisualState(bool isEnabled) {
    for (Renderer* renderer : Renderers())
        renderer->SetEnabled(isEnabled);
    if (hatGeometry)
        hatGeometry->SetObjectActive(isEnabled);
    for (const auto& effect : effects)
        if (effect)
            effect->SetActive(isEnabled);
    // They come back with the next score.
    for (const auto& [type, behaviour] : skinnedPickableVisualBehaviours)
        if (behaviour)
            behaviour->SetObjectActive(false);
}

void CharacterHeroSkin::SwitchPickableVisualState(PickableItemType type, bool enable) {
    // The first call always goes through: _pickableVisualState starts as false, and without the
    // other flag a first call with false would be taken for a repeated one.
    if (std::exchange(_pickableVisualStateInitialized, true) && _pickableVisualState == enable)
        return;
    _pickableVisualState = enable;
    const auto show = [type](const std::vector<Part<Renderer>>& parts, bool isShown) {
        for (const auto& [partType, part] : parts)
            if (part && SharesBit(partType, type))
                part->SetObjectActive(isShown);
    };
    show(staticAccessories, !enable);
    show(skinnedAccessories, !enable);
    show(staticPickableVisuals, enable);
    show(skinnedPickableVisuals, enable);
}

void CharacterHeroSkin::ProcessSceneObjectiveTickScore(PickableItemType type) {
    if (!mesh || !mesh->IsEnabled())
        return; // it would give away who can't be seen
    // Here the whole type has to be equal, not just one bit of it: a behaviour of type 3 isn't
    // told of a score for type 2.
    for (const auto& [partType, behaviour] : skinnedPickableVisualBehaviours)
        if (behaviour && partType == type)
            behaviour->ProcessSceneObjectiveTickScore();
}

// Takes null too, so an owner whose Install gave nothing can call it without a check.
void CharacterHeroSkin::DestroyAndCleanup(CharacterHeroSkin* skin) {
    if (!skin)
        return;
    Engine::Destroy(skin);
    // One that never woke isn't told of its end.
    if (!skin->IsActiveAndEnabled())
        skin->Cleanup();
}

// Listeners go first, so nobody is told of loading any more. The wrappers are disposed of before
// _textures is emptied, because their callbacks reach into it by index. A second run finds the
// lists empty and sets the same nulls again.
void CharacterHeroSkin::Cleanup() {
    OnTexturesLoaded.Clear();
    for (const auto& wrapper : _textureAssetReferenceWrappers)
        wrapper->Dispose();
    _textureAssetReferenceWrappers.clear();
    _textures.clear();
    for (Renderer* renderer : Renderers()) {
        renderer->propertyBlock.reset();
        renderer->sharedMaterial = nullptr;
    }
}

} // namespace Game
