#pragma once

#include "characters/AbstractLogic.h"
#include "characters/PickableItem.h"
#include "config/ids/Ids.h"
#include "config/model/AbstractEnum.h"

namespace Game {
class CharacterHeroSkin;
}

namespace Game::CharacterLogic {

// Carries what the character picks up, until it dies.
class PickableLogic : public AbstractLogic, public IPickableCollector {
    REFLECTED(PickableLogic)

public:
    void Pick(PickableItem& item, bool force) override;
    void Drop(PickableItem& item) override;
    PickableItem* GetItem(PickableItemType type) const override;
    // The dead have dropped everything.
    bool HadAtDeath(PickableItemType type) const;
    Vexnet::NetworkIdentity* GetNetworkIdentity() const override;
    const std::vector<PickableItem*>& Items() const { return _pickableItems; }

    void OnDeath(const Health::DeathInfo& info) override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;

    Engine::Event<PickableItem&> OnItemPicked;
    Engine::Event<PickableItem&> OnItemDropped;

private:
    CharacterHeroSkin* Skin() const;
    // On its back, also while it lies.
    void SetWorn(PickableItemType type, bool isWorn) const;
    void ListenToScores(bool isOn);
    void OnMoneyCaseTickScore(TeamId team);

    std::vector<Data::ControllableType> _openControllables; // from inside which it can pick things up
    std::vector<PickableItem*> _pickableItems;
    std::vector<PickableItemType> _typesAtDeath;
};

} // namespace Game::CharacterLogic
