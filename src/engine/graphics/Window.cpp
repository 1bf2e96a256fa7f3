#include "engine/graphics/WindowSurface.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/input/SystemInput.h"
#include "engine/world/Application.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cstring>
#include <png.h>
#include <string_view>
#include <unordered_map>
#include <utility>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace Engine {

namespace {

const char* TextOf(GLenum name) {
    const auto* text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}

int ScreenOf(SDL_Window* window) {
    return std::max(SDL_GetWindowDisplayIndex(window), 0);
}

// Another screen may be faster, and the same one in another mode.
void TellRefreshRate(SDL_Window* window) {
    if (SDL_DisplayMode now; SDL_GetCurrentDisplayMode(ScreenOf(window), &now) == 0 && now.refresh_rate > 0)
        Display::Current().refreshRate = now.refresh_rate;
}

// What is known once there is a way to draw.
void TellDevice(SDL_Window* window) {
    DeviceInfo& device = Device::Info();
    device.graphicsVendor = TextOf(GL_VENDOR);
    device.graphicsName = TextOf(GL_RENDERER);
    device.graphicsVersion = TextOf(GL_VERSION);
    Display& display = Display::Current();
    const int screen = ScreenOf(window);
    if (SDL_GetDisplayDPI(screen, nullptr, &device.screenDpi, nullptr) != 0)
        device.screenDpi = 0;
    for (int i = 0; i < SDL_GetNumDisplayModes(screen); ++i)
        if (SDL_DisplayMode mode; SDL_GetDisplayMode(screen, i, &mode) == 0)
            display.modes.push_back({mode.w, mode.h, mode.refresh_rate});
    TellRefreshRate(window);
}

// What one picture frees, the next one needs again. Blocks that go back to the system in between cost more than what is
// drawn with them.
void KeepMemory() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 256 << 20);
#endif
}

} // namespace

bool Window::Surface::Create(const char* title, int wantedWidth, int wantedHeight, bool hidden) {
    KeepMemory();
    isHidden = hidden;
    width = wantedWidth;
    height = wantedHeight;
    if (hidden)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // or long phrases come without their end
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");  // or it puts the game away
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        Log::Warning("No picture: {0}", SDL_GetError());
        return false;
    }
    // What the system resorts to where it has no display, unless somebody wants it.
    if (!hidden && !SDL_GetHint(SDL_HINT_VIDEODRIVER) && SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
        Log::Warning("No picture: there is no display");
        return false;
    }
    Uint32 flags = SDL_WINDOW_OPENGL | (hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE);
    // It may have been left on a larger screen, or filling this one.
    if (SDL_Rect screen; !hidden && SDL_GetDisplayUsableBounds(0, &screen) == 0) {
        if (width >= screen.w)
            flags |= SDL_WINDOW_MAXIMIZED;
        width = std::min(width, screen.w);
        height = std::min(height, screen.h);
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) {
        Log::Warning("No picture: {0}", SDL_GetError());
        return false;
    }
    SDL_GL_SetSwapInterval(hidden ? 0 : 1);
    SystemInput::TellKeyLabels();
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

// The screen itself becomes as fine as the player wants the picture.
void Window::Surface::FillScreen(int wantedWidth, int wantedHeight) const {
    const int screen = ScreenOf(window);
    const SDL_DisplayMode wanted{.w = wantedWidth, .h = wantedHeight};
    SDL_DisplayMode mode, usual;
    const bool isOther = wantedWidth > 0 && SDL_GetClosestDisplayMode(screen, &wanted, &mode) &&
                         SDL_GetDesktopDisplayMode(screen, &usual) == 0 && (mode.w != usual.w || mode.h != usual.h);
    if (isOther)
        SDL_SetWindowDisplayMode(window, &mode);
    SDL_SetWindowFullscreen(window, isOther ? SDL_WINDOW_FULLSCREEN : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

// A window that has grown would reach beyond the screen. Its title stays there, by which it is moved.
void Window::Surface::MoveToMiddle(int wide, int high) const {
    SDL_Rect space;
    if (SDL_GetDisplayUsableBounds(ScreenOf(window), &space) != 0)
        return;
    int top = 0, left = 0;
    SDL_GetWindowBordersSize(window, &top, &left, nullptr, nullptr);
    SDL_SetWindowPosition(window, space.x + std::max(left, (space.w - wide) / 2),
                          space.y + std::max(top, (space.h - high) / 2));
}

// What the game wants of the window.
void Window::Surface::FollowDisplay() {
    Display& display = Display::Current();
    const DisplayMode asked = std::exchange(display.windowSize, {});
    const bool isSwitched = std::exchange(isFullscreen, display.isFullscreen) != display.isFullscreen;
    if (isSwitched && !isFullscreen)
        SDL_SetWindowFullscreen(window, 0);
    if (isFullscreen && (isSwitched || asked.width > 0))
        FillScreen(asked.width, asked.height);
    else if (asked.width > 0) {
        SDL_RestoreWindow(window); // as long as it fills the screen, it keeps its size
        SDL_SetWindowSize(window, asked.width, asked.height);
        MoveToMiddle(asked.width, asked.height);
    }
    if (std::exchange(vSyncCount, display.vSyncCount) != display.vSyncCount)
        SDL_GL_SetSwapInterval(std::min(vSyncCount, 1)); // the frame time cares for the rest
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
    isShown = true;
    shownAt = SDL_GetTicks64();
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
    const Display& display = Display::Current();
    const Display::Effects effects = display.SeenEffects();
    const std::vector<Rect> changed = surface.FindChanged(picture, effects.IsAny());
    if (changed.empty()) {
        constexpr std::uint64_t longSince = 1000; // milliseconds; not every system tells what it has lost
        if (!surface.isHidden && (!surface.isShown || SDL_GetTicks64() - surface.shownAt > longSince))
            surface.Show();
        return;
    }
    glEnable(GL_DEPTH_TEST);
    surface.DrawTextures(picture);
    if (picture.hasShadows && !(picture.solids.empty() && picture.figures.empty()))
        surface.DrawShadows(picture);
    glBindFramebuffer(GL_FRAMEBUFFER, surface.main.name);
    surface.effects = effects;
    for (const Rect& place : changed) {
        surface.changed = place;
        glEnable(GL_SCISSOR_TEST);
        surface.Clip(place);
        surface.DrawPicture(picture, surface.width, surface.height, 1, display.worldPixels);
        glDisable(GL_SCISSOR_TEST);
    }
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
                _surface->changes.Forget();
            }
            _surface->isShown = false;
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED ||
                event.window.event == SDL_WINDOWEVENT_DISPLAY_CHANGED)
                TellRefreshRate(_surface->window);
            // Who puts the window away, puts the game down.
            const bool isAway = event.window.event == SDL_WINDOWEVENT_MINIMIZED;
            if ((isAway || event.window.event == SDL_WINDOWEVENT_RESTORED) &&
                std::exchange(_surface->isPutAway, isAway) != isAway)
                World::Current().Pause(isAway);
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
                SystemInput::LetGoOfMouse();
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

// What few colours suffice for takes a third of the room.
bool WritePng(const Image& image, const std::string& file) {
    constexpr std::size_t mostListed = 256;
    std::vector<std::uint32_t> colors;
    std::unordered_map<std::uint32_t, std::uint8_t> places;
    std::vector<std::uint8_t> listed(image.pixels.size() / 4);
    for (std::size_t i = 0; i < listed.size() && colors.size() <= mostListed; ++i) {
        std::uint32_t color = 0;
        std::memcpy(&color, &image.pixels[4 * i], sizeof color);
        const auto [place, isNew] = places.try_emplace(color, static_cast<std::uint8_t>(colors.size()));
        if (isNew)
            colors.push_back(color);
        listed[i] = place->second;
    }
    const bool isListed = colors.size() <= mostListed;
    png_image header = {};
    header.version = PNG_IMAGE_VERSION;
    header.width = static_cast<png_uint_32>(image.width);
    header.height = static_cast<png_uint_32>(image.height);
    header.format = isListed ? PNG_FORMAT_RGBA_COLORMAP : PNG_FORMAT_RGBA;
    header.colormap_entries = isListed ? static_cast<png_uint_32>(colors.size()) : 0;
    if (png_image_write_to_file(&header, file.c_str(), 0, isListed ? listed.data() : image.pixels.data(), 0,
                                isListed ? colors.data() : nullptr))
        return true;
    Log::Error("{0} can't be written: {1}", file, static_cast<const char*>(header.message));
    return false;
}

} // namespace Engine
