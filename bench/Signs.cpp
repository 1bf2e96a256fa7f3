// What of the battle's screen lies on something else that one wants to see. A good player fights in every mode, alone
// and online; twice a second it is asked which signs that are really drawn (names, marks, damage numbers, messages,
// keys) lie on one another, or on somebody in sight, which have letters too small to be read, and which stand closer to
// somebody else than to whom they are about. The table tells how many such pairs and signs a hundred pictures have, and
// how often a sign jumped or blinked in that time.
//
//   bench_Signs                          all modes, at 1280x720 and 1024x768
//   bench_Signs Yard HarborControl:1     only these, the second one during event 1
//   SIZE=2400x1080 bench_Signs           on such a screen
//   SECONDS=120 bench_Signs              so long in each match, instead of 45
//   PICTURES=/tmp/worst bench_Signs      also the worst pictures of each match, with boxes around what lies on another
//   SHEETS=/tmp/fights bench_Signs       also a sheet of twelve pictures of each match, to compare with later ones
//   PHOTOS=/tmp/fights bench_Signs       the same pictures one by one, at full size
//   FRAMES=8 PHOTOS=... bench_Signs      each with so many frames after it, to see what trembles
//   SEED=3 bench_Signs                   other fights
//   JOBS=2 bench_Signs                   so many matches at once

#include "Person.h"
#include "Request.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/input/MappedInputManager.h"
#include "characters/visual/GameCamera.h"
#include "characters/visual/VisualLogic.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "engine/device/Device.h"
#include "engine/graphics/SceneView.h"
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "engine/json/FieldsJson.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIText.h"
#include "session/MatchInfoExtensions.h"
#include "session/OnlineMatch.h"
#include "ui/battle/DamageNumbers.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/buttons/ButtonHint.h"
#include "ui/battle/displays/Compass.h"
#include "ui/battle/icons/CharacterStatus.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <map>
#include <set>

namespace {

using namespace Game;
using Engine::Rect;
using Engine::Vector2;
using Engine::Vector3;

// Something that one wants to see: a sign by all that it shows, or somebody by his body.
struct Seen {
    // The word under which the table counts it. FindPairs also orders two signs by it, so a bar
    // and a name make one row, "bar on name", and not two.
    std::string kind;
    const Engine::Transform* element = nullptr; // none for a body
    // One rectangle for each renderer of a sign, and a single one for a body. Signs::Find drops
    // signs without any, so later code may take the first without asking.
    std::vector<Rect> parts;                    // in pixels, from the lower left corner
    bool hasSmallLetters = false;
    const Character* who = nullptr; // whose body it is, or whom it is about

    bool IsSomebody() const { return !element; }
};

float AreaOf(const Rect& rect) {
    return rect.width * rect.height;
}

// What the elements of the screen are. Those that have no row stand in the table by their own names.
std::string_view KindOf(const Engine::SceneObject& object) {
    using namespace UI::GameScreenComponents;
    if (object.GetComponent<CharacterStatus>())
        return "name";
    if (object.GetComponent<DamageNumber>())
        return "number";
    if (object.GetComponent<UI::ButtonHint>())
        return "key";
    // A mark is a direct child of a compass pointer. OwnerOf tests the same, so both have to
    // change together.
    const Engine::Transform* parent = object.GetTransform().GetParent();
    if (parent && parent->GetComponent<AbstractCompassPointer>())
        return "mark";
    // The views point to string literals, which last as long as the program, so the kind can be
    // handed out without a copy.
    static const std::map<std::string_view, std::string_view> kinds = {
        {"Pointer", "arrow"},        {"ThingHealth", "bar"},     {"KillLine", "log"},
        {"Ready", "flash"},          {"FirstAbility", "button"}, {"SecondAbility", "button"},
        {"SingleAbility", "button"}, {"Dash", "button"},         {"Reload", "button"},
        {"Fire", "button"},          {"Context", "button"},      {"Exit", "button"},
        {"Crouch", "button"},        {"SwitchWeapon", "button"}, {"Emotions", "button"},
        {"State", "own health"},     {"Score", "score"},         {"Top", "score"},
        {"ZombieWave", "score"},     {"Info", "message"},        {"InfoLine", "message"},
        {"TakenLoot", "message"},    {"HealingHint", "message"}, {"Streak", "message"},
        {"Patch", "message"},        {"Afk", "message"},         {"ChooseLoot", "choice"},
        {"ZombieLoot", "choice"},
    };
    // An empty kind means that the object doesn't begin a sign: Walk then adds it to the sign
    // around it, or lists it by its own name.
    const auto found = kinds.find(object.name);
    return found == kinds.end() ? std::string_view() : found->second;
}

// Null if the sign is about nobody, and such a sign can't be astray. Asks for the local character,
// so it is called only while there is one, as Play and Watch make sure.
const Character* OwnerOf(const Engine::SceneObject& sign) {
    using namespace UI::GameScreenComponents;
    if (const auto* status = sign.GetComponent<CharacterStatus>())
        return status->Owner();
    if (const auto* number = sign.GetComponent<DamageNumber>())
        return number->ItsCharacter();
    if (!sign.GetTransform().GetParent()->GetComponent<AbstractCompassPointer>())
        return nullptr;
    const BattleManager& battle = *BattleManager::Instance();
    // A mark doesn't tell whom it is about, so it is taken to be the priority target of one's own
    // team or, if there is none, the holder of the money case. This can be null too.
    const Character* hunted = battle.GameLogic()->GetPriorityTarget(battle.LocalCharacter()->Team());
    return hunted ? hunted : DeathmatchGameLogic::MoneyCaseHolder();
}

// What aims, and what is only there for the fallen or for fingers.
bool IsMeantToCover(const std::string& element) {
    // Walk turns back at these names, so all that hangs below them is left out as well.
    static const std::set<std::string_view> names = {
        "Aim", "HitMarker", "LowHealth", "Respawn", "RoyaleKiller", "Watched", "MovementStick", "CameraStick", "Leave"};
    return names.contains(element);
}

// Walks through what is drawn.
class Signs {
public:
    explicit Signs(Vector2 screen) : _screen(screen) {}

    // Hands out the list by moving it, so each search takes a new Signs, as Look does.
    std::vector<Seen> Find() {
        // Begins at the root canvases alone. Those nested in them are reached as children, and
        // their signs would be found twice otherwise.
        for (const Engine::Canvas* canvas : Engine::Canvas::Sorted())
            if (canvas->IsRoot() && canvas->renderMode == Engine::RenderMode::ScreenSpaceOverlay)
                Walk(canvas->GetTransform(), {.clip = {0, 0, _screen.x, _screen.y}});
        // Done at the very end, because Walk keeps places in the list as numbers, which would
        // shift if something were erased on the way.
        std::erase_if(_found, [](const Seen& sign) { return sign.parts.empty(); });
        return std::move(_found);
    }

private:
    // Passed by value, so what an element changes holds for all below it and not for its
    // neighbours.
    struct State {
        Rect clip;
        float alpha = 1;
        // The place in _found of the sign that the parts belong to, or -1 outside of any. A
        // pointer wouldn't do, because the list moves in memory as it grows.
        int sign = -1;
    };

    void Walk(const Engine::Transform& place, State state) {
        const Engine::SceneObject& object = place.GetSceneObject();
        if (!object.IsActiveInHierarchy() || IsMeantToCover(object.name))
            return;
        if (const auto* canvas = object.GetComponent<Engine::Canvas>(); canvas && !canvas->IsEnabled())
            return;
        // Groups multiply: 0.5 within 0.2 gives 0.1, which is below leastAlpha, and the whole
        // branch is skipped. A group that ignores its parents begins anew with its own alpha.
        if (const auto* group = object.GetComponent<Engine::CanvasGroup>(); group && group->IsEnabled())
            state.alpha = group->ignoreParentGroups ? group->alpha : state.alpha * group->alpha;
        if (state.alpha < leastAlpha)
            return;
        if (const auto* mask = object.GetComponent<Engine::RectMask2D>(); mask && mask->IsEnabled()) {
            // Corners 0 and 2 lie opposite each other. They need no camera, since positions on an
            // overlay canvas are pixels already. A mask within a mask can only narrow the clip
            // further.
            const auto corners = mask->GetRectTransform().WorldCorners();
            state.clip =
                state.clip.Intersect(Rect::FromCorners({corners[0].x, corners[0].y}, {corners[2].x, corners[2].y}));
        }
        // A sign within a sign starts an entry of its own, and what is drawn below it counts for
        // the inner one.
        if (const std::string_view kind = KindOf(object); !kind.empty()) {
            state.sign = static_cast<int>(_found.size());
            _found.push_back({std::string(kind), &place, {}, false, OwnerOf(object)});
        }
        if (const auto* renderer = object.GetComponent<Engine::CanvasRenderer>())
            Add(*renderer, state);
        for (const Engine::Transform* child : place.Children())
            Walk(*child, state);
    }

    void Add(const Engine::CanvasRenderer& renderer, const State& state) {
        if (renderer.cull || !renderer.IsEnabled() || renderer.mesh.triangles.empty())
            return;
        constexpr float endless = 1e9f;
        // Inverted at first, so that the first visible vertex sets both. If none is visible, min.x
        // stays at 1e9, above max.x at -1e9, and the renderer is left out below.
        Vector2 min{endless, endless}, max{-endless, -endless};
        for (const Engine::UIVertex& vertex : renderer.mesh.vertices) {
            // Judged for each vertex, so transparent edges don't widen the box. Three alphas of
            // 0.5 make 0.125, which is too faint.
            if (vertex.color.a * renderer.GetAlpha() * state.alpha < leastAlpha)
                continue;
            const Vector3 at = renderer.GetTransform().TransformPoint(vertex.position);
            min = {std::min(min.x, at.x), std::min(min.y, at.y)};
            max = {std::max(max.x, at.x), std::max(max.y, at.y)};
        }
        if (min.x >= max.x)
            return;
        const Rect part = Rect::FromCorners(min, max).Intersect(state.clip);
        constexpr float ofScreen = 0.6f; // what is wider only darkens the picture behind signs
        // On a screen 1280 pixels wide, parts wider than 768 are ignored. It is tested after
        // clipping, so only the width that really shows counts.
        if (AreaOf(part) <= 0 || part.width > ofScreen * _screen.x)
            return;
        // Outside of a known sign, each renderer becomes a sign under the name of its object. Its
        // children do the same, as the state isn't changed here; IsPartOf keeps them from making
        // pairs with it.
        if (state.sign < 0)
            _found.push_back({renderer.GetSceneObject().name, &renderer.GetTransform(), {}});
        Seen& sign = state.sign < 0 ? _found.back() : _found[static_cast<std::size_t>(state.sign)];
        sign.parts.push_back(part);
        // One text that is too small marks the whole sign, and later parts don't undo it.
        sign.hasSmallLetters |= HasSmallLetters(renderer);
    }

    static bool HasSmallLetters(const Engine::CanvasRenderer& renderer) {
        // A little less than the 12 that the table speaks of, so that a size of 12 doesn't fail
        // because of rounding.
        constexpr float least = 11.9f; // pixels
        const auto* text = renderer.GetComponent<Engine::UIText>();
        // LossyScale contains the canvas's scale, so the limit is multiplied by it too and what
        // remains is the element's own scaling. At a canvas scale of 1.5, size 14 in an element
        // shrunk to 0.8 gives 16.8 against 17.85: too small.
        return text && text->CachedTextGenerator().FontSizeUsedForBestFit() * renderer.GetTransform().LossyScale().y <
                           least * text->GetCanvas()->ScaleFactor();
    }

    // Shared by Walk and Add: what is fainter counts as not drawn.
    static constexpr float leastAlpha = 0.15f;

    Vector2 _screen;
    std::vector<Seen> _found;
};

// Who is in sight of the player, from the soles to the top of his head.
std::vector<Seen> FindPeople(const BattleManager& battle, const GameCamera& camera, Vector2 screen) {
    // The shift binds before the or, so this is the bits 0 and 10, or 1025.
    constexpr std::uint32_t wallsAndSmoke = 1 | 1 << 10;
    constexpr float halfWidth = 0.28f, aboveHead = 0.2f;
    std::vector<Seen> people;
    const Character& own = *battle.LocalCharacter();
    const Engine::Transform& eye = camera.Camera()->GetTransform();
    for (const Character* character : battle.Characters()) {
        // The order matters: the visual is tested before it is asked for its head, and the head
        // before its position is taken below.
        if (character->Health()->IsDead || !character->battleLogic->sync.isActiveAvatar || !character->visual ||
            !character->visual->CurrentHead() || !camera.CanSee(character, wallsAndSmoke))
            continue;
        const Vector3 feet = character->WorldPosition(), head = character->visual->CurrentHead()->Position();
        // Starts at the far corner of the screen. For somebody wholly to the right, min.x stays
        // there, and clipping leaves no area.
        Vector2 min = screen, max;
        bool isAhead = true;
        for (const Vector3& end : {feet, head + Vector3::Up() * aboveHead})
            for (const float side : {-halfWidth, halfWidth}) {
                // The width is laid along the camera's right, so a body is equally wide from
                // whichever side it is seen.
                const Vector3 corner = end + eye.Right() * side;
                // A point behind the camera would be projected to a wrong place, so one such
                // corner is enough to leave the person out.
                isAhead &= Vector3::Dot(corner - eye.Position(), eye.Forward()) > 0;
                // The viewport goes from 0 to 1, and the screen's size makes pixels of it: 0.5 of
                // 1280 is 640.
                const Vector2 at = camera.Camera()->WorldToViewportPoint(corner, screen.x / screen.y);
                min = {std::min(min.x, at.x * screen.x), std::min(min.y, at.y * screen.y)};
                max = {std::max(max.x, at.x * screen.x), std::max(max.y, at.y * screen.y)};
            }
        const Rect body = Rect::FromCorners(min, max).Intersect({0, 0, screen.x, screen.y});
        if (isAhead && AreaOf(body) > 0)
            people.push_back({character == &own                 ? "own hero"
                              : character->Team() == own.Team() ? "mate"
                                                                : "enemy",
                              nullptr,
                              {body},
                              false,
                              character});
    }
    return people;
}

// A corner that touches another covers nothing yet.
bool IsOn(const Seen& one, const Seen& other) {
    constexpr float least = 3;         // pixels
    constexpr float ofSmaller = 0.08f; // share of it
    for (const Rect& part : one.parts)
        for (const Rect& otherPart : other.parts) {
            // Both limits must be passed. Parts of 100x20 and 30x30 that share 10x10 count, as 100
            // is more than 8 % of 900, which is 72. A strip 3 pixels wide doesn't, however long it
            // is.
            const Rect both = part.Intersect(otherPart);
            if (both.width > least && both.height > least &&
                AreaOf(both) > ofSmaller * std::min(AreaOf(part), AreaOf(otherPart)))
                return true;
        }
    return false;
}

// Climbs from one to its ancestors until it meets the other, so an element is also part of itself.
// A body has a null element, which is part of nothing and has no parts.
bool IsPartOf(const Engine::Transform* one, const Engine::Transform* other) {
    while (one && one != other)
        one = one->GetParent();
    return one;
}

using Pair = std::pair<const Seen*, const Seen*>;

// A sign comes first, and of two signs the one whose kind does.
std::vector<Pair> FindPairs(const std::vector<Seen>& seen) {
    // The pairs point into the list they were found in, so it has to outlive them and mustn't grow
    // meanwhile.
    std::vector<Pair> pairs;
    for (const Seen& one : seen)
        for (const Seen& other : seen) {
            // The loops meet each pair in both orders, and this lets through one at most. Two
            // bodies make no pair. Signs of the same kind are ordered by their addresses, which
            // also keeps a sign from being paired with itself.
            const bool isInOrder =
                other.IsSomebody()
                    ? !one.IsSomebody()
                    : !one.IsSomebody() && (one.kind < other.kind || (one.kind == other.kind && &one < &other)) &&
                          !(one.kind == "flash" && &one < &other); // that shines around a key, which is drawn later
            if (isInOrder && !IsPartOf(one.element, other.element) && !IsPartOf(other.element, one.element) &&
                IsOn(one, other))
                pairs.emplace_back(&one, &other);
        }
    return pairs;
}

float Gap(const Rect& one, const Rect& other) {
    // On each axis at most one of the differences is positive, and none if the two overlap there.
    // A box from 0 to 10 and one that begins at 40 are 30 apart; with 40 on the other axis, the
    // gap is 50.
    const float x = std::max({0.0f, one.x - other.x - other.width, other.x - one.x - one.width}),
                y = std::max({0.0f, one.y - other.y - other.height, other.y - one.y - one.height});
    return std::hypot(x, y);
}

// What seems to be somebody else's: he is closer to it than the one whom it is about.
std::vector<Pair> FindAstray(const std::vector<Seen>& seen) {
    constexpr float clearly = 4; // pixels
    std::vector<Pair> astray;
    for (const Seen& sign : seen) {
        // If the one whom the sign is about isn't in sight himself, there is no distance to
        // compare with, and the sign is skipped.
        const auto owner =
            std::ranges::find_if(seen, [&](const Seen& other) { return other.IsSomebody() && other.who == sign.who; });
        if (sign.IsSomebody() || !sign.who || owner == seen.end())
            continue;
        // All parts are joined into one box, as the sign is seen as a whole. It starts with the
        // first part, for an empty rectangle would draw the box to the corner of the screen.
        Rect place = sign.parts.front();
        for (const Rect& part : sign.parts)
            place = Rect::FromCorners({std::min(place.x, part.x), std::min(place.y, part.y)},
                                      {std::max(place.Max().x, part.Max().x), std::max(place.Max().y, part.Max().y)});
        const float distance = Gap(place, owner->parts.front());
        // The first one who is near enough ends the search, so a sign counts once at most. If its
        // owner is 30 pixels away, somebody at 20 takes it, since 24 is less, but somebody at 27
        // doesn't.
        const auto other = std::ranges::find_if(seen, [&](const Seen& one) {
            return one.IsSomebody() && one.who != sign.who && Gap(place, one.parts.front()) + clearly < distance;
        });
        if (other != seen.end())
            astray.emplace_back(&sign, &*other);
    }
    return astray;
}

void DrawBox(Engine::Image& image, const Rect& box, std::array<std::uint8_t, 3> color) {
    // Keeps a coordinate on the image, so a box that reaches beyond the edge is drawn along it: in
    // a width of 1280, 1280 becomes 1279.
    const auto within = [](float value, int end) {
        return std::clamp(static_cast<int>(value), 0, end - 1);
    };
    const int left = within(box.x, image.width), right = within(box.x + box.width, image.width);
    // Boxes are measured from below and image rows from above. In a picture 720 high, a box at 100
    // that is 50 high goes from row 570 to row 620.
    const int top = within(static_cast<float>(image.height) - box.y - box.height, image.height);
    const int bottom = within(static_cast<float>(image.height) - box.y, image.height);
    for (int y = top; y <= bottom; ++y)
        for (int x = left; x <= right; ++x)
            if (y == top || y == bottom || x == left || x == right)
                std::ranges::copy(color, &image.pixels[static_cast<std::size_t>((y * image.width + x) * 4)]);
}

// Pictures of half the size, three in a row.
struct Sheet {
    static constexpr int Columns = 3, Rows = 4;

    // To be asked before Add: a thirteenth picture would begin at row 4 of 4, below the end of the
    // image.
    bool IsFull() const { return count == Columns * Rows; }
    void Add(const Engine::Image& picture) {
        // Whole numbers, so an odd last row or column is dropped. Pictures of 1280x720 make a
        // sheet of 1920x1440.
        const int width = picture.width / 2, height = picture.height / 2;
        // The first picture sets the size, and the others must have the same. Filled with 255, so
        // places without a picture are white, and the fourth channel, which isn't written below,
        // stays opaque.
        if (count == 0)
            image = {width * Columns, height * Rows,
                     std::vector<std::uint8_t>(static_cast<std::size_t>(width * Columns * height * Rows * 4), 255)};
        // The fifth picture has count 4: column 4 % 3 = 1 and row 4 / 3 = 1, so the middle of the
        // second row.
        const int left = count % Columns * width, top = count / Columns * height;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                for (int channel = 0; channel < 3; ++channel) {
                    // Reads one of the four pixels that become one. Their sum is computed as int,
                    // so even 4 * 255 = 1020 doesn't overflow before it is divided.
                    const auto at = [&](int dx, int dy) {
                        return picture.pixels[static_cast<std::size_t>(((2 * y + dy) * picture.width + 2 * x + dx) * 4 +
                                                                       channel)];
                    };
                    image.pixels[static_cast<std::size_t>(((top + y) * image.width + left + x) * 4 + channel)] =
                        static_cast<std::uint8_t>((at(0, 0) + at(1, 0) + at(0, 1) + at(1, 1)) / 4);
                }
        ++count;
    }

    Engine::Image image;
    int count = 0;
};

// What was counted, by kinds of pairs and such sums.
struct Count {
    // Makes an entry even when it adds 0, so a row that didn't happen is still passed on to main.
    void Add(const std::string& what, int number) { numbers[what] += number; }
    // 12 in 90 pictures are 13.3 in a hundred. What was not counted gives 0 before the pictures
    // are asked for; in other cases they must have been counted.
    double InAHundred(const std::string& what) const {
        const auto found = numbers.find(what);
        return found == numbers.end() ? 0 : 100.0 * found->second / std::max(1, numbers.at(pictures));
    }

    // These are keys and the words of the table at once. They pass through a file whose columns
    // are parted by tabs, so they may have spaces but no tab, and at most 99 characters.
    static constexpr const char* pictures = "Pictures";
    static constexpr const char* clear = "Pictures with nothing on anything";
    static constexpr const char* onPeople = "Signs on somebody";
    static constexpr const char* onSigns = "Signs on signs";
    static constexpr const char* astray = "Signs closer to somebody else";
    static constexpr const char* smallLetters = "Letters lower than 12 pixels";

    std::map<std::string, int> numbers;
};

struct Order {
    std::string level; // perhaps with an event
    bool isOnline;
    std::string size;

    // For example /tmp/worst/Yard-online-1280x720-1.png. Level, kind and size all belong in the
    // name, because matches write at the same time and would overwrite each other's pictures.
    std::string FileIn(const char* folder, const std::string& end = "") const {
        return Engine::Format("{0}/{1}{2}-{3}{4}.png", folder, level, isOnline ? "-online" : "", size, end);
    }
};

int MatchLength() {
    return Setting("SECONDS", 45);
}

// Null if the setting is missing, so callers use it both as the question whether to write and as
// the place to write to.
const char* FolderOf(const char* setting) {
    const char* folder = std::getenv(setting);
    if (folder)
        std::filesystem::create_directories(folder);
    return folder;
}

// A match that a good player plays on a screen of that size.
class Fight {
public:
    explicit Fight(const Order& order)
        : _order(order), _match(LevelOf(order.level), {"Kim"}, [&order] {
              // Holds the caller's order by reference, so that has to outlive the match. In main
              // it is one of the orders in the list.
              Engine::DeviceInfo& device = Engine::Device::Info();
              std::sscanf(order.size.c_str(), "%dx%d", &device.screenWidth, &device.screenHeight);
              Engine::FromJson(Engine::Json::Parse("{\"_offlineMatchEventId\": " + EventOf(order.level) + "}"),
                               GameplayConfig::Instance());
          }) {
        {
            // A world just for preparing the document. It ends with this block, before the client
            // joins.
            const TestWorld world;
            _match.configure();
            _match.document = MatchInfoExtensions::ToPlayed(MatchInfoExtensions::Convert(_match.document));
            // Replaces the server with one made from the converted document, so this has to happen
            // before anybody joins.
            _match.server.emplace(_match.document, "ticket", _match.network.Choice());
        }
        using Role = OnlineMatch::Client::Role;
        _device = &_match.Join("Kim", order.isOnline ? Role::Player : Role::Alone);
        _device->hasScreen = true;
        {
            Engine::World::Scope scope(_device->test.world);
            MappedInputManager::Instance(); // finds keys and a mouse before the screen asks for them
        }
        _match.isServerSilent = !order.isOnline;
        _match.Start();
        _device->hasScreen = false; // from now on it is drawn when it is looked at
        // Without a seed, or with 0, chance is left alone. Otherwise client and server both get
        // the same one, after the start.
        if (const int seed = Setting("SEED", 0)) {
            const auto reseed = [seed](auto&&) {
                Engine::Random::Rules().Seed(static_cast<std::uint64_t>(seed));
            };
            _device->On(reseed);
            _match.server->On(reseed);
        }
        _device->On([this](BattleManager& battle) {
            // The client keeps the address of _person, so a Fight must stay where it was made.
            ClientManager::Instance()->SetInputHandler(&_person);
            _person.Join(battle);
        });
    }

    void Play() {
        constexpr double pause = 0.5;
        const double end = MatchLength();
        // With 45 seconds and a pause of 0.5 there are up to 90 pictures. It ends earlier if the
        // client no longer plays.
        for (double time = 0; time < end && _device->IsPlaying(); time += pause) {
            for (const bool isDown : {true, false}) { // nobody is sent away for doing nothing
                _device->On([&](BattleManager&) { Engine::Input::TellKey(Engine::Key::F10, isDown); });
                // The condition is false each time, so this runs for the full quarter of a second.
                // It is there to call Watch along the way, far more closely than pictures are
                // taken.
                _match.RunUntil(
                    [&] {
                        _device->On([&](const BattleManager& battle) { Watch(battle); });
                        return false;
                    },
                    pause / 2);
            }
            _device->On([&](BattleManager& battle) {
                if (battle.LocalCharacter() && battle.LocalCharacter()->Health()->IsCapable() && !battle.IsGameFinished)
                    Look(battle, time);
            });
            // Look asks for these frames when it has taken a photo, and the exchange sets the
            // number back so that they are taken once. Frame 1 after photo 3 ends in "-3.1".
            const int frames = std::exchange(_framesToTake, 0);
            for (int frame = 1; frame <= frames; ++frame) {
                _match.Step();
                _device->On([&](BattleManager&) {
                    Draw();
                    Engine::WritePng(Photograph(), _order.FileIn(FolderOf("PHOTOS"),
                                                                 Engine::Format("-{0}.{1}", _sheet.count, frame)));
                });
            }
        }
        Write();
    }

    Count count;

private:
    // Runs while the members are being initialized, when there is no match yet, hence the world of
    // its own.
    static Data::LevelId LevelOf(const std::string& row) {
        const TestWorld world;
        // Without a colon, find gives npos and substr takes the whole row. "HarborControl:1" gives
        // "HarborControl".
        const std::string scene = row.substr(0, row.find(':'));
        for (const LevelData* level : LevelsDataCollection::Instance().GetItems())
            if (level->sceneName == scene)
                return Data::LevelId(level->id);
        // This happens in the process of one match. The others go on, and DoAtOnce reports the
        // exit code 1 as status 256.
        std::fprintf(stderr, "There is no level %s\n", scene.c_str());
        std::exit(1);
    }
    static std::string EventOf(const std::string& row) {
        // "HarborControl:1" gives "1". The text goes into JSON as it is, so what follows the colon
        // must be a number.
        const std::size_t colon = row.find(':');
        return colon == std::string::npos ? "0" : row.substr(colon + 1);
    }

    // Signs should go along with whom they are about.
    void Watch(const BattleManager& battle) {
        constexpr float far = 10; // pixels
        constexpr double soon = 0.25;
        const UI::GameScreen& screen = *UI::GameScreen::Instance();
        const double now = Engine::Time::Now();
        constexpr float margin = 110; // where the arrows are to those outside the picture
        // Places are measured from the middle of the screen, hence the half: with a width of 1280
        // it would be 530 to either side.
        const Vector2 edge = screen.GetComponent<Engine::RectTransform>()->Size() / 2 - Vector2{margin, margin};
        const auto watch = [&](const Engine::RectTransform& root, const Character* owner, bool isShown) {
            // Without an owner the outline is empty, and the sign is passed over with its last
            // entry left as it was.
            const Rect body = owner && screen.Signs() ? screen.Signs()->Outline(*owner) : Rect();
            if (body.width <= 0 || std::abs(body.Center().x) > edge.x || body.Max().y > edge.y)
                return;
            Watched& before = _watched[&root];
            // Measured from the top of the body, so a sign that moves along with it keeps its
            // place. From (0, 20) to (8, 26) is exactly 10, which isn't a jump yet.
            const Vector2 place = root.AnchoredPosition() - Vector2{body.Center().x, body.Max().y};
            const bool wasThere = before.owner == owner && before.isShown;
            if (isShown && wasThere && (place - before.place).Magnitude() > far)
                count.Add("jumps of a " + std::string(KindOf(root.GetSceneObject())), 1);
            // Shown at 3.00, then hidden and shown again at 3.20, it blinked; at 3.30 it would
            // count as a new appearance. The owner must be the same, for a sign can pass on to
            // somebody else.
            if (isShown && !wasThere && before.owner == owner && now < before.shownAt + soon)
                count.Add("blinks of a " + std::string(KindOf(root.GetSceneObject())), 1);
            // Written after both comparisons, which need the old entry. While the sign is hidden,
            // the time stays that of its last showing.
            before = {owner, place, isShown ? now : before.shownAt, isShown};
        };
        // Forgets everything while the player is down, so that his return isn't counted as jumps
        // and blinks.
        if (!battle.LocalCharacter() || !battle.LocalCharacter()->Health()->IsCapable())
            return _watched.clear();
        // Hidden signs are watched as well, as not shown. Otherwise a gap between two showings
        // would go unnoticed.
        for (const auto* status :
             screen.GetSceneObject().GetComponentsInChildren<UI::GameScreenComponents::CharacterStatus>())
            if (const Rect reach = status->Reach(true); reach.width > 0)
                watch(status->RectTransform(), status->Owner(),
                      status->sign.HasRoom() && Engine::CanvasGroup::Above(status->GetTransform()).alpha > 0);
        for (const auto* number : screen.GetSceneObject().GetComponentsInChildren<DamageNumber>())
            watch(*number->GetComponent<Engine::RectTransform>(), number->ItsCharacter(),
                  number->GetTransform().LocalScale().x > 0);
        for (const auto* pointer :
             screen.GetSceneObject().GetComponentsInChildren<UI::GameScreenComponents::AbstractCompassPointer>())
            for (const Engine::Transform* mark : pointer->GetTransform().Children())
                watch(*mark->GetComponent<Engine::RectTransform>(), OwnerOf(mark->GetSceneObject()),
                      mark->GetSceneObject().IsActiveSelf() && mark->LocalScale().x > 0);
    }

    // The screen's size.
    Vector2 Draw() {
        const Engine::DeviceInfo& device = Engine::Device::Info();
        const Vector2 screen{static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight)};
        // The picture is emptied first, then comes the view of the camera and the canvases over
        // it.
        _picture.Clear();
        UI::GameScreen::Instance()->GameCamera()->Camera()->Draw(_picture, screen.x / screen.y);
        Engine::Canvas::DrawAll(_picture);
        return screen;
    }

    void Look(const BattleManager& battle, double time) {
        const GameCamera& camera = *UI::GameScreen::Instance()->GameCamera();
        // Drawn before anything is searched. Photograph renders this same picture later, so the
        // boxes fit what it shows.
        const Vector2 screen = Draw();
        std::vector<Seen> seen = Signs(screen).Find();
        // Bodies have to be in the list before pairs are sought, because the pairs point into it.
        std::ranges::move(FindPeople(battle, camera, screen), std::back_inserter(seen));
        std::vector<Pair> found = FindPairs(seen);
        count.Add(Count::pictures, 1);
        count.Add(Count::clear, found.empty());
        for (const Seen& one : seen)
            if (one.hasSmallLetters) {
                count.Add(Count::smallLetters, 1);
                count.Add("small letters in " + one.kind, 1);
            }
        // Counts pairs and not signs: a sign that lies on two people counts twice, so a row can
        // exceed a hundred.
        for (const auto& [one, other] : found) {
            count.Add(other->IsSomebody() ? Count::onPeople : Count::onSigns, 1);
            count.Add(one->kind + " on " + other->kind, 1);
        }
        for (const Pair& astray : FindAstray(seen)) {
            count.Add(Count::astray, 1);
            count.Add(astray.first->kind + " at another", 1);
            // Added after the loop above, so it isn't counted as an overlap, but it does count
            // when the worst pictures are chosen.
            found.push_back(astray);
        }

        if (FolderOf("PICTURES"))
            KeepWorst(found);
        if ((FolderOf("SHEETS") || FolderOf("PHOTOS")) && !_sheet.IsFull()) {
            // At much the same moments in each run, and as a rule with an enemy in sight.
            const double due = (_sheet.count + 1) * MatchLength() / (Sheet::Columns * Sheet::Rows + 1.0);
            constexpr double patience = 2;
            const bool isFight = std::ranges::find(seen, "enemy", &Seen::kind) != seen.end();
            if (time >= due + (isFight ? 0 : patience)) {
                const Engine::Image image = Photograph();
                // Raises the count, so the numbers of the photos begin with 1.
                _sheet.Add(image);
                if (const char* folder = FolderOf("PHOTOS")) {
                    Engine::WritePng(image, _order.FileIn(folder, Engine::Format("-{0}", _sheet.count)));
                    _framesToTake = Setting("FRAMES", 0);
                }
            }
        }
    }

    Engine::Image Photograph() {
        // Opened when the first picture is needed, so a run that only counts does without a
        // window.
        if (!_window)
            _window =
                Engine::Window::OpenHidden(Engine::Device::Info().screenWidth, Engine::Device::Info().screenHeight);
        if (!_window)
            std::exit(1);
        _window->Draw(_picture);
        return _window->Read();
    }

    void KeepWorst(const std::vector<Pair>& found) {
        constexpr std::size_t most = 3;
        // The map is sorted, so its first entry has the fewest pairs. With 2, 4 and 5 kept, a
        // picture with 2 is passed over and one with 3 pushes out the first. Asked before the
        // picture is rendered, which would be wasted otherwise.
        if (found.empty() || (_worst.size() == most && found.size() <= _worst.begin()->first))
            return;
        Engine::Image image = Photograph();
        for (const auto& [one, other] : found)
            for (const Seen* seen : {one, other})
                for (const Rect& part : seen->parts)
                    DrawBox(image, part,
                            seen->IsSomebody() ? std::array<std::uint8_t, 3>{255, 60, 40}
                                               : std::array<std::uint8_t, 3>{255, 230, 40});
        _worst.emplace(found.size(), std::move(image));
        if (_worst.size() > most)
            _worst.erase(_worst.begin());
    }

    void Write() const {
        int number = 0;
        // Goes from the fewest pairs to the most, so the highest number is the worst picture.
        for (const auto& [count, image] : _worst)
            Engine::WritePng(image, _order.FileIn(FolderOf("PICTURES"), Engine::Format("-{0}", ++number)));
        // The sheet is also filled when only PHOTOS is set, so the folder is asked for once more.
        if (_sheet.count > 0 && FolderOf("SHEETS"))
            Engine::WritePng(_sheet.image, _order.FileIn(FolderOf("SHEETS")));
    }

    Order _order;
    // Declared before the match and so destroyed after it, as the client in the match holds its
    // address.
    Person _person{Skill::Good};
    OnlineMatch _match;
    OnlineMatch::Client* _device = nullptr;
    Engine::Picture _picture;
    std::unique_ptr<Engine::Window> _window;
    std::multimap<std::size_t, Engine::Image> _worst; // by the pairs in it
    Sheet _sheet;
    // How Look tells Play that frames are to follow the photo.
    int _framesToTake = 0;
    struct Watched {
        const Character* owner = nullptr;
        Vector2 place; // from his head
        double shownAt = 0;
        bool isShown = false;
    };
    std::map<const Engine::RectTransform*, Watched> _watched;
};

void Print(const std::string& size, const std::vector<std::string>& columns, std::map<std::string, Count>& counts) {
    // Stays valid while counts[column] adds entries below, since a std::map doesn't move its
    // elements.
    const std::map<std::string, int>& all = counts["all"].numbers;
    std::vector<std::string> rows = {Count::clear, Count::onPeople, Count::onSigns, Count::astray, Count::smallLetters};
    // The rows up to here keep their order; those found below are sorted by how often they happen.
    const std::size_t sums = rows.size();
    for (const auto& [what, number] : all) // but for what hardly ever happens
        if (what != Count::pictures && std::ranges::find(rows, what) == rows.end() &&
            counts["all"].InAHundred(what) >= 0.5)
            rows.push_back(what);
    std::sort(rows.begin() + static_cast<std::ptrdiff_t>(sums), rows.end(),
              [&](const std::string& one, const std::string& other) { return all.at(one) > all.at(other); });
    std::string title = "\n| " + size + ", in a hundred pictures |", line = "| --- |";
    for (const std::string& column : columns) {
        title += " " + column + " |";
        line += " --- |";
    }
    std::printf("%s\n%s\n", title.c_str(), line.c_str());
    for (const std::string& row : rows) {
        std::printf("| %s |", row.c_str());
        for (const std::string& column : columns)
            if (const long share = std::lround(counts[column].InAHundred(row)); share > 0)
                std::printf(" %ld |", share);
            else
                std::printf("  |");
        std::puts("");
    }
}

} // namespace

int main(int count, char** arguments) {
    ::setenv("LP_NUM_THREADS", "1", 0); // a picture drawn without a card takes one core
    std::vector<std::string> levels(arguments + 1, arguments + count);
    if (levels.empty())
        levels = {"Yard",        "Depot",           "Terminal",         "HarborControl",
                  "HarborPoint", "HarborCase",      "IslandFreeForAll", "IslandRoyale",
                  "Lighthouse",  "HarborControl:1", "HarborCase:1"};
    const char* size = std::getenv("SIZE");
    const std::vector<std::string> sizes =
        size ? std::vector<std::string>{size} : std::vector<std::string>{"1280x720", "1024x768"};
    // Only the first size is also played online. The 11 levels at two sizes make 22 matches alone
    // and 11 online, 33 in all.
    std::vector<Order> orders;
    for (const std::string& one : sizes)
        for (const std::string& level : levels)
            for (const bool isOnline : {false, true})
                if (!isOnline || one == sizes.front())
                    orders.push_back({level, isOnline, one});

    // Opened before the processes are forked, so they share one file and one position in it, and
    // each writes on where the last one ended.
    std::FILE* told = std::tmpfile(); // by those who play
    DoAtOnce(orders, [told](const Order& order) {
        Fight fight(order);
        fight.Play();
        // The counts of a Fight end with its process, so they are gathered as text and written in
        // one call.
        std::string lines;
        for (const auto& [what, number] : fight.count.numbers)
            lines += Engine::Format("{0}\t{1}\t{2}\t{3}\t{4}\n", order.size, order.level,
                                    order.isOnline ? "online" : "alone", what, number);
        if (::write(::fileno(told), lines.data(), lines.size()) < 0) // at once, or the lines of others get between
            std::abort();
    });

    std::map<std::string, std::map<std::string, Count>> counts; // by sizes and columns
    // DoAtOnce has waited for all processes by now, so the file is complete.
    std::rewind(told);
    std::array<char, 100> shown{}, level{}, place{}, what{};
    // Reads until a line doesn't give all five. A line with Yard, online, "mark on enemy" and 3
    // adds 3 to each of the columns Yard, online and all. The 99 leaves room for the closing zero.
    for (int number = 0; std::fscanf(told, "%99[^\t]\t%99[^\t]\t%99[^\t]\t%99[^\t]\t%d\n", shown.data(), level.data(),
                                     place.data(), what.data(), &number) == 5;)
        for (const std::string& column : {std::string(level.data()), std::string(place.data()), std::string("all")})
            counts[shown.data()][column].Add(what.data(), number);
    std::vector<std::string> columns = {"all", "alone", "online"};
    std::ranges::copy(levels, std::back_inserter(columns));
    for (const std::string& one : sizes)
        Print(one, columns, counts[one]);
}
