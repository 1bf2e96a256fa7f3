#pragma once

#include "config/ids/Ids.h"
#include "content/look/UsageContext.h"
#include "core/util/AnimatorUtils.h"

#include <optional>

namespace Game {

class SpecialAnimationProps;

namespace UI {

// The scenes in which models are drawn for the interface. Those from 101 to 200 and from 501 to 600 are live.
enum class ERenderSceneType : std::int32_t {
    None = 0,
    Static_SingleCharacterDefaultPortrait = 1,
    Static_SingleCharacterDefaultFullBody = 2,
    Static_OfferTwoTaunts = 3,
    Static_HeroInLaurel = 4,
    Static_OfferOneTaunt = 5,
    Static_SelectHeroOnMission = 6,
    Dynamic_MainMenu = 101,
    Dynamic_ClanMissionSelect = 102,
    Dynamic_KitBundleViewSingleCharacter = 103,
    Dynamic_BattleLeaders = 104,
    Dynamic_BattleKiller = 105,
    Dynamic_StarterKit = 106,
    Dynamic_ZombieLobbyHeroes = 107,
    Dynamic_SingleCharacterDefaultFullBody = 108,
    Dynamic_EmotionPreview = 109,
    Dynamic_EquipmentPreview = 110,
    Dynamic_OfferTwoTaunts = 111,
    Dynamic_PopupOperatorPreview = 112,
    Dynamic_OperatorAnnouncement = 113,
    Dynamic_OfferOneTaunt = 114,
    Dynamic_FeaturePopup = 115,
    Dynamic_OperatorSelection = 116,
    Dynamic_TauntReward = 117,
    Static_SingleWeaponDefault = 201,
    Static_SingleWeaponOrthographic = 202,
    Static_KitSingleAbility = 203,
    Static_SingleModuleDefault = 301,
    Static_SingleHatDefault = 401,
    Static_SingleKitReward = 402,
    Dynamic_SingleWeaponDefault = 501
};

class ERenderSceneTypeExtension {
public:
    static constexpr bool IsDynamic(ERenderSceneType type) {
        const auto value = static_cast<std::int32_t>(type);
        return (value > 100 && value <= 200) || (value > 500 && value <= 600);
    }
};

// How a hero stands, moves and is outlined in a preview.
struct RenderCharacterDisplayOptions {
    REFLECTED_RECORD(RenderCharacterDisplayOptions)

    // What he holds when nobody says which weapon: one of his skin's own.
    enum class EWeaponDisplayType : std::uint8_t { None = 0, Primary = 1, Secondary = 2 };
    enum class EAnimationDisplayType : std::uint8_t {
        None = 0, // the idle pose, too
        Idle = 1,
        Idle_Start = 2,
        Special = 3,
        Special_Start = 4,
        Custom = 5
    };

    struct AnimationDisplayInfo {
        REFLECTED_RECORD(AnimationDisplayInfo)

        AnimationDisplayInfo() = default;
        AnimationDisplayInfo(bool isDynamic, EAnimationDisplayType type)
            : isDynamic(isDynamic), animationDisplayType(type) {}
        // An animation by its name; without a name none.
        AnimationDisplayInfo(bool isDynamic, std::string name)
            : isDynamic(isDynamic),
              animationDisplayType(name.empty() ? EAnimationDisplayType::None : EAnimationDisplayType::Custom),
              customAnimationName(std::move(name)) {}

        static AnimationDisplayInfo None() { return {}; }
        static AnimationDisplayInfo DynamicIdle() { return {true, EAnimationDisplayType::Idle}; }
        static AnimationDisplayInfo DynamicIdleStart() { return {true, EAnimationDisplayType::Idle_Start}; }
        static AnimationDisplayInfo DynamicSpecial() { return {true, EAnimationDisplayType::Special}; }
        static AnimationDisplayInfo DynamicSpecialStart() { return {true, EAnimationDisplayType::Special_Start}; }
        static AnimationDisplayInfo StaticIdle() { return {false, EAnimationDisplayType::Idle}; }

        bool UseStartAnimation() const {
            return animationDisplayType == EAnimationDisplayType::Idle_Start ||
                   animationDisplayType == EAnimationDisplayType::Special_Start;
        }
        bool UseSpecialAnimation() const {
            return animationDisplayType == EAnimationDisplayType::Special ||
                   animationDisplayType == EAnimationDisplayType::Special_Start;
        }
        bool UseCustomAnimation() const {
            return animationDisplayType == EAnimationDisplayType::Custom && !customAnimationName.empty();
        }
        bool operator==(const AnimationDisplayInfo&) const = default;
        int GetHashCode() const;

        bool isDynamic = false; // otherwise the first picture stays
        EAnimationDisplayType animationDisplayType = EAnimationDisplayType::None;
        std::string customAnimationName;
        Utils::AnimationTimingInfo animationTiming; // where the animation begins
        std::vector<SpecialAnimationProps*> specialAnimationProps;
        std::vector<Utils::AnimationTimingInfo> specialAnimationPropsTimings; // one for each of them, or none
    };

    bool UseOutline() const { return outlinePresetId.IsValidValue(); }
    bool operator==(const RenderCharacterDisplayOptions&) const = default;
    int GetHashCode() const;

    AnimationDisplayInfo animation;
    EWeaponDisplayType weaponDisplayFallback = EWeaponDisplayType::None;
    Data::RenderEntityOutlinePresetId outlinePresetId;
};

// A hero as a preview shows him. Equal ones share what was built for the first.
struct RenderCharacterDisplayData {
    REFLECTED_RECORD(RenderCharacterDisplayData)

    struct CharacterInfo {
        REFLECTED_RECORD(CharacterInfo)

        bool operator==(const CharacterInfo&) const = default;
        int GetHashCode() const;

        Data::HeroSkinId heroSkinId;
        Data::WeaponId weaponId; // in his hand
        Data::WeaponGeometryId weaponGeometryId;
        Data::WeaponSkinId weaponSkinId;
        Data::WeaponId spinedWeaponId; // on his back
        Data::WeaponGeometryId spinedWeaponGeometryId;
        Data::WeaponSkinId spinedWeaponSkinId;
        std::vector<Data::ModuleId> weaponModules;
        std::vector<Data::ModuleId> spinedWeaponModules;
        Data::AbilityId firstAbilityId;
        Data::AbilityId secondAbilityId;
        Data::HatId hatId;
    };

    // With the player's own choice for the hero of his preset where it names a sentinel; empty when it names none.
    std::optional<RenderCharacterDisplayData> WithPresetLooks() const;
    void SetOptionalTransformSettings(std::vector<UsageContextTransformSettings> settings);
    // The places don't count.
    bool operator==(const RenderCharacterDisplayData& other) const {
        return character == other.character && options == other.options;
    }
    int GetHashCode() const;

    CharacterInfo character;
    RenderCharacterDisplayOptions options;
    bool hasOptionalTransformSettings = false;
    std::vector<UsageContextTransformSettings> optionalTransformSettings; // in place of the scene's own
};

// A weapon or an ability.
struct RenderWeaponDisplayData {
    // The outline doesn't count: it lies over the whole picture.
    bool operator==(const RenderWeaponDisplayData& other) const;
    int GetHashCode() const;

    int id = 0;
    Data::WeaponGeometryId geometryId; // 0 lets the weapon's record decide
    Data::WeaponSkinId skinId;
    bool isAbility = false;
    std::vector<Data::ModuleId> modules;
    Data::RenderEntityOutlinePresetId outlinePresetId;
};

struct RenderHatDisplayData {
    bool operator==(const RenderHatDisplayData&) const = default;
    int GetHashCode() const { return Utils::HashHelper::CalculateHash(id); }

    Data::HatId id;
};

struct RenderModuleDisplayData {
    bool operator==(const RenderModuleDisplayData&) const = default;
    int GetHashCode() const { return Utils::HashHelper::CalculateHash(id); }

    Data::ModuleId id;
};

} // namespace UI
} // namespace Game

template <>
inline constexpr int Engine::EnumReach<Game::UI::ERenderSceneType> = 512;
