/*
 * Lets a character choose loot when he opens a box. RequestLootFor takes things from the player's
 * storage and either gives a bot the first one or passes the list on through Offer. The player's
 * answer arrives later in OnLootSelected, which gives what was chosen and spends the box. The
 * storage knows just its current offer, so a request has to come before its answer, while _offers
 * remembers what a player was last shown in a particular box. SetSpawnedLoot must have run before,
 * or no storage is found.
 */
#include "battle/loot/LootHelper.h"

#include "battle/BattlePlayer.h"
#include "battle/BattleUIHelper.h"
#include "battle/loot/LootBoxes.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "content/battle/ZombieModeConfig.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

LootHelperBase::LootHelperBase(std::vector<AbstractLootBox*> lootBoxes) : _lootBoxes(std::move(lootBoxes)) {
    // The boxes keep a plain pointer to this helper, so it has to stay at its address for as long
    // as they may ask it for loot.
    for (AbstractLootBox* box : _lootBoxes)
        box->SetupLootManager(*this);
}

Loot::PlayerDropStorage* LootHelperBase::GetPlayerDropStorage(std::string_view playerId) const {
    const auto found =
        std::ranges::find_if(_dropStorages, [&](const auto& storage) { return storage->PlayerId() == playerId; });
    if (found != _dropStorages.end())
        return found->get();
    Engine::Log::Error("_dropStorages or _dropStorages not contains {0}", playerId);
    return nullptr;
}

LootHelperBase::LootIds LootHelperBase::GetPossibleLootForPlayer(std::string_view playerId, const AbstractLootBox&) {
    Loot::PlayerDropStorage* storage = GetPlayerDropStorage(playerId);
    // Besides returning ids, this makes the drawn things the storage's current offer, which
    // RequestLootFor copies afterwards and GiveLoot searches.
    return storage ? storage->GetPossibleLoot(ZombieModeConfig::Instance().lootToSelect, 0,
                                              BattleManager::Instance()->GetCharacter(playerId))
                   : LootIds();
}

bool LootHelperBase::RequestLootFor(Character& character, GameTime lockTimestamp, AbstractLootBox& box) {
    if (!character.Player) {
        Engine::Log::Error("Can't send select loot message to unknown player");
        return false;
    }
    Loot::PlayerDropStorage* storage = GetPlayerDropStorage(character.Player->id);
    if (!storage)
        return false;
    // Whoever looks into a box again finds what he has left there, so that nobody opens it until he likes it.
    Loot::PlayerDropStorage::Offer& offered = _offers[character.Player->id][&box];
    // On a first look the remembered offer is empty, so nothing comes back and a new draw follows.
    // Later it may come back shorter: if two of three things were taken elsewhere, the one left is
    // offered alone, and no new ones are added.
    LootIds possible = storage->OfferAgain(offered, character);
    if (possible.empty())
        possible = GetPossibleLootForPlayer(character.Player->id, box);
    // This has to come after both ways of filling the offer, since it copies whatever the storage
    // offers now.
    offered = storage->LastOffer();
    if (possible.empty()) {
        Engine::Log::Error("Possible loot is null");
        return false;
    }
    // A bot is shown no choice, so the giving and the spending of the box happen here at once, in
    // the same order as for a player's answer.
    if (IsPlayedByBot(*character.Player)) {
        GiveLoot(character, possible[0]);
        OpenLootBox(character);
        return true;
    }
    return Offer(character, lockTimestamp, std::move(possible), storage->LootHistory(), {});
}

bool LootHelperBase::IsPlayedByBot(const Player& player) {
    return player.isBot || player.aiControlled;
}

bool LootHelperBase::Offer(const Character& character, GameTime lockTimestamp, LootIds possible, LootIds current,
                           std::string_view lootedPlayerId) {
    BattleManager& battle = *BattleManager::Instance();
    // A server sends the choice to the player as a message; elsewhere the interface on this device
    // shows it directly.
    if (NetworkEnviroment::IsServer())
        battle.SendSelectLootMessage(lockTimestamp, std::move(possible), std::move(current), character.Player->id,
                                     lootedPlayerId);
    else
        battle.BattleUIHelper().HandleOfflineSelectLoot(std::move(possible), std::move(current), lockTimestamp,
                                                        std::string(lootedPlayerId));
    return true;
}

void LootHelperBase::OnLootSelected(const LootIds& selected, Player& player) {
    Character* character = player.ActiveAvatar();
    auto* box = character ? dynamic_cast<AbstractLootBox*>(character->InsideControllable()) : nullptr;
    if (!box)
        return; // he has left it, or never was in one
    // An empty answer takes nothing and doesn't spend the box. The entry in _offers stays too, so
    // the next look starts from the same things.
    if (selected.empty())
        return box->LetOut();
    // The first id that matches ends the storage's offer, so further ids in the same answer are no
    // longer found in it.
    for (const UniversalLootId& id : selected)
        GiveLoot(*character, id);
    OpenLootBox(*character);
}

bool LootHelperBase::GiveLoot(Character& character, const UniversalLootId& id) {
    Loot::PlayerDropStorage* storage = character.Player ? GetPlayerDropStorage(character.Player->id) : nullptr;
    Loot::LootItem* item = storage ? storage->GetSelectedLoot(id) : nullptr;
    if (!item)
        return false;
    item->GiveLoot(character);
    OnLootGiven(character, id);
    return true;
}

void LootHelperBase::OpenLootBox(const Character& character) {
    // Once the box is no longer unlocked, ShouldExit sends the character out and CanEnter turns
    // others away.
    if (auto* box = dynamic_cast<AbstractLootBox*>(character.CurrentControllable()))
        box->SetUnlocked(false);
}

} // namespace Game
