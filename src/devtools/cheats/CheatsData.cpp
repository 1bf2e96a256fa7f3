/*
 * Turns the configured description of a command into commands ready to send. CreateCheat uses
 * GetParameters for the one behind a button or field, while CreateCheatList makes one for each
 * usable value. The derived data classes supply Create and the name for the log.
 */
#include "devtools/cheats/CheatsData.h"

#include "engine/base/Log.h"

namespace Game::Cheats {

using Engine::Log;

REFLECT(AbstractCheatData::ParametersWrapper, Engine::NoBase, FIELD(_label), FIELD(_parameters))
REFLECT(AbstractCheatData, Engine::Reflected, FIELD(_label), FIELD(_useDependencies), FIELD(_dependencies),
        FIELD(_isMultiValuesCheat), FIELD(_view), FIELD(_isEnableToggle), FIELD(_values))
REFLECT(MetaCheatData, AbstractCheatData, FIELD(_cheatCommand))
REFLECT(OfflineCheatData, AbstractCheatData, FIELD(_cheatCommand))
REFLECT(BattleCheatData, AbstractCheatData, FIELD(_cheatCommand), FIELD(_battleType))
REFLECT(CheatsData, Engine::ConfigAsset, FIELD(cheats))

std::vector<AbstractCheatData::CheatWrapper> AbstractCheatData::CreateCheatList() const {
    // Logged only as a hint; the list is then simply empty.
    if (_values.empty())
        Log::Info("No values are set in the inspector for the {0} cheat.", CommandName());
    std::vector<CheatWrapper> cheats;
    for (const ParametersWrapper& value : _values)
        if (!value._parameters.empty())
            cheats.push_back({Create(value._parameters), value._label});
    // Told apart from the case above: values exist, but each was skipped for lack of parameters.
    if (cheats.empty() && !_values.empty())
        Log::Info("For the {0} cheat, none of the values have parameters.", CommandName());
    return cheats;
}

// What the player types goes into these.
AbstractCheatData::Parameters AbstractCheatData::GetParameters() const {
    // A plain command is sent without parameters, even if values are configured.
    if (!_isMultiValuesCheat)
        return {};
    // The first value serves as a pattern: from {"5", "x"}, a typed 20 put in place 0 makes {"20",
    // "x"}. Without one there is a single empty text to fill.
    return _values.empty() || _values.front()._parameters.empty() ? Parameters(1) : _values.front()._parameters;
}

Cheat::Dependencies AbstractCheatData::GetDependencies() const {
    if (!_useDependencies)
        return {};
    // The command is still made, with an empty list, so its users must check for that.
    if (_dependencies.empty())
        Log::Error("{0} cheat requires dependencies array", _label);
    return _dependencies;
}

} // namespace Game::Cheats
