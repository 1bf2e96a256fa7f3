/*
 * Builds the localized description of a zombie task from its text key.
 */
#include "progression/quests/ZombieQuestData.h"

#include "config/ids/IdSource.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"

DATA_ID_SOURCE(ZombieQuestId, ZombieQuestCollection)

namespace Game {

REFLECT(ZombieQuestData, Data::AbstractData, FIELD(task), FIELD(time), FIELD(descriptionKey))
REFLECT(ZombieQuestCollection, Data::AbstractDataCollection)

std::string ZombieQuestData::GetLocalizedDescription(int questParam) const {
    // The text's first argument is the full time and its second is questParam; untimed tasks use
    // neither.
    return NeedDataUpdate() ? TextsManager::GetTextFormat(descriptionKey, time, questParam)
                            : TextsManager::GetText(descriptionKey);
}

} // namespace Game
