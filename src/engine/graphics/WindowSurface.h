#pragma once

#include "engine/device/Sdl.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/OpenGl.h"
#include "engine/graphics/PictureChanges.h"
#include "engine/graphics/Profiler.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/Window.h"

#include <chrono>
#include <vector>

namespace Engine {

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
    int width = 0, height = 0;
    std::uint64_t drawn = 0;       // tells the picture that is in it from others
    const void* drawnBy = nullptr; // the window that did

    static inline std::int64_t count = 0, allBytes = 0; // of the process, as the card counts
};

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

// How the interface is drawn: in its colours alone, with a texture, with one that was drawn, in one colour where a
// texture is, or as a mask.
enum class SheetLook : std::uint8_t { Plain, Textured, Drawn, Outline, Mask };

// A window, and what the graphics card keeps for it. WindowBuffers.cpp makes that, WindowWorld.cpp draws the world with
// it, WindowSheets.cpp the interface and the effects.
struct Window::Surface {
    static constexpr int ShapeCount = 5;
    // What the stencil marks, so that nothing has to clear it in between: where somebody is hidden, where one is with a
    // rim, and below these how many masks of the interface cover a pixel.
    static constexpr GLuint silhouetteBit = 0x80, rimmedBit = 0x40, maskBits = 0x3F;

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
        bool isClear;
        float opened; // as much of it is left out
        std::vector<SolidInstance> drawn;
    };
    ShapeBuffers shapes[2][ShapeCount]; // with few corners, and with many
    std::vector<Batch> batches;
    GLuint flatProgram = 0;
    GLuint litPrograms[2][2] = {}; // without and with shadows, then without and with a surface
    GLuint softPrograms[2] = {};   // for clouds: without and with shadows
    GLuint openPrograms[2] = {};   // for what is opened: without and with shadows
    Picture::Opening opening;      // of what is being drawn, and the eye before it
    Vector3 eye;
    GLuint depths = 0; // a copy, for the clouds
    int depthsWidth = 0, depthsHeight = 0;
    bool hasShadows = true;
    Matrix4 view;                                                 // of what is being drawn
    GLuint screenProgram = 0, screenArray = 0, screenTexture = 0; // made when they are first needed
    Display::Effects effects;
    GLuint sheetPrograms[5] = {}; // for each SheetLook
    GLuint sheetArray = 0, sheetVertices = 0, sheetIndexes = 0, white = 0;
    // Where something is drawn.
    struct Target {
        GLuint name = 0, color = 0, depth = 0;
        int width = 0, height = 0;
    };
    Target main;
    Target coarse;  // smaller than what is shown: the world with fewer pixels
    Target rough;   // larger than the textures that are made of it, so that edges become smooth
    Target blurred; // what lies behind a dialog, as long as nothing there changes
    bool isBlurredKept = false;
    PictureChanges changes; // of what the main target holds
    Rect changed;           // the place in it that is drawn
    bool isShown = false;   // false once the system may have lost what the window showed
    std::chrono::steady_clock::time_point shownAt;
    GLuint fine = 0;
    int fineness = 1;    // pixels for each that is shown, in a row
    bool isRough = true; // what is small may be drawn with fewer corners
    GLuint shadowTarget = 0, shadows = 0, shine = 0;
    int shadowPixels = 0;
    // As the system shows the window now.
    bool isFullscreen = false;
    int vSyncCount = 1;
    RenderStatistics statistics; // of the picture that is being drawn

    bool Create(const char* title, const Place& place, bool hidden);
    bool FindSystem() const;
    bool OpenOn(const char* title, const Place& place);
    void Close();
    void KeepToScreen();
    static GLuint MakeProgram(const char* vertexText, const char* fragmentText, const char* kindText = "");
    static void Size(Target& target, int width, int height);
    void MakeShadows();
    void SizeShadows(int pixels);
    void FillScreen(int wantedWidth, int wantedHeight) const;
    void MoveToMiddle(int wide, int high) const;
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
    void DrawRims(const Picture& picture);
    void DrawAroundRimmed(const std::vector<Picture::Solid>& lines, const Manner& manner);
    void DrawShapes(const std::vector<Picture::Solid>& solids, const Manner& manner = {});
    void Add(const Picture::Solid& solid, float opened);
    void Fill(GLenum target, const void* data, std::size_t bytes);
    void CountCall(std::size_t corners, std::size_t copies = 1);
    void DrawShine(const Picture& picture);
    void DrawLines(const Picture& picture);
    void DrawInWorld(const Picture& picture, GLenum kind, GLuint texture, const std::vector<Picture::Vertex>& corners);
    GLuint NameOf(const Texture* texture);
    void UseSurface(const Texture& texture, bool repeats);
    void DrawSheets(const Picture& picture, int wide, int high);
    std::vector<Rect> FindChanged(const Picture& picture, bool hasEffects);
    bool Clip(const Rect& area) const;
    std::size_t CountStill(const Picture& picture);
    void CopyColors(const Target& from, const Target& to) const;
    void UseSheetProgram(SheetLook look, const Matrix4& view) const;
    void BeginSheets() const;
    static void EndSheets();
    void DrawEffects(const Matrix4& view, const Display::Effects& effects);
    void DrawWorld(const Picture& picture, int wide, int high, float opacity);
    void DrawCoarseWorld(const Picture& picture, float share);
    void DrawPicture(const Picture& picture, int wide, int high, float opacity, float worldShare = 1);
    void Show();
    ~Surface();
};

} // namespace Engine
