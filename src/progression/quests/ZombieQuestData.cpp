#include "progression/quests/ZombieQuestData.h"

#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(ZombieQuestData, Data::AbstractData, FIELD(task), FIELD(time), FIELD(descriptionKey))
REFLECT(ZombieQuestCollection, Data::AbstractDataCollection)

std::string ZombieQuestData::GetLocalizedDescription(int questParam) const {
    return NeedDataUpdate() ? TextsManager::GetTextFormat(descriptionKey, time, questParam)
                            : TextsManager::GetText(descriptionKey);
}

} // namespace Game
