#pragma once

#include "battle_net/GameTime.h"
#include "content/battle/TeamId.h"
#include "core/frame/Singletons.h"
#include "engine/physics/BoundsTree.h"

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Engine {
class Collider;
struct PhysicsFilter;
struct RaycastHit;
} // namespace Engine

namespace Game::AI {

// A thing in the level that blocks the way of bots.
class Carve : public Engine::Component {
    REFLECTED(Carve)

public:
    std::vector<Engine::Collider*> Colliders() const;
    bool IsEnablable() const { return _enablable; }

private:
    bool _children = true;   // also the colliders below it
    bool _enablable = false; // it blocks only while it is there
};

// Where bots can walk: the squares of a grid over the level, and the ways between them. The level's still things are
// baked into it (tools/bake_grid); what moves is taken in after every round of the bots.
class Grid : public Utils::Singleton<Grid> {
    REFLECTED(Grid)

public:
    enum class SearchMode { Default = 0, Any = 1, Precise = 2 };
    enum class NodePositionType { Any = 0, Center = 1, Left = 2, Right = 3 };

    struct Edge {
        REFLECTED_RECORD(Edge)
        int nodeIndex = 0;
        float weight = 0; // metres, times the cost of the node it leads to
    };

    struct MultiplierPair {
        bool operator==(const MultiplierPair&) const = default;

        float gangMultiplier = 1;
        float swatMultiplier = 1;
    };

    struct Node {
        REFLECTED_RECORD(Node)
        float GetWeightMult(TeamId team) const;

        Engine::Vector3 position;
        bool isActive = false;    // there is ground that can be reached
        bool isReachable = false; // worth walking to
        std::vector<Edge> edges;
        float baseWeightMult = 1;
        bool isCarved = false;
        MultiplierPair weightMultipliers;

        // Of the search that met it last.
        std::uint32_t search = 0;
        bool isProcessed = false;
        float distance = 0;
        float score = 0;
        int heapIndex = -1;
        Node* parent = nullptr;

        // Where the last way that came by here leads, and for whom it holds.
        const Node* wayGoal = nullptr;
        const Node* wayNext = nullptr; // none: there is no way
        TeamId wayTeam = TeamId::NONE;
        std::uint32_t wayMarks = 0;
    };

    // The next point on the cheapest way between two nodes. False when there is none.
    bool Path(Node* start, Node* goal, Engine::Vector3& waypoint, TeamId team);
    // Where to turn from a place in the square: from its edge a corner may stand before the waypoint, and the ways lead
    // from middle to middle.
    Engine::Vector3 AroundCorner(const Engine::Vector3& place, const Node& square,
                                 const Engine::Vector3& waypoint) const;
    // The node around the position, or else the nearest one that is free; null only without such.
    Node* FindNode(const Engine::Vector3& position, SearchMode mode);
    // Null when there is none.
    Node* RandomNode(NodePositionType type);
    Node* RandomNodeInRadius(NodePositionType type, const Engine::Vector3& position, float minRadius, float maxRadius);
    NodePositionType GetNodeType(const Node& node) const;

    void UpdateGrid();
    // The colliders that block, anew.
    void ProcessChangesInLevelStructure();
    // Costs the team's enemies so many times the way.
    void AddMultiplierZone(const Engine::Collider* collider, float multiplier, TeamId team);
    void RemoveMultiplierZone(const Engine::Collider* collider) { _multiplierZones.erase(collider); }

    float GridSize() const { return _gridSize; }
    GameTime UpdateTime() const { return _updateTime; }
    const std::vector<Node>& Nodes() const { return _nodes; }

    // Lays the grid over the colliders that stand there now.
    void Bake();

    // A level without a baked grid gets it now, which takes a while.
    void Start() override;

private:
    // What changes the squares below it.
    struct Mark {
        bool operator==(const Mark&) const = default;

        Engine::Bounds place;
        bool isBlocking = true;
        MultiplierPair multipliers = {};
    };

    // The node with the least score comes first.
    class BinaryHeap {
    public:
        bool IsEmpty() const { return _nodes.empty(); }
        void Clear() { _nodes.clear(); }
        void Push(Node& node);
        void MoveUp(Node& node);
        Node& Pop();

    private:
        void Put(Node& node, std::size_t index);
        std::vector<Node*> _nodes;
    };

    void CountSquares();
    void MeasureEdges();
    void BakeEdges(int row, int column);
    bool CanStep(const Node& from, const Node& to) const;
    Engine::PhysicsFilter Still() const;
    // The ends of a character's capsule at the first place, above the steps to the second.
    std::pair<Engine::Vector3, Engine::Vector3> Body(const Engine::Vector3& from, const Engine::Vector3& to) const;
    std::optional<Engine::RaycastHit> WhatIsBetween(const Engine::Vector3& from, const Engine::Vector3& to,
                                                    float radius) const;
    void MarkReachable(Node& start);
    // Row and column; outside the grid those of the nearest square.
    std::pair<int, int> SquareAt(const Engine::Vector3& position) const;
    bool Contains(const Node& node, const Engine::Vector3& position, SearchMode mode) const;
    Node* FindNearestFree(const Engine::Vector3& position, bool withHeight);
    // Forgets what an earlier search left in the node.
    void Refresh(Node& node) const;
    void FindMarks(std::vector<Mark>& marks) const;
    bool KnowsWay(const Node& start, const Node& goal, TeamId team) const;
    void FindWay(Node& start, Node& goal, TeamId team);
    // Whether there is a way; the nodes' parents lead back along it.
    bool Search(Node& start, Node& goal, TeamId team);
    template <class Call>
    void ForNodesBelow(const Engine::Bounds& bounds, Call call);
    Node& NodeAt(int row, int column) { return _nodes[static_cast<std::size_t>(column + row * _colsCount)]; }

    float _xSize = 100;
    float _zSize = 100;
    float _gridSize = 1.5f;
    float _characterRadius = 0.35f;
    float _characterHeight = 1.8f;
    int _staticLayer = 1;
    float _stepSize = 0.6f;
    std::vector<Engine::Transform*> _traverseStarts;
    Engine::Vector2 _centerArea{-10, 10}; // the band between left and right, along z
    std::vector<Engine::Ref<Engine::Collider>> _enablableCarves;

    std::vector<Node> _nodes; // row by row along x
    int _rowsCount = 0;
    int _colsCount = 0;
    std::vector<Engine::Ref<Engine::Collider>> _carves;
    std::unordered_map<const Engine::Collider*, MultiplierPair> _multiplierZones;
    BinaryHeap _heap;
    std::uint32_t _search = 0;
    std::vector<Mark> _marks, _newMarks;
    std::uint32_t _marksCount = 1; // how often ways had to be found anew
    GameTime _waysTime;            // when they last had to
    bool _areWaysOld = false;      // and will have to soon
    GameTime _updateTime;
};

} // namespace Game::AI
