/*
 * Leads the player to what matters in a mode. Compass picks a pointer for the mission, gives it
 * camera, canvas and bounds, and passes the watched hero on to it; it also hides all marks when
 * they would be in the way. A pointer projects a place in the world onto the canvas, turns its
 * mark and asks the shared SignRoom for a spot. What the room decided is read back from the sign
 * at the next call, so Initialize has to come before the first ApplyPosition, and ApplyPosition
 * has to be repeated.
 */
#include "ui/battle/displays/Compass.h"

#include "abilities/buffs/BuffsLogic.h"
#include "battle/BattleEntity.h"
#include "battle/BattleUIHelper.h"
#include "battle/rules/TeamDeathmatchGameLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "core/settings/LocalSettings.h"
#include "engine/device/Device.h"
#include "engine/graphics/SceneView.h"
#include "engine/math/Mathf.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/HeroEmotionsWheelComponent.h"
#include "ui/battle/OnScreenIconsPositionHelper.h"
#include "ui/battle/buttons/ActionButton.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/battle/displays/EventDisplays.h"
#include "ui/battle/displays/GameplayUIConfig.h"
#include "ui/battle/displays/InGameInfo.h"
#include "ui/battle/icons/CharactersIcons.h"
#include "ui/battle/log/BattleLog.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/layout/ScreenScalers.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Game::UI::GameScreenComponents {

REFLECT(AbstractCompassPointer::Indicator, Engine::NoBase, FIELD(_root), FIELD(_arrow, Engine::MayBeMissing))
REFLECT(AbstractCompassPointer, Engine::Component)
REFLECT(PriorityTargetCompassPointer::PriorityTargetIndicator, AbstractCompassPointer::Indicator,
        FIELD(_mainCanvasGroup), FIELD(_iconRoot))
REFLECT(PriorityTargetCompassPointer, AbstractCompassPointer, FIELD(_priorityTargetIndicator))
REFLECT(Compass, GameScreenComponent, FIELD(_compasRoot), FIELD(_marks))

void AbstractCompassPointer::Indicator::EasePivot(bool isOutOfView, float speed) const {
    // InitalPivot is taken in Init, which has to run before this.
    const Engine::Vector2 wanted = isOutOfView ? InitalPivot : Engine::Vector2{0.5f, 0.5f};
    // At a speed of 10, a frame of 0.016 s covers 0.16 of what is left. Unscaled time keeps it
    // moving while the game's time is slowed, and the clamp prevents overshooting.
    const float share = Engine::Mathf::Clamp01(Engine::Time::UnscaledDeltaTime() * speed);
    _root->SetPivot(_root->Pivot() + (wanted - _root->Pivot()) * share);
}

void AbstractCompassPointer::Initialize(const Engine::Camera& camera, const Engine::RectTransform& canvas,
                                        const Engine::RectTransform& root) {
    // Only the first call counts; later ones keep the first camera and don't set up the indicators
    // again.
    if (currentCamera)
        return;
    // The addresses are kept, so all three objects have to outlive the pointer. They are set
    // before InitializeIndicators, as an override may need them.
    currentCamera = &camera;
    canvasRect = &canvas;
    compassRoot = &root;
    InitializeIndicators();
}

bool AbstractCompassPointer::Indicator::Leave() {
    GameScreen::Instance()->Signs()->Ask(sign, *_root, {});
    return false;
}

using Icons = OnScreenIconsPositionHelper;

namespace {

// From a mark to what it is about, as others may stand there.
Engine::Vector2 WayFrom(const SignRoom::Sign& mark, Engine::Vector2 subject, bool isLying) {
    constexpr float besideIt = 130;
    const Engine::Vector2 way = subject - mark.Place().Center();
    // A way of (100, 20) is beside: nearer than 130 and more sideways than up or down. For
    // something lying, the arrow then points straight down. (200, 20) is too far off and (100,
    // 150) too steep, so both keep their true way.
    const bool isBeside = std::abs(way.x) < besideIt && std::abs(way.y) < std::abs(way.x);
    // To the ground, or whoever stands there would seem to have it.
    return isLying && isBeside ? Engine::Vector2{0, -1} : way;
}

SignRoom::Spots SpotsFor(const Icons::OnScreenPositionInfo& info, bool isOnHead, bool isLying) {
    using enum SignRoom::Side;
    // Below, too, where the score stands above it: one has to see where to go. Beside whoever stands before what lies
    // there, or he would seem to have it.
    static constexpr SignRoom::Spot over[] = {{Here, {0, 70}}, {Here, {0, -120}}, {Here, {150, 0}}, {Here, {-150, 0}}},
                                    lying[] = {{Here, {0, 12}}, {Here, {90, 0}}, {Here, {-90, 0}}, {Here, {0, -120}}},
                                    onHead[] = {{Above, {0, 20}}, {Right, {0, -20}}, {Left, {0, -20}}};
    // Being out of view comes first, so the edge wins even for somebody with an outline.
    if (info.outOfView)
        return SignRoom::AtEdge(info.angle);
    if (isOnHead)
        return onHead;
    return isLying ? SignRoom::Spots(lying) : over;
}

// What a mark covers with its arrow, which lies beyond it, whichever way it points.
Engine::Rect ReachOf(Engine::Vector2 mark, float arrow, Engine::Vector2 tip) {
    // A mark of 40 by 40 with an arrow of 14 has halves of 27. With its tip at (39, 0), the box
    // runs from (-27, -27) to (39, 27). A tip of (0, 0) changes nothing.
    const Engine::Vector2 half = (mark + Engine::Vector2{arrow, arrow}) / 2;
    return Engine::Rect::FromCorners({std::min(-half.x, tip.x), std::min(-half.y, tip.y)},
                                     {std::max(half.x, tip.x), std::max(half.y, tip.y)});
}

} // namespace

void AbstractCompassPointer::Indicator::PointTo(Engine::Vector2 way) const {
    // atan2 counts from the right, while the mark points up when unturned, hence the 90 taken off:
    // up (0, 1) gives 0, right (1, 0) gives -90.
    _root->GetTransform().SetLocalRotation(
        Engine::Quaternion::Euler(0, 0, std::atan2(way.y, way.x) * Engine::Mathf::RadToDeg - 90));
    // The caller has to set isPointing first, as ApplyPosition does.
    if (_arrow)
        _arrow->SetObjectActive(isPointing);
}

bool AbstractCompassPointer::ApplyPosition(Indicator& indicator, const Engine::Vector3& position, SignRoom::Worth worth,
                                           const Character* owner) const {
    SignRoom& room = *GameScreen::Instance()->Signs();
    const Engine::Rect canvas = canvasRect->GetRect();
    Icons::OnScreenPositionInfo info =
        Icons::GetOnScreenPositionInfo(position, {}, Icons::CameraData(*currentCamera), canvas, *compassRoot);
    const Engine::Vector2 place = Icons::GetIconCanvasPosition(info, canvas);
    // Without an owner, or with an outline of no width, the mark is about the bare place. A goal
    // without an owner counts as lying on the ground.
    const Engine::Rect body = owner ? room.Outline(*owner) : Engine::Rect();
    const bool isOnHead = body.width > 0, isLying = !owner && worth == SignRoom::Worth::Goal;
    // Whoever is seen at the very edge has it at his head, too.
    if (isOnHead && std::abs(body.Center().x) < canvas.width / 2 && body.Max().y < canvas.height / 2)
        info.outOfView = false;
    // Out of view, the way runs from the middle of the canvas. In view, it starts where the mark
    // stands since the last request.
    const Engine::Vector2 way =
        info.outOfView ? place : WayFrom(indicator.sign, isOnHead ? body.Center() : place, isLying);
    // Whether the mark was pushed aside is known from earlier calls, since this one asks for room
    // only at its end.
    indicator.isPointing = info.outOfView || indicator.sign.IsAside();
    indicator.PointTo(way);
    // What stands over somebody needs to fit there.
    const float arrow = info.outOfView ? 14 : indicator.isPointing && !isOnHead ? 36 : 0;
    const Engine::Vector2 mark = indicator.Root()->Size();
    constexpr float beyond = 12;
    // For a mark 40 wide with an arrow of 14 that points right, this is (40 + 14) / 2 + 12 = 39
    // from its middle. In view it stays zero, and the reach is then even on all sides.
    const Engine::Vector2 tip = info.outOfView ? way.Normalized() * ((mark.x + arrow) / 2 + beyond) : Engine::Vector2();
    // isNeeded rests on the order of the Worth values: moving one across Objective changes which
    // marks are needed. Without an outline, the subject is a point of no size.
    room.Ask(indicator.sign, *indicator.Root(),
             {.worth = worth,
              .place = place,
              .reach = ReachOf(mark, arrow, tip),
              .spots = SpotsFor(info, isOnHead, isLying),
              .subject = isOnHead ? body : Engine::Rect{place.x, place.y, 0, 0},
              .isNeeded = worth <= SignRoom::Worth::Objective,
              .owner = owner});
    return info.outOfView;
}

void PriorityTargetCompassPointer::ManualUpdate(Character* target) {
    const BattleManager* battle = BattleManager::Instance();
    // Null in every other mode; hunted then stays null and the indicator is switched off.
    const auto* logic = battle ? dynamic_cast<const TeamDeathmatchGameLogic*>(battle->GameLogic()) : nullptr;
    const Character* hunted = nullptr;
    if (logic && target && target->BattleEntity())
        hunted = target->Team() == TeamId::SWAT ? logic->SwatPriorityTargetCharacter()
                                                : logic->GangPriorityTargetCharacter();
    PriorityTargetIndicator& indicator = _priorityTargetIndicator;
    // The null check has to come first. An invisible target gets no mark, which would give him
    // away.
    const bool isShown = hunted && !hunted->buffLogic->HasActiveBuff(BuffData::Family::Invisibility);
    indicator.SetActive(isShown);
    if (!isShown)
        return;
    ApplyPosition(indicator, hunted->WorldPosition(), SignRoom::Worth::Goal, hunted);
    // ApplyPosition has just turned the root, and the icon with it; this sets the icon upright
    // again and so has to come after it.
    indicator._iconRoot->GetTransform().SetRotation({});
    indicator._mainCanvasGroup->Show(Fade::None);
}

// A phone's camera would hide a sign at the very edge.
void Compass::Init() {
    const Engine::Rect safe = SafeAreaUIScaler::GetSafeArea();
    const auto width = static_cast<float>(Engine::Device::Info().screenWidth);
    // On a screen 2000 wide with a safe area from 100 to 1900, both anchors move inwards by 0.05.
    // They move from where they are, so a second call would narrow the root again. Only the sides
    // are changed.
    _compasRoot->SetAnchors(_compasRoot->AnchorMin() + Engine::Vector2{safe.x / width, 0},
                            _compasRoot->AnchorMax() - Engine::Vector2{1 - safe.Max().x / width, 0});
}

void Compass::LateUpdateComponent(Character* target, bool immediately) {
    const BattleManager* battle = BattleManager::Instance();
    // Returning before the base class is called leaves the pointer undriven after the end; with
    // more than one life, the marks stay as they last were.
    if (battle && battle->IsGameFinished) {
        if (battle->GameLogic()->HasOneLife()) // who is left no longer counts, and he reads how it ended
            _marks->Hide();
        return;
    }
    ModeDisplayHolder::LateUpdateComponent(target, immediately);
    // They would lie below what the fallen reads and chooses, and among the emotions' names. Who is out for good then
    // looks on.
    const bool isOut = battle && battle->BattleUIHelper().IsSelectingPreset() && !Screen().HasSeenHisEnd();
    _marks->SetShown(!isOut && !Screen().Emotions()->IsPicking(), FadeUnless(immediately));
}

const AbstractCompassPointer* Compass::FindTemplate(MissionType mission) const {
    // A template that belongs to an event takes precedence over the one that the general
    // configuration has for the mission.
    if (const AbstractCompassPointer* own = EventDisplays::Find(mission, &EventDisplays::_compassPointerTemplate))
        return own;
    return GameplayUIConfig::Instance().CompassPointers().GetCompassPointerTemplate(mission);
}

void Compass::Initialize(AbstractCompassPointer& pointer) {
    // The root is the one that Init narrows, so the marks keep clear of the screen's unsafe sides.
    pointer.Initialize(Camera(), CanvasRectTransform(), *_compasRoot);
}

void Compass::Drive(AbstractCompassPointer& pointer, Character* target, bool) {
    // The flag for an immediate update isn't passed on: a pointer can't tell such an update from
    // any other.
    pointer.ManualUpdate(target);
}

} // namespace Game::UI::GameScreenComponents
