#include "engine/physics/PhysicsSpace.h"

#include <algorithm>
#include <cassert>
#include <iterator>
#include <limits>

namespace Engine {

namespace {

// Colliders this close to each other are looked at more closely.
constexpr float NearDistance = 0.02f;

// So far around a collider that moves its surroundings are known.
constexpr float SearchedMargin = 0.5f;
constexpr std::size_t MostChanges = 32; // until all search anew

} // namespace

PhysicsSpace::PhysicsSpace() {
    std::ranges::fill(_collidingLayers, ~0u);
}

PhysicsSpace::~PhysicsSpace() {
    for (Pair& pair : _pairs)
        _solver.Forget(pair.contacts);
    for (Postponed& postponed : _postponed)
        for (Pair& pair : postponed.pairs)
            _solver.Forget(pair.contacts);
    for (Body* body : _bodies)
        body->_space = nullptr;
}

void PhysicsSpace::Add(Body& body) {
    if (body._space == this)
        return;
    assert(!body._space);
    body._space = this;
    _bodies.push_back(&body);
    _solver.Add(body);
}

void PhysicsSpace::Remove(Body& body) {
    body.CatchUp();
    while (!body._colliders.empty()) {
        const ColliderId id = body._colliders.back();
        ColliderState state = _colliders[id].state;
        state.pose = body._pose * state.pose;
        state.body = nullptr;
        Place(id, state);
    }
    std::erase_if(_joints, [&](BodyJoint* joint) {
        const bool ends = joint->body == &body || joint->other == &body;
        if (ends)
            _solver.Forget(*joint);
        return ends;
    });
    _solver.Remove(body);
    std::erase(_bodies, &body);
    body._space = nullptr;
}

void PhysicsSpace::Add(BodyJoint& joint) {
    Add(*joint.body);
    Add(*joint.other);
    _joints.push_back(&joint);
}

void PhysicsSpace::Remove(BodyJoint& joint) {
    for (std::size_t i = _postponed.size(); i-- > 0;)
        if (std::ranges::find(_postponed[i].joints, &joint) != _postponed[i].joints.end())
            CatchUpAt(i);
    std::erase(_joints, &joint);
    _solver.Forget(joint);
}

bool PhysicsSpace::AreJoined(const Body& a, const Body& b) const {
    return std::ranges::any_of(_joints, [&](const BodyJoint* joint) {
        return !joint->isBroken &&
               ((joint->body == &a && joint->other == &b) || (joint->body == &b && joint->other == &a));
    });
}

void PhysicsSpace::HoldJoints() {
    for (BodyJoint* joint : _joints) {
        if (joint->isBroken)
            continue;
        Body &a = *joint->body, &b = *joint->other;
        if (a._isSleeping && b._restTime == 0)
            a.Wake();
        else if (b._isSleeping && a._restTime == 0)
            b.Wake();
        if (!a.IsHeld() || !b.IsHeld())
            _solver.Hold(*joint);
    }
}

ColliderId PhysicsSpace::CreateCollider() {
    if (_unused.empty()) {
        _unused.push_back(static_cast<ColliderId>(_colliders.size()));
        _colliders.emplace_back();
        _surroundings.emplace_back();
    }
    const ColliderId id = _unused.back();
    _unused.pop_back();
    _colliders[id].order = ++_created;
    return id;
}

void PhysicsSpace::DestroyCollider(ColliderId id) {
    Withdraw(id);
    std::erase_if(_pairs, [id](const Pair& pair) { return pair.first == id || pair.second == id; });
    if (_colliders[id].ignoresOthers)
        std::erase_if(_ignored, [order = _colliders[id].order](std::uint64_t key) {
            return key >> 32 == order || static_cast<std::uint32_t>(key) == order;
        });
    _colliders[id] = {};
    _unused.push_back(id);
}

void PhysicsSpace::Place(ColliderId id, const ColliderState& state) {
    Collider& collider = _colliders[id];
    if (!_postponed.empty()) {
        Collider changed = collider;
        changed.state = state;
        CatchUpBeforeChange(changed);
    }
    Body* const before = collider.leaf == BoundsTree::None ? nullptr : collider.state.body;
    Disturb(id);
    if (collider.leaf != BoundsTree::None && !before != !state.body)
        TreeOf(collider).Remove(std::exchange(collider.leaf, BoundsTree::None));
    collider.state = state;
    _surroundings[id].search = 0;
    if (before != state.body) {
        if (before) {
            std::erase(before->_colliders, id);
            UpdateMass(*before);
        }
        if (state.body) {
            Add(*state.body);
            state.body->_colliders.push_back(id);
        }
    }
    Refresh(id);
    Disturb(id);
    if (state.body)
        UpdateMass(*state.body);
}

void PhysicsSpace::Withdraw(ColliderId id) {
    Collider& collider = _colliders[id];
    if (collider.leaf == BoundsTree::None)
        return;
    Disturb(id);
    TreeOf(collider).Remove(std::exchange(collider.leaf, BoundsTree::None));
    if (Body* body = std::exchange(collider.state.body, nullptr)) {
        std::erase(body->_colliders, id);
        UpdateMass(*body);
    }
}

void PhysicsSpace::Refresh(ColliderId id) {
    Collider& collider = _colliders[id];
    const ColliderState& state = collider.state;
    collider.frame = Frame(state.body ? state.body->_pose * state.pose : state.pose);
    collider.bounds = state.shape.BoundsAt(collider.frame);
    if (collider.leaf == BoundsTree::None)
        collider.leaf = TreeOf(collider).Insert(collider.bounds, id);
    else
        TreeOf(collider).Move(collider.leaf, collider.bounds);
    if (!state.body)
        NoteChange(id);
}

void PhysicsSpace::NoteChange(ColliderId id) {
    if (_changed.size() == MostChanges) {
        _changed.clear();
        ++_search;
    }
    _changed.push_back(id);
}

void PhysicsSpace::RefreshColliders(Body& body) {
    for (const ColliderId id : body._colliders)
        Refresh(id);
}

void PhysicsSpace::SetLayersCollide(int a, int b, bool collide) {
    CatchUp();
    const auto set = [&](int layer, int other) {
        const std::uint32_t bit = 1u << other;
        _collidingLayers[layer] = collide ? _collidingLayers[layer] | bit : _collidingLayers[layer] & ~bit;
    };
    set(a, b);
    set(b, a);
    _changed.clear();
    ++_search;
    WakeAll();
}

// What was learned about where the collider touches holds no more, and who rested on it may fall.
void PhysicsSpace::Disturb(ColliderId id) {
    const Collider& collider = _colliders[id];
    if (collider.leaf == BoundsTree::None)
        return;
    CatchUpBeforeChange(collider);
    Query(collider.bounds.Grown(NearDistance), [&](ColliderId otherId) {
        const Collider& other = _colliders[otherId];
        if (Body* body = other.state.body; body && (body == collider.state.body || MayTouch(collider, other)))
            body->Wake();
    });
    for (Pair& pair : _pairs)
        if (pair.first == id || pair.second == id)
            _solver.Forget(pair.contacts);
}

void PhysicsSpace::WakeAll() {
    for (Body* body : _bodies)
        body->Wake();
}

bool PhysicsSpace::IsStill(const Pair& pair) const {
    const Body* const a = _colliders[pair.first].state.body;
    const Body* const b = _colliders[pair.second].state.body;
    // Also what code moves, while it doesn't: its rest time begins anew with each change around it.
    const auto isStill = [](const Body& body) {
        return body.IsIdle() || (body.isKinematic && body._restTime > 0 && body._switchesAtRest == body.Switches() &&
                                 body.velocity == Vector3() && body.angularVelocity == Vector3());
    };
    return (a || b) && (!a || isStill(*a)) && (!b || isStill(*b));
}

void PhysicsSpace::WakeWhatIsHit(const Pair& pair) {
    Body* const a = _colliders[pair.first].state.body;
    Body* const b = _colliders[pair.second].state.body;
    if (pair.isTrigger || !a || !b)
        return;
    if (a->_isSleeping && b->_restTime == 0)
        a->Wake();
    else if (b->_isSleeping && a->_restTime == 0)
        b->Wake();
}

void PhysicsSpace::Step(float seconds) {
    if (seconds != _lastSeconds || gravity != _lastGravity)
        CatchUp();
    if (std::exchange(_lastGravity, gravity) != gravity)
        WakeAll();
    _lastSeconds = seconds;
    for (Postponed& postponed : _postponed)
        ++postponed.missedSteps;
    Simulate(seconds);
}

void PhysicsSpace::Simulate(float seconds) {
    for (Body* body : _bodies) {
        if (body->_isPostponed || body->SleepsOn())
            continue;
        if (body->isKinematic)
            body->FollowTarget(seconds);
        else
            body->ApplyPushes(gravity, seconds);
    }
    FindPairs();
    for (const Pair& pair : _pairs)
        WakeWhatIsHit(pair);
    for (Pair& pair : _pairs)
        if (!pair.isGone && !pair.isTrigger && !IsStill(pair))
            Collide(pair);
    HoldJoints();
    _solver.Solve(seconds);

    _meetings.clear();
    _points.clear();
    for (Pair& pair : _pairs)
        Meet(pair);
    std::erase_if(_pairs, [](const Pair& pair) { return pair.isGone; });

    for (Body* body : _bodies) {
        if (body->_isPostponed)
            continue;
        body->Rest(seconds);
        const float free =
            body->detectionMode == CollisionDetectionMode::Continuous ? FreeTime(*body, seconds) : seconds;
        if (body->Advance(free))
            body->_hasMoved = true;
        if (body->_hasMoved)
            RefreshColliders(*body);
    }
}

bool PhysicsSpace::Postpone(std::span<Body* const> bodies) {
    Postponed postponed;
    for (const Body* body : bodies) {
        if (body->_space != this || body->_isPostponed || body->_colliders.empty())
            return false;
        postponed.speed = std::max(postponed.speed, body->velocity.Magnitude());
        for (const ColliderId id : body->_colliders) {
            const Collider& collider = _colliders[id];
            postponed.bounds = postponed.layers == 0 ? collider.bounds : postponed.bounds.Merged(collider.bounds);
            postponed.layers |= 1u << collider.state.layer;
        }
    }
    const auto isOne = [&](const Body* body) {
        return std::ranges::find(bodies, body) != bodies.end();
    };
    postponed.bodies.assign(bodies.begin(), bodies.end());
    for (const Collider& collider : _colliders)
        if (collider.leaf != BoundsTree::None && (collider.state.body || collider.state.isTrigger) &&
            !isOne(collider.state.body) && MayMeet(collider, postponed))
            return false;
    for (BodyJoint* joint : _joints) {
        if (isOne(joint->body) != isOne(joint->other))
            return false;
        if (isOne(joint->body))
            postponed.joints.push_back(joint);
    }
    const auto concernsThem = [&](const Pair& pair) {
        return isOne(_colliders[pair.first].state.body) || isOne(_colliders[pair.second].state.body);
    };
    std::ranges::copy_if(_pairs, std::back_inserter(postponed.pairs), concernsThem);
    std::erase_if(_pairs, concernsThem);
    for (Body* body : bodies)
        body->_isPostponed = true;
    _postponed.push_back(std::move(postponed));
    return true;
}

bool PhysicsSpace::MayMeet(const Collider& collider, const Postponed& postponed) const {
    return std::ranges::any_of(postponed.bodies, [&](const Body* body) {
        return std::ranges::any_of(body->_colliders,
                                   [&](ColliderId id) { return DoLayersMeet(collider, _colliders[id]); });
    });
}

void PhysicsSpace::CatchUp(std::uint32_t layers, const Bounds* where) {
    for (std::size_t i = _postponed.size(); i-- > 0;)
        if ((_postponed[i].layers & layers) != 0 && (!where || MayHaveComeTo(*where, _postponed[i])))
            CatchUpAt(i);
}

// Nobody knows how deep they fell, but sideways they can't have come farther than their speed brings them.
bool PhysicsSpace::MayHaveComeTo(const Bounds& where, const Postponed& postponed) const {
    constexpr float gained = 3; // metres per second, by tumbling
    if (!postponed.calls.empty())
        return true;
    const float reach = 1 + (postponed.speed + gained) * _lastSeconds * static_cast<float>(postponed.missedSteps);
    Bounds bounds = postponed.bounds.Grown(reach);
    bounds.min.y = -std::numeric_limits<float>::infinity();
    return bounds.Overlaps(where);
}

void PhysicsSpace::CatchUp(const Body& body) {
    for (std::size_t i = _postponed.size(); i-- > 0;)
        if (std::ranges::find(_postponed[i].bodies, &body) != _postponed[i].bodies.end())
            CatchUpAt(i);
}

void PhysicsSpace::Forgo(const Body& body) {
    for (Postponed& postponed : _postponed) {
        if (std::ranges::find(postponed.bodies, &body) == postponed.bodies.end())
            continue;
        postponed.missedSteps = 0;
        postponed.calls.clear();
        for (Body* one : postponed.bodies)
            one->ClearPushes();
    }
    CatchUp(body);
}

void PhysicsSpace::Later(const CollisionShape& shape, const Pose& at, std::uint32_t layers,
                         const Function<void(ColliderId)>& call) {
    const Frame frame(at);
    for (Postponed& postponed : _postponed)
        if ((postponed.layers & layers) != 0 && MayHaveComeTo(shape.BoundsAt(frame), postponed))
            postponed.calls.push_back({postponed.missedSteps, shape, frame, call});
}

void PhysicsSpace::Make(const LaterCall& call) const {
    for (const Body* body : _bodies) {
        const auto reached = std::ranges::find_if(body->_colliders, [&](ColliderId id) {
            return Engine::Overlap(call.shape, call.at, _colliders[id].state.shape, _colliders[id].frame);
        });
        if (reached != body->_colliders.end())
            call.call(*reached);
    }
}

void PhysicsSpace::CatchUpBeforeChange(const Collider& collider) {
    for (std::size_t i = _postponed.size(); i-- > 0;)
        if ((collider.state.body && collider.state.body->_isPostponed) || MayMeet(collider, _postponed[i]))
            CatchUpAt(i);
}

// They are simulated alone: there was nothing else that they could have met.
void PhysicsSpace::CatchUpAt(std::size_t index) {
    Postponed postponed = std::move(_postponed[index]);
    _postponed.erase(_postponed.begin() + static_cast<std::ptrdiff_t>(index));
    for (Body* body : postponed.bodies)
        body->_isPostponed = false;
    BriefList<ColliderMeeting> meetings;
    BriefList<ContactPoint> points;
    const auto exchange = [&] {
        _bodies.swap(postponed.bodies);
        _joints.swap(postponed.joints);
        _pairs.swap(postponed.pairs);
        _meetings.swap(meetings);
        _points.swap(points);
    };
    exchange();
    auto call = postponed.calls.begin();
    for (int step = 0; step <= postponed.missedSteps; ++step) {
        for (; call != postponed.calls.end() && call->step == step; ++call)
            Make(*call);
        if (step < postponed.missedSteps)
            Simulate(_lastSeconds);
    }
    exchange();
    _pairs.insert(_pairs.end(), postponed.pairs.begin(), postponed.pairs.end());
    std::ranges::sort(_pairs, {}, &Pair::key);
    if (onCaughtUp)
        onCaughtUp(postponed.bodies);
}

bool PhysicsSpace::DoLayersMeet(const Collider& a, const Collider& b) const {
    return DoLayersCollide(a.state.layer, b.state.layer) && (a.state.excludedLayers >> b.state.layer & 1) == 0 &&
           (b.state.excludedLayers >> a.state.layer & 1) == 0;
}

bool PhysicsSpace::MayTouch(const Collider& a, const Collider& b) const {
    const Body* const bodyA = a.state.body;
    const Body* const bodyB = b.state.body;
    if (bodyA == bodyB || !DoLayersMeet(a, b))
        return false;
    if (a.ignoresOthers && b.ignoresOthers && _ignored.contains(KeyOf(a, b)))
        return false;
    if ((bodyA && !bodyA->detectCollisions) || (bodyB && !bodyB->detectCollisions))
        return false;
    if (a.state.isTrigger || b.state.isTrigger)
        return true;
    if (bodyA && bodyB && !_joints.empty() && AreJoined(*bodyA, *bodyB))
        return false;
    return (bodyA && !bodyA->isKinematic) || (bodyB && !bodyB->isKinematic);
}

std::uint64_t PhysicsSpace::KeyOf(const Collider& a, const Collider& b) {
    return std::uint64_t{std::min(a.order, b.order)} << 32 | std::max(a.order, b.order);
}

void PhysicsSpace::IgnoreEachOther(ColliderId a, ColliderId b) {
    CatchUp();
    for (const ColliderId id : {a, b}) {
        _colliders[id].ignoresOthers = true;
        if (Body* body = _colliders[id].state.body; body && body->isKinematic)
            body->Wake(); // it looks around again
    }
    _ignored.insert(KeyOf(_colliders[a], _colliders[b]));
}

const PhysicsSpace::Surroundings& PhysicsSpace::Surround(ColliderId id, const Bounds& near) {
    Surroundings& around = _surroundings[id];
    const auto add = [&](ColliderId other) {
        if (DoLayersMeet(_colliders[id], _colliders[other]))
            around.standing.push_back({_colliders[other].bounds, other});
    };
    if (around.search != _search || !around.searched.Contains(near)) {
        around.search = _search;
        around.searched = near.Grown(SearchedMargin);
        around.standing.clear();
        _standing.Query(around.searched, add);
    } else {
        for (std::size_t i = around.changes; i < _changed.size(); ++i)
            if (around.searched.Overlaps(_colliders[_changed[i]].bounds))
                add(_changed[i]);
    }
    around.changes = _changed.size();
    return around;
}

void PhysicsSpace::AddNear(ColliderId id) {
    const Collider& collider = _colliders[id];
    const Bounds near = collider.bounds.Grown(NearDistance);
    const auto consider = [&](ColliderId otherId) {
        const Collider& other = _colliders[otherId];
        if (!near.Overlaps(other.bounds) || !MayTouch(collider, other))
            return;
        const bool isFirst = collider.order < other.order;
        Pair pair;
        pair.first = isFirst ? id : otherId;
        pair.second = isFirst ? otherId : id;
        pair.key = KeyOf(collider, other);
        pair.isTrigger = collider.state.isTrigger || other.state.isTrigger;
        _near.push_back(pair);
    };
    for (const auto& [bounds, standing] : Surround(id, near).standing)
        if (near.Overlaps(bounds) && _colliders[standing].leaf != BoundsTree::None && !_colliders[standing].state.body)
            consider(standing);
    _moving.Query(near, consider);
}

// Compares who is near whom now with who was in the last step. Those that parted stay until they are reported.
void PhysicsSpace::FindPairs() {
    _near.clear();
    for (const Body* body : _bodies)
        for (const ColliderId id : body->_colliders)
            if (!IsStill({.first = id, .second = id}))
                AddNear(id);
    std::ranges::sort(_near, {}, &Pair::key);
    // Two bodies find each other.
    const auto repeated = std::ranges::unique(_near, {}, &Pair::key);
    _near.erase(repeated.begin(), repeated.end());

    _merged.clear();
    auto old = _pairs.begin();
    const auto part = [this](Pair& pair) {
        if (IsStill(pair)) {
            _merged.push_back(pair);
            return;
        }
        _solver.Forget(pair.contacts);
        pair.isGone = true;
        if (pair.isTouching)
            _merged.push_back(pair);
    };
    for (const Pair& pair : _near) {
        while (old != _pairs.end() && old->key < pair.key)
            part(*old++);
        if (old == _pairs.end() || old->key != pair.key) {
            _merged.push_back(pair);
        } else if (old->isTrigger == pair.isTrigger) {
            _merged.push_back(*old++);
        } else {
            part(*old++);
            _merged.push_back(pair);
        }
    }
    while (old != _pairs.end())
        part(*old++);
    _pairs.swap(_merged);
}

void PhysicsSpace::Collide(Pair& pair) {
    const Collider& a = _colliders[pair.first];
    const Collider& b = _colliders[pair.second];
    const auto side = [](const Collider& collider) {
        const ColliderState& state = collider.state;
        return ContactSolver::Side{state.body, state.shape, collider.frame, state.friction, state.bounciness};
    };
    _solver.Collide(pair.contacts, side(a), side(b));
}

void PhysicsSpace::Meet(Pair& pair) {
    const Collider& a = _colliders[pair.first];
    const Collider& b = _colliders[pair.second];
    const std::size_t firstPoint = _points.size();
    bool isTouching = false;
    if (pair.isGone) {
        isTouching = false;
    } else if (pair.isTrigger && IsStill(pair)) {
        isTouching = pair.isTouching;
    } else if (pair.isTrigger) {
        isTouching = Engine::Overlap(a.state.shape, a.frame, b.state.shape, b.frame);
    } else {
        _solver.AppendContacts(pair.contacts, a.state.body, _points);
        // Points are known a little before the two touch and a little after: who touched goes on until they are gone.
        for (std::size_t i = firstPoint; i < _points.size(); ++i)
            isTouching |= pair.isTouching || _points[i].separation <= 0 || _points[i].impulse > 0;
    }
    if (!isTouching)
        _points.resize(firstPoint);
    if (isTouching || pair.isTouching) {
        using enum ColliderMeeting::Phase;
        ColliderMeeting meeting;
        meeting.first = pair.first;
        meeting.second = pair.second;
        meeting.phase = !isTouching ? Exit : pair.isTouching ? Stay : Enter;
        meeting.isTrigger = pair.isTrigger;
        meeting._firstPoint = firstPoint;
        meeting._pointCount = _points.size() - firstPoint;
        _meetings.push_back(meeting);
    }
    pair.isTouching = isTouching;
}

// How much of the step a fast body can move before its core would pass into something.
float PhysicsSpace::FreeTime(const Body& body, float seconds) const {
    const Vector3 way = body.velocity * seconds;
    const float length = way.Magnitude();
    if (length < 1e-3f)
        return seconds;
    const Vector3 direction = way * (1 / length);
    float free = length;
    for (const ColliderId id : body._colliders) {
        const Collider& collider = _colliders[id];
        if (collider.state.isTrigger || !body.detectCollisions)
            continue;
        const float radius = collider.state.shape.InnerRadius();
        const float core = radius / 2;
        if (length < radius - core)
            continue;
        Cast(collider.frame.position, direction, {core, core, core}, length, [&](ColliderId otherId, float max) {
            const Collider& other = _colliders[otherId];
            ShapeHit hit;
            if (other.state.isTrigger || !MayTouch(collider, other) ||
                !CastSphere(collider.frame.position, core, direction, max, other.state.shape, other.frame, hit))
                return max;
            const float approach = -Vector3::Dot(hit.normal, direction);
            free = std::min(free, std::max(0.0f, hit.distance - (radius - core) / std::max(approach, 0.01f)));
            return max;
        });
    }
    return seconds * (free / length);
}

} // namespace Engine
