#pragma once

#include "abilities/buffs/BuffsLogic.h"
#include "characters/CharacterRelations.h"
#include "engine/math/AnimationCurve.h"

#include <map>
#include <memory>

namespace Game {

// Changes to the buffs that somebody gives, by buff.
class BuffUpgrades {
public:
    using List = BuffsLogic::Upgrades;

    void Add(Data::BuffId id, const std::vector<std::unique_ptr<BuffUpgrade>>& upgrades);
    void Add(Data::BuffId id, const BuffUpgrade& upgrade) { _upgrades[id].push_back(&upgrade); }
    // Null when there are none.
    const List* Get(Data::BuffId id) const;

private:
    std::map<Data::BuffId, List> _upgrades;
};

// Gives buffs to everybody whom a selector finds: longer ones the nearer they are, and the more they look there.
class BuffApplicator {
public:
    REFLECTED_RECORD(BuffApplicator)

    struct BuffInfo {
        REFLECTED_RECORD(BuffInfo)
        Data::BuffId buffId;
        Engine::AnimationCurve distanceDurationMultiplier; // over the distance, 1 at the selector's size
        bool useSightDot = false;
        DamageType damageType = DamageType::None;          // None: nobody gave it
        Engine::AnimationCurve dotDurationMultiplierCurve; // -1 looking away, 1 looking there
        float allyMult = 1;
    };

    // Once, before anything else.
    void InitUpgrades();
    void ApplyBuffUpgrade(Data::BuffId id, const std::vector<std::unique_ptr<BuffUpgrade>>& upgrades);
    void ApplyAllyMult(float mult) { _allyMult *= mult; }
    void ApplyRadiusModificator(float mult) { _targetsSelector->ApplyRadiusModificator(mult); }
    float CastMagnitude() const { return _targetsSelector->Size().Magnitude(); }
    // Whom it reaches without an owner is up to the selector.
    void FindTargetsAndApplyBuff(Character* owner);

private:
    float DurationShare(const BuffInfo& info, const Character* owner, const Character& target) const;

    std::vector<BuffInfo> _buffs;
    CharacterTargetsSelector* _targetsSelector = nullptr;
    BuffUpgrades _buffUpgrades;
    std::shared_ptr<BuffUpgrade> _durationShare; // the first upgrade of every buff, set for each target
    float _allyMult = 1;
};

// A space that gives a buff to whoever stands in it.
class BuffCollider : public Utils::FastBehaviour {
    REFLECTED(BuffCollider)

public:
    Data::BuffId BuffId() const { return _buffId; }
    void SetBuffId(Data::BuffId value) { _buffId = value; }
    Engine::Collider* Collider() const;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnTriggerStayEvent(Engine::Collider& other) override;

    Engine::Ref<Character> Owner; // who gives the buff
    BuffsLogic::Upgrades _buffUpgrades;

private:
    void Apply(BuffsLogic& buffs) const;

    Data::BuffId _buffId;
    TeamId _teamFilter = TeamId::NONE; // none: everybody
    DamageType _damageType = DamageType::None;
    float _aiGridWeight = 1; // how much bots avoid it
};

// A family with a number, for configuration.
struct BuffFamilyWithFloat {
    REFLECTED_RECORD(BuffFamilyWithFloat)
    BuffData::Family family = BuffData::Family::Adrenaline;
    float value = 0;
};

} // namespace Game
