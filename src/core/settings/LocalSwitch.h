#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

namespace Game {

// A yes or no that the player sets on this device, and all there is to say of it. Whoever asks declares it, under the
// name that the stored settings have for it; a row of content/templates/screens/options/OptionsScreen.json with this
// name as its "setting" turns it over.
//
//     const LocalSwitch showsDamage("_showDamage", true);
//     if (showsDamage.IsOn())
//
// Those that several files ask are in Switches.h.
class LocalSwitch {
public:
    LocalSwitch(std::string_view name, bool isOnAtFirst);
    LocalSwitch(const LocalSwitch&) = delete;

    bool IsOn() const;
    // Stored at once, and everyone hears of it.
    void Set(bool isOn) const;

    // Null when nobody asks for such a one.
    static const LocalSwitch* Find(std::string_view name);

private:
    friend class LocalSettings;

    static std::vector<const LocalSwitch*>& All(); // complete once main runs

    std::string_view _name;
    bool _isOnAtFirst;
    std::size_t _place; // among all
};

} // namespace Game
