/*
 * Opens a window or a hidden surface with an OpenGL 3.3 context, draws pictures into it, shows
 * them and takes in the system's events. Create starts the video system, makes window and context,
 * and only then the buffers, which need the context. Draw follows the display settings, redraws
 * the changed places in an off-screen main target, and Show copies that target to the window.
 * Window events mark what is shown as stale, so the next Draw shows it again even when the picture
 * is the same. The end of the code writes images as PNG files, with a colour list where that is
 * enough.
 */
#include "engine/graphics/WindowSurface.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/input/SystemInput.h"
#include "engine/world/Application.h"
#include "engine/world/World.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <png.h>
#include <string>
#include <string_view>
#include <thread>
#include <unordered_map>
#include <utility>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace Engine {

namespace {

// OpenGL gives null when it can't answer, for instance without a current context. Callers get an
// empty text instead.
const char* TextOf(GLenum name) {
    const auto* text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}

// SDL answers with a negative number when it fails; the first screen stands in then.
int ScreenOf(SDL_Window* window) {
    return std::max(SDL_GetWindowDisplayIndex(window), 0);
}

// Another screen may be faster, and the same one in another mode.
void TellRefreshRate(SDL_Window* window) {
    // SDL reports 0 for a rate it doesn't know. The old one stays then, as Show divides by it.
    if (SDL_DisplayMode now; SDL_GetCurrentDisplayMode(ScreenOf(window), &now) == 0 && now.refresh_rate > 0)
        Display::Current().refreshRate = now.refresh_rate;
}

// Runs again after each change of size or screen, so the list is emptied first. A mode that can't
// be read is left out.
void TellModes(SDL_Window* window) {
    std::vector<DisplayMode>& modes = Display::Current().modes;
    modes.clear();
    const int screen = ScreenOf(window);
    for (int i = 0; i < SDL_GetNumDisplayModes(screen); ++i)
        if (SDL_DisplayMode mode; SDL_GetDisplayMode(screen, i, &mode) == 0)
            modes.push_back({mode.w, mode.h, mode.refresh_rate});
    TellRefreshRate(window);
}

// What is known once there is a way to draw.
void TellDevice(SDL_Window* window) {
    DeviceInfo& device = Device::Info();
    device.graphicsVendor = TextOf(GL_VENDOR);
    device.graphicsName = TextOf(GL_RENDERER);
    device.graphicsVersion = TextOf(GL_VERSION);
    // This is the horizontal density. Zero says that the system doesn't know it.
    if (SDL_GetDisplayDPI(ScreenOf(window), nullptr, &device.screenDpi, nullptr) != 0)
        device.screenDpi = 0;
    TellModes(window);
}

// What one picture frees, the next one needs again. Blocks that go back to the system in between cost more than what is
// drawn with them.
void KeepMemory() {
#ifdef __GLIBC__
    // Blocks below 32 MiB come from the heap instead of a mapping of their own, which would go
    // back to the system with each release.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    // Up to 256 MiB may lie free at the heap's end before it is given back.
    mallopt(M_TRIM_THRESHOLD, 256 << 20);
#endif
}

} // namespace

// Reads isHidden, which must be set before. When it refuses for want of a display, the video
// system is still running, and Close ends it.
bool Window::Surface::FindSystem() const {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        Log::Warning("No picture: {0}", SDL_GetError());
        return false;
    }
    // What the system resorts to where it has no display, unless somebody wants it.
    if (!isHidden && !SDL_GetHint(SDL_HINT_VIDEODRIVER) &&
        SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
        Log::Warning("No picture: there is no display");
        return false;
    }
    return true;
}

// True only with both a window and a context. After a failure, Close clears what was made so far.
// It works out the size from the beginning, so it can be called a second time.
bool Window::Surface::OpenOn(const char* title, const Place& place) {
    constexpr int usualWidth = 1280, usualHeight = 720;
    // A place may name a screen that is gone: with two screens, 5 becomes 1. If SDL can't count
    // them, it is 0.
    const int screen = std::clamp(place.screen, 0, std::max(SDL_GetNumVideoDisplays() - 1, 0));
    width = place.width > 0 ? place.width : usualWidth;
    height = place.height > 0 ? place.height : usualHeight;
    Uint32 flags = SDL_WINDOW_OPENGL | (isHidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE);
    bool isMaximizedLater = false;
    if (SDL_Rect room; !isHidden && SDL_GetDisplayUsableBounds(screen, &room) == 0) {
        if (place.width <= 0) {
            // Two thirds of the room, in the usual shape. A room of 3840 by 2160 gives 256000 /
            // 1280 = 200 and 144000 / 720 = 200, thus 2560 by 1440. Multiplying first keeps the
            // whole numbers exact enough. Below 100 the usual size stays and is cut to the room
            // further down.
            const int share = std::min(room.w * 200 / 3 / width, room.h * 200 / 3 / height); // percent
            width = width * std::max(share, 100) / 100;
            height = height * std::max(share, 100) / 100;
        }
        // It may have been left on a larger screen, or filling this one.
        const bool isFull = width >= room.w;
        width = std::min(width, room.w);
        height = std::min(height, room.h);
        // Wayland ends programs that know how large a maximised window is before they are told.
        isMaximizedLater = isFull && SDL_GetCurrentVideoDriver() == std::string_view("wayland");
        if (isMaximizedLater) {
            // It opens at three quarters, such as 1440 of 1920, and is maximised once its context
            // is there.
            width = width * 3 / 4;
            height = height * 3 / 4;
        } else if (isFull) {
            flags |= SDL_WINDOW_MAXIMIZED;
        }
    }
    // These must be set before the window is made, as its pixel format is chosen by them. The
    // shaders ask for version 330 core, too.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    // The value carries the number of the screen, so the same one serves for both directions.
    const int middle = static_cast<int>(SDL_WINDOWPOS_CENTERED_DISPLAY(screen));
    window = SDL_CreateWindow(title, middle, middle, width, height, flags);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (context && isMaximizedLater)
        SDL_MaximizeWindow(window);
    return context != nullptr;
}

// The context goes before its window. Both are swapped for null, so that a second call, as when
// Create fails after its retry and the destructor follows, doesn't free them twice.
void Window::Surface::Close() {
    if (context)
        SDL_GL_DeleteContext(std::exchange(context, nullptr));
    if (window)
        SDL_DestroyWindow(std::exchange(window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// Its title and its edges need room, too. The system adds them when the window is there already, or never.
void Window::Surface::KeepToScreen() {
    SDL_Rect room;
    // The system arranges a maximised window itself, and without a known room there is nothing to
    // fit it to.
    if ((SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED) != 0 ||
        SDL_GetDisplayUsableBounds(ScreenOf(window), &room) != 0)
        return;
    int top = 0, left = 0, bottom = 0, right = 0;
    // Waits for the title for at most 20 times 5 milliseconds. The system's answer arrives only
    // while events are pumped. If the top is still 0 afterwards, the window counts as one without
    // a title.
    for (int i = 0; i < 20 && top == 0; ++i) {
        SDL_PumpEvents();
        if (SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right) != 0)
            return;
        if (top == 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    const int widest = room.w - left - right, highest = room.h - top - bottom;
    if (width > widest || height > highest) {
        // A match would have bars in another shape.
        const int wide = width, high = height;
        // Both sides shrink by the same share. A window of 1920 by 1080 with 1920 by 1050 left
        // becomes 1866 by 1050. The old sides are needed for both lines, since the first one
        // overwrites the width.
        width = std::min(widest, highest * wide / high);
        height = std::min(highest, widest * high / wide);
        SDL_SetWindowSize(window, width, height);
    }
    MoveToMiddle(width, height);
}

// After false the surface is of no use, and its destructor clears up what was begun. The hints
// come before FindSystem, because SDL picks its driver as the video system starts.
bool Window::Surface::Create(const char* title, const Place& place, bool hidden) {
    KeepMemory();
    isHidden = hidden;
    if (hidden)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // or long phrases come without their end
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");  // or it puts the game away
    if (!FindSystem())
        return false;
    if (!OpenOn(title, place)) {
        // Kept now, as closing and trying again would replace the text.
        const std::string reason = SDL_GetError();
        // An old card may know older versions only, where the processor would draw with this one.
        constexpr const char* byProcessor = "LIBGL_ALWAYS_SOFTWARE";
        // Only one more try, and none if the variable is set already, since nothing would be
        // different then. setenv returns 0 when it worked.
        const bool isOther = !hidden && !std::getenv(byProcessor) && ::setenv(byProcessor, "1", 1) == 0;
        // The video system is ended fully, so that the second try starts with the variable in
        // place.
        if (isOther)
            Close();
        if (!isOther || !FindSystem() || !OpenOn(title, place)) {
            Log::Warning("No picture: the game needs OpenGL 3.3, and the system says \"{0}\"", reason);
            return false;
        }
    }
    // A hidden surface has no screen to wait for.
    SDL_GL_SetSwapInterval(hidden ? 0 : 1);
    if (!hidden)
        KeepToScreen();
    SystemInput::TellKeyLabels();
    // One can play without gamepads, so this failure doesn't stop the window from opening.
    if (!hidden && SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
        Log::Warning("No gamepads: {0}", SDL_GetError());
    MakeBuffers();
    MakeShadows();
    // Comes after KeepToScreen, which may have made the window smaller, and after MakeShadows,
    // which binds its own target. Size leaves the main one bound.
    Size(main, width, height);
    // Its filter for what is seen from the side reads without a limit: one picture could take minutes.
    isSoftware = Device::IsSoftwareRenderer(TextOf(GL_RENDERER));
    if (!hidden)
        TellDevice(window);
    return true;
}

Window::Surface::~Surface() {
    // Gamepads may have failed to start, or never been asked for.
    if (SDL_WasInit(SDL_INIT_GAMECONTROLLER))
        SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    Close();
}

// The screen itself becomes as fine as the player wants the picture.
void Window::Surface::FillScreen(int wantedWidth, int wantedHeight) const {
    const int screen = ScreenOf(window);
    const SDL_DisplayMode wanted{.w = wantedWidth, .h = wantedHeight};
    SDL_DisplayMode mode, usual;
    // The screen switches only to a mode with another size than the desktop's. Without a wanted
    // size, or when no mode is large enough for it, the window fills the desktop as it is.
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
    // A window as high as its space, 1040 of 1040, would begin at 0 and push a title of 30 out of
    // sight. The larger of the two offsets puts it at 30.
    SDL_SetWindowPosition(window, space.x + std::max(left, (space.w - wide) / 2),
                          space.y + std::max(top, (space.h - high) / 2));
}

// What the game wants of the window.
void Window::Surface::FollowDisplay() {
    Display& display = Display::Current();
    // A wish for a size is taken once. If it stayed, each picture would undo what the player does
    // to the window.
    const DisplayMode asked = std::exchange(display.windowSize, {});
    // The exchange gives the former state, which is compared with the wanted one; from here on
    // isFullscreen is the new state.
    const bool isSwitched = std::exchange(isFullscreen, display.isFullscreen) != display.isFullscreen;
    if (isSwitched && !isFullscreen)
        SDL_SetWindowFullscreen(window, 0);
    // Filling the screen without a wanted size passes 0, which FillScreen takes as the desktop's
    // own mode.
    if (isFullscreen && (isSwitched || asked.width > 0))
        FillScreen(asked.width, asked.height);
    else if (asked.width > 0) {
        SDL_RestoreWindow(window); // as long as it fills the screen, it keeps its size
        SDL_SetWindowSize(window, asked.width, asked.height);
        MoveToMiddle(asked.width, asked.height);
    }
    // The swap waits for one refresh at most. With a count of 2 or more, Show sleeps through the
    // others.
    if (std::exchange(vSyncCount, display.vSyncCount) != display.vSyncCount)
        SDL_GL_SetSwapInterval(std::min(vSyncCount, 1)); // the frame time cares for the rest
}

// Into the target that is bound; the world of the main one may have fewer pixels.
void Window::Surface::DrawPicture(const Picture& picture, int wide, int high, float opacity, float worldShare) {
    // The world comes first, the effects go over it, and the sheets come last so that the effects
    // don't touch them.
    if (worldShare < 1 && !picture.solids.empty())
        DrawCoarseWorld(picture, worldShare);
    else
        DrawWorld(picture, wide * fineness, high * fineness, opacity);
    if (effects.IsAny())
        DrawEffects(picture.view, effects);
    DrawSheets(picture, wide, high);
}

void Window::Surface::Show() {
    // The swap waits for one refresh of the screen, and a picture may last several.
    const std::chrono::duration<double> others((vSyncCount - 1.0) / Display::Current().refreshRate);
    // With a count of 2 at 60 Hz, this sleeps until 1/60 of a second has passed since the last
    // picture, and the swap waits for the second refresh. Counts of 1 and 0 give nothing to wait
    // for, and a negative time returns at once.
    std::this_thread::sleep_for(others - (std::chrono::steady_clock::now() - shownAt));
    // Only the drawing side turns to the window. The main target stays bound for reading, and the
    // copy takes its pixels from there.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    SDL_GL_SwapWindow(window);
    glBindFramebuffer(GL_FRAMEBUFFER, main.name);
    isShown = true;
    // Taken after the swap, so the next wait counts from when this picture was handed over.
    shownAt = std::chrono::steady_clock::now();
}

Window::Window(std::unique_ptr<Surface> surface) : _surface(std::move(surface)) {}

// The header knows Surface by name only, but the unique pointer needs the whole type to delete it.
Window::~Window() = default;

std::unique_ptr<Window> Window::Open(const std::string& title, const Place& place) {
    auto surface = std::make_unique<Surface>();
    // The constructor is private, which make_unique can't reach.
    return surface->Create(title.c_str(), place, false) ? std::unique_ptr<Window>(new Window(std::move(surface)))
                                                        : nullptr;
}

std::unique_ptr<Window> Window::OpenHidden(int width, int height) {
    auto surface = std::make_unique<Surface>();
    return surface->Create("", {.width = width, .height = height}, true)
               ? std::unique_ptr<Window>(new Window(std::move(surface)))
               : nullptr;
}

int Window::Width() const {
    return _surface->width;
}

int Window::Height() const {
    return _surface->height;
}

int Window::Screen() const {
    return ScreenOf(_surface->window);
}

bool Window::IsPutAway() const {
    return _surface->isPutAway;
}

// Without a change it draws nothing and returns false, even if it shows the old picture again. It
// returns true only for a visible window whose swap is tied to the refresh.
bool Window::Draw(const Picture& picture) {
    Surface& surface = *_surface;
    if (!surface.isHidden)
        surface.FollowDisplay();
    const Display& display = Display::Current();
    const Display::Effects effects = display.SeenEffects();
    const std::vector<Rect> changed = surface.FindChanged(picture, effects.IsAny());
    if (changed.empty()) {
        constexpr std::chrono::seconds longSince(1); // not every system tells what it has lost
        if (!surface.isHidden && (!surface.isShown || std::chrono::steady_clock::now() - surface.shownAt > longSince))
            surface.Show();
        return false;
    }
    glEnable(GL_DEPTH_TEST);
    // Before the main target is bound, as textures and shadows are drawn into targets of their
    // own.
    surface.DrawTextures(picture);
    if (picture.hasShadows && !(picture.solids.empty() && picture.figures.empty()))
        surface.DrawShadows(picture);
    glBindFramebuffer(GL_FRAMEBUFFER, surface.main.name);
    // Set after the textures are done and emptied after the loop, so that effects lie over the
    // main picture alone.
    surface.effects = effects;
    // Each changed place gets the whole picture, cut to its rectangle.
    for (const Rect& place : changed) {
        surface.changed = place;
        glEnable(GL_SCISSOR_TEST);
        surface.Clip(place);
        surface.DrawPicture(picture, surface.width, surface.height, 1, display.worldPixels);
        glDisable(GL_SCISSOR_TEST);
    }
    surface.effects = {};
    // These two are totals of all textures that exist, while the other counts belong to this
    // picture and begin at zero again with the exchange below.
    surface.statistics.textures = CardTexture::count;
    surface.statistics.textureBytes = CardTexture::allBytes;
    RenderStatistics::Last() = std::exchange(surface.statistics, {});
    if (!surface.isHidden)
        surface.Show();
    return !surface.isHidden && surface.vSyncCount > 0;
}

// Reads the framebuffer that is bound; Size and Show leave the main one so.
Image Window::Read() const {
    Image image{_surface->width, _surface->height, {}};
    const std::size_t row = static_cast<std::size_t>(image.width) * 4;
    std::vector<std::uint8_t> bottomUp(row * static_cast<std::size_t>(image.height));
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, bottomUp.data());
    image.pixels.resize(bottomUp.size());
    // OpenGL gives the lowest row first, and images begin at the top. With three rows, row 0 comes
    // from row 2.
    for (std::size_t y = 0; y < static_cast<std::size_t>(image.height); ++y)
        std::memcpy(&image.pixels[y * row], &bottomUp[(static_cast<std::size_t>(image.height) - 1 - y) * row], row);
    return image;
}

bool Window::HandleSystemEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        // Ends at once; events behind it stay in the queue.
        if (event.type == SDL_QUIT)
            return false;
        if (event.type == SDL_WINDOWEVENT) {
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
                // In pixels, which on dense screens can be more than the units in which the window
                // is measured.
                SDL_GL_GetDrawableSize(_surface->window, &_surface->width, &_surface->height);
                Window::Surface::Size(_surface->main, _surface->width, _surface->height);
                // The resized target has lost its content, so no earlier picture may count as
                // still being there.
                _surface->changes.Forget();
            }
            // Any window event may mean that the screen lost the picture, so the next Draw shows
            // it again.
            _surface->isShown = false;
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED ||
                event.window.event == SDL_WINDOWEVENT_DISPLAY_CHANGED)
                TellModes(_surface->window);
            // Who puts the window away, puts the game down.
            const bool isAway = event.window.event == SDL_WINDOWEVENT_MINIMIZED;
            // A window is also restored from being maximised. The exchange lets the world hear of
            // it only if the state really changed.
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
    // Once for each call, after the events, so that these act on the newest input.
    SystemInput::Vibrate();
    SystemInput::ShowCursor(*_surface->window);
    SystemInput::ShowTextInput(_surface->height);
    return true;
}

// What few colours suffice for takes a third of the room.
bool WritePng(const Image& image, const std::string& file) {
    // One byte for each pixel can name 256 colours.
    constexpr std::size_t mostListed = 256;
    std::vector<std::uint32_t> colors;
    std::unordered_map<std::uint32_t, std::uint8_t> places;
    std::vector<std::uint8_t> listed(image.pixels.size() / 4);
    // Stops at the 257th colour. The list is given up then, and the pixels are written as they
    // are.
    for (std::size_t i = 0; i < listed.size() && colors.size() <= mostListed; ++i) {
        std::uint32_t color = 0;
        std::memcpy(&color, &image.pixels[4 * i], sizeof color);
        // A new colour gets the next free place. For the 257th the number would wrap to 0, but the
        // loop ends there and the listed pixels go unused.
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
    // A row stride of 0 tells libpng that the rows follow each other without gaps. It returns 0 on
    // failure and leaves the reason in the header.
    if (png_image_write_to_file(&header, file.c_str(), 0, isListed ? listed.data() : image.pixels.data(), 0,
                                isListed ? colors.data() : nullptr))
        return true;
    Log::Error("{0} can't be written: {1}", file, static_cast<const char*>(header.message));
    return false;
}

} // namespace Engine
