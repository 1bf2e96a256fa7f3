#pragma once

#include "content/battle/MissionType.h"
#include "engine/base/Event.h"
#include "engine/math/Rect.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Camera;
class RectTransform;
} // namespace Engine

namespace Meta {
struct GroupInfo;
}

namespace Game {
class Character;
struct MatchInfo;
} // namespace Game

namespace Game::UI {
class GameScreen;
}

namespace Game::UI::GameScreenComponents {

// A part of the battle screen. The screen calls it in the order of the operations below; a part that its filter keeps
// out of the match is switched off and hears only of preparation and initialisation.
class GameScreenComponent : public Engine::Component {
    REFLECTED(GameScreenComponent)

public:
    // What the list of modes means for the component.
    enum class ComponentFilterType : std::int32_t { None = 0, Whitelist = 1, Blacklist = 2 };

    bool IsEnabledAtMissionType(MissionType mission) const;
    bool UpdateWhenScreenDisabled() const { return _updateWhenScreenDisabled; }
    const std::vector<MissionType>& MissionTypes() const { return _missionTypes; }

    // A battle is being prepared: what belongs to the last one goes.
    virtual void PrepareForBattle() {}
    virtual void InitFromMatchInfo(const MatchInfo& info) {}
    // Once in the screen's life.
    virtual void Init() {}
    virtual void OnScreenPreload() {}
    // The target is whom the player controls or watches. There is none when another message gives way to this one.
    virtual void OnScreenEnable(Character* target) {}
    virtual void LateUpdateComponent(Character* target, bool immediately) {}
    virtual void OnGroupChanged(const Meta::GroupInfo* group) {}
    virtual void OnGameOver() {}
    virtual void OnScreenDisable() {}
    // False when there is nothing here that the player could leave.
    virtual bool GoBack() { return false; }

    // Around a message that comes and goes, with the component itself.
    Engine::Event<GameScreenComponent&> OnShowStarted, OnShowEnded;

protected:
    GameScreenComponent() = default;

    // The screen to which it belongs, its whole canvas, and the camera through which the player sees the battle.
    GameScreen& Screen() const;
    const Engine::RectTransform& CanvasRectTransform() const;
    const Engine::Camera& Camera() const;
    // What it covers, from the middle of the canvas.
    Engine::Rect PlaceOf(const Engine::RectTransform& sign) const;

private:
    bool _updateWhenScreenDisabled = false; // also after the match is over
    ComponentFilterType _filterType = ComponentFilterType::None;
    std::vector<MissionType> _missionTypes;
};

// Lets messages that use the same place of the screen give way to each other: those of the highest priority are shown.
class PriorityGroup : public Engine::Component {
    REFLECTED(PriorityGroup)

public:
    struct PriorityGroupElement {
        REFLECTED_RECORD(PriorityGroupElement)
        GameScreenComponent* component = nullptr;
        std::uint32_t priority = 0; // the smaller, the higher
    };

    void Awake() override;

private:
    void OnMemberShowStarted(GameScreenComponent& component);
    void OnMemberShowEnded(GameScreenComponent& component);
    std::uint32_t GetComponentPriority(const GameScreenComponent& component) const;
    template <class Call>
    void ForPriority(std::uint32_t priority, Call call);

    std::vector<PriorityGroupElement> _components;
    std::vector<PriorityGroupElement> _showingElements; // by priority; the first ones are seen, the others wait
};

} // namespace Game::UI::GameScreenComponents
