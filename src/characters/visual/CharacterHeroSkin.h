#pragma once

#include "config/ids/Ids.h"
#include "content/cosmetics/HeroSkinData.h"
#include "core/assets/AssetReferenceWrapper.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace Engine {
struct Color;
class Renderer;
class SkinnedRenderer;
class Texture;
enum class AvatarIKGoal : std::uint8_t;
} // namespace Engine

namespace Game {

class HatGeometry;

// Battle modules that give carried items another look. None: the skin's own.
class ICharacterStaticPickableVisuals {
public:
    virtual ~ICharacterStaticPickableVisuals() = default;
    virtual const std::vector<CharacterHeroSkinData::PickableItemStaticVisual>*
    GetCharacterStaticPickableVisuals(Data::HeroSkinId skinId) = 0;
};
class ICharacterSkinnedPickableVisuals {
public:
    virtual ~ICharacterSkinnedPickableVisuals() = default;
    virtual const std::vector<CharacterHeroSkinData::PickableItemSkinnedVisual>*
    GetCharacterSkinnedPickableVisuals(Data::HeroSkinId skinId) = 0;
};

// The clothes of one character model: body, hat, accessories, and what it shows while it carries something.
class CharacterHeroSkin : public Engine::Component {
    REFLECTED(CharacterHeroSkin)

public:
    template <class T>
    struct Part {
        PickableItemType type = PickableItemType::None;
        Engine::Ref<T> part; // none where something was missing
    };

    // Dresses the model below the root. Without a valid hat the skin's own one is put on.
    static CharacterHeroSkin* Install(Data::HeroSkinId skinId, Data::HatId hatId, Engine::Transform& root,
                                      Engine::Transform* head, bool useEffects);
    static void DestroyAndCleanup(CharacterHeroSkin* skin);

    // In matches everybody who has a team wears one, by which teams are told apart.
    void WearVest();
    void ColorVest(const Engine::Color& color) const;
    // All but the vest, so that nobody takes him for another one in the same clothes.
    void Dye(const Engine::Color& color) const;
    // How far a hand is stretched: 0 for a fist, 1 for a flat one.
    void OpenHand(Engine::AvatarIKGoal hand, float share);
    bool LoadingInProgress() const { return _loadingCharacterTexturesAmount >= 1 || _isHatTexturesLoading; }
    void SwitchVisualState(bool isEnabled);
    // What the character carries takes the place of what it wears there.
    void SwitchPickableVisualState(PickableItemType type, bool enable);
    void ProcessSceneObjectiveTickScore(PickableItemType type);
    // In the order in which they were put on; without the hat.
    Engine::BriefList<Engine::Renderer*> Renderers() const;

    void OnDestroy() override { Cleanup(); }

    // Whenever nothing is left to load; for a skin without textures before anybody can listen.
    Engine::Event<> OnTexturesLoaded;

    Engine::Ref<Engine::Renderer> mesh;
    Engine::Ref<Engine::SkinnedRenderer> hands;
    Engine::Ref<HatGeometry> hatGeometry;
    std::vector<Part<Engine::Renderer>> staticAccessories;
    std::vector<Part<Engine::Renderer>> skinnedAccessories;
    std::vector<Part<Engine::Renderer>> staticPickableVisuals;
    std::vector<Part<Engine::Renderer>> skinnedPickableVisuals;
    std::vector<Part<CharacterAccessoryVisualBehaviour>> skinnedPickableVisualBehaviours; // of skinnedPickableVisuals
    std::vector<Engine::Ref<Engine::SceneObject>> effects;

private:
    // Parts that wear the same one share it.
    struct SkinTexture {
        Engine::AssetReference reference;
        Engine::Texture* texture = nullptr; // none until it is loaded
        std::vector<Engine::Ref<Engine::Renderer>> wearers{};
    };

    using Bones = std::unordered_map<std::string, Engine::Transform*>;

    void PutOn(const CharacterHeroSkinData& asset, Data::HeroSkinId skinId, Data::HatId hatId, Engine::Transform* head,
               bool useEffects);
    Engine::Renderer* InstallSkinned(const Engine::Renderer* original, Engine::Material* material,
                                     const Engine::AssetReference& texture, bool enable, const Bones& bones);
    Engine::Renderer* InstallStatic(const CharacterHeroSkinData::StaticAccessory& accessory, bool enable,
                                    const Bones& bones);
    void InstallBehaviour(const CharacterHeroSkinData::SkinnedAccessory& accessory, const Bones& bones);
    void InitializeHat(const CharacterHeroSkinData& asset, Data::HeroSkinId skinId, Data::HatId hatId,
                       Engine::Transform& head);
    void InitializeEffects(const CharacterHeroSkinData& asset, const Bones& bones);
    void TryToLoadSkinTexture(const Engine::AssetReference& reference, Engine::Renderer& renderer);
    void OnCharacterTextureLoaded(SkinTexture& loaded, ResourceLoadingResult result, Engine::Texture* texture);
    void OnHatTexturesLoaded();
    void Cleanup();

    std::vector<Addressables::AssetReferenceWrapper::Pointer> _textureAssetReferenceWrappers;
    std::vector<SkinTexture> _textures;
    int _loadingCharacterTexturesAmount = 0;
    bool _isHatTexturesLoading = false;
    bool _pickableVisualStateInitialized = false;
    bool _pickableVisualState = false;
    Engine::Ref<Engine::Renderer> _vest;
    Bones _bones; // of the bare model
};

} // namespace Game
