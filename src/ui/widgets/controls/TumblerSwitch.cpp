/*
 * Draws a switch with two positions and reports its state through an event. SetData lays out
 * labels, track and knob and ends in Switch, which stores the state, redraws and raises OnSwitch;
 * a click takes the same path with the state reversed. UpdateVisuals works out the colours, the
 * label alpha and the knob's side from the stored state alone.
 */
#include "ui/widgets/controls/TumblerSwitch.h"

#include "core/text/RightToLeftLayout.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"

namespace Game::UI {

REFLECT(TumblerSwitch, Engine::Component, FIELD(_root), FIELD(_tumblerRoot), FIELD(_tumblerImageRoot),
        FIELD(_tumblerOffsetPosition), FIELD(_tumblerDefaultPositionRightOffset), FIELD(_tumblerImage),
        FIELD(_activeColor), FIELD(_inactiveColor), FIELD(_activeLabelColor), FIELD(_inactiveLabelColor),
        FIELD(_nameLabel), FIELD(_nameIconLabel), FIELD(_nameIcon), FIELD(_leftLabel), FIELD(_rightLabel),
        FIELD(_ineractableArea), FIELD(_isInteractive), FIELD(_isInteractiveStateAffectsVisuals))

namespace {

constexpr Engine::Vector2 middle = {0.5f, 0.5f};

bool IsMirrored() {
    return TextsManager::CurrentLanguage() == Meta::Language::Arabic;
}

} // namespace

void TumblerSwitch::SetData(const std::vector<std::string>& labels, bool isOn, std::optional<Engine::Color> labelColor,
                            Engine::Sprite* textIcon) {
    // A null text switches the label off, so that labels of an earlier layout don't stay on
    // screen.
    const auto show = [](Engine::UIText* label, const std::string* text) {
        label->SetEnabled(text);
        if (text)
            label->SetText(*text);
    };
    const bool isSingle = labels.size() == 1;
    const bool isPair = labels.size() == 2;
    show(_nameLabel, isSingle && !textIcon ? &labels[0] : nullptr);
    show(_nameIconLabel, isSingle && textIcon ? &labels[0] : nullptr);
    show(_leftLabel, isPair ? &labels[0] : nullptr);
    show(_rightLabel, isPair ? &labels[1] : nullptr);
    _nameIcon->SetEnabled(isSingle && textIcon);
    if (textIcon)
        _nameIcon->SetSprite(textIcon);

    // Read before the anchors change, since a rect's size can depend on them; the knob is sized
    // from the same value.
    const Engine::Vector2 track = _tumblerRoot->Size();
    const Engine::Vector2 anchor = isPair ? middle : Engine::Vector2(1, 0.5f);
    _tumblerRoot->SetAnchors(anchor, anchor);
    // With an offset of 20 and a track 100 wide this gives -70, which leaves 20 free at the right
    // edge if the pivot is centred.
    _tumblerRoot->SetAnchoredPosition(isPair ? _tumblerOffsetPosition
                                             : Engine::Vector2(-(_tumblerDefaultPositionRightOffset + track.x / 2), 0));
    if (IsMirrored())
        Utils::HorizontalRectTransfornFlipper::FlipTransform(*_tumblerRoot);
    // The alpha set here doesn't last on a shown label, because Switch below sets it again through
    // UpdateVisuals.
    for (Engine::UIText* label : {_nameLabel, _rightLabel, _leftLabel})
        label->SetColor(labelColor.value_or(_activeLabelColor));
    _tumblerImageRoot->SetAnchors(middle, middle);
    _tumblerImageRoot->SetSizeDelta({track.x / 2, track.y});
    Switch(isOn);
}

void TumblerSwitch::Switch(bool isOn, bool callOnChange) {
    // Stored before the event, so that listeners already read the new state.
    IsSwitchOn = isOn;
    UpdateVisuals();
    if (callOnChange)
        OnSwitch.Raise(isOn);
}

void TumblerSwitch::SetActive(bool isShown) {
    _root->SetObjectActive(isShown);
}

void TumblerSwitch::UpdateInteractiveState() {
    _ineractableArea->raycastTarget = _isInteractive;
    if (_isInteractiveStateAffectsVisuals)
        UpdateVisuals();
}

void TumblerSwitch::OnPointerClick(Engine::PointerEventData&) {
    if (_isInteractive)
        Switch(!IsSwitchOn);
}

void TumblerSwitch::UpdateVisuals() {
    const bool isHighlighted = IsSwitchOn && (!_isInteractiveStateAffectsVisuals || _isInteractive);
    const float alpha = isHighlighted ? 1 : _inactiveLabelColor.a;
    if (_nameLabel->IsEnabled())
        _nameLabel->SetAlpha(alpha);
    else
        for (Engine::UIText* label : {_rightLabel, _leftLabel, _nameIconLabel})
            label->SetAlpha(alpha);
    _tumblerImage->SetColor(isHighlighted ? _activeColor : _inactiveColor);
    // The knob hangs from the middle of the track by one edge. On gives pivot 0 and the right
    // half, off gives 1 and the left half; mirroring swaps them.
    _tumblerImageRoot->SetPivot({IsSwitchOn != IsMirrored() ? 0.0f : 1.0f, 0.5f});
    _tumblerImageRoot->SetAnchoredPosition({});
}

} // namespace Game::UI
