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
    const Engine::Vector2 wanted = isOutOfView ? InitalPivot : Engine::Vector2{0.5f, 0.5f};
    const float share = Engine::Mathf::Clamp01(Engine::Time::UnscaledDeltaTime() * speed);
    _root->SetPivot(_root->Pivot() + (wanted - _root->Pivot()) * share);
}

void AbstractCompassPointer::Initialize(const Engine::Camera& camera, const Engine::RectTransform& canvas,
                                        const Engine::RectTransform& root) {
    if (currentCamera)
        return;
    currentCamera = &camera;
    canvasRect = &canvas;
    compassRoot = &root;
    InitializeIndicators();
}

bool AbstractCompassPointer::Indicator::Leave() {
    GameScreen::Instance()->Signs()->Ask(sign, *_root, {});
    return false;
}

bool AbstractCompassPointer::ApplyPosition(Indicator& indicator, const Engine::Vector3& position, SignRoom::Worth worth,
                                           const Character* owner) const {
    using Icons = OnScreenIconsPositionHelper;
    using enum SignRoom::Side;
    // Below, too, where the score stands above it: one has to see where to go. Beside whoever stands before what lies
    // there, or he would seem to have it.
    static constexpr SignRoom::Spot over[] = {{Here, {0, 70}}, {Here, {0, -120}}, {Here, {150, 0}}, {Here, {-150, 0}}},
                                    lying[] = {{Here, {0, 12}}, {Here, {90, 0}}, {Here, {-90, 0}}, {Here, {0, -120}}},
                                    onHead[] = {{Above, {0, 20}}, {Right, {0, -20}}, {Left, {0, -20}}};
    constexpr float besideIt = 130;
    const Engine::Rect canvas = canvasRect->GetRect();
    Icons::OnScreenPositionInfo info =
        Icons::GetOnScreenPositionInfo(position, {}, Icons::CameraData(*currentCamera), canvas, *compassRoot);
    const Engine::Vector2 place = Icons::GetIconCanvasPosition(info, canvas);
    const Engine::Rect body = owner ? GameScreen::Instance()->Signs()->Outline(*owner) : Engine::Rect();
    // Whoever is seen at the very edge has it at his head, too.
    if (body.width > 0 && std::abs(body.Center().x) < canvas.width / 2 && body.Max().y < canvas.height / 2)
        info.outOfView = false;
    Engine::Vector2 aside = (body.width > 0 ? body.Center() : place) - indicator.sign.Place().Center();
    const bool isLying = !owner && worth == SignRoom::Worth::Goal;
    if (isLying && std::abs(aside.x) < besideIt && std::abs(aside.y) < std::abs(aside.x))
        aside = {0, -1}; // to the ground, or whoever stands there would seem to have it
    indicator.isPointing = info.outOfView || indicator.sign.IsAside();
    const Engine::Vector2 way = info.outOfView ? place : aside;
    indicator.Root()->GetTransform().SetLocalRotation(
        Engine::Quaternion::Euler(0, 0, std::atan2(way.y, way.x) * Engine::Mathf::RadToDeg - 90));
    if (indicator._arrow)
        indicator._arrow->SetObjectActive(indicator.isPointing);
    // Beyond the mark, whichever way it points; what stands over somebody needs to fit there.
    const float arrow = info.outOfView ? 14 : indicator.isPointing && body.width <= 0 ? 36 : 0;
    const Engine::Vector2 size = indicator.Root()->Size() + Engine::Vector2{arrow, arrow};
    constexpr float tip = 12;
    const Engine::Vector2 end = info.outOfView ? way.Normalized() * (size.x / 2 + tip) : Engine::Vector2();
    GameScreen::Instance()->Signs()->Ask(
        indicator.sign, *indicator.Root(),
        {.worth = worth,
         .place = place,
         .reach = Engine::Rect::FromCorners({std::min(-size.x / 2, end.x), std::min(-size.y / 2, end.y)},
                                            {std::max(size.x / 2, end.x), std::max(size.y / 2, end.y)}),
         .spots = info.outOfView   ? SignRoom::AtEdge(info.angle)
                  : body.width > 0 ? SignRoom::Spots(onHead)
                  : isLying        ? SignRoom::Spots(lying)
                                   : over,
         .subject = body.width > 0 ? body : Engine::Rect{place.x, place.y, 0, 0},
         .isNeeded = worth <= SignRoom::Worth::Objective,
         .owner = owner});
    return info.outOfView;
}

void PriorityTargetCompassPointer::ManualUpdate(Character* target) {
    const BattleManager* battle = BattleManager::Instance();
    const auto* logic = battle ? dynamic_cast<const TeamDeathmatchGameLogic*>(battle->GameLogic()) : nullptr;
    const Character* hunted = nullptr;
    if (logic && target && target->BattleEntity())
        hunted = target->Team() == TeamId::SWAT ? logic->SwatPriorityTargetCharacter()
                                                : logic->GangPriorityTargetCharacter();
    PriorityTargetIndicator& indicator = _priorityTargetIndicator;
    const bool isShown = hunted && !hunted->buffLogic->HasActiveBuff(BuffData::Family::Invisibility);
    indicator.SetActive(isShown);
    if (!isShown)
        return;
    ApplyPosition(indicator, hunted->WorldPosition(), SignRoom::Worth::Goal, hunted);
    indicator._iconRoot->GetTransform().SetRotation({});
    indicator._mainCanvasGroup->Show(Fade::None);
}

// A phone's camera would hide a sign at the very edge.
void Compass::Init() {
    const Engine::Rect safe = SafeAreaUIScaler::GetSafeArea();
    const auto width = static_cast<float>(Engine::Device::Info().screenWidth);
    _compasRoot->SetAnchors(_compasRoot->AnchorMin() + Engine::Vector2{safe.x / width, 0},
                            _compasRoot->AnchorMax() - Engine::Vector2{1 - safe.Max().x / width, 0});
}

void Compass::LateUpdateComponent(Character* target, bool immediately) {
    const BattleManager* battle = BattleManager::Instance();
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
    if (const AbstractCompassPointer* own = EventDisplays::Find(mission, &EventDisplays::_compassPointerTemplate))
        return own;
    return GameplayUIConfig::Instance().CompassPointers().GetCompassPointerTemplate(mission);
}

void Compass::Initialize(AbstractCompassPointer& pointer) {
    pointer.Initialize(Camera(), CanvasRectTransform(), *_compasRoot);
}

void Compass::Drive(AbstractCompassPointer& pointer, Character* target, bool) {
    pointer.ManualUpdate(target);
}

} // namespace Game::UI::GameScreenComponents
