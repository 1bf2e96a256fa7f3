/*
 * Makes the shaders, buffers and targets that a surface draws with, and keeps textures on the
 * graphics card in step with those of the game. The Make functions run once when the surface is
 * created and need its context. NameOf uploads a texture only when its version has moved on, and
 * only the changed rows where it can. Textures that show a picture are drawn by DrawTexture into a
 * shared rough target and copied from there, those they depend on first. Most functions rely on
 * what is bound in OpenGL, so the order of binding matters throughout.
 */
#include "engine/graphics/WindowSurface.h"

#include "engine/base/Log.h"
#include "engine/graphics/Meshes.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Shaders.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Engine {

namespace {

// Describes the buffer bound to GL_ARRAY_BUFFER for the bound vertex array, so both must be bound
// before. The offset counts bytes within that buffer. With a divisor of 1 the value moves on with
// each instance instead of each vertex.
void SetAttribute(GLuint index, int count, std::size_t stride, std::size_t offset, GLuint divisor = 0) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, count, GL_FLOAT, GL_FALSE, static_cast<GLsizei>(stride),
                          reinterpret_cast<const void*>(offset));
    glVertexAttribDivisor(index, divisor);
}

// A round light that fades towards its edge.
GLuint MakeShine() {
    constexpr int side = 32;
    std::uint8_t pixels[side * side];
    for (int i = 0; i < side * side; ++i) {
        // Measured at the middle of the pixel, from -1 to 1: column 0 lies at -0.97 and column 31
        // at 0.97.
        const float x = (static_cast<float>(i % side) + 0.5f) * 2 / side - 1;
        const float y = (static_cast<float>(i / side) + 0.5f) * 2 / side - 1;
        // The corners are further than 1 from the middle and would turn negative.
        const float share = std::max(0.0f, 1 - std::sqrt(x * x + y * y));
        // Squared, the light falls off softly: halfway to the edge it is 63 of 255.
        pixels[i] = static_cast<std::uint8_t>(255 * share * share);
    }
    GLuint name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RED, side, side, 0, GL_RED, GL_UNSIGNED_BYTE, pixels);
    // The one stored channel is read as opacity, and the colour is white everywhere.
    const GLint swizzle[] = {GL_ONE, GL_ONE, GL_ONE, GL_RED};
    glTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_RGBA, swizzle);
    // The default filter wants smaller copies of the texture. Without them it would read as
    // incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    return name;
}

} // namespace

// A shader that fails is logged, and the program is returned all the same; callers get no sign of
// it.
GLuint Window::Surface::MakeProgram(const char* vertexText, const char* fragmentText, const char* kindText) {
    const GLuint program = glCreateProgram();
    for (const auto& [kind, text] : {std::pair{GL_VERTEX_SHADER, vertexText}, {GL_FRAGMENT_SHADER, fragmentText}}) {
        const GLuint shader = glCreateShader(static_cast<GLenum>(kind));
        // The version must be the first line, and the definitions must stand before the text that
        // asks for them.
        const char* texts[] = {"#version 330 core\n", kindText, text};
        glShaderSource(shader, 3, texts, nullptr);
        glCompileShader(shader);
        GLint isGood = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &isGood);
        if (!isGood) {
            char reason[1000] = {};
            glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
            Log::Error("A shader can't be compiled: {0}", static_cast<const char*>(reason));
        }
        glAttachShader(program, shader);
        // Only marks it: the shader lives on as long as it is attached to the program.
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    return program;
}

// Windows are drawn there, too: not every system's own surface can add up light.
void Window::Surface::Size(Target& target, int width, int height) {
    // The names are made once. Later calls give them new storage, which loses what was drawn. The
    // target is left bound, on which callers rely.
    if (!target.name) {
        glGenFramebuffers(1, &target.name);
        glGenRenderbuffers(1, &target.color);
        glGenRenderbuffers(1, &target.depth);
    }
    target.width = width;
    target.height = height;
    glBindRenderbuffer(GL_RENDERBUFFER, target.color);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_SRGB8_ALPHA8, width, height);
    glBindRenderbuffer(GL_RENDERBUFFER, target.depth);
    // Depth and stencil share this buffer, hence the one attachment for both.
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, target.name);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, target.color);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, target.depth);
}

void Window::Surface::MakeShadows() {
    glGenTextures(1, &shadows);
    // Also binds the texture, to which the settings below apply.
    SizeShadows(Picture::ShadowPixels);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    const Color lit = Color::White(); // beyond its edge nothing lies in shadow
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_BORDER);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_BORDER);
    glTexParameterfv(GL_TEXTURE_2D, GL_TEXTURE_BORDER_COLOR, &lit.r);
    // The shader gets the outcome of comparing depths, not the depth itself. With the linear
    // filter, neighbouring outcomes can be blended into softer edges.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glGenFramebuffers(1, &shadowTarget);
    glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadows, 0);
    // This target has no colours. It would not be complete if it still expected to draw or read
    // them.
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
}

void Window::Surface::SizeShadows(int pixels) {
    glBindTexture(GL_TEXTURE_2D, shadows);
    // New storage only for a new size, but the texture is bound either way, as MakeShadows needs
    // it.
    if (std::exchange(shadowPixels, pixels) != pixels)
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, pixels, pixels, 0, GL_DEPTH_COMPONENT, GL_FLOAT, nullptr);
}

// Vertex arrays remember the layout and the index buffer, so each one is bound before its buffers
// are described.
void Window::Surface::MakeBuffers() {
    glFrontFace(GL_CW); // as the world's axes have it
    flatProgram = MakeProgram(Shaders::solidVertex, Shaders::solidFragment);
    // Each kind exists with and without shadows, chosen by the first index. The choice is made
    // when compiling, so the shader needn't ask for each pixel.
    for (const bool isShadowed : {false, true}) {
        const auto make = [&](const char* more) {
            const std::string kind = std::string("#define LIT\n") + (isShadowed ? "#define SHADOWS\n" : "") + more;
            return MakeProgram(Shaders::solidVertex, Shaders::solidFragment, kind.c_str());
        };
        litPrograms[isShadowed][false] = make("");
        litPrograms[isShadowed][true] = make("#define SURFACE\n");
        softPrograms[isShadowed] = make("#define SURFACE\n#define SOFT\n");
        openPrograms[isShadowed] = make("#define SURFACE\n#define OPEN\n");
    }
    // Goes through the shapes twice: the first half of the numbers makes the coarse ones, the
    // second half the fine ones. Number ShapeCount + 1 is thus shape 1, fine.
    for (int i = 0; i < 2 * ShapeCount; ++i) {
        constexpr int fewSides = 10, manySides = 20, most = 48; // as large discs lie on the ground
        const bool isFine = i >= ShapeCount;
        const auto form = static_cast<Shape>(i % ShapeCount);
        const Mesh mesh = MakeShape(form, !isFine ? fewSides : form == Shape::Cylinder ? most : manySides);
        ShapeBuffers& shape = shapes[isFine][i % ShapeCount];
        shape.count = static_cast<GLsizei>(mesh.triangles.size());
        glGenVertexArrays(1, &shape.array);
        glBindVertexArray(shape.array);
        glGenBuffers(1, &shape.vertices);
        glBindBuffer(GL_ARRAY_BUFFER, shape.vertices);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh.vertices.size() * sizeof(Vertex)),
                     mesh.vertices.data(), GL_STATIC_DRAW);
        SetAttribute(0, 3, sizeof(Vertex), 0);
        SetAttribute(1, 3, sizeof(Vertex), sizeof(Vector3));
        glGenBuffers(1, &shape.triangles);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, shape.triangles);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh.triangles.size() * sizeof(std::uint16_t)),
                     mesh.triangles.data(), GL_STATIC_DRAW);
        // Gets no content yet. The array remembers the buffer by its name, so whatever is filled
        // in later is found without describing it again.
        glGenBuffers(1, &shape.instances);
        glBindBuffer(GL_ARRAY_BUFFER, shape.instances);
        // An attribute holds four floats at most, so the matrix takes four of them, 2 to 5, at
        // bytes 0, 16, 32 and 48.
        for (GLuint column = 0; column < 4; ++column)
            SetAttribute(2 + column, 4, sizeof(SolidInstance), column * 4 * sizeof(float), 1);
        SetAttribute(6, 4, sizeof(SolidInstance), offsetof(SolidInstance, color), 1);
        SetAttribute(7, 4, sizeof(SolidInstance), offsetof(SolidInstance, glow), 1);
    }
    // The place in this list is the index into sheetPrograms. Another order here would give other
    // looks to those who use it.
    constexpr const char* looks[] = {"#define PLAIN\n", "", "#define DRAWN\n", "#define OUTLINE\n", "#define MASK\n"};
    for (std::size_t i = 0; i < std::size(looks); ++i)
        sheetPrograms[i] = MakeProgram(Shaders::sheetVertex, Shaders::sheetFragment, looks[i]);
    glGenVertexArrays(1, &sheetArray);
    glBindVertexArray(sheetArray);
    glGenBuffers(1, &sheetVertices);
    glBindBuffer(GL_ARRAY_BUFFER, sheetVertices);
    SetAttribute(0, 3, sizeof(Picture::Vertex), 0);
    SetAttribute(1, 2, sizeof(Picture::Vertex), offsetof(Picture::Vertex, uv));
    SetAttribute(2, 4, sizeof(Picture::Vertex), offsetof(Picture::Vertex, color));
    glGenBuffers(1, &sheetIndexes);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, sheetIndexes);
    glGenTextures(1, &white);
    glBindTexture(GL_TEXTURE_2D, white);
    // Stands in where there is no texture, so that the same shaders can be used: multiplying by
    // white changes nothing.
    const std::uint32_t whitePixel = 0xFFFFFFFF;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &whitePixel);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    shine = MakeShine();
}

// For this picture alone.
void Window::Surface::Fill(GLenum target, const void* data, std::size_t bytes) {
    // Replaces the whole storage, so the card can finish earlier drawing with the old content
    // while this is written. It goes to the buffer bound to the target.
    glBufferData(target, static_cast<GLsizeiptr>(bytes), data, GL_STREAM_DRAW);
    ++statistics.uploads;
    statistics.uploadedBytes += static_cast<std::int64_t>(bytes);
}

// Of the texture that is bound. One that is shown once must not begin anew at its far edge.
static void SetRepeating(CardTexture& card, bool repeats) {
    // The card remembers its setting, so OpenGL is called only when it changes.
    if (std::exchange(card.repeats, repeats) != repeats)
        for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, side, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
}

// Gives the name on the card and brings its content up to date. When nothing has changed, the
// texture isn't bound, so callers bind it themselves.
GLuint Window::Surface::NameOf(const Texture* texture) {
    if (!texture || texture->Width() == 0)
        return white;
    if (!texture->backEndData)
        texture->backEndData = std::make_shared<CardTexture>();
    auto& card = *static_cast<CardTexture*>(texture->backEndData.get());
    if (card.isFilled && card.version == texture->Version())
        return card.name;
    // The changed rows lead from the version before to this one. A card at version 4 can take them
    // for 5, but for 6 it would miss a step and gets everything. The exchange stands first, so
    // that the card is marked as filled in either case.
    const bool hasRest = std::exchange(card.isFilled, true) && card.version + 1 == texture->Version();
    // Smaller copies made from the old content no longer fit; UseSurface makes them again.
    card.isSurface = false;
    card.version = texture->Version();
    if (texture->Drawn() && card.width == texture->Width() && card.height == texture->Height())
        return card.name; // into which is drawn
    card.width = texture->Width();
    card.height = texture->Height();
    const std::int64_t bytes = std::int64_t{4} * texture->Width() * texture->Height();
    // Adds only the difference. Growing from 256 by 256 to 512 by 512 adds 1048576 - 262144 =
    // 786432 bytes.
    CardTexture::allBytes += bytes - std::exchange(card.bytes, bytes);
    glBindTexture(GL_TEXTURE_2D, card.name);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    if (const Texture::Rows rows = texture->ChangedRows(); hasRest && rows.count < texture->Height()) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, rows.first, texture->Width(), rows.count, GL_RGBA, GL_UNSIGNED_BYTE,
                        &texture->Pixels().pixels[std::size_t{4} * texture->Width() * rows.first]);
        return card.name;
    }
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, texture->Width(), texture->Height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 texture->Pixels().pixels.data());
    // No smaller copies belong to this content, so the filter must not ask for them. UseSurface
    // sets another one when it has made them.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    SetRepeating(card, false);
    return card.name;
}

// What the picture shows is drawn before it.
void Window::Surface::DrawTextures(const Picture& picture) {
    for (const Picture::Solid& solid : picture.solids)
        if (solid.surface && solid.surface->Drawn())
            DrawTexture(*solid.surface);
    for (const Picture::Sheet& sheet : picture.sheets)
        if (sheet.texture && sheet.texture->Drawn())
            DrawTexture(*sheet.texture);
}

// Does nothing if the card is up to date. Otherwise it draws the texture's picture, and through
// DrawTextures those inside it.
void Window::Surface::DrawTexture(const Texture& texture) {
    auto* card = static_cast<CardTexture*>(texture.backEndData.get());
    if (card && card->isFilled && card->version == texture.Version())
        return;
    // Cameras take picture after picture, also of what stands still.
    PictureSum sum;
    sum.Add(&texture);
    sum.Add(static_cast<const RenderTexture&>(texture).samples);
    // The same picture with the same samples is on the card already. Only the version is noted, so
    // that the next call can return sooner.
    if (card && card->isFilled && card->drawn == sum.Value()) {
        card->version = texture.Version();
        return;
    }
    ++statistics.texturesDrawn;
    const int width = texture.Width(), height = texture.Height();
    // Judged before NameOf, which writes the new size into the card. Only if this surface drew the
    // last picture at this size can the unchanged part stay.
    const bool isKept = card && card->drawnBy == this && card->width == width && card->height == height;
    Rect changed = isKept ? changes.TakeChanged(texture) : Rect();
    // Nothing usable was kept, or no place was named, so all of it is drawn.
    if (changed.width <= 0)
        changed = DrawnChanges::Everywhere;
    const GLuint name = NameOf(&texture);
    const Picture& picture = *texture.Drawn();
    // Before fineness and the rough target are set, because the inner textures use the same ones
    // and would overwrite them.
    DrawTextures(picture);
    // With several samples it is drawn twice as wide and high, and the copy blends four pixels
    // into one.
    fineness = static_cast<const RenderTexture&>(texture).samples > 1 ? 2 : 1;
    // Only grows, since textures of many sizes share it. If it has 512 by 256 and 256 by 512 is
    // needed, it becomes 512 by 512.
    if (rough.width < width * fineness || rough.height < height * fineness)
        Size(rough, std::max(rough.width, width * fineness), std::max(rough.height, height * fineness));
    glBindFramebuffer(GL_FRAMEBUFFER, rough.name);
    const auto pixel = [](float share, int size) {
        return static_cast<int>(share * static_cast<float>(size));
    };
    // Rounded outwards, so that no pixel touched in part is missed. From 0.25 to 0.5 of 100 pixels
    // is 25 to 51.
    const int left = pixel(changed.x, width), right = std::min(pixel(changed.Max().x, width) + 1, width);
    const int bottom = pixel(changed.y, height), top = std::min(pixel(changed.Max().y, height) + 1, height);
    glEnable(GL_SCISSOR_TEST);
    glScissor(left * fineness, bottom * fineness, (right - left) * fineness, (top - bottom) * fineness);
    isRough = false;
    DrawPicture(picture, width, height, picture.background.a);
    isRough = true;
    glDisable(GL_SCISSOR_TEST);
    if (!fine)
        glGenFramebuffers(1, &fine);
    // Only the drawing side is replaced; the rough target stays bound as the one the copy reads.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, fine);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
    // Textures have their first row at the top.
    glBlitFramebuffer(left * fineness, bottom * fineness, right * fineness, top * fineness, left, height - bottom,
                      right, height - top, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    // The main picture is drawn with the same field and has no finer target.
    fineness = 1;
    // Fetched again, as NameOf may have made it only now.
    card = static_cast<CardTexture*>(texture.backEndData.get());
    card->drawn = sum.Value();
    card->drawnBy = this;
}

void Window::Surface::UseSurface(const Texture& texture, bool repeats) {
    glBindTexture(GL_TEXTURE_2D, NameOf(&texture));
    // An empty texture got the white pixel from NameOf and has no card of its own.
    auto* card = static_cast<CardTexture*>(texture.backEndData.get());
    if (!card)
        return;
    constexpr GLenum textureMaxAnisotropy = 0x84FE; // cards that can't do it ignore it
    if (const int wanted = isSoftware ? 1 : Display::Current().anisotropy;
        std::exchange(card->anisotropy, wanted) != wanted)
        glTexParameterf(GL_TEXTURE_2D, textureMaxAnisotropy, static_cast<float>(wanted));
    SetRepeating(*card, repeats);
    // The smaller copies last until NameOf uploads or passes on a new version, so they aren't made
    // for each picture.
    if (card->isSurface)
        return;
    card->isSurface = true;
    glGenerateMipmap(GL_TEXTURE_2D);
    // Takes the one copy that fits best and blends within it, which is cheaper than blending two.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
}

} // namespace Engine
