/*
 * Turns the command line into Options and runs one World with them until the match, the player, a
 * time limit or a signal ends it. Run seeds the random numbers, opens sound and window, hands the
 * launch parameters on and loads the first scene; then its loop steps the world and lets the view
 * draw it. The launch parameters have to be filled before the first scene is chosen, as that
 * choice asks them whether there is a meta server. The exit code is 2 without a content folder, 1
 * where something asked for could not be done, and otherwise the one that the Application holds.
 */
#include "app/MatchView.h"
#include "content/battle/LevelData.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioManager.h"
#include "core/frame/RoutinesHelper.h"
#include "core/frame/ShippedOnce.h"
#include "core/settings/GraphicsQualityManager.h"
#include "core/startup/CommandLineArgProcessor.h"
#include "core/startup/LaunchConfig.h"
#include "core/text/TextsManager.h"
#ifndef RELEASE_VERSION
#include "devtools/gizmos/BotMinds.h"
#include "devtools/gizmos/Gizmos.h"
#endif
#include "engine/assets/Assets.h"
#include "engine/assets/ContentFolder.h"
#include "engine/audio/SoundCard.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/device/Preferences.h"
#include "engine/device/SystemServices.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Window.h"
#include "engine/physics/SeenMovement.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Application.h"
#include "engine/world/WallClock.h"
#include "engine/world/World.h"
#include "launch/LaunchLogic.h"
#include "meta/ServerConnectionMain.h"
#include "session/ClientManager.h"
#include "ui/battle/StandaloneInputManager.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

namespace {

using Quality = Game::GraphicsQualityManager;
using Engine::WallClock;

// One literal, put together by the preprocessor: the options that ReadOptions leaves out of a
// release build are left out here by the same macro. An option that is added there has to be added
// here by hand.
constexpr const char* help =
    "Opens the game. Its own servers on this machine come and go with it; what you earn is kept.\n"
    "Usage: ./play [options]\n"
    "  --meta ADDRESS      log in to that meta server instead (ws:// or wss://)\n"
    "  --servers ADDRESS   the same for those that ./check --servers has started\n"
    "  --offline           play without any server: matches against bots on this device\n"
    "  --seconds N         end after N seconds of the match\n"
    "  --quality LEVEL     draw with Low, Medium, High or Ultra quality, whatever the settings say\n"
#ifndef RELEASE_VERSION
    "  --gizmos            show the boxes that a level's and weapons' rules look into, and what bots weigh\n"
#endif
    "  --help              show this text\n"
    "\n"
    "A match on this device, without any server:\n"
    "  --level NAME        in one of the levels below, or in the Menu\n"
    "  --watch             look on from above while a bot plays for you\n"
    "  --headless          no window and no sound, as fast as the machine can; a bot plays for you. With --meta or\n"
    "                      --servers, and without --level, it plays a match there\n"
    "  --seed N            the same number plays the same match\n"
    "  --shot FILE --at N  write a picture of the match after N seconds, drawn without a display, and end\n"
#ifndef RELEASE_VERSION
    "  --film FOLDER       the same for three seconds from there on: numbered pictures without any signs\n"
    "  --test NAME         run the automated tests of content/devtools/tests/NAME and print what they measure\n"
#endif
    "\n"
    "Move with W A S D, turn with the mouse; weapons fire by themselves at enemies in sight.\n"
    "Shift dashes, Q and E use abilities, C crouches, R reloads, Tab changes the weapon, Esc leads back.\n";

// The help is shown before Run has made its world, so this makes one of its own, in scope for as
// long as the level data and texts are looked up.
void PrintLevels() {
    Engine::World world;
    Engine::World::Scope scope(world);
    std::puts("\nLevels:");
    for (const Game::LevelData* level : Game::LevelsDataCollection::Instance().GetItems())
        std::printf("  %-19s %s, %s\n", level->sceneName.c_str(), Game::TextsManager::GetText(level->name).c_str(),
                    Game::TextsManager::GetText(level->missionTypeName).c_str());
}

// The defaults mean that nobody has said anything: negative seconds set no end, and without a seed
// the clock gives one. An absent metaAddress leaves the launch parameters as they are, which is
// not the same as an empty one.
struct Options {
    std::vector<std::string> arguments;
    bool headless = false;
    bool watch = false;
    double seconds = -1;
    std::optional<std::uint64_t> seed;
    std::string level; // the menu, or a match where nobody could choose one
    std::string shotFile;
    double shotTime = 0;
    std::string filmFolder;
    std::optional<std::string> metaAddress; // empty: without a meta server
    bool hasOwnServers = false;
    Quality::Preset quality = Quality::Preset::None; // as in the settings
    std::string tests;
    bool gizmos = false;
};

// Set by the signal handler and read by the loop in Run. A handler may do little more than write
// such a variable, so the real work of ending is left to the code after the loop.
volatile std::sig_atomic_t stopRequested = 0;

// Listens to the log. Test lines go to stdout as they are, the rest goes to stderr with its kind
// in front.
void PrintLine(Engine::LogLevel level, std::string_view text) {
    // What tests measure, for a build server, and that they are done.
    if (text.starts_with("##") || text.starts_with("Auto test with name") || text == "ALL AUTOTESTS COMPLETE") {
        // A string_view need not end with a zero, so its length goes along as the precision, which
        // printf expects as an int.
        std::printf("%.*s\n", static_cast<int>(text.size()), text.data());
        return;
    }
    // Infos are dropped unless the variable is set, and an empty value counts as set, since getenv
    // gives null only where there is none. Warnings and errors always pass.
    if (level == Engine::LogLevel::Info && !std::getenv("QUELLBRIM_LOG"))
        return;
    const char* kind = level == Engine::LogLevel::Error     ? "error"
                       : level == Engine::LogLevel::Warning ? "warning"
                                                            : "info";
    std::fprintf(stderr, "%s: %.*s\n", kind, static_cast<int>(text.size()), text.data());
}

// The spelling has to match the preset's name to the letter, capitals included. What isn't found
// is reported and becomes None, with which Run leaves the quality to the settings.
Quality::Preset FindQuality(std::string_view name) {
    using enum Quality::Preset;
    for (const Quality::Preset preset : {Low, Medium, High, Ultra})
        if (Engine::EnumName(preset) == name)
            return preset;
    std::fprintf(stderr, "There is no quality %.*s.\n", static_cast<int>(name.size()), name.data());
    return None;
}

// Takes the text only if it is a number to its last character. "90" is read; with "90s" from_chars
// stops at the s, before the end, and the text is reported, just like an empty one or one out of
// range. For the unsigned seed "-1" is refused as well.
template <typename Number>
std::optional<Number> ReadNumber(std::string_view text) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error == std::errc() && end == text.data() + text.size())
        return number;
    std::fprintf(stderr, "Ignored: %.*s isn't a number.\n", static_cast<int>(text.size()), text.data());
    return std::nullopt;
}

// Nothing when the program has nothing left to do, as the help was shown.
std::optional<Options> ReadOptions(int argc, char** argv) {
    Options options;
    // All arguments but the program's name, also those that are ignored below, as Run hands them
    // to the Application.
    options.arguments.assign(argv + 1, argv + argc);
    for (int i = 1; i < argc; ++i) {
        const std::string_view argument = argv[i];
        // An option that needs a value but comes last fails its condition and falls through to the
        // branches at the end, instead of reading beyond the arguments.
        const bool hasValue = i + 1 < argc;
        if (argument == "--headless") {
            options.headless = true;
        } else if (argument == "--watch") {
            options.watch = true;
        } else if (argument == "--seconds" && hasValue) {
            // Moving i on keeps the loop from taking the value for an option. A text that is no
            // number changes nothing: after "--seconds 60 --seconds x" it is still 60.
            options.seconds = ReadNumber<double>(argv[++i]).value_or(options.seconds);
        } else if (argument == "--level" && hasValue) {
            options.level = argv[++i];
        } else if (argument == "--seed" && hasValue) {
            // Unlike the times, a seed that can't be read also clears one that was given before,
            // and the clock is used.
            options.seed = ReadNumber<std::uint64_t>(argv[++i]);
        } else if (argument == "--shot" && hasValue) {
            options.shotFile = argv[++i];
            // A picture needs no window to be drawn, so asking for one makes the run headless, as
            // does asking for a film.
            options.headless = true;
        } else if (argument == "--at" && hasValue) {
            options.shotTime = ReadNumber<double>(argv[++i]).value_or(options.shotTime);
        } else if (argument == "--quality" && hasValue) {
            options.quality = FindQuality(argv[++i]);
        } else if ((argument == "--meta" || argument == "--servers") && hasValue) {
            // Both options write the same address, so the last one on the line wins.
            options.hasOwnServers = argument == "--servers";
            options.metaAddress = argv[++i];
        } else if (argument == "--offline") {
            // Makes the address present but empty, which FillLaunchParams takes for playing
            // without a meta server.
            options.metaAddress.emplace();
#ifndef RELEASE_VERSION
        } else if (argument == "--film" && hasValue) {
            options.filmFolder = argv[++i];
            options.headless = true;
        } else if (argument == "--test" && hasValue) {
            options.tests = argv[++i];
        } else if (argument == "--gizmos") {
            options.gizmos = true;
#endif
        } else if (Game::CommandLineArgProcessor::IsSwitch(argument)) { // they are read with the launch parameters
            // Skips the switch's value. A text that begins with a dash is taken for the next
            // option instead, and the loop looks at it in its turn.
            if (hasValue && argv[i + 1][0] != '-')
                ++i;
        } else if (argument == "--help") {
            std::fputs(help, stdout);
            // The list is read from the content folder. Without that folder the help still
            // appears, just without the levels.
            if (Engine::ContentFolderProblem().empty())
                PrintLevels();
            return std::nullopt;
        } else if (argument.starts_with("--")) { // a launcher may have its own
            // What doesn't begin with two dashes and is no switch gets here neither, and is passed
            // over without a word.
            std::fprintf(stderr, "Ignored: %s. The options are listed by --help.\n", argv[i]);
        }
    }
    return options;
}

std::uint64_t SeedFromClock() {
    return static_cast<std::uint64_t>(std::chrono::system_clock::now().time_since_epoch().count());
}

// True when the picture was written.
bool WriteShot(Game::MatchView& view, Engine::Window* surface, const std::string& file) {
    // Callers pass on what OpenHidden gave them without looking, so a surface that could not be
    // opened ends here, as a picture that wasn't written.
    if (!surface)
        return false;
    surface->Draw(view.Draw(surface->Width(), surface->Height()));
    return Engine::WritePng(surface->Read(), file);
}

// The pictures of a short film, one after the other.
class Film {
public:
    // An empty folder means that no film was asked for; Run asks IsWanted before it calls GoOn.
    Film(std::string folder, double start) : _folder(std::move(folder)), _next(start) {}

    bool IsWanted() const { return !_folder.empty(); }
    // False once the last one is taken, or when none can be.
    bool GoOn(Game::MatchView& view, double now) {
        // 24 pictures, 1/8 of a second apart, make the three seconds that the help speaks of. With
        // --at 10 they are due at 10, 10.125 and so on up to 12.875.
        constexpr int pictures = 24;
        constexpr double pause = 1.0 / 8;
        // A picture that isn't due yet is no reason to stop, hence true.
        if (now < _next)
            return true;
        // Opened when the first picture is due and then used for the others too.
        if (!_surface)
            _surface = Engine::Window::OpenHidden(1280, 720);
        Engine::Canvas::DrawnLayers() = 0;
        // The count goes up within this call: the files are numbered from 0 to 23, and the next
        // line already compares with the new count.
        const bool isWritten = WriteShot(view, _surface.get(), Engine::Format("{0}/{1:00}.png", _folder, _count++));
        isWhole = isWritten && _count == pictures;
        // Moves by a fixed step from the time that was due, not from now, so that a late frame
        // doesn't delay the pictures after it. One due at 10 and taken at 10.02 is still followed
        // by one at 10.125.
        _next += pause;
        return isWritten && !isWhole;
    }

    // True only once the last picture is written. Run makes its exit code from it, so a film that
    // a match's end cuts short counts as failed.
    bool isWhole = false;

private:
    std::string _folder;
    double _next;
    int _count = 0;
    std::unique_ptr<Engine::Window> _surface;
};

// Run calls this before it loads the first scene, so a login that starts there is reported too.
// These lines go straight to stdout and not through the log.
void TellConnection() {
    using Meta::ServerConnection;
    ServerConnection::OnConnect().Add([] { std::puts("Logged in to the meta server."); });
    ServerConnection::OnDisconnect().Add(
        [](std::uint16_t code) { std::printf("No connection to the meta server (code %d).\n", code); });
}

// The window opens as the player left it.
struct WindowSize {
    // The window and the full screen have sizes under keys of their own, so that leaving the full
    // screen one day finds the window as large as it was.
    static constexpr const char *width = "window_width", *height = "window_height", *fullscreen = "window_fullscreen",
                                *screenWidth = "screen_width", *screenHeight = "screen_height",
                                *screen = "window_screen";

    static std::unique_ptr<Engine::Window> Open() {
        Engine::Display& display = Engine::Display::Current();
        display.isFullscreen = Engine::Preferences::GetInt(fullscreen) == 1;
        if (display.isFullscreen)
            display.windowSize = {Engine::Preferences::GetInt(screenWidth), Engine::Preferences::GetInt(screenHeight)};
        Engine::Window::Place place{.screen = Engine::Preferences::GetInt(screen)};
        // Without a kept width the place keeps its own defaults for both sides. Kept ones are
        // brought into a range that can be shown: a width of 0 becomes 640, a height of 9000
        // becomes 4320.
        if (Engine::Preferences::HasKey(width)) {
            place.width = std::clamp(Engine::Preferences::GetInt(width), 640, 7680);
            place.height = std::clamp(Engine::Preferences::GetInt(height), 360, 4320);
        }
        return Engine::Window::Open("Quellbrim", place);
    }
    static void Keep(const Engine::Window& window) {
        // Asks the Display and not the preferences, as this may have changed during the game. It
        // also chooses the keys: closing at 1920 by 1080 in full screen leaves the window's own
        // size untouched.
        const bool isFullscreen = Engine::Display::Current().isFullscreen;
        Engine::Preferences::SetInt(fullscreen, isFullscreen);
        Engine::Preferences::SetInt(screen, window.Screen());
        Engine::Preferences::SetInt(isFullscreen ? screenWidth : width, window.Width());
        Engine::Preferences::SetInt(isFullscreen ? screenHeight : height, window.Height());
    }
};

// Writes into the data that the launch config holds; InitLaunchParams comes last, so that it finds
// all of it. False when the tests can't be loaded, and Run then ends with 1.
bool FillLaunchParams(const Options& options, bool isPlayed, const Game::LaunchConfig& launch) {
    Game::LaunchParams::Data& parameters = launch.LaunchParamsData()->Data();
    const bool isTest = !options.tests.empty();
    // Only adds to what the config says: a bot that it already forces stays. Tests are named apart
    // because they have a hidden window even when headless, and so count as played.
    parameters.forcedAI |= !isPlayed || options.watch || isTest;
    parameters.launchMatchTests |= isTest;
    if (isTest)
        parameters.matchTestsCollection = Engine::Assets::Load<Engine::ConfigAsset>("devtools/tests/" + options.tests);
    if (isTest && !parameters.matchTestsCollection) {
        std::fprintf(stderr, "%s holds no tests.\n", options.tests.c_str());
        return false;
    }
    // Without --meta, --servers and --offline these three stay as the config has them.
    if (options.metaAddress) {
        parameters.withoutMeta = options.metaAddress->empty();
        parameters.metaServerAddress = *options.metaAddress;
        parameters.hasOwnServers = options.hasOwnServers;
    }
    Game::LaunchLogic::InitLaunchParams(launch);
    return true;
}

// A match without the menu before it needs what the menu would have made.
void PrepareMatch(bool hasSound) {
    if (!Game::LaunchParams::WithoutMeta())
        Engine::SceneObject::Create("ServerConnection").AddComponent<Meta::ServerConnectionMain>();
    Game::LaunchLogic::CreateManagers();
    if (hasSound) // otherwise it comes with the first scene
        Utils::AudioManager::CreateInstance();
}

// Does nothing in a release build, where ReadOptions doesn't know --gizmos either.
void ShowGizmos() {
#ifndef RELEASE_VERSION
    Engine::SceneObject& gizmos = Engine::SceneObject::Create("Gizmos");
    gizmos.AddComponent<Utils::BoxGizmos>();
    gizmos.AddComponent<Game::AI::BotMinds>();
    // The object is made before the first scene is loaded, and would go with a load if it weren't
    // kept.
    Engine::Scenes::KeepAcrossLoads(gizmos);
#endif
}

// The time between frames as it passes outside.
class FrameClock {
public:
    // Waits until the next frame is due, and gives the seconds since the last one. Where the last picture waited for
    // the screen, the next one does so again: who slept until then would miss it now and then.
    double Wait(bool waitsForScreen) {
        constexpr double early = 0.003; // seconds
        // At 60 frames a second this is about 16.7 ms, or 13.7 ms where the last picture waited
        // for the screen, whose wait then fills the rest.
        const double pause = Engine::Display::Current().FrameTime() - (waitsForScreen ? early : 0);
        // The time already spent since the last frame is taken off: after 6 ms of work, 10.7 of
        // 16.7 ms are left to sleep. When the frame is overdue the difference is negative and
        // sleep_for returns at once.
        std::this_thread::sleep_for(std::chrono::duration<double>(pause) - (WallClock::now() - _last));
        return Pass();
    }
    // Makes this moment the start of the next frame, so no time is lost or counted twice. Run also
    // calls it while the window is put away; otherwise the first frame afterwards would be as long
    // as the whole absence.
    double Pass() {
        const auto now = WallClock::now();
        return std::chrono::duration<double>(now - std::exchange(_last, now)).count();
    }

private:
    WallClock::time_point _last = WallClock::now();
};

// The menu. A match that is asked for, or that nobody could choose, starts at once.
auto OpenFirstScene(const Options& options, bool hasWindow, bool hasSound, Game::MatchView& view) {
    // Tests, and launch parameters with Server() set, begin in the first scene whatever else is
    // asked. Otherwise that takes a window, no --level and no --watch.
    const bool startsInMenu = !options.tests.empty() || Game::LaunchParams::Server() ||
                              (options.level.empty() && hasWindow && !options.watch);
    if (!startsInMenu)
        PrepareMatch(hasSound);
    // Only a headless run enters a match on a server by itself. --watch without a level gets
    // "Yard", even where there is a meta server.
    const bool playsOnline =
        !startsInMenu && options.headless && options.level.empty() && !Game::LaunchParams::WithoutMeta();
    // PrepareMatch has made the connection and the managers by now. The routine goes on over the
    // frames that Run steps.
    if (playsOnline)
        Utils::RoutinesHelper::Instance()->StartRoutine(Game::LaunchLogic::EnterMatch(Meta::MatchType::Rating));
    view.endsWithMatch = playsOnline;
    if (options.gizmos)
        ShowGizmos();
    // For example, --headless --offline loads "Yard", and --headless --level Menu loads "Menu".
    // Run keeps what comes back, to ask it after each step whether loading has failed.
    return Engine::Scenes::Load(startsInMenu            ? "First"
                                : playsOnline           ? Game::UIConfig::Instance().menuSceneName
                                : options.level.empty() ? "Yard"
                                                        : options.level);
}

int Run(const Options& options) {
    // Declared first and therefore taken apart last, after the window, the film and the view that
    // are made below.
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Application::SetArguments(options.arguments);
    Engine::SystemServices::Use(std::make_unique<Engine::DesktopServices>());
    // One number feeds both generators, before anything draws from them, so that --seed can repeat
    // a match. The second gets the complement, which keeps the two from running through the same
    // numbers.
    const std::uint64_t seed = options.seed.value_or(SeedFromClock());
    Engine::Random::Rules().Seed(seed);
    Engine::Random::Looks().Seed(~seed);
    const auto sound = options.headless ? nullptr : Engine::SoundCard::Open();
    const bool isTest = !options.tests.empty();
    // A headless test gets a hidden window. So a window below means that something is drawn, not
    // that somebody sits in front of it; where that matters, options.headless is asked too.
    const auto window = !options.headless ? WindowSize::Open()
                        : isTest          ? Engine::Window::OpenHidden(1280, 720) // pictures are what it measures
                                          : nullptr;
    if (!options.headless && !window) {
        std::fprintf(stderr, "No window opens here. ./play --headless lets a bot play without one.\n");
        return 1;
    }

    const auto* launch = Engine::Resources::Load<Game::LaunchConfig>("LaunchConfig");
    if (!launch) {
        std::fprintf(stderr, "There is no game in the folder \"content\" here: start it where that lies.\n");
        return 1;
    }
    // All is read before the game begins, rather than while it is played. Without a picture nobody waits for a frame.
    if (!options.headless || isTest)
        if (const std::string missing = Utils::ShippedAssets::Missing(); !missing.empty()) {
            std::fprintf(stderr, "The game's content is not whole. It lacks: %s\n", missing.c_str());
            return 1;
        }
    if (!FillLaunchParams(options, window != nullptr, *launch))
        return 1;
    // A shot and a film have no window of their own here but draw the view all the same, so they
    // count as watching.
    Engine::Display::Current().isWatched = window || !options.shotFile.empty() || !options.filmFolder.empty();
    TellConnection();
    // Has to come after FillLaunchParams, which forces the bot for --watch, for tests and where
    // there is no window.
    if (!Game::LaunchParams::ForcedAI())
        Game::ClientManager::Instance()->SetInputHandler(Game::StandaloneInputManager::Instance());
    const bool hasShot = !options.shotFile.empty();
    Film film(options.filmFolder, options.shotTime);
    Game::MatchView view(!window && !hasShot && !film.IsWanted() ? ""
                         : options.watch                         ? "templates/hud/WatchScreen"
                                                                 : "templates/hud/GameScreen");
    const auto level = OpenFirstScene(options, window != nullptr, sound != nullptr, view);

    // Servers have clocks of their own.
    const bool isTimed = !options.headless || isTest || !Game::LaunchParams::WithoutMeta();
    Engine::SeenMovement::Current().isOn = isTimed && window;
    FrameClock clock;
    bool waitsForScreen = false;
    // Absent until the picture is due, so that the end can tell a match that was over too early
    // from a file that could not be written.
    std::optional<bool> isShot; // and whether it could be written
    // --seconds counts the world's time, which can run much faster than the time outside. It is
    // compared before the step, so the last step may go a little beyond it.
    while (!stopRequested && !view.IsOver() && (options.seconds < 0 || world.clock.time < options.seconds)) {
        if (isTimed && window && !window->HandleSystemEvents())
            break;
        const bool isPutAway = isTimed && window && window->IsPutAway();
        if (sound) {
            // Comes before the turn is cut short below, so that the sound falls silent with the
            // window and returns with it.
            sound->SetPaused(isPutAway);
            sound->KeepUp();
        }
        if (isPutAway) {
            // The game waits, its clocks go on: countdowns, and how long the player was away.
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            // The world's own time stands still meanwhile, so --seconds and --at wait too.
            world.clock.unscaledTime += clock.Pass();
            continue;
        }
        // Without real time each turn counts as one fixed step, however long it took, so a slow
        // machine goes through the same steps as a fast one.
        world.Step(isTimed ? clock.Wait(waitsForScreen) : Engine::World::FixedDeltaTime);
        if (Engine::Application::IsAskedToQuit())
            break;
        // The scene loads while the world steps, so a failure can show up only after one.
        if (level->HasFailed())
            return 1;
        view.Update();
        if (options.quality != Quality::Preset::None) // that of the settings comes meanwhile
            Quality::Instance().ApplyQualitySettings(options.quality);
        // The answer, whether this picture waited for the screen, shortens the sleep before the
        // next frame.
        if (window)
            waitsForScreen = window->Draw(view.Draw(window->Width(), window->Height()));
        // GoOn says false both when the film is whole and when a picture fails; the exit code
        // tells them apart.
        if (film.IsWanted() && !film.GoOn(view, world.clock.time))
            break;
        // Steps seldom hit the time exactly: with steps of 0.02 seconds, --at 1.01 gives the
        // picture of 1.02.
        if (hasShot && world.clock.time >= options.shotTime) {
            // The hidden window is a temporary that lives until this statement ends, which is long
            // enough for WriteShot. As --shot makes the run headless, only a test brings a window
            // here.
            isShot =
                WriteShot(view, window ? window.get() : Engine::Window::OpenHidden(1280, 720).get(), options.shotFile);
            break;
        }
    }
    // A test's hidden window is 1280 by 720 by decree, which must not replace the size that the
    // player chose.
    if (window && !options.headless)
        WindowSize::Keep(*window);
    // Quitting comes before saving, so that preferences set while the world ends are saved too.
    world.Quit();
    Engine::Preferences::Save();
    if (!isTimed && !hasShot && !film.IsWanted()) {
        // Nothing is open any more, and taking the world apart would last as long as seconds of a match.
        std::fflush(nullptr);
        // Runs no destructors and flushes nothing, hence the fflush before it. Whatever has to
        // outlast the run must be done above.
        std::_Exit(Engine::Application::ExitCode());
    }
    // Where both a film and a shot were asked for, the film decides.
    if (film.IsWanted())
        return film.isWhole ? 0 : 1;
    if (hasShot && !isShot)
        std::fprintf(stderr, "There is no picture: the match was over before.\n");
    // A written picture gives 0; one that failed or never came due gives 1.
    return hasShot ? !isShot.value_or(false) : Engine::Application::ExitCode();
}

} // namespace

int main(int argc, char** argv) {
    // Read before the content folder is looked at, so that --help answers without one.
    const std::optional<Options> options = ReadOptions(argc, argv);
    if (!options)
        return 0;
    if (const std::string problem = Engine::ContentFolderProblem(); !problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return 2;
    }
    // Without captures the lambda converts to the plain function pointer that signal takes.
    const auto stop = [](int) {
        stopRequested = 1;
    };
    std::signal(SIGINT, stop);
    std::signal(SIGTERM, stop);
    // signal gives back the handler it replaces, so the old one is learnt by setting the new one,
    // and put back if need be.
    if (std::signal(SIGHUP, stop) == SIG_IGN) // its terminal is closed, which nohup keeps from it
        std::signal(SIGHUP, SIG_IGN);
    Engine::Log::AddListener(PrintLine);
    return Run(*options);
}
