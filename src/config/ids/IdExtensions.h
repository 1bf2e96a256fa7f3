#pragma once

#include "config/ids/Ids.h"
#include "config/model/AbstractDataCollection.h"

namespace Game {

// Finds the record that an id names. Include the record's header, too. It is called after the id: DoorIdExtensions.
template <class Id>
struct RecordOfId {
    using Record = typename Id::RecordType;

    // None for 0, for an id without a record and for a record of another class.
    static Record* GetData(Id id) {
        const Data::AbstractDataCollection* collection = Id::DataCollection();
        return collection ? collection->GetItem<Record>(id.Value()) : nullptr;
    }

    // The collection's default record where GetData finds none.
    static Record* GetDataOrDefault(Id id) {
        const Data::AbstractDataCollection* collection = Id::DataCollection();
        return collection ? collection->GetItemOrDefault<Record>(id.Value()) : nullptr;
    }
};

template <class Id>
struct IdExtensions : RecordOfId<Id> {};

using KitBundleViewTemplateIdExtensions = IdExtensions<Data::KitBundleViewTemplateId>;
using BattleCollectibleIdExtensions = BattleCollectibleItemIdExtensions;
using ItemListIdExtensions = KitItemsListIdExtensions;
using KelmProfileIdExtensions = KelmManProfileIdExtensions;
using BattleRoyaleIdExtensions = BattleRoyaleDataIdExtensions;

template <>
struct IdExtensions<Data::WeaponId> : RecordOfId<Data::WeaponId> {
    // The weapon that fills a slot without a usable one.
    static constexpr int EmptyWeapon = 205;

    static constexpr bool IsEmptyWeapon(Data::WeaponId id) { return id.Value() == EmptyWeapon; }
    static constexpr bool IsValidValue(Data::WeaponId id) { return id.IsValidValue() && !IsEmptyWeapon(id); }
};

// Some ids stand for whatever the player has selected for the hero of the current preset.
template <>
struct IdExtensions<Data::HatId> : RecordOfId<Data::HatId> {
    static constexpr bool IsActiveInPresetValue(Data::HatId id) { return id.Value() == 11388; }
};

template <>
struct IdExtensions<Data::HeroSkinId> : RecordOfId<Data::HeroSkinId> {
    static constexpr bool IsActiveInPresetValue(Data::HeroSkinId id) { return id.Value() == 9336; }
};

} // namespace Game
