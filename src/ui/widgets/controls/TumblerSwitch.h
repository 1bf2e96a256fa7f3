#pragma once

#include "engine/base/Event.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/ui/EventSystem.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {
class RectTransform;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

// A track on which a knob stands left or right, with one label, a label and a sign, or a label on either side.
class TumblerSwitch : public Engine::Component, public Engine::IPointerClickHandler {
    REFLECTED(TumblerSwitch)

public:
    // Tells the state, as Switch does. Other than one or two labels are none.
    void SetData(const std::vector<std::string>& labels, bool isOn, std::optional<Engine::Color> labelColor = {},
                 Engine::Sprite* textIcon = nullptr);
    // Tells the state even when it stays the same.
    void Switch(bool isOn, bool callOnChange = true);
    void SetActive(bool isShown);

    bool IsInteractive() const { return _isInteractive; }

    void OnPointerClick(Engine::PointerEventData& pointer) override;
    void Awake() override { UpdateInteractiveState(); }

    bool IsSwitchOn = true;
    Engine::Event<bool> OnSwitch;

private:
    void UpdateVisuals();
    void UpdateInteractiveState();

    Engine::RectTransform* _root = nullptr;
    Engine::RectTransform* _tumblerRoot = nullptr;      // the track
    Engine::RectTransform* _tumblerImageRoot = nullptr; // the knob
    Engine::Vector2 _tumblerOffsetPosition;             // of the track between two labels
    float _tumblerDefaultPositionRightOffset = 0;       // between the track and the right edge otherwise
    Engine::UIImage* _tumblerImage = nullptr;
    Engine::Color _activeColor = Engine::Color::White(), _inactiveColor = Engine::Color::White();
    Engine::Color _activeLabelColor = Engine::Color::White();
    Engine::Color _inactiveLabelColor = Engine::Color::White(); // only how faint the label gets
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _nameIconLabel = nullptr;
    Engine::UIImage* _nameIcon = nullptr;
    Engine::UIText* _leftLabel = nullptr;
    Engine::UIText* _rightLabel = nullptr;
    Engine::UIImage* _ineractableArea = nullptr;
    bool _isInteractive = false;
    bool _isInteractiveStateAffectsVisuals = false;
};

} // namespace Game::UI
