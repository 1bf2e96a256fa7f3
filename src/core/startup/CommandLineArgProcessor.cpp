/*
 * Turns command-line switches into changes of the launch parameters. A table pairs each switch
 * text with a processor that has no state of its own, and Process hands the arguments, the index
 * and the record to the processor whose text equals the argument at that index. Processors that
 * need a value take it from the next argument; when it is missing or can't be parsed, they log a
 * warning and leave the record as it was. Process handles one index, so walking the arguments is
 * up to its caller.
 */
#include "core/startup/CommandLineArgProcessor.h"

#include "core/text/StringUtils.h"
#include "engine/base/Log.h"
#include "engine/world/World.h"

#include <algorithm>
#include <optional>

namespace Game {

using Utils::StringUtils;

namespace {

using Arguments = CommandLineArgProcessor::Arguments;

const Engine::WorldLocal<std::string> commandLine;

// The value behind a switch. Without a usable one the launch goes on as if the switch had not been given.
std::optional<std::string_view> ValueOf(Arguments arguments, int index) {
    // The next argument is taken as it stands, even when it is a switch itself. With the switch
    // last of three arguments, index 2 gives 3, which is not below the size. The view points into
    // the caller's strings.
    const auto next = static_cast<std::size_t>(index) + 1;
    if (next < arguments.size())
        return arguments[next];
    Engine::Log::Warning("{0} is ignored: its value is missing", arguments[index]);
    return {};
}

void WarnOfValue(Arguments arguments, int index, std::string_view value) {
    Engine::Log::Warning("{0} is ignored: \"{1}\" is no whole number", arguments[index], value);
}

} // namespace

class ClientArgProcessor : public CommandLineArgProcessor {
    // This and the server switch write the same field, so the one processed last decides.
    void ProcessCommandLineArg(Arguments, int, LaunchParams::Data& data) const override { data.server = false; }
};

class ServerArgProcessor : public CommandLineArgProcessor {
    void ProcessCommandLineArg(Arguments, int, LaunchParams::Data& data) const override { data.server = true; }
};

class FrameRateArgProcessor : public CommandLineArgProcessor {
    void ProcessCommandLineArg(Arguments, int, LaunchParams::Data& data) const override { data.use30fps = true; }
};

class ProfilingArgProcessor : public CommandLineArgProcessor {
    void ProcessCommandLineArg(Arguments, int, LaunchParams::Data& data) const override { data.needProfiling = true; }
};

class PortArgProcessor : public CommandLineArgProcessor {
    void ProcessCommandLineArg(Arguments arguments, int index, LaunchParams::Data& data) const override {
        const auto value = ValueOf(arguments, index);
        if (!value)
            return;
        if (const auto port = StringUtils::ParseInteger(*value))
            data.port = *port;
        else
            WarnOfValue(arguments, index, *value);
    }
};

// "3,1,2"
class LevelsArgProcessor : public CommandLineArgProcessor {
    void ProcessCommandLineArg(Arguments arguments, int index, LaunchParams::Data& data) const override {
        const auto value = ValueOf(arguments, index);
        if (!value)
            return;
        // Collected apart so that a bad piece leaves data.levels whole: for "3,x,2" the warning
        // names "x" and nothing is stored.
        std::vector<Data::LevelId> levels;
        // For "3,1,2" the start goes 0, 2, 4 and then 6, which is past the size of 5. With <= a
        // trailing comma still yields an empty last piece, which goes to the parser like the
        // others.
        for (std::size_t start = 0; start <= value->size();) {
            // The last piece has no comma after it; the minimum turns npos into the end of the
            // value.
            const std::size_t comma = std::min(value->find(',', start), value->size());
            const std::string_view piece = value->substr(start, comma - start);
            const auto level = StringUtils::ParseInteger(piece);
            if (!level)
                return WarnOfValue(arguments, index, piece);
            levels.emplace_back(*level);
            start = comma + 1;
        }
        data.levels = std::move(levels);
    }
};

// Launch scripts may still name these switches; the launch configuration alone decides what they once did.
class IgnoredArgProcessor : public CommandLineArgProcessor {
    void ProcessCommandLineArg(Arguments, int, LaunchParams::Data&) const override {}
};

// Being in the table, these still count as switches for IsSwitch, though processing them changes
// nothing.
class WithoutMetaArgProcessor : public IgnoredArgProcessor {};
class OfflineServerAddressArgProcessor : public IgnoredArgProcessor {};
class TestBRArgProcessor : public IgnoredArgProcessor {};
class ForceAIArgProcessor : public IgnoredArgProcessor {};
class KeepEmptySessionArgProcessor : public IgnoredArgProcessor {};
class IdAppendixArgProcessor : public IgnoredArgProcessor {};
class OfflineAppendixArgProcessor : public IgnoredArgProcessor {};
class SkipTutorialArgProcessor : public IgnoredArgProcessor {};
class MatchTestProcessor : public IgnoredArgProcessor {};

namespace {

struct Switch {
    std::string_view text;
    const CommandLineArgProcessor& processor;
};

// One shared constant for each processor type, which works because the processors have no fields.
template <class Processor>
const Processor the;

const Switch switches[] = {
    {"-client", the<ClientArgProcessor>},
    {"-server", the<ServerArgProcessor>},
    {"-withoutMeta", the<WithoutMetaArgProcessor>},
    {"-port", the<PortArgProcessor>},
    {"-offlineServerAddress", the<OfflineServerAddressArgProcessor>},
    {"-levels", the<LevelsArgProcessor>},
    {"-test_br", the<TestBRArgProcessor>},
    {"-30fps", the<FrameRateArgProcessor>},
    {"-force_AI", the<ForceAIArgProcessor>},
    {"-profilingEnabled", the<ProfilingArgProcessor>},
    {"-keepEmptySessionRunning", the<KeepEmptySessionArgProcessor>},
    {"-idAppendix", the<IdAppendixArgProcessor>},
    {"-offlineAppendix", the<OfflineAppendixArgProcessor>},
    {"-skip_tutorial", the<SkipTutorialArgProcessor>},
    {"-launchMatchTest", the<MatchTestProcessor>},
};

} // namespace

bool CommandLineArgProcessor::IsSwitch(std::string_view argument) {
    return std::any_of(std::begin(switches), std::end(switches),
                       [argument](const Switch& known) { return known.text == argument; });
}

void CommandLineArgProcessor::PreprocessAll(LaunchParams::Data& data) {
    for (const Switch& known : switches)
        known.processor.Preprocess(data);
}

// The index must lie within the arguments; it isn't checked here.
void CommandLineArgProcessor::Process(Arguments arguments, int index, LaunchParams::Data& data) {
    for (const Switch& known : switches)
        if (known.text == arguments[index])
            known.processor.ProcessCommandLineArg(arguments, index, data);
}

std::string& CommandLineArgProcessor::argsString() {
    return *commandLine;
}

} // namespace Game
