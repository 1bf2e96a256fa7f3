#pragma once

#include "engine/TestWorld.h"
#include "engine/input/Input.h"
#include "meta/TestMetaConnection.h"
#include "meta/messages/AccountCopy.h"
#include "ui/framework/UIManager.h"

#include <gmock/gmock.h>

// The game's menu as it is shipped, used as a player does: he clicks on what he sees and reads what is there. Fixtures
// derive from it; one with a meta server of its own connects to that and then calls Start.
struct ShippedMenu : testing::Test {
    ~ShippedMenu() override; // nothing was asked for a text that nobody wrote

    void Start();
    // What opens by itself at the start stays away, unless a test waits for it.
    void LetPopupsCome(bool isOn = true);

    // The screen of this class, if the player may go there now.
    template <class Screen>
    Screen& Open() {
        return static_cast<Screen&>(OpenScreen(Screen::StaticType));
    }
    // On the one thing of that name, or else of that text, which can be clicked. "Filters/Control" tells those apart
    // that have the same name: "Control" somewhere below "Filters".
    void Click(std::string_view name, int times = 1);
    void Press(Engine::Key key);
    void Press(Engine::GamepadButton button);
    // Goes on from the box that shows what was given.
    void SeeRewards();
    // Until nothing moves any more.
    void Settle();
    template <class Condition>
    bool RunUntil(Condition condition, double seconds = 6) {
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime)
            world.Step();
        return condition();
    }

    // For who looks at it: SHOTS=/tmp/shots build/dev/game_tests --gtest_filter=... writes a picture after each step.
    static void Shoot();

    static std::string Screen() { return Game::UIManager::Instance()->CurrentScreenName(); }
    // All that can be read, or what stands below things of that name.
    static std::vector<std::string> Texts(std::string_view name = {});
    // Those of the open screen that lie on each other.
    static std::vector<std::string> TouchingTexts();
    // What the dialog says; empty while there is none.
    static std::string Dialog();
    // The name of the popup above the screen; empty while there is none.
    static std::string Popup();

    TestWorld world;

protected:
    static void PrepareShots(); // their size and language, before the game starts

private:
    void NoticeWhatCameUp();   // as a player does before he presses anything
    void SeeWhereTheFrameIs(); // before a key or a gamepad presses what it has come to
    Game::UI::AbstractScreen& OpenScreen(const Engine::Type& type);

    double _pressedAt = 0;
};

// On a device without a meta server.
struct OfflineMenus : ShippedMenu {
    OfflineMenus() { Start(); }
};

// With a meta server that answers as the test says.
struct Menus : ShippedMenu {
    Menus();
    // The server tells the client of the account as it now is.
    void SendAccount();

    TestMetaConnection& server;

private:
    Meta::AccountCopy _account;

public:
    Meta::Account& account = *_account.operator->(); // as the server knows it; at first of a new player with some money
};
