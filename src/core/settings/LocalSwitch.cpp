/*
 * Registers every declared switch in one list and keeps its state in LocalSettings, in the slot
 * with the number of its place in that list.
 */
#include "core/settings/LocalSwitch.h"

#include "core/settings/LocalSettings.h"

#include <algorithm>

namespace Game {

std::vector<const LocalSwitch*>& LocalSwitch::All() {
    // Switches are built before main, in several files whose order isn't fixed; a static inside
    // the function exists by the time the first one registers.
    static std::vector<const LocalSwitch*> all;
    return all;
}

LocalSwitch::LocalSwitch(std::string_view name, bool isOnAtFirst)
    : _name(name), _isOnAtFirst(isOnAtFirst), _place(All().size()) {
    // _place took the size before this push, so it is the index of this entry.
    All().push_back(this);
}

bool LocalSwitch::IsOn() const {
    return LocalSettings::Instance()._switches[_place] != 0;
}

void LocalSwitch::Set(bool isOn) const {
    LocalSettings& settings = LocalSettings::Instance();
    settings._switches[_place] = isOn;
    settings.Update();
}

const LocalSwitch* LocalSwitch::Find(std::string_view name) {
    const auto found = std::ranges::find(All(), name, &LocalSwitch::_name);
    return found == All().end() ? nullptr : *found;
}

} // namespace Game
