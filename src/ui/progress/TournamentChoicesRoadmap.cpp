/*
 * Draws the choices of one match as groups of points, one group for each kind of choice. A single
 * index from OpenChoice, that of the first unmade choice, decides the ready mark, the highlighted
 * group and the active point, so these cannot disagree. Other views take their team colours and
 * that same index from here.
 */
#include "ui/progress/TournamentChoicesRoadmap.h"

#include "content/look/UIConfig.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "ui/progress/TournamentItem.h"

#include <algorithm>

namespace Game::UI {

using Meta::TournamentMatch;
using Meta::TournamentMatchChoice;

REFLECT(TournamentChoicePoint, Engine::Component, FIELD(_pointImage), FIELD(_indicatorGroup))
REFLECT(TournamentChoicesRoadmap::RoadmapStateView, Engine::NoBase, FIELD(state), FIELD(focus), FIELD(choicePoints))
REFLECT(TournamentChoicesRoadmap, Engine::Component, FIELD(_stateViews), FIELD(_readyFocus))

const Engine::Color& TournamentChoicesRoadmap::ColorOf(bool isAlly) {
    return isAlly ? UIConfig::Instance().lightBlueColor : UIConfig::Instance().orangeColor;
}

void TournamentChoicePoint::SetData(const Engine::Color& team, bool isActive) {
    _pointImage->SetColor(team);
    _indicatorGroup->SetActive(isActive);
}

// When every choice is made the search ends at the end of the list, so the result equals
// choices.size(). Compare it with the size before using it as an index.
std::size_t TournamentChoicesRoadmap::OpenChoice(const TournamentMatch& match) {
    return static_cast<std::size_t>(std::ranges::find_if_not(match.choices, TournamentItem::IsMade) -
                                    match.choices.begin());
}

void TournamentChoicesRoadmap::SetData(const TournamentMatch& match, TournamentMatchChoice::Chooser allyTeam) {
    const std::size_t open = OpenChoice(match);
    const bool isReady = open == match.choices.size();
    _readyFocus->SetActive(isReady);
    for (const RoadmapStateView& view : _stateViews) {
        // isReady is tested first because open then lies one past the last choice.
        view.focus->SetActive(!isReady && match.choices[open].type == view.state);
        // With HeroBan, Level, HeroBan and open 2, a HeroBan group of three points fills two,
        // marks the second active and hides the third.
        std::size_t shown = 0;
        for (std::size_t i = 0; i < match.choices.size() && shown < view.choicePoints.size(); ++i)
            if (match.choices[i].type == view.state)
                view.choicePoints[shown++]->SetData(ColorOf(match.choices[i].chooser == allyTeam), i == open);
        for (std::size_t i = 0; i < view.choicePoints.size(); ++i)
            view.choicePoints[i]->SetObjectActive(i < shown);
    }
}

} // namespace Game::UI
