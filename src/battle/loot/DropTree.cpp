/*
 * Builds a player's tree of possible loot and draws from it by weight. GetLoot walks down from a
 * list to a single thing but marks nothing itself; OnRolled marks what is on offer and climbs as
 * far as whole branches are used up, and OnRollEnd takes the marks back along the same way.
 * OnLooted removes a taken thing for good, and lists that become empty leave their parents in
 * turn. Smart lists stand beside the ordinary elements and put forward one element at a time.
 */
#include "battle/loot/DropTree.h"

#include "battle/loot/LootItem.h"
#include "battle/loot/PlayerDropStorage.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Game::Loot {

AbstractDropElement::AbstractDropElement(const ILootDropListEntry* entry, SmartLootDropList* smartList,
                                         LootDropList* parent)
    : _parentDropList(parent), _relatedSmartDropList(smartList), _weight(entry ? entry->Weight() : 0) {
    if (entry && entry->UseParameterTable())
        _weightTable = entry->WeightTable();
}

// A weight table takes precedence over the single weight, and the parameter is held within its
// bounds. With a table of 5, 3, 0 a parameter of -1 gives 5, and a parameter of 7 gives the last
// value, 0, which keeps an ordinary element out of the draw.
int AbstractDropElement::GetWeight(int parameter) const {
    const std::size_t place = static_cast<std::size_t>(std::max(0, parameter));
    const int weight = _weightTable.empty() ? _weight : _weightTable[std::min(place, _weightTable.size() - 1)];
    return std::max(0, weight); // a patch may bring less
}

// A list is marked only while its children all are, so releasing one child has to release the list
// too. The climb stops at the first parent that isn't marked.
void AbstractDropElement::OnRollEnd() {
    MarkedOnRoll = false;
    if (_parentDropList && _parentDropList->MarkedOnRoll)
        _parentDropList->OnRollEnd();
}

LootDropElement::LootDropElement(PlayerDropStorage& storage, const ILootDropListEntry& entry,
                                 SmartLootDropList* smartList, LootDropList* parent)
    : AbstractDropElement(&entry, smartList, parent) {
    // With an invalid id the element stays without an item, and the list constructors check Item()
    // and leave it out.
    const ILootData* loot = entry.LootId().IsValidValue() ? entry.LootId().GetData() : nullptr;
    if (loot)
        _lootItem = &storage.SpawnAndRegisterLootItem(*loot, *this);
    else
        Engine::Log::Error("Invalid loot id!");
}

bool LootDropElement::IsEmpty() const {
    return !_lootItem || !_lootItem->HasLoot;
}

std::string LootDropElement::GetName() const {
    return _lootItem ? _lootItem->Name() : std::string();
}

// Inside a smart list the mark goes straight to that list, past an ordinary list in between,
// because the smart list offers nothing else until this roll is settled.
void LootDropElement::OnRolled() {
    MarkedOnRoll = true;
    if (_relatedSmartDropList)
        _relatedSmartDropList->OnRolled();
    else if (_parentDropList)
        _parentDropList->OnRolled();
}

void LootDropElement::OnRollEnd() {
    // An element below a list within a smart list has both above it. The list's chain of parents
    // ends before the smart list, so that one has to be released separately.
    AbstractDropElement::OnRollEnd();
    if (_relatedSmartDropList && _relatedSmartDropList->MarkedOnRoll)
        _relatedSmartDropList->OnRollEnd();
}

// Taken from its smart list, the thing moves that list on to its next element. Otherwise it is
// erased from its direct parent. An element standing directly in a smart list has no such parent;
// if its thing was taken elsewhere, Unpack passes over it once the item has no loot.
void LootDropElement::OnLooted(const SmartLootDropList* takenFrom) {
    if (takenFrom && takenFrom == _relatedSmartDropList)
        _relatedSmartDropList->OnLooted();
    else if (_parentDropList)
        _parentDropList->OnLooted(*this);
}

LootDropList::LootDropList(PlayerDropStorage& storage, const ILootDropList& source, const ILootDropListEntry* entry,
                           SmartLootDropList* smartList, LootDropList* parent)
    : AbstractDropElement(entry, smartList, parent), _name(source.Name()) {
    if (source.Smart()) {
        Engine::Log::Error("Bad LootDropListData!");
        return;
    }
    for (const ILootDropListEntry* child : source.DropList()) {
        const ILootDropList* list = child->Type() == EntryType::Loot ? nullptr : child->LootDropListData();
        if (child->Type() == EntryType::Loot) {
            if (auto& element = storage.Make<LootDropElement>(storage, *child, smartList, this); element.Item())
                _dropElements.push_back(&element);
        } else if (child->Type() == EntryType::SmartList) {
            // Smart lists are not drop elements, so they are kept apart and leave through
            // OnSmartListEnded.
            if (list)
                _smartDropList.push_back(&storage.Make<SmartLootDropList>(storage, *list, *this));
        } else if (smartList) {
            Engine::Log::Error("SmartDropList somewhere inside SmartDropList! Ignoring it");
        } else if (list) {
            _dropElements.push_back(&storage.Make<LootDropList>(storage, *list, child, nullptr, this));
        }
    }
}

// Draws one thing without marking it. Marked elements and those of weight 0 are left out, and each
// smart list adds just the element whose turn it is.
LootDropElement* LootDropList::GetLoot(int parameter) {
    if (IsEmpty() || MarkedOnRoll)
        return nullptr;
    std::vector<AbstractDropElement*> candidates;
    std::ranges::copy_if(_dropElements, std::back_inserter(candidates),
                         [parameter](const AbstractDropElement* element) {
                             return !element->MarkedOnRoll && element->GetWeight(parameter) != 0;
                         });
    for (SmartLootDropList* list : _smartDropList)
        if (AbstractDropElement* next = list->MarkedOnRoll ? nullptr : list->Unpack(); next && !next->MarkedOnRoll)
            candidates.push_back(next);
    // A chosen list may turn out to have nothing to give, so it is struck out and the draw
    // repeated among the rest. Each round returns or removes a candidate, which is why the loop
    // ends.
    while (!candidates.empty()) {
        AbstractDropElement* chosen = Roll(candidates, parameter);
        if (LootDropElement* loot = chosen->GetLoot(parameter))
            return loot;
        std::erase(candidates, chosen); // there is nothing below it now
    }
    return nullptr;
}

// The candidates must not be empty. When the weighted pick yields nothing, the first one is taken,
// so GetLoot can go on with a valid element.
AbstractDropElement* LootDropList::Roll(const std::vector<AbstractDropElement*>& candidates, int parameter) {
    AbstractDropElement* chosen = Utils::RandomUtils::PickWeightedRandom(
        candidates, [parameter](const AbstractDropElement* element) { return element->GetWeight(parameter); });
    if (chosen)
        return chosen;
    Engine::Log::Error("RollDropSetting:Bad roll {0} - {1}", 0, 0);
    return candidates[0];
}

void LootDropList::OnRolled() {
    const auto isMarked = [](const auto* element) {
        return element->MarkedOnRoll;
    };
    // One free child is enough to keep the list in the draw. With two of three elements marked
    // nothing happens here; the third one marks the list and passes the news upward.
    if (!std::ranges::all_of(_dropElements, isMarked) || !std::ranges::all_of(_smartDropList, isMarked))
        return;
    MarkedOnRoll = true;
    if (_parentDropList)
        _parentDropList->OnRolled();
}

// Only the pointer is erased, as the storage owns the element.
void LootDropList::OnLooted(AbstractDropElement& taken) {
    std::erase(_dropElements, &taken);
    LeaveParentIfEmpty();
}

void LootDropList::OnSmartListEnded(SmartLootDropList& list) {
    std::erase(_smartDropList, &list);
    LeaveParentIfEmpty();
}

// Works its way up: the parent erases this list through OnLooted, and if that empties the parent
// too, it leaves its own parent the same way.
void LootDropList::LeaveParentIfEmpty() {
    if (IsEmpty() && _parentDropList)
        _parentDropList->OnLooted(*this);
}

SmartLootDropList::SmartLootDropList(PlayerDropStorage& storage, const ILootDropList& source, LootDropList& parent)
    : _parentDropList(parent) {
    if (!source.Smart()) {
        Engine::Log::Error("Bad contructor! Smart data must be smart!");
        return;
    }
    for (const ILootDropListEntry* child : source.DropList()) {
        const ILootDropList* list = child->Type() == EntryType::List ? child->LootDropListData() : nullptr;
        if (child->Type() == EntryType::SmartList) {
            Engine::Log::Error("SmartDropList somewhere inside SmartDropList! Ingnoring it!");
        } else if (list) {
            // Elements here get the smart list but no parent list, so their marks and removals
            // reach the rest of the tree through the smart list.
            _dropElements.push_back(&storage.Make<LootDropList>(storage, *list, child, this));
        } else if (child->Type() == EntryType::Loot) {
            if (auto& element = storage.Make<LootDropElement>(storage, *child, this, nullptr); element.Item())
                _dropElements.push_back(&element);
        }
    }
}

// Moves the counter past elements that have become empty, for instance because the thing was taken
// from another place. The step is lasting, but the element returned is not used up: a second call
// gives the same one as long as it still has loot.
AbstractDropElement* SmartLootDropList::Unpack() {
    while (_lootedCounter < _dropElements.size() && _dropElements[_lootedCounter]->IsEmpty())
        ++_lootedCounter;
    return _lootedCounter < _dropElements.size() ? _dropElements[_lootedCounter] : nullptr;
}

void SmartLootDropList::OnLooted() {
    // With two elements the first taking moves the counter to 1 and the list stays; the second
    // moves it to 2, and the parent drops the list.
    if (++_lootedCounter >= _dropElements.size())
        _parentDropList.OnSmartListEnded(*this);
}

// One element on offer blocks the whole smart list, so its successor can't be drawn at the same
// time.
void SmartLootDropList::OnRolled() {
    MarkedOnRoll = true;
    _parentDropList.OnRolled();
}

void SmartLootDropList::OnRollEnd() {
    MarkedOnRoll = false;
    if (_parentDropList.MarkedOnRoll)
        _parentDropList.OnRollEnd();
}

} // namespace Game::Loot
