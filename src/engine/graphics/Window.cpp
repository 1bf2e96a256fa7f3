#include "engine/graphics/Window.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/graphics/Meshes.h"
#include "engine/graphics/Texture.h"
#include "engine/input/SystemInput.h"

#define GL_GLEXT_PROTOTYPES
#include <SDL.h>
#include <SDL_opengl.h>
#include <png.h>

#include <cstdlib>
#include <cstring>

namespace Engine {

namespace {

constexpr const char* solidVertexShader = R"(#version 330 core
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in mat4 place;
layout(location = 6) in vec4 color;
uniform mat4 view;
uniform vec3 eye;
uniform float nearer;
out vec3 worldNormal;
out vec3 worldPosition;
out vec4 ownColor;
void main() {
    vec4 world = place * vec4(position, 1);
    world.xyz += normalize(eye - world.xyz) * nearer;
    worldPosition = world.xyz;
    worldNormal = mat3(place) * (normal / vec3(dot(place[0], place[0]), dot(place[1], place[1]), dot(place[2], place[2])));
    ownColor = color;
    gl_Position = view * world;
})";

constexpr const char* solidFragmentShader = R"(#version 330 core
in vec3 worldNormal;
in vec3 worldPosition;
in vec4 ownColor;
uniform vec3 toLight;
uniform vec3 eye;
uniform vec4 background;
uniform bool isFlat;
out vec4 result;
void main() {
    if (isFlat) {
        result = ownColor;
        return;
    }
    vec3 normal = normalize(worldNormal);
    float sun = max(dot(normal, toLight), 0.0);
    float sky = 0.5 + 0.5 * normal.y;
    vec3 lit = ownColor.rgb * (0.28 + 0.22 * sky + 0.6 * sun);
    float haze = clamp((length(worldPosition - eye) - 60.0) / 300.0, 0.0, 0.6);
    result = vec4(mix(lit, background.rgb, haze), ownColor.a);
})";

constexpr const char* flatVertexShader = R"(#version 330 core
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform mat4 view;
out vec2 texturePoint;
out vec4 ownColor;
void main() {
    texturePoint = uv;
    ownColor = color;
    gl_Position = view * vec4(position, 1);
})";

// The interface. Textures have their first row at the top.
constexpr const char* sheetFragmentShader = R"(#version 330 core
in vec2 texturePoint;
in vec4 ownColor;
uniform sampler2D image;
uniform bool isMask;
out vec4 result;
void main() {
    result = ownColor * texture(image, vec2(texturePoint.x, 1.0 - texturePoint.y));
    if (isMask && result.a < 0.01)
        discard;
})";

struct SolidInstance {
    Matrix4 place;
    Color color;
};

GLuint MakeProgram(const char* vertexText, const char* fragmentText) {
    const GLuint program = glCreateProgram();
    for (const auto& [kind, text] : {std::pair{GL_VERTEX_SHADER, vertexText}, {GL_FRAGMENT_SHADER, fragmentText}}) {
        const GLuint shader = glCreateShader(static_cast<GLenum>(kind));
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        GLint isGood = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &isGood);
        if (!isGood) {
            char reason[1000] = {};
            glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
            Log::Error("A shader can't be compiled: {0}", static_cast<const char*>(reason));
        }
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    return program;
}

void SetAttribute(GLuint index, int count, std::size_t stride, std::size_t offset, GLuint divisor = 0) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, count, GL_FLOAT, GL_FALSE, static_cast<GLsizei>(stride),
                          reinterpret_cast<const void*>(offset));
    glVertexAttribDivisor(index, divisor);
}

constexpr int ShapeCount = 5;

} // namespace

struct Window::Surface {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    int width = 0, height = 0;
    bool isHidden = false;

    struct ShapeBuffers {
        GLuint array = 0, vertices = 0, triangles = 0, instances = 0;
        GLsizei count = 0;
        std::vector<SolidInstance> drawn;
    };
    ShapeBuffers shapes[ShapeCount];
    GLuint solidProgram = 0;
    GLuint sheetProgram = 0, sheetArray = 0, sheetVertices = 0, sheetIndexes = 0, white = 0;
    GLuint target = 0, targetColor = 0, targetDepth = 0;

    bool Create(const char* title, int wantedWidth, int wantedHeight, bool hidden);
    void MakeTarget();
    void MakeBuffers();
    void DrawSolids(const Picture& picture);
    void DrawSilhouettes(const Picture& picture);
    void DrawFigures(const Picture& picture);
    void DrawShapes(const std::vector<Picture::Solid>& solids, bool isFlat = false, float nearer = 0);
    void DrawLines(const Picture& picture);
    GLuint NameOf(const Texture* texture);
    void DrawSheets(const Picture& picture, const Matrix4& pixels);
    ~Surface();
};

bool Window::Surface::Create(const char* title, int wantedWidth, int wantedHeight, bool hidden) {
    isHidden = hidden;
    width = wantedWidth;
    height = wantedHeight;
    if (hidden)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        Log::Warning("No picture: {0}", SDL_GetError());
        return false;
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    const Uint32 flags = SDL_WINDOW_OPENGL | (hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE);
    window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) {
        Log::Warning("No picture: {0}", SDL_GetError());
        return false;
    }
    SDL_GL_SetSwapInterval(hidden ? 0 : 1);
    if (!hidden && SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
        Log::Warning("No gamepads: {0}", SDL_GetError());
    MakeBuffers();
    if (hidden)
        MakeTarget();
    return true;
}

Window::Surface::~Surface() {
    if (context)
        SDL_GL_DeleteContext(context);
    if (window)
        SDL_DestroyWindow(window);
    if (SDL_WasInit(SDL_INIT_GAMECONTROLLER))
        SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::Surface::MakeTarget() {
    glGenFramebuffers(1, &target);
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glGenRenderbuffers(1, &targetColor);
    glBindRenderbuffer(GL_RENDERBUFFER, targetColor);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, 0, GL_RGBA8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, targetColor);
    glGenRenderbuffers(1, &targetDepth);
    glBindRenderbuffer(GL_RENDERBUFFER, targetDepth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, targetDepth);
}

void Window::Surface::MakeBuffers() {
    solidProgram = MakeProgram(solidVertexShader, solidFragmentShader);
    for (int i = 0; i < ShapeCount; ++i) {
        const Mesh mesh = MakeShape(static_cast<Shape>(i));
        ShapeBuffers& shape = shapes[i];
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
        glGenBuffers(1, &shape.instances);
        glBindBuffer(GL_ARRAY_BUFFER, shape.instances);
        for (GLuint column = 0; column < 4; ++column)
            SetAttribute(2 + column, 4, sizeof(SolidInstance), column * 4 * sizeof(float), 1);
        SetAttribute(6, 4, sizeof(SolidInstance), sizeof(Matrix4), 1);
    }
    sheetProgram = MakeProgram(flatVertexShader, sheetFragmentShader);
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
    const std::uint32_t whitePixel = 0xFFFFFFFF;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &whitePixel);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
}

void Window::Surface::DrawSolids(const Picture& picture) {
    glUseProgram(solidProgram);
    glUniformMatrix4fv(glGetUniformLocation(solidProgram, "view"), 1, GL_FALSE, picture.view.m);
    const Vector3 toLight = -picture.lightDirection.Normalized();
    glUniform3f(glGetUniformLocation(solidProgram, "toLight"), toLight.x, toLight.y, toLight.z);
    glUniform3f(glGetUniformLocation(solidProgram, "eye"), picture.eye.x, picture.eye.y, picture.eye.z);
    glUniform4fv(glGetUniformLocation(solidProgram, "background"), 1, &picture.background.r);
    DrawShapes(picture.solids);
    DrawSilhouettes(picture);
    DrawFigures(picture);
}

// They are compared with the solids alone, so that no figure hides its own parts. One that only just sinks into the
// ground doesn't count as hidden.
void Window::Surface::DrawSilhouettes(const Picture& picture) {
    constexpr float sunk = 0.5f;
    if (picture.silhouettes.empty())
        return;
    glDepthFunc(GL_GREATER);
    glDepthMask(GL_FALSE);
    // Parts that overlap count once.
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_EQUAL, 0, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    DrawShapes(picture.silhouettes, true, sunk);
    glDisable(GL_STENCIL_TEST);
    glClear(GL_STENCIL_BUFFER_BIT);
    glDepthMask(GL_TRUE);
    glDepthFunc(GL_LESS);
}

// What is seen through a figure is what lies behind the whole of it.
void Window::Surface::DrawFigures(const Picture& picture) {
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    DrawShapes(picture.figures);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_ALWAYS, 1, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    DrawShapes(picture.figures);
    glDepthFunc(GL_LESS);
    // A line runs around the whole figure, not around each of its parts.
    glStencilFunc(GL_EQUAL, 0, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    DrawShapes(picture.outlines, true);
    glDisable(GL_STENCIL_TEST);
    glClear(GL_STENCIL_BUFFER_BIT);
}

void Window::Surface::DrawShapes(const std::vector<Picture::Solid>& solids, bool isFlat, float nearer) {
    if (solids.empty())
        return;
    glUniform1i(glGetUniformLocation(solidProgram, "isFlat"), isFlat);
    glUniform1f(glGetUniformLocation(solidProgram, "nearer"), nearer);
    for (ShapeBuffers& shape : shapes)
        shape.drawn.clear();
    for (const Picture::Solid& solid : solids)
        shapes[static_cast<int>(solid.shape)].drawn.push_back({solid.place, solid.color});
    for (ShapeBuffers& shape : shapes) {
        if (shape.drawn.empty())
            continue;
        glBindVertexArray(shape.array);
        glBindBuffer(GL_ARRAY_BUFFER, shape.instances);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(shape.drawn.size() * sizeof(SolidInstance)),
                     shape.drawn.data(), GL_STREAM_DRAW);
        glDrawElementsInstanced(GL_TRIANGLES, shape.count, GL_UNSIGNED_SHORT, nullptr,
                                static_cast<GLsizei>(shape.drawn.size()));
    }
}

void Window::Surface::DrawLines(const Picture& picture) {
    std::vector<Picture::Vertex> ends;
    for (const Picture::Line& line : picture.lines)
        for (const Vector3& end : {line.from, line.to})
            ends.push_back({end, line.color, {}});
    if (ends.empty())
        return;
    glUseProgram(sheetProgram);
    glUniformMatrix4fv(glGetUniformLocation(sheetProgram, "view"), 1, GL_FALSE, picture.view.m);
    glUniform1i(glGetUniformLocation(sheetProgram, "isMask"), 0);
    glBindTexture(GL_TEXTURE_2D, white);
    glBindVertexArray(sheetArray);
    glBindBuffer(GL_ARRAY_BUFFER, sheetVertices);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(ends.size() * sizeof(Picture::Vertex)), ends.data(),
                 GL_STREAM_DRAW);
    glDrawArrays(GL_LINES, 0, static_cast<GLsizei>(ends.size()));
}

namespace {

// A texture's copy on the graphics card; it goes with the texture.
struct CardTexture {
    CardTexture() { glGenTextures(1, &name); }
    ~CardTexture() {
        if (SDL_GL_GetCurrentContext())
            glDeleteTextures(1, &name);
    }

    GLuint name = 0;
    std::uint32_t version = 0;
    bool isFilled = false;
};

} // namespace

GLuint Window::Surface::NameOf(const Texture* texture) {
    if (!texture || texture->Width() == 0)
        return white;
    if (!texture->backEndData)
        texture->backEndData = std::make_shared<CardTexture>();
    auto& card = *static_cast<CardTexture*>(texture->backEndData.get());
    if (card.isFilled && card.version == texture->Version())
        return card.name;
    card.isFilled = true;
    card.version = texture->Version();
    glBindTexture(GL_TEXTURE_2D, card.name);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, texture->Width(), texture->Height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 texture->Pixels().pixels.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    return card.name;
}

// Masks count in the stencil how many of them cover a pixel.
void Window::Surface::DrawSheets(const Picture& picture, const Matrix4& pixels) {
    if (picture.sheets.empty())
        return;
    glUseProgram(sheetProgram);
    glBindVertexArray(sheetArray);
    glBindBuffer(GL_ARRAY_BUFFER, sheetVertices);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(picture.vertices.size() * sizeof(Picture::Vertex)),
                 picture.vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(picture.indexes.size() * sizeof(std::uint32_t)),
                 picture.indexes.data(), GL_STREAM_DRAW);
    glEnable(GL_SCISSOR_TEST);
    glEnable(GL_STENCIL_TEST);
    glDepthMask(GL_FALSE);
    const GLint view = glGetUniformLocation(sheetProgram, "view"),
                isMask = glGetUniformLocation(sheetProgram, "isMask");
    for (const Picture::Sheet& sheet : picture.sheets) {
        const bool shows = sheet.use == Picture::Sheet::Use::Show;
        (sheet.isInWorld ? glEnable : glDisable)(GL_DEPTH_TEST);
        glScissor(static_cast<GLint>(sheet.clip.x), static_cast<GLint>(sheet.clip.y),
                  static_cast<GLsizei>(sheet.clip.width + 0.5f), static_cast<GLsizei>(sheet.clip.height + 0.5f));
        glUniformMatrix4fv(view, 1, GL_FALSE, (sheet.isInWorld ? picture.view : pixels).m);
        glUniform1i(isMask, !shows);
        glColorMask(shows, shows, shows, shows);
        const bool ends = sheet.use == Picture::Sheet::Use::EndMask;
        glStencilFunc(GL_EQUAL, sheet.maskDepth + (ends ? 1 : 0), 0xFF);
        glStencilOp(GL_KEEP, GL_KEEP, shows ? GL_KEEP : ends ? GL_DECR : GL_INCR);
        glBindTexture(GL_TEXTURE_2D, NameOf(sheet.texture));
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(sheet.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(std::size_t{sheet.firstIndex} * sizeof(std::uint32_t)));
    }
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glDisable(GL_STENCIL_TEST);
    glDisable(GL_SCISSOR_TEST);
}

Window::Window(std::unique_ptr<Surface> surface) : _surface(std::move(surface)) {}

Window::~Window() = default;

std::unique_ptr<Window> Window::Open(const std::string& title, int width, int height) {
    auto surface = std::make_unique<Surface>();
    return surface->Create(title.c_str(), width, height, false)
               ? std::unique_ptr<Window>(new Window(std::move(surface)))
               : nullptr;
}

std::unique_ptr<Window> Window::OpenHidden(int width, int height) {
    auto surface = std::make_unique<Surface>();
    return surface->Create("", width, height, true) ? std::unique_ptr<Window>(new Window(std::move(surface))) : nullptr;
}

int Window::Width() const {
    return _surface->width;
}

int Window::Height() const {
    return _surface->height;
}

void Window::Draw(const Picture& picture) {
    Surface& surface = *_surface;
    glViewport(0, 0, surface.width, surface.height);
    const Color& background = picture.background;
    glClearColor(background.r, background.g, background.b, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    // The picture itself stays opaque.
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    surface.DrawSolids(picture);
    surface.DrawLines(picture);

    const float width = static_cast<float>(surface.width), height = static_cast<float>(surface.height);
    surface.DrawSheets(picture, {{2 / width, 0, 0, 0, 0, 2 / height, 0, 0, 0, 0, 0, 0, -1, -1, 0, 1}});
    if (!surface.isHidden)
        SDL_GL_SwapWindow(surface.window);
}

Image Window::Read() const {
    Image image{_surface->width, _surface->height, {}};
    const std::size_t row = static_cast<std::size_t>(image.width) * 4;
    std::vector<std::uint8_t> bottomUp(row * static_cast<std::size_t>(image.height));
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, bottomUp.data());
    image.pixels.resize(bottomUp.size());
    for (std::size_t y = 0; y < static_cast<std::size_t>(image.height); ++y)
        std::memcpy(&image.pixels[y * row], &bottomUp[(static_cast<std::size_t>(image.height) - 1 - y) * row], row);
    return image;
}

bool Window::HandleSystemEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (event.type == SDL_QUIT)
            return false;
        if (event.type == SDL_WINDOWEVENT) {
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
                SDL_GL_GetDrawableSize(_surface->window, &_surface->width, &_surface->height);
            Device::Info().screenWidth = _surface->width;
            Device::Info().screenHeight = _surface->height;
        } else {
            SystemInput::Tell(event, _surface->width, _surface->height);
        }
    }
    SystemInput::Vibrate();
    SystemInput::ShowCursor(*_surface->window);
    SystemInput::ShowTextInput(_surface->height);
    return true;
}

bool WritePng(const Image& image, const std::string& file) {
    png_image header = {};
    header.version = PNG_IMAGE_VERSION;
    header.width = static_cast<png_uint_32>(image.width);
    header.height = static_cast<png_uint_32>(image.height);
    header.format = PNG_FORMAT_RGBA;
    if (png_image_write_to_file(&header, file.c_str(), 0, image.pixels.data(), 0, nullptr))
        return true;
    Log::Error("{0} can't be written: {1}", file, static_cast<const char*>(header.message));
    return false;
}

} // namespace Engine
