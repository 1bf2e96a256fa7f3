#include "ui/battle/displays/Compass.h"

#include "abilities/buffs/BuffsLogic.h"
#include "battle/BattleEntity.h"
#include "battle/rules/TeamDeathmatchGameLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "engine/graphics/SceneView.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "ui/battle/OnScreenIconsPositionHelper.h"
#include "ui/battle/displays/EventDisplays.h"
#include "ui/battle/displays/GameplayUIConfig.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>
#include <cmath>

namespace Game::UI::GameScreenComponents {

REFLECT(AbstractCompassPointer::Indicator, Engine::NoBase, FIELD(_root))
REFLECT(AbstractCompassPointer, Engine::Component)
REFLECT(PriorityTargetCompassPointer::PriorityTargetIndicator, AbstractCompassPointer::Indicator,
        FIELD(_mainCanvasGroup), FIELD(_iconRoot))
REFLECT(PriorityTargetCompassPointer, AbstractCompassPointer, FIELD(_priorityTargetIndicator))
REFLECT(Compass, GameScreenComponent, FIELD(_compasRoot))

namespace {

// Marks at the edge of the canvas keep clear of the buttons at the lower right, and go on pointing the same way.
Engine::Vector2 ClearOfButtons(Engine::Vector2 place, const Engine::Rect& canvas) {
    constexpr Engine::Vector2 abilities{340, 150}, reloading{140, 245}; // from the corner, with half a mark
    for (const Engine::Vector2& buttons : {abilities, reloading}) {
        const Engine::Vector2 inner{canvas.width / 2 - buttons.x, canvas.height / 2 - buttons.y};
        if (inner.x > 0 && inner.y > 0 && place.x > inner.x && -place.y > inner.y)
            place = place * std::max(inner.x / place.x, inner.y / -place.y);
    }
    return place;
}

} // namespace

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

bool AbstractCompassPointer::ApplyPosition(const Indicator& indicator, const Engine::Vector3& position) {
    using Icons = OnScreenIconsPositionHelper;
    const Engine::Rect canvas = canvasRect->GetRect();
    const Icons::OnScreenPositionInfo info =
        Icons::GetOnScreenPositionInfo(position, {}, Icons::CameraData(*currentCamera), canvas, *compassRoot);
    const Engine::Vector2 place = Icons::GetIconCanvasPosition(info, canvas);
    indicator.Root()->SetAnchoredPosition(info.outOfView ? ClearOfButtons(place, canvas) : place);
    indicator.Root()->GetTransform().SetLocalRotation(
        Engine::Quaternion::Euler(0, 0, std::atan2(place.y, place.x) * Engine::Mathf::RadToDeg - 90));
    return info.outOfView;
}

void PriorityTargetCompassPointer::ManualUpdate(Character* target) {
    const BattleManager* battle = BattleManager::Instance();
    const auto* logic = battle ? dynamic_cast<const TeamDeathmatchGameLogic*>(battle->GameLogic()) : nullptr;
    const Character* hunted = nullptr;
    if (logic && target && target->BattleEntity())
        hunted = target->Team() == TeamId::SWAT ? logic->SwatPriorityTargetCharacter()
                                                : logic->GangPriorityTargetCharacter();
    const PriorityTargetIndicator& indicator = _priorityTargetIndicator;
    const bool isShown = hunted && !hunted->buffLogic->HasActiveBuff(BuffData::Family::Invisibility);
    indicator.SetActive(isShown);
    if (!isShown)
        return;
    ApplyPosition(indicator, hunted->WorldPosition());
    indicator._iconRoot->GetTransform().SetRotation({});
    indicator._mainCanvasGroup->Show(Fade::None);
}

void Compass::LateUpdateComponent(Character* target, bool immediately) {
    const BattleManager* battle = BattleManager::Instance();
    if (!battle || !battle->IsGameFinished)
        ModeDisplayHolder::LateUpdateComponent(target, immediately);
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
