#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Game::UI {

class AbstractInfiniteScrollItemView;
class ArrowAlert;
class InfiniteScrollContent;

// Shows an arrow at each end of a list while there are news beyond it. A tap on the arrow goes to the nearest ones.
// Some lists have arrows until their last record is seen whole, also where there are no news.
class IfiniteScrollContentAlertsManager : public Engine::Component {
    REFLECTED(IfiniteScrollContentAlertsManager)

public:
    void Awake() override;

private:
    // Indexes of records, -1 for none.
    struct IdsMap {
        std::vector<int> visibleIndexes;
        int forwardAlertIndex = -1, backAlertIndex = -1;
        int snapTargetIndex = -1;
    };

    void HandleContentUpdate();
    void FindAlerts();
    void Show(ArrowAlert& arrow, int index) const;
    void HandleSnapTarget(AbstractInfiniteScrollItemView* target);
    void HandleForwardClick() { GoTo(_map.forwardAlertIndex); }
    void HandleBackwardsClick() { GoTo(_map.backAlertIndex); }
    void GoTo(int index);

    bool _alsoWithoutNews = false;
    bool _useSnapTargetAsVisibleElement = false; // for lists that show one record at a time
    InfiniteScrollContent* _content = nullptr;
    ArrowAlert* _forwardArrowAlert = nullptr;
    ArrowAlert* _backwardsArrowAlert = nullptr;

    IdsMap _map;
};

} // namespace Game::UI
