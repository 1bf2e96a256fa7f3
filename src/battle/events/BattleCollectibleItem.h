#pragma once

#include "battle_net/sync/SyncComponent.h"
#include "config/ids/Ids.h"
#include "content/buffs/BuffData.h"
#include "core/frame/FastBehaviour.h"
#include "core/pools/ComponentsPool.h"
#include "engine/base/Event.h"
#include "engine/math/Vector.h"
#include "engine/physics/Body.h"

namespace Engine {
class Collider;
class Rigidbody;
} // namespace Engine

namespace Game {

class BattleCollectibleItem;
class BattleCollectibleItemVisualLogic;
class Character;

// Those that one module of a match has. They are made before the match begins and used again and again. As they take
// turns, all devices hear how each one ended.
using CollectibleItemsPool = ComponentsPool<BattleCollectibleItem>;

// Something that lies on the map for a while. Who may pick it up is said by its kind.
class BattleCollectibleItem : public Utils::FastBehaviour {
    REFLECTED(BattleCollectibleItem)

public:
    struct SyncData {
        bool operator==(const SyncData&) const = default;

        Data::BattleCollectibleItemId activeCollectibleId; // none while it is hidden
        GameTime deactivationTime;
        Engine::Ref<Character> ownerCharacter;     // who dropped it
        Engine::Ref<Character> initiatorCharacter; // who made him drop it
        Engine::Ref<Character> collectorCharacter;
    };

    bool IsActive() const { return syncData.activeCollectibleId.IsValidValue(); }
    // Where the match is decided.
    virtual void Activate(const Engine::Vector3& position, Data::BattleCollectibleItemId id, Character& owner,
                          Character* initiator);
    // On all devices: what is shown follows the record.
    void Show(const SyncData& data);

    void Awake() override;
    void OnLateUpdateEvent() override;
    void OnTriggerStayEvent(Engine::Collider& other) override;

    Engine::Event<BattleCollectibleItem&, Character&> OnCollected; // by whom
    Engine::Event<BattleCollectibleItem&> OnDeactivated;           // collected or not
    SyncData syncData;

protected:
    // A character that stands on its own feet touches it.
    virtual void TryCollect(Character&) {}
    void Collect(Character& collector);

private:
    void Deactivate();
    void ShowCollected(const SyncData& shown);

    Engine::Ref<BattleCollectibleItemVisualLogic> _activeVisualLogic;
};

// What the fallen drop in events. It is thrown up, and then belongs to the first of the two teams who touches it.
class EventBattleCollectibleItem : public BattleCollectibleItem {
    REFLECTED(EventBattleCollectibleItem)

public:
    struct DropInfo {
        REFLECTED_RECORD(DropInfo)

        float _pickupActivationDelay = 0; // seconds
        Engine::Vector3 _force;
        Engine::ForceMode _forceMode = Engine::ForceMode::Impulse;
    };

    void Activate(const Engine::Vector3& position, Data::BattleCollectibleItemId id, Character& owner,
                  Character* initiator) override;

protected:
    void TryCollect(Character& collector) override;

private:
    Engine::Routine Drop();
    void SetPickupTriggersEnabled(bool isEnabled);

    DropInfo _dropInfo;
    Engine::Rigidbody* _rigidbody = nullptr;
    std::vector<Engine::Collider*> _pickupTriggers;
    std::vector<BuffData::Family> _collectPreventionBuffFamilies; // who has such a buff can't take it
};

class SyncBattleCollectibleItemComponent
    : public Vexnet::SyncComponent<SyncBattleCollectibleItemComponent, BattleCollectibleItem::SyncData> {
    REFLECTED(SyncBattleCollectibleItemComponent)

public:
    static int Number();
    void Capture(State& state, Vexnet::SyncChanges& changes) { changes.Take(0, state, Item().syncData); }
    void Fields(Vexnet::SyncWire& wire, State& state);
    void Apply(State&, State& to, float) { Item().Show(to); }

protected:
    void TellReadFailure() const override;

private:
    BattleCollectibleItem& Item() const;
};

} // namespace Game
