/*
 * Draws the interface's sheets over what the main target holds, and the effects that work on the
 * picture as a whole. DrawSheets uploads the corners once, then goes through the sheets in order,
 * clipping each and counting masks in the stencil. At a blur it leaves the sheets' state, has
 * DrawEffects redraw the target from a copy of itself, and takes the state up again. What lies
 * behind an unchanged last blur is kept in blurred; isBlurredKept lets later pictures start from
 * there, and lets FindChanged settle for a part of the window.
 */
#include "engine/graphics/WindowSurface.h"

#include "engine/graphics/Meshes.h"
#include "engine/graphics/SeenPoint.h"
#include "engine/graphics/Shaders.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace Engine {

namespace {

bool HasWorld(const Picture& picture) {
    return !(picture.solids.empty() && picture.figures.empty() && picture.clouds.empty() && picture.lines.empty() &&
             picture.lamps.empty());
}

// The sheets up to the last blur.
std::size_t CountBlurred(const Picture& picture) {
    // One past the last blur: Show, Blur, Show gives 2, and sheets without a blur give 0.
    std::size_t count = picture.sheets.size();
    while (count > 0 && picture.sheets[count - 1].use != Picture::Sheet::Use::Blur)
        --count;
    return count;
}

// What lies before a blur may need masks that go on behind it.
bool AreMasksClosed(std::span<const Picture::Sheet> sheets) {
    // The kept copy holds colours and no stencil. If a mask began before the blur and ended behind
    // it, starting from the copy would miss its count.
    int masks = 0;
    for (const Picture::Sheet& sheet : sheets)
        masks += (sheet.use == Picture::Sheet::Use::BeginMask) - (sheet.use == Picture::Sheet::Use::EndMask);
    return masks == 0;
}

// Its place, its radius as a share of the picture's height, and its strength.
Color OnPicture(const Display::Effects::Wave& wave, const Matrix4& view) {
    const SeenPoint center(view, wave.center);
    if (center.depth <= 0 || wave.strength <= 0)
        return {0, 0, 0, 0};
    // The length of the view's second row tells how much a metre fills at depth 1, where the
    // picture is 2 high. With a length of 2 and a depth of 10, a metre takes 2 / 10 / 2 = 0.1 of
    // the height, and a radius of 3 becomes 0.3.
    const float metre = Vector3(view.m[1], view.m[5], view.m[9]).Magnitude() / center.depth / 2;
    return {center.place.x, center.place.y, wave.radius * metre, wave.strength};
}

SheetLook LookOf(const Picture::Sheet& sheet) {
    using enum SheetLook;
    // The order decides: a mask stays one whatever texture it has, and a texture without a width
    // counts as none.
    return sheet.use != Picture::Sheet::Use::Show          ? Mask
           : !sheet.texture || sheet.texture->Width() == 0 ? Plain
           : sheet.isOutline                               ? Outline
           : sheet.texture->Drawn()                        ? Drawn
                                                           : Textured;
}

} // namespace

void Window::Surface::UseSheetProgram(SheetLook look, const Matrix4& view) const {
    // The programs lie in the order of SheetLook, so a new look needs its place in both.
    const GLuint program = sheetPrograms[static_cast<int>(look)];
    glUseProgram(program);
    glUniformMatrix4fv(glGetUniformLocation(program, "view"), 1, GL_FALSE, view.m);
}

// Only the lower six stencil bits can be written, so the marks for silhouettes and rims survive.
// Depths aren't written either: the world can hide a sheet, but sheets don't hide each other by
// depth.
void Window::Surface::BeginSheets() const {
    glBindVertexArray(sheetArray);
    glEnable(GL_SCISSOR_TEST);
    glEnable(GL_STENCIL_TEST);
    glStencilMask(maskBits);
    glDepthMask(GL_FALSE);
}

// Also turns the colours on again, which a mask sheet leaves off. Nothing may copy or redraw the
// whole target before this, as the scissor would cut it down to the last clip.
void Window::Surface::EndSheets() {
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glStencilMask(0xFF);
    glDisable(GL_STENCIL_TEST);
    glDisable(GL_SCISSOR_TEST);
}

// What looks different than in the window's last picture. Only the interface alone can be drawn in parts, and only
// before a blur that is kept.
std::vector<Rect> Window::Surface::FindChanged(const Picture& picture, bool hasEffects) {
    const Display& display = Display::Current();
    // These settings change how the same sheets come out, so they are followed together with the
    // picture.
    PictureSum manner;
    manner.Add(hasEffects);
    manner.Add(display.worldPixels);
    manner.Add(display.shadowPixels);
    manner.Add(display.hasPostEffects);
    manner.Add(display.hasSoftParticles);
    manner.Add(display.hasFineShapes);
    manner.Add(display.anisotropy);
    if (hasEffects) // they move by themselves
        changes.Forget();
    const Rect screen = {0, 0, static_cast<float>(width), static_cast<float>(height)};
    const std::vector<Rect>& found = changes.Follow(picture, screen, manner.Value());
    // Without post effects DrawSheets passes over a blur, so it doesn't count here either.
    const std::size_t blurred = display.hasPostEffects ? CountBlurred(picture) : 0;
    // A blur is drawn over the whole target. If only a part before it were redrawn, the rest would
    // be blurred a second time, unless DrawSheets starts from the kept copy.
    const bool mayDrawPart = !HasWorld(picture) && (blurred == 0 || (isBlurredKept && changes.Still() >= blurred));
    return found.empty() || mayDrawPart ? found : std::vector<Rect>{screen};
}

// How many sheets lie behind the last blur, if all of them are as they were in the picture before. Where there is a
// world, that moves anyway.
std::size_t Window::Surface::CountStill(const Picture& picture) {
    if (!isRough)
        return 0; // a texture, which is drawn only when it changes
    const std::size_t count = CountBlurred(picture);
    const bool mayStay = count > 0 && Display::Current().hasPostEffects && !effects.IsAny() && !HasWorld(picture) &&
                         AreMasksClosed(std::span(picture.sheets).first(count));
    // Taken before the target gets its new size, so a fresh one isn't used at once. If nothing
    // changes, the first picture sizes it, the second fills it at the last blur, and the third
    // starts from it.
    const bool hasRoom = blurred.width == width && blurred.height == height;
    const bool isStill = mayStay && changes.Still() >= count && hasRoom;
    // This can only take the mark away. DrawSheets sets it, once the copy has been made.
    isBlurredKept &= isStill;
    if (mayStay && !hasRoom) {
        Size(blurred, width, height);
        glBindFramebuffer(GL_FRAMEBUFFER, main.name);
    }
    return isStill ? count : 0;
}

// From one target of the window's size to the other. Then the main one is drawn to again.
void Window::Surface::CopyColors(const Target& from, const Target& to) const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.name);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.name);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, main.name);
}

// Limits what is drawn to the area, and to what has changed. False when nothing is left.
bool Window::Surface::Clip(const Rect& area) const {
    const auto whole = [](float value) {
        return std::floor(value);
    };
    // Places are rounded down, sizes to the nearest: 10.7 and 20.5 become 10 and 21. With a
    // fineness of 2 the scissor gets 20 and 42.
    Rect clip = {whole(area.x), whole(area.y), whole(area.width + 0.5f), whole(area.height + 0.5f)};
    if (isRough)
        clip = clip.Intersect(changed);
    glScissor(static_cast<GLint>(clip.x) * fineness, static_cast<GLint>(clip.y) * fineness,
              static_cast<GLsizei>(clip.width) * fineness, static_cast<GLsizei>(clip.height) * fineness);
    return clip.width > 0 && clip.height > 0;
}

// Masks count in the stencil how many of them cover a pixel.
void Window::Surface::DrawSheets(const Picture& picture, int wide, int high) {
    if (picture.sheets.empty())
        return;
    const std::size_t still = CountStill(picture);
    const std::size_t first = isBlurredKept ? still : 0;
    if (first > 0)
        CopyColors(blurred, main);
    // Pixels become the range from -1 to 1. If the target is 800 wide, across is 0.0025, and 600
    // lands at 600 * 0.0025 - 1 = 0.5.
    const float across = 2 / static_cast<float>(wide), up = 2 / static_cast<float>(high);
    const Matrix4 pixels = {across, 0, 0, 0, 0, up, 0, 0, 0, 0, 0, 0, -1, -1, 0, 1};
    BeginSheets();
    glBindBuffer(GL_ARRAY_BUFFER, sheetVertices);
    Fill(GL_ARRAY_BUFFER, picture.vertices.data(), picture.vertices.size() * sizeof(Picture::Vertex));
    // The index buffer belongs to the vertex array that BeginSheets binds, so this can't come
    // before it.
    Fill(GL_ELEMENT_ARRAY_BUFFER, picture.indexes.data(), picture.indexes.size() * sizeof(std::uint32_t));
    ++statistics.passes;
    constexpr float everywhere = 1e6f; // the middle, too
    for (std::size_t i = first; i < picture.sheets.size(); ++i) {
        const Picture::Sheet& sheet = picture.sheets[i];
        if (sheet.use == Picture::Sheet::Use::Blur) {
            EndSheets();
            if (Display::Current().hasPostEffects)
                DrawEffects(picture.view, {.blur = sheet.blur, .blurArea = everywhere, .greyness = sheet.greyness});
            // Reached only when the loop began at 0; from a kept copy it begins behind this blur.
            if (i + 1 == still) {
                CopyColors(main, blurred);
                isBlurredKept = true;
            }
            BeginSheets();
            continue;
        }
        if (!Clip(sheet.clip))
            continue;
        const bool shows = sheet.use == Picture::Sheet::Use::Show;
        (sheet.isInWorld ? glEnable : glDisable)(GL_DEPTH_TEST);
        UseSheetProgram(LookOf(sheet), sheet.isInWorld ? picture.view : pixels);
        glColorMask(shows, shows, shows, shows);
        const bool ends = sheet.use == Picture::Sheet::Use::EndMask;
        (shows && sheet.maskDepth == 0 ? glDisable : glEnable)(GL_STENCIL_TEST);
        // A mask at depth 0 passes where the count is 0 and raises it to 1; sheets of depth 1 show
        // where it is 1; the mask's end looks for 0 + 1 and lowers it again. With six bits, masks
        // can lie 63 deep.
        glStencilFunc(GL_EQUAL, sheet.maskDepth + (ends ? 1 : 0), maskBits);
        glStencilOp(GL_KEEP, GL_KEEP, shows ? GL_KEEP : ends ? GL_DECR : GL_INCR);
        glBindTexture(GL_TEXTURE_2D, NameOf(sheet.texture));
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(sheet.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(std::size_t{sheet.firstIndex} * sizeof(std::uint32_t)));
        CountCall(sheet.indexCount);
    }
    EndSheets();
}

// Of the main target, which is bound: its picture is copied, and drawn anew from there.
void Window::Surface::DrawEffects(const Matrix4& view, const Display::Effects& effects) {
    if (!screenProgram) {
        screenProgram = MakeProgram(Shaders::screenVertex, Shaders::screenFragment);
        glGenVertexArrays(1, &screenArray);
        glGenTextures(1, &screenTexture);
    }
    // A program can't read the target it draws to, hence the copy. It is made anew at the window's
    // size each time, so it needs no care when that changes.
    glBindTexture(GL_TEXTURE_2D, screenTexture);
    glCopyTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 0, 0, width, height, 0);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glUseProgram(screenProgram);
    glUniform1f(glGetUniformLocation(screenProgram, "distortion"), effects.distortion);
    glUniform1f(glGetUniformLocation(screenProgram, "lights"), effects.lights);
    glUniform1f(glGetUniformLocation(screenProgram, "lightsTime"), effects.lightsTime);
    // Starts over every 100 seconds, so that a float keeps its fine steps: 123456 ticks become
    // 23.456.
    glUniform1f(glGetUniformLocation(screenProgram, "time"), static_cast<float>(SDL_GetTicks64() % 100'000) * 0.001f);
    glUniform4fv(glGetUniformLocation(screenProgram, "edge"), 1, &effects.edge.r);
    // As many as the effects may hold; the same 4 stands in the call that hands them over.
    std::array<Color, 4> waves;
    std::ranges::transform(effects.waves, waves.begin(), [&](const auto& wave) { return OnPicture(wave, view); });
    glUniform4fv(glGetUniformLocation(screenProgram, "waves"), 4, &waves[0].r);
    glUniform1f(glGetUniformLocation(screenProgram, "waveWidth"), effects.waveWidth);
    glUniform1f(glGetUniformLocation(screenProgram, "aspect"), static_cast<float>(width) / static_cast<float>(height));
    glUniform2f(glGetUniformLocation(screenProgram, "slip"), effects.slip, effects.slippingLines);
    glUniform1f(glGetUniformLocation(screenProgram, "doubling"), effects.doubling);
    glUniform2f(glGetUniformLocation(screenProgram, "blur"), effects.blur, effects.blurArea);
    glUniform1f(glGetUniformLocation(screenProgram, "greyness"), effects.greyness);
    glUniform1f(glGetUniformLocation(screenProgram, "fade"), effects.fade);
    const Texture* colors = effects.colors.Get();
    glUniform1f(glGetUniformLocation(screenProgram, "colorShare"), colors ? effects.colorShare : 0);
    // The copied picture stays at unit 0. That unit is made active again below, since other code
    // binds its textures without choosing one.
    glUniform1i(glGetUniformLocation(screenProgram, "colors"), 1);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, NameOf(colors));
    glActiveTexture(GL_TEXTURE0);
    // No buffers are attached to this array: the vertex program has to make the three corners of
    // one large triangle by itself.
    glBindVertexArray(screenArray);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glEnable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
}

} // namespace Engine
