/*
 * Shows the heroes of the account's loadouts on a rendered turntable and turns it by swipes, taps
 * and SnapTo. Targets and angles count positions on the table, where _firstPreset stands at
 * position 0, while the account and the events speak of loadouts; PresetAt and PositionOf convert
 * between them. A swipe moves the table and the target, but the account's active loadout changes
 * only when SnapPresets runs. Init must come before the other calls, because it makes the capture
 * wrapper that they use.
 */
#include "ui/loadout/PresetsCircleView.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "progression/PlayerProgressionConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/HeroLook.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/preview/RenderSceneInteractions.h"
#include "ui/preview/TouchInputRegion.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

namespace Game::UI {

REFLECT(PresetsCircleView, Engine::Component, FIELD(_heroView), FIELD(_touchInputRegion), FIELD(_heroPresetsMoveCurve),
        FIELD(_presetChangeAudioPlayer))

namespace {

constexpr float snapTime = 0.5f; // seconds

// Skin and hat are stored by hero, abilities and weapon by loadout, so two loadouts with the same
// hero look alike except for what he carries.
RenderCharacterDisplayData HeroOf(const AccountPreset& preset) {
    const Account& account = Account::Instance();
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = account.GetSelectedHeroSkin(preset.heroId);
    hero.character.hatId = account.GetSelectedHeroHat(preset.heroId);
    hero.character.firstAbilityId = preset.firstAbilityId;
    hero.character.secondAbilityId = preset.secondAbilityId;
    GiveWeapon(hero, preset.primaryWeaponId);
    hero.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    hero.options.weaponDisplayFallback = RenderCharacterDisplayOptions::EWeaponDisplayType::Primary;
    return hero;
}

} // namespace

void PresetsCircleView::Init() {
    _heroRenderCaptureWrapper = std::make_unique<DynamicCharactersRenderCaptureWrapper>(_heroView);
    _touchInputRegion->onClick = [this](const Engine::Vector2& place) {
        OnHeroClick(place);
    };
    _touchInputRegion->onDrag.Add(this, &PresetsCircleView::OnPresetsDrag);
    _touchInputRegion->onPointerDown.Add(this, &PresetsCircleView::OnPointerDown);
    _touchInputRegion->onPointerUp.Add(this, &PresetsCircleView::OnPointerUp);
}

void PresetsCircleView::Enable() {
    _isEnabled = true;
    InitPresets(false);
}

void PresetsCircleView::Disable() {
    _isEnabled = false;
    _snap.Stop();
    _isBusy = false;
    // With no heroes Count() is 0, so a release or a tap that still arrives starts no snap.
    _shown.clear();
    // The start screen shows its one hero in the same place.
    if (_turntable)
        _turntable->SetCircleAngle(0);
    _heroRenderCaptureWrapper->Release();
}

void PresetsCircleView::UpdateView() {
    _heroRenderCaptureWrapper->RequestDynamicRender();
}

void PresetsCircleView::OnAccountChanged() {
    if (_isEnabled)
        InitPresets(true);
}

void PresetsCircleView::InitPresets(bool onlyIfChanged) {
    const Account& account = Account::Instance();
    const int count = static_cast<int>(account.Presets().size());
    // If the account has switched to another loadout than the one in front, the table is rebuilt
    // around it, but not under the player's finger.
    const bool isChosen = _touchInputRegion->IsHeld() || Preset() == account.ActivePreset(); // whoever swipes chooses
    const bool staysInPlace = onlyIfChanged && count == Count() && isChosen;
    // With 5 loadouts and number 3 active, a rebuilt table holds 3, 4, 0, 1, 2 at its positions 0
    // to 4.
    const int first = staysInPlace ? _firstPreset : account.ActivePreset();
    std::vector<RenderCharacterDisplayData> heroes;
    for (int i = 0; i < count; ++i)
        heroes.push_back(HeroOf(account.GetPreset((first + i) % count)));
    const RenderSceneParams scene = RenderSceneParams::WithPlayersFlag();
    // An account change that alters neither the heroes nor the scene needs no new scene.
    if (staysInPlace && heroes == _shown && scene == _scene)
        return;
    _scene = scene;
    _firstPreset = first;
    _shown = std::move(heroes);
    if (_shown.empty())
        return;
    const Engine::Vector2 size = _heroView->GetRectTransform().Size();
    _heroRenderCaptureWrapper->PrepareDynamicScene(ERenderSceneType::Dynamic_MainMenu, _shown, static_cast<int>(size.x),
                                                   static_cast<int>(size.y), _scene);
    _turntable = RenderCaptureManager::Instance()->GetSceneInteractionsController<RenderSceneInteractionsMainMenu>(
        ERenderSceneType::Dynamic_MainMenu);
    // A rebuilt table has the active loadout at position 0, so target and angle return there. One
    // that stays in place keeps its target, and a running snap goes on.
    if (!staysInPlace) {
        _snap.Stop();
        _isBusy = false;
        _snapTarget = _pressedAt = 0;
        if (_turntable)
            _turntable->SetCircleAngle(0);
    }
    // Raised directly and not by SetSnapTarget, since the same position may now stand for another
    // loadout.
    OnActivePresetChanged.Raise(Preset());
}

float PresetsCircleView::CircleAngle() const {
    return _turntable ? _turntable->CircleAngle() : 0;
}

void PresetsCircleView::SetSnapTarget(int position) {
    if (position == std::exchange(_snapTarget, position))
        return;
    OnActivePresetChanged.Raise(Preset());
}

// A loadout that is in front already or doesn't exist is ignored. If loadout 3 of 5 is at position
// 0, loadout 1 is at (1 - 3 + 5) % 5 = 3.
void PresetsCircleView::SnapTo(int preset) {
    if (preset == Preset() || preset < 0 || preset >= Count())
        return;
    SetSnapTarget(PositionOf(preset));
    StartSnap(-1);
}

void PresetsCircleView::StartSnap(int from) {
    _snap.Stop();
    _snap = StartRoutine(SnapPresets(from));
}

bool PresetsCircleView::IsLocked(int position) const {
    return PresetAt(position) + 1 == Count() && !PlayerProgressionConfig::Instance().IsLastPresetAvailable();
}

// Only the last loadout can be locked, so one step further is enough. A tap gives the position it
// started from: of 4 loadouts, going left from 0 meets 3 and ends at 2, going right from 2 meets 3
// and ends at 0. Without one (-1) the angle decides: with the locked hero at 270 degrees, a table
// at 260 goes back and one at 280 goes on.
int PresetsCircleView::SkipLocked(int position, int from) const {
    if (!IsLocked(position) || Count() < 2)
        return position;
    const bool goesBack = from >= 0 ? PresetAt(from) == 0 : CircleAngle() < AngleOf(position);
    return (position + (goesBack ? Count() - 1 : 1)) % Count();
}

// The shorter way round.
Engine::Routine PresetsCircleView::SnapPresets(int from) {
    // A stopped routine never reaches the line that clears this, so those who stop it without
    // starting another clear it themselves.
    _isBusy = true;
    SetSnapTarget(SkipLocked(_snapTarget, from));
    const float start = CircleAngle();
    float end = AngleOf(_snapTarget);
    // From 270 to 0 degrees the table turns on to 360, and from 0 to 270 it turns back to -90, a
    // quarter turn each.
    if (end - start > 180)
        end -= 360;
    else if (start - end > 180)
        end += 360;
    _presetChangeAudioPlayer->Stop();
    _presetChangeAudioPlayer->Play();
    // Set before the turn, so a press that interrupts the animation doesn't lose the choice.
    Account::Instance().SetActivePreset(Preset());
    co_await Tween(snapTime, TweenClock::Unscaled, [this, start, end](float share) {
        if (_turntable)
            _turntable->SetCircleAngle(Engine::Mathf::Lerp(start, end, _heroPresetsMoveCurve.Evaluate(share)));
    });
    _isBusy = false;
}

void PresetsCircleView::OnPresetsDrag(const Engine::Vector2& delta) {
    // Negative, because the angle falls as the finger moves right: 50 pixels are -10 degrees.
    constexpr float pixelsPerDegree = -5;
    if (!_turntable || Count() == 0)
        return;
    const float angle = CircleAngle() + delta.x / pixelsPerDegree;
    _turntable->SetCircleAngle(angle);
    const float half = 180.0f / static_cast<float>(Count());
    // Each hero owns half a step to both sides. With 4 heroes 50 degrees is past 45 and gives
    // position 1; 350 is past 315, so the loop ends at 4, which the remainder turns into position
    // 0.
    int nearest = 0;
    while (nearest < Count() && AngleOf(nearest) + half <= angle)
        ++nearest;
    SetSnapTarget(nearest % Count());
}

void PresetsCircleView::OnPointerDown() {
    _snap.Stop();
    _isBusy = false;
    _pressedAt = _snapTarget;
}

void PresetsCircleView::OnPointerUp() {
    // Needed after a press without a swipe too, as OnPointerDown has stopped the table wherever it
    // was.
    if (Count() > 0)
        StartSnap(-1);
}

void PresetsCircleView::OnHeroClick(const Engine::Vector2& place) {
    if (Count() == 0)
        return;
    const float width = _touchInputRegion->GetRectTransform().Size().x;
    // The outer quarters turn by one, the middle half opens: at a width of 400, below 100 is left
    // and above 300 is right.
    const int step = place.x < width * 0.25f ? -1 : place.x > width * 0.75f ? 1 : 0;
    // Its press has held the table, which may still have been on its way.
    SetSnapTarget((_pressedAt + step + Count()) % Count());
    // The table may stand anywhere between two heroes, so the pressed position and not the angle
    // tells SkipLocked the direction.
    StartSnap(_pressedAt);
    if (step == 0 && !UIManager::Instance()->IsBusy())
        OnPresetClicked.Raise();
}

} // namespace Game::UI
