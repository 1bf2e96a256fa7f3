/*
 * Keeps the battle log panel's members stacked from the top downwards without gaps. Init
 * subscribes to the members' events, so that a banner that starts or ends, or a new line in the
 * log, leads to OnUpdate, which runs Restack over _shiftTime. OnScreenEnable sets the panel's
 * position and the size of the log's pool by the mission's type.
 */
#include "ui/battle/log/GameScreenLogPanel.h"

#include "battle/BattleManager.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "ui/battle/log/BattleLog.h"
#include "ui/widgets/Tween.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(GameScreenLogPanel::GameScreenLogPanelComponent, GameScreenComponent)
REFLECT(GameScreenLogPanel::GameModeSettings, Engine::NoBase, FIELD(missionType), FIELD(position), FIELD(logsPoolSize))
REFLECT(GameScreenLogPanel::LogPanelComponent, Engine::NoBase, FIELD(component), FIELD(spacing))
REFLECT(GameScreenLogPanel, GameScreenComponent, FIELD(_gameModeSettings), FIELD(_components), FIELD(_shiftTime))

Engine::RectTransform& GameScreenLogPanel::GameScreenLogPanelComponent::RectTransform() const {
    return *GetComponent<Engine::RectTransform>();
}

void GameScreenLogPanel::Init() {
    for (const LogPanelComponent& member : _components) {
        member.component->OnShowStarted.Add(this, &GameScreenLogPanel::OnMemberUpdate);
        member.component->OnShowEnded.Add(this, &GameScreenLogPanel::OnMemberUpdate);
        if (auto* log = dynamic_cast<BattleLog*>(member.component))
            log->OnLogReceivedEvent.Add(this, &GameScreenLogPanel::OnUpdate);
    }
}

void GameScreenLogPanel::OnScreenEnable(Character*) {
    const auto settings =
        std::ranges::find(_gameModeSettings, BattleManager::Instance()->MissionType(), &GameModeSettings::missionType);
    // A mission type without settings keeps the position and the pool as they are.
    if (settings == _gameModeSettings.end())
        return;
    GetComponent<Engine::RectTransform>()->SetAnchoredPosition(settings->position);
    for (const LogPanelComponent& member : _components)
        if (auto* log = dynamic_cast<BattleLog*>(member.component))
            log->InitPool(settings->logsPoolSize);
}

void GameScreenLogPanel::OnUpdate() {
    // A shift that still runs is dropped; the new one goes on from where the members stand, since
    // Restack reads their present positions.
    StopAllRoutines();
    StartRoutine(Tween(_shiftTime, TweenClock::Scaled, [this](float share) { Restack(share); }));
}

void GameScreenLogPanel::Restack(float share) const {
    // Places go down from 0. Members of 100 and 30 in height, the second with a spacing of 10,
    // come to 0 and -110.
    float place = 0;
    for (const LogPanelComponent& member : _components) {
        if (!member.component->IsActive())
            continue;
        // The spacing belongs above a member, so the topmost one gets none.
        if (place != 0)
            place -= member.spacing;
        Engine::RectTransform& rectangle = member.component->RectTransform();
        const Engine::Vector2 now = rectangle.AnchoredPosition();
        rectangle.SetAnchoredPosition({now.x, Engine::Mathf::Lerp(now.y, place, share)});
        if (auto* log = dynamic_cast<BattleLog*>(member.component))
            log->CheckElementsVisibility();
        place -= rectangle.Size().y;
    }
}

} // namespace Game::UI::GameScreenComponents
