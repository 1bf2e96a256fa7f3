/*
 * Lets a test play a level through key and mouse events, as a person would. The constructor
 * installs the input manager before the match starts and opens the screen after it; the helpers
 * then build on each other, from single keys up to walking to a point.
 */
#pragma once

#include "battle/TestMatch.h"
#include "characters/InputLogic.h"
#include "engine/input/Input.h"
#include "engine/math/Mathf.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/StandaloneInputManager.h"

#include <cmath>

// A shipped level that the test plays with keys and mouse, on the battle's own screen.
struct PlayedByHand {
    explicit PlayedByHand(std::string_view level) : match(5, false, level) {
        Game::ClientManager::Instance()->SetInputHandler(Game::StandaloneInputManager::Instance());
        match.Start();
        screen = &Game::UI::GameScreen::OpenAlone("templates/hud/GameScreen");
        Run(0.2);
    }

    Game::Character& Own() { return *match.Battle().LocalCharacter(); }
    Engine::Vector3 Place() { return Own().WorldPosition(); }

    // Of real time: the game may stand still meanwhile.
    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        // Counts steps, not the clock of the match. The condition is asked once more at the end,
        // so it must bear being called twice in a row.
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime)
            match.Step();
        return condition();
    }
    void Run(double seconds) {
        RunUntil([] { return false; }, seconds);
    }
    void Hold(Engine::Key key, bool isDown) { Engine::Input::TellKey(key, isDown); }
    // Both states last 0.05 s, so that steps run while the key is down and again once it is up.
    void Press(Engine::Key key) {
        Hold(key, true);
        Run(0.05);
        Hold(key, false);
        Run(0.05);
    }

    static float YawTo(const Engine::Vector3& from, float x, float z) {
        return std::atan2(x - from.x, z - from.z) * Engine::Mathf::RadToDeg;
    }
    // One movement of the mouse.
    void TurnTo(float yaw) {
        // The shorter way round: from 350 to 10 it is +20, which makes 200 pixels to the right.
        const float missing = Engine::Mathf::DeltaAngle(Own().input->Direction(), yaw);
        Engine::Input::TellMouse({640, 360}, {missing * pixelsPerDegree, 0});
    }
    // False when he did not get there in time.
    bool GoTo(float x, float z, float nearEnough = 0.7f, double seconds = 20) {
        Hold(Engine::Key::W, true);
        const bool isThere = RunUntil(
            [&] {
                // The condition also steers, correcting the direction before each step while W
                // stays down.
                TurnTo(YawTo(Place(), x, z));
                return std::hypot(Place().x - x, Place().z - z) < nearEnough;
            },
            seconds);
        Hold(Engine::Key::W, false);
        Run(0.1);
        return isThere;
    }

    TestMatch match;
    Game::UI::GameScreen* screen = nullptr;
    float pixelsPerDegree = 10;
};
