/*
 * Finds quests by id and tells whether one calls for attention. The lookup over all pools takes
 * two steps: the cache in the header gives the pool, then the pool is scanned. Whether a reward
 * waits is asked of the account each time.
 */
#include "progression/Quests.h"

#include "account/Account.h"
#include "config/patch/PatchTables.h"

#include <algorithm>

namespace Game {

REFLECT(QuestData, Engine::NoBase, FIELD(id), FIELD(isEnabled), FIELD(weight), FIELD(name), FIELD(description),
        FIELD(rewardType))
REFLECT(QuestsPoolData, Data::AbstractData, FIELD(_type), FIELD(_feature), FIELD(_maxActiveQuests),
        FIELD(_showOnlyFirstActiveQuest), FIELD(_quests))
REFLECT(QuestsPoolsDataCollection, Data::AbstractDataCollection)

namespace {

// Patches also carry what the server counts and what it gives.
const PatchTables::Unfinished pools(QuestsPoolData::StaticType), collection(QuestsPoolsDataCollection::StaticType);

} // namespace

bool QuestData::HasAlert() const {
    return Account::Instance().IsReadyQuest(id);
}

QuestData* QuestsPoolData::GetQuest(QuestId questId) {
    // The pointer reaches into _quests, so it holds only until that vector is changed.
    const auto found = std::ranges::find(_quests, questId, &QuestData::id);
    return found == _quests.end() ? nullptr : &*found;
}

QuestData* QuestsPoolsDataCollection::GetQuest(QuestId questId) const {
    QuestsPoolData* pool = GetQuestsPool(questId);
    return pool ? pool->GetQuest(questId) : nullptr;
}

} // namespace Game
