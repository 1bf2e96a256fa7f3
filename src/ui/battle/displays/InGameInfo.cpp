/*
 * Shows what a mode tells the player in battle, as a line that can stay and as a popup driven by
 * animator triggers. InGameInfo finds the mode's template, and its base class makes an instance
 * and calls Drive in every frame. Drive hangs the line under the right group, asks the SignRoom
 * for a free place, and lets the mode choose its texts only while the display is active. Texts go
 * from ShowInfoText through ShowInfo to a routine that writes and shows the label. The remembered
 * message and key decide whether anything has changed, so modes may repeat their calls in every
 * frame.
 */
#include "ui/battle/displays/InGameInfo.h"

#include "account/Account.h"
#include "battle/BattleEntity.h"
#include "battle/BattleUIHelper.h"
#include "battle/rules/TeamDeathmatchGameLogic.h"
#include "characters/Character.h"
#include "characters/controllable/Controllable.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "session/ServerRespawnState.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenInput.h"
#include "ui/battle/displays/EventDisplays.h"
#include "ui/battle/displays/GameplayUIConfig.h"
#include "ui/widgets/controls/FadeGroup.h"

#include <algorithm>
#include <utility>

namespace Game::UI::GameScreenComponents {

// What Initialize looks up itself, such as _infoOpacity, and running state such as _infoAge are
// left out of these lists.
REFLECT(AbstractInGameInfoDisplay, Engine::Component, FIELD(_animator), FIELD(infoLabel), FIELD(infoFadeGroup),
        FIELD(infoMessageDisplayDuration), FIELD(_readingTime), FIELD(_infoRise), FIELD(mainMessageLabel),
        FIELD(_allyColor), FIELD(_enemyColor))
REFLECT(TeamDeathmatchInGameInfoDisplay::PopupMessages, Engine::NoBase, FIELD(playerIsPriorityTarget))
REFLECT(TeamDeathmatchInGameInfoDisplay::InfoMessages, Engine::NoBase, FIELD(respawnScreen),
        FIELD(playerIsPriorityTarget), FIELD(enemyPriorityTargetAlive), FIELD(noPriorityTarget))
REFLECT(TeamDeathmatchInGameInfoDisplay, AbstractInGameInfoDisplay, FIELD(_popupMessages), FIELD(_infoMessages))
REFLECT(HuntInGameInfoDisplay, TeamDeathmatchInGameInfoDisplay, FIELD(_onlyTargetMessage), FIELD(_overtimeMessage))
REFLECT(InGameInfo, GameScreenComponent, FIELD(_infoLabelInGameGroupParent), FIELD(_infoLabelRespawnGroupParent))

namespace {

// Text in a group whose opacity is 0 counts as not there, so ShownLine and ShownMessage claim no
// room for it.
bool CanBeRead(const Engine::UIText& text) {
    return !text.GetText().empty() && Engine::CanvasGroup::Above(text.GetTransform()).alpha > 0;
}

} // namespace

void AbstractInGameInfoDisplay::Initialize() {
    // Kept for ResetParent, and also the sign that Initialize has run: UpdateParent and
    // ResetParent only log an error while it is null.
    _defaultInfoParent = infoFadeGroup->GetTransform().GetParent();
    _infoOpacity = infoFadeGroup->GetComponent<Engine::CanvasGroup>();
    // ShowInfoText skips a known key and ShowInfo a known message, so both must be forgotten
    // before the next update can write the new language. Clearing the first key is enough, as both
    // keys have to match.
    TextsManager::onLanguageUpdate().Add(this, [this] { // the line is written anew
        infoMessage.clear();
        _infoKey = {};
    });
    // The shift is added to the present position, so a second call would raise the popup by 104.
    // SetDisplay puts the display itself at zero before it calls Initialize; the other way round,
    // the shift could be lost.
    if (LocalSettings::Instance().IsSpectator) {
        constexpr float heightOfCards = 52; // which stand in the usual place
        auto& popup = *_animator->GetComponent<Engine::RectTransform>();
        popup.SetAnchoredPosition(popup.AnchoredPosition() + Engine::Vector2(0, heightOfCards));
    }
}

void AbstractInGameInfoDisplay::UpdateParent(Engine::RectTransform& inGameGroup, Engine::RectTransform& respawnGroup) {
    if (!_defaultInfoParent) {
        Engine::Log::Error("UpdateParent execution failure: call Initialize() first");
        return;
    }
    const bool isOut = BattleManager::Instance()->BattleUIHelper().IsSelectingPreset();
    Engine::Transform& wanted = (isOut ? respawnGroup : inGameGroup).GetTransform();
    // Returning here keeps the place that AskForLine has got for the line. The position is set
    // back only when the parent changes.
    if (infoFadeGroup->GetTransform().GetParent() == &wanted)
        return;
    infoFadeGroup->GetTransform().SetParent(&wanted, false);
    LineRoot().SetAnchoredPosition(LinePlace());
}

// Called through InGameInfo::Release before the display is destroyed. The line hangs under one of
// InGameInfo's own groups by then and would otherwise stay behind there.
void AbstractInGameInfoDisplay::ResetParent() {
    if (!_defaultInfoParent)
        Engine::Log::Error("ResetParent execution failure: call Initialize() first");
    else
        infoFadeGroup->GetTransform().SetParent(_defaultInfoParent);
}

Engine::RectTransform& AbstractInGameInfoDisplay::LineRoot() const {
    return *infoFadeGroup->GetComponent<Engine::RectTransform>();
}

namespace {

// What a line that was read before gets when it comes again: with a reading time of 6 its age
// starts at 4.5, so 1.5 seconds are left.
constexpr float secondsForKnownInfo = 1.5f;
constexpr float longestWait = 1.5f; // seconds

} // namespace

// Far enemies stand behind the line.
void AbstractInGameInfoDisplay::FadeReadInfo() {
    constexpr float fadeTime = 0.5f; // seconds
    // Two ways to have a line that doesn't fade: no CanvasGroup beside the fade group, or a
    // reading time of 0.
    if (!_infoOpacity || _readingTime <= 0)
        return;
    // Taken before the age moves on, so that the text is remembered in the one frame in which the
    // age passes the reading time.
    const bool wasRead = _infoAge >= _readingTime;
    // A line scaled to 0 is waiting for room. Its time goes to _infoWait and not to _infoAge, or
    // it would fade before anybody had seen it.
    const bool isWaiting = infoFadeGroup->GetTransform().LocalScale().x == 0;
    if (isWaiting)
        _infoWait += Engine::Time::DeltaTime();
    // While a preset is selected the age is held just short of the end. A line that had already
    // faded is thus visible again, and goes 1.5 seconds after the player is back.
    _infoAge = BattleManager::Instance()->BattleUIHelper().IsSelectingPreset()
                   ? _readingTime - secondsForKnownInfo // he reads it meanwhile
                   : _infoAge + (isWaiting ? 0 : Engine::Time::DeltaTime());
    if (!wasRead && _infoAge >= _readingTime)
        _knownInfos.insert(infoMessage);
    // With a reading time of 6, an age of 6.25 gives a share of 0.5 and half the opacity; from 6.5
    // on the line is gone. Below 6 the clamp keeps it at full opacity.
    const float share = std::clamp((_infoAge - _readingTime) / fadeTime, 0.0f, 1.0f);
    _infoOpacity->alpha = 1 - share;
}

bool AbstractInGameInfoDisplay::UpdateActiveState(const Character* target, bool isScreenDisabled) {
    const Controllable* seat = target ? target->InsideControllable() : nullptr;
    const BattleManager& battle = *BattleManager::Instance();
    // The check of the target is part of the result: Drive dereferences it as soon as this is
    // true.
    const bool isActive = !isScreenDisabled && battle.IsGameStarted && !battle.IsGameFinished && target &&
                          !(seat && seat->HasProperty(Controllable::Property::HideInGameInfo));
    // Runs before the result is used, so the line's age moves on even in frames in which the
    // display is inactive.
    FadeReadInfo();
    // A player who is dead but not yet selecting a preset doesn't see the line, unless he is a
    // spectator.
    infoFadeGroup->SetObjectActive(battle.IsLocalPlayerAlive() || LocalSettings::Instance().IsSpectator ||
                                   battle.BattleUIHelper().IsSelectingPreset());
    if (!isActive)
        HideInfo();
    else if (BattleManager::Instance()->BattleUIHelper().IsSelectingPreset())
        HidePopupMessage(); // the loadouts stand there
    return isActive;
}

// AskForLine passes this on as isOverdue. Only a new message sets the wait back, so a line that is
// overdue once stays so until its text changes.
bool AbstractInGameInfoDisplay::HasWaited() const {
    return _infoWait >= longestWait;
}

void AbstractInGameInfoDisplay::HideInfo() {
    infoFadeGroup->Hide(Fade::None);
    // Without clearing these, the same text would count as still shown when the display becomes
    // active again, and the line would stay hidden. The popup's text is kept, as TellOtherHero
    // takes it as a sign that the mode has spoken.
    infoMessage.clear();
    _infoKey = {};
    HidePopupMessage();
    HideCustomizedTexts();
}

bool AbstractInGameInfoDisplay::ShowInfoText(std::string_view key, std::string_view secondKey) {
    // Comparing keys spares the lookup of the texts in the frames in which nothing changes.
    if (_infoKey == key && _secondInfoKey == secondKey)
        return false;
    ShowInfo(secondKey.empty() ? TextsManager::GetText(key)
                               : TextsManager::GetText(key) + "\n" + TextsManager::GetText(secondKey),
             true);
    // Views, not copies: they point into the caller's strings, so a temporary must not be passed.
    _infoKey = key;
    _secondInfoKey = secondKey;
    return true;
}

bool AbstractInGameInfoDisplay::IsPlayer(const Character* character) {
    return character == BattleManager::Instance()->LocalCharacter();
}

// The fixed side makes a spectator's colours steady: SWAT has the ally colour and GANG the enemy
// colour, whichever character he follows.
TeamId AbstractInGameInfoDisplay::SideOf(const Character& target) {
    return LocalSettings::Instance().IsSpectator ? TeamId::SWAT : target.Team();
}

const Engine::Color& AbstractInGameInfoDisplay::ColorOf(TeamId team, const Character& target) const {
    return team == SideOf(target) ? _allyColor : _enemyColor;
}

void AbstractInGameInfoDisplay::ShowDoer(const Character* doer, const Character& target) {
    infoLabel->SetColor(doer ? ColorOf(doer->Team(), target) : Engine::Color::White());
}

void AbstractInGameInfoDisplay::ShowInfo(std::string message, bool indefinitely) {
    // A repeated message must not restart the age or the wait, or a line asked for in every frame
    // would never fade.
    if (message == infoMessage)
        return;
    infoMessage = std::move(message);
    _infoWait = 0;
    // infoMessage is looked up because the parameter has just been moved from. The lower age also
    // brings a faded line back at the next FadeReadInfo.
    _infoAge = _knownInfos.contains(infoMessage) ? _readingTime - secondsForKnownInfo : 0;
    // The old routine may still be waiting to hide the line, which would take the new message away
    // early. As it is stopped, it raises no onShowEnded, so listeners can get two starts in a row.
    infoRoutine.Stop();
    infoRoutine = StartRoutine(InfoRoutine(indefinitely));
}

// At its right stands who has beaten whom, so what is long takes two lines.
void AbstractInGameInfoDisplay::FitInfo() {
    constexpr float widest = 430;
    auto* room = infoLabel->GetComponent<Engine::LayoutElement>();
    if (!room)
        return;
    // Measured from the label, so its text must be set before. A text that wants 500 is wrapped at
    // 430; one that wants 400 stays on a single line.
    const bool isLong = infoLabel->GetLayoutSizes(Engine::Axis::Horizontal).preferred > widest;
    infoLabel->SetHorizontalOverflow(!isLong);
    // The -1 takes away the limit that an earlier long text may have left.
    room->preferredWidth = isLong ? widest : -1;
    room->SetDirty();
}

Engine::Routine AbstractInGameInfoDisplay::InfoRoutine(bool indefinitely) {
    // Listeners are called while the label still has its previous text.
    onShowStarted.Raise(*this);
    infoLabel->SetText(infoMessage);
    FitInfo();
    infoFadeGroup->Show();
    // A line without a time limit ends its routine here, so no onShowEnded follows it.
    if (indefinitely)
        co_return;
    co_await Engine::Seconds(infoMessageDisplayDuration);
    infoFadeGroup->Hide();
    onShowEnded.Raise(*this);
}

void AbstractInGameInfoDisplay::ShowPopupMessage(std::string message, bool force) {
    // mainMessage isn't cleared when the popup hides, so showing the same text twice in a row
    // needs force.
    if (!force && message == mainMessage)
        return;
    mainMessage = std::move(message);
    mainMessageLabel->SetText(mainMessage);
    // While a preset is selected the text is set, but the popup isn't brought up over the
    // loadouts.
    if (!BattleManager::Instance()->BattleUIHelper().IsSelectingPreset())
        _animator->SetTrigger("Show");
}

void AbstractInGameInfoDisplay::HidePopupMessage() {
    // A "Show" that the animator hasn't taken yet would otherwise bring the popup back after it
    // was hidden.
    _animator->ResetTrigger("Show");
    _animator->SetTrigger("Hide");
}

bool AbstractInGameInfoDisplay::IsPopupShown() const {
    // Every state but "Hidden" counts as shown, also one in which the popup is still on its way
    // out. The name has to match the animator's state.
    return !_animator->GetCurrentState().IsName("Hidden");
}

void AbstractInGameInfoDisplay::TellOtherHero(const Character& target) {
    BattleManager& battle = *BattleManager::Instance();
    const bool hasModeSpoken = !infoMessage.empty() || !mainMessage.empty();
    // The flag lives in ClientRespawnState, so a display that is made anew doesn't tell it again.
    // The other checks wait until the mode has spoken and its popup is gone.
    if (ClientRespawnState::isHeroTold() || &target != battle.LocalCharacter() || !hasModeSpoken || IsPopupShown())
        return;
    // Set before it is known whether there is anything to tell: without a missed hero, or in a
    // mode without sides, the matter is settled too.
    ClientRespawnState::isHeroTold() = true;
    const HeroData* chosen = ClientRespawnState::MissedHero();
    const HeroData* own = HeroIdExtensions::GetData(ClientRespawnState::GetLocalPlayerHero());
    if (chosen && own && HasSides(battle.MissionType()))
        ShowPopupMessage(TextsManager::GetTextFormat("gameinfo_other_hero", TextsManager::GetText(chosen->name),
                                                     TextsManager::GetText(own->name)),
                         true);
}

// The colour stays for later popups as well, since ShowPopupMessage doesn't set one.
void AbstractInGameInfoDisplay::SetPopupMessageColor(const Engine::Color& color) {
    mainMessageLabel->SetColor(color);
}

void TeamDeathmatchInGameInfoDisplay::ManualUpdate(Character& target, bool immediately) {
    const BattleManager& battle = *BattleManager::Instance();
    const auto* logic = dynamic_cast<const TeamDeathmatchGameLogic*>(battle.GameLogic());
    // With another mode's logic there are no priority targets to ask for. The immediate call from
    // OnScreenEnable is skipped too, so the first text comes with a regular update.
    if (!logic || immediately)
        return;
    if (battle.BattleUIHelper().IsSelectingPreset()) {
        ShowInfoText(_infoMessages.respawnScreen);
        return;
    }
    const TeamId team = SideOf(target);
    const Character* swatTarget = logic->SwatPriorityTargetCharacter();
    const Character* gangTarget = logic->GangPriorityTargetCharacter();
    // Each team's target is the one whom that team hunts. For a player of SWAT, swatTarget is the
    // one to hunt, and gangTarget is perhaps himself.
    const Character* wantedByEnemies = team == TeamId::GANG ? swatTarget : gangTarget;
    const Character* wantedByUs = team == TeamId::SWAT ? swatTarget : gangTarget;
    const bool isHunting = wantedByUs && !wantedByUs->Health()->IsDead;
    // Only the local player is warned, not a character whom he merely watches.
    const bool isHunted = wantedByEnemies && IsPlayer(wantedByEnemies);
    // Only the change pops up, while the line below repeats the state. Once somebody else is the
    // target _isHunted falls back, so a later turn warns him again.
    if (isHunted && !_isHunted)
        ShowPopupMessage(TextsManager::GetText(_popupMessages.playerIsPriorityTarget), true);
    _isHunted = isHunted;
    if (isHunted)
        ShowInfoText(HuntedMessage(isHunting));
    else
        ShowInfoText(isHunting ? _infoMessages.enemyPriorityTargetAlive : _infoMessages.noPriorityTarget);
}

// Overtime goes before everything, even the respawn text. The base class isn't called meanwhile,
// so _isHunted stands still and a new warning waits until the label is gone.
void HuntInGameInfoDisplay::ManualUpdate(Character& target, bool immediately) {
    if (!immediately && BattleManager::Instance()->ShouldDisplayTimerOvertimeLabel())
        ShowInfoText(_overtimeMessage);
    else
        TeamDeathmatchInGameInfoDisplay::ManualUpdate(target, immediately);
}

std::string_view HuntInGameInfoDisplay::HuntedMessage(bool isHunting) const {
    return isHunting ? TeamDeathmatchInGameInfoDisplay::HuntedMessage(isHunting) : _onlyTargetMessage;
}

std::optional<Engine::Rect> InGameInfo::ShownMessage() const {
    const Engine::UIText* message = CustomDisplay() ? &CustomDisplay()->PopupMessage() : nullptr;
    return message && CanBeRead(*message) ? std::optional(PlaceOf(message->GetRectTransform())) : std::nullopt;
}

std::optional<Engine::Rect> InGameInfo::ShownLine() const {
    const Engine::UIText* line = CustomDisplay() ? &CustomDisplay()->Line() : nullptr;
    if (!line || !CanBeRead(*line))
        return std::nullopt;
    const Engine::RectTransform& room = line->GetRectTransform(); // as wide as the longest
    const float width = Engine::LayoutUtility::GetPreferredSize(room, Engine::Axis::Horizontal);
    const float height = Engine::LayoutUtility::GetPreferredSize(room, Engine::Axis::Vertical);
    const Engine::Rect place = PlaceOf(room);
    // The line hangs from its top centre. With the top at (0, -40), a width of 200 and a height of
    // 30, it covers (-100, -70) to (100, -40).
    const Engine::Vector2 top = {place.Center().x, place.Max().y};
    return Engine::Rect::FromCorners(top - Engine::Vector2{width / 2, std::max(height, room.Size().y)},
                                     top + Engine::Vector2{width / 2, 0});
}

void InGameInfo::OnScreenEnable(Character* target) {
    ModeDisplayHolder::OnScreenEnable(target);
    // Must come before the update below, which would otherwise hide everything through
    // UpdateActiveState.
    _isScreenDisabled = false;
    // Makes the text look new to AskForLine, which then drops the old sign and has the line placed
    // afresh.
    _placedLine.clear();
    LateUpdateComponent(target, true);
}

void InGameInfo::OnScreenDisable() {
    ModeDisplayHolder::OnScreenDisable();
    // The base class has destroyed the display but lets a later update make another; this flag
    // keeps that one hidden.
    _isScreenDisabled = true;
}

const AbstractInGameInfoDisplay* InGameInfo::FindTemplate(MissionType mission) const {
    if (const AbstractInGameInfoDisplay* own = EventDisplays::Find(mission, &EventDisplays::_inGameInfoDisplayTemplate))
        return own;
    return GameplayUIConfig::Instance().InGameInfoDisplay().GetInGameInfoDisplayTemplate(mission);
}

void InGameInfo::Initialize(AbstractInGameInfoDisplay& display) {
    // Comes first because Drive calls UpdateParent, which refuses to work before it.
    display.Initialize();
    display.onShowStarted.Add(this, &InGameInfo::PassShowStarted);
    display.onShowEnded.Add(this, &InGameInfo::PassShowEnded);
}

// While somebody in sight stands behind it, it comes up at the score's left, where it stays as long as it is read. If
// somebody stands there, too, it waits, but not for long: in a fight there is always somebody.
void InGameInfo::AskForLine(const AbstractInGameInfoDisplay& display) {
    static constexpr SignRoom::Spot spots[] = {{SignRoom::Side::Here}, {SignRoom::Side::Left}};
    // The score's box is centred, so it spans -170 to 170, and lies 26 above the line's own place
    // with the line's height.
    constexpr float scoreWidth = 340, scoreRise = 26;
    Engine::RectTransform& root = display.LineRoot();
    if (BattleManager::Instance()->BattleUIHelper().IsSelectingPreset()) {
        // A line that was waiting may still be scaled to 0, and no sign is asked for here that
        // could bring it back.
        root.GetTransform().SetLocalScale(Engine::Vector3::One());
        if (!display.IsLineFixed())
            root.SetAnchoredPosition(display.LinePlace());
        return;
    }
    // The exchange stores the present text and returns the one of the last call. If they differ,
    // the sign starts anew, so that a new line doesn't inherit the old one's place.
    if (std::exchange(_placedLine, display.Line().GetText()) != display.Line().GetText())
        _line = {};
    const Engine::Vector2 there = root.AnchoredPosition();
    const Engine::Vector2 place = display.IsLineFixed() ? there : display.LinePlace();
    const bool isChoosing = ScreenInput::HasSomethingToChoose(); // which stands there
    Engine::Rect reach = isChoosing ? Engine::Rect() : ShownLine().value_or(Engine::Rect());
    // From the canvas to the line's root: if the root has moved to x = -200 and the line begins at
    // -300, its reach begins at -100, just as it would with the root at 0.
    reach.x -= there.x;
    reach.y -= there.y;
    Screen().Signs()->Ask(_line, root,
                          {.worth = SignRoom::Worth::Message,
                           .place = place,
                           .reach = reach,
                           .spots = std::span(spots).first(display.IsLineFixed() ? 1 : 2),
                           .subject = {-scoreWidth / 2, reach.y + place.y + scoreRise, scoreWidth, reach.height},
                           .isFixed = display.IsLineFixed(),
                           .isOverdue = display.HasWaited(),
                           .isSettled = _line.HasRoom()});
}

void InGameInfo::Drive(AbstractInGameInfoDisplay& display, Character* target, bool immediately) {
    // Goes before AskForLine, since a change of parent sets the position back and would undo the
    // place just given.
    display.UpdateParent(*_infoLabelInGameGroupParent, *_infoLabelRespawnGroupParent);
    AskForLine(display);
    if (!display.UpdateActiveState(target, _isScreenDisabled))
        return;
    // Stands before ManualUpdate and so judges by what the mode has shown in earlier frames.
    display.TellOtherHero(*target);
    display.ManualUpdate(*target, immediately);
}

} // namespace Game::UI::GameScreenComponents
