/*
 * Keeps boxes in a binary tree whose nodes all sit in one array and name each other by index. A
 * leaf holds one item, and an inner node holds the box and the kinds of everything below it.
 * Insert, Move and Remove hang a leaf in or take it out, then walk to the root to refit and
 * rebalance what lies above. Rebuild throws away the inner nodes and groups the same leaves from
 * the top down. Leaf numbers outlast all of this, while inner nodes come and go through a free
 * list.
 */
#include "engine/physics/BoundsTree.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

// Room left around a moving box, in metres.
constexpr float MovingMargin = 0.25f;

// Gives a huge finite number with the right sign instead of infinity: 0 becomes 1e20. Otherwise a
// ray that runs exactly along the side of a box would multiply zero by infinity, and the resulting
// NaN would spoil the comparisons in Enter.
float SafeInverse(float value) {
    return 1.0f / (std::abs(value) > 1e-20f ? value : std::copysign(1e-20f, value));
}

} // namespace

Bounds Bounds::Merged(const Bounds& other) const {
    return {{std::min(min.x, other.min.x), std::min(min.y, other.min.y), std::min(min.z, other.min.z)},
            {std::max(max.x, other.max.x), std::max(max.y, other.max.y), std::max(max.z, other.max.z)}};
}

// Half the surface, which is enough since areas are only compared: a box of 1 by 2 by 3 gives 2 +
// 6 + 3 = 11, not 22.
float Bounds::Area() const {
    const Vector3 size = max - min;
    return size.x * size.y + size.y * size.z + size.z * size.x;
}

// The fourth number of each stays zero; Enter looks at the first three alone.
BoundsTree::Ray::Ray(const Vector3& origin, const Vector3& direction, const Vector3& halfSize)
    : origin{origin.x, origin.y, origin.z},
      inverse{SafeInverse(direction.x), SafeInverse(direction.y), SafeInverse(direction.z)},
      halfSize{halfSize.x, halfSize.y, halfSize.z} {}

int BoundsTree::Insert(const Bounds& bounds, uint32_t item, Kinds kinds) {
    const int leaf = Allocate();
    _nodes[leaf].bounds = bounds;
    _nodes[leaf].item = item;
    _nodes[leaf].kinds = kinds;
    Link(leaf);
    return leaf;
}

// Unlink has to come first: it reads the leaf's parent, which Free overwrites with the link to the
// next free node.
void BoundsTree::Remove(int leaf) {
    Unlink(leaf);
    Free(leaf);
}

void BoundsTree::Move(int leaf, const Bounds& bounds) {
    // The stored box may be larger than the real one. After a move to 0..1 on an axis it spans
    // -0.25..1.25, so going on to 0.2..1.2 changes nothing here, but questions may also find
    // leaves that are merely near.
    if (_nodes[leaf].bounds.Contains(bounds))
        return;
    // Taking the leaf out frees its parent and linking it again takes a node back, so a move
    // doesn't grow the array.
    Unlink(leaf);
    _nodes[leaf].bounds = bounds.Grown(MovingMargin);
    Link(leaf);
}

// Growing the array may relocate it, so no reference to a node may be kept across this call.
int BoundsTree::Allocate() {
    if (_free == None) {
        _nodes.emplace_back();
        return static_cast<int>(_nodes.size()) - 1;
    }
    const int node = _free;
    _free = _nodes[node].parent;
    _nodes[node] = Node();
    return node;
}

void BoundsTree::Free(int node) {
    _nodes[node].parent = _free;
    _free = node;
}

// Expects the leaf's box to be set. The leaf and the sibling found for it get a new common parent
// in the sibling's old place.
void BoundsTree::Link(int leaf) {
    if (_root == None) {
        _root = leaf;
        _nodes[leaf].parent = None;
        return;
    }
    // Go down to where the new leaf adds the least surface.
    const Bounds bounds = _nodes[leaf].bounds;
    int sibling = _root;
    while (_nodes[sibling].left != None) {
        const Node& node = _nodes[sibling];
        const float merged = node.bounds.Merged(bounds).Area();
        // Going further down enlarges this node's box anyway, so both ways down bear that cost.
        const float inherited = merged - node.bounds.Area();
        const auto costBelow = [&](int child) {
            const Node& next = _nodes[child];
            const float area = next.bounds.Merged(bounds).Area();
            // A leaf would need a new parent around both, which costs its whole area; an inner
            // node only grows. If this node grows from 10 to 14, a leaf child with a merged area
            // of 6 costs 4 + 6 = 10, and an inner child growing from 5 to 8 costs 4 + 3 = 7. Both
            // beat stopping here for 14.
            return inherited + (next.left == None ? area : area - next.bounds.Area());
        };
        const float left = costBelow(node.left);
        const float right = costBelow(node.right);
        if (merged < left && merged < right)
            break;
        sibling = left <= right ? node.left : node.right;
    }
    const int parent = Allocate();
    const int above = _nodes[sibling].parent;
    ReplaceChild(above, sibling, parent);
    _nodes[parent].parent = above;
    _nodes[parent].left = sibling;
    _nodes[parent].right = leaf;
    _nodes[sibling].parent = parent;
    _nodes[leaf].parent = parent;
    RefitUpwards(parent);
}

// The sibling moves up into the parent's place and the parent is freed. The leaf keeps its box,
// item and kinds, so that Move can link it again.
void BoundsTree::Unlink(int leaf) {
    const int parent = _nodes[leaf].parent;
    if (parent == None) {
        _root = None;
        return;
    }
    const int above = _nodes[parent].parent;
    const int sibling = _nodes[parent].left == leaf ? _nodes[parent].right : _nodes[parent].left;
    ReplaceChild(above, parent, sibling);
    _nodes[sibling].parent = above;
    Free(parent);
    RefitUpwards(above);
}

void BoundsTree::RefitUpwards(int node) {
    while (node != None) {
        Refit(node);
        // Balance may have put another node on top here, so the way up goes on from the one it
        // returns.
        node = _nodes[Balance(node)].parent;
    }
}

// Needs the heights of both children to be right, which holds because the refitting goes from the
// bottom up.
int BoundsTree::Balance(int node) {
    const int left = _nodes[node].left;
    const int right = _nodes[node].right;
    const int lean = _nodes[right].height - _nodes[left].height;
    if (lean > MostLean)
        return Lift(node, right);
    if (lean < -MostLean)
        return Lift(node, left);
    return node;
}

// Puts a child into its parent's place; the parent becomes its child and takes over the lower grandchild.
int BoundsTree::Lift(int node, int child) {
    // The child is at least five levels high here, so it surely has two children. Say it has
    // height 6 with grandchildren of 5 and 3, beside a sibling of height 1: the old parent gets
    // height 4, the child 6, and the whole part shrinks from 7 to 6.
    const int stays = _nodes[node].left == child ? _nodes[node].right : _nodes[node].left;
    int taller = _nodes[child].left;
    int lower = _nodes[child].right;
    if (_nodes[lower].height > _nodes[taller].height)
        std::swap(taller, lower);

    const int above = _nodes[node].parent;
    ReplaceChild(above, node, child);
    _nodes[child].parent = above;
    _nodes[child].left = node;
    _nodes[child].right = taller;
    _nodes[node].parent = child;
    _nodes[node].left = stays;
    _nodes[node].right = lower;
    _nodes[lower].parent = node;
    // The old parent goes first, since it now lies below the child and the child's box and height
    // are made from it.
    Refit(node);
    Refit(child);
    return child;
}

// For inner nodes only: a leaf has no children to read.
void BoundsTree::Refit(int node) {
    const Node& left = _nodes[_nodes[node].left];
    const Node& right = _nodes[_nodes[node].right];
    _nodes[node].bounds = left.bounds.Merged(right.bounds);
    _nodes[node].kinds = left.kinds | right.kinds;
    _nodes[node].height = 1 + std::max(left.height, right.height);
}

// Changes the link downwards only; the caller sets the parent of the node that moves in.
void BoundsTree::ReplaceChild(int parent, int from, int to) {
    if (parent == None)
        _root = to;
    else if (_nodes[parent].left == from)
        _nodes[parent].left = to;
    else
        _nodes[parent].right = to;
}

void BoundsTree::Rebuild() {
    if (_root == None)
        return;
    std::vector<int> leaves, open = {_root};
    while (!open.empty()) {
        const int node = open.back();
        open.pop_back();
        if (_nodes[node].left == None) {
            leaves.push_back(node);
            continue;
        }
        open.push_back(_nodes[node].left);
        open.push_back(_nodes[node].right);
        // Build needs one inner node fewer than there are leaves, which is just what is freed
        // here, so the array keeps its size.
        Free(node);
    }
    _root = Build(leaves, 0);
    _nodes[_root].parent = None;
}

int BoundsTree::Build(std::span<int> leaves, int depth) {
    if (leaves.size() == 1)
        return leaves.front();
    // Uneven parts are allowed for the first levels only; halving after that bounds the depth, on
    // which the fixed stacks of Query and Cast rely. Both parts must hold a leaf, or this would
    // never end.
    const std::size_t half = depth < MostUneven ? Split(leaves) : leaves.size() / 2;
    const int left = Build(leaves.first(half), depth + 1), right = Build(leaves.subspan(half), depth + 1);
    const int node = Allocate();
    _nodes[node].left = left;
    _nodes[node].right = right;
    _nodes[left].parent = _nodes[right].parent = node;
    Refit(node);
    return node;
}

// Parts the leaves where the two boxes around them have the least surface, each counted once for each of its leaves.
std::size_t BoundsTree::Split(std::span<int> leaves) const {
    constexpr int SliceCount = 16;
    struct Slice {
        Bounds bounds;
        std::size_t count = 0;

        void Add(const Slice& other) {
            // The box of an empty slice means nothing and must not be merged in.
            if (other.count > 0)
                bounds = count > 0 ? bounds.Merged(other.bounds) : other.bounds;
            count += other.count;
        }
        float Cost() const { return count > 0 ? bounds.Area() * static_cast<float>(count) : 0; }
    };
    const auto middle = [this](int leaf) {
        return (_nodes[leaf].bounds.min + _nodes[leaf].bounds.max) * 0.5f;
    };
    Bounds middles = {middle(leaves.front()), middle(leaves.front())};
    for (const int leaf : leaves)
        middles = middles.Merged({middle(leaf), middle(leaf)});

    float best = std::numeric_limits<float>::infinity();
    float Vector3::* bestAxis = nullptr;
    int bestSlice = 0;
    // With middles from 0 to 8, one at 3 falls into slice 6. The one at 8 would get 16 and is held
    // at 15.
    const auto sliceOf = [&](int leaf, float Vector3::* axis) {
        const float share = (middle(leaf).*axis - middles.min.*axis) / (middles.max.*axis - middles.min.*axis);
        return std::clamp(static_cast<int>(share * SliceCount), 0, SliceCount - 1);
    };
    for (float Vector3::* axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        // Too narrow to divide by. Written as a negation so that NaN is passed over too.
        if (!(middles.max.*axis - middles.min.*axis > 1e-3f))
            continue;
        Slice slices[SliceCount], below[SliceCount], above;
        for (const int leaf : leaves)
            slices[sliceOf(leaf, axis)].Add({_nodes[leaf].bounds, 1});
        below[0] = slices[0];
        for (int i = 1; i < SliceCount; ++i) {
            below[i] = below[i - 1];
            below[i].Add(slices[i]);
        }
        // A cut at i leaves slices 0 to i - 1 on one side and the rest on the other. Going down,
        // the upper side grows by one slice each time, while the lower sides are already summed
        // up.
        for (int i = SliceCount - 1; i > 0; --i) {
            above.Add(slices[i]);
            const float cost = below[i - 1].Cost() + above.Cost();
            if (below[i - 1].count > 0 && above.count > 0 && cost < best) {
                best = cost;
                bestAxis = axis;
                bestSlice = i;
            }
        }
    }
    if (!bestAxis) // all in one place
        return leaves.size() / 2;
    // Uses the same slices as the counting did, so neither side can come out empty.
    const auto end =
        std::partition(leaves.begin(), leaves.end(), [&](int leaf) { return sliceOf(leaf, bestAxis) < bestSlice; });
    return static_cast<std::size_t>(end - leaves.begin());
}

} // namespace Engine
