#pragma once

namespace Meta {

struct Account;

namespace Mock {

// The player's account as the developers' mock tool uses it.
class IAccount {
public:
    virtual ~IAccount() = default;

    // The last snapshot that the client received.
    virtual Account GetData() const = 0;
};

} // namespace Mock
} // namespace Meta
