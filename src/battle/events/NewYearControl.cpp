#include "battle/events/NewYearControl.h"

#include "battle/points/ControlPointNY2022.h"
#include "battle/points/ControlPointsGroup.h"
#include "battle/props/RocketsPlatform.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "bots/Grid.h"
#include "bots/navigation/NavigationManager.h"
#include "content/battle/MissionType.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

#include <algorithm>

namespace Game {

using RocketsPlatform::Platform;
using RocketsPlatform::RocketPlatformNY2022;
using Vexnet::NetworkEnviroment;
using PointState = AbstractActivationPoint::State;

REFLECT(ControlNY2022GameLogic::EventSettings, Engine::NoBase, FIELD(controlPointTemplate),
        FIELD(rocketPlatformTemplate), FIELD(controlPointCaptureRestrictionCooldown), FIELD(gameDuration),
        FIELD(rocketLaunchAdditionalGameDuration), FIELD(rocketsAmountPerPlatform), FIELD(victoryRocketsLaunchAmount))
REFLECT(ControlNY2022GameLogic, ControlGameLogic)
REFLECT(NY2022ControlBattleManagerModule, GameLogicSwapBattleManagerModule, FIELD(_gameplaySettings))

namespace {

enum { RocketsVar = 2, ExtraDurationVar = 3 }; // behind the scores

// Where the old one stands. It gets its number together with the other new objects of the match.
template <class T>
T& Replace(const T& newTemplate, Engine::SceneObject& old) {
    const Engine::Transform& place = old.GetTransform();
    T& object = Engine::Instantiate(newTemplate, place.GetParent());
    object.GetTransform().SetPositionAndRotation(place.Position(), place.Rotation());
    object.GetSceneObject().name = "Event" + old.name;
    NetworkEnviroment::World().AddObjectToDynamicNetworkIdRegistrationQueue(&object.GetSceneObject());
    return object;
}

void Remove(Engine::SceneObject& old) {
    old.SetActive(false);
    Engine::Destroy(&old);
}

} // namespace

void ControlNY2022GameLogic::ReplaceDefaultLogic(const ControlGameLogic& logic, const EventSettings& settings) {
    logic.CopyTo(*this);
    _settings = settings;
    IntSync().AddVars({{0, 0, 100}, {0, 0, 255}});
    const std::vector<ControlPoint*> regularPoints = logic.ControlPoints();
    ReplacePoints(regularPoints);
    ReplacePlatforms(regularPoints);
    for (ControlPoint* point : regularPoints)
        Remove(point->GetSceneObject());
    if (auto* navigation = AI::NavigationManager::Instance())
        navigation->ProcessChangesInLevelStructure();
    if (auto* grid = AI::Grid::Instance())
        grid->ProcessChangesInLevelStructure();
}

void ControlNY2022GameLogic::ReplacePoints(const std::vector<ControlPoint*>& regularPoints) {
    auto* group = Engine::Scenes::FindObject<ControlPointsGroup>(true);
    if (!group && !regularPoints.empty())
        Engine::Log::Error("Failed to discover ControlPointsGroup");
    _controlPoints.clear();
    for (ControlPoint* regular : regularPoints) {
        ControlPointNY2022& point = Replace(*_settings.controlPointTemplate, regular->GetSceneObject());
        point.ApplyEventSettings(*regular, _settings.controlPointCaptureRestrictionCooldown);
        if (NetworkEnviroment::IsHost()) {
            point.onCapturedByAttackers.Add(this, &ControlNY2022GameLogic::ProcessCapturedByAttackers);
            point.onCapturedByDefenders.Add(this, &ControlNY2022GameLogic::MakeOtherControlPointsAvailable);
            point.onCaptureTimerEnded.Add(this, &ControlNY2022GameLogic::ProcessCaptureTimerEnded);
            point.onCaptureRestrictionCooldownEnded.Add(this, &ControlNY2022GameLogic::ProcessCooldownEnded);
        }
        _controlPoints.push_back(&point);
        _eventPoints.push_back({&point, nullptr});
        if (group)
            group->ReplaceControlPoint(regular, &point);
        for (AI::NavigationPoint* place : Engine::Scenes::FindObjects<AI::NavigationPoint>(true))
            if (place->ControlPoint() == regular)
                place->SetControlPoint(&point);
    }
    if (group)
        group->OverrideUpdate([this] {
            for (ControlPoint* point : _controlPoints)
                point->Step();
        });
}

void ControlNY2022GameLogic::ReplacePlatforms(const std::vector<ControlPoint*>& regularPoints) {
    for (Platform* regular : Engine::Scenes::FindObjects<Platform>(true)) {
        const auto found = std::ranges::find(regularPoints, regular->ControlPoint());
        if (found == regularPoints.end())
            continue;
        EventPoint& owner = _eventPoints[static_cast<std::size_t>(found - regularPoints.begin())];
        RocketPlatformNY2022& platform = Replace(*_settings.rocketPlatformTemplate, regular->GetSceneObject());
        platform.ApplyEventSettings(_settings.rocketsAmountPerPlatform, *owner.point);
        if (NetworkEnviroment::IsHost())
            owner.point->onCaptureTimerEnded.Add(&platform,
                                                 [&platform](ControlPointNY2022&) { platform.ForcedLaunch(); });
        owner.point->AddMaxCapturesAmount(_settings.rocketsAmountPerPlatform);
        owner.platform = &platform;
        Remove(regular->GetSceneObject());
    }
}

int ControlNY2022GameLogic::CurrentRocketsLaunchAmount() const {
    return IntSync().GetValue(RocketsVar);
}

int ControlNY2022GameLogic::GetRocketsLeft(const ControlPoint& point) const {
    const auto found = std::ranges::find(_eventPoints, &point, &EventPoint::point);
    return found == _eventPoints.end() || !found->platform ? 0 : found->platform->RocketsAmount();
}

int ControlNY2022GameLogic::GameDuration() const {
    return _settings.gameDuration + IntSync().GetValue(ExtraDurationVar) +
           CurrentRocketsLaunchAmount() * _settings.rocketLaunchAdditionalGameDuration;
}

void ControlNY2022GameLogic::ProcessCapturedByAttackers(ControlPointNY2022& point) {
    for (ControlPoint* other : _controlPoints)
        if (other != &point && other->syncData.state != PointState::Activated) {
            other->syncData.state = PointState::Inactive;
            other->syncData.captureProgress = 0;
        }
}

void ControlNY2022GameLogic::MakeOtherControlPointsAvailable(ControlPointNY2022& point) {
    for (const EventPoint& other : _eventPoints)
        if (other.point != &point && other.point->syncData.state == PointState::Inactive &&
            !other.point->HasCaptureRestrictionCooldown())
            other.point->syncData = {};
}

void ControlNY2022GameLogic::ProcessCaptureTimerEnded(ControlPointNY2022& point) {
    IntSync().SetValue(RocketsVar, CurrentRocketsLaunchAmount() + 1);
    MakeOtherControlPointsAvailable(point);
}

// Where another one is held it stays closed: whoever took it would end the countdown there.
void ControlNY2022GameLogic::ProcessCooldownEnded(ControlPointNY2022& point) {
    const bool isOtherHeld = std::ranges::any_of(_controlPoints, [](const ControlPoint* other) {
        return other->syncData.state == PointState::CapturedByAttackers;
    });
    if (GetRocketsLeft(point) > 0 && !isOtherHeld)
        point.syncData = {};
}

// The clock may not end the match while a point is fought for, so its end moves along.
void ControlNY2022GameLogic::AddExtraGameDuration() {
    _extraGameDuration += static_cast<float>(std::max(0, NetworkEnviroment::Now().InWholeSeconds() - GameDuration()));
    IntSync().SetValue(ExtraDurationVar, static_cast<int>(_extraGameDuration));
}

// The end that moves along is never long past.
bool ControlNY2022GameLogic::ShouldDisplayTimerOvertimeLabel() const {
    return IsTimeOver() && IntSync().GetValue(ExtraDurationVar) > 0;
}

TeamId ControlNY2022GameLogic::GetWinner(const Players&) {
    if (const TeamId winner = CheatWinner(); winner != TeamId::NONE)
        return winner;
    if (CurrentRocketsLaunchAmount() >= TargetTotalRocketsLaunchAmount())
        return TeamId::GANG;
    if (HasPassed(OvertimeLimit()))
        return TeamId::SWAT;
    if (IsContested()) {
        AddExtraGameDuration();
        return TeamId::NONE;
    }
    return IsTimeOver() ? TeamId::SWAT : TeamId::NONE;
}

void NY2022ControlBattleManagerModule::SwapGameLogic(const MatchInfo& match) {
    ReplaceRegularLogic<ControlGameLogic, ControlNY2022GameLogic>(match, MissionType::Control, _gameplaySettings);
}

void NY2022ControlBattleManagerModule::AddAnalyticsParamsInternal(AnalyticsEventName, Parameters& parameters,
                                                                  const std::vector<std::any>&) {
    if (dynamic_cast<const ControlNY2022GameLogic*>(BattleManager::Instance()->GameLogic()))
        parameters.Set("missionType", "Control_NY");
}

} // namespace Game
