/*
 * Keeps bodies, colliders and joints, moves them on step by step and tells which colliders meet.
 * Step runs Simulate for the ordinary bodies and then, through StepExtras, for the extras, whose
 * lists are swapped in meanwhile. Simulate applies pushes, finds pairs that are near, has contacts
 * and joints solved, records the meetings and moves the bodies last. Pairs at rest wait in
 * _resting until a side stirs. Whatever changes a collider therefore has to call Disturb, or
 * sleepers would hang in the air and old contacts live on.
 */
#include "engine/physics/PhysicsSpace.h"

#include <algorithm>
#include <cassert>
#include <iterator>
#include <limits>

namespace Engine {

namespace {

// Colliders this close to each other are looked at more closely.
constexpr float NearDistance = 0.02f;

constexpr std::size_t MostChanges = 32; // of what stands, until all search their surroundings anew

} // namespace

PhysicsSpace::PhysicsSpace() {
    std::ranges::fill(_collidingLayers, ~0u);
}

PhysicsSpace::~PhysicsSpace() {
    for (BriefList<Pair>* pairs : {&_pairs, &_resting, &_extras.pairs})
        for (Pair& pair : *pairs)
            _solver.Forget(pair.contacts);
    // The bodies aren't owned here and may live longer, so they mustn't point to this space any
    // more.
    for (BriefList<Body*>* bodies : {&_bodies, &_extras.bodies})
        for (Body* body : *bodies)
            body->_space = nullptr;
}

void PhysicsSpace::Add(Body& body) {
    if (body._space == this)
        return;
    assert(!body._space);
    body._space = this;
    body._isItsTurn = !body._isExtra;
    // It counts as having had the current step, so an extra that comes late isn't moved through
    // steps from before it came.
    body._step = _step;
    (body._isExtra ? _extras.bodies : _bodies).push_back(&body);
    _solver.Add(body);
}

void PhysicsSpace::Remove(Body& body) {
    body.ClearPushes(); // they were meant for where it was
    // Without a body an extra's would stand in the way of others for a moment.
    while (body._isExtra && !body._colliders.empty())
        Withdraw(body._colliders.back());
    // The colliders of an ordinary body stay where they are, now on their own, so their pose
    // changes from the body's space to the world's. Place takes each one out of the list, which
    // ends the loop.
    while (!body._colliders.empty()) {
        const ColliderId id = body._colliders.back();
        ColliderState state = _colliders[id].state;
        state.pose = body._pose * state.pose;
        state.body = nullptr;
        Place(id, state);
    }
    for (BriefList<BodyJoint*>* joints : {&_joints, &_extras.joints})
        std::erase_if(*joints, [&](BodyJoint* joint) {
            const bool ends = joint->body == &body || joint->other == &body;
            if (ends)
                _solver.Forget(*joint);
            return ends;
        });
    _solver.Remove(body);
    std::erase(body._isExtra ? _extras.bodies : _bodies, &body);
    body._space = nullptr;
}

// The bodies come first: a joint may be enabled before its bodies have been added, and adding one
// again does nothing.
void PhysicsSpace::Add(BodyJoint& joint) {
    Add(*joint.body);
    Add(*joint.other);
    (IsExtra(joint) ? _extras.joints : _joints).push_back(&joint);
}

void PhysicsSpace::Remove(BodyJoint& joint) {
    std::erase(_joints, &joint);
    std::erase(_extras.joints, &joint);
    _solver.Forget(joint);
}

// A broken joint no longer counts, so its two bodies can collide again. While extras are
// simulated, _joints holds theirs.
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
        // Comes before the test for rest, so that a sleeper pulled by a moving partner is awake in
        // time for its joint to be held in this step.
        WakeWhoIsHit(a, b);
        const auto rests = [](const Body& body) {
            return body._isSleeping || body.IsHeld();
        };
        if (!rests(a) || !rests(b))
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
    // Ids are used again, but this number is new for each collider. Sorting and pair keys rely on
    // it, so a new collider isn't taken for the old one with the same id.
    _colliders[id].order = ++_created;
    return id;
}

void PhysicsSpace::DestroyCollider(ColliderId id) {
    Withdraw(id);
    for (BriefList<Pair>* pairs : {&_pairs, &_resting, &_extras.pairs})
        std::erase_if(*pairs, [id](const Pair& pair) { return pair.first == id || pair.second == id; });
    // A key holds the order numbers of both colliders, 32 bits each, so both halves are compared.
    // The flag spares this search for colliders that ignore no one.
    if (_colliders[id].ignoresOthers)
        std::erase_if(_ignored, [order = _colliders[id].order](std::uint64_t key) {
            return key >> 32 == order || static_cast<std::uint32_t>(key) == order;
        });
    _colliders[id] = {};
    _unused.push_back(id);
}

void PhysicsSpace::Place(ColliderId id, const ColliderState& state) {
    Collider& collider = _colliders[id];
    Body* const before = collider.leaf == BoundsTree::None ? nullptr : collider.state.body;
    // Must run while the old state and bounds are still there, as it wakes what touched the
    // collider at its old place. The second call below does the same for the new one.
    Disturb(id);
    BoundsTree& treeBefore = TreeOf(collider);
    const bool isOther = KindOf(collider.state) != KindOf(state);
    collider.state = state;
    // The leaf leaves the tree only when it belongs in another one or its kind has changed.
    // Otherwise Refresh just moves it.
    if (collider.leaf != BoundsTree::None && (isOther || &treeBefore != &TreeOf(collider)))
        treeBefore.Remove(std::exchange(collider.leaf, BoundsTree::None));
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
    // Also when the body is the same as before, because the shape, the pose or the trigger flag
    // may have changed its mass centre.
    if (state.body)
        UpdateMass(*state.body);
}

void PhysicsSpace::Withdraw(ColliderId id) {
    Collider& collider = _colliders[id];
    if (collider.leaf == BoundsTree::None)
        return;
    // Has to come before the leaf is removed: without a leaf, Disturb does nothing.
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
    // With a body the pose is relative to it, without one it is already in the world. Bounds and
    // leaf follow from this frame, so a moved body needs a refresh before others find it at its
    // new place.
    collider.frame = Frame(state.body ? state.body->_pose * state.pose : state.pose);
    collider.bounds = state.shape.BoundsAt(collider.frame);
    if (collider.leaf == BoundsTree::None)
        collider.leaf = TreeOf(collider).Insert(collider.bounds, id, KindOf(state));
    else
        TreeOf(collider).Move(collider.leaf, collider.bounds);
    // What stands is remembered in each collider's surroundings, so its changes must be noted.
    // What has a body is searched for afresh each time.
    if (!state.body)
        NoteChange(id);
}

void PhysicsSpace::NoteChange(ColliderId id) {
    // After 32 changes the next one empties the list and raises the search number, and then
    // becomes the first entry of the new list.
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
    // Both rows are set, since the table may be read from either side: for layers 3 and 5, bit 5
    // in row 3 and bit 3 in row 5.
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
    const auto wake = [&](ColliderId otherId) {
        const Collider& other = _colliders[otherId];
        if (Body* body = other.state.body; body && (body == collider.state.body || MayTouch(collider, other)))
            body->Wake();
    };
    const Bounds near = collider.bounds.Grown(NearDistance);
    // An extra wakes other extras but not ordinary bodies, whose course mustn't depend on it.
    if (!IsExtra(collider)) {
        _standing.Query(near, BoundsTree::AnyKind, wake);
        _moving.Query(near, BoundsTree::AnyKind, wake);
    }
    _extras.tree.Query(near, BoundsTree::AnyKind, wake);
    for (BriefList<Pair>* pairs : {&_pairs, &_resting, &_extras.pairs})
        for (Pair& pair : *pairs)
            if (pair.first == id || pair.second == id)
                _solver.Forget(pair.contacts);
}

void PhysicsSpace::WakeAll() {
    for (BriefList<Body*>* bodies : {&_bodies, &_extras.bodies})
        for (Body* body : *bodies)
            body->Wake();
}

// Still means that no body in the pair moves, and a side without a body counts as still. Two sides
// without bodies give false. FindPairs also asks this about a single collider, by naming it twice.
bool PhysicsSpace::IsStill(const Pair& pair) const {
    const Body* const a = _colliders[pair.first].state.body;
    const Body* const b = _colliders[pair.second].state.body;
    // Also what code moves, while it doesn't: its rest time begins anew with each change around it.
    const auto isStill = [](const Body& body) {
        return body._isSleeping || (body.isKinematic && body._restTime > 0 && body._switchesAtRest == body.Switches() &&
                                    body.velocity == Vector3() && body.angularVelocity == Vector3());
    };
    return (a || b) && (!a || isStill(*a)) && (!b || isStill(*b));
}

bool PhysicsSpace::WakeWhatIsHit(const Pair& pair) {
    Body* const a = _colliders[pair.first].state.body;
    Body* const b = _colliders[pair.second].state.body;
    return !pair.isTrigger && a && b && WakeWhoIsHit(*a, *b);
}

bool PhysicsSpace::IsExtra(const BodyJoint& joint) {
    return joint.body->_isExtra || joint.other->_isExtra;
}

// A sleeper wakes when the other one's rest time is 0. One that is already coming to rest leaves
// it asleep. Ordinary bodies don't have their turn while extras are simulated, so an extra can't
// wake them.
bool PhysicsSpace::WakeWhoIsHit(Body& a, Body& b) {
    const auto isHit = [](const Body& body, const Body& other) {
        return body._isSleeping && body._isItsTurn && other._restTime == 0;
    };
    Body* const hit = isHit(a, b) ? &a : isHit(b, a) ? &b : nullptr;
    if (hit)
        hit->Wake();
    return hit;
}

void PhysicsSpace::Step(float seconds) {
    // Bodies that sleep would otherwise not notice that gravity has changed.
    if (std::exchange(_lastGravity, gravity) != gravity)
        WakeAll();
    // Most of what stands has come since, as a rule with a new level.
    if (std::size_t{_created - _sorted} * 4 > _standing.Size()) {
        // More than a quarter is enough: with 100 standing, 26 new colliders lead to a rebuild, 25
        // don't.
        _sorted = _created;
        _standing.Rebuild();
    }
    _lastSeconds = seconds;
    ++_step;
    Simulate(_bodies, seconds);
    StepExtras(Turn::Extras, _step, seconds);
}

void PhysicsSpace::StepExtras(Turn turn, int step, float seconds) {
    const bool isAnyMoving = std::ranges::any_of(_extras.bodies, [](const Body* body) { return !body->IsWaiting(); });
    if (!isAnyMoving && _extras.pairs.empty()) // those that vanished still leave their triggers
        return;
    // While extras are simulated the ordinary bodies lose their turn, and among the extras only
    // those get one that haven't had this step yet. Both are set back at the end.
    _turn = turn;
    for (Body* body : _bodies)
        body->_isItsTurn = false;
    for (Body* body : _extras.bodies)
        body->_isItsTurn = body->_step < step && !body->IsWaiting();
    const auto exchange = [this] {
        _joints.swap(_extras.joints);
        _pairs.swap(_extras.pairs);
        _meetings.swap(_extras.meetings);
        _points.swap(_extras.points);
    };
    // Simulate works on the space's own lists, so those of the extras take their place for the
    // call and are swapped back right after it.
    exchange();
    Simulate(_extras.bodies, seconds);
    exchange();
    for (Body* body : _extras.bodies)
        if (std::exchange(body->_isItsTurn, false))
            body->_step = step;
    for (Body* body : _bodies)
        body->_isItsTurn = true;
    _turn = Turn::Others;
    for (ColliderMeeting& meeting : _extras.meetings) {
        // The points these meetings referred to have been swapped away with the extras' lists.
        // Triggers have none, so 0 keeps the index valid. Meetings between solid colliders aren't
        // passed on.
        meeting._firstPoint = 0;
        if (meeting.isTrigger)
            _meetings.push_back(meeting);
    }
}

void PhysicsSpace::Simulate(std::span<Body* const> bodies, float seconds) {
    for (Body* body : bodies) {
        if (!body->_isItsTurn || body->SleepsOn())
            continue;
        if (body->isKinematic)
            body->FollowTarget(seconds);
        else
            body->ApplyPushes(gravity, seconds);
    }
    FindPairs(bodies);
    bool isAnyHit = false;
    for (const Pair& pair : _pairs)
        isAnyHit |= WakeWhatIsHit(pair);
    // A body that was just hit may have other pairs in _resting. They have to come back now, or it
    // would go through this step without the contacts that hold it up.
    if (isAnyHit && _turn == Turn::Others)
        ResumePairs();
    for (Pair& pair : _pairs)
        if (!pair.isGone && !pair.isTrigger && !IsStill(pair))
            Collide(pair);
    HoldJoints();
    _solver.Solve(seconds);

    _meetings.clear();
    _points.clear();
    // Comes after solving, as a meeting is also judged by the impulse at its points, and before
    // the bodies move, so it tells how things stood at the start of the move.
    for (Pair& pair : _pairs)
        Meet(pair);
    std::erase_if(_pairs, [](const Pair& pair) { return pair.isGone; });
    // Resting triggers aren't in _pairs, yet what stands in them goes on being reported.
    if (_turn == Turn::Others)
        for (const Pair& pair : _resting)
            if (pair.isTrigger && pair.isTouching)
                AddMeeting(pair, ColliderMeeting::Phase::Stay, _points.size());

    for (Body* body : bodies) {
        if (!body->_isItsTurn)
            continue;
        body->Rest(seconds);
        const float free =
            body->detectionMode == CollisionDetectionMode::Continuous ? FreeTime(*body, seconds) : seconds;
        if (body->Advance(free))
            body->_hasMoved = true;
        // The frames and trees have to follow the body, or the next search would find it at its
        // old place.
        if (body->_hasMoved)
            RefreshColliders(*body);
    }
}

void PhysicsSpace::SetExtra(Body& body, bool value) {
    // The tree a collider is in depends on whether its body is an extra, so the leaves go before
    // the flag changes. RefreshColliders puts them into the other tree afterwards.
    for (const ColliderId id : body._colliders) {
        Disturb(id);
        TreeOf(_colliders[id]).Remove(std::exchange(_colliders[id].leaf, BoundsTree::None));
    }
    std::erase(value ? _bodies : _extras.bodies, &body);
    (value ? _extras.bodies : _bodies).push_back(&body);
    body._isExtra = value;
    body._isItsTurn = !value;
    body._step = _step;
    // Pairs that rested come back to _pairs first, so that the loop below sees them too.
    ResumePairs();
    RefreshColliders(body);
    std::erase_if(value ? _joints : _extras.joints, [&](BodyJoint* joint) {
        // A joint is an extra one as long as either of its bodies is. When this body stops being
        // one, a joint to another extra stays where it is.
        const bool moves = IsExtra(*joint) == value;
        if (moves)
            (value ? _extras.joints : _joints).push_back(joint);
        return moves;
    });
    // Whoever doesn't notice it any more is told that it has left.
    BriefList<Pair>& before = value ? _pairs : _extras.pairs;
    BriefList<Pair>& now = value ? _extras.pairs : _pairs;
    for (Pair& pair : before) {
        const Collider &a = _colliders[pair.first], &b = _colliders[pair.second];
        if (a.state.body != &body && b.state.body != &body)
            continue;
        _solver.Forget(pair.contacts);
        pair.isGone = true;
        // A trigger that still notices the body goes on in the other list with its touch kept, so
        // no exit and second entry are reported. The old pair forgets the touch and ends silently.
        // Others that touched report their exit from the old list.
        if (pair.isTrigger && !body.IsWaiting() && MayTouch(a, b)) {
            now.push_back(pair);
            now.back().isGone = false;
            pair.isTouching = false;
        }
    }
    // FindPairs walks through the list by key and needs it sorted.
    std::ranges::sort(now, {}, &Pair::key);
}

void PhysicsSpace::ShowExtras() {
    if (std::exchange(_areExtrasShown, true))
        return;
    // The extra that is farthest behind sets the start: if it had step 7 and the space is at 10,
    // steps 8, 9 and 10 are made up for. Those that are further on sit out until their own next
    // step.
    int done = _step;
    for (const Body* body : _extras.bodies)
        done = std::min(done, body->_step);
    BriefList<Pair> known; // to those that moved all the time
    // Set aside meanwhile, because steps made up for would take these pairs as parted. They come
    // back at the end, and the pairs found in between are dropped.
    known.swap(_extras.pairs);
    while (done < _step)
        StepExtras(Turn::MissedByExtras, ++done, _lastSeconds);
    // What the others touched held still for them: it is found anew.
    for (Pair& pair : _extras.pairs)
        _solver.Forget(pair.contacts);
    _extras.pairs.swap(known);
}

bool PhysicsSpace::DoLayersMeet(const Collider& a, const Collider& b) const {
    return DoLayersCollide(a.state.layer, b.state.layer) && (a.state.excludedLayers >> b.state.layer & 1) == 0 &&
           (b.state.excludedLayers >> a.state.layer & 1) == 0;
}

bool PhysicsSpace::MayTouch(const Collider& a, const Collider& b) const {
    const Body* const bodyA = a.state.body;
    const Body* const bodyB = b.state.body;
    // Colliders of one body don't touch each other, and neither do two without a body, as both are
    // null here.
    if (bodyA == bodyB || !DoLayersMeet(a, b))
        return false;
    const bool areTriggers = a.state.isTrigger || b.state.isTrigger;
    // Triggers notice an extra only if one of the two asks for it, and not at all in steps that
    // are made up for.
    if (areTriggers && (IsExtra(a) || IsExtra(b)) &&
        (_turn == Turn::MissedByExtras || !(a.state.noticesExtras || b.state.noticesExtras)))
        return false;
    if (a.ignoresOthers && b.ignoresOthers && _ignored.contains(KeyOf(a, b)))
        return false;
    if ((bodyA && !bodyA->detectCollisions) || (bodyB && !bodyB->detectCollisions))
        return false;
    // Comes before the tests below, so a trigger also notices joined bodies and those that code
    // moves.
    if (areTriggers)
        return true;
    if (bodyA && bodyB && !_joints.empty() && AreJoined(*bodyA, *bodyB))
        return false;
    // Contacts are of use only if at least one side can be pushed.
    return (bodyA && !bodyA->isKinematic) || (bodyB && !bodyB->isKinematic);
}

std::uint64_t PhysicsSpace::KeyOf(const Collider& a, const Collider& b) {
    // The smaller number goes into the upper half, so both orders give the same key: 7 and 3 as
    // well as 3 and 7 become 3 above and 7 below.
    return std::uint64_t{std::min(a.order, b.order)} << 32 | std::max(a.order, b.order);
}

void PhysicsSpace::IgnoreEachOther(ColliderId a, ColliderId b) {
    // Flags both, so that MayTouch looks into the set only for pairs that could be in it. The
    // entry lasts until one of the two is destroyed.
    for (const ColliderId id : {a, b}) {
        _colliders[id].ignoresOthers = true;
        if (Body* body = _colliders[id].state.body; body && body->isKinematic)
            body->Wake(); // it looks around again
    }
    _ignored.insert(KeyOf(_colliders[a], _colliders[b]));
}

void PhysicsSpace::AddNear(ColliderId id) {
    const Collider& collider = _colliders[id];
    const Bounds near = collider.bounds.Grown(NearDistance);
    const auto consider = [&](ColliderId otherId) {
        const Collider& other = _colliders[otherId];
        if (!near.Overlaps(other.bounds) || IsWaiting(other) || !MayTouch(collider, other))
            return;
        // The older one comes first, whichever of the two did the looking, so both finds make the
        // same pair.
        const bool isFirst = collider.order < other.order;
        Pair pair;
        pair.first = isFirst ? id : otherId;
        pair.second = isFirst ? otherId : id;
        pair.key = KeyOf(collider, other);
        pair.isTrigger = collider.state.isTrigger || other.state.isTrigger;
        _near.push_back(pair);
    };
    // In the extras' turn an ordinary collider looks for extras alone, since pairs among ordinary
    // ones were dealt with before.
    if (_turn == Turn::Extras && !IsExtra(collider)) {
        _extras.tree.Query(near, KindsFor(collider), consider);
        return;
    }
    QueryAround(_surroundings[id], near, KindsFor(collider), consider);
    _moving.Query(near, KindsFor(collider), consider);
}

void PhysicsSpace::ResumePairs() {
    const std::size_t count = _pairs.size();
    std::erase_if(_resting, [this](const Pair& pair) {
        const bool rests = IsStill(pair) && IsPlaced(pair.first) && IsPlaced(pair.second);
        if (!rests)
            _pairs.push_back(pair);
        return !rests;
    });
    if (_pairs.size() > count)
        std::ranges::sort(_pairs, {}, &Pair::key);
}

// Compares who is near whom now with who was in the last step. Those that parted stay until they are reported.
void PhysicsSpace::FindPairs(std::span<Body* const> bodies) {
    if (_turn == Turn::Others)
        ResumePairs();
    _near.clear();
    const auto look = [this](const Body& body) {
        // Still bodies don't look around. What moves finds them, and pairs in which both sides are
        // still are kept without a search.
        for (const ColliderId id : body._colliders)
            if (!IsStill({.first = id, .second = id}))
                AddNear(id);
    };
    for (const Body* body : bodies)
        if (body->_isItsTurn)
            look(*body);
    // Extras that have come to rest are found by what moves.
    if (_turn == Turn::Extras)
        for (const Body* body : _bodies)
            look(*body);
    std::ranges::sort(_near, {}, &Pair::key);
    // Two bodies find each other.
    const auto repeated = std::ranges::unique(_near, {}, &Pair::key);
    _near.erase(repeated.begin(), repeated.end());

    // Both lists are sorted by key and walked side by side. With old keys 2, 5 and 9 and near ones
    // 5 and 7, 2 and 9 part, 7 is new, and 5 keeps its old entry with its contacts and its touch.
    _merged.clear();
    auto old = _pairs.begin();
    const auto part = [this](Pair& pair) {
        // Missing among the near ones doesn't mean parted here, as nobody looked for a pair at
        // rest.
        if (IsStill(pair) && IsPlaced(pair.first) && IsPlaced(pair.second)) {
            (_turn == Turn::Others ? _resting : _merged).push_back(pair);
            return;
        }
        _solver.Forget(pair.contacts);
        pair.isGone = true;
        // Only a pair that touched has an exit to report. Others are dropped at once.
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
            // One side became a trigger or stopped being one, so the old pair ends and a new one
            // begins under the same key.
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
    const auto side = [this](const Collider& collider) {
        const ColliderState& state = collider.state;
        // In steps that extras make up for, ordinary bodies are passed as if they had none, so
        // that they aren't pushed a second time.
        Body* const body = _turn != Turn::MissedByExtras || IsExtra(collider) ? state.body : nullptr;
        return ContactSolver::Side{body, state.shape, collider.frame, state.friction, state.bounciness};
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
    } else if (IsStill(pair)) {
        // Nothing was computed for a pair at rest, so the last answer holds. Its meeting goes on
        // without points.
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
    using enum ColliderMeeting::Phase;
    // The earlier touch and the present one give the phase: no and yes is Enter, yes and yes Stay,
    // yes and no Exit. So pair.isTouching may only change afterwards.
    if (isTouching || pair.isTouching)
        AddMeeting(pair, !isTouching ? Exit : pair.isTouching ? Stay : Enter, firstPoint);
    pair.isTouching = isTouching;
}

void PhysicsSpace::AddMeeting(const Pair& pair, ColliderMeeting::Phase phase, std::size_t firstPoint) {
    ColliderMeeting meeting;
    meeting.first = pair.first;
    meeting.second = pair.second;
    meeting.phase = phase;
    meeting.isTrigger = pair.isTrigger;
    meeting._firstPoint = firstPoint;
    // Counts the points added since firstPoint, so they must all be in the list before this call.
    meeting._pointCount = _points.size() - firstPoint;
    _meetings.push_back(meeting);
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
        // Too short a way for the core, half the inner radius, to get through a surface: with a
        // radius of 0.5, moves below 0.25 aren't checked.
        if (length < radius - core)
            continue;
        Cast(collider.frame.position, direction, {core, core, core}, length, {}, [&](ColliderId otherId, float max) {
            const Collider& other = _colliders[otherId];
            ShapeHit hit;
            if (other.state.isTrigger || !MayTouch(collider, other) ||
                !CastSphere(collider.frame.position, core, direction, max, other.state.shape, other.frame, hit))
                return max;
            const float approach = -Vector3::Dot(hit.normal, direction);
            // Stops where the whole inner sphere would touch, not the core. With a radius of 0.5
            // and a core that hits head-on after 2, 1.75 are free. On a slanting hit more is taken
            // off, and 0.01 keeps the division within bounds.
            free = std::min(free, std::max(0.0f, hit.distance - (radius - core) / std::max(approach, 0.01f)));
            // The reach isn't shortened: a farther surface that is met at a slant may allow less
            // way than a nearer one met head-on.
            return max;
        });
    }
    // The free part of the way as a part of the time: 1.75 of 7 leaves a quarter of the step.
    return seconds * (free / length);
}

} // namespace Engine
