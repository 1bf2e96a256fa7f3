/*
 * Backs the authored loot and drop lists: it registers their fields for reflection, sets up the
 * authoring checks and answers the loot interfaces. The checks cover a loot record, a single
 * entry, and a list with everything nested in it. Lists name each other by id, so each step down
 * goes through a lookup that may find nothing. GetLootFromList follows plain lists to the bottom
 * and relies on no list being within itself, which is what nestingCheck demands.
 */
#include "content/loot/LootData.h"

#include "abilities/modificators/AbstractModificator.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/look/UIConfig.h"
#include "content/loot/UniversalLootId.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Needed.h"

#include <algorithm>

DATA_ID_SOURCE(LootDropListId, LootDropListCollection)
DATA_ID_SOURCE(LootId, LootCollection)

namespace Game {

REFLECT(LootData, Data::AbstractData, FIELD(type), FIELD(rarityGrade), FIELD(overrideRarityColor), FIELD(backColor),
        FIELD(consumable), FIELD(nameLocKey), FIELD(description), FIELD(weaponId), FIELD(ability), FIELD(perk),
        FIELD(weaponModificators), FIELD(useAssetReference), FIELD(sprite, Engine::NoPatch),
        FIELD(spriteReference, Engine::NoPatch))
REFLECT(LootCollection, Data::AbstractDataCollection)
REFLECT(LootDropListEntry, Engine::NoBase, FIELD(type), FIELD(weight), FIELD(lootId), FIELD(lootDropList),
        FIELD(useParameterTable), FIELD(weightTable))
REFLECT(LootDropListEntryPreset, Engine::NoBase, FIELD(preset), FIELD(useParameterTable), FIELD(weight),
        FIELD(weightTable))
REFLECT(LootDropListData, Data::AbstractData, FIELD(smart), FIELD(dropList, Engine::Needed), FIELD(lootListPresets))
REFLECT(LootDropListCollection, Data::AbstractDataCollection)

namespace {

const Data::ContentCheck lootCheck(+[](const LootData& loot, std::string& message) { return loot.Validate(message); });
const Data::ContentCheck entryCheck(+[](const LootDropListEntry& entry, std::string& message) {
    return entry.ValidateDropList(message);
});
// Lists pass here because entryCheck looks at them. The message is set even when the entry passes,
// so only the returned value tells the outcome.
const Data::ContentCheck givenCheck(+[](const LootDropListEntry& entry, std::string& message) {
    message = "It gives nothing";
    return entry.IsList() || entry.lootId.IsValidValue();
});

// All lists in this one, and in those.
void CollectWithin(const LootDropListData& list, std::vector<const LootDropListData*>& found) {
    for (const LootDropListEntry& entry : list.dropList)
        if (const LootDropListData* next =
                entry.IsList() ? LootDropListIdExtensions::GetData(entry.lootDropList) : nullptr;
            next && std::ranges::find(found, next) == found.end()) {
            // Recorded before going down, so a list met again is skipped and the walk ends even in
            // a ring. If A holds B and B holds A, the walk from A finds B and then A itself.
            found.push_back(next);
            CollectWithin(*next, found);
        }
}

const Data::ContentCheck nestingCheck(+[](const LootDropListData& list, std::string& message) {
    std::vector<const LootDropListData*> within;
    CollectWithin(list, within);
    // The walk doesn't record the list it starts from, so its id turns up only if some path leads
    // back to it.
    const bool isWithinItself = std::ranges::find(within, list.id, &LootDropListData::id) != within.end();
    message = isWithinItself ? "The list is within itself" : "A smart list can't be within a smart list";
    // Depth doesn't matter: a smart list holding a plain one that holds a smart one fails, while a
    // plain list may hold smart ones.
    return !isWithinItself && !(list.smart && std::ranges::any_of(within, &LootDropListData::smart));
});

} // namespace

CharacterSpawnData::Weapon LootData::Weapon() const {
    CharacterSpawnData::Weapon weapon;
    weapon.id = weaponId;
    // The record has no level of its own, so a weapon found this way starts at 1.
    weapon.level = 1;
    return weapon;
}

Engine::Color LootData::BackColor() const {
    return overrideRarityColor ? backColor : UIConfig::Instance().GetRarityColorSet(rarityGrade).lootBackColor;
}

// The cases are tried in order and only the first that fails gives the message. The picture must
// have exactly one source: a valid reference and no sprite with useAssetReference, a sprite and no
// valid reference without it.
bool LootData::Validate(std::string& message) const {
    const bool hasReference = spriteReference.RuntimeKeyIsValid();
    if (type == LootType::Perk && !perk)
        message = "a perk is missing";
    else if (type == LootType::Ability && !ability.id.IsValidValue())
        message = "an ability is missing";
    else if (IsWeapon() && !weaponId.IsValidValue())
        message = "a weapon is missing";
    else if (useAssetReference && (!hasReference || sprite))
        message = hasReference ? "Remove sprite" : "Set sprite reference";
    else if (!useAssetReference && (!sprite || hasReference))
        message = sprite ? "Remove sprite reference" : "Set sprite";
    else
        return true;
    return false;
}

const Loot::ILootDropList* LootDropListEntry::LootDropListData() const {
    return LootDropListIdExtensions::GetData(lootDropList);
}

bool LootDropListEntry::ValidateDropList(std::string& message) const {
    if (!IsList())
        return true;
    const Loot::ILootDropList* list = LootDropListData();
    // The kind of the entry and the list's own flag must agree, so an entry of type List that
    // names a smart list is refused.
    if (list && list->Smart() == (type == EntryType::SmartList))
        return true;
    message = !list ? "Invalid data" : list->Smart() ? "You must select simple list" : "You must select smart list";
    return false;
}

std::vector<const Loot::ILootDropListEntry*> LootDropListData::DropList() const {
    std::vector<const Loot::ILootDropListEntry*> entries;
    // The pointers lead into dropList itself, so they hold only until that vector changes or the
    // list goes away.
    for (const LootDropListEntry& entry : dropList)
        entries.push_back(&entry);
    return entries;
}

std::string LootDropListData::Name() const {
    return LootDropListCollection::Instance().GetElementNameByValue(id, false);
}

std::vector<LootData*> Loot::LootHelper::GetLootFromList(Data::LootDropListId id) {
    std::vector<LootData*> loot;
    const LootDropListData* list = LootDropListIdExtensions::GetData(id);
    // The conditional makes a temporary copy of the entries, which the loop keeps alive. An
    // unknown id gives an empty one, and so no loot.
    for (const LootDropListEntry& entry : list ? list->dropList : std::vector<LootDropListEntry>()) {
        if (entry.type == EntryType::Loot)
            loot.push_back(LootIdExtensions::GetData(entry.lootId));
        else if (entry.type == EntryType::List)
            for (LootData* nested : GetLootFromList(entry.lootDropList))
                loot.push_back(nested);
    }
    // Duplicates stay: loot named by two nested lists comes twice.
    return loot;
}

} // namespace Game
