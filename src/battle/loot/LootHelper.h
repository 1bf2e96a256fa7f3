#pragma once

#include "battle/BattleManager.h"
#include "battle/loot/PlayerDropStorage.h"

#include <map>

namespace Game {

class AbstractLootBox;

// Holds what all players of a match can find, and lets them choose when they open a box. Each mode with loot has its
// own.
class LootHelperBase {
public:
    using Player = BattleManager::Player;
    using LootIds = std::vector<UniversalLootId>;

    explicit LootHelperBase(std::vector<AbstractLootBox*> lootBoxes);
    virtual ~LootHelperBase() = default;

    void SetSpawnedLoot(std::vector<std::unique_ptr<Loot::PlayerDropStorage>> storages) {
        _dropStorages = std::move(storages);
    }
    // Null, with an error logged, for an unknown player.
    Loot::PlayerDropStorage* GetPlayerDropStorage(std::string_view playerId) const;

    virtual LootIds GetPossibleLootForPlayer(std::string_view playerId, const AbstractLootBox& box);
    // Offers the character something until this game time; a bot takes the first thing. False when there is nothing.
    virtual bool RequestLootFor(Character& character, GameTime lockTimestamp, AbstractLootBox& box);
    // The player's answer, as it came from his device.
    virtual void OnLootSelected(const LootIds& selected, Player& player);

    static bool IsPlayedByBot(const Player& player); // also while his line is broken

protected:
    static bool Offer(const Character& character, GameTime lockTimestamp, LootIds possible, LootIds current,
                      std::string_view lootedPlayerId);
    // The character has what he chose.
    virtual void OnLootGiven(Character& character, const UniversalLootId& id) {}
    // Gives the character one of the things that he is offered; false for anything else.
    bool GiveLoot(Character& character, const UniversalLootId& id);
    // Spends the box in which the character is.
    static void OpenLootBox(const Character& character);

    // There is something else in them now.
    void RefillBoxes() { _offers.clear(); }

    std::vector<AbstractLootBox*> _lootBoxes;

private:
    std::map<std::string, std::map<const AbstractLootBox*, Loot::PlayerDropStorage::Offer>, std::less<>>
        _offers; // by player
    std::vector<std::unique_ptr<Loot::PlayerDropStorage>> _dropStorages;
};

} // namespace Game
