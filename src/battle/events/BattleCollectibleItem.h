#pragma once

#include "battle_net/GameMessageType.h"
#include "battle_net/sync/SyncComponent.h"
#include "config/ids/Ids.h"
#include "core/frame/FastBehaviour.h"
#include "engine/base/Event.h"
#include "engine/math/Vector.h"

namespace Engine {
class Rigidbody;
}

namespace Game {

class BattleCollectibleItem;
class BattleCollectibleItemVisualLogic;
class Character;

// Those that one module of a match has. They are made before the match begins and used again and again.
class CollectibleItemsPool {
public:
    void Add(BattleCollectibleItem& item) { _items.push_back(&item); }
    // One that is not in use; null when there is none.
    BattleCollectibleItem* GetFree() const;
    const std::vector<BattleCollectibleItem*>& Items() const { return _items; }

private:
    std::vector<BattleCollectibleItem*> _items;
};

// Something that the fallen drop in events. Whoever of the two teams touches it has it; after a while it vanishes.
class BattleCollectibleItem : public Utils::FastBehaviour {
    REFLECTED(BattleCollectibleItem)

public:
    struct SyncData {
        bool operator==(const SyncData&) const = default;

        Data::BattleCollectibleItemId activeCollectibleId; // none while it is hidden
        int deactivationTime = 0;                          // game time
        Engine::Ref<Character> ownerCharacter;             // who dropped it
        Engine::Ref<Character> initiatorCharacter;         // who made him drop it
        Engine::Ref<Character> collectorCharacter;
    };

    bool IsActive() const { return syncData.activeCollectibleId.IsValidValue(); }
    // Where the match is decided.
    void Activate(const Engine::Vector3& position, Data::BattleCollectibleItemId id, Character& owner,
                  Character* initiator);
    // On all devices: what is shown follows the record.
    void Show(const SyncData& data);

    void Awake() override;
    void OnLateUpdateEvent() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;

    Engine::Event<BattleCollectibleItem&, Character&> OnCollected; // by whom
    SyncData syncData;

private:
    bool CanCollect(const Character& collector) const;
    void Deactivate();
    void ShowCollected(const SyncData& shown);

    float _pickupActivationDelay = 0.5f; // seconds
    Engine::Vector3 _force;              // that throws it up
    Engine::Rigidbody* _rigidbody = nullptr;
    int _pickupTime = 0; // game time from which it can be taken
    Engine::Ref<BattleCollectibleItemVisualLogic> _activeVisualLogic;
};

class SyncBattleCollectibleItemComponent
    : public Vexnet::SyncComponent<SyncBattleCollectibleItemComponent, BattleCollectibleItem::SyncData,
                                   GameMessageType::SyncBattleCollectibleItem> {
    REFLECTED(SyncBattleCollectibleItemComponent)

public:
    void Capture(State& state, Vexnet::SyncChanges& changes) { changes.Take(0, state, Item().syncData); }
    void Fields(Vexnet::SyncWire& wire, State& state);
    void Apply(State&, State& to, float) { Item().Show(to); }

private:
    BattleCollectibleItem& Item() const;
};

} // namespace Game
