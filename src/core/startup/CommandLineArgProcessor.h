#pragma once

#include "core/startup/LaunchParams.h"

#include <span>
#include <string>
#include <string_view>

namespace Game {

// One command-line switch: what it changes in the launch parameters.
class CommandLineArgProcessor {
public:
    using Arguments = std::span<const std::string>;

    virtual ~CommandLineArgProcessor() = default;

    // Before any argument is looked at, whether or not the switch is among them.
    virtual void Preprocess(LaunchParams::Data& data) const {}
    // The argument at the index is the switch; a value follows it.
    virtual void ProcessCommandLineArg(Arguments arguments, int index, LaunchParams::Data& data) const = 0;

    static bool IsSwitch(std::string_view argument);
    static void PreprocessAll(LaunchParams::Data& data);
    // Nothing when the argument at the index is no switch.
    static void Process(Arguments arguments, int index, LaunchParams::Data& data);

    // The whole command line, for the debug overlay.
    static std::string& argsString();
};

} // namespace Game
