#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/base/Event.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class ControllerType : std::int32_t { Keyboard = 0, Mouse = 1, Gamepad = 2, Custom = 20 };

// What a key, a button or an axis does for one action.
struct ActionElementMap {
    REFLECTED_RECORD(ActionElementMap)
    bool operator==(const ActionElementMap&) const = default;

    enum class AxisRange : std::int32_t { Full = 0, Positive = 1, Negative = 2 };

    int actionId = -1;
    std::string element;                   // "W", "Mouse X", "Left Stick Y"
    AxisRange axisRange = AxisRange::Full; // the part of an axis that counts
    bool isNegative = false;               // counts against the action
};

struct ControllerMap {
    REFLECTED_RECORD(ControllerMap)
    bool operator==(const ControllerMap&) const = default;

    ControllerType type = ControllerType::Keyboard;
    int category = 0;
    int layout = 0;
    bool isEnabled = true;
    std::vector<ActionElementMap> elements;
};

// The maps that a player starts with.
class InputConfiguration : public ConfigAsset {
    REFLECTED(InputConfiguration)

public:
    std::vector<ControllerMap> maps;
};

// Turns keys, buttons and axes into named actions, by maps that the player may change.
class InputMapper {
public:
    struct Controller {
        bool operator==(const Controller&) const = default;

        ControllerType type = ControllerType::Keyboard;
        int id = 0;
        std::string name;
    };

    explicit InputMapper(const InputConfiguration& configuration);

    // Once per frame, before anybody asks.
    void Update();

    float GetAxis(int actionId) const { return Of(actionId).value; }
    // How far it goes in this frame: as far as a mouse was moved, or else by time, as much as the axis says 60 times a
    // second.
    float GetAxisStep(int actionId) const;
    bool GetButton(int actionId) const { return Of(actionId).isDown; }
    bool GetButtonDown(int actionId) const { return Of(actionId).isDown && !Of(actionId).wasDown; }
    bool GetButtonUp(int actionId) const { return !Of(actionId).isDown && Of(actionId).wasDown; }
    // When it goes down, and again and again while it is held.
    bool GetButtonRepeating(int actionId) const;
    // When it goes up after it was held for so many seconds.
    bool GetButtonTimedPressUp(int actionId, float minPressTime, float expireTime) const;

    const std::vector<Controller>& Controllers() const { return _controllers; }
    // The one used last; null before the first.
    const Controller* LastActiveController() const { return _lastActive.name.empty() ? nullptr : &_lastActive; }
    bool IsAnyControllerUsed() const { return _isAnyUsed; } // in this frame

    std::vector<ControllerMap>& Maps() { return _maps; }
    ControllerMap* GetMap(ControllerType type, int category, int layout);
    void ClearMaps(ControllerType type);
    // As the configuration has it, in place of the player's own.
    void LoadMap(ControllerType type, int category, int layout, bool isEnabled);
    void LoadDefaultMaps(ControllerType type);
    // The first that an enabled map of such a controller has for the action; null when there is none.
    const ActionElementMap* FirstElementMap(ControllerType type, int actionId) const;
    // What the player changed, kept on the device.
    void LoadSavedMaps();
    void SaveMaps() const;

    // The first that was pressed in this frame on a controller of that kind, with the direction of an axis. The mouse's
    // axes don't count.
    static std::optional<ActionElementMap> FirstPressed(ControllerType type);
    // Numbers the elements of a kind of controller; -1 for an unknown one.
    static int ElementId(ControllerType type, std::string_view element);
    // As it is printed on the player's keyboard. Any other element is called as in the maps.
    static std::string PrintedName(const std::string& element);

    Event<const Controller&> OnControllerConnected;
    Event<const Controller&> OnControllerDisconnected;

private:
    struct Action {
        float value = 0;
        bool isMoved = false; // the value is a way, not a speed
        bool isDown = false;
        bool wasDown = false;
        double downSince = 0;
        double lastRepeat = 0;
        bool isRepeated = false;
    };

    const Action& Of(int actionId) const;
    void FindControllers();
    void FindLastActive();
    const ControllerMap* Default(ControllerType type, int category, int layout) const;

    const InputConfiguration& _configuration;
    std::vector<ControllerMap> _maps;
    std::vector<Action> _actions; // by id
    std::vector<Controller> _controllers;
    Controller _lastActive;
    bool _isAnyUsed = false;
};

} // namespace Engine
