/*
 * Slides message panels in and out and fills them for their kind of message. SetInfo takes over
 * texts, button actions and colours, UpdateUIScaler works out the hidden and the shown position,
 * and Show or Hide runs Slide between them, which raises an event at its end. Some derived views
 * add to this, with a third button or the places of a squad. The message key and the inviter's
 * name are kept, so that the labels can be written again when the settings change.
 */
#include "ui/social/FoldoutMessageViews.h"

#include "core/audio/AudioTriggers.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/layout/Aligners.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(NotificationMessageVisualPreset, Engine::ConfigAsset, FIELD(notificationSprite),
        FIELD(notificationBackgroundColor), FIELD(backgroundColor))
REFLECT(GroupInviteNotificationVisualPreset, NotificationMessageVisualPreset, FIELD(groupMembersCount),
        FIELD(nameLabelSizeDelta))
REFLECT(AbstractFoldoutMessageView, Engine::Component, FIELD(_screenRoot), FIELD(_root), FIELD(_safeAreaRoot),
        FIELD(_showAndHideMessageSettings), FIELD(_messageLabel), FIELD(_foldedLabel, Engine::MayBeMissing),
        FIELD(_battleLabel, Engine::MayBeMissing), FIELD(_acceptButton), FIELD(_refuseButton), FIELD(_visualPreset),
        FIELD(_backgroundImages), FIELD(_notificationBackgroundImages), FIELD(_notificationImage))
REFLECT(FriendInviteMessageView, AbstractFoldoutMessageView, FIELD(_holdButton))
REFLECT(FriendAcceptedMessageView, AbstractFoldoutMessageView)
REFLECT(ClanInviteMessageView, AbstractFoldoutMessageView)
REFLECT(PassingMessageView, AbstractFoldoutMessageView)
REFLECT(GroupInfoElement, Engine::Component, FIELD(_avatarView), FIELD(_nameLabel), FIELD(_slotLabel), FIELD(_bacImage),
        FIELD(_defaultBackSprite), FIELD(_slotBackSprite))
REFLECT(GroupInviteMessageView, AbstractFoldoutMessageView, FIELD(_groupInfoElements), FIELD(_zombieVisualPreset))

void AbstractFoldoutMessageView::Awake() {
    LocalSettings::OnChanged().Add(this, &AbstractFoldoutMessageView::UpdateMessageLabel); // in another language
    SetButtonsActive(false);
}

void AbstractFoldoutMessageView::UpdateUIScaler() {
    _showAndHideMessageSettings->CalculatePositions(*_screenRoot, *_root, *_safeAreaRoot, _startPosition, _endPosition);
}

void AbstractFoldoutMessageView::ResetAll() {
    // A slide still under way would go on moving the root after it has been put back. Neither
    // event is raised here.
    _slide.Stop();
    _isEnable = false;
    SetButtonsActive(false);
    _root->SetAnchoredPosition(_startPosition);
}

void AbstractFoldoutMessageView::SetInfo(const AbstractNotificationMessage& message) {
    _inviterName = message.inviterName;
    _messageLocalizationKey = message.descriptionLocalizationKey;
    // The listeners are replaced, not added, because one view shows message after message and a
    // press must answer just the present one.
    _acceptButton->OverrideOnClickListener(message.acceptAction);
    _refuseButton->OverrideOnClickListener(message.refuseAction);
    SetupPreset(*_visualPreset);
    UpdateMessageLabel();
}

void AbstractFoldoutMessageView::SetInviterName(std::string name) {
    _inviterName = std::move(name);
    UpdateMessageLabel();
}

void AbstractFoldoutMessageView::SetupPreset(const NotificationMessageVisualPreset& preset) {
    for (Engine::Graphic* image : _backgroundImages)
        image->SetColor(preset.backgroundColor);
    for (Engine::Graphic* image : _notificationBackgroundImages)
        image->SetColor(preset.notificationBackgroundColor);
    _notificationImage->SetSprite(preset.notificationSprite);
}

void AbstractFoldoutMessageView::UpdateMessageLabel() {
    // A change of the settings can call this before any message has been set.
    if (_messageLocalizationKey.empty())
        return;
    const std::string message = TextsManager::GetTextFormat(_messageLocalizationKey, _inviterName);
    _messageLabel->SetText(message + Consequence());
    for (Engine::UIText* label : {_foldedLabel, _battleLabel})
        if (label)
            label->SetText(message);
}

void AbstractFoldoutMessageView::SetCurrent(bool isCurrent, bool isInMatch) {
    if (_foldedLabel) // the settings reach down to the edge
        _foldedLabel->SetObjectActive(isCurrent && !isInMatch &&
                                      UIManager::Instance()->CurrentScreenName() != "OptionsScreen");
    // Kept in a field because Show and Slide work out the line again without knowing about the
    // match.
    _hasBattleLine = isCurrent && isInMatch;
    UpdateBattleLine();
    UpdateMessageLabel();
}

// The open message says the same, and would cover a part of it.
void AbstractFoldoutMessageView::UpdateBattleLine() {
    // The label's parent is switched, so that whatever it holds around the text goes with it.
    if (_battleLabel)
        _battleLabel->GetTransform().GetParent()->GetSceneObject().SetActive(_hasBattleLine && !_isEnable);
}

void AbstractFoldoutMessageView::SetButtonsActive(bool isActive) {
    _acceptButton->SetObjectActive(isActive);
    _refuseButton->SetObjectActive(isActive);
}

void AbstractFoldoutMessageView::Show() {
    // Set before the slide begins, whereas on the way back Slide clears it at the end: the panel
    // counts as open for as long as a part of it may be seen.
    _isEnable = true;
    UpdateBattleLine();
    _slide.Stop();
    _slide = StartRoutine(Slide(true));
}

void AbstractFoldoutMessageView::Hide() {
    _slide.Stop();
    _slide = StartRoutine(Slide(false));
}

Engine::Routine AbstractFoldoutMessageView::Slide(bool isShown) {
    const ShowAndHideRectSettings& settings = *_showAndHideMessageSettings;
    const Engine::AnimationCurve& curve = isShown ? settings.CurveIn() : settings.CurveOut();
    const Engine::Vector2 from = isShown ? _startPosition : _endPosition, to = isShown ? _endPosition : _startPosition;
    if (_foldedLabel)
        _foldedLabel->SetEnabled(!isShown);
    co_await Tween(isShown ? settings.TimeIn() : settings.TimeOut(), TweenClock::Unscaled, [=, this](float share) {
        // From a start of (0, 100) to an end of (0, 0), a curve value of 0.25 puts the root at (0,
        // 75). The clamp keeps a curve that overshoots from carrying the panel past either
        // position.
        _root->SetAnchoredPosition(from + (to - from) * std::clamp(curve.Evaluate(share), 0.0f, 1.0f));
    });
    // Buttons and flags are settled before the event is raised, so a listener that asks IsEnable
    // gets the new state.
    SetButtonsActive(isShown);
    _isEnable = isShown;
    UpdateBattleLine();
    (isShown ? OnShowed : OnHided).Raise();
}

void FriendInviteMessageView::SetInfo(const AbstractNotificationMessage& message) {
    AbstractFoldoutMessageView::SetInfo(message);
    // The cast isn't checked: the message has to be of the type that GetProperMessageType names.
    _holdButton->OverrideOnClickListener(static_cast<const FriendsInviteMessage&>(message).holdOverAction);
}

void FriendInviteMessageView::SetButtonsActive(bool isActive) {
    // Awake, ResetAll and Slide of the base class reach the third button through this override.
    AbstractFoldoutMessageView::SetButtonsActive(isActive);
    _holdButton->SetObjectActive(isActive);
}

void GroupInfoElement::SetPlayer(const Meta::AccountInfo* player, Engine::Vector2 nameSize) {
    _avatarView->SetObjectActive(player);
    _nameLabel->SetObjectActive(player);
    _slotLabel->SetActive(!player);
    _bacImage->SetSprite(player ? _defaultBackSprite : _slotBackSprite);
    _nameLabel->GetRectTransform().SetSizeDelta(nameSize);
    if (!player)
        return;
    _avatarView->SetData(*player, true);
    _nameLabel->SetText(ClansConfig::FixString(player->name));
}

void GroupInviteMessageView::SetInfo(const AbstractNotificationMessage& message) {
    AbstractFoldoutMessageView::SetInfo(message);
    const Meta::GroupInfo& group = static_cast<const GroupInviteMessage&>(message).groupInfo;
    const bool isZombie = group.groupType == Meta::GroupType::Zombie;
    const auto& preset =
        isZombie ? *_zombieVisualPreset : static_cast<const GroupInviteNotificationVisualPreset&>(VisualPreset());
    // The base class has just applied the usual preset, so this second call is what brings in the
    // zombie look. The usual preset has to be a group one too, as the cast to it isn't checked.
    SetupPreset(preset);
    std::vector<const Meta::GroupMember*> members = {&group.leader};
    for (const Meta::GroupMember& member : group.members)
        members.push_back(&member);
    // With a groupMembersCount of 4, a leader and two members, the first three places show
    // players, the fourth is free and further ones are hidden. Places beyond the members get null,
    // which also removes a player left from an earlier message.
    for (std::size_t i = 0; i < _groupInfoElements.size(); ++i) {
        _groupInfoElements[i]->SetShown(i < static_cast<std::size_t>(preset.groupMembersCount));
        _groupInfoElements[i]->SetPlayer(i < members.size() ? &members[i]->accountInfo : nullptr,
                                         preset.nameLabelSizeDelta);
    }
}

} // namespace Game::UI
