#pragma once

#include "core/frame/Singletons.h"
#include "engine/input/InputMapper.h"

#include <optional>

namespace Game {

// Keys, buttons and axes by what they are for (MappedConstants::Action). All the game reads them here.
class MappedInputManager : public Utils::SingletonCrossSceneAutoCreate<MappedInputManager> {
    REFLECTED(MappedInputManager)

public:
    // The name under which some phones report their fingerprint sensor as a gamepad.
    static constexpr std::string_view FINGERPRINT_SCANNER_ID = "uinput-fpc";

    // Null before there are maps, in which case nothing is pressed.
    Engine::InputMapper* Player() { return _player ? &*_player : nullptr; }
    const Engine::InputMapper* Player() const { return _player ? &*_player : nullptr; }

    float GetAxis(int actionId) const { return _player ? _player->GetAxis(actionId) : 0; }
    float GetAxisStep(int actionId) const { return _player ? _player->GetAxisStep(actionId) : 0; }
    bool GetButton(int actionId) const { return _player && _player->GetButton(actionId); }
    bool GetButtonDown(int actionId) const { return _player && _player->GetButtonDown(actionId); }
    bool GetButtonUp(int actionId) const { return _player && _player->GetButtonUp(actionId); }
    bool GetButtonRepeating(int actionId) const { return _player && _player->GetButtonRepeating(actionId); }
    bool GetButtonTimedPressUp(int actionId, float minPressTime, float expireTime) const {
        return _player && _player->GetButtonTimedPressUp(actionId, minPressTime, expireTime);
    }
    // In this frame; a stick that is moved a little is enough.
    bool HasInput() const { return _player && _player->IsAnyControllerUsed(); }

    std::string GetFirstJoystickName() const;
    bool IsGamepadConnected() const { return !_joysticks.empty(); }
    bool IsMouseConnected() const;
    // Whether he has his fingers on the screen, rather than on anything else. So it begins where nothing else is.
    bool IsTouchUsed() const { return _isTouchUsed.value_or(!IsMouseConnected()); }

    // What the player has to press, as the hints show it. Empty when nothing does it.
    std::string GetButtonIdentifier(int actionId) const;
    std::string GetGamepadButtonIdentifier(int actionId) const;
    int GetGamepadElementIdentifierId(int actionId) const; // -1: none
    // With the half of its axis. Null when there is none.
    const Engine::ActionElementMap* GetGamepadButton(int actionId) const;
    // Of a key or a button of the mouse, for the player.
    static std::string NameOf(const std::string& element);
    // Of a gamepad's button, or of one half of its axis.
    static std::string
    NameOfButton(const std::string& element,
                 Engine::ActionElementMap::AxisRange range = Engine::ActionElementMap::AxisRange::Full);
    std::string NameOfButtonFor(int actionId) const;

    Engine::ControllerMap* GetControllerMap(Engine::ControllerType type, int category, int layout);
    void LoadSavedMaps();
    void SavePlayerMaps();
    // Without saving it.
    void RestoreDefaultMapping();
    // This map alone, of all that such a controller has.
    static void LoadStandaloneInputLayout(Engine::InputMapper& player, Engine::ControllerType type, int categoryId,
                                          int layoutId);

    // The last controller that was used, other than the mouse.
    Engine::ControllerType ControllerType = Engine::ControllerType::Keyboard;
    std::string ControllerName;

    Engine::Event<Engine::ControllerType, int> onControllerConnected;
    Engine::Event<int> connectedGamepadCountChange;
    Engine::Event<Engine::ControllerType, const std::string&> currentControllerChange; // or to fingers, and back
    Engine::Event<> controlMappingChange;
    Engine::Event<> controlMappingRestored;

    void Awake() override;

private:
    using Controller = Engine::InputMapper::Controller;

    void Init(const Engine::InputConfiguration& configuration);
    void Advance();
    void OnConnected(const Controller& controller);
    void OnDisconnected(const Controller& controller);
    std::string GetButtonIdentifierImpl(int actionId, Engine::ControllerType type) const;

    std::optional<Engine::InputMapper> _player;
    std::optional<bool> _isTouchUsed;    // unknown before he used anything
    int _keyLabelChanges = 0;            // that were shown
    std::vector<std::string> _joysticks; // in the order in which they were connected
};

} // namespace Game
