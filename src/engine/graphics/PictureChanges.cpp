#include "engine/graphics/PictureChanges.h"

#include "engine/graphics/SeenPoint.h"
#include "engine/graphics/Texture.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>
#include <utility>

namespace Engine {

void PictureSum::AddBytes(const void* data, std::size_t size) {
    const auto* bytes = static_cast<const char*>(data);
    std::uint64_t part = 0;
    for (; size >= sizeof part; size -= sizeof part, bytes += sizeof part) {
        std::memcpy(&part, bytes, sizeof part);
        Mix(part);
    }
    part = size;
    std::memcpy(&part, bytes, size);
    Mix(part);
}

void PictureSum::Add(const Texture* texture) {
    if (!texture)
        return Add(0);
    Add(texture->GetInstanceId());
    Add(texture->Width());
    Add(texture->Height());
    if (const Picture* drawn = texture->Drawn()) {
        AddWorld(*drawn);
        AddSheets(*drawn);
    } else {
        Add(texture->Version());
    }
}

void PictureSum::Add(const Picture::Solid& solid) {
    Add(solid.shape);
    AddBytes(&solid.place, sizeof solid.place);
    AddBytes(&solid.color, sizeof solid.color);
    AddBytes(&solid.glow, sizeof solid.glow);
    Add(solid.surface);
    Add(solid.surfaceSize);
}

namespace {

constexpr std::vector<Picture::Solid> Picture::* shapes[] = {
    &Picture::solids,      &Picture::clouds,         &Picture::figures, &Picture::outlines, &Picture::outlinesInClouds,
    &Picture::silhouettes, &Picture::hiddenOutlines, &Picture::rims,    &Picture::rimmed};

} // namespace

void PictureSum::AddWorld(const Picture& picture) {
    AddView(picture);
    for (const auto list : shapes) {
        Add((picture.*list).size());
        for (const Picture::Solid& solid : picture.*list)
            Add(solid);
    }
}

void PictureSum::AddView(const Picture& picture) {
    AddBytes(&picture.view, sizeof picture.view);
    AddBytes(&picture.eye, sizeof picture.eye);
    AddBytes(&picture.background, sizeof picture.background);
    AddBytes(&picture.light, sizeof picture.light);
    AddAll(picture.lamps);
    AddAll(picture.opening.covers);
    const Vector3 edge = picture.opening.edge.value_or(Vector3());
    Add(picture.opening.edge.has_value());
    AddBytes(&edge, sizeof edge);
    Add(picture.opening.bottom);
    Add(picture.hasShadows);
    if (picture.hasShadows)
        AddBytes(&picture.shadowView, sizeof picture.shadowView);
    AddAll(picture.lines);
}

namespace {

void AddManner(PictureSum& sum, const Picture::Sheet& sheet) {
    sum.AddBytes(&sheet.clip, sizeof sheet.clip);
    sum.Add(sheet.maskDepth);
    sum.Add(sheet.use);
    sum.Add(sheet.isInWorld);
    sum.Add(sheet.blur);
    sum.Add(sheet.greyness);
    sum.Add(sheet.isOutline);
}

} // namespace

void PictureSum::AddSheets(const Picture& picture) {
    for (const Picture::Sheet& sheet : picture.sheets) {
        AddManner(*this, sheet);
        Add(sheet.texture);
        Add(sheet.firstIndex);
    }
    AddAll(picture.indexes);
    AddAll(picture.vertices);
}

namespace {

Rect Around(const Rect& a, const Rect& b) {
    return Rect::FromCorners({std::min(a.x, b.x), std::min(a.y, b.y)},
                             {std::max(a.Max().x, b.Max().x), std::max(a.Max().y, b.Max().y)});
}

Rect AroundBoth(const Rect& a, const Rect& b) {
    return a.width <= 0 ? b : b.width <= 0 ? a : Around(a, b);
}

// Where a shape is seen, in shares of the picture.
Rect PlaceOf(const Picture::Solid& solid, const Matrix4& view) {
    const float* place = solid.place.m;
    const float high = solid.shape == Shape::Capsule ? 1 : 0.5f;
    Vector2 min(1, 1), max;
    for (int i = 0; i < 8; ++i) {
        const float x = (i & 1) != 0 ? 0.5f : -0.5f, y = (i & 2) != 0 ? high : -high, z = (i & 4) != 0 ? 0.5f : -0.5f;
        const auto at = [&](int row) {
            return place[row] * x + place[4 + row] * y + place[8 + row] * z + place[12 + row];
        };
        const SeenPoint seen(view, {at(0), at(1), at(2)});
        if (seen.depth < 0.01f) // behind the eye
            return DrawnChanges::Everywhere;
        min = {std::min(min.x, seen.place.x), std::min(min.y, seen.place.y)};
        max = {std::max(max.x, seen.place.x), std::max(max.y, seen.place.y)};
    }
    return Rect::FromCorners(min, {std::max(min.x, max.x), std::max(min.y, max.y)}).Intersect(DrawnChanges::Everywhere);
}

} // namespace

Rect DrawnChanges::Follow(const Texture& texture) {
    const Picture& picture = *texture.Drawn();
    PictureSum rest;
    rest.Add(texture.Width());
    rest.Add(texture.Height());
    rest.AddView(picture);
    rest.AddSheets(picture);
    _parts.swap(_before);
    _parts.clear();
    for (const auto list : shapes) {
        rest.Add((picture.*list).size());
        for (const Picture::Solid& solid : picture.*list) {
            PictureSum sum;
            sum.Add(solid);
            _parts.push_back({sum.Value(), PlaceOf(solid, picture.view)});
        }
    }
    PictureSum all;
    all.Add(rest.Value());
    for (const Part& part : _parts)
        all.Add(part.sum);
    _sum = all.Value();
    if (std::exchange(_rest, rest.Value()) != rest.Value() || _parts.size() != _before.size())
        return Everywhere;
    Rect changed;
    for (std::size_t i = 0; i < _parts.size(); ++i)
        if (_parts[i].sum != _before[i].sum)
            changed = AroundBoth(changed, AroundBoth(_parts[i].place, _before[i].place));
    if (changed.width <= 0)
        return {};
    constexpr float edge = 3; // pixels over which neighbours are mixed
    const Vector2 more(edge / static_cast<float>(texture.Width()), edge / static_cast<float>(texture.Height()));
    return Rect::FromCorners(changed.Min() - more, changed.Max() + more).Intersect(Everywhere);
}

// A texture may be on several sheets.
const PictureChanges::Drawn& PictureChanges::FollowDrawn(const Texture& texture) {
    Drawn& drawn = _drawn[texture.GetInstanceId()];
    if (drawn.followed == _followed)
        return drawn;
    const bool isNew = std::exchange(drawn.followed, _followed) == 0;
    const bool isSame = std::exchange(drawn.version, texture.Version()) == texture.Version() && !isNew;
    drawn.changed = isSame ? Rect() : drawn.changes.Follow(texture);
    drawn.undrawn = AroundBoth(drawn.undrawn, drawn.changed);
    return drawn;
}

Rect PictureChanges::TakeChanged(const Texture& texture) {
    const auto found = _drawn.find(texture.GetInstanceId());
    return found == _drawn.end() ? DrawnChanges::Everywhere : std::exchange(found->second.undrawn, {});
}

namespace {

// The place on the sheet that shows this part of its texture; all of it unless it is a single upright rectangle.
Rect PlaceOnSheet(const Rect& part, const Rect& place, std::span<const Picture::Vertex> corners) {
    if (corners.size() != 4 || part.width <= 0)
        return part.width <= 0 ? Rect() : place;
    const auto [from, to] =
        std::ranges::minmax(corners, {}, [](const Picture::Vertex& corner) { return corner.uv.x + corner.uv.y; });
    const Vector2 span = to.uv - from.uv;
    const Vector3 size = to.position - from.position;
    if (span.x <= 0 || span.y <= 0)
        return place;
    const auto isOnGrid = [&](const Picture::Vertex& corner) {
        return (corner.uv.x == from.uv.x ? corner.position.x == from.position.x
                                         : corner.uv.x == to.uv.x && corner.position.x == to.position.x) &&
               (corner.uv.y == from.uv.y ? corner.position.y == from.position.y
                                         : corner.uv.y == to.uv.y && corner.position.y == to.position.y);
    };
    if (!std::ranges::all_of(corners, isOnGrid) || size.x <= 0 || size.y <= 0)
        return place;
    const auto at = [&](const Vector2& point) {
        return Vector2(from.position.x + (point.x - from.uv.x) / span.x * size.x,
                       from.position.y + (point.y - from.uv.y) / span.y * size.y);
    };
    return Rect::FromCorners(at(part.Min()), at(part.Max())).Intersect(place);
}

} // namespace

// Each sheet's corners follow those of the one before.
void PictureChanges::FindParts(const Picture& picture) {
    _parts.clear();
    std::uint32_t first = 0;
    for (const Picture::Sheet& sheet : picture.sheets) {
        PictureSum sum;
        AddManner(sum, sheet);
        const Drawn* drawn = sheet.texture && sheet.texture->Drawn() ? &FollowDrawn(*sheet.texture) : nullptr;
        if (drawn)
            sum.Add(sheet.texture->GetInstanceId());
        else
            sum.Add(sheet.texture);
        std::uint32_t end = first;
        for (const std::uint32_t corner : std::span(picture.indexes).subspan(sheet.firstIndex, sheet.indexCount)) {
            sum.Add(corner - first);
            end = std::max(end, corner + 1);
        }
        const std::uint64_t manner = sum.Value();
        const std::span corners = std::span(picture.vertices).subspan(first, end - first);
        sum.AddBytes(corners.data(), corners.size_bytes());
        const std::uint64_t drawnSum = drawn ? drawn->changes.Sum() : 0;
        sum.Add(drawnSum);
        const bool isEverywhere = sheet.isInWorld || sheet.use == Picture::Sheet::Use::Blur;
        Part part = {sum.Value(),  manner, drawnSum,         _screen,         {},
                     isEverywhere, first,  sheet.firstIndex, sheet.indexCount};
        first = end;
        if (!isEverywhere) {
            Vector2 min = _screen.Max(), max = _screen.Min();
            for (const Picture::Vertex& corner : corners) {
                min = {std::min(min.x, corner.position.x), std::min(min.y, corner.position.y)};
                max = {std::max(max.x, corner.position.x), std::max(max.y, corner.position.y)};
            }
            part.place = Rect::FromCorners(min, max).Intersect(sheet.clip).Intersect(_screen);
            if (drawn)
                part.drawnPlace = PlaceOnSheet(drawn->changed, part.place, corners);
        }
        _parts.push_back(part);
    }
}

namespace {

float AreaOf(const Rect& rect) {
    return rect.width * rect.height;
}

} // namespace

// Places that lie side by side are drawn at once, and so are the two nearest ones when there are many.
void PictureChanges::Add(const Rect& place) {
    constexpr std::size_t most = 4;
    constexpr float edge = 1; // which lies between two pixels
    if (place.width <= 0 || place.height <= 0)
        return;
    const Vector2 min = place.Min(), max = place.Max();
    Rect added = Rect::FromCorners({std::floor(min.x) - edge, std::floor(min.y) - edge},
                                   {std::ceil(max.x) + edge, std::ceil(max.y) + edge})
                     .Intersect(_screen);
    for (;;) {
        const auto waste = [&](const Rect& other) {
            return AreaOf(Around(added, other)) - AreaOf(added) - AreaOf(other);
        };
        const auto nearest = std::ranges::min_element(_places, {}, waste);
        if (nearest == _places.end() || (waste(*nearest) > 0 && _places.size() < most))
            break;
        added = Around(added, *nearest);
        _places.erase(nearest);
    }
    _places.push_back(added);
}

// Of a sheet that has only moved in parts, such as one with many texts, only the triangles that did.
void PictureChanges::Compare(const Part& now, const Part& before, const Picture& picture) {
    if (now.manner != before.manner || now.isEverywhere) {
        Add(now.place);
        Add(before.place);
        return;
    }
    if (now.drawn != before.drawn)
        Add(now.drawnPlace);
    const std::span indexes = std::span(picture.indexes).subspan(now.firstIndex, now.indexCount);
    for (std::size_t i = 0; i + 2 < indexes.size(); i += 3) {
        Vector2 min = _screen.Max(), max = _screen.Min();
        bool isSame = true;
        for (const std::uint32_t index : indexes.subspan(i, 3)) {
            const Picture::Vertex& corner = picture.vertices[index];
            const Picture::Vertex& old = _corners[index - now.firstCorner + before.firstCorner];
            isSame &= std::memcmp(&corner, &old, sizeof corner) == 0;
            for (const Vector3& position : {corner.position, old.position}) {
                min = {std::min(min.x, position.x), std::min(min.y, position.y)};
                max = {std::max(max.x, position.x), std::max(max.y, position.y)};
            }
        }
        if (!isSame)
            Add(Rect::FromCorners(min, max).Intersect(Around(now.place, before.place)));
    }
}

const std::vector<Rect>& PictureChanges::Follow(const Picture& picture, const Rect& screen, std::uint64_t manner) {
    PictureSum world;
    world.Add(manner);
    world.AddWorld(picture);
    const bool isSameWorld = _world == world.Value() && _screen == screen;
    _world = world.Value();
    _screen = screen;
    _parts.swap(_before);
    ++_followed;
    FindParts(picture);
    std::erase_if(_drawn, [&](const auto& drawn) { return drawn.second.followed != _followed; });
    _still = 0;
    _places.clear();
    if (isSameWorld) {
        const auto isLike = [](const Part& a, const Part& b) {
            return a.sum == b.sum;
        };
        _still = static_cast<std::size_t>(std::ranges::mismatch(_parts, _before, isLike).in1 - _parts.begin());
        std::span now = std::span(_parts).subspan(_still), before = std::span(_before).subspan(_still);
        while (!now.empty() && !before.empty() && isLike(now.back(), before.back())) {
            now = now.first(now.size() - 1);
            before = before.first(before.size() - 1);
        }
        for (std::size_t i = 0; i < std::max(now.size(), before.size()); ++i) {
            if (now.size() == before.size()) {
                if (!isLike(now[i], before[i]))
                    Compare(now[i], before[i], picture);
                continue;
            }
            if (i < now.size())
                Add(now[i].place);
            if (i < before.size())
                Add(before[i].place);
        }
    } else {
        _places.push_back(screen);
    }
    if (!_places.empty())
        _corners = picture.vertices;
    return _places;
}

} // namespace Engine
