/*
 * Paints the plan of a floor into a grid of colours and turns that into an image of at most 256
 * colours. Paint lays the marks in their order, so later ones cover earlier ones, then the
 * corners, and wear over everything. Each mark ends in strokes, grounds or spots that reach the
 * grid through ForEachPixel, which hands out places in metres from the floor's middle. Darken
 * multiplies shade into what is there, so it belongs after Paint and before ToImage. The irregular
 * patterns come from Chance, which depends on nothing but its arguments, so the same plan gives
 * the same floor.
 */
#include "FloorPainter.h"

#include "engine/graphics/Material.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Collider.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <span>
#include <unordered_map>

using Engine::Vector3;
namespace Mathf = Engine::Mathf;

namespace {

// 0 to 1, always the same for a place.
float Chance(int x, int y, std::uint32_t seed = 0) {
    // A different odd factor for each input keeps (1, 2) and (2, 1) apart. All of it is unsigned,
    // so overflow wraps and negative places work too. seed + 1 lets seed 0 take part as well.
    std::uint32_t value = static_cast<std::uint32_t>(x) * 0x9E3779B1u ^ static_cast<std::uint32_t>(y) * 0x85EBCA77u ^
                          (seed + 1) * 0xC2B2AE3Du;
    // Multiplying only carries changes upwards in the bits; the shifts bring them down again, so
    // that neighbouring places don't get similar values.
    value = (value ^ value >> 15) * 0x2C1B3C6Du;
    value = (value ^ value >> 12) * 0x297A2D39u;
    // The upper 24 bits are kept, as a float holds so many exactly. Divided by 2^24 they stay
    // below 1.
    return static_cast<float>((value ^ value >> 15) >> 8) / static_cast<float>(1 << 24);
}

// Soft hills one metre wide, 0 to 1.
float Hills(Engine::Vector2 at, std::uint32_t seed) {
    // Floor and not a plain cast, which would cut towards zero: -0.3 belongs to the cell from -1
    // to 0.
    const float left = std::floor(at.x), low = std::floor(at.y);
    const int x = static_cast<int>(left), y = static_cast<int>(low);
    // The smoothed shares are level at whole metres, so no crease shows where two cells meet.
    const float right = Mathf::SmoothStep(0, 1, at.x - left), up = Mathf::SmoothStep(0, 1, at.y - low);
    // Blends the values at the four corners of the cell. Neighbouring cells share corners, so the
    // hills go on without a seam.
    return Mathf::Lerp(Mathf::Lerp(Chance(x, y, seed), Chance(x + 1, y, seed), right),
                       Mathf::Lerp(Chance(x, y + 1, seed), Chance(x + 1, y + 1, seed), right), up);
}

// The same with smaller ones on them.
float Clouds(Engine::Vector2 at, std::uint32_t seed, int layers = 4) {
    float sum = 0, share = 1, all = 0;
    // Each layer is half as strong and about twice as fine. The odd factor and the shift keep the
    // cells of the layers from lying on each other.
    for (int i = 0; i < layers; ++i, share *= 0.5f, at = at * 2.03f + Engine::Vector2(17, 31)) {
        sum += share * Hills(at, seed + static_cast<std::uint32_t>(i));
        all += share;
    }
    // Four layers weigh 1 + 0.5 + 0.25 + 0.125 = 1.875; dividing by that keeps the result within 0
    // to 1.
    return sum / all;
}

// Narrow lines that wander through the ground, 1 in their middle.
float Cracks(Engine::Vector2 at, float width, std::uint32_t seed) {
    // The places where the clouds pass 0.5 form thin winding lines. The width is therefore
    // measured in cloud values and not in metres: with 0.007, a value of 0.5035 gives a crack of
    // half strength.
    const float away = std::abs(Clouds(at, seed, 4) - 0.5f);
    return Mathf::Clamp01(1 - away / width);
}

// Distance to the nearest multiple of size, also for negative places: with size 4, both 3.7 and
// -0.3 give 0.3.
float ToEdge(float at, float size) {
    const float inside = Mathf::Repeat(at, size);
    return std::min(inside, size - inside);
}

struct Ground {
    float light; // times the colour
    // PaintGround adds it to the light for red and takes it from the light for blue; green stays
    // as it is.
    float warmth = 0;
};

// Along the way and across it, in metres from its middle.
Ground Slabs(float along, float across, float size) {
    const int x = static_cast<int>(std::floor(along / size)), y = static_cast<int>(std::floor(across / size));
    const Engine::Vector2 at(along, across);
    const float edge = std::min(ToEdge(along, size), ToEdge(across, size));
    // One shade for the whole slab, then wide and fine clouds. Each is centred on zero, so the
    // mean stays near 0.97.
    float light = 0.97f + 0.07f * (Chance(x, y) - 0.5f) + 0.12f * (Clouds(at * 0.35f, 3) - 0.5f) +
                  0.08f * (Clouds(at * 2.5f, 9) - 0.5f);
    // Slabs get darker over the last 0.35 metres towards their joints, down to 0.86.
    light *= Mathf::Lerp(0.86f, 1, Mathf::SmoothStep(0, 1, edge / 0.35f));
    // Joints reach 3 centimetres to each side and widen where the clouds pass 0.55: at 0.75 it is
    // 0.03 + 0.05 * 0.2 = 0.04.
    if (edge < 0.03f + 0.05f * std::max(0.0f, Clouds(at * 1.7f, 21) - 0.55f))
        light *= 0.62f;
    // About three slabs in ten are cracked. The seed of its own keeps that independent of the
    // slab's shade.
    if (Chance(x, y, 5) < 0.3f)
        light *= 1 - 0.25f * Cracks(at * 0.45f, 0.007f, 40);
    return {light, 0.04f * (Chance(x, y, 2) - 0.5f)};
}

// The last parameter goes unused here, as in the grounds below, but the signature has to match the
// pointer in PaintGround.
Ground Asphalt(float along, float across, float) {
    const Engine::Vector2 at(along, across);
    const float stones = Chance(static_cast<int>(along * 26), static_cast<int>(across * 26), 3);
    float light = 0.94f + 0.2f * (Clouds(at * 0.5f, 13) - 0.5f) + 0.14f * (stones - 0.5f);
    light *= 1 - 0.3f * Cracks(at * 0.3f, 0.006f, 50);
    // Mended here and there.
    const int x = static_cast<int>(std::floor(along / 3.1f)), y = static_cast<int>(std::floor(across / 1.7f));
    // About one field in ten, each 3.1 by 1.7 metres, is darker as a whole.
    if (Chance(x, y, 8) < 0.1f)
        light *= 0.84f;
    return {light};
}

// Boards lie across the way: rows are counted along it, and each board runs from side to side.
Ground Planks(float along, float across, float) {
    constexpr float board = 0.32f, length = 2.4f;
    const int row = static_cast<int>(std::floor(along / board));
    // Every row is moved by its own part of a board's length, so that the ends don't line up. A
    // chance of 0.5 moves it by 1.2 metres.
    const float shifted = across + length * Chance(row, 0, 4);
    const int piece = static_cast<int>(std::floor(shifted / length));
    // The clouds are squeezed along the way and stretched across it, which makes them streaks that
    // follow the boards.
    float light = 0.82f + 0.36f * Chance(row, piece, 6) + 0.22f * (Clouds({along * 9, across * 0.8f}, 17) - 0.5f);
    if (ToEdge(along, board) < 0.03f || ToEdge(shifted, length) < 0.025f)
        light *= 0.42f;
    return {light, 0.06f * (Chance(row, piece, 7) - 0.5f)};
}

Ground Bricks(float along, float across, float) {
    constexpr float high = 0.36f, length = 0.72f;
    const int row = static_cast<int>(std::floor(across / high));
    // Every other course is moved by half a brick. The test is against 0 and not 1, because row %
    // 2 is -1 for odd rows below zero.
    const float shifted = along + (row % 2 != 0 ? length / 2 : 0);
    const int piece = static_cast<int>(std::floor(shifted / length));
    float light =
        0.86f + 0.2f * Chance(row, piece, 11) + 0.16f * (Clouds(Engine::Vector2(along, across) * 0.6f, 5) - 0.5f);
    if (ToEdge(across, high) < 0.025f || ToEdge(shifted, length) < 0.025f)
        light *= 0.68f;
    return {light, 0.08f * (Chance(row, piece, 12) - 0.5f)};
}

Ground Gravel(float along, float across, float) {
    const Engine::Vector2 at(along, across);
    // Stones of two sizes, about 11 and 6 centimetres. The weights add up to 1, so the mixture
    // stays within 0 to 1.
    const float stones = Hills(at * 9, 31) * 0.6f + Hills(at * 17, 32) * 0.4f;
    return {0.7f + 0.55f * stones + 0.16f * (Clouds(at * 0.4f, 33) - 0.5f), 0.05f * (Hills(at * 9, 34) - 0.5f)};
}

Ground Plates(float along, float across, float) {
    constexpr float length = 2, wide = 1;
    const int x = static_cast<int>(std::floor(along / length)), y = static_cast<int>(std::floor(across / wide));
    const Engine::Vector2 at(along, across);
    float light = 0.92f + 0.1f * Chance(x, y, 14) + 0.16f * (Clouds(at * 0.8f, 15) - 0.5f);
    // Raised ribs, each turned against its neighbours.
    const int column = static_cast<int>(std::floor(along * 6)), row = static_cast<int>(std::floor(across * 6));
    const float u = Mathf::Repeat(along * 6, 1) - 0.5f, v = Mathf::Repeat(across * 6, 1) - 0.5f;
    // Swapping the two diagonals in every other cell turns each rib by a right angle. The rib is
    // where aside is small, and ahead limits its length.
    const float aside = (column + row) % 2 == 0 ? u + v : u - v, ahead = (column + row) % 2 == 0 ? u - v : u + v;
    if (std::abs(aside) < 0.16f && std::abs(ahead) < 0.6f)
        light *= 1.12f;
    if (std::min(ToEdge(along, length), ToEdge(across, wide)) < 0.025f)
        light *= 0.55f;
    return {light};
}

// Blades in tufts, mown and trodden here and there.
Ground Grass(float along, float across, float) {
    const Engine::Vector2 at(along, across);
    // Two sets of stretched hills, one longer across the way and one longer along it, so the
    // blades don't all point one way.
    const float blades = Hills({along * 7, across * 3.5f}, 41) * 0.6f + Hills({along * 4, across * 8}, 42) * 0.4f;
    const float tufts = Mathf::SmoothStep(0, 1, (Clouds(at * 0.9f, 43) - 0.5f) / 0.12f);
    // The last clouds are about eleven metres wide and shade whole areas. Warmth has a seed of its
    // own, so yellower grass isn't always the lighter one.
    return {0.86f + 0.2f * blades - 0.1f * tufts + 0.3f * (Clouds(at * 0.09f, 44) - 0.5f),
            0.16f * (Clouds(at * 0.14f, 45) - 0.5f)};
}

Ground Earth(float along, float across, float) {
    const Engine::Vector2 at(along, across);
    // Only the tops of the hills become stones: none up to 0.78, full ones from 0.86.
    const float stones = Mathf::SmoothStep(0, 1, (Hills(at * 3.1f, 46) - 0.78f) / 0.08f);
    return {0.86f + 0.28f * (Clouds(at * 0.6f, 47) - 0.5f) + 0.16f * Hills(at * 8, 48) + 0.14f * stones,
            0.06f * (Clouds(at * 0.4f, 49) - 0.5f)};
}

// White when the material has no such colour, which leaves a colour multiplied by it unchanged.
Engine::Color ColorOf(const Engine::Material& paint) {
    return paint.properties.GetColor("_Color").value_or(Engine::Color::White());
}

float ToLine(Engine::Vector2 point, Engine::Vector2 from, Engine::Vector2 to) {
    const Engine::Vector2 way = to - from, own = point - from;
    // Clamping makes a point beyond an end measure to that end, which is what gives strokes round
    // ends: from (0, 0) to (4, 0), the point (5, 1) is 1.41 away. The lower limit avoids dividing
    // by zero when both ends are the same.
    const float share = Mathf::Clamp01(Engine::Vector2::Dot(own, way) / std::max(way.SqrMagnitude(), 1e-6f));
    return Engine::Vector2::Distance(own, way * share);
}

// Angles are in degrees from the x axis, and the arc turns clockwise when to is less than from.
// There is about one step for 4 degrees, at least four in all. A full circle ends on its first
// point and so is closed.
std::vector<Engine::Vector2> Arc(Engine::Vector2 middle, float radius, float from, float to) {
    std::vector<Engine::Vector2> points;
    const int steps = std::max(4, static_cast<int>(std::abs(to - from) / 4));
    for (int i = 0; i <= steps; ++i) {
        const float angle = (from + (to - from) * static_cast<float>(i) / static_cast<float>(steps)) * Mathf::DegToRad;
        points.push_back(middle + Engine::Vector2(std::cos(angle), std::sin(angle)) * radius);
    }
    return points;
}

// Around its middle, one metre high.
std::vector<std::vector<Engine::Vector2>> Digit(int number) {
    // Makes one stroke of two, with a straight piece from the end of the first to the start of the
    // next.
    const auto joined = [](std::vector<Engine::Vector2> first, std::vector<Engine::Vector2> next) {
        first.insert(first.end(), next.begin(), next.end());
        return first;
    };
    switch (number) {
    case 1:
        return {{{-0.17f, 0.24f}, {0.03f, 0.41f}, {0.03f, -0.41f}}, {{-0.17f, -0.41f}, {0.23f, -0.41f}}};
    case 2:
        return {joined(Arc({0, 0.19f}, 0.22f, 165, -38), {{-0.22f, -0.41f}, {0.24f, -0.41f}})};
    case 3:
        return {joined(Arc({0, 0.2f}, 0.21f, 150, -80), Arc({0, -0.2f}, 0.21f, 80, -150))};
    case 4:
        return {{{0.1f, -0.41f}, {0.1f, 0.41f}, {-0.24f, -0.16f}, {0.26f, -0.16f}}};
    case 5:
        return {joined({{0.2f, 0.41f}, {-0.16f, 0.41f}, {-0.19f, 0.04f}}, Arc({0, -0.17f}, 0.23f, 120, -150))};
    case 6:
        return {{{0.14f, 0.41f}, {-0.1f, 0.16f}, {-0.21f, -0.12f}}, Arc({0, -0.19f}, 0.22f, 0, 360)};
    // Every number outside 1 to 6 ends up here.
    default: // 7
        return {{{-0.22f, 0.41f}, {0.22f, 0.41f}, {-0.06f, -0.41f}}};
    }
}

using Rgb = std::array<std::uint8_t, 3>;

// Halves the group of colours that differ most, again and again.
std::vector<Rgb> FindPalette(std::vector<Rgb> colors, std::size_t count) {
    struct Group {
        // A view into the vector that FindPalette owns. Splitting only reorders that vector in
        // place, so it mustn't grow or shrink while groups exist.
        std::span<Rgb> colors;
        std::size_t channel = 0; // in which they differ most
        double weight = 0;
    };
    // Needs at least one member, as there is no least or greatest of none. Starting from -1 makes
    // the first channel count even if all members are equal.
    const auto group = [](std::span<Rgb> members) {
        Group made{members};
        int widest = -1;
        for (std::size_t channel = 0; channel < 3; ++channel) {
            const auto [least, greatest] = std::ranges::minmax(members, {}, [=](const Rgb& c) { return c[channel]; });
            if (const int reach = greatest[channel] - least[channel]; reach > widest) {
                widest = reach;
                made.channel = channel;
            }
        }
        // Both spread and number count: 10000 colours that differ by 4 weigh 400 and are split
        // before 100 that differ by 20, which weigh 200.
        made.weight = widest * std::sqrt(static_cast<double>(members.size()));
        return made;
    };
    std::vector<Group> groups = {group(colors)};
    while (groups.size() < count) {
        const auto most = std::ranges::max_element(groups, {}, &Group::weight);
        // No group has different colours any more, so the palette stays smaller than count. A
        // weight above 0 means at least two members, so neither half below is empty.
        if (most->weight <= 0)
            break;
        const std::span<Rgb> members = most->colors;
        const std::size_t half = members.size() / 2, channel = most->channel;
        // Puts the smaller values of the channel before the middle and the greater ones after it,
        // without sorting them fully.
        std::ranges::nth_element(members, members.begin() + static_cast<std::ptrdiff_t>(half), {},
                                 [=](const Rgb& c) { return c[channel]; });
        *most = group(members.first(half));
        // Has to come after the last use of most, since growing the vector may move the groups it
        // points to.
        groups.push_back(group(members.subspan(half)));
    }
    std::vector<Rgb> palette;
    for (const Group& each : groups) {
        // The mean of the group, rounded down. Groups are never empty, so the division is sound.
        std::array<std::size_t, 3> sums = {};
        for (const Rgb& color : each.colors)
            for (std::size_t channel = 0; channel < 3; ++channel)
                sums[channel] += color[channel];
        for (std::size_t& sum : sums)
            sum /= each.colors.size();
        palette.push_back({static_cast<std::uint8_t>(sums[0]), static_cast<std::uint8_t>(sums[1]),
                           static_cast<std::uint8_t>(sums[2])});
    }
    return palette;
}

// So few that the file needs one byte for each pixel.
void UseFewColors(Engine::Image& image) {
    constexpr std::size_t count = 256, step = 7; // one pixel of so many is asked
    std::vector<Rgb> sample;
    for (std::size_t i = 0; i < image.pixels.size(); i += 4 * step)
        sample.push_back({image.pixels[i], image.pixels[i + 1], image.pixels[i + 2]});
    const std::vector<Rgb> palette = FindPalette(std::move(sample), count);
    std::unordered_map<int, Rgb> nearest; // by colours that look the same
    for (std::size_t i = 0; i < image.pixels.size(); i += 4) {
        std::uint8_t* pixel = &image.pixels[i];
        // Thirds of the channels form the key, so (100, 101, 102) and (99, 100, 103) share 33, 33,
        // 34. The first pixel with a key chooses the palette colour for all later ones, which
        // saves most of the searches.
        const auto [found, isNew] = nearest.try_emplace(pixel[0] / 3 << 16 | pixel[1] / 3 << 8 | pixel[2] / 3);
        if (isNew)
            found->second = *std::ranges::min_element(palette, {}, [&](const Rgb& color) {
                // As int the differences may be negative, and the sum of their squares fits
                // easily.
                const int r = color[0] - pixel[0], g = color[1] - pixel[1], b = color[2] - pixel[2];
                return r * r + g * g + b * b;
            });
        std::ranges::copy(found->second, pixel);
    }
}

} // namespace

// A part of a pixel at the edge is dropped. _pixels is sized from _width and _height, so the class
// has to declare those two before it.
FloorPainter::FloorPainter(const Game::FloorPlan& plan)
    : _plan(plan), _width(static_cast<int>(plan.size.x * plan.fineness)),
      _height(static_cast<int>(plan.size.y * plan.fineness)),
      _pixels(static_cast<std::size_t>(_width) * static_cast<std::size_t>(_height)) {}

// Calls change with each pixel of the box and the place of its centre. The box is clipped to the
// floor, so marks may reach beyond it. Pixels at its border can lie slightly outside, so change
// has to decide itself what belongs to the shape.
template <class Change>
void FloorPainter::ForEachPixel(Vector2 min, Vector2 max, const Change& change) {
    const Vector2 half = _plan.size / 2;
    const auto pixel = [&](float metres) {
        return static_cast<int>(metres * _plan.fineness);
    };
    // The added 1 takes in the pixel that holds max. On a floor 10 metres wide with fineness 100,
    // -1 to 1 becomes 400 up to but without 601.
    const int left = std::max(0, pixel(min.x + half.x)), right = std::min(_width, pixel(max.x + half.x) + 1);
    // Rows count downwards while y grows upwards, so the top row comes from max.y.
    const int top = std::max(0, pixel(half.y - max.y)), bottom = std::min(_height, pixel(half.y - min.y) + 1);
    for (int y = top; y < bottom; ++y)
        for (int x = left; x < right; ++x)
            change(
                _pixels[static_cast<std::size_t>(y) * static_cast<std::size_t>(_width) + static_cast<std::size_t>(x)],
                Vector2((static_cast<float>(x) + 0.5f) / _plan.fineness - half.x,
                        half.y - (static_cast<float>(y) + 0.5f) / _plan.fineness));
}

float FloorPainter::PaintLeft(Vector2 place) {
    const float worn = Clouds(place * 2.3f, 60, 4) * 0.8f + Clouds(place * 0.3f, 70, 2) * 0.2f;
    return 0.25f + 0.7f * Mathf::SmoothStep(0, 1, (0.66f - worn) / 0.1f);
}

void FloorPainter::Paint() {
    using Symmetry = Game::FloorPlan::Symmetry;
    for (const Mark& mark : _plan.marks) {
        PaintMark(mark);
        if (_plan.symmetry == Symmetry::None)
            continue;
        // y always changes its sign, x only for Turned: a mark at (3, 2) is repeated at (-3, -2)
        // for a half turn, else at (3, -2).
        const float side = _plan.symmetry == Symmetry::Turned ? -1 : 1;
        Mark other = mark;
        other.from = {mark.from.x * side, -mark.from.y};
        other.to = {mark.to.x * side, -mark.to.y};
        // A mark that falls on itself is painted once, since a second layer would make worn or
        // clear paint denser.
        if (other.from != mark.from || other.to != mark.to)
            PaintMark(other);
    }
    for (std::size_t i = 0; i < _plan.corners.size(); ++i)
        PaintCorner(static_cast<int>(i) + 1, *_plan.corners[i]);
    // Last, so that dirt lies on the lines and numbers as well as on the ground.
    PaintWear();
}

void FloorPainter::PaintMark(const Mark& asked) {
    using Kind = Game::FloorPlan::Kind;
    // A copy, because its colour changes here while Paint still needs the asked one for the other
    // side.
    Mark mark = asked;
    if (mark.paint)
        mark.color = mark.color * ColorOf(*mark.paint);
    // aside is way turned a quarter to the left: up (0, 1) gives left (-1, 0).
    const Vector2 way = (mark.to - mark.from).Normalized(), aside(-way.y, way.x);
    switch (mark.kind) {
    case Kind::Line:
        return Stroke({mark.from, mark.to}, mark.width, mark.color, mark.dash);
    case Kind::Ring:
        // from is the middle, and to is a point on the ring.
        return Stroke(Arc(mark.from, Vector2::Distance(mark.from, mark.to), 0, 360), mark.width, mark.color);
    case Kind::Frame:
        // from and to are opposite corners. The first point is repeated to close the frame.
        return Stroke({mark.from, {mark.to.x, mark.from.y}, mark.to, {mark.from.x, mark.to.y}, mark.from}, mark.width,
                      mark.color);
    case Kind::Arrow:
        return PaintArrow(mark);
    case Kind::Hatch: {
        const float pause = mark.dash > 0 ? mark.dash : 0.9f, length = (mark.to - mark.from).Magnitude();
        // Starts half a pause in: with 0.9 and a length of 3 there are strokes at 0.45, 1.35 and
        // 2.25. Each leans forward by 0.6 of its reach to the side.
        for (float at = pause / 2; at < length; at += pause) {
            const Vector2 middle = mark.from + way * at, half = (aside + way * 0.6f) * (mark.width / 2);
            Stroke({middle - half, middle + half}, pause * 0.42f, mark.color);
        }
        return;
    }
    case Kind::Checks: {
        const float size = mark.dash > 0 ? mark.dash : 1;
        const int length = static_cast<int>((mark.to - mark.from).Magnitude() / size);
        const int rows = static_cast<int>(mark.width / size);
        // i / rows counts along the way and i % rows across it. With two rows, fields 0 and 3 of
        // the first four are painted. If the width holds no row, the loop doesn't start, so
        // nothing is divided by zero.
        for (int i = 0; i < length * rows; ++i)
            if ((i / rows + i % rows) % 2 == 0) {
                const float ahead = static_cast<float>(i / rows) * size;
                const float side = (static_cast<float>(i % rows) + 0.5f) * size - mark.width / 2;
                const Vector2 start = mark.from + way * ahead + aside * side;
                // Each field is a stroke as wide as it is long. Its ends are cut straight, as
                // round ones would bulge into the empty fields.
                Stroke({start, start + way * size}, size, mark.color, 0, false);
            }
        return;
    }
    case Kind::Number: {
        const Vector2 right(way.y, -way.x);
        for (std::vector<Vector2> line : Digit(mark.number)) {
            // Turns and scales the digit so that its top points along the way. The mark's width is
            // the digit's height.
            for (Vector2& point : line)
                point = mark.from + (right * point.x + way * point.y) * mark.width;
            Stroke(line, mark.width * 0.16f, mark.color);
        }
        return;
    }
    case Kind::Flowers:
        return PaintFlowers(mark);
    case Kind::Tyres:
        for (const float side : {-0.75f, 0.75f})
            ForEachPixel({std::min(mark.from.x, mark.to.x) - 1, std::min(mark.from.y, mark.to.y) - 1},
                         {std::max(mark.from.x, mark.to.x) + 1, std::max(mark.from.y, mark.to.y) + 1},
                         [&](Color& pixel, Vector2 place) {
                             // Two tracks, 0.75 metres to each side of the middle. With 0.17 for
                             // half a track they stay within the margin of 1 metre asked for
                             // above.
                             const float away = ToLine(place, mark.from + aside * side, mark.to + aside * side);
                             const float share = Mathf::Clamp01((0.17f - away) / 0.05f) *
                                                 Mathf::Clamp01(Clouds(place * 0.8f, 81) * 2.2f - 0.7f);
                             pixel = pixel * (1 - 0.28f * share);
                         });
        return;
    case Kind::Stain:
        return ForEachPixel(mark.from - Vector2(mark.width, mark.width), mark.from + Vector2(mark.width, mark.width),
                            [&](Color& pixel, Vector2 place) {
                                // Between 0.35 and 0.95 of the width, depending on the place,
                                // which makes the outline uneven but keeps it within the box.
                                const float size = mark.width * (0.35f + 0.6f * Clouds(place * 0.7f, 90));
                                const float away = Vector2::Distance(place, mark.from);
                                const float share = Mathf::SmoothStep(0, 1, (size - away) / (0.3f * mark.width));
                                pixel = Color::Lerp(pixel, pixel * mark.color, share);
                            });
    default:
        return PaintGround(mark);
    }
}

void FloorPainter::PaintGround(const Mark& mark) {
    using Kind = Game::FloorPlan::Kind;
    // All grounds share one signature, so the kind is chosen once and not for each pixel. Every
    // kind not named here gets Plates.
    Ground (*const look)(float, float, float) = mark.kind == Kind::Slabs     ? Slabs
                                                : mark.kind == Kind::Asphalt ? Asphalt
                                                : mark.kind == Kind::Planks  ? Planks
                                                : mark.kind == Kind::Bricks  ? Bricks
                                                : mark.kind == Kind::Gravel  ? Gravel
                                                : mark.kind == Kind::Grass   ? Grass
                                                : mark.kind == Kind::Earth   ? Earth
                                                                             : Plates;
    const Vector2 way = (mark.to - mark.from).Normalized(), aside(-way.y, way.x);
    const float length = Vector2::Distance(mark.from, mark.to), half = mark.width / 2;
    // A frayed edge can spread past the ends too, so it needs room in all directions. A straight
    // one only needs half the width to its sides: a way along x with width 4 gives (0, 2).
    const Vector2 reach = mark.fray > 0 ? Vector2(half + mark.fray, half + mark.fray)
                                        : Vector2(std::abs(aside.x) * half, std::abs(aside.y) * half);
    // Of the grounds only Slabs uses it, as the length of a slab's side.
    const float size = mark.dash > 0 ? mark.dash : 4;
    ForEachPixel(Vector2(std::min(mark.from.x, mark.to.x), std::min(mark.from.y, mark.to.y)) - reach,
                 Vector2(std::max(mark.from.x, mark.to.x), std::max(mark.from.y, mark.to.y)) + reach,
                 [&](Color& pixel, Vector2 place) {
                     const Vector2 own = place - mark.from;
                     const float along = Vector2::Dot(own, way), across = Vector2::Dot(own, aside);
                     float share = 1;
                     // At half the width from the line the first term is 0, so clouds of 0.5 give
                     // a share of 0.5. Brighter clouds push the edge outwards and darker ones pull
                     // it in. Without fray the edge is sharp, and pixels outside are left alone.
                     if (mark.fray > 0)
                         share = Mathf::SmoothStep(0, 1,
                                                   (half - ToLine(place, mark.from, mark.to)) / mark.fray +
                                                       3 * (Clouds(place * 0.8f, 51) - 0.5f) + 0.5f);
                     else if (along < 0 || along > length || std::abs(across) > half)
                         return;
                     const Ground ground = look(along, across, size);
                     const Color& color = mark.color;
                     pixel = Color::Lerp(pixel,
                                         {color.r * (ground.light + ground.warmth), color.g * ground.light,
                                          color.b * (ground.light - ground.warmth), 1},
                                         share * color.a);
                 });
}

// In patches, fewer towards the edge.
void FloorPainter::PaintFlowers(const Mark& mark) {
    constexpr float room = 0.6f; // metres for each
    const Vector2 reach(mark.width / 2, mark.width / 2);
    ForEachPixel(Vector2(std::min(mark.from.x, mark.to.x), std::min(mark.from.y, mark.to.y)) - reach,
                 Vector2(std::max(mark.from.x, mark.to.x), std::max(mark.from.y, mark.to.y)) + reach,
                 [&](Color& pixel, Vector2 place) {
                     const int x = static_cast<int>(std::floor(place.x / room));
                     const int y = static_cast<int>(std::floor(place.y / room));
                     // At most one flower grows in each cell. Its middle stays 0.12 metres from
                     // the cell's edge, about the greatest radius, because a pixel only looks at
                     // the flower of its own cell.
                     const Vector2 middle((static_cast<float>(x) + 0.2f + 0.6f * Chance(x, y, 52)) * room,
                                          (static_cast<float>(y) + 0.2f + 0.6f * Chance(x, y, 53)) * room);
                     // Measured from the flower's middle and not from the pixel, so a flower is
                     // there as a whole or not at all.
                     const float inside = 1 - 2 * ToLine(middle, mark.from, mark.to) / mark.width;
                     if (Chance(x, y, 54) >
                         0.7f * Mathf::Clamp01(2 * inside) * Mathf::Clamp01(6 * Clouds(middle * 0.3f, 55) - 2.7f))
                         return;
                     const float size = 0.06f + 0.07f * Chance(x, y, 56);
                     // Fades over the width of one pixel, so that small flowers don't look jagged.
                     const float share =
                         Mathf::Clamp01((size - Vector2::Distance(place, middle)) * _plan.fineness + 0.5f);
                     pixel = Color::Lerp(pixel, mark.color * (0.85f + 0.3f * Chance(x, y, 57)), share * mark.color.a);
                 });
}

void FloorPainter::PaintArrow(const Mark& mark) {
    const Vector2 way = (mark.to - mark.from).Normalized(), aside(-way.y, way.x);
    const float head = mark.width * 3;
    // The shaft stops one width before the tip, so its round end doesn't show beyond the head.
    Stroke({mark.from, mark.to - way * mark.width}, mark.width, mark.color);
    // One stroke through the tip, so the two arms are blended together there and not painted
    // twice.
    Stroke({mark.to - (way + aside) * head, mark.to, mark.to - (way - aside) * head}, mark.width, mark.color);
}

// Two arcs, and the number for who comes from the middle.
void FloorPainter::PaintCorner(int number, const Engine::Material& paint) {
    const Color color = ColorOf(paint);
    // Corners go clockwise from the upper left: 1 is (-1, 1), 2 (1, 1), 3 (1, -1) and 4 (-1, -1).
    const Vector2 side(number == 1 || number == 4 ? -1.0f : 1.0f, number <= 2 ? 1.0f : -1.0f);
    const Vector2 corner(side.x * _plan.size.x / 2, side.y * _plan.size.y / 2);
    // Chosen so that the quarter circle lies on the floor: from the upper left corner, 270 to 360
    // degrees runs from down to right.
    const float start = number == 1 ? 270 : number == 2 ? 180 : number == 3 ? 90 : 0;
    Stroke(Arc(corner, _plan.arc, start, start + 90), 0.5f, color);
    Stroke(Arc(corner, _plan.arc - 0.75f, start, start + 90), 0.14f, color);
    Mark mark;
    mark.kind = Game::FloorPlan::Kind::Number;
    mark.from = corner - side.Normalized() * _plan.numberPlace;
    // The digit's top points to the corner, so it stands upright for who walks there from the
    // middle.
    mark.to = corner;
    mark.width = _plan.numberHeight;
    mark.number = number;
    mark.color = color;
    PaintMark(mark);
}

// Needs at least two points. Dashes and straight ends are reckoned from the first two alone, so
// they suit strokes of a single piece.
void FloorPainter::Stroke(const std::vector<Vector2>& points, float width, const Color& color, float dash,
                          bool isRound) {
    const float soft = 0.7f / _plan.fineness;
    Vector2 min = points.front(), max = min;
    for (const Vector2& point : points) {
        min = {std::min(min.x, point.x - width), std::min(min.y, point.y - width)};
        max = {std::max(max.x, point.x + width), std::max(max.y, point.y + width)};
    }
    const Vector2 way = (points[1] - points[0]).Normalized();
    ForEachPixel(min, max, [&](Color& pixel, Vector2 place) {
        // A dash and a gap of the same length follow each other: with 1, the first metre is
        // painted and the second left out.
        if (dash > 0 && Mathf::Repeat(Vector2::Dot(place - points[0], way), 2 * dash) > dash)
            return;
        const float along = Vector2::Dot(place - points[0], way);
        if (!isRound && (along < 0 || along > Vector2::Distance(points[0], points[1])))
            return;
        // Takes the nearest of all pieces before blending, so each pixel gets paint once and
        // joints don't become denser. The start value lies outside the stroke.
        float away = width;
        for (std::size_t i = 1; i < points.size(); ++i)
            away = std::min(away, ToLine(place, points[i - 1], points[i]));
        // Half at the very edge, full by soft within it and none by soft outside. With fineness
        // 50, soft is 0.014 metres.
        const float share = Mathf::Clamp01((width / 2 - away) / (2 * soft) + 0.5f);
        if (share > 0)
            pixel = Color::Lerp(pixel, color * (0.9f + 0.2f * Clouds(place * 3, 95, 2)),
                                share * color.a * PaintLeft(place));
    });
}

// Dirt that was trodden and driven into everything.
void FloorPainter::PaintWear() {
    ForEachPixel(-_plan.size / 2, _plan.size / 2, [](Color& pixel, Vector2 place) {
        const float dirt = Mathf::SmoothStep(0, 1, (Clouds(place * 0.16f, 100, 5) - 0.52f) / 0.16f);
        // The shift keeps the numbers above zero up to 225 metres from the middle. The cast cuts
        // towards zero and would otherwise make the grains around the middle larger.
        const float grain = Chance(static_cast<int>(place.x * 40 + 9000), static_cast<int>(place.y * 40 + 9000), 7);
        pixel = pixel * (1 - 0.13f * dirt + 0.035f * (grain - 0.5f));
    });
}

// Shades the floor around the foot of each collider. The shades multiply, so where several are
// near it gets darker, whatever their order.
void FloorPainter::Darken(const std::vector<const Engine::Collider*>& cover) {
    constexpr float reach = 1.3f, most = 0.5f; // metres, and a share of the light
    constexpr float height = 0.05f;
    for (const Engine::Collider* collider : cover) {
        const Engine::Bounds bounds = collider->GetBounds();
        // Taller things shade more: 1 metre gives 0.5 * 0.65 = 0.325, and from about 2.17 metres
        // on it is the full 0.5.
        const float share = most * Mathf::Clamp01(0.35f + (bounds.max.y - bounds.min.y) * 0.3f);
        // Colliders are in the world and pixels are reckoned from the plan's middle, so that is
        // taken off here and added again below. The world's z is the floor's y.
        ForEachPixel(Vector2(bounds.min.x - reach, bounds.min.z - reach) - _plan.middle,
                     Vector2(bounds.max.x + reach, bounds.max.z + reach) - _plan.middle,
                     [&](Color& pixel, Vector2 place) {
                         const Vector3 point(place.x + _plan.middle.x, height, place.y + _plan.middle.y);
                         // The bounds only choose the pixels. The distance is to the collider
                         // itself, so a round one gets a round shade.
                         const float away = Vector3::Distance(collider->ClosestPoint(point), point);
                         const float near = Mathf::Clamp01(1 - away / reach);
                         // Squared, so the shade falls off quickly: at 0.65 metres half the reach
                         // is left, but only a quarter of the shade.
                         pixel = pixel * (1 - share * near * near);
                     });
    }
}

// A surface's colours are shares of the light, whose root is what is seen.
Engine::Image FloorPainter::ToImage() const {
    Engine::Image image{_width, _height, {}};
    image.pixels.reserve(_pixels.size() * 4);
    const auto add = [&](float seen) {
        // Squaring turns the root back into a share: 0.5 becomes 0.25 and is written as 64. Values
        // above 1 are clamped, as they wouldn't fit into a byte.
        image.pixels.push_back(static_cast<std::uint8_t>(std::lround(255 * Mathf::Clamp01(seen * seen))));
    };
    for (const Color& pixel : _pixels) {
        add(pixel.r);
        add(pixel.g);
        add(pixel.b);
        image.pixels.push_back(255);
    }
    // Comes last because it picks the palette from the finished bytes. It changes only the
    // colours, so every pixel stays opaque.
    UseFewColors(image);
    return image;
}
