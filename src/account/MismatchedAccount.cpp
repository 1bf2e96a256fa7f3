/*
 * Copies the message about the other account into the form that is shown, joining name and clan
 * tag into one text.
 */
#include "account/MismatchedAccount.h"

#include "meta/messages/SocialRecords.h"
#include "social/clan/ClansConfig.h"

namespace Game {

// The message holds only a key for the tag's colour, which ClansConfig resolves. The account type
// comes from the caller, not from the message.
MismatchedAccount::MismatchedAccount(const Meta::MismatchedAccount& account, AccountType accountType)
    : name(ClansConfig::FormatName(account.name, account.tag, ClansConfig::Instance().GetTagColor(account.tagColor))),
      rating(static_cast<int>(account.rating)), experience(static_cast<int>(account.experience)),
      hasPremium(account.hasPremium), avatarId(account.avatarId), avatarFrameLevel(account.avatarFrameLevel),
      avatarFrameGrade(account.avatarFrameGrade), softCurrency(static_cast<std::int64_t>(account.softCurrency)),
      hardCurrency(static_cast<std::int64_t>(account.hardCurrency)), countryCode(account.countryCode),
      accountType(accountType) {}

} // namespace Game
