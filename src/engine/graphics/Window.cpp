#include "engine/graphics/Window.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Meshes.h"
#include "engine/graphics/Profiler.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/Texture.h"
#include "engine/input/SystemInput.h"
#include "engine/world/Application.h"
#include "engine/world/World.h"

#define GL_GLEXT_PROTOTYPES
#include <SDL.h>
#include <SDL_opengl.h>
#include <png.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <span>
#include <string_view>
#include <utility>

namespace Engine {

namespace {

struct SolidInstance {
    Matrix4 place;
    Color color, glow;
};

// How solids are drawn.
struct Manner {
    bool isFlat = false;     // in their colour alone
    bool isFigure = false;   // stands out by its edges
    bool isShadow = false;   // as far as they throw one
    bool onlyClear = false;  // those that can be seen through
    bool onlyOpaque = false; // the others
    bool mixesLight = false; // what can be seen through lets light through, not colours
    bool isSoft = false;     // without an edge where they meet solids
    bool isOpened = false;   // as the picture says
    float nearer = 0;        // metres towards the eye
};

// Leaves out what lies beside a view, which is most of a level.
class ViewBorder {
public:
    explicit ViewBorder(const Matrix4& view) : _ahead(view.m[3], view.m[7], view.m[11]), _start(view.m[15]) {
        const auto row = [&](int i) {
            return Vector3(view.m[i], view.m[4 + i], view.m[8 + i]);
        };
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
        const float reach = (Vector3(m[0], m[1], m[2]) + Vector3(m[8], m[9], m[10])).Magnitude() / 2 +
                            Vector3(m[4], m[5], m[6]).Magnitude() + 0.5f;
        return std::ranges::all_of(
            _sides, [&](const Side& side) { return Vector3::Dot(side.inward, middle) + side.offset > -reach; });
    }

    // No wider than a few pixels.
    bool IsSmall(const Matrix4& place) const {
        constexpr float share = 0.011f;
        const float* m = place.m;
        const float distance = Vector3::Dot(_ahead, {m[12], m[13], m[14]}) + _start;
        return Vector3(m[0], m[1], m[2]).SqrMagnitude() < distance * distance * (share * share);
    }

private:
    struct Side {
        Vector3 inward;
        float offset;
    };
    Side _sides[4];
    Vector3 _ahead;
    float _start;
};

// Only what stands between the eye and the place, and higher than its bottom, needs the shader that looks closer.
bool MayReach(const Picture::Opening& opening, const Matrix4& place, const Vector3& eye) {
    if (opening.width <= 0)
        return false;
    const float* m = place.m;
    const Vector3 middle = {m[12], m[13], m[14]};
    const Vector3 toEye = Vector3(eye.x - opening.place.x, 0, eye.z - opening.place.z).Normalized();
    const auto reach = [&](const Vector3& way) {
        return std::abs(Vector3::Dot(way, {m[0], m[1], m[2]})) + std::abs(Vector3::Dot(way, {m[4], m[5], m[6]})) +
               std::abs(Vector3::Dot(way, {m[8], m[9], m[10]}));
    };
    return middle.y + reach(Vector3::Up()) > opening.bottom &&
           Vector3::Dot(middle - opening.place, toEye) + reach(toEye) > 0;
}

GLuint MakeProgram(const char* vertexText, const char* fragmentText, const char* kindText = "") {
    const GLuint program = glCreateProgram();
    for (const auto& [kind, text] : {std::pair{GL_VERTEX_SHADER, vertexText}, {GL_FRAGMENT_SHADER, fragmentText}}) {
        const GLuint shader = glCreateShader(static_cast<GLenum>(kind));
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

// A round light that fades towards its edge.
GLuint MakeShine() {
    constexpr int side = 32;
    std::uint8_t pixels[side * side];
    for (int i = 0; i < side * side; ++i) {
        const float x = (static_cast<float>(i % side) + 0.5f) * 2 / side - 1;
        const float y = (static_cast<float>(i / side) + 0.5f) * 2 / side - 1;
        const float share = std::max(0.0f, 1 - std::sqrt(x * x + y * y));
        pixels[i] = static_cast<std::uint8_t>(255 * share * share);
    }
    GLuint name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RED, side, side, 0, GL_RED, GL_UNSIGNED_BYTE, pixels);
    const GLint swizzle[] = {GL_ONE, GL_ONE, GL_ONE, GL_RED};
    glTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_RGBA, swizzle);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    return name;
}

constexpr int ShapeCount = 5;

} // namespace

struct Window::Surface {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    int width = 0, height = 0;
    bool isHidden = false;
    bool isSoftware = false;
    bool isPutAway = false;

    struct ShapeBuffers {
        GLuint array = 0, vertices = 0, triangles = 0, instances = 0;
        GLsizei count = 0;
    };
    // What is drawn with one call.
    struct Batch {
        Shape shape;
        const Texture* surface;
        float surfaceSize;
        bool isClear, isOpened;
        std::vector<SolidInstance> drawn;
    };
    ShapeBuffers shapes[2][ShapeCount]; // with few corners, and with many
    std::vector<Batch> batches;
    GLuint flatProgram = 0;
    GLuint litPrograms[2][2] = {}; // without and with shadows, then without and with a surface
    GLuint softPrograms[2] = {};   // the same for clouds
    GLuint openPrograms[2] = {};   // the same for what has an opening
    Picture::Opening opening;      // of what is being drawn, and the eye before it
    Vector3 eye;
    GLuint depths = 0; // a copy, for the clouds
    int depthsWidth = 0, depthsHeight = 0;
    bool hasShadows = true;
    Matrix4 view;                                                 // of what is being drawn
    GLuint screenProgram = 0, screenArray = 0, screenTexture = 0; // made when they are first needed
    Display::Effects effects;
    GLuint sheetProgram = 0, sheetArray = 0, sheetVertices = 0, sheetIndexes = 0, white = 0;
    // Where something is drawn.
    struct Target {
        GLuint name = 0, color = 0, depth = 0;
        int width = 0, height = 0;
    };
    Target main;
    Target coarse;          // smaller than what is shown: the world with fewer pixels
    Target rough;           // larger than the textures that are made of it, so that edges become smooth
    Target blurred;         // what lies behind a dialog, as long as nothing there changes
    std::size_t behind = 0; // tells it from others
    bool isBlurredKept = false;
    GLuint fine = 0;
    int fineness = 1;    // pixels for each that is shown, in a row
    bool isRough = true; // what is small may be drawn with fewer corners
    GLuint shadowTarget = 0, shadows = 0, shine = 0;
    int shadowPixels = 0;
    // As the system shows the window now.
    DisplayMode windowSize;
    bool isFullscreen = false;
    int vSyncCount = 1;
    RenderStatistics statistics; // of the picture that is being drawn

    bool Create(const char* title, int wantedWidth, int wantedHeight, bool hidden);
    static void Size(Target& target, int width, int height);
    void MakeShadows();
    void SizeShadows(int pixels);
    void FollowDisplay();
    void MakeBuffers();
    void DrawTextures(const Picture& picture);
    void DrawTexture(const Texture& texture);
    void DrawShadows(const Picture& picture);
    void TellLight(const Picture& picture, GLuint program);
    void DrawSolids(const Picture& picture, int wide, int high);
    void CopyDepths(int wide, int high);
    void DrawSilhouettes(const Picture& picture);
    void DrawFigures(const Picture& picture);
    void DrawShapes(const std::vector<Picture::Solid>& solids, const Manner& manner = {});
    void Add(const Picture::Solid& solid, bool isOpened);
    void Fill(GLenum target, const void* data, std::size_t bytes);
    void CountCall(std::size_t corners, std::size_t copies = 1);
    void DrawShine(const Picture& picture);
    void DrawLines(const Picture& picture);
    void DrawInWorld(const Picture& picture, GLenum kind, GLuint texture, const std::vector<Picture::Vertex>& corners);
    GLuint NameOf(const Texture* texture);
    void UseSurface(const Texture& texture, bool repeats);
    void DrawSheets(const Picture& picture, int wide, int high);
    std::size_t CountStill(const Picture& picture);
    void CopyColors(const Target& from, const Target& to) const;
    void BeginSheets() const;
    static void EndSheets();
    void DrawEffects(const Matrix4& view, const Display::Effects& effects);
    void DrawWorld(const Picture& picture, int wide, int high, float opacity);
    void DrawCoarseWorld(const Picture& picture, float share);
    void DrawPicture(const Picture& picture, int wide, int high, float opacity, float worldShare = 1);
    void Show();
    ~Surface();
};

namespace {

const char* TextOf(GLenum name) {
    const auto* text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}

// What is known once there is a way to draw.
void TellDevice(SDL_Window* window) {
    DeviceInfo& device = Device::Info();
    device.graphicsVendor = TextOf(GL_VENDOR);
    device.graphicsName = TextOf(GL_RENDERER);
    device.graphicsVersion = TextOf(GL_VERSION);
    Display& display = Display::Current();
    const int screen = std::max(SDL_GetWindowDisplayIndex(window), 0);
    if (SDL_GetDisplayDPI(screen, nullptr, &device.screenDpi, nullptr) != 0)
        device.screenDpi = 0;
    for (int i = 0; i < SDL_GetNumDisplayModes(screen); ++i)
        if (SDL_DisplayMode mode; SDL_GetDisplayMode(screen, i, &mode) == 0)
            display.modes.push_back({mode.w, mode.h, mode.refresh_rate});
    if (SDL_DisplayMode now; SDL_GetCurrentDisplayMode(screen, &now) == 0 && now.refresh_rate > 0)
        display.refreshRate = now.refresh_rate;
}

} // namespace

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
    MakeShadows();
    Size(main, width, height);
    // Its filter for what is seen from the side reads without a limit: one picture could take minutes.
    isSoftware = Device::IsSoftwareRenderer(TextOf(GL_RENDERER));
    if (!hidden)
        TellDevice(window);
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

// Windows are drawn there, too: not every system's own surface can add up light.
void Window::Surface::Size(Target& target, int width, int height) {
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
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, target.name);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, target.color);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, target.depth);
}

void Window::Surface::MakeShadows() {
    glGenTextures(1, &shadows);
    SizeShadows(Picture::ShadowPixels);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    const Color lit = Color::White(); // beyond its edge nothing lies in shadow
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_BORDER);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_BORDER);
    glTexParameterfv(GL_TEXTURE_2D, GL_TEXTURE_BORDER_COLOR, &lit.r);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glGenFramebuffers(1, &shadowTarget);
    glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadows, 0);
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
}

void Window::Surface::SizeShadows(int pixels) {
    glBindTexture(GL_TEXTURE_2D, shadows);
    if (std::exchange(shadowPixels, pixels) != pixels)
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, pixels, pixels, 0, GL_DEPTH_COMPONENT, GL_FLOAT, nullptr);
}

// What the game wants of the window.
void Window::Surface::FollowDisplay() {
    const Display& display = Display::Current();
    if (std::exchange(isFullscreen, display.isFullscreen) != display.isFullscreen)
        SDL_SetWindowFullscreen(window, isFullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (std::exchange(windowSize, display.windowSize) != display.windowSize && windowSize.width > 0)
        SDL_SetWindowSize(window, windowSize.width, windowSize.height);
    if (std::exchange(vSyncCount, display.vSyncCount) != display.vSyncCount)
        SDL_GL_SetSwapInterval(std::min(vSyncCount, 1)); // the frame time cares for the rest
}

void Window::Surface::MakeBuffers() {
    flatProgram = MakeProgram(Shaders::solidVertex, Shaders::solidFragment);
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
    for (int i = 0; i < 2 * ShapeCount; ++i) {
        constexpr int fewSides = 10, manySides = 20;
        const bool isFine = i >= ShapeCount;
        const Mesh mesh = MakeShape(static_cast<Shape>(i % ShapeCount), isFine ? manySides : fewSides);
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
        glGenBuffers(1, &shape.instances);
        glBindBuffer(GL_ARRAY_BUFFER, shape.instances);
        for (GLuint column = 0; column < 4; ++column)
            SetAttribute(2 + column, 4, sizeof(SolidInstance), column * 4 * sizeof(float), 1);
        SetAttribute(6, 4, sizeof(SolidInstance), offsetof(SolidInstance, color), 1);
        SetAttribute(7, 4, sizeof(SolidInstance), offsetof(SolidInstance, glow), 1);
    }
    sheetProgram = MakeProgram(Shaders::sheetVertex, Shaders::sheetFragment);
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
    shine = MakeShine();
}

namespace {

// From afar, and as a shadow, a round body looks nearly as a box does, which has far fewer corners.
Picture::Solid AsBox(Picture::Solid solid) {
    if (solid.shape != Shape::Sphere && solid.shape != Shape::Capsule)
        return solid;
    constexpr float width = 0.85f;
    const float height = solid.shape == Shape::Capsule ? 1.9f : width;
    for (int i = 0; i < 12; ++i)
        solid.place.m[i] *= i / 4 == 1 ? height : width;
    solid.shape = Shape::Box;
    return solid;
}

// Bars and wires, whose shadows would be thinner than a pixel of them.
bool IsThin(const Matrix4& place) {
    constexpr float least = 0.11f;
    const float* m = place.m;
    int thin = 0;
    for (int i = 0; i < 12; i += 4)
        thin += Vector3(m[i], m[i + 1], m[i + 2]).SqrMagnitude() < least * least;
    return thin > 1;
}

} // namespace

void Window::Surface::DrawShadows(const Picture& picture) {
    glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget);
    SizeShadows(Display::Current().shadowPixels);
    glViewport(0, 0, shadowPixels, shadowPixels);
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 2);
    glUseProgram(flatProgram);
    view = picture.shadowView;
    glUniformMatrix4fv(glGetUniformLocation(flatProgram, "view"), 1, GL_FALSE, view.m);
    DrawShapes(picture.solids, {.isFlat = true, .isShadow = true});
    DrawShapes(picture.figures, {.isFlat = true, .isShadow = true});
    glDisable(GL_POLYGON_OFFSET_FILL);
}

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
    glUniform2f(place("hazeReach"), 1 / span, start / span);
    std::vector<float> places, colors;
    for (const Picture::Lamp& lamp : picture.lamps) {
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
    const bool isSoft = Display::Current().hasSoftParticles && !picture.clouds.empty() && ahead.SqrMagnitude() > 0.5f;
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
    if (opening.width > 0) {
        const GLuint program = openPrograms[hasShadows];
        glUseProgram(program);
        glUniform3f(glGetUniformLocation(program, "openPlace"), opening.place.x, opening.place.y, opening.place.z);
        glUniform1f(glGetUniformLocation(program, "openWidth"), opening.width);
        glUniform1f(glGetUniformLocation(program, "openBottom"), opening.bottom);
    }
    DrawShapes(picture.solids, {.onlyOpaque = true, .isOpened = true});
    DrawSilhouettes(picture);
    DrawFigures(picture);
    // Smoke hides figures, and not what is drawn after it.
    glDepthMask(GL_FALSE);
    DrawShapes(picture.solids, {.onlyClear = true, .mixesLight = true, .isOpened = true});
    if (isSoft) {
        CopyDepths(wide, high);
        const float scale = Vector3::Dot(ahead, {m[2], m[6], m[10]});
        glUseProgram(softPrograms[hasShadows]);
        glUniform1i(glGetUniformLocation(softPrograms[hasShadows], "depths"), 2);
        glUniform2f(glGetUniformLocation(softPrograms[hasShadows], "lens"), scale, m[14] - scale * m[15]);
    }
    DrawShapes(picture.clouds, {.onlyClear = true, .mixesLight = true, .isSoft = isSoft});
    glDepthMask(GL_TRUE);
    if (Display::Current().hasPostEffects)
        DrawShine(picture);
    glDisable(GL_FRAMEBUFFER_SRGB);
}

// Nothing can be drawn where it is read from.
void Window::Surface::CopyDepths(int wide, int high) {
    glActiveTexture(GL_TEXTURE2);
    if (!depths)
        glGenTextures(1, &depths);
    glBindTexture(GL_TEXTURE_2D, depths);
    if (depthsWidth != wide || depthsHeight != high) {
        depthsWidth = wide;
        depthsHeight = high;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, wide, high, 0, GL_DEPTH_COMPONENT, GL_FLOAT, nullptr);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, wide, high);
    glActiveTexture(GL_TEXTURE0);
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
    DrawShapes(picture.silhouettes, {.isFlat = true, .nearer = sunk});
    glDisable(GL_STENCIL_TEST);
    glClear(GL_STENCIL_BUFFER_BIT);
    glDepthMask(GL_TRUE);
    glDepthFunc(GL_LESS);
}

// What is seen through a figure is what lies behind the whole of it.
void Window::Surface::DrawFigures(const Picture& picture) {
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    DrawShapes(picture.figures, {.isFlat = true, .onlyClear = true});
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_ALWAYS, 1, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    DrawShapes(picture.figures, {.isFigure = true});
    glDepthFunc(GL_LESS);
    // A line runs around the whole figure, not around each of its parts.
    glStencilFunc(GL_EQUAL, 0, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    DrawShapes(picture.outlines, {.isFlat = true});
    glDisable(GL_STENCIL_TEST);
    glClear(GL_STENCIL_BUFFER_BIT);
}

void Window::Surface::Add(const Picture::Solid& solid, bool isOpened) {
    const bool isClear = solid.color.a < 1;
    const auto found = std::ranges::find_if(batches, [&](const Batch& batch) {
        return batch.shape == solid.shape && batch.surface == solid.surface && batch.surfaceSize == solid.surfaceSize &&
               batch.isClear == isClear && batch.isOpened == isOpened;
    });
    Batch& batch =
        found != batches.end()
            ? *found
            : batches.emplace_back(Batch{solid.shape, solid.surface, solid.surfaceSize, isClear, isOpened, {}});
    batch.drawn.push_back({solid.place, solid.color, solid.glow});
}

// For this picture alone.
void Window::Surface::Fill(GLenum target, const void* data, std::size_t bytes) {
    glBufferData(target, static_cast<GLsizeiptr>(bytes), data, GL_STREAM_DRAW);
    ++statistics.uploads;
    statistics.uploadedBytes += static_cast<std::int64_t>(bytes);
}

void Window::Surface::CountCall(std::size_t corners, std::size_t copies) {
    ++statistics.drawCalls;
    statistics.vertices += static_cast<std::int64_t>(corners * copies);
    statistics.triangles += static_cast<std::int64_t>(corners / 3 * copies);
}

// What can be seen through comes last.
void Window::Surface::DrawShapes(const std::vector<Picture::Solid>& solids, const Manner& manner) {
    if (solids.empty())
        return;
    for (Batch& batch : batches)
        batch.drawn.clear();
    const ViewBorder border(view);
    for (const Picture::Solid& solid : solids)
        if (border.MaySee(solid.place) && !(manner.isShadow && IsThin(solid.place)))
            Add(manner.isShadow || (isRough && border.IsSmall(solid.place)) ? AsBox(solid) : solid,
                manner.isOpened && MayReach(opening, solid.place, eye));
    for (const bool isClear : {false, true}) {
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
            const GLuint program = manner.isFlat    ? flatProgram
                                   : manner.isSoft  ? softPrograms[hasShadows]
                                   : batch.isOpened ? openPrograms[hasShadows]
                                                    : litPrograms[hasShadows][batch.surface != nullptr];
            glUseProgram(program);
            glUniform1i(glGetUniformLocation(program, "mixesLight"), isClear && manner.mixesLight);
            glUniform1i(glGetUniformLocation(program, "isFigure"), manner.isFigure);
            glUniform1f(glGetUniformLocation(program, "nearer"), manner.nearer);
            glUniform1f(glGetUniformLocation(program, "surfaceSize"), batch.surfaceSize);
            if (batch.surface && !manner.isFlat)
                UseSurface(*batch.surface, batch.surfaceSize > 0);
            else if (batch.isOpened)
                glBindTexture(GL_TEXTURE_2D, white);
            const bool isFine = Display::Current().hasFineShapes || !isRough;
            const ShapeBuffers& shape = shapes[isFine][static_cast<int>(batch.shape)];
            glBindVertexArray(shape.array);
            glBindBuffer(GL_ARRAY_BUFFER, shape.instances);
            Fill(GL_ARRAY_BUFFER, batch.drawn.data(), batch.drawn.size() * sizeof(SolidInstance));
            glDrawElementsInstanced(GL_TRIANGLES, shape.count, GL_UNSIGNED_SHORT, nullptr,
                                    static_cast<GLsizei>(batch.drawn.size()));
            ++statistics.passes;
            CountCall(static_cast<std::size_t>(shape.count), batch.drawn.size());
            if (manner.isShadow)
                statistics.shadowCasters += std::ssize(batch.drawn);
        }
    }
    glEnable(GL_BLEND);
}

// Around each lamp, turned to the eye and a little nearer than the lamp itself.
void Window::Surface::DrawShine(const Picture& picture) {
    constexpr float nearer = 0.4f;
    const float* view = picture.view.m;
    const Vector3 right = Vector3(view[0], view[4], view[8]).Normalized();
    const Vector3 up = Vector3(view[1], view[5], view[9]).Normalized();
    std::vector<Picture::Vertex> corners;
    for (const Picture::Lamp& lamp : picture.lamps) {
        const Vector3 middle = lamp.position + (picture.eye - lamp.position).Normalized() * nearer;
        for (const Vector2& corner : {Vector2{-1, -1}, {1, -1}, {-1, 1}, {-1, 1}, {1, -1}, {1, 1}})
            corners.push_back({middle + (right * corner.x + up * corner.y) * lamp.glow,
                               lamp.color,
                               {0.5f + corner.x / 2, 0.5f + corner.y / 2}});
    }
    glEnable(GL_FRAMEBUFFER_SRGB);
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
    glUseProgram(sheetProgram);
    glUniformMatrix4fv(glGetUniformLocation(sheetProgram, "view"), 1, GL_FALSE, picture.view.m);
    glUniform1i(glGetUniformLocation(sheetProgram, "isMask"), 0);
    glBindTexture(GL_TEXTURE_2D, texture);
    glBindVertexArray(sheetArray);
    glBindBuffer(GL_ARRAY_BUFFER, sheetVertices);
    Fill(GL_ARRAY_BUFFER, corners.data(), corners.size() * sizeof(Picture::Vertex));
    glDrawArrays(kind, 0, static_cast<GLsizei>(corners.size()));
    ++statistics.passes;
    CountCall(corners.size());
}

namespace {

// A texture's copy on the graphics card; it goes with the texture.
struct CardTexture {
    CardTexture() {
        glGenTextures(1, &name);
        ++count;
    }
    ~CardTexture() {
        --count;
        allBytes -= bytes;
        if (SDL_GL_GetCurrentContext())
            glDeleteTextures(1, &name);
    }

    GLuint name = 0;
    std::uint32_t version = 0;
    bool isFilled = false;
    bool isSurface = false; // has smaller copies for what is far away
    bool repeats = true;
    int anisotropy = 0;
    std::int64_t bytes = 0;

    static inline std::int64_t count = 0, allBytes = 0; // of the process, as the card counts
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
    card.isSurface = false;
    card.version = texture->Version();
    const std::int64_t bytes = std::int64_t{4} * texture->Width() * texture->Height();
    CardTexture::allBytes += bytes - std::exchange(card.bytes, bytes);
    glBindTexture(GL_TEXTURE_2D, card.name);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, texture->Width(), texture->Height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 texture->Pixels().pixels.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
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

void Window::Surface::DrawTexture(const Texture& texture) {
    const auto* card = static_cast<const CardTexture*>(texture.backEndData.get());
    if (card && card->isFilled && card->version == texture.Version())
        return;
    ++statistics.texturesDrawn;
    const GLuint name = NameOf(&texture);
    const Picture& picture = *texture.Drawn();
    DrawTextures(picture);
    fineness = static_cast<const RenderTexture&>(texture).samples > 1 ? 2 : 1;
    const int width = texture.Width(), height = texture.Height();
    if (rough.width < width * fineness || rough.height < height * fineness)
        Size(rough, std::max(rough.width, width * fineness), std::max(rough.height, height * fineness));
    glBindFramebuffer(GL_FRAMEBUFFER, rough.name);
    isRough = false;
    DrawPicture(picture, width, height, picture.background.a);
    isRough = true;
    const int wide = width * fineness, high = height * fineness;
    fineness = 1;
    if (!fine)
        glGenFramebuffers(1, &fine);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, fine);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
    // Textures have their first row at the top.
    glBlitFramebuffer(0, 0, wide, high, 0, height, width, 0, GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

void Window::Surface::UseSurface(const Texture& texture, bool repeats) {
    glBindTexture(GL_TEXTURE_2D, NameOf(&texture));
    auto* card = static_cast<CardTexture*>(texture.backEndData.get());
    if (!card)
        return;
    constexpr GLenum textureMaxAnisotropy = 0x84FE; // cards that can't do it ignore it
    if (const int wanted = isSoftware ? 1 : Display::Current().anisotropy;
        std::exchange(card->anisotropy, wanted) != wanted)
        glTexParameterf(GL_TEXTURE_2D, textureMaxAnisotropy, static_cast<float>(wanted));
    // One that is stretched once over a shape must not begin anew at its far edge.
    if (std::exchange(card->repeats, repeats) != repeats)
        for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, side, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    if (card->isSurface)
        return;
    card->isSurface = true;
    glGenerateMipmap(GL_TEXTURE_2D);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
}

void Window::Surface::BeginSheets() const {
    glUseProgram(sheetProgram);
    glBindVertexArray(sheetArray);
    glEnable(GL_SCISSOR_TEST);
    glEnable(GL_STENCIL_TEST);
    glDepthMask(GL_FALSE);
}

void Window::Surface::EndSheets() {
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glDisable(GL_STENCIL_TEST);
    glDisable(GL_SCISSOR_TEST);
}

namespace {

// Of all sheets up to a blur. 0 without one, and where there is a world: that moves anyway.
std::size_t SumBehindBlur(const Picture& picture, std::size_t count) {
    if (count == 0 || !(picture.solids.empty() && picture.figures.empty() && picture.clouds.empty() &&
                        picture.lines.empty() && picture.lamps.empty()))
        return 0;
    std::size_t sum = count;
    int masks = 0; // what lies before the blur needs those that go on
    const auto add = [&sum](const void* data, std::size_t bytes) {
        sum = sum * 31 + std::hash<std::string_view>()({static_cast<const char*>(data), bytes});
    };
    for (const Picture::Sheet& sheet : std::span(picture.sheets).first(count)) {
        const float places[] = {sheet.clip.x,      sheet.clip.y, sheet.clip.width,
                                sheet.clip.height, sheet.blur,   sheet.greyness};
        const std::uint64_t numbers[] = {reinterpret_cast<std::uintptr_t>(sheet.texture),
                                         sheet.texture ? sheet.texture->Version() : 0,
                                         sheet.firstIndex,
                                         sheet.indexCount,
                                         sheet.maskDepth,
                                         static_cast<std::uint64_t>(sheet.use),
                                         sheet.isInWorld};
        add(places, sizeof places);
        add(numbers, sizeof numbers);
        masks += (sheet.use == Picture::Sheet::Use::BeginMask) - (sheet.use == Picture::Sheet::Use::EndMask);
    }
    if (masks != 0)
        return 0;
    // Each sheet's corners follow those of the one before.
    const std::span indexes = std::span(picture.indexes).first(picture.sheets[count - 1].firstIndex);
    const std::size_t corners = indexes.empty() ? 0 : std::size_t{std::ranges::max(indexes)} + 1;
    add(indexes.data(), indexes.size_bytes());
    add(picture.vertices.data(), corners * sizeof(Picture::Vertex));
    add(&picture.view, sizeof picture.view);
    add(&picture.background, sizeof picture.background);
    return sum;
}

} // namespace

// How many sheets lie behind the last blur, if all of them are as they were in the picture before.
std::size_t Window::Surface::CountStill(const Picture& picture) {
    if (!isRough)
        return 0; // a texture, which is drawn only when it changes
    std::size_t count = picture.sheets.size();
    while (count > 0 && picture.sheets[count - 1].use != Picture::Sheet::Use::Blur)
        --count;
    const bool mayStay = Display::Current().hasPostEffects && !effects.IsAny();
    const std::size_t now = mayStay ? SumBehindBlur(picture, count) : 0;
    const bool hasRoom = blurred.width == width && blurred.height == height;
    const bool isStill = std::exchange(behind, now) == now && now != 0 && hasRoom;
    isBlurredKept &= isStill;
    if (now != 0 && !hasRoom) {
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

// Masks count in the stencil how many of them cover a pixel.
void Window::Surface::DrawSheets(const Picture& picture, int wide, int high) {
    if (picture.sheets.empty())
        return;
    const std::size_t still = CountStill(picture);
    const std::size_t first = isBlurredKept ? still : 0;
    if (first > 0)
        CopyColors(blurred, main);
    const float across = 2 / static_cast<float>(wide), up = 2 / static_cast<float>(high);
    const Matrix4 pixels = {across, 0, 0, 0, 0, up, 0, 0, 0, 0, 0, 0, -1, -1, 0, 1};
    BeginSheets();
    glBindBuffer(GL_ARRAY_BUFFER, sheetVertices);
    Fill(GL_ARRAY_BUFFER, picture.vertices.data(), picture.vertices.size() * sizeof(Picture::Vertex));
    Fill(GL_ELEMENT_ARRAY_BUFFER, picture.indexes.data(), picture.indexes.size() * sizeof(std::uint32_t));
    ++statistics.passes;
    const GLint view = glGetUniformLocation(sheetProgram, "view"),
                isMask = glGetUniformLocation(sheetProgram, "isMask"),
                isDrawn = glGetUniformLocation(sheetProgram, "isDrawn"),
                isOutline = glGetUniformLocation(sheetProgram, "isOutline");
    constexpr float everywhere = 1e6f; // the middle, too
    for (std::size_t i = first; i < picture.sheets.size(); ++i) {
        const Picture::Sheet& sheet = picture.sheets[i];
        if (sheet.use == Picture::Sheet::Use::Blur) {
            EndSheets();
            if (Display::Current().hasPostEffects)
                DrawEffects(picture.view, {.blur = sheet.blur, .blurArea = everywhere, .greyness = sheet.greyness});
            if (i + 1 == still) {
                CopyColors(main, blurred);
                isBlurredKept = true;
            }
            BeginSheets();
            continue;
        }
        const bool shows = sheet.use == Picture::Sheet::Use::Show;
        (sheet.isInWorld ? glEnable : glDisable)(GL_DEPTH_TEST);
        glScissor(static_cast<GLint>(sheet.clip.x) * fineness, static_cast<GLint>(sheet.clip.y) * fineness,
                  static_cast<GLsizei>(sheet.clip.width + 0.5f) * fineness,
                  static_cast<GLsizei>(sheet.clip.height + 0.5f) * fineness);
        glUniformMatrix4fv(view, 1, GL_FALSE, (sheet.isInWorld ? picture.view : pixels).m);
        glUniform1i(isMask, !shows);
        glUniform1i(isDrawn, sheet.texture && sheet.texture->Drawn());
        glUniform1i(isOutline, sheet.isOutline);
        glColorMask(shows, shows, shows, shows);
        const bool ends = sheet.use == Picture::Sheet::Use::EndMask;
        glStencilFunc(GL_EQUAL, sheet.maskDepth + (ends ? 1 : 0), 0xFF);
        glStencilOp(GL_KEEP, GL_KEEP, shows ? GL_KEEP : ends ? GL_DECR : GL_INCR);
        glBindTexture(GL_TEXTURE_2D, NameOf(sheet.texture));
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(sheet.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(std::size_t{sheet.firstIndex} * sizeof(std::uint32_t)));
        CountCall(sheet.indexCount);
    }
    glUniform1i(isDrawn, 0);
    glUniform1i(isOutline, 0);
    EndSheets();
}

namespace {

// Its place, its radius as a share of the picture's height, and its strength.
Color OnPicture(const Display::Effects::Wave& wave, const Matrix4& view) {
    const float* m = view.m;
    const Vector3& center = wave.center;
    const auto row = [&](int i) {
        return m[i] * center.x + m[4 + i] * center.y + m[8 + i] * center.z + m[12 + i];
    };
    const float depth = row(3);
    if (depth <= 0 || wave.strength <= 0)
        return {0, 0, 0, 0};
    const float metre = Vector3(m[1], m[5], m[9]).Magnitude() / depth / 2;
    return {0.5f + row(0) / depth / 2, 0.5f + row(1) / depth / 2, wave.radius * metre, wave.strength};
}

} // namespace

// Of the main target, which is bound: its picture is copied, and drawn anew from there.
void Window::Surface::DrawEffects(const Matrix4& view, const Display::Effects& effects) {
    if (!screenProgram) {
        screenProgram = MakeProgram(Shaders::screenVertex, Shaders::screenFragment);
        glGenVertexArrays(1, &screenArray);
        glGenTextures(1, &screenTexture);
    }
    glBindTexture(GL_TEXTURE_2D, screenTexture);
    glCopyTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 0, 0, width, height, 0);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glUseProgram(screenProgram);
    glUniform1f(glGetUniformLocation(screenProgram, "distortion"), effects.distortion);
    glUniform1f(glGetUniformLocation(screenProgram, "lights"), effects.lights);
    glUniform1f(glGetUniformLocation(screenProgram, "time"), static_cast<float>(SDL_GetTicks64() % 100'000) * 0.001f);
    glUniform4fv(glGetUniformLocation(screenProgram, "edge"), 1, &effects.edge.r);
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
    glUniform1i(glGetUniformLocation(screenProgram, "colors"), 1);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, NameOf(colors));
    glActiveTexture(GL_TEXTURE0);
    glBindVertexArray(screenArray);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glEnable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
}

// Into the target that is bound.
void Window::Surface::DrawWorld(const Picture& picture, int wide, int high, float opacity) {
    glEnable(GL_DEPTH_TEST);
    glViewport(0, 0, wide, high);
    const Color& background = picture.background;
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
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, main.name);
    glBlitFramebuffer(0, 0, wide, high, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    glBlitFramebuffer(0, 0, wide, high, 0, 0, width, height, GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, main.name);
    glViewport(0, 0, width, height);
}

// Into the target that is bound; the world of the main one may have fewer pixels.
void Window::Surface::DrawPicture(const Picture& picture, int wide, int high, float opacity, float worldShare) {
    if (worldShare < 1 && !picture.solids.empty())
        DrawCoarseWorld(picture, worldShare);
    else
        DrawWorld(picture, wide * fineness, high * fineness, opacity);
    if (effects.IsAny())
        DrawEffects(picture.view, effects);
    DrawSheets(picture, wide, high);
}

void Window::Surface::Show() {
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    SDL_GL_SwapWindow(window);
    glBindFramebuffer(GL_FRAMEBUFFER, main.name);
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

bool Window::IsPutAway() const {
    return _surface->isPutAway;
}

void Window::Draw(const Picture& picture) {
    Surface& surface = *_surface;
    if (!surface.isHidden)
        surface.FollowDisplay();
    glEnable(GL_DEPTH_TEST);
    surface.DrawTextures(picture);
    if (picture.hasShadows)
        surface.DrawShadows(picture);
    glBindFramebuffer(GL_FRAMEBUFFER, surface.main.name);
    const Display& display = Display::Current();
    surface.effects = display.hasPostEffects ? display.effects : Display::Effects();
    surface.DrawPicture(picture, surface.width, surface.height, 1, display.worldPixels);
    surface.effects = {};
    surface.statistics.textures = CardTexture::count;
    surface.statistics.textureBytes = CardTexture::allBytes;
    RenderStatistics::Last() = std::exchange(surface.statistics, {});
    if (!surface.isHidden)
        surface.Show();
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
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
                SDL_GL_GetDrawableSize(_surface->window, &_surface->width, &_surface->height);
                Window::Surface::Size(_surface->main, _surface->width, _surface->height);
                // The player may pull it and then ask for the same size once more.
                _surface->windowSize = Display::Current().windowSize = {};
            }
            // Who puts the window away, puts the game down.
            const bool isAway = event.window.event == SDL_WINDOWEVENT_MINIMIZED;
            if ((isAway || event.window.event == SDL_WINDOWEVENT_RESTORED) &&
                std::exchange(_surface->isPutAway, isAway) != isAway)
                World::Current().Pause(isAway);
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST || event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED)
                Application::OnFocusChanged().Raise(event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED);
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
