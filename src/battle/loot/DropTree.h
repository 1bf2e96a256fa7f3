#pragma once

#include "content/loot/ILootData.h"
#include "content/loot/UniversalLootId.h"

#include <string>
#include <vector>

namespace Game::Loot {

class LootDropList;
class LootItem;
class PlayerDropStorage;
class SmartLootDropList;

// What one player can still find is a tree: lists with weights, and things at its ends. The player's storage owns all
// of it, and has the whole tree keep from a second offer what is offered already.
class AbstractDropElement {
public:
    AbstractDropElement(const ILootDropListEntry* entry, SmartLootDropList* smartList, LootDropList* parent);
    virtual ~AbstractDropElement() = default;

    // One draw among what is not offered yet; null when there is nothing. The parameter chooses from the weight tables.
    virtual class LootDropElement* GetLoot(int parameter) = 0;
    virtual bool IsEmpty() const = 0;
    virtual std::string GetName() const = 0;
    virtual void OnRolled() = 0;
    virtual void OnRollEnd();
    int GetWeight(int parameter) const;

    bool MarkedOnRoll = false;

protected:
    LootDropList* _parentDropList;
    SmartLootDropList* _relatedSmartDropList; // in which it stands, also below another list

private:
    int _weight = 0;
    std::vector<int> _weightTable; // in place of the weight, unless it is empty
};

// A thing in one of the places where it can be found.
class LootDropElement : public AbstractDropElement {
public:
    LootDropElement(PlayerDropStorage& storage, const ILootDropListEntry& entry, SmartLootDropList* smartList,
                    LootDropList* parent);

    LootItem* Item() const { return _lootItem; }
    const SmartLootDropList* SmartList() const { return _relatedSmartDropList; }
    // It was taken from the place in this smart list, if from any.
    void OnLooted(const SmartLootDropList* takenFrom);

    LootDropElement* GetLoot(int) override { return IsEmpty() ? nullptr : this; }
    bool IsEmpty() const override;
    std::string GetName() const override;
    void OnRolled() override;
    void OnRollEnd() override;

private:
    LootItem* _lootItem = nullptr;
};

class LootDropList : public AbstractDropElement {
public:
    LootDropList(PlayerDropStorage& storage, const ILootDropList& source, const ILootDropListEntry* entry = nullptr,
                 SmartLootDropList* smartList = nullptr, LootDropList* parent = nullptr);

    void OnLooted(AbstractDropElement& taken);
    void OnSmartListEnded(SmartLootDropList& list);

    LootDropElement* GetLoot(int parameter) override;
    bool IsEmpty() const override { return _dropElements.empty() && _smartDropList.empty(); }
    std::string GetName() const override { return _name; }
    void OnRolled() override;

private:
    static AbstractDropElement* Roll(const std::vector<AbstractDropElement*>& candidates, int parameter);
    void LeaveParentIfEmpty();

    std::string _name;
    std::vector<AbstractDropElement*> _dropElements;
    std::vector<SmartLootDropList*> _smartDropList;
};

// Offers its elements one after another: the next one only when the last one was taken.
class SmartLootDropList {
public:
    SmartLootDropList(PlayerDropStorage& storage, const ILootDropList& source, LootDropList& parent);

    // The element whose turn it is; null when all are through.
    AbstractDropElement* Unpack();
    void OnLooted();
    void OnRolled();
    void OnRollEnd();

    bool MarkedOnRoll = false;

private:
    LootDropList& _parentDropList;
    std::vector<AbstractDropElement*> _dropElements;
    std::size_t _lootedCounter = 0;
};

} // namespace Game::Loot
