#pragma once

#include "battle/loot/DropTree.h"
#include "battle/loot/LootItem.h"

#include <map>
#include <memory>

namespace Game::Loot {

// What one player can find in a match, what he is offered now and what he has taken.
class PlayerDropStorage {
public:
    PlayerDropStorage(const ILootDropList* list, std::string playerId);
    PlayerDropStorage(Data::LootDropListId listId, std::string playerId);

    bool HasLoot() const { return _rootDropElement && !_rootDropElement->IsEmpty(); }
    // Offers so many different things, or as many as are left. What the finder could only take in vain, and the same
    // weapon in a lower level, come only where there is nothing else.
    std::vector<UniversalLootId> GetPossibleLoot(int count, int parameter, const Character* finder = nullptr);
    using Offer = std::vector<LootDropElement*>;
    const Offer& LastOffer() const { return _possibleLoot; }
    // What is still there of an earlier one and of use to the finder.
    std::vector<UniversalLootId> OfferAgain(const Offer& offer, const Character& finder);
    // One of those that are offered, which ends the offer. Null for anything else.
    LootItem* GetSelectedLoot(const UniversalLootId& id);

    // For developers: the next weapon or ability of all that there are.
    void CheatGiveLoot(LootType type, Character& character);

    const std::vector<UniversalLootId>& LootHistory() const { return _lootHistory; } // without what can be found again
    const std::string& PlayerId() const { return _playerId; }
    // Of all offers, 0 to 1.
    float PercentageOfSelectedLoot() const;

    // For the elements of the tree, while it is built.
    template <class T, class... Arguments>
    T& Make(Arguments&&... arguments) {
        auto made = std::make_unique<T>(std::forward<Arguments>(arguments)...);
        T& element = *made;
        if constexpr (std::is_base_of_v<AbstractDropElement, T>)
            _elements.push_back(std::move(made));
        else
            _smartLists.push_back(std::move(made));
        return element;
    }
    // All places where the same thing can be found share one item.
    LootItem& SpawnAndRegisterLootItem(const ILootData& loot, LootDropElement& element);

private:
    struct Found {
        std::unique_ptr<LootItem> item;
        std::vector<LootDropElement*> places;
    };

    std::vector<UniversalLootId> PossibleLootIds() const;
    Found& Of(const LootDropElement& element);
    void OnLooted(LootDropElement& element);

    std::vector<std::unique_ptr<AbstractDropElement>> _elements; // also those that have left the tree
    std::vector<std::unique_ptr<SmartLootDropList>> _smartLists;
    std::vector<Found> _loot;
    LootDropList* _rootDropElement = nullptr;
    Offer _possibleLoot;
    std::vector<UniversalLootId> _lootHistory;
    std::string _playerId;
    std::map<LootType, std::size_t> _cheatedLoot; // where the next search begins
    int _lootRequestCount = 0;
    int _lootClaimedCount = 0;
};

} // namespace Game::Loot
