/*
 * Turns the state of the battle into marks on the compass: control points, the tutorial's next
 * tip, and the money case or whoever carries it. Pointers that serve one mode cast the battle's
 * game logic to the type they need, and switch their marks off when the cast fails or there is no
 * target. ApplyPosition places a mark and tells whether its goal is out of view, so steps that set
 * a rotation come after it. The marks of ControlPointsCompassPointer are also a source:
 * ControlScoresDisplay copies their fills, colours and timer instead of asking the rules itself.
 */
#include "ui/battle/displays/ObjectivePointers.h"

#include "battle/BattleEntity.h"
#include "battle/points/ScorebringerControlPoint.h"
#include "battle/rules/ControlGameLogic.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "battle/rules/PointControlScoringGameLogic.h"
#include "battle/tutorial/TutorialLogic.h"
#include "characters/Character.h"
#include "characters/PickableItem.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "engine/base/Format.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/Physics.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/battle/displays/PointScores.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

// Nothing here assigns these fields, and the updates use the pointers without a null test, so a
// mark needs its images, labels and groups set before the first ManualUpdate.
REFLECT(ControlPointsCompassPointer::ControlPointIndicator, AbstractCompassPointer::Indicator, FIELD(_mainCanvasGroup),
        FIELD(_alertRoot), FIELD(_alertImage), FIELD(_circleRoot), FIELD(_fillImage), FIELD(_backFillImage),
        FIELD(_arrowCanvasGroup), FIELD(_arrowImage), FIELD(_timerRoot), FIELD(_timerLabel), FIELD(_pivotLerpSpeed))
REFLECT(ControlPointsCompassPointer, AbstractCompassPointer, FIELD(_allyColor), FIELD(_enemyColor),
        FIELD(_controlPointsIndicators))
REFLECT(PointControlScoringCompassPointer::ControlPointIndicator, AbstractCompassPointer::Indicator, FIELD(_circleRoot),
        FIELD(_arrowCanvasGroup))
REFLECT(PointControlScoringCompassPointer, AbstractCompassPointer, FIELD(_controlPointsIndicators))
REFLECT(ShownPointsCompassPointer, PointControlScoringCompassPointer, FIELD(_pointsStatusDisplay))
REFLECT(TutorialCompassPointer, AbstractCompassPointer, FIELD(_wayIndicator), FIELD(_bounds))
REFLECT(MoneyCaseCompassPointer::MoneyCaseIndicator, AbstractCompassPointer::Indicator, FIELD(_mainCanvasGroup),
        FIELD(_rootImage), FIELD(_alertImage), FIELD(_alertColor))
REFLECT(MoneyCaseCompassPointer, AbstractCompassPointer, FIELD(_moneyCaseIndicator),
        FIELD(_otherCharacterPositionUpOffsetMultiplier), FIELD(_characterPositionForwardOffsetMultiplier))

void ControlPointsCompassPointer::InitializeIndicators() {
    for (ControlPointIndicator& indicator : _controlPointsIndicators)
        indicator.Init();
}

void ControlPointsCompassPointer::ManualUpdate(Character* target) {
    const auto* logic = dynamic_cast<const ControlGameLogic*>(BattleManager::Instance()->GameLogic());
    // Marks and points are paired by index, so their numbers must match exactly. With three marks
    // and two points, all three marks go off rather than two being shown.
    const bool isShown = logic && target && logic->ControlPoints().size() == _controlPointsIndicators.size();
    for (std::size_t i = 0; i < _controlPointsIndicators.size(); ++i) {
        _controlPointsIndicators[i].SetActive(isShown);
        if (isShown)
            Show(_controlPointsIndicators[i], *logic->ControlPoints()[i], *target);
    }
}

// Judges by the local character, or by SWAT for a spectator, and leaves the target unused; an
// override may go by it instead.
bool ControlPointsCompassPointer::IsAllied(const ControlPoint& point, const Character&) const {
    return LocalSettings::Instance().IsSpectator
               ? point.IsCapturedByAllies(TeamId::SWAT)
               : point.IsCapturedByAllies(BattleManager::Instance()->LocalCharacter());
}

// Progress counts towards the side that doesn't hold the point. At 0.3 the fill is 0.3 and the
// back fill 0.7 while the defenders hold it, but 0.7 and 0.3 once the attackers do. Show swaps the
// two colours along with this, so the holder's colour covers 0.7 in both cases; change one only
// together with the other.
float ControlPointsCompassPointer::Fill(AbstractActivationPoint::State state, float progress) const {
    return state == AbstractActivationPoint::State::CapturedByDefenders ? progress : 1 - progress;
}

void ControlPointsCompassPointer::Show(ControlPointIndicator& indicator, const ControlPoint& point,
                                       const Character& target) {
    using State = AbstractActivationPoint::State;
    const AbstractActivationPoint::SyncData& data = point.syncData;
    const bool isAllied = IsAllied(point, target);
    const bool isTaken = data.state == State::CapturedByAttackers;
    const bool isOpen = isTaken || data.state == State::CapturedByDefenders;
    // A point that neither side holds is closed. It gets no position, and the result of Leave
    // stands in for being out of view in the steps below.
    const bool isOutOfView =
        isOpen ? ApplyPosition(indicator, point.WorldPosition(), SignRoom::Worth::Objective) : indicator.Leave();
    // Sets the world rotation, not the local one, so the letter, timer and circle stay upright
    // however their parent is turned.
    for (Engine::RectTransform* upright : {indicator._alertRoot, indicator._timerRoot, indicator._circleRoot})
        upright->GetTransform().SetRotation({});
    // With progress taken as 0, a point held by the defenders gets fill 0 and back fill 1, so to a
    // SWAT player it looks untouched until it comes into view. Attackers get the real progress at
    // any distance.
    const bool isQuiet = HidesFarProgress() && isOutOfView && isAllied && target.Team() == TeamId::SWAT;
    const float progress = isQuiet ? 0 : data.captureProgress;
    const float fill = Fill(data.state, progress);
    const Engine::Color& owner = isAllied ? _allyColor : _enemyColor;
    const Engine::Color& other = isAllied ? _enemyColor : _allyColor;
    indicator._fillImage->SetFillAmount(fill);
    indicator._backFillImage->SetFillAmount(BackFill(fill));
    indicator._alertImage->SetColor(owner);
    indicator.EasePivot(isOutOfView, indicator._pivotLerpSpeed);

    // The group learns that the point is closed before the return, while the timer label and the
    // letter keep their last state. Whoever reads those has to look at the group first, as
    // ControlScoresDisplay does.
    indicator._mainCanvasGroup->SetShown(isOpen);
    if (!isOpen)
        return;
    // Timer and letter take turns, and ControlScoresDisplay tells from their active flags which of
    // them to draw.
    indicator._timerLabel->SetObjectActive(isTaken);
    indicator._alertRoot->SetObjectActive(!isTaken);
    indicator._fillImage->SetColor(isTaken ? owner : other);
    if (isTaken) {
        indicator._timerLabel->SetText(Engine::Format("{0}", data.activationTime.InWholeSeconds()));
        indicator._timerLabel->SetColor(UIConfig::Instance().whiteColor);
    }
    indicator._backFillImage->SetColor(isTaken ? other : owner);
    indicator._arrowImage->SetColor(owner);
    indicator._arrowCanvasGroup->SetShown(indicator.isPointing);
}

void PointControlScoringCompassPointer::InitializeIndicators() {
    for (ControlPointIndicator& indicator : _controlPointsIndicators)
        indicator.Init();
}

// Hides the marks whatever the target or the rules; ShownPointsCompassPointer overrides this to
// bring them back.
void PointControlScoringCompassPointer::ManualUpdate(Character*) {
    for (const ControlPointIndicator& indicator : _controlPointsIndicators)
        indicator.SetActive(false);
}

void ShownPointsCompassPointer::ManualUpdate(Character* target) {
    const auto* logic = dynamic_cast<const PointControlScoringGameLogic*>(BattleManager::Instance()->GameLogic());
    // A count of 0 stands for a missing target as well as for other rules, so the loop then only
    // switches marks off. With five marks and three points, marks 3 and 4 go off; points beyond
    // the last mark get none.
    const std::size_t count = logic && target ? logic->ControlPoints().size() : 0;
    for (std::size_t i = 0; i < _controlPointsIndicators.size(); ++i) {
        ControlPointIndicator& indicator = _controlPointsIndicators[i];
        indicator.SetActive(i < count);
        if (i >= count)
            continue;
        ApplyPosition(indicator, logic->ControlPoints()[i]->WorldPosition(), SignRoom::Worth::Objective);
        indicator._circleRoot->GetTransform().SetRotation({});
        indicator._arrowCanvasGroup->SetShown(indicator.isPointing);
    }
    // A count above 0 proves that logic and target are both set, so the team can be read without
    // another test.
    if (count > 0)
        _pointsStatusDisplay->ManualUpdate(LocalSettings::Instance().IsSpectator ? TeamId::SWAT : target->Team());
}

void TutorialCompassPointer::ManualUpdate(Character*) {
    const TutorialLogic* tutorial = TutorialLogic::Current();
    const Engine::SceneObject* tip = tutorial ? tutorial->NextTip() : nullptr;
    constexpr std::uint32_t walls = 1;
    // Runs for any tip, even if the mark ends up hidden, because its result decides on that.
    const bool isOutOfView = tip && ApplyPosition(_wayIndicator, tip->WorldPosition(), SignRoom::Worth::Objective);
    // The line from the camera is cast only for a tip in view, as one out of view gets the mark
    // anyway. Triggers are ignored, so an invisible zone on the way doesn't count as cover.
    const bool isCovered = tip && !isOutOfView &&
                           Engine::Physics::Linecast(CurrentCamera().WorldPosition(), tip->WorldPosition(),
                                                     {walls, Engine::TriggerQuery::Ignore});
    _wayIndicator.SetActive(isOutOfView || isCovered);
    if (isCovered) // it stands in for the mark, which points down, too
        _wayIndicator.Root()->GetTransform().SetLocalRotation(Engine::Quaternion::Euler(0, 0, 180));
}

Engine::Sprite* MoneyCaseCompassPointer::Sign() const {
    return _moneyCaseIndicator._alertImage->GetSprite();
}

void MoneyCaseCompassPointer::ManualUpdate(Character* target) {
    MoneyCaseIndicator& indicator = _moneyCaseIndicator;
    const auto* logic = dynamic_cast<const DeathmatchGameLogic*>(BattleManager::Instance()->GameLogic());
    // An item is found only if there is a target, too. A case on the ground has a null carrier,
    // which therefore differs from the target and counts as shown below.
    const PickableItem* item = logic && target ? logic->MoneyCase() : nullptr;
    indicator.SetActive(item != nullptr);
    if (!item)
        return;
    const Character* carrier = item->Carrier();
    const Engine::Transform& place = carrier ? carrier->GetTransform() : item->GetTransform();
    const bool isShown = carrier != target || IsShownToCarrier();
    indicator._mainCanvasGroup->SetShown(isShown);
    // The offsets follow the carrier's own axes: with 2 and 0.5 the mark stands two metres above
    // him and half a metre before him, and turns with him. A case on the ground gets no offset.
    if (isShown)
        ApplyPosition(indicator,
                      carrier ? place.Position() + place.Up() * _otherCharacterPositionUpOffsetMultiplier +
                                    place.Forward() * _characterPositionForwardOffsetMultiplier
                              : place.Position(),
                      carrier == target ? SignRoom::Worth::Thing : SignRoom::Worth::Goal, carrier);
    indicator._rootImage->GetTransform().SetRotation({}); // the case stands upright
    // Only red, green and blue come from the set colour. If the root image has an alpha of 0.4,
    // the sign gets 0.4 as well, so the two fade together.
    Engine::Color color = indicator._alertColor;
    color.a = indicator._rootImage->GetColor().a;
    indicator._alertImage->SetColor(color);
}

} // namespace Game::UI::GameScreenComponents
