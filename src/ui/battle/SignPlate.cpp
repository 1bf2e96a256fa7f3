/*
 * Keeps a list of what a plate draws, so that overlapping parts can fade together over people and
 * signs can ask what is in their way. Look builds the list from the tree under root and joins its
 * parts into blocks. ShowWhoIsBehind then moves the places along with their parts and changes the
 * opacity step by step, and FindAt reads the same places. New or resized parts are missed until
 * the next Look.
 */
#include "ui/battle/SignPlate.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <utility>

namespace Game::UI::GameScreenComponents {

using Engine::Rect;
using Engine::Vector2;
using Engine::Vector3;

REFLECT(SignPlate, Engine::NoBase, FIELD(root), FIELD(faintest), FIELD(faintestBeforeEnemy))

bool Touch(const Rect& one, const Rect& other) {
    // Sharing an edge isn't enough: 0 to 10 and 10 to 20 don't touch. A rectangle without width
    // still does if it lies inside the other one.
    return one.x < other.x + other.width && other.x < one.x + one.width && one.y < other.y + other.height &&
           other.y < one.y + one.height;
}

static Vector2 PositionOn(const Engine::RectTransform& canvas, const Engine::Transform& part) {
    const Vector3 position = canvas.GetTransform().InverseTransformPoint(part.Position());
    return {position.x, position.y};
}

void SignPlate::Look(const Engine::RectTransform& canvas, const IsSign& isSign) {
    // The old list is needed below to give full opacity back to what has dropped out; with an
    // inactive plate that is the whole list.
    const std::vector<Part> before = std::exchange(_parts, {});
    const Engine::Transform& plate = root->GetTransform();
    if (plate.IsActiveInHierarchy())
        AddDrawn(plate, Engine::CanvasGroup::Above(*plate.GetParent()).alpha, canvas, isSign);
    JoinBlocks();
    for (const Part& part : before)
        if (part.drawn && std::ranges::find(_parts, part.drawn, &Part::drawn) == _parts.end())
            part.drawn->SetAlpha(1); // for when it is shown again
}

void SignPlate::AddDrawn(const Engine::Transform& part, float alpha, const Engine::RectTransform& canvas,
                         const IsSign& isSign) {
    constexpr float least = 0.05f; // opacity
    const Engine::SceneObject& object = part.GetSceneObject();
    if (!object.IsActiveSelf() || isSign(part))
        return;
    if (const auto* group = object.GetComponent<Engine::CanvasGroup>())
        alpha *= group->alpha;
    if (alpha < least)
        return;
    auto* drawn = object.GetComponent<Engine::CanvasRenderer>();
    if (drawn && !drawn->mesh.vertices.empty() && drawn->IsEnabled() && !drawn->cull) {
        Vector3 min = drawn->mesh.vertices.front().position, max = min;
        float strength = 0;
        for (const Engine::UIVertex& vertex : drawn->mesh.vertices) {
            min = {std::min(min.x, vertex.position.x), std::min(min.y, vertex.position.y), 0};
            max = {std::max(max.x, vertex.position.x), std::max(max.y, vertex.position.y), 0};
            strength = std::max(strength, vertex.color.a);
        }
        const auto place = [&](const Vector3& corner) {
            const Vector3 point = canvas.GetTransform().InverseTransformPoint(part.TransformPoint(corner));
            return Vector2{point.x, point.y} - canvas.GetRect().Center();
        };
        // The renderer's own alpha isn't counted. ShowWhoIsBehind sets it, and a part that it had
        // faded to 0 would otherwise drop out of the list and be set back to 1.
        if (strength * alpha >= least)
            _parts.push_back({Rect::FromCorners(place(min), place(max)), drawn, PositionOn(canvas, part)});
    }
    for (const Engine::Transform* child : part.Children())
        AddDrawn(*child, alpha, canvas, isSign);
}

void SignPlate::JoinBlocks() {
    constexpr float least = 0.25f; // of the smaller one
    const auto area = [](const Rect& rect) {
        return rect.width * rect.height;
    };
    for (std::size_t i = 0; i < _parts.size(); ++i) {
        Part& part = _parts[i];
        // A block is named by the index of a part, so ShowWhoIsBehind can use it as an index. A
        // new part takes over the blocks that it overlaps: if 2 lies on both 0 and 1, the three
        // end up in block 2.
        part.block = i;
        for (std::size_t other = 0; other < i; ++other) {
            const std::size_t joined = _parts[other].block;
            const Rect& place = _parts[other].place;
            // If the smaller part has 100 square pixels, more than 25 have to be shared, so parts
            // that barely meet fade on their own.
            if (joined != part.block &&
                area(part.place.Intersect(place)) > least * std::min(area(part.place), area(place)))
                for (std::size_t each = 0; each <= i; ++each)
                    if (_parts[each].block == joined)
                        _parts[each].block = part.block;
        }
    }
}

void SignPlate::ShowWhoIsBehind(const Engine::RectTransform& canvas, std::span<const Person> people) {
    constexpr float fading = 7, returning = 2.5f; // per second
    constexpr float near = 30, nearEnemy = 18;    // pixels; whoever is smaller can't be told anyway
    constexpr float beside = 10, left = 24;       // an enemy's outline is lost among letters next to him, too
    constexpr float rim = 5;                      // whose head or feet reach only so far into it stands below or above
    std::vector<float> strengths(_parts.size(), 1);
    for (Part& part : _parts) {
        if (part.drawn) {
            const Vector2 position = PositionOn(canvas, part.drawn->GetTransform());
            const Vector2 moved = position - std::exchange(part.position, position);
            part.place.x += moved.x;
            part.place.y += moved.y;
        }
        const bool isFaint = part.drawn && part.drawn->GetAlpha() < 1;
        for (const auto& [body, isEnemy] : people) {
            // An enemy 15 pixels beside a part keeps it faint but doesn't make it so, which stops
            // flicker at the edge.
            const float margin = !isEnemy ? 0 : isFaint ? left : beside;
            const Rect covered = {body.x - margin, body.y + rim, body.width + 2 * margin, body.height - 2 * rim};
            const float strength = isEnemy ? std::min(faintest, faintestBeforeEnemy) : faintest;
            if (body.height >= (isEnemy ? nearEnemy : near) && Touch(covered, part.place))
                strengths[part.block] = std::min(strengths[part.block], strength);
        }
    }
    for (const Part& part : _parts)
        if (part.drawn) {
            const float now = part.drawn->GetAlpha(), wanted = strengths[part.block];
            // Stops at the wanted opacity instead of passing it. In a frame of 0.02 seconds it
            // goes from 1 to 0.86, or back up by 0.05.
            part.drawn->SetAlpha(now > wanted ? std::max(wanted, now - fading * Engine::Time::DeltaTime())
                                              : std::min(wanted, now + returning * Engine::Time::DeltaTime()));
        }
}

const Rect* SignPlate::FindAt(const Rect& place) const {
    // The pointer leads into _parts and holds until the next Look. The first match is returned,
    // not the nearest.
    const auto found = std::ranges::find_if(_parts, [&](const Part& part) { return Touch(part.place, place); });
    return found == _parts.end() ? nullptr : &found->place;
}

} // namespace Game::UI::GameScreenComponents
