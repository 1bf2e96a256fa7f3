/*
 * Draws what one player is offered and records what he takes. While the constructor builds the
 * drop tree, its elements register their loot here, so that all places with the same thing share
 * one LootItem. GetPossibleLoot and OfferAgain each replace the current offer in _possibleLoot;
 * GetSelectedLoot accepts one thing from it and then clears it. The storage owns the elements for
 * its whole life, so an offer remembered elsewhere keeps valid pointers as long as the storage
 * exists.
 */
#include "battle/loot/PlayerDropStorage.h"

#include "config/ids/IdExtensions.h"
#include "content/loot/LootData.h"
#include "engine/base/Log.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Game::Loot {

namespace {

// An invalid id, missing data and a smart list all log an error and give null. The storage then
// has no root: HasLoot is false and a draw comes back empty.
const ILootDropList* RootOf(Data::LootDropListId id) {
    const LootDropListData* list = id.IsValidValue() ? LootDropListIdExtensions::GetData(id) : nullptr;
    if (!list)
        Engine::Log::Error("Invalid drop list!");
    else if (list->Smart())
        Engine::Log::Error("RootDropElement can't be smart!");
    return list && !list->Smart() ? list : nullptr;
}

// In another level: a choice between the two would be none.
auto IsSameWeaponAs(const LootDropElement& element) {
    // An invalid weapon id matches nothing, so two things that are no weapons are not taken for
    // the same one.
    return [id = element.Item()->Weapon().id](const LootDropElement* other) {
        return id.IsValidValue() && other->Item()->Weapon().id == id;
    };
}

} // namespace

PlayerDropStorage::PlayerDropStorage(Data::LootDropListId listId, std::string playerId)
    : PlayerDropStorage(RootOf(listId), std::move(playerId)) {}

PlayerDropStorage::PlayerDropStorage(const ILootDropList* list, std::string playerId) : _playerId(std::move(playerId)) {
    if (list)
        _rootDropElement = &Make<LootDropList>(*this, *list);
    else
        Engine::Log::Error("Null rool element!");
}

LootItem& PlayerDropStorage::SpawnAndRegisterLootItem(const ILootData& loot, LootDropElement& element) {
    const UniversalLootId id = loot.UniversalId();
    const auto known = std::ranges::find_if(_loot, [&](const Found& found) { return found.item->LootId() == id; });
    // Only the first place creates the item, and with it a spawner where one is needed; later
    // places just join the list. Growing _loot may move its records, but the item itself sits
    // behind a unique_ptr, so the returned reference stays good.
    Found& found = known == _loot.end() ? _loot.emplace_back(std::make_unique<LootItem>(loot)) : *known;
    found.places.push_back(&element);
    return *found.item;
}

PlayerDropStorage::Found& PlayerDropStorage::Of(const LootDropElement& element) {
    // The result is used without a check, so the element's item must have been registered here.
    return *std::ranges::find_if(_loot, [&](const Found& known) { return known.item.get() == element.Item(); });
}

// Draws until enough good things are found or the tree has no more. Say 3 are wanted and it yields
// weapon A in level 2, ammo that the finder can't carry, A in level 4 and a perk. Level 4 takes
// the place of level 2, which goes to the spares behind the ammo. The offer then holds A and the
// perk, one is missing, and the ammo fills the gap. Without a finder nothing counts as in vain.
std::vector<UniversalLootId> PlayerDropStorage::GetPossibleLoot(int count, int parameter, const Character* finder) {
    ++_lootRequestCount;
    _possibleLoot.clear();
    Offer rolled, spare;
    while (_rootDropElement && std::ssize(_possibleLoot) < count) {
        LootDropElement* next = _rootDropElement->GetLoot(parameter);
        if (!next)
            break;
        // What is offered once isn't offered from another place.
        for (LootDropElement* place : Of(*next).places)
            place->OnRolled();
        // Noted before the swap below can change next, since whatever was drawn needs its
        // OnRollEnd, spares included.
        rolled.push_back(next);
        if (const auto twin = std::ranges::find_if(_possibleLoot, IsSameWeaponAs(*next)); twin != _possibleLoot.end()) {
            if (next->Item()->Weapon().level > (*twin)->Item()->Weapon().level)
                std::swap(*twin, next);
            spare.push_back(next);
            continue;
        }
        (finder && next->Item()->IsInVainFor(*finder) ? spare : _possibleLoot).push_back(next);
    }
    // This waits until the drawing is over; earlier, the same thing could be drawn again for this
    // offer.
    for (const LootDropElement* element : rolled)
        for (LootDropElement* place : Of(*element).places)
            place->OnRollEnd();
    const auto missing = static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, count - std::ssize(_possibleLoot)));
    std::ranges::copy_n(spare.begin(), std::min(missing, spare.size()), std::back_inserter(_possibleLoot));
    return PossibleLootIds();
}

std::vector<UniversalLootId> PlayerDropStorage::OfferAgain(const Offer& offer, const Character& finder) {
    // The offer passed in must be a copy and not the reference from LastOffer, which would be
    // emptied here before it is read.
    _possibleLoot.clear();
    std::ranges::copy_if(offer, std::back_inserter(_possibleLoot), [&](const LootDropElement* element) {
        return !element->IsEmpty() && element->Item()->HasLoot && !element->Item()->IsInVainFor(finder);
    });
    // If nothing is left, the request isn't counted here, because the caller goes on to
    // GetPossibleLoot, which counts it. One look into a box thus counts once.
    _lootRequestCount += _possibleLoot.empty() ? 0 : 1;
    return PossibleLootIds();
}

std::vector<UniversalLootId> PlayerDropStorage::PossibleLootIds() const {
    std::vector<UniversalLootId> ids;
    for (const LootDropElement* offered : _possibleLoot)
        ids.push_back(offered->Item()->LootId());
    return ids;
}

LootItem* PlayerDropStorage::GetSelectedLoot(const UniversalLootId& id) {
    const auto found = std::ranges::find_if(_possibleLoot, [&](const LootDropElement* element) {
        return !element->IsEmpty() && element->Item()->LootId() == id;
    });
    if (found == _possibleLoot.end())
        return nullptr;
    // This refers to the element itself and not to its slot in _possibleLoot, so it outlasts the
    // clearing below.
    LootDropElement& element = **found;
    OnLooted(element);
    _possibleLoot.clear();
    return element.Item();
}

void PlayerDropStorage::OnLooted(LootDropElement& element) {
    ++_lootClaimedCount;
    // A consumable counts as claimed but stays in its places and out of the history, so it can be
    // drawn again.
    if (element.Item()->Consumable())
        return;
    _lootHistory.push_back(element.Item()->LootId());
    // Every place of the thing is told, but only the one it was taken from passes on its smart
    // list; the others get null.
    for (LootDropElement* place : Of(element).places)
        place->OnLooted(place == &element ? element.SmartList() : nullptr);
}

void PlayerDropStorage::CheatGiveLoot(LootType type, Character& character) {
    // Starts at 0 for a new type and keeps rising between calls; the modulo wraps it, so with 5
    // things 4 is followed by 0. The loop makes one round at most and ends even when nothing fits.
    std::size_t& next = _cheatedLoot[type];
    for (std::size_t tries = 0; tries < _loot.size(); ++tries) {
        const auto& [item, places] = _loot[next++ % _loot.size()];
        if (item->LootType() != type || std::ranges::find(_lootHistory, item->LootId()) != _lootHistory.end())
            continue;
        for (LootDropElement* place : places) // no box has it any more
            place->OnLooted(nullptr);
        return item->GiveLoot(character);
    }
}

float PlayerDropStorage::PercentageOfSelectedLoot() const {
    // Before the first request the share is 0, which avoids a division by zero. Three claims in
    // four requests give 0.75; cheated loot changes neither count.
    return _lootRequestCount == 0 ? 0 : static_cast<float>(_lootClaimedCount) / static_cast<float>(_lootRequestCount);
}

} // namespace Game::Loot
