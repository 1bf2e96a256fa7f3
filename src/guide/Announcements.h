#pragma once

#include "engine/base/Function.h"
#include "guide/DialogContent.h"

#include <cstdint>
#include <string>

namespace Engine {
class Component;
}

namespace Game {

// What the player is at, as whoever speaks by himself has to know. Each moment is also all those before it.
enum class Moment : std::uint8_t {
    Free,      // nothing else is open, no screen on its way, and he doesn't type
    InMenu,    // and he is in no match, nor looks at what it has brought
    Unhurried, // and no match is ahead, with which all that is open would go
    AtLeisure, // and nobody waits for him
};

// Something that the game says by itself: a dialog, a popup, a page that opens.
struct Announcement {
    // Who is heard first. From rewards on, one after a match is enough.
    enum class Rank : std::uint8_t {
        Interrupted, // he was reading it
        Service,     // what he can't play on without
        Result,      // what he hasn't seen yet of a match
        Others,      // what somebody did to him
        Wish,        // what he has asked for elsewhere
        Event,       // a page that has begun
        Reward,
        Reminder,
        News,
        Offer,
    };

    std::string id{}; // a newer one takes the place of one that still waits
    Rank rank{};
    Moment when = Moment::InMenu;
    bool isForHome = false;            // only on the start screen
    Engine::Function<bool()> say;      // opens it; false when there is nothing to say
    Engine::Function<bool()> isOver{}; // nobody needs to hear it any more
};

// The one queue of all that speaks by itself. What answers the player's own press doesn't wait here: it opens at once,
// and what it covers comes back.
namespace Announcements {

// Says it once, as soon as he can hear it.
void Tell(Announcement announcement);
// The dialog comes again when another screen or a match closes it before he has answered.
void Tell(UI::DialogContent dialog, Announcement::Rank rank, Moment when = Moment::InMenu);
// Asks again and again, while he rests, whether there is something to say; as long as the owner is there and enabled.
void Watch(const Engine::Component& owner, Announcement announcement);

// A match has shown him so much that all that can wait does so until the next one.
void LeaveAlone();

// For what has a place of its own, such as a notice, or waits itself.
bool Is(Moment moment);

} // namespace Announcements

} // namespace Game
