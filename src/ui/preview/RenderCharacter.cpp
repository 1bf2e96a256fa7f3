/*
 * Builds a hero for a preview from its description: the model, its skin and hat, the weapon in
 * hand, one on the back, two carried abilities and the props of an animation. The constructor
 * assembles them in a fixed order, as the pose depends on the weapon chosen, and the outline and
 * first animation need the finished parts. Later changes go through ChangeAnimation, which works
 * out the pose and props again but leaves skin and weapons alone. Missing content leaves a part
 * out, and the rest copes without it. At the end, checks of the content make sure that the poses
 * it names exist.
 */
#include "ui/preview/RenderCharacter.h"

#include "abilities/AbstractAbility.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/HatGeometry.h"
#include "characters/visual/ModelParts.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/look/RenderEntitiesDisplayConfig.h"
#include "content/look/RenderEntityOutlinePreset.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorController.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "ui/preview/RenderSceneHelper.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/WeaponGeometry.h"

#include <algorithm>

namespace Game::UI {

using Engine::Transform;
using Utils::SceneObjectUtils;
using OutlineType = RenderEntityOutlinePreset::RenderEntityOutlineType;

REFLECT(UILeader, Engine::Component, FIELD(_weaponSpineBones), FIELD(_animator))

void UILeader::Hold(const WeaponGeometry* model) {
    // Only the pointer is kept, so the weapon must outlive its use here. Null leaves the hands to
    // the animation.
    _held = model;
}

void UILeader::OnAnimatorIK(int) {
    if (!_held)
        return;
    // Both hands are set in each pass, so they follow the weapon's grips as the animation moves
    // it.
    for (const auto hand : {Engine::AvatarIKGoal::LeftHand, Engine::AvatarIKGoal::RightHand})
        _animator->GetReach(hand) = _held->HandPlace(hand);
}

RenderCharacter::RenderCharacter(Transform& root, const UILeader& model, const Description& displayData)
    : _displayData(displayData), _uiHeroInstance(&SceneObjectUtils::Instantiate(model, &root)) {
    // The order matters: PoseName reads the weapon ids that InitializeWeapons chooses, and mount
    // offsets need the models of all carried things.
    InstallSkin();
    InitializeWeapons();
    _animationPoseName = PoseName();
    const auto& [first, second] =
        std::pair{displayData.character.firstAbilityId, displayData.character.secondAbilityId};
    _firstAbility = MakeAbility(first);
    _secondAbility = MakeAbility(second);
    // Each thing gets the list of abilities it shares the back with. A weapon gets both; an
    // ability gets only the other one, so with A and B the first is offset for B.
    ApplyMountOffset(_renderWeapon.get(), {first, second});
    ApplyMountOffset(_renderSpinedWeapon.get(), {first, second});
    ApplyMountOffset(_firstAbility.get(), {second});
    ApplyMountOffset(_secondAbility.get(), {first});
    CacheGeometry();
    InitializeProps();
    const auto* outline = RenderEntityOutlinePresetIdExtensions::GetData(displayData.options.outlinePresetId);
    // After the props, which it may cover too. An outline for the entire scene is left to the
    // capture wrapper, which puts it on the image.
    if (outline && outline->OutlineMode() == RenderEntityOutlinePreset::Mode::SingleEntity)
        ApplyOutline(*outline);
    // Last, because it plays the props and poses all that was attached before.
    PlayAnimation(displayData.options.animation.animationTiming.NormalizedTime());
}

RenderCharacter::~RenderCharacter() {
    // Props may have been placed outside the model and would not go with it, so they are destroyed
    // one by one.
    ClearProps();
    // Their models go back to the pool before the hero's goes.
    _renderWeapon.reset();
    _renderSpinedWeapon.reset();
    _firstAbility.reset();
    _secondAbility.reset();
    if (_uiHeroInstance)
        SceneObjectUtils::Destroy(&_uiHeroInstance->GetSceneObject());
}

Transform* RenderCharacter::FindNode(const Transform& root, std::string_view name) {
    // Compares exact names and takes the first match. Names come from the models and props, so
    // callers must reckon with null.
    for (Transform* node : root.GetSceneObject().GetComponentsInChildren<Transform>())
        if (node->GetSceneObject().name == name)
            return node;
    return nullptr;
}

Transform* RenderCharacter::VisualRootTransform() const {
    return _uiHeroInstance ? &_uiHeroInstance->GetTransform() : nullptr;
}

bool RenderCharacter::IsLoading() const {
    // Takes any kind of part; one that was not made counts as loaded, so a hero with no weapon
    // doesn't wait for it.
    const auto isLoading = [](const auto& part) {
        return part && part->IsLoading();
    };
    return (_installedCharacterSkin && _installedCharacterSkin->LoadingInProgress()) || isLoading(_renderWeapon) ||
           isLoading(_renderSpinedWeapon) || isLoading(_firstAbility) || isLoading(_secondAbility) ||
           std::ranges::any_of(_props, [](const auto& prop) { return prop && prop->IsTexturesLoadingInProgress(); });
}

void RenderCharacter::SetLayer(int layer) {
    RenderEntity::SetLayer(layer);
    // They may stand outside his model.
    for (const auto& prop : _props)
        if (prop)
            SceneObjectUtils::SetLayerRecursively(prop->GetSceneObject(), layer);
}

bool RenderCharacter::CanUseSpecialAnimation() const {
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(_displayData.character.heroSkinId);
    // True only if the option asks for it and the skin names an animation. Callers rely on this
    // and use the skin's data without a further null check.
    return _displayData.options.animation.UseSpecialAnimation() && skin && !skin->specialAnimationName.empty();
}

void RenderCharacter::InstallSkin() {
    const Description::CharacterInfo& character = _displayData.character;
    if (!character.heroSkinId.IsValidValue()) {
        // The model stays without a skin, and later steps test for that: the hands are not opened
        // and the skin gets no outline.
        Engine::Log::Error("Failed to install hero skin: skin id \"{0}\" is invalid", character.heroSkinId.Value());
        return;
    }
    Transform& model = *VisualRootTransform();
    _installedCharacterSkin =
        CharacterHeroSkin::Install(character.heroSkinId, character.hatId, model, FindNode(model, "Head"), true);
    if (_installedCharacterSkin && _installedCharacterSkin->hatGeometry)
        _installedCharacterSkin->hatGeometry->OnAnimatorOptimized();
}

// A special animation needs his hands.
void RenderCharacter::InitializeWeapons() {
    const Description::CharacterInfo& character = _displayData.character;
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(character.heroSkinId);
    // With a special animation the weapon id stays unset, so nothing is put in his hand and the
    // pose doesn't come from a weapon.
    if (skin && !CanUseSpecialAnimation()) {
        using enum Options::EWeaponDisplayType;
        const Options::EWeaponDisplayType fallback = _displayData.options.weaponDisplayFallback;
        // The weapon asked for comes first, and the skin's own is a fallback. Only the first case
        // sets a geometry id; for a fallback it stays unset, and the pose then comes from the
        // weapon's data.
        if (WeaponIdExtensions::IsValidValue(character.weaponId)) {
            _currentWeaponId = character.weaponId;
            const WeaponData* weapon = WeaponIdExtensions::GetData(character.weaponId);
            // A valid geometry in the description wins over the weapon's usual one. If the weapon
            // has no data, the description's id is kept even when it is invalid.
            _currentWeaponGeometryId =
                character.weaponGeometryId.IsValidValue() || !weapon ? character.weaponGeometryId : weapon->geometryId;
        } else if (fallback != None) {
            // Primary takes the skin's first weapon; whatever else is not None takes the second.
            _currentWeaponId = fallback == Primary ? skin->primaryWeaponId : skin->secondaryWeaponId;
        }
    }
    if (WeaponIdExtensions::IsValidValue(_currentWeaponId)) {
        Transform* hand = FindNode(*VisualRootTransform(), "RightWeapon");
        if (!WeaponIdExtensions::GetData(_currentWeaponId))
            Engine::Log::Error("Weapon initialization failed: no weapon with {0} id found", _currentWeaponId.Value());
        else if (!hand)
            Engine::Log::Error("Weapon initialization failed: no weapon root found for {0} character skin",
                               character.heroSkinId.Value());
        else
            _renderWeapon =
                std::make_unique<RenderWeapon>(*hand, RenderWeaponDisplayData{.id = _currentWeaponId.Value(),
                                                                              .geometryId = _currentWeaponGeometryId,
                                                                              .skinId = character.weaponSkinId,
                                                                              .modules = character.weaponModules});
    }
    // Called even if no weapon was made, as it also sets the hands: without one they are opened to
    // 0.4 and reach for nothing.
    ShowWeapon(true);
    // Apart from the weapon in hand, so a special animation doesn't take it off his back.
    _renderSpinedWeapon = MakeSpinedWeapon();
}

std::unique_ptr<RenderWeapon> RenderCharacter::MakeSpinedWeapon() const {
    const Description::CharacterInfo& character = _displayData.character;
    if (!WeaponIdExtensions::IsValidValue(character.spinedWeaponId))
        return nullptr;
    const int id = character.spinedWeaponId.Value();
    const WeaponData* weapon = WeaponIdExtensions::GetData(character.spinedWeaponId);
    if (!weapon || !weapon->asset) {
        // Both messages take the id: the first is for a weapon that has data but no asset, the
        // second for one without data.
        Engine::Log::Error(weapon ? "Weapon initialization failed: no weapon template for {0} id set!"
                                  : "Weapon initialization failed: no weapon with {0} id found!",
                           id);
        return nullptr;
    }
    const std::vector<Transform*>& bones = _uiHeroInstance->WeaponSpineBones();
    const auto bone = static_cast<std::size_t>(weapon->asset->SpineBoneIndexForUI());
    // The bone for previews is the one used, yet the usual one must exist as well. The cast turns
    // -1 into the largest size, so a negative index fails the same test as one past the end.
    if (static_cast<std::size_t>(weapon->asset->SpineBoneIndex()) >= bones.size() || bone >= bones.size()) {
        Engine::Log::Error("Weapon initialization failed: no weapon root found for {0} character skin!",
                           character.heroSkinId.Value());
        return nullptr;
    }
    return std::make_unique<RenderWeapon>(*bones[bone],
                                          RenderWeaponDisplayData{.id = id,
                                                                  .geometryId = character.spinedWeaponGeometryId,
                                                                  .skinId = character.spinedWeaponSkinId,
                                                                  .modules = character.spinedWeaponModules});
}

// Nothing for one that isn't carried.
std::unique_ptr<RenderWeapon> RenderCharacter::MakeAbility(Data::AbilityId id) const {
    const AbilityData* ability = AbilityIdExtensions::GetData(id);
    const AbstractWeapon* weapon = ability && ability->asset ? ability->asset->WeaponTemplate() : nullptr;
    const std::vector<Transform*>& bones = _uiHeroInstance->WeaponSpineBones();
    // The first test guards the second: a template was found only if the ability has data, so its
    // geometry can be read.
    if (!weapon || !ability->geometryId.IsValidValue() ||
        static_cast<std::size_t>(weapon->SpineBoneIndex()) >= bones.size())
        return nullptr;
    // Hangs on the weapon's usual bone, while MakeSpinedWeapon uses the one for previews. The id
    // here is that of the ability, which the flag in the display data says.
    auto carried = std::make_unique<RenderWeapon>(*bones[static_cast<std::size_t>(weapon->SpineBoneIndex())],
                                                  RenderWeaponDisplayData{.id = id.Value(), .isAbility = true}, true);
    carried->SetActive(true);
    return carried;
}

// What he carries makes room for the rest.
void RenderCharacter::ApplyMountOffset(const RenderWeapon* carried,
                                       const std::vector<Data::AbilityId>& abilities) const {
    Transform* model = carried ? carried->VisualRootTransform() : nullptr;
    // A weapon that was not made, or has no model, has nothing to move, so the constructor can
    // pass all four without checks.
    if (!model)
        return;
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(_displayData.character.heroSkinId);
    // A hero whose skin has no data counts as one without a bag.
    const auto offset = carried->Geometry()->MountOptions().GetMountTransformOffset(skin && skin->HasBag(), abilities);
    // The offset is added to where the model is now, so a second call for the same one would move
    // it twice. The constructor makes one for each.
    model->SetLocalPosition(model->LocalPosition() + offset.position);
    // Angles are summed axis by axis and not composed as rotations: (10, 0, 0) with an offset of
    // (0, 90, 0) gives (10, 90, 0).
    model->SetLocalRotation(Engine::Quaternion::Euler(model->LocalRotation().EulerAngles() + offset.rotation));
}

void RenderCharacter::ShowWeapon(bool show) {
    // A weapon without a model doesn't count as held, so the hands are not drawn to grips that
    // aren't there.
    const bool isHolding = show && _renderWeapon && _renderWeapon->VisualRootTransform();
    if (_renderWeapon)
        _renderWeapon->SetActive(show);
    if (_uiHeroInstance)
        _uiHeroInstance->Hold(isHolding ? _renderWeapon->Geometry() : nullptr);
    constexpr float loose = 0.4f; // how far a hand is open that holds nothing
    // Hands close fully, to 0, around a weapon. Hiding it opens them again, so they don't stay
    // clenched around nothing.
    if (_installedCharacterSkin)
        for (const auto hand : {Engine::AvatarIKGoal::LeftHand, Engine::AvatarIKGoal::RightHand})
            _installedCharacterSkin->OpenHand(hand, isHolding ? 0 : loose);
}

std::string RenderCharacter::PoseName() const {
    const Options::AnimationDisplayInfo& animation = _displayData.options.animation;
    // A custom name beats all others and is used as it is, without the ending for a start
    // animation.
    if (animation.UseCustomAnimation())
        return animation.customAnimationName;
    std::string name;
    if (CanUseSpecialAnimation()) {
        // The data can't be null here, since CanUseSpecialAnimation has looked up the same skin.
        name = HeroSkinIdExtensions::GetData(_displayData.character.heroSkinId)->specialAnimationName;
    } else {
        const WeaponGeometryData* geometry = WeaponGeometryIdExtensions::GetData(_currentWeaponGeometryId);
        const WeaponData* weapon = WeaponIdExtensions::GetData(_currentWeaponId);
        Data::LeaderPose pose;
        // A geometry can override the pose of its weapon. With neither, the config is asked for
        // the name of a default pose.
        if (geometry && geometry->overrideLeaderPose)
            pose = geometry->leaderPose;
        else if (weapon)
            pose = weapon->leaderPose;
        name = RenderEntitiesDisplayConfig::Instance().GetAnimationPoseName(pose.Value());
    }
    // "Dance" becomes "Dance_Start" if the start animation is wanted. An empty name stays empty,
    // so that callers still see there is nothing to play.
    return name.empty() || !animation.UseStartAnimation() ? name : name + "_Start";
}

float RenderCharacter::AnimationNormalizedTime() const {
    return _uiHeroInstance ? _uiHeroInstance->Animator().GetCurrentState().normalizedTime : 0;
}

void RenderCharacter::PlayAnimation(float startTime) {
    if (!_uiHeroInstance)
        return;
    Engine::Animator& animator = _uiHeroInstance->Animator();
    // A still hero's animator was switched off after his last pose, and it must be on to take a
    // new one.
    animator.SetEnabled(true);
    // On a card only his head has room, and only where all heads are.
    const HeroData* hero = _displayData.options.animation.isDynamic
                               ? HeroesDataCollection::Instance().GetItem(_displayData.character.heroSkinId)
                               : nullptr;
    // A still picture gets 0, and so does a skin without a hero, so the value of an earlier
    // animation doesn't linger.
    animator.SetInteger("hero", hero ? hero->MovesAs().Value() : 0);
    if (!_animationPoseName.empty())
        animator.Play(_animationPoseName, 0, startTime);
    PlayProps();
    animator.Step(startTime);
    animator.Pose();
    // Only after the pose has been taken: a still hero keeps it with the animator off, a dynamic
    // one goes on moving.
    animator.SetEnabled(_displayData.options.animation.isDynamic);
}

void RenderCharacter::ChangeAnimation(const Options::AnimationDisplayInfo& animationInfo, bool instant) {
    constexpr float transition = 0.15f; // seconds
    if (!_uiHeroInstance)
        return;
    // Stored first, because PoseName, InitializeProps and PlayProps all read it from there.
    _displayData.options.animation = animationInfo;
    _animationPoseName = PoseName();
    // Blends over 0.15 s only if the new animation moves and no instant change is asked for;
    // otherwise it switches at once. With no pose name the animator goes on as it was.
    if (!_animationPoseName.empty())
        _uiHeroInstance->Animator().CrossFade(_animationPoseName, animationInfo.isDynamic && !instant ? transition : 0);
    // Before PlayProps, which plays whatever instances are there: the old props have to go first.
    InitializeProps();
    PlayProps();
}

void RenderCharacter::InitializeProps() {
    std::vector<SpecialAnimationProps*> templates = _displayData.options.animation.specialAnimationProps;
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(_displayData.character.heroSkinId);
    // Props in the description come first. The skin's own are used only with its special
    // animation, and only if it overrides the pose.
    if (templates.empty() && CanUseSpecialAnimation() && skin->overrideLeaderPose)
        templates = skin->specialAnimationProps;
    // The same list means that the instances made from it are kept, so a change of animation with
    // equal props makes nothing new.
    if (templates == _propsTemplates)
        return;
    ClearProps();
    _propsTemplates = templates;
    for (const SpecialAnimationProps* original : templates) {
        if (!original) // newer than this client
            continue;
        // A prop whose bone is not in this model hangs on the model's root instead of being left
        // out.
        Transform* bone = FindNode(*VisualRootTransform(), original->RootBoneName());
        SpecialAnimationProps& prop = SceneObjectUtils::Instantiate(*original, bone ? bone : VisualRootTransform());
        _props.emplace_back(&prop);
        if (original->TryToPlaceOutside())
            _externalProps.emplace_back(&prop.GetSceneObject());
        // Props can be made long after SetLayer was called, by ChangeAnimation, so they take the
        // layer the model has now. On another one the capture camera might not draw them.
        SceneObjectUtils::SetLayerRecursively(prop.GetSceneObject(),
                                              VisualRootTransform()->GetSceneObject().GetLayer());
    }
}

void RenderCharacter::ClearProps() {
    for (const auto& prop : _props)
        if (prop)
            SceneObjectUtils::Destroy(&prop->GetSceneObject());
    _props.clear();
    // Forgotten together with the instances. Otherwise InitializeProps would find the same list
    // and make none.
    _propsTemplates.clear();
    _externalProps.clear();
}

void RenderCharacter::PlayProps() {
    const Options::AnimationDisplayInfo& animation = _displayData.options.animation;
    const auto& timings = animation.specialAnimationPropsTimings;
    for (std::size_t i = 0; i < _props.size(); ++i) {
        SpecialAnimationProps* prop = _props[i].Get();
        if (!prop)
            continue;
        // Props made for another pose are hidden, not destroyed, so they can come back if that
        // pose is played later.
        prop->SetObjectActive(prop->BelongsTo(_animationPoseName));
        // Timings belong to props by position, so they are used only if there are as many. Where a
        // null template was skipped, three timings meet two props, and all of them play by the
        // start option instead of with a neighbour's timing.
        if (timings.size() == _props.size())
            prop->Play(timings[i].AnimationName(), timings[i].NormalizedTime());
        else
            prop->Play(animation.UseStartAnimation());
    }
}

void RenderCharacter::ApplyOutline(const RenderEntityOutlinePreset& preset) const {
    // Written to each renderer's own properties, so the values hold for this hero's parts alone.
    const auto outline = [&](Engine::Renderer& renderer) {
        for (const auto& [name, color] : preset.ColorsInfo())
            renderer.OwnProperties().SetColor(name, color);
        for (const auto& [name, size] : preset.SizeInfo())
            renderer.OwnProperties().SetFloat(name, size);
    };
    // Takes a missing model as nothing to do, which lets the loops below pass parts that were
    // never made.
    const auto outlineAll = [&](OutlineType part, const Transform* model) {
        if (model && preset.Covers(part))
            for (Engine::Renderer* renderer : model->GetSceneObject().GetComponentsInChildren<Engine::Renderer>(true))
                outline(*renderer);
    };
    if (const CharacterHeroSkin* skin = _installedCharacterSkin.Get(); skin && preset.Covers(OutlineType::Character)) {
        // The skin lists its own renderers. Searching the model instead would also find the
        // weapons and abilities that hang on its bones, which the preset covers by separate types.
        for (Engine::Renderer* renderer : skin->Renderers())
            outline(*renderer);
        // The hat is gone through by itself, but counts as part of the character.
        if (skin->hatGeometry)
            outlineAll(OutlineType::Character, &skin->hatGeometry->GetTransform());
    }
    for (const RenderWeapon* weapon : {_renderWeapon.get(), _renderSpinedWeapon.get()})
        outlineAll(OutlineType::Weapon, weapon ? weapon->VisualRootTransform() : nullptr);
    for (const RenderWeapon* ability : {_firstAbility.get(), _secondAbility.get()})
        outlineAll(OutlineType::Ability, ability ? ability->VisualRootTransform() : nullptr);
    for (const auto& prop : _props)
        if (prop)
            outlineAll(OutlineType::Props, &prop->GetTransform());
}

namespace {

bool HasPose(const std::string& name, std::string& message) {
    // Content without a pose of its own is valid.
    if (name.empty())
        return true;
    // Written before the search, so it is there after a success too; it means something only when
    // the result is false.
    message = "heroes have no pose \"" + name + "\" in previews";
    const auto* poses = Engine::Assets::Load<Engine::AnimatorController>("animation/Leader");
    // The pose may be in any layer. If the controller can't be loaded, every named pose counts as
    // missing.
    return poses && std::ranges::any_of(poses->layers, [&](const Engine::AnimatorLayer& layer) {
               return std::ranges::count(layer.states, name, &Engine::AnimatorState::name) > 0;
           });
}

// The plus turns the lambda into a plain function pointer, whose first parameter gives the kind of
// content to check.
const Data::ContentCheck tauntPoseCheck(+[](const HeroEmotionData& emotion, std::string& message) {
    return HasPose(emotion.UIAnimationPoseName(), message);
});
const Data::ContentCheck skinPoseCheck(+[](const HeroSkinData& skin, std::string& message) {
    return HasPose(skin.specialAnimationName, message);
});

} // namespace

} // namespace Game::UI
