#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "meta/messages/MatchRecords.h"

namespace Engine {
class Graphic;
}

namespace Game::UI {

// A choice of the match: whose it is, and whether it is being made.
class TournamentChoicePoint : public Engine::Component {
    REFLECTED(TournamentChoicePoint)

public:
    void SetData(const Engine::Color& team, bool isActive);

private:
    Engine::Graphic* _pointImage = nullptr;
    Engine::SceneObject* _indicatorGroup = nullptr;
};

// The way through the choices of a match.
class TournamentChoicesRoadmap : public Engine::Component {
    REFLECTED(TournamentChoicesRoadmap)

public:
    struct RoadmapStateView {
        REFLECTED_RECORD(RoadmapStateView)

        Meta::TournamentMatchChoiceType state{};
        Engine::SceneObject* focus = nullptr;
        std::vector<TournamentChoicePoint*> choicePoints;
    };

    // The first choice that is open; their number when the match can begin.
    static std::size_t OpenChoice(const Meta::TournamentMatch& match);

    // Of the player's own team, or of the other one.
    static const Engine::Color& ColorOf(bool isAlly);

    void SetData(const Meta::TournamentMatch& match, Meta::TournamentMatchChoice::Chooser allyTeam);

private:
    std::vector<RoadmapStateView> _stateViews;
    Engine::SceneObject* _readyFocus = nullptr;
};

} // namespace Game::UI
