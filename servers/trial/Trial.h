#pragma once

#include "servers/meta/AccountServer.h"
#include "servers/trial/Copy.h"

#include <optional>
#include <string>

// Lives with a newer configuration in a copy of the servers before it counts, while these go on. Nothing of it reaches
// players or the disk.
class Trial {
public:
    Trial(AccountServer& server, Meta::DataPatch newest, AccountServer::Texts texts);

    // None while it goes on; then why the configuration can't be, which is empty where it can.
    std::optional<std::string> Outcome() { return _copy.Outcome(); }
    // What the checks of the content say of the present configuration: the first record with its mistake.
    static std::string FindMistake();

    const Meta::DataPatch& Newest() const { return _newest; }
    const AccountServer::Texts& NewestTexts() const { return _texts; }

private:
    Meta::DataPatch _newest;
    AccountServer::Texts _texts;
    Copy _copy;
};
