/*
 * Holds the configuration from which the cheat panel is built. The asset owns a list of
 * polymorphic descriptions, and each derived class knows how to make its own kind of command from
 * the shared settings. The panel asks a description whether it is a category, then takes its
 * label, its command and, for a category, the list of further commands.
 */
#pragma once

#include "devtools/cheats/BattleCheat.h"
#include "devtools/cheats/MetaCheat.h"
#include "devtools/cheats/OfflineCheat.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/reflect/Reflect.h"
#include "meta/CheatType.h"

#include <memory>

namespace Game::Cheats {

// Describes one command: how it is shown, and with which parameters it is sent.
class AbstractCheatData : public Engine::Reflected {
    REFLECTED(AbstractCheatData)

public:
    // Matters only for commands that are no category; the panel checks that first.
    enum class ViewType : std::uint32_t { Button = 0, Toggle = 1 };
    using Parameters = std::vector<std::string>;

    // One configured value: the text on its button and the parameters sent with it. Without
    // parameters it gets no button.
    struct ParametersWrapper {
        REFLECTED_RECORD(ParametersWrapper)

        std::string _label;
        Cheats::AbstractCheatData::Parameters _parameters;
    };
    // A finished command with the label for its button. The command is shared, as the view keeps
    // it after this list is gone.
    struct CheatWrapper {
        std::shared_ptr<Game::Cheat> Cheat;
        std::string Label;
    };

    const std::string& Label() const { return _label; }
    // Shown as a category: with a button for each value, and a field for others.
    bool IsMultiValuesCheat() const { return _isMultiValuesCheat; }
    ViewType View() const { return _view; }
    // The state in which a toggle is first shown.
    bool IsEnableToggle() const { return _isEnableToggle; }

    // For the command's own button, or the category's field.
    std::shared_ptr<Game::Cheat> CreateCheat() const { return Create(GetParameters()); }
    // One for each value that has parameters.
    virtual std::vector<CheatWrapper> CreateCheatList() const;

protected:
    // Makes a new command with each call, so that a value typed into one does not alter another.
    // The parameters are passed by value and can be moved on.
    virtual std::shared_ptr<Game::Cheat> Create(Parameters parameters) const = 0;
    // Used in log messages, where the label might not tell which command is meant.
    virtual std::string_view CommandName() const = 0;
    Game::Cheat::Dependencies GetDependencies() const;

private:
    Parameters GetParameters() const;

    std::string _label;
    // While this is off, commands get no dependencies, even if some are listed below.
    bool _useDependencies = false;
    std::vector<Engine::ConfigAsset*> _dependencies;
    bool _isMultiValuesCheat = false;
    ViewType _view = ViewType::Button;

protected:
    // Open to derived classes because the offline command is made with it as well.
    bool _isEnableToggle = false;

private:
    // For a category. The first entry has a second use: its parameters are the starting ones of
    // the field's command.
    std::vector<ParametersWrapper> _values;
};

// A command that goes to the meta side, with parameters and, where needed, dependencies such as
// the state of a clan sale.
class MetaCheatData : public AbstractCheatData {
    REFLECTED(MetaCheatData)

protected:
    std::shared_ptr<Game::Cheat> Create(Parameters parameters) const override {
        return std::make_shared<MetaCheat>(_cheatCommand, std::move(parameters), GetDependencies());
    }
    std::string_view CommandName() const override { return Engine::EnumName(_cheatCommand); }

private:
    Meta::CheatType _cheatCommand{};
};

// A command that also receives the toggle's starting state, besides its parameters and
// dependencies.
class OfflineCheatData : public AbstractCheatData {
    REFLECTED(OfflineCheatData)

protected:
    std::shared_ptr<Game::Cheat> Create(Parameters parameters) const override {
        return std::make_shared<OfflineCheat>(_cheatCommand, _isEnableToggle, std::move(parameters), GetDependencies());
    }
    std::string_view CommandName() const override { return Engine::EnumName(_cheatCommand); }

private:
    OfflineCheat::Command _cheatCommand{};
};

class BattleCheatData : public AbstractCheatData {
    REFLECTED(BattleCheatData)

public:
    // A battle takes no values.
    std::vector<CheatWrapper> CreateCheatList() const override { return {}; }

protected:
    // Parameters are dropped: a battle command consists of the command and the kind of battle in
    // which it is offered.
    std::shared_ptr<Game::Cheat> Create(Parameters) const override {
        return std::make_shared<BattleCheat>(_battleType, _cheatCommand, GetDependencies());
    }
    std::string_view CommandName() const override { return Engine::EnumName(_cheatCommand); }

private:
    CheatCommand _cheatCommand{};
    BattleCheat::BattleType _battleType{};
};

// All commands, as the panel lists them.
class CheatsData : public Engine::ConfigAsset {
    REFLECTED(CheatsData)

public:
    // The order here is the order in which the views are created.
    std::vector<std::unique_ptr<AbstractCheatData>> cheats;
};

} // namespace Game::Cheats
