#pragma once

#include <string_view>
#include <vector>

namespace Engine {
class ConfigAsset;
}

namespace Game {

// A command with which developers change the client, the account or the match as they need it.
class Cheat {
public:
    using Dependencies = std::vector<Engine::ConfigAsset*>;

    virtual ~Cheat() = default;

    // Otherwise only whole numbers can be entered.
    virtual bool AllowEnterTextValues() const { return false; }
    virtual bool IsAvailable() const { return true; }
    virtual void Send() = 0;
    // False when it takes no such value.
    virtual bool SetValue(std::string_view) { return false; }

protected:
    // Assets that some commands need.
    explicit Cheat(Dependencies dependencies = {}) : _dependencies(std::move(dependencies)) {}

    Dependencies _dependencies;
};

} // namespace Game
