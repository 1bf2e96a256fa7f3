#pragma once

#include "engine/base/Recycled.h"
#include "engine/physics/Body.h"
#include "engine/physics/BodyJoint.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/ContactSolver.h"
#include "engine/physics/Surroundings.h"

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_set>
#include <utility>
#include <vector>

namespace Engine {

struct ColliderState {
    CollisionShape shape = {};
    Pose pose = {};       // within the body, or in the world without one
    Body* body = nullptr; // several colliders may belong to one body
    int layer = 0;
    std::uint32_t excludedLayers = 0; // one bit for each: it passes through what is there
    bool isTrigger = false;
    bool noticesExtras = false; // as a trigger
    float friction = 0.6f;
    float bounciness = 0;

    bool operator==(const ColliderState&) const = default;
};

// Which colliders a question is about.
struct ColliderFilter {
    std::uint32_t layers = ~0u;
    bool triggers = true;
    bool extras = false;            // also extras, once they move
    std::uint32_t solidFor = 0;     // layers: without what lets any of them through
    Surroundings* around = nullptr; // of who asks, always about the same layers
};

struct ColliderHit {
    ColliderId collider;
    ShapeHit at;
};

// What changed, or went on, between two colliders in the last step.
class ColliderMeeting {
public:
    enum class Phase : std::uint8_t { Enter, Stay, Exit };

    ColliderId first; // created before the second one
    ColliderId second;
    Phase phase;
    bool isTrigger; // at least one of the two is a trigger

private:
    friend class PhysicsSpace;

    std::size_t _firstPoint;
    std::size_t _pointCount;
};

// Bodies and colliders by plain numbers: moves them in fixed steps and answers where things are. It knows nothing of
// scenes. Equal calls give equal results, and nothing is allocated by queries and steps once it is warm.
class PhysicsSpace {
public:
    static constexpr int LayerCount = 32;

    PhysicsSpace();
    ~PhysicsSpace();
    PhysicsSpace(const PhysicsSpace&) = delete;
    PhysicsSpace& operator=(const PhysicsSpace&) = delete;

    // Does nothing for a body that is already here. A body leaves when it is destroyed.
    void Add(Body& body);
    void Remove(Body& body);
    // A joint ends with the first of its bodies that leaves.
    void Add(BodyJoint& joint);
    void Remove(BodyJoint& joint);

    // Takes part in nothing until it is placed. Its place in the order of creation is that of this call.
    ColliderId CreateCollider();
    void DestroyCollider(ColliderId id);
    void Place(ColliderId id, const ColliderState& state);
    void Withdraw(ColliderId id);
    bool IsPlaced(ColliderId id) const { return _colliders[id].leaf != BoundsTree::None; }
    const ColliderState& StateOf(ColliderId id) const { return _colliders[id].state; }
    // Brings the colliders of a body to where the body is.
    void RefreshColliders(Body& body);

    bool DoLayersCollide(int a, int b) const { return (_collidingLayers[a] >> b & 1) != 0; }
    void SetLayersCollide(int a, int b, bool collide);
    // The two don't notice each other any more, as long as both exist.
    void IgnoreEachOther(ColliderId a, ColliderId b);

    void Step(float seconds);

    void SetExtra(Body& body, bool value);
    // Extras don't move until somebody looks, but for those that must (Body::movesUnseen). Then they make up for the
    // steps that they missed, among all else as it stands now, and move along from there on.
    void ShowExtras();
    bool AreExtrasShown() const { return _areExtrasShown; }

    // Of the last step, in the order in which the colliders were created; then what lies still in triggers, and what
    // they noticed of extras. Nothing is told of two that rest on each other.
    std::span<const ColliderMeeting> Meetings() const { return _meetings; }
    // Where the two touch, as the first one sees it. Triggers have no such points.
    std::span<const ContactPoint> ContactsOf(const ColliderMeeting& meeting) const {
        return std::span(_points).subspan(meeting._firstPoint, meeting._pointCount);
    }
    std::span<Body* const> Bodies() const { return _bodies; }
    std::span<Body* const> Extras() const { return _extras.bodies; }
    // Those of the bodies that were moved since this was last asked for.
    template <typename Call>
    static void TakeMoved(std::span<Body* const> bodies, Call&& call);

    // The first collider that a shape meets on its way along a unit direction.
    std::optional<ColliderHit> Cast(const CollisionShape& shape, const Pose& from, const Vector3& direction,
                                    float maxDistance, const ColliderFilter& filter) const;
    // Every collider on the way, the nearest first; the buffer is emptied first.
    void CastAll(const CollisionShape& shape, const Pose& from, const Vector3& direction, float maxDistance,
                 const ColliderFilter& filter, std::vector<ColliderHit>& hits) const;
    // In order of creation; the buffer is emptied first.
    void Overlap(const CollisionShape& shape, const Pose& at, const ColliderFilter& filter,
                 std::vector<ColliderId>& found) const;
    bool IsAnyOverlapping(const CollisionShape& shape, const Pose& at, const ColliderFilter& filter) const;
    Vector3 ClosestPoint(ColliderId id, const Vector3& point) const;
    const Bounds& BoundsOf(ColliderId id) const { return _colliders[id].bounds; }

    Vector3 gravity = {0, -9.81f, 0};

private:
    struct Collider {
        ColliderState state;
        Frame frame;
        Bounds bounds;
        std::uint32_t order = 0;
        int leaf = BoundsTree::None; // None: withdrawn
        bool ignoresOthers = false;
    };

    // Two colliders near each other.
    struct Pair {
        std::uint64_t key = 0; // by the order of creation of the first, then of the second
        ColliderId first = 0;
        ColliderId second = 0;
        ContactSolver::Memory contacts = nullptr;
        bool isTrigger = false;
        bool isTouching = false;
        bool isGone = false;
    };

    // The extras move after all others, which then hold still.
    enum class Turn : std::uint8_t { Others, Extras, MissedByExtras };

    // Takes the place of what the others have when it is their turn.
    struct ExtraState {
        BoundsTree tree;
        BriefList<Body*> bodies;
        BriefList<BodyJoint*> joints;
        BriefList<Pair> pairs;
        BriefList<ColliderMeeting> meetings;
        BriefList<ContactPoint> points;
    };

    void Simulate(std::span<Body* const> bodies, float seconds);
    void StepExtras(Turn turn, int step, float seconds);

    void Refresh(ColliderId id);
    void UpdateMass(Body& body);
    // To be called before and after a change of the collider.
    void Disturb(ColliderId id);
    void WakeAll();
    // Nothing changes between a sleeping body and what doesn't move either.
    bool IsStill(const Pair& pair) const;
    // True when somebody slept.
    bool WakeWhatIsHit(const Pair& pair);
    static bool WakeWhoIsHit(Body& a, Body& b);
    bool AreJoined(const Body& a, const Body& b) const;
    void HoldJoints();
    static bool Passes(const Collider& collider, const ColliderFilter& filter);
    void FindPairs(std::span<Body* const> bodies);
    // Those of which one side moves again.
    void ResumePairs();
    void AddNear(ColliderId id);
    // Calls visit(id) for what stands there, of the kinds that these surroundings are about.
    template <typename Visit>
    void QueryAround(Surroundings& around, const Bounds& near, BoundsTree::Kinds kinds, Visit&& visit) const;
    // Of a standing collider: those that move take note.
    void NoteChange(ColliderId id);
    static bool IsExtra(const Collider& collider) { return collider.state.body && collider.state.body->_isExtra; }
    static bool IsExtra(const BodyJoint& joint);
    bool IsWaiting(const Collider& collider) const {
        return !_areExtrasShown && IsExtra(collider) && !collider.state.body->movesUnseen;
    }
    // By layer, triggers apart.
    static BoundsTree::Kinds KindOf(const ColliderState& state) {
        return BoundsTree::Kinds(1) << (state.isTrigger ? LayerCount + state.layer : state.layer);
    }
    static BoundsTree::Kinds KindsIn(std::uint32_t layers, bool triggers) {
        return layers | (triggers ? BoundsTree::Kinds(layers) << LayerCount : 0);
    }
    // What the collider may touch.
    BoundsTree::Kinds KindsFor(const Collider& collider) const {
        return KindsIn(_collidingLayers[collider.state.layer] & ~collider.state.excludedLayers, true);
    }
    BoundsTree& TreeOf(const Collider& collider) {
        return !collider.state.body ? _standing : collider.state.body->_isExtra ? _extras.tree : _moving;
    }
    // The same as in one tree.
    template <typename Visit>
    void Query(const Bounds& bounds, const ColliderFilter& filter, Visit&& visit) const;
    template <typename Visit>
    void Cast(const Vector3& origin, const Vector3& direction, const Vector3& halfSize, float maxDistance,
              const ColliderFilter& filter, Visit&& visit) const;
    bool DoLayersMeet(const Collider& a, const Collider& b) const;
    bool MayTouch(const Collider& a, const Collider& b) const;
    static std::uint64_t KeyOf(const Collider& a, const Collider& b);
    void Collide(Pair& pair);
    void Meet(Pair& pair);
    // The points of the two are those from there on.
    void AddMeeting(const Pair& pair, ColliderMeeting::Phase phase, std::size_t firstPoint);
    float FreeTime(const Body& body, float seconds) const;

    std::vector<Collider> _colliders;
    std::vector<ColliderId> _unused;
    std::uint32_t _created = 0;
    std::uint32_t _sorted = 0; // so many had been created when what stands was last grouped anew
    BoundsTree _standing;      // colliders without a body
    BoundsTree _moving;
    std::vector<Surroundings> _surroundings; // by id
    std::uint32_t _search = 1;
    BriefList<ColliderId> _changed; // standing colliders, since the search began
    BriefList<Body*> _bodies;       // in the order in which they were added
    BriefList<BodyJoint*> _joints;

    BriefList<Pair> _pairs;   // by key
    BriefList<Pair> _resting; // left alone until one side moves; none of extras
    BriefList<Pair> _near;
    BriefList<Pair> _merged;
    BriefList<ColliderMeeting> _meetings;
    BriefList<ContactPoint> _points;
    ExtraState _extras;
    ContactSolver _solver;
    std::uint32_t _collidingLayers[LayerCount];
    std::unordered_set<std::uint64_t> _ignored; // by the keys of their pairs
    Vector3 _lastGravity = gravity;
    float _lastSeconds = 0;
    int _step = 0;
    Turn _turn = Turn::Others;
    bool _areExtrasShown = false;
};

template <typename Visit>
void PhysicsSpace::Query(const Bounds& bounds, const ColliderFilter& filter, Visit&& visit) const {
    const BoundsTree::Kinds kinds = KindsIn(filter.layers, filter.triggers);
    _standing.Query(bounds, kinds, visit);
    _moving.Query(bounds, kinds, visit);
    if (filter.extras)
        _extras.tree.Query(bounds, kinds, [&](ColliderId id) {
            if (!IsWaiting(_colliders[id]))
                visit(id);
        });
}

template <typename Visit>
void PhysicsSpace::QueryAround(Surroundings& around, const Bounds& near, BoundsTree::Kinds kinds, Visit&& visit) const {
    constexpr float margin = 0.5f; // so much farther it looks than it must
    const auto add = [&](ColliderId id) {
        if ((KindOf(_colliders[id].state) & kinds) != 0)
            around.standing.push_back({_colliders[id].bounds, id});
    };
    if (around.search != _search || !around.searched.Contains(near)) {
        around.search = _search;
        around.searched = near.Grown(margin);
        around.standing.clear();
        _standing.Query(around.searched, kinds, add);
    } else {
        for (std::size_t i = around.changes; i < _changed.size(); ++i)
            if (around.searched.Overlaps(_colliders[_changed[i]].bounds))
                add(_changed[i]);
    }
    around.changes = _changed.size();
    for (const auto& [bounds, id] : around.standing)
        if (near.Overlaps(bounds) && IsPlaced(id) && !_colliders[id].state.body)
            visit(id);
}

template <typename Visit>
void PhysicsSpace::Cast(const Vector3& origin, const Vector3& direction, const Vector3& halfSize, float maxDistance,
                        const ColliderFilter& filter, Visit&& visit) const {
    const auto shorten = [&](ColliderId id, float max) {
        return maxDistance = visit(id, max);
    };
    const BoundsTree::Kinds kinds = KindsIn(filter.layers, filter.triggers);
    if (filter.around) {
        const Vector3 end = origin + direction * maxDistance;
        const Bounds way = Bounds{origin, origin}.Merged({end, end}).Grown(halfSize);
        QueryAround(*filter.around, way, kinds, [&](ColliderId id) { shorten(id, maxDistance); });
    } else {
        _standing.Cast(origin, direction, halfSize, maxDistance, kinds, shorten);
    }
    _moving.Cast(origin, direction, halfSize, maxDistance, kinds, shorten);
    if (filter.extras)
        _extras.tree.Cast(origin, direction, halfSize, maxDistance, kinds,
                          [&](ColliderId id, float max) { return IsWaiting(_colliders[id]) ? max : visit(id, max); });
}

template <typename Call>
void PhysicsSpace::TakeMoved(std::span<Body* const> bodies, Call&& call) {
    for (Body* body : bodies)
        if (std::exchange(body->_hasMoved, false))
            call(*body);
}

} // namespace Engine
