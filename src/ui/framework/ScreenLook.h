#pragma once

#include "config/model/AbstractDataCollection.h"
#include "progression/schedule/Schedule.h"
#include "ui/widgets/images/Markers.h"

namespace Engine {
class SceneObject;
}

namespace Game {

// A decoration that some screens wear while it is scheduled.
class UIScreenFXData : public Data::AbstractData, public ISchedulable {
    REFLECTED(UIScreenFXData)

public:
    Data::UIScreenFXId UIScreenFXId() const { return Data::UIScreenFXId(id); }
    Engine::SceneObject* FXTemplate() const { return _fxTemplate; }
    // The places where it is seen.
    const std::vector<Data::UINavigationNodeId>& NodeIds() const { return _nodeIds; }
    // Takes the place of the screen's own background.
    UI::FXBackground::Type FXBackgroundType() const { return _fxBackgroundType; }
    bool HasFXBackground(Data::UINavigationNodeId node) const;

private:
    Engine::SceneObject* _fxTemplate = nullptr;
    std::vector<Data::UINavigationNodeId> _nodeIds;
    UI::FXBackground::Type _fxBackgroundType = UI::FXBackground::Type::None;
    std::vector<Data::UINavigationNodeId> _fxBackgroundNodeIds;
};

class UIScreenFXsCollection : public Data::DataCollection<UIScreenFXsCollection> {
    REFLECTED(UIScreenFXsCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<UIScreenFXData*>& GetItems() const { return GetItems<UIScreenFXData>(); }
};

} // namespace Game
