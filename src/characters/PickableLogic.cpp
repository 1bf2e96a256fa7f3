#include "characters/PickableLogic.h"

#include "battle/BattleEntity.h"
#include "battle/BattleHistory.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/controllable/ControllableLogic.h"

#include <algorithm>

namespace Game::CharacterLogic {

using Vexnet::NetworkEnviroment;

REFLECT(PickableLogic, AbstractLogic, FIELD(_openControllables))

Vexnet::NetworkIdentity* PickableLogic::GetNetworkIdentity() const {
    return _c->NetworkIdentity();
}

PickableItem* PickableLogic::GetItem(PickableItemType type) const {
    const auto found = std::ranges::find(_pickableItems, type, &PickableItem::Type);
    return found == _pickableItems.end() ? nullptr : *found;
}

void PickableLogic::Pick(PickableItem& item, bool force) {
    if (NetworkEnviroment::IsHost() && _c->controllable && _c->controllable->sync.HasControllable() &&
        _c->controllable->sync.isInside &&
        std::ranges::find(_openControllables, _c->controllable->sync.Type()) == _openControllables.end())
        return;
    if (item.Type() == PickableItemType::None || _c->Health()->IsDead ||
        (!force && _c->BattleEntity()->teamId == TeamId::ZOMBIE))
        return;
    _pickableItems.push_back(&item);
    item.Pick(*this);
    OnItemPicked.Raise(item);
}

void PickableLogic::Drop(PickableItem& item) {
    BattleManager* battle = BattleManager::Instance();
    if (BattleTracker* tracker = battle ? battle->Tracker() : nullptr;
        tracker && item.Type() == PickableItemType::MoneyCase)
        tracker->LogEntry(
            std::make_shared<LogEntry::MoneyCaseHeldLogEntry>(*_c, NetworkEnviroment::Now() - item.pickTime));
    std::erase(_pickableItems, &item);
    item.Drop();
    OnItemDropped.Raise(item);
}

void PickableLogic::OnDeath(const Health::DeathInfo&) {
    if (NetworkEnviroment::IsHost())
        while (!_pickableItems.empty())
            Drop(*_pickableItems.front());
}

void PickableLogic::ServerUpdate(bool) {
    for (PickableItem* item : _pickableItems)
        item->GetTransform().SetPositionAndRotation(_c->GetTransform().Position(), _c->GetTransform().Rotation());
}

} // namespace Game::CharacterLogic
