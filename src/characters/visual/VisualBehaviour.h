#pragma once

#include "characters/visual/MaterialAnimation.h"
#include "content/cosmetics/HeroSkinData.h"
#include "engine/object/Ref.h"

#include <memory>
#include <optional>
#include <vector>

namespace Game::CharacterLogic {

class VisualLogic;

// The materials that a renderer wears in turn.
struct MaterialData {
    Engine::Ref<Engine::Renderer> renderer;
    Engine::Material* baseMaterial = nullptr;
    Engine::Material* invisible = nullptr;
    Engine::Material* smokeVisibility = nullptr;
};

// How one character stands out to who looks on, by what the two are to each other: with a line around it, shining
// through walls, fading from sight.
class VisualBehaviour {
public:
    struct CharacterRenderer {
        enum class Type : std::uint8_t { Outfit = 0, Ragdoll = 1, Weapons = 2 };

        bool operator==(const CharacterRenderer&) const = default;

        Type type = Type::Outfit;
        Engine::Ref<Engine::Renderer> renderer;
    };

    // What holds for the character in this frame.
    struct UpdateMaterialProperties {
        bool aimed = false; // by the local player
        bool marked = false;
        bool invisible = false;
        bool wasInvisible = false; // for so long that nobody is to see it begin
        bool visibleInSmoke = false;
        bool coversPlayer = false; // stands before him, as the player sees it
    };

    VisualBehaviour(VisualLogic& visualLogic, VisualBehaviourType type);
    virtual ~VisualBehaviour();

    // Known ones are left out.
    void AddRenderers(const std::vector<CharacterRenderer>& renderers);
    // What it shows goes on with somebody else.
    void RemoveRenderers(const std::vector<Engine::Renderer*>& renderers);
    // Shown where the character vanishes and comes back. Each may be none.
    void InitInvisibleEffects(const Engine::SceneObject* enter, const Engine::SceneObject* exit);
    void ActivateInvisEffect(bool enable);
    void EnableInvisibility(bool enable, bool immediate);
    void EnableSmokeVisibility(bool enable, bool immediate);

    virtual void OnDeath();
    virtual void OnRevive();
    virtual void UpdateMaterial(const UpdateMaterialProperties& properties);
    virtual void UpdateRagdollMaterials(const UpdateMaterialProperties& properties);
    virtual void ResetColors();

    const Engine::Color& MarkTargetColor() const { return _markTargetColor; }
    const VisualBehaviourSettings& Settings() const { return _settings; }
    template <class Call>
    void ForEachMaterial(Call call) {
        _shown.reset();
        for (const MaterialData& data : _materials)
            if (data.renderer)
                call(*data.renderer, data);
    }

    bool IsInvisible = false;
    bool IsInBlink = false;
    bool IsInSmoke = false;

protected:
    // What all renderers of a kind show at once.
    struct Paint {
        bool operator==(const Paint&) const = default;

        float amount = 0;
        float silhouette = 0;
        std::optional<Engine::Color> outlineColor;
        std::optional<float> power; // of one who can't be seen by others
        float opacity = 1;
        float greyness = 0;
        Engine::Color rim = {}; // tells whose side he is on
        float rimOver = 0;      // smoke from 0.5 on, and whatever covers him from 1 on
    };

    virtual void SetupMaterialsForRenderer(const CharacterRenderer& renderer);
    bool IsFading() const { return _fadeMatAnimation && _fadeMatAnimation->IsActive; }
    // One step up or down. A negative time stands for that of the settings.
    void UpdateSilhouetteValue(bool increase, float customTime = -1);
    void UpdateOutlineValue(bool increase);
    void UpdateColor(bool toAimColor);
    void Show(Paint paint);
    void ShowOnRagdoll(Paint paint);
    bool HasBlood() const;

    VisualLogic& _visualLogic;
    VisualBehaviourSettings _settings;
    Engine::Color _markTargetColor;
    Engine::Color _outlineColor;
    float _colorLerpValue = 0;
    float _silhouetteValue = 0;
    float _outlineValue = 0; // metres
    bool _isHeroSkinAnimated = false;
    std::unique_ptr<MaterialAnimation> _fadeMatAnimation;
    std::unique_ptr<MaterialAnimation> _smokeVisibilityMatAnimation;

private:
    static void Apply(Engine::Renderer& renderer, const Paint& paint);
    void FollowCharacter();
    void AddRim(Paint& paint) const;

    std::vector<CharacterRenderer> _renderers;
    std::vector<Engine::Ref<Engine::Renderer>> _ragdollRenderers;
    std::vector<MaterialData> _materials;
    // What was painted last, unless something else changed the renderers since then.
    std::optional<Paint> _shown;
    std::optional<Paint> _shownOnRagdoll;
    Engine::Ref<Engine::SceneObject> _enableEffect;
    Engine::Ref<Engine::SceneObject> _disableEffect;
    Engine::Ref<Engine::SceneObject> _activeEffect;
};

class VisualBehaviourFactory {
public:
    // By what the character is to the player at this device.
    static std::unique_ptr<VisualBehaviour> GetVisualBehaviour(VisualLogic& visualLogic);
};

} // namespace Game::CharacterLogic
