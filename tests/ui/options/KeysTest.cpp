/*
 * Feeds SDL events into the input system and checks which actions they cause, above all after a
 * key has been given to reloading, saved and loaded again. StartedGame holds a world and the input
 * manager, and each event it tells is followed by a step so that the manager sees it. The bindings
 * travel as one text in the preferences under ControllerMaps, which is how a later start gets
 * them.
 */
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "engine/TestWorld.h"
#include "engine/device/Preferences.h"
#include "engine/input/Input.h"
#include "engine/input/SystemInput.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/options/ControlMappingScreenTab.h"

#include <SDL.h>
#include <gmock/gmock.h>

#include <set>

using namespace Game;
using Engine::ControllerType;
using UI::KeyboardMouseInputMapper;
namespace Action = MappedConstants::Action;

namespace {

// The number is a scancode for the keyboard and a button's number for any other device. The
// remaining fields stay zero.
SDL_Event KeyOrButton(ControllerType device, int number, bool isDown) {
    SDL_Event event{};
    if (device == ControllerType::Keyboard) {
        event.type = isDown ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.keysym.scancode = static_cast<SDL_Scancode>(number);
    } else {
        event.type = isDown ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
        event.button.button = static_cast<Uint8>(number);
    }
    return event;
}

// The game with the keys that were saved before.
struct StartedGame {
    explicit StartedGame(const std::string& saved = {}) : manager(Load(saved)) {
        StandaloneInputManager::Instance();
        world.Step();
    }
    // The saved text is stored before the manager is asked for, so that a manager made by this
    // call can find it.
    static MappedInputManager& Load(const std::string& saved) {
        Engine::Preferences::SetString("ControllerMaps", saved);
        return *MappedInputManager::Instance();
    }
    void Tell(ControllerType device, int number, bool isDown) {
        Engine::SystemInput::Tell(KeyOrButton(device, number, isDown), 1280, 720);
        world.Step();
    }
    // What is then saved.
    std::string GiveToReloading(ControllerType device, int number) {
        static constexpr ControllerType devices[] = {ControllerType::Keyboard, ControllerType::Mouse};
        KeyboardMouseInputMapper mapper;
        mapper.StartPolling(devices, {Action::ReloadWeapon});
        // The first poll comes while nothing is pressed, and the second, after the press, must
        // report the new binding. The key is let go before saving, so it isn't still held when the
        // next one is tried.
        mapper.Poll();
        Tell(device, number, true);
        EXPECT_EQ(mapper.Poll(), KeyboardMouseInputMapper::Result::Rebound);
        Tell(device, number, false);
        manager.SavePlayerMaps();
        return Engine::Preferences::GetString("ControllerMaps");
    }
    bool Reloads(ControllerType device, int number) {
        // The action is asked for between press and release, in the very step of the press,
        // because GetButtonDown tells of the moment and not of a key being held.
        Tell(device, number, true);
        const bool isDown = manager.GetButtonDown(Action::ReloadWeapon);
        Tell(device, number, false);
        return isDown;
    }

    // Members are made in the order in which they are declared, so the world stands before Load
    // asks for the manager.
    TestWorld world;
    MappedInputManager& manager;
};

} // namespace

// Where there is no row for it, it can neither be found nor changed.
TEST(KeysTest, WhatEachKeyOfAFightDoesStandsInTheSettings) {
    StartedGame game;
    // A name is looked for together with the colon before it and the line break after it. A key
    // called 1 is therefore not found in a row that says 10.
    const auto [first, second] = UI::ControlMappingScreenTab::ListButtons(false);
    for (const Engine::ActionElementMap& key : KeyboardMouseInputMapper::MapOf(ControllerType::Keyboard)->elements)
        if (key.actionId != Action::Direction && key.actionId != Action::Mute) // the mouse turns, and nobody speaks
            EXPECT_THAT(first + second,
                        testing::HasSubstr(": " + game.manager.GetButtonIdentifier(key.actionId) + "\n"))
                << "action " << key.actionId;
}

TEST(KeysTest, ALongPhraseIsComposedWhole) {
    const TestWorld world;
    // These 16 characters take 48 bytes in UTF-8, more than the 32 that SDL's plain editing event
    // can hold. Such a text comes in the extended event, whose text lies in memory of SDL's own,
    // hence SDL_strdup.
    constexpr const char* phrase = "あたらしいなかまをさがしています";
    SDL_Event event{};
    event.type = SDL_TEXTEDITING_EXT;
    event.editExt.text = SDL_strdup(phrase);
    Engine::SystemInput::Tell(event, 1280, 720);
    EXPECT_EQ(Engine::Input::CompositionText(), phrase);
}

TEST(KeysTest, APhonesWayBackIsEscape) {
    StartedGame game;
    // SDL reports a phone's back button as this scancode, and the menus know only Escape.
    Engine::SystemInput::Tell(KeyOrButton(ControllerType::Keyboard, SDL_SCANCODE_AC_BACK, true), 1280, 720);
    game.world.Step();
    EXPECT_TRUE(Engine::Input::GetKeyDown(Engine::Key::Escape));
}

TEST(KeysTest, EachKeyOfAnyKeyboardIsOneOfItsOwnAlsoAfterTheNextStart) {
    // Both ends belong to the range. A to Return covers the scancodes 4 to 40; 41 is Escape, which
    // is left out, and the next range begins with Backspace at 42.
    struct Keys {
        int first, last;
    };
    // Escape is none to be chosen.
    const std::vector<Keys> everywhere = {{SDL_SCANCODE_A, SDL_SCANCODE_RETURN},
                                          {SDL_SCANCODE_BACKSPACE, SDL_SCANCODE_RIGHTBRACKET},
                                          {SDL_SCANCODE_SEMICOLON, SDL_SCANCODE_KP_PERIOD},
                                          {SDL_SCANCODE_APPLICATION, SDL_SCANCODE_APPLICATION},
                                          {SDL_SCANCODE_LCTRL, SDL_SCANCODE_RGUI}};
    // The keys that differ between keyboards are listed apart, because names have to be unique
    // only among keys of the same keyboard. Backslash and the non-US hash, for example, never
    // stand in one list here.
    const struct {
        const char* name;
        std::vector<Keys> own;
    } keyboards[] = {{"American", {{SDL_SCANCODE_BACKSLASH, SDL_SCANCODE_BACKSLASH}}},
                     {"European",
                      {{SDL_SCANCODE_NONUSHASH, SDL_SCANCODE_NONUSHASH},
                       {SDL_SCANCODE_NONUSBACKSLASH, SDL_SCANCODE_NONUSBACKSLASH}}},
                     {"East Asian, with more keys above",
                      {{SDL_SCANCODE_BACKSLASH, SDL_SCANCODE_BACKSLASH},
                       {SDL_SCANCODE_KP_EQUALS, SDL_SCANCODE_F24},
                       {SDL_SCANCODE_KP_COMMA, SDL_SCANCODE_KP_COMMA},
                       {SDL_SCANCODE_INTERNATIONAL1, SDL_SCANCODE_INTERNATIONAL5},
                       {SDL_SCANCODE_LANG1, SDL_SCANCODE_LANG2}}}};
    for (const auto& [keyboard, own] : keyboards) {
        SCOPED_TRACE(keyboard);
        std::vector<std::pair<int, std::string>> saved;
        std::set<std::string> names;
        {
            // The inner block ends this game before the next one starts, as both work on the same
            // preferences.
            StartedGame game;
            std::vector<Keys> all = everywhere;
            all.insert(all.end(), own.begin(), own.end());
            for (const auto [first, last] : all)
                for (int key = first; key <= last; ++key) {
                    // The bindings with this one change are kept, then the defaults are restored,
                    // so that each key is tried alone.
                    saved.emplace_back(key, game.GiveToReloading(ControllerType::Keyboard, key));
                    names.insert(game.manager.GetButtonIdentifier(Action::ReloadWeapon));
                    game.manager.RestoreDefaultMapping();
                }
        }
        // A set keeps equal names only once. If two of 100 keys shared a name, it would hold 99.
        EXPECT_EQ(names.size(), saved.size());
        // One later game reads the saved texts one after the other, which spares a new start for
        // each key.
        StartedGame next;
        for (const auto& [key, maps] : saved) {
            Engine::Preferences::SetString("ControllerMaps", maps);
            next.manager.LoadSavedMaps();
            EXPECT_TRUE(next.Reloads(ControllerType::Keyboard, key)) << "key " << key;
        }
    }
}

TEST(KeysTest, EachButtonOfTheMouseReloadsAndTheMouseStillPicksEmotions) {
    for (int button = SDL_BUTTON_LEFT; button <= SDL_BUTTON_X2; ++button) {
        SCOPED_TRACE(button);
        // The first game is a temporary and is gone at the end of this line, before the next one
        // starts with its text.
        const std::string saved = StartedGame().GiveToReloading(ControllerType::Mouse, button);
        StartedGame next(saved);
        for (int other = SDL_BUTTON_LEFT; other <= SDL_BUTTON_X2; ++other)
            EXPECT_EQ(next.Reloads(ControllerType::Mouse, other), other == button) << other;
        // The key stays down while the mouse moves 40 to the right, and the emotions' axis must
        // follow it. This is done after rebinding, since new bindings for the mouse's buttons must
        // not cost it its axes.
        next.Tell(ControllerType::Keyboard, SDL_SCANCODE_X, true);
        next.world.Step();
        Engine::Input::TellMouse({500, 300}, {40, 0});
        next.world.Step();
        EXPECT_GT(next.manager.GetAxis(Action::SelectEmotionX), 0);
    }
}
