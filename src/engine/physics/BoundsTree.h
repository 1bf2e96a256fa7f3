#pragma once

#include "engine/math/Vector.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <span>
#include <vector>

namespace Engine {

// A box along the axes of the world.
struct Bounds {
    bool operator==(const Bounds&) const = default;

    Vector3 min;
    Vector3 max;

    // All comparisons at once: most boxes that are asked about miss, and nobody can foretell in which of them.
    bool Overlaps(const Bounds& other) const {
        return (min.x <= other.max.x) & (other.min.x <= max.x) & (min.y <= other.max.y) & (other.min.y <= max.y) &
               (min.z <= other.max.z) & (other.min.z <= max.z);
    }
    bool Contains(const Bounds& other) const {
        return min.x <= other.min.x && other.max.x <= max.x && min.y <= other.min.y && other.max.y <= max.y &&
               min.z <= other.min.z && other.max.z <= max.z;
    }
    Bounds Merged(const Bounds& other) const;
    Bounds Grown(const Vector3& by) const { return {min - by, max + by}; }
    Bounds Grown(float by) const { return Grown(Vector3(by, by, by)); }
    float Area() const;
};

// Finds what lies in a box or along a ray among thousands of boxes. Equal calls build equal trees, so that results
// come in the same order in every run. Callbacks must not change the tree.
class BoundsTree {
public:
    // One bit for each kind of item. Questions pass by where nothing is of theirs.
    using Kinds = std::uint64_t;

    static constexpr int None = -1;
    static constexpr Kinds AnyKind = ~Kinds();

    // Returns the leaf, which stays valid until it is removed.
    int Insert(const Bounds& bounds, uint32_t item, Kinds kinds = AnyKind);
    void Remove(int leaf);
    // Leaves some room around the new box, within which further moves cost nothing.
    void Move(int leaf, const Bounds& bounds);
    // Groups the leaves anew so that questions meet the fewest boxes. It pays once most of them have come.
    void Rebuild();
    // Room for nodes: about two for each leaf.
    std::size_t Size() const { return _nodes.size(); }

    // Calls visit(item) for each leaf whose box overlaps.
    template <typename Visit>
    void Query(const Bounds& bounds, Kinds kinds, Visit&& visit) const;

    // Follows a box of the given half size along a unit direction, roughly from near to far. visit(item, maxDistance)
    // returns the distance beyond which nothing matters any more.
    template <typename Visit>
    void Cast(const Vector3& origin, const Vector3& direction, const Vector3& halfSize, float maxDistance, Kinds kinds,
              Visit&& visit) const;

private:
    // No way down is longer: one side of a node may be deeper than the other by MostLean, and a rebuilt tree has
    // MostUneven levels before its leaves are halved at each.
    static constexpr int StackSize = 96;
    static constexpr int MostLean = 4, MostUneven = 24;
    static constexpr float Missed = std::numeric_limits<float>::infinity();

    struct alignas(64) Node { // what a question reads of it comes at once
        Bounds bounds;
        int left = None; // None: a leaf
        int right = None;
        Kinds kinds = 0; // of all below
        uint32_t item = 0;
        int parent = None; // next free node while unused
        int height = 0;
    };

    // Questions spend most of their time with boxes that miss, so they take four numbers of a box at once.
    using Four = float __attribute__((vector_size(16)));
    static Four FourOf(const Bounds& bounds, std::size_t from) {
        static_assert(sizeof(Bounds) == 6 * sizeof(float));
        Four four;
        std::memcpy(&four, reinterpret_cast<const std::byte*>(&bounds) + from * sizeof(float), sizeof four);
        return four;
    }
    static Four LowerOf(const Bounds& bounds) { return FourOf(bounds, 0); } // min, and max.x
    static Four UpperOf(const Bounds& bounds) { return FourOf(bounds, 2); } // min.z, and max

    // A box prepared for testing many others.
    struct Box {
        Four most, least; // what the lower and the upper four may be

        explicit Box(const Bounds& bounds)
            : most{bounds.max.x, bounds.max.y, bounds.max.z, std::numeric_limits<float>::infinity()},
              least{-std::numeric_limits<float>::infinity(), bounds.min.x, bounds.min.y, bounds.min.z} {}
        bool Overlaps(const Bounds& other) const {
            return __builtin_reduce_and((LowerOf(other) <= most) & (UpperOf(other) >= least)) != 0;
        }
    };

    // A ray prepared for testing many boxes.
    struct Ray {
        Four origin, inverse, halfSize;

        Ray(const Vector3& origin, const Vector3& direction, const Vector3& halfSize);
        float Enter(const Bounds& bounds, float maxDistance) const;
    };

    template <typename Visit>
    void QueryLeaves(const Bounds& bounds, Kinds kinds, Visit&& visit) const;

    int Allocate();
    void Free(int node);
    void Link(int leaf);
    void Unlink(int leaf);
    void RefitUpwards(int node);
    int Balance(int node);
    int Lift(int node, int child);
    void Refit(int node);
    void ReplaceChild(int parent, int from, int to);
    int Build(std::span<int> leaves, int depth);
    std::size_t Split(std::span<int> leaves) const;

    std::vector<Node> _nodes;
    int _root = None;
    int _free = None;
};

inline float BoundsTree::Ray::Enter(const Bounds& bounds, float maxDistance) const {
    const Four upper = UpperOf(bounds);
    const Four first = (LowerOf(bounds) - halfSize - origin) * inverse;
    const Four second = (__builtin_shufflevector(upper, upper, 1, 2, 3, 0) + halfSize - origin) * inverse;
    const Four in = second < first ? second : first, out = first < second ? second : first;
    const float enter = std::max(std::max(std::max(0.0f, in[0]), in[1]), in[2]);
    const float leave = std::min(std::min(std::min(maxDistance, out[0]), out[1]), out[2]);
    return enter <= leave ? enter : Missed;
}

template <typename Visit>
void BoundsTree::Query(const Bounds& bounds, Kinds kinds, Visit&& visit) const {
    QueryLeaves(bounds, kinds, [&](const Node& leaf) { visit(leaf.item); });
}

template <typename Visit>
void BoundsTree::QueryLeaves(const Bounds& bounds, Kinds kinds, Visit&& visit) const {
    const Box box(bounds);
    int stack[StackSize];
    int size = 0;
    const auto consider = [&](int node) {
        stack[size] = node;
        size +=
            static_cast<int>(box.Overlaps(_nodes[node].bounds)) & static_cast<int>((_nodes[node].kinds & kinds) != 0);
    };
    if (_root != None)
        consider(_root);
    while (size > 0) {
        const Node& node = _nodes[stack[--size]];
        if (node.left == None) {
            visit(node);
            continue;
        }
        consider(node.right);
        consider(node.left);
    }
}

template <typename Visit>
void BoundsTree::Cast(const Vector3& origin, const Vector3& direction, const Vector3& halfSize, float maxDistance,
                      Kinds kinds, Visit&& visit) const {
    struct Entry {
        int node;
        float distance;
    };
    if (_root == None)
        return;
    const Ray ray(origin, direction, halfSize);
    // What lies around a short way is found faster than what lies along it.
    constexpr float shortWay = 4;
    if (maxDistance < shortWay) {
        const Vector3 end = origin + direction * maxDistance;
        const Bounds way = Bounds{origin, origin}.Merged({end, end}).Grown(halfSize);
        QueryLeaves(way, kinds, [&](const Node& leaf) {
            if (ray.Enter(leaf.bounds, maxDistance) != Missed)
                maxDistance = visit(leaf.item, maxDistance);
        });
        return;
    }
    Entry stack[StackSize];
    int size = 0;
    const auto enter = [&](int node) {
        return Entry{node, (_nodes[node].kinds & kinds) != 0 ? ray.Enter(_nodes[node].bounds, maxDistance) : Missed};
    };
    const auto push = [&](const Entry& entry) {
        stack[size] = entry;
        size += entry.distance != Missed;
    };
    push(enter(_root));
    while (size > 0) {
        const Entry entry = stack[--size];
        if (entry.distance > maxDistance)
            continue;
        const Node& node = _nodes[entry.node];
        if (node.left == None) {
            maxDistance = visit(node.item, maxDistance);
            continue;
        }
        const Entry left = enter(node.left), right = enter(node.right);
        const bool leftFirst = left.distance <= right.distance;
        push(leftFirst ? right : left);
        push(leftFirst ? left : right);
    }
}

} // namespace Engine
