/*
 * Finds places for the signs over the fight, so that they keep off people, plates and one another.
 * LookAround projects the characters onto the canvas and notes who is seen, who is the opponent
 * and who stands in a crowd. LateUpdateComponent then settles the gathered requests in the order
 * of their worth, and a place given away goes into _taken, where later signs have to avoid it. A
 * sign carries its last choice along, and Find starts from that one, so signs don't jump about.
 * People and picture must be known before signs are settled.
 */
#include "ui/battle/SignRoom.h"

#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/visual/GameCamera.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/AimLogic.h"
#include "engine/graphics/SceneView.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Time.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/HeroEmotionsWheelComponent.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Game::UI::GameScreenComponents {

using Engine::Rect;
using Engine::Vector2;
using Engine::Vector3;

REFLECT(SignRoom, GameScreenComponent, FIELD(_plates), FIELD(_layerMask), FIELD(_smokeVisibilityLayers))

namespace {

constexpr double calm = 0.3;     // seconds for which a sign keeps its place, or stays away
constexpr double calmAtSpot = 1; // the same for one that went to another spot
constexpr float gap = 4;         // between a sign and what it moved away from
constexpr float ample = 6;       // room around a place that is new to it, so that it need not move on at once
constexpr float besideGap = 6;   // between a sign and what it explains
constexpr float nameHeight = 52; // above somebody's head, where other names would seem to be his
constexpr float overName = 24;   // and above that, where he would seem to have what lies there

Rect Moved(const Rect& rect, Vector2 way) {
    return {rect.x + way.x, rect.y + way.y, rect.width, rect.height};
}

Rect Grown(const Rect& rect, float margin) {
    return {rect.x - margin, rect.y - margin, rect.width + 2 * margin, rect.height + 2 * margin};
}

// Right over its owner's head the goal's mark is his, however close the others stand.
bool IsAtHead(const Rect& place, const SignRoom::Wish& wish) {
    const Vector2 middle = place.Center();
    // With the subject's top at 100 and a sign 20 high, PlaceAt puts its middle at 100 + 6 + 10 =
    // 116, and the limit here is 117.
    return wish.worth == SignRoom::Worth::Goal && std::abs(middle.x - wish.subject.Center().x) < 1 &&
           middle.y < wish.subject.Max().y + besideGap + wish.reach.height / 2 + 1;
}

} // namespace

SignRoom::Spots SignRoom::AtEdge(float angle) {
    constexpr float along = 320, inwards = 300;
    using enum Side;
    // These must outlive the call, because Keep knows last frame's spot again by its address. Each
    // list slides along its edge either way before it goes inwards.
    static constexpr Spot bottom[] = {{Here, {along, 0}}, {Here, {-along, 0}}, {Here, {0, inwards}}},
                          top[] = {{Here, {along, 0}}, {Here, {-along, 0}}, {Here, {0, -inwards}}},
                          right[] = {{Here, {0, along}}, {Here, {0, -along}}, {Here, {-inwards, 0}}},
                          left[] = {{Here, {0, along}}, {Here, {0, -along}}, {Here, {inwards, 0}}};
    return angle == 0 ? bottom : angle == 180 ? top : angle == 90 ? right : left;
}

Rect SignRoom::Outline(const Character& character) const {
    constexpr float hat = 0.25f, halfWidth = 0.4f, nearest = 1; // metres
    const Engine::Camera& camera = *_camera;
    const Engine::Transform* skull = character.visual ? character.visual->CurrentHead() : nullptr;
    const Vector3 feet = character.WorldPosition(),
                  head = (skull ? *skull : character.GetTransform()).Position() + Vector3::Up() * hat;
    // An empty rectangle, here as at the end, stands for somebody who isn't in the picture; others
    // test its width.
    for (const Vector3& end : {feet, head}) // whoever stands below the camera would seem to be everywhere
        if (Vector3::Dot(camera.GetTransform().Forward(), end - camera.WorldPosition()) < nearest)
            return {};
    // The size of the whole canvas, bars included: 800 pixels of picture through a camera that
    // covers 0.8 of it make 1000. A viewport x of 0.75 then lies 250 right of the middle.
    const Vector2 canvas = {_picture.width / camera.rect.width, _picture.height / camera.rect.height};
    const auto place = [&](const Vector3& point) {
        const Vector2 seen = camera.WorldToViewportPoint(point, canvas.x / canvas.y);
        return Vector2{(seen.x - 0.5f) * canvas.x, (seen.y - 0.5f) * canvas.y};
    };
    const Vector2 top = place(head), bottom = place(feet);
    const float half = std::abs(place(feet + camera.GetTransform().Right() * halfWidth).x - bottom.x);
    const Rect body = Rect::FromCorners({std::min(top.x, bottom.x) - half, std::min(top.y, bottom.y)},
                                        {std::max(top.x, bottom.x) + half, std::max(top.y, bottom.y)});
    return Touch(body, _picture) ? body : Rect();
}

void SignRoom::LookAround(const Character* target) {
    constexpr std::size_t mostLooks = 3; // in a frame, as each costs a ray
    _camera = &Camera();
    _picture = CanvasRectTransform().GetRect();
    _picture = Moved(_picture, -_picture.Center());
    const Rect& seen = _camera->rect; // beside it are black bars
    // On a canvas from -500 to 500, a camera that starts at 0.1 and is 0.8 wide gives -400 to 400.
    _picture = {_picture.x + seen.x * _picture.width, _picture.y + seen.y * _picture.height,
                seen.width * _picture.width, seen.height * _picture.height};
    const std::vector<Character*>& all = BattleManager::Instance()->Characters();
    _people.resize(target ? all.size() : 0);
    for (std::size_t i = 0; i < _people.size(); ++i) {
        Person& person = _people[i];
        // Entries go by the index in Characters. When somebody else takes an index, what was known
        // of the former is dropped.
        if (person.who != all[i])
            person = {.who = all[i]};
        const bool isThere = all[i]->battleLogic->sync.isActiveAvatar && !all[i]->Health()->IsDead;
        person.body = isThere ? Outline(*all[i]) : Rect();
        person.name = {person.body.x, person.body.y + person.body.height, person.body.width, nameHeight};
        person.high = {person.name.x, person.name.y, person.name.width, nameHeight + overName};
        // The last ray's answer stands until his next turn, but whoever leaves the picture has to
        // be seen anew. The target needs no ray.
        person.isSeen = all[i] == target || (person.isSeen && person.body.width > 0);
    }
    for (std::size_t i = 0, looks = 0; i < _people.size() && looks < mostLooks; ++i) {
        // Goes on where the last frame stopped. With nine others in the picture, each gets a ray
        // about once in three frames; those outside it are passed over without using one up.
        _nextPerson = (_nextPerson + 1) % _people.size();
        Person& person = _people[_nextPerson];
        if (person.who == target || person.body.width <= 0)
            continue;
        ++looks;
        const bool seesThroughSmoke = target->modificators && target->modificators->hasSmokeVisibility;
        person.isSeen =
            Screen().GameCamera()->CanSee(person.who, seesThroughSmoke ? _smokeVisibilityLayers : _layerMask);
        if (person.who->visual)
            person.who->visual->isInSight = person.isSeen;
    }
    // Somebody for whom IsGoal is true is shown even without a free view, though Sees still says
    // no.
    for (Person& person : _people)
        person.isShown = person.isSeen || (person.body.width > 0 && person.who->visual && person.who->visual->IsGoal());
    FindOpponent(target);
    FindCrowds(target);
}

void SignRoom::FindOpponent(const Character* target) {
    constexpr double lasts = 0.8;
    _aimed = nullptr;
    if (target && target->Health()->IsCapable() && target->aim->sync.aimTarget)
        for (const Person& person : _people)
            if (person.who->BattleEntity() == target->aim->sync.aimTarget.Get())
                _aimed = person.who;
    // For 0.8 seconds the one last hit goes before the one aimed at, unless he dies.
    const bool isFresh = _hit && !_hit->Health()->IsDead && Engine::Time::Now() < _hitAt + lasts;
    _opponent = isFresh ? _hit.Get() : _aimed;
}

// In a crowd, what hits several of them, or flies past one and hits the next, changes nothing.
void SignRoom::TellHit(Character& character) {
    constexpr double burst = 0.3;
    const double now = Engine::Time::Now();
    // Somebody hit 0.1 seconds after another one in a crowd is passed over, unless he is the one
    // aimed at. After more than 0.3 seconds without a hit on the first he takes his place. Hits on
    // the same one renew the time.
    if (!_hit || _hit->Health()->IsDead || now > _hitAt + burst || &character == _aimed || !IsInCrowd(*_hit))
        _hit = &character;
    if (_hit == &character) {
        _hitAt = now;
        _opponent = &character;
    }
}

// Where somebody's name would be over others. Whoever leaves one keeps his short sign for a moment, so that it doesn't
// blink.
void SignRoom::FindCrowds(const Character* target) {
    constexpr float aside = 34; // half a name
    constexpr double lasts = 0.5;
    for (Person& person : _people) {
        const Rect name = {person.body.x - aside, person.body.y + person.body.height / 2, person.body.width + 2 * aside,
                           person.body.height / 2 + nameHeight};
        // Both count as in the crowd, whoever's name lies over the other. The target's own name
        // isn't asked about, but he can be the one covered.
        for (Person& other : _people)
            if (person.isShown && other.isShown && person.who != target && &other != &person && Touch(other.body, name))
                person.inCrowdUntil = other.inCrowdUntil = Engine::Time::Now() + lasts;
    }
}

bool SignRoom::IsInCrowd(const Character& character) const {
    const auto found = std::ranges::find(_people, &character, &Person::who);
    return found != _people.end() && Engine::Time::Now() < found->inCrowdUntil;
}

bool SignRoom::IsMistakable(const Character& hit) const {
    return &hit != _opponent && hit.Team() != TeamId::ZOMBIE && IsInCrowd(hit);
}

bool SignRoom::Sees(const Character& character) const {
    const auto found = std::ranges::find(_people, &character, &Person::who);
    return found != _people.end() && found->isSeen;
}

bool SignRoom::IsPlate(const Rect& place) const {
    return std::ranges::any_of(_plates, [&](const SignPlate& plate) { return plate.FindAt(place); });
}

void SignRoom::OnScreenEnable(Character* target) {
    LookAround(target);
    // Takes the plates all at once, since LateUpdateComponent looks at one per frame and signs
    // would at first know nothing of the others.
    for (SignPlate& plate : _plates)
        LookAt(plate);
}

void SignRoom::LookAt(SignPlate& plate) {
    // A sign under a plate's root would otherwise count as part of the plate and be in its own
    // way. So the requests must not have been cleared yet.
    plate.Look(CanvasRectTransform(), [this](const Engine::Transform& part) {
        return std::ranges::any_of(_requests,
                                   [&](const Request& request) { return &request.root->GetTransform() == &part; });
    });
}

void SignRoom::ShowWhoIsBehind(const Character* target) {
    // Without a target the list stays empty and the plates come back to full opacity. Going by
    // isSeen rather than isShown keeps them from betraying who stands behind a wall.
    std::vector<SignPlate::Person> seen;
    for (const Person& person : _people)
        if (target && person.isSeen)
            seen.push_back({person.body, person.who->Team() != target->Team()});
    for (SignPlate& plate : _plates)
        plate.ShowWhoIsBehind(CanvasRectTransform(), seen);
}

bool SignRoom::IsAtOwner(const Rect& place, const Wish& wish, bool wasBefore) const {
    constexpr float nearly = 1.4f, goal = 1.8f, kept = 0.8f, oneHead = 30, column = 10;
    if (!wish.owner || wish.subject.width <= 0 || IsAtHead(place, wish))
        return true;
    const auto head = [](const Rect& body) {
        return Vector2{body.Center().x, body.Max().y};
    };
    const auto owner = std::ranges::find(_people, wish.owner, &Person::who);
    // A dead owner has no outline left, so the subject stands in for his head.
    const bool isAlive = owner != _people.end() && owner->body.width > 0;
    const Vector2 middle = place.Center(), own = head(isAlive ? owner->body : wish.subject);
    const bool isOpponents = wish.owner == _opponent; // the marks of the hit tell him from who stands right behind him
    const bool isStraightAbove = isOpponents && std::abs(middle.x - own.x) < column;
    const float clearly = wish.worth == Worth::Goal ? goal : isStraightAbove ? 1 : nearly;
    // A sign 50 pixels from its owner's head needs the other heads at least 70 away, or 90 for a
    // goal's. Where it already was, 0.8 of that will do, so that it doesn't flip at the limit.
    // Straight above the opponent 50 is enough.
    const float least = (middle - own).Magnitude() * clearly * (wasBefore ? kept : 1);
    // Heads within 30 pixels of the opponent's own aren't counted, or somebody right behind him
    // would drive his sign away.
    return std::ranges::none_of(_people, [&](const Person& person) {
        return person.isShown && person.who != wish.owner && (head(person.body) - middle).Magnitude() < least &&
               !(isOpponents && (head(person.body) - own).Magnitude() < oneHead);
    });
}

const Rect* SignRoom::FindTaken(const Rect& place, const Wish& wish, bool isAmongSigns) const {
    // What is returned is the obstacle itself, so that Choose can step past it. An overdue sign
    // finds nothing in its way, a settled one no people.
    if (wish.isOverdue)
        return nullptr;
    const bool isAtHead = IsAtHead(place, wish);
    const bool isLying = !wish.owner && wish.worth == Worth::Goal; // nobody has it
    for (const Person& person : _people) {
        if (!person.isShown || wish.isSettled)
            continue;
        if (Touch(person.body, place))
            return &person.body;
        if (isLying && Touch(person.high, place)) // he would seem to have it
            return &person.high;
        if (!wish.owner || wish.owner == person.who || wish.owner == _opponent || isAtHead)
            continue;
        // If the two are of different teams, the sign may not even touch the space of the other's
        // name; in the same team its middle just has to stay out.
        if (wish.owner->Team() != person.who->Team() ? Touch(person.name, place) : person.name.Contains(place.Center()))
            return &person.name;
    }
    for (const Taken& taken : _taken)
        if (!(isAmongSigns && taken.mayBeCovered) && Touch(taken.place, place))
            return &taken.place;
    for (const SignPlate& plate : _plates)
        if (const Rect* part = plate.FindAt(place))
            return part;
    return nullptr;
}

Rect SignRoom::PlaceAt(const Wish& wish, const Spot& spot) const {
    const Vector2 size = wish.reach.Size();
    const Rect &subject = wish.subject, &name = _opponentName,
               nowhere{_picture.Max().x, _picture.Max().y, size.x, size.y};
    switch (spot.side) {
    case Side::Right:
        return {subject.x + subject.width + besideGap, subject.y + subject.height - size.y, size.x, size.y};
    case Side::Left:
        return {subject.x - besideGap - size.x, subject.y + subject.height - size.y, size.x, size.y};
    case Side::Above:
        return {subject.Center().x - size.x / 2, subject.y + subject.height + besideGap, size.x, size.y};
    case Side::BelowName: {
        // Works if the opponent's name hangs beside the subject rather than above it, and needs
        // that sign to be settled earlier in the frame. Below a name on the left the right ends
        // are flush: with widths of 100 and 40 it starts 60 along.
        const bool isBeside = name.Center().y < subject.y + subject.height;
        const float end = name.Center().x < subject.Center().x ? name.width - size.x : 0;
        return isBeside ? Rect{name.x + end, name.y - gap - size.y, size.x, size.y} : nowhere;
    }
    default: // wholly in the picture, if only its side would be cut off
        const Rect wanted = Moved(wish.reach, wish.place);
        // The max keeps the bounds of clamp in order for a sign wider than the picture. The height
        // isn't corrected, so one cut off at the top or bottom is refused by IsInPicture.
        return {std::clamp(wanted.x, _picture.x, std::max(_picture.x, _picture.x + _picture.width - size.x)), wanted.y,
                size.x, size.y};
    }
}

// The first free place of the best spot.
SignRoom::Choice SignRoom::Choose(const Wish& wish, float margin) const {
    constexpr int mostSteps = 12;
    constexpr float farGone = 60, farBeside = 20;
    for (const Spot& spot : wish.reach.width > 0 ? wish.spots : Spots()) {
        const Rect start = PlaceAt(wish, spot);
        Rect place = start;
        for (int step = 0; step < mostSteps; ++step) {
            const Vector2 gone = place.Min() - start.Min();
            if (std::abs(gone.x) > std::abs(spot.way.x) || std::abs(gone.y) > std::abs(spot.way.y))
                break;
            const Rect* taken = FindTaken(Grown(place, margin), wish);
            if (!taken && IsInPicture(place) && (spot.side == Side::BelowName || IsAtOwner(place, wish, false)))
                return {place, gone, &spot, true, gone.Magnitude() > farGone || std::abs(gone.x) > farBeside};
            // Free, yet outside the picture or too near somebody else's head: there is nothing to
            // step past, so the next spot is tried.
            if (!taken)
                break;
            // Clears the obstacle even with the margin: with 6 and a gap of 4, an obstacle from
            // 100 to 150 puts a sign going right at 160.
            const float room = gap + margin;
            if (spot.way.x != 0)
                place.x = spot.way.x > 0 ? taken->x + taken->width + room : taken->x - room - place.width;
            else if (spot.way.y != 0)
                place.y = spot.way.y > 0 ? taken->y + taken->height + room : taken->y - room - place.height;
            else
                break;
        }
    }
    return {};
}

// Where it stood or at its best spot, if only other signs are there.
SignRoom::Choice SignRoom::ChooseFaint(const Sign& sign, const Wish& wish) const {
    if (!wish.canFade || wish.reach.width <= 0)
        return {};
    const bool wasThere = WasWanted(sign) && sign.HasRoom(), wasAtBest = sign._choice.spot == wish.spots.data();
    for (const Vector2 gone : {wasThere && wasAtBest ? sign._choice.gone : Vector2(), Vector2()}) {
        const Rect place = Moved(PlaceAt(wish, wish.spots.front()), gone);
        if (IsInPicture(place) && !FindTaken(place, wish, true) && IsAtOwner(place, wish, wasThere))
            return {.place = place, .gone = gone, .spot = wish.spots.data(), .isFree = true, .isFaint = true};
    }
    return {};
}

// The nearest free place around the best spot, above it rather than below; without any, that spot. What is about
// somebody rather stays at his head, if need be before whoever is there.
SignRoom::Choice SignRoom::ChooseNearby(const Wish& wish) const {
    constexpr float step = 24, farthest = 360, arrow = 18; // from there it points to what it is about
    static constexpr Vector2 ways[] = {{0, 1}, {-0.7f, 0.7f},  {0.7f, 0.7f},  {-1, 0},
                                       {1, 0}, {-0.7f, -0.7f}, {0.7f, -0.7f}, {0, -1}};
    const Rect start = PlaceAt(wish, wish.spots.front());
    Wish before = wish;
    before.isSettled = true;
    // The second round ignores people, but still minds signs and plates.
    for (const Wish* asked : {&wish, &std::as_const(before)})
        for (const Spot& spot : wish.spots) {
            const Rect place = PlaceAt(wish, spot);
            if (spot.side != Side::Here && IsInPicture(place) && !FindTaken(place, *asked) &&
                IsAtOwner(place, wish, true))
                return {place, {}, &spot, true};
        }
    for (float distance = step; distance <= farthest; distance += step)
        for (const Vector2& way : ways) {
            const Rect place = Moved(start, way * distance);
            if (IsInPicture(place) && !FindTaken(Grown(place, arrow), wish))
                return {place, way * distance, wish.spots.data(), true, true};
        }
    // Nothing is asked any more: a needed sign gets this place even on top of another, pushed back
    // into the picture.
    const Vector2 into = {std::clamp(start.x, _picture.x, _picture.x + _picture.width - start.width) - start.x,
                          std::clamp(start.y, _picture.y, _picture.y + _picture.height - start.height) - start.y};
    return {Moved(start, into), into, wish.spots.data(), true, true};
}

bool SignRoom::IsInPicture(const Rect& place) const {
    return place.x >= _picture.x && place.y >= _picture.y && place.x + place.width <= _picture.x + _picture.width &&
           place.y + place.height <= _picture.y + _picture.height;
}

bool SignRoom::IsCalm(const Sign& sign) const {
    return WasWanted(sign) && Engine::Time::Now() < sign._keptUntil;
}

// Where it stood in the last frame, as seen from its spot.
SignRoom::Choice SignRoom::Keep(const Sign& sign, const Wish& wish) const {
    Choice choice = sign._choice;
    // Compares addresses, so the spots must lie in the same array from frame to frame, or the sign
    // counts as having lost its place.
    const bool isWanted = std::ranges::any_of(wish.spots, [&](const Spot& spot) { return &spot == choice.spot; });
    if (!choice.isFree || !WasWanted(sign) || !isWanted || wish.reach.width <= 0)
        return {};
    // The spot is reckoned anew and the old displacement added, so the sign goes along with its
    // subject.
    choice.place = Moved(PlaceAt(wish, *choice.spot), choice.gone);
    choice.isFree = IsInPicture(choice.place) && !FindTaken(choice.place, wish) &&
                    (choice.spot->side == Side::BelowName || IsAtOwner(choice.place, wish, true));
    choice.isFaint = false;
    return choice;
}

SignRoom::Choice SignRoom::Find(const Sign& sign, const Wish& wish) const {
    const Choice kept = Keep(sign, wish);
    if (!kept.isFree)
        return FindAnew(sign, wish);
    const bool isAtBest = kept.spot == wish.spots.data() && kept.gone == Vector2();
    if (isAtBest || IsCalm(sign) || wish.isOverdue || wish.isSettled)
        return kept;
    // One that had to go far aside comes back for a margin of 1. The others move for the full 6,
    // which spares them a second move soon after.
    const Choice better = Choose(wish, kept.isAside ? 1 : ample);
    return better.isFree ? better : kept;
}

SignRoom::Choice SignRoom::FindAnew(const Sign& sign, const Wish& wish) const {
    const bool isCalm = IsCalm(sign), isAway = WasWanted(sign) && !sign.HasRoom();
    // One that is faint as its core alone can be whole at any time.
    const bool isStillFaint = sign.IsFaint() && wish.core.width <= 0;
    Choice choice;
    // A sign that was away or faint a moment ago waits for the calm to pass before it looks for a
    // full place, so that it doesn't blink.
    if (!isCalm || !(isAway || isStillFaint)) {
        choice = Choose(wish, ample);
        // A tight place will do for a new sign or one that just lost its own, but one that was
        // away waits for an ample one.
        if (!choice.isFree && !isAway)
            choice = Choose(wish, 0);
    }
    if (!choice.isFree && wish.isNeeded && wish.reach.width > 0)
        choice = ChooseNearby(wish);
    if (!choice.isFree && !(isAway && isCalm))
        choice = ChooseFaint(sign, wish);
    return choice;
}

Vector2 SignRoom::LagBehind(const Choice& choice, const Sign& sign, const Wish& wish) const {
    constexpr float speed = 14, nearby = 80;
    const Choice& before = sign._choice;
    const bool isAtSpot = choice.spot == before.spot;
    // At the same spot the displacement alone counts, so the subject's own movement isn't delayed.
    const Vector2 way = isAtSpot ? before.gone - choice.gone : before.place.Center() - choice.place.Center();
    if (!WasWanted(sign) || !choice.isFree || !before.isFree || (!isAtSpot && way.Magnitude() >= nearby))
        return {};
    // The lag is what is left of a jump: 40 pixels shrink to 28.8 in a frame of 0.02 seconds,
    // since 1 - 0.02 * 14 = 0.72.
    const Vector2 lag = (sign._lag + way) * (1 - Engine::Mathf::Clamp01(Engine::Time::DeltaTime() * speed));
    // On its way it shouldn't cover anything either; if it would, it jumps. Its own new place
    // isn't in _taken yet, so it can't be in its own way.
    const bool passesOver = lag != Vector2() && FindTaken(Moved(choice.place, lag), wish);
    return passesOver ? Vector2() : lag;
}

void SignRoom::Settle(const Request& request) {
    const auto& [asker, root, whole] = request;
    Sign& sign = *asker;
    const double now = Engine::Time::Now();
    Wish wish = whole, core = whole;
    core.reach = std::exchange(core.core, {});
    wish.canFade &= core.reach.width <= 0; // rather short than faint
    // The time isn't prolonged while the sign stays short, so the full one gets another try after
    // 0.3 seconds.
    const bool staysShort = WasWanted(sign) && sign._isShort && now < sign._shortUntil;
    Choice choice = staysShort ? Choice() : Find(sign, wish);
    const bool isShort = !choice.isFree && core.reach.width > 0;
    if (isShort) {
        wish = core;
        choice = Find(sign, wish);
        if (!staysShort)
            sign._shortUntil = now + calm;
    }
    const Choice& before = sign._choice;
    const bool hasNewSpot = choice.spot != before.spot;
    if (!WasWanted(sign) || choice.isFree != before.isFree || hasNewSpot || choice.gone != before.gone) {
        // Going from one spot to another earns a second of calm, unless the new place is far
        // aside; other changes earn 0.3 seconds.
        const bool hasChanged = WasWanted(sign) && choice.isFree && before.isFree && hasNewSpot;
        sign._keptUntil = now + (hasChanged && !choice.isAside ? calmAtSpot : calm);
    }
    // This and the comparison above need the old choice, so they come before the sign is written.
    sign._lag = LagBehind(choice, sign, wish);
    sign._frame = _frame;
    sign._choice = choice;
    sign._isShort = isShort;
    root->GetTransform().SetLocalScale(choice.isFree ? Vector3::One() : Vector3());
    if (!choice.isFree)
        return;
    _taken.push_back({choice.place, wish.worth > Worth::Marked});
    if (wish.worth == Worth::Aimed)
        _opponentName = choice.place;
    // The place is the corner of what the sign covers, while the root may be elsewhere in it: with
    // a reach that starts at -50, the root lies 50 right of that corner.
    if (!wish.isFixed)
        root->SetAnchoredPosition(choice.place.Min() - wish.reach.Min() + sign._lag);
}

void SignRoom::LateUpdateComponent(Character* target, bool) {
    // One plate per frame, in turn, as Look walks through its whole tree.
    if (!_plates.empty())
        LookAt(_plates[_nextPlate = (_nextPlate + 1) % _plates.size()]);
    const bool isFighting = target && !target->Health()->IsDead && !Screen().Emotions()->IsPicking();
    ShowWhoIsBehind(isFighting ? target : nullptr);
    // The lowest worth comes first and so has the first pick; equals go in the order in which they
    // lie in _requests.
    for (int worth = 0; worth <= static_cast<int>(Worth::Thing); ++worth)
        for (const Request& request : _requests)
            if (static_cast<int>(request.wish.worth) == worth)
                Settle(request);
    // A sign that wants to stay has to ask again for the next frame.
    _requests.clear();
    _taken.clear();
    // Moved to the picture's corner, so that no sign hangs below last frame's name.
    _opponentName = {_picture.Max().x, _picture.Max().y, 0, 0};
    ++_frame;
}

} // namespace Game::UI::GameScreenComponents
