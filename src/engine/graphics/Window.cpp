#include "engine/graphics/Window.h"

#include "engine/base/Log.h"
#include "engine/graphics/FontAtlas.h"
#include "engine/graphics/Meshes.h"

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
out vec3 worldNormal;
out vec3 worldPosition;
out vec4 ownColor;
void main() {
    vec4 world = place * vec4(position, 1);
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
out vec4 result;
void main() {
    vec3 normal = normalize(worldNormal);
    float sun = max(dot(normal, toLight), 0.0);
    float sky = 0.5 + 0.5 * normal.y;
    vec3 lit = ownColor.rgb * (0.28 + 0.22 * sky + 0.6 * sun);
    float haze = clamp((length(worldPosition - eye) - 60.0) / 300.0, 0.0, 0.6);
    result = vec4(mix(lit, background.rgb, haze), ownColor.a);
})";

constexpr const char* flatVertexShader = R"(#version 330 core
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 letter;
layout(location = 2) in vec4 color;
uniform mat4 view;
out vec2 letterPoint;
out vec4 ownColor;
void main() {
    letterPoint = letter;
    ownColor = color;
    gl_Position = view * vec4(position, 1);
})";

// Lines and bars carry a negative letter point and are filled whole.
constexpr const char* flatFragmentShader = R"(#version 330 core
in vec2 letterPoint;
in vec4 ownColor;
uniform sampler2D letters;
out vec4 result;
void main() {
    float cover = letterPoint.x < 0.0 ? 1.0 : texture(letters, letterPoint).r;
    result = vec4(ownColor.rgb, ownColor.a * cover);
})";

struct SolidInstance {
    Matrix4 place;
    Color color;
};

struct FlatVertex {
    Vector3 position;
    Vector2 letter;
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
    GLuint solidProgram = 0, flatProgram = 0, flatArray = 0, flatVertices = 0, letters = 0;
    GLuint target = 0, targetColor = 0, targetDepth = 0;
    FontAtlas font;
    std::vector<FlatVertex> flat;

    bool Create(const char* title, int wantedWidth, int wantedHeight, bool hidden);
    void MakeTarget();
    void MakeBuffers();
    void DrawSolids(const Picture& picture);
    void DrawFlat(const Matrix4& view, GLenum kind);
    void AddBar(const Vector2& position, const Vector2& size, const Color& color);
    void AddText(const Picture::Text& text);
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
    const Uint32 flags = SDL_WINDOW_OPENGL | (hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE);
    window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) {
        Log::Warning("No picture: {0}", SDL_GetError());
        return false;
    }
    SDL_GL_SetSwapInterval(hidden ? 0 : 1);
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
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, targetDepth);
}

void Window::Surface::MakeBuffers() {
    solidProgram = MakeProgram(solidVertexShader, solidFragmentShader);
    flatProgram = MakeProgram(flatVertexShader, flatFragmentShader);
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
    glGenVertexArrays(1, &flatArray);
    glBindVertexArray(flatArray);
    glGenBuffers(1, &flatVertices);
    glBindBuffer(GL_ARRAY_BUFFER, flatVertices);
    SetAttribute(0, 3, sizeof(FlatVertex), 0);
    SetAttribute(1, 2, sizeof(FlatVertex), offsetof(FlatVertex, letter));
    SetAttribute(2, 4, sizeof(FlatVertex), offsetof(FlatVertex, color));

    if (!font.Load(32))
        return;
    glGenTextures(1, &letters);
    glBindTexture(GL_TEXTURE_2D, letters);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, font.Width(), font.Height(), 0, GL_RED, GL_UNSIGNED_BYTE,
                 font.Pixels().data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
}

void Window::Surface::DrawSolids(const Picture& picture) {
    glUseProgram(solidProgram);
    glUniformMatrix4fv(glGetUniformLocation(solidProgram, "view"), 1, GL_FALSE, picture.view.m);
    const Vector3 toLight = -picture.lightDirection.Normalized();
    glUniform3f(glGetUniformLocation(solidProgram, "toLight"), toLight.x, toLight.y, toLight.z);
    glUniform3f(glGetUniformLocation(solidProgram, "eye"), picture.eye.x, picture.eye.y, picture.eye.z);
    glUniform4fv(glGetUniformLocation(solidProgram, "background"), 1, &picture.background.r);
    for (ShapeBuffers& shape : shapes)
        shape.drawn.clear();
    for (const Picture::Solid& solid : picture.solids)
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

void Window::Surface::DrawFlat(const Matrix4& view, GLenum kind) {
    if (!flat.empty()) {
        glUseProgram(flatProgram);
        glUniformMatrix4fv(glGetUniformLocation(flatProgram, "view"), 1, GL_FALSE, view.m);
        glBindTexture(GL_TEXTURE_2D, letters);
        glBindVertexArray(flatArray);
        glBindBuffer(GL_ARRAY_BUFFER, flatVertices);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(flat.size() * sizeof(FlatVertex)), flat.data(),
                     GL_STREAM_DRAW);
        glDrawArrays(kind, 0, static_cast<GLsizei>(flat.size()));
    }
    flat.clear();
}

void Window::Surface::AddBar(const Vector2& position, const Vector2& size, const Color& color) {
    const float right = position.x + size.x, bottom = position.y + size.y;
    for (const Vector2& corner : {position, Vector2{right, position.y}, Vector2{position.x, bottom},
                                  Vector2{right, position.y}, Vector2{right, bottom}, Vector2{position.x, bottom}})
        flat.push_back({{corner.x, corner.y, 0}, {-1, -1}, color});
}

void Window::Surface::AddText(const Picture::Text& text) {
    if (!letters)
        return;
    const float scale = text.size / font.LineHeight();
    float width = 0;
    for (std::size_t at = 0; at < text.text.size();)
        if (const auto* glyph = font.Find(NextLetter(text.text, at)))
            width += glyph->advance * scale;
    float pen = text.position.x - (text.isCentred ? width / 2 : 0);
    const float base = text.position.y + font.Ascent() * scale;
    for (std::size_t at = 0; at < text.text.size();) {
        const auto* glyph = font.Find(NextLetter(text.text, at));
        if (!glyph)
            continue;
        const float left = pen + glyph->offsetX * scale, top = base + glyph->offsetY * scale;
        const float imageWidth = static_cast<float>(font.Width()), imageHeight = static_cast<float>(font.Height());
        for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 0}, {1, 1}, {0, 1}}) {
            const float u = glyph->left + static_cast<float>(x) * glyph->width;
            const float v = glyph->top + static_cast<float>(y) * glyph->height;
            flat.push_back({{left + static_cast<float>(x) * glyph->width * scale,
                             top + static_cast<float>(y) * glyph->height * scale, 0},
                            {u / imageWidth, v / imageHeight},
                            text.color});
        }
        pen += glyph->advance * scale;
    }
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
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    surface.DrawSolids(picture);
    for (const Picture::Line& line : picture.lines)
        for (const Vector3& end : {line.from, line.to})
            surface.flat.push_back({end, {-1, -1}, line.color});
    surface.DrawFlat(picture.view, GL_LINES);

    glDisable(GL_DEPTH_TEST);
    for (const Picture::Bar& bar : picture.bars)
        surface.AddBar(bar.position, bar.size, bar.color);
    for (const Picture::Text& text : picture.texts)
        surface.AddText(text);
    const float width = static_cast<float>(surface.width), height = static_cast<float>(surface.height);
    surface.DrawFlat({{2 / width, 0, 0, 0, 0, -2 / height, 0, 0, 0, 0, 1, 0, -1, 1, 0, 1}}, GL_TRIANGLES);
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
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
            SDL_GL_GetDrawableSize(_surface->window, &_surface->width, &_surface->height);
    }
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
