#include "ui/framework/ScreenLook.h"

#include "config/ids/IdSource.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

DATA_ID_SOURCE(UIScreenFXId, UIScreenFXsCollection)

namespace Game {

REFLECT(UIScreenFXData, Data::AbstractData, FIELD(_fxTemplate), FIELD(_nodeIds), FIELD(_fxBackgroundType),
        FIELD(_fxBackgroundNodeIds))
REFLECT(UIScreenFXsCollection, Data::AbstractDataCollection)

bool UIScreenFXData::HasFXBackground(Data::UINavigationNodeId node) const {
    return std::ranges::find(_fxBackgroundNodeIds, node) != _fxBackgroundNodeIds.end();
}

} // namespace Game
