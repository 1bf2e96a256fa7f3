#pragma once

#include <memory>
#include <string>

namespace Engine {
struct Type;
}

namespace Meta {

struct Account;

// An account as messages carry it. Most pass it on whole, so a new field of the account (AccountSnapshot.h) rebuilds
// only those who look into it.
class AccountCopy {
public:
    static const Engine::Type StaticType;

    AccountCopy();
    AccountCopy(Account account);
    explicit AccountCopy(std::unique_ptr<Account> account); // a fresh one for none
    AccountCopy(const AccountCopy& other);
    AccountCopy(AccountCopy&& other) noexcept;
    AccountCopy& operator=(AccountCopy other) noexcept;
    ~AccountCopy();

    operator const Account&() const { return *_account; }
    Account* operator->() { return _account.get(); }
    const Account* operator->() const { return _account.get(); }
    const std::string& PlayerId() const;

private:
    std::unique_ptr<Account> _account;
};

} // namespace Meta
