/*
 * Keeps one graph of menu places per world, follows the player through it and marks the ways to
 * news. The ways are laid out first, through the AddTransition calls. TransitTo then moves the
 * current state, keeps a history for returns and, unless silent, repeats the last look for news
 * from the new place. That look is a breadth-first search, which stamps the places on a found way
 * with the number of the current look; IsPainted and IsPaintedThroughMenu compare these stamps.
 */
#include "guide/NavigationGraph.h"

#include "engine/base/Log.h"
#include "engine/world/World.h"

#include <algorithm>
#include <memory>
#include <queue>
#include <unordered_map>

namespace Game::UI {

using Data::UINavigationNodeId;
using Properties = NavigationTransitionProperties;

namespace {

// Transitions point straight at other nodes. Each node is allocated on its own and none is removed
// here, so the pointers hold while the map grows.
struct Node {
    struct Transition {
        Node* transitionTo;
        Properties transitionProperties;
    };

    UINavigationNodeId id;
    std::vector<Transition> transitions; // searched in this order
    Node* searchParent = nullptr;
    bool isProcessed = false;
    int paintIteration = 0; // the last look for news in which it lay on a way
    int menuIteration = 0;  // the last one in which that way led through the side menu
};

struct Graph {
    Node* Find(UINavigationNodeId id) const {
        const auto found = nodes.find(id);
        return found == nodes.end() ? nullptr : found->second.get();
    }
    Node& Get(UINavigationNodeId id) {
        std::unique_ptr<Node>& node = nodes[id];
        if (!node)
            node = std::make_unique<Node>(Node{.id = id});
        return *node;
    }

    std::unordered_map<UINavigationNodeId, std::unique_ptr<Node>> nodes;
    NavigationGraph::State current;
    std::vector<NavigationGraph::State> history;
    std::vector<UINavigationNodeId> alertedNodes, nearbyNodes;
    // Starts above the nodes' 0, so a node that no search has stamped doesn't count as painted.
    int pathfindingIteration = 1;
    bool isInZombieMode = false;
    Engine::Event<UINavigationNodeId> onChanged;
};

const Engine::WorldLocal<Graph> graph;

void Add(UINavigationNodeId from, UINavigationNodeId to, const Properties& properties, bool addAsFirst) {
    if (from == to) {
        const NavigationNode* node = NavigationNode::Find(from);
        const std::string name = node ? node->name : std::string();
        Engine::Log::Error("Try to add anvigation transition to self: {0}({1})->{2}({3})", name, from, name, to);
        return;
    }
    Node &source = graph->Get(from), &target = graph->Get(to);
    // A second way between the same two places is dropped, even when it is asked for as the first.
    // Of two priority ways, the one added later ends up in front.
    if (std::ranges::find(source.transitions, &target, &Node::Transition::transitionTo) == source.transitions.end())
        source.transitions.insert(addAsFirst ? source.transitions.begin() : source.transitions.end(),
                                  {&target, properties});
}

Properties GetTransitionProperties(UINavigationNodeId target) {
    // Looks from the place that is being left, so this has to run before the current state is
    // replaced.
    if (const Node* here = graph->Find(graph->current.NavigationNodeId))
        for (const Node::Transition& transition : here->transitions)
            if (transition.transitionTo->id == target)
                return transition.transitionProperties;
    return UINavigationConfig::GetDefaultTransitionProperties(target);
}

NavigationGraph::State Arrive(UINavigationNodeId target, bool isReturn) {
    auto& history = graph->history;
    if (target == UINavigationConfig::Instance().StartingNode()) {
        history.clear();
        return {target, {}};
    }
    // A return drops everything that came after the target. With a history of A, B, C, a return to
    // A pops all three and hands back the state A had. When the target isn't found, the history
    // ends up empty and the target is treated as newly entered.
    while (isReturn && !history.empty()) {
        const NavigationGraph::State state = history.back();
        history.pop_back();
        if (state.NavigationNodeId == target)
            return state;
    }
    Properties properties = GetTransitionProperties(target);
    // What held before goes on. On a forward step TransitTo has just pushed the place being left,
    // so the back of the history is that place.
    if (!properties.overriden)
        properties = history.empty() ? Properties() : history.back().TransitionProperties;
    return {target, properties};
}

std::vector<UINavigationNodeId> FindWay(UINavigationNodeId start, UINavigationNodeId destination,
                                        const std::vector<UINavigationNodeId>& closed) {
    // The search marks live in the shared nodes, so each search resets them all first. Closed
    // places start as processed and are therefore not entered, not even as the destination.
    for (const auto& entry : graph->nodes) {
        entry.second->searchParent = nullptr;
        entry.second->isProcessed = std::ranges::count(closed, entry.first) > 0;
    }
    Node* first = graph->Find(start);
    if (!first || first->isProcessed)
        return {};
    first->isProcessed = true;
    for (std::queue<Node*> open({first}); !open.empty(); open.pop()) {
        Node* node = open.front();
        if (node->id == destination) {
            std::vector<UINavigationNodeId> path;
            // Walks the parents back from the destination and leaves out the start: for A to B to
            // C it gives B, C. The body runs before the test, so a search from A to A gives just
            // A.
            do {
                node->paintIteration = graph->pathfindingIteration;
                path.insert(path.begin(), node->id);
                node = node->searchParent;
            } while (node && node != first);
            // The whole way gets the menu stamp, including places before the menu. A stamp from
            // one way stays when another way through the same place avoids the menu.
            const UINavigationNodeId menu = UINavigationConfig::Instance().BurgerMenuNode();
            if (start == menu || std::ranges::count(path, menu) > 0)
                for (const UINavigationNodeId id : path)
                    graph->Get(id).menuIteration = graph->pathfindingIteration;
            return path;
        }
        for (const Node::Transition& transition : node->transitions) {
            Node& next = *transition.transitionTo;
            if (transition.transitionProperties.blockPathfinding || next.isProcessed)
                continue;
            // Marked when queued, not when visited: each node enters the queue once and keeps its
            // first parent. That makes the way the shortest, and lets the order of transitions
            // decide between equal ones.
            next.searchParent = node;
            next.isProcessed = true;
            open.push(&next);
        }
    }
    return {};
}

} // namespace

const NavigationGraph::State& NavigationGraph::CurrentState() {
    return graph->current;
}

const NavigationGraph::State* NavigationGraph::PrevState() {
    // Points into the history, so the next TransitTo may invalidate it.
    return graph->history.empty() ? nullptr : &graph->history.back();
}

bool NavigationGraph::IsInZombieMode() {
    return graph->isInZombieMode;
}

Engine::Event<UINavigationNodeId>& NavigationGraph::OnChanged() {
    return graph->onChanged;
}

void NavigationGraph::AddTransition(const TransitionData& transition) {
    for (const TransitionData::Child& child : transition.children) {
        if (!transition.twoWayTransition) {
            // For one-way transitions these two flags come from the child and from the transition
            // itself, whatever the shared properties say.
            Properties properties = transition.transitionProperties;
            properties.blockPathfinding = child.blockAlerts;
            properties.overriden = transition.overrideUIElements;
            Add(transition.node, child.nodeId, properties, false);
            continue;
        }
        // Links each child to each other one, so three children give six ways. The transition's
        // own node plays no part here.
        for (const TransitionData::Child& other : transition.children)
            if (other.nodeId != child.nodeId)
                Add(child.nodeId, other.nodeId, transition.transitionProperties, false);
    }
}

void NavigationGraph::AddTransition(UINavigationNodeId from, UINavigationNodeId to) {
    Add(from, to, {}, false);
}

void NavigationGraph::AddPriorityTransition(UINavigationNodeId from, UINavigationNodeId to) {
    Add(from, to, {}, true);
}

void NavigationGraph::TransitTo(UINavigationNodeId target, bool silent, bool isReturn) {
    if (target != graph->current.NavigationNodeId) {
        // Pushed before Arrive, which reads the back of the history for properties to carry on and
        // clears it all at the starting place.
        if (!isReturn)
            graph->history.push_back(graph->current);
        graph->current = Arrive(target, isReturn);
    }
    const UINavigationConfig& config = UINavigationConfig::Instance();
    // Other places leave the flag as it is, so it lasts from the zombie mode screen until the
    // starting place is entered.
    if (target == config.ZombieModeScreen())
        graph->isInZombieMode = true;
    else if (target == config.StartingNode())
        graph->isInZombieMode = false;
    if (!silent)
        UpdatePathsToAlerts(graph->alertedNodes, graph->nearbyNodes);
}

void NavigationGraph::UpdatePathsToAlerts(std::vector<UINavigationNodeId> alertedNodes,
                                          std::vector<UINavigationNodeId> nearbyNodes) {
    // Kept so that TransitTo can repeat the look from another place. TransitTo passes these same
    // lists, and taking the parameters by value means that copies are moved back in.
    graph->alertedNodes = std::move(alertedNodes);
    graph->nearbyNodes = std::move(nearbyNodes);
    // Outdates all earlier stamps at once, without a pass over the nodes. It must come before the
    // searches, which stamp with the new number.
    ++graph->pathfindingIteration;
    const UINavigationNodeId here = graph->current.NavigationNodeId;
    const NavigationNode* node = NavigationNode::Find(here);
    if (here.IsValidValue() && !(node && node->dontShowAlertsOnNode)) {
        for (const UINavigationNodeId id : graph->alertedNodes)
            FindPath(here, id);
        const UINavigationConfig& config = UINavigationConfig::Instance();
        for (const UINavigationNodeId id : graph->nearbyNodes)
            FindWay(here, id, {config.StartingNode(), config.BurgerMenuNode()});
    }
    // Raised even when nothing was searched, since the old marks are gone in that case too.
    graph->onChanged.Raise(here);
}

bool NavigationGraph::IsPainted(UINavigationNodeId id) {
    if (id.Value() < 1)
        return false;
    // Only places with a way from or to them are in the graph; asking for another one logs an
    // error and gives false.
    const Node* node = graph->Find(id);
    if (!node)
        Engine::Log::Error("navigationNode CAN'T BE NULL");
    return node && node->paintIteration == graph->pathfindingIteration;
}

bool NavigationGraph::IsPaintedThroughMenu(UINavigationNodeId id) {
    // IsPainted comes first because it is true only for a node that exists, which makes the lookup
    // after it valid.
    return IsPainted(id) && graph->Find(id)->menuIteration == graph->pathfindingIteration;
}

std::vector<UINavigationNodeId> NavigationGraph::FindPath(UINavigationNodeId start, UINavigationNodeId destination) {
    return FindWay(start, destination, {});
}

} // namespace Game::UI
