/*
 * Registers push notifications with their nested variables and variants, and names
 * PushDataCollection as the source for PushDataId. PushData marks its own fields NoPatch, while
 * those of the nested records carry no such mark.
 */
#include "progression/PushData.h"

#include "config/ids/IdSource.h"
#include "engine/reflect/Reflect.h"

DATA_ID_SOURCE(PushDataId, PushDataCollection)

namespace Game {

REFLECT(PushData::Variable::Variant, Engine::NoBase, FIELD(variantId), FIELD(valueLocalizationKey))
REFLECT(PushData::Variable, Engine::NoBase, FIELD(name), FIELD(type), FIELD(value), FIELD(variants))
REFLECT(PushData, Data::AbstractData, FIELD(titleLocalizationKey, Engine::NoPatch),
        FIELD(bodyLocalizationKey, Engine::NoPatch), FIELD(pushType, Engine::NoPatch),
        FIELD(variables, Engine::NoPatch))
REFLECT(PushDataCollection, Data::AbstractDataCollection)

} // namespace Game
