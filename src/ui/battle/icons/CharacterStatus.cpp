/*
 * Draws the signs over one character: name, health, buffs, ultimate, emotion and the pointer for
 * when he is off screen. Follow binds the status to a character and sets the draw mode, which the
 * naming, the ultimate colour and the loss animation read, so it has to come before them. After
 * that the owner of the status pushes values in through the Show, Set and Update methods, while
 * health events and the frame update run the animations. Reach sums up the visible parts as one
 * rectangle for the placing of signs.
 */
#include "ui/battle/icons/CharacterStatus.h"

#include "abilities/AbstractAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/visual/VisualLogic.h"
#include "content/look/UIConfig.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "ui/battle/OnScreenIconsPositionHelper.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/GradientBlinkGroup.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(BuffIconsElement, Engine::Component, FIELD(_label), FIELD(_canvasGroup), FIELD(_blinckCurve))

void BuffIconsElement::SetIconVisuals(bool isDebuff, const Engine::Color& color) {
    const UIConfig& look = UIConfig::Instance();
    _label->SetColor(color);
    _label->SetText(isDebuff ? look.debuffSign : look.buffSign);
}

// Takes the share of the buff's time that has passed, from 0 to 1. The curve only switches the
// icon on or off, so it blinks and does not fade. Beyond 0.99 the icon counts as not shown, which
// is why UpdateBuffIcons passes 1 to clear an unused one.
void BuffIconsElement::UpdateIcon(float passed) {
    _isShown = passed <= 0.99f;
    _canvasGroup->alpha = _isShown && _blinckCurve.Evaluate(passed) > 0 ? 1.0f : 0.0f;
}

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

namespace Mathf = Engine::Mathf;

REFLECT(CharacterStatus, Utils::FastBehaviour, FIELD(_rectTransform), FIELD(_gradient), FIELD(_canvasGroup),
        FIELD(_nicknameCanvasGroup), FIELD(_offScreenPointerCanvasGroup), FIELD(_texts), FIELD(_nicknameShadow),
        FIELD(_healthBarFadeGroup), FIELD(_healthBarFill), FIELD(_healthBarSecondaryFill), FIELD(_healthBarBack),
        FIELD(_healthbarUpdateDelay), FIELD(_healthbarUpdateSpeed), FIELD(_ultimateIndicator),
        FIELD(_allyUltimateColor), FIELD(_enemyUltimateColor), FIELD(_heroEmotionIconCustomCanvasGroup),
        FIELD(_heroEmotionIcon), FIELD(_heroEmotionLabel), FIELD(_scale), FIELD(_timeToShow), FIELD(_showCurve),
        FIELD(_maxBuffsCountVisible), FIELD(_buffIconsElementTemplate), FIELD(_buffCustomCanvasGroup),
        FIELD(_buffSpacing))

void CharacterStatus::Awake() {
    AddEvent(EventType::OnUpdate);
    _startScale = _heroEmotionIcon->GetTransform().LocalScale();
    _emotionPlace = _heroEmotionIcon->GetRectTransform().AnchoredPosition();
    _backAlpha = _healthBarBack->GetColor().a;
    for (int i = 0; i < _maxBuffsCountVisible; ++i)
        _buffElements.push_back(
            &Engine::Instantiate(*_buffIconsElementTemplate, &_buffCustomCanvasGroup->GetTransform()));
}

// Hides by alpha and leaves the object itself active. Switching on sets the alpha back to 1,
// whatever ShowFaint had made of it; a repeated call with the same value leaves it alone.
void CharacterStatus::SetActive(bool isActive) {
    if (isActive == _isActive)
        return;
    _isActive = isActive;
    _canvasGroup->alpha = isActive ? 1.0f : 0.0f;
    if (!isActive)
        HideAll();
}

// Moves towards the wanted alpha a step per frame, so it must be called in each frame of the fade.
// From 1 down to 0.45 takes 0.55 / 4, about 0.14 seconds. Use it only on an active status, since
// the clamp lifts even an alpha of 0 to 0.45.
void CharacterStatus::ShowFaint(bool isFaint) const {
    constexpr float faintest = 0.45f, speed = 4; // per second
    const float step = speed * Engine::Time::DeltaTime();
    _canvasGroup->alpha = std::clamp(_canvasGroup->alpha + (isFaint ? -step : step), faintest, 1.0f);
}

void CharacterStatus::Follow(Character& character, DrawMode mode) {
    _drawMode = mode;
    // The handlers are added only when the character changes, so calling this in every frame for
    // the same one does not add them again.
    if (_owner.Get() != &character) {
        _owner = &character;
        Health& health = *character.Health();
        health.onChangeSeen.Add(this, &CharacterStatus::Health_onValueChanged);
        health.onSecondBreathStateChanged.Add(this, &CharacterStatus::ProcessSecondBreath);
        health.onRevive.Add(this, &CharacterStatus::OnRevive);
        _head = character.GetTransform().Find("Head");
        if (!_head)
            _head = &character.GetTransform();
    }
    // The second breath may have begun before the handler was added, so its state is read here and
    // not left to the next event.
    ProcessSecondBreath(character.Health()->IsSecondBreathActive());
    const bool isPlayer = mode == DrawMode::Player;
    _nicknameCanvasGroup->SetObjectActive(!isPlayer);
    _offScreenPointerCanvasGroup->SetObjectActive(!isPlayer && mode != DrawMode::Spectator);
    _gradient->SetActive(!isPlayer);
    if (_ultimateIndicator)
        _ultimateIndicator->SetObjectActive(false);
}

// Needs Follow first. A character who has fallen no longer has his head where the fixed Head
// transform is, so the head of his visual is used.
Engine::Vector3 CharacterStatus::HeadPosition() const {
    const bool isLying = _owner->visual && _owner->fallLogic && _owner->fallLogic->IsFell();
    return (isLying ? _owner->visual->CurrentHead() : _head)->Position();
}

void CharacterStatus::HideAll() {
    // Has to be cleared as well, or the next frame update would show the emotion again.
    ShowingChatIcon = false;
    _heroEmotionIconCustomCanvasGroup->Hide(Fade::None);
    _buffCustomCanvasGroup->Hide(Fade::None);
    _healthBarFadeGroup->Hide(Fade::None);
    // The wish for a pointer is kept, so it need not be asked for again when the status is next
    // switched on.
    RefreshPointer();
}

void CharacterStatus::SetNickname(const std::string& name, const std::optional<Engine::Color>& color) {
    // The player's own status has no name. The empty text also gets no colour markup below, so
    // that nothing but an empty string reaches the labels.
    const std::string shown = _drawMode == DrawMode::Player ? std::string() : name;
    _nicknameShadow->SetText(shown);
    _nameWidth = 0;
    for (Engine::UIText* text : _texts) {
        text->SetText(color && !shown.empty() ? UIConfig::GetColorizedString(shown, *color) : shown);
        // The widest of the texts is kept for Reach, so that it need not measure the name anew.
        _nameWidth = std::max(
            _nameWidth, Engine::LayoutUtility::GetPreferredSize(text->GetRectTransform(), Engine::Axis::Horizontal));
    }
}

void CharacterStatus::ShowNickname(bool isShown) {
    _nicknameCanvasGroup->alpha = isShown ? 1.0f : 0.0f;
}

// The name can have its alpha and still not count: the status must be active, and its sign must
// have got room and not be faint.
bool CharacterStatus::IsNameShown() const {
    return _isActive && _nicknameCanvasGroup->alpha > 0 && sign.HasRoom() && !sign.IsFaint();
}

// Bounds the parts that are visible now, in the coordinates of their anchored positions. The name
// is left to the caller, who can ask for the reach with and without it before deciding whether to
// show it.
Engine::Rect CharacterStatus::Reach(bool hasName) const {
    Engine::Vector2 min, max;
    const auto add = [&](Engine::Vector2 middle, Engine::Vector2 size) {
        // Widens the rectangle to take in a part given by its middle. A part at 0, 20 of size 60
        // by 10 needs x from -30 to 30 and y from 15 to 25.
        min = {std::min(min.x, middle.x - size.x / 2), std::min(min.y, middle.y - size.y / 2)};
        max = {std::max(max.x, middle.x + size.x / 2), std::max(max.y, middle.y + size.y / 2)};
    };
    const auto addPart = [&](const Engine::RectTransform& part, float width) {
        add(part.AnchoredPosition(), {width, part.Size().y});
    };
    if (_healthBarFadeGroup->Enabled())
        addPart(*_healthBarFadeGroup->GetComponent<Engine::RectTransform>(),
                _healthBarBack->GetRectTransform().Size().x * _healthBarFadeGroup->GetTransform().LocalScale().x);
    if (hasName)
        addPart(*_nicknameCanvasGroup->GetComponent<Engine::RectTransform>(), _nameWidth);
    if (_buffCustomCanvasGroup->Enabled())
        addPart(*_buffCustomCanvasGroup->GetComponent<Engine::RectTransform>(),
                _buffElements.front()->RectTransform().Size().x * static_cast<float>(_maxBuffsCountVisible));
    if (_ultimateIndicator && _ultimateIndicator->IsActiveSelf())
        addPart(_ultimateIndicator->GetRectTransform(), _ultimateIndicator->GetRectTransform().Size().x);
    if (_offScreenPointerCanvasGroup->alpha > 0)
        add({}, _offScreenPointerCanvasGroup->GetComponent<Engine::RectTransform>()->Size());
    if (ShowingChatIcon) {
        const Engine::RectTransform &icon = _heroEmotionIcon->GetRectTransform(),
                                    &name = _heroEmotionLabel->GetRectTransform();
        // Taken at full growth from the start, so the reach does not change while the icon is
        // still growing. The label's position is relative to the icon, hence it is scaled too.
        add(icon.AnchoredPosition(), icon.Size() * _scale);
        add(icon.AnchoredPosition() + name.AnchoredPosition() * _scale,
            {Engine::LayoutUtility::GetPreferredSize(name, Engine::Axis::Horizontal) * _scale, name.Size().y * _scale});
    }
    return Engine::Rect::FromCorners(min, max);
}

void CharacterStatus::ShowPointer(bool isShown) {
    _isPointerWanted = isShown;
    RefreshPointer();
}

// Combines the stored wish with Injured, which suppresses the pointer without forgetting the wish.
// A change of Injured takes effect only when this runs again.
void CharacterStatus::RefreshPointer() const {
    _offScreenPointerCanvasGroup->alpha = _isPointerWanted && !Injured ? 1.0f : 0.0f;
}

void CharacterStatus::ShowHealth(bool isShown, bool immediately) {
    _healthBarFadeGroup->SetShown(isShown, FadeUnless(immediately));
}

// 250 points give a width of 40; from 1500 points on, the bar stays at 240. The fills keep
// absolute sizes, so UpdateHealth has to follow: a half fill on a width of 100 is stored as -50,
// which on a width of 200 would read as 0.75.
void CharacterStatus::UpdateHealthBarSize(int maxHealth) {
    constexpr float widthPerPoint = 0.16f, widest = 240; // for bosses, and where everybody has many times the health
    _healthBarBack->GetRectTransform().SetSizeWithCurrentAnchors(
        Engine::Axis::Horizontal, std::min(static_cast<float>(maxHealth) * widthPerPoint, widest));
}

// The fillings are stretched over the background and cut off at the right.
void CharacterStatus::SetFillAmount(const Engine::UIImage& fill, float amount) const {
    Engine::RectTransform& rectangle = fill.GetRectTransform();
    // The size delta is what the fill lacks against the background: 0.75 of a width of 80 is
    // stored as -20, and GetFillAmount turns that back into 1 - 20 / 80.
    rectangle.SetSizeDelta({(amount - 1) * _healthBarBack->GetRectTransform().Size().x, rectangle.SizeDelta().y});
}

float CharacterStatus::GetFillAmount(const Engine::UIImage& fill) const {
    return 1 + fill.GetRectTransform().SizeDelta().x / _healthBarBack->GetRectTransform().Size().x;
}

// During a loss animation only the main fill moves here, and the secondary one is left to the
// routine. Otherwise both are kept equal, so no loss is seen.
void CharacterStatus::UpdateHealth(float share) {
    SetFillAmount(*_healthBarFill, share);
    // Also after the bar of another character, which may have been far longer.
    if (!_shrinking)
        _healthBarSecondaryFill->GetRectTransform().SetSizeDelta(_healthBarFill->GetRectTransform().SizeDelta());
}

// Starts the loss animation only for damage dealt by the local player, to a character drawn as an
// enemy or as an ally in zombie mode. While one is running, another hit starts nothing; the
// routine reads the main fill in each frame and picks up the change once UpdateHealth has moved
// it.
void CharacterStatus::Health_onValueChanged(const Health::ChangeInfo& change) {
    if (change.increased ||
        !CharacterRelationsTypeExtension::AreOnePlayer(change.impactDealer.character.Get(),
                                                       BattleManager::Instance()->LocalCharacter()) ||
        (_drawMode != DrawMode::Enemy && _drawMode != DrawMode::AllyInZombieMode) || _shrinking || !_isActive ||
        !IsActiveAndEnabled())
        return;
    const auto max = static_cast<float>(_owner->Health()->GetMaxValue());
    const float share = static_cast<float>(_owner->Health()->GetValue()) / max;
    SetFillAmount(*_healthBarFill, share);
    // The secondary fill starts where the health stood before the hit: with 120 of 200 left after
    // a loss of 50, it is 0.85 against 0.6. The clamp keeps it within the background.
    SetFillAmount(*_healthBarSecondaryFill, Mathf::Clamp01(static_cast<float>(change.delta) / max + share));
    _shrinking = StartRoutine(ShrinkSecondaryFill());
}

Engine::Routine CharacterStatus::ShrinkSecondaryFill() {
    co_await Engine::Seconds(_healthbarUpdateDelay);
    while (GetFillAmount(*_healthBarSecondaryFill) > GetFillAmount(*_healthBarFill)) {
        // The speed is in hundredths of the bar per frame, not per second. At 2, a loss of 0.25
        // takes 13 frames. It has to be above zero for the loop to end.
        SetFillAmount(*_healthBarSecondaryFill,
                      GetFillAmount(*_healthBarSecondaryFill) - static_cast<float>(_healthbarUpdateSpeed) / 100);
        co_await Engine::NextFrame();
    }
    // The last step may have gone below the main fill, as it is not bounded in the loop.
    SetFillAmount(*_healthBarSecondaryFill, GetFillAmount(*_healthBarFill));
}

// The override wins over the normal colour, which stays stored meanwhile. So SetHealthBarColor can
// be called during a second breath without being seen, and its colour appears when the breath
// ends.
void CharacterStatus::PaintHealthBar() const {
    const Engine::Color color = _healthBarColorOverride.value_or(_healthBarColor);
    _healthBarFill->SetColor(color);
    // The background takes the colour but keeps the alpha read in Awake.
    _healthBarBack->SetColor({color.r, color.g, color.b, _backAlpha});
}

void CharacterStatus::SetHealthBarColor(const Engine::Color& color) {
    _healthBarColor = color;
    PaintHealthBar();
}

void CharacterStatus::SetPointerColor(const Engine::Color& color) const {
    for (Engine::UIImage* arrow :
         _offScreenPointerCanvasGroup->GetSceneObject().GetComponentsInChildren<Engine::UIImage>(true))
        arrow->SetColor(color);
}

void CharacterStatus::ProcessSecondBreath(bool isActive) {
    _healthBarColorOverride = isActive ? std::optional(UIConfig::Instance().secondBreathHealthColor) : std::nullopt;
    PaintHealthBar();
}

// Clears what belonged to the life before. The status stays hidden until SetActive is called with
// true again.
void CharacterStatus::OnRevive() {
    emotionId = {};
    SetActive(false);
    _gradient->ResetAll(true);
    ProcessSecondBreath(false);
}

void CharacterStatus::ShowHeroEmotionIcon(Engine::Sprite* icon, const Engine::Color& color, std::string name,
                                          float seconds) {
    _heroEmotionIcon->SetSprite(icon);
    _heroEmotionLabel->SetText(std::move(name));
    _heroEmotionIcon->SetColor(color);
    // Two clocks run from here: _timer drives the growth of the icon, and _timeTillOff decides
    // when it goes.
    _timer = 0;
    _timeToShow = std::min(_timeToShow, seconds);
    ShowingChatIcon = true;
    _timeTillOff = Engine::Time::Now() + seconds;
}

void CharacterStatus::OnUpdateEvent() {
    // Comes before the time check below, so an icon whose time runs out in this frame is hidden in
    // the next one.
    _heroEmotionIconCustomCanvasGroup->SetShown(ShowingChatIcon);
    if (ShowingChatIcon) {
        _timer = std::min(_timer + Engine::Time::DeltaTime(), _timeToShow);
        // Growth goes from 1 to _scale along the curve: with a scale of 1.5, a curve value of 0.5
        // gives 1.25 times the starting scale. The timer is held at _timeToShow, so the icon then
        // keeps the curve's last value.
        const float grown = Mathf::Lerp(1, _scale, _showCurve.Evaluate(_timer / _timeToShow));
        _heroEmotionIcon->GetTransform().SetLocalScale({_startScale.x * grown, _startScale.y * grown, 0});
        ShowingChatIcon = Engine::Time::Now() < _timeTillOff;
    }
}

// Needs Follow first, as it reads the owner. Whether the state may be known at all is for the
// caller to say.
void CharacterStatus::UpdateUltimateIcon(bool isKnown) {
    if (!_ultimateIndicator)
        return;
    const AbstractAbility* ability = CharacterLogic::AbilityLogic::UltimateOf(*_owner);
    // The progress is a float, so slightly less than 1 already counts as full.
    _ultimateIndicator->SetObjectActive(isKnown && ability && ability->syncData.ultimateProgress >= 0.999f);
    _ultimateIndicator->SetColor(_drawMode == DrawMode::Enemy ? _enemyUltimateColor : _allyUltimateColor);
}

// The index is the number of a buff family. A buff is left out if it has no symbol, if its family
// is hidden by the settings, or if it has a HideInUI relation to a family that is active at the
// moment.
bool CharacterStatus::IsBuffShown(std::size_t index) const {
    const BuffsLogic& buffs = *_owner->buffLogic;
    const auto family = static_cast<BuffData::Family>(index);
    const BuffsLogic::Buff* buff = buffs.GetBuff(family);
    if (!buff || !buff->data || buff->data->visuals.symbol == BuffData::BuffSymbol::None)
        return false;
    const BuffFamilyData* settings = BuffsConfig::Instance().GetBuffFamily(family);
    if (settings && settings->hideInUI)
        return false;
    return std::ranges::none_of(buff->data->buffRelations, [&](const BuffRelation& relation) {
        return relation.action == BuffRelation::Action::HideInUI && buffs.HasActiveBuff(relation.family);
    });
}

void CharacterStatus::UpdateBuffIcons(bool isShown) {
    if (!isShown) {
        _buffCustomCanvasGroup->Hide(Fade::None);
        return;
    }
    std::size_t count = 0;
    // Goes in the order of the families and stops when the icons run out, so with too many buffs
    // it is the later families that are not shown.
    for (std::size_t i = 0; i < BuffsLogic::FamiliesCount && count < _buffElements.size(); ++i) {
        // For a dead character nothing is counted, so the whole group ends up hidden below.
        if (_owner->Health()->IsDead || !IsBuffShown(i))
            continue;
        const BuffsLogic::Buff& buff = *_owner->buffLogic->GetBuff(static_cast<BuffData::Family>(i));
        BuffIconsElement& icon = *_buffElements[count++];
        icon.SetIconVisuals(buff.data->visuals.symbol != BuffData::BuffSymbol::Buff, buff.data->visuals.color);
        // The share of the time passed since the last application: applied at 10 and ending at 20,
        // it is 0.4 at 14. Applying the buff again moves the start, and the icon begins anew.
        icon.UpdateIcon((Vexnet::NetworkEnviroment::Now() - buff.lastApplyTime) / (buff.endTime - buff.lastApplyTime));
    }
    LayoutBuffIcons(count);
    for (std::size_t i = count; i < _buffElements.size(); ++i)
        _buffElements[i]->UpdateIcon(1);
    _buffCustomCanvasGroup->SetShown(count > 0);
}

void CharacterStatus::LayoutBuffIcons(std::size_t count) const {
    // Without this, count - 1 would wrap round to a huge value, as the type is unsigned.
    if (count == 0)
        return;
    const float pitch = _buffElements.front()->RectTransform().Size().x + _buffSpacing;
    // Centres the row on the group: three icons at a pitch of 30 stand at -30, 0 and 30, and two
    // at -15 and 15.
    float x = -pitch * static_cast<float>(count - 1) / 2;
    for (std::size_t i = 0; i < count; ++i)
        if (_buffElements[i]->Enabled()) {
            _buffElements[i]->RectTransform().SetAnchoredPosition({x, 0});
            x += pitch;
        }
}

void CharacterStatus::SetRotation(float degrees) {
    // Turns only the pointer; the emotion icon stays upright and merely changes its place. The
    // comparison is exact, so the icon moves over only for a value of 180 itself: a place of 10,
    // 50 then becomes -14, -70.
    _offScreenPointerCanvasGroup->GetTransform().SetLocalRotation(Engine::Quaternion::Euler(0, 0, degrees));
    // What he says stands towards the middle.
    _heroEmotionIcon->GetRectTransform().SetAnchoredPosition(degrees == 180 ? -_emotionPlace * 1.4f : _emotionPlace);
}

} // namespace Game::UI::GameScreenComponents
