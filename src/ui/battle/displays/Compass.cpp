#include "ui/battle/displays/Compass.h"

#include "abilities/buffs/BuffsLogic.h"
#include "battle/BattleEntity.h"
#include "battle/BattleUIHelper.h"
#include "battle/rules/TeamDeathmatchGameLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "core/settings/LocalSettings.h"
#include "engine/graphics/SceneView.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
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

#include <algorithm>
#include <cmath>
#include <utility>

namespace Game::UI::GameScreenComponents {

REFLECT(AbstractCompassPointer::Indicator, Engine::NoBase, FIELD(_root))
REFLECT(AbstractCompassPointer, Engine::Component)
REFLECT(PriorityTargetCompassPointer::PriorityTargetIndicator, AbstractCompassPointer::Indicator,
        FIELD(_mainCanvasGroup), FIELD(_iconRoot), FIELD(_arrow), FIELD(_besideName))
REFLECT(PriorityTargetCompassPointer, AbstractCompassPointer, FIELD(_priorityTargetIndicator))
REFLECT(Compass, GameScreenComponent, FIELD(_compasRoot), FIELD(_marks), FIELD(_log), FIELD(_signs),
        FIELD(_spectatorCards))

namespace {

constexpr float markRadius = 32;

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
    Engine::Vector2 place = Icons::GetIconCanvasPosition(info, canvas);
    const bool isTaken = _takenCorner && Icons::Leave(place, Engine::Rect::FromCorners(*_takenCorner, canvas.Size()));
    if (info.outOfView)
        Icons::LeaveAll(place, _buttons);
    indicator.Root()->SetAnchoredPosition(place);
    indicator.Root()->GetTransform().SetLocalRotation(
        Engine::Quaternion::Euler(0, 0, std::atan2(place.y, place.x) * Engine::Mathf::RadToDeg - 90));
    return info.outOfView || isTaken;
}

bool AbstractCompassPointer::HasRoom(float x) const {
    return x - markRadius > (currentCamera->rect.x - 0.5f) * canvasRect->GetRect().width;
}

void AbstractCompassPointer::StandByName(const Indicator& indicator, const Character& character,
                                         Engine::Vector2 offset) const {
    const auto name = GameScreen::Instance()->CharacterIcons()->FindName(character);
    if (!name)
        return;
    if (!HasRoom(name->x + offset.x))
        offset.x = -offset.x;
    indicator.Root()->SetAnchoredPosition(*name + offset);
}

void AbstractCompassPointer::LeaveName(const Indicator& indicator, const Character& character, float distance) const {
    const auto name = GameScreen::Instance()->CharacterIcons()->FindName(character);
    const Engine::Vector2 place = indicator.Root()->AnchoredPosition();
    if (!name || std::abs(place.x - name->x) >= distance || std::abs(place.y - name->y) >= distance)
        return;
    const float before = name->x - distance;
    indicator.Root()->SetAnchoredPosition({HasRoom(before) ? before : name->x + distance, place.y});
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
    const bool isAway = ApplyPosition(indicator, hunted->WorldPosition());
    indicator._arrow->SetObjectActive(isAway);
    if (!isAway)
        StandByName(indicator, *hunted, indicator._besideName);
    AddCompanion(indicator, hunted);
    indicator._iconRoot->GetTransform().SetRotation({});
    indicator._mainCanvasGroup->Show(Fade::None);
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
    _logCorner = CanvasRectTransform().GetRect().Size() / 2;
}

void Compass::KeepOffLog(AbstractCompassPointer& pointer) {
    constexpr float speed = 8;
    Engine::Vector2 corner = CanvasRectTransform().GetRect().Size() / 2;
    if (const std::optional<Engine::Vector2> log = _log->LowerLeft())
        corner = {std::max(0.0f, log->x - markRadius), std::max(0.0f, log->y - markRadius)};
    _logCorner += (corner - _logCorner) * Engine::Mathf::Clamp01(Engine::Time::DeltaTime() * speed);
    pointer.SetTakenCorner(_logCorner);
}

std::vector<Engine::Rect> Compass::TakenPlaces(Engine::Vector2 margin) const {
    std::vector<Engine::Rect> places;
    const auto keepOff = [&](const Engine::RectTransform& taken) {
        const Engine::Rect place = PlaceOf(taken);
        places.push_back(Engine::Rect::FromCorners(place.Min() - margin, place.Max() + margin));
    };
    for (const ActionButton* button : Screen().ActionButtons()->Buttons())
        if (button->Enabled())
            keepOff(button->RectTransform());
    for (const auto& sign : _signs)
        if (sign && sign->IsActiveInHierarchy() && Engine::CanvasGroup::Above(sign->GetTransform()).alpha > 0)
            keepOff(*sign);
    if (LocalSettings::Instance().IsSpectator)
        keepOff(*_spectatorCards);
    constexpr float arrow = 14; // beyond the mark, towards what it keeps off
    const Engine::Vector2 around = margin + Engine::Vector2{arrow, arrow};
    if (const std::optional<Engine::Rect> line = Screen().InGameInfo()->ShownLine())
        places.push_back(Engine::Rect::FromCorners(line->Min() - around, line->Max() + around));
    // Its letters leave room at their lower edge, so that marks can stand below them.
    if (const std::optional<Engine::Rect> message = Screen().InGameInfo()->ShownMessage())
        places.push_back(Engine::Rect::FromCorners(message->Min() - Engine::Vector2{margin.x, margin.y / 2},
                                                   message->Max() + around));
    return places;
}

void Compass::Drive(AbstractCompassPointer& pointer, Character* target, bool) {
    KeepOffLog(pointer);
    pointer.SetButtons(TakenPlaces({markRadius, markRadius}));
    pointer.ForgetCompanions();
    pointer.ManualUpdate(target);
}

} // namespace Game::UI::GameScreenComponents
