#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/look/CensorshipManager.h"
#include "meta/Currency.h"

namespace Engine {
class Sprite;
}

namespace Game {

// What a badge counts. Numbers without a name are free.
enum class PatchCounterId : std::uint8_t {
    None = 0,
    KillStreak = 1,
    WinStreak = 2,
    VehicleKillStreak = 3,
    MeleeKillStreak = 4,
    NoIncomeDamageRoundStreak = 6,
    KillsInRaw = 7,
    VehicleKillsPerRound = 10,
    MachineGunKillsPerRound = 11,
    TotalManDamagePercent = 12,
    MultipleKillsPerShot = 13,
    LowHealthMultipleKills = 14,
    KillSpecialKillstreak = 15,
    FirstKill = 17,
    MultipleExplosionKillsWithSelf = 19,
    NoHostileActions = 20,
    KillWhenDead = 25,
    KillYourLastKiller = 27,
    KillEveryEnemy = 28,
    WinWithoutKills = 29,
    DancerUncommon = 30,
    DancerRare = 31,
    DancerEpic = 32,
    DT20_NoPassiveIncome = 33,
    DT20_PassiveIncome = 34,
    DT20_PumpkinCollected = 35,
    DT20_PremiumHatIncome = 36,
    DanceComboDiscover = 37,
    DanceComboComplete = 38,
    DanceBattleBonusHat = 39,
    E21_EggPickupIncome = 40,
    E21_BRBoxOpenIncome = 41,
    E21_PremiumHatIncome = 42,
    D21_BRBoxOpenIncome = 43,
    Count = 44
};

class PatchCounterExtentions {
public:
    // The meta server carries these from match to match.
    static bool IsPersistent(PatchCounterId id) {
        return id == PatchCounterId::WinStreak || id == PatchCounterId::NoIncomeDamageRoundStreak;
    }
};

// A badge: earned in a match when its counter crosses the threshold.
class PatchData : public Data::AbstractData {
    REFLECTED(PatchData)

public:
    enum class VisualType : std::int32_t { Default = 0, Extended = 1 };

    Data::PatchId PatchId() const { return Data::PatchId(id); }
    // The replacement where the icon may not be shown.
    Engine::Sprite* PatchIcon() const;
    bool ShowInUI() const { return displayInCombatLog || showAsMessageOnly; }
    // What is said when somebody earns it; empty when nothing is.
    std::string GetOnRecieveMessage() const;
    // What so many of them bring, as the interface writes it.
    std::string GetRewardString(int count) const;

    // Authoring check.
    bool ValidateCensoredIcon() const {
        return censoredType == CensorshipManager::ContentType::None || censoredPatchIcon;
    }

    Data::PatchGroupId groupId;
    PatchCounterId counterId = PatchCounterId::None;
    int counterThresholdValue = 1;
    bool displayInCombatLog = true;
    bool showAsMessageOnly = false;
    int softCurrencyReward = 0;
    int hardCurrencyReward = 0;
    int eventCurrencyReward = 0;
    int competitionPointsReward = 0;
    bool isMultipliable = false;
    bool isStackable = false;
    Meta::Currency zeroRewardPriceType{}; // in which a badge without reward shows its 0
    VisualType visualType = VisualType::Default;
    CensorshipManager::ContentType censoredType = CensorshipManager::ContentType::None;
    Engine::Sprite* patchIcon = nullptr;
    Engine::Sprite* censoredPatchIcon = nullptr;
    Engine::Sprite* patchIconBack = nullptr;
    std::string name;
    std::string description;
    std::string onRecieveMessageOverride; // in place of the group's message
};

// Badges for the same thing.
class PatchGroupData : public Data::AbstractData {
    REFLECTED(PatchGroupData)

public:
    Data::PatchGroupId PatchGroupId() const { return Data::PatchGroupId(id); }

    std::string name;
    std::string unit; // what it counts
    Engine::Sprite* icon = nullptr;
    bool hidden = false; // from the profile
    std::string messageOnRecieve;
};

class PatchGroupsDataCollection : public Data::DataCollection<PatchGroupsDataCollection> {
    REFLECTED(PatchGroupsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<PatchGroupData*>& GetItems() const { return GetItems<PatchGroupData>(); }
};

class PatchesDataCollection : public Data::DataCollection<PatchesDataCollection> {
    REFLECTED(PatchesDataCollection)

public:
    using AbstractDataCollection::GetItems;

    PatchData* GetItem(Data::PatchId id) const { return AbstractDataCollection::GetItem<PatchData>(id.Value()); }
    const std::vector<PatchData*>& GetItems() const { return GetItems<PatchData>(); }
    const std::vector<PatchData*>& GetItems(Data::PatchGroupId id) const {
        return _cacheByGroupId.GetResult(*this, id.Value());
    }

private:
    mutable Data::Caches::AllByKey<PatchesDataCollection, PatchData, int> _cacheByGroupId{
        [](const PatchData& patch, const auto& add) {
            add(patch.groupId.Value());
        }};
};

} // namespace Game
