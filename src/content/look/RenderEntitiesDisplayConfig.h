#pragma once

#include "content/look/RenderDisplayData.h"
#include "core/frame/ConfigSingleton.h"

#include <map>

namespace Engine {
class SceneObject;
}

namespace Game {

// The animation in which leaders of this kind stand.
struct RenderCharacterAnimationPose {
    REFLECTED_RECORD(RenderCharacterAnimationPose)

    Data::LeaderPose leaderPose;
    std::string poseName;
};

// How models stand and look in previews: usually, and where something is sold.
class RenderEntitiesDisplayConfig : public Utils::ConfigSingleton<RenderEntitiesDisplayConfig> {
    REFLECTED(RenderEntitiesDisplayConfig)

public:
    using Options = UI::RenderCharacterDisplayOptions;
    using UsageContext = UI::UsageContext;

    struct CharacterDisplayInfo {
        REFLECTED_RECORD(CharacterDisplayInfo)

        std::vector<UsageContext> _usageContexts;
        std::vector<Options> _displayOptions; // one
    };

    // For every pair of a placement and a context. The lists are by the models of the preview; the first entry stands
    // for all beyond the last.
    struct ProductPlacementCharacterDisplayInfoOverride {
        REFLECTED_RECORD(ProductPlacementCharacterDisplayInfoOverride)

        std::size_t EntitiesAmount() const {
            return _overrideAnimation ? _animationsInfo.size() : _outlinePresetIds.size();
        }

        std::string _reason; // for authors
        std::vector<Data::PPID> _productPlacementIds;
        std::vector<UsageContext> _usageContexts;
        bool _overrideAnimation = false;
        std::vector<Options::AnimationDisplayInfo> _animationsInfo;
        bool _overrideOutline = false;
        std::vector<Data::RenderEntityOutlinePresetId> _outlinePresetIds;
        Engine::SceneObject* _lightingOverride = nullptr; // a template with lamps
    };
    struct ProductPlacementWeaponDisplayInfoOverride {
        REFLECTED_RECORD(ProductPlacementWeaponDisplayInfoOverride)

        std::string _reason;
        std::vector<Data::PPID> _productPlacementIds;
        std::vector<UsageContext> _usageContexts;
        std::vector<Data::RenderEntityOutlinePresetId> _outlinePresetIds;
    };

    // Empty for a pose without one.
    std::string GetAnimationPoseName(int leaderPose) const;
    Options GetDefaultCharacterDisplayOptionsForUsageContext(UsageContext context) const;
    Options GetProductPlacementCharacterDisplayOptions(Data::PPID id, UsageContext context, int characterIndex) const;
    // Null for the scene's own.
    Engine::SceneObject* GetProductPlacementCharacterLightingOverride(Data::PPID id, UsageContext context) const;
    Data::RenderEntityOutlinePresetId GetProductPlacementWeaponDisplayOutline(Data::PPID id, UsageContext context,
                                                                              int weaponIndex) const;

    // Authoring checks.
    bool ValidateAnimationPoses(std::string& message) const;
    bool ValidateCharactersDefaultDisplay(std::string& message) const;
    bool ValidateProductPlacementCharactersDisplayOverride(std::string& message) const;
    bool ValidateProductPlacementWeaponsDisplayOverride(std::string& message) const;

    void AfterFieldsRead() { _isDataCached = false; }

private:
    using Place = std::pair<Data::PPID, UsageContext>; // 0 for the usual ones

    void CacheData() const;
    void CacheCharacters(const ProductPlacementCharacterDisplayInfoOverride& entry, const Place& place) const;
    template <class T>
    static const T* At(const std::map<Place, std::vector<T>>& cache, const Place& place, int index);

    std::vector<RenderCharacterAnimationPose> _characterAnimationPoses;
    std::vector<CharacterDisplayInfo> _charactersDefaultDisplay;
    std::vector<ProductPlacementCharacterDisplayInfoOverride> _productPlacementCharactersDisplayOverride;
    std::vector<ProductPlacementWeaponDisplayInfoOverride> _productPlacementWeaponsDisplayOverride;
    Data::RenderEntityOutlinePresetId _noOutline;

    mutable bool _isDataCached = false;
    mutable std::map<Place, std::vector<Options>> _characters;
    mutable std::map<Place, Engine::SceneObject*> _lighting;
    mutable std::map<Place, std::vector<Data::RenderEntityOutlinePresetId>> _weapons;
};

} // namespace Game
