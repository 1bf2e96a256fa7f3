#include "engine/graphics/PictureChanges.h"

#include "engine/graphics/Texture.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>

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

void PictureSum::AddSolids(const std::vector<Picture::Solid>& solids) {
    Add(solids.size());
    for (const Picture::Solid& solid : solids) {
        Add(solid.shape);
        AddBytes(&solid.place, sizeof solid.place);
        AddBytes(&solid.color, sizeof solid.color);
        AddBytes(&solid.glow, sizeof solid.glow);
        Add(solid.surface);
        Add(solid.surfaceSize);
    }
}

void PictureSum::AddWorld(const Picture& picture) {
    AddBytes(&picture.view, sizeof picture.view);
    AddBytes(&picture.eye, sizeof picture.eye);
    AddBytes(&picture.background, sizeof picture.background);
    AddBytes(&picture.light, sizeof picture.light);
    AddAll(picture.lamps);
    AddBytes(&picture.opening.place, sizeof picture.opening.place);
    AddAll(picture.opening.covers);
    const Vector3 edge = picture.opening.edge.value_or(Vector3());
    Add(picture.opening.edge.has_value());
    AddBytes(&edge, sizeof edge);
    Add(picture.opening.bottom);
    Add(picture.hasShadows);
    if (picture.hasShadows)
        AddBytes(&picture.shadowView, sizeof picture.shadowView);
    for (const auto* solids : {&picture.solids, &picture.clouds, &picture.figures, &picture.outlines,
                               &picture.outlinesInClouds, &picture.silhouettes, &picture.rims})
        AddSolids(*solids);
    AddAll(picture.lines);
}

namespace {

void AddManner(PictureSum& sum, const Picture::Sheet& sheet) {
    sum.Add(sheet.texture);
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
        Add(sheet.firstIndex);
    }
    AddAll(picture.indexes);
    AddAll(picture.vertices);
}

// Each sheet's corners follow those of the one before.
void PictureChanges::FindParts(const Picture& picture) {
    _parts.clear();
    std::uint32_t first = 0;
    for (const Picture::Sheet& sheet : picture.sheets) {
        PictureSum sum;
        AddManner(sum, sheet);
        std::uint32_t end = first;
        for (const std::uint32_t corner : std::span(picture.indexes).subspan(sheet.firstIndex, sheet.indexCount)) {
            sum.Add(corner - first);
            end = std::max(end, corner + 1);
        }
        const std::uint64_t manner = sum.Value();
        const std::span corners = std::span(picture.vertices).subspan(first, end - first);
        sum.AddBytes(corners.data(), corners.size_bytes());
        Part part = {sum.Value(), manner, _screen, first, sheet.firstIndex, sheet.indexCount};
        first = end;
        if (!sheet.isInWorld && sheet.use != Picture::Sheet::Use::Blur) {
            Vector2 min = _screen.Max(), max = _screen.Min();
            for (const Picture::Vertex& corner : corners) {
                min = {std::min(min.x, corner.position.x), std::min(min.y, corner.position.y)};
                max = {std::max(max.x, corner.position.x), std::max(max.y, corner.position.y)};
            }
            part.place = Rect::FromCorners(min, max).Intersect(sheet.clip).Intersect(_screen);
        }
        _parts.push_back(part);
    }
}

namespace {

Rect Around(const Rect& a, const Rect& b) {
    return Rect::FromCorners({std::min(a.x, b.x), std::min(a.y, b.y)},
                             {std::max(a.Max().x, b.Max().x), std::max(a.Max().y, b.Max().y)});
}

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
    if (now.manner != before.manner || now.place == _screen) {
        Add(now.place);
        Add(before.place);
        return;
    }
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
    FindParts(picture);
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
