#pragma once

#include <cstdint>
#include <string>

namespace Game {

class Account;

// When a view of the account was taken. A view is replaced, never edited, once the account has moved on.
struct AccountCapture {
    void Init(const Account& account);
    // Of the player's account.
    void Init();
    bool IsOutdated() const;

    std::string playerId;
    std::int64_t serverVersion = -1;
    std::int64_t clientVersion = -1;
};

// Keeps a view of the player's account, which derives from AccountCapture, and takes a new one when the account has
// moved on.
template <class View>
class AccountView {
public:
    template <class Build>
    const View& Get(Build build) const {
        if (!_isTaken || _view.IsOutdated()) {
            _view = {};
            _view.Init();
            build(_view);
            _isTaken = true;
        }
        return _view;
    }

private:
    mutable View _view;
    mutable bool _isTaken = false;
};

} // namespace Game
