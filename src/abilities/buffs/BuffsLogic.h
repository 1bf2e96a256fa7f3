#pragma once

#include "battle_net/sync/SyncComponent.h"
#include "characters/AbstractLogic.h"
#include "content/abilities/AbilityData.h"
#include "content/buffs/BuffData.h"

#include <array>
#include <optional>

namespace Game {

// The buffs that one owner carries, as a rule a character: a list for each family, of which the strongest live one is
// in force. Buffs are given where the match is decided; other devices learn what is in force.
class BuffsLogic : public CharacterLogic::AbstractLogic {
    REFLECTED(BuffsLogic)

public:
    using Family = BuffData::Family;
    using Upgrades = std::vector<const BuffUpgrade*>;
    static constexpr auto FamiliesCount = static_cast<std::size_t>(Family::Count);

    struct Buff {
        Data::BuffId id;
        GameTime firstApplyTime; // since when it holds without a break
        GameTime lastApplyTime;
        GameTime endTime;
        const BuffData* data = nullptr;
        float mult = 1;
        int priority = 0;
        ImpactDealer buffDealer;
        GameTime lastUpdateTime; // up to here its periods are paid out
        int stackCount = 0;      // beyond the first
        float stackMult = 1;
        float period = 0; // seconds
    };

    // What other devices are told of a family.
    struct SyncEntry {
        bool operator==(const SyncEntry&) const = default;

        Data::BuffId id;
        GameTime firstApplyTime;
        GameTime lastApplyTime;
        GameTime endTime;
    };

    void SetOwner(Character* owner) { _owner = owner; }
    // From now on, if need be together with one of its kind. Gives the duration in seconds, 0 when it was refused.
    virtual float ApplyBuff(Data::BuffId id, const ImpactDealer& dealer, const Upgrades& upgrades = {});
    virtual void ApplyBuffSync(const SyncEntry& entry);
    // The one in force; null when there is none.
    const Buff* GetBuff(Family family) const;
    bool HasActiveBuff(Family family) const { return !ListOf(family).empty(); }
    bool HasBuff() const;
    void RemoveBuff(Family family) { ListOf(family).clear(); }
    void Clear();
    // Whether the buffs together forbid all of these (BuffData::Restrictions).
    bool HasRestriciton(int restrictions) const;
    // The value with the buffs of that type. What accrues by periods is paid out to whoever asks first.
    float GetBuffedValue(float value, float maxValue, BuffData::Type type, ImpactDealer* dealer = nullptr);
    // For developers.
    void ApplyTestBuff();

    void OnAwake(Character& character) override;
    void OnEnable() override;
    void OnRevive() override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;

private:
    struct Changes;

    void Add(const Buff& buff);
    std::vector<Buff>& ListOf(Family family) { return _buffs[static_cast<std::size_t>(family)]; }
    const std::vector<Buff>& ListOf(Family family) const { return _buffs[static_cast<std::size_t>(family)]; }
    const BuffData* Replace(const BuffData& data) const;
    bool IsRefused(const BuffData& data, const ImpactDealer& dealer) const;
    // Nothing when no buff of its kind is there.
    std::optional<float> Join(const BuffData& data, const ImpactDealer& dealer, const Changes& changes,
                              GameTime endTime, float duration);

    Data::BuffId _testBuffId;
    std::array<std::vector<Buff>, FamiliesCount> _buffs;
    bool _mayHaveBuffs = false;  // false: all lists are empty
    Character* _owner = nullptr; // whose team counts; none for things that carry buffs
};

// Tells other devices which buffs are in force.
class SyncBuffsComponent
    : public Vexnet::SyncComponent<SyncBuffsComponent, std::array<BuffsLogic::SyncEntry, BuffsLogic::FamiliesCount>> {
    REFLECTED(SyncBuffsComponent)

public:
    static int Number();
    void Capture(State& state, Vexnet::SyncChanges& changes);
    void Fields(Vexnet::SyncWire& wire, State& state);
    void Apply(State& from, State& to, float t);

protected:
    void Prepare() override;

private:
    BuffsLogic* _syncable = nullptr;
};

} // namespace Game
