/*
 * Keeps an owner's timed buffs in one list per family, joins or rejects new ones, and works those
 * in force into a value on request. ApplyBuff is the way in: it may swap the buff for another,
 * looks for families that bar it, folds the upgrades, and then refreshes a matching entry or adds
 * a new one. ServerUpdate sweeps out what has ended, while GetBuff skips ended entries itself, so
 * its answer doesn't hang on the sweep. SyncBuffsComponent captures the strongest buff of each
 * family and rebuilds the lists from these entries where they are applied.
 */
#include "abilities/buffs/BuffsLogic.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/MovementLogic.h"
#include "characters/visual/ScreenDistortions.h"
#include "config/ids/IdExtensions.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <climits>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(BuffsLogic, CharacterLogic::AbstractLogic, FIELD(_testBuffId))
REFLECT(SyncBuffsComponent, Vexnet::AbstractSyncComponent)

// What upgrades make of a buff, folded.
struct BuffsLogic::Changes {
    // Multipliers multiply and additions add up, so their order doesn't matter. For periods it
    // does: the last PeriodSet wins.
    explicit Changes(const Upgrades& upgrades) {
        for (const BuffUpgrade* upgrade : upgrades) {
            switch (upgrade->type) {
            case BuffUpgrade::Type::DurationMultiplier:
                duration *= upgrade->value;
                break;
            case BuffUpgrade::Type::MultMultiplier:
                mult *= upgrade->value;
                break;
            case BuffUpgrade::Type::ValueMultiplier:
                value *= upgrade->value;
                break;
            case BuffUpgrade::Type::PrioritySet:
                // The highest of several set priorities wins. INT_MIN stands in for "none yet", so
                // that even a negative one is taken.
                priority = std::max(priority.value_or(INT_MIN), static_cast<int>(upgrade->value));
                break;
            case BuffUpgrade::Type::DurationAdditive:
                durationAdd += upgrade->value;
                break;
            case BuffUpgrade::Type::PeriodSet:
                period = upgrade->value;
                break;
            }
        }
    }

    // These defaults change nothing when there are no upgrades. Priority and period are optional
    // because 0 could be a value that was really set.
    float duration = 1, durationAdd = 0, mult = 1, value = 1;
    std::optional<int> priority;
    std::optional<float> period;
};

void BuffsLogic::OnAwake(Character& character) {
    AbstractLogic::OnAwake(character);
    // An owner given by SetOwner before waking is kept.
    if (!_owner)
        _owner = &character;
}

void BuffsLogic::OnEnable() {
    AbstractLogic::OnEnable();
    Clear();
}

void BuffsLogic::OnRevive() {
    Clear();
}

void BuffsLogic::Clear() {
    for (std::vector<Buff>& list : _buffs)
        list.clear();
    // May be lowered here because every list has just been emptied. RemoveBuff empties one list
    // and leaves the flag alone, so true only means that a look at the lists is needed.
    _mayHaveBuffs = false;
}

bool BuffsLogic::HasBuff() const {
    // Counts entries that have ended but haven't been swept yet.
    return _mayHaveBuffs && std::any_of(_buffs.begin(), _buffs.end(), [](const auto& list) { return !list.empty(); });
}

const BuffsLogic::Buff* BuffsLogic::GetBuff(Family family) const {
    if (ListOf(family).empty())
        return nullptr;
    // Ended entries are passed over, not erased. On equal priority the earlier entry stays: of
    // priorities 1, 3, 3 the second is returned. The pointer leads into the list, so adding to
    // that family or sweeping it may invalidate it.
    const GameTime now = NetworkEnviroment::Now();
    const Buff* best = nullptr;
    for (const Buff& buff : ListOf(family))
        if (buff.endTime >= now && (!best || buff.priority > best->priority))
            best = &buff;
    return best;
}

bool BuffsLogic::HasRestriciton(int restrictions) const {
    int held = 0;
    if (!_mayHaveBuffs)
        return restrictions == 0;
    // Gathers the restrictions of all stored buffs, not just the strongest of each family. Two
    // buffs holding masks 1 and 4 together give 5, so a question for 5 is true and one for 7 is
    // false.
    for (const std::vector<Buff>& list : _buffs)
        for (const Buff& buff : list)
            held |= buff.data->restrictions;
    return (held & restrictions) == restrictions;
}

// Some buffs become others while a family is there. The first such rule counts.
const BuffData* BuffsLogic::Replace(const BuffData& data) const {
    // A matching rule with another action keeps the buff as it is and still ends the search. The
    // rules of the replacement itself aren't followed, and its data may be null, which is why
    // ApplyBuff checks again afterwards.
    for (const BuffRelation& relation : data.buffRelations)
        if (HasActiveBuff(relation.family))
            return relation.action == BuffRelation::Action::SetBuffId ? BuffIdExtensions::GetData(relation.buffId)
                                                                      : &data;
    return &data;
}

bool BuffsLogic::IsRefused(const BuffData& data, const ImpactDealer& dealer) const {
    const Character* giver = dealer.character.Get();
    // Without a known giver or owner there are no teams to compare, and the buff is let through.
    return data.applyOnlyOnEnemies && giver && _owner && giver->Team() == _owner->Team();
}

float BuffsLogic::ApplyBuff(Data::BuffId id, const ImpactDealer& dealer, const Upgrades& upgrades) {
    if (_c && !_c->Health()->IsCapable())
        return 0;
    const BuffData* data = BuffIdExtensions::GetData(id);
    if (data)
        data = Replace(*data);
    if (!data || IsRefused(*data, dealer))
        return 0;
    if (_owner && _owner->movement &&
        (data->family == Family::Stun || (data->restrictions & BuffData::Restrictions::Crouch)))
        _owner->movement->sync.isCrouching = false;

    const BuffsConfig& config = BuffsConfig::Instance();
    for (std::size_t i = 0; i < FamiliesCount; ++i) {
        // A family with any stored entry bars the families on its deactivated list. Empty families
        // are skipped before the config is asked.
        const BuffFamilyData* live = _buffs[i].empty() ? nullptr : config.GetBuffFamily(static_cast<Family>(i));
        if (live && std::find(live->deactivatedFamilies.begin(), live->deactivatedFamilies.end(), data->family) !=
                        live->deactivatedFamilies.end())
            return 0;
    }

    const Changes changes(upgrades);
    // The additions come before the multiplier: 5 seconds with 2 added and a multiplier of 1.5
    // give 1.5 * (2 + 5) = 10.5.
    const float duration = changes.duration * (changes.durationAdd + data->duration);
    if (duration < 0.001f)
        return 0;
    const GameTime now = NetworkEnviroment::Now();
    const GameTime endTime = NetworkEnviroment::TimeManager().ConvertToGameTime(now, duration);
    // An answer of 0 is still an answer: it means a full stack, and no second entry may be added
    // for it. Only an empty optional leads on to a new entry.
    if (const auto joined = Join(*data, dealer, changes, endTime, duration))
        return *joined;

    Buff buff;
    buff.id = data->BuffId();
    buff.firstApplyTime = buff.lastApplyTime = buff.lastUpdateTime = now;
    buff.endTime = endTime;
    buff.data = data;
    buff.mult = changes.mult * data->mult;
    buff.priority = changes.priority.value_or(data->priority);
    buff.buffDealer = dealer;
    buff.stackMult = changes.value;
    buff.period = changes.period.value_or(data->period);
    Add(buff);
    // Comes after adding, so the new buff is in place when the families it ends are emptied. A
    // joined buff returns earlier, without this step: while its list has entries, the loop above
    // turns those families away.
    if (const BuffFamilyData* family = config.GetBuffFamily(data->family))
        for (const Family ended : family->deactivatedFamilies)
            RemoveBuff(ended);
    return duration;
}

std::optional<float> BuffsLogic::Join(const BuffData& data, const ImpactDealer& dealer, const Changes& changes,
                                      GameTime endTime, float duration) {
    const GameTime now = NetworkEnviroment::Now();
    const int priority = changes.priority.value_or(data.priority);
    bool isJoined = false;
    for (Buff& buff : ListOf(data.family)) {
        // The same buff with another priority doesn't match and gets an entry of its own, so an
        // upgraded and a plain one can lie side by side.
        if (buff.id != data.BuffId() || buff.priority != priority)
            continue;
        // Without stacking the new strength replaces the old one instead of adding to it.
        if (!data.canStack) {
            buff.stackMult = changes.value;
        } else if (buff.stackCount >= data.maxStackCount) {
            // A full stack refuses the buff outright, and the end time isn't prolonged either. As
            // stackCount starts at 0 for the first, a maxStackCount of 2 allows three
            // applications.
            return 0.0f;
        } else {
            ++buff.stackCount;
            // With plain upgrades stackMult goes 1, 2, 3 as the stack grows. Each application
            // brings its own share, so one with a ValueMultiplier of 1.5 adds 1.5.
            buff.stackMult += changes.value;
        }
        // The entry had ended but wasn't swept yet, so the unbroken time starts anew.
        if (buff.endTime < now)
            buff.firstApplyTime = now;
        // A shorter buff can't cut a longer one: with 8 seconds left, a new one of 3 leaves the
        // end where it was.
        buff.endTime = std::max(buff.endTime, endTime);
        buff.lastApplyTime = now;
        buff.mult = changes.mult * data.mult;
        if (data.type == BuffData::Type::Health && dealer.character)
            buff.buffDealer = dealer; // the cloud of who was first may be gone
        isJoined = true;
    }
    return isJoined ? std::optional(duration) : std::nullopt;
}

void BuffsLogic::ApplyBuffSync(const SyncEntry& entry) {
    const BuffData* data = BuffIdExtensions::GetData(entry.id);
    // Entries that ran out on the way are dropped here, so they don't enter the lists at all.
    if (!data || (_c && !_c->Health()->IsCapable()) || entry.endTime < NetworkEnviroment::Now())
        return;
    Buff buff;
    buff.id = entry.id;
    buff.firstApplyTime = entry.firstApplyTime;
    buff.lastApplyTime = buff.lastUpdateTime = entry.lastApplyTime;
    buff.endTime = entry.endTime;
    buff.data = data;
    // The entry carries just an id and times. Strength, priority and period therefore come from
    // the buff's data, and the stack fields keep their defaults.
    buff.mult = data->mult;
    buff.priority = data->priority;
    buff.period = data->period;
    Add(buff);
}

void BuffsLogic::Add(const Buff& buff) {
    // The buff's data must be set, since it names the list. ApplyBuff and ApplyBuffSync both add
    // through here, so the flag is raised whenever a list grows.
    ListOf(buff.data->family).push_back(buff);
    _mayHaveBuffs = true;
}

void BuffsLogic::ApplyTestBuff() {
    ApplyBuff(_testBuffId, {});
}

void BuffsLogic::ServerUpdate(bool fullUpdate) {
    if (!_mayHaveBuffs)
        return;
    const GameTime now = NetworkEnviroment::Now();
    // A buff that ends exactly now stays, which agrees with the test in GetBuff.
    for (std::vector<Buff>& list : _buffs)
        std::erase_if(list, [now](const Buff& buff) { return buff.endTime < now; });
    // The flag is still true at this point, so HasBuff really looks at the lists. Once all are
    // empty, later updates return at once.
    _mayHaveBuffs = HasBuff();
}

void BuffsLogic::ClientUpdate() {
    if (_owner && _owner->animatorLogic)
        _owner->Animator()->SetBool(_owner->animatorLogic->isShockedParam.Id(), GetBuff(Family::Stun) != nullptr);
    // The distortion belongs to the local player's screen. The last test keeps out other buff
    // carriers that merely have this character as their owner.
    if (_owner && _owner->battleLogic->isLocal && _owner->buffLogic == this)
        TaserDistortion::ApplyBuff(GetBuff(Family::Stun));
}

float BuffsLogic::GetBuffedValue(float value, float maxValue, BuffData::Type type, ImpactDealer* dealer) {
    using Modification = BuffData::ModificationType;
    if (dealer)
        *dealer = {};
    if (!HasBuff())
        return value;
    std::array<Buff*, FamiliesCount> live{};
    std::optional<int> setPriority;
    for (std::size_t i = 0; i < FamiliesCount; ++i) {
        // GetBuff is const, but the entry belongs to this object, and lastUpdateTime must be
        // written below. Only the strongest buff of a family is looked at: if it has another type,
        // weaker ones of the wanted type don't step in.
        live[i] = const_cast<Buff*>(GetBuff(static_cast<Family>(i)));
        if (live[i] && live[i]->data->type != type)
            live[i] = nullptr;
        // The highest priority among the setting buffs must be known before the second pass,
        // because it decides which of the others still count.
        if (live[i] && live[i]->data->modificationType == Modification::Set)
            setPriority = std::max(setPriority.value_or(INT_MIN), live[i]->priority);
    }

    float mult = 1, add = 0, due = 0, set = 0;
    for (Buff* buff : live) {
        if (!buff)
            continue;
        const BuffData& data = *buff->data;
        // With several buffs the last family in order leaves its dealer here.
        if (dealer)
            *dealer = buff->buffDealer;
        if (data.modificationType == Modification::Set) {
            // If two setting buffs share the highest priority, the later family's value stands.
            if (buff->priority == setPriority)
                set = data.set;
            continue;
        }
        // What is set leaves only higher buffs in force.
        if (setPriority && data.priority <= *setPriority)
            continue;
        if (data.ShowMult()) {
            mult *= buff->mult;
            // The stack strengthens the added part but not the multiplier above.
            add += (data.modificationType == Modification::MultAdd ? data.add : data.percentAdd * maxValue) *
                   buff->stackMult;
        } else if (data.ShowPeriod()) {
            const GameTime period = GameTime::Seconds(buff->period);
            const GameTime since = NetworkEnviroment::Now() - buff->lastUpdateTime;
            // Counts whole periods only. With a period of 0.5 seconds and 1300 ms gone by, two are
            // due. A zero period pays nothing and must not reach the division.
            const int passed = period == GameTime() ? 0 : since.InMilliseconds() / period.InMilliseconds();
            const float perPeriod =
                data.modificationType == Modification::PeriodicAbsoluteAdd  ? data.periodicAbsoluteAdd
                : data.modificationType == Modification::PeriodicPercentAdd ? data.periodicPercentAdd * maxValue
                                                                            : data.periodicPercentAdd * value;
            due += perPeriod * static_cast<float>(passed) * buff->stackMult;
            // Moves on by the periods paid, not to the present: of those 1300 ms, 300 remain and
            // count towards the next period. Asking again at once yields nothing more from this
            // buff.
            buff->lastUpdateTime += period * passed;
        }
    }
    // The multiplier covers the payments and additions too: value 100, an addition of 20 and mult
    // 1.5 give 180. With a set value of 50 in place of the 100 it is 105.
    return mult * (due + (setPriority ? set : value) + add);
}

void SyncBuffsComponent::Prepare() {
    // Must have run before Capture or Apply, which use the pointer without a check.
    _syncable = GetComponent<BuffsLogic>();
}

void SyncBuffsComponent::Capture(State& state, Vexnet::SyncChanges& changes) {
    // The place in the state is the family's number, so the family itself needn't be sent. A
    // family with nothing in force gets an empty entry.
    for (std::size_t i = 0; i < state.size(); ++i) {
        const BuffsLogic::Buff* buff = _syncable->GetBuff(static_cast<BuffData::Family>(i));
        changes.Take(0, state[i],
                     buff ? BuffsLogic::SyncEntry{buff->id, buff->firstApplyTime, buff->lastApplyTime, buff->endTime}
                          : BuffsLogic::SyncEntry());
    }
}

void SyncBuffsComponent::Fields(Vexnet::SyncWire& wire, State& state) {
    for (BuffsLogic::SyncEntry& entry : state) {
        // The flag goes through the wire first and is tested afterwards, so an empty family costs
        // no more than this flag, and whatever its entry held before is reset.
        bool isEmpty = !entry.id.IsValidValue();
        wire.Bool(isEmpty);
        if (isEmpty) {
            entry = {};
            continue;
        }
        wire.DataId(entry.id);
        wire.GameTime(entry.firstApplyTime);
        wire.GameTime(entry.lastApplyTime);
        wire.GameTime(entry.endTime);
    }
}

void SyncBuffsComponent::Apply(State&, State& to, float) {
    // The lists are rebuilt from the newer state alone, without blending. Clearing first keeps
    // buffs from doubling and drops those that are no longer listed.
    _syncable->Clear();
    for (const BuffsLogic::SyncEntry& entry : to)
        if (entry.id.IsValidValue())
            _syncable->ApplyBuffSync(entry);
}

} // namespace Game
