/*
 * Keeps the list of items that a character carries, and with it their look on the body, the
 * listener for money case scores and the pick and drop events. Pick and Drop are called by the
 * item's trigger, by the sync component and on death; they change the list on whatever device they
 * run, then call the item, which changes its own state only on the host. Between them,
 * ServerUpdate moves the items along with the character and ClientUpdate keeps their look switched
 * on.
 */
#include "characters/PickableLogic.h"

#include "battle/BattleEntity.h"
#include "battle/BattleHistory.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"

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

// The types stay recorded until the next death overwrites them.
bool PickableLogic::HadAtDeath(PickableItemType type) const {
    return std::ranges::find(_typesAtDeath, type) != _typesAtDeath.end();
}

void PickableLogic::Pick(PickableItem& item, bool force) {
    // Inside a controllable, only the listed types allow picking up, and force does not override
    // that. Other devices skip this test, as they follow what the host has decided.
    if (NetworkEnviroment::IsHost() && _c->controllable && _c->controllable->sync.HasControllable() &&
        _c->controllable->sync.isInside &&
        std::ranges::find(_openControllables, _c->controllable->sync.Type()) == _openControllables.end())
        return;
    // Force lifts only the ban on zombies. The test for an item already held matters because
    // SyncPickableItemComponent::Apply calls this again and again.
    if (item.Type() == PickableItemType::None || _c->Health()->IsDead || (!force && _c->Team() == TeamId::ZOMBIE) ||
        std::ranges::find(_pickableItems, &item) != _pickableItems.end())
        return;
    if (item.Type() == PickableItemType::MoneyCase)
        ListenToScores(true);
    _pickableItems.push_back(&item);
    item.Pick(*this);
    // Raised last, so listeners already find the item in Items().
    OnItemPicked.Raise(item);
}

CharacterHeroSkin* PickableLogic::Skin() const {
    return _c->visual ? _c->visual->HeroSkin() : nullptr;
}

void PickableLogic::SetWorn(PickableItemType type, bool isWorn) const {
    const CharacterRagdoll* body = _c->visual ? _c->visual->Ragdoll() : nullptr;
    // The living skin and the ragdoll's outfit are separate objects, and either can be null.
    for (CharacterHeroSkin* skin : {Skin(), body ? body->Outfit() : nullptr})
        if (skin)
            skin->SwitchPickableVisualState(type, isWorn);
}

void PickableLogic::ListenToScores(bool isOn) {
    const BattleManager* battle = BattleManager::Instance();
    auto* rules = dynamic_cast<DeathmatchGameLogic*>(battle ? battle->GameLogic() : nullptr);
    if (!rules)
        return;
    // Removing first keeps it to one listener: a second money case would otherwise make each score
    // tick count twice.
    rules->OnObjectiveTickScore.Remove(this, &PickableLogic::OnMoneyCaseTickScore);
    if (isOn)
        rules->OnObjectiveTickScore.Add(this, &PickableLogic::OnMoneyCaseTickScore);
}

void PickableLogic::OnMoneyCaseTickScore(TeamId team) {
    if (CharacterHeroSkin* skin = Skin(); skin && _c->Team() == team)
        skin->ProcessSceneObjectiveTickScore(PickableItemType::MoneyCase);
}

// The look goes off for the whole type. If another item of that type is still in the list, the
// next ClientUpdate switches it on again.
void PickableLogic::Drop(PickableItem& item) {
    SetWorn(item.Type(), false);
    if (item.Type() == PickableItemType::MoneyCase)
        ListenToScores(false);
    BattleManager* battle = BattleManager::Instance();
    // Logs how long the case was carried: picked at 30 and dropped at 42 gives 12.
    if (BattleTracker* tracker = battle ? battle->Tracker() : nullptr;
        tracker && item.Type() == PickableItemType::MoneyCase)
        tracker->LogMoneyCase(*_c, NetworkEnviroment::Now() - item.pickTime);
    std::erase(_pickableItems, &item);
    item.Drop();
    OnItemDropped.Raise(item);
}

void PickableLogic::OnDeath(const Health::DeathInfo&) {
    // Recorded before the loop below empties the list, as HadAtDeath is asked afterwards.
    _typesAtDeath.clear();
    for (const PickableItem* item : _pickableItems)
        _typesAtDeath.push_back(item->Type());
    // Drop erases from the list, which would break an iteration over it, so the front is taken
    // until none is left. Elsewhere the items stay until Apply drops them.
    if (NetworkEnviroment::IsHost())
        while (!_pickableItems.empty())
            Drop(*_pickableItems.front());
}

void PickableLogic::ClientUpdate() {
    // Repeated on each update, so a skin or ragdoll that appears after the pick gets the look too.
    for (const PickableItem* item : _pickableItems)
        SetWorn(item->Type(), true);
}

void PickableLogic::ServerUpdate(bool) {
    // The item follows its carrier even while inactive, so Drop leaves it where the character is.
    for (PickableItem* item : _pickableItems)
        item->GetTransform().SetPositionAndRotation(_c->WorldPosition(), _c->GetTransform().Rotation());
}

} // namespace Game::CharacterLogic
