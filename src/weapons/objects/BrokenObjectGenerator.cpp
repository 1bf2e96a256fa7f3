/*
 * Makes a heap of flat boxes out of one box-shaped object. It cuts the largest piece in two until
 * there are enough, sorts them by height and lays them down from the lowest up, scattered and
 * slightly tilted. Without a ShapeRenderer on the object the result is empty.
 */
#include "weapons/objects/BrokenObjectGenerator.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <random>

namespace Game {

using Engine::Vector3;

REFLECT(BrokenObjectGenerator, Engine::Component, FIELD(_meshObjectToBreak), FIELD(_pathToGeneratedMeshes))

namespace {

constexpr std::size_t piecesCount = 12;

struct Piece {
    float Volume() const { return size.x * size.y * size.z; }

    Vector3 center, size;
};

// Returns a reference into its argument, through which CutOff shortens the piece and learns the
// axis. On a tie x goes before y and y before z.
float& Longest(Vector3& size) {
    return size.x >= size.y && size.x >= size.z ? size.x : size.y >= size.z ? size.y : size.z;
}

// The rest keeps its place, the part that is cut off lies beside it.
Piece CutOff(Piece& from, float share) {
    Piece cut = from;
    float& length = Longest(from.size);
    const auto axis = &length - &from.size.x;
    const float whole = length;
    // A length of 2 around 0 with a share of 0.4 leaves 1.2 around -0.4 and cuts off 0.8 around
    // 0.6, so the outer ends stay put.
    length *= 1 - share;
    (&cut.size.x)[axis] = whole * share;
    (&from.center.x)[axis] -= whole * share / 2;
    (&cut.center.x)[axis] += whole * (1 - share) / 2;
    return cut;
}

} // namespace

std::vector<Engine::SkinnedRenderer::Part> BrokenObjectGenerator::Generate() const {
    const auto* whole = _meshObjectToBreak->GetComponent<Engine::ShapeRenderer>();
    if (!whole)
        return {};
    // Starts from the default seed on every call, so the same object falls into the same heap.
    std::minstd_rand chance;
    const auto between = [&](float least, float most) {
        return std::uniform_real_distribution(least, most)(chance);
    };
    std::vector<Piece> pieces = {{whole->center, whole->size}};
    while (pieces.size() < piecesCount) {
        Piece& largest = *std::ranges::max_element(pieces, {}, &Piece::Volume);
        const Piece cut = CutOff(largest, between(0.35f, 0.65f));
        // May move the vector's storage, so largest must not be used after this.
        pieces.push_back(cut);
    }
    std::ranges::sort(pieces, {}, [](const Piece& piece) { return piece.center.y; });

    std::vector<Engine::SkinnedRenderer::Part> parts;
    float height = 0;
    for (Piece& piece : pieces) {
        // Each comes to lie on its broad side, the upper ones on the others.
        constexpr float thickest = 0.08f; // it was hollow
        float* const sides = &piece.size.x;
        // From here x is the shortest side and z the longest; the part gets x as its height.
        std::sort(sides, sides + 3);
        const float thickness = std::min(piece.size.x, thickest);
        const float shade = between(0.75f, 1);
        parts.push_back({.center = {piece.center.x * between(0.8f, 1.5f) + between(-0.15f, 0.15f),
                                    height + thickness / 2, piece.center.z * between(0.8f, 1.5f) + between(-0.3f, 0.3f)},
                         .size = {piece.size.z, thickness, piece.size.y},
                         .rotation = Engine::Quaternion::Euler(between(-6, 6), between(0, 180), between(-6, 6)),
                         .color = {whole->color.r * shade, whole->color.g * shade, whole->color.b * shade, whole->color.a}});
        // Less than the full thickness, so the pieces sink into each other: one of 0.08 raises the
        // next by 0.028.
        height += thickness * 0.35f;
    }
    return parts;
}

} // namespace Game
