#pragma once

#include "battle_net/sync/SyncComponent.h"
#include "content/battle/PickableItemType.h"
#include "content/battle/TeamId.h"
#include "engine/object/Ref.h"

namespace Game {

class Character;
class PickableItem;

// Whoever can carry items.
class IPickableCollector {
public:
    virtual ~IPickableCollector() = default;

    // Forced, it takes what it would not pick up by itself.
    virtual void Pick(PickableItem& item, bool force) = 0;
    virtual void Drop(PickableItem& item) = 0;
    // The first one of that type that it carries; null without one.
    virtual PickableItem* GetItem(PickableItemType type) const = 0;
    virtual Vexnet::NetworkIdentity* GetNetworkIdentity() const = 0;
};

// A thing in the level that characters pick up by touching it, carry, and drop when they die. While it is carried, its
// object is inactive.
class PickableItem : public Engine::Component {
    REFLECTED(PickableItem)

public:
    struct SyncData {
        Engine::Ref<IPickableCollector> collector; // who carries it
        TeamId team = TeamId::NONE;                // of the last carrier that was no zombie
    };

    PickableItemType Type() const { return _type; }
    Engine::Transform* VisualRoot() const { return _visualRoot; }
    Vexnet::NetworkIdentity* NetworkIdentity() const;
    // The character that carries it, or null.
    Character* Carrier() const;
    // False when there is no such look, or the item is its own look.
    bool SwapVisual(const Engine::SceneObject* newVisual);

    // These take effect where the match is decided.
    virtual void Pick(IPickableCollector& collector);
    // It can be hung on something until it is dropped.
    virtual void PrepareForDrop(bool isActive);
    virtual void Drop();
    void OnTriggerEnter(Engine::Collider& other) override;
    // He may have been busy when he came.
    void OnTriggerStay(Engine::Collider& other) override { OnTriggerEnter(other); }

    SyncData syncData;
    GameTime pickTime;

private:
    void SetPhysics(bool isOn);

    Engine::Transform* _visualRoot = nullptr;
    PickableItemType _type = PickableItemType::None;
    mutable Vexnet::NetworkIdentity* _networkIdentity = nullptr;
};

struct PickableItemState {
    bool operator==(const PickableItemState&) const = default;

    int collectorId = 0; // the item's own when nobody carries it
    TeamId team = TeamId::NONE;
};

// Tells other devices who carries an item.
class SyncPickableItemComponent : public Vexnet::SyncComponent<SyncPickableItemComponent, PickableItemState> {
    REFLECTED(SyncPickableItemComponent)

public:
    static int Number();
    void Capture(State& state, Vexnet::SyncChanges& changes);
    void Fields(Vexnet::SyncWire& wire, State& state);
    void Apply(State& from, State& to, float t);

private:
    Game::PickableItem& PickableItem();
    State Now();

    Game::PickableItem* _pickableItem = nullptr;
};

} // namespace Game
