/*
 * Describes the places of the menus and the ways between them as configuration, checks that
 * content and turns it into the navigation graph. The content checks reject faulty transitions,
 * tabs that no screen lists and kinds of news claimed twice. BuildNavigationGraph feeds the
 * transitions and the home and side menu ways to NavigationGraph, which in turn asks
 * GetDefaultTransitionProperties when no laid-out way leads from the current place to the target.
 * The collection's lookups by screen or alert type go through caches keyed by type.
 */
#include "guide/NavigationNode.h"

#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "engine/base/Format.h"
#include "guide/NavigationGraph.h"

#include <map>
#include <set>

DATA_ID_SOURCE(TransitionId, UITransitionsCollection)
DATA_ID_SOURCE(UINavigationNodeId, NavigationNodesCollection)

namespace Game {

REFLECT(NavigationTransitionProperties, Engine::NoBase, FIELD(blockPathfinding, Engine::NoPatch),
        FIELD(overriden, Engine::NoPatch), FIELD(burgerMenuStatus), FIELD(backButtonStatus))
REFLECT(AlertTypeWrapper, Engine::NoBase, FIELD(_alertTypeName))
REFLECT(NavigationNode, Data::AbstractData, FIELD(hasHomeButtonTransition), FIELD(hasBurgerMenuTransition),
        FIELD(dontShowAlertsOnNode), FIELD(_hasAlert), FIELD(AlertTypes, Engine::AsList),
        FIELD(hasDefaultTransitionProperties), FIELD(transitionProperties), FIELD(targetId), FIELD(_nodeUIData))
REFLECT(NavigationNodesCollection, Data::AbstractDataCollection)
REFLECT(TransitionData::Child, Engine::NoBase, FIELD(blockAlerts), FIELD(nodeId))
REFLECT(TransitionData, Data::AbstractData, FIELD(node), FIELD(twoWayTransition), FIELD(overrideUIElements),
        FIELD(transitionProperties), FIELD(children))
REFLECT(UITransitionsCollection, Data::AbstractDataCollection)
REFLECT(UINavigationConfig, Engine::ConfigAsset, FIELD(_startingNode), FIELD(_burgerMenuNode), FIELD(_zombieModeScreen))

namespace {

// The message is written before the outcome is known, so it is filled in even when the check
// passes.
const Data::ContentCheck transitionCheck(+[](const TransitionData& transition, std::string& message) {
    message = "a way needs places to lead to, each once and none back to itself";
    return transition.ValidateTransition();
});

const Data::ContentCheck tabsCheck(+[](const NavigationNodesCollection& places, std::string& message) {
    // All tabs are gathered before any is checked, because a tab's place may stand in the
    // collection before its screen's. Tabs are compared by address, so a screen has to refer to
    // the very same TabData.
    std::set<const TabData*> listed;
    for (const NavigationNode* place : places.GetItems())
        if (const auto* screen = place->GetUIData<ScreenData>())
            listed.insert(screen->TabsData().begin(), screen->TabsData().end());
    for (const NavigationNode* place : places.GetItems())
        if (const auto* tab = place->GetUIData<TabData>(); tab && !listed.contains(tab)) {
            message = "no way leads to " + place->name + ", since no screen lists it among its tabs";
            return false;
        }
    return true;
});

const Data::ContentCheck alertsCheck(+[](const NavigationNodesCollection& places, std::string& message) {
    std::map<std::string_view, const NavigationNode*> seen;
    for (const NavigationNode* place : places.GetItems()) {
        std::set<std::string_view> own;
        for (const AlertTypeWrapper& kind : place->AlertTypes) {
            // A repeat within one place is an error even where HasAlert is false. Checking it
            // first also means that a clash found below is always with another place.
            if (!own.insert(kind._alertTypeName).second) {
                message =
                    Engine::Format("{0} is already associated with the {1} node.", kind._alertTypeName, place->name);
                return false;
            }
            // Only places that show alerts compete for a kind, the same condition by which
            // CacheAlertNodes is filled. Two places may both list "Game.UI.AdsAlert" if at most
            // one of them has an alert; otherwise the later one is reported.
            if (!place->HasAlert())
                continue;
            const auto [first, isNew] = seen.emplace(kind._alertTypeName, place);
            if (isNew)
                continue;
            message =
                Engine::Format("Alert type in {0} is not unique! Same type in {1}", place->name, first->second->name);
            return false;
        }
    }
    return true;
});

} // namespace

NavigationNode::UIType NavigationNode::NodeUIType() const {
    // Any data that isn't ScreenData counts as a tab.
    return !_nodeUIData ? UIType::None : GetUIData<ScreenData>() ? UIType::Screen : UIType::Tab;
}

const NavigationNode* NavigationNode::Find(Data::UINavigationNodeId id) {
    return UINavigationNodeIdExtensions::GetData(id);
}

Data::UINavigationNodeId NavigationNodesCollection::FindScreen(const Engine::Type& screen) const {
    const NavigationNode* node = CacheScreenNodes.GetResult(*this, &screen);
    return node ? node->UINavigationNodeId() : Data::UINavigationNodeId();
}

Data::UINavigationNodeId NavigationNodesCollection::GetNavigatioNodeIdByAlertType(const Engine::Type& kind) const {
    // A kind listed only by places without an alert isn't in the cache, so it gives the default
    // id, like an unknown one.
    const NavigationNode* node = CacheAlertNodes.GetResult(*this, &kind);
    return node ? node->UINavigationNodeId() : Data::UINavigationNodeId();
}

bool TransitionData::ValidateTransition() const {
    std::set<Data::UINavigationNodeId> seen;
    // A two-way transition may name its own node among the children, since its node isn't used
    // when the ways are laid out. A one-way transition may not, as that would lead from the place
    // to itself.
    for (const Child& child : children)
        if (!child.nodeId.IsValidValue() || !seen.insert(child.nodeId).second ||
            (!twoWayTransition && child.nodeId == node))
            return false;
    return !children.empty();
}

void UINavigationConfig::BuildNavigationGraph() const {
    // Configured transitions go first: a way that exists keeps its position and properties, so one
    // that already leads home isn't replaced by the plain priority way below.
    for (const TransitionData* transition : UITransitionsCollection::Instance().GetItems())
        UI::NavigationGraph::AddTransition(*transition);
    for (const NavigationNode* node : NavigationNodesCollection::Instance().GetItems()) {
        if (node->hasHomeButtonTransition)
            UI::NavigationGraph::AddPriorityTransition(node->UINavigationNodeId(), _startingNode);
        // Added after the home way and also put in front, so when both are new the side menu is
        // searched before the starting place.
        if (node->hasBurgerMenuTransition)
            UI::NavigationGraph::AddPriorityTransition(node->UINavigationNodeId(), _burgerMenuNode);
    }
}

NavigationTransitionProperties UINavigationConfig::GetDefaultTransitionProperties(Data::UINavigationNodeId id) {
    const NavigationNode* node = NavigationNode::Find(id);
    if (!node || !node->hasDefaultTransitionProperties)
        return {};
    NavigationTransitionProperties properties = node->transitionProperties;
    // Set on a copy, whatever the configuration says. Without it, Arrive would take the properties
    // of the place before, and State would reset these to the plain ones.
    properties.overriden = true;
    return properties;
}

} // namespace Game
