#pragma once

#include "config/ids/IdentifiersScheme.h"
#include "engine/reflect/Reflected.h"

#include <compare>
#include <cstddef>
#include <cstdint>
#include <string>
#include <type_traits>

namespace Data {

class AbstractData;
class AbstractDataCollection;

struct AnyTypedValue {};

// What ids and authored enumerations share: one whole number, 0 for none, told apart by its type.
template <class T>
class TypedValue : public AnyTypedValue {
public:
    static const Engine::Type StaticType;
    static const Engine::Field reflectedFields[];
    using Self = TypedValue;

    constexpr TypedValue() = default;
    constexpr explicit TypedValue(int value) : _value(value) {}

    constexpr int Value() const { return _value; }
    constexpr bool IsValidValue() const { return _value != 0; }

    friend constexpr bool operator==(const T& a, const T& b) { return a.Value() == b.Value(); }
    friend constexpr std::strong_ordering operator<=>(const T& a, const T& b) { return a.Value() <=> b.Value(); }

private:
    std::int32_t _value = 0;
};

// The id of a configuration record. Finding the record is a question of its own: see IdExtensions.h.
template <class T>
class DataId : public TypedValue<T> {
public:
    using TypedValue<T>::TypedValue;

    // The collection in which this kind of id is looked up; none until its class is built and its asset shipped.
    static AbstractDataCollection* DataCollection();
    // True for 0 and for the id of any record in the collection.
    static bool Validate(int value);
    AbstractData* GetSource() const;
    // For tools: the records that the id may name.
    static DropdownValues GetValues() { return IdentifiersScheme::GetValues(T::StaticType); }

    std::string ToString() const { return std::to_string(this->Value()); }
};

} // namespace Data

namespace Game {

template <class Id>
struct IdExtensions; // in IdExtensions.h

} // namespace Game

// The id of a new kind of record, declared before namespaces in the header of whoever has most to do with it. Its
// DATA_ID_SOURCE (IdSource.h) stands beside the collection. Finding a record is then a question for DoorIdExtensions.
#define DATA_ID(Id, Record)                                                                                            \
    namespace Game {                                                                                                   \
    class Record;                                                                                                      \
    }                                                                                                                  \
    namespace Data {                                                                                                   \
    struct Id : DataId<Id> {                                                                                           \
        using DataId::DataId;                                                                                          \
        using RecordType = Game::Record;                                                                               \
    };                                                                                                                 \
    extern template class TypedValue<Id>;                                                                              \
    extern template class DataId<Id>;                                                                                  \
    }                                                                                                                  \
    namespace Game {                                                                                                   \
    using Id##Extensions = IdExtensions<Data::Id>;                                                                     \
    }

// Those that much of the game names. An id that few need is declared beside its record: this header is nearly
// everywhere.
DATA_ID(AbilityId, AbilityData)
DATA_ID(AvatarFrameDataId, AvatarFrameData)
DATA_ID(AvatarId, AvatarData)
DATA_ID(BannerDataId, BannerData)
DATA_ID(BattleCollectibleItemId, BattleCollectibleItemData)
DATA_ID(BattlePassId, BattlePass)
DATA_ID(BattleRoyaleDataId, BattleRoyaleData)
DATA_ID(BuffId, BuffData)
DATA_ID(ClanFlagId, ClanFlagData)
DATA_ID(ClanIconId, ClanIconData)
DATA_ID(ClanMissionsPoolId, ClanMissionsPoolData)
DATA_ID(ClanPassId, ClanPass)
DATA_ID(ClanSaleId, ClanSaleData)
DATA_ID(ClanShopItemDataId, ClanShopItemData)
DATA_ID(CollectibleWeaponId, CollectibleWeaponData)
DATA_ID(CompetitionDataId, AbstractCompetitionData)
DATA_ID(EliteClanShopId, EliteClanShop)
DATA_ID(EventCurrencySaleId, EventCurrencySaleData)
DATA_ID(EventId, EventData)
DATA_ID(EventShopId, EventShopData)
DATA_ID(FeatureTeaserId, AbstractFeatureTeaserData)
DATA_ID(GachaKitId, GachaKitData)
DATA_ID(GameplayEventId, GameplayEventData)
DATA_ID(HatId, HatData)
DATA_ID(HeroEmotionId, HeroEmotionData)
DATA_ID(HeroId, HeroData)
DATA_ID(HeroSkinId, HeroSkinData)
DATA_ID(KelmManProfileId, KelmManProfileData)
DATA_ID(KitId, Kit)
DATA_ID(KitItemsListId, ItemsList)
DATA_ID(LevelId, LevelData)
DATA_ID(LootDropListId, LootDropListData)
DATA_ID(LootId, LootData)
DATA_ID(MarathonId, MarathonData)
DATA_ID(ModuleId, ModuleData)
DATA_ID(OfferId, Offer)
DATA_ID(OvmListId, OvmListData)
DATA_ID(PPID, ProductPlacement)
DATA_ID(PatchGroupId, PatchGroupData)
DATA_ID(PatchId, PatchData)
DATA_ID(PiggyBankId, PiggyBankData)
DATA_ID(ProductId, PurchaseProductId)
DATA_ID(ProductReminderId, ProductReminder)
DATA_ID(PushDataId, PushData)
DATA_ID(QuestsPoolId, QuestsPoolData)
DATA_ID(RenderEntityOutlinePresetId, RenderEntityOutlinePreset)
DATA_ID(RewardPassDataId, RewardPassData)
DATA_ID(RewardPopupDataId, RewardPopupData)
DATA_ID(RewardSquareDataId, RewardSquareData)
DATA_ID(RouletteId, RouletteData)
DATA_ID(SalePassId, SalePass)
DATA_ID(SchedulableActionId, SchedulableAction)
DATA_ID(TalentTreeId, TalentTreeData)
DATA_ID(TransitionId, TransitionData)
DATA_ID(UINavigationNodeId, NavigationNode)
DATA_ID(UIScreenFXId, UIScreenFXData)
DATA_ID(VipShopId, VipShopData)
DATA_ID(WeaponGeometryId, WeaponGeometryData)
DATA_ID(WeaponId, WeaponData)
DATA_ID(WeaponSkinId, WeaponSkinData)
DATA_ID(ZombieDataId, ZombieData)
DATA_ID(ZombieModeId, ZombieModeData)
DATA_ID(ZombieQuestId, ZombieQuestData)

namespace Game::UI {
class KitBundleViewTemplate;
}

namespace Data {

struct KitBundleViewTemplateId : DataId<KitBundleViewTemplateId> {
    using DataId::DataId;
    using RecordType = Game::UI::KitBundleViewTemplate;
};

// These name no records yet.
struct EventLeaderboardId : DataId<EventLeaderboardId> {
    using DataId::DataId;
};
struct PopupMessageId : DataId<PopupMessageId> {
    using DataId::DataId;
};
extern template class TypedValue<KitBundleViewTemplateId>;
extern template class DataId<KitBundleViewTemplateId>;
extern template class TypedValue<EventLeaderboardId>;
extern template class DataId<EventLeaderboardId>;
extern template class TypedValue<PopupMessageId>;
extern template class DataId<PopupMessageId>;

// The enumerations whose members are written in assets: the value's name and its bytes on the meta protocol's wire.
#define DATA_ENUMS(X)                                                                                                  \
    X(WeaponClass, 1)                                                                                                  \
    X(WeaponClassFilter, 2)                                                                                            \
    X(WeaponType, 2)                                                                                                   \
    X(AbilityClass, 2)                                                                                                 \
    X(AbilityFamily, 2)                                                                                                \
    X(BoxType, 2)                                                                                                      \
    X(ClanMissionPoolType, 2)                                                                                          \
    X(ControllableType, 2)                                                                                             \
    X(LeaderPose, 2)                                                                                                   \
    X(NavigationSource, 2)                                                                                             \
    X(OfferSlotId, 2)                                                                                                  \
    X(TauntType, 2)

// A member of an enumeration that is written in an asset, the one called like the value with "Enum" behind it.
template <class T>
class EnumValue : public TypedValue<T> {
public:
    using TypedValue<T>::TypedValue;

    static AbstractEnum* Source();
    AbstractEnum* GetSource() const { return Source(); }
    static DropdownValues GetValues() { return IdentifiersScheme::GetValues(T::StaticType); }
    // True for 0 and for a member of the source.
    static bool Validate(int value);
    // "NONE" for 0; empty when the source has no such member.
    std::string GetName() const;
    std::string ToString() const;
};

#define DECLARE(Name, wireSize)                                                                                        \
    struct Name : EnumValue<Name> {                                                                                    \
        using EnumValue::EnumValue;                                                                                    \
    };                                                                                                                 \
    extern template class TypedValue<Name>;                                                                            \
    extern template class EnumValue<Name>;
DATA_ENUMS(DECLARE)
#undef DECLARE

} // namespace Data

template <class T>
    requires std::is_base_of_v<Data::AnyTypedValue, T>
struct std::hash<T> {
    std::size_t operator()(const T& value) const noexcept { return static_cast<std::size_t>(value.Value()); }
};
