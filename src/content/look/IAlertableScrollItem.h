#pragma once

namespace Game::UI {

// An entry of a list that can carry a mark for news.
class IAlertableScrollItem {
public:
    virtual ~IAlertableScrollItem() = default;
    virtual bool HasAlert() const = 0;
};

} // namespace Game::UI
