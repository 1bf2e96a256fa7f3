#pragma once

#include "config/model/AbstractDataCollection.h"
#include "engine/assets/AssetReference.h"
#include "meta/ItemRarity.h"

#include <string>
#include <vector>

namespace Game {

class HeroData;

// Unique across all pools of missions; at most 65535, for it travels in 16 bits.
using ClanMissionId = std::int32_t;

// What the members of a clan send heroes to. A hero brings so many points per day.
class ClanMissionData {
public:
    REFLECTED_RECORD(ClanMissionData)

    enum class PersonalReward : std::uint8_t {
        SoftCurrency = 0,
        HardCurrency = 1,
        CommonIntel = 2,
        UncommonIntel = 3,
        RareIntel = 4,
        EpicIntel = 5,
        LegendaryIntel = 6
    };
    // How much a hero's level counts.
    struct LevelBonusPowFactor {
        REFLECTED_RECORD(LevelBonusPowFactor)

        Meta::ItemRarity rarity = Meta::ItemRarity::Common;
        float levelBonusPowFactor = 1.0844f;
    };

    // For tools.
    std::string EditorName() const;

    ClanMissionId Id() const { return _id; }
    const std::string& Name() const { return _name; }
    const Engine::AssetReferenceAtlasedSprite& IconReference() const { return _iconReference; }
    int ProgressPointsToComplete() const { return _progressPointsToComplete; }
    int ClanReward() const { return _clanReward; } // in the clan's points, and the same in its currency
    PersonalReward PersonalRewardType() const { return _personalRewardType; }
    int PersonalRewardValue() const { return _personalRewardValue; }
    Data::OvmListId OvmListId() const { return _ovmListId; }

    // Points per day: of the hero as such, and with the level and the talents that he has.
    float GetHeroOvm(Data::HeroId heroId) const;
    float GetHeroProgressPower(const HeroData& hero) const;
    float GetHeroProgressPower(const HeroData& hero, int heroLevel, const std::vector<int>& chosenTalents) const;
    // The same as the part of a bar that is filled.
    float GetHeroProgressPowerNormalized(const HeroData& hero) const;

private:
    float LevelFactor(Meta::ItemRarity rarity) const;

    ClanMissionId _id = 0;
    std::string _name; // a key
    Engine::AssetReferenceAtlasedSprite _iconReference;
    int _progressPointsToComplete = 0;
    int _minProgressPointsValue = 0; // the ends of the bar
    int _maxProgressPointsValue = 0;
    std::vector<LevelBonusPowFactor> _levelBonusPowFactors;
    int _clanReward = 0;
    PersonalReward _personalRewardType = PersonalReward::SoftCurrency; // of each who takes part
    int _personalRewardValue = 0;
    Data::OvmListId _ovmListId;
};

// From which the server draws the missions of one slot.
class ClanMissionsPoolData : public Data::AbstractData {
    REFLECTED(ClanMissionsPoolData)

public:
    Data::ClanMissionsPoolId ClanMissionsPoolId() const { return Data::ClanMissionsPoolId(id); }
    int Price() const { return _price; } // of the slot
    const std::vector<ClanMissionData>& ClanMissions() const { return _clanMissions; }
    const ClanMissionData* GetClanMission(ClanMissionId id) const;

private:
    int _price = 0;
    std::vector<ClanMissionData::LevelBonusPowFactor> _defaultLevelBonusPowFactors; // of new missions
    std::vector<ClanMissionData> _clanMissions;
};

class ClanMissionsPoolsDataCollection : public Data::DataCollection<ClanMissionsPoolsDataCollection> {
    REFLECTED(ClanMissionsPoolsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<ClanMissionsPoolData*>& GetItems() const { return GetItems<ClanMissionsPoolData>(); }
    ClanMissionsPoolData* GetItem(Data::ClanMissionsPoolId id) const {
        return AbstractDataCollection::GetItem<ClanMissionsPoolData>(id.Value());
    }
    // By the number of the slot, from 0.
    const std::vector<ClanMissionsPoolData*>& PoolLevels() const { return _poolLevels; }

    // Null for an unknown mission.
    ClanMissionsPoolData* GetClanMissionsPool(ClanMissionId id) const { return _poolByMission.GetResult(*this, id); }
    const ClanMissionData* GetClanMission(ClanMissionId id) const;
    std::vector<const ClanMissionData*> GetClanMissionsByOvmList(Data::OvmListId id) const;

    // Authoring check: every pool has one level.
    bool ValidatePoolLevels(std::string& message) const;

private:
    std::vector<ClanMissionsPoolData*> _poolLevels;

    mutable Data::Caches::FirstByKey<ClanMissionsPoolsDataCollection, ClanMissionsPoolData, ClanMissionId>
        _poolByMission{[](const ClanMissionsPoolData& pool, auto add) {
            for (const ClanMissionData& mission : pool.ClanMissions())
                add(mission.Id());
        }};
};

// The points per day that each hero brings by himself, for missions of one kind.
class OvmListData : public Data::AbstractData {
    REFLECTED(OvmListData)

public:
    struct Ovm {
        REFLECTED_RECORD(Ovm)

        Data::HeroId _heroId;
        float _value = 1;
    };

    Data::OvmListId OvmListId() const { return Data::OvmListId(id); }
    const std::vector<Ovm>& Ovms() const { return _ovms; }
    // 1 for a hero who isn't listed.
    float GetOvm(Data::HeroId heroId) const;

    // Authoring check: each playable hero stands here once, and nobody else.
    bool ValidateOvms(std::string& message) const;

private:
    std::vector<Ovm> _ovms;
};

class OvmListsDataCollection : public Data::DataCollection<OvmListsDataCollection> {
    REFLECTED(OvmListsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<OvmListData*>& GetItems() const { return GetItems<OvmListData>(); }
    OvmListData* GetItem(Data::OvmListId id) const { return AbstractDataCollection::GetItem<OvmListData>(id.Value()); }
};

} // namespace Game
