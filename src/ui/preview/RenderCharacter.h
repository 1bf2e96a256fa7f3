#pragma once

#include "engine/scene/Component.h"
#include "ui/preview/RenderEntity.h"

#include <memory>

namespace Engine {
class Animator;
}

namespace Game {

class CharacterHeroSkin;
class RenderEntityOutlinePreset;
class SpecialAnimationProps;

namespace UI {

// The body of a hero in previews: bones, and the hands on whatever he holds.
class UILeader : public Engine::Component {
    REFLECTED(UILeader)

public:
    const std::vector<Engine::Transform*>& WeaponSpineBones() const { return _weaponSpineBones; }
    Engine::Animator& Animator() const { return *_animator; }
    // Both hands hold on to the model; null lets them go.
    void Hold(const WeaponGeometry* model);

    void OnAnimatorIK(int layer) override;

private:
    std::vector<Engine::Transform*> _weaponSpineBones; // on which weapons and abilities are carried
    Engine::Animator* _animator = nullptr;
    Engine::Ref<const WeaponGeometry> _held;
};

// A hero with all that he wears and carries, in one of his poses.
class RenderCharacter final : public RenderEntity {
public:
    using Description = RenderCharacterDisplayData;
    using Options = RenderCharacterDisplayOptions;

    RenderCharacter(Engine::Transform& root, const UILeader& model, const Description& displayData);
    ~RenderCharacter() override;

    // The first active one of that name, the root first, then depth first.
    static Engine::Transform* FindNode(const Engine::Transform& root, std::string_view name);

    const Description& DisplayData() const { return _displayData; }
    const std::string& AnimationPoseName() const { return _animationPoseName; }
    float AnimationNormalizedTime() const;
    // Those that stand beside him.
    const std::vector<Engine::Ref<Engine::SceneObject>>& ExternalProps() const { return _externalProps; }
    Engine::Transform* VisualRootTransform() const override;
    bool IsLoading() const override;
    void SetLayer(int layer) override;

    // From a point of the animation, as a share of its length. A still hero keeps the pose of that moment.
    void PlayAnimation(float startTime);
    void ChangeAnimation(const Options::AnimationDisplayInfo& animationInfo, bool instant);
    void ShowWeapon(bool show);

private:
    bool CanUseSpecialAnimation() const;
    void InstallSkin();
    void InitializeWeapons();
    std::unique_ptr<RenderWeapon> MakeSpinedWeapon() const;
    std::unique_ptr<RenderWeapon> MakeAbility(Data::AbilityId id) const;
    void ApplyMountOffset(const RenderWeapon* carried, const std::vector<Data::AbilityId>& abilities) const;
    std::string PoseName() const;
    void InitializeProps();
    void ClearProps();
    void PlayProps();
    void ApplyOutline(const RenderEntityOutlinePreset& preset) const;

    Description _displayData;
    Data::WeaponId _currentWeaponId; // that he really holds
    Data::WeaponGeometryId _currentWeaponGeometryId;
    Engine::Ref<UILeader> _uiHeroInstance;
    Engine::Ref<CharacterHeroSkin> _installedCharacterSkin;
    std::unique_ptr<RenderWeapon> _renderWeapon;
    std::unique_ptr<RenderWeapon> _renderSpinedWeapon;
    std::unique_ptr<RenderWeapon> _firstAbility;
    std::unique_ptr<RenderWeapon> _secondAbility;
    std::vector<Engine::Ref<SpecialAnimationProps>> _props;
    std::vector<SpecialAnimationProps*> _propsTemplates; // of which those are copies
    std::vector<Engine::Ref<Engine::SceneObject>> _externalProps;
    std::string _animationPoseName;
};

} // namespace UI
} // namespace Game
