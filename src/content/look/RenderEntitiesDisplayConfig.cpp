#include "content/look/RenderEntitiesDisplayConfig.h"

#include "characters/visual/ModelParts.h"
#include "config/model/ContentCheck.h"
#include "engine/base/Format.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <set>

namespace Game {

using Engine::NoBase, Engine::NoPatch;

REFLECT(RenderCharacterAnimationPose, NoBase, FIELD(leaderPose), FIELD(poseName))
REFLECT(RenderEntitiesDisplayConfig::CharacterDisplayInfo, NoBase, FIELD(_usageContexts), FIELD(_displayOptions))
REFLECT(RenderEntitiesDisplayConfig::ProductPlacementCharacterDisplayInfoOverride, NoBase, FIELD(_reason, NoPatch),
        FIELD(_productPlacementIds), FIELD(_usageContexts), FIELD(_overrideAnimation), FIELD(_animationsInfo),
        FIELD(_overrideOutline), FIELD(_outlinePresetIds), FIELD(_lightingOverride))
REFLECT(RenderEntitiesDisplayConfig::ProductPlacementWeaponDisplayInfoOverride, NoBase, FIELD(_reason, NoPatch),
        FIELD(_productPlacementIds), FIELD(_usageContexts), FIELD(_outlinePresetIds))
REFLECT(RenderEntitiesDisplayConfig, Engine::ConfigAsset, FIELD(_characterAnimationPoses, NoPatch),
        FIELD(_charactersDefaultDisplay), FIELD(_productPlacementCharactersDisplayOverride),
        FIELD(_productPlacementWeaponsDisplayOverride), FIELD(_noOutline, NoPatch))

namespace {

using Options = RenderEntitiesDisplayConfig::Options;

#define CHECK(Name)                                                                                                    \
    const Data::ContentCheck check##Name(+[](const RenderEntitiesDisplayConfig& config, std::string& message) {        \
        return config.Validate##Name(message);                                                                         \
    });
CHECK(AnimationPoses)
CHECK(CharactersDefaultDisplay)
CHECK(ProductPlacementCharactersDisplayOverride)
CHECK(ProductPlacementWeaponsDisplayOverride)
#undef CHECK

template <class T>
const T& AtOrFirst(const std::vector<T>& list, std::size_t index) {
    return index < list.size() ? list[index] : list.front();
}

} // namespace

template <class T>
const T* RenderEntitiesDisplayConfig::At(const std::map<Place, std::vector<T>>& cache, const Place& place, int index) {
    const auto found = cache.find(place);
    return index < 0 || found == cache.end() || found->second.empty()
               ? nullptr
               : &AtOrFirst(found->second, static_cast<std::size_t>(index));
}

void RenderEntitiesDisplayConfig::CacheData() const {
    if (_isDataCached)
        return;
    _isDataCached = true;
    _characters.clear();
    _lighting.clear();
    _weapons.clear();
    for (const CharacterDisplayInfo& entry : _charactersDefaultDisplay)
        for (const UsageContext context : entry._usageContexts)
            _characters.try_emplace({Data::PPID(), context}, entry._displayOptions);
    for (const auto& entry : _productPlacementCharactersDisplayOverride)
        for (const Data::PPID id : entry._productPlacementIds)
            for (const UsageContext context : entry._usageContexts)
                CacheCharacters(entry, {id, context});
    for (const auto& entry : _productPlacementWeaponsDisplayOverride)
        for (const Data::PPID id : entry._productPlacementIds)
            for (const UsageContext context : entry._usageContexts)
                if (!_weapons.try_emplace({id, context}, entry._outlinePresetIds).second)
                    Engine::Log::Error("Weapon outlines caching error: {0} PPID already contains data for {1} usage "
                                       "context",
                                       id.Value(), Engine::EnumName(context));
}

// Several entries for one place complete each other.
void RenderEntitiesDisplayConfig::CacheCharacters(const ProductPlacementCharacterDisplayInfoOverride& entry,
                                                  const Place& place) const {
    const auto [found, isNew] = _characters.try_emplace(place);
    std::vector<Options>& list = found->second;
    if (isNew) {
        const Options* usual = At(_characters, {Data::PPID(), place.second}, 0);
        if (!usual)
            usual = At(_characters, {Data::PPID(), UsageContext::Default}, 0);
        list.assign(entry.EntitiesAmount(), usual ? *usual : Options());
    }
    for (std::size_t i = 0; i < list.size(); ++i) {
        if (entry._overrideAnimation && !entry._animationsInfo.empty())
            list[i].animation = AtOrFirst(entry._animationsInfo, i);
        if (entry._overrideOutline && !entry._outlinePresetIds.empty())
            list[i].outlinePresetId = AtOrFirst(entry._outlinePresetIds, i);
    }
    _lighting[place] = entry._lightingOverride;
}

std::string RenderEntitiesDisplayConfig::GetAnimationPoseName(int leaderPose) const {
    for (const RenderCharacterAnimationPose& pose : _characterAnimationPoses)
        if (pose.leaderPose.Value() == leaderPose)
            return pose.poseName;
    return {};
}

Options RenderEntitiesDisplayConfig::GetDefaultCharacterDisplayOptionsForUsageContext(UsageContext context) const {
    return GetProductPlacementCharacterDisplayOptions({}, context, 0);
}

Options RenderEntitiesDisplayConfig::GetProductPlacementCharacterDisplayOptions(Data::PPID id, UsageContext context,
                                                                                int characterIndex) const {
    CacheData();
    const Options* options = At(_characters, {id, context}, characterIndex);
    for (const UsageContext usual : {context, UsageContext::Default})
        if (!options)
            options = At(_characters, {Data::PPID(), usual}, 0);
    return options ? *options : Options();
}

Engine::SceneObject*
RenderEntitiesDisplayConfig::GetProductPlacementCharacterLightingOverride(Data::PPID id, UsageContext context) const {
    CacheData();
    const auto found = _lighting.find({id, context});
    return found == _lighting.end() ? nullptr : found->second;
}

Data::RenderEntityOutlinePresetId
RenderEntitiesDisplayConfig::GetProductPlacementWeaponDisplayOutline(Data::PPID id, UsageContext context,
                                                                     int weaponIndex) const {
    CacheData();
    const Data::RenderEntityOutlinePresetId* outline = At(_weapons, {id, context}, weaponIndex);
    return outline ? *outline : _noOutline;
}

bool RenderEntitiesDisplayConfig::ValidateAnimationPoses(std::string& message) const {
    for (const RenderCharacterAnimationPose& pose : _characterAnimationPoses)
        if (std::ranges::count_if(_characterAnimationPoses, [&](const RenderCharacterAnimationPose& other) {
                return other.leaderPose == pose.leaderPose || other.poseName == pose.poseName;
            }) > 1) {
            message = Engine::Format("Animation poses contains data duplication of {0}|{1}", pose.leaderPose.Value(),
                                     pose.poseName);
            return false;
        }
    return true;
}

bool RenderEntitiesDisplayConfig::ValidateCharactersDefaultDisplay(std::string& message) const {
    std::vector<UsageContext> contexts;
    for (const CharacterDisplayInfo& entry : _charactersDefaultDisplay) {
        if (entry._displayOptions.size() != 1) {
            message = "Characters default display contains options for more than one character";
            return false;
        }
        for (const UsageContext context : entry._usageContexts) {
            if (std::ranges::count(contexts, context) > 0) {
                message = Engine::Format("Characters default display contains more than one {0} context usage",
                                         Engine::EnumName(context));
                return false;
            }
            contexts.push_back(context);
        }
    }
    message = "Characters default display does not contain default usage context";
    return std::ranges::count(contexts, UsageContext::Default) > 0;
}

bool RenderEntitiesDisplayConfig::ValidateProductPlacementCharactersDisplayOverride(std::string& message) const {
    constexpr std::string_view element = "Product placement characters display override contains element [{0}] that ";
    struct Use {
        std::size_t page;
        const ProductPlacementCharacterDisplayInfoOverride* entry;
    };
    std::map<Place, std::vector<Use>> uses;
    std::size_t page = 0;
    for (const auto& entry : _productPlacementCharactersDisplayOverride) {
        ++page;
        const char* fault = nullptr;
        if (entry._overrideAnimation && entry._overrideOutline &&
            entry._animationsInfo.size() != entry._outlinePresetIds.size())
            fault = "overrides both animation and outline but their size does not match";
        else if (entry._overrideAnimation && entry._animationsInfo.empty())
            fault = "marked for animation override but animations list is empty";
        else if (entry._overrideOutline && entry._outlinePresetIds.empty())
            fault = "marked for outlines override but outlines list is empty";
        else if (!entry._overrideAnimation && !entry._overrideOutline && !entry._lightingOverride)
            fault = "does not override anything";
        if (fault) {
            message = Engine::Format(std::string(element) + fault, page);
            return false;
        }
        for (const Data::PPID id : entry._productPlacementIds)
            for (const UsageContext context : entry._usageContexts) {
                std::vector<Use>& earlier = uses[{id, context}];
                for (const Use& use : earlier) {
                    const char* twice = use.entry->_overrideAnimation && entry._overrideAnimation ? "animations"
                                        : use.entry->_overrideOutline && entry._overrideOutline   ? "outlines"
                                                                                                  : nullptr;
                    const bool isLitTwice = use.entry->_lightingOverride && entry._lightingOverride &&
                                            use.entry->_lightingOverride != entry._lightingOverride;
                    if (!twice && !isLitTwice)
                        continue;
                    const std::string_view format =
                        twice ? "Product placement characters display override contains duplicate usage (pages {0} and "
                                "{1}) of {2} PPID with {3} usage context for {4} override"
                              : "Product placement characters display (pages {0} and {1}) of {2} PPID with {3} usage "
                                "context override lighting but using different templates";
                    message = Engine::Format(format, use.page, page, id.Value(), Engine::EnumName(context),
                                             twice ? twice : "");
                    return false;
                }
                earlier.push_back({page, &entry});
            }
    }
    return true;
}

bool RenderEntitiesDisplayConfig::ValidateProductPlacementWeaponsDisplayOverride(std::string& message) const {
    constexpr std::string_view twice = "Product placement weapons display override contains duplicate usage of ";
    std::set<Place> known;
    for (const auto& entry : _productPlacementWeaponsDisplayOverride)
        for (const Data::PPID id : entry._productPlacementIds)
            for (const UsageContext context : entry._usageContexts) {
                if (std::ranges::count(entry._productPlacementIds, id) > 1)
                    message = Engine::Format(std::string(twice) + "{0} product placement", id.Value());
                else if (std::ranges::count(entry._usageContexts, context) > 1)
                    message = Engine::Format(std::string(twice) + "{0} usage context", Engine::EnumName(context));
                else if (!known.emplace(id, context).second)
                    message = Engine::Format(std::string(twice) + "[{0}:{1}]", id.Value(), Engine::EnumName(context));
                else
                    continue;
                return false;
            }
    return true;
}

} // namespace Game
