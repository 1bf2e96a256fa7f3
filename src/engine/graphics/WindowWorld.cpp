/*
 * Draws the world into the target that is bound, and the solids' depths as the light sees them
 * into the shadow target. DrawWorld clears and hands over to DrawSolids, which fixes the order:
 * opaque solids, silhouettes, figures, what can be seen through, clouds, shine, and the lines
 * around figures. Nearly all of it goes through DrawShapes, which leaves out what is beside the
 * view, gathers equal solids into batches and draws each batch with one instanced call. It reads
 * the members view, opening, eye and hasShadows, so these must be set first. DrawSilhouettes
 * leaves stencil marks that the later lines depend on.
 */
#include "engine/graphics/WindowSurface.h"

#include "engine/graphics/Meshes.h"
#include "engine/graphics/SeenPoint.h"
#include "engine/math/Mathf.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Engine {

namespace {

// Leaves out what lies beside a view, which is most of a level.
class ViewBorder {
public:
    // The matrix lies in columns, so a row is every fourth value. The fourth row gives the depth
    // of a point; without a perspective its first three values are 0.
    explicit ViewBorder(const Matrix4& view) : _ahead(view.m[3], view.m[7], view.m[11]), _start(view.m[15]) {
        const auto row = [&](int i) {
            return Vector3(view.m[i], view.m[4 + i], view.m[8 + i]);
        };
        // The sides are left, right, bottom and top: i / 2 picks the row across or up, and the
        // sign the end of it. Dividing by the length makes the offsets metres, which MaySee needs
        // to compare them with its reach. Near and far aren't looked at.
        for (int i = 0; i < 4; ++i) {
            const float sign = i % 2 == 0 ? 1 : -1;
            const Vector3 inward = row(3) + row(i / 2) * sign;
            const float size = inward.Magnitude();
            _sides[i] = {inward / size, (view.m[15] + view.m[12 + i / 2] * sign) / size};
        }
    }

    bool MaySee(const Matrix4& place) const {
        const float* m = place.m;
        const Vector3 middle = {m[12], m[13], m[14]};
        // Rather too far than too near, for any shape and turn: the upright axis counts whole, as
        // a capsule reaches that far from its middle. A box 2 wide, 1 high and 2 deep gets 2.83 /
        // 2 + 1 + 0.5 = 2.91, so it is left out once its middle lies 2.91 metres outside a side.
        const float reach = (Vector3(m[0], m[1], m[2]) + Vector3(m[8], m[9], m[10])).Magnitude() / 2 +
                            Vector3(m[4], m[5], m[6]).Magnitude() + 0.5f;
        return std::ranges::all_of(
            _sides, [&](const Side& side) { return Vector3::Dot(side.inward, middle) + side.offset > -reach; });
    }

    // No wider than a few pixels.
    bool IsSmall(const Matrix4& place) const {
        // The width may be this share of the distance. Something 0.2 wide is small at 20 metres,
        // where the limit is 0.22, and not yet at 18, where it is 0.198. Squares are compared,
        // which saves a root.
        constexpr float share = 0.011f;
        const float* m = place.m;
        const float distance = Vector3::Dot(_ahead, {m[12], m[13], m[14]}) + _start;
        return Vector3(m[0], m[1], m[2]).SqrMagnitude() < distance * distance * (share * share);
    }

private:
    // The inward direction has length 1, so its product with a point, plus the offset, is the
    // distance from the side, positive within the view.
    struct Side {
        Vector3 inward;
        float offset;
    };
    Side _sides[4];
    Vector3 _ahead;
    float _start;
};

// How much an opening takes of what of a solid is higher than its bottom; none when nothing is left to draw. What
// mostly stands where a cover does belongs to it, also where it reaches beyond: pieces of a house would hang in the
// air.
std::optional<float> FindOpened(const Picture::Opening& opening, const Picture::Solid& solid, const Vector3& eye) {
    if (opening.IsEmpty())
        return 0;
    const float* m = solid.place.m;
    const Vector3 middle = {m[12], m[13], m[14]};
    // In its own space a capsule reaches 1 up and down, a plane has no height, and the other
    // shapes reach 0.5.
    const float halfHeight = solid.shape == Shape::Capsule ? 1 : solid.shape == Shape::Plane ? 0 : 0.5f;
    // How far the solid reaches from its middle along a direction, however it is turned. A box 4
    // wide and 2 deep, turned by a quarter, reaches 1 along x instead of 2.
    const auto reach = [&](const Vector3& way) {
        return std::abs(Vector3::Dot(way, {m[0], m[1], m[2]})) / 2 +
               std::abs(Vector3::Dot(way, {m[4], m[5], m[6]})) * halfHeight +
               std::abs(Vector3::Dot(way, {m[8], m[9], m[10]})) / 2;
    };
    const float height = reach(Vector3::Up());
    // What ends below the opening's bottom stays whole. 0 means drawn in full, while an empty
    // result means not drawn.
    if (middle.y + height <= opening.bottom)
        return 0;
    // The second part of these vectors is the world's z.
    const Vector2 size(reach({1, 0, 0}), reach({0, 0, 1}));
    const Vector2 min = Vector2(middle.x, middle.z) - size, max = Vector2(middle.x, middle.z) + size;
    float share = 0;
    if (opening.edge) {
        // True for what lies wholly on the eye's side of the edge. With the edge at 10 and the eye
        // at 14, a solid from 11 to 13 is taken and one from 9 to 13 isn't; an eye exactly on the
        // edge takes nothing.
        const auto isBeyond = [](float from, float to, float edge, float eyeAt) {
            return eyeAt > edge ? from > edge : eyeAt < edge && to < edge;
        };
        if (isBeyond(min.x, max.x, opening.edge->x, eye.x) || isBeyond(min.y, max.y, opening.edge->z, eye.z))
            share = 1;
    }
    for (const Picture::Opening::Cover& cover : opening.covers) {
        const Vector2 from = cover.ground.Min(), to = cover.ground.Max();
        // The size is half of what the solid measures, so a cover must reach over at least half of
        // it both ways. For a wall from 0 to 4, a cover that starts at 1.5 shares 2.5 with it and
        // counts; one that starts at 2.5 shares 1.5 and doesn't. Among several covers the largest
        // share wins.
        if (std::min(max.x, to.x) - std::max(min.x, from.x) >= size.x &&
            std::min(max.y, to.y) - std::max(min.y, from.y) >= size.y)
            share = std::max(share, cover.share);
    }
    // A solid that also reaches below the bottom is still returned with a share of 1, because its
    // lower part has to be drawn.
    if (share == 1 && middle.y - height >= opening.bottom)
        return {};
    return share;
}

// From afar, and as a shadow, a round body looks nearly as a box does, which has far fewer corners.
Picture::Solid AsBox(Picture::Solid solid) {
    if (solid.shape != Shape::Sphere && solid.shape != Shape::Capsule)
        return solid;
    constexpr float width = 0.85f;
    // A box is 1 high in its own space and a capsule 2, so 1.9 makes the box slightly lower than
    // the capsule.
    const float height = solid.shape == Shape::Capsule ? 1.9f : width;
    // Four values make an axis, and the second is the upright one. The last four hold the place
    // and are left out, so the middle stays where it was.
    for (int i = 0; i < 12; ++i)
        solid.place.m[i] *= i / 4 == 1 ? height : width;
    solid.shape = Shape::Box;
    return solid;
}

// Bars and wires, whose shadows would be thinner than a pixel of them.
bool IsThin(const Matrix4& place) {
    constexpr float least = 0.11f;
    const float* m = place.m;
    // Two short axes make a bar. One of 3 by 0.1 by 0.1 is thin, while a plate of 3 by 3 by 0.05
    // has a single short axis and keeps its shadow.
    int thin = 0;
    for (int i = 0; i < 12; i += 4)
        thin += Vector3(m[i], m[i + 1], m[i + 2]).SqrMagnitude() < least * least;
    return thin > 1;
}

// A line runs around the whole figure, not around each of its parts: it lies a little behind them.
constexpr Manner outline = {.isFlat = true, .nearer = -0.25f};

} // namespace

// Leaves the shadow target bound and the viewport at its size, so whoever draws next has to bind a
// target of their own.
void Window::Surface::DrawShadows(const Picture& picture) {
    glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget);
    SizeShadows(Display::Current().shadowPixels);
    glViewport(0, 0, shadowPixels, shadowPixels);
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_POLYGON_OFFSET_FILL);
    // Pushes the depths a little away from the light, or lit faces would throw shadows on
    // themselves.
    glPolygonOffset(2, 2);
    glUseProgram(flatProgram);
    // DrawShapes leaves out what is beside this view, so it must be the light's here; DrawSolids
    // sets it back to the eye's.
    view = picture.shadowView;
    glUniformMatrix4fv(glGetUniformLocation(flatProgram, "view"), 1, GL_FALSE, view.m);
    DrawShapes(picture.solids, {.isFlat = true, .isShadow = true});
    DrawShapes(picture.figures, {.isFlat = true, .isShadow = true});
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// The program must already be in use, because the values go to whichever one is.
void Window::Surface::TellLight(const Picture& picture, GLuint program) {
    const auto place = [&](const char* name) {
        return glGetUniformLocation(program, name);
    };
    const auto tellColor = [&](const char* name, const Color& color) {
        glUniform3f(place(name), color.r, color.g, color.b);
    };
    const Picture::Light& light = picture.light;
    const Vector3 toLight = -light.direction.Normalized();
    glUniform3f(place("toLight"), toLight.x, toLight.y, toLight.z);
    tellColor("sun", light.sun);
    tellColor("above", light.above);
    tellColor("below", light.below);
    tellColor("rim", light.rim);
    const Vector3 back = light.back.Normalized();
    glUniform3f(place("back"), back.x, back.y, back.z);
    const Color& haze = picture.background;
    tellColor("haze", haze * haze);
    // It grows with the square of the distance, which is cheaper to know.
    const float start = light.hazeStart * light.hazeStart, span = light.hazeEnd * light.hazeEnd - start;
    // The squared distance times the first, less the second, gives the share of haze. From 20 to
    // 60 metres the start is 400 and the span 3200, so a squared distance of 2000 gives 2000 /
    // 3200 - 400 / 3200 = 0.5. Start and end must differ.
    glUniform2f(place("hazeReach"), 1 / span, start / span);
    std::vector<float> places, colors;
    for (const Picture::Lamp& lamp : picture.lamps) {
        // The fourth value is one over the squared range, 0.04 for a range of 5, so a range must
        // not be 0.
        places.insert(places.end(), {lamp.position.x, lamp.position.y, lamp.position.z, 1 / (lamp.range * lamp.range)});
        colors.insert(colors.end(), {lamp.color.r, lamp.color.g, lamp.color.b});
    }
    const auto count = static_cast<GLsizei>(picture.lamps.size());
    glUniform1i(place("lampCount"), count);
    glUniform4fv(place("lampPlaces"), count, places.data());
    glUniform3fv(place("lampColors"), count, colors.data());
    glUniformMatrix4fv(place("shadowView"), 1, GL_FALSE, picture.shadowView.m);
    glUniform1i(place("shadows"), 1);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, shadows);
    glActiveTexture(GL_TEXTURE0);
}

void Window::Surface::DrawSolids(const Picture& picture, int wide, int high) {
    view = picture.view;
    hasShadows = picture.hasShadows;
    // A camera without a perspective doesn't see how far apart things are.
    const float* m = picture.view.m;
    const Vector3 ahead(m[3], m[7], m[11]);
    // With a perspective this row has a length of about 1, without one it is 0, and the limit lies
    // between.
    const bool isSoft = Display::Current().hasSoftParticles && !picture.clouds.empty() && ahead.SqrMagnitude() > 0.5f;
    // Kept in members, since DrawShapes hands them to FindOpened for each solid that may be
    // opened.
    opening = picture.opening;
    eye = picture.eye;
    for (const GLuint program : {flatProgram, litPrograms[hasShadows][0], litPrograms[hasShadows][1],
                                 softPrograms[hasShadows], openPrograms[hasShadows]}) {
        glUseProgram(program);
        glUniformMatrix4fv(glGetUniformLocation(program, "view"), 1, GL_FALSE, view.m);
        glUniform3f(glGetUniformLocation(program, "eye"), picture.eye.x, picture.eye.y, picture.eye.z);
        if (program != flatProgram)
            TellLight(picture, program);
    }
    for (const GLuint program : openPrograms) {
        glUseProgram(program);
        glUniform1f(glGetUniformLocation(program, "openBottom"), opening.bottom);
    }
    // These come first because DrawSilhouettes compares with the depths they leave. Figures drawn
    // any earlier would hide their own parts.
    DrawShapes(picture.solids, {.onlyOpaque = true, .isOpened = true});
    DrawSilhouettes(picture);
    DrawFigures(picture);
    // Smoke hides figures, and not what is drawn after it.
    glDepthMask(GL_FALSE);
    DrawShapes(picture.solids, {.onlyClear = true, .mixesLight = true, .isOpened = true});
    if (isSoft) {
        // Has to wait for the solids and figures, as the clouds are to fade where they meet
        // either.
        CopyDepths(wide, high);
        // How much the depth value before the division grows with each metre ahead. With the
        // offset beside it in the lens, a stored depth is scale + offset / metres, which can be
        // turned around: a scale of 1 and an offset of -2 give 0.5 at 4 metres, and -2 / (0.5 - 1)
        // is 4 again.
        const float scale = Vector3::Dot(ahead, {m[2], m[6], m[10]});
        glUseProgram(softPrograms[hasShadows]);
        glUniform1i(glGetUniformLocation(softPrograms[hasShadows], "depths"), 2);
        glUniform2f(glGetUniformLocation(softPrograms[hasShadows], "lens"), scale, m[14] - scale * m[15]);
    }
    constexpr float before = 0.5f; // metres, or floor and walls would cut them off
    DrawShapes(picture.clouds,
               {.onlyClear = true, .mixesLight = true, .isSoft = isSoft, .nearer = isSoft ? 0 : before});
    glDepthMask(GL_TRUE);
    if (Display::Current().hasPostEffects)
        DrawShine(picture);
    // DrawShapes and DrawShine turn this on and leave it on, so that it is switched once. The
    // lines from here on are mixed as plain colours again.
    glDisable(GL_FRAMEBUFFER_SRGB);
    DrawAroundRimmed(picture.outlinesInClouds, outline);
    DrawRims(picture);
}

// Nothing can be drawn where it is read from.
void Window::Surface::CopyDepths(int wide, int high) {
    glActiveTexture(GL_TEXTURE2);
    if (!depths)
        glGenTextures(1, &depths);
    glBindTexture(GL_TEXTURE_2D, depths);
    // New room is made only when the size changes; otherwise the copy below overwrites what was
    // there.
    if (depthsWidth != wide || depthsHeight != high) {
        depthsWidth = wide;
        depthsHeight = high;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, wide, high, 0, GL_DEPTH_COMPONENT, GL_FLOAT, nullptr);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, wide, high);
    // The depths stay bound to unit 2, where the program for soft clouds looks for them.
    glActiveTexture(GL_TEXTURE0);
}

// They are compared with the solids alone, so that no figure hides its own parts. One that only just sinks into the
// ground doesn't count as hidden.
void Window::Surface::DrawSilhouettes(const Picture& picture) {
    constexpr float sunk = 0.5f;
    // Turned around: what passes now is what lies behind the solids. Being drawn half a metre
    // nearer, a foot 0.3 metres in the ground still counts as in front of it.
    glDepthFunc(GL_GREATER);
    glDepthMask(GL_FALSE);
    // Parts that overlap count once.
    glEnable(GL_STENCIL_TEST);
    // A pixel with the mark is passed over. A hidden part is drawn and marks its pixel; ofSeen
    // says whether a part in plain sight marks it too, without being drawn. Rimmed figures mark
    // both, so that DrawAroundRimmed can spare their whole shape. Hidden outlines share a bit with
    // the silhouettes and so don't run across them.
    const auto draw = [&](const std::vector<Picture::Solid>& solids, GLuint mark, GLenum ofSeen) {
        glStencilMask(mark);
        glStencilFunc(GL_NOTEQUAL, static_cast<GLint>(mark), mark);
        glStencilOp(GL_KEEP, ofSeen, GL_REPLACE);
        DrawShapes(solids, {.isFlat = true, .nearer = sunk});
    };
    draw(picture.silhouettes, silhouetteBit, GL_REPLACE);
    draw(picture.hiddenOutlines, silhouetteBit, GL_KEEP);
    draw(picture.rimmed, rimmedBit, GL_REPLACE);
    // Clearing obeys this mask too, so with a single bit left the next clear would keep old marks.
    glStencilMask(0xFF);
    glDisable(GL_STENCIL_TEST);
    glDepthMask(GL_TRUE);
    glDepthFunc(GL_LESS);
}

// What is seen through a figure is what lies behind the whole of it, other figures too.
void Window::Surface::DrawFigures(const Picture& picture) {
    DrawShapes(picture.figures, {.isFigure = true, .onlyOpaque = true});
    // Two rounds: the first writes depths without colours, the second colours just the nearest
    // surface, so no part shows through another of its own. That needs equal depths in both
    // rounds, hence the same place and the same nearer.
    if (std::ranges::any_of(picture.figures, [](const Picture::Solid& solid) { return solid.color.a < 1; })) {
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        DrawShapes(picture.figures, {.isFlat = true, .onlyClear = true});
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glDepthFunc(GL_LEQUAL);
        DrawShapes(picture.figures, {.isFigure = true, .onlyClear = true});
        glDepthFunc(GL_LESS);
    }
    DrawAroundRimmed(picture.outlines, outline);
}

// Rims are seen through everything, as no depth is compared, and they leave no depths behind.
void Window::Surface::DrawRims(const Picture& picture) {
    glDepthMask(GL_FALSE);
    glDepthFunc(GL_ALWAYS);
    DrawAroundRimmed(picture.rims, {.isFlat = true});
    glDepthFunc(GL_LESS);
    glDepthMask(GL_TRUE);
}

// No line lies across who has a rim, neither his own nor that of somebody before him.
void Window::Surface::DrawAroundRimmed(const std::vector<Picture::Solid>& lines, const Manner& manner) {
    glEnable(GL_STENCIL_TEST);
    // Reads the mark that DrawSilhouettes has set in the same picture, and changes nothing in the
    // stencil.
    glStencilFunc(GL_NOTEQUAL, rimmedBit, rimmedBit);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    DrawShapes(lines, manner);
    glDisable(GL_STENCIL_TEST);
}

void Window::Surface::Add(const Picture::Solid& solid, float opened) {
    const bool isClear = solid.color.a < 1;
    // Solids share a batch when these five agree; place, colour and glow may differ, as each
    // instance brings its own. Shares are compared exactly, so each different one makes a batch.
    const auto found = std::ranges::find_if(batches, [&](const Batch& batch) {
        return batch.shape == solid.shape && batch.surface == solid.surface && batch.surfaceSize == solid.surfaceSize &&
               batch.isClear == isClear && batch.opened == opened;
    });
    Batch& batch =
        found != batches.end()
            ? *found
            : batches.emplace_back(Batch{solid.shape, solid.surface, solid.surfaceSize, isClear, opened, {}});
    batch.drawn.push_back({solid.place, solid.color, solid.glow});
}

void Window::Surface::CountCall(std::size_t corners, std::size_t copies) {
    ++statistics.drawCalls;
    // A shape with 36 corners drawn 10 times counts as 360 vertices and 120 triangles.
    statistics.vertices += static_cast<std::int64_t>(corners * copies);
    statistics.triangles += static_cast<std::int64_t>(corners / 3 * copies);
}

// What can be seen through comes last.
void Window::Surface::DrawShapes(const std::vector<Picture::Solid>& solids, const Manner& manner) {
    if (solids.empty())
        return;
    // Batches stay from one call to the next and are only emptied, which keeps their memory. Those
    // that get nothing this time are passed over below.
    for (Batch& batch : batches)
        batch.drawn.clear();
    const ViewBorder border(view);
    for (const Picture::Solid& solid : solids) {
        if (!border.MaySee(solid.place) || (manner.isShadow && IsThin(solid.place)))
            continue;
        // The test asks whether there is a share, not whether it is above 0: a solid with 0 is
        // drawn whole, and one without a value is left out.
        if (const std::optional<float> opened = manner.isOpened ? FindOpened(opening, solid, eye) : 0)
            Add(manner.isShadow || (isRough && border.IsSmall(solid.place)) ? AsBox(solid) : solid, *opened);
    }
    for (const bool isClear : {false, true}) {
        // Opaque batches come in the first round and clear ones in the second. A shadow takes the
        // first alone, so what can be seen through throws none.
        if (isClear ? manner.isShadow || manner.onlyOpaque : manner.onlyClear)
            continue;
        (isClear ? glEnable : glDisable)(GL_BLEND);
        // Light adds up in the world. It is switched once a frame, as some cards are slow at it.
        if (isClear && manner.mixesLight)
            glEnable(GL_FRAMEBUFFER_SRGB);
        // Opaque ones backwards: a scene begins with its ground, and the rest hides much of that.
        for (std::size_t i = 0; i < batches.size(); ++i) {
            const Batch& batch = batches[isClear ? i : batches.size() - 1 - i];
            if (batch.isClear != isClear || batch.drawn.empty() || (manner.isShadow && batch.shape == Shape::Plane))
                continue;
            const bool isOpened = batch.opened > 0;
            // The programs for opened solids read a texture in any case, so without a surface they
            // get the white one, which changes no colour.
            if (batch.surface && !manner.isFlat)
                UseSurface(*batch.surface, batch.surfaceSize > 0);
            else if (isOpened)
                glBindTexture(GL_TEXTURE_2D, white);
            const bool isFine = Display::Current().hasFineShapes || !isRough;
            const ShapeBuffers& shape = shapes[isFine][static_cast<int>(batch.shape)];
            glBindVertexArray(shape.array);
            glBindBuffer(GL_ARRAY_BUFFER, shape.instances);
            // All batches of a shape use the same instance buffer, so it has to be filled right
            // before the draw.
            Fill(GL_ARRAY_BUFFER, batch.drawn.data(), batch.drawn.size() * sizeof(SolidInstance));
            // Nobody sees the inside of what is closed, and its back would be painted first.
            const bool isSolid = batch.shape != Shape::Plane && !isClear && !manner.isFlat;
            (isSolid ? glEnable : glDisable)(GL_CULL_FACE);
            const auto drawOnce = [&] {
                glDrawElementsInstanced(GL_TRIANGLES, shape.count, GL_UNSIGNED_SHORT, nullptr,
                                        static_cast<GLsizei>(batch.drawn.size()));
                ++statistics.passes;
                CountCall(static_cast<std::size_t>(shape.count), batch.drawn.size());
            };
            const auto draw = [&](GLuint program) {
                glUseProgram(program);
                glUniform1i(glGetUniformLocation(program, "mixesLight"), isClear && manner.mixesLight);
                glUniform1i(glGetUniformLocation(program, "isFigure"), manner.isFigure);
                glUniform1f(glGetUniformLocation(program, "nearer"), manner.nearer);
                glUniform1f(glGetUniformLocation(program, "surfaceSize"), batch.surfaceSize);
                glUniform1f(glGetUniformLocation(program, "opened"), batch.opened);
                drawOnce();
                if (isSolid && isOpened) {
                    // What is opened shows its inside, which gives way to whatever touches it from without.
                    glCullFace(GL_FRONT);
                    glPolygonOffset(2, 2);
                    glEnable(GL_POLYGON_OFFSET_FILL);
                    drawOnce();
                    glDisable(GL_POLYGON_OFFSET_FILL);
                    glCullFace(GL_BACK);
                }
            };
            // The order matters: a flat manner wins over all else, so shadows and outlines never
            // use a surface or light, and soft clouds come before opened solids.
            draw(manner.isFlat   ? flatProgram
                 : manner.isSoft ? softPrograms[hasShadows]
                 : isOpened      ? openPrograms[hasShadows]
                                 : litPrograms[hasShadows][batch.surface != nullptr]);
            if (manner.isShadow)
                statistics.shadowCasters += std::ssize(batch.drawn);
        }
    }
    // Other drawing counts on blending being on and on both faces being shown.
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
}

// Around each lamp, turned to the eye and a little nearer than the lamp itself. A near one doesn't dazzle.
void Window::Surface::DrawShine(const Picture& picture) {
    constexpr float nearer = 0.4f, unseen = 5, whole = 14; // metres from the eye
    const float* view = picture.view.m;
    const Vector3 right = Vector3(view[0], view[4], view[8]).Normalized();
    const Vector3 up = Vector3(view[1], view[5], view[9]).Normalized();
    std::vector<Picture::Vertex> corners;
    for (const Picture::Lamp& lamp : picture.lamps) {
        if (picture.opening.Contains(lamp.position, picture.eye)) // as the wall that it hangs on
            continue;
        const Vector3 toEye = picture.eye - lamp.position;
        // Without this the lamp's own body would cut into its shine. Depths are still compared, so
        // a wall before the lamp hides it.
        const Vector3 middle = lamp.position + toEye.Normalized() * nearer;
        // Nothing up to 5 metres, all of it from 14 on. At 9.5 metres it is (9.5 - 5) / 9 = 0.5,
        // half the lamp's glow.
        const float size = lamp.glow * Engine::Mathf::Clamp01((toEye.Magnitude() - unseen) / (whole - unseen));
        for (const Vector2& corner : {Vector2{-1, -1}, {1, -1}, {-1, 1}, {-1, 1}, {1, -1}, {1, 1}})
            corners.push_back({middle + (right * corner.x + up * corner.y) * size,
                               lamp.color,
                               {0.5f + corner.x / 2, 0.5f + corner.y / 2}});
    }
    glEnable(GL_FRAMEBUFFER_SRGB);
    // Adds light to what is there and leaves the target's opacity as it was. The usual blending is
    // set again below, as DrawWorld sets it only once.
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    glDepthMask(GL_FALSE);
    DrawInWorld(picture, GL_TRIANGLES, shine, corners);
    glDepthMask(GL_TRUE);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void Window::Surface::DrawLines(const Picture& picture) {
    std::vector<Picture::Vertex> ends;
    for (const Picture::Line& line : picture.lines)
        for (const Vector3& end : {line.from, line.to})
            ends.push_back({end, line.color, {}});
    DrawInWorld(picture, GL_LINES, white, ends);
}

void Window::Surface::DrawInWorld(const Picture& picture, GLenum kind, GLuint texture,
                                  const std::vector<Picture::Vertex>& corners) {
    if (corners.empty())
        return;
    // The texture decides the program: lines come with the white one and are drawn in their
    // colours alone.
    UseSheetProgram(texture == white ? SheetLook::Plain : SheetLook::Textured, picture.view);
    glBindTexture(GL_TEXTURE_2D, texture);
    // Borrowed from the interface, which fills the same buffer anew before it draws its sheets.
    glBindVertexArray(sheetArray);
    glBindBuffer(GL_ARRAY_BUFFER, sheetVertices);
    Fill(GL_ARRAY_BUFFER, corners.data(), corners.size() * sizeof(Picture::Vertex));
    glDrawArrays(kind, 0, static_cast<GLsizei>(corners.size()));
    ++statistics.passes;
    CountCall(corners.size());
}

// Into the target that is bound.
void Window::Surface::DrawWorld(const Picture& picture, int wide, int high, float opacity) {
    glEnable(GL_DEPTH_TEST);
    glViewport(0, 0, wide, high);
    const Color& background = picture.background;
    // The colour is already multiplied by the opacity: a red of 0.8 at 0.5 is cleared to 0.4.
    glClearColor(background.r * opacity, background.g * opacity, background.b * opacity, opacity);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glEnable(GL_BLEND);
    // Whatever lies before something opaque leaves it opaque.
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    DrawSolids(picture, wide, high);
    DrawLines(picture);
}

// Into the main target. What the interface shows in the world is still hidden by what lies before it.
void Window::Surface::DrawCoarseWorld(const Picture& picture, float share) {
    const int wide = static_cast<int>(static_cast<float>(width) * share);
    const int high = static_cast<int>(static_cast<float>(height) * share);
    if (coarse.width != wide || coarse.height != high)
        Size(coarse, wide, high);
    glBindFramebuffer(GL_FRAMEBUFFER, coarse.name);
    DrawWorld(picture, wide, high, 1);
    // Only the target for drawing changes; the coarse one stays bound for reading, and both copies
    // take from it.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, main.name);
    glBlitFramebuffer(0, 0, wide, high, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    // Apart from the colours, because OpenGL refuses to smooth depths and stencil marks.
    glBlitFramebuffer(0, 0, wide, high, 0, 0, width, height, GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, main.name);
    // DrawWorld has left the viewport at the coarse size, and the sheets need the full one.
    glViewport(0, 0, width, height);
}

} // namespace Engine
