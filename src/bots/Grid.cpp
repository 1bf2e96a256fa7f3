/*
 * Lays a grid of squares over the level and finds weighted ways across it with A*. Start takes the
 * nodes from the content or bakes them with physics casts, and UpdateGrid lays the present
 * obstacles and weight zones over them. Path answers from the next step stored in the start node
 * and searches only when that no longer holds; _marksCount is the stamp that makes stored ways
 * old. Scores, parents and heap places live in the nodes themselves, so one search must end before
 * the next begins.
 */
#include "bots/Grid.h"

#include "abilities/concrete/HeavyLifterAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scene.h"
#include "weapons/missiles/Obstacles.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Game::AI {

using Engine::Physics;
using Engine::Vector3;

REFLECT(Carve, Engine::Component, FIELD(_children), FIELD(_enablable))
REFLECT(Grid::Edge, Engine::NoBase, FIELD(nodeIndex), FIELD(weight, Engine::NoContent))
// In content files the last fields are left out where they have their usual values.
REFLECT(Grid::Node, Engine::NoBase, FIELD(position), FIELD(isActive), FIELD(isReachable), FIELD(edges),
        FIELD(baseWeightMult))
REFLECT(Grid, Engine::Component, FIELD(_xSize), FIELD(_zSize), FIELD(_gridSize), FIELD(_characterRadius),
        FIELD(_characterHeight), FIELD(_staticLayer), FIELD(_stepSize), FIELD(_traverseStarts), FIELD(_centerArea),
        FIELD(_enablableCarves), FIELD(_nodes))

namespace {

constexpr float farAway = std::numeric_limits<float>::max();

// The length of the shortest way by straight and diagonal steps. For offsets 3 and 4 it gives 7 -
// 1.757 = 5.243, which is three diagonal steps and a straight one. It doesn't overestimate while
// the weight multipliers are at least 1, and A* needs that to find the cheapest way.
float Heuristic(const Grid::Node& a, const Grid::Node& b) {
    constexpr float cut = 0.58578646f; // what a diagonal step saves
    const float x = std::abs(a.position.x - b.position.x), z = std::abs(a.position.z - b.position.z);
    return x + z - cut * std::min(x, z);
}

} // namespace

std::vector<Engine::Collider*> Carve::Colliders() const {
    return _children ? GetSceneObject().GetComponentsInChildren<Engine::Collider>(true)
                     : GetSceneObject().GetComponents<Engine::Collider>();
}

float Grid::Node::GetWeightMult(TeamId team) const {
    const auto& [gang, swat] = weightMultipliers;
    return baseWeightMult * (team == TeamId::GANG ? gang : team == TeamId::SWAT ? swat : 1);
}

void Grid::Start() {
    CountSquares();
    if (_nodes.size() == static_cast<std::size_t>(_rowsCount * _colsCount)) {
        MeasureEdges();
    } else {
        if (!_nodes.empty())
            Engine::Log::Warning("The navigation grid was baked for another size");
        Bake();
    }
    ProcessChangesInLevelStructure();
}

void Grid::CountSquares() {
    _rowsCount = static_cast<int>(_xSize / _gridSize);
    _colsCount = static_cast<int>(_zSize / _gridSize);
}

// A weight is the length on the ground times the base multiplier of the node entered: a diagonal
// step of 1.414 into a node with 2 weighs 2.828. Search also multiplies by the factor of the node
// being left.
void Grid::MeasureEdges() {
    for (Node& node : _nodes)
        for (Edge& edge : node.edges) {
            const Node& other = _nodes[edge.nodeIndex];
            edge.weight = std::hypot(other.position.x - node.position.x, other.position.z - node.position.z) *
                          other.baseWeightMult;
        }
}

// Runs in passes, since edges need the heights of the neighbours and MarkReachable needs the
// edges. Until the edges are done isReachable means that there is ground; then it is cleared and
// means that a traverse start leads there.
void Grid::Bake() {
    CountSquares();
    // New nodes carry no flags from obstacles, so the old marks must go too, or UpdateGrid would
    // see no change and not lay them on again.
    _marks.clear();
    _nodes.assign(static_cast<std::size_t>(_rowsCount * _colsCount), {});
    const Vector3 center = WorldPosition();
    const Engine::PhysicsFilter still{static_cast<std::uint32_t>(_staticLayer), Engine::TriggerQuery::Ignore};
    constexpr float top = 20, depth = 40;
    for (int row = 0; row < _rowsCount; ++row)
        for (int column = 0; column < _colsCount; ++column) {
            Node& node = NodeAt(row, column);
            node.position = center + Vector3((static_cast<float>(row) + 0.5f) * _gridSize - _xSize / 2, 0,
                                             (static_cast<float>(column) + 0.5f) * _gridSize - _zSize / 2);
            const auto ground = Physics::Raycast(node.position + Vector3::Up() * top, -Vector3::Up(), depth, still);
            node.isReachable = ground.has_value();
            if (ground)
                node.position.y = ground->point.y;
        }
    for (int row = 0; row < _rowsCount; ++row)
        for (int column = 0; column < _colsCount; ++column)
            BakeEdges(row, column);
    MeasureEdges();
    for (Node& node : _nodes)
        node.isReachable = false;
    // The search mode must be Any, as the others accept only active nodes and it is MarkReachable
    // that makes them active.
    for (const Engine::Transform* start : _traverseStarts)
        if (Node* node = FindNode(start->Position(), SearchMode::Any))
            MarkReachable(*node);
}

void Grid::BakeEdges(int row, int column) {
    Node& node = NodeAt(row, column);
    for (int r = std::max(0, row - 1); r <= std::min(_rowsCount - 1, row + 1); ++r)
        for (int c = std::max(0, column - 1); c <= std::min(_colsCount - 1, column + 1); ++c) {
            const Node& other = NodeAt(r, c);
            if (&other != &node && node.isReachable && other.isReachable && CanStep(node, other))
                node.edges.push_back({.nodeIndex = c + r * _colsCount});
        }
}

// Edges have a direction: a climb is limited by _stepSize, a drop is not. With a step of 0.5, a
// ledge of 0.8 can get an edge down but none up. The overlap test finds what the capsule touches
// at the start, which the cast would not report.
bool Grid::CanStep(const Node& from, const Node& to) const {
    if (to.position.y > from.position.y + _stepSize)
        return false;
    const auto [low, high] = Body(from.position, to.position);
    Engine::Collider* inside = nullptr;
    return Physics::OverlapCapsule(low, high, _characterRadius, {&inside, 1}, Still()) == 0 &&
           !WhatIsBetween(from.position, to.position, _characterRadius);
}

Engine::PhysicsFilter Grid::Still() const {
    return {static_cast<std::uint32_t>(_staticLayer), Engine::TriggerQuery::Ignore};
}

// Centres of the end spheres of a capsule that stands at from, raised to the higher of both
// floors. For floors 0 and 0.4, step 0.5, radius 0.3 and height 1.8 the feet are at 0.65 and the
// centres at 0.95 and 2.15.
std::pair<Vector3, Vector3> Grid::Body(const Vector3& from, const Vector3& to) const {
    // The feet may brush over steps.
    const float floor = std::max(from.y, to.y) + _stepSize / 2;
    const auto at = [&](float height) {
        return Vector3(from.x, floor + height, from.z);
    };
    return {at(_characterRadius), at(_characterHeight - _characterRadius)};
}

std::optional<Engine::RaycastHit> Grid::WhatIsBetween(const Vector3& from, const Vector3& to, float radius) const {
    const Vector3 way(to.x - from.x, 0, to.z - from.z);
    const auto [low, high] = Body(from, to);
    return Physics::CapsuleCast(low, high, radius, way, way.Magnitude(), Still());
}

// Returns where to head now: the waypoint if the way is clear, else the middle of his own square,
// or the nearest open node if he stands outside the square he was given. If nothing helps, the
// waypoint comes back.
Vector3 Grid::AroundCorner(const Vector3& place, const Node& square, const Vector3& waypoint) const {
    // Less than the whole width, as the cast wouldn't see what he touches already. Past the rest he slides.
    const float body = _characterRadius * 0.95f, core = _characterRadius * 0.7f;
    if (Contains(square, place, SearchMode::Precise)) { // where a rigidbody stands, the middle needn't help
        const auto corner = WhatIsBetween(place, waypoint, body);
        return !corner || corner->rigidbody || WhatIsBetween(place, square.position, core) ? waypoint : square.position;
    }
    const auto isFree = [&](const Vector3& to) { // he may stand pressed against what has risen there
        return !WhatIsBetween(place, to, core);
    };
    if (isFree(waypoint))
        return waypoint;
    // No way begins where he stands, and the nearest one may lie behind something.
    const Node* nearest = nullptr;
    constexpr int reach = 3; // squares
    float best = reach * _gridSize;
    const auto [row, column] = SquareAt(place);
    for (int r = std::max(0, row - reach); r <= std::min(_rowsCount - 1, row + reach); ++r)
        for (int c = std::max(0, column - reach); c <= std::min(_colsCount - 1, column + reach); ++c) {
            const Node& node = _nodes[static_cast<std::size_t>(c + r * _colsCount)];
            const float distance = Vector3::Distance(node.position, place);
            if (node.isActive && !node.isCarved && distance < best && isFree(node.position)) {
                best = distance;
                nearest = &node;
            }
        }
    return nearest ? nearest->position : waypoint;
}

// Floods along the edges with a list of its own rather than by recursion, so a large level can't
// exhaust the call stack. A node may be pushed several times, but isActive lets it through once,
// and a later start stops where an earlier one has been.
void Grid::MarkReachable(Node& start) {
    std::vector<Node*> open{&start};
    while (!open.empty()) {
        Node& node = *open.back();
        open.pop_back();
        // Nobody should walk to where there is no way out.
        if (node.edges.empty() || std::exchange(node.isActive, true))
            continue;
        node.isReachable = true;
        for (const Edge& edge : node.edges)
            open.push_back(&_nodes[edge.nodeIndex]);
    }
}

void Grid::ProcessChangesInLevelStructure() {
    _carves.clear();
    for (const Carve* carve : Engine::Scenes::FindObjects<Carve>(true))
        if (!carve->IsEnablable())
            for (Engine::Collider* collider : carve->Colliders())
                _carves.push_back(collider);
}

// Calls for each node whose middle is inside the box or less than twice _characterRadius beside
// it, if the box also meets the body's height there. With squares of 1 and a radius of 0.3, a box
// from 2.5 to 4.5 gives floor(2.9) = 2 to ceil(4.1) = 5.
template <class Call>
void Grid::ForNodesBelow(const Engine::Bounds& bounds, Call call) {
    const float margin = _gridSize - 2 * _characterRadius;
    const Vector3 corner = WorldPosition() - Vector3(_xSize - _gridSize, 0, _zSize - _gridSize) / 2; // the first node's
    const auto index = [&](float place) {
        return place / _gridSize;
    };
    const int firstRow = static_cast<int>(std::floor(index(bounds.min.x - corner.x + margin)));
    const int lastRow = static_cast<int>(std::ceil(index(bounds.max.x - corner.x - margin)));
    const int firstColumn = static_cast<int>(std::floor(index(bounds.min.z - corner.z + margin)));
    const int lastColumn = static_cast<int>(std::ceil(index(bounds.max.z - corner.z - margin)));
    for (int row = std::max(0, firstRow); row <= std::min(_rowsCount - 1, lastRow); ++row)
        for (int column = std::max(0, firstColumn); column <= std::min(_colsCount - 1, lastColumn); ++column) {
            Node& node = NodeAt(row, column);
            if (node.position.y <= bounds.max.y && bounds.min.y <= node.position.y + _characterHeight)
                call(node);
        }
}

// The list must keep its order while nothing changes, as UpdateGrid compares it entry by entry.
// What is being carried does not block, and zones add weight without blocking.
void Grid::FindMarks(std::vector<Mark>& marks) const {
    marks.clear();
    for (const Engine::Ref<Engine::Collider>& collider : _carves)
        if (collider && !HeavyLifterAbility::IsGrabbed(*collider))
            marks.push_back({collider->GetBounds()});
    for (const Engine::Ref<Engine::Collider>& collider : _enablableCarves)
        if (collider && collider->IsActiveInHierarchy() && !HeavyLifterAbility::IsGrabbed(*collider))
            marks.push_back({collider->GetBounds()});
    for (const Engine::Collider* collider : Obstacle::CarvesColliders())
        marks.push_back({collider->GetBounds()});
    for (const auto& [collider, zone] : _multiplierZones)
        marks.push_back({collider->GetBounds(), false, zone});
}

void Grid::UpdateGrid() {
    _updateTime = Vexnet::NetworkEnviroment::Now();
    FindMarks(_newMarks);
    const bool areSame = _newMarks == _marks;
    // Kept across calls, so a change held back by the limit of one second still counts later, even
    // if nothing moves then. A different number of marks counts at once.
    _areWaysOld |= !areSame;
    // What drives around all the time, such as a train, turns few away who aren't just in front of it.
    constexpr GameTime soon = GameTime::Seconds(1);
    if (_areWaysOld && (_marks.size() != _newMarks.size() || _updateTime - _waysTime >= soon)) {
        _areWaysOld = false;
        _waysTime = _updateTime;
        ++_marksCount;
    }
    if (areSame)
        return;
    _marks.swap(_newMarks);
    for (Node& node : _nodes) {
        node.isCarved = false;
        node.weightMultipliers = {};
    }
    for (const Mark& mark : _marks)
        ForNodesBelow(mark.place, [&](Node& node) {
            MultiplierPair& mults = node.weightMultipliers;
            node.isCarved |= mark.isBlocking;
            mults.gangMultiplier = std::max(mults.gangMultiplier, mark.multipliers.gangMultiplier);
            mults.swatMultiplier = std::max(mults.swatMultiplier, mark.multipliers.swatMultiplier);
        });
}

// The other team pays: a zone of SWAT weighs on the ways of GANG. For a collider already listed,
// try_emplace keeps the old entry.
void Grid::AddMultiplierZone(const Engine::Collider* collider, float multiplier, TeamId team) {
    MultiplierPair mults;
    if (team == TeamId::SWAT)
        mults.gangMultiplier = multiplier;
    else if (team == TeamId::GANG)
        mults.swatMultiplier = multiplier;
    _multiplierZones.try_emplace(collider, mults);
}

// Looks at the neighbours too, because a place on a border belongs to both squares and the mode
// may refuse one. If none fits, the nearest free node stands in, so the result need not contain
// the position; null means that no node is free.
Grid::Node* Grid::FindNode(const Vector3& position, SearchMode mode) {
    // On the border of two squares the first one counts.
    const auto [row, column] = SquareAt(position);
    for (int r = std::max(0, row - 1); r <= std::min(_rowsCount - 1, row + 1); ++r)
        for (int c = std::max(0, column - 1); c <= std::min(_colsCount - 1, column + 1); ++c)
            if (Node& node = NodeAt(r, c); Contains(node, position, mode))
                return &node;
    return FindNearestFree(position, mode == SearchMode::Precise);
}

// Places outside are clamped to the border squares. With squares of 1 and _xSize 100, 3.7 from the
// centre becomes 53.7, which is row 53.
std::pair<int, int> Grid::SquareAt(const Vector3& position) const {
    const Vector3& center = WorldPosition();
    const auto index = [&](float fromCenter, float size, int count) {
        return static_cast<int>(
            std::clamp((fromCenter + size / 2) / _gridSize, 0.0f, static_cast<float>(std::max(0, count - 1))));
    };
    return {index(position.x - center.x, _xSize, _rowsCount), index(position.z - center.z, _zSize, _colsCount)};
}

// Default minds obstacles but not height; Precise minds height but not obstacles, so a character
// keeps his square when something has risen around him.
bool Grid::Contains(const Node& node, const Vector3& position, SearchMode mode) const {
    const Vector3 way = position - node.position;
    const float half = _gridSize / 2;
    if (std::abs(way.x) > half || std::abs(way.z) > half)
        return false;
    switch (mode) {
    case SearchMode::Default:
        return node.isActive && !node.isCarved;
    case SearchMode::Precise:
        return node.isActive && std::abs(way.y) <= half;
    case SearchMode::Any:
        break;
    }
    return true;
}

Grid::Node* Grid::FindNearestFree(const Vector3& position, bool withHeight) {
    Node* nearest = nullptr;
    float best = farAway;
    const auto look = [&](Node& node) {
        if (!node.isActive || node.isCarved)
            return;
        Vector3 way = node.position - position;
        if (!withHeight)
            way.y = 0;
        const float distance = way.SqrMagnitude();
        if (distance < best || (distance == best && &node < nearest)) {
            best = distance;
            nearest = &node;
        }
    };
    // In rings around the position, until the next ring is farther away than what was found.
    const auto [row, column] = SquareAt(position);
    // Ring 2 takes five columns in its first and last row and only the two end columns in the rows
    // between. The place can be anywhere in its own square, so the bound counts one square less
    // than the ring.
    for (int ring = 0; ring < std::max(_rowsCount, _colsCount); ++ring) {
        const float reach = static_cast<float>(ring - 1) * _gridSize;
        if (ring > 0 && reach * reach > best)
            break;
        for (int r = std::max(0, row - ring); r <= std::min(_rowsCount - 1, row + ring); ++r) {
            const int step = std::abs(r - row) == ring ? 1 : 2 * ring;
            for (int c = column - ring; c <= column + ring; c += step)
                if (c >= 0 && c < _colsCount)
                    look(NodeAt(r, c));
        }
    }
    return nearest;
}

// Resets a node when the current search first meets it, so a short search needn't clear the whole
// grid. It must come before the search fields are read.
void Grid::Refresh(Node& node) const {
    if (node.search == _search)
        return;
    node.search = _search;
    node.isProcessed = false;
    node.heapIndex = -1;
    node.distance = node.score = farAway;
    node.parent = nullptr;
}

bool Grid::Path(Node* start, Node* goal, Vector3& waypoint, TeamId team) {
    waypoint = {};
    if (!start || !goal)
        return false;
    // He asks again and again on his way.
    if (!KnowsWay(*start, *goal, team))
        FindWay(*start, *goal, team);
    if (start->wayNext)
        waypoint = start->wayNext->position;
    return start->wayNext != nullptr;
}

// A stored failure counts as known too. The carved test catches a next square that was blocked
// before _marksCount went up; one who stands in a blocked square himself may go on.
bool Grid::KnowsWay(const Node& start, const Node& goal, TeamId team) const {
    return start.wayGoal == &goal && start.wayTeam == team && start.wayMarks == _marksCount &&
           !(start.wayNext && start.wayNext->isCarved && !start.isCarved);
}

void Grid::FindWay(Node& start, Node& goal, TeamId team) {
    const auto keep = [&](Node& from, const Node* next) {
        from.wayNext = next;
        from.wayGoal = &goal;
        from.wayTeam = team;
        from.wayMarks = _marksCount;
    };
    if (!Search(start, goal, team)) {
        keep(start, nullptr);
        return;
    }
    // Each square on the way knows it from now on.
    const Node* node = &goal;
    // The start is its own parent, so when start and goal are the same the loop runs once and the
    // waypoint is that square's own position.
    do {
        keep(*node->parent, node);
        node = node->parent;
    } while (node != &start);
}

bool Grid::Search(Node& start, Node& goal, TeamId team) {
    ++_search;
    _heap.Clear();
    Refresh(start);
    start.parent = &start;
    start.distance = 0;
    start.score = Heuristic(start, goal);
    _heap.Push(start);
    // The least score leaves the heap first, and a node taken out is final. The goal counts only
    // when popped, as a cheaper way to it may turn up while it waits.
    while (!_heap.IsEmpty()) {
        Node& node = _heap.Pop();
        node.isProcessed = true;
        if (&node == &goal)
            return true;
        const float weightMult = node.GetWeightMult(team);
        for (const Edge& edge : node.edges) {
            Node& next = _nodes[edge.nodeIndex];
            Refresh(next);
            // There are ways out of what is blocked, but none in.
            if (next.isProcessed || !next.isActive || (next.isCarved && !node.isCarved))
                continue;
            const float distance = node.distance + edge.weight * weightMult;
            if (distance >= next.distance)
                continue;
            next.parent = &node;
            next.distance = distance;
            next.score = distance + Heuristic(next, goal);
            if (next.heapIndex >= 0)
                _heap.MoveUp(next);
            else
                _heap.Push(next);
        }
    }
    return false;
}

// The heap has the least score on top, with the children of a place at 2 * index + 1 and 2 * index
// + 2. heapIndex must match the place, as MoveUp starts from it.
void Grid::BinaryHeap::Put(Node& node, std::size_t index) {
    _nodes[index] = &node;
    node.heapIndex = static_cast<int>(index);
}

void Grid::BinaryHeap::Push(Node& node) {
    _nodes.push_back(&node);
    node.heapIndex = static_cast<int>(_nodes.size()) - 1;
    MoveUp(node);
}

void Grid::BinaryHeap::MoveUp(Node& node) {
    auto index = static_cast<std::size_t>(node.heapIndex);
    while (index > 0 && node.score < _nodes[(index - 1) / 2]->score) {
        Put(*_nodes[(index - 1) / 2], index);
        index = (index - 1) / 2;
    }
    Put(node, index);
}

// Needs a heap that isn't empty. The last node fills the gap: smaller children move up until it
// fits, and it is written once at the end. With a single node, first and moved are the same and
// nothing is written back.
Grid::Node& Grid::BinaryHeap::Pop() {
    Node& first = *_nodes[0];
    first.heapIndex = -1;
    Node& moved = *_nodes.back();
    _nodes.pop_back();
    std::size_t index = 0;
    while (2 * index + 1 < _nodes.size()) {
        std::size_t child = 2 * index + 1;
        if (child + 1 < _nodes.size() && _nodes[child + 1]->score < _nodes[child]->score)
            ++child;
        if (moved.score <= _nodes[child]->score)
            break;
        Put(*_nodes[child], index);
        index = child;
    }
    if (!_nodes.empty())
        Put(moved, index);
    return first;
}

// _centerArea holds two limits on world z, and both limits themselves belong to the center.
Grid::NodePositionType Grid::GetNodeType(const Node& node) const {
    return node.position.z < _centerArea.x   ? NodePositionType::Left
           : node.position.z > _centerArea.y ? NodePositionType::Right
                                             : NodePositionType::Center;
}

Grid::Node* Grid::RandomNode(NodePositionType type) {
    return RandomNodeInRadius(type, {}, 0, farAway);
}

Grid::Node* Grid::RandomNodeInRadius(NodePositionType type, const Vector3& position, float minRadius, float maxRadius) {
    // One pass: each candidate replaces the choice as often as is fair.
    Node* chosen = nullptr;
    int count = 0;
    for (Node& node : _nodes) {
        if (!node.isReachable || node.isCarved || (type != NodePositionType::Any && GetNodeType(node) != type))
            continue;
        // Only nodes within the radii raise count. If Next draws evenly below count, the third
        // replaces the choice with chance 1/3, and the first two keep 1/2 * 2/3 = 1/3 each.
        // Without candidates the result is null.
        const float distance = Vector3::Distance(node.position, position);
        if (distance >= minRadius && distance <= maxRadius && Utils::RandomUtils::Next(++count) == 0)
            chosen = &node;
    }
    return chosen;
}

} // namespace Game::AI
